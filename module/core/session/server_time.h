// The clock of the database server, in the time zone of this computer: the clock of a computer may be wrong, and that
// of the server is the same for all.
#pragma once
#include "platform/database/connection.h"
#include <QDateTime>

inline QString ServerNow()  // in a statement
{
    return QString("(clock_timestamp() at time zone 'UTC' + interval '%1 s')")
        .arg(QDateTime::currentDateTime().offsetFromUtc());
}

inline QDateTime ServerTime(TKorvanBaseDbConnection& connection)
{
    const auto row = connection.run("select (extract(epoch from clock_timestamp()) * 1000)::bigint");
    return QDateTime::fromMSecsSinceEpoch(std::stoll(std::string(*row->text(0, 0))));
}
