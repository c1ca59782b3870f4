// From an invoice to the cards and back, the cards on their own, and workbooks into them.
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/data/writing/record_locks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/ui/dashboards/engine/widget_rows.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/import/tests/importing_user.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/mail/recipients.h"
#include "platform/database/errors.h"
#include "platform/system/suite_libraries.h"
#include "suite/cards/movement_forms.h"
#include "suite/cards/risk_form.h"
#include "suite/cards/tests/card_user.h"

// Pending messages run first, so that a form opened a moment ago has become the active one. The
// cast is to a reference: an active form of another type throws std::bad_cast and does not come
// back as null.
template <class F> static F& ActiveAs()
{
    ProcessMessages();
    return dynamic_cast<F&>(*Screen().ActiveForm());
}

// Opens the program of this kind of card with the code already in its key control. The card is
// whatever form is active afterwards, so nothing else may come to the front in between. An empty
// code gives a card without a record, for callers that type the key themselves.
static TCardForm& CardOf(const TCardLookup& kind, const QString& code)
{
    OpenProgramAt(kind.program, kind.control, code);
    return ActiveAs<TCardForm>();
}

// Types as a user would, into the control that bears the name of the column; the cast is
// unchecked, so that name must belong to a windowed control. A line break at the end of the text
// is typed too: callers end a key with it to bring another record onto the same card.
static void Fill(TCardForm& card, const char* column, const char* text)
{
    card.ShowField(column);
    static_cast<TWinControl*>(card.FindComponent(column))->SetFocus();
    card.Type(text);
}

// The messages after Close let the closing finish before the next step asks for the active form.
// Callers do not touch the form again.
static void Leave(TForm& form)
{
    form.Close();
    ProcessMessages();
}

// Gives what the user was told when the key was pressed, or an empty text if the key did its work.
// The question before a deletion is taken out within the action, because it comes with deletions
// that succeed as well and would make each of them look refused.
static QString Refusal(TTypingUser& user, TForm& form, uint16_t key)
{
    return Refusal(user, [&] {
        form.Key(key);
        user.told.removeAll("Kayıt silinsin mi?");
    });
}

// For a key that must not be refused. The default argument is evaluated where Done is called, so
// the printed line is that of the failing step and not one in here. A failure is counted and the
// test goes on.
static void Done(
    TTypingUser& user, TForm& form, uint16_t key, std::source_location at = std::source_location::current())
{
    if (const QString why = Refusal(user, form, key); !why.isEmpty())
        std::printf("line %d: %s\n", at.line(), qPrintable(why)), failures++;
}

// A copy of the user's answers in which act deals with the windows that come up. They hold only
// while the caller keeps a TPreparedAnswers made from them. The action is captured by value
// because the answers outlive this call.
static TAnswers AtWindows(TTypingUser& user, const std::function<void(TForm&)>& act)
{
    TAnswers answers = user.Answers();
    answers.Form = [act](TForm& form) {
        act(form);
        // A window that act only looked at has no result yet and would wait for ever. One that act
        // has answered, say with Return, already has its result and is left to end by itself.
        if (!form.ModalResult)
            form.Close();
        return true;
    };
    return answers;
}

static void NewCardsFromAnInvoice(TTypingUser& user)
{
    Run("update tblstokparam set c_yedek4 = 'H'");  // a stock that no price list names has the price of its card
    RefreshFatParams();
    TGnlFatFrm& invoice = *user.Open(1);
    // The apostrophe is deliberate: a query that puts this code into its text without doubling it
    // breaks. Later steps use the same customer.
    TCardForm& customer = CardOf(lookups::Customers, "120'9");
    Fill(customer, "CARI_ISIM", "Yeni Müşteri");
    Fill(customer, "M_KOD", "120-01-999");
    // The refusal puts the focus on the field at fault. The next Type relies on that and names no
    // field.
    CHECK(Refusal(user, customer, VK_F5).contains("120-01-999") && customer.ActiveControl()->Name() == "M_KOD");
    customer.Type("120-01-001");
    Fill(customer, "TCKIMLIKNO", "12345678950");
    // Still empty after the refusal: the panel reports only the save that succeeds below.
    CHECK(customer.YapilanSB->Panel(0).isEmpty());
    Done(user, customer, VK_F5);
    CHECK(customer.YapilanSB->Panel(0) == "✓ 120'9 kaydedildi.");
    Leave(customer);

    // The values of the link become fields of a new card. The price has a decimal comma, so 12,5
    // has to reach satis_fiat1 as 12.5, and the 10 after it reaches alis_kdv_kodu.
    TKorFormlinkFactory::GetKorLink(ActEfaturaStok, {"YENI", "Yeni mal", "KG", "12,5", "10", "0", "0", "1"})
        .LinkExecute();
    TCardForm& stock = ActiveAs<TCardForm>();
    Done(user, stock, VK_F5);
    Leave(stock);
    CHECK(Value("select concat_ws(' ', stok_adi, olcu_br1, satis_fiat1::float, alis_kdv_kodu::float, depo_kodu, kilit)"
                " from stsabit join stsabitek using (stok_kodu) where stok_kodu = 'YENI'")
        == "Yeni mal KG 12.5 10 1 H");

    // YENI exists by now, so the same link opens its card, and the other name in the link does not
    // replace the stored one.
    TKorFormlinkFactory::GetKorLink(ActEfaturaStok, {"YENI", "Başka ad"}).LinkExecute();
    CHECK(ActiveAs<TCardForm>().Field("STOK_ADI").AsString() == "Yeni mal");
    Leave(ActiveAs<TCardForm>());

    invoice.Show();
    user.Header("A00000000000201", "120'9");
    user.Enter("Kod", "YENI\n");
    user.Enter("Miktar", "8\n");
    user.Enter("Kod");      // with the price of the card
    invoice.Type("YENI2");  // no such stock: its label leads to a new card
    invoice.Click(dynamic_cast<TControl&>(*invoice.FindComponent("Kod_L")));
    TCardForm& second = ActiveAs<TCardForm>();
    // No field is named: the code came along from the invoice, and the new card waits with the
    // focus on the name.
    second.Type("İkinci mal");
    Done(user, second, VK_F5);
    Leave(second);
    invoice.Show();
    // Return in the code field looks YENI2 up again, now that it has a card, and brings its name
    // into the line.
    invoice.Type("\n");
    CHECK(invoice.Isim->Text() == "İkinci mal");
    // The line of YENI2 has no quantity. Starting a new line drops it, so the totals hold the
    // first line alone.
    invoice.Event([&] { invoice.StartNewLine(); });
    user.Totals();
    user.Confirm();
    // The debt and the identity number stand one after the other: 8 at 12.5 are 100, with 10 % VAT
    // 110, then 12345678950.
    CHECK(Value("select cm_borct::float::text || tckimlikno from casabit join casabitek using (cari_kod)"
                " where cari_kod = '120''9'")
        == "11012345678950");
}

// The account follows the kind of customer; numbers end in check digits, and two cards with the same one are told.
static void ACustomerWhoCanBeInvoiced(TTypingUser& user)
{
    // Written by SQL, past the checks of the card, so that a number that would fail them is
    // already stored when this card is opened below.
    Run("update tblcasabit set vergi_numarasi = '1234567891' where cari_kod = '120002'");
    const auto account = [](const char* customer) {
        return Value(QString("select m_kod from casabit where cari_kod = '%1'").arg(customer));
    };
    TCardForm& card = CardOf(lookups::Customers, "SATAN");
    Fill(card, "CARI_ISIM", "Satan");
    // S makes him a seller. That is why his account below is 320-01-001, while ALAN, whose kind is
    // left alone, gets 120-01-001.
    card.Field("CARI_TIP").Set("S");
    Fill(card, "VERGI_NUMARASI", "6490219553");
    CHECK(Refusal(user, card, VK_F5).contains("Kontrol rakamları") && card.ActiveControl()->Name() == "VERGI_NUMARASI");
    card.Type("6490219552");
    Done(user, card, VK_F5);
    CHECK(account("SATAN") == "320-01-001");

    Fill(card, "CARI_KOD", "ALAN\n");
    Fill(card, "CARI_ISIM", "Alan");
    Fill(card, "VERGI_NUMARASI", "6490219552");
    // This is told and yet not refused: ALAN has its account in the database, so the card was
    // saved. Done would count the message as a failure, hence the CHECK.
    CHECK(Refusal(user, card, VK_F5).contains("SATAN Satan kartında") && account("ALAN") == "120-01-001");

    Fill(card, "CARI_KOD", "120002\n");  // an old number that nobody touches
    Fill(card, "CARI_IL", "Bolu");
    Done(user, card, VK_F5);
    Fill(card, "CARI_KOD", "YABANCI\n");
    Fill(card, "CARI_ISIM", "Fremd GmbH");
    Fill(card, "ULKE_KODU", "DE");
    // With a foreign country the number need not have the Turkish form, and the save goes through
    // without a word about check digits.
    Fill(card, "VERGI_NUMARASI", "DE123");
    Done(user, card, VK_F5);
    Run("insert into tblcahar (sube_kodu, cari_kod, tarih, belge_no, borc, doviz_turu, doviz_tutar)"
        " values (0, 'YABANCI', current_date, 'T2', 240, 1, 6)");
    // The code is typed again to read the card back after its save, now with a debt in currency 1
    // behind it.
    Fill(card, "CARI_KOD", "YABANCI\n");
    card.Field("DOVIZLIMI").Set("E");
    Fill(card, "DOVIZ_TIPI", "2");  // the 6 dollars that he owes would be left out
    CHECK(Refusal(user, card, VK_F5).contains("USD bakiyesi"));
    Leave(card);
}

static void MovementsAndRisk(TTypingUser& user)
{
    // Relies on NewCardsFromAnInvoice, which left this customer owing 110. The 30 is dated
    // tomorrow so that the two movements fall on different days and a starting date can separate
    // them.
    Run("insert into tblcahar (sube_kodu, cari_kod, tarih, belge_no, borc, alacak)"
        " values (0, '120''9', current_date + 1, 'T1', 0, 30)");
    Run("insert into tblcarisk (carikod, risklimiti) values ('120''9', 500)");
    user.Open(1);
    ShowCariHareket("120'9");
    auto& list = ActiveAs<TCariHareketFrm>();
    ProcessMessages();
    const TGridView& rows = list.Liste->View();
    // The balance runs from row to row: 110 after the invoice, 110 - 30 = 80 after the payment.
    CHECK(rows.RowCount() == 2 && rows.Text(0, *rows.FindCol("BAKIYE")) == "110,00"
        && rows.Text(1, *rows.FindCol("BAKIYE")) == "80,00");
    // Setting the date alone is not enough; leaving the control is what makes the list load again.
    // The reference rows stays good, as it is the view of the same grid.
    const auto from = [&](const QDateTime& day) {  // what was before that day is carried over
        list.Tarih.From->SetDate(day);
        list.Event([&] { list.Tarih.From->DoExit(); });
        ProcessMessages();
        return rows.Text(0, *rows.FindCol("ACIKLAMA"));
    };
    // From tomorrow on, the invoice of 110 shrinks into the row carried over, so there are still
    // two rows. The summary counts debit and credit of the period alone, 0 and 30, but its balance
    // of 80 includes what was carried over.
    CHECK(from(Today().addDays(1)) == "Devir" && rows.RowCount() == 2
        && rows.Text(0, *rows.FindCol("BAKIYE")) == "110,00" && rows.Text(1, *rows.FindCol("BAKIYE")) == "80,00"
        && list.lblOzet->Caption().endsWith("Borç: 0,00   Alacak: 30,00   Bakiye: 80,00"));
    // An empty date takes the limit away, and the invoice is a row of its own again.
    CHECK(from({}) != "Devir" && rows.RowCount() == 2);
    // The button opens the document of the focused row. Row 0 is the invoice, whose grand total
    // has to be 110.
    list.Liste->FocusRow(0);
    list.Click(*list.btnBelge);
    CHECK(ActiveAs<TGnlFatFrm>().GnlFat->Ust.GenelToplam == 110);

    double left = 0;
    // One action for two kinds of window: what is left is read off the risk form, which AtWindows
    // then closes, and any other window gets Return. The answers hold to the end of this function,
    // so they also serve the list opened from the price further down.
    const TPreparedAnswers answers(AtWindows(user, [&](TForm& form) {
        ProcessMessages();
        CHECK(FormFaults(form).isEmpty());
        if (auto* risk = dynamic_cast<TRiskBilgiFrm*>(&form))
            left = risk->Kalan->AsFloat();
        else
            form.Key(VK_RETURN);
    }));
    ShowRiskBilgi("120'9");
    // The limit of 500 less the balance of 80.
    CHECK(left == 420);

    TGnlFatFrm& invoice = *user.Open(1);
    user.Header("A00000000000202");
    user.Enter("Kod", "YENI\n");
    user.Enter("Miktar", "1\n");
    user.Enter("Fiyat", "3");
    // Fiyat holds a typed 3. The menu item opens the movements of the stock, where the prepared
    // Return takes a row, and its price of 12.5 replaces the 3 in the line.
    invoice.Event([&] {
        TPopupMenu* menu = PopupMenuOf(invoice.Fiyat);
        menu->Open(invoice.Fiyat);
        menu->Find("Stok Hareket İzleme")->Click();
    });
    user.Enter("Kod");
    CHECK(invoice.KalemSayisi() == 1 && invoice.GnlFat->FGnlKalemler.KlmList()[0]->STra_BF == 12.5);
}

// Ten for 110 each, with 10 % VAT in the price and 10 % off. The company keeps gross prices.
static void PricesOfMovements(TTypingUser& user)
{
    user.Open(1);
    TSampleDocument sale;
    sale.fat.Prm.BRUT_GECSIN = 'E';
    sale.Head("A00000000000777");
    sale.fat.Ust.KDV_Dahilmi = true;
    // Ten pieces at 110 with 10 % off; KDV_Dahilmi above says that the 110 contains the VAT.
    sale.Line("STK-003", 10, 110, 10);
    CHECK(sale.Save() || sale.Tell());
    CHECK(GetModuleDLLProc<bool(TBasisClass&, const QString&)>("GenelServis", "HareketAc")(user.session, "STK-003"));
    auto& list = ActiveAs<TStokHareketFrm>();
    ProcessMessages();
    const TGridView& rows = list.Liste->View();
    // 110 / 1.10 = 100 is the price before the discount, and 100 less 10 % is the 90 after it.
    for (const auto& [column, price] : {std::pair("STHAR_BF", 100), {"STHAR_NF", 90}})
        CHECK(ParseAmount(rows.Text(0, *rows.FindCol(column))) == price);
    Leave(list);
    // The stored query of the chart is wrapped as a subquery, so that its own column titles can be
    // selected and filtered. The text passed on starts at the column list, without a select. The
    // expected 900 is 10 pieces at the net 90.
    const QString chart = Value("select vtsorgu from dwveriseti where kod = 'CARISTOK'");
    CHECK(TWidgetRows(ReadUserQuery("\"Çıkan\" from (select " + chart + ") q where \"Stok Kodu\" = 'STK-003'"))
              .Number(0, 0)
        == 900);
}

// 120 dollars less 20, and 10 more in the other branch: the head office sees all that he owes.
static void OwesDollarsToTwoBranches(TTypingUser&)
{
    // Runs after SharedByAllBranches, which has called AddBranch; the third movement below belongs
    // to branch 1. As head office, branch 0 sees that row too.
    Run("update tblsubeler set merkezmi = 'E' where sube_kodu = 0");
    Run("insert into tblcasabit (sube_kodu, cari_kod, cari_isim, dovizlimi, doviz_tipi) values (-1, 'USD1', 'A', 'E', "
        "1)");
    Run("insert into tblcahar (sube_kodu, cari_kod, tarih, belge_no, borc, alacak, doviz_turu, doviz_tutar) values"
        " (0, 'USD1', current_date - 1, 'F1', 4800, 0, 1, 120), (0, 'USD1', current_date, 'T1', 0, 800, 1, 20),"
        " (1, 'USD1', current_date, 'F2', 400, 0, 1, 10)");
    ShowCariHareket("USD1");
    auto& list = ActiveAs<TCariHareketFrm>();
    ProcessMessages();
    const TGridView& rows = list.Liste->View();
    const TGridCol& dollars = *rows.FindCol("DOVIZ_BAKIYESI");
    // The column of dollars has to be visible for a customer kept in a currency. It runs like the
    // balance: 120 - 20 = 100, then 110 with the row of branch 1.
    CHECK(dollars.Visible && rows.RowCount() == 3 && rows.Text(1, dollars) == "100,00"
        && rows.Text(2, dollars) == "110,00" && rows.Text(2, *rows.FindCol("SUBE_KODU")) == "1");
    // In lira 4800 - 800 + 400 = 4400, and the 110 dollars stand beside it.
    CHECK(list.lblOzet->Caption().endsWith("Bakiye: 4.400,00   110,00 USD"));
    Leave(list);
    Run("delete from tblcahar where cari_kod = 'USD1'");
}

static void KeysOnACode(TTypingUser& user)
{
    // Makes 120002 the other code of 120001; Ctrl+B below goes from the one to the other.
    Run("insert into tblcarialtkod values ('120001', '120002', 1)");
    OpenProgramAt({5, 9}, "CARI_KOD", "");
    auto& form = ActiveAs<TCariHareketFrm>();
    form.CARI_KOD->SetFocus();
    // Each window that F2 brings up gets Return, which takes the row it starts on.
    const TPreparedAnswers answers(AtWindows(user, [](TForm& picker) { picker.Key(VK_RETURN); }));
    form.Key(VK_F2);  // the first kind, and its first code
    CHECK(form.CARI_KOD->Text().startsWith("120"));
    form.CARI_KOD->SetText("120001");
    form.Key('B', ssCtrl);
    CHECK(form.CARI_KOD->Text() == "120002");
    form.CARI_KOD->SetText("yok");
    // Ctrl+K opens the card of the code in the field. For a code that has none the user is told
    // so, and this form stays active.
    form.Key('K', ssCtrl);
    CHECK(user.told.last().contains("yok kodlu"));
    // The code of a stock in a field for customers: the same key finds the stock and opens its
    // card.
    form.CARI_KOD->SetText("STK-002");
    form.Key('K', ssCtrl);
    CHECK(ActiveAs<TCardForm>().Field("STOK_ADI").AsString() == "Ofis koltuğu");
    Leave(ActiveAs<TCardForm>());
    CHECK(GetModuleDLLProc<bool(TBasisClass&, const QString&)>("GenelServis", "HareketAc")(user.session, "YENI"));
    CHECK(ActiveAs<TStokHareketFrm>().lblOzet->Caption().startsWith("Yeni mal"));
    Leave(ActiveAs<TStokHareketFrm>());
    CHECK(!OpenSmartCode(form) && user.told.last().contains("AkilliKod"));  // a neighbour that is not installed
    Leave(form);
}

static void TwoUsersAndDeletion(TTypingUser& user)
{
    // Two cards open on one code stand for two users. IKI does not exist when either is opened;
    // the second card creates it, so the first may no longer save its own new record over it.
    TCardForm& first = CardOf(lookups::Customers, "IKI");
    Fill(first, "CARI_ISIM", "Birinci");
    TCardForm& second = CardOf(lookups::Customers, "IKI");
    Fill(second, "CARI_ISIM", "İkinci");
    Done(user, second, VK_F5);
    first.Show();
    CHECK(Refusal(user, first, VK_F5).contains("başka bir kullanıcı"));
    // F6 gives up what was typed, and typing the code again reads the record as it is now. Without
    // that the card would go on being refused.
    first.Key(VK_F6);
    Fill(first, "CARI_KOD", "IKI\n");
    Fill(first, "TCKIMLIKNO", "11111111110\n");  // of the second table
    second.Show();
    Fill(second, "TCKIMLIKNO", "22222222220");
    Done(user, second, VK_F5);
    Leave(second);
    first.Show();
    // The other card has changed nothing but a column of casabitek. That is a conflict too, so the
    // comparison must cover both tables of the card.
    CHECK(Refusal(user, first, VK_F5).contains("başka bir kullanıcı"));
    first.Key(VK_F6);
    Fill(first, "CARI_KOD", "IKI\n");
    CHECK(first.Field("TCKIMLIKNO").AsString() == "22222222220");

    Done(user, first, VK_F7);
    // The deletion has to take the row in the second table with it.
    CHECK(Value("select count(*) from casabitek where cari_kod = 'IKI'") == "0");
    Fill(first, "CARI_KOD", "120'9\n");
    CHECK(Refusal(user, first, VK_F7).contains("silinemez"));
    // The refused deletion of a customer with movements leaves his risk limit standing: nothing
    // that belongs to the card may go unless the card itself goes.
    CHECK(Value("select count(*) from carisk where carikod = '120''9'") == "1");
    Leave(first);
}

static void DeletedWhileItsLineIsTyped(TTypingUser& user)
{
    TCardForm& card = CardOf(lookups::Stocks, "GIDER");
    Fill(card, "STOK_ADI", "Gidecek");
    Done(user, card, VK_F5);
    Leave(card);
    TGnlFatFrm& invoice = *user.Open(1);
    user.Header("A00000000000203");
    user.Enter("Kod", "GIDER\n");
    user.Enter("Miktar", "1\n");
    user.Enter("Fiyat", "3");
    // A second window deletes the stock while the invoice holds it in an unfinished line. That
    // line is not in the database yet, so the deletion has nothing to stop it.
    TCardForm& again = CardOf(lookups::Stocks, "GIDER");
    Done(user, again, VK_F7);
    Leave(again);
    invoice.Show();
    QString why;
    // Return goes from field to field until the line is about to be taken and the missing card is
    // told. The bound of 20 ends the loop if nothing is ever said.
    for (int field = 0; field < 20 && why.isEmpty(); field++)
        why = Refusal(user, invoice, VK_RETURN);
    CHECK(why.contains("GIDER kodlu kart") && invoice.KalemSayisi() == 0);
    CHECK(Value("select count(*) from tblsthar where stok_kodu = 'GIDER'") == "0");
}

// The totals on the card move with every invoice; that is no change of the card.
static void InvoicedWhileItsCardIsOpen(TTypingUser& user)
{
    TCardForm& card = CardOf(lookups::Customers, "120'9");
    Fill(card, "CARI_IL", "Van");
    // Written while the card is open with a change not yet saved. The debt on the card rises from
    // 110 to 115.
    Run("insert into tblcahar (sube_kodu, cari_kod, tarih, borc, alacak) values (0, '120''9', current_date, 5, 0)");
    Done(user, card, VK_F5);
    // Van115 shows both halves: the typed city was saved, and the total kept the 5 that came in
    // between instead of going back to the 110 the card had read.
    CHECK(Value("select cari_il || cm_borct::float from casabit where cari_kod = '120''9'") == "Van115");
    card.Click(*card.btnHareketler);
    // 110 - 30 + 5 = 85.
    CHECK(ActiveAs<TCariHareketFrm>().lblOzet->Caption().endsWith(" 85,00"));
    Leave(ActiveAs<TCariHareketFrm>());
    Leave(card);
    ShowCariKart2("120'9");
    // A control can take the focus only while it is visible, so this proves that the card came up
    // where the risk limit is shown.
    CHECK(static_cast<TWinControl*>(ActiveAs<TCardForm>().FindComponent("RISK_SINIRI"))->CanFocus());
    Leave(ActiveAs<TCardForm>());
}

static void LoggedAndLocked(TTypingUser& user)
{
    // Names the key column that the log is to keep for program 4, 16. The code of the stock is
    // then found in key1.
    Run("insert into korvanlog_mapping (modul_no, program_no, tablename, column1) values (4, 16, 'TBLSTSABIT', "
        "'STOK_KODU')");
    TCardForm& card = CardOf(lookups::Stocks, "STK-005");
    Fill(card, "KDV_ORANI", "10");
    Done(user, card, VK_F5);
    CHECK(Value("select count(*) from tblkorvanlog where tablo = 'tblstsabit' and key1 = 'STK-005' and prgno = 16")
        == "1");
    // The lock is for the same program and code as the card, and it holds for all users, this one
    // included.
    TBelgeKilitlemeAyarlarEngine lock({4, 16}, "STK-005");
    lock.KilitDurumu = bkdTumKullanicilardaKilitli;
    lock.LockOrUnLockData();
    Fill(card, "KDV_ORANI", "20");
    CHECK(!Refusal(user, card, VK_F5).isEmpty());
    // Gives up the 20 typed before, so that the deletion is tried on an unchanged card.
    card.Key(VK_F6);
    CHECK(!Refusal(user, card, VK_F7).isEmpty());
    // Still the 10 of the first save: neither refused key has left anything behind.
    CHECK(Value("select kdv_orani::float from stsabit where stok_kodu = 'STK-005'") == "10");
    Leave(card);
}

static void CodesThatLookAlike(TTypingUser&)
{
    // Copies STK-001 in both tables under a new code. jsonb_populate_record replaces the one
    // column and keeps the others, so no column has to be listed.
    for (const char* table : {"tblstsabit", "tblstsabitek"})
        Run(QString("insert into %1 select (jsonb_populate_record(s, '{\"stok_kodu\":\"KİR\"}')).* from %1 s"
                    " where stok_kodu = 'STK-001'")
                .arg(table));
    for (const auto& [typed, taken] : {std::pair("KIR\n", "KIR"), {"kir\n", "KİR"}}) {
        TCardForm& stock = Open({4, 16});
        stock.Type(typed);
        CHECK(dynamic_cast<TTextControl&>(*stock.FindComponent("STOK_KODUDB")).Text() == QString(taken));
        Leave(stock);
    }
}

static void OneCodeInAllBranches(TTypingUser& user)
{
    // Depot 88 belongs to branch 9 and depot 89 to the branch of the user. The first may not be
    // written over although it is another branch's; the second is corrected as usual.
    Run("insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi) values (9, 88, 'Uzak'), (0, 89, 'Yakın')");
    TCardForm& card = CardOf(lookups::Depots, "88");
    Fill(card, "DEPO_ISMI", "Yeni");
    CHECK(Refusal(user, card, VK_F5).contains("başka bir şubede"));
    card.Key(VK_F6);
    Leave(card);
    TCardForm& own = CardOf(lookups::Depots, "89");
    Fill(own, "DEPO_ISMI", "Yanımızda");
    Done(user, own, VK_F5);
    Leave(own);

    Run("insert into tblbnkhessabit (sube_kodu, korheskodu) values (9, 'UZAK')");
    TCardForm& account = CardOf(lookups::BankAccounts, "UZAK");
    Fill(account, "ACIKLAMA", "Yeni");
    CHECK(Refusal(user, account, VK_F5).contains("başka bir şubede"));
    account.Key(VK_F6);
    Leave(account);
    // The movement is in another branch, and still the account may not be deleted.
    Run("insert into tblbnkhestra (sube_kodu, korheskodu, tarih) values (9, 'GAR-VADE', current_date)");
    TCardForm& moved = CardOf(lookups::BankAccounts, "GAR-VADE");
    CHECK(Refusal(user, moved, VK_F7).contains("silinemez"));
    Leave(moved);
}

// Opens an empty card and types the fields in the order given, so the key has to come first.
// TypeInto is told no card, so this one must stay in front. A field that cannot be reached is
// counted as a failure, and the save is tried all the same.
static void TypeRecord(
    TTypingUser& user, const TCardLookup& kind, const std::vector<std::array<const char*, 2>>& fields)
{
    TCardForm& card = CardOf(kind, "");
    for (const auto& [field, text] : fields)
        if (!TypeInto(field, text))
            std::printf("no way to %s\n", field), failures++;
    Done(user, card, VK_F5);
    Leave(card);
}

static void ATransferOnANewBankAccount(TTypingUser& user)
{
    // The bank comes before its branch, whose record names it.
    TypeRecord(user, lookups::Banks, {{"BANKAKODU", "0111"}, {"BANKAADI", "QNB"}});
    TypeRecord(user, lookups::BankBranches, {{"BANKAKODU", "0111"}, {"SUBEKODU", "00012"}, {"SUBEADI", "Çankaya"}});
    // A branch is known only together with its bank: the same 00012 is found under 0046 and not
    // under 0010.
    CHECK(CodeExists(lookups::BankBranches, "00012", "0046") && !CodeExists(lookups::BankBranches, "00012", "0010"));

    TCardForm& account = CardOf(lookups::BankAccounts, "QNB-TL");
    TypeInto("ACIKLAMA", "QNB ticari hesap");
    TypeInto("KORMUHKODU", "102-01-001");
    CHECK(Refusal(user, account, VK_F5).startsWith("Banka Kodu"));  // which an IBAN would have named
    TypeInto("TCMBBANKAKODU", "0010");
    TypeInto("TCMBSUBEKODU", "00012");
    // 00012 was made for bank 0111 above, but it is asked for under 0010.
    CHECK(Refusal(user, account, VK_F5).contains("00012 tanımlı değil"));
    Fill(account, "TCMBBANKAKODU", "0111");
    // Only the two digits after TR differ from the number accepted below, so it is the check
    // digits that refuse it.
    Fill(account, "IBANNO", "TR13 0011 1000 0000 0000 1234 56");
    CHECK(Refusal(user, account, VK_F5).contains("IBAN"));
    // Small letters and spaces are allowed in typing; what is stored is in capitals and without
    // spaces. The five digits after the check digits, 00111, agree with bank 0111.
    Fill(account, "IBANNO", "tr35 0011 1000 0000 0000 1234 56");
    Done(user, account, VK_F5);
    Leave(account);
    // Answers the list of branches that Ctrl+F2 opens further down: Return takes the row it starts
    // on.
    const TPreparedAnswers branches(AtWindows(user, [](TForm& picker) { picker.Key(VK_RETURN); }));
    TCardForm& again = CardOf(lookups::BankAccounts, "QNB-TL");
    CHECK(again.Field("IBANNO").AsString() == "TR350011100000000000123456");
    Fill(again, "TCMBSUBEKODU", "");
    Fill(again, "TCMBBANKAKODU", "");
    Done(user, again, VK_F5);
    CHECK(again.Field("TCMBBANKAKODU").AsString() == "0111");
    again.ShowField("TCMBSUBEKODU");
    static_cast<TWinControl*>(again.FindComponent("TCMBSUBEKODU"))->SetFocus();
    again.Key(VK_F2, ssCtrl);  // the only branch of this bank
    CHECK(again.Field("TCMBSUBEKODU").AsString() == "00012");
    Done(user, again, VK_F5);
    Fill(again, "KORHESKODU", "QNB-TL\n");
    Fill(again, "IBANNO", "");
    again.Key(VK_DELETE);
    Done(user, again, VK_F5);
    Fill(again, "KORHESKODU", "QNB-TL\n");
    // The bank was saved in its own column and stays when the IBAN is gone.
    CHECK(again.Field("IBANNO").AsString().isEmpty() && again.Field("TCMBBANKAKODU").AsString() == "0111");
    // The branch is checked against the bank again when only the bank changes.
    Fill(again, "TCMBBANKAKODU", "0010");
    CHECK(Refusal(user, again, VK_F5).contains("00012 tanımlı değil"));
    again.Key(VK_F6);
    Leave(again);

    // Each further place of money gets the next account of the ledger. One that cannot be written leaves none there.
    TCardForm& second = CardOf(lookups::BankAccounts, "QNB-2");
    Fill(second, "ACIKLAMA", "QNB ikinci");
    Fill(second, "TCMBBANKAKODU", "0111");
    // Counts the bank account and its account in the ledger: 0 0 is nothing written, 1 1 is both.
    // Anything else is half a save.
    const auto state = [] {
        return Value("select (select count(*) from tblbnkhessabit where korheskodu = 'QNB-2') || ' ' ||"
                     " (select count(*) from muplan where hs_adi = 'QNB ikinci')");
    };
    int failed = 0;
    // Each round lets the save get one server call further before it is cut off. The loop ends as
    // soon as something has been written, so half a save stops it as well and fails the check
    // below.
    for (; failed < 50 && state() == "0 0"; failed++) {
        const db::ServerCalls calls(failed + 1);
        // What the user is told is thrown away, since failure is what these rounds are for.
        Refusal(user, [&] { second.Key(VK_F5); });
    }
    // More than 5 rounds show that the save was really cut off at several points along its way; 50
    // would mean that it never succeeded.
    CHECK(failed > 5 && failed < 50 && state() == "1 1");
    Leave(second);
    TCardForm& till = CardOf(lookups::CashRegisters, "MGZ");
    Fill(till, "KSMAS_NAME", "Mağaza kasası");
    Done(user, till, VK_F5);
    Leave(till);
    Expect("their accounts",
        "select string_agg(concat_ws(' ', hesap_kodu, hs_adi, agm), ', ' order by hesap_kodu) from muplan"
        " where hesap_kodu in (select kormuhkodu from tblbnkhessabit where korheskodu = 'QNB-2' union"
        " select muh_kod from tblkasamas where ksmas_kod = 'MGZ')",
        "100-01-002 Mağaza kasası M, 102-03-002 QNB ikinci M");

    InvoiceModule()->OpenModulProgram(user.session, 37, 13);
    auto& transfer = ActiveAs<TFrmBnkHavale>();
    TypeInto("KorHesKodu", "QNB-TL");
    // The account on the other side is on the second page, which has to be open before its fields
    // can be typed into.
    transfer.Click(*transfer.BtnDigerSayfa);
    ProcessMessages();
    TypeInto("KarsiHesKod", "320001");
    TypeInto("Tutar", "250");
    transfer.Event([&] { transfer.QBnkLogTra->Post(); });
    ProcessMessages();
    CHECK(Value("select ba || tutar::float from tblbnkhestra where korheskodu = 'QNB-TL'") == "A250");
    Leave(transfer);

    // The statement leads to it, and what has moved keeps its currency.
    ShowCariHareket("320001");
    auto& list = ActiveAs<TCariHareketFrm>();
    ProcessMessages();
    // The transfer was made last, so it is the last row of the statement.
    list.Liste->FocusRow(list.Liste->View().RowCount() - 1);
    list.Click(*list.btnBelge);
    ProcessMessages();
    CHECK(ActiveAs<TFrmBnkHavale>().Tutar->AsFloat() == 250);
    Leave(ActiveAs<TFrmBnkHavale>());
    Leave(list);
    TCardForm& moved = CardOf(lookups::BankAccounts, "QNB-TL");
    Fill(moved, "DOVIZTIPI", "1");
    CHECK(Refusal(user, moved, VK_F5).contains("dövizi değişmez"));
    moved.Key(VK_F6);
    Leave(moved);
}

// Without a customer they hold for all of them, until a row of his own.
static void TermsOfACustomerForAStock(TTypingUser& user)
{
    // Each call opens a card of its own and keys the row by customer, stock and starting date; the
    // rate is the one thing that differs between the first call and the third.
    const auto term = [&](const char* customer, const char* rate) {
        OpenProgramAt({5, 990}, "CARI_KOD", customer);
        auto& card = ActiveAs<TCardForm>();
        for (const auto& [field, text] :
            {std::array{"STOK_KODU", "STK-003"}, {"BASTAR", "1.1.2020"}, {"SATISKDVORANI", rate}})
            CHECK(TypeInto(field, text));
        Done(user, card, VK_F5);
        Leave(card);
    };
    term("", "8");
    term("120001", "1");
    term("", "10");  // the same row again
    // Three calls and two rows: the third found the row of the first and changed its 8 to 10.
    CHECK(Value("select count(*) from tblcaristok where stok_kodu = 'STK-003'") == "2");
    const QDateTime today = QDateTime::currentDateTime();
    // 120001 has a row of his own and gets 1. 120002 has none and falls back to the row without a
    // customer, 10.
    CHECK(GetCariStokKdvOrani(true, "120001", "STK-003", today) == 1
        && GetCariStokKdvOrani(true, "120002", "STK-003", today) == 10);
}

// No month has a day 0, and no week an eighth: planning would end there.
static void LoadingDays(TTypingUser& user)
{
    OpenProgramAt({5, 990}, "CARI_KOD", "120002");
    auto& card = ActiveAs<TCardForm>();
    CHECK(TypeInto("STOK_KODU", "STK-003") && TypeInto("BASTAR", "1.1.2020"));
    Fill(card, "YUKLEME_PERIYOD_TIPI", "Ay");
    // A monthly period needs the day, and none has been typed yet.
    CHECK(Refusal(user, card, VK_F5).contains("Kaçıncı gün"));
    Fill(card, "YUKLEME_GUNU", "31");
    Fill(card, "YUKLEME_PERIYOD_TIPI", "Haf");
    // 31 was a day of the month; once the period is a week it is out of range, so the day is
    // checked again when only the period changes.
    CHECK(Refusal(user, card, VK_F5).contains("31"));
    Fill(card, "YUKLEME_GUNU", "Pazartesi");
    Done(user, card, VK_F5);
    Expect("Monday is the second day",
        "select yukleme_gunu from caristok where cari_kod = '120002' and stok_kodu = 'STK-003'", "2");
    Leave(card);
}

static void WhoHearsOfANewOrder(TTypingUser& user)
{
    OpenProgramAt({22, 990}, "ISLEMTIPI", "34");
    auto& card = ActiveAs<TCardForm>();
    // The field takes several user numbers separated by semicolons, and each must exist: 1 does,
    // 77 does not.
    CHECK(TypeInto("NOTIF_SSO_USERID", "1;77"));
    CHECK(Refusal(user, card, VK_F5).contains("77 tanımlı değil"));
    Fill(card, "NOTIF_SSO_USERID", "1;2");
    Done(user, card, VK_F5);
    Leave(card);
    // Drops the parameters that were read before, so that the next line asks the database and sees
    // the row just saved.
    ForgetParamQueries();
    CHECK(GetNotifiedUsers(icitMusSipYeni) == "1;2");
}

// Each definition takes a record, finds it again and lets it go: so every column and table that it names exists.
static void EveryDefinition(TTypingUser& user)
{
    // What to type as the key of each table, part by part; a table not listed gets 77. Dates and
    // references need values that their columns accept. An empty part leaves that field of the key
    // empty.
    const QHash<QString, QStringList> keys{{"CARIALTKOD", {"120002", "120001", "2"}}, {"CARISK", {"120002"}},
        {"STOKBAR", {"STK-001", "869"}}, {"MUPLAN", {"120-01-077"}}, {"DOVIZ", {"1", "5.2.2019"}}, {"STSABIT", {"Z"}},
        {"SEHIRSABIT", {"99"}}, {"STOKHESDEG", {"120-01-001"}}, {"TCMBSUBESABIT", {"0062", "77"}}, {"KULEMAIL", {"A"}},
        {"ESNOZFIY", {"STK-002", "S", "KURUM", "5.2.2019"}}, {"CARISTOK", {"120001", "STK-002", "", "5.2.2019"}},
        {"ESNOZTRA", {"RENK", "77"}}, {"ESNYAPPROF", {"STK-002", "RENK"}}, {"ESNSTMAS", {"STK-002", ""}},
        {"CARIKUR", {"120001", "1", "5.2.2019"}}, {"STOK_MADABC", {"STK-001", "1"}}, {"GENEL_TAKVIM", {"5.2.2039"}},
        {"REFPROJE", {"120001", "", ""}}, {"DAGCARI", {"120001"}}, {"GEKAPSTOK", {"STK-001"}}};
    // A field with a lookup gets the smallest code that exists, as an invented one would be
    // refused. The others get 1, and the branch gets -1. qstrcmp is zero for equal texts, so the 1
    // stands for every other column.
    const auto someValue = [](const TCardField& field) {
        const TCardLookup* codes = field.lookup;
        return !codes ? QString(qstrcmp(field.column, "SUBE_KODU") ? "1" : "-1")
                      : Value(QString("select min(%1) from %2 where %3")
                                  .arg(codes->key, codes->table, *codes->condition ? codes->condition : "true"));
    };
    Run("insert into tbldagbolgesabit (kod, aciklama) values ('B', 'Bölge')");
    Run("insert into tblgekapurunler (kod, ad) values ('P', 'Pil')");
    std::vector<const TCardDef*> all{&StockCard()};
    for (const TCardDef& def : CodeCards())
        if (def.lines.empty())  // those with lines: card_lines_test
            all.push_back(&def);
    for (const TCardDef* def : all) {
        OpenProgramAt(def->program, "", "");
        TCardForm& card = ActiveAs<TCardForm>();
        const auto count = [&] { return Value(QString("select count(*) from ") + def->table).toInt(); };
        // Starts at the first field, and the line break after each part leads to the next field of
        // the key. It is used twice: to make the record and to find it again.
        const auto typeKey = [&] {
            card.SetActiveControl(card.FirstField());
            for (const QString& part : keys.value(def->table, {"77"}))
                card.Type(qPrintable(part + '\n'));
        };
        // of the first bank account alone, and where there is an IBAN
        static const QByteArrayList proposed{"KORMUHKODU", "TCMBBANKAKODU"};
        const int before = count();
        typeKey();
        for (const TCardGroup& group : def->groups)
            for (const TCardField& field : group.fields)
                if (field.required || proposed.contains(field.column))
                    Fill(card, field.column, qPrintable(someValue(field)));
        // This first refusal is kept and joined with that of the deletion, so one printed line
        // shows both. The count in between proves that exactly one row came, and the last count
        // that it went.
        QString refused = Refusal(user, card, VK_F5);
        const int between = count();
        card.Key(VK_F8);
        typeKey();
        refused += Refusal(user, card, VK_F7);
        if (!refused.isEmpty() || between != before + 1 || count() != before)
            std::printf("%s: %s\n", def->table, qPrintable(refused)), failures++;
        card.Key(VK_F6);
        Leave(card);
    }
}

// In a company with branches the user says whose a card is. What a shared card names is not deleted in any branch.
static void SharedByAllBranches(TTypingUser& user)
{
    AddBranch();
    // The session has to read its parameters again to know that there are branches now.
    user.session.ParamDoldur();
    const auto place = "select concat_ws(' ', sube_kodu, isletme_kodu) from tblstsabit where stok_kodu = 'HERKES'";
    TCardForm& card = CardOf(lookups::Stocks, "HERKES");
    Fill(card, "STOK_ADI", "Herkesin");
    Done(user, card, VK_F5);
    Expect("whoever makes it has it", place, "0 1");
    auto& whose = dynamic_cast<TSubeIsletme&>(*card.FindComponent("SubeIsletme"));
    // Sharing is written as branch -1; place then gives -1 1.
    card.Click(*whose.SubelerdeOrtakBtn);
    Done(user, card, VK_F5);
    Expect("everybody's", place, "-1 1");
    // A movement in branch 1 is enough to keep the card from being taken back to branch 0 alone.
    Run("insert into tblsthar (sube_kodu, stok_kodu, sthar_gcmik) values (1, 'HERKES', 1)");
    whose.SubeKodu->SetFocus();
    card.Type("0\n");
    CHECK(Refusal(user, card, VK_F5).contains("Başka şubelerin"));
    card.Key(VK_F6);
    Leave(card);

    // What a branch opens is its own until the head office, which knows it, shares it; its own are not the branch's.
    Run("update tblstsabit set sube_kodu = 1 where stok_kodu = 'HERKES'");
    Run("update tblstsabit set sube_kodu = 0 where stok_kodu = 'STK-002'");
    CHECK(CodeExists(lookups::Stocks, "HERKES"));
    {
        // The block ends the stay in branch 1, so the cards below are opened from the head office
        // again.
        const BranchScope there(1);
        CHECK(CodeExists(lookups::Stocks, "HERKES") && !CodeExists(lookups::Stocks, "STK-002"));
    }
    TCardForm& ofBranch = CardOf(lookups::Stocks, "HERKES");
    Fill(ofBranch, "STOK_ADI", "Şubenin");
    Done(user, ofBranch, VK_F5);
    // The head office corrected the name, and the card did not pass to it by that.
    Expect("corrected it stays the branch's", place, "1 1");
    dynamic_cast<TSubeIsletme&>(*ofBranch.FindComponent("SubeIsletme")).SubeKodu->SetFocus();
    ofBranch.Type("-1\n");
    Done(user, ofBranch, VK_F5);
    Expect("shared", place, "-1 1");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu) values ('STK-001', 'HERKES')");
    CHECK(Refusal(user, ofBranch, VK_F7).contains("silinemez"));  // a recipe needs it
    Leave(ofBranch);

    // Makes all stocks shared, so that what they name is needed in every branch. The detail 1 is
    // then refused its deletion.
    Run("update tblstsabit set sube_kodu = -1");
    TCardForm& details = CardOf(lookups::AccountDetails, "1");
    CHECK(Refusal(user, details, VK_F7).contains("silinemez"));
    Leave(details);
    const BranchScope there(1);
    CHECK(CodeExists(lookups::Stocks, "HERKES"));
}

// Gives one sign for each row of the workbook: + was taken, - was refused, o was left alone
// because it exists and only new ones were wanted. If reasons is given, the first two columns of
// the preview are appended to it, so texts of several imports add up.
static QString ImportInto(TCardForm& card, const QString& file, bool onlyNew = false, QString* reasons = nullptr)
{
    return ImportedStates(
        card, file,
        [&](TfrmKorExcelImport& wizard) {
            const TGridView& shown = wizard.grdPreview->View();
            for (const int row : reasons ? shown.Records() : std::vector<int>())
                *reasons += shown.Text(row, shown.Cols(0)) + ' ' + shown.Text(row, shown.Cols(1)) + '\n';
        },
        onlyNew);
}

static void WorkbooksIntoCards(TTypingUser&)
{
    TCardForm& stocks = CardOf(lookups::Stocks, "");
    // The titles are row 1, so W1 is row 2 and the first reason below, for W2 without a name, says
    // 3. The barcode is a number in one row and text in another, and both must come to the same
    // code.
    const QString file = WorkbookOf({"Stok Kodu", "Stok Adı", "KDV Oranı", "Barkod 1", "Satışa kilitli"},
        {{"W1", "Bir", 10.0, 8690000000012.0, "Evet"}, {"W2"}, {"W3", "Üç", 180.0}, {"W4", "Dört", {}, "8690000000012"},
            {"STK-001", {}, 1.0}, {"W'6", "Altı"}});
    CHECK(ImportInto(stocks, file, true) == "+---o+");
    QString reasons;
    // The same workbook again, now with existing records allowed: STK-001 turns from o to +, and
    // W1 and W'6, made by the first run, are taken as changes.
    CHECK(ImportInto(stocks, file, false, &reasons) == "+---++");
    CHECK(reasons
        == "3 Stok Adı: Boş geçilemez\n4 Satış KDV Oranı: En çok 100 olabilir.\n"
           "5 Barkod 1: Bu barkod W1 stokuna ait.\n");
    // An empty cell changes nothing: STK-001 keeps its name and gets only the rate 1. W'6 has no
    // rate in the workbook and comes out with 20.
    CHECK(Value("select string_agg(stok_adi || kdv_orani::float || satiskilit, ' ' order by stok_adi) from stsabit"
                " join stsabitek using (stok_kodu) where stok_kodu like 'W%' or stok_kodu = 'STK-001'")
        == "Altı20H Bir10E Masa lambası1H");
    const QString box = WorkbookOf({"Stok Kodu", "Stok Adı", "2. birim", "2. Birim Payda", "Barkod 1", "Barkod 2"},
        {{"W7", "Yedi", "KL", 12.0, "8690000000029", "8690000000036"}});
    QString told;
    // The row is taken, and the remark about the box comes with it, once and not once for each
    // barcode.
    CHECK(ImportInto(stocks, box, false, &told) == "+" && told.count("tek AD satar. Kutunun (KL)") == 1);
    Leave(stocks);
}

static void CustomersOutOfAWorkbook(TTypingUser&)
{
    TCardForm& customers = CardOf(lookups::Customers, "");
    QString told;
    const QStringList titles{"Cari Kodu", "Ünvan", "Cari Tipi", "Vergi No"};
    // Two cards with one tax number are both taken and the user is told, just as on the card
    // itself.
    CHECK(
        ImportInto(customers,
            WorkbookOf(titles, {{"X1", "Bir", "Satıcı", "9876543217"}, {"X2", "İki", {}, "9876543217"}}), false, &told)
        == "++");
    CHECK(told.contains("X1 Bir kartında da aynı numara var"));
    CHECK(ImportInto(customers, WorkbookOf(titles, {{"X3", "Üç", {}, "9876543218"}}), false, &told) == "-");
    CHECK(told.contains("Kontrol rakamları"));
    // Two accounts for three codes: X1 as a seller has 320, X2 without a kind has 120, and X3 was
    // never written.
    CHECK(Value("select string_agg(m_kod, ' ' order by cari_kod) from casabit where cari_kod in ('X1', 'X2', 'X3')")
        == "320-01-001 120-01-001");
    Leave(customers);
}

// Needs the row in tblkullanprogp that the last step in main writes.
static void RightsHoldForImportedRows(const db::Login& login)
{
    // A second user on the same database. The session is this function's to close.
    TBasisClass* clerk = InvoiceModule()->OpenSession({.user = "MEMUR", .password = "memur"}, &login);
    {
        // The clerk's session is in force only within this block, which ends before the session is
        // closed.
        const SessionScope inForce(clerk);
        TCardForm& customers = CardOf(lookups::Customers, "");
        // A new customer is taken, but the change to the existing 120001 is refused.
        CHECK(
            ImportInto(customers, WorkbookOf({"Cari Kodu", "Ünvan"}, {{"R1", "Yeni"}, {"120001", "Değişti"}})) == "+-");
        Leave(customers);
    }
    InvoiceModule()->ModulKapat(clerk);
}

int main()
{
    const db::TestDatabase company;
    // The steps share one database, and their order matters. The first makes customer 120'9 and
    // stock YENI, which several later ones need; SharedByAllBranches changes the branch of all
    // stocks and adds a branch, so it stands near the end. The last one writes a row for user 2
    // with sorgu and kayit set, for the function called after Work.
    Work(company,
        {NewCardsFromAnInvoice, ACustomerWhoCanBeInvoiced, MovementsAndRisk, PricesOfMovements, KeysOnACode,
            TwoUsersAndDeletion, InvoicedWhileItsCardIsOpen, DeletedWhileItsLineIsTyped, LoggedAndLocked,
            CodesThatLookAlike, OneCodeInAllBranches, ATransferOnANewBankAccount, TermsOfACustomerForAStock,
            LoadingDays, WhoHearsOfANewOrder, EveryDefinition, WorkbooksIntoCards, CustomersOutOfAWorkbook,
            SharedByAllBranches, OwesDollarsToTwoBranches, [](TTypingUser&) {
                Run("insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit)"
                    " values (2, 0, 5, 2, 'E', 'E')");
            }});
    RightsHoldForImportedRows(company.login());
    // The count of failures is the exit status, so zero means that every check held.
    return failures;
}
