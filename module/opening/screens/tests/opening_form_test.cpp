// The road of a newcomer: balances out of a workbook, an unknown code that stops them all, posted, and taken back.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/opening/screens/opening_form.h"
#include "module/ui/import/tests/importing_user.h"
#include "module/ui/links/form_link.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/questions.h"

static void Type(TAcilisFisiFrm& form, TKorvanCxGrid& grid, int row, const char* column, const QString& text)
{
    // The text goes through the cell's own editor, so CellEdited runs as it does for a user.
    // Setting the line's field directly would skip the check.
    form.Event([&] {
        grid.FocusGridRow(row);
        CHECK(grid.BeginEdit(grid.GetColumnByPropName(column)));
        form.ActiveControl()->SetText(text);
        grid.EndEdit(true);
    });
}

// Cells show amounts and rates rounded; who only walks through them changes nothing.
static void WalkedThroughWithEnter(TAcilisFisiFrm& form)
{
    TOpeningVoucher voucher = NewOpening();
    const auto add = [&](TOpeningKind kind, TOpeningLine line) {
        voucher.Kalemler[kind].push_back(std::make_unique<TOpeningLine>(std::move(line)));
    };
    // The amounts and rates have more decimals than a cell may show, so a cell that wrote its
    // rounded text back would be noticed.
    add(okCustomers, {.Kod = "120001", .Borc = 1000.55, .Doviz = "USD", .Kur = 40.12345678, .Vade = Today()});
    // The unknown code shows that storing and walking through leave a faulty line as it is, too.
    add(okCustomers, {.Kod = "YOK", .Borc = 7});
    add(okStocks, {.Kod = "STK-001", .Depo = 1, .Miktar = 3.3333, .Maliyet = 12.3456789});
    add(okBanks, {.Kod = "GAR-USD", .Borc = 200.12, .Kur = 40.987654321});
    StoreOpening(voucher);
    // Whole rows are compared as JSON text in a fixed order, so a change in a column not named
    // here is found as well.
    const QString lines =
        "select string_agg(to_jsonb(l)::text, ' ' order by tur, sira) from tblacilistra l where fisno = "
        + QString::number(voucher.FisNo);
    const QString before = Value(lines);
    form.FisNo->SetText(QString::number(voucher.FisNo));
    // Leaving the field is what loads the stored voucher. Changes left from the test before are
    // asked about here and given up by the answer yes.
    form.FisNo->DoExit();
    for (TKorvanCxGrid* grid : {&*form.Cariler, &*form.Stoklar, &*form.Bankalar}) {
        form.Sayfalar->SetActivePage(dynamic_cast<TTabSheet*>(grid->Parent()));
        grid->SetFocus();
        for (int i = 0; i < 40; i++)
            form.Type("\n");
    }
    // A stored voucher is saved even if nothing was changed, so the comparison below is with rows
    // that were written again from the form.
    form.btnKaydet->Click();
    CHECK(Value(lines) == before);
    // Deleted again, so that its number is free for the tests that follow.
    form.btnSil->Click();
}

static void Pick(TAcilisFisiFrm& form, QDate day)
{
    form.Event([&] {
        form.Tarih->SetFocus();
        form.Tarih->UserPick(day.startOfDay());
        // Moving the focus away makes the date field run its exit, and with it TakeDate.
        form.Aciklama->SetFocus();
    });
}

// From the header to a posted line with the keyboard alone. A rate that was typed stays, one of the day goes with it.
static void TypedWithKeysAlone(TAcilisFisiFrm& form, QStringList& told)
{
    // Rates for a day nine days back: the checks below expect 30 for USD and 35 for EUR. Both
    // differ from today's, so it shows which day a rate was taken from.
    NeededSession().Connection().run(
        "insert into doviz (sira, tarih, dov_alis, dov_satis) values (1, current_date - 9, 30, 30),"
        " (2, current_date - 9, 35, 35)");
    const QDate today = form.Tarih->Date();
    form.Sayfalar->SetActivePage(form.CariTS);
    form.FisNo->SetFocus();
    // Four presses lead from the number through date, description and counter account into the
    // grid, and the fifth opens the code cell. A field added to the header changes this count.
    form.Type("\n\n\n\n\n120002\n100\n");
    form.Cariler->FocusCol(form.Cariler->GetColumnByPropName("Doviz"));
    form.Type("\nUSD\n");
    const auto rate = [&] { return form.Cariler->GetItem<TOpeningLine>(0)->Kur; };
    // Nobody typed a rate: naming the currency was enough to fill in that of today.
    CHECK(form.Cariler->GetItem<TOpeningLine>(0)->Borc == 100 && rate() > 40);
    Pick(form, today.addDays(-9));
    CHECK(rate() == 30);
    form.Cariler->SetFocus();
    form.Cariler->FocusCol(form.Cariler->GetColumnByPropName("Doviz"));
    // A new currency resets the rate, so the 30 of USD must not stay.
    form.Type("EUR\n");
    CHECK(rate() == 35);
    Type(form, *form.Cariler, 0, "Kur", "36");
    Pick(form, today);
    // The typed 36 outlives the change of date, and the amount follows it: 100 times 36 is 3600.
    CHECK(rate() == 36 && form.Cariler->GetItem<TOpeningLine>(0)->Tutar == 3600);

    // Somebody else has saved a voucher with the proposed number.
    TOpeningVoucher other = NewOpening();
    // The form has not been stored yet, so both vouchers hold the same proposed number at this
    // point.
    StoreOpening(other);
    form.btnKaydet->Click();
    // TakeHeader asked for a number again while saving, so the form moved on to the next one.
    CHECK(form.FisNo->AsInteger() == other.FisNo + 1);
    // The deletion leaves a gap below the form's number. Typing that number then has to read a
    // voucher that does not exist.
    DeleteOpening(other);
    told.clear();
    try {
        form.FisNo->SetFocus();
        form.Type(qPrintable(QString::number(other.FisNo) + '\n'));
    } catch (const EKorvanWarning& refusal) {
        told += refusal.what();
    }
    // Exactly one message: the refusal. No question came before it, as the voucher had just been
    // saved, and the field is back at its own number.
    CHECK(told.size() == 1 && form.FisNo->AsInteger() == other.FisNo + 1);
    CHECK(form.CloseQuery() && told.size() == 1);
    form.Aciklama->SetText("Başka");
    // A header text sets no flag, so this shows that the comparison in Changed() finds it.
    CHECK(form.CloseQuery() && told.size() == 2);
}

// Balances out of a spreadsheet, which writes amounts in many ways: all of them, or none and a word about it.
static void PastedFromASpreadsheet()
{
    TAcilisFisiFrm& form = *TForm::New<TAcilisFisiFrm>(nullptr);
    form.Show();
    // Gives back the text of the refusal, or an empty string if the paste was taken.
    const auto paste = [&](int row, const char* column, const char* text) -> QString {
        TClipboard::SetAsText(text);
        form.Event([&] {
            form.Cariler->SetFocus();
            form.Cariler->FocusGridRow(row);
            form.Cariler->FocusCol(form.Cariler->GetColumnByPropName(column));
        });
        form.Type("\n");  // as he who types has it: the cell is open
        try {
            form.Key('V', ssCtrl);
        } catch (const EKorvanWarning& refusal) {
            return refusal.what();
        }
        return {};
    };
    // The spare row is read too, which is why the expected lists end in 0.
    const auto owed = [&] {
        QStringList amounts;
        for (int row = 0; row < form.Cariler->RowCount(); row++)
            amounts += QString::number(form.Cariler->GetItem<TOpeningLine>(row)->Borc);
        return amounts.join(' ');
    };
    // Pasted cells follow the visible columns, here Kod, Isim and Borc, so the amount stands
    // third. Two of the three rows had to be added.
    CHECK(paste(0, "Kod", "120001\tbir ad\t500\n120002\t\t500,00\n320001\t\t500\n").isEmpty());
    CHECK(owed() == "500 500 500 0" && form.Cariler->GetItem<TOpeningLine>(2)->Tutar == 500);
    // The third amount cannot be read. The refusal names its row and column, and the check below
    // shows that the two good ones before it were not taken either.
    CHECK(paste(0, "Borc", "1.000,00\n2,000.00 TL\nüç bin\n").contains("3. satır, Borç: üç bin"));
    CHECK(owed() == "500 500 500 0");
    // Three ways of writing: comma for decimals, point for decimals with a currency behind it, and
    // a currency sign with a space between the thousands.
    CHECK(paste(0, "Borc", "1.000,00\n2,000.00 TL\n₺3 000,00\n").isEmpty() && owed() == "1000 2000 3000 0");
    CHECK(form.lblToplam->Caption().contains("6.000,00"));
    form.Free();
}

// A customer who was missing has his card now, and the same workbook is read again.
static void AWorkbookThatIsReadTwice()
{
    TAcilisFisiFrm& form = *TForm::New<TAcilisFisiFrm>(nullptr);
    form.Show();
    QStringList told;
    TAnswers cautious = TAnswers::Mine();
    // Here questions are answered with no, so repeated lines have to disappear again.
    cautious.Question = [&](const QString& text, int) { return told += text, int(mrNo); };
    const TPreparedAnswers answers(cautious);
    // Reads both workbooks into their pages and returns code=amount for the lines, with "!" behind
    // a faulty one. The messages are cleared first, so their count belongs to one reading.
    const auto read = [&](double bank) {
        told.clear();
        form.Sayfalar->SetActivePage(form.CariTS);
        form.DataImportWizardShow(WorkbookOf({"Kod", "Bakiye", "Döviz", "Vade"},
            {{"120001", 1000.0, {}, DateOf(2026, 2, 5)}, {"120001", 1000.0, {}, DateOf(2026, 2, 5)}, {"yok1", 5.0},
                {"120002", 0.0}, {"120002", 10.1, "USD"}}));
        form.Sayfalar->SetActivePage(form.BankaTS);
        form.DataImportWizardShow(WorkbookOf({"Kod", "Bakiye"}, {{"GAR-TL", bank}}));
        QStringList lines;
        // The last row is left out, as it is the empty one for typing.
        for (TKorvanCxGrid* grid : {&*form.Cariler, &*form.Bankalar})
            for (int row = 0; row + 1 < grid->RowCount(); row++) {
                const TOpeningLine& line = *grid->GetItem<TOpeningLine>(row);
                lines += line.Kod + '=' + QString::number(line.Borc) + (line.Hata.isEmpty() ? "" : "!");
            }
        return lines.join(' ');
    };
    // The two equal rows both stay, since nothing stood there before them. The row with a zero
    // balance is gone, and the unknown code is kept with its fault.
    CHECK(read(70) == "120001=1000 120001=1000 yok1=5! 120002=10.1 GAR-TL=70");
    CHECK(
        told.size() == 1 && told[0].startsWith("Bakiyesi olmayan 1 satır") && told[0].contains("\n1 satır işlenemez"));
    // The missing card is made as a copy of an existing one with another code.
    Database().run("insert into tblcasabit select (jsonb_populate_record(c, '{\"cari_kod\": \"yok1\"}')).*"
                   " from tblcasabit c where cari_kod = '120001'");
    form.btnKaydet->Click();
    // The list is built before the loop runs, so its second entry is the number just saved. 999
    // begins a new voucher, and the saved one is then read back from the database.
    for (const QString& number : {QString("999"), form.FisNo->Text()}) {  // on another day
        form.FisNo->SetText(number);
        form.FisNo->DoExit();
    }
    CHECK(read(70) == "120001=1000 120001=1000 yok1=5 120002=10.1 GAR-TL=70");
    // The four are both rows of 120001, yok1 and 120002. That yok1 was faulty at the first reading
    // does not make it a different line.
    CHECK(told.size() == 3 && told[0].startsWith("Bu satırlardan 4 tanesi"));
    CHECK(told[2] == "Fişte zaten olan 1 satır alınmadı.");  // no question: an account has one balance
    // 80 is not the balance that stands there, so this is no repetition: the line stays and is
    // marked.
    CHECK(read(80) == "120001=1000 120001=1000 yok1=5 120002=10.1 GAR-TL=70 GAR-TL=80!");
    form.Free();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    QStringList told;
    // Answers for the whole run: the import window is taken through its steps, and questions get a
    // yes and are kept in told.
    const TPreparedAnswers user({.Form =
                                     [](TForm& window) {
                                         PressNext(dynamic_cast<TfrmKorExcelImport&>(window), 3);
                                         return true;
                                     },
        .Question = [&](const QString& text, int) { return told += text, int(mrYes); }});

    TAcilisFisiFrm& form = *TForm::New<TAcilisFisiFrm>(nullptr);
    form.Show();
    CHECK(form.FisNo->Text() == "1" && form.KarsiHesap->Text() == "500-01-001" && form.Cariler->RowCount() == 1);
    CHECK(!form.Cariler->GetColumnByPropName("Depo")->Visible && form.Stoklar->GetColumnByPropName("Depo")->Visible);

    // The warning is expected, but the page must still have its empty row afterwards.
    CHECK_RAISES(EKorvanWarning, form.btnIsle->Click());  // there are no lines: the first one may be typed all the same
    CHECK(form.Cariler->RowCount() == 1);
    form.btnSatirSil->Click();
    told.clear();

    form.DataImportWizardShow(WorkbookOf({"Kod", "Bakiye", "Döviz", "Kur", "Vade"},
        {{"120001", 1000.5, {}, {}, DateOf(2026, 2, 5)}, {"YOK", 5.0}, {"120002", 100.0, "USD", 40.0}}));
    // Three imported lines and the spare row make four. The focus stands on record 1, the unknown
    // code, and one message told of it.
    CHECK(form.Cariler->RowCount() == 4 && form.Cariler->FocusedRecord() == 1 && told.size() == 1);
    try {
        form.btnIsle->Click();
        // A string literal is not null, so this check fails if posting comes this far without a
        // refusal.
        CHECK(!"posted");
    } catch (const EKorvanWarning& refusal) {
        CHECK(QString(refusal.what()).startsWith("1 satır"));
    }
    Expect("nothing half made", "select count(*) from tblacilismas", "0");
    // The import left the focus on the faulty line, so this deletes YOK and two good customers
    // remain.
    form.btnSatirSil->Click();  // the one that was shown

    form.Sayfalar->SetActivePage(form.StokTS);
    // Typed in small letters, the code must still find its card.
    Type(form, *form.Stoklar, 0, "Kod", "stk-001");
    CHECK(form.Stoklar->GetItem<TOpeningLine>(0)->Isim == "Masa lambası");
    Type(form, *form.Stoklar, 0, "Miktar", "10");
    Type(form, *form.Stoklar, 0, "Maliyet", "12,5");
    CHECK(form.Stoklar->RowCount() == 2 && form.lblToplam->Caption().contains("125,00"));
    CHECK(form.lblToplam->Caption().contains("-5.125,50"));  // what balances 5,000.50 and 125

    form.btnIsle->Click();
    // The spare row is gone once posted, so one stock line is left of two rows.
    CHECK(!form.btnIsle->Enabled() && form.btnGeriAl->Enabled() && form.Stoklar->RowCount() == 1);
    Expect("posted", "select count(*) from cahar where hareket_turu = 'A'", "2");
    form.btnGeriAl->Click();
    CHECK(form.btnIsle->Enabled() && form.Stoklar->RowCount() == 2);
    Expect("taken back", "select count(*) from cahar where hareket_turu = 'A'", "0");
    form.FisNo->SetText("2");
    // Number 1 is in use by now, so 2 begins a new voucher with nothing but its empty row.
    form.FisNo->DoExit();
    CHECK(form.Cariler->RowCount() == 1);
    form.TakeLinkValues(TKorFormLink{.Controls = {{"FisNo", "1"}, {"STOK_KODU", "STK-001"}}}.ToJson());
    CHECK(form.Sayfalar->ActivePage() == form.StokTS);  // from a list of its movements
    form.TakeLinkValues(TKorFormLink{.Controls = {{"FisNo", "1"}, {"CARI_KOD", "120002"}}}.ToJson());
    // 120002 became the second line when YOK was deleted, and two customers with the spare row
    // make three.
    CHECK(form.Cariler->RowCount() == 3 && form.Cariler->FocusedRecord() == 1 && form.CloseQuery());
    form.FisNo->SetText("2");
    form.FisNo->DoExit();
    // This has to run on an unsaved new voucher, which the two lines above provide.
    TypedWithKeysAlone(form, told);
    WalkedThroughWithEnter(form);
    PastedFromASpreadsheet();
    AWorkbookThatIsReadTwice();
    return failures;
}
