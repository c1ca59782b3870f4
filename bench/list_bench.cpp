// A list of 100,000 documents as a user meets it: the first page, all rows, sort, filter, and what a row costs in
// memory.
#include "bench/bench_database.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/grid/grid_export.h"
#include <QDir>
#include <malloc.h>

// Fills a table with 100,000 documents, shows it in a list form and holds the list to limits of
// time and memory. TListForm sets its columns and its query before the base class creates the
// form. The steps of main build on one another: the list is opened for the memory figure and stays
// open for the sorts, the filter, the column values and the export. Missed limits add up to the
// exit code.
struct TListForm : TKorForm {
    TListForm() : TKorForm(nullptr, "ListForm", {.width = 1000, .height = 600}) {}
    Ctl<TKorvanGrid2> Liste{this, "Liste", {.at = {0, 0, 1000, 600}}};
    void FormCreate(TComponent* sender) override
    {
        const struct {
            const char *title, *field;
            TNDSType kind;
        } columns[] = {{"Belge No", "BELGE_NO", ndstNone}, {"Tarih", "TARIH", ndstNone},
            {"Cari Kodu", "CARI_KODU", ndstNone}, {"Cari İsim", "CARI_ISIM", ndstNone}, {"Brüt", "BRUT", ndstTutar},
            {"KDV", "KDV", ndstTutar}, {"Toplam", "TOPLAM", ndstTutar}, {"Tipi", "TIPI", ndstNone},
            {"Vade", "VADE", ndstNone}, {"Açıklama", "ACIKLAMA", ndstNone}};
        for (const auto& column : columns)
            Liste->StrColumns.push_back(
                {.Title = column.title, .DataField = column.field, .Width = 100, .NDSType = column.kind});
        Liste->SQL.SetText("SELECT * FROM belgeler ORDER BY tarih");
        Liste->SaveLayoutEnable = false;
        TKorForm::FormCreate(sender);
    }
};

// Draws into a callback instead of onto a window and looks at the text of the cells handed over.
static int Draw(const TGridControl& grid)
{
    int cells = 0;
    grid.Draw([&](const TBounds&, const TCellLook& look) { cells += !look.text.isEmpty(); });
    return cells;
}

// Large blocks come from mmap and are counted apart from the heap in use, so the two figures are
// added.
static size_t Memory() { return mallinfo2().uordblks + mallinfo2().hblkhd; }

int main()
{
    TBenchSession bench;
    // Multiplying by 7919 mixes the order: row 1 lies 219 days after the first date, row 2 438
    // days and row 4 176, so sorting has work to do. There are 5,000 customers with 20 documents
    // each.
    bench.session.Connection().run(
        "CREATE TABLE belgeler AS SELECT i AS inckeyno, 'F' || lpad(i::text, 14, '0') AS belge_no, date '2024-01-01' + "
        "(i * 7919 % 700) AS tarih, '120.' || lpad((i % 5000)::text, 6, '0') AS cari_kodu, "
        "'Şeker pancarı ' || left(md5((i % 5000)::text), 12) AS cari_isim, (i * 7919 % 1000003)::numeric(18,2) / 7 AS "
        "brut, (i * 31 % 100003)::numeric(18,2) / 7 AS kdv, "
        "(i * 7919 % 1000003)::numeric(18,2) / 5 AS toplam, i % 8 AS tipi, i % 90 AS vade, ''::varchar AS aciklama, "
        "repeat('x', 200) AS notlar FROM generate_series(1, 100000) i");
    // A table just made has no statistics until it is analyzed, and the planner would have to
    // guess.
    bench.session.Connection().run("ANALYZE belgeler");
    auto* form = TForm::New<TListForm>();
    form->Show();
    ProcessMessages();
    TKorvanGrid2& list = *form->Liste;
    list.SetActive(true);
    const auto close = [&] { list.GridQuery().Close(); };

    int bad = Within("all rows by libpq alone", 1000, [&] {
        PQclear(PQexec(bench.plain,
            "SELECT belge_no, tarih, cari_kodu, cari_isim, brut, kdv, toplam, tipi, vade, aciklama FROM belgeler "
            "ORDER BY tarih"));
    });
    bad += Within(
        "list opens until the first page is drawn", 150,
        [&] {
            list.Refresh();
            Draw(list);
        },
        close);
    bad += Within(
        "list opens and has all rows", 500,
        [&] {
            list.Refresh();
            list.RowCount();
        },
        close);
    close();
    malloc_trim(0);
    // Taken while the query is closed, so the difference is what the open list holds. 35,000,000
    // bytes over 100,000 rows would be just 350 each.
    const size_t before = Memory();
    list.Refresh();
    list.RowCount();
    const double row = double(Memory() - before) / list.RowCount();
    std::printf("%-50s %8.0f bytes (at most 350)\n", "memory of a row", row);
    bad += row > 350;

    TGridView& view = list.View();
    TGridCol &name = *view.FindCol("CARI_ISIM"), &amount = *view.FindCol("TOPLAM"), &date = *view.FindCol("TARIH");
    // The sort asks for the opposite of the column's present direction, so a repeat does not find
    // the rows already in the order wanted.
    for (TGridCol* col : {&name, &amount, &date})
        bad += Within(("sorts by " + col->Field).toUtf8().constData(), 150, [&] { Draw(list); },
            [&] { view.SortBy(*col, !col->Descending); });
    std::printf("%-50s %8.0f bytes\n", "memory of a row, sorted", double(Memory() - before) / list.RowCount());
    view.ClearSort();
    Draw(list);
    bad += Within(
        "filters by a typed word", 100,
        [&] {
            // Names go on with hexadecimal digits after the common words, so this keeps about one
            // customer in sixteen.
            view.SetFilter(name, "pancarı 7");
            Draw(list);
        },
        [&] {
            view.ClearFilter();
            Draw(list);
        });
    view.ClearFilter();
    bad += Within("values of a column", 150, [&] { view.Texts(name); });
    const QString file = QDir::temp().filePath("list_bench.xlsx");
    bad += Within("goes into a spreadsheet file", 3000, [&] { ExportGrid(view, file, "Liste"); });
    QFile::remove(file);
    form->Free();
    return bad;
}
