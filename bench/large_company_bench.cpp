// A clerk's steps in a large company beside the same steps in the demo company, and the pickers of the large one.
// "large_company_bench 10" works on a tenth of the size.
#include "bench/large_company.h"
#include "module/bulk/engine/invoicing/waybill_list.h"
#include "module/entry/exports.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/ui/controls/typed_names.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"
#include <chrono>
#include <thread>

// Compares the time of everyday steps at an invoice form between two databases, one of them filled
// with many rows. TCompany holds a database with its session and plays one invoice from opening
// the form to cancelling, noting the time of each step. CompareSteps lets both companies do this
// in turn and sets the medians side by side; pickers, typed names and the list of waybills are
// then measured on the large one against fixed limits. Limits that are exceeded are counted in
// failures, which becomes the exit code.
constexpr int kRounds = 9;
using TClock = std::chrono::steady_clock;

static double Since(TClock::time_point start)
{
    return std::chrono::duration<double, std::milli>(TClock::now() - start).count();
}

static double Median(std::vector<double> times)
{
    // Works on its own copy, so the caller's order stays. Of nine times it takes the fifth, of ten
    // the sixth; an empty list is not allowed.
    std::ranges::sort(times);
    return times[times.size() / 2];
}

class TCompany {
public:
    TCompany() : session(InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login())) {}
    ~TCompany() { InvoiceModule()->ModulKapat(session); }

    void TypeSaveAndCancel()
    {
        // Two companies live in one process, so each round first puts its own session in force.
        const SessionScope inForce(session);
        const QByteArray number = QByteArray::number(++lastNumber);
        // The first character of a step's name sets its place in the map, which sorts by text: "A"
        // comes after "9". The report skips the first two characters.
        Timed("1 open the form", [&] { form = TGnlFatFrm::FormOlustur(nullptr, afSFat); });
        Timed("2 number and customer", [&] { Type(number + '\n' + customer + '\n'); });
        Timed("3 go to the lines", [&] { Turn(form->KalemTS); });
        Timed("4 the first line", [&] { Type(stocks[0] + "\n1\n\n"); });
        Timed("5 another line", [&] { Type(stocks[1] + "\n2\n\n"); });
        Timed("6 the totals", [&] { Turn(form->KayitTS); });
        Timed("7 save", [&] { form->Event([&] { form->Toplamlar->ToplamOKBtn->Click(); }); });
        // From here on the steps work with whatever form is active after the save, not with the
        // pointer from step 1.
        form = dynamic_cast<TGnlFatFrm*>(Screen().ActiveForm());
        Timed("8 reopen", [&] {
            Type(number + '\n');
            Turn(form->KalemTS);
        });
        // Makes sure that the steps did their work: the saved invoice is open again with both
        // lines.
        CHECK(form->GnlFat->Onaylandimi() && form->KalemSayisi() == 2);
        TUstBilgiler taken = form->GnlFat->Ust;
        Timed("9 a number that is taken", [&] {
            const db::Transaction save(NeededSession().Connection());
            TFaturaDocNumber next(nullptr);
            next.SetUstBilgiler(&taken);
            // The header still carries the number just saved, so after 1001 the next free one has
            // to be 1002.
            CHECK(next.GetUniqueNumber().toInt() == lastNumber + 1);
        });
        Turn(form->UstTS);
        Timed("A cancel", [&] { CHECK(form->CancelDocument()); });
        form->CloseForm();
        ProcessMessages();
    }

    // Declared before session, because the constructor needs its login to open the session. The
    // destructor closes the session while the database still exists.
    const db::TestDatabase database;
    TBasisClass* const session;
    QByteArray customer = "120001", stocks[2] = {"STK-001", "STK-002"};
    int lastNumber = 1000;
    std::map<std::string, std::vector<double>> times;
private:
    void Timed(const char* step, const auto& work)
    {
        const auto start = TClock::now();
        work();
        // Work that the step left in the message queue counts as part of its time.
        ProcessMessages();
        times[step].push_back(Since(start));
    }
    void Type(const QByteArray& keys) const
    {
        // One key at a time with the messages handled in between, as from a keyboard; a line break
        // in the text is a key too.
        for (const char key : keys) {
            form->Type(QByteArray(1, key).constData());
            ProcessMessages();
        }
    }
    void Turn(TTabSheet* page) const
    {
        form->Event([&] { form->SayfaKontrol->SelectPage(page); });
    }
    TGnlFatFrm* form = nullptr;
};

static void CompareSteps(TCompany& demo, TCompany& large)
{
    // The companies alternate within a round, so that a slow spell of the machine touches both.
    for (int round = 0; round < kRounds; round++)
        for (TCompany* company : {&demo, &large})
            company->TypeSaveAndCancel();
    for (const auto& [step, times] : demo.times) {
        const double small = Median(times), own = Median(large.times[step]);
        std::printf(
            "%-26s demo %7.2f ms   large %7.2f ms   ratio %.2f (limit 2)\n", step.c_str() + 2, small, own, own / small);
        failures += own > 2 * small;
    }
}

// The user begins to type after half a second. For one who needs no time at all the database looks.
static void MeasurePicker(TGnlFatFrm& form, const char* button, const QString& words)
{
    std::vector<double> shown, found, atOnce;
    // Even rounds type at once and odd ones wait first, five of each. The clock starts anew after
    // the pause, so the half second is not counted. The time typed at once is printed but has no
    // limit.
    for (int round = 0; round < 2 * 5; round++) {
        auto start = TClock::now();
        const TPreparedAnswers user({.Form = [&](TForm& picker) {
            shown.push_back(Since(start));
            if (round % 2)
                std::this_thread::sleep_for(std::chrono::milliseconds(500));
            start = TClock::now();
            dynamic_cast<TEdit*>(picker.FindComponent("AraEdit"))->SetText(words);
            (round % 2 ? found : atOnce).push_back(Since(start));
            CHECK(!dynamic_cast<TStrGrid*>(picker.FindComponent("Liste"))->Cells(0, 1).isEmpty());
            // Cancelled, so that the picker does not hand a choice to the form.
            picker.ModalResult = mrCancel;
            return true;
        }});
        dynamic_cast<TControl*>(form.FindComponent(button))->Click();
    }
    std::printf("%-12s first page %6.2f ms (limit 50)   \"%s\" %6.2f ms (limit 100), typed at once %6.2f ms\n", button,
        Median(shown), qPrintable(words), Median(found), Median(atOnce));
    failures += Median(shown) > 50 || Median(found) > 100;
}

// A name in the place of a code.
static void MeasureTypedName(TGnlFatFrm& form, TWinControl& field, const char* name)
{
    std::vector<double> taken;
    for (int round = 0; round < 5; round++) {
        form.FocusControl(&field);
        field.SetTextFromOutside(name);
        const auto start = TClock::now();
        CHECK(TakeTypedName(form) == TTypedName::Taken);
        taken.push_back(Since(start));
    }
    std::printf("\"%s\" typed for a code %6.2f ms (limit 100)\n", name, Median(taken));
    failures += Median(taken) > 100;
}

// What bulk invoicing offers: with the last thousand invoices turned into waybills, those of customers without
// e-invoices.
static void MeasureWaybills(TKorvanBaseDbConnection& database, int last)
{
    // Each piece ends in the column that the comparison needs. With 200,000 invoices the bound is
    // 199000, padded to 15 digits so that text compares like numbers. Heads and lines have to
    // change together.
    for (const char* rows : {"tblfatuirs set ftirsip='3' where ftirsip='1' and fatirs_no",
             "tblsthar set sthar_ftirsip='3' where sthar_ftirsip='1' and fisno"})
        database.run(Sql("update %1 > lpad(%2,15,'0')", SqlPiece{rows}, QString::number(last - 1000)).toStdString());
    VacuumAnalyze();
    PARAM sales = GetFatParam(afSFat);
    sales.EFATUYGULANSIN = 'E';
    failures += Within("waybills to be invoiced", 200, [&] {
        const bulk_invoicing::TInvoicingOptions options{.FatTip = afSFat, .FatTar = Today()};
        // A third of the customers are registered, which leaves about 667 of the thousand; more
        // than 600 shows that the list was really filled.
        CHECK(bulk_invoicing::ListWaybills(sales, {}, options).size() > 600);
    });
}

int main(int argc, char** argv)
{
    // Without a buffer each result appears as soon as it is measured.
    std::setbuf(stdout, nullptr);
    const TPreparedAnswers agrees(
        {.Question = [](const QString&, int kind) { return IsQuestion(kind) ? mrYes : mrOk; }});
    const TCompanySize size = TCompanySize::OfArguments(argc, argv);
    TCompany demo, large;
    const SessionScope inForce(large.session);
    const auto start = TClock::now();
    FillLargeCompany(large.session->Connection(), size);
    std::printf("%d stocks, %d customers, %d invoices: filled in %.0f s\n", size.stocks, size.customers, size.invoices,
        Since(start) / 1000);
    large.customer = "M000123";
    large.stocks[0] = "S000456";
    large.stocks[1] = "S000789";
    // Typed numbers begin right after the generated ones, at 200,001 for the full size.
    large.lastNumber = size.invoices;
    CompareSteps(demo, large);

    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    // The words stand in another order than in the names and lack the Turkish letters: customer 88
    // is "Şahin Ticaret 88 A.Ş.", as 88%5 is 3.
    MeasurePicker(*form, "CariRehBtn", "ticaret sahin 88");
    MeasurePicker(*form, "KodRehBtn", "boru celik 996");
    MeasurePicker(*form, "NumRehBtn", "1999 m0");
    form->SayfaKontrol->SetActivePage(form->UstTS);
    form->FocusControl(form->Numara);
    // A number well clear of the nine that the steps have used, so that the form starts a new
    // invoice.
    form->Type(QByteArray::number(size.invoices + 100) + '\n');
    MeasureTypedName(*form, *form->CariKod, "ticaret 12345");
    form->CloseForm();
    ProcessMessages();
    // Comes last, as it turns invoices into waybills and would change what the pickers have to
    // search.
    MeasureWaybills(large.session->Connection(), size.invoices);
    return failures;
}
