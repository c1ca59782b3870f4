/*
 * Lets a user approve a received transfer or take the approval back, and reverse a transfer
 * between local depots by a new one. In both forms a partly typed number is completed against the
 * transfers that qualify, and the OK button repeats that step before it hands the number to the
 * engine. The engine's refusals come back as an exception in the approval and as a filled error
 * list in the reversal. The approval form empties itself for the next transfer, while the reversal
 * form works once and then disables its button.
 */
#include "module/logistics/screens/warehouse/transfer_forms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/official_number.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/form/windows/detail_viewer.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/logistics/engine/warehouse/transfer_approval.h"
#include "module/logistics/engine/warehouse/transfer_reversal.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/questions.h"

// Enter goes from field to field.
static void SetUpButtons(TKorBitButton& ok, TKorBitButton& cancel)
{
    ok.SetKorButtonType(kbtnOk);
    cancel.SetKorButtonType(kbtnCancel);
    cancel.Cancel = true;
}

// The number of the one that the user means, who need not type all of it.
static QString NumberAmong(const QString& transfers, TKorEdit& field)
{
    // The condition goes into the statement as raw SQL, so it must come from the program and not
    // from user input; the number is passed as a value. The completed number is written back, so
    // the field and the caller see the same text.
    field.SetText(WholeDocumentNumber(field.Text(), [&](const QString& number) {
        return TXQuery().RecSQL(
            Sql("Select 1 From TBLFATUIRS Where %1 And FATIRS_NO = %2", SqlPiece{transfers}, number));
    }));
    return field.Text();
}

static std::optional<TPickedRow> PickTransfer(const QString& condition)
{
    return ShowTablePicker({.table = "TBLFATUIRS",
        .columns = {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
        .restriction = {condition, {}},
        .caption = Msg(1047, "Document picker")});
}

// ---- Approval

const TPickerDef TDeptransonay::Customers{"CASABIT", {{"CARI_KOD", "#1121"}, {"CARI_ISIM", "#1122"}}, "#1804"};

TDeptransonay::TDeptransonay(TComponent* owner)
    : TFormChild(owner, "Deptransonay", {.tag = 37306, .width = 340, .border = bsDialog, .catalogue = 1})
{}

void TDeptransonay::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    irsno->SetCharCase(ecUpperCase);
    rdgOnay->SetColumns(2);
    rdgOnay->Items.Add(Msg(1953, "Approve"));
    rdgOnay->Items.Add(Msg(3292, "Take the approval back"));
    // The choices must be added before one is selected. Approving() relies on the first of them
    // being approval.
    rdgOnay->ShowItemIndex(0);
    SetUpButtons(*tamambtn, *iptalbtn);
    LinkLabelOf(*irsno, {1, 11}, "Numara");
    LinkLabelOf(*carikod, {5, 2}, "CARI_KOD");
}

void TDeptransonay::ClearDocument()
{
    irsno->Clear();
    carikod->Clear();
}

// The account follows the number; where several transfers have it, the user says which.
void TDeptransonay::irsnoExit(TComponent*)
{
    const QString number = NumberAmong(TransfersToApprove(TransDepoSube->Checked(), Approving()), *irsno);
    // An empty number leaves the account as it is.
    if (number.isEmpty())
        return;
    if (const auto account = AccountOfTransfer(TransDepoSube->Checked(), number, Approving()))
        carikod->SetText(*account);
}

void TDeptransonay::RehberBtn1Click(TComponent*)
{
    if (const auto row = PickTransfer(TransfersToApprove(TransDepoSube->Checked(), Approving()))) {
        // The field holds fifteen places, so a key such as 7 is shown as 000000000000007.
        irsno->SetText(PadLeftChar(row->Key(), 15, '0'));
        carikod->SetText((*row)["CARI_KODU"]);
    }
}

void TDeptransonay::tamambtnClick(TComponent*)
{
    irsnoExit(irsno);  // the key may not have left the number
    // Built only after irsnoExit, which may have changed both the number and the account.
    const TReceivedTransfer transfer{TransDepoSube->Checked(), irsno->Text(), carikod->Text().trimmed()};
    try {
        CheckTransferApproval(transfer, Approving());
        // Declining here leaves the approval, the fields and the focus as they were, so the user
        // can go on with the same transfer.
        if (!BelgeyiOnaylat(transfer.local ? "8" : "9", transfer.number, transfer.account, transfer.local ? 2 : -1))
            return;
        // The text that comes back is added to the success message below.
        const QString periods = SetTransferApproval(transfer, Approving());
        ClearDocument();
        ShowMessageDialog(Msg(1893, "Done.") + periods, mkNotice);
    } catch (const std::runtime_error& failure) {
        ShowMessageDialog(QString::fromUtf8(failure.what()), mkError);
    }
    // Reached after success and after a refusal alike.
    FocusLater(iptalbtn);
}

// ---- Reversal

TFrmDepTransOlustur::TFrmDepTransOlustur(TComponent* owner)
    : TFormChild(owner, "FrmDepTransOlustur", {.tag = 2096, .border = bsDialog, .catalogue = 1})
{}

void TFrmDepTransOlustur::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    Numara->SetCharCase(ecUpperCase);
    dTarih->SetEditMask(GetDateEditMask());
    dTarih->SetDate(Today());
    dTarih->AllowNullDate = false;
    SetUpButtons(*TamamBtn, *BitBtn2);
    LinkLabelOf(*Numara, {1, 11}, "Numara");
}

bool TFrmDepTransOlustur::NeedTransfer()
{
    const QString number = NumberAmong(LocalTransfers(), *Numara);
    // Being found is not enough: the number must also be that of a local transfer. An empty number
    // gets no message here, only the focus back.
    if (!number.isEmpty() && IsLocalTransfer(number))
        return true;
    if (!number.isEmpty())
        ShowMessageDialog(number + ' ' + Msg(2095, "is not a local depot transfer."), mkNotice);
    FocusLater(Numara);
    return false;
}

void TFrmDepTransOlustur::NumaraExit(TComponent*)
{
    // Moving to the cancel button must not start the check, or a wrong number would get in the way
    // of leaving the form.
    if (ActiveControl() != BitBtn2)
        NeedTransfer();
}

void TFrmDepTransOlustur::RehberBtn1Click(TComponent*)
{
    if (const auto row = PickTransfer(LocalTransfers())) {
        Numara->SetText(PadLeftChar(row->Key(), 15, '0'));
        Numara->SetFocus();
    }
}

void TFrmDepTransOlustur::TamamBtnClick(TComponent*)
{
    // Checked again, since the button can be pressed by a key without the number field being left.
    if (!NeedTransfer())
        return;
    const QDateTime day = dTarih->Date();
    if (!day.isValid()) {
        ShowMessageDialog(Msg(37307, "Enter the date of the new transfer."), mkNotice);
        return FocusLater(dTarih);
    }
    TErrorWindow window(this);
    // The error list keeps a pointer to the window, so the window has to be declared first and
    // thereby outlives it.
    THataForm errors(&window);
    const QString made = ReverseLocalTransfer(Numara->Text(), day, errors);
    // An empty number means that no transfer was made. The button stays enabled, so the user can
    // correct the input and try again.
    if (made.isEmpty()) {
        errors.Kontrol();
        return;
    }
    TamamBtn->SetEnabled(false);  // once is enough
    ShowMessageDialog(made + ' ' + Msg(2092, "was saved."), mkNotice);
}
