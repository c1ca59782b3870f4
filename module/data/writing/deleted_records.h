// The archive of deleted records: each one whole, as JSON, with the texts by which its list is searched.
#pragma once
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"

struct TDeletedRecord {
    TProgramNo program;       // whose record it was
    QStringList keys, infos;  // up to six each
    QString json;
};
int ArchiveDeletedRecord(const TDeletedRecord& record);  // in the transaction that runs; its key

// The log of all changes is half of a database. Whoever looks into the past takes out what the company keeps no longer.
inline constexpr char PurgeChanges[] =
    "delete from tblkorvanlog where sira < (select extract(epoch from "
    "localtimestamp - make_interval(years => max(saklanacakyil)))"
    " from tbllogparam where saklanacakyil > 0)";

// Who names another document follows its new number, so that it can be restored.
struct TRenamedInDeleted {
    const char* member;  // of the JSON, a text
    QString before, after, customer;
    QStringList programs;
    SqlPiece rows;  // a condition for the others
};
std::string FollowInDeleted(const TRenamedInDeleted& renamed);
