/*
 * Tests sessions against a database made for the run: who is let in, what a branch changes, how
 * parameter rows are kept, and how threads and scopes leave the session behind. The tests share
 * that database and build on each other's rows, so their order in main matters: branches 5 and 7
 * and the additional users are put in first and are counted on later. A failed check is counted in
 * failures, which becomes the exit code.
 */
#include "module/core/session/branches.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include <barrier>
#include <thread>

// Turns the outcome of a login into text, so that success and each refusal can be compared in one
// table. An exception of another kind is not caught here and ends the run.
static std::string Refusal(const TLoginRequest& request, const db::Login& login)
{
    try {
        LogIn(request, login);
        return "let in";
    } catch (const EKorvanWarning& warning) {
        return warning.what();
    }
}

static void LoggingIn(const db::Login& login)
{
    TKorvanBaseDbConnection& database = *ConnectionFor(login);
    // Branch 5 exists but is switched off, while 6 is never put in: the two must be refused with
    // different answers.
    database.run(
        "insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (5, 1, 'Eski', 'H', 'H')");
    // Names are stored both with Turkish letters and without, for the cases that type them the
    // other way. User 4 has no password at all, which an empty one must not match.
    database.run("insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, adminmi, sifre) values (3, -1, "
                 "'IŞIK', 'H', $1), (4, 0, 'ESKİ', 'H', null), (6, 0, 'ADMIN', 'E', $1),"
                 " (7, 0, 'VELİ', 'H', $2)",
        {PasswordHash("şifre İ").toStdString(), PasswordHash("veli").toStdString()});

    const std::string wrong = "Kullanıcı adı ya da parola yanlış.";
    // Each request gives user and password, then, where needed, branch and company. All failures
    // to identify the user share one text, so the answer does not tell whether the name exists.
    const struct {
        TLoginRequest request;
        std::string answer;
    } cases[] = {{{"demo", "demo"}, "let in"}, {{" ışık ", "şifre İ"}, "let in"}, {{"admin", "şifre İ"}, "let in"},
        {{"VELI", "veli"}, "let in"}, {{"ADMİN", "şifre İ"}, "let in"},  // typed without Turkish keys, or stored so
        {{"demo", "Demo"}, wrong}, {{"demo", ""}, wrong}, {{"nobody", "demo"}, wrong},
        {{"eski", ""}, wrong},       // a user without a password
        {{"satis", "demo"}, wrong},  // a group
        {{"demo' or 'a'='a", "demo"}, wrong}, {{"demo", "demo", 5}, "5 numaralı şube kullanıma kapalı."},
        {{"demo", "demo", 6}, "6 numaralı şube tanımlı değil."},
        {{"demo", "wrong", 5}, wrong},  // who is not known learns nothing about branches
        {{"demo", "demo", 7}, "7 numaralı şubede çalışma yetkiniz yok."},
        {{"demo", "demo", 0, "public; drop"}, "\"public; drop\" adlı şirket tanımlı değil."}};
    // A wrong answer is printed and counted, and the loop goes on, so one run shows all the cases
    // that fail.
    for (const auto& c : cases)
        if (const std::string answer = Refusal(c.request, login); answer != c.answer)
            std::printf("%s, branch %d: %s\n", qPrintable(c.request.user), c.request.branch, answer.c_str()),
                failures++;
    // Each hash has a salt of its own, so the same password gives two different texts. Hashes can
    // therefore only be verified against a password, not compared with each other.
    CHECK(PasswordHash("demo") != PasswordHash("demo") && PasswordHash("demo").startsWith("$y$"));
}

// Branch 7 belongs to the same business unit as the head office 0.
static void SecondBranch(const db::Login& login)
{
    TKorvanBaseDbConnection& database = *ConnectionFor(login);
    database.run(
        "insert into tblsubeler (sube_kodu, isletme_kodu, unvan, merkezmi, aktif) values (7, 1, 'İzmir', 'H', 'E')");
    // Differs from the head office in the price system and in a VAT rate with a fraction, so a
    // value left over from branch 0 or cut to an integer would show.
    database.run("insert into tblparam (sube_kodu, fiat_sistemi, yedek11, kdv_oran_1) values (7, 'H', 'E', 18.5)");
    // The price decimals are 5 for the whole unit and 6 for branch 7, where the closer row must
    // win. The last row holds for all units and branches, but of another company, and must not be
    // seen.
    database.run(
        "insert into korvan.prgozelprm (paketno, sirket_kodu, isletme_kodu, sube_kodu, grupkod, anahtar, deger) values"
        " (0, 'DEMO', 1, -1, 'NDS', 'FIYAT', '5'), (0, 'DEMO', 1, 7, 'NDS', 'FIYAT', '6'), (0, 'OTHER', -1, -1, "
        "'FATURA', 'YOK', '1')");
}

static void Parameters(const db::Login& login)
{
    const auto session = LogIn({"memur", "memur"}, login);
    const SessionScope inForce(session.get());
    const TG_VClass& company = session->Company();
    CHECK(session->User() == 2 && session->State().KorvanGroupId == -2 && !session->State().AdminKullanici
        && session->State().DatabaseName == "DEMO");
    CHECK(company.FiatSistemi == 'E' && company.PlasiyerVar == 'H' && company.Ent_F.VATRatio[1] == 20
        && company.Ent_C.CustomerAccDetail);
    // Branch 5 belongs to the same unit but is switched off, so it is missing from the list.
    CHECK(company.MerkezMi && company.SubeListesi == std::vector({0, 7}) && company.IsletmeKodu == 1
        && company.AccountRecord.Seviyeler[3] == 3);
    CHECK(session->State().TamParaBr == "TL" && session->State().SirketAdi == "Merkez"
        && session->State().SirketYili == QDate::currentDate().year());
    // Names of groups and keys are found in whatever case they are written.
    CHECK(NeededSession().Settings().Has("fatura", "KaydetVeBasimYap")
        && !NeededSession().Settings().Has("FATURA", "YOK")
        && NeededSession().Settings().Text("FATURA", "YOK").isEmpty());
    CHECK(GetNDSVal()[ndstMiktar] == 3 && GetNDSVal()[ndstFiyat] == 5 && GetNDSVal()[ndstTutar] == 2);

    {
        const BranchScope izmir(7);
        CHECK(HasBranches() && session->State().SirketAdi == "Merkez");  // the company's title, not "İzmir"
        CHECK(session->Branch() == 7 && session->Company().FiatSistemi == 'H' && !session->Company().MerkezMi
            && session->State().ProjeUygulamasiVar == 'E');
        CHECK(session->Company().Ent_F.VATRatio[1] == 18.5 && GetNDSVal()[ndstFiyat] == 6);
        // The database must follow the scope as well: its own idea of the branch and the rows it
        // shows are asked through both ways to the connection.
        CHECK(session->Connection().run("select k_sube()")->text(0, 0) == "7"
            && CurrentConnection()->run("select sube_kodu from param")->text(0, 0) == "7");
        CHECK(GetCachedParamQuery(PRM_GENEL)->Text("YEDEK11") == "E");
    }
    // The end of the scope must bring back values of all three parts: state, company and settings.
    CHECK(session->Branch() == 0 && session->Company().FiatSistemi == 'E' && session->State().ProjeUygulamasiVar == 'H'
        && GetNDSVal()[ndstFiyat] == 5);
    CHECK(CurrentConnection()->run("select k_sube()")->text(0, 0) == "0");

    // The two names differ only in case, so the second write replaces the first and a single
    // removal is enough.
    WriteSetting("Fatura", "Deneme", "3");
    WriteSetting("FATURA", "DENEME", "4");
    CHECK(session->Settings().Integer("FATURA", "DENEME") == 4);
    RemoveSetting("FATURA", "DENEME");
    CHECK(!NeededSession().Settings().Has("FATURA", "DENEME")
        && NeededSession().Settings().Has("FATURA", "KAYDETVEBASIMYAP"));

    // A reload that fails changes nothing, and neither does a branch that cannot be opened.
    const TG_VClass* before = &session->Company();
    // Without this table the reload fails on the way. The name must be given back before the next
    // check, which has to fail because of branch 99 and not because of the table.
    RunAsProgram("alter table tblparam rename to away");
    CHECK_RAISES(std::runtime_error, session->ParamDoldur());
    RunAsProgram("alter table away rename to tblparam");
    CHECK_RAISES(EKorvanWarning, BranchScope(99));
    // The address is compared, not the content: the failed attempts must not have put another
    // company object in place, even an equal one.
    CHECK(&session->Company() == before && session->Branch() == 0 && session->Settings().Has("NDS", "FIYAT"));
}

static void ParameterRows(const db::Login& login)
{
    const auto session = LogIn({"demo", "demo"}, login);
    const SessionScope inForce(session.get());
    const auto sales = GetCachedParamQuery(PRM_SFATURA);
    CHECK(sales->Text("ISKONTO3_TANIM") == "Genel İskonto" && sales->Integer("tutarondalik") == 2
        && sales->IsOn("ISKONTO3"));
    // Without a branch the session's own is meant, here 0, and the same object comes back instead
    // of a second copy.
    CHECK(sales == GetCachedParamQuery(PRM_SFATURA, 0) && !GetCachedParamQuery(PRM_SFATURA, 7)->Found()
        && GetCachedParamQuery(PRM_MUHASEBE, 7)->Found());
    CHECK_RAISES(std::invalid_argument, sales->Text("NO_SUCH_FIELD"));
    CHECK_RAISES(std::invalid_argument, GetCachedParamQuery(200));
    // Branches 5 and 7, added by the earlier tests, and two that were there before. Only the name
    // of a table is accepted, so a text with a second statement is refused.
    CHECK(GetCachedParamQueryBySQL("TBLSUBELER")->RowCount() == 4);
    CHECK_RAISES(std::invalid_argument, GetCachedParamQueryBySQL("tblsubeler; drop table x"));

    // A change in the table is not noticed until the rows are refreshed. Who still holds the old
    // rows keeps them unchanged: sales says 2 while a new request gives 3.
    session->Connection().run("update tblsfatuprm set tutarondalik=3");
    CHECK(GetCachedParamQuery(PRM_SFATURA) == sales);
    RefreshParamQuery(PRM_SFATURA);
    CHECK(GetCachedParamQuery(PRM_SFATURA)->Integer("TUTARONDALIK") == 3 && sales->Integer("TUTARONDALIK") == 2);
    const auto later = LogIn({"demo", "demo"}, login);
    CHECK(GetCachedParamQuery(PRM_SFATURA) != sales);
    // Only asks that each kind can be read at all; an exception would end the run.
    for (int kind : {PRM_CARI, PRM_CRM, PRM_DINDEPO, PRM_AFATURA, PRM_GENEL, PRM_MRP, PRM_STOK, PRM_URETIM, PRM_EARSIV,
             PRM_EFAT, PRM_LOG})
        GetCachedParamQuery(kind);
}

// Two threads carry the same session and work in different branches at once.
static void Threads(const db::Login& login)
{
    const auto session = LogIn({"demo", "demo"}, login);
    // Both threads meet twice: first when each has opened its branch, so that neither asks the
    // database before the other is in place, and again before either closes it. A connection or
    // state shared by mistake would then give one of them the wrong branch.
    std::barrier together(2);
    std::array<std::string, 2> seen;
    const auto work = [&](size_t place, int branch) {
        // Each thread changes only its own copy, so the session they came from keeps its branch
        // and its dialogs, as checked at the end.
        const auto own = session->ForWorker();
        const SessionScope inForce(own.get());
        const BranchScope there(branch);
        together.arrive_and_wait();
        // The connection's branch followed by the branches of all rows it can see: "77" means that
        // it stands in 7 and sees the single row of 7. A row of another branch would make the text
        // longer.
        seen[place] = *CurrentConnection()
                           ->run("select k_sube()::text || (select string_agg(sube_kodu::text, ',') from param)")
                           ->text(0, 0);
        together.arrive_and_wait();
        CHECK(own->Branch() == branch && own->State().NoUIMode);
    };
    std::thread other(work, 1, 7);
    work(0, 0);
    other.join();
    CHECK(seen[0] == "00" && seen[1] == "77" && session->Branch() == 0 && !session->State().NoUIMode
        && !CurrentSession());
}

static void Workers(const db::Login& login)
{
    const auto session = LogIn({"demo", "demo"}, login);
    const SessionScope inForce(session.get());
    std::string seen;
    // Declared outside the block so that the worker outlives the BranchScope in which it is made.
    std::optional<TCoreThread> worker;
    {
        const BranchScope izmir(7);
        // The worker waits for the stop request, which comes after the scope has closed. Its
        // statement thus runs when the session is back in branch 0, and must still see 7, the
        // branch in which the worker was made.
        worker.emplace([&] {
            while (!StopRequested())
                std::this_thread::yield();
            seen = *CurrentConnection()->run("select k_sube()")->text(0, 0);
            CHECK(IsInThread() && NeededSession().User() == 1 && &NeededSession() != session.get());
            RaiseWarning("from the worker");
        });
    }
    CHECK(!IsInThread() && !worker->Finished());
    worker->Stop();
    // The warning raised in the worker reaches the thread that waits for it.
    CHECK_RAISES(EKorvanWarning, worker->Wait());
    worker->Wait();  // told once
    // Read only after Wait, since the worker writes seen without a lock.
    CHECK(seen == "7" && worker->Finished());
}

static void Scopes()
{
    // Has neither a login nor parameters from a database, so the scopes are tested without a
    // server.
    TBasisClass session({}, std::make_shared<TG_VClass>(), {});
    const SessionScope inForce(&session);
    try {
        const ProgramScope program(1, 12);
        const AdministratorScope administrator;
        const MailScope mail(true);
        const NoDialogScope quiet;
        CHECK(session.Module() == 1 && session.Program() == 12 && session.State().AdminKullanici
            && session.State().EPostaSistemiVar == 'E' && session.State().NoUIMode);
        // Leaves the block by an exception: the scopes must put everything back then too, not only
        // at a normal end.
        throw EAbort();
    } catch (const EAbort&) {
    }
    CHECK(!session.Module() && !session.Program() && !session.State().AdminKullanici
        && session.State().EPostaSistemiVar == 'H' && !session.State().NoUIMode);

    // An object asked for by the wrong type is not found, just like an unknown name, so the caller
    // gets null instead of a pointer to something else.
    session.RegisterInternalObject("list", std::make_shared<QStringList>(QStringList{"a"}));
    CHECK(session.GetInternalObject<QStringList>("list")->size() == 1 && !session.GetInternalObject<QString>("list")
        && !session.GetInternalObject<QString>("x"));
    // The caption contains the mark that ends a CDATA section, which must reach the text broken
    // up.
    session.SetMenuCaption("Satış ]]> Faturası");
    CHECK(session.GetExecutedSQLInfo(false).contains("<NKul><![CDATA[0]]></NKul>")
        && session.GetExecutedSQLInfo(true).contains("<FrmCap><![CDATA[Satış ]] > Faturası]]>"));
}

int main()
{
    Scopes();
    const db::TestDatabase database;
    // Must come before LoggingIn, where a request for branch 7 has to fail for lack of rights and
    // not because the branch is unknown.
    SecondBranch(database.login());
    LoggingIn(database.login());
    Parameters(database.login());
    ParameterRows(database.login());
    Threads(database.login());
    Workers(database.login());
    return failures;
}
