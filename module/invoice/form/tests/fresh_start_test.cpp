// Each line and each document begins anew: nothing of the one before goes with it.
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/form/tests/demo_user.h"
#include "platform/system/suite_libraries.h"
#include "suite/mail/tests/smtp_server.h"

// Types lines and documents one after another and checks that rates, agreed VAT, instalments,
// rounding and field contents do not pass from one to the next. main hands the scenes to
// WorkInDemo, and each gets the typing user. Open starts a scene or brings back a saved document,
// while NextNumber goes on to another document in the same window, where leftovers would show.
// Results are read from the tables or straight from the form. Scenes change parameters and prices
// in the database, so their order matters.
static void Go(TTypingUser& user, uint16_t key)
{
    user.Form()->Key(key);
    Type(*user.Form(), "");
}

// The number is matched by its ending, so "1" would also find the lines of a document 11 or 21.
// Keep this in mind when choosing numbers for new scenes.
static QString Lines(const char* number)  // stock, paid + free, price
{
    return QString("select string_agg(concat_ws(' ',stok_kodu,trim_scale(sthar_gcmik)||'+'||trim_scale(sthar_malfisk),"
                   "trim_scale(sthar_bf)),', ' order by sira) from sthar where fisno like '%%1'")
        .arg(number);
}

// Without a rate the cursor does not stop in DovKur, and the line takes what the form offers.
// Going to Kod at the end completes the line.
static void DollarLine(TTypingUser& user, const char* rate = nullptr)  // lamps are sold for ten dollars
{
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "1\n");
    user.Enter("DovTip", "\n");
    if (rate)
        user.Enter("DovKur", QString(rate) + '\n');
    user.Enter("Kod");
}

static void NextNumber(TTypingUser& user, const char* number)  // in the same window
{
    TAnswers answers = user.Answers();
    // Answering No makes the typed number begin another document instead of renaming the open one.
    // The old answer is copied first, as the lambda would otherwise call itself, and the
    // replacement lasts only for this method.
    answers.Question = [others = answers.Question](const QString& text, int kind) {
        return text.contains("numarasını alsın mı") ? int(mrNo) : others(text, kind);  // it is that of another document
    };
    const TPreparedAnswers another(answers);
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    user.Enter("Numara", QString(number) + '\n');
    user.Enter("CariKod", "120001\n");
    user.Enter("Kod");
}

// The dollar stood at 32 ten days ago, and stands at 40 today.
static void RateOfTheDay(TTypingUser& user)
{
    Parameter("doviz_takip='E', doviz_takip_hangisi=1");
    Run("delete from doviz; insert into doviz (sira,tarih,dov_alis) values (1,current_date-10,32),(1,current_date,40)");
    Run("update tblstsabit set sat_dov_tip=1, dov_satis_fiat=10 where stok_kodu='STK-001';"
        "update tblstokfiat set fiyat1=10, fiyatdoviztipi=1 where stokkodu='STK-001'");
    const QDateTime today = QDate::currentDate().startOfDay();
    // The cursor is put into the date field and then taken to Kod, so the new date is left as if a
    // user had typed it.
    const auto back = [&](int days) {
        user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
        user.Enter("Tarih");
        user.Form()->Tarih->SetDate(today.addDays(-days));
        user.Enter("Kod");
    };
    user.Open(1);
    user.Header("1");
    back(10);
    DollarLine(user);
    Expect("ten days ago", Lines("1"), "STK-001 1+0 320");
    back(0);
    DollarLine(user);
    // At 32 the ten dollars made 320. Moving the date reprices the line already stored to 10 * 40
    // = 400, and the new line starts there too.
    Expect("moved to today", Lines("1"), "STK-001 1+0 400, STK-001 1+0 400");
    user.Totals();
    user.Confirm();

    user.Open(1);
    user.Header("2");
    back(10);
    DollarLine(user);
    user.Totals();
    user.Confirm();
    // Document 2 was saved at the rate of 32. Opening it and passing its price brings that old
    // rate into the window; document 3, begun in the same window, must still use 40 and not give
    // 320.
    user.Open(1)->Type("2\n");
    user.Enter("Kod");
    Go(user, VK_PRIOR);
    user.Enter("DovFiyat", "\n");  // only looked at
    user.Enter("Kod");
    NextNumber(user, "3");
    DollarLine(user);
    Expect("another document in the same window", Lines("3"), "STK-001 1+0 400");
    DollarLine(user, "41");
    DollarLine(user);
    // 41 gives 410 on its own line and on the next one, which types no rate. The line before them
    // stays at 400.
    Expect("a typed rate is offered to the next line", Lines("3"), "STK-001 1+0 400, STK-001 1+0 410, STK-001 1+0 410");
    user.Totals();
    user.Confirm();
    Parameter("doviz_takip='H'");
}

// Lamps cost 10 dollars at 40, oil 20 euros at 50. What that makes in lira stands there with the stock, though Enter
// passes the rate by, and goes with the currency in whatever order the fields are typed.
static void RateOfTheCurrency(TTypingUser& user)
{
    Parameter("doviz_takip='E', doviz_takip_hangisi=1");
    Run("delete from doviz; insert into doviz (sira,tarih,dov_alis) values (1,current_date,40),(2,current_date,50);"
        "update tblstsabit set sat_dov_tip=1 where stok_kodu='STK-001';"
        "update tblstsabit set sat_dov_tip=2 where stok_kodu='STK-002';"
        "update tblstokfiat set fiyat1=10, fiyatdoviztipi=1 where stokkodu='STK-001';"
        "update tblstokfiat set fiyat1=20, fiyatdoviztipi=2 where stokkodu='STK-002'");
    user.Open(1);
    user.Header("51");
    TGnlFatFrm& form = *user.Form();
    // Reads the rate from its field and the price from the current record of KalemQ, so a line can
    // be checked before it is finished.
    const auto expect = [&](const char* what, const QString& expected) {  // rate and price
        const QString shown =
            QString("%1 %2").arg(form.DovKur->AsFloat()).arg(form.KalemQ->FieldByName("STHAR_BF").AsFloat());
        if (shown != expected)
            std::printf("%s: %s, not %s\n", what, qPrintable(shown), qPrintable(expected)), failures++;
    };
    // Stops after nine Enters at the latest, so a cursor that never returns to Kod cannot hang the
    // test.
    const auto goOn = [&] {  // with Enter alone
        for (int i = 0; i < 9 && form.ActiveControl() != form.Kod; i++)
            Type(form, "\n");
    };
    user.Enter("Kod", "STK-001\n");
    expect("with the stock", "40 400");
    Type(form, "3\n");
    CHECK(form.Tutar->AsFloat() == 1200);
    goOn();
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "1\n");
    user.Enter("DovKur", "41\n");
    // Passing the currency without a change must not bring back the 40 of the day over the typed
    // 41.
    user.Enter("DovTip", "\n");  // passed once more
    expect("a typed rate", "41 410");
    goOn();
    user.Enter("Kod", "STK-001\n");
    expect("offered to the next line", "41 410");
    user.Enter("Miktar", "1\n");
    // The currency is left backwards, without Enter. The offered rate of 41 is dropped: 10 dollars
    // at 40 are 400, which is 8 euros at 50. With 41 the price would have become 410.
    user.Enter("DovTip", "2");
    form.Key(VK_TAB, ssShift);
    goOn();
    Go(user, VK_PRIOR);
    expect("another currency, and back", "50 400");  // 10 dollars are 8 euros, whichever way the field was left
    user.Enter("Kod", "STK-002\n");
    expect("another stock", "50 1000");
    user.Enter("Kod", "STK-001\n");
    expect("in dollars again", "40 400");
    form.Key(VK_F6);
    Parameter("doviz_takip='H'");
}

// A VAT that was agreed to, and instalments. The customer then wants nothing, and the next one comes.
static void TotalsOfAnother(TTypingUser& user)
{
    Parameter("caride_bolunsun='E'");
    user.Open(1);
    user.Header("11");
    user.Line("STK-003", "10", "100");
    user.Totals();
    TGnlFatFrm& form = *user.Form();
    // Ten at 100 bear 200 of VAT. 205 differs from it, so the form asks, and the user agrees.
    user.Enter("toplamkdv", "205\n");  // is asked about, and agreed
    CHECK(user.told.last().contains("KDV"));
    user.Enter("Vadegun", "30\n");
    user.Confirm();
    CHECK(form.SayfaKontrol->ActivePage() == form.VadelereBolTS);
    user.Enter("Taksitsayisi", "3\n");
    user.Enter("BitBtn1", "\n");
    NextNumber(user, "12");
    user.Line("STK-003", "10", "100");
    user.Totals();
    user.told.clear();
    // The same 205 again: the agreement given for document 11 must not count for 12. told was
    // emptied just before, so its first text can only come from this document.
    user.Enter("toplamkdv", "205\n");
    CHECK(user.told.value(0).contains("KDV"));
    user.Confirm();
    user.Enter("VadeTamamBtn", "\n");
    // One due amount of 1000 + 205. Had the three instalments of document 11 been carried over,
    // several amounts would be listed.
    Expect("due dates", "select string_agg(trim_scale(borc)::text,' ') from cahar where belge_no like '%12'", "1205");
    Parameter("caride_bolunsun='H'");
}

// Even a mere look goes through the totals and is confirmed, so it saves again. NewsForTheCustomer
// relies on this to tell a look from a change.
static void Correct(TTypingUser& user, const char* number, const char* quantity)  // of the first line; null: only looks
{
    user.Open(1)->Type((QString(number) + '\n').toUtf8());
    user.Enter("Kod");
    if (quantity) {
        user.Form()->KalemGetir(0, false);
        user.Enter("Miktar", QString(quantity) + '\n');
        user.Enter("Kod");
    }
    user.Totals();
    user.Confirm();
}

// To tens: ten lamps are 1,233.60 with VAT, five 616.80. What the user has rounded himself stands.
static void RoundingOfTheTotal(TTypingUser& user)
{
    Parameter("c_yedek12='2'");
    const auto total = [](const char* what, const char* number, const char* expected) {
        Expect(what,
            QString("select trim_scale(geneltoplam)::text from fatuirs where fatirs_no like '%%1'").arg(number),
            expected);
    };
    user.Open(1);
    user.Header("21");
    user.Line("STK-002", "5", "102,8");
    user.Totals();
    // The VAT is passed without typing while there is one line. It must not stay fixed: the second
    // line brings the total to 1,233.60, rounded to 1230.
    user.Enter("toplamkdv", "\n");
    user.Form()->SayfaKontrol->SelectPage(user.Form()->KalemTS);
    user.Line("STK-002", "5", "102,8");
    user.Totals();
    user.Confirm();
    total("typed on", "21", "1230");
    // The first line goes from 5 to 10, which makes 15 lamps: 15 * 102.80 * 1.2 = 1,850.40,
    // rounded to 1850.
    Correct(user, "21", "10");
    total("corrected", "21", "1850");
    user.Open(1)->Type("21\n");
    user.Enter("Kod");
    user.Totals();
    // Ten percent off leaves 1,665.36, rounded to 1670. The field is not left with Enter, so the
    // click itself has to take in its text.
    user.Enter("GenIsk1__2", "10");  // off 1,850.40; the button takes what stands there
    user.Form()->Toplamlar->ToplamOKBtn->Click();
    ProcessMessages();
    total("with a discount", "21", "1670");
    user.Open(1);
    user.Header("22");
    user.Line("STK-002", "10", "102,8");
    user.Totals();
    // 1,233.60 less 1.60 is 1232. With five lamps the same 1.60 comes off 616.80 and gives 615.20;
    // rounding to tens would have made it 620.
    user.Enter("Yuvarlama", "-1,6\n");
    user.Confirm();
    Correct(user, "22", "5");
    total("rounded by hand", "22", "615.2");
    Parameter("c_yedek12='H'");
}

// The customer hears of what is new, and not of each look at it.
static QStringList heard;
static void NewsForTheCustomer(TTypingUser& user)
{
    Run("update tblparam set smsacik='E'; delete from tblcariemail; insert into tblcariemail (cari_kod, aktif, ceptel,"
        " smsislemtipi) values ('120001', 1, '05320000000', 'T')");
    user.session.ParamDoldur();
    // Stands in for the sending of messages: it notes the customer in heard and reports success.
    // It captures nothing, as heard is static.
    RegisterExport<bool(TBasisClass&, bool, const QString&, const QString&, const QString&, const QString&,
        const QString&)>("Sms", "SendSMS",
        [](TBasisClass&, bool, const QString&, const QString&, const QString&, const QString& customer,
            const QString&) { return heard += customer, true; });
    user.Open(1);
    user.Header("31");
    user.Line("STK-002", "5", "100");
    user.Totals();
    user.Confirm();
    // Emptied by the exchange, so the next check sees just what the look at the document adds.
    CHECK(std::exchange(heard, {}) == QStringList("120001"));
    Correct(user, "31", nullptr);
    CHECK(heard.isEmpty());
    Correct(user, "31", "6");
    CHECK(heard == QStringList("120001"));
}

// Beside what was saved the user reads where it went, and whether somebody could not be reached.
static void MailsAreNamed(TTypingUser& user)
{
    TTestSmtpServer server;
    for (const auto& [number, address, told] :
        {std::tuple("35", "bir@x.example", "E-postayla gönderildi: bir@x.example."),
            {"36", "nobody@x.example", "E-posta her yetkiliye ulaşmadı."}}) {
        // The contacts are replaced in each round, so the document has one recipient: first one
        // who is reached, then one who is not.
        Run(QString(
            "delete from tblcariemail; insert into tblcariemail (cari_kod, aktif, yetkilikisi, email, islemtipi)"
            " values ('120001', 1, 'Ali', '%1', 'Z')")
                .arg(address));
        user.Open(1);
        user.Header(number);
        user.Line("STK-002", "5", "100");
        user.Totals();
        user.Confirm();
        CHECK(user.Form()->UstSB->Panel(5).contains(told));
    }
    Run("update tblparam set epostavar='H'");
    user.session.ParamDoldur();
}

// All that the open page shows: texts, boxes, choices, and what is closed.
static QMap<QString, QString> Shown(const TGnlFatFrm& form, const char* number)
{
    QMap<QString, QString> shown;
    for (int i = 0; i < form.ComponentCount(); i++) {
        const auto* control = dynamic_cast<const TControl*>(form.Components(i));
        if (!control || control == form.SBakiye || !form.SayfaKontrol->ActivePage()->Contains(control))
            continue;
        QString value = control->Enabled() ? "open " : "closed ";
        if (const auto* box = dynamic_cast<const TCheckBox*>(control))
            value += box->Checked() ? "ticked" : "clear";
        else if (const auto* list = dynamic_cast<const TComboBox*>(control))
            value += QString::number(list->ItemIndex()) + ' ' + list->Text();
        else if (const auto* text = dynamic_cast<const TTextControl*>(control))
            value += text->Text();
        // The document's own number is masked, so pages of 41 and 42 can be compared as equal
        // text. The mask applies to that number anywhere in a value.
        shown[control->Name()] = value.replace(number, "NUMBER");
    }
    return shown;
}

// Whatever stood in the window before: the next document begins as in a fresh one, and so do its lines and its totals.
static void AsInAFreshWindow(TTypingUser& user)
{
    Parameter("satistaek='E', mal_fazlasi_iskonto='E', iskonto5_hesaplansi='E', satis_depo_kodu='E', ozel_kod1='E'");
    // Returns five snapshots, one after each step. Their order must match the names in steps
    // below, which are printed by index.
    const auto sell = [&](const char* number) {
        std::vector<QMap<QString, QString>> pages;
        const auto look = [&] { pages.push_back(Shown(*user.Form(), number)); };
        user.Enter("Numara", QString(number) + '\n');
        look();
        user.Enter("CariKod", "120001\n");
        look();
        user.Enter("Kod", "STK-002\n");
        look();
        user.Enter("Miktar", "2\n");
        user.Enter("Kod");
        look();
        user.Totals();
        look();
        return pages;
    };
    user.Open(1);
    const auto fresh = sell("41");
    user.Confirm();
    // Fills saved document 41 with unusual values directly in its table. Opening it afterwards
    // puts them into the window, where each could be left behind for document 42.
    Run("update tblfatuirs set kod1='K', kod2='S', aciklama='Eski', pla_kodu='01', proje_kodu='1', kdv_dahilmi='E',"
        " tipi=2, gen_isk1o=5, gen_isk3o=3, fat_altm1=7, yuvarlama=1, odemegunu=77, ambar_kblno='5', topdepo=1"
        " where fatirs_no like '%41'");
    user.Open(1)->Type("41\n");
    user.Enter("Kod");
    Go(user, VK_PRIOR);
    user.Totals();
    for (int i = 0; i < user.Form()->ComponentCount(); i++)  // it was to be printed, sent and collected
        if (auto* box = dynamic_cast<TCheckBox*>(user.Form()->Components(i));
            box && box->Visible() && user.Form()->KayitTS->Contains(box))
            box->SetChecked(!box->Checked());
    user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
    const auto next = sell("42");
    const char* const steps[] = {"number", "customer", "stock", "stored line", "totals"};
    // Compares by the controls of the fresh window. One missing from the later page gives an empty
    // value, which also counts as a difference, since each shown value begins with "open" or
    // "closed".
    for (size_t i = 0; i < fresh.size(); i++)
        for (const QString& name : fresh[i].keys())
            if (next[i].value(name) != fresh[i].value(name))
                std::printf("%s, %s: '%s', in a fresh window '%s'\n", steps[i], qPrintable(name),
                    qPrintable(next[i].value(name)), qPrintable(fresh[i].value(name))),
                    failures++;
}

// AsInAFreshWindow does not set its parameters back, so it stands last. A scene placed after it
// would run with them switched on.
int main()
{
    return WorkInDemo({RateOfTheDay, RateOfTheCurrency, TotalsOfAnother, RoundingOfTheTotal, NewsForTheCustomer,
        MailsAreNamed, AsInAFreshWindow});
}
