// Lines as a user types them, with the keyboard alone: what goes into the tables, what is refused, and where the cursor
// stands then.
#include "module/core/settings/special_params.h"
#include "module/core/session/session.h"
#include "module/entry/exports.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/params.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/ui/screen.h"

// Drives the real entry form by simulated keys against a test database and compares the stored
// rows, the list, the messages and the focused control with what is expected. A test opens a
// document by number with Open, sends keys through Press and reads the tables back with
// StoredLines. The handlers set up in main answer the dialogs and append their texts to told,
// which all tests share, so a test clears it just before the step it watches. The tests also share
// one database and keep apart by document number. A mismatch is printed and counted in failures,
// the exit code, and the run goes on.
static QStringList told;  // what the user was shown
static void Run(const char* sql) { NeededSession().Connection().run(sql); }

static QString Value(const QString& sql)
{
    TXQuery q;
    return q.RecSQL(sql) ? q.Fields(0).AsString() : QString("none");
}

// One string for the stored lines of a document, in the order of sira: code, quantity, price and,
// if there is one, discount. A zero discount becomes null and concat_ws drops it, so a line
// without discount reads "STK-002 4 250". The aggregate yields a row even when nothing matches, so
// a document without lines gives an empty string, not "none". The number is padded with zeros to
// the 15 characters of fisno.
static QString StoredLines(const QString& number)
{
    return Value(
        "select string_agg(concat_ws(' ',stok_kodu,trim_scale(sthar_gcmik),trim_scale(sthar_bf),nullif(trim_scale(case "
        "isktipi when 'T' then sthar_satisk else sthar_satisk*100000 end),0)),', ' order by sira)"
        " from sthar where fisno='"
        + number.rightJustified(15, '0') + '\'');
}

// Keys: \n Enter, ^ page up, _ page down, + F8 (new line), & Shift+F8 (one like the chosen), ~ F7 (delete), @ F5
// (save), ! F6 (cancel), < Shift+Tab.
static void Press(TGnlFatFrm& form, const char* keys)
{
    for (const QChar key : QString::fromUtf8(keys)) {
        switch (key.unicode()) {
        case '^': form.Key(VK_PRIOR); break;
        case '_': form.Key(VK_NEXT); break;
        case '+': form.Key(VK_F8); break;
        case '&': form.Key(VK_F8, ssShift); break;
        case '~': form.Key(VK_F7); break;
        case '@': form.Key(VK_F5); break;
        case '!': form.Key(VK_F6); break;
        case '<': form.Key(VK_TAB, ssShift); break;
        default: form.Type(QString(key).toUtf8().constData());
        }
        // Work that a key has posted must be finished before the next key arrives, or that key
        // would meet the form in a state no user sees.
        while (ProcessMessages()) {
        }
    }
}

// Leaves the form on the page of the lines with the cursor on the code, for a new number as well
// as for a known one.
static TGnlFatFrm* Open(const QString& number)
{
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    form->Type((number + '\n').toUtf8().constData());
    // The cursor stops at the customer when the number is new. A document that has one already
    // goes past this field, and typing here would land elsewhere.
    if (form->ActiveControl() == form->CariKod)
        form->Type("120001\n");
    // Enter walks through the header fields until the page changes. The bound of 20 ends the walk
    // if a field keeps the cursor; the check below then reports it.
    for (int i = 0; i < 20 && form->SayfaKontrol->ActivePage() == form->UstTS; i++)
        Press(*form, "\n");
    CHECK(form->SayfaKontrol->ActivePage() == form->KalemTS && form->ActiveControl() == form->Kod);
    return form;
}

// Unlike an assertion it doesn't stop the test, so one run shows all differences. The comma keeps
// the count under the same condition as the print.
static void Expect(const QString& what, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: '%s' instead of '%s'\n", qPrintable(what), qPrintable(found), qPrintable(expected)),
            failures++;
}

// One document typed from nothing. An empty lines means that nothing may be stored; told holds the
// messages joined by " | ", and focus the name of the control where the cursor must end.
struct TCase {
    const char *name, *keys, *lines, *told, *focus;
};
static constexpr char kThree[] = "STK-001 10 100 10, STK-002 4 250, STK-003 5 80";
// The keys that produce kThree: code, quantity, price and discount, each closed by Enter. A bare
// Enter leaves the discount empty. It is a macro because the cases append further keys by joining
// string literals.
#define THREE "STK-001\n10\n100\n10\nSTK-002\n4\n250\n\nSTK-003\n5\n80\n\n"
// After THREE the cursor stands on a new line, so ^ fetches the third line, ^^ the second and ^^^
// the first. "^^\n7\n\n\n" thus passes the code of STK-002, makes its quantity 7 and keeps its
// price and discount. In "^^^\n1_2_3@" each page down stores the line and stays in the quantity
// column, so 1, 2 and 3 go to three lines one below the other, and F5 stores the last.
static const TCase kCases[] = {
    {"first example", THREE, kThree, "", "Kod"},
    {"prices of the cards", "STK-001\n2\n\n\nSTK-005\n3\n\n\n", "STK-001 2 100, STK-005 3 10", "", "Kod"},
    {"unknown stock", "YOK-1\n", "",
        "Stok kodu bulunamadı. Ctrl+F2 ile arayın. Kartını açmak için F4'e basıp stok yazın.", "Kod"},
    {"code typed too long", "STK-001STK-001STK-001STK-001STK-001STK-001\n", "",
        "Stok kodu bulunamadı. Ctrl+F2 ile arayın. Kartını açmak için F4'e basıp stok yazın.", "Kod"},
    {"quotes in a code", "'; drop table sthar; #\n", "",
        "Stok kodu bulunamadı. Ctrl+F2 ile arayın. Kartını açmak için F4'e basıp stok yazın.", "Kod"},
    {"a locked stock", "STK-004\n", "", "Stok Kodu:STK-004 Stok kilitli.", "Kod"},
    {"then another one", "STK-004\nSTK-001\n1\n\n\n", "STK-001 1 100", "Stok Kodu:STK-004 Stok kilitli.", "Kod"},
    {"letters in a number", "STK-001\n1a2b\n\n\n", "STK-001 12 100", "", "Kod"},
    {"a point before the kurus", "STK-001\n1.5\n450.50\n\n", "STK-001 1.5 450.5", "", "Kod"},
    {"quantity 0", "STK-001\n0\n", "", "Miktar girilmelidir.", "Miktar"},
    {"price 0", "STK-001\n1\n0\n", "", "Fiyat sıfır olamaz.", "Fiyat"},
    {"a price whose kurus no double holds", "STK-001\n1\n99999999999999\n\n", "",
        "Sayı çok büyük: miktar, fiyat ve tutar 10 trilyondan küçük olmalıdır.", "Fiyat"},
    {"discount above 100", "STK-001\n1\n\n101\n", "", "Oran 0 ile 100 arasında olmalıdır.", "Iskonto1"},
    {"put right", "STK-001\n1\n\n101\n5\n", "STK-001 1 100 5", "", "Kod"},
    {"the quantity of the middle line corrected", THREE "^^\n7\n\n\n", "STK-001 10 100 10, STK-002 7 250, STK-003 5 80",
        "", "Kod"},
    {"a price of its own stays when the quantity changes", "STK-001\n3\n90\n5\n^\n7\n\n\n", "STK-001 7 90 5", "",
        "Kod"},
    {"its stock exchanged", THREE "^^STK-005\n7\n\n\n", "STK-001 10 100 10, STK-005 7 10, STK-003 5 80", "", "Kod"},
    {"quantities down the column", THREE "^^^\n1_2_3@", "STK-001 1 100 10, STK-002 2 250, STK-003 3 80", "", "Kod"},
    {"a change, then a new line", THREE "^^\n7+STK-005\n1\n\n\n",
        "STK-001 10 100 10, STK-002 7 250, STK-003 5 80, STK-005 1 10", "", "Kod"},
    {"a change taken back", THREE "^^\n7!", kThree, "", "Kod"},
    {"a new line given up", THREE "STK-005\n7!", kThree, "", "Kod"},
    {"stored from the price", "STK-001\n2\n90@", "STK-001 2 90", "", "Kod"},
    {"a change that is refused", THREE "^^\n0_", kThree, "Miktar girilmelidir.", "Miktar"},
    {"another stock, then its own again", THREE "^^STK-005\n<<<STK-002\n\n\n\n", kThree, "", "Kod"},
    {"deleted", THREE "^^~", "STK-001 10 100 10, STK-003 5 80", "Kalem silinsin mi?", "Kod"},
    {"deleted, then one more", THREE "^^~+STK-005\n1\n\n\n", "STK-001 10 100 10, STK-003 5 80, STK-005 1 10",
        "Kalem silinsin mi?", "Kod"},
    {"all deleted: no document is left", "STK-001\n1\n\n\n^~", "", "Kalem silinsin mi?", "Kod"},
    {"and begun again", "STK-001\n1\n\n\n^~STK-002\n1\n\n\n", "STK-002 1 250", "Kalem silinsin mi?", "Kod"},
    {"a line copied", THREE "^^^&", "STK-001 10 100 10, STK-002 4 250, STK-003 5 80, STK-001 10 100 10", "", "Kod"},
    {"a barcode", "8690000000017\n2\n\n\n", "STK-003 2 80", "", "Kod"},
    {"a label of the scales", "2701234015003\n\n\n\n", "STK-005 1.5 10", "", "Kod"},
    {"back to the code without a change", "STK-001\n3\n90\n<<<\n\n\n\n", "STK-001 3 90", "", "Kod"},
};

static void Typing()
{
    // The cases about the locked stock, the barcode and the scales depend on these three changes,
    // which stay in the database for the tests that run later.
    Run("update tblstsabit set kilit='E' where stok_kodu='STK-004'");
    Run("update tblstsabit set barkod1='8690000000017' where stok_kodu='STK-003'");
    // The label typed in the cases is 2701234015003: it begins with this barcode, and the 01500
    // after it must arrive as a quantity of 1.5.
    Run("update tblstsabit set barkod2='2701234',c_yedek6='E' where stok_kodu='STK-005'");  // sold by weight
    // The first case gets 101. The numbers must not run into those of the other tests, which begin
    // at 201, because a known number would open their document.
    int number = 100;
    for (const TCase& c : kCases) {
        const QString no = QString::number(++number);
        TGnlFatFrm* form = Open(no);
        // Only after Open, so that messages from opening the document don't count for the case.
        told.clear();
        Press(*form, c.keys);
        if (form->UstSB->SimplePanel())  // a refused field says why in the status line
            told += form->UstSB->SimpleText();
        const QString lines = StoredLines(no);
        Expect(c.name, lines, c.lines);
        Expect(QString(c.name) + ", told", told.join(" | "), QString::fromUtf8(c.told));
        // With no active control the name is empty, which differs from any expected one and is
        // reported instead of crashing.
        Expect(QString(c.name) + ", focus", form->ActiveControl() ? form->ActiveControl()->Name() : QString(), c.focus);
        // The list shows the same lines, and the header stands with them.
        QStringList shown;
        for (int row = 1; row < form->KalemListesi->RowCount(); row++)
            if (!form->KalemListesi->Cells(1, row).isEmpty())
                shown += form->KalemListesi->Cells(1, row);
        QStringList codes;
        // The code is what stands before the first space of a stored line, so lines without a
        // discount need no special care.
        for (const QString& line : lines.split(", ", Qt::SkipEmptyParts))
            codes += line.section(' ', 0, 0);
        Expect(QString(c.name) + ", list", shown.join(' '), codes.join(' '));
        // "1Y" is a single header whose update_kodu is Y, the mark of a document not yet
        // confirmed. Without a header the count is 0 and coalesce adds nothing. This way a
        // document whose last line was deleted is shown to lose its header, too.
        Expect(QString(c.name) + ", header",
            Value("select count(*)||coalesce(min(update_kodu),'') from fatuirs where fatirs_no='"
                + no.rightJustified(15, '0') + '\''),
            lines.isEmpty() ? "0" : "1Y");
        form->Free();
    }
}

// Row 0 is the heading. A lone blank row gives an empty string, but a blank row beside filled ones
// would leave a stray space and fail the comparison.
static QString Shown(const TGnlFatFrm& form)  // the list
{
    QStringList lines;
    for (int row = 1; row < form.KalemListesi->RowCount(); row++)
        lines += form.KalemListesi->Cells(1, row);
    return lines.join(' ');
}

// Enter and F7 on a line of the list; a code in small letters; a first line is not dropped without a question.
static void KeysOfTheList()
{
    TGnlFatFrm* form = Open("771");
    Press(*form, "stk-001\n1\n\n\nSTK-002\n2\n\n\nSTK-003\n3\n\n\n");
    // Rows count from 1, below the heading. The list must have the focus, as F7 and Enter are
    // meant for its chosen row here and not for the editor.
    const auto choose = [&](int row) { form->KalemListesi->SetFocus(), form->KalemListesi->MoveTo(1, row); };
    choose(2);
    Press(*form, "~");
    Expect("F7 in the list", Shown(*form), "STK-001 STK-003");
    choose(1);
    Press(*form, "\n");
    CHECK(form->ActiveControl() == form->Kod && form->Kod->Text() == "STK-001");
    form->Close();
    ProcessMessages();

    form = Open("772");
    // The code is accepted but no quantity follows, so the line is begun and not stored when the
    // form is closed.
    Press(*form, "STK-001\n");
    told.clear();
    form->Close();
    ProcessMessages();
    CHECK(told.size() == 1 && told[0].startsWith("Yazılmakta olan satır"));
}

// The program ended while a document was being typed: its number brings it back as it was.
static void Interrupted()
{
    TGnlFatFrm* form = Open("201");
    // The 5 is typed without Enter, so the third line is still in the fields when the form is
    // destroyed. Only the first two can come back.
    Press(*form, "STK-001\n10\n100\n10\nSTK-002\n4\n250\n\nSTK-003\n5");
    form->Free();
    told.clear();
    form = Open("201");
    // The messages are appended to the list, so that any message on opening spoils the comparison.
    Expect("opened again", Shown(*form) + told.join(' '), "STK-001 STK-002");
    Press(*form, "STK-003\n5\n80\n\n");
    Expect("gone on with", StoredLines("201"), kThree);
    Press(*form, "^^^\n12\n\n\n");
    Expect("corrected after opening", StoredLines("201"), "STK-001 12 100 10, STK-002 4 250, STK-003 5 80");
    form->Free();
}

// Whatever call to the server fails while a line is stored: all of it is written or nothing. It stands in the fields
// then, and Enter tries again.
static void BrokenConnection()
{
    // Round n lets the n-th call fail. If storing took three calls, rounds 1 to 3 would each break
    // one of them, and round 4 would hear only three, fewer than its number, and end the loop
    // after an undisturbed run. So the loop needs no change when the number of calls does.
    for (int call = 1, heard = call; heard >= call; call++) {
        const QString number = QString::number(300 + call);
        TGnlFatFrm* form = Open(number);
        Press(*form, "STK-001\n10\n100\n");
        told.clear();
        // Set beforehand because an exception skips the count below; the loop then goes on with
        // the next call.
        heard = call;
        try {
            // Lives only inside the try block, so that the connection works again for the queries
            // and the second attempt below.
            const db::ServerCalls failing(call);
            Press(*form, "\n");
            heard = int(failing.texts.size());
        } catch (const std::exception& error) {
            told += error.what();
        }
        const QString what = "call " + QString::number(call) + " fails";
        // A failure that reached the user must have left no row in the table and none in the list,
        // with the code still in its field. The four Enters then pass code, quantity, price and
        // discount with the values typed before. If nothing was told, the line must have been
        // stored at the first attempt.
        if (!told.isEmpty()) {
            Expect(what,
                StoredLines(number) + Shown(*form) + '|' + form->Kod->Text() + '|' + form->ActiveControl()->Name(),
                "|STK-001|Kod");
            Press(*form, "\n\n\n\n");
        }
        Expect(what,
            StoredLines(number) + '|' + Shown(*form) + '|' + form->Kod->Text() + '|' + form->ActiveControl()->Name(),
            "STK-001 10 100|STK-001||Kod");
        form->Free();
    }
}

// Whatever call fails while the stock of the next line is looked up: the cursor stays on its code, and Enter tries
// again. What is typed next never lands in the line before.
static void BrokenWhileStockIsTyped()
{
    for (int call = 1, heard = call; heard >= call; call++) {
        const QString number = QString::number(600 + call), what = "stock, call " + QString::number(call);
        TGnlFatFrm* form = Open(number);
        Press(*form, "STK-001\n10\n100\n\n");
        told.clear();
        heard = call;
        // Typed before the calls are counted, so that only the lookup started by Enter can fail.
        form->Type("STK-002");
        try {
            const db::ServerCalls failing(call);
            Press(*form, "\n");
            heard = int(failing.texts.size());
        } catch (const std::exception& error) {
            told += error.what();
        }
        if (!told.isEmpty()) {
            Expect(what, form->Kod->Text() + '|' + form->ActiveControl()->Name(), "STK-002|Kod");
            Press(*form, "\n");
        }
        Press(*form, "4\n250\n\n");
        // The first line must still read 10 and 100: had the editor stayed on it after the
        // failure, the 4 and the 250 would have overwritten them.
        Expect(what, StoredLines(number), "STK-001 10 100, STK-002 4 250");
        form->Free();
    }
}

// A finished invoice: its tables change with the next confirmation, all at once, or not at all.
static void Correction()
{
    // The lines, the total and mark of the header, the customer's balance from the ledger and the
    // number of rows in gecersizbelge, all in one string, so that a change in just one of them
    // shows. The last count covers the whole table, not only this document.
    const auto tables = [] {
        return StoredLines("501") + " | "
            + Value("select concat_ws(' ',trim_scale(geneltoplam),update_kodu) from fatuirs where "
                    "fatirs_no='000000000000501'")
            + ' ' + Value("select trim_scale(sum(borc-alacak))::text from cahar where belge_no='000000000000501'") + ' '
            + Value("select count(*)::text from gecersizbelge");
    };
    // F5 brings up the totals, and only Enter on their button confirms the invoice. The messages
    // are drained so that the tables are final when they are read.
    const auto confirm = [](TGnlFatFrm& form, const char* lines = "") {
        Press(form, lines);
        Press(form, "@");
        CHECK(TypeInto("ToplamOKBtn", "\n"));
        while (ProcessMessages()) {
        }
    };
    // Before tax the lines come to 900 + 1000 + 400 = 2300, and corrected to 900 + 1750 + 30 =
    // 2680; the totals here include the tax. No mark follows the total, because update_kodu is
    // null once the invoice is confirmed and concat_ws leaves it out.
    const QString typed = QString(kThree) + " | 2720 2720 0",
                  corrected = "STK-001 10 100 10, STK-002 7 250, STK-005 3 10 | 3210.3 3210.3 0";
    told.clear();
    confirm(*Open("501"), THREE);
    Expect("typed", tables(), typed);
    // Giving up comes first: it must leave the tables as they were, so the second round starts
    // from the same invoice.
    for (const bool kept : {false, true}) {
        TGnlFatFrm* form = Open("501");
        const TStrGrid& list = *form->KalemListesi;  // stands on the line that page up will fetch
        CHECK(list.Row() == list.FixedRows() + form->KalemSayisi() - 1);
        // The second line gets 7. Storing it moves on to the third, which F7 deletes, and F8
        // begins the new one for STK-005.
        Press(*form, "^^\n7\n\n\n~+STK-005\n3\n\n\n");
        Expect("corrected, not confirmed", tables(), typed);
        Expect("corrected, shown", Shown(*form), "STK-001 STK-002 STK-005");
        if (kept)
            confirm(*form);
        else
            form->Close();
        Expect(kept ? "confirmed" : "given up", tables(), kept ? corrected : typed);
    }
    // Gathered over both rounds: the first asks about the deletion and about giving up, the second
    // only about the deletion, since confirming asks nothing.
    Expect("told", told.join(" | "),
        "Kalem silinsin mi? | 000000000000501 Demo Müşteri A.Ş.\nBelge değiştirildi, ama kaydedilmedi.\n"
        "Değişikliklerden vazgeçilsin mi? | Kalem silinsin mi?");
}

// Typing goes on after the warning, which is told again with the totals. The stock lacks as much before as after: only
// who takes more is warned.
static void MoreThanThereIs()
{
    Run("update tblsfatuprm set eksi_bakiye_gosterim='E'; update tblstokdp set eksibakiye='E'");
    RefreshFatParams();
    TGnlFatFrm* form = Open("402");
    // The keys with the number of warnings they lead to. Going from 99999 down to 99998 takes less
    // than is stored already and warns of nothing; going back up takes one more and warns again.
    for (const auto& [keys, warnings] :
        {std::pair("STK-001\n99999\n90\n\n", 1), {"^\n99998\n\n\n", 0}, {"^\n99999\n\n\n", 1}}) {
        told.clear();
        Press(*form, keys);
        // While typing goes on, no dialog may appear, and the price of 90 must have reached the
        // line.
        CHECK(told.isEmpty() && form->GnlFat->FGnlKalemler.IlkKalem()->STra_BF == 90);
        // Changing to the page of the totals brings the warning as a message; the way back readies
        // the form for the next keys.
        for (TTabSheet* page : {form->KayitTS.get(), form->KalemTS.get()})
            form->Event([&] { form->SayfaKontrol->SelectPage(page); });
        Expect(keys, QString::number(told.size()), QString::number(warnings));
    }
    CHECK(form->UstSB->SimpleText().startsWith("Stok: STK-001"));
    form->Free();
    Run("update tblsfatuprm set eksi_bakiye_gosterim='H'");
    RefreshFatParams();
}

static void Statements()
{
    TGnlFatFrm* form = Open("401");
    // A first line also brings the header into being, so the counting starts with the second.
    Press(*form, "STK-001\n10\n100\n\n");
    const auto heard = [&](const char* keys) {
        const db::ServerCalls calls;
        Press(*form, keys);
        return calls.texts.size();
    };
    // The three counts continue one and the same line, so their order matters; declarators are
    // evaluated from left to right.
    const size_t read = heard("STK-002\n"), typed = heard("4\n250\n"), stored = heard("\n");
    if (read > 4 || typed || stored > 3 + 1)  // and the lock of the header
        std::printf("statements: %zu to read a stock, %zu while typing, %zu to store the line\n", read, typed, stored),
            failures++;
    form->Free();
}

int main()
{
    // Unbuffered, so that what was printed before a crash is not lost.
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    // Answers in place of the user, since a dialog would otherwise wait forever. An error list is
    // read and closed; for other forms false is returned. Questions get yes and plain messages OK,
    // so a test learns of them only through told.
    const TPreparedAnswers user({.Form =
                                     [](TForm& form) {
                                         auto* list = dynamic_cast<TErrorListForm*>(&form);
                                         if (!list)
                                             return false;
                                         told += list->memAciklama->Text();
                                         list->TamamBtn->Click();
                                         return true;
                                     },
        .Question =
            [](const QString& text, int kind) {
                told += text;
                return IsQuestion(kind) ? mrYes : mrOk;
            }});
    {
        // Run takes its connection from the session in force, so all tests stay within this scope,
        // which ends before the session is closed.
        const SessionScope inForce(session);
        WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
        Correction();
        KeysOfTheList();
        Typing();
        Interrupted();
        BrokenConnection();
        BrokenWhileStockIsTyped();
        Statements();
        MoreThanThereIs();
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
