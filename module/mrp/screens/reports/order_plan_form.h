// The report of what becomes of customer orders in production. The operations of the chosen order stand in a list
// below, those of all orders once the user opens them all.
#pragma once
#include "module/mrp/dialogs/controls/collapsible_panel.h"
#include "module/mrp/rules/production/order_plan.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/tool_bar.h"

// Takes limits from a panel of fields, reads the orders that fit them and shows them in one grid,
// with their operations in a second one below. AlterCreate passes the opening values in and gives
// back a form whose report has already run. Later runs go through tbbRaporClick, by button or by
// naPost, with the limits that Kisit collects. What was read stays in rows, while operations and
// showsAll keep track of what the lower grid shows.
struct TSipUretPlanAcilis {  // what the report begins with
    QString SipNo{};
    int SipKont = 0;  // 0: all lines of the order
    QString IsemriNo{};
};

class TSiparisUretimPlaniRapFrm : public TFormChild {
public:
    explicit TSiparisUretimPlaniRapFrm(TComponent* owner);
    static TSiparisUretimPlaniRapFrm* AlterCreate(TComponent* owner, const TSipUretPlanAcilis& Acilis);  // runs, shows
    bool NeedsFormNavigator() const override { return false; }
    // Clicks the button instead of calling its handler, so that key and mouse take the same path.
    void KorDSMes(TNavAction action) override
    {
        if (action == naPost)  // no other key leads to the tool bar
            tbbRapor->Click();
    }

    // clang-format off
    Ctl<TToolBar> tbActions{this, "tbActions", {.align = alTop}};
    // Members are built in the order of their declaration, and each control is handed its parent:
    // tbActions has to stand before its buttons, pnlKisit before its fields.
    Ctl<TToolButton> tbbRapor{tbActions, "tbbRapor", {.msg = 3805, .click = ON(tbbRaporClick)}};
    Ctl<TToolButton> tbbKirilimlariAc{tbActions, "tbbKirilimlariAc", {.msg = 3017, .click = ON(tbbKirilimlariAcClick)}};
    Ctl<TToolButton> tbbKirilimlariTopla{tbActions, "tbbKirilimlariTopla",
        {.msg = 3018, .click = ON(tbbKirilimlariToplaClick)}};
    Ctl<TToolButton> tbbExceleAktar{tbActions, "tbbExceleAktar", {.msg = 3019, .click = ON(tbbExceleAktarClick)}};

    Ctl<TUretimCollapsiblePanel> uclpPnlKisit{this, "uclpPnlKisit", {.msg = 1787, .align = alTop}};
    Ctl<TPanel> pnlKisit{this, "pnlKisit", {.at = {.h = 158}, .align = alTop}};  // five rows
    // Numbers are padded to 15 places on leaving the field: 123 becomes 000000000000123, and an
    // empty second field takes the same number.
    Ctl<TNumberRangeEdit> txtSipNo1{pnlKisit, "txtSipNo1", {.label = 318, .chars = 16, .button = "rhbSip1",
        .lookup = &Orders}};
    Ctl<TNumberRangeEdit> txtSipNo2{pnlKisit, "txtSipNo2", {.chars = 16, .button = "rhbSip2", .lookup = &Orders}};
    Ctl<TRangeEdit> txtSipKont1{pnlKisit, "txtSipKont1", {.label = 4106, .chars = 16, .max = 15}};
    Ctl<TRangeEdit> txtSipKont2{pnlKisit, "txtSipKont2", {.chars = 16, .max = 15}};
    Ctl<TComboBox> cbSipTip{pnlKisit, "cbSipTip", {.label = 4126, .chars = 16}};
    Ctl<TRangeEdit> txtStokKodu1{pnlKisit, "txtStokKodu1", {.label = 613, .chars = 16, .max = 35,
        .button = "rbhStokKodu1", .lookup = &Stocks}};
    Ctl<TRangeEdit> txtStokKodu2{pnlKisit, "txtStokKodu2", {.chars = 16, .max = 35, .button = "rbhStokKodu2",
        .lookup = &Stocks}};
    Ctl<TRangeEdit> txtCariKodu1{pnlKisit, "txtCariKodu1", {.label = 4107, .chars = 16, .max = 15,
        .button = "rhbCariKodu1", .lookup = &Customers}};
    Ctl<TRangeEdit> txtCariKodu2{pnlKisit, "txtCariKodu2", {.chars = 16, .max = 15, .button = "rhbCariKodu2",
        .lookup = &Customers}};
    Ctl<TCheckBox> chkSadeceFarkVerenSipGetir{pnlKisit, "chkSadeceFarkVerenSipGetir", {.msg = 4108}};
    Ctl<TCheckBox> chkIsEmriDetayGosterilsin{pnlKisit, "chkIsEmriDetayGosterilsin",
        {.msg = 4103, .click = ON(chkIsEmriDetayGosterilsinClick)}};
    // Enabled together with the detail of work orders, as this range has no effect on the report
    // without it.
    Ctl<TNumberRangeEdit> txtIsemriNo1{pnlKisit, "txtIsemriNo1", {.label = 128, .chars = 16,
        .button = "rhbIsemriNo1", .lookup = &WorkOrders}};
    Ctl<TNumberRangeEdit> txtIsemriNo2{pnlKisit, "txtIsemriNo2", {.chars = 16, .button = "rhbIsemriNo2",
        .lookup = &WorkOrders}};
    Own<TPopupMenu> pmKisit{this, "pmKisit"};
    MenuItem MenuItem1{pmKisit, "MenuItem1", {.text = "Kısıtları Temizle", .click = ON(MenuItem1Click)}};

    Ctl<TKorvanCxGrid> cxgrdtblvwSipUretPlanMas{this, "cxgrdtblvwSipUretPlanMas", {.align = alClient}};
    Ctl<TKorvanCxGrid> cxgrdtblvwSipUretPlanTra{this, "cxgrdtblvwSipUretPlanTra", {.align = alBottom}};
    Ctl<TSplitter> Ayirac{this, "Ayirac", {.align = alBottom}};
    // clang-format on

private:
    // The initialisers above may take these addresses ahead of the declaration, since default
    // member initialisers are compiled with the class complete.
    static const TPickerDef Orders, Stocks, Customers, WorkOrders;
    TSipUretPlanKisit Kisit() const;
    void tbbRaporClick(TComponent*);
    void tbbKirilimlariAcClick(TComponent*) { ShowOperations(true); }
    void tbbKirilimlariToplaClick(TComponent*) { ShowOperations(false); }
    void tbbExceleAktarClick(TComponent*);
    void chkIsEmriDetayGosterilsinClick(TComponent*);
    void MenuItem1Click(TComponent*);
    void RowChosen(TComponent*);
    void ShowDetails(bool on);
    void ShowOperations(bool ofAll);

    TSipUretPlanMasList rows;
    // Plain pointers that own nothing: the list must be filled anew whenever the objects behind it
    // are replaced.
    std::vector<TSipUretPlanTra*> operations;  // that are shown
    bool showsAll = false;
};
