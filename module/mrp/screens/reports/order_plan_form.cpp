/*
 * Shows the orders with what is planned and produced for them, and below them the operations of
 * the chosen order or of all. A report reads the restrictions into a TSipUretPlanKisit, gets the
 * rows from ReadOrderPlan and fills the lower grid from their details. The rows own the
 * operations; the lower list has only pointers to them, so it must be emptied before the rows are
 * replaced. Other screens enter through AlterCreate, which fills the restrictions and starts the
 * report at once.
 */
#include "module/mrp/screens/reports/order_plan_form.h"
#include "module/core/session/session.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/line_record.h"
#include "module/mrp/dialogs/controls/production_images.h"
#include "module/ui/framework/programs.h"
#include "module/ui/grids/grid_menu.h"
#include "platform/system/workbook.h"

// The field names are also used as text further down, to hide columns and to group by the order. A
// field that is renamed here has to be renamed there.
GRID_FIELDS(TSipUretPlanMas, GRID_FIELD(SipNo, .msg = 2181, .width = 150),
    GRID_FIELD(SipKont, .msg = 1468, .width = 150), GRID_FIELD(StokKodu, .msg = 65, .width = 110),
    GRID_FIELD(StokAdi, .msg = 363, .width = 180), GRID_FIELD(YapKodu, .msg = -2228, .width = 150),
    GRID_FIELD(YapAcik, .msg = -2387, .width = 140), GRID_FIELD(CariKodu, .msg = 1936, .width = 130),
    GRID_FIELD(CariAdi, .msg = 1937, .width = 180), GRID_FIELD(Tip, .msg = 2417, .width = 60),
    GRID_FIELD(SiparisMik, .msg = 358, .width = 150, .nds = ndstMiktar),
    GRID_FIELD(TeslimatMik, .msg = 4109, .width = 150, .nds = ndstMiktar),
    GRID_FIELD(SipBakiyeMik, .msg = 4112, .width = 200, .nds = ndstMiktar),
    GRID_FIELD(YuklemeTar, .msg = -5063, .width = 130), GRID_FIELD(SipTesTar, .msg = 2292, .width = 190),
    GRID_FIELD(IsemriNo, .msg = 150, .width = 150), GRID_FIELD(IsemriTesTar, .msg = 2291, .width = 190),
    GRID_FIELD(IsemriMik, .msg = 365, .width = 150, .nds = ndstMiktar),
    GRID_FIELD(UretimMik, .msg = 353, .width = 150, .nds = ndstMiktar),
    GRID_FIELD(UakMik, .msg = 2132, .width = 130, .nds = ndstMiktar))
GRID_FIELDS(TSipUretPlanTra, GRID_FIELD(Siparis, .msg = 2181, .width = 170, .hidden = true),
    GRID_FIELD(Tip, .msg = -2478, .width = 170), GRID_FIELD(IsEmriNo, .msg = 150, .width = 150),
    GRID_FIELD(StokKodu, .msg = 65, .width = 110), GRID_FIELD(StokAdi, .msg = 363, .width = 180),
    GRID_FIELD(YapKodu, .msg = -2228, .width = 150), GRID_FIELD(YapAcik, .msg = -2387, .width = 140),
    GRID_FIELD(OpKodu, .msg = 662, .width = 150), GRID_FIELD(OpAdi, .msg = 665, .width = 140),
    GRID_FIELD(MakKodu, .msg = 1626, .width = 120), GRID_FIELD(MakAdi, .msg = 2667, .width = 140),
    GRID_FIELD(IstKodu, .msg = 656, .width = 120), GRID_FIELD(IstAdi, .msg = 657, .width = 140),
    GRID_FIELD(PlanMiktar, .msg = 3720, .width = 170, .nds = ndstMiktar),
    GRID_FIELD(PlanBasTar, .msg = 3741, .width = 160), GRID_FIELD(PlanBitTar, .msg = 3742, .width = 130),
    GRID_FIELD(GercekMiktar, .msg = 4113, .width = 180, .nds = ndstMiktar),
    GRID_FIELD(GercekBasTar, .msg = 4110, .width = 180), GRID_FIELD(GercekBitTar, .msg = 4111, .width = 150))

static const TPrograms orderPlanProgram(470,
    {{16, 97, "StandartRaporlar_Mi", "SiparisUretimPlaniRaporu__16__97", 39603,
        OpenProgram<TSiparisUretimPlaniRapFrm>}});

// From the lines of an order: the line that stands there, or without one all of them.
static const TScreenEntry productionPlan{
    TDocScreen::ProductionPlan, [](const TScreenCall& call) {
        // A call without a line passes 0, which AlterCreate takes as no restriction on the line.
        TSiparisUretimPlaniRapFrm::AlterCreate(
            call.owner, {.SipNo = call.document.Ust.FatIrs_No, .SipKont = call.line ? call.line->STra_SIPKONT : 0});
        return false;
    }};

const TPickerDef TSiparisUretimPlaniRapFrm::Orders{"SIPREHBER",
    {{"FATIRS_NO", "#39730"}, {"CARI_KODU", "#30106"}, {"CARI_ISIM", "#32311"}, {"TARIH", "#30255"},
        {"ACIKLAMA", "#30196"}},
    "#39730", "FTIRSIP = '6'"};
const TPickerDef TSiparisUretimPlaniRapFrm::Stocks{
    "STSABIT", {{"STOK_KODU", "#30174"}, {"STOK_ADI", "#30267"}}, "#30174"};
const TPickerDef TSiparisUretimPlaniRapFrm::Customers{
    "CASABIT", {{"CARI_KOD", "#30106"}, {"CARI_ISIM", "#32311"}}, "#30106"};
const TPickerDef TSiparisUretimPlaniRapFrm::WorkOrders{"ISEMRI",
    {{"ISEMRINO", "#39854"}, {"TESLIM_TARIHI", "#39600"}, {"STOK_KODU", "#30174"}, {"TARIH", "#30255"}}, "#39854"};

TSiparisUretimPlaniRapFrm::TSiparisUretimPlaniRapFrm(TComponent* owner)
    : TFormChild(owner, "SiparisUretimPlaniRapFrm", {.tag = 4102, .width = 1240, .height = 640, .catalogue = 16})
{
    tbActions->SetShowCaptions(true);
    // The form is passed as owner of the images, so nothing deletes them here.
    tbActions->SetImages(new TuiDM(this));
    tbbRapor->SetImageIndex(TuiDM::IndexOf(kbtnShowReport));
    tbbExceleAktar->SetImageIndex(TuiDM::IndexOf(kbtnExportXls));
    // Ties the lower end of each range to its upper end. A range added to the form belongs in this
    // list too.
    for (const auto& [from, to] : {std::pair{txtSipKont1.get(), txtSipKont2.get()}, {txtSipNo1, txtSipNo2},
             {txtStokKodu1, txtStokKodu2}, {txtCariKodu1, txtCariKodu2}, {txtIsemriNo1, txtIsemriNo2}}) {
        from->Upper = to;
        from->Def.copied = true;
    }
    // Kisit reads these two as integers.
    for (TRangeEdit* line : {txtSipKont1.get(), txtSipKont2.get()})
        line->TypeOfField = taInteger;
    cbSipTip->SetStyle(csDropDownList);
    // The order matters: Kisit casts the index of the chosen entry to TSipUretPlanTip, so the
    // entries have to follow the values of that type.
    for (const int state : {137, 136, 155})
        cbSipTip->Items.Add(GetModuleMessageText(state, 16));
    cbSipTip->SetItemIndex(0);
    pnlKisit->SetPopupMenu(pmKisit);
    uclpPnlKisit->SetOwnedPanel(pnlKisit);
    uclpPnlKisit->SetIsPnlExpand(true);
    // Brings the work order fields in line with the box from the start. The handler does not use
    // its sender, so null will do.
    chkIsEmriDetayGosterilsinClick(nullptr);

    // Both grids are bound to the lists themselves. Later code therefore changes these lists in
    // place and then calls ApplyChanges.
    cxgrdtblvwSipUretPlanMas->BindToList(rows);
    cxgrdtblvwSipUretPlanMas->OnFocusedChanged = Method(this, &TSiparisUretimPlaniRapFrm::RowChosen);
    cxgrdtblvwSipUretPlanTra->SaveLayoutEnable = false;
    cxgrdtblvwSipUretPlanTra->BindToList(operations);
    cxgrdtblvwSipUretPlanTra->SetHeight(220);
    Ayirac->SetHeight(6);
    // Both grids have these two columns, and they are shown only if the company works with
    // EsnekYap. The columns are looked up after the lists are bound.
    for (TKorvanCxGrid* grid : {cxgrdtblvwSipUretPlanMas.get(), cxgrdtblvwSipUretPlanTra.get()})
        for (const char* variant : {"YapKodu", "YapAcik"})
            grid->GetColumnByPropName(variant)->Visible = NeededSession().Company().EsnekYap;
    ShowDetails(false);
}

TSiparisUretimPlaniRapFrm* TSiparisUretimPlaniRapFrm::AlterCreate(TComponent* owner, const TSipUretPlanAcilis& Acilis)
{
    auto* form = DilCreate<TSiparisUretimPlaniRapFrm>({.module = 16, .program = 97}, owner);
    for (TRangeEdit* number : {form->txtSipNo1.get(), form->txtSipNo2.get()})
        number->SetText(Acilis.SipNo);
    if (Acilis.SipKont)
        for (TRangeEdit* line : {form->txtSipKont1.get(), form->txtSipKont2.get()})
            line->SetText(QString::number(Acilis.SipKont));
    if (!Acilis.IsemriNo.isEmpty()) {
        form->chkIsEmriDetayGosterilsin->SetChecked(true);
        // Called before the numbers are set, as it is this handler that enables their fields.
        form->chkIsEmriDetayGosterilsinClick(nullptr);
        for (TRangeEdit* number : {form->txtIsemriNo1.get(), form->txtIsemriNo2.get()})
            number->SetText(Acilis.IsemriNo);
    }
    form->Show();
    // Comes last, because the report reads the restrictions from the fields at the moment of the
    // click.
    form->tbbRapor->Click();
    return form;
}

TSipUretPlanKisit TSiparisUretimPlaniRapFrm::Kisit() const
{
    const auto codes = [](const TRangeEdit* from, const TRangeEdit* to) {
        return TTextBounds{from->Code(), to->Code()};
    };
    // An empty field must give no bound at all, while a typed 0 is a bound of 0; AsInteger alone
    // would not keep the two apart.
    const auto number = [](const TRangeEdit* edit) {
        return edit->Code().isEmpty() ? std::nullopt : std::optional<double>(edit->AsInteger());
    };
    return {.SipNo = codes(txtSipNo1, txtSipNo2),
        .StokKodu = codes(txtStokKodu1, txtStokKodu2),
        .CariKodu = codes(txtCariKodu1, txtCariKodu2),
        .SipKont = {number(txtSipKont1), number(txtSipKont2)},
        .SipTip = TSipUretPlanTip(cbSipTip->ItemIndex()),
        .SadeceFarkVeren = chkSadeceFarkVerenSipGetir->Checked(),
        .IsEmriDetay = chkIsEmriDetayGosterilsin->Checked(),
        .IsemriNo = codes(txtIsemriNo1, txtIsemriNo2)};
}

void TSiparisUretimPlaniRapFrm::tbbRaporClick(TComponent*)
{
    // The restrictions are taken once, so the columns shown below match what was asked for even if
    // the box is changed afterwards.
    const TSipUretPlanKisit asked = Kisit();
    // Read into a local list first: if reading throws, the rows on the screen and their operations
    // stay as they were.
    TSipUretPlanMasList read = ReadOrderPlan(asked);
    // The operations point into the old rows. Those move to the local list by the swap and are
    // destroyed at the end of this method, so the pointers have to go first.
    operations.clear();
    rows.swap(read);
    ShowDetails(asked.IsEmriDetay);
    cxgrdtblvwSipUretPlanMas->ApplyChanges();
    cxgrdtblvwSipUretPlanMas->FocusRow(0);
    // Called outright, since moving the focus does nothing here while all operations are shown. It
    // also returns the lower grid to the operations of one order.
    ShowOperations(false);
}

// Work orders and their operations are shown only when the rows have them.
void TSiparisUretimPlaniRapFrm::ShowDetails(bool on)
{
    for (const char* column : {"IsemriNo", "IsemriTesTar"})
        cxgrdtblvwSipUretPlanMas->GetColumnByPropName(column)->Visible = on;
    // The splitter goes with the lower grid, or it would be left with nothing to resize.
    for (TControl* control : std::initializer_list<TControl*>{cxgrdtblvwSipUretPlanTra.get(), Ayirac.get()})
        control->SetVisible(on);
    for (TToolButton* button : {tbbKirilimlariAc.get(), tbbKirilimlariTopla.get()})
        button->SetEnabled(on);
}

// While the operations of all orders are open, moving through the orders leaves them as they are;
// otherwise the lower grid follows the focus.
void TSiparisUretimPlaniRapFrm::RowChosen(TComponent*)
{
    if (!showsAll)
        ShowOperations(false);
}

// Fills the lower grid from details that are already in memory, without reading again. With two
// orders of 2 and 3 operations, all of them give 5 rows in two groups, and a single order gives
// its own rows without a group.
void TSiparisUretimPlaniRapFrm::ShowOperations(bool ofAll)
{
    showsAll = ofAll;
    operations.clear();
    const auto* chosen = cxgrdtblvwSipUretPlanMas->GetItem<TSipUretPlanMas>(cxgrdtblvwSipUretPlanMas->FocusedRecord());
    // The chosen row is compared by address, so two orders with equal contents are still told
    // apart. If nothing is chosen, no row matches and the list stays empty.
    for (const auto& row : rows)
        if (ofAll || row.get() == chosen)
            for (const auto& operation : row->Detaylar)
                operations.push_back(operation.get());
    TGridView& view = cxgrdtblvwSipUretPlanTra->View();
    // The result is used without a test, so Siparis has to stay among the grid fields of
    // TSipUretPlanTra.
    TGridCol& order = *view.FindCol("Siparis");
    if (ofAll)
        view.GroupBy(order, 0);
    else
        view.Ungroup(order);
    // Set after either branch: the order never shows as a column of its own, only as the heading
    // of a group.
    order.Visible = false;
    cxgrdtblvwSipUretPlanTra->ApplyChanges();
    // Comes after ApplyChanges, so that it opens the groups of the new list and not those of the
    // old one.
    view.OpenAll(true);
}

// One row for each operation, with its order before it; an order without operations has one row, too.
void TSiparisUretimPlaniRapFrm::tbbExceleAktarClick(TComponent*)
{
    struct TLine {
        // An index into rows, and at the same time the record number that the upper grid is asked
        // for.
        int order;
        const TSipUretPlanTra* operation;
    };
    std::vector<TLine> lines;
    const TGridView& orders = cxgrdtblvwSipUretPlanMas->View();
    // Follows the records of the view and not the list, so the sheet has what the grid has, in its
    // order.
    for (const int order : orders.Records()) {
        const auto& details = rows[size_t(order)]->Detaylar;
        // An order with 3 operations gives 3 lines, one with none gives a single line whose
        // operation is null.
        if (details.empty())
            lines.push_back({order, nullptr});
        for (const auto& operation : details)
            lines.push_back({order, operation.get()});
    }

    TSheet sheet{.name = Caption(), .columns = {}, .rows = int(lines.size()), .value = {}};
    std::vector<std::function<QVariant(const TLine&)>> values;
    // Adds the heading and the function for its values together, or neither if the column is
    // hidden. The sheet asks for values by the number of the column, so the two lists must stay
    // equally long and in the same order.
    const auto add = [&](const TGridCol& column, std::function<QVariant(const TLine&)> value) {
        if (!column.Visible)
            return;
        // Columns that are not numeric get -1 in place of a number of decimals.
        sheet.columns.push_back({column.Caption, column.Width, column.Numeric() ? column.Decimals : -1});
        values.push_back(std::move(value));
    };
    // The index is captured by value, because the function runs only after the loop has ended.
    for (int i = 0; i < orders.ColCount(); i++)
        add(orders.Cols(i), [&, i](const TLine& line) { return orders.Value(line.order, orders.Cols(i)); });
    // The null pointer is never followed; its type alone picks the fields of an operation. Lines
    // without an operation leave these cells empty.
    if (cxgrdtblvwSipUretPlanTra->Visible())
        for (const TGridField& field : GridFieldsOf(static_cast<const TSipUretPlanTra*>(nullptr)))
            add(*cxgrdtblvwSipUretPlanTra->GetColumnByPropName(field.name),
                [&](const TLine& line) { return line.operation ? field.get(line.operation) : QVariant(); });
    // Refers to local lists, so the workbook has to be written before this method returns.
    sheet.value = [&](int row, int column) { return values[size_t(column)](lines[size_t(row)]); };
    SendToExcel([&](const QString& file) { WriteWorkbook(file, sheet); });
}

// Also called directly, with no sender, wherever the code itself sets the box.
void TSiparisUretimPlaniRapFrm::chkIsEmriDetayGosterilsinClick(TComponent*)
{
    const bool on = chkIsEmriDetayGosterilsin->Checked();
    for (TRangeEdit* number : {txtIsemriNo1.get(), txtIsemriNo2.get()}) {
        number->SetEnabled(on);
        // A number left in a disabled field would still be read by Kisit and restrict the report
        // unseen.
        if (!on)
            number->SetText({});
    }
    // The two buttons are looked up by name and used without a test, so these texts have to match
    // the names of the components.
    for (const char* button : {"rhbIsemriNo1", "rhbIsemriNo2"})
        static_cast<TControl*>(FindComponent(button))->SetEnabled(on);
}

// Puts the restrictions back to their first state. The rows of the last report stay until the next
// one is run.
void TSiparisUretimPlaniRapFrm::MenuItem1Click(TComponent*)
{
    for (TCheckBox* box : {chkIsEmriDetayGosterilsin.get(), chkSadeceFarkVerenSipGetir.get()})
        box->SetChecked(false);
    // Must follow the change of the boxes. It also empties the two work order fields, which is why
    // they are missing from the list below.
    chkIsEmriDetayGosterilsinClick(nullptr);
    cbSipTip->SetItemIndex(0);
    for (TRangeEdit* edit : std::initializer_list<TRangeEdit*>{
             txtSipNo1, txtSipNo2, txtSipKont1, txtSipKont2, txtStokKodu1, txtStokKodu2, txtCariKodu1, txtCariKodu2})
        edit->SetText({});
}
