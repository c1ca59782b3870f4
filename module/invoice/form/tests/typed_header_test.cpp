// The header as a user types it, with the keyboard alone: what is told, where the cursor stands then, and which
// document is open.
#include "module/core/settings/special_params.h"
#include "module/edoc/dialogs/accounts/account_form.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/exports.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

// Drives the entry form with key strings and compares the words shown, the focused control and the
// open document with what is expected. Press turns a string into keys and lets the form settle
// after each; the box handlers in main answer from "answer" and collect the texts here, and Told
// adds the status line. The scenarios share one session and one database and depend on their
// order: Documents needs the working period set in Typing, and the document picker needs the
// invoice 601 that Documents stores.
static QStringList told;  // what the user was shown
// The reply to the next questions. Documents sets it to cancel and then to no, and it stays at no
// for the scenarios that follow.
static int answer = mrYes;
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static void Expect(const QString& what, const QString& found, const QString& expected)
{
    // A mismatch is counted and the run goes on, so one start shows all differences.
    if (found != expected)
        std::printf("%s: '%s' instead of '%s'\n", qPrintable(what), qPrintable(found), qPrintable(expected)),
            failures++;
}

static QString Told(const TGnlFatFrm& form)
{
    QStringList all = told;
    if (form.UstSB->SimplePanel())  // a refused field says why in the status line
        all += form.UstSB->SimpleText();
    return all.join(" | ");
}

// Keys: \n Enter, \t Tab, < Shift+Tab, > Enter up to the lines page or a refusal, + the next number, * the picker of
// the field.
static void Press(TGnlFatFrm& form, const char* keys)
{
    // The messages are drained after every key, because a key may move the focus or open a page by
    // a posted message, and the next key has to meet the form as the user would see it.
    const auto act = [&](const std::function<void()>& work) {
        form.Guard(work);
        while (ProcessMessages()) {
        }
    };
    for (const QChar key : QString::fromUtf8(keys))
        if (key == '<')
            act([&] { form.Key(VK_TAB, ssShift); });
        else if (key == '+')
            act([&] { form.KorDSMes(naInsert); });
        else if (key == '*')
            act([&] {
                static_cast<TRehberBtn*>(
                    form.FindComponent(form.ActiveControl() == form.Numara ? "NumRehBtn" : "CariRehBtn"))
                    ->Choose();  // by its key
            });
        else if (key == '>')
            for (int i = 0; i < 30 && form.SayfaKontrol->ActivePage() == form.UstTS && Told(form).isEmpty(); i++)
                act([&] { form.Type("\n"); });
        else
            act([&] { form.Type(QString(key).toUtf8().constData()); });
}

struct TCase {
    // "told" must match the whole of what was shown, so an empty one demands silence. "focus" is
    // the name of the control where the cursor ends, and "customer" the name shown beside the
    // code.
    const char *name, *keys, *told, *focus, *customer;
};
// Each key string begins in the number field: "503\nYOK\n" types the number, Enter, the code and
// Enter. In case 504 silence is expected after a refusal and a good code, so the refusal has to
// stand in the status line and vanish; a box would have stayed in "told". Case 511 goes back from
// the date to the number and forward again by two Enters.
static const TCase kCases[] = {
    {"customer by code", "501\n120001\n", "", "Tarih", "Demo Müşteri A.Ş."},
    {"customer by picker", "502\n*\n", "", "Tarih", "Demo Müşteri A.Ş."},
    {"unknown customer", "503\nYOK\n",
        "Bu kodda bir cari yok. Ctrl+F2 ile arayın. Kartını açmak için F4'e basıp müşteri yazın.", "CariKod", ""},
    {"unknown customer, then another", "504\nYOK\n120001\n", "", "Tarih", "Demo Müşteri A.Ş."},
    {"quotes in a code", "505\n'; drop table x; #\n",
        "Bu kodda bir cari yok. Ctrl+F2 ile arayın. Kartını açmak için F4'e basıp müşteri yazın.", "CariKod", ""},
    {"a locked customer", "506\n120002\n", "120002 kodlu cari bu belge türü için kilitli.", "CariKod", ""},
    {"wrong date", "507\n120001\n99.99.2026\n", "Geçersiz tarih.", "Tarih", "Demo Müşteri A.Ş."},
    {"a date outside the working period", "508\n120001\n01.02.2020>",
        "İşlem: Kayıt\nTarih: 01.02.2020\nÇalışılabilecek tarihler: 01.01.2025-31.12.2099\nBu tarihte işlem yapma "
        "yetkiniz yok.",
        "Tarih", "Demo Müşteri A.Ş."},
    {"no number", "0\n120001\n>", "Belge numarası girilmelidir.", "Numara", "Demo Müşteri A.Ş."},
    {"somebody without a card", "509\n\n>", "", "Kod", "MUHTELIF"},
    {"complete", "510\n120001\n>", "", "Kod", "Demo Müşteri A.Ş."},
    {"back to the number and on: nothing is lost", "511\n120001\n<<\n\n", "", "Tarih", "Demo Müşteri A.Ş."},
};

static void Typing()
{
    // Makes the customer of case 506 a locked one.
    Run("update tblcasabit set c_yedek1='C' where cari_kod='120002'");
    // Gives case 508 its limits, and later decides in Documents that a date in 2020 is locked.
    NeededSession().SetWorkingPeriod(QDate(2025, 1, 1).startOfDay(), QDate(2099, 12, 31).startOfDay());
    for (const TCase& c : kCases) {
        // A form for each case, so that neither a refused field nor a half typed header reaches
        // the next one.
        TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
        told.clear();
        Press(*form, c.keys);
        Expect(QString(c.name) + ", told", Told(*form), QString::fromUtf8(c.told));
        Expect(QString(c.name) + ", focus", form->ActiveControl() ? form->ActiveControl()->Name() : QString(), c.focus);
        Expect(QString(c.name) + ", customer", form->CariIsim->Text(), QString::fromUtf8(c.customer));
        form->Free();
    }
}

// What the customer's card proposed is typed over; the way back through his code and the date leaves it alone.
static void Passing()
{
    const auto salespeople = [](const char* on) {
        Run(on);
        // The session keeps the parameters it has read; without reading them again a new form
        // would not notice the update.
        NeededSession().ParamDoldur();
    };
    salespeople("update tblparam set plasiyer_var = 'E'");
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    Press(*form, "512\n120001\n");
    form->PlasKod->SetText("P9");
    // Stands for a click: the focus jumps without passing the fields between.
    form->FocusControl(form->FiyatTarihi);
    Press(*form, "01.02.2026\t");
    form->FocusControl(form->CariKod);
    // Two Enters pass the code and the date. The customer is unchanged, so his card must not be
    // applied again over P9 and the typed price date.
    Press(*form, "\n\n");
    Expect("passed", form->PlasKod->Text() + ' ' + form->FiyatTarihi->Text(), "P9 01.02.2026");
    form->FocusControl(form->CariKod);
    // A different customer does replace the salesperson: P9 belonged to the choice made for the
    // first one and must go.
    Press(*form, "320001\n");
    Expect("another customer", form->PlasKod->Text(), "");
    form->Free();

    // Who goes back from the customer, and on by a click, finds his salesperson after him.
    Run("insert into tblcariplasiyer (plasiyer_kodu, plasiyer_aciklama) values ('P1', 'Selin'); update tblcasabit set"
        " plasiyer_kodu = 'P1' where cari_kod = '120001'");
    form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    // No Enter follows the code. He leaves it by Shift+Tab instead, and the salesperson P1 from
    // the card must still arrive, without the cursor being held in that field.
    Press(*form, "513\n120001");
    form->Key(VK_TAB, ssShift);
    form->FocusControl(form->PlasKod);
    form->Key(VK_TAB);
    Expect("left backwards", form->PlasKod->Text() + (form->ActiveControl() == form->PlasKod ? ", held" : ""), "P1");
    form->Free();
    // Switched off again, so that the later scenarios type a header without salespeople.
    salespeople("update tblparam set plasiyer_var = 'H'");
}

static QString State(const TGnlFatFrm& form)
{
    // The last three digits of the number, the customer, the focused control and whether the
    // document is new. Without a customer two spaces meet, as in "602  CariKod new".
    return form.Numara->Text().right(3) + ' ' + form.CariKod->Text() + ' '
        + (form.ActiveControl() ? form.ActiveControl()->Name() : "-") + ' '
        + (form.GnlFat->IsYeni() ? "new" : "stored");
}

// One form, from document to document.
static void Documents()
{
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    // The keys after > fall into the lines page: the stock code, a quantity of 1, and Enters
    // through the rest until the line is taken and the cursor is back at the code.
    Press(*form, "601\n120001\n>STK-001\n1\n\n\n");
    Expect("typed", State(*form) + ' ' + QString::number(form->KalemSayisi()), "601 120001 Kod new 1");

    // Cancel means staying: the number field must show 601 again, the line must still be there,
    // and exactly one question may have been asked.
    answer = mrCancel;
    told.clear();
    form->Key(VK_TAB, ssCtrl | ssShift);
    CHECK(form->ActiveControl() == form->Numara);
    Press(*form, "602\n");
    Expect("another number while one is typed",
        State(*form) + ' ' + QString::number(form->KalemSayisi()) + ' ' + QString::number(told.size()),
        "601 120001 Numara new 1 1");
    // No leaves 601 behind in the database and empties the form for 602. The totals page must
    // disappear with the old document.
    answer = mrNo;
    Press(*form, "602\n");
    Expect("kept for later",
        State(*form) + ' ' + QString::number(form->KalemSayisi()) + (form->KayitTS->TabVisible() ? " totals" : ""),
        "602  CariKod new 0");

    // Also needed by the > below, which would not move while the question from before is in the
    // list.
    told.clear();
    Press(*form, "<601\n");
    Expect("offered again", State(*form) + ' ' + form->Caption() + ' ' + told.join(' '),
        "601 120001 CariKod stored Satış Faturası (-) ");
    Press(*form, ">");
    Expect("with its line", State(*form) + ' ' + QString::number(form->KalemSayisi()), "601 120001 Kod stored 1");
    form->Free();

    form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    // The cursor of a fresh form stands in the number field, so this opens the document picker,
    // which main answers with 601.
    Press(*form, "*");
    Expect("document by picker", State(*form), "601 120001 Tarih stored");
    CHECK(!form->DocumentDateLocked());
    // Changed only in memory. The next number leaves the document without saving it, and 602 is
    // still free because nothing was stored under it.
    form->GnlFat->Ust.Tarih = QDate(2020, 2, 1).startOfDay();  // before the working period
    CHECK(form->DocumentDateLocked());
    Press(*form, "+");
    Expect("the next number", State(*form), "602  CariKod new");
    form->Free();
}

static void Opening()
{
    size_t statements = 0;
    // Only the second count is kept and judged; the first opening also pays for what the session
    // reads once.
    for (int i = 0; i < 2; i++) {  // what the session keeps has been read by the first
        const db::ServerCalls calls;
        TGnlFatFrm::FormOlustur(nullptr, afSFat)->Free();
        statements = calls.texts.size();
    }
    if (statements > 40)
        std::printf("%zu statements to open a form\n", statements), failures++;

    // A form can also be laid over an existing document: it stays hidden, has no header page and
    // starts on the totals. The document belongs to this function and must outlive the form.
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    TGnlFatFrm* form = TGnlFatFrm::TopluFormOlustur(nullptr, document);
    CHECK(!form->Visible() && form->SayfaKontrol->ActivePage() == form->KayitTS && !form->UstTS->TabVisible());
    form->Free();
}

// One box: goods that go straight on, and a day of the cash register.
static void Marks()
{
    Run("update tblsfatuprm set transit_irs='E'");
    Run("update tblafatuprm set transit_irs='E'");
    // The session has already asked for these parameters in earlier scenarios and would answer
    // with the old values.
    ForgetParamQueries();
    // The same box carries a different mark for each kind: on afAIrs it shows the delivery group,
    // on afSFat it closes the invoice and sets 'Z'. The second click must take the mark away
    // again.
    for (const auto& [kind, flag] : {std::pair(afAIrs, fgTransIrs), {afSFat, fgZRaporu}}) {
        const ProgramScope program(KindProgram(kind));
        TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, kind);
        CHECK(form->Transit_irs && form->Transit_irs->Visible());
        form->Click(*form->Transit_irs);
        CHECK(form->GnlFat->Flagler.contains(flag)
            && (kind == afAIrs ? form->TeslimatGrp->Visible()
                               : form->GnlFat->Ust.Tipi == ftKapali && form->GnlFat->Ust.SipIrsFatFlag == 'Z'));
        form->Click(*form->Transit_irs);
        CHECK(!form->GnlFat->Flagler.contains(flag));
        form->Free();
    }
}

// The month is closed for a clerk: he looks at its documents, and changes none. Waybills may still be invoiced.
static void ClosedMonth()
{
    for (const TAltFat kind : {afSFat, afSIrs}) {
        const ProgramScope program(KindProgram(kind));
        told.clear();
        TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, kind);
        Press(*form, "701\n120001\n>STK-001\n1\n\n\n");
        form->Event([form] { form->SayfaKontrol->SelectPage(form->KayitTS); });
        form->Click(*form->Toplamlar->ToplamOKBtn);
        form->Free();
        // The permitted days start tomorrow, so a document of today falls outside. This has to
        // wait until the first form has saved it, and it is undone at the end of the round because
        // the next kind must save one as well.
        Run("update tblkullanprogp set yedek5 = current_date + 1, yedek6 = current_date + 30");
        form = TGnlFatFrm::FormOlustur(nullptr, kind);
        Press(*form, "701\n");
        form->Event([form] { form->SayfaKontrol->SelectPage(form->KalemTS); });
        // The line can be seen, but " open" would be added if the form still allowed changes.
        Expect("of a closed month",
            form->SayfaKontrol->ActivePage()->Name() + ' ' + QString::number(form->KalemSayisi())
                + (form->FEnable ? " open" : ""),
            "KalemTS 1");
        form->Event([form] { form->SayfaKontrol->SelectPage(form->KayitTS); });
        CHECK(!form->Toplamlar->ToplamOKBtn->Enabled());
        // Turning a waybill into an invoice leaves the waybill's own entries alone, so its button
        // must still lead to that page.
        if (kind == afSIrs) {
            form->Click(*form->IrsFat->FaturalastirBtn);
            CHECK(form->SayfaKontrol->ActivePage() == form->IrsFatlastirTS);
        }
        form->Free();
        Run("update tblkullanprogp set yedek5 = null, yedek6 = null");
    }
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* const session = InvoiceModule()->OpenSession(
        {.user = "memur", .password = "memur"}, &database.login());
    InvoiceModule()->InitDll(*session);
    const TPreparedAnswers user({.Form =
                                     [](TForm& form) {
                                         if (auto* list = dynamic_cast<TErrorListForm*>(&form)) {
                                             told += list->memAciklama->Text();
                                             list->TamamBtn->Click();
                                             return true;
                                         }
                                         if (auto* card = dynamic_cast<TMuhCariForm*>(&form)) {
                                             card->TamamBtn->Click();
                                             return true;
                                         }
                                         // A form that is neither the error list nor the account
                                         // card is taken for a picker and gets its search text:
                                         // 601 for documents, "demo" for customers, which leads to
                                         // the customer expected in case 502.
                                         form.Type(form.Caption() == "Belge Rehberi" ? "601\n" : "demo\n");  // a picker
                                         return true;
                                     },
        .Question = [](const QString& text, int kind) -> int {
            // Answered without being recorded, since fixed dates such as 01.02.2026 may lie more
            // than a year from the day of the run, and the expected texts would then change with
            // the calendar.
            if (text.contains("bir yıldan uzak"))
                return mrYes;  // he means that day
            // Questions are recorded here as well as messages, which lets Documents count how
            // often the user was asked.
            told += text;
            return IsQuestion(kind) ? answer : mrOk;
        }});
    {
        // The helpers reach the database through the session in force. The block ends this before
        // the session is closed below.
        const SessionScope inForce(session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        Typing();
        Passing();
        Documents();
        Opening();
        Marks();
        ClosedMonth();
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
