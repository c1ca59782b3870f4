// Whoever holds something that others may take when his program dies writes down the number of his connection.
#pragma once
#include "platform/database/sql_text.h"

inline const SqlText kThisConnection(
    {.mssql = "@@SPID", .oracle = "SYS_CONTEXT('USERENV','SID')", .pg = "pg_backend_pid()"});
inline const SqlText kLiveConnections({.mssql = "SELECT session_id FROM sys.dm_exec_sessions",
    .oracle = "SELECT SID FROM V$SESSION",
    .pg = "select pid from pg_stat_activity"});
