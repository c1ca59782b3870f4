// The third page: the list of orders, the two runs of the worker, and what they ask of the user.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/orders/screens/conversion/conversion_form.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/base/errors.h"
#include "module/invoice/document/totals/withheld_amount.h"
#include <QScopeGuard>

namespace bulk_conversion {

// A list needs a document number and, for a transit waybill, a delivery customer. If one is
// missing, the user is taken back to the second page with the focus on that field; the number is
// checked first and is the one with a message.
bool TfrmSipToIrsFat::MayList()
{
    const bool lacksReceiver = chkTransitDispatch->Checked() && edtDeliveryCustomer->Text().isEmpty();
    TKorEdit* missing = edtNewDocNo->Text().isEmpty() ? edtNewDocNo.get()
        : lacksReceiver                               ? edtDeliveryCustomer.get()
                                                      : nullptr;
    if (missing) {
        pcMain->SelectPage(tsNewDocInfo);
        if (missing == edtNewDocNo.get())
            ShowMessageDialog(Msg(9233, "The document number is missing."), mkNotice);
        FocusLater(missing);
    }
    return !missing;
}

// F5 leads to the list, and makes documents of what was marked there.
void TfrmSipToIrsFat::KorDSMes(TNavAction action)
{
    // While the worker runs, the key falls through to the base form, so a second run cannot be
    // started from here.
    if (action != naPost || bgWorker->IsWorking())
        return TFormChild::KorDSMes(action);
    // Turning to the last page starts the reading through PageChange. From the filter it takes two
    // steps to reach the list, and one more to create the documents.
    if (pcMain->ActivePage() != tsOrderList)
        pcMain->SelectNextPage(true);
    else if (btnCreateDocs->Enabled())
        btnCreateDocs->Click();
}

// What the company sells has its own numbers; those of a purchase are the supplier's. A typed one stays.
void TfrmSipToIrsFat::ProposeNumber()
{
    // The text is compared with the last proposal to tell whether the user has changed it. At
    // first both are empty, so the first call fills the field; once he types another number, later
    // calls return here.
    if (fSourceDocType != afSSip || edtNewDocNo->Text() != proposedNumber)
        return;
    QString next;
    // With series the default one is the starting point. Without them a sales waybill takes its
    // next number, and for other kinds InOwnSeries gets an empty text.
    if (fPrm.FATURADA_SERI_VARMI == 'E')
        GetDefaultSeri(fDestinationDocType, next);
    else if (fDestinationDocType == afSIrs)
        next = NextFaturaNo(afSIrs);
    // The proposal is remembered in the same step that shows it, as the next call compares the
    // two. The electronic series depends on one tick for sales invoices and on another for the
    // rest.
    edtNewDocNo->SetText(proposedNumber = InOwnSeries(fPrm, fDestinationDocType,
                             (fDestinationDocType == afSFat ? chkEInvoiceCustomers : chkEDispatch)->Checked(), next));
    NewDocNoExit(nullptr);
}

void TfrmSipToIrsFat::PageChange(TComponent*)
{
    pnlFilterBottom->SetVisible(pcMain->ActivePage() != tsOrderList);
    if (pcMain->ActivePage() == tsFilter)
        FocusLater(edtFiltCustomer);
    else if (pcMain->ActivePage() == tsNewDocInfo) {
        // An order of rows set in the advanced filter excludes a breakdown, so the choice is
        // closed while there is one.
        run_fields::Enable(*cmbNewDocTransformType, vkFilter->OrderTxt().isEmpty());
        ProposeNumber();
        FocusLater(edtNewDocNo);
    } else if (MayList()) {
        // Filter and options are copied before the worker starts, because it reads the copies. If
        // MayList refuses, nothing is read and the user is already on the page before.
        btnCreateDocs->SetEnabled(false);  // until the list fits the filter
        FillFilter();
        FillNewDoc();
        sbMain->SetPanel(0, Msg(5594, "The orders are being read"));
        Start(wtListOrders);
    }
}

void TfrmSipToIrsFat::SelectClick(TComponent* button)
{
    // Both buttons share this handler: btnSelectAll marks the rows, any other sender clears them.
    grdDocs->CheckAll(*grdDocs->GetColumnByPropName("Selected"), button == btnSelectAll);
}

void TfrmSipToIrsFat::btnCreateDocsClick(TComponent*)
{
    // Results of an earlier run are dropped first, so ShowResults lists just this one.
    sipToIrsFat.ClearResultList();
    sipToIrsFat.GetSelectedOrder(orderList, newDoc, filter.AdvancedOrder.isEmpty());
    // The three lists run parallel: entry i of each belongs to the same marked order, so they must
    // be filled together.
    QStringList numbers, customers;
    QList<int> branches;
    for (const auto& order : orderList)
        if (order->Selected) {
            numbers += order->OrderNo;
            customers += order->CustomerCode;
            branches += order->BranchCode;
        }
    // The questions are asked here, before the worker starts, and the answers travel with newDoc.
    // The one on withheld amounts comes up only if nothing is to be calculated.
    if (newDoc.TevkifatCalculationType == tctDontCalc)
        newDoc.KeepsWithheld = AsksToKeepWithheld(fPrm, fSourceDocType, numbers, customers, branches);
    newDoc.VatOfCards = AsksForVatOfCards(fPrm, fSourceDocType, numbers, customers, branches);
    // The job collects the printing of one run. It is finished and removed in
    // bgWorkerWorkComplete.
    if (newDoc.NotAskDesignCode)
        printJob.emplace();
    Start(wtCreadeDocs);
}

// ---- The worker

void TfrmSipToIrsFat::Start(TWorkType work)
{
    fWorkType = work;
    // The pages are locked as long as the worker runs, so the user cannot change the list or start
    // another run; bgWorkerWorkComplete opens them again.
    pcMain->SetEnabled(false);
    pbCreateOrder->SetVisible(true);
    bgWorker->Execute();
}

void TfrmSipToIrsFat::InstallHooks()
{
    bgWorker->OnWork = Method(this, &TfrmSipToIrsFat::bgWorkerWork);
    bgWorker->OnWorkFeedback = Method(this, &TfrmSipToIrsFat::bgWorkerFeedback);
    bgWorker->OnWorkComplete = Method(this, &TfrmSipToIrsFat::bgWorkerWorkComplete);
    // The engine calls its hooks on the worker's thread, but dialogs belong to the thread of the
    // form. The document's queries are prepared for that thread before the work, and the guard
    // prepares them for the worker again afterwards, even when the work throws. The hooks below
    // copy this function, since it is local and they outlive this method.
    const auto beforeUser = [this](TGnlFat& document, const std::function<void()>& work) {
        const auto back = qScopeGuard([&] { document.PrepareXQueryObjectsForThread(); });
        bgWorker->Synchronize([&] {
            document.PrepareXQueryObjectsForThread();
            Event(work);
        });
    };
    sipToIrsFat.Cancelled = [this] { return bgWorker->CancellationPending(); };
    sipToIrsFat.ReportCurrentProcess = [this](const QString& number) {
        // The number is written by the worker and read by bgWorkerFeedback on the form's side, so
        // both take the same lock.
        const std::scoped_lock lock(currentLock);
        currentDoc = number;
        bgWorker->ReportFeedback(0, 0);
    };
    sipToIrsFat.AskForItsPapers = [=, this](TGnlFat& document) {
        QString why = Msg(5598, "The document was not confirmed.");
        beforeUser(document, [&] {
            try {
                // The text starts as the refusal and is replaced only by an answer. When the form
                // is closing or the user breaks off, the refusal is what the engine gets back.
                why = closing ? why : AskForSameGoodsByNow(document);
            } catch (const EAbort&) {  // he left the question: the others are still made
            }
        });
        return why;
    };
    sipToIrsFat.OpenGfatFrm = [=, this](TGnlFat& document, TNewDocOptions&) {
        bool confirmed = false;
        beforeUser(
            document, [&] { confirmed = !closing && run_fields::ConfirmInEntryForm(*this, document, newDoc.Print); });
        // The result is reversed: true tells the engine that the document was not confirmed. While
        // closing, no form is opened and the answer is also true.
        return !confirmed;
    };
    sipToIrsFat.PrintDoc = [=, this](TGnlFat& document) { beforeUser(document, [&] { PrintDocument(document); }); };
    sipToIrsFat.OzelHesapKapat = [=](TGnlFat& document) {
        beforeUser(document, [&] { document.Accounts.OzelHesapKapat(nullptr); });
    };
    sipToIrsFat.IndKDVGiris = [=](TGnlFat& document) {
        beforeUser(document, [&] { document.Links.IndKDVBilgiGiris(); });
    };
}

void TfrmSipToIrsFat::bgWorkerWork(TKorBackgroundWorker&)
{
    // Both kinds of run end with reading the list, so after creating documents the grid shows the
    // orders as they stand then. The result goes to listed and not to orderList, to which the grid
    // is bound.
    if (fWorkType == wtCreadeDocs)
        sipToIrsFat.CreateIrsFat(newDoc, filter);
    listed = sipToIrsFat.GetOrderList(filter, newDoc);
}

void TfrmSipToIrsFat::bgWorkerFeedback(TKorBackgroundWorker&, int, int)
{
    const std::scoped_lock lock(currentLock);
    sbMain->SetPanel(0, currentDoc + ' ' + Msg(5585, "is being made"));
}

void TfrmSipToIrsFat::bgWorkerWorkComplete(TKorBackgroundWorker&, bool)
{
    // The print job is removed on every way out, including the early return of a listing run.
    const auto noJob = qScopeGuard([this] { printJob.reset(); });
    // The list changes hands here, on the form's side. If the worker left none, the grid becomes
    // empty and the create button stays off.
    orderList = std::exchange(listed, {}).value_or(TOrderList());
    grdDocs->ApplyChanges();
    pbCreateOrder->SetVisible(false);
    pcMain->SetEnabled(true);
    btnCreateDocs->SetEnabled(!orderList.empty());
    if (fWorkType == wtListOrders && !orderList.empty()) {
        grdDocs->FocusRow(0);
        FocusLater(grdDocs);
    }
    // What follows concerns created documents, so a listing run ends here with its count.
    if (fWorkType == wtListOrders)
        return sbMain->SetPanel(0, QString::number(orderList.size()) + ' ' + Msg(5584, "orders were found."));
    edtNewDocNo->SetText(newDoc.DocNo);  // the next run goes on from there
    edtNewDocGIBNo->SetText(newDoc.GIBDocNo);
    sbMain->SetPanel(0, Msg(-1644, "The work is done."));
    ShowResults();
    if (printJob)
        printJob->Finish();
    mails.NameUnreached();
    if (chkOpenDocs->Checked() && !closing)
        OpenCreatedDocuments();
}

// The document in hand is finished or given up as a whole; the user still reads what was made.
void TfrmSipToIrsFat::FormCloseQuery(TComponent*, bool& mayClose)
{
    if (!bgWorker->IsWorking())
        return;
    // One answer decides both whether the form may close and whether the hooks still ask anything.
    // On no, the run simply goes on.
    mayClose = closing = ShowMessageDialog(Msg(-6823, "The work is still running."), mkYesNo) == mrYes;
    if (closing) {
        bgWorker->Cancel();
        bgWorker->WaitFor();
    }
}

void TfrmSipToIrsFat::BeforeDestruction()
{
    // The flag comes first so that the hooks open no more dialogs, and the completion handler is
    // removed so that no results are shown on a form being destroyed. Waiting must come before the
    // base class takes the form apart.
    closing = true;
    bgWorker->OnWorkComplete = {};
    bgWorker->Cancel();
    bgWorker->WaitFor();  // it works on members of this form
    TFormChild::BeforeDestruction();
}

// ---- Before the user

void TfrmSipToIrsFat::PrintDocument(TGnlFat& document)
{
    if (newDoc.Print)
        BelgeYazdir(document, {}, -1, -1);
    // Mail does not depend on the print option; each document that gets here is handed over for
    // sending.
    mails.Send(document);
}

void TfrmSipToIrsFat::ShowResults()
{
    TKorGridBoxParams box{.AOwner = this, .Caption = Msg(-4233, "Result"), .Width = 1180, .Height = 400};
    box.CellAutoHeight = true;
    box.ColumnAutoWidth = box.ApplyBestFit = false;
    // Columns and the rows below are matched by position, and the widths and alignments use the
    // same indexes. Hidden columns are therefore still added, and a new one needs its value at the
    // same place in the row.
    const std::tuple<const char*, int, bool> columns[] = {{"OrderNo", 1621, true}, {"DocNo", 1114, true},
        {"DocDate", 2318, true}, {"DocType", 530, true}, {"ExportType", 1883, true}, {"CustomerCode", 943, true},
        {"CustomerName", 1122, true}, {"GrandTotal", 1130, true}, {"Tax", 4226, true},
        {"ProjectCode", 1588, edtFiltProject->Enabled()}, {"SalesPersonCode", 518, edtFiltSalesPerson->Enabled()},
        {"ConditionCode", 1907, fPrm.Kosul_Uygula == 'E'},
        {"DeliveryCustomerCode", 1967, fPrm.FARKLI_TESLIM_YERI == 'E'}};
    for (const auto& [field, title, shown] : columns)
        AddGridBoxColumn(box.Columns, InvoiceText(title), ftString, field, 124).Visible = shown;
    box.Columns[0].Width = 140;
    box.Columns[1].Width = box.Columns[6].Width = 190;  // a reason, a name
    box.Columns[3].Width = 64;
    box.Columns[2].Width = box.Columns[4].Width = box.Columns[5].Width = 108;
    box.Columns[7].Alignment = box.Columns[8].Alignment = taRightJustify;
    const auto amount = [decimals = GetNDSVal()[ndstTutar]](double value) {
        return FormatNDSValue(value, decimals, notTamGoster);
    };
    // A made document shows its number and any message, a failed one just the reason; simplified
    // removes the blank left by an empty message. Type 1 gives message 538, type 0 an empty cell.
    for (const TResultObj& r : sipToIrsFat.ListResult())
        box.ListSource.push_back({r.OrderNo, (r.IsSuccessful ? r.DocNo + ' ' + r.ErrorMsg : r.ErrorMsg).simplified(),
            DateText(r.DocDate), r.DocType ? InvoiceText(537 + r.DocType) : QString(), GetExportTypeText(r.ExportType),
            r.CustomerCode, r.CustomerName, amount(r.GrandTotal), amount(r.Tax), r.ProjectCode, r.SalesPersonCode,
            r.ConditionCode, r.DeliveryCustomerCode});
    if (!box.ListSource.empty())
        ShowKorGridBox(box);
}

void TfrmSipToIrsFat::OpenCreatedDocuments()
{
    // The array is indexed by the destination kind, so its order must follow the values of
    // TAltFat.
    static constexpr TKorLinkAction links[] = {ActSatFat, ActAlisFat, ActSatIrs, ActAlisIrs};  // by kind
    for (const TResultObj& result : sipToIrsFat.ListResult())
        if (result.IsSuccessful)
            TKorFormlinkFactory::GetKorLink(links[fDestinationDocType], {result.DocNo, result.CustomerCode})
                .LinkExecute();
}
}
