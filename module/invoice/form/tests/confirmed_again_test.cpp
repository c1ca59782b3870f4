// A saved document that somebody opens in its form and confirms again, without a change, leaves the same books.
#include "module/core/session/login.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/tests/agreeing_user.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/posting/tests/typed_documents.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// Types documents, confirms them in their own forms and compares the books before and after a
// further confirmation. The first confirmation only settles the baseline, and a save counter shows
// that the later ones wrote something. Free goods have a check of their own, with a total worked
// out by hand. Undo comes before each document and its settings. Boxes are answered by
// TPreparedAnswers, which has to stay in scope while forms are used; what they say gathers in
// told.
static QStringList told;  // what boxes have said

static void Settle()
{
    while (ProcessMessages()) {
    }
}

// Goes through the form by keyboard: number, header, F5, the OK button of the totals, and the page
// of due dates if it comes up. Messages are settled after each step, because the next one depends
// on where the focus or the page has gone.
static void ConfirmInForm(const TDocument& document)
{
    TGnlFatFrm* const form = TGnlFatFrm::FormOlustur(nullptr, document.kind);
    const auto press = [&](const QString& keys) {
        form->Type(keys.toUtf8().constData());
        Settle();
        return form->ActiveControl() ? form->ActiveControl()->Name() : QString();
    };
    QString at = press(QString(kNumber) + '\n');
    // Enter leaves a header field as it is; only the customer's code is typed again. Thirty steps
    // bound the loop, so a form that never reaches Kod cannot keep it going for ever.
    for (int i = 0; i < 30 && at != "Kod"; i++)
        at = press(at == "CariKod" ? QString(document.customer) + '\n' : QString("\n"));
    form->Key(VK_F5);
    Settle();
    TypeInto("ToplamOKBtn", "\n");
    Settle();
    // The form may no longer be the active one after the OK button, so that is compared before its
    // pages are touched.
    if (Screen().ActiveForm() == form && form->SayfaKontrol->ActivePage() == form->VadelereBolTS)
        TypeInto("VadeTamamBtn", "\n");
    Settle();
}

// VAT is part of the cost. Four lamps of 100 and a free one are 80 each, and the free one bears VAT, too: 400 + 80
// + 16.
static void FreeGoodsKeepTheirVat(const db::TestCase& company)
{
    const auto give = [](TGnlFat& fat) {
        fat.FGnlKalemler.KlmList().resize(1);
        TGnlKalem& line = *fat.FGnlKalemler.IlkKalem();
        line.STra_GCMIK = 4;
        line.STra_MALFISK = 1;
        line.STra_BF = line.Yed_Bf = 100;
        line.STra_SatIsk = 0;
        line.STra_KDV = 20;
    };
    const TDocument documents[] = {{"sale", afSFat, give}, {"purchase", afAFat, give, {}, "320001"},
        {"sale with VAT included", afSFat, [&](TGnlFat& fat) {
             give(fat);
             fat.Ust.KDV_Dahilmi = true;
             // 120 with 20 per cent of VAT inside is 100 without it, so the same 496 is due.
             fat.FGnlKalemler.IlkKalem()->STra_BF = fat.FGnlKalemler.IlkKalem()->Yed_Bf = 120;
         }}};
    for (const TDocument& document : documents) {
        const ProgramScope program(KindProgram(document.kind));
        company.Undo();
        Database().run("update tblsfatuprm set kdveklensin='E', mal_fazlasi_iskonto='E', mal_fazlasi_kdvsi='E';"
                       "update tblafatuprm set kdveklensin='E', mal_fazlasi_iskonto='E', mal_fazlasi_kdvsi='E'");
        Turn("nothing");
        CHECK(Type(document));
        // The books are checked ahead of each confirmation, so the first round sees them as typed.
        // The subselect on fatuirs may return one row only: confirming again must not add a
        // document.
        for (int times = 0; times < 3; times++) {
            const QString books = "select concat_ws(' ', (select trim_scale(geneltoplam) from fatuirs), (select"
                                  " trim_scale(sum(borc+alacak)) from cahar))";
            if (Value(books) != "496 496")
                std::printf(
                    "free goods of a %s, confirmed %d times: %s\n", document.name, times + 1, qPrintable(Value(books))),
                    failures++;
            ConfirmInForm(document);
        }
    }
    company.Undo();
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
    FreeGoodsKeepTheirVat(company);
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
            // A form that refused to save would leave the books equal as well, and pass the
            // comparison below.
            if (saves() == version)
                std::printf("%s, %s: not saved: %s\n", document.name, setting, qPrintable(told.join(' '))), failures++;
            if (const QString difference = Difference(before, ReadBooks()); !difference.isEmpty())
                std::printf("%s, %s:\n%s", document.name, setting, qPrintable(difference)), failures++;
        }
    }
    return failures;
}
