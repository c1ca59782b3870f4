/*
 * Keeps marks in TBLOZHESAP_TEMP that tell who is closing a customer's items, each named after the
 * database connection that set it. Of and FlagAt first delete marks whose connection is gone, so a
 * program that broke off does not block the customer. FlagAt does not report whether it got the
 * mark; that has to be asked for afterwards.
 */
#include "module/banking/engine/open_items/in_use_marks.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/services/service_call.h"

// The server gives the number of a dead connection to later ones, so its start is part of its name. That of other users
// of the server it hides: such a connection counts as the one that made the mark.
static const SqlPiece kLivingConnections{
    "Select pid, pid || '/' || Extract(Epoch From backend_start) As OTURUM From pg_stat_activity"};

// A mark "812/1700" goes when 812 now has another start. Where the start is hidden, OTURUM is
// null, and Coalesce falls back to comparing the number alone.
static std::string DeadMarksGo(const QStringList& customers)
{
    return Sql("Delete From TBLOZHESAP_TEMP M Where CARI_KOD In %1"
               " And Not Exists (Select 1 From (%2) L Where Coalesce(L.OTURUM = M.OTURUM,"
               " L.pid::text = Split_Part(M.OTURUM, '/', 1)))",
        customers, kLivingConnections)
        .toStdString();
}

std::optional<TInUseMark> TInUseMark::Of(const QString& customer)
{
    const std::string statements[] = {DeadMarksGo({customer}),
        Sql("Select M.SSOUSERID, M.KAYITTARIHI, U.KULLANICI_ISIM, U.ISIM_SOYAD From TBLOZHESAP_TEMP M"
            " Left Join TBLKULLANP U On U.SSOUSERID = M.SSOUSERID Where M.CARI_KOD = %1",
            customer)
            .toStdString()};
    // The deletion has to run first, or a dead mark would be reported as a holder. The last result
    // is that of the Select.
    const CachedRows mark(std::move(Database().runMany(statements).back()));
    if (!mark.Found())
        return {};
    return TInUseMark{.Own = mark.Integer("SSOUSERID") == GetSSOUserId(),
        .UserName = mark.Text("KULLANICI_ISIM"),
        .FullName = mark.Text("ISIM_SOYAD"),
        .Since = mark.Date("KAYITTARIHI")};
}

QString TInUseMark::FlagSahibiMetni() const
{
    return QStringList{Msg(5, 642, "Another user is closing this customer's items."),
        Msg(-580, "User name") + " : " + UserName, Msg(-6403, "Full name") + " : " + FullName,
        Msg(-1551, "Date of record") + " : " + DateTimeText(Since)}
        .join("\r\n");
}

void FlagAt(const QStringList& customers)
{
    std::vector<std::string> statements{DeadMarksGo(customers)};
    const int user = GetSSOUserId();
    // The connection that runs the insert names itself, in the form that DeadMarksGo compares
    // later. KARSILIK_HAREKET runs -1, -2, so the marks of one call differ in it.
    for (int i = 0; i < customers.size(); i++)
        statements.push_back(
            Sql("Insert Into TBLOZHESAP_TEMP (CARI_KOD, KARSILIK_HAREKET, KAYITTARIHI, SSOUSERID, OTURUM)"
                " Select %1, %2, LocalTimestamp, %3, OTURUM From (%4) L Where pid = pg_backend_pid()"
                " On Conflict Do Nothing",
                customers[i], -1 - i, user, kLivingConnections)
                .toStdString());
    Database().runMany(statements);
}

void FlagOff(const QStringList& customers, bool ofEverybody)
{
    // With ofEverybody the condition on the user falls away, and marks of other users go too.
    const QString own = ofEverybody ? QString() : Sql(" And SSOUSERID = %1", GetSSOUserId());
    Database().run(Sql("Delete From TBLOZHESAP_TEMP Where CARI_KOD In %1%2", customers, SqlPiece{own}).toStdString());
}

bool IsInUse(const QStringList& customers)
{
    // One mark among the customers is enough, from whichever connection of the user.
    const QString own = Sql(
        "Select 1 From OZHESAP_TEMP Where CARI_KOD In %1 And SSOUSERID = %2", customers, GetSSOUserId());
    return Database().run(own.toStdString())->rows() > 0;
}
