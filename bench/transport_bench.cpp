// A transport with 2,000 stock rows is confirmed by voucher, beside the same rows as plain statements.
#include "bench/bench_database.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/data/dataset/xquery.h"
#include "module/logistics/engine/transport/transport_confirmation.h"

// Confirms transports by voucher and checks two things: that 2,000 stock rows take at most five
// round trips more than 20 rows, and how the time compares with writing the same rows plainly.
// Load makes the transports with their waybills, and Confirm settles one of them. The rows that
// transport 3 leaves behind are read back as statements and replayed under new numbers for the
// plain side, so that transport has to be confirmed before they are collected.
static QString Transport(int number) { return QString("T%1").arg(number, 14, 10, QChar('0')); }

// Twenty waybills each, with equal numbers of lines.
static void Load(int first, int last, int lines)
{
    // Twenty numbers for each transport without overlap: transport 1 has waybills 21 to 40,
    // transport 2 has 41 to 60. The statements below share this expression, so headers, lines and
    // links agree.
    const SqlPiece waybill{"'W'||Lpad((t * 20 + w)::text, 14, '0')"},
        transports{Sql("Generate_Series(%1, %2) t", first, last)};
    for (const QString& statement :
        {Sql("Insert Into TBLFATUIRS (SUBE_KODU, FTIRSIP, FATIRS_NO, CARI_KODU, TARIH)"
             " Select 0, '3', %1, '120001', Current_Date From %2, Generate_Series(1, 20) w",
             waybill, transports),
            Sql("Insert Into TBLSTHAR (SUBE_KODU, STHAR_FTIRSIP, FISNO, STHAR_ACIKLAMA, STHAR_TARIH, STOK_KODU, SIRA, "
                "DEPO_KODU,"
                " STHAR_GCKOD, STHAR_HTUR, STHAR_GCMIK, STHAR_BF, STHAR_NF)"
                " Select 0, '3', %1, '120001', Current_Date, 'STK-00'||1 + l % 3, l, 1, 'C', 'H', 1 + l % 7, 10 + l % "
                "11, 10"
                " From %2, Generate_Series(1, 20) w, Generate_Series(1, %3) l",
                waybill, transports, lines / 20),
            Sql("Insert Into TBLNAKLIYEBELGELINK (SUBE_KODU, NAKLIYENO, BELGETIPI, BELGENO, CARI_KOD)"
                " Select 0, 'T'||Lpad(t::text, 14, '0'), '3', %1, '120001' From %2, Generate_Series(1, 20) w",
                waybill, transports),
            Sql("Insert Into TBLNAKLIYE (SUBE_KODU, NAKLIYENO, NAKLIYETARIHI, GIRISCIKIS, NAKCARKOD, TASIMANETMALIYET, "
                "TOPLAMMALIYET)"
                " Select 0, 'T'||Lpad(t::text, 14, '0'), Current_Date, 'C', '120002', 12345.67, 12345.67 From %1",
                transports)})
        Database().run(statement.toStdString());
}

// Reads the transport's row into the query first, since the confirmation works from that record.
// Each call in this program takes a number not confirmed before.
static void Confirm(int number)
{
    TXQuery transport;
    transport.TableName = "NAKLIYE";
    transport.MasterFields.Add("NAKLIYENO");
    transport.AfterUpdateOpr = auNone;
    transport.RecSQL(Sql("Select * From NAKLIYE Where NAKLIYENO = %1", Transport(number)));
    ConfirmTransport(transport,
        {.kind = etDekont,
            .distribution = TDagitimTip::dtMiktar,
            .vatRate = 20,
            .vatAccount = "191-01-020",
            .dueDate = Today()});
}

static size_t RoundTrips(int number)
{
    const db::ServerCalls calls;
    Confirm(number);
    return calls.texts.size();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 64);
    constexpr int rounds = 5;
    Database().run("update tblstsabit set birim_agirlik = 2");
    Load(1, 2, 20);
    // With five rounds this makes transports 3 to 16. Number 3 serves the count and the
    // statements, which leaves 13 from number 4 on for the comparison, more than two a round.
    Load(3, 2 * rounds + 6, 2000);
    RunAsProgram("analyze");
    Confirm(1);  // reads the parameters
    const size_t few = RoundTrips(2), many = RoundTrips(3);
    std::printf("round trips: %zu for 20 rows, %zu for 2,000\n", few, many);

    // The key that the confirmation wrote into the transport leads to its voucher and ledger rows
    // below.
    const QString number = Transport(3),
                  key = CachedRows(
                      Database().run(
                          Sql("Select ENTEGREFKEY K From TBLNAKLIYE Where NAKLIYENO = %1", number).toStdString()))
                            .Text("K");
    const QString voucher =
        CachedRows(Database().run(Sql("Select DEKONT_NO N From TBLDEKOTRA Where ENTEGREFKEY = %1", key).toStdString()))
            .Text("N");
    QStringList statements;
    // A table without rows for this key yields a text that ends in "Values ", which would not be a
    // valid statement, so it is left out.
    for (const auto& [table, column] : {std::pair{"tbldekotra", "entegrefkey"}, {"tblcahar", "ent_ref_key"},
             {"tblmuhagec", "entegrefkey"}, {"tblmuhfis", "entegrefkey"}})
        if (const QString rows = RowsAsStatement(table, Sql("%1 = %2", SqlPiece{column}, key));
            !rows.endsWith("Values "))
            statements += rows;
    // The lines of the waybills carry '3' in sthar_ftirsip, so the null test leaves them out.
    statements += RowsAsStatement("tblsthar", Sql("sthar_ftirsip is null and fisno = %1", number));
    int plain = 0, next = 4;
    return (many > few + 5)
        + Compare(
            "a transport of 2,000 rows, by voucher", 2.5, rounds,
            [&] {  // the same rows under the numbers of another transport and voucher
                // Counts the rounds, so that each one writes under fresh numbers: the first uses
                // voucher 1001 and transport P1, the second 1002 and P2. The replacements work on
                // a copy, and the collected statements stay as they were.
                plain++;
                // One transaction around all statements, so the plain side pays for a single
                // commit a round.
                db::Transaction whole(Database());
                for (const QString& statement : statements)
                    Database().run(
                        QString(statement)
                            .replace("'FT','" + voucher + '\'', "'FT','" + QString::number(1000 + plain) + '\'')
                            .replace(key, key.first(10) + QString::number(plain))
                            .replace(number, "P" + QString::number(plain))
                            .toStdString());
                whole.commit();
            },
            [&] { Confirm(next++); });
}
