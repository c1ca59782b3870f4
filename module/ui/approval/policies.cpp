/*
 * Puts row policies on Oracle tables and takes them off. PolicyProcess picks the tables by kind
 * and sends each one through DropPolicy and, for adding, through AddPolicy. Both build the
 * policy's name the same way, so WFPLC_ and KASA give WFPLC_KASA, and both send their SQL through
 * RunOnOracle, which refuses another database before anything is run.
 */
#include "module/ui/approval/policies.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/database/connection.h"

static std::unique_ptr<db::Result> RunOnOracle(TKorvanBaseDbConnection& connection, const QString& sql)
{
    if (connection.kind() != dtOracle)
        RaiseWarning(Msg(38003, "Approval policies exist only on Oracle."));
    return connection.run(sql.toStdString());
}

void AddPolicy(const QString& TableName, TKorvanBaseDbConnection& connection, const QString& PolicyHeader)
{
    RunOnOracle(connection,
        Sql("BEGIN DBMS_RLS.ADD_POLICY(SYS_CONTEXT('USERENV', 'SESSION_USER'), %1, %2,"
            " SYS_CONTEXT('USERENV', 'SESSION_USER'), 'WFPOLICY', 'SELECT'); END;",
            TableName, QString(PolicyHeader + TableName)));
}

void DropPolicy(const QString& TableName, TKorvanBaseDbConnection& connection, const QString& PolicyHeader)
{
    const QString policy = PolicyHeader + TableName;
    // Oracle raises an error when a policy to be dropped does not exist, so the catalogue is asked
    // first.
    if (RunOnOracle(connection, Sql("SELECT POLICY_NAME FROM USER_POLICIES WHERE POLICY_NAME=%1", policy))->rows())
        RunOnOracle(connection,
            Sql("BEGIN DBMS_RLS.DROP_POLICY(SYS_CONTEXT('USERENV', 'SESSION_USER'), %1, %2); END;", TableName, policy));
}

static QStringList PolicyTables(TModulKind kind)
{
    switch (kind) {
    case TModulKind::FixedAssets: return {"DEMIRMAS"};
    case TModulKind::Personnel: return {};
    case TModulKind::Commerce: break;
    }
    return {"STSABIT", "CASABIT", "MUPLAN", "FATUIRS", "STHAR", "CAHAR", "MUHAGEC", "KASA", "SSATIRAC", "SERITRA",
        "SIPAMAS", "SIPATRA", "MCEK", "MSEN", "BCEK", "BSEN", "BNKHESTRA", "TEKLIFMAS", "TEKLIFTRA", "BNKHESSABIT",
        "BNKLOGTRA", "STHAR_EKR", "ISEMRI", "STOKFIAT", "BNKODEEMIR", "CARISK", "DEKOMAS", "DEKOTRA", "STOKFIAT",
        "ESNSTMAS", "STOKURM", "BKMTALEP", "KULHAKDEVIR", "MASRAFMAS", "MASRAFTRA", "FONSABIT", "FONMAS", "FONTRA",
        "SOZLESMEMAS"};
}

void PolicyProcess(TWFPLCProcessType process, TKorvanBaseDbConnection& connection, TModulKind kind)
{
    for (const QString& table : PolicyTables(kind)) {
        // Adding drops first as well, because Oracle refuses a second policy of the same name on a
        // table. That also lets STOKFIAT stand twice in the list.
        DropPolicy(table, connection, "WFPLC_");
        if (process == wfPlcAdd)
            AddPolicy(table, connection, "WFPLC_");
    }
}
