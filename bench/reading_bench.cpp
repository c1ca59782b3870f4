// 100,000 rows of 40 columns through TXQuery and through libpq alone. Both sides read every value in its type.
#include "bench/bench_database.h"
#include "module/core/session/tests/as_program.h"
#include "module/data/dataset/xquery.h"
#include <charconv>

// Compares reading a table through TXQuery with reading it through libpq, both over the same
// 100,000 rows. Each side adds up something from its values and stores the sum here; the volatile
// write keeps the compiler from dropping the work. The sums are not compared, since dates count by
// text length on one side and by day on the other.
static volatile double sink;

int main()
{
    TBenchSession bench;
    TXQuery q;
    QString columns;
    // Ten rounds add four columns each: integer, numeric, text and timestamp. For g = 5 and i = 2
    // they are 7, 0.10, 'Metin 5 2' and five minutes past midnight. The order matters, as both
    // readers choose the type by column % 4.
    for (int i = 0; i < 10; i++)
        columns += QString(",g+%1 as i%1,(g*%1)::numeric/100 as n%1,'Metin '||g||' %1' as t%1,timestamp(0) "
                           "'2026-01-01'+g*interval '1 minute' as d%1")
                       .arg(i);
    // mid(1) drops the comma that the first column begins with.
    RunAsProgram("create table r40 as select " + columns.mid(1) + " from generate_series(1,100000) g");
    const char* const sql = "select * from r40";

    const auto plain = [&] {
        PGresult* result = PQexec(bench.plain, sql);
        double sum = 0;
        for (int row = 0; row < PQntuples(result); row++)
            for (int column = 0; column < PQnfields(result); column++) {
                if (PQgetisnull(result, row, column))
                    continue;
                const char* text = PQgetvalue(result, row, column);
                const int length = PQgetlength(result, row, column);
                // Remainders 0 and 1 are the numbers. libpq gives them as text, so parsing them is
                // part of the plain side's work.
                if (column % 4 < 2) {
                    double number = 0;
                    std::from_chars(text, text + length, number);
                    sum += number;
                } else
                    sum += double(std::string(text, size_t(length)).size());
            }
        PQclear(result);
        sink = sum;
    };
    const auto own = [&] {
        double sum = 0;
        for (q.RecSQL(sql); !q.Eof(); q.Next())
            for (int column = 0; column < 40; column++) {
                const TField& field = q.Fields(column);
                sum += column % 4 < 2 ? field.AsFloat()
                    : column % 4 == 2 ? double(field.AsString().size())
                                      : double(field.AsDateTime().date().day());
            }
        sink = sum;
    };
    return Compare("read 100,000 x 40", 1.5, 5, plain, own);
}
