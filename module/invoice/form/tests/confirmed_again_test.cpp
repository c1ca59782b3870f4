// A saved document that somebody opens in its form and confirms again, without a change, leaves the same books.
#include "module/core/session/login.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/posting/tests/typed_documents.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

static QStringList told;  // what boxes have said

static void Settle()
{
    while (ProcessMessages()) {
    }
}

static void ConfirmInForm(const TDocument& document)
{
    TGnlFatFrm* const form = TGnlFatFrm::FormOlustur(nullptr, document.kind);
    const auto press = [&](const QString& keys) {
        form->Type(keys.toUtf8().constData());
        Settle();
        return form->ActiveControl() ? form->ActiveControl()->Name() : QString();
    };
    QString at = press(QString(kNumber) + '\n');
    for (int i = 0; i < 30 && at != "Kod"; i++)
        at = press(at == "CariKod" ? QString(document.customer) + '\n' : QString("\n"));
    form->Key(VK_F5);
    Settle();
    TypeInto("ToplamOKBtn", "\n");
    Settle();
    if (Screen().ActiveForm() == form && form->SayfaKontrol->ActivePage() == form->VadelereBolTS)
        TypeInto("VadeTamamBtn", "\n");
    Settle();
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    {
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        Prepare();
        // two rates of VAT on accounts of their own
        Database().run("update tblstsabit set kdv_orani=10 where stok_kodu='STK-003'");
    }
    const db::TestCase company(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const TPreparedAnswers answers(Agreeing(told));
    const auto saves = [] {
        return Value(
            "select sum(surum)::text from (select surum from tblfatuirs union all select surum from tblsipamas) h");
    };
    for (const TDocument& document : kDocuments) {
        if (document.kind == afDepo || IsSlip(document.kind))  // are opened by more than their number
            continue;
        const ProgramScope program(KindProgram(document.kind));
        company.Undo();
        for (const QString& need : document.needs)
            Turn(need);
        CHECK(Type(document));
        ConfirmInForm(document);  // which knows more than was typed
        for (const char* setting : {"nothing", "FATURA/TEKRARHESAPLANMASIN"}) {
            Turn(setting);
            const TBooks before = ReadBooks();
            const QString version = saves();
            told.clear();
            ConfirmInForm(document);
            if (saves() == version)
                std::printf("%s, %s: not saved: %s\n", document.name, setting, qPrintable(told.join(' '))), failures++;
            if (const QString difference = Difference(before, ReadBooks()); !difference.isEmpty())
                std::printf("%s, %s:\n%s", document.name, setting, qPrintable(difference)), failures++;
        }
    }
    return failures;
}
