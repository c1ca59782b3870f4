/*
 * Lists the order lines that wait to be shipped by this branch and turns the ticked ones into
 * transfers. ShipLines does the work and calls back for what the user must supply: the header from
 * the dialog in the second half, the carrier, and the sending. Its results are shown in a grid,
 * failures included, and the list is read again. The dialog proposes a date and a number, and
 * checks them on OK before Header is read.
 */
#include "module/orders/screens/supply/other_branch_form.h"
#include "module/core/format/dates.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/ui/pickers/grid_box.h"
#include <QScopeGuard>

namespace other_branch {

TfrmDispatchOrderFromOtherBranch::TfrmDispatchOrderFromOtherBranch(TComponent* owner)
    : TFormChild(owner, "frmDispatchOrderFromOtherBranch", {.tag = 32350, .width = 1180, .height = 560})
{
    // The grid shows listOrders itself, so whoever changes the list or a tick has to call
    // ApplyChanges afterwards.
    grdOrders->BindToList(listOrders);
}

void TfrmDispatchOrderFromOtherBranch::btnGetRecordsClick(TComponent*)
{
    listOrders = ReadLinesToShip();
    grdOrders->ApplyChanges();
    sbMain->SetPanel(0, Msg(32361, "%1 lines wait for this branch.").arg(listOrders.size()));
}

// F5 lists, and ships what was ticked.
void TfrmDispatchOrderFromOtherBranch::KorDSMes(TNavAction action)
{
    if (action != naPost)
        return;
    // One tick is enough to make the key ship; without any it reads the list and puts the focus on
    // its first row, ready for ticking.
    if (std::ranges::any_of(listOrders, [](const auto& line) { return line->Selected; }))
        return btnCreateDAT->Click();
    btnGetRecords->Click();
    grdOrders->FocusRow(0);
    FocusLater(grdOrders);
}

void TfrmDispatchOrderFromOtherBranch::SelectClick(TComponent* button)
{
    // Both buttons share this handler; the one that is not btnSelectAll clears the ticks.
    for (const auto& line : listOrders)
        line->Selected = button == btnSelectAll;
    grdOrders->ApplyChanges();
}

static std::optional<TTransferHeader> AskTransferHeader(const TOrder& order, TGnlFat& transfer)
{
    auto* dialog = TForm::New<TFrmFarkliSubeEkBilgi>(transfer, order);
    // Frees the dialog on each way out, also when an exception is thrown. The header is copied
    // into the return value before that happens. None means that the user did not confirm.
    const auto free = qScopeGuard([&] { dialog->Free(); });
    return dialog->ShowModal() == mrOk ? std::optional(dialog->Header()) : std::nullopt;
}

void TfrmDispatchOrderFromOtherBranch::btnCreateDATClick(TComponent*)
{
    const auto sendAtOnce = [this](TGnlFat& transfer) {
        // Program 1, 124 is in force just while the document is sent and ends with this function.
        const ProgramScope sending(1, 124);
        OpenScreen(TDocScreen::SendEDocument, {.owner = this, .document = transfer});
    };
    // ShipLines runs to its end, dialogs included, before the results appear.
    ShowResults(ShipLines(listOrders,
        {.header = AskTransferHeader,
            .carrier = [this](TGnlFat& transfer) { run_fields::AskCarrier(*this, transfer); },
            .send = sendAtOnce}));
    // Read again even if nothing was shipped, so the old lines and their ticks are gone.
    btnGetRecordsClick(nullptr);
}

void TfrmDispatchOrderFromOtherBranch::ShowResults(const std::vector<TDATResult>& results)
{
    if (results.empty())
        return;
    TKorGridBoxParams box{.AOwner = this, .Caption = Msg(-4233, "Result"), .Width = 800, .Height = 400};
    box.CellAutoHeight = true;
    box.ApplyBestFit = false;
    AddGridBoxColumn(box.Columns, Msg(5520, "Branch of the order"), ftString, "OrderBranchCode", 140);
    AddGridBoxColumn(box.Columns, Msg(1621, "Order number"), ftString, "OrderNo", 140);
    AddGridBoxColumn(box.Columns, Msg(5550, "Line of the order"), ftString, "OrderItemNo", 124);
    AddGridBoxColumn(box.Columns, Msg(3049, "Status"), ftString, "Status", 360);
    // The values must stand in the order of the columns above. A success shows the number of the
    // transfer, a failure its message, with line breaks folded into spaces.
    for (const TDATResult& r : results)
        box.ListSource.push_back({QString::number(r.OrderBranchCode), r.OrderNo, QString::number(r.OrderItemNo),
            r.IsSuccessful ? r.DATNo : r.ErrorMessage.simplified()});
    ShowKorGridBox(box);
}

// ---- The dialog

const TPickerDef TFrmFarkliSubeEkBilgi::References{
    "MUHAREF", {{"GRUP_KOD", "#32358"}, {"GRUP_ISIM", "#731"}}, "#32358"};

TFrmFarkliSubeEkBilgi::TFrmFarkliSubeEkBilgi(TGnlFat& transfer, const TOrder& order)
    : TKorForm(nullptr, "FrmFarkliSubeEkBilgi", {.tag = 32357, .border = bsDialog}), transfer(transfer)
{
    const PARAM& prm = transfer.Prm;
    Position = poScreenCenter;
    const std::pair<TKorEdit*, QString> shown[] = {{edtOrderBranch, QString::number(order.OrderBranch)},
        {edtOrderNo, order.OrderNo}, {edtCustomer, order.CustomerCode + '/' + order.CustomerName},
        {edtToCustomer, order.DispatchToCustomerDisplay}};
    // These describe the order and are there to be read, not changed.
    for (const auto& [field, text] : shown) {
        field->SetText(text);
        field->SetEnabled(false);
    }
    edtDate->SetEditMask(GetDateEditMask());
    edtDate->SetDate(Today());
    edtDocNo->Rare().PopupMenu = pmDocNo.get();
    run_fields::Show(*edtProject, NeededSession().State().ProjeUygulamasiVar == 'E');
    run_fields::Show(*edtRefCode, prm.RefSor == 'E');
    if (prm.RefSor == 'E')
        edtRefCode->SetText(prm.Refkod);
    // Without e-waybills in the parameters the three controls are hidden, and the box is left
    // unticked, so Header reports an ordinary waybill.
    for (TControl* control : std::initializer_list<TControl*>{chkEDispatch, lnkEDispatchInfo, chkSendAtOnce})
        control->SetVisible(prm.EIRSALIYE);
    chkEDispatch->SetChecked(prm.EIRSALIYE);  // as a typed transfer begins
    // Called directly because setting the box to the value it already has need not raise a click,
    // and the dependent controls must be right from the start.
    chkEDispatchClick(nullptr);
    btnCancel->Cancel = true;
    btnCancel->ModalResult = mrCancel;
}

// Meant to be read after ShowModal returned mrOk, when btnOKClick has checked the values.
TTransferHeader TFrmFarkliSubeEkBilgi::Header() const
{
    return {.number = edtDocNo->Text().trimmed(),
        .date = edtDate->Date(),
        .eWaybill = chkEDispatch->Checked(),
        .sendAtOnce = chkSendAtOnce->Checked(),
        .project = edtProject->Text(),
        .reference = edtRefCode->Text()};
}

void TFrmFarkliSubeEkBilgi::edtDocNoChange(TComponent*)
{
    GetNextFaturaNo(*edtDocNo, transfer.Prm.FATURADA_SERI_VARMI, transfer.FQuery2, afDepo);
}

void TFrmFarkliSubeEkBilgi::mniSeriesClick(TComponent*)
{
    const auto series = ShowTablePicker(
        {.table = "EIRSSERI", .columns = {{"SERI", "Seri Kodu"}}, .restriction = {"coalesce(C_YEDEK1,' ')<>'E'", {}}});
    if (series)
        edtDocNo->SetText(NextOfSeries(transfer.Prm, afDepo, series->Key()));
}

void TFrmFarkliSubeEkBilgi::chkEDispatchClick(TComponent*)
{
    const bool on = chkEDispatch->Checked();
    mniSeries->Visible = on;
    lnkEDispatchInfo->SetEnabled(on && run_fields::MayAskCarrier());
    chkSendAtOnce->SetEnabled(on && HasScreen(TDocScreen::SendEDocument));
    // A disabled box keeps its tick, and Header would still ask for sending a waybill that is not
    // electronic.
    if (!on)
        chkSendAtOnce->SetChecked(false);
    // If the box still holds the last proposal, a number from the series for the new kind replaces
    // it and is remembered as the next proposal. A number typed or taken from the series menu
    // differs from the proposal and is kept.
    if (edtDocNo->Text() == proposedNumber)  // what somebody typed stays
        edtDocNo->SetText(proposedNumber = InOwnSeries(transfer.Prm, afDepo, on, NextFaturaNo(afDepo)));
}

bool TFrmFarkliSubeEkBilgi::IsKnown(const TKorEdit& code) const
{
    // The address of the field decides which table is asked. Projects need TUR 'M'; reference
    // codes may belong to this branch or to -1, which stands for all.
    return TXQuery().RecSQL(&code == edtProject
            ? Sql("Select 1 From PROJE Where PROJE_KODU = %1 And TUR = 'M'", code.Text())
            : Sql("Select 1 From MUHAREF Where GRUP_KOD = %1 And SUBE_KODU In (-1,%2)", code.Text(),
                NeededSession().Branch()));
}

void TFrmFarkliSubeEkBilgi::CodeExit(TComponent* code)
{
    // An empty field may be left here, but not confirmed: btnOKClick looks it up too.
    if (auto* edit = static_cast<TKorEdit*>(code); !edit->Text().isEmpty() && !IsKnown(*edit))
        FocusLater(edit);
}

void TFrmFarkliSubeEkBilgi::btnOKClick(TComponent*)
{
    if (edtDocNo->Text().trimmed().isEmpty())
        return FocusLater(edtDocNo);
    if (!edtDate->Date().isValid())
        return FocusLater(edtDate);
    // The entry may be a series instead of a full number; the next number of that series then
    // takes its place. An empty answer leaves the entry as typed. This must come before the series
    // check below, which judges the final number.
    if (const QString next = NextOfSeries(transfer.Prm, afDepo, edtDocNo->Text().trimmed()); !next.isEmpty())
        edtDocNo->SetText(next);
    if (chkEDispatch->Checked() && !IsEIrsSeri(edtDocNo->Text(), nullptr)) {
        ShowMessageDialog("Geçersiz E-Irsaliye Serisi", mkError);
        edtDocNo->SelectAll();
        return FocusLater(edtDocNo);
    }
    for (TKorEdit* code : {edtProject.get(), edtRefCode.get()})
        if (code->Visible() && !IsKnown(*code))
            return FocusLater(code);
    // Reached when all checks passed; each earlier return leaves the dialog open with the focus on
    // the field in question.
    ModalResult = mrOk;
}
}
