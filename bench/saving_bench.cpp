// A header and 500 lines, with the lines' new keys, through the batch writer and as one INSERT of many rows a table.
#include "bench/bench_database.h"
#include "module/data/writing/batch.h"

// Saves the same document in two ways and has Compare time them. The plain way joins everything
// into SQL text for libpq, while the program's way fills two TXQuery records, hands each one to a
// batch and executes it inside a transaction. Both take their line values from LineValue and read
// back 500 keys before they commit. They also share this counter, so each save in a run gets a
// document number of its own.
static int number = 0;
// The position of a name here is the column number LineValue switches on, so a column put in the
// middle shifts the cases after it.
static const char* const kLineColumns[] = {"STOK_KODU", "STHAR_GCMIK", "STHAR_GCKOD", "STHAR_TARIH", "STHAR_NF",
    "STHAR_BF", "STHAR_KDV", "DEPO_KODU", "STHAR_ACIKLAMA", "STHAR_FTIRSIP", "STHAR_HTUR", "STHAR_BGTIP",
    "PLASIYER_KODU", "OLCUBR", "STHAR_ODEGUN", "STHAR_SATISK", "STHAR_MALFISK", "STHAR_SATISK2", "LISTE_FIAT",
    "STHAR_CARIKOD"};
static QVariant LineValue(int column, int line)
{
    switch (column) {
    case 0: return QString("STK%1").arg(line, 8, 10, QChar('0'));
    case 1: return line + 0.5;
    case 2: return "C";
    case 3: return QDateTime(QDate(2026, 2, 3), QTime(0, 0));
    case 4: return line + 0.123;
    case 5: return line + 0.456;
    case 6: return 20;
    case 7:
    case 13: return 1;
    case 8:
    case 19: return "120-01-001";
    case 9: return "1";
    case 10: return "J";
    case 11: return "F";
    case 12: return "PL01";
    default: return 0;
    }
}

int main()
{
    TBenchSession bench;
    // PQexec gives back the result of the last statement in the text, so the returned count
    // belongs to the line insert and not to the header before it. An error prints the server's
    // message and ends the bench with code 2.
    const auto run = [&](const std::string& sql) {
        PGresult* result = PQexec(bench.plain, sql.c_str());
        if (PQresultStatus(result) != PGRES_COMMAND_OK && PQresultStatus(result) != PGRES_TUPLES_OK)
            std::printf("%s\n", PQresultErrorMessage(result)), std::exit(2);
        const int rows = PQntuples(result);
        PQclear(result);
        return rows;
    };
    const auto plain = [&] {
        const std::string no = "'F" + std::to_string(++number) + "'";
        // Header and lines travel in one string, which makes them a single round trip. The column
        // list stays open after sira so that the loop can add each name with a comma before it.
        std::string sql = "insert into fatuirs "
                          "(sube_kodu,ftirsip,fatirs_no,cari_kodu,tarih,tipi,geneltoplam,aciklama,kayityapankul,"
                          "kayittarihi) values (0,'1',"
            + no
            + ",'120-01-001','2026-02-03',1,118.75,'Deneme','DENEME','2026-02-03 10:11:12');insert into sthar "
              "(fisno,sira";
        for (const char* column : kLineColumns)
            (sql += ',') += column;
        sql += ",sube_kodu,kayityapankul,kayittarihi) values ";
        for (int i = 0; i < 500; i++) {
            sql += (i ? ",(" : "(") + no + ',' + std::to_string(i);
            for (int c = 0; c < int(std::size(kLineColumns)); c++) {
                const QVariant value = LineValue(c, i);
                const bool text = value.typeId() == QMetaType::QString;
                sql += value.typeId() == QMetaType::QDateTime ? ",'2026-02-03 00:00:00'"
                    : text                                    ? ",'" + value.toString().toStdString() + "'"
                                                              : ',' + value.toString().toStdString();
            }
            sql += ",0,'DENEME','2026-02-03 10:11:12')";
        }
        run("begin");
        if (run(sql + " returning inckeyno") != 500)
            std::exit(3);
        run("commit");
    };

    TXQuery header, line;
    for (TXQuery* q : {&header, &line}) {
        q->RightChecking = false;
        q->AfterInsertOpr = aiNone;
    }
    header.TableName = "FATUIRS";
    line.TableName = "STHAR";
    line.MasterFields.Add("INCKEYNO");
    const auto own = [&] {
        const QString no = 'F' + QString::number(++number);
        TKorvanBaseDbConnection& connection = bench.session.Connection();
        db::Transaction save(connection);
        TFatBatchInsertUpdate batch;
        // A condition that is never true brings the columns without rows, and Insert then starts
        // the one new record.
        header.RecSQL("select * from fatuirs where 1=2");
        header.Insert();
        header.FieldByName("FTIRSIP").Set("1");
        header.FieldByName("FATIRS_NO").Set(no);
        header.FieldByName("CARI_KODU").Set("120-01-001");
        header.FieldByName("TARIH").Set(QDateTime(QDate(2026, 2, 3), QTime(0, 0)));
        header.FieldByName("TIPI").Set(1);
        header.FieldByName("GENELTOPLAM").Set(118.75);
        header.FieldByName("ACIKLAMA").Set("Deneme");
        batch.GetFromXQuery(header, false, dsInsert);
        // Each save ends by closing this query, so the next one has to ask for the columns again.
        if (!line.Active())
            line.RecSQL("select * from sthar where 1=2");
        for (int i = 0; i < 500; i++) {
            line.Insert();
            line.FieldByName("FISNO").Set(no);
            line.FieldByName("SIRA").Set(i);
            for (int c = 0; c < int(std::size(kLineColumns)); c++)
                line.FieldByName(kLineColumns[c]).Set(LineValue(c, i));
            batch.GetFromXQuery(line, false, dsInsert);
        }
        batch.Execute(500);
        TXQuery keys;
        // The batch's keys are read with a query of their own, before the commit, and sira puts
        // them in the order of the lines. The filter on '1' matches what LineValue gives for
        // STHAR_FTIRSIP.
        keys.RecSQL("select inckeyno from sthar where fisno='" + no + "' and sthar_ftirsip='1' order by sira");
        if (keys.RowCount() != 500)
            std::exit(4);
        save.commit();
        line.Close();
    };
    return Compare("save 1 header and 500 lines with their keys", 2, 15, plain, own);
}
