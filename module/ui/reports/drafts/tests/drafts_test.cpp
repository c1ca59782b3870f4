/*
 * Checks the dynamic dates and the saving, listing and authorising of report drafts against a test
 * database. The administrator's session is in force throughout, and a test acts as the clerk
 * inside a SessionScope of its own. The tests share one database and leave drafts behind, so their
 * order matters: WhoMayDoWhat compares whole lists and has to run before AUserOfAllBranches adds
 * to them. Failures are counted and become the exit code.
 */
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

using enum TTaslakBilgiKayitResultMessageReasonType;

static void DynamicDates()
{
    // 15.05.2024 is a Wednesday and 19.05.2024 a Sunday. The constant 45 is cut to 7 and gives
    // Sunday the 19th; -3 is ignored, so the constant stays 0 and the first of the month results.
    const struct {
        const char* base;
        TDatePolicy date;
        TDayPolicy day;
        int constant;
        const char* result;
    } cases[] = {
        {"15.05.2024", dtpFirstDayofWeek, dpNone, 0, "13.05.2024"},
        {"19.05.2024", dtpFirstDayofWeek, dpNone, 0, "20.05.2024"},
        {"15.05.2024", dtpLastDayofWeek, dpPozitif, 14, "02.06.2024"},
        {"30.04.2024", dtpDayofWeek, dpConst, 4, "02.05.2024"},
        {"15.05.2024", dtpDayofWeek, dpConst, 45, "19.05.2024"},
        {"10.03.2024", dtpFirstDayofMonth, dpNegative, 1, "29.02.2024"},
        {"10.02.2025", dtpDayofMonth, dpConst, 31, "28.02.2025"},
        {"10.02.2025", dtpDayofMonth, dpConst, -3, "01.02.2025"},
        {"10.02.2025", dtpLastDayofYear, dpNone, 0, "31.12.2025"},
    };
    TRaporTaslakDinamikTarihList rules;
    for (const auto& one : cases) {
        TRaporTaslakDinamikTarih& rule = rules.emplace_back();
        rule.Description = "Tarih Aralığı";
        rule.SetDatePolicy(one.date);
        rule.SetDayPolicy(one.day);
        rule.SetConstValue(one.constant);
        if (const QString result = DateText(rule.Calculate(*ParseDate(one.base))); result != one.result)
            std::printf("%s in place of %s\n", qPrintable(result), one.result), failures++;
    }
    CHECK(TRaporTaslakDinamikTarihList::Deserialize(rules.Serialize()) == rules);
    // An empty object is a valid rule with both policies 0. The 99 ends the reading, so the third
    // entry is not reached.
    CHECK(TRaporTaslakDinamikTarihList::Deserialize("{\"DINAMIKTARIH\": [{}, {\"DatePolicy\": 99}, {}]}").size() == 1);
}

// Saves a draft as the user in force and returns it with the number that the callers look it up
// by.
static TRaporTaslakBilgi Saved(const char* name, TRaporTaslakYetkilendirmeTipi who = tytBanaOzel,
    const std::vector<TTaslakYetkilisi>& entries = {}, bool allBranches = false)
{
    const ProgramScope program(1, 25);
    TRaporTaslakBilgi draft;
    draft.RapForDataRapno = "3.0_TEST";
    draft.RapForDataAciklama = name;
    draft.YetkilendirmeTipi = who;
    draft.YetkiliKullanicilar = entries;
    draft.SubelerOrtak = allBranches;
    // The length is given because the bytes hold a zero, at which a plain C string would end. The
    // quote and the backslash must also survive the way into the database and back.
    draft.SetRapForDataOnSorgu(QByteArray("a\0'\\b", 5));
    CHECK(TRaporTaslakEngine().RaporTaslakBilgiKaydet(draft));
    return draft;
}

static QString Listed()  // a default has a star
{
    TRaporTaslakEngine engine;
    engine.FillUserRaporTaslakBilgiListForModulRaporlari("3.0_TEST");
    QStringList names;
    for (const TRaporTaslakBilgi& draft : engine.UserRaporTaslakBilgiList)
        names += draft.RapForDataAciklama + (draft.VarsayilanTaslak ? "*" : "");
    return names.join(' ');
}

static void WhoMayDoWhat(TBasisClass& clerk)
{
    TRaporTaslakEngine engine;
    const TRaporTaslakBilgi secret = Saved("secret");
    TRaporTaslakBilgi everybody = Saved("everybody", tytTumKullanicilar);
    const int group = Saved("group", tytGrupBazinda, {{-2, "0"}, {-7, "0"}, {-2, "5"}}).RapForDataSirano;
    Saved("elsewhere", tytGrupBazinda, {{-2, "5"}}, true);
    Saved("named", tytKullaniciBazinda, {{2, "0"}});
    everybody.VarsayilanTaslak = true;
    CHECK(engine.RaporTaslakBilgiKaydet(everybody));
    {
        const SessionScope asClerk(&clerk);
        TRaporTaslakBilgi own = Saved("own", tytBanaOzel, {}, true);
        // The administrator's default has no star in the clerk's list: a default counts for the
        // user who set it.
        CHECK(Listed() == "everybody group named own");
        CHECK_RAISES(EKorvanWarning, TRaporTaslakEngine::AuthorisedDraft(secret.RapForDataSirano));

        TRaporTaslakBilgi shared = TRaporTaslakEngine::AuthorisedDraft(group);
        // Three entries were saved with this draft, and the clerk is given two of them.
        CHECK(shared.YetkiliKullanicilar.size() == 2 && shared.RapForDataOnSorgu() == QByteArray("a\0'\\b", 5));
        shared.RapForDataAciklama = "taken";
        // Both ask to be the default, and the one saved last takes it. The save of the shared
        // draft succeeds, yet the list below still shows its old name.
        own.VarsayilanTaslak = shared.VarsayilanTaslak = true;
        CHECK(engine.RaporTaslakBilgiKaydet(own) && engine.RaporTaslakBilgiKaydet(shared));
        CHECK(Listed() == "everybody group* named own");
        CHECK(engine.RaporTaslakBilgiSil(shared).MessageReasonType == rmrtEksikYetki);
        CHECK(engine.RaporTaslakBilgiSil(own));
    }
    // Back in the administrator's session the clerk's own draft is gone, and the clerk's choice of
    // a default has changed nothing.
    CHECK(Listed() == "secret everybody* group elsewhere named");
}

// His record holds for all branches, and so does the entry that names him.
static void AUserOfAllBranches(TBasisClass& clerk)
{
    // The change is not undone, so it holds for the tests that run later.
    Database().run("update tblkullanp set sube_kodu = -1 where kullanici_no = 2");
    Saved("everywhere", tytKullaniciBazinda, {{2, "-1"}});
    const SessionScope asClerk(&clerk);
    const int own = Saved("mine").RapForDataSirano;
    const QString listed = Listed();
    // Drafts of the earlier test are still listed, so only the two new names are looked for.
    if (!listed.contains("everywhere") || !listed.contains("mine"))
        std::printf("%s\n", qPrintable(listed)), failures++;
    CHECK(TRaporTaslakEngine::AuthorisedDraft(own).IsMine());
}

static void AFailedSaveLeavesNothing()
{
    TRaporTaslakBilgi draft;
    // A text of this length is what makes the save fail.
    draft.GrupAciklama = QString(200, 'x');
    const auto count = [] { return std::string(*Database().run("select count(*) from rapfordata")->text(0, 0)); };
    const std::string before = count();
    CHECK(TRaporTaslakEngine().RaporTaslakBilgiKaydet(draft).MessageReasonType == rmrtError);
    // After a failure the draft must not carry the number of a record that was not stored.
    CHECK(draft.RapForDataSirano == 0 && count() == before);
}

static void UserReportsAreNumbered()
{
    TRaporTaslakBilgi first, second;
    first.ModulRaporunaEkle = second.ModulRaporunaEkle = true;
    // The first draft is saved twice. Were it numbered anew the second time, its number would pass
    // that of the second draft and the last check would fail.
    for (TRaporTaslakBilgi* draft : {&first, &second, &first})
        CHECK(TRaporTaslakEngine().RaporTaslakBilgiKaydet(*draft));
    CHECK(first.ModulRaporunaEklenecekProgNo >= 7000);
    CHECK(second.ModulRaporunaEklenecekProgNo == first.ModulRaporunaEklenecekProgNo + 1);
}

int main()
{
    // Declared first and so destroyed last, after both sessions.
    const db::TestDatabase database;
    const auto clerk = LogIn({.user = "memur", .password = "memur"}, database.login());
    const auto administrator = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(administrator.get());
    DynamicDates();
    WhoMayDoWhat(*clerk);
    AUserOfAllBranches(*clerk);
    AFailedSaveLeavesNothing();
    UserReportsAreNumbered();
    return failures;
}
