// 10,000 tracked drugs from a file into their table, against a plain COPY of the same rows.
#include "bench/bench_database.h"
#include "module/invoice/engine/details/line_details.h"
#include "module/invoice/engine/details/tracking_file.h"
#include <QBuffer>

// Writes the same 10,000 serial numbers twice, as a tracking file in XML and as text for COPY,
// then times the program's reading and saving of the file against libpq's plain copy.
int main()
{
    TBenchSession bench;
    TGnlKalem line;
    // Must agree with the row inserted below, whose key the drug rows refer to.
    line.STra_FTIRSIP = '1';
    line.IncKeyNo = 1;
    Database().run(
        "insert into tblsthar (inckeyno, sube_kodu, stok_kodu, sthar_ftirsip) values (1, 0, 'STK-001', '1')");

    QByteArray xml =
        "<t><carrier><productList GTIN='0869' lotNumber='L1' productionDate='2026-01-15' expirationDate='2028-03-31'>";
    QByteArray copied;
    for (int serial = 0; serial < 10'000; serial++) {
        xml += "<serialNumber>" + QByteArray::number(serial) + "</serialNumber>";
        // The fields stand in the order of the copy statement's column list. A change to the XML
        // attributes belongs here too, or the sides no longer store the same.
        copied += "1\t1\t0869\tL1\t2026-01-15\t2028-03-31\t" + QByteArray::number(serial) + '\n';
    }
    xml += "</productList></carrier></t>";

    const auto plain = [&] {
        PQclear(PQexec(bench.plain,
            "copy tblefatilacdetay (tablotipi,refinckeyno,urunno,partino,urettar,sonkultar,sirano) from stdin"));
        PQputCopyData(bench.plain, copied.data(), int(copied.size()));
        PQputCopyEnd(bench.plain, nullptr);
        // libpq takes no new command on the connection until the results have been read up to
        // null.
        while (PGresult* result = PQgetResult(bench.plain))
            PQclear(result);
    };
    const auto own = [&] {
        // A new buffer each round, so reading starts at the first byte again.
        QBuffer file(&xml);
        file.open(QIODevice::ReadOnly);
        TLineDetails(DrugRows, line).Add(ReadTrackingFile(file));
    };
    return Compare("10,000 drug rows from a tracking file", 3, 5, plain, own);
}
