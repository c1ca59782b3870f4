// A sale or purchase that is typed without its order: the totals name the open ones, and a key ties its lines to them.
#include "module/invoice/form/tests/dialog_user.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/database/test_database.h"

static void Order(TAltFat kind, const char* number, const char* customer, double pieces, int dueIn)
{
    TSampleDocument order(kind);
    order.Head(number, customer);
    order.fat.Ust.Siparis_Test = order.fat.Ust.FiiliTarih = order.fat.Ust.Tarih.addDays(dueIn);
    order.Line("STK-001", pieces, 80);
    TGnlKalem& line = *order.fat.FGnlKalemler.SonKalem();
    line.STra_SIPKONT = 1;
    line.STra_testar = order.fat.Ust.Siparis_Test;
    CHECK(order.Save() || order.Tell());
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TDialogUser user{{*session}};
        const TPreparedAnswers answers(user.Answers());
        const struct {
            const char* what;
            TAltFat kind, order;
            const char* customer;
            const char* quantity;
            bool ties;
            const char *lines, *open;
        } cases[] = {
            {"sold", afSFat, afSSip, "120001", "4", true, "4 100 1", "6 4"},
            {"by waybill, of both", afSIrs, afSSip, "120001", "12", true, "10 100 1, 2 100 1", "0 2"},
            {"more than was ordered", afSFat, afSSip, "120001", "15", true, "10 100 1, 4 100 1, 1 100 0", "0 0"},
            {"bought", afAFat, afASip, "320001", "10", true, "10 100 1", "0 4"},
            {"who types on isn't stopped", afAFat, afASip, "320001", "10", false, "10 100 0", "10 4"},
        };
        for (int number = 700; const auto& [what, kind, order, customer, quantity, ties, lines, open] : cases) {
            for (const char* table : {"tblsthar", "tblfatuirs", "tblsipatra", "tblsipamas"})
                Run(QString("delete from ") + table);
            Order(order, "S00000000000001", customer, 10, 3);
            Order(order, "S00000000000002", customer, 4, 5);
            TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind, nullptr);
            ProcessMessages();
            user.Header(qPrintable(QString::number(++number)), customer);
            user.Line("STK-001", quantity, "100");
            user.Totals();
            TButton& button = *form.Toplamlar->SipariseBagla;
            CHECK(button.Visible() && button.Caption().contains("S00000000000001, S00000000000002"));
            TDialogUser::Look(form);
            if (ties)
                Press(form, button);
            user.Confirm();
            ProcessMessages();
            Expect(what,
                "select string_agg(concat_ws(' ', trim_scale(sthar_gcmik), trim_scale(sthar_bf), (sthar_sipnum is not "
                "null)::int), ', ' order by sira) from tblsthar",
                lines);
            Expect(what,
                "select string_agg(trim_scale(sthar_gcmik - coalesce(firma_dovtut, 0))::text, ' ' order by fisno) "
                "from tblsipatra",
                open);
            while (user.Form())
                user.Form()->CloseForm(), ProcessMessages();
        }
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
