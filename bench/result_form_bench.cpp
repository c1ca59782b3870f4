// 100,000 rows of 18 columns into a result form, with a break, against reading the same rows.
#include "bench/bench_database.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/result/report_thread.h"

// Times the filling of a result form, with both kinds of book, against a loop that merely reads
// the rows. main creates the table; RunReport() starts TBenchReport on its thread, and ReadRows()
// fetches the same fields in the same types. The table must keep its five text columns first and
// its amounts after them, as these two counts decide how a column is read.
static constexpr int TextColumns = 5, Columns = 18;
// Sorted by cari and then by no, which keeps the 200 rows of each of the 500 customers together.
static const char* const AllRows = "select * from satirlar order by 3, 1";

struct TBenchReport : TRaporThread {
    using TRaporThread::TRaporThread;
    void ModifyColumns() override
    {
        // Report columns count from 1 and query fields from 0, hence the col - 1 in DoWork().
        for (int col = TextColumns + 1; col <= Columns; col++)
            RapFrm.ColNDS(col, ndstTutar);
    }
    void DoWork() override
    {
        TXQuery query;
        query.RecSQL(AllRows);
        int row = 1;
        ForEachRow(query, [&] {
            for (int col = 1; col <= TextColumns; col++)
                RapFrm.RaporBas(query.Fields(col - 1).AsString(), row, {.col = col, .query = &query});
            for (int col = TextColumns + 1; col <= Columns; col++)
                RapFrm.RaporBas(query.Fields(col - 1).AsFloat(), row, {col, ndstTutar, col, &query});
            RapFrm.StyleRow(row, rlLine);
            // Comes last, when the cells and the style of the current row are complete.
            RapFrm.NewSheetControl(row);
        });
    }
};

static void ReadRows()
{
    TXQuery query;
    for (query.RecSQL(AllRows); !query.Eof(); query.Next())
        for (int i = 0; i < Columns; i++)
            i < TextColumns ? void(query.Fields(i).AsString()) : void(query.Fields(i).AsFloat());
}

static void RunReport()
{
    auto* form = TForm::New<TRaporForm>(nullptr);
    form->Data.order = {{.column = 2, .sum = true}};
    TRaporThread::Start(std::make_unique<TBenchReport>(*form));
    // The report writes into the form through RapFrm, so the form must outlive it.
    form->WaitForReport();
    form->Free();
}

int main()
{
    TBenchSession bench;
    std::string amounts;
    // The remainder keeps amounts below 1,000 and varied: for column 6 and n = 20,000, 120,000 %
    // 99,991 is 20,009, which gives 200.09.
    for (int col = TextColumns + 1; col <= Columns; col++)
        amounts += ", (n * " + std::to_string(col) + " % 99991 / 100.0)::numeric(18,2) t" + std::to_string(col);
    Database().run(
        "create table satirlar as select lpad(n::text, 15, '0') no, '05.02.2026' tarih, 'C' || n % 500 cari, "
        "'Örnek Ticaret ' || n % 500 isim, '1234567890' vkn"
        + amounts + " from generate_series(1, 100000) n");
    int missed = 0;
    for (const bool classic : {true, false}) {
        // Chosen before Compare runs, so that the forms it creates use the book under test.
        UseFormulaOneReport() = classic;
        missed += Compare(classic ? "classic book" : "spreadsheet book", 4, 1, ReadRows, RunReport);
    }
    return missed;
}
