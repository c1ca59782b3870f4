/*
 * Keeps planners apart, copies the schedule before it is replaced, hands out numbers for material
 * plans and changes single columns of them. The copies and the numbers rely on the caller's
 * transaction: the rows of the three tables belong together, and the lock behind a new number
 * lasts only as long as that transaction. TPlanningLock stands apart from this and holds its locks
 * as long as the object lives.
 */
#include "module/mrp/rules/params/backups.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

TPlanningLock::TPlanningLock(const TMRPPlants& plants, const QString& FabrikaKodu)
{
    // Without a filter on one plant every plant gets its own lock, so a run for all factories
    // collides with a run for any single one of them.
    const QStringList factories = plants.IsPlantFilterActive(FabrikaKodu) ? QStringList{FabrikaKodu} : plants.Codes();
    for (const QString& factory : factories) {
        // The company is part of the name, so equal factory codes of two companies do not block
        // each other.
        const std::string name = "planning " + NeededSession().Login().company + ' ' + factory.toStdString();
        locks.push_back(std::make_unique<db::AppLock>(Database(), name, std::try_to_lock));
        if (!locks.back()->Held())
            RaiseWarning(Msg(39000, "Somebody else is planning at the moment. Please try again when that has ended."));
    }
}

static void CopyRows(const std::string& table, const std::string& session)
{
    // The column list comes from the live table, so its tblbck_ twin needs every one of these
    // columns under the same name, and sessionno besides.
    std::string columns;
    for (const db::Column& column : db::CatalogueOf(table)->columns)
        columns += ',' + column.name;
    Database().run(
        "insert into tblbck_" + table + " (sessionno" + columns + ") select $1" + columns + " from tbl" + table,
        {session});
}

void BackupMpsMas()
{
    // If the last copy has 10:00:05 and the clock still says 10:00:05, the new one gets 10:00:06.
    // In an empty table max is null, which greatest ignores, and the clock decides.
    const auto time = Database().run(  // two within a second are told apart
        "select greatest(localtimestamp(0), max(sessionno) + interval '1 second') from tblbck_mpsmas");
    const std::string session(*time->text(0, 0));
    for (const char* table : {"mpsmas", "mpstra", "mpstradetail"})
        CopyRows(table, session);
}

QString NextBackupNumber(const QString& prefix)
{
    constexpr int Length = 15;
    bool isNumber = false;
    prefix.toInt(&isNumber);
    // "42" comes back as 000000000000042 without a query or a lock. An empty prefix is no number
    // and goes on to the search.
    if (prefix.size() >= Length || isNumber)
        return PadLeftChar(prefix, Length, '0');
    // Must come before the query below: two runs that read the highest number at once would both
    // get the same next one. The schema in the key keeps separate schemas from waiting for each
    // other.
    Database().run("select pg_advisory_xact_lock(hashtextextended(current_schema||'bckno',0))");
    // Copies and the log count too, so a number that has left tblmgpmas is not given out again.
    // The pattern lets only digits reach the cast; with no match the answer is 1.
    const auto highest = Database().run(
        "select coalesce(max(substr(number, length($1) + 1)::bigint), 0) + 1 from (select bckno number from tblmgpmas "
        "union all select bckno from tblbck_mgpmas union all select mgpmas_id from tblmrpsipbelgelog) known "
        "where length(number) = 15 and starts_with(number, $1) and substr(number, length($1) + 1) ~ '^[0-9]+$'",
        {prefix.toStdString()});
    const QString next = QString::fromStdString(std::string(*highest->text(0, 0)));
    return prefix + PadLeftChar(next, Length - int(prefix.size()), '0');
}

void UpdateMgpMasField(const TMRPPlants& plants, const QString& FabrikaKodu, const char* FieldName,
    const SqlPiece& Value, bool Backup, const QString& BckNo)
{
    QString condition = plants.PlantCondition(FabrikaKodu).text;
    // The live table is narrowed to one number, and coalesce lets an empty BckNo find rows that
    // hold null as well as empty text. Copies are changed under whatever number they have.
    if (!Backup)
        condition += Sql(" and coalesce(bckno, '') = %1", BckNo);
    Database().run(Sql("update %1 set %2 = %3 where %4", SqlPiece{Backup ? "tblbck_mgpmas" : "tblmgpmas"},
        SqlPiece{FieldName}, Value, SqlPiece{condition})
                       .toStdString());
}
