/*
 * Brings the reference keys of vouchers up to date through a stored procedure, with the state in
 * DEKONTUPDATERESULT deciding whether there is anything to do. Table and procedure are checked
 * first, then the state is read and the user asked if the caller wants that. The procedure and,
 * outside PostgreSQL, the creation of a guard trigger share one transaction.
 */
#include "module/data/writing/voucher_keys.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/writing/procedure_call.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include "platform/ui/questions.h"

// Older programs wrote keys with "é"; these keep them out afterwards. None of those programs ran on PostgreSQL.
static const char* const MssqlGuard =
    " CREATE TRIGGER KTR_DEKOTRA_IU ON TBLDEKOTRA  FOR INSERT,UPDATE  AS  BEGIN  DECLARE @IND SMALLINT "
    " SELECT @IND=COUNT(*) FROM INSERTED  WHERE CHARINDEX('é',ENTEGREFKEY)>0 "
    " IF (@IND>0) BEGIN  RAISERROR (%1, 16, 1)  ROLLBACK RETURN END  END";
// Looks at each row before it is written, while the SQL Server trigger counts over all changed
// rows afterwards and rolls back.
static const char* const OracleGuard =
    " CREATE OR REPLACE TRIGGER KTR_DEKOTRA_IU BEFORE INSERT OR UPDATE ON TBLDEKOTRA "
    " REFERENCING NEW AS NEW FOR EACH ROW  BEGIN  IF   (INSTR(:NEW.ENTEGREFKEY,'é')>0) THEN "
    " RAISE_APPLICATION_ERROR(-20000,%1); END IF;End;";

void EnsureDekontRefKeyUpdate(bool ask)
{
    constexpr int Done = 2, Yes = 6;
    const char *const table = "DEKONTUPDATERESULT", *const procedure = "KSP_DEKONTENREFKEYUPDATE";
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const auto need = [](bool there, const char* name) {
        if (!there)
            RaiseWarning(Msg(255, 4454, "The database lacks %s").replace("%s", name));
    };
    need(db::TableExists(database, table), table);
    // PostgreSQL keeps unquoted names in lower case, and TKSPCall sends the name that way too.
    // Only a function on the search path counts, as the call names no schema.
    need(database.run("select 1 from pg_proc where proname=lower($1) and pg_function_is_visible(oid)", {procedure})
             ->rows(),
        procedure);
    TXQuery row;
    const bool begun = row.RecSQL("SELECT UPRESULT FROM DEKONTUPDATERESULT");
    const int state = begun ? row.Fields(0).AsInteger() : 0;
    // An empty table counts as state 0 and gets its row now, outside the transaction below, so the
    // row stays when the user declines.
    if (!begun)
        database.run("insert into dekontupdateresult values (0)");
    if (state == Done)
        return;
    if (ask
        && ShowMessageDialog(
               Msg(255, 4456, "The reference keys of the vouchers") + ' ' + Msg(255, 4457, "Update them now?"), mkYesNo)
            != Yes)
        RaiseWarning("Entegre referans anahtarı güncelleme işlemi iptal edildi.");
    db::Transaction all(database);
    TKSPCall call;
    call.ProcedureName = procedure;
    call.Run();
    // Only a start from state 0 creates the trigger: CREATE TRIGGER on SQL Server fails if it
    // already exists.
    if (const TDataBaseType kind = NeededSession().Login().kind; state == 0 && kind != dtPostgreSQL)
        database.run(
            Sql(kind == dtOracle ? OracleGuard : MssqlGuard, Msg(255, 4455, "The reference key has the old form."))
                .toStdString());
    // An exception from the procedure or the trigger skips this commit.
    all.commit();
}
