// A stored key or password goes to the server that it was entered for, and to no other.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/framework/programs.h"
#include "module/ui/services/service_call.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/secrets.h"
#include "platform/ui/control.h"
#include <QScopeGuard>
#include <QTemporaryDir>

using TTyped = std::vector<std::pair<const char*, const char*>>;

// Opens the numbered program in a new form, types the given values and clicks Kaydet. An
// EKorvanWarning counts as a refused save and gives false; other exceptions pass on to the caller.
static bool Saved(int number, const TTyped& typed)
{
    const ProgramScope program(1, number);
    TComponent& owner = *new TComponent(nullptr);
    // Frees the owner on return and on a throw alike, so a refused save leaves nothing open for
    // the next call.
    const auto free = qScopeGuard([&] { owner.Free(); });
    TForm& form = *std::ranges::find(ProgramTable(), number, &TProgramRow::program)->open(owner);
    const auto part = [&](const char* name) { return dynamic_cast<TWinControl*>(form.FindComponent(name)); };
    // Guvenlik is a choice and takes the index of its item; the other fields take text.
    for (const auto& [name, value] : typed)
        if (std::string_view(name) == "Guvenlik")
            part(name)->SetProp("ItemIndex", std::atoi(value));
        else
            part(name)->SetText(value);
    try {
        form.Event([&] { part("Kaydet")->Click(); });
        return true;
    } catch (const EKorvanWarning&) {
        return false;
    }
}

// Gives the first cell of the result. A null reads as "-", which keeps it apart from the empty
// text that concat_ws gives when all its parts are null.
static std::string Value(const char* sql)
{
    const auto found = Database().run(sql);
    return std::string(found->text(0, 0).value_or("-"));
}

// Each service starts with a stored address and stored keys. Then a new address is typed with a
// growing part of the keys: EArsivAdresi alone and with EArsivKimligi is refused, and with
// EArsivAnahtari as well it is saved.
static void Services()
{
    const struct {
        const char *address, *group, *url;
        std::vector<std::pair<const char*, const char*>> keys;  // field, setting
    } cases[] = {{"RaporAdresi", "RAPOR", "WEBNAVIGATORURL", {{"RaporAnahtari", "WEBNAVIGATORAPIKEY"}}},
        {"TahsilatAdresi", "ETAHSILAT", "URL", {{"TahsilatKimligi", "CREDENTIAL"}}},
        {"EArsivAdresi", "GELENEARSIV", "URL", {{"EArsivKimligi", "CLIENT_ID"}, {"EArsivAnahtari", "CLIENT_SECRET"}}},
        {"PazaryeriAdresi", "PAZARYERI", "PAYERURL",
            {{"PazaryeriKimligi", "PAYERCLIENTID"}, {"PazaryeriAnahtari", "PAYERCLIENTSECRET"}}}};
    for (const auto& one : cases) {
        WriteSetting(one.group, one.url, "https://first.example");
        for (const auto& [field, setting] : one.keys)
            WriteSetting(one.group, setting, EncipherSecret("gizli"));
        TTyped typed{{one.address, "https://other.example"}};
        for (const auto& [field, setting] : one.keys) {  // the address alone, then with a part of its keys
            // printf gives a positive count, so the check still fails after it has named the first
            // key that was not typed.
            CHECK(!Saved(973, typed) || !std::printf("%s\n", field));
            typed.emplace_back(field, "yeni");
        }
        // None of the refused saves may have changed the stored address.
        CHECK(NeededSession().Settings().Text(one.group, one.url) == "https://first.example");
        CHECK(Saved(973, typed) && NeededServiceSecret(one.group, one.keys[0].second) == "yeni");
    }
    for (const char* address : {"TahsilatAdresi", "EArsivAdresi", "YurticiAdresi", "UpsAdresi", "PazaryeriAdresi"})
        CHECK(!Saved(973, {{address, "http://plain.example"}}));
    // UpsAdresi was refused with plain http to another host, but takes it for the machine itself.
    CHECK(Saved(973, {{"MobilAdresi", "http://plain.example"}, {"UpsAdresi", "http://127.0.0.1:1"}}));
}

// With an address files of records go to the document service, without one they stay in the database.
static void DocumentService()
{
    // concat_ws leaves out nulls but not empty texts. The bare "0" expected below therefore shows
    // that the address becomes null: an empty one would give "0 " with a blank at the end.
    const char* const kept = "select concat_ws(' ', dokuman, dokumanservisadres) from tblparam where sube_kodu=0";
    CHECK(Saved(973, {{"BelgeAdresi", "https://belge.example"}, {"BelgeAnahtari", "0123456789abcdef"}}));
    CHECK(Value(kept) == "3 https://belge.example" && NeededSession().State().Dokuman == 3
        && NeededServiceSecret("DOKUMAN", "ANAHTAR") == "0123456789abcdef");
    CHECK(Saved(973, {{"BelgeAdresi", ""}}) && Value(kept) == "0" && NeededSession().State().Dokuman == 0);
}

static void AccountsGoWithTheirServer()
{
    // Nulls fall out of the joined text, so it goes from "a b" to "b" to "" as one password after
    // the other is cleared.
    const char* const accounts = "select concat_ws(' ', (select sifre from tblpazaryeriparam where sube_kodu=0),"
                                 " (select malimussifre from tblearsivprm where sube_kodu=0))";
    Database().run("insert into tblpazaryeriparam (sube_kodu, sifre) values (0, 'a')"
                   " on conflict (sube_kodu) do update set sifre = 'a'");
    Database().run("insert into tblearsivprm (sube_kodu, malimussifre) values (0, 'b')"
                   " on conflict (sube_kodu) do update set malimussifre = 'b'");
    CHECK(Saved(973, {{"Sure", "20"}}) && Value(accounts) == "a b");
    // Services() left other.example as the address, so third.example is a change and needs its
    // keys typed again.
    CHECK(Saved(973,
              {{"PazaryeriAdresi", "https://third.example"}, {"PazaryeriKimligi", "x"}, {"PazaryeriAnahtari", "x"}})
        && Value(accounts) == "b");
    CHECK(Saved(973, {{"EArsivAdresi", "https://third.example"}, {"EArsivKimligi", "x"}, {"EArsivAnahtari", "x"}})
        && Value(accounts).empty());
}

static void Mail()
{
    CHECK(Saved(961, {{"Sunucu", "posta.example"}, {"Port", "587"}, {"Guvenlik", "0"}, {"Parola", "gizli"}}));
    // Server, port and security are changed one at a time without Parola, and each change is
    // refused. A new Kullanici alone is saved.
    for (const auto& [field, value] : TTyped{{"Sunucu", "other.example"}, {"Port", "25"}, {"Guvenlik", "2"}})
        CHECK(!Saved(961, {{field, value}}) || !std::printf("%s\n", field));
    CHECK(Saved(961, {{"Kullanici", "ben"}}) && Saved(961, {{"Guvenlik", "1"}, {"Parola", "gizli"}}));
}

int main()
{
    // Locals go in reverse order: the session is out of force before it is destroyed, and the
    // database outlives both.
    const db::TestDatabase database;
    const QTemporaryDir data;
    qputenv("KORVAN_DATA", data.path().toUtf8());
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    Services();
    DocumentService();
    AccountsGoWithTheirServer();
    Mail();
    return failures;
}
