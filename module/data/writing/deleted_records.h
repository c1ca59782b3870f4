// The archive of deleted records: each one whole, as JSON, with the texts by which its list is searched.
#pragma once
#include "module/core/session/session.h"

struct TDeletedRecord {
    TProgramNo program;       // whose record it was
    QStringList keys, infos;  // up to six each
    QString json;
};
int ArchiveDeletedRecord(const TDeletedRecord& record);  // in the transaction that runs; its key
