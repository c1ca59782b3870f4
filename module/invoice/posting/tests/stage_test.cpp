// How far a document is, and what that decides.
#include "module/core/plugins/services.h"
#include "module/core/session/login.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/posting/save/typed_document.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "platform/system/suite_libraries.h"

static int timesAsked = 0;
static QString ChoosePath(TBasisClass&, TProgramNo, const QString&, TDataSet&, bool, TPathWish wish)
{
    timesAsked += !wish.silent;
    return "YOL";
}

// Whoever approves decides on what was confirmed, once, and as on something new.
static void ApprovalBeginsWithTheFinishedDocument()
{
    TSessionState state = NeededSession().State();
    state.DeskhubVarmi = true;
    TBasisClass approving(state, std::make_shared<TG_VClass>(NeededSession().Company()), NeededSession().Settings(),
        NeededSession().Login());
    const SessionScope inForce(&approving);
    const auto approvals = [] {
        return Value("select string_agg(dboptype||' '||substring(ilkaciklama from '([0-9.]+) [^0-9]*$'),',' order by "
                     "inckeyno) from workflowtra");
    };
    {
        TSampleDocument order(afSSip);
        order.Head("S00000000000001");
        order.Line("STK-001", 10, 100);
        CHECK(order.Save() || order.Tell());
    }
    {
        TSampleDocument typed;
        typed.Head("A00000000000001");
        typed.Line("STK-001", 1, 100);
        RewriteTypedDocument(typed.fat);
    }
    RegisterExport("IsAkis", "PathGoster", &ChoosePath);
    {
        TSampleDocument order(afSSip);
        TFaturaDocNumber number(&order.errors);
        TXQuery q;
        CHECK(order.Load("S00000000000001")
            && order.fat.Sip_IrsFat(
                afSFat, "A00000000000002", &number, QDate::currentDate().startOfDay(), {}, q, true));
    }
    CHECK(approvals().isEmpty() && !timesAsked);
    for (const char* number : {"A00000000000001", "A00000000000002"}) {
        TSampleDocument invoice;
        CHECK(invoice.Load(number));
        invoice.fat.FGnlKalemler.GetKalem(0)->STra_BF = invoice.fat.FGnlKalemler.GetKalem(0)->Yed_Bf = 200;
        CHECK(invoice.Save() || invoice.Tell());
    }
    CHECK(approvals() == "I 240,I 2400" && timesAsked == 2);
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    ApprovalBeginsWithTheFinishedDocument();
    return failures;
}
