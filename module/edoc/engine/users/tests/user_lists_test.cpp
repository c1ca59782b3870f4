/*
 * Refreshes the registered users from made-up files and from a loopback web service, and compares
 * what the tables hold afterwards with short texts. A test puts known users into tblefatcari with
 * StartWith, offers a list, runs the refresh and reads the result back through UsersIn. Refused
 * lists must leave the table as it was. Mismatches add to a failure count, which main returns as
 * the exit code.
 */
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/engine/users/user_lists.h"
#include "module/ui/services/tests/test_services.h"
#include "platform/system/files.h"

namespace {
struct TUserListFiles {
    explicit TUserListFiles(const TTwoCompanies& companies) : folder(companies.authority.filePath("users/"))
    {
        GetUserListFacade().UserListFolder();  // which makes it
    }
    // Users as "number alias title active", parted by "|".
    void Write(const char* file, const QString& users) const
    {
        // "1 a Ada E" becomes seven fields: 1, a, Ada, OZEL, 2021-03-04, 0 and E. Four words are
        // needed for a user, so a title has no spaces; an empty text writes an empty file.
        QByteArray text;
        for (const QString& user : users.split('|', Qt::SkipEmptyParts)) {
            const QStringList part = user.split(' ');
            text += (QStringList{part[0], part[1], part[2], "OZEL", "2021-03-04", "0", part[3]}.join("-|@@|-") + '\n')
                        .toUtf8();
        }
        WriteWholeFile(folder + file, text);
    }
    void Invoices(const QString& users) const { Write("GIBUserList_EFat.txt", users); }
    void Waybills(const QString& users) const { Write("GIBUserList_EIrs.txt", users); }
    const QString folder;
};
}

// As the files: "number alias title active", then the profile.
static QString UsersIn(const char* table)
{
    return Cells(QString("select identifier, alias, title, aktif, profileid from %1 order by 1, 2").arg(table));
}

static void StartWith(const char* users)
{
    edoc::Run("delete from tblefatcari");
    edoc::Run("delete from tbleirscari");
    // The type and the date are those that TUserListFiles writes, so a user with the same words in
    // both counts as unchanged. The sixth word is optional and goes to c_yedek1, where E marks one
    // made passive by hand.
    for (const QString& user : QString(users).split('|')) {
        const QStringList part = user.split(' ');
        edoc::Run("insert into tblefatcari (identifier, alias, title, efattype, tarih, aktif, profileid, c_yedek1) "
                  "values ($1, $2, $3, 'OZEL', '2021-03-04', $4, $5::text::int, $6)",
            {part[0], part[1], part[2], part[3], part[4], part.value(5)});
    }
}

static void FromTheFiles(const TUserListFiles& files)
{
    // In the third case mailbox a has gone while its taxpayer is still listed, so the row is
    // deleted; A is new and takes profile 1 from the taxpayer's old rows; b only changes its
    // title. In the second case taxpayer 1 is not listed at all, so his row stays and turns to H.
    static const struct {
        const char *what, *setting, *before, *listed, *after;
    } cases[] = {{"nothing is new", nullptr, "1 a Ada E 1", "1 a Ada E", "1 a Ada E 1"},
        {"a newcomer, and one who left", nullptr, "1 a Ada E 0", "2 b Bora E", "1 a Ada H 0|2 b Bora E 0"},
        {"another mailbox and title; his profile stays", nullptr, "1 a Ada E 1|1 b Ada E 1", "1 A Ada E|1 b Adalar E",
            "1 A Ada E 1|1 b Adalar E 1"},
        {"a passive one stays passive", nullptr, "1 a Ada H 0", "1 a Ada E|1 b Ada E", "1 a Ada H 0|1 b Ada H 0"},
        {"all come back", "1", "1 a Ada H 0 E|2 b Bora H 0", "1 a Ada E|2 b Bora E", "1 a Ada E 0|2 b Bora E 0"},
        {"but those made passive by hand", "2", "1 a Ada H 0 E|2 b Bora H 0", "1 a Ada E|2 b Bora E",
            "1 a Ada H 0|2 b Bora E 0"},
        {"a line that stands twice", nullptr, "3 c Can E 0", "1 a Ada E|1 a Ada E|3 c Can E",
            "1 a Ada E 0|3 c Can E 0"},
        {"an empty list", nullptr, "1 a Ada E 0", "", "1 a Ada E 0"}};
    for (const auto& each : cases) {
        StartWith(each.before);
        if (each.setting)
            WriteSetting("EFATURA", "PASIFMUKELLEFGUNCELLE", each.setting);
        files.Invoices(each.listed);
        // One waybill user keeps the refresh from being refused in the case of the empty invoice
        // list, since only two empty lists raise.
        files.Waybills("9 w Waybill E");
        GibKullaniciListesiGuncelle();
        if (const QString found = UsersIn("tblefatcari"); found != each.after)
            std::printf("%s: %s\n", each.what, qPrintable(found)), failures++;
        RemoveSetting("EFATURA", "PASIFMUKELLEFGUNCELLE");
    }

    // Made passive by hand, he stays so with a new mailbox, however often the list comes.
    WriteSetting("EFATURA", "PASIFMUKELLEFGUNCELLE", "2");
    StartWith("1 a Ada H 0 E");
    files.Invoices("1 b Ada E");
    files.Waybills("1 w Ada E|2 x Bora E");
    GibKullaniciListesiGuncelle();
    // The second run finds mailbox b instead of a. He stays passive only because the first run
    // carried the E in c_yedek1 over to the new row.
    GibKullaniciListesiGuncelle();
    CHECK_SAME(UsersIn("tblefatcari"), "1 b Ada H 0");
    CHECK_SAME(UsersIn("tbleirscari"), "1 w Ada H 0|2 x Bora E 0");
    // This table holds the list as it came, so the user is still active here.
    CHECK_SAME(UsersIn("logefatcari"), "1 b Ada E 0");
    RemoveSetting("EFATURA", "PASIFMUKELLEFGUNCELLE");
}

static void AFailureChangesNothing(const TUserListFiles& files)
{
    StartWith("1 a Ada E 0");
    files.Invoices("2 b Bora E");
    files.Waybills("");
    // Cut within the third field, so the line is refused before it reaches the database. The next
    // text has all seven fields and fails on the word in place of the date.
    WriteWholeFile(files.folder + "GIBUserList_EIrs.txt", "3-|@@|-c-|@@|-Ca");
    CHECK(RefusalOf(GibKullaniciListesiGuncelle).contains("1. satır"));
    WriteWholeFile(files.folder + "GIBUserList_EIrs.txt", "3-|@@|-c-|@@|-Can-|@@|-OZEL-|@@|-dün-|@@|-0-|@@|-E\n");
    CHECK(RefusalOf(GibKullaniciListesiGuncelle).startsWith("Efatura Cari Güncellemesi Yapılamadı! "));
    files.Invoices("");
    files.Waybills("");
    CHECK(RefusalOf(GibKullaniciListesiGuncelle).contains("boş"));
    CHECK_SAME(UsersIn("tblefatcari"), "1 a Ada E 0");
}

static QByteArray UserElement(const char* number, const char* alias)
{
    return QByteArray("<User><Identifier>") + number + "</Identifier><Alias>" + alias
        + "</Alias><Title>A &amp; B</Title><Type>Özel</Type><RegisterTime>2020-01-31T10:20:30</RegisterTime></User>";
}

static void FromTheService()
{
    const QByteArray users = UserElement("1", "a") + UserElement("2", "c") + UserElement("4", "d");
    const auto serve = [&](QByteArray xml) { return [=](const THttpRequest&) { return THttpReply{200, {}, xml}; }; };
    const auto refusal = [&](const QByteArray& xml) {
        // The service lives only as long as this call, so its address is written to the setting
        // each time.
        const TLoopbackHttp service(serve(xml));
        WriteSetting("EFATURA", "KULLANICILISTEURL", service.Url(""));
        return RefusalOf(RefreshRegisteredUsers);
    };
    WriteSetting("FATURA", "CARIGUNCELLEDEFAULT", "1");
    // This must run before the first call of refusal, which fills in the address whose absence is
    // tested here.
    CHECK(RefusalOf(RefreshRegisteredUsers).contains("EFATURA / KULLANICILISTEURL"));
    StartWith("1 a Ada E 1|2 b Bora H 0|3 c Can E 0");
    const QString before = UsersIn("tblefatcari");
    // In turn: a root that is not closed, a list without users, text that is not XML, a document
    // type declaration, and a user with one field out of five.
    for (const QByteArray& broken : {QByteArray("<L>" + users), QByteArray("<L/>"), QByteArray("no XML"),
             QByteArray("<!DOCTYPE L [<!ENTITY e 'x'>]><L>" + users + "</L>"),
             QByteArray("<L><User><Identifier>1</Identifier></User></L>")})
        CHECK(refusal(broken) != "none");
    CheckServiceFaults(
        serve("<L>" + users + "</L>"),
        [](const TLoopbackHttp& service, TServiceFault) {
            WriteSetting("EFATURA", "KULLANICILISTEURL", service.Url(""));
            RefreshRegisteredUsers();
            return QString();
        },
        "eksik");
    CHECK_SAME(UsersIn("tblefatcari"), before);

    CHECK_SAME(refusal("<L><Note/>" + users + "</L>"), "none");
    // User 1 keeps the title Ada, because this source does not update mailboxes that the table
    // knows. Mailbox b gives way to c, which inherits H from it; 3 is no longer listed and goes; 4
    // is new and gets profile 0.
    CHECK_SAME(UsersIn("tblefatcari"), "1 a Ada E 1|2 c A & B H 0|4 d A & B E 0");
}

int main()
{
    const TTwoCompanies companies;
    const TUserListFiles files(companies);
    FromTheFiles(files);
    AFailureChangesNothing(files);
    FromTheService();
    return failures;
}
