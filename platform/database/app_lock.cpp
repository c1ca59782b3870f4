#include "platform/database/app_lock.h"
#include "platform/database/errors.h"
#include "platform/database/postgres.h"

db::AppLock::AppLock(TKorvanBaseDbConnection& owner, std::string_view key) : connection(owner), name(Quoted(key))
{
    switch (connection.kind()) {
    case dtMsSQL: {
        const std::string sql = "DECLARE @R INT;EXEC @R=sp_getapplock @Resource=" + name
            + ",@LockMode='Exclusive',@LockOwner='Session',@LockTimeout=10000;SELECT @R";
        const auto answer = connection.run(sql);
        if (const auto code = answer->text(0, 0); !code || code->starts_with('-'))
            throw ELockWaitError("sp_getapplock: " + std::string(code.value_or("NULL")), sql, "55P03");
        break;
    }
    case dtOracle:
        connection.run("DECLARE H VARCHAR2(128);R NUMBER;BEGIN DBMS_LOCK.ALLOCATE_UNIQUE(" + name
            + ",H);R:=DBMS_LOCK.REQUEST(H,DBMS_LOCK.X_MODE,10,FALSE);"
              "IF R NOT IN (0,4) THEN RAISE_APPLICATION_ERROR(-20001,'Oracle-DBMSLock. Error '||R);END IF;END;");
        break;
    default: connection.run("select pg_advisory_lock(hashtextextended(" + name + ",0))");
    }
}

db::AppLock::~AppLock()
{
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
