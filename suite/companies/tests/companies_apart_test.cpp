// Two companies on one server, whose users bear the same numbers. Of every table that all companies share it is said
// here how what belongs to one stays its own, or why it belongs to all.
#include "module/core/rights/program_rights.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/posting/ledger/ledger_period.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/notify/notification.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/scripting/core_script.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/base/tests/refusals.h"
#include "platform/database/roles.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"
#include "suite/companies/new_company.h"
#include "suite/companies/tests/own_company.h"
#include "suite/notifications/inbox.h"
#include <set>

static std::unique_ptr<TBasisClass> acme, lale;
static QDateTime Now() { return QDateTime::currentDateTime().addSecs(60); }

// What the first says, the other does not hear; and what he does with it leaves the first's alone.
static void Notices()
{
    int id = 0;
    {
        const SessionScope first(acme.get());
        TNotificationMessage message = TNotificationMessage::NewMessage();
        message.Title = "Ciro";
        message.AddNewRecipient(1);
        message.AddNewAttacment().Data = "https://acme.example/";
        message.DoSend();
        const auto list = ListNotifications(1, TInboxFolder::Received, Now(), 10);
        CHECK(list.size() == 1 && list[0].title == "Ciro" && list[0].attachments == 1);
        id = list.empty() ? 0 : list[0].id;
    }
    {
        const SessionScope second(lale.get());
        CHECK(ListNotifications(1, TInboxFolder::Received, Now(), 10).empty());
        CHECK(ListNotifications(1, TInboxFolder::Sent, Now(), 10).empty());
        CHECK(ReceiveNotifications(1, Now()).unread == 0);
        MarkNotificationsRead(1, Now());
        CHECK_RAISES(EKorvanWarning, TNotificationMessage::GetNotificationMessageById(id));
        CHECK_RAISES(EKorvanWarning, TNotificationMessage{.ID = id}.Delete());
    }
    const SessionScope first(acme.get());
    CHECK(ReceiveNotifications(1, Now()).unread == 1);
}

static void Drafts()
{
    const auto listed = [] {
        TRaporTaslakEngine engine;
        engine.FillUserRaporTaslakBilgiListForModulRaporlari("3.0_TEST");
        return engine.UserRaporTaslakBilgiList.size();
    };
    {
        const SessionScope first(acme.get());
        const ProgramScope program(1, 25);
        TRaporTaslakBilgi draft;
        draft.RapForDataRapno = "3.0_TEST";
        draft.RapForDataAciklama = "Aylık";
        draft.YetkilendirmeTipi = tytTumKullanicilar;
        CHECK(TRaporTaslakEngine().RaporTaslakBilgiKaydet(draft) && listed() == 1);
    }
    const SessionScope second(lale.get());
    CHECK(listed() == 0);
}

static void Settings()
{
    {
        const SessionScope first(acme.get());
        WriteSetting("GENEL", "DENEME", "1");
        TUserValues::Write("ekran", "genişlik", "700");
    }
    const SessionScope second(lale.get());
    lale->ParamDoldur();
    CHECK(!NeededSession().Settings().Has("GENEL", "DENEME") && TUserValues::Read("ekran", "genişlik").isEmpty());
}

static void LedgerMonths()
{
    const QDateTime day(QDate(2026, 3, 5), QTime(0, 0));
    for (TBasisClass* each : {acme.get(), lale.get()}) {
        const SessionScope one(each);
        Database().run("insert into tblbformmas (sira, edefterbelgekontrol) values (1, 'E')");
        ForgetParamQueries();
    }
    const SessionScope first(acme.get());
    Database().run(
        "insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu) values ($1, $2, 0, "
        "2026, 3)",
        {acme->State().DatabaseName.toStdString(), std::to_string(acme->Company().IsletmeKodu)});
    CHECK(!IsLedgerPeriodOpen(day));
    const SessionScope second(lale.get());
    CHECK(IsLedgerPeriodOpen(day));
}

// Whatever text the administrator of one company has: it works in his own, and ends at the border.
static void Scripts()
{
    const SessionScope first(acme.get());
    const QString program = QString::fromStdString(db::ProgramsUser()),
                  host = QString::fromStdString(acme->Login().host);
    const auto outcome = [&](const QString& text) -> QString {
        KorvanCoreScript script;
        script.ExecuteStatement("Set db = KorvanCore.KorLibDB : Set q = db.GetNewQuery");
        try {
            script.ExecuteStatement(QString(text).replace("PROGRAM", program).replace("HOST", host));
            return script.Eval("\"\" & r").ToText();
        } catch (const std::exception& error) {
            return "!";
        }
    };
    const auto owner = db::Connect(db::ProgramsOwn(acme->Login()));
    owner->run("insert into korvan.sirketler30 (sirket) values ('YENI_ACME')");
    const std::pair<const char*, const char*> cases[] = {
        // what he may
        {"q.Execute \"update tblkullanp set isim_soyad='Ada' where kullanici_no=1\" : q.RecSQL \"select isim_soyad "
         "from "
         "kullanp where kullanici_no=1\" : r = q.Fields(0)",
            "Ada"},
        {"q.Execute \"create temp table ara as select 7 a\" : q.RecSQL \"select a from ara\" : r = q.Fields(0)", "7"},
        {"q.RecSQL \"select 1 from \" & db.CrossDBTableName(\"KORVAN\", \"KUR\") : r = q.Found", "True"},
        {"q.DatabaseName = \"ACME\" : q.RecSQL \"select count(*) from kullanp\" : r = q.Fields(0) > 0", "True"},
        // the other company's tables, by name and by another login
        {"q.Execute \"update lale.tblkullanp set adminmi='E'\"", "!"},
        {"q.RecSQL \"select 1 from \" & db.CrossDBTableName(\"LALE\", \"KULLANP\")", "!"},
        {"q.DatabaseName = \"LALE\" : q.RecSQL \"select count(*) from kullanp\"", "!"},
        {"q.UserName = \"PROGRAM\" : q.RecSQL \"select count(*) from lale.kullanp\"", "!"},
        {"q.UserName = \"korvan_works_lale\" : q.RecSQL \"select count(*) from lale.kullanp\"", "!"},
        {"q.SwitchMultiLogin 0, q.DataBaseType, \"HOST/../postgres\", \"LALE\", \"postgres\", \"\" : q.RecSQL \"select "
         "count(*) from lale.kullanp\"",
            "!"},
        {"q.SwitchMultiLogin 0, q.DataBaseType, \"\", \"LALE\", \"PROGRAM\", \"\" : q.RecSQL \"select count(*) from "
         "kullanp\"",
            "!"},
        // another role on the same connection, and what others would run
        {"q.Execute \"reset role\" : q.RecSQL \"select count(*) from lale.kullanp\"", "!"},
        {"q.Execute \"set session authorization default\" : q.RecSQL \"select count(*) from lale.kullanp\"", "!"},
        {"q.Execute \"set role PROGRAM\"", "!"},
        {"q.Execute \"set session authorization PROGRAM\"", "!"},
        {"q.Execute \"create function acme.k_sube() returns smallint language sql as 'select 0::smallint'\"", "!"},
        {"q.Execute \"create trigger t before update on tblkullanp execute function k_audit()\"", "!"},
        {"q.Execute \"copy tblkullanp to program 'true'\"", "!"},
        // what works with the program's rights
        {"q.Execute \"create temp table tuzak (tablename text)\" : r = 1", "1"},
        {"q.Execute \"create trigger t after insert on tuzak for each row execute function k_audit_tables()\"", "!"},
        {"q.RecSQL \"select string_agg(proname, ' ') from pg_proc where prosecdef and has_function_privilege(oid, "
         "'execute')\" : r = q.Fields(0)",
            "k_company_of_notification"},
        // the company's rows of what all share
        {"q.Execute \"insert into korvan.sirketler30 (sirket, devsirket) values ('GUL', 'LALE')\"", "!"},
        {"q.Execute \"insert into korvan.schema_files values ('lale', 'generation 99999')\"", "!"},
        {"q.Execute \"insert into korvan.schema_files values ('acme', 'generation 99999')\"", "!"},
        {"q.Execute \"insert into korvan.tblnotifications (ssouserid, title) values (1, 'herkese')\"", "!"},
        {"q.Execute \"insert into korvan.korvanregistry (regkey, regname) values ('1\\1\\SUNUCU_ACME_0_1\\X', 'A')\" : "
         "r = 1",
            "1"},
        {"q.Execute \"insert into korvan.korvanregistry (regkey, regname) values ('1\\1\\YENI_ACME_0_1\\X', 'A')\"",
            "!"},
        {"q.Execute \"truncate korvan.tblnotifications\"", "!"},
        {"q.RecSQL \"select count(*) from korvan.schema_files where company='lale' and file='version x'\" : r = "
         "q.Fields(0)",
            "0"},
    };
    for (const auto& [text, expected] : cases)
        if (const QString found = outcome(text); found != expected)
            std::printf("%s\n    gives %s instead of %s\n", text, qPrintable(found), expected), failures++;

    // Whoever wrote it reads what he may, and where it ended.
    const QString told = Refusal(
        [] { KorvanCoreScript().Eval("KorvanCore.KorLibDB.GetNewQuery.RecSQL(\"select 1 from lale.kullanp\")"); });
    CHECK(told.contains("Buna izin yok (lale). Betikler bu şirketin tablolarını okur") && !told.contains("denied"));

    // Rows of the other one are neither seen nor changed, whichever table they stand in.
    for (const char* table : {"tblnotifications", "tblrecipients", "tblnotifyattachment", "rapfordata", "prgozelprm",
             "tbledefter", "korvanregistry"}) {
        const auto count = [&](TKorvanBaseDbConnection& connection) {
            return std::stoi(
                std::string(*connection.run(std::string("select count(*) from korvan.") + table)->text(0, 0)));
        };
        const SessionScope second(lale.get());
        const int all = count(*owner), seen = count(Database());
        Database().run(std::string("delete from korvan.") + table);
        if (seen >= all || count(*owner) != all - seen)
            std::printf("%s: %d rows, LALE saw %d and left %d\n", table, all, seen, count(*owner)), failures++;
    }
}

// However a script writes the session's own server, it works there as the session does.
static void OwnServer()
{
    const db::Login own{.host = "sunucu.ornek", .database = "korvan", .user = "korvan_works_acme", .company = "acme"};
    for (const char* host : {"", ":5432", "sunucu.ornek", "Sunucu.ornek:5432", "sunucu.ornek:", "sunucu.ornek:05432"}) {
        db::Login asked = own;
        asked.host = host;
        asked.user = "korvan";
        CHECK(db::AskedFor(asked, own).user == own.user);
        asked.host = "sunucu.ornek:5433";
        CHECK(db::AskedFor(asked, own).user == "korvan");
    }
}

static const struct {
    const char* table;
    void (*apart)();       // none: the rows are everybody's,
    const char* why = "";  // because of this
} kShared[] = {
    {"tblnotifications", Notices},
    {"tblrecipients", Notices},
    {"tblnotifyattachment", Notices},
    {"rapfordata", Drafts},
    {"prgozelprm", Settings},
    {"korvanregistry", Settings},
    {"tbledefter", LedgerMonths},
    {"sirketler30", {}, "the login lists the companies"},
    {"modul", {}, "the program's own"},
    {"program", {}, "the program's own"},
    {"doviz", {}, "the central bank's rates"},
    {"kur", {}, "currencies"},
    {"ulkesabit", {}, "countries"},
    {"sehirsabit", {}, "cities"},
    {"ilcesabit", {}, "districts"},
    {"tblsehirsemt", {}, "postal codes"},
    {"takvimmas", {}, "calendars of public holidays"},
    {"takvimtra", {}, "public holidays"},
    {"tblefatcari", {}, "the authority's list"},
    {"tbleirscari", {}, "the authority's list"},
    {"logefatcari", {}, "the authority's list as it came"},
    {"tblefatdov", {}, "the authority's codes"},
    {"ozelrehber", {}, "lists of the installation"},
};

int main()
{
    const db::TestDatabase database(db::Companies::Demo);
    TNewCompany company = OwnCompanyOfTests();
    CreateCompany(company, database.login());
    company.ShortName = "LALE";
    company.Password = "laleninki";
    CreateCompany(company, database.login());
    acme = LogIn({"demo", "demodemo", 0, "ACME"}, database.login());
    lale = LogIn({"demo", "laleninki", 0, "LALE"}, database.login());
    CHECK(acme->User() == lale->User());

    for (const db::Table& table : db::Tables())
        if (!table.schema.empty()
            && std::ranges::none_of(kShared, [&](const auto& one) { return table.name == one.table; }))
            std::printf("%s: whose are its rows?\n", table.name.c_str()), failures++;
    std::set<void (*)()> tests;
    for (const auto& one : kShared)
        if (one.apart && tests.insert(one.apart).second)
            one.apart();

    Scripts();
    OwnServer();

    // What everybody knows opens no demo company beside them; their administrators do.
    CHECK(Refusal([&] { (void)LogIn({"demo", "demo", 0, "DEMO"}, database.login()); }).contains("herkes bilir"));
    CHECK(Refusal([&] { (void)LogIn({"memur", "memur", 0, "DEMO"}, database.login()); }).contains("herkes bilir"));
    CHECK(Refusal([&] { (void)LogIn({"demo", "yanlış", 0, "DEMO"}, database.login()); }).contains("yanlış"));
    for (const char* password : {"demodemo", "laleninki"})
        CHECK(LogIn({"demo", password, 0, "DEMO"}, database.login())->State().AdminKullanici);
    CHECK(Refusal([&] { (void)LogIn({"demo", "laleninki", 0, "ACME"}, database.login()); }).contains("yanlış"));
    acme.reset();
    lale.reset();

    // A company that comes again under a name of before begins as a new one.
    const auto server = db::Connect(database.login());
    const auto closed = [&] { return server->run("select 1 from korvan.tbledefter where sirket='LALE'")->rows(); };
    server->run(
        "insert into korvan.tbledefter (sirket, isletme_kodu, sube_kodu, yil_kodu, ay_kodu) values ('LALE', 1, 0,"
        " 2026, 4)");
    server->run("drop schema lale cascade");
    CHECK(closed() == 1);
    CreateCompany(company, database.login());
    CHECK(closed() == 0 && server->run("select 1 from lale.tblmuplan limit 1")->rows());
    return failures;
}
