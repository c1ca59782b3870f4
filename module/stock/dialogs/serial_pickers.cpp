/*
 * Shows three modal lists about serials: balances to pick from, the production tree of one serial,
 * and the totals of a stock. Each window reads its data in its constructor and puts it into a grid
 * as text. The picking window also keeps the balances beside the grid, with a mark for each; what
 * it returns comes from there and not from the cells. It reads them again when the warehouse is
 * switched or the user comes back from the page of restrictions.
 */
#include "module/stock/dialogs/serial_pickers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/stock/dialogs/list_window.h"
#include "module/stock/dialogs/serial_form.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/pickers/column_values.h"

namespace {
// The list to pick serials from. Marks belong to positions in serials, and grid line n stands for
// position n - 1, so everything that reads or flips a mark takes one off the line number.
class TRehFrm : public TStockListForm {
public:
    TRehFrm(const TSeriGirisi& of, const QString& search)
        : TStockListForm("RehFrm", {.tag = 24026, .width = 1060, .height = 500}), entry(of), query(of.PickerQuery())
    {
        SetUpList(*RehGrid);
        SetUpButtons(*OkBtn, CikBtn);
        const std::vector<TSerialColumn> all = SerialColumns();
        // Column 0 holds the tick, so the serial, first in kColumns, lands in column 1. Find and
        // the production tree read it from there.
        RehGrid->AddColumn("#24058", 52);
        for (const int col : kColumns)
            RehGrid
                ->AddColumn(all[size_t(col)].title, all[size_t(col)].width,
                    col == TSeriFrm::cQuantity || col == TSeriFrm::cQuantity2 ? taRightJustify : taLeftJustify)
                .SetColVisible(SerialFieldInUse(all[size_t(col)].field));
        AddQuantityColumn(*RehGrid, "#-1713", 110);
        RehGrid->OnCellLook = Method(this, &TRehFrm::RehGridLook);
        RehGrid->OnKeyDown = Method(this, &TRehFrm::RehGridKeyDown);
        RehGrid->Rare().OnMouseUp = Method(this, &TRehFrm::RehGridMouseUp);
        RehGrid->SetPopupMenu(RehPopMenu.get());
        retimSeriTakibi1->Caption = Msg(4, 2453, "Production tree of a serial");
        // Switching warehouses needs the company setting and a query that starts out with one
        // warehouse. A query that begins over all of them has none to go back to.
        TmSeriler1->Enabled = NeededSession().Company().LocalDepo == 'E' && query.Depo >= 0;
        pcSeri->OnChange = Method(this, &TRehFrm::pcSeriChange);
        static_cast<TControl*>(FindComponent("RehberBtn1"))->OnClick = Method(this, &TRehFrm::RehberBtn1Click);
        // The text is only put in place here; the line is looked up in DoShow, when the list is
        // filled.
        SeriAra->SetText(search);
        Fill();
    }
    bool HasRows() const { return !serials.empty(); }
    TSeriListesi Marked() const
    {
        TSeriListesi chosen;
        for (size_t i = 0; i < serials.size(); i++)
            if (marked[i])
                chosen.push_back(serials[i].serial);
        return chosen;
    }
protected:
    void DoShow() override
    {
        TStockListForm::DoShow();
        Find();
        RehGrid->SetFocus();
    }
private:
    using F = TSeriFrm;
    // The order is that of the cells that Fill writes after the tick; the price follows as the
    // last one. A column moved here has to be moved there too.
    static constexpr int kColumns[] = {F::cSerial, F::cSecond, F::cQuantity, F::cNote1, F::cNote2, F::cQuantity2,
        F::cThird, F::cFourth, F::cNote3, F::cNote4, F::cExpiry, F::cBarcode};

    void Fill()
    {
        // The marks start anew with each reading, because a position may now hold another serial.
        // Whatever was marked before a switch of warehouse or a new restriction is lost.
        serials = entry.NotTaken(ReadSerialBalances(query));
        marked.assign(serials.size(), false);
        const int priceDecimals = GetNDSVal()[ndstFiyat];
        std::vector<QStringList> rows;
        for (const auto& [s, price, allowed, pickable, others] : serials)
            rows.push_back({{}, s.SeriNo, s.SeriAcik, Quantity(s.Miktar), s.SeriAciklama1, s.SeriAciklama2,
                Quantity(s.Miktar2), s.SeriNo3, s.SeriNo4, s.Aciklama4, s.Aciklama5,
                IsZeroDate(s.SKT) ? QString() : DateText(s.SKT), s.Barkod, FormatNDSValue(price, priceDecimals)});
        ShowRows(*RehGrid, rows);
    }
    bool Find()
    {
        for (int row = RehGrid->RowCount() - 1; row >= 1; row--)
            if (SameCode(RehGrid->Cells(1, row), SeriAra->Text()))
                return RehGrid->SetRow(row), true;
        return false;
    }
    void Toggle()
    {
        // An empty list has no mark to flip, whatever line the grid stands on.
        if (HasRows())
            marked[size_t(RehGrid->Row() - 1)].flip();
        RehGrid->Changed(TChange::Cells);
    }
    void RehGridLook(int col, int row, TCellLook& look)
    {
        // The heading and any line beyond the marks keep their plain look.
        if (row < 1 || row > std::ssize(marked))
            return;
        look.bold = marked[size_t(row - 1)];
        if (col == 0)
            look.tick = look.bold ? tkOn : tkOff;
    }
    void RehGridKeyDown(TComponent*, uint16_t& key, unsigned shift)
    {
        if (shift || (key != VK_SPACE && key != VK_INSERT))
            return;
        // The key is used up, so that the grid does nothing more with it.
        key = 0;
        Toggle();
    }
    void RehGridMouseUp(TComponent*, TMouseButton button, unsigned, int x, int y)
    {
        // Only a left click in the tick column marks; elsewhere it just selects. Toggle takes the
        // current line and not the one found here, so it counts on the click having moved the grid
        // there.
        if (int col = 0, row = 0; button == mbLeft && RehGrid->MouseToCell(x, y, col, row) && col == 0 && row >= 1)
            Toggle();
    }
    void RehGridDblClick(TComponent*) { Toggle(); }
    void TmnSe1Click(TComponent*)
    {
        marked.assign(marked.size(), true);
        RehGrid->Changed(TChange::Cells);
    }
    void TmSeriler1Click(TComponent*)
    {
        // A negative warehouse stands for all of them. The caption names what the next click
        // brings and not what is shown now.
        query.Depo = query.Depo < 0 ? entry.line.Depo : -1;
        TmSeriler1->Caption = query.Depo < 0 ? Msg(24032, "This warehouse only") : Msg(24031, "All warehouses");
        Fill();
    }
    void retimSeriTakibi1Click(TComponent*) { ShowUretimSeriTakibi(query.StokKodu, RehGrid->Cells(1, RehGrid->Row())); }
    void SeriAraExit(TComponent*)
    {
        // An empty field or a serial that is found needs no question. Yes brings the user back to
        // the field; that has to wait, since the focus is just leaving it.
        if (!SeriAra->Text().isEmpty() && !Find()
            && ShowMessageDialog(Msg(4, 2626, "This serial is not in the list."), mkYesNo) == mrYes)
            FocusLater(SeriAra);
    }
    void RehberBtn1Click(TComponent*)
    {
        TPickerRequest request{
            .columns = {{"SERI_NO", "#24029"}, {"ACIK2", "#-1350"}, {"ACIK3", "#-1351"}}, .caption = Caption()};
        for (const TSeriBakiye& each : serials)
            request.rows.push_back({each.serial.SeriNo, each.serial.SeriAciklama1, each.serial.SeriAciklama2});
        // The picked key is the serial, the first column of the request. It is only looked up in
        // the list, not marked.
        if (const auto row = HasRows() ? ShowTablePicker(request) : std::nullopt) {
            SeriAra->SetText(row->Key());
            Find();
        }
    }
    void vkSeriNeedGuide(TComponent*, const QString& field, const QString& caption, TFieldType, QString& value)
    {
        // Offers only values that occur with this stock.
        PickColumnValue("SERITRA", field, caption, value, Sql("STOK_KODU = %1", query.StokKodu));
    }
    void pcSeriChange(TComponent*)
    {
        // OK works only on the page of the list. On the way back to it, the restrictions become
        // the condition and the order of a new reading; on the way out, the method ends before
        // that.
        OkBtn->SetEnabled(pcSeri->ActivePage() == tsSeri);
        if (!vkSeri->Activated()) {
            vkSeri->OnNeedGuide = Method(this, &TRehFrm::vkSeriNeedGuide);
            // Run once, at the first change of page. The condition is never true, so no rows come,
            // just the columns that the restrictions are offered for.
            xqTemp.RecSQL("SELECT SERI_NO, ACIK1, ACIK2, ACIK3 FROM SERITRA WHERE 1=2");
            vkSeri->Activate(&xqTemp,
                {Msg(4, 1003, "Serial no"), Msg(4, 2347, "Serial no 2"), Msg(-1350, "Note 1"), Msg(-1351, "Note 2")});
        }
        if (pcSeri->ActivePage() != tsSeri)
            return;
        query.condition = vkSeri->SQLTxt();
        // Without an order of the user's own the list goes by serial.
        query.order = vkSeri->OrderTxt().isEmpty() ? "seri_no" : vkSeri->OrderTxt();
        Fill();
    }

    // Only a reference: the entry has to outlive the window. The query is a member of its own, so
    // switching the warehouse or restricting the list leaves the entry alone.
    const TSeriGirisi& entry;
    TSeriSorgusu query;
    // The restriction control gets a pointer to this query. It is declared before vkSeri and is
    // therefore destroyed after it.
    TXQuery xqTemp;
    std::vector<TSeriBakiye> serials;
    std::vector<bool> marked;
    Ctl<TPageControl> pcSeri{this, "pcSeri"};
    Ctl<TTabSheet> tsSeri{pcSeri, "tsSeri", {.msg = 24027}};
    Ctl<TKorEdit> SeriAra{
        tsSeri, "SeriAra", {.label = 24029, .chars = 24, .button = "RehberBtn1", .exit = ON(SeriAraExit)}};
    Ctl<TStrGrid> RehGrid{tsSeri, "RehGrid", {.dblclick = ON(RehGridDblClick)}};
    Ctl<TTabSheet> tsKisit{pcSeri, "tsKisit", {.msg = 24028}};
    Ctl<TViewKisit> vkSeri{tsKisit, "vkSeri", {.align = alClient}};
    Ctl<TKorBitButton> OkBtn{this, "OkBtn", {.msg = -44}};
    Ctl<TKorBitButton> CikBtn{this, "CikBtn", {.msg = -25}};
    Own<TPopupMenu> RehPopMenu{this, "RehPopMenu"};
    MenuItem TmnSe1{RehPopMenu, "TmnSe1", {.msg = 24030, .shortCut = "Ctrl+A", .click = ON(TmnSe1Click)}};
    MenuItem TmSeriler1{RehPopMenu, "TmSeriler1", {.msg = 24031, .click = ON(TmSeriler1Click)}};
    MenuItem retimSeriTakibi1{RehPopMenu, "retimSeriTakibi1", {.click = ON(retimSeriTakibi1Click)}};
};

// Shows what ReadProductionTree finds for one serial, to look at only; nothing comes back from it.
class TUretRehFrm : public TStockListForm {
public:
    TUretRehFrm(const QString& stock, const QString& serial)
        : TStockListForm("UretRehFrm", {.width = 600, .height = 360})
    {
        SetCaption(Msg(4, 2453, "Production tree of a serial") + " - " + serial);
        SetUpList(*RehGrid);
        SetUpButtons(*OkBtn);
        RehGrid->AddColumn(Msg(4, 506, "Stock code"), 150);
        RehGrid->AddColumn(Msg(4, 1003, "Serial no"), 160).ColMaxWidth = true;
        AddQuantityColumn(*RehGrid, Msg(4, 599, "Quantity"));
        RehGrid->AddColumn(Msg(4, 592, "Description"), 150);
        std::vector<QStringList> rows;
        for (const TUretimSerisi& part : ReadProductionTree(stock, serial))
            rows.push_back({part.StokKodu, part.SeriNo, Quantity(part.Miktar), part.SeriAcik});
        ShowRows(*RehGrid, rows);
    }
private:
    Ctl<TStrGrid> RehGrid{this, "RehGrid"};
    Ctl<TKorBitButton> OkBtn{this, "OkBtn", {.msg = -44}};
};

class TSeriBakForm : public TStockListForm {
public:
    explicit TSeriBakForm(const QString& stock) : TStockListForm("SeriBakForm", {.width = 500, .height = 380})
    {
        SetCaption(Msg(4, 1894, "Serial balances") + " - " + stock);
        SetUpList(*SeriBakGrid);
        SetUpButtons(*tamambtn);
        SeriBakGrid->AddColumn(Msg(4, 1003, "Serial no"), 180);
        for (const QString& title : {Msg(4, 1878, "In"), Msg(4, 1879, "Out"), Msg(4, 559, "Balance")})
            AddQuantityColumn(*SeriBakGrid, title);
        std::vector<QStringList> rows;
        // The balance is worked out here: 12 in and 5 out show 7.
        for (const auto& [serial, in, out] : ReadSerialTotals(stock))
            rows.push_back({serial, Quantity(in), Quantity(out), Quantity(in - out)});
        ShowRows(*SeriBakGrid, rows);
    }
private:
    Ctl<TStrGrid> SeriBakGrid{this, "SeriBakGrid"};
    Ctl<TKorBitButton> tamambtn{this, "tamambtn", {.msg = -44}};
};
}

std::optional<TSeriListesi> ShowSeriRehber(const TSeriGirisi& entry, const QString& search)
{
    const TStockWindow<TRehFrm> form(TForm::New<TRehFrm>(entry, search));
    // The constructor has already read the list, so an empty one is noticed before a window
    // appears.
    if (!form->HasRows())
        return {};
    form->ShowModal();
    // The modal result is not asked: marks count even when the window is closed without OK.
    return form->Marked();
}

void ShowUretimSeriTakibi(const QString& stock, const QString& serial)
{
    TStockWindow<TUretRehFrm>(TForm::New<TUretRehFrm>(stock, serial))->ShowModal();
}

void ShowSerialBalanceList(const QString& stock)
{
    TStockWindow<TSeriBakForm>(TForm::New<TSeriBakForm>(stock))->ShowModal();
}
