// Programs 170 to 173: many orders become invoices or waybills. Three pages: which orders, what is made of them, and
// the list to tick. Reading the list and making the documents run in the background.
#pragma once
#include "module/invoice/params/param_record.h"
#include "module/orders/engine/conversion/bulk_conversion.h"
#include "module/orders/screens/conversion/run_fields.h"
#include "module/reports/rules/print/run_mails.h"
#include "module/ui/controls/background_worker.h"
#include "module/ui/controls/posting_day.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/tool_bar.h"
#include <mutex>

namespace bulk_conversion {
// Selected is the one editable column, so ticking is all that can be changed in the list. Customer
// code, condition, salesperson, project and description use the same message numbers as their
// filter fields (943, 1907, 518, 1588, 1119), so a changed text shows in both places.
GRID_FIELDS(TOrder, GRID_FIELD(Selected, .msg = 32310, .width = 56, .editable = true),
    GRID_FIELD(CustomerCode, .msg = 943, .width = 96), GRID_FIELD(CustomerName, .msg = 32311, .width = 190),
    GRID_FIELD(OrderNo, .msg = 1052, .width = 140), GRID_FIELD(OrderDate, .msg = 32312, .width = 116),
    GRID_FIELD(OrderTypeName, .msg = 530, .width = 60), GRID_FIELD(ExportTypeName, .msg = 32313, .width = 100),
    GRID_FIELD(TotalQuantity, .msg = 32314, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(GrandTotal, .msg = 32315, .width = 144, .nds = ndstTutar),
    GRID_FIELD(ItemCount, .msg = 32316, .width = 112), GRID_FIELD(Description, .msg = 1119, .width = 120),
    GRID_FIELD(TaxIncludedStr, .msg = 32317, .width = 90), GRID_FIELD(ConnectionNo, .msg = 32318, .width = 104),
    GRID_FIELD(SpecialCode1, .msg = 32319, .width = 64), GRID_FIELD(SpecialCode2, .msg = 32320, .width = 64),
    GRID_FIELD(PaymentCode, .msg = 32321, .width = 110), GRID_FIELD(GenDisType1, .msg = 32322, .width = 116),
    GRID_FIELD(GenDisType2, .msg = 32323, .width = 116), GRID_FIELD(GenDisType3, .msg = 32324, .width = 116),
    GRID_FIELD(DeliveryCustomerCode, .msg = 32325, .width = 134), GRID_FIELD(ConditionCode, .msg = 1907, .width = 100),
    GRID_FIELD(SalePersonCode, .msg = 518, .width = 116), GRID_FIELD(ProjectCode, .msg = 1588, .width = 100))

class TfrmSipToIrsFat : public TFormChild {
public:
    // Saved filters are kept under the identifier.
    TfrmSipToIrsFat(TComponent* owner, TAltFat source, TAltFat destination, const QString& formId);
    bool NeedsFormNavigator() const override { return false; }
    void KorDSMes(TNavAction action) override;
    TOrderList orderList;
protected:
    void FormCreate(TComponent* sender) override;
    void BeforeDestruction() override;
private:
    // conversion_options.cpp
    void SetUpFilter();
    void SetUpPickers();
    void SetUpNewDocument();
    void SetUpColumns();
    // Shared by five boxes on two pages: e-invoice customers, print, transit dispatch, e-dispatch
    // and merge orders. It must cope with a click on any of them.
    void OptionClick(TComponent*);
    void OrderTypeChange(TComponent*);
    void DocTypeChange(TComponent*);
    void NewDocDateExit(TComponent*);
    void NewDocNoChange(TComponent*);
    void NewDocNoExit(TComponent*);
    // Serves the code fields of the filter page and also edtDeliveryCustomer on the second page,
    // so the field passed in is what tells them apart.
    void FilterExit(TComponent* field);
    void ExceptionCodeExit(TComponent*);
    void AskExportCode(TComponent*);
    // Works on the field inside newDoc itself. No control on the form holds these details, so they
    // cannot be read again from the pages if newDoc is replaced.
    void EDispatchInfoClick(TComponent*) { run_fields::AskCarrier(*this, newDoc.EDispatchAdditionalInfo); }
    // The choice goes back through chosen, as the handler returns nothing.
    void NeedGuide(TComponent*, const QString& field, const QString&, TFieldType, QString& chosen);
    void btnReadClick(TComponent*);
    void btnWriteClick(TComponent*);
    std::vector<TWinControl*> SavedControls() const;
    // Ties the order of the items to TFatTip, which is counted from 1 here: the third item has
    // index 2 and gives 3. With nothing chosen the index is -1 and the result 0. Items must not be
    // sorted or left out without changing this.
    TFatTip ChosenDocType() const { return TFatTip(cmbNewDocType->ItemIndex() + 1); }
    void FillFilter();
    void FillNewDoc();

    // conversion_run.cpp
    void btnNextClick(TComponent*) { pcMain->SelectNextPage(true); }
    void ProposeNumber();
    void PageChange(TComponent*);
    bool MayList();
    // Both the select and the deselect button come here; the sender decides which was meant.
    void SelectClick(TComponent* button);
    void btnCreateDocsClick(TComponent*);
    // One worker does both jobs. Its events carry no word of which, so fWorkType has to hold it
    // from the start of the work until its completion.
    enum TWorkType : uint8_t { wtListOrders, wtCreadeDocs };
    void Start(TWorkType work);
    void InstallHooks();
    void bgWorkerWork(TKorBackgroundWorker&);
    void bgWorkerFeedback(TKorBackgroundWorker&, int, int);
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool);
    void PrintDocument(TGnlFat& document);
    void ShowResults();
    void OpenCreatedDocuments();
    // Setting mayClose to false keeps the window open. The data the worker uses are members of the
    // form and end with it, so the form must not go while work is running.
    void FormCloseQuery(TComponent*, bool& mayClose);

    // Static, so their addresses are good when the controls below are built with them, and one set
    // serves all instances of the form. The pickers written with run_fields come from outside this
    // class.
    static const TPickerDef Conditions, Codes1, Codes2, Branches, ExemptionCodes;
    // Fixed by the constructor: one form turns one kind of source into one kind of destination for
    // as long as it lives.
    const TAltFat fSourceDocType, fDestinationDocType;
    QStringList officialFor;  // for which the official number was proposed: the number, and of ours the day and type
    const QString FFormId;
    // Must stay declared above sipToIrsFat, which is built from it; below it, the parameters would
    // be read before they are set.
    const PARAM fPrm;
    QString proposedNumber;
    QDate documentDay;                       // as dtpNewDocDate was left
    // Entry and item go together by index, so the two must be filled in the same order and the box
    // must not sort its items.
    std::vector<TTransformType> breakdowns;  // beside the items of their box
    // Pointers only: these sixteen edits are not among the Ctl members below, so they are null or
    // unset until someone makes them.
    Numbered<TKorEdit*, 16> edtFiltAdDesc;

    // While the worker runs these are its own.
    TSipToIrsFat sipToIrsFat{fPrm};
    // Controls belong to the interface thread. What the work needs from the pages must therefore
    // stand in filter and newDoc before it starts, and the form must leave both alone until it is
    // done.
    TSipToIrsFatFilter filter;
    TNewDocOptions newDoc;
    TWorkType fWorkType = wtListOrders;
    // Being optional, it can tell no list at all from a list without orders.
    std::optional<TOrderList> listed;

    // Guards currentDoc, which the form may want to show while the worker is changing it. A
    // QString must not be read and written by two threads at once, so take the lock on both sides
    // and hold it only for the copy.
    std::mutex currentLock;
    QString currentDoc;  // that the worker is at
    std::optional<TBulkPrint> printJob;
    TRunMails mails;
    bool closing = false;
public:
    Own<TXQuery> xqKisit{this, "xqKisit"};
    // Declared after the data and the mutex it works with. Members end in reverse order, so this
    // one ends before them.
    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
    // clang-format off
    Ctl<TPageControl> pcMain{this, "pcMain", {.align = alClient}};

    // A control takes its parent as the first argument, so parents must be declared before their
    // children. The pages are also made in this order, and that is the order in which btnNext
    // walks through them.
    Ctl<TTabSheet> tsFilter{pcMain, "tsFilter", {.msg = 32260}};
    Ctl<TGroupBox> grpFilter{tsFilter, "grpFilter"};
    // The pattern of the code fields: label is a message number, button names the picker's button,
    // lookup says what the picker offers, and exit runs when the field is left.
    Ctl<TKorEdit> edtFiltCustomer{grpFilter, "edtFiltCustomer", {.label = 943, .chars = 16,
        .button = "edtFiltCustomerBtn", .lookup = &run_fields::Customers, .exit = ON(FilterExit)}};
    Ctl<TDateTimePicker> dtpFiltDate1{grpFilter, "dtpFiltDate1", {.label = 32261}};
    Ctl<TDateTimePicker> dtpFiltDate2{grpFilter, "dtpFiltDate2", {.label = 32262}};
    // Both ends of the range share the picker and the exit handler, so either may be filled first.
    Ctl<TNumberRangeEdit> edtFiltOrderNo1{grpFilter, "edtFiltOrderNo1", {.label = 32263, .chars = 16,
        .button = "edtFiltOrderNo1Btn", .lookup = &run_fields::Orders, .exit = ON(FilterExit)}};
    Ctl<TNumberRangeEdit> edtFiltOrderNo2{grpFilter, "edtFiltOrderNo2", {.label = 32264, .chars = 16,
        .button = "edtFiltOrderNo2Btn", .lookup = &run_fields::Orders, .exit = ON(FilterExit)}};
    Ctl<TComboBox> cmbFiltOrderType{grpFilter, "cmbFiltOrderType",
        {.label = 32265, .chars = 16, .change = ON(OrderTypeChange)}};
    Ctl<TCheckBox> chkEInvoiceCustomers{grpFilter, "chkEInvoiceCustomers", {.msg = 32266, .click = ON(OptionClick)}};
    Ctl<TGroupBox> grpCodes{tsFilter, "grpCodes"};
    Ctl<TKorEdit> edtFiltCondition{grpCodes, "edtFiltCondition", {.label = 1907, .chars = 16,
        .button = "edtFiltConditionBtn", .lookup = &Conditions, .exit = ON(FilterExit)}};
    Ctl<TKorEdit> edtFiltSalesPerson{grpCodes, "edtFiltSalesPerson", {.label = 518, .chars = 16,
        .button = "edtFiltSalesPersonBtn", .lookup = &run_fields::Salespersons, .exit = ON(FilterExit)}};
    Ctl<TKorEdit> edtFiltProject{grpCodes, "edtFiltProject", {.label = 1588, .chars = 16,
        .button = "edtFiltProjectBtn", .lookup = &run_fields::Projects, .exit = ON(FilterExit)}};
    Ctl<TKorEdit> edtFiltCode1{grpCodes, "edtFiltCode1", {.label = 32267, .chars = 16,
        .button = "edtFiltCode1Btn", .lookup = &Codes1, .exit = ON(FilterExit)}};
    Ctl<TKorEdit> edtFiltCode2{grpCodes, "edtFiltCode2", {.label = 32268, .chars = 16,
        .button = "edtFiltCode2Btn", .lookup = &Codes2, .exit = ON(FilterExit)}};
    // Free text: no picker and no exit handler. The limit of 20 is the same as in
    // edtNewDocDescription, so a description given to new documents can be searched for in full.
    Ctl<TKorEdit> edtFiltDescription{grpCodes, "edtFiltDescription", {.label = 1119, .chars = 16, .max = 20}};
    Ctl<TKorEdit> edtFiltBranch{grpCodes, "edtFiltBranch", {.label = 1111, .chars = 16,
        .button = "edtFiltBranchBtn", .lookup = &Branches, .exit = ON(FilterExit)}};
    Ctl<TGroupBox> grpAdDesc{tsFilter, "grpAdDesc", {.msg = 32269}};
    // Aligned to the bottom, it takes the width of the page; of the size given only the height of
    // 190 lasts. The same holds for the progress bar, with 10.
    Ctl<TViewKisit> vkFilter{tsFilter, "vkFilter", {.at = {0, 0, 600, 190}, .align = alBottom}};
    Ctl<TMemo> memFilter{tsFilter, "memFilter", {.at = {0, 0, 10, 10}}};

    Ctl<TTabSheet> tsNewDocInfo{pcMain, "tsNewDocInfo", {.msg = 32270}};
    Ctl<TGroupBox> grpNewDoc{tsNewDocInfo, "grpNewDoc"};
    // The change handler runs at each keystroke, the exit handler once when the field is left, so
    // costly checks belong in the latter. At most 15 characters fit, so a full number of 16 from
    // edtNewDocGIBNo does not.
    Ctl<TKorEdit> edtNewDocNo{grpNewDoc, "edtNewDocNo", {.label = 32271, .chars = 18, .max = 15,
        .exit = ON(NewDocNoExit), .change = ON(NewDocNoChange)}};
    // The option documentDay is not the member of that name: the member keeps the day as this
    // field was left. Only this date has an exit handler; leaving the integration date runs
    // nothing here.
    Ctl<TDateTimePicker> dtpNewDocDate{grpNewDoc, "dtpNewDocDate", {.label = 32272, .documentDay = true, .exit = ON(NewDocDateExit)}};
    Ctl<TDateTimePicker> dtpNewDocIntegrationDate{grpNewDoc, "dtpNewDocIntegrationDate", {.label = 32273, .documentDay = true}};
    // The order of its items carries meaning; see ChosenDocType.
    Ctl<TComboBox> cmbNewDocType{grpNewDoc, "cmbNewDocType",
        {.label = 32274, .chars = 18, .change = ON(DocTypeChange)}};
    Ctl<TKorEdit> edtNewDocGIBNo{grpNewDoc, "edtNewDocGIBNo", {.label = 32275, .chars = 18, .max = 16}};
    Ctl<TKorEdit> edtExceptionCode{grpNewDoc, "edtExceptionCode", {.label = 32276, .chars = 8, .max = 8,
        .button = "edtExceptionCodeBtn", .lookup = &ExemptionCodes, .exit = ON(ExceptionCodeExit)}};
    Ctl<TComboBox> cmbNewDocTransformType{grpNewDoc, "cmbNewDocTransformType", {.label = 32277, .chars = 26}};
    Ctl<TComboBox> cmbTevkifat{grpNewDoc, "cmbTevkifat", {.label = 32278, .chars = 26}};
    Ctl<TComboBox> cmbSafeCode{grpNewDoc, "cmbSafeCode", {.label = 32279, .chars = 26}};
    Ctl<TComboBox> cmbFXUpdate{grpNewDoc, "cmbFXUpdate", {.label = 32280, .chars = 26}};
    Ctl<TKorEdit> edtNewDocDescription{grpNewDoc, "edtNewDocDescription", {.label = 32281, .chars = 26, .max = 20}};
    Ctl<TGroupBox> grpOptions{tsNewDocInfo, "grpOptions", {.msg = 32282}};
    // Boxes without a click handler run no code when ticked; their state counts only once it is
    // read.
    Ctl<TCheckBox> chkApproveDocs{grpOptions, "chkApproveDocs", {.msg = 32283}};
    Ctl<TCheckBox> chkPrint{grpOptions, "chkPrint", {.msg = 32284, .click = ON(OptionClick)}};
    Ctl<TCheckBox> chkNotAskDesignCode{grpOptions, "chkNotAskDesignCode", {.msg = 32285}};
    Ctl<TCheckBox> chkOpenDocs{grpOptions, "chkOpenDocs", {.msg = 32286}};
    Ctl<TCheckBox> chkBForm{grpOptions, "chkBForm", {.msg = 32287}};
    Ctl<TCheckBox> chkEHODBS{grpOptions, "chkEHODBS", {.msg = 32288}};
    Ctl<TCheckBox> chkYatirimTesvik{grpOptions, "chkYatirimTesvik", {.msg = 32289}};
    Ctl<TCheckBox> chkNotInvoicable{grpOptions, "chkNotInvoicable", {.msg = 32290}};
    Ctl<TCheckBox> chkTransitDispatch{grpOptions, "chkTransitDispatch", {.msg = 32291, .click = ON(OptionClick)}};
    Ctl<TCheckBox> chkEDispatch{grpOptions, "chkEDispatch", {.msg = 32292, .click = ON(OptionClick)}};
    Ctl<TALinkLabel> lnkEDispatchInfo{grpOptions, "lnkEDispatchInfo", {.msg = 32293, .click = ON(EDispatchInfoClick)}};
    Ctl<TGroupBox> grpMerge{tsNewDocInfo, "grpMerge", {.msg = 32294}};
    // Of the merge boxes this alone has a handler; the five below only refine what may differ
    // between merged orders.
    Ctl<TCheckBox> chkMergeOrders{grpMerge, "chkMergeOrders", {.msg = 32295, .click = ON(OptionClick)}};
    Ctl<TCheckBox> chkMergeDiffDelCustomer{grpMerge, "chkMergeDiffDelCustomer", {.msg = 32296}};
    Ctl<TCheckBox> chkMergeDifferentCondition{grpMerge, "chkMergeDifferentCondition", {.msg = 32297}};
    Ctl<TCheckBox> chkMergeDifferentSalesPerson{grpMerge, "chkMergeDifferentSalesPerson", {.msg = 32298}};
    Ctl<TCheckBox> chkMergeDifferentProjectCode{grpMerge, "chkMergeDifferentProjectCode", {.msg = 32299}};
    Ctl<TCheckBox> chkMergeDifferentDescription{grpMerge, "chkMergeDifferentDescription", {.msg = 32300}};
    Ctl<TGroupBox> grpTransit{tsNewDocInfo, "grpTransit", {.msg = 32301}};
    // Uses the picker and exit handler of the customer filter, though it describes the new
    // document.
    Ctl<TKorEdit> edtDeliveryCustomer{grpTransit, "edtDeliveryCustomer", {.label = 1967, .chars = 16, .max = 15,
        .button = "edtDeliveryCustomerBtn", .lookup = &run_fields::Customers, .exit = ON(FilterExit)}};
    Ctl<TKorEdit> edtRaiseRate{grpTransit, "edtRaiseRate", {.label = 32302, .chars = 10, .max = 24, .nds = ndstOran}};

    Ctl<TTabSheet> tsOrderList{pcMain, "tsOrderList", {.msg = 32303}};
    Ctl<TToolBar> tbOrders{tsOrderList, "tbOrders", {.align = alTop}};
    Ctl<TToolButton> btnSelectAll{tbOrders, "btnSelectAll", {.msg = 32304, .click = ON(SelectClick)}};
    Ctl<TToolButton> btnDeselectAll{tbOrders, "btnDeselectAll", {.msg = 32305, .click = ON(SelectClick)}};
    // Sits on the toolbar of the list page, so documents are started from where the orders are
    // ticked.
    Ctl<TToolButton> btnCreateDocs{tbOrders, "btnCreateDocs", {.msg = 32306, .click = ON(btnCreateDocsClick)}};
    Ctl<TKorvanCxGrid> grdDocs{tsOrderList, "grdDocs", {.align = alClient}};
    Ctl<TProgressBar> pbCreateOrder{tsOrderList, "pbCreateOrder", {.at = {0, 0, 200, 10}, .align = alBottom}};

    // Belongs to the form and not to a page, so changing pages does not by itself take the buttons
    // away. pcMain fills what this panel and the status bar leave.
    Ctl<TPanel> pnlFilterBottom{this, "pnlFilterBottom", {.align = alBottom}};
    Ctl<TKorBitButton> btnRead{pnlFilterBottom, "btnRead", {.msg = 32307, .click = ON(btnReadClick)}};
    Ctl<TKorBitButton> btnWrite{pnlFilterBottom, "btnWrite", {.msg = 32308, .click = ON(btnWriteClick)}};
    Ctl<TKorBitButton> btnNext{pnlFilterBottom, "btnNext", {.msg = 32309, .click = ON(btnNextClick)}};
    Ctl<TStatusBar> sbMain{this, "sbMain"};
    // clang-format on
};
}
