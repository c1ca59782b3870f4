// A new record, showing one, and the fields that say which one it is.
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/neighbours.h"

void TFrmBnkHavale::QBnkLogTraAfterInsert(TXKorSet&)
{
    // Only a proposal from the series used last. ReferansNoExit may replace it right after the
    // insert, and the save may come back with another number if this one has been taken.
    Field("REFERANSNO").Set(SonrakiBankaLogRefNo(lastSeries));
    Field("BNKOPTARIH").Set(NeededSession().WorkDate());
    Field("EFFEKTIFTARIH").Set(NeededSession().WorkDate());
    Field("DURUM").Set(0);
    Field("DIGMASTUTARDUS").Set("H");
    ProposeCharges();
    // Filled in before ShowRecord, so that its snapshot and its check of the counter account
    // already see these values.
    if (forCollection) {
        SetTextField("KARSIHESKOD", forCollection->CariKod);
        SetTextField("PROJEKODU", forCollection->ProjeKodu);
        SetTextField("PLASIYERKODU", forCollection->PlasiyerKodu);
    }
    ShowRecord();
    if (RGRehber->Enabled())
        RGRehber->SetItemIndex(0);
    SetDefaultDescriptions();
    PCBnkHavale->SetActivePage(TSBilgi1);
    FocusLater(ReferansNo);
}

void TFrmBnkHavale::QBnkLogTraAfterCancel(TXKorSet&)
{
    if (QBnkLogTra->IsEmpty())  // there is no record to fall back on
        PostMessage(Handle(), ToTransferForm::RefreshAccounts, true);
}

void TFrmBnkHavale::DSBnkLogTraDataChange(TComponent*, TField* field)
{
    // No field means that the record as a whole has changed. A single field counts only if its
    // number edit has the focus: that edit is remembered, and SettleLastField runs its exit when
    // the user saves without leaving it.
    if (!field && QBnkLogTra->State() == dsBrowse)
        ShowRecord();
    else if (auto* edit = dynamic_cast<TBoundNumberEdit*>(ActiveControl()); field && edit && edit->Field() == field)
        memory.lastChanged = edit;
}

void TFrmBnkHavale::ShowRecord()
{
    // This snapshot is more than display: CorrectTransfer and ReverseTransfer receive it as the
    // state the user saw, and KeyDown tests it to see whether the accounts have changed.
    asShown = TransferOf(*QBnkLogTra);
    // Assigning a whole new value also forgets what was remembered about the previous record, such
    // as its last changed edit.
    memory = {.taxedCharge = asShown.GelGid.Tutar};
    ReferansNo->SetText(asShown.ReferansNo);
    Durum->SetItemIndex(asShown.Durum);
    if (IsNew()) {
        KarsiKur = CikHesKur = {};
        GidHesKur = DigMasKur = {Hesap.DovizTipi, 0};
    } else
        TakeRatesOf(asShown);
    ShowIBANInfo();
    KarsiHesKodKontrol(TMoment::Display);
    PnlBankaSubeExit(this);
    // Values made known here no longer count as new, so leaving an untouched field sets off
    // nothing. For a new record the counter account and the document number stay unknown, and
    // their first entry still counts.
    memory.passed.Know(Field("BNKOPTARIH"), Field("DOVIZTUTAR"), Field("TUTAR"));
    if (!IsNew()) {
        memory.passed.Know(Field("KARSIHESKOD"), Field("DEKONTNO"));
        memory.described = UsualDescriptions();
        memory.proposedFor = asShown.KarsiHesKod;
    }
    for (TChargeFields* charge : {&bankCharge, &chargeTax, &otherCharge})
        ShowChargeLedger(*charge);
    SetChargePages();

    SetIntegrationChangeState(this);
    // A new record can be typed in without further tests. A saved one must pass all four, and the
    // lock is asked last and silently.
    mayType = IsNew() || (QBnkLogTra->CanModify() && MayCorrect() && !ledgerLocked && !IsRecordLocked(poChange, false));
    SetEditControlsEnabled();
    Record.UpdateLockButtonEnabled();
}

void TFrmBnkHavale::SetChargePages()
{
    // Exactly one of the two pages is visible. CheckedRecord goes by the same visibility: with
    // several charges it skips the checks of the single ones.
    const bool several = Field("MASRAFTEKCOK").AsInteger() == 1;
    TSBilgi2->SetTabVisible(!several);
    tsCokMasraf->SetTabVisible(several);
    if (!several)
        return;
    // The left joins keep a charge whose ledger account or BNKKSTMAS row is missing. The test on
    // AGM belongs in the On part, since in the Where it would drop such charges from the list.
    xgCokluMasraf->SQL.SetText(
        Sql("Select m.*, p.HS_ADI, k.KSTKODU, k.KSTORANI From BNKMSRF m"
            " Left Join MUPLAN p On p.HESAP_KODU = m.MUHKODU And p.AGM = 'M'"
            " Left Join BNKKSTMAS k On k.INCKEYNO = m.BNKKSTINCKEYNO"
            " Where m.REFERANSNO = %1 Order By m.INCKEYNO",
            Field("REFERANSNO").AsString()));
    xgCokluMasraf->SetActive(true);
}

QString TFrmBnkHavale::IntegrationKey() const { return IsSaved() ? Field("ENTEGREFKEY").AsString() : QString(); }

// A number opens its record, without its zeros, too; a whole one that is new begins one. Any other shorter text names a
// series and gets its next number.
void TFrmBnkHavale::ReferansNoExit(TComponent*)
{
    if (!QBnkLogTra->Active())
        return;
    const QString typed = ReferansNo->Text().trimmed();
    QString number = TamRefNo(typed);
    // Leaving the field with its own number only writes it back in full, and no record is searched
    // for or begun.
    if (number == Field("REFERANSNO").AsString())
        return ReferansNo->SetText(number);
    if (TXQuery().RecSQL(
            Sql("Select 1 From BNKLOGTRA Where REFERANSNO = %1 And %2", number, SqlPiece{ListCondition()}))) {
        // An unsaved new record is given up before the move to the one that was found.
        if (IsNew())
            QBnkLogTra->Cancel();
        QBnkLogTra->FindKey({number});
        // The answer is not used, because only the message is wanted here. ShowRecord sets mayType
        // by itself.
        IsRecordLocked(poChange, true);
        return;
    }
    // If "HV" is typed and no record has the completed number, "HV" becomes lastSeries and its
    // next number is fetched. A text of full length is taken as the number itself.
    const bool series = typed.size() < RefNoUzunlugu;
    if (series) {
        lastSeries = typed;
        number = SonrakiBankaLogRefNo(lastSeries);
    }
    // Insert runs QBnkLogTraAfterInsert, which puts in a number from lastSeries. So lastSeries
    // must be set before it and the wanted number after it.
    QBnkLogTra->Insert();
    if (IsNew())
        Field("REFERANSNO").Set(number);
    ReferansNo->SetText(Field("REFERANSNO").AsString());
    if (series)
        FocusLater(ReferansNo);
}

void TFrmBnkHavale::NRReferansNoClick(TComponent*)
{
    FocusLater(ReferansNo);
    const auto row = ShowTablePicker({.table = "BNKLOGTRA",
        .columns = {{"REFERANSNO", "#34047"}, {"BNKOPTARIH", "#34041"}, {"DEKONTNO", "#34049"}, {"ACIKLAMA", "#731"},
            {"TUTAR", "#34058", true}},
        .restriction = {ListCondition(), {}},
        .caption = TransferTitle(FIslemTipi)});
    if (!row)
        return;
    // The chosen number takes the same way as a typed one.
    ReferansNo->SetText(row->Key());
    ReferansNoExit(this);
}

void TFrmBnkHavale::BnkOpTarihExit(TComponent*)
{
    // A date that was not changed must not overwrite a value date the user has set separately.
    if (!Typing() || !memory.passed.IsNew(Field("BNKOPTARIH")))
        return;
    Field("EFFEKTIFTARIH").Set(Field("BNKOPTARIH").Value());
    AskRatesAgain();
    // Called later, when the focus has moved on. By then the record may be closed or the user back
    // in the field, which TakeBankValueDate tests first.
    CallLater(Method(this, &TFrmBnkHavale::TakeBankValueDate));
}

// A company's own library may move the day to the bank's next working day.
void TFrmBnkHavale::TakeBankValueDate(TComponent*)
{
    if (!Typing() || BnkOpTarih->Focused())
        return;
    const QDateTime typed = Field("BNKOPTARIH").AsDateTime();
    const QDateTime day = BankaVadeBul(Hesap.KorHesKodu, 0, false, typed);
    // A zero date or the same day leaves both dates as they are.
    if (IsZeroDate(day) || day == typed)
        return;
    Field("BNKOPTARIH").Set(day);
    Field("EFFEKTIFTARIH").Set(day);
}

void TFrmBnkHavale::DurumChange(TComponent*)
{
    // ShowRecord sets the item index from DURUM. Equal values are skipped, so that merely showing
    // a record does not write to the field.
    if (QBnkLogTra->Active() && Durum->ItemIndex() != Field("DURUM").AsInteger())
        Field("DURUM").Set(Durum->ItemIndex());
}
