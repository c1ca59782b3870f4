// Waybills of 20 lines become invoices in one run, against the same rows as plain statements; and how the merging of
// equal goods grows with the lines. An argument divides their number, for a quick look.
#include "bench/bench_database.h"
#include "bench/sample_invoices.h"
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/core/session/tests/as_program.h"

// Times the program's bulk invoicing against plain SQL that writes like rows. MakeWaybills saves
// one waybill through the program and multiplies it in the database; main then uses the waybills
// up in the order of their numbers. Two counters tie this together: waybillsMade is the last
// number made and taken, in main, the last one used, so waybills must exist before a run reaches
// their numbers. What Compare returns is summed into the exit code.
static int waybillsMade = 0;
static QString WaybillNumber(int count) { return QString::asprintf("%015d", count); }

static void Send(PGconn* server, const QString& sql)
{
    // The text may hold several statements. The first that fails stops the rest and its error
    // comes back, so one check covers them.
    PGresult* result = PQexec(server, sql.toUtf8());
    if (PQresultStatus(result) != PGRES_COMMAND_OK)
        std::printf("%s\n", PQresultErrorMessage(result)), std::exit(2);
    PQclear(result);
}

// Copies of one that was saved, each dearer than the one before. Without triggers: stock totals count for nothing here.
static void MakeWaybills(PGconn* server, int count, int lines, int priceStep)
{
    std::vector<TSampleLine> goods;
    for (int line = 0; line < lines; line++)
        goods.push_back({line % 2 ? "STK-001" : "STK-003", 1, 100.0 + line});
    const QString first = WaybillNumber(++waybillsMade);
    SaveWaybill(first, goods);
    // The temporary table pairs each source line with a new key per copy, so that a copied line
    // and its detail row share that key. The first copy has n equal to %1 and is one step dearer:
    // with a step of 50, a line at 100 costs 150, then 200. A count of 1 gives an empty series and
    // no copies.
    Send(server,
        Sql("begin; set local session_replication_role=replica;"
            "insert into tblfatuirs select made.* from tblfatuirs t, generate_series(%1,%2) n,"
            " jsonb_populate_record(t, jsonb_build_object('fatirs_no', lpad(n::text,15,'0'),"
            " 'gib_fatirs_no', lpad(n::text,15,'0'))) made where t.ftirsip='3' and t.fatirs_no=%3;"
            "create temp table made on commit drop as select t.inckeyno source, n, nextval('sthar_seq') key from "
            "tblsthar t,"
            " generate_series(%1,%2) n where t.sthar_ftirsip='3' and t.fisno=%3 order by n, t.sira;"
            "insert into tblsthar select line.* from made join tblsthar t on t.inckeyno=source, "
            "jsonb_populate_record(t,"
            " jsonb_build_object('inckeyno', key, 'fisno', lpad(n::text,15,'0'), 'sthar_bf', t.sthar_bf+(n+1-%1)*%4,"
            " 'sthar_nf', t.sthar_nf+(n+1-%1)*%4)) line;"
            "insert into tblkalemdetay select detail.* from made join tblkalemdetay t on t.refinckeyno=source and"
            " t.tablotipi=1, jsonb_populate_record(t, jsonb_build_object('refinckeyno', key,"
            " 'inckeyno', nextval('kalemdetay_seq'))) detail; commit; analyze",
            waybillsMade + 1, waybillsMade + count - 1, first, priceStep));
    waybillsMade += count - 1;
}

// The rows of the invoice, and its waybills set aside and linked.
static QString PlainRows(const TSampleInvoicing& sample, int waybills)
{
    const QString number = sample.run->Faturalasanlar.back().first;
    // The last six characters are cut off so that the updates of the waybills can follow within
    // the same text, which ends with its own commit.
    const QString invoice = Statements(number).replace(number, "@invoice@").chopped(6);
    return invoice
        + Sql("update tblsthar set f_yedek3=sthar_gcmik, sthar_gcmik=0, sthar_htur='N', sthar_ftirsip='A',"
              " irsaliye_no='@invoice@' where sube_kodu=0 and sthar_ftirsip='3' and fisno in (@waybills@);"
              "update tblfatuirs set ftirsip='A', s_yedek1='@invoice@' where sube_kodu=0 and ftirsip='3'"
              " and fatirs_no in (@waybills@);"
              "insert into tblbelgebaglanti (kaynak_belge_no, kaynak_belge_tipi, hedef_belge_no, hedef_belge_tipi)"
              " select n, 3, '@invoice@', 1 from generate_series(1, %1) n; commit",
            waybills);
}

int main(int argumentCount, char** arguments)
{
    const int count = 1000 / (argumentCount > 1 ? std::max(std::atoi(arguments[1]), 1) : 1);
    const TBenchSession bench;
    const auto session = LogIn({"demo", "demo"}, bench.database.login());
    const SessionScope inForce(session.get());
    TSampleInvoicing sample;
    int taken = 0, plainMade = 0, missed = 0;
    const auto invoice = [&](int waybills) {
        sample.filter.Numbers = {WaybillNumber(taken + 1), WaybillNumber(taken + waybills)};
        taken += waybills;
        if (!sample.All())
            std::printf("%s\n", qPrintable(sample.errors.HataMesajiGetir())), std::exit(2);
    };
    for (const int perInvoice : {1, 20}) {
        // The first perInvoice waybills go into the sample whose rows are read below. The other 4
        // * count are enough for two runs of each side.
        MakeWaybills(bench.plain, perInvoice + 4 * count, 20, 0);
        sample.options.IrsBir = perInvoice > 1;
        invoice(perInvoice);
        const QString rows = PlainRows(sample, perInvoice);
        const auto plain = [&] {
            for (int i = 0; i < count / perInvoice; i++) {
                QStringList numbers;
                while (numbers.size() < perInvoice)
                    numbers += QuotedSQLStr(WaybillNumber(++taken));
                const QString statements = QString(rows).replace("@waybills@", numbers.join(','));
                Send(bench.plain,
                    QString::fromStdString(Renamed(statements, "@invoice@", QString::asprintf("P%014d", ++plainMade))));
            }
        };
        missed += Compare(perInvoice == 1 ? "an invoice a waybill" : "20 waybills an invoice", 2, 1, plain, [&] {
            // Without IrsBir one call covers the whole range, an invoice for each waybill. With it
            // a call makes one invoice, so 1000 waybills take 50 calls of 20.
            if (perInvoice == 1)
                return invoice(count);
            for (int i = 0; i < count / perInvoice; i++)
                invoice(perInvoice);
        });
    }
    sample.options.MallarBir = true;
    const int few = std::max(count / 50, 1);  // waybills of 100 lines; half of the lines find an equal one
    for (int round = 0; round < 2; round++)
        for (const int waybills : {few, 10 * few})
            MakeWaybills(bench.plain, waybills, 100, 50);
    return missed
        + Compare(
            "ten times the lines, with equal goods merged", 12, 1, [&] { invoice(few); }, [&] { invoice(10 * few); });
}
