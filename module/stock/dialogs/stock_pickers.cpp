/*
 * Three windows about stocks: the balances of one stock by warehouse, the choice among the cards
 * that belong to a main stock, and a quick search that stays open. The first two are modal and
 * fill their grid once, in the constructor. The search runs a new query at each request and hands
 * a chosen stock to a callback, so its caller goes on working meanwhile. One table of filters
 * gives that window its fields, grid columns and conditions, and its order ties them together.
 */
#include "module/stock/dialogs/stock_pickers.h"
#include "platform/ui/controls/track_bar.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/stock/auxiliary_card.h"
#include "module/stock/dialogs/list_window.h"
#include "module/ui/controls/edits.h"
#include "platform/ui/controls/container.h"

namespace {
class TDepRehFrm : public TStockListForm {
public:
    TDepRehFrm(const QString& stock, const QString& name) : TStockListForm("DepRehFrm", {.width = 870, .height = 340})
    {
        SetCaption("Stok: " + stock + "--" + name);
        SetUpList(*Depo_Grid);
        SetUpButtons(*Tamam);
        // Without variants their two columns are hidden and the name takes their room: 140 + 110 +
        // 120 = 370. The query then leaves out the rows that carry a variant code.
        const bool variants = NeededSession().Company().EsnekYap;
        Depo_Grid->AddColumn("#24036", 92);
        Depo_Grid->AddColumn("#508", 92);
        Depo_Grid->AddColumn("#24037", variants ? 140 : 370);
        Depo_Grid->AddColumn("#24038", 110).SetColVisible(variants);
        Depo_Grid->AddColumn("#24039", 120).SetColVisible(variants);
        for (const QString& title : {Msg(4, 1878, "In"), Msg(4, 1879, "Out"), Msg(4, 559, "Balance")})
            AddQuantityColumn(*Depo_Grid, title);
        Depo_Grid->OnCellLook = Method(this, &TDepRehFrm::Depo_GridLook);
        std::vector<QStringList> rows;
        TXQuery q;
        // The outer joins keep a balance whose warehouse or variant has no record of its own; its
        // name stays empty. Within a branch the codes run downwards, which puts warehouse 0 below
        // the higher ones.
        q.RecSQL(
            Sql("SELECT P.SUBE_KODU,P.DEPO_KODU,D.DEPO_ISMI,P.YAPKOD,Y.YAPACIK,P.TOP_GIRIS_MIK,P.TOP_CIKIS_MIK"
                " FROM STOKPH P LEFT OUTER JOIN STOKDP D ON D.DEPO_KODU = P.DEPO_KODU AND D.SUBE_KODU = P.SUBE_KODU"
                " LEFT OUTER JOIN ESNYAPMAS Y ON Y.YAPKOD = P.YAPKOD WHERE P.STOK_KODU = %1%2"
                " ORDER BY P.SUBE_KODU,P.DEPO_KODU DESC,P.YAPKOD",
                stock, SqlPiece{variants ? "" : " AND P.YAPKOD IS NULL"}));
        for (; !q.Eof(); q.Next()) {
            QStringList& row = rows.emplace_back();
            // The first five fields stand in the order of the first five grid columns, so a change
            // in the SELECT has to be made there too.
            for (int i = 0; i < 5; i++)
                row += q.Fields(i).AsString();
            const double in = q.Fields(5).AsFloat(), out = q.Fields(6).AsFloat();
            row << Quantity(in) << Quantity(out) << Quantity(in - out);
        }
        ShowRows(*Depo_Grid, rows);
    }
private:
    void Depo_GridLook(int, int row, TCellLook& look)  // warehouse 0 is the total of all
    {
        if (row >= 1)
            look.bold = Depo_Grid->Cells(1, row) == "0" && Depo_Grid->Cells(3, row).isEmpty();
    }
    Ctl<TStrGrid> Depo_Grid{this, "Depo_Grid"};
    Ctl<TKorBitButton> Tamam{this, "Tamam", {.msg = -44}};
};

// Lets the user choose one card by its number in the list. The number in edtSira is what counts,
// not the selected line of the grid.
class TfrmMuavinKart : public TStockListForm {
public:
    TfrmMuavinKart(const std::vector<TMuavinSatir>& cards, bool purchase)
        : TStockListForm("frmMuavinKart", {.tag = 24040, .width = 780, .height = 320, .border = bsDialog})
    {
        SetUpList(*MuavinGrid);
        SetUpButtons(*Tamam);
        MuavinGrid->AddColumn("#24041", 44, taRightJustify);
        MuavinGrid->AddColumn("#500", 140);
        MuavinGrid->AddColumn("#24059", 120);
        for (const QString& title : {Msg(4, 559, "Balance"), Msg(24042, "Wholesale price"), Msg(24043, "Box price")})
            AddQuantityColumn(*MuavinGrid, title, 100);
        MuavinGrid->AddColumn("#24044", 130, taRightJustify);
        std::vector<QStringList> rows;
        // The size is read before the row goes in, so numbering starts at 1. The last cell joins
        // two amounts: 10 and 1 show as 10+1.
        for (const TMuavinSatir& card : cards)
            rows.push_back({QString::number(rows.size() + 1), card.StokKodu, card.SonrakiKod, Quantity(card.Bakiye),
                Quantity(card.DepocuFiyati), Quantity(card.KutuFiyati),
                FormatAmount(card.Miktar) + '+' + FormatAmount(card.MalFazlasi)});
        ShowRows(*MuavinGrid, rows);
        edtSira->TypeOfField = taInteger;
        // The first card is the choice until the user changes it. Unless it is a purchase the
        // field is read-only, so the first card it stays.
        edtSira->SetText("1");
        edtSira->SetReadOnly(!purchase);
    }
    // Brings a typed number into the list and makes it an index: of three cards, 9 gives the
    // third, index 2, and 0 gives the first. There must be at least one card, or the range would
    // be upside down.
    int Chosen() const { return std::clamp(edtSira->AsInteger(), 1, MuavinGrid->DataRowCount()) - 1; }
private:
    void MuavinGridDblClick(TComponent*)
    {
        // Where the number cannot be changed, a double click just closes the window; otherwise it
        // enters the number of the line and leaves the window open.
        if (edtSira->ReadOnly())
            ModalResult = mrOk;
        else
            edtSira->SetText(QString::number(MuavinGrid->Row()));
    }
    Ctl<TKorEdit> edtSira{this, "edtSira", {.label = 24041, .max = 7}};
    Ctl<TStrGrid> MuavinGrid{this, "MuavinGrid", {.dblclick = ON(MuavinGridDblClick)}};
    Ctl<TKorBitButton> Tamam{this, "Tamam", {.msg = -44}};
};

// A search window that stays on top and can hand over one stock after another. Choosing calls the
// listener and does not close it.
class TfrmHizliStokGet : public TFormChild {
public:
    using TChosen = std::function<void(const QString& code, const QString& name)>;
    TfrmHizliStokGet(TComponent* owner, TChosen listener)
        : TFormChild(owner, "frmHizliStokGet", {.tag = 24034, .width = 940, .height = 520, .catalogue = 1}),
          chosen(std::move(listener))
    {
        FormStyle = fsStayOnTop;
        StrGrdHizliGrid->SetFixedCols(0);
        StrGrdHizliGrid->SetColCount(1);
        StrGrdHizliGrid->RowSelect = true;
        // One grid column and one edit are made for each filter, in the order of the table, so
        // edits[i], filters[i] and column i belong together.
        for (const TFilter& filter : filters) {
            const QString title = GetModuleMessageText(filter.title, filter.catalogue);
            StrGrdHizliGrid->AddColumn(title, 90).ColMaxWidth = true;
            edits.push_back(new TKorEdit(this, filter.edit));
            SetupControl(edits.back(), KisitGrp, {.text = title.toUtf8().constData(), .chars = 16, .max = 50}, nullptr);
        }
        // The lower limit of 50 keeps the window from fading away completely; 255 is opaque. The
        // handler is attached last, so that setting the start position does not call it.
        trbTrans->SetMin(50);
        trbTrans->SetMax(255);
        trbTrans->SetPosition(255);
        trbTrans->OnChange = Method(this, &TfrmHizliStokGet::trbTransChange);
        btnSearch->Default = true;
        // With all fields still empty this first search lists the stocks with the lowest codes.
        btnSearchClick(nullptr);
    }
    bool NeedsFormNavigator() const override { return false; }
protected:
    bool DialogKey(uint16_t key, unsigned shift) override
    {
        // Enter chooses when the grid has the focus and searches from anywhere else; Escape
        // closes. With Shift or another such key held, and for all other keys, the base class
        // decides.
        if (shift || (key != VK_RETURN && key != VK_ESCAPE))
            return TFormChild::DialogKey(key, shift);
        if (key == VK_ESCAPE)
            Close();
        else if (ActiveControl() == StrGrdHizliGrid)
            StrGrdHizliGridDblClick(nullptr);
        else
            btnSearchClick(nullptr);
        return true;
    }
private:
    struct TFilter {
        const char *edit, *column;
        int title, catalogue;
        bool anywhere;  // else the text begins so
    };
    // Code and name have to stay the first two: the double click takes cells 0 and 1 of the line
    // for them.
    static constexpr TFilter filters[] = {{"edtStok", "STOK_KODU", 500, 1, false},
        {"edtStokAdi", "STOK_ADI", 1575, 1, true}, {"edtGupkod", "GRUP_KODU", 862, 1, false},
        {"edtkod1", "KOD_1", 863, 1, false}, {"edtkod2", "KOD_2", 864, 1, false}, {"edtkod3", "KOD_3", 1961, 4, false},
        {"edtkod4", "KOD_4", 1962, 4, false}, {"edtkod5", "KOD_5", 1963, 4, false},
        {"edtUretici", "URETICI_KODU", 861, 1, false}, {"edtBarkod", "BARKOD1", 1621, 4, false},
        {"edtBarkod2", "BARKOD2", 531, 4, false}, {"edtBarkod3", "BARKOD3", 532, 4, false}};

    void btnSearchClick(TComponent*)
    {
        // The condition that is always true keeps the WHERE valid when no field is filled in.
        QStringList columns, conditions{"1=1"};
        for (size_t i = 0; const TFilter& filter : filters) {
            columns += filter.column;
            // Filled fields narrow the search together. Typing 12 looks for '12%' in the code but
            // for '%12%' in the name; text and column are both compared in capitals.
            if (const QString text = edits[i++]->Text().trimmed(); !text.isEmpty())
                conditions += Sql("UPPER(%1) LIKE %2", SqlPiece{filter.column},
                    (filter.anywhere ? "%" : "") + UpperCaseForDB(text) + '%');
        }
        TXQuery q;
        // At most 250 stocks are fetched, so a wide search shows just the beginning of its result,
        // by code.
        q.RecSQL(Sql("SELECT %1 FROM STSABIT WHERE %2 ORDER BY STOK_KODU OFFSET 0 ROWS FETCH FIRST 250 ROWS ONLY",
            SqlPiece{columns.join(',')}, SqlPiece{conditions.join(" AND ")}));
        StrGrdHizliGrid->ClearAllLines();
        for (int row = 1; !q.Eof(); q.Next(), row++) {
            // The grid grows by one line before its cells are written. Without a hit it stays as
            // ClearAllLines left it.
            StrGrdHizliGrid->SetDataRowCount(row);
            for (int col = 0; col < columns.size(); col++)
                StrGrdHizliGrid->SetCells(col, row, q.Fields(col).AsString());
        }
    }
    // The limits of the track bar, 50 to 255, fit into the byte.
    void trbTransChange(TComponent*) { SetAlphaBlendValue(uint8_t(trbTrans->Position())); }
    void StrGrdHizliGridDblClick(TComponent*)
    {
        const QStringList row = StrGrdHizliGrid->Rows(StrGrdHizliGrid->Row());
        // A line without a code, such as an empty one, chooses nothing.
        if (!row.value(0).isEmpty())
            chosen(row[0], row.value(1));
    }

    const TChosen chosen;
    std::vector<TKorEdit*> edits;
    Ctl<TGroupBox> KisitGrp{this, "KisitGrp", {.at = {0, 0, 0, 150}, .align = alTop}};
    Ctl<TStrGrid> StrGrdHizliGrid{this, "StrGrdHizliGrid", {.dblclick = ON(StrGrdHizliGridDblClick)}};
    Ctl<TTrackBar> trbTrans{this, "trbTrans", {.label = 24090}};
    Ctl<TKorBitButton> btnSearch{this, "btnSearch", {.msg = 24035, .click = ON(btnSearchClick)}};
};
}

void ShowDepoRehberi(const QString& stock, const QString& name)
{
    TStockWindow<TDepRehFrm>(TForm::New<TDepRehFrm>(stock, name))->ShowModal();
}

QString ShowMuavinKart(const QString& mainStock, bool purchase)
{
    const std::vector<TMuavinSatir> cards = ReadMuavinKartlar(mainStock, purchase);
    // Empty when there is no card to choose from; this also keeps Chosen from working on an empty
    // list.
    if (cards.empty())
        return {};
    const TStockWindow<TfrmMuavinKart> form(TForm::New<TfrmMuavinKart>(cards, purchase));
    form->ShowModal();
    // The modal result is not asked, so closing the window in any way returns the card whose
    // number stands in the field. The index fits because the grid was filled in the order of
    // cards.
    return cards[size_t(form->Chosen())].StokKodu;
}

TForm* OpenHizliStokGet(TComponent* owner, TfrmHizliStokGet::TChosen chosen)
{
    // The form is handed to the caller and does not wait for a result here; choices arrive through
    // the callback, which must therefore stay usable as long as the window lives.
    return TForm::New<TfrmHizliStokGet>(owner, std::move(chosen));
}
