// "Çoklu Kalem Girişi": the user ticks stocks in a list and types quantity, price and discounts beside them.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/form/editor/discounts.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/ui/pickers/grid_box.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "platform/database/schema.h"

namespace {
// Lives for one opening of the window. Run fills box, shows it and hands the ticked rows to the
// form's Feed. The names of the columns tie the parts together: Statement selects them, AddColumns
// shows them and LineOf reads the typed values back by them, so a renamed column has to change in
// all three.
class TManyStocks : public TComponent {
public:
    explicit TManyStocks(TMenuContext& context) : TComponent(nullptr), d(context) {}
    void Run();
private:
    void AddColumns();
    void AddFilters();
    QString Statement() const;
    void FilterPickerClick(TComponent* button);
    TFedLine LineOf(const TPickedRow& row) const;
    int DiscountCount() const;

    TMenuContext& d;
    // These switches decide both which columns are shown and which of them LineOf takes, so a
    // value that the user could not see does not get into a line.
    const bool variants = NeededSession().Company().EsnekYap, depots = NeededSession().Company().LocalDepo == 'E',
               projects = NeededSession().State().ProjeUygulamasiVar == 'E';
    TKorGridBoxParams box{.AOwner = &d.form,
        .Caption = Msg(4914, "Many lines at once"),
        .ReturnField = "KEY_FIELD",
        .ReturnRow = true,
        .SelectionField = true,
        .Width = 1000,
        .Height = 600,
        .FilterRow = true,
        .GroupByBox = true,
        .ApplyBestFit = false,
        .ColumnAutoWidth = false,
        .SelectionFieldWidth = 65,
        .FilterSelectionField = true};
};

// The position counts: entry n belongs to discount field n + 1 of the form and to entry n of the
// captions in AddColumns.
constexpr const char* DiscountColumns[] = {
    "STHAR_SATISK", "STHAR_SATISK2", "STRA_SATISK3", "STRA_SATISK4", "STRA_SATISK5", "STRA_SATISK6"};

struct TStockFilter {
    const char* column;
    int caption;
    const char* names;  // the table that says what its codes mean
};
// The stock code has to stay first: AddColumns skips the first entry, because it has already added
// that column itself.
constexpr TStockFilter StockFilters[] = {{"STOK_KODU", 500, nullptr}, {"GRUP_KODU", -244, "STGRUP"},
    {"KOD_1", -1813, "STOKKOD1"}, {"KOD_2", -1816, "STOKKOD2"}, {"KOD_3", -1954, "STOKKOD3"},
    {"KOD_4", -1957, "STOKKOD4"}, {"KOD_5", -1960, "STOKKOD5"}, {"URETICI_KODU", -4953, nullptr}};
}

int TManyStocks::DiscountCount() const
{
    int count = 0;
    // Counting stops at the first field that the form lacks: with fields 1, 2 and 4 the result is
    // 2. Where terms may not change it is 0, and discounts are then neither shown nor read.
    while (TermsMayChange(d.prm, d.kind) && count < 6 && d.form.Discounts->Field(count + 1))
        count++;
    return count;
}

// What is typed stands beside the name, where it is seen without scrolling.
void TManyStocks::AddColumns()
{
    const auto add = [&](int caption, const char* field, int width, TFieldType type = ftString) -> TGridColumn& {
        return AddGridBoxColumn(box.Columns, GetModuleMessageText(caption), type, field, width);
    };
    const auto typed = [&](int caption, const char* field, TFieldType type, TNDSType kind = ndstNone) {
        TGridColumn& column = add(caption, field, 90, type);
        column.Edit = true;
        column.NDSType = kind;
        column.Styles.emplace().background = clInfoBk;
    };
    // Hidden, but the box needs it as its ReturnField.
    add(500, "KEY_FIELD", 90).Visible = false;
    add(500, "STOK_KODU", 110);
    add(1575, "STOK_ADI", 220);
    if (variants) {
        add(2554, "YAPKOD", 180);
        add(-1879, "YAPACIK", 180);
    }
    typed(501, "STHAR_GCMIK", ftFloat, ndstMiktar);
    if (d.form.PriceEntryAllowed())
        typed(933, "STHAR_BF", ftFloat, ndstFiyat);
    if (depots)
        typed(508, "DEPO_KODU", ftInteger);
    if (projects)
        typed(1588, "PROJE_KODU", ftString);
    constexpr int discountCaptions[] = {510, 1618, 2714, 2720, 2721, 2722};
    for (int n = 0; n < DiscountCount(); n++)
        typed(discountCaptions[n], DiscountColumns[n], ftFloat, ndstOran);
    for (const TStockFilter& filter : std::span(StockFilters).subspan(1))
        add(filter.caption, filter.column, 90);
    add(4915, "BARKOD1", 110);
    add(4916, "BARKOD2", 110);
    add(4917, "BARKOD3", 110);
}

void TManyStocks::AddFilters()
{
    for (const TStockFilter& filter : StockFilters)
        AddGridBoxFilter(box.Filters, filter.column, GetModuleMessageText(filter.caption),
            Method(this, &TManyStocks::FilterPickerClick));
}

// A company that keeps no table of names picks from the cards that have such a code.
void TManyStocks::FilterPickerClick(TComponent* button)
{
    // The name of the button is a prefix of three characters and then the column; the edit that
    // belongs to it is called "txt" and the column.
    const QString column = button->Name().mid(3);
    // The result is used without a test for the end, so a button with this handler must have a
    // column from StockFilters.
    const TStockFilter& filter = *std::ranges::find(StockFilters, column, &TStockFilter::column);
    const QString caption = GetModuleMessageText(filter.caption);
    const QByteArray title = caption.toUtf8();
    // The catalogue is asked with the prefix, the picker without it: for GRUP_KODU these are
    // TBLSTGRUP and STGRUP.
    const bool named = filter.names && db::CatalogueOf((QString("TBL") + filter.names).toStdString());
    const auto chosen = ShowTablePicker(named
            ? TPickerRequest{.table = filter.names,
                .columns = {{"GRUP_KOD", title}, {"GRUP_ISIM", "#731"}},
                .caption = caption}
            : TPickerRequest{.table = "STSABIT",
                .columns = {{filter.column, title}, {"STOK_ADI", "#1575"}},
                .restriction = {column + " IS NOT NULL", {}},
                .caption = caption});
    if (chosen)
        Put(static_cast<TWinControl*>(button->Owner()->FindComponent("txt" + column)), chosen->Key());
}

QString TManyStocks::Statement() const
{
    // A row that is ticked and left alone counts as quantity 1. Price and discounts start at 0,
    // which LineOf takes as not typed.
    QString sql = "Select S.STOK_KODU, S.STOK_ADI, S.GRUP_KODU, S.KOD_1, S.KOD_2, S.KOD_3, S.KOD_4, S.KOD_5, "
                  "S.URETICI_KODU, S.BARKOD1, S.BARKOD2, S.BARKOD3, Cast(1 As Float) STHAR_GCMIK, "
                  "Cast(0 As Float) STHAR_BF";
    for (const char* column : DiscountColumns)
        sql += QString(", Cast(0 As Float) ") + column;
    // The warehouse of the header goes before that of the stock card, which shows only where the
    // header has none.
    sql += d.header.TopDepo ? Sql(", %1 DEPO_KODU", int(d.header.TopDepo)) : ", S.DEPO_KODU";
    sql += Sql(", Cast(%1 As Varchar(15)) PROJE_KODU", QString(d.header.Proje_Kodu));
    if (!variants)
        return sql + ", S.STOK_KODU KEY_FIELD From STSABIT S";
    // A stock has a row for each of its variants, so the key joins both: stock A1 with variant 7
    // gives A1_7. The outer join keeps stocks without variants in the list.
    return sql
        + ", E.YAPKOD, E.YAPACIK, Concat(Concat(S.STOK_KODU, '_'), E.YAPKOD) KEY_FIELD From STSABIT S "
          "Left Outer Join TBLESNYAPMAS E On E.YPLNDRSTOKKOD = S.STOK_KODU";
}

// A warehouse that is locked or unknown gives way to the stock's own, an unknown project to the header's.
TFedLine TManyStocks::LineOf(const TPickedRow& row) const
{
    TGnlFatFrm& form = d.form;
    // An empty or zero warehouse means that of the header.
    const int typedDepot = depots ? int(ParseAmount(row["DEPO_KODU"])) : 0,
              depot = typedDepot ? typedDepot : d.header.TopDepo;
    // A warehouse whose lock is null counts as open. It must also belong to the branch of the
    // session.
    const bool depotOpen = depots
        && form.Query2->RecSQL(
            Sql("Select DEPO_KODU From STOKDP Where Coalesce(DEPO_KILITLE, 'H') <> 'E' And DEPO_KODU = %1"
                " And SUBE_KODU = %2",
                depot, NeededSession().Branch()));
    const QString project =
        projects && ProjectExists(*form.Query2, row["PROJE_KODU"]) ? row["PROJE_KODU"] : QString(d.header.Proje_Kodu);
    // The row is captured by value, since the function runs only when the line is fed, after
    // LineOf has returned. It also uses this object, which Run keeps alive while Feed adds the
    // lines.
    const auto overwrite = [=, this, &form](const TEditedRow& edited) {
        // as the field of the price takes it
        const double typed = form.PriceEntryAllowed() ? ParseAmount(row["STHAR_BF"]) : 0;
        // Unless C_Yedek9 is 'E', the price is first converted by OfFirstUnit. What is typed into
        // the row below is therefore the row's own number, not the one from the grid.
        form.Feed->TakePrice(form.GnlPrm->C_Yedek9 == 'E' ? typed : OfFirstUnit(form.FGnlKalem, typed));
        if (typed > 0)
            edited.Type("STHAR_BF", edited.Number("STHAR_BF"));
        // If no warehouse is found either way, the result is 0 and the line keeps the one it has.
        if (const int own = depotOpen ? depot : OwnWarehouse(*form.Query2, form.FGnlKalem.SabitDepKod); depots && own)
            edited.Set("DEPO_KODU", own);
        if (projects)
            edited.Set("PROJE_KODU", project);
        if (variants)
            form.Line->SetVariant(row["YAPKOD"]);
        for (int n = 0; n < DiscountCount(); n++)
            if (const double typed = ParseAmount(row[DiscountColumns[n]]))  // else that of the customer's condition
                edited.Type(DiscountColumns[n], typed);
    };
    // Only an emptied cell becomes 1; a typed 0 stays 0.
    const QString quantity = row["STHAR_GCMIK"];
    return {
        .stock = row["STOK_KODU"], .quantity = quantity.isEmpty() ? 1 : ParseAmount(quantity), .overwrite = overwrite};
}

void TManyStocks::Run()
{
    AddColumns();
    AddFilters();
    box.SQL = Statement() + " Order By STOK_KODU, KEY_FIELD";
    // The current line has to be left first; if that fails, the list does not open.
    if (!d.form.LeaveLine() || !ShowKorGridBox(box) || box.ReturnValue != 1)
        return;
    std::vector<TFedLine> lines;
    QStringList repeated;
    QSet<QString> stocks = d.form.Feed->StocksNotToRepeat();
    for (const TPickedRow& row : box.ResultList) {
        if (stocks.contains(row["STOK_KODU"]))
            repeated += variants ? (row["STOK_KODU"] + ' ' + row["YAPKOD"]).trimmed() : row["STOK_KODU"];
        else
            lines.push_back(LineOf(row));
        // With this setting a ticked stock blocks its later rows too. If variants 7 and 8 of A1
        // are ticked, the first becomes a line and "A1 8" is reported as not added.
        if (d.prm.TekrarliStokKodu == 'E')
            stocks += row["STOK_KODU"];
    }
    if (d.form.Feed->Add(lines) && !repeated.isEmpty())
        ShowMessageDialog(Msg(22365, "%1: not added").arg(repeated.join(", ")), mkNotice);
}

static const TFormActions manyStocksActions{{"CokluStokGiris", [](TMenuContext& d) { TManyStocks(d).Run(); }}};
