// Lists of 100,000 rows: sorted and filtered in a grid, searched as somebody types in a picker.
#include "bench/bench_database.h"
#include "module/ui/controls/table_search.h"
#include "module/ui/pickers/lookup_form.h"
#include "platform/ui/grid/grid_view.h"

// Holds lists of 100,000 rows to time limits in three places: a grid in memory that is sorted and
// filtered, a picker's search, and a lookup form that asks the database. Each step gives Within
// two functions: the first is the work in question, the second prepares it and has to run before.
// The exit code adds up what Within returns.
int main()
{
    TMemoryRows rows;
    TGridView view(&rows);
    TGridCol &name = view.AddCol({.Field = "AD"}), &amount = view.AddCol({.Field = "TUTAR", .Kind = gcFloat});
    unsigned random = 1;
    for (int i = 0; i < 100'000; i++) {
        // The seed is fixed, so every run sorts the same rows. Unsigned overflow simply wraps; the
        // shifts below drop the low bits, which repeat soonest in such a generator.
        random = random * 1664525 + 1013904223;
        view.SetValue(i, name, QString("STK%1 Çelik vida %2").arg(random >> 12).arg(i));
        view.SetValue(i, amount, (random >> 8) / 7.0);
    }
    int bad = Within(
        "sort by a text", 150, [&] { view.RowCount(); }, [&] { view.SortBy(name, !name.Descending); });
    bad += Within(
        "sort by a number", 150, [&] { view.RowCount(); }, [&] { view.SortBy(amount, !amount.Descending); });
    bad += Within(
        "filter", 100, [&] { view.RowCount(); }, [&] { view.SetFilter(name, "vida 99"); });

    TBenchSession bench;
    auto& connection = bench.session.Connection();
    // A temporary table is seen by this connection alone, so the searches must go through the same
    // session.
    connection.run("CREATE TEMP TABLE stocks AS SELECT 'STK' || lpad(i::text, 6, '0') code, 'Şeker pancarı ' || "
                   "md5(i::text) || ' ' || i AS name FROM generate_series(1, 100000) i");
    connection.run("CREATE INDEX ON stocks (code)");
    std::optional<TTableSearch> search;
    const auto open = [&] { search.emplace("stocks", QStringList{"code", "name"}); };
    bad += Within(
        "picker opens", 100, [&] { search->Find({}, 200); }, open);
    open();
    search->Prepare();
    for (const char* text : {"s", "seker 99", "abc pan stk"})
        bad += Within(
            QString("picker searches \"%1\"").arg(text).toUtf8().constData(), 100, [&] { search->Find(text, 200); });

    // The lookup with search fields leaves the search to the database.
    const SessionScope inForce(&bench.session);
    // Autovacuum does not look after temporary tables, so the planner has no statistics unless
    // they are asked for.
    connection.run("ANALYZE stocks");
    TKorvanRehberType definition;
    definition.Add() = {.SQL = "SELECT code, name FROM stocks",
        .Kolonlar = {
            .IlkSiralama = "code", .Kolon = {{.Adi = "code", .Baslik = "Kod"}, {.Adi = "name", .Baslik = "Ad"}}}};
    TfrmRehber* form = nullptr;
    bad += Within(
        "lookup opens", 100, [&] { form->Show(); },
        [&] {
            // Each round frees the form of the one before. The last one stays open for the
            // searches below, which is why it is freed only at the end.
            if (form)
                form->Free();
            form = TForm::New<TfrmRehber>(definition);
        });
    auto& item = dynamic_cast<TfrmRehItem&>(*form->pcRehber->Pages(0)->Controls()[0]);
    for (const char* text : {"s", "seker 99", "abc pan stk"})
        bad += Within(
            QString("lookup searches \"%1\"").arg(text).toUtf8().constData(), 100, [&] { item.AraEdit->SetText(text); },
            [&] { item.AraEdit->SetText("STK0"); });
    // The item belongs to this form and must not be used any more after it.
    form->Free();
    return bad;
}
