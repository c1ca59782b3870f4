/*
 * Takes and gives back a named lock that the database server keeps for the session, in the words
 * of SQL Server, Oracle or, for other kinds, PostgreSQL. Both constructors go through Take, which
 * sets "held" or throws. The destructor releases on the same connection, so that has to outlive
 * the lock. Commits and rollbacks in between do not end it.
 */
#include "platform/database/app_lock.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"

db::AppLock::AppLock(TKorvanBaseDbConnection& owner, std::string_view key) : connection(owner), name(Quoted(key))
{
    Take(true);
}

db::AppLock::AppLock(TKorvanBaseDbConnection& owner, std::string_view key, std::try_to_lock_t)
    : connection(owner), name(Quoted(key))
{
    Take(false);
}

void db::AppLock::Take(bool wait)
{
    switch (connection.kind()) {
    case dtMsSQL: {
        const std::string sql = "DECLARE @R INT;EXEC @R=sp_getapplock @Resource=" + name
            + ",@LockMode='Exclusive',@LockOwner='Session',@LockTimeout=" + (wait ? "10000" : "0") + ";SELECT @R";
        const auto answer = connection.run(sql);
        const auto code = answer->text(0, 0);
        // Codes from 0 up mean granted: "0" and "1" hold, "-1" and "-3" do not, and neither does a
        // NULL.
        held = code && !code->starts_with('-');
        if (!held && (wait || code != "-1"))  // -1: somebody has it
            throw ELockWaitError("sp_getapplock: " + std::string(code.value_or("NULL")), sql, "55P03");
        break;
    }
    case dtOracle:
        try {
            connection.run("DECLARE H VARCHAR2(128);R NUMBER;BEGIN DBMS_LOCK.ALLOCATE_UNIQUE(" + name
                + ",H);R:=DBMS_LOCK.REQUEST(H,DBMS_LOCK.X_MODE," + (wait ? "10" : "0")
                + ",FALSE);"
                  "IF R NOT IN (0,4) THEN RAISE_APPLICATION_ERROR(-20001,'Oracle-DBMSLock. Error '||R);END IF;END;");
            // Reached only when the block raised nothing: R was 0, or 4 for a lock that this
            // session has already.
            held = true;
        } catch (const EKorDataBaseError& error) {
            const bool taken = std::string_view(error.what()).find("DBMSLock. Error 1") != std::string_view::npos;
            if (wait || !taken)
                throw;
        }
        break;
    default:
        if (wait)
            connection.run("select pg_advisory_lock(hashtextextended(" + name + ",0))");
        // The condition gives one row when the lock was got and none otherwise. After waiting it
        // is not asked again: PostgreSQL counts each taking, and the destructor gives back one.
        held = wait || connection.run("select 1 where pg_try_advisory_lock(hashtextextended(" + name + ",0))")->rows();
    }
}

db::AppLock::~AppLock()
{
    if (!held)
        return;
    try {
        switch (connection.kind()) {
        case dtMsSQL: connection.run("EXEC sp_releaseapplock @Resource=" + name + ",@LockOwner='Session'"); break;
        case dtOracle:
            connection.run("DECLARE H VARCHAR2(128);R NUMBER;BEGIN DBMS_LOCK.ALLOCATE_UNIQUE(" + name
                + ",H);R:=DBMS_LOCK.RELEASE(H);END;");
            break;
        default: connection.run("select pg_advisory_unlock(hashtextextended(" + name + ",0))");
        }
    } catch (const EKorDataBaseError&) {  // the connection is gone, and the lock with it
    }
}
