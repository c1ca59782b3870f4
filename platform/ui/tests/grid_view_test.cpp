/*
 * Checks sorting, filtering, grouping, totals and saved layouts of a grid view over four records.
 * The records are bound to a row source, the view is laid over that, and Shown turns its present
 * rows into one string to compare. The steps share one view, so the sort by amount set near the
 * start still decides the order in the filter and group checks. A second view over rows held as
 * text closes the run.
 */
#include "platform/ui/grid/grid_view.h"
#include "platform/base/check.h"
#include <numeric>

struct TLine {
    QString Stok;
    double Tutar = 0;
    bool Secim = false;
    QDateTime Tarih;
};
GRID_FIELDS(TLine, GRID_FIELD(Stok, .text = "Stok"), GRID_FIELD(Tutar, .text = "Tutar", .total = gtSum),
    GRID_FIELD(Secim, .text = "Seç", .editable = true), GRID_FIELD(Tarih, .text = "Tarih"))

static QString Shown(const TGridView& view)
{
    QStringList texts;
    // A group row gives its text in brackets and a record row the text of its first column, so a
    // closed group of 100 reads [100].
    for (int row = 0; row < view.RowCount(); row++)
        texts += view.Group(row) ? '[' + view.Group(row)->text + ']' : view.Text(view.Record(row), view.Cols(0));
    return texts.join(' ');
}

int main()
{
    std::vector<std::unique_ptr<TLine>> lines;
    const QDateTime day = QDate(2026, 1, 5).startOfDay();
    for (auto& line : {TLine{"şeker", 10.5, false, day}, {"çay", 9, true, day}, {"İncir", 100, false, day.addDays(1)},
             {"ıhlamur", 9, false, {}}})
        lines.push_back(std::make_unique<TLine>(line));
    TObjectRows rows;
    rows.Bind(lines);
    TGridView view(&rows);
    for (size_t i = 0; i < rows.Fields().size(); i++)
        view.AddCol(rows.Fields()[i], int(i), QString::fromUtf8(rows.Fields()[i].show.text));
    TGridCol &stok = view.Cols(0), &tutar = view.Cols(1), &secim = view.Cols(2), &tarih = view.Cols(3);

    view.SortBy(stok, false);
    CHECK(Shown(view) == "çay ıhlamur İncir şeker");
    view.SortBy(tutar, true);
    // The third argument adds a key behind the first: çay and ıhlamur tie at 9 and are then
    // ordered by name.
    view.SortBy(stok, false, true);
    CHECK(Shown(view) == "İncir şeker çay ıhlamur");
    CHECK(view.Total(tutar) == "128,5");

    // Case and letter marks are ignored, so INC finds İncir and s finds şeker. ıhlamur has no date
    // and stays out of >=6.1.2026.
    struct {
        TGridCol* col;
        const char *filter, *left;
    } const filters[] = {{&stok, "INC", "İncir"}, {&stok, "s", "şeker"}, {&tutar, "9", "çay ıhlamur"},
        {&tutar, ">9", "İncir şeker"}, {&tutar, "10,5", "şeker"}, {&tarih, "5.1.2026", "şeker çay"},
        {&tarih, ">=6.1.2026", "İncir"}, {&secim, "1", "çay"}, {&stok, "yok", ""}};
    for (const auto& filter : filters) {
        view.ClearFilter();
        view.SetFilter(*filter.col, filter.filter);
        CHECK(Shown(view) == filter.left);
    }
    CHECK(view.RowOf(0) == -1 && view.Total(tutar) == "0");
    view.ClearFilter();

    view.GroupBy(tutar);
    // Groups start closed. A group row has no record and a record in a closed group has no row,
    // hence both -1.
    CHECK(Shown(view) == "[100] [10,5] [9]" && view.Record(0) == -1 && view.RowOf(1) == -1);
    view.Open(2, true);
    CHECK(Shown(view) == "[100] [10,5] [9] çay ıhlamur" && view.Total(tutar, view.Group(2)) == "18"
        && view.Records().size() == 4);

    // A layout brings back order, width, sort, groups and filter, and fits only the columns it was made for.
    view.OpenAll(true);
    view.MoveCol(3, 0);
    tutar.Width = 99;
    view.SetFilter(stok, "a");
    const QString layout = view.Layout(), before = Shown(view);
    view.MoveCol(0, 3);
    view.Ungroup(tutar);
    view.ClearFilter();
    tutar.Width = 10;
    CHECK(view.SetLayout(layout) && view.Layout() == layout && Shown(view) == before && tutar.Width == 99);
    view.AddCol({.Field = "Yeni"});
    CHECK(!view.SetLayout(layout) && !view.SetLayout("nonsense"));

    TMemoryRows memory;  // texts of numbers sort as numbers where the column says so
    TGridView texts(&memory);
    TGridCol& number = texts.AddCol({.Field = "N", .SortAs = saNumber});
    // Writing at Count() appends a row. As plain text 1.000 would come before 10.
    for (auto text : {"10", "9", "1.000"})
        texts.SetValue(memory.Count(), number, text);
    texts.SortBy(number, false);
    CHECK(Shown(texts) == "9 10 1.000");
    // Delete takes the record number, not the sorted row: record 1 is 9, while row 1 shows 10.
    texts.Delete(1);
    CHECK(Shown(texts) == "10 1.000");
    return failures;
}
