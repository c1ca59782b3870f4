// Saving a transfer: its fields are checked in their order, the engine writes it, and then comes what follows a commit.
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/banking/rules/accounts/iban.h"
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/banking/engine/transfer_print/transfer_notices.h"
#include "module/banking/engine/transfer_print/transfer_print.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/invoice/posting/ledger/printed_voucher.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/services/after_commit.h"

// ---- Refusing

// All that was typed stays.
void TFrmBnkHavale::StopAt(TWinControl* field, const QString& reason)
{
    if (!reason.isEmpty())
        ShowMessageDialog(reason, mkError);
    ShowPage(field);
    FocusLater(field);
    Abort();
}

// An empty field is named, one with a value that does not do is quoted.
static QString WhyRefused(const TWinControl& field)
{
    const QString typed = field.Text().trimmed();
    const TKorLabel* label = LabelOf(field);
    return label && (typed.isEmpty() || typed == FormatNDSValue(0, 2))
        ? Msg(-6779, "The required field").arg(QString(label->Caption()).remove('&'))
        : Msg(-9502, "This value is not valid: %1").arg(typed);
}

// ---- Checks

// Who saves from the middle of a field has not left it, and what follows from it would be that of its old value: the
// lira of a foreign amount, the tax on a charge, the IBAN of a customer.
void TFrmBnkHavale::SettleLastField()
{
    if (TWinControl* field = std::exchange(memory.lastChanged, nullptr); field && field == ActiveControl())
        field->OnExit(field);
}

void TFrmBnkHavale::CheckFields()
{
    const auto text = [&](const char* column) { return Field(column).AsString(); };
    if (text("REFERANSNO").isEmpty())
        StopAt(ReferansNo, WhyRefused(*ReferansNo));
    if (!CheckIntegratedChange(this, true, true, nullptr))
        Abort();
    if (Field("BNKOPTARIH").IsNull())
        StopAt(BnkOpTarih, WhyRefused(*BnkOpTarih));
    if (MuhRefKod->Enabled() && !MuhRefKodKontrol(TKodGerekli::Evet, text("MUHREFKOD")))
        StopAt(MuhRefKod);
    if (!ProjeKoduKontrol(TKodGerekli::Evet, text("PROJEKODU")))
        StopAt(ProjeKodu);
    if (PlasiyerKodu->Enabled() && !PlasiyerKoduKontrol(TKodGerekli::Evet, text("PLASIYERKODU")))
        StopAt(PlasiyerKodu);
    if (const auto refusal = KarsiHesKodKontrol(TMoment::Save))
        StopAt(KarsiHesKod, *refusal);
    CheckIBAN();
    CheckCounterBank();
    if (Hesap.DovizTipi > 0 && Field("DOVIZTUTAR").AsFloat() <= 0)
        StopAt(DovizTutar, WhyRefused(*DovizTutar));
    if (Field("TUTAR").AsFloat() <= 0)
        StopAt(Tutar, WhyRefused(*Tutar));
}

// Only wrong check digits stop the save; where the IBAN disagrees with the other fields, the user decides.
void TFrmBnkHavale::CheckIBAN()
{
    const QString iban = Field("KARSIIBANNO").AsString();
    if (iban.isEmpty() || !IBANNo->Enabled())
        return;
    if (!IBANIsAcceptable(iban))
        StopAt(IBANNo);
    ShowIBANInfo();
    if (ibanBank == IBAN_TCMB_NOT_FOUND)
        ShowMessageDialog(Msg(37, 2273, "Check the IBAN") + ' '
                + Msg(37, 2272, "The bank of this IBAN is not in the central bank's list"),
            mkError);
    else if (!Field("KARSIBANKAKODU").IsNull())
        AskUpdateBankCode();
    if (!ibanAccount.isEmpty() && !Field("KARSIBANKAHESNO").IsNull())
        AskUpdateAccountNo();
}

// An IBAN is enough by itself.
void TFrmBnkHavale::CheckCounterBank()
{
    if (!KarsiBankaKodu->Enabled())
        return;
    const QString branch = Field("KARSISUBEKODU").AsString();
    const bool hasIBAN = !Field("KARSIIBANNO").AsString().isEmpty();
    const bool known = GetTCMBBankaSubeIsmi(Field("KARSIBANKAKODU").AsString(), branch).has_value();
    if (!hasIBAN && (!known || Field("KARSIBANKAHESNO").AsString().isEmpty()))
        StopAt(IBANNo, Msg(34075, "Enter the receiver's IBAN"));
    if (!branch.isEmpty() && !known)
        StopAt(KarsiBankaKodu, WhyRefused(*KarsiBankaKodu));
}

// Answers its currency.
int TFrmBnkHavale::CheckChargeAccount(const TChargeFields& fields)
{
    const auto account = ChargeAccount(fields.Hesap->Field()->AsString(), Hesap);
    if (!account)
        StopAt(fields.Hesap);
    if (const QString reason = WhyUnusable(*account); !reason.isEmpty())
        StopAt(fields.Hesap, reason);
    return account->DovizTipi;
}

void TFrmBnkHavale::CheckCharge(const TChargeFields& fields, TMasrafGrubu& charge, int currency)
{
    charge.DovizTipi = currency;
    if (currency > 0 && charge.DovizTutar <= 0)
        StopAt(fields.DovizTutar);
    const auto ledger = GetMuhHesapBilgi(TKodGerekli::Evet, charge.MuhKodu);
    if (!ledger)
        StopAt(fields.MuhKodu);
    charge.MuhKodu = ledger->Kod;
    if (!ledger->RefGerekli)
        charge.MuhRefKod.clear();
    else if (!MuhRefKodKontrol(TKodGerekli::Evet, charge.MuhRefKod))
        StopAt(fields.RefKod);
    if (!ProjeKoduKontrol(TKodGerekli::Evet, charge.ProjeKodu))
        StopAt(fields.ProjeKodu);
}

THavaleKaydi TFrmBnkHavale::CheckedRecord()
{
    SettleLastField();
    ProposeCharges();
    SetDefaultDescriptions();
    CheckFields();
    THavaleKaydi record = TransferOf(*QBnkLogTra);
    if (TSBilgi2->TabVisible() && record.GelGid.Tutar > 0) {
        CheckCharge(bankCharge, record.GelGid, CheckChargeAccount(bankCharge));
        if (record.Vergi.Tutar > 0)
            CheckCharge(chargeTax, record.Vergi, record.GelGid.DovizTipi);
    }
    if (TSBilgi2->TabVisible() && record.DigMas.Tutar > 0)
        CheckCharge(otherCharge, record.DigMas, CheckChargeAccount(otherCharge));
    if (!CompleteTransfer(record, Hesap, {FIslemTipi, Gelen(), KarsiKur, CikHesKur, Following()}))
        StopAt(DovizTutar, Msg(34074, "No rate follows from a foreign amount of 0"));
    return record;
}

void TFrmBnkHavale::Confirm(const THavaleKaydi& record)
{
    QString question = FIslemTipi == dtVirman ? Msg(37, 340, "Save the virman") : Msg(37, 341, "Save the transfer");
    if (FIslemTipi == dtVirman && KarsiKur.Known())
        question.prepend(Msg(37, 2283, "Foreign amount of the other account") + ": "
            + FormatNDSValue(record.KarsiDovizTutar, decimals[ndstDovTutar]) + "\r\n");
    if (ShowMessageDialog(question, mkYesNo) != mrYes)
        Abort();
}

// ---- Saving

// After the last field of a page stands a stop that cannot be seen: who types through the fields goes on, or saves.
void TFrmBnkHavale::GolgeText1Enter(TComponent*)
{
    if (TSBilgi2->TabVisible()) {
        if (PCBnkHavale->SelectPage(TSBilgi2))
            FocusLater(GelGidKorHesKodu);
        return;
    }
    FocusLater(ReferansNo);  // or where a check sends the user
    QBnkLogTra->Post();
}

void TFrmBnkHavale::GolgeText2Enter(TComponent*)
{
    FocusLater(GelGidKorHesKodu);
    QBnkLogTra->Post();
}

// Cards may have got other accounts since: who confirms the transfer moves it there.
void TFrmBnkHavale::KeyDown(uint16_t& key, unsigned shift)
{
    if (key == VK_F5 && !shift && PCBnkHavale->ActivePage() != TSTip && IsSaved() && !Typing() && MayCorrect()
        && IsPostedElsewhere(asShown))
        QBnkLogTra->Edit();
    TFormChild::KeyDown(key, shift);
}

void TFrmBnkHavale::QBnkLogTraBeforePost(TXKorSet&)
{
    if (!IsNew() && !MayCorrect())
        Abort();
    checked = CheckedRecord();
    if (IsNew())
        Confirm(checked);
}

void TFrmBnkHavale::QBnkLogTraWriteRow(TXKorSet&)
{
    const bool isNew = IsNew();
    const QString path = isNew && NeededSession().State().DeskhubVarmi
        ? ShowWorkflowPath(TransferProgram(FIslemTipi), "BNKLOGTRA", *QBnkLogTra, true)
        : QString();
    saved = isNew ? SaveNewTransfer(checked, path) : CorrectTransfer(checked, &asShown);
    TahRefNo = saved.Kayit.ReferansNo;
    PostMessage(Handle(), ToTransferForm::RefreshAccounts, isNew);
}

// ---- After the commit: nothing here can undo it

void TFrmBnkHavale::QBnkLogTraAfterPost(TXKorSet&)
{
    const THavaleSonucu done = saved;  // the next one may be saved while a window is open
    if (forCollection)
        ModalResult = mrOk;
    if (done.Kayit.ReferansNo != checked.ReferansNo)
        ShowMessageDialog(Msg(37, 346, "Another user has taken the reference number") + ' ' + checked.ReferansNo + ". "
                + Msg(37, 347, "The transfer was saved as") + ' ' + done.Kayit.ReferansNo,
            mkWarning);
    AfterSaved([&] { AfterPosting(done); });
    AfterSaved([&] { HavaleEftDizaynYazdir(done.Kayit.ReferansNo); });
    AfterSaved([&] { HavaleSmsGonder(done.Kayit.ReferansNo); });
}

// Of a reverse record too.
void TFrmBnkHavale::AfterPosting(const THavaleSonucu& posted)
{
    const THavaleIslendi& done = posted.Islendi;
    if (!done.Fis.No.isEmpty() && CanPrintVouchers())
        PrintIntegrationVoucher(done.Fis);
    if (done.CariIncKeyNo != -1)
        OzelHesapKapat(posted.Kayit.KarsiHesKod, posted.Kayit.BA != 'B', done.CariIncKeyNo);
}

void TFrmBnkHavale::WndProc(TMessage& message)
{
    if (message.Msg == ToTransferForm::RefreshAccounts)
        Guard([&] { WMBnkHesSabitYenile(message.WParam != 0); });
    else
        TFormChild::WndProc(message);
}

// The list and the balances as they are now. An account that was locked meanwhile takes no further record.
void TFrmBnkHavale::WMBnkHesSabitYenile(bool nextRecord)
{
    if (!QBnkLogTra->Active() || !Visible())
        return;
    XGBnkHavale->Refresh();
    FillStatusBars();
    if (Typing())
        return;
    if (!CheckBankAccount()) {
        PCBnkHavale->SetActivePage(TSTip);
        PCBnkHavaleChange(this);
        return FocusLater(KorHesKodu);
    }
    QBnkLogTra->ReFresh();
    PCBnkHavale->SetActivePage(TSBilgi1);
    FocusLater(ReferansNo);
    if (!nextRecord)
        return;
    QBnkLogTra->Last();
    QBnkLogTra->Insert();
}
