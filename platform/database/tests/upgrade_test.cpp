// An installation of a year ago: a dozen companies on one server with its settings as installed. They are brought up to
// date one by one, while somebody types in one of them and programs and the server are killed. Not a value gets lost.
#include "platform/base/check.h"
#include "platform/database/companies.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include "platform/database/server.h"
#include "platform/database/test_database.h"
#include "platform/system/paths.h"
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <csignal>
#include <thread>

static const int companies = 12, typedIn = 5;
static const QStringList options{"-c", "max_connections=100", "-c", "fsync=off", "-c", "full_page_writes=off"};
static QString folder;

static db::Login Company(int number)
{
    db::Login login = db::StartServer(folder, options);
    login.company = "c" + std::to_string(number);
    return login;
}

static std::shared_ptr<TKorvanBaseDbConnection> Open(int number)
{
    auto connection = db::Connect(Company(number));
    connection->set("k.sube", "0");
    return connection;
}

// ---- The old installation

static void Load(const db::Login& login, const QString& text)
{
    QProcess psql;
    psql.start("psql",
        {"-h", QString::fromStdString(login.host), "-U", QString::fromStdString(login.user), "-d",
            QString::fromStdString(login.database), "-v", "ON_ERROR_STOP=1", "-qo", "/dev/null", "-1"});
    psql.write(text.toUtf8());
    psql.closeWriteChannel();
    CHECK(psql.waitForFinished(-1) && psql.exitCode() == 0);
    if (psql.exitCode())
        std::puts(psql.readAllStandardError().left(1000));
}

static void MakeOldInstallation()
{
    QProcess unpack;
    unpack.start("xz", {"-dc", SuiteFolder() + "../platform/database/tests/old_installation.sql.xz"});
    CHECK(unpack.waitForFinished(-1) && unpack.exitCode() == 0);
    const QString all = QString::fromUtf8(unpack.readAllStandardOutput()), mark = "-- one company\n";
    db::Login login = db::StartServer(folder, options), server = login;
    server.database = "postgres";
    server.company.clear();
    db::Connect(server)->run("create database korvan");
    Load(login, all.section(mark, 0, 0));
    const QString one = all.section(mark, 1);
    std::vector<std::jthread> loaders;
    for (int part = 0; part < 4; part++)
        loaders.emplace_back([&, part] {
            for (int i = 1 + part; i <= companies; i += 4)
                Load(login, QString(one).replace(QRegularExpression("\\bdemo\\b"), "c" + QString::number(i)));
        });
}

// ---- What must stay

// Every row of every table, in the columns that it has before the update. Rows may be added to parameters and codes,
// and print designs are renewed; of documents, cards and ledgers there are as many as before.
struct TRows {
    explicit TRows(TKorvanBaseDbConnection& connection)
    {
        const auto tables = connection.run(
            "select c.relname, format('select %L tab, row(%s)::text line from %I', c.relname,"
            " string_agg(quote_ident(attname), ',' order by attnum), c.relname)"
            " from pg_class c join pg_attribute a on a.attrelid=c.oid and attnum>0 and not attisdropped"
            " where relkind='r' and relnamespace=current_schema::regnamespace"
            " and relname !~ 'prm|param|gorsel|dizayn|dwveriseti' group by c.relname");
        for (size_t row = 0; row < tables->rows(); row++)
            now += (row ? " union all " : "") + std::string(*tables->text(row, 1));
        connection.run("create table if not exists public.kept (company text, tab text, line text)");
        connection.run("insert into public.kept select current_schema, * from (" + now + ") r");
    }
    void Compare(TKorvanBaseDbConnection& connection) const
    {
        const auto lost = connection.run("with now as (" + now
            + "), was as (select tab, line from public.kept where company=current_schema)"
              " select current_schema||' lost '||tab||left(line, 200) from (table was except all table now) l"
              " union all select current_schema||' has more of '||tab from (select tab, count(*) n from now"
              " where tab in "
              "('tblfatuirs','tblsthar','tblsipamas','tblsipatra','tblteklifmas','tbltekliftra','tblcahar',"
              "'tblmuhagec','tblcasabit','tblstsabit','tblstokph','tblbnkhestra','tbldekotra') group by tab) n"
              " where n>(select count(*) from was where was.tab=n.tab)"
              " union all select format('%s.%s.%s is not sorted as Turkish texts are', current_schema, relname, "
              "attname)"
              " from pg_class c join pg_attribute a on a.attrelid=c.oid where relkind='r' and attnum>0"
              " and relnamespace=current_schema::regnamespace and atttypid in ('text'::regtype,'varchar'::regtype)"
              " and attcollation<>'pg_catalog.\"tr-x-icu\"'::regcollation");
        for (size_t row = 0; row < lost->rows() && row < 10; row++)
            std::puts(std::string(*lost->text(row, 0)).c_str());
        failures += int(lost->rows());
    }
    std::string now;
};

// ---- Who works there meanwhile

// Types a waybill again and again and takes it back, as one deed each. Its tables, triggers and views change under him.
class TTypist {
public:
    TTypist() : worker([this](const std::stop_token& stop) { Work(stop); }) { WaitForMore(); }
    ~TTypist() { worker.request_stop(); }
    void WaitForMore() const
    {
        for (const int before = done; done < before + 3 && !failed;)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        CHECK(!failed);
    }
private:
    void Work(const std::stop_token& stop)
    {
        const QStringList type{"insert into fatuirs (sube_kodu,ftirsip,fatirs_no,cari_kodu,tarih) select "
                               "0,'3','Z00000000000001',min(cari_kod),"
                               "current_date from casabit",
            "insert into sthar "
            "(sube_kodu,fisno,sthar_ftirsip,sthar_aciklama,stok_kodu,sthar_gckod,sthar_gcmik,depo_kodu)"
            " select 0,'Z00000000000001','3',(select min(cari_kod) from casabit),stok_kodu,'C',2,1 from stsabit"
            " order by stok_kodu limit 5"},
            takeBack{"delete from fatuirs where fatirs_no='Z00000000000001'",
                "delete from sthar where fisno='Z00000000000001'"};
        auto connection = Open(typedIn);
        for (bool typed = false; !stop.stop_requested() || typed;)
            try {
                db::Transaction one(*connection);
                for (const QString& statement : typed ? takeBack : type)
                    connection->run(statement.toStdString());
                one.commit();
                typed = !typed;
                done += !typed;
            } catch (const EConnectionError&) {  // the server was killed, perhaps right after the commit
                connection = Open(typedIn);
                typed = true;
            } catch (const EKorDataBaseError& error) {
                if (error.state == "40P01")  // he presses the key once more
                    continue;
                std::puts(error.what());
                failed = true;
                return;
            }
    }
    std::atomic<int> done = 0;
    std::atomic<bool> failed = false;
    std::jthread worker;
};

static void KillServer()
{
    QFile process(folder + "/postgres/data/postmaster.pid");
    CHECK(process.open(QIODevice::ReadOnly) && kill(process.readLine().trimmed().toInt(), SIGKILL) == 0);
}

static void UpdateAll()
{
    const auto killedAt = [](int call, int company) {
        CHECK(QProcess::execute(
                  QFile::symLinkTarget("/proc/self/exe"), {folder, QString::number(company), QString::number(call)})
            != 0);
    };
    // The first calls belong to what all share, the others to the company: nothing of either stays.
    for (const int call : {10, 30, 100})
        killedAt(call, 1);
    db::BringUpToDate(Company(1));
    {
        const db::ServerCalls calls(50, KillServer);
        CHECK_RAISES(EConnectionError, db::BringUpToDate(Company(2)));
    }
    db::BringUpToDate(Company(2));
    {
        std::vector<std::jthread> machines;  // several start the new version at once, two of them in the same company
        for (const int company : {3, 4, 4, typedIn})
            machines.emplace_back([company] { db::BringUpToDate(Company(company)); });
    }
    for (int company = typedIn + 1; company <= companies; company++)
        db::BringUpToDate(Company(company));
}

int main(int argc, char** argv)
{
    if (argc > 1) {  // a program that is killed at its n-th call
        folder = argv[1];
        const db::Login login = Company(std::atoi(argv[2]));
        const db::ServerCalls calls(std::atoi(argv[3]), [] { raise(SIGKILL); });
        db::BringUpToDate(login);
        return 0;
    }
    folder = GetProgramDir() + "upgrade_test." + QString::number(getpid());
    MakeOldInstallation();
    std::map<int, TRows> rows;
    {
        TTypist typist;  // from now on the stock totals have the rows that he needs
    }
    for (int i = 1; i <= companies; i++)
        rows.emplace(i, *Open(i));
    {
        const TTypist typist;
        UpdateAll();
        typist.WaitForMore();
    }
    for (int i = 1; i <= companies; i++)
        rows.at(i).Compare(*Open(i));
    CHECK(QProcess::execute(SuiteFolder() + "schema/server.sh", {"stop", folder}) == 0);
    CHECK(QDir(QFileInfo(folder + "/postgres").canonicalFilePath()).removeRecursively()
        && QDir(folder).removeRecursively());
    return failures;
}
