// Saved invoices of 20 lines, drafted, sent and received, against the plain work of their rows and files.
#pragma once
#include "module/core/session/tests/as_program.h"
#include "module/core/sql/one_run.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/ubl/tests/ubl_sample.h"
#include "platform/system/files.h"
#include "platform/system/zip_bytes.h"
#include <chrono>

// Times three steps of e-invoices, drafting, sending and receiving at the partner company, against
// the least work that moves the same kind of rows and files. The program's own run comes first,
// because TPlainDrafts copies the rows of a draft it has written. The plain steps then work on
// tables of their own, named plain_, and hand on their results: sending reads what drafting wrote,
// and receiving opens the files that sending answers. The limit is on the sum of the three steps.
inline double SecondsOf(const auto& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The rows of a draft, as the program has written them, to be written again and again into tables of the same make.
class TPlainDrafts {
public:
    // Needs at least one draft in the tables, else there is nothing to copy. The first two tables
    // are picked by their own key, the others by the draft they belong to, so tblefatkalem gives
    // all lines of one draft.
    TPlainDrafts()
    {
        for (const std::string table : {"tblefatura", "tblefatmas", "tblefatkalem", "tblefatmastax"}) {
            const std::string link = table == "tblefatura" || table == "tblefatmas" ? "inckeyno" : "efatmasinc";
            const auto result = Database().run(
                "select * from " + table + " where " + link + " = (select min(" + link + ") from " + table + ')');
            TTable& copy = tables.emplace_back("plain_" + table);
            copy.rows.resize(result->rows());
            // Starts at 1, which relies on the key being the first column; the copies get new keys
            // from their tables.
            for (size_t column = 1; column < result->columns().size(); ++column) {  // all but the key
                copy.columns.push_back(result->columns()[column].name);
                for (size_t row = 0; row < result->rows(); ++row)
                    copy.rows[row].push_back(db::Cell(result->text(row, column)));
            }
        }
    }
    // Static and without a draft at hand, so that it can also run in the partner company. It makes
    // tblefatzarf as well, which the constructor leaves out because the plain steps write those
    // rows themselves.
    static void MakeTables()
    {
        for (const std::string table : {"tblefatura", "tblefatmas", "tblefatkalem", "tblefatmastax", "tblefatzarf"})
            RunAsProgram(QString::fromStdString("create table plain_" + table + " (like " + table + " including all)"));
    }
    // Repeats the rows in memory and inserts them once per table: for 100 invoices of 20 lines,
    // 2,000 rows of plain_tblefatkalem go in one call. The copies keep the link of the draft they
    // were taken from.
    void Write(int invoices) const
    {
        for (const TTable& table : tables) {
            std::vector<std::vector<db::Cell>> rows;
            for (int i = 0; i < invoices; ++i)
                rows.insert(rows.end(), table.rows.begin(), table.rows.end());
            Database().insertMany(table.name, table.columns, rows);
        }
    }
private:
    struct TTable {
        std::string name;
        std::vector<std::string> columns;
        std::vector<std::vector<db::Cell>> rows;
    };
    std::vector<TTable> tables;
};

// For each invoice two reads, its head with the customer and its lines with their stock cards,
// then one transaction that writes a draft.
inline void PlainDrafting(const QStringList& numbers, const TPlainDrafts& drafts)
{
    for (const QString& number : numbers) {
        edoc::Read(
            "select * from fatuirs f join casabit c on c.cari_kod = f.cari_kodu where ftirsip = '1' and fatirs_no = $1",
            {number});
        edoc::Read("select * from sthar h join stsabit s on s.stok_kodu = h.stok_kodu where sthar_ftirsip = '1' and "
                   "fisno = $1",
            {number});
        edoc::Atomically([&] { drafts.Write(1); });
    }
}

inline QStringList PlainSending(int invoices, const QString& folder)  // answers the files
{
    QStringList files;
    // A hundred drafts to an envelope: 250 invoices give the ranges 1 to 100, 101 to 200 and 201
    // to 300, thus three files. The ranges are of inckeyno, so they fit only drafts whose keys run
    // on from 1.
    for (int first = 1; first <= invoices; first += 100) {
        const QString id = NewUuid(), range = QString(" where inckeyno between %1 and %2").arg(first).arg(first + 99);
        const QByteArray xml = edoc::ReadXml("select string_agg(xmlveri, '') from plain_tblefatura" + range, {});
        // The envelope and the mark on its drafts are stored together or not at all.
        edoc::Atomically([&] {
            edoc::Run("insert into plain_tblefatzarf (zarfid, xmlveri) values ($1, $2)", {id, xml});
            edoc::Run("update plain_tblefatura set zarfid = $1, durum = 2" + range, {id});
        });
        files << folder + '/' + id;
        // The id names both the file and the member inside it; PlainReceiving takes the envelope's
        // id from the member.
        WriteWholeFile(files.last(), ZipOf({id, xml}));
    }
    return files;
}

inline void PlainReceiving(const QStringList& files, int invoices, const TPlainDrafts& drafts)
{
    for (const QString& file : files) {
        const TZipMember envelope = OnlyMemberOf(ReadWholeFile(file), 100'000'000);
        edoc::Atomically([&] {
            edoc::Run(
                "insert into plain_tblefatzarf (zarfid, xmlveri) values ($1, $2)", {envelope.name, envelope.content});
            // Takes 100 off at each file and writes what was left before, at most 100: 250
            // invoices are written as 100, 100 and 50.
            drafts.Write(std::min(100, std::exchange(invoices, invoices - 100)));
        });
    }
}

inline int MeasureExchanging(const TTwoCompanies& companies, int invoices)  // answers how many limits were missed
{
    QStringList numbers;
    for (int i = 0; i < invoices; ++i) {
        TUblSample sample;
        for (int line = 0; line < 20; ++line)
            sample.Add(line % 2 ? "STK-001" : "STK-003", 1 + line % 7, 80 + line, line % 3 * 5);
        CHECK(sample.Save() || sample.Tell());
        numbers << sample.ust.FatIrs_No;
    }
    RunAsProgram("analyze");

    const TOneRun drafts;  // as lists and tasks make them
    TEfaturaManager manager;
    TEnvelopeManager envelopes;
    // The values in braces are evaluated from left to right, so the invoices are drafted, then
    // sent, then received. The later steps need this order.
    const double own[] = {SecondsOf([&] {
                              for (const QString& number : numbers)
                                  manager.FaturaToEfatura(number);
                          }),
        SecondsOf([&] {
            envelopes.PrepareEnvelopes(numbers);
            envelopes.SendDocumentToplu();
        }),
        SecondsOf([&] { companies.InPartner(Transfer); })};
    // Shows that everything has arrived before the times are believed: 1,000 invoices must give
    // 20,000 lines at the partner.
    CHECK(companies.InPartner([] { return Cells("select count(*) from tblefatkalem"); }).toInt() == 20 * invoices);

    const TPlainDrafts plainDrafts;
    // Both companies get their tables before the clock starts, as the plain receiving writes at
    // the partner.
    TPlainDrafts::MakeTables();
    companies.InPartner(TPlainDrafts::MakeTables);
    QStringList files;
    const double plain[] = {SecondsOf([&] { PlainDrafting(numbers, plainDrafts); }),
        SecondsOf([&] { files = PlainSending(invoices, companies.authority.path()); }),
        SecondsOf([&] { companies.InPartner([&] { PlainReceiving(files, invoices, plainDrafts); }); })};

    // The names must stay in the order of the two arrays, which step runs through.
    for (int step = 0; const char* name : {"drafted", "sent", "received"}) {
        std::printf("%d invoices %-8s plain %7.2f s   own %7.2f s\n", invoices, name, plain[step], own[step]);
        ++step;
    }
    // A ratio of sums: a single step may be slower than three times its plain work if the others
    // make up for it.
    const double ratio = (own[0] + own[1] + own[2]) / (plain[0] + plain[1] + plain[2]);
    std::printf("together %.2f times the plain work (limit 3)\n", ratio);
    return (ratio > 3) + failures;
}
