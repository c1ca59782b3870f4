/*
 * Logs in on a test database and checks, within that one session, the directory of users and
 * groups, the directory of programs, and the desktop settings kept in a registry table. The last
 * part also takes the login, because it opens connections of its own beside the session's. They
 * play another user and an onlooker, so that a wait for a lock and a value that outlives a
 * rollback can be seen from outside.
 */
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/desktop_settings.h"
#include "module/data/cards/users_directory.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

static void Users()
{
    TKullanPEngine users;
    CHECK(users.List.size() == 2 && users.List[0]->KULLANICI_ISIM == "DEMO" && users.List[0]->GRUP_ISIM == "Satış"
        && users.List[0]->Tip() == ktUser);
    CHECK(users.FindUserByKorvanUserName("memur")->KULLANICI_NO == 2 && users.FindUserByKulNo(1, "0")
        && !users.FindUserByKulNo(1, "7"));
    // Here -2 is the group SATIS, to which both users belong. An unknown group gives an empty
    // text.
    CHECK(users.GetUsersByGrupId("-2").size() == 2 && TKullanPEngine::GetGrupKodById(-2) == "SATIS"
        && TKullanPEngine::GetGrupKodById(99).isEmpty());
    // False as long as nothing is selected.
    CHECK(!users.CheckControl());
    users.SelectAll(true);
    CHECK(users.CheckControl());
    // The list is filled anew: the two users make way for the one group.
    users.Switch(ktGroup);
    CHECK(users.List.size() == 1 && users.List[0]->Tip() == ktGroup && users.List[0]->KULLANICI_ISIM == "SATIS");

    // One that starts empty asks the database once for each user.
    TKullanPEngine lazy({.lazy = true});
    CHECK(lazy.List.empty());
    // Counts what goes to the server from here on. The three lookups below, two by number and one
    // by name in other letters, may cost one call and must end at the same entry.
    const db::ServerCalls calls;
    CHECK(lazy.FindUserByKulNo(2)->KULLANICI_ISIM == "MEMUR"
        && lazy.FindUserByKulNo(2) == lazy.FindUserByKorvanUserName("Memur"));
    CHECK(calls.texts.size() == 1 && lazy.List.size() == 1);
    // A name that is not found gives null and leaves no entry behind; the quote in it must not
    // break the statement.
    CHECK(!lazy.FindUserByKorvanUserName("o'brien") && lazy.List.size() == 1);
}

static void Programs()
{
    TModuleEngine programs;
    CHECK(programs.List.size() >= 9 && programs.ProgramName(1, 1) == "Satış Faturası"
        && programs.List[0]->ModInfo() == "1-Fatura");
    // The function is asked by module and program number, and only what it accepts gets into the
    // list.
    CHECK(TModuleEngine([](int module, int program) { return module == 1 && program == 1; }).List.size() == 1);
    // A column that does not exist selects nothing, and selecting Silme leaves Kayit alone.
    programs.SelectCol(true, "Yok");
    CHECK(!programs.CheckControl());
    programs.SelectCol(true, "Silme");
    CHECK(programs.CheckControl() && programs.List[1]->Silme && !programs.List[1]->Kayit);
}

static void DesktopSettings(const db::Login& login)
{
    CHECK(GetDesktopKeyName(dsInfo) == "DESKTOP_INFO" && GetDesktopKeyName(dsInfo, dfWeb) == "DESKTOP_INFO_WEB"
        && GetDesktopMenuKey(1) == "DESKTOP_MENU_0_1");
    // The second argument chooses between a key for the machine and one for the user. The name
    // ends the key in capitals, so Deneme and DENEME are one setting.
    CHECK(TDesktopSettingItem::GetFullKeyString("Layout1", false) == "1\\0\\MACHINE\\LAYOUT1");
    CHECK(TDesktopSettingItem::GetFullKeyString("x", true).endsWith("_1\\X"));

    TDesktopSettingItem item = TDesktopSettingItem::GetSettingItem("Deneme", true);
    // A setting that nobody has kept is no error but a new record with empty data.
    CHECK(item.NewRecord() && item.RegData.isEmpty());
    item.RegData = "değer 'tırnak'";
    item.SaveSettingItem();
    item.RegData += "!";
    item.SaveSettingItem();  // the same row
    CHECK(TDesktopSettingItem::GetSettingItem("DENEME", true).RegData == "değer 'tırnak'!");
    // Under the machine's key the same name is another setting, still unwritten.
    CHECK(TDesktopSettingItem::GetSettingItem("Deneme", false).NewRecord());
    // Another connection sees exactly one row: the first save was committed and the second changed
    // it.
    CHECK(db::Connect(login)->run("select 1 from korvan.korvanregistry where regname = 'DENEME'")->rows() == 1);
    // An empty text is not saved, and the result says so.
    CHECK(!SaveDesktopSetting(dsInfo, "") && SaveDesktopSetting(dsInfo, "son")
        && GetDesktopSettingItem(dsInfo).RegData == "son");

    // Of two users who log in at the same moment each is the first to keep it.
    const auto other = db::Connect(login), watcher = db::Connect(login);
    other->begin();
    // Not yet committed, so whoever inserts the same key has to wait for this transaction.
    other->run("insert into korvan.korvanregistry (regkey, regname) values ($1, 'SHARED')",
        {TDesktopSettingItem::GetFullKeyString("SHARED", false).toStdString()});
    TCoreThread second([] { SaveDesktopSetting(dsInfo, "ikinci", "SHARED"); });
    // Goes on only when a lock is really being waited for, or when the thread has ended without
    // waiting, which keeps the loop from running forever.
    while (!second.Finished() && !watcher->run("select 1 from pg_locks where not granted limit 1")->rows()) {
    }
    // Now the waiting insert finds its key taken, and ikinci must be saved all the same.
    other->commit();
    second.Wait();
    CHECK(GetDesktopSettingItem(dsInfo, "SHARED").RegData == "ikinci");

    // What the shell keeps survives the rollback of the user's work.
    BeginTransaction();
    SaveDesktopSetting(dsInfo, "yeni");
    RollbackTransaction();
    CHECK(GetDesktopSettingItem(dsInfo).RegData == "yeni");
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    Users();
    Programs();
    DesktopSettings(database.login());
    return failures;
}
