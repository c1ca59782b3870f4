// The numbers that the header offers, and a changed header that is given up. In a company with electronic documents:
// each kind of customer has a series of its own.
#include "module/core/format/dates.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/tests/demo_user.h"

// Types customers, numbers and dates into the header of the entry form and compares the number it
// offers, or the document it finds, with the expected one. Shown puts the number, the customer and
// the focused control into one text, so that one comparison covers all three, and Save takes a
// filled header through one line, the totals and the confirmation. The tests build on one another
// in the order that main lists. Series uses up the first two numbers of DMF and DMA, and later
// tests count on that.
static QString Shown(const TGnlFatFrm& form)
{
    return QString("%1 %2 %3")
        .arg(form.Numara->Text(), form.CariKod->Text(), form.ActiveControl() ? form.ActiveControl()->Name() : "-");
}

// It compares a value that has been read already: a query has to go through Value first.
static void Expect(const char* what, const QString& found, const char* expected)
{
    if (found != expected)
        std::printf("%s: '%s' instead of '%s'\n", what, qPrintable(found), expected), failures++;
}

static void Save(TTypingUser& user)
{
    user.Line("STK-001", "1", "100");
    user.Totals();
    user.Confirm();
}

static void Series(TTypingUser& user)
{
    static const struct {
        const char *customer, *first, *next;
    } customers[] = {
        {"120100", "DMF000000000001", "DMF000000000002"}, {"120101", "DMA000000000001", "DMA000000000002"}};
    for (const auto& [customer, first, next] : customers) {
        // The second number is offered only because the first round has saved the first one.
        for (const char* number : {first, next}) {
            TGnlFatFrm& form = *user.Open(1);
            form.Type("\n");  // the number of the last document stands there, and nobody has touched it
            form.Type(customer);
            form.Type("\n");
            Expect("offered", Shown(form), qPrintable(QString("%1 %2 Tarih").arg(number, customer)));
            // Cleared here, so that only what the save itself says is compared, and it must say
            // nothing.
            user.told.clear();
            Save(user);
            Expect("told", user.told.join('|'), "");
        }
    }
    TGnlFatFrm& form = *user.Open(3);  // waybills of registered customers are electronic
    form.Type("\n120100\n");
    Expect("waybill", Shown(form), "DMI000000000001 120100 Tarih");
    Save(user);
    // Asked for a number that is not electronic, the series doesn't go on from DMI000000000002 but
    // begins with plain digits at 1.
    const QString onPaper = InOwnSeries(GetFatParam(afSIrs), afSIrs, false, QString("DMI000000000002"));
    Expect("on paper", onPaper, "000000000000001");
}

// A customer who is corrected takes the sale into his series: the next one goes on after it.
static void AnotherSeries(TTypingUser& user)
{
    // The digits are padded to one width, so the greatest text is also the highest number.
    const auto last = [] { return Value("select max(fatirs_no) from fatuirs where fatirs_no like 'DMF%'"); };
    const QString before = last();
    TGnlFatFrm& form = *user.Open(1);
    form.Type("\n120101\n");
    user.Line("STK-001", "1", "100");
    form.SayfaKontrol->SelectPage(form.UstTS);
    form.Press(*form.CariKod);
    // The old customer is selected so that typing replaces it. The sale began in the DMA series
    // and must move to DMF with the new customer.
    form.CariKod->SelectAll();
    form.Type("120100\n");
    user.Totals();
    user.Confirm();
    CHECK(last() > before);
    TGnlFatFrm& next = *user.Open(1);
    next.Type("\n120100\n");
    // The corrected sale took DMF000000000003, so the next one for this customer is offered the
    // number after that.
    Expect("behind it", next.Numara->Text(), qPrintable(IncBelgeNo15(last())));
}

static void TypedNumbers(TTypingUser& user)
{
    TGnlFatFrm& form = *user.Open(1);
    form.Type("dma\t");
    // The third is still free, because AnotherSeries took its sale out of DMA before saving it.
    // Nobody is entered as customer yet, hence the two spaces.
    Expect("the letters of a series", Shown(form), "DMA000000000003  CariKod");
    form.Type("120101\n");
    form.Press(*form.Numara);
    form.Numara->SelectAll();
    form.Type("DMA000000000007\n");
    Expect("another number keeps the customer", form.Numara->Text() + ' ' + form.CariIsim->Text(),
        "DMA000000000007 Ayşe Yılmaz");
    Save(user);
    Expect("saved", Value("select cari_kodu from fatuirs where fatirs_no='DMA000000000007'"), "120101");

    // Who pastes the official number, which has a place more, finds its document.
    const QString official = Value("select gib_fatirs_no from fatuirs where fatirs_no='DMA000000000007'");
    // The year takes the place of three zeros: in 2026, DMA000000000007 becomes DMA2026000000007,
    // 16 characters instead of 15.
    CHECK(official.size() == 16);
    TGnlFatFrm& found = *user.Open(1);
    found.Type(qPrintable(official + '\n'));
    Expect("by its official number", found.Numara->Text() + ' ' + found.CariKod->Text(), "DMA000000000007 120101");
}

// Official numbers carry the year, also of a date that was mistyped.
static void OtherYear(TTypingUser& user)
{
    const QDateTime today = Today(), before(QDate(today.date().year() - 1, 12, 31), {});
    const auto to = [&](const QDateTime& day) {
        TGnlFatFrm& form = *user.Form();
        form.SayfaKontrol->SelectPage(form.UstTS);
        form.Press(*form.Tarih);
        form.Tarih->SelectAll();
        form.Type(DateText(day).toUtf8() + '\n');
    };
    for (const int program : {1, 3}) {
        TGnlFatFrm* form = user.Open(program);
        form->Type("\n120100\n");
        const QString number = form->Numara->Text();
        const auto official = [&](const QDateTime& day) {
            const QString found = Value("select gib_fatirs_no from fatuirs where fatirs_no='" + number + '\'');
            // The first three letters, the four digits of the year and the last nine digits of the
            // number make up the official one.
            Expect("official number", found, qPrintable(number.left(3) + day.toString("yyyy") + number.mid(6)));
        };
        // The date goes to last year and back before the first save, so the year of today must
        // win. Afterwards the stored document is moved to last year, and its official number must
        // follow.
        to(before);
        user.Line("STK-001", "1", "100");
        to(today);
        user.Enter("Kod");
        user.Totals();
        user.Confirm();
        official(today);
        form = user.Open(program);
        form->Type(qPrintable(number + '\n'));
        to(before);
        user.Enter("Kod");
        user.Totals();
        user.Confirm();
        official(before);
    }
}

// Before a new document comes what was saved last, in whatever series; before a stored one the number below its own.
static void Backwards(TTypingUser& user)
{
    const auto go = [&](TNavAction where) {
        user.Form()->Perform(ToForm::Navigate, where, 0);
        ProcessMessages();
        return user.Form()->Numara->Text();
    };
    // A minute more makes it the latest beyond doubt, however close together the saves before it
    // were.
    Run("update tblfatuirs set kayittarihi=kayittarihi+interval '1 minute' where fatirs_no='DMA000000000007'");
    const QString before = user.Open(1)->Numara->Text();
    Expect("behind the last one", go(naNext), qPrintable(before));
    Expect("saved last", go(naPrior), "DMA000000000007");
    // From a stored document it goes by number within the series: 3 to 6 were never saved in DMA,
    // so 2 comes below 7.
    Expect("by number", go(naPrior), "DMA000000000002");
    Expect("forward", go(naNext), "DMA000000000007");

    // Confirming it again without a change is enough to make the lowest number of its series the
    // one saved last.
    user.Open(1)->Type("DMF000000000001\n");
    user.Totals();
    user.Totals();
    user.Confirm();
    Expect("corrected last", go(naPrior), "DMF000000000001");
    user.Open(3);
    Expect("waybill", go(naPrior), "DMI000000000001");
}

// F6 shows a stored header as it is stored; whoever leaves it changed is asked.
static void GivenUp(TTypingUser& user)
{
    const QString stored = Value("select to_char(tarih,'DD.MM.YYYY') from fatuirs where fatirs_no='DMA000000000001'");
    TGnlFatFrm* form = user.Open(1);
    form->Type("DMA000000000001\n");
    CHECK(DateText(DateOf(form->Tarih)) == stored);
    form->Tarih->SelectAll();
    form->Type("02.01.2026\t");
    form->Key(VK_F6);
    ProcessMessages();
    user.told.clear();
    CHECK(DateText(DateOf(form->Tarih)) == stored);
    // The reference turns empty when the form is destroyed, which shows that Escape has closed it
    // without a question.
    const TRef<TGnlFatFrm> alive(form);
    form->Key(VK_ESCAPE);
    ProcessMessages();
    CHECK(!alive);
    Expect("nothing changed", user.told.join('|'), "");

    form = user.Open(1);
    form->Type("DMA000000000001\n");
    form->Tarih->SelectAll();
    form->Type("02.01.2026\t");
    const TRef<TGnlFatFrm> changed(form);
    {
        int asked = 0;
        // Answering no must keep the form open, and the counter shows that the question came
        // exactly once.
        const TPreparedAnswers stays({.Question = [&](const QString&, int) { return asked++, int(mrNo); }});
        form->Key(VK_ESCAPE);
        ProcessMessages();
        CHECK(asked == 1 && changed);
    }
    // The stored header is put back, so that no change is left for the next test to be asked
    // about.
    form->Key(VK_F6);
    ProcessMessages();
}

// Receipts have no series: another branch may have the next number.
static void Receipts(TTypingUser& user)
{
    const QString next = NextFaturaNo(afAmbarG);
    // Branch 8 takes the number that would come next, so the form has to offer the one behind it.
    Run(Sql("insert into tblfatuirs (sube_kodu, ftirsip, yedek, fatirs_no, cari_kodu) values (8, '9', 'X', %1, 'X')",
        next));
    TGnlFatFrm& form = *user.Open(12);
    form.Type("\n");
    Expect("receipt", form.Numara->Text(), qPrintable(IncBelgeNo15(TGnlFatNo(next))));
}

// OtherYear comes last, because it saves further invoices and waybills, and Backwards counts on
// DMA000000000007 and DMI000000000001 being the latest.
int main()
{
    return Work(db::TestDatabase(db::Companies::DemoAndPartner),
        {Series, AnotherSeries, TypedNumbers, Backwards, GivenUp, Receipts, OtherYear});
}
