// Saving and posting an invoice of 100 lines, against the same rows written with one statement of many rows a table. Calls to the server for 10 and 400 lines.
#include "bench/bench_database.h"
#include "module/core/session/login.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/sample_document.h"

static int number = 0;
static QString NextName() { return QString("B%1").arg(++number, 14, 10, QChar('0')); }

static std::unique_ptr<TSampleDocument> Invoice(int lines)
{
    auto d = std::make_unique<TSampleDocument>();
    d->Head("B");
    for (int i = 0; i < lines; i++)
        d->Line(i % 2 ? "STK-001" : "STK-003", i + 1, 100 + i);
    return d;
}

static std::unique_ptr<TSampleDocument> CopyOf(const TSampleDocument& source)
{
    auto d = std::make_unique<TSampleDocument>();
    d->fat.Assign(source.fat);
    d->fat.Ust.FatIrs_No = d->fat.Ust.Gib_Fatirs_No = NextName();
    d->fat.ToplamOlustur(true, false, nullptr);
    return d;
}

static void Post(TSampleDocument& d)
{
    TFaturaDocNumber name(&d.errors);
    if (!d.fat.HesaplaraIsle(&name, true, nullptr, nullptr, nullptr))
        std::printf("%s\n", qPrintable(d.errors.HataMesajiGetir())), std::exit(2);
}

// The rows of one invoice as statements. The lines' keys follow one another, so the details find theirs.
static std::string Statements(const QString& invoice, int lines)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const std::string no = '\'' + invoice.toStdString() + '\'';
    std::string sql = "begin;";
    const std::pair<const char*, std::string> tables[] = {
        {"tblfatuirs", "fatirs_no=" + no}, {"tblsthar", "fisno=" + no + " order by sira"}, {"tblkalemdetay", "refinckeyno in (select inckeyno from tblsthar where fisno=" + no + ") order by refinckeyno"},
        {"tblcahar", "belge_no=" + no}, {"tblmuhagec", "entegrefkey like '%" + invoice.toStdString() + "%'"}};
    for (const auto& [table, condition] : tables) {
        const auto rows = database.run("select * from " + std::string(table) + " where " + condition);
        std::string columns, values;
        for (size_t row = 0; row < rows->rows(); row++) {
            values += row ? ",(" : "(";
            bool first = true;
            for (size_t column = 0; column < rows->columns().size(); column++) {
                const std::string& name = rows->columns()[column].name;
                if (name == "inckeyno" || name == "inc_key_number" || name == "sira" + std::string(std::string(table) == "tblmuhagec" ? "" : "-"))
                    continue;
                if (!row)
                    (columns += first ? "" : ",") += name;
                const auto cell = rows->text(row, column);
                (values += first ? "" : ",") += name == "refinckeyno" ? "currval('sthar_seq')-" + std::to_string(lines - 1 - int(row))
                                              : cell                  ? QuotedSQLStr(QString::fromStdString(std::string(*cell))).toStdString()
                                                                      : "null";
                first = false;
            }
            values += ')';
        }
        if (rows->rows())
            sql += "insert into " + std::string(table) + " (" + columns + ") values " + values + ";\n";
    }
    return sql + "commit";
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    int failed = 0;

    Post(*CopyOf(*Invoice(1)));                         // reads what the program keeps
    size_t calls[2] = {};
    for (int i = 0; i < 2; i++) {
        const auto d = CopyOf(*Invoice(i ? 400 : 10));
        const db::ServerCalls heard;
        Post(*d);
        calls[i] = heard.texts.size();
    }
    std::printf("calls to the server: %zu for 10 lines, %zu for 400\n", calls[0], calls[1]);
    failed += calls[0] != calls[1];

    enum { Lines = 100, Rounds = 15 };
    const auto source = Invoice(Lines);
    auto sample = CopyOf(*source);
    Post(*sample);
    const QString known = sample->fat.Ust.FatIrs_No;
    const std::string statements = Statements(known, Lines);
    PGconn* plain = PQconnectdb(("host=" + database.login().host + " user=" + database.login().user + " dbname=" + database.login().database + " options='-c search_path=demo,korvan,public -c k.sube=0'").c_str());
    std::vector<std::string> texts;
    std::vector<std::unique_ptr<TSampleDocument>> documents, incomplete;
    for (int i = 0; i < 2 * (Rounds + 1); i++) {
        texts.push_back(QString::fromStdString(statements).replace(known, NextName()).toStdString());
        documents.push_back(CopyOf(*source));
        if (i % 2)
            continue;
        incomplete.push_back(CopyOf(*source));          // as typing leaves it
        incomplete.back()->fat.Flagler += fgIncompleted;
        Post(*incomplete.back());
        incomplete.back()->fat.Flagler -= fgIncompleted;
        incomplete.back()->fat.Ust.Gen_Isk[1].Oran = 5;     // changes the net price of each line
        incomplete.back()->fat.ToplamOlustur(true, false, nullptr);
    }
    const auto write = [&] {
        PGresult* result = PQexec(plain, texts.back().c_str());
        if (PQresultStatus(result) != PGRES_COMMAND_OK)
            std::printf("%s\n", PQresultErrorMessage(result)), std::exit(3);
        PQclear(result);
        texts.pop_back();
    };
    const auto post = [](auto& from) { Post(*from.back()); from.pop_back(); };
    failed += Compare("save and post a new invoice of 100 lines", 3, Rounds, write, [&] { post(documents); });
    failed += Compare("complete a typed invoice of 100 lines", 3, Rounds, write, [&] { post(incomplete); });
    PQfinish(plain);
    return failed;
}
