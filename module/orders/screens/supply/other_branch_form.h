// Program 167: this branch ships what was ordered in others.
#pragma once
#include "module/invoice/params/param_record.h"
#include "module/orders/engine/supply/other_branch.h"
#include "module/orders/screens/conversion/run_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/tool_bar.h"

namespace other_branch {
// Selected is the one column marked editable; the other columns are there to be read. The first
// argument of each entry has to name a member of TOrder, so a member renamed there must be renamed
// here as well.
GRID_FIELDS(TOrder, GRID_FIELD(Selected, .msg = 32310, .width = 56, .editable = true),
    GRID_FIELD(OrderBranch, .msg = 5520, .width = 140), GRID_FIELD(OrderNo, .msg = 1052, .width = 140),
    GRID_FIELD(OrderItemNo, .msg = 5550, .width = 124), GRID_FIELD(ItemCode, .msg = 500, .width = 100),
    GRID_FIELD(ItemName, .msg = 923, .width = 150), GRID_FIELD(UnitCode, .msg = 32351, .width = 96),
    GRID_FIELD(Quantity, .msg = 501, .width = 76, .nds = ndstMiktar),
    GRID_FIELD(WarehouseCode, .msg = 508, .width = 96), GRID_FIELD(WarehouseDesc, .msg = 32352, .width = 164),
    GRID_FIELD(DeliveryDate, .msg = 519, .width = 110),
    GRID_FIELD(DispatchToCustomerDisplay, .msg = 32353, .width = 124),
    GRID_FIELD(CustomerCode, .msg = 943, .width = 96), GRID_FIELD(CustomerName, .msg = 32354, .width = 170))

class TfrmDispatchOrderFromOtherBranch : public TFormChild {
public:
    explicit TfrmDispatchOrderFromOtherBranch(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    void KorDSMes(TNavAction action) override;
    // Standing above the controls, the list is built before them and destroyed after them, so it
    // is there for as long as the grid member is.
    TOrderList listOrders;
    // clang-format off
    Ctl<TToolBar> tbMain{this, "tbMain", {.align = alTop}};
    // The buttons name tbMain as their parent, so tbMain has to stay declared above them: members
    // are initialised in the order in which they stand here.
    Ctl<TToolButton> btnGetRecords{tbMain, "btnGetRecords", {.msg = 32355, .click = ON(btnGetRecordsClick)}};
    // Shares SelectClick with btnDeselectAll; the handler can tell the two apart only by the
    // component it is passed.
    Ctl<TToolButton> btnSelectAll{tbMain, "btnSelectAll", {.msg = 32304, .click = ON(SelectClick)}};
    Ctl<TToolButton> btnDeselectAll{tbMain, "btnDeselectAll", {.msg = 32305, .click = ON(SelectClick)}};
    Ctl<TToolButton> btnCreateDAT{tbMain, "btnCreateDAT", {.msg = 32356, .click = ON(btnCreateDATClick)}};
    Ctl<TKorvanCxGrid> grdOrders{this, "grdOrders", {.align = alClient}};
    Ctl<TStatusBar> sbMain{this, "sbMain"};
    // clang-format on
private:
    void btnGetRecordsClick(TComponent*);
    void SelectClick(TComponent* button);
    void btnCreateDATClick(TComponent*);
    void ShowResults(const std::vector<TDATResult>& results);
};

// Works on one TGnlFat that belongs to the caller. The boxes about the order are grouped in
// grpOrder, those for the new document in grpNew.
class TFrmFarkliSubeEkBilgi : public TKorForm {  // number and date of one transfer
public:
    // The order has no member here, so whatever the form needs of it later must be taken over
    // during construction. The transfer is kept by reference instead.
    TFrmFarkliSubeEkBilgi(TGnlFat& transfer, const TOrder& order);
    bool NeedsFormNavigator() const override { return false; }
    // Returned by value and const: reading the header changes nothing in the form, and the caller
    // can keep the result after the form has gone.
    TTransferHeader Header() const;
    // clang-format off
    Ctl<TGroupBox> grpOrder{this, "grpOrder"};
    Ctl<TKorEdit> edtOrderBranch{grpOrder, "edtOrderBranch", {.text = "Sipariş Şube Kodu:", .chars = 6}};
    Ctl<TKorEdit> edtOrderNo{grpOrder, "edtOrderNo", {.text = "Sipariş No:", .chars = 16}};
    Ctl<TKorEdit> edtCustomer{grpOrder, "edtCustomer", {.text = "Sipariş Cari Kodu:", .chars = 28}};
    Ctl<TKorEdit> edtToCustomer{grpOrder, "edtToCustomer", {.text = "Müşteriye Sevk:", .chars = 6}};
    Ctl<TGroupBox> grpNew{this, "grpNew"};
    Ctl<TKorEdit> edtDocNo{grpNew, "edtDocNo", {.label = 1114, .chars = 16, .max = 15, .change = ON(edtDocNoChange)}};
    Ctl<TKorMaskEdit> edtDate{grpNew, "edtDate", {.label = 2318, .documentDay = true}};
    // The project and the reference code share CodeExit. It is passed the box being left and has
    // to work from that argument, not from a fixed box.
    Ctl<TKorEdit> edtProject{grpNew, "edtProject", {.label = 1588, .chars = 16, .max = 15, .button = "edtProjectBtn",
        .lookup = &run_fields::Projects, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> edtRefCode{grpNew, "edtRefCode", {.label = 32358, .chars = 16, .max = 15, .button = "edtRefCodeBtn",
        .lookup = &References, .exit = ON(CodeExit)}};
    Ctl<TCheckBox> chkEDispatch{grpNew, "chkEDispatch", {.msg = 32359, .click = ON(chkEDispatchClick)}};
    Ctl<TALinkLabel> lnkEDispatchInfo{grpNew, "lnkEDispatchInfo", {.msg = 32293, .click = ON(lnkEDispatchInfoClick)}};
    Ctl<TCheckBox> chkSendAtOnce{grpNew, "chkSendAtOnce", {.msg = 32360}};
    Ctl<TPanel> pnlButtons{this, "pnlButtons", {.align = alBottom}};
    Ctl<TKorBitButton> btnOK{pnlButtons, "btnOK", {.msg = 27517, .click = ON(btnOKClick)}};
    Ctl<TKorBitButton> btnCancel{pnlButtons, "btnCancel", {.msg = -1313}};
    Own<TPopupMenu> pmDocNo{this, "pmDocNo"};
    MenuItem mniSeries{pmDocNo, "mniSeries", {.text = "E-Irsaliye Birim Kodları", .click = ON(mniSeriesClick)}};
    // clang-format on
private:
    // One definition serves all instances of the form. edtRefCode takes its address, so it must
    // stay a static and not become a local or a temporary.
    static const TPickerDef References;
    void edtDocNoChange(TComponent*);
    void mniSeriesClick(TComponent*);
    void chkEDispatchClick(TComponent*);
    // Hands over the transfer, since the document exists already; the form for automatic waybills
    // has none at this stage and passes a record of its own.
    void lnkEDispatchInfoClick(TComponent*) { run_fields::AskCarrier(*this, transfer); }
    bool IsKnown(const TKorEdit& code) const;
    void CodeExit(TComponent* code);
    void btnOKClick(TComponent*);
    // The caller's document must outlive the form, and a reference cannot be turned to another
    // transfer later.
    TGnlFat& transfer;
    QString proposedNumber;
};
}
