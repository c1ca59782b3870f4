/*
 * Brings lists of registered users into tblefatcari and tbleirscari, from two files or from a web
 * service. Either way a work table is filled first, through TUserRows; TakeUserList then compares
 * it with the table in use and changes the rows that differ. RefreshAtOnce puts loading and
 * comparing into one transaction, so that an exception on the way undoes both.
 * RefreshRegisteredUsers chooses the source by a setting, and the scheduled job goes through it
 * too. CountRegisteredUsers reads the result.
 */
#include "module/edoc/engine/users/user_lists.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/rows.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "module/ui/services/service_call.h"
#include "platform/system/xml.h"
#include <QBuffer>
#include <QDir>
#include <QFile>
#include <QScopeGuard>
#include <QTemporaryFile>
#include <QUuid>
#include <QXmlStreamReader>

// A static object, so the job exists from the start of the program. A refresh that fails leaves by
// its exception, and the message is returned only after success.
static const TPredefinedJob refreshJob(23, 30403, {1, 85}, [](const TSchedulerTask&, const QDateTime&) {
    RefreshRegisteredUsers();
    return Msg(30415, "The registered users are up to date.");
});

namespace {
// The order is a contract: the fields of a file line stand in it, and ReadUserElement fills the
// cells by these positions, with 5 for profileid and 6 for aktif.
const std::string kUserColumns[] = {"identifier", "alias", "title", "efattype", "tarih", "profileid", "aktif"};
constexpr size_t kUserFields = std::size(kUserColumns);

void TakeText(db::Cell& cell, QByteArrayView text)
{
    // Empty text becomes null, which TakeUserList relies on when it drops users without identifier
    // or alias. Otherwise the cell's string is reused, which spares an allocation for each user.
    if (text.isEmpty())
        cell.reset();
    else if (cell)
        cell->assign(text.data(), size_t(text.size()));
    else
        cell.emplace(text.data(), size_t(text.size()));
}

// Rows on their way into a table. They go in blocks, so that memory does not grow with the list.
class TUserRows {
public:
    // The rows are allocated once and used again after each write. A row from Next may still hold
    // an earlier user's texts, so whoever fills it must set all seven cells.
    explicit TUserRows(const char* table) : table(table), block(20'000, std::vector<db::Cell>(kUserFields)) {}
    std::vector<db::Cell>& Next()
    {
        // A full block is written only when another row is asked for: the 20,001st user sends off
        // the first 20,000. The last block therefore needs a call of Write by the loader, as no
        // destructor does it.
        if (used == block.size())
            Write();
        return block[used++];
    }
    void Write() { Database().insertMany(table, kUserColumns, std::span(block).first(std::exchange(used, 0))); }
private:
    const char* const table;
    std::vector<std::vector<db::Cell>> block;
    size_t used = 0;
};

// ---- The authority's files: a user a line

bool SplitUserLine(QByteArrayView line, std::vector<db::Cell>& fields)
{
    static constexpr QByteArrayView separator("-|@@|-");
    for (size_t field = 0; field < kUserFields; ++field) {
        const qsizetype end = line.indexOf(separator);
        // Seven fields need exactly six separators. With two, the third field finds none although
        // it is not the last, and the line is refused; with seven, the last field still finds one,
        // and it is refused as well.
        if ((end < 0) != (field == kUserFields - 1))
            return false;
        TakeText(fields[field], end < 0 ? line : line.first(end));
        if (end >= 0)
            line = line.sliced(end + separator.size());
    }
    return true;
}

void LoadUserFile(const QString& path, const char* table)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        RaiseWarning(path + ": " + file.errorString());
    TUserRows rows(table);
    for (int number = 1; !file.atEnd(); ++number) {
        const QByteArray line = file.readLine();
        // Trimming takes the line end off, which would otherwise stick to the last field. The view
        // points into line, which has to outlive it.
        const QByteArrayView text = QByteArrayView(line).trimmed();
        // Blank lines are counted but take no row, because Next is called only for a line with
        // text. The number in the message is thus the one an editor shows.
        if (!text.isEmpty() && !SplitUserLine(text, rows.Next()))  // it was cut on its way
            RaiseWarning(Msg(30416, "Line %2 of %1 is no registered user.").arg(file.fileName()).arg(number));
    }
    rows.Write();
}

// ---- The maker's service: <User> elements, of which there are too many for a tree

void ReadUserElement(QXmlStreamReader& xml, std::vector<db::Cell>& fields)
{
    // These five stand in the order of the first five columns, so the index of a name is also the
    // index of its cell. Other elements are skipped with their contents.
    static const QStringList names = {"Identifier", "Alias", "Title", "Type", "RegisterTime"};
    size_t found = 0;
    while (xml.readNextStartElement()) {
        const qsizetype field = names.indexOf(xml.name());
        if (field < 0) {
            xml.skipCurrentElement();
            continue;
        }
        QString text = xml.readElementText(QXmlStreamReader::SkipChildElements);
        // 2020-01-31T10:20:30 is stored as 2020-01-31.
        if (names[field] == "RegisterTime")
            text = text.section('T', 0, 0);
        else if (names[field] != "Type")
            text = text.left(200).trimmed();
        TakeText(fields[size_t(field)], text.toUtf8());
        ++found;
    }
    // The error is raised on the reader itself: it ends the loop in LoadUserXml, which then
    // refuses the whole list instead of leaving out one user.
    if (!xml.hasError() && found != size_t(names.size()))
        xml.raiseError("User");
    // The service tells neither profile nor state, so a user starts as 0 and E. TakeUserList
    // replaces them where the table knows the taxpayer as commercial or passive.
    fields[5] = "0";
    fields[6] = "E";
}

void LoadUserXml(QFileDevice& list, const char* table)
{
    const auto refuse = [](const QString& reason) {
        RaiseWarning(Msg(30417, "The list of registered users did not arrive whole:") + ' ' + reason);
    };
    // The byte array made from the mapping does not copy it, so the file must stay open while it
    // is read. A failed mapping, as of an empty file, becomes an empty text.
    const uchar* mapped = list.map(0, list.size());  // not in memory at once
    QByteArray text = QByteArray::fromRawData(reinterpret_cast<const char*>(mapped), mapped ? list.size() : 0);
    try {
        text = PlainXml(text);
    } catch (const EXmlError& error) {
        refuse(QString::fromUtf8(error.what()));
    }
    QBuffer plain(&text);
    plain.open(QIODevice::ReadOnly);
    QXmlStreamReader xml(&plain);
    TUserRows rows(table);
    while (!xml.atEnd())
        if (xml.readNext() == QXmlStreamReader::StartElement && xml.name() == u"User")
            ReadUserElement(xml, rows.Next());
    // Covers bad XML, a text that ends too early and the error raised for an incomplete user.
    // Blocks already written go when the caller's transaction is rolled back.
    if (xml.hasError())
        refuse(xml.errorString());
    rows.Write();
}

// ---- From the list into the table

enum class TUnlisted { Passive, Deleted };

static const TSpecialParam passiveTaxpayers{"EFATURA", "PASIFMUKELLEFGUNCELLE", 43953,
    "Taxpayers that a user made passive come back with the next", TSpecialParam::Text};

// A taxpayer whom a user made passive stays so, unless the setting says otherwise.
QString StaysPassive(TUnlisted unlisted)
{
    // The answer is a piece of SQL that takes the place of STAYS. For the files, "1" in the
    // setting brings back everybody who is listed; another value that switches it on keeps only
    // those with E in c_yedek1 passive.
    if (unlisted == TUnlisted::Deleted || !passiveTaxpayers.IsOn())
        return "true";
    return passiveTaxpayers.Value() == "1" ? "false" : "c_yedek1 = 'E'";
}

// False: the list is empty, and the table stays as it is.
bool TakeUserList(const QString& list, const QString& table, TUnlisted unlisted)
{
    // The replacement minds upper and lower case, so "listed" and "user_changes" in the statements
    // are left alone while LIST and USERS are filled in.
    const auto run = [&](QString sql) {
        edoc::Run(sql.replace("LIST", list).replace("USERS", table).replace("STAYS", StaysPassive(unlisted)));
    };
    if (!edoc::Read("select 1 from " + list + " limit 1").Found())
        return false;
    run("analyze LIST");
    // The files call this twice in one transaction, and "on commit drop" acts only at its end, so
    // the second call would meet the table of the first.
    run("drop table if exists user_changes");
    // The marks are collected per taxpayer, so a new mailbox inherits profile 1 and the passive
    // state from the old ones. The full join leaves three kinds of row: listed but not known,
    // known but not listed, and both with a difference. "is distinct from" lets two nulls count as
    // equal, so unchanged rows with empty fields stay out.
    run("create temporary table user_changes on commit drop as "
        "with marks as (select identifier, bool_or(profileid = 1) commercial, bool_or(aktif = 'H' and STAYS) passive, "
        "max(c_yedek1) filter (where aktif = 'H') by_hand from USERS where profileid = 1 or aktif = 'H' group by 1), "
        "listed as (select l.identifier, alias, title, efattype, tarih, "
        "case when commercial then 1 else profileid end profileid, case when passive then 'H' else aktif end aktif, "
        "case when passive then by_hand end c_yedek1 from LIST l left join marks using (identifier) "
        "where l.identifier is not null and alias is not null) "
        "select coalesce(l.identifier, u.identifier) identifier, coalesce(l.alias, u.alias) alias, l.title, "
        "l.efattype, l.tarih, l.profileid, l.aktif, l.c_yedek1, l.identifier is not null listed, "
        "u.identifier is not null known from listed l full join USERS u on u.identifier = l.identifier "
        "and u.alias = l.alias where l.identifier is null or u.identifier is null "
        "or (l.title, l.efattype, l.tarih, l.profileid, l.aktif) "
        "is distinct from (u.title, u.efattype, u.tarih, u.profileid, u.aktif)");
    run("analyze user_changes");  // else the server walks through all users for each step

    // A mailbox that has gone, of a taxpayer who has others, or of one who has left.
    const QString gone = "using user_changes c where not listed and (u.identifier, u.alias) = (c.identifier, c.alias)";
    // For the files, a mailbox goes only if its taxpayer is still listed under another one. The
    // rows of a taxpayer who has left are kept for the update below, which makes them passive.
    run("delete from USERS u " + gone
        + (unlisted == TUnlisted::Deleted ? "" : " and u.identifier in (select identifier from LIST)"));
    // A mailbox that stands twice in the list is twice in user_changes; the conflict clause lets
    // the second pass.
    run("insert into USERS (identifier, alias, title, efattype, tarih, profileid, aktif, c_yedek1) select identifier, "
        "alias, title, efattype, tarih, profileid, aktif, c_yedek1 from user_changes where not known "
        "on conflict do nothing");
    if (unlisted == TUnlisted::Deleted)  // this list is older: what it still names stays as the table has it
        return true;
    run("update USERS u set aktif = 'H' from user_changes c "
        "where not listed and (u.identifier, u.alias) = (c.identifier, c.alias) and u.aktif is distinct from 'H'");
    // On the right side u.aktif is still the old value, though the same statement sets it. That is
    // how a return from H to E is recognised, which puts H into c_yedek1 and empties d_yedek7.
    run("update USERS u set title = c.title, efattype = c.efattype, tarih = c.tarih, profileid = c.profileid, "
        "aktif = c.aktif, c_yedek1 = case when u.aktif = 'H' and c.aktif = 'E' then 'H' else u.c_yedek1 end, "
        "d_yedek7 = case when u.aktif = 'H' and c.aktif = 'E' then null else u.d_yedek7 end "
        "from user_changes c where listed and known and (u.identifier, u.alias) = (c.identifier, c.alias)");
    return true;
}

void RefreshAtOnce(const std::function<void()>& work)
{
    try {
        db::Transaction transaction(Database());
        // The lock comes before any work and is released by the end of the transaction, however it
        // ends. A second refresh waits here and then compares with the finished result of the
        // first.
        edoc::Run("select pg_advisory_xact_lock(hashtext('registered users'))");  // of all companies
        work();
        transaction.commit();
    } catch (const std::runtime_error& error) {
        RaiseWarning(QString("Efatura Cari Güncellemesi Yapılamadı! ") + error.what());
    }
}

// Called inside the transaction, so the exception also takes back the truncation and the loading,
// as the message promises.
void RaiseForEmptyList() { RaiseWarning(Msg(30418, "The list of registered users is empty. Nothing was changed.")); }

void LogUserRefresh(const char* step)
{
    WriteInternalLog("TBLEFATCARI",
        QString(" DetayLog | %1 kullanıcısı tarafından Online Efatura Güncelleme işlemi %2.")
            .arg(NeededSession().State().KorvanUserName, step));
}
}

void OnlineEfatCariGuncelle()
{
    const QString address = NeededServiceSetting("EFATURA", "KULLANICILISTEURL");
    LogUserRefresh("başlatıldı");
    // The closing entry is written on every way out of the function, also after a failure. Both
    // entries lie outside the transaction.
    const auto end = qScopeGuard([] { LogUserRefresh("bitirildi"); });
    QTemporaryFile list;  // it has a million users
    if (!list.open())
        RaiseWarning(list.fileName() + ": " + list.errorString());
    // Downloading before the transaction keeps the lock free while the network is slow. The fresh
    // identifier makes each address unique, so that a cache on the way has no stored answer for
    // it; the reply may have up to 1 GiB.
    const THttpReply reply = CallService(
        {.Url = address + "/korvanhata/EFaturaKullanicilari.php?ts=" + QUuid::createUuid().toString(),
            .MaxReplySize = 1 << 30,
            .Into = &list});
    if (!reply.Ok())
        throw EServiceStatus(reply);
    list.seek(0);
    RefreshAtOnce([&] {
        edoc::Run("create temporary table listed_users (like logefatcari) on commit drop");
        LoadUserXml(list, "listed_users");
        if (!TakeUserList("listed_users", "tblefatcari", TUnlisted::Deleted))
            RaiseForEmptyList();
    });
}

void GibKullaniciListesiGuncelle()
{
    const QDir folder(GetUserListFacade().UserListFolder());
    RefreshAtOnce([&] {
        // Rolled back with the rest on failure. After a success the table keeps the invoice list
        // as it came, until the next refresh.
        edoc::Run("truncate logefatcari");
        LoadUserFile(folder.filePath("GIBUserList_EFat.txt"), "logefatcari");
        edoc::Run("create temporary table listed_waybill_users (like logefatcari) on commit drop");
        LoadUserFile(folder.filePath("GIBUserList_EIrs.txt"), "listed_waybill_users");

        const bool invoices = TakeUserList("logefatcari", "tblefatcari", TUnlisted::Passive);
        const bool waybills = TakeUserList("listed_waybill_users", "tbleirscari", TUnlisted::Passive);
        // Both lists were taken before this test, so an empty one does not hold up the other. Only
        // two empty ones are refused.
        if (!invoices && !waybills)
            RaiseForEmptyList();
        // Whoever has a passive row for invoices becomes passive for waybills. It has to follow
        // both lists, because taking the waybill list may just have set him to E.
        edoc::Run("update tbleirscari set aktif = 'H' where aktif is distinct from 'H' "
                  "and identifier in (select identifier from tblefatcari where aktif = 'H')");
    });
}

TRegisteredUsers CountRegisteredUsers(bool forWaybills)
{
    const QString listed = QString(forWaybills ? "tbleirscari" : "tblefatcari") + " where aktif = 'E'";
    // A taxpayer with several mailboxes counts once. The left join keeps customers without a row
    // in casabitek, who can still match by vergi_numarasi.
    const CachedRows counts = edoc::Read("select (select count(distinct identifier) from " + listed
        + ") as listed, (select count(*) from casabit c left join casabitek e on e.cari_kod = c.cari_kod where exists"
          " (select 1 from "
        + listed + " and identifier in (c.vergi_numarasi, e.tckimlikno))) as customers");
    return {counts.Integer("LISTED"), counts.Integer("CUSTOMERS")};
}

static const TSpecialParam refreshesOneByOne{
    "FATURA", "CARIGUNCELLEDEFAULT", 43954, "The list of registered users comes whole from the web service"};

void RefreshRegisteredUsers() { refreshesOneByOne.IsOn() ? OnlineEfatCariGuncelle() : GibKullaniciListesiGuncelle(); }
