#include "module/data/writing/voucher_keys.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/writing/procedure_call.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include "platform/ui/questions.h"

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
    need(database.run("select 1 from pg_proc where proname=lower($1) and pg_function_is_visible(oid)", {procedure})
             ->rows(),
        procedure);
    TXQuery state;
    if (!state.RecSQL("SELECT UPRESULT FROM DEKONTUPDATERESULT"))
        database.run("insert into dekontupdateresult values (0)");
    else if (state.Fields(0).AsInteger() == Done)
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
    all.commit();
}
