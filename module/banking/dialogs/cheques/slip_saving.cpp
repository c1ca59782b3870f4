// Saving, cancelling and deleting a row, completing the slip. The engine writes; the dataset is then left nothing to
// write and reads the slip again.
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/engine/cheques/deletion.h"
#include "module/banking/engine/cheques/taking_back.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/services/after_commit.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/loss_question.h"

void TMusGiris::StopAt(TWinControl* field, const QString& reason)
{
    if (!reason.isEmpty())
        ShowMessageDialog(reason, mkError);
    SendBack(field);
    Abort();
}

// After the last field stands a stop that cannot be seen: who types through the fields saves.
void TMusGiris::golgeEnter(TComponent*)
{
    FocusLater(sc_alb_no);  // or where a check sends the user
    if (Typing())
        giriz_input->Post();
}

// ---- Checks

// The letter of the series may have been changed since the numbers were proposed.
void TMusGiris::CheckSeries()
{
    const QString series = CekSenetSerisi(mcs).left(1);
    if (ColumnText("SC_NO").left(1) != series)
        Abort();
    if (ColumnText("SC_ALB_NO").left(1) != series)
        StopAt(sc_alb_no);
}

void TMusGiris::CheckRow()
{
    if (!IsNew() && !rowMayChange)
        Abort();
    if (sc_giristrh->Enabled()) {
        sc_giristrhEnter(this);
        if (IsZeroDate(Column("SC_GIRTRH").AsDateTime()))
            StopAt(sc_giristrh, KindText(850));
    }
    if (sc_verenk->Enabled())
        if (const auto refusal = WhyNotGiver(VerenBul(ColumnText("SC_VERENK"))))
            StopAt(sc_verenk, *refusal);
    if (vadetrh->Enabled() && !TakeDueDate())
        StopAt(vadetrh, KindText(850));
    if (PLASIYER_KODU->Enabled() && !ShowSalesperson())
        StopAt(PLASIYER_KODU, KindText(851));
    if (Column("TUTAR").AsFloat() <= 0)
        StopAt(tutar);
    if (proje_kodu->Enabled() && !ProjectExists())
        StopAt(proje_kodu);
    if (ref_kodu->Enabled() && ColumnText("REFKOD").isEmpty())
        StopAt(ref_kodu);
    if (IsNew())
        CheckSeries();
    FitRate();
}

// ---- Saving

void TMusGiris::giriz_inputBeforePost(TXKorSet&) { CheckRow(); }

void TMusGiris::giriz_inputWriteRow(TXKorSet&)
{
    const bool isNew = IsNew();
    const bool contracts = IsSet("SC_CARIDETAY") && ChequesServeContracts.IsOn();
    if (isNew && contracts && BaglantiNo > 0)
        Column("YEDEK9").Set(BaglantiNo);
    TSatirDegerleri row = SatirDegerleri(*giriz_input);
    const TKayitNo shown{row["SC_NO"].toString(), row["SC_ALB_NO"].toString()};
    TKayitNo saved = shown;
    if (isNew)
        saved = CekSenetEkle(mcs, row, rowBefore.isEmpty() ? std::optional(proposedSlip) : std::nullopt);
    else
        CekSenetDegistir(mcs, shownRow, row);

    // Committed. What follows cannot undo it.
    if (isNew && saved.ScNo != shown.ScNo && HarAcikList.contains(shown.ScNo))
        HarAcikList[saved.ScNo] = HarAcikList.take(shown.ScNo);
    row["SC_NO"] = saved.ScNo;
    row["SC_ALB_NO"] = saved.BordroNo;
    rowBefore = row;
    NoteOtherNumbers(shown, saved);
    openSlip = saved.BordroNo;
    correctedRow = isNew ? QString() : saved.ScNo;
    TahSCNo = saved.ScNo;
    if (contracts)
        BaglantiNo = 0;  // each has its own
    slipCompleted = false;
    rows = TRows::Outdated;
    PostMessage(Handle(), ToChequeForm::RefreshSlips, isNew);
}

// Notes on the company's own forms are printed one by one.
void TMusGiris::giriz_inputAfterPost(TXKorSet&)
{
    if (!IsCheque() && IsSet("MATBU_CEK"))
        AfterSaved([this, number = TahSCNo] { PrintNote(number); });
}

// Somebody else has taken the number that was proposed.
void TMusGiris::NoteOtherNumbers(const TKayitNo& shown, const TKayitNo& saved)
{
    const auto replaced = [this](const QString& before, const QString& now) {
        return before + ' ' + KindText(859) + ' ' + now + ' ' + KindText(860);
    };
    if (saved.ScNo != shown.ScNo)
        otherNumbers = KindText(858) + ' ' + replaced(shown.ScNo, saved.ScNo);
    if (saved.BordroNo != shown.BordroNo)
        otherNumbers += (otherNumbers.isEmpty() ? "" : "\r\n") + Msg(35160, "Slip number") + ' '
            + replaced(shown.BordroNo, saved.BordroNo);
}

void TMusGiris::PrintNote(const QString& number)
{
    if (!HasSuiteLibrary(kChequeDesignLibrary))
        RaiseWarning(Msg(10, 400, "The designs of cheques and notes could not be loaded"));
    if (const auto print = GetModuleDLLProc<TCekSenetBasim>(kChequeDesignLibrary, "CekSenetBasim"))
        print(NeededSession(), kPaperDesigns, CekSenetTabloAdi(mcs), 1, number);
}

void TMusGiris::WndProc(TMessage& message)
{
    if (message.Msg == ToChequeForm::RefreshSlips)
        Guard([&] { bordro_listesini_yenile(message.WParam != 0); });
    else
        TFormChild::WndProc(message);
}

// After a new row comes the next one; after a correction the row below, unless the user has gone elsewhere.
void TMusGiris::bordro_listesini_yenile(bool isNew)
{
    rows = TRows::Shown;
    if (const QString warning = std::exchange(otherNumbers, {}); !warning.isEmpty())
        ShowMessageDialog(warning, mkWarning);
    if (FromHizliTah)
        return FinishCollection();
    if (isNew) {
        sc_alb_no->SetFocus();  // before there is a row again, whose fields would ask for their values
        BordroAc(openSlip);
        return sc_alb_no->SelectAll();  // another number can be typed at once
    }
    if (IsNew())
        return;
    const QString here = giriz_input->IsEmpty() ? correctedRow : ColumnText("SC_NO");
    BordroAc(openSlip, here);
    if (here == correctedRow)
        giriz_input->Next(true);
}

// ---- Giving a new row up

// The form goes back to the last row of the slip, or of the slips before it. Where there is none, the new row stays.
void TMusGiris::giriz_inputBeforeCancel(TXKorSet&)
{
    rowAfterCancel.clear();
    if (rows == TRows::Outdated || !IsNew())
        return;
    if (FromHizliTah) {  // other slips are no matter of the collection
        ModalResult = mrCancel;
        Abort();
    }
    const SqlPiece table{CekSenetTabloAdi(mcs)};
    TXQuery q;
    const auto last = [&](const char* which) {
        q.RecSQL(Sql("Select Max(SC_NO) From %1 Where SC_ALB_NO %2 %3 And GIRILDIGIYER = %4", table, SqlPiece{which},
            ColumnText("SC_ALB_NO"), EnteredOnSlip));
        return q.Fields(0).AsString();
    };
    rowAfterCancel = last("=");
    if (rowAfterCancel.isEmpty())
        rowAfterCancel = last("<");
    if (rowAfterCancel.isEmpty())
        Abort();
}

void TMusGiris::giriz_inputAfterCancel(TXKorSet&)
{
    if (rows != TRows::Outdated && !rowAfterCancel.isEmpty())
        ScNoAc(std::exchange(rowAfterCancel, {}));
}

// ---- Deleting

void TMusGiris::giriz_inputBeforeDelete(TXKorSet&)
{
    if (!rowMayChange) {
        ShowMessageDialog(Msg(9, 1494, "This record cannot be deleted"), mkError);
        Abort();
    }
    if (figures.Adet < 2)
        CancelSlip();
    else {
        CekSenetSil(mcs, openSlip, ColumnText("SC_NO"));
        HarAcikList.remove(ColumnText("SC_NO"));
        slipCompleted = false;
        rowBefore.clear();
        rows = TRows::Outdated;
        PostMessage(Handle(), ToChequeForm::RefreshSlips, true);
    }
    Abort();  // the row is gone already
}

// With its last row goes the slip, and all that it posted.
void TMusGiris::CancelSlip()
{
    const QString slip = ColumnText("SC_ALB_NO");
    if (ShowMessageDialog(Msg(10, 1271, "This is the last record of the slip"), mkYesNoLoss) != mrYes)
        return;
    NeedOpenDay(mcs, poDelete, Column("SC_GIRTRH").AsDateTime());
    if (CariKilitKontrol(ColumnText("SC_VERENK"))
        || ShowMessageDialog(KindText(1272) + ' ' + KindText(853), mkYesNoLoss) != mrYes)
        return;
    AlindiBordroSil(mcs, slip, 1);
    CallLater(Method(this, &TMusGiris::BeginAnew));
}

// ---- Completing the slip

void TMusGiris::BeginAnew(TComponent*)
{
    rowBefore.clear();
    HarAcikList.clear();
    correctedRow.clear();
    notesChanged = false;
    slipCompleted = true;
    nextNumbers = CekSenetNumaralari(mcs);
    giriz_input->Close();
    sc_alb_no->SetFocus();
    BordroAc(nextNumbers.alb_no);
    sc_alb_no->SelectAll();
}

void TMusGiris::bordro_bitirClick(TComponent*)
{
    if (FromHizliTah && IsNew())
        return giriz_input->Post();  // which completes its slip
    if (TFieldDataLink* field = ActiveControl() ? ActiveControl()->DataLink() : nullptr)
        field->UpdateRecord();  // the button takes no focus from it
    const bool typedWhole = IsNew() && !Column("VADETRH").IsNull() && !Column("TUTAR").IsNull();
    if (giriz_input->State() == dsEdit || typedWhole)
        giriz_input->Post();  // it belongs to the slip
    BordroyuTamamla(true);
}

// The user gave up: he stands at the last row.
void TMusGiris::GoToLastRow(const QString& slip)
{
    TXQuery q;
    q.RecSQL(Sql("Select Max(SC_NO) From %1 Where SC_ALB_NO = %2", SqlPiece{CekSenetTabloAdi(mcs)}, slip));
    if (FromHizliTah || !ScNoAc(q.Fields(0).AsString()))
        ShowMessageDialog(KindText(888), mkError);
}

bool TMusGiris::BordroyuTamamla(bool asked, const QString& YeniVeren)
{
    const QString slip = openSlip;
    TXQuery q;
    q.RecSQL(Sql("Select Count(*) Filter (Where YEDEK6 = 'E'), Count(*) Filter (Where GIRIS_BORDRO = 'E'),"
                 " Count(*) Filter (Where GIRILDIGIYER = %3) From %1 Where SC_ALB_NO = %2",
        SqlPiece{CekSenetTabloAdi(mcs)}, slip, EnteredOnSlip));
    if (q.Fields(2).AsInteger() == 0)
        return false;
    const bool before = q.Fields(0).AsInteger() > 0, posted = q.Fields(1).AsInteger() > 0;
    if (before ? ShowMessageDialog(KindText(1001), mkYesNo) != mrYes
               : asked && ShowMessageDialog(KindText(861), mkYesNo) != mrYes)
        return false;

    TBordroParametreleri choices = BordroVarsayilanlari(mcs, slip);
    choices.HarAcikList = HarAcikList;
    choices.BagNo = YeniVeren.isEmpty() ? BaglantiNo : 0;
    if (!BordroTamamla(choices,
            {.Uyar = YeniVeren.isEmpty() && posted,
                .HizliTahsilat = FromHizliTah.has_value(),
                .OrtakIslemTipi = OrtakIslemTipi,
                .YeniVeren = YeniVeren})) {
        GoToLastRow(slip);
        return false;
    }
    ShowMessageDialog(KindText(878), mkNotice);
    slipCompleted = true;
    if (FromHizliTah)
        ModalResult = mrOk;
    else
        BeginAnew();
    return true;
}

// A collection takes the cheque as it is credited by its slip: the slip is completed at once.
void TMusGiris::FinishCollection()
{
    BordroyuTamamla(false);
    slipCompleted = true;  // a slip that was not completed can be, from the menu
    ModalResult = mrOk;
}

bool TMusGiris::CloseQuery()
{
    if (!TFormChild::CloseQuery())
        return false;
    if (!slipCompleted) {
        const QString question = notesChanged
            ? KindText(889) + ' ' + Msg(9, 1458, "The descriptions of movements are lost") + "\r\n" + KindText(853)
            : KindText(889) + ' ' + KindText(853);
        slipCompleted = ShowMessageDialog(question, mkYesNoLoss) == mrYes;
    }
    return slipCompleted;
}
