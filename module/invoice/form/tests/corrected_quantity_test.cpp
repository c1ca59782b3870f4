// What a condition gives for a quantity follows the quantity that stands there at last, however often it was typed:
// free goods, the share of a turnover budget, gifts on a line of their own. Ten lamps bring a lamp, and five chairs do.
// The budget has fifteen pieces, for a tenth of a line at most.
#include "module/core/format/dates.h"
#include "module/invoice/dialogs/lines/bulk_update_form.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/window_user.h"

// Types invoices under a condition, changes quantities, goods, prices or dates, and compares the
// stored lines with figures worked out by hand. The checks read the database and not the form,
// often before the invoice is confirmed, since a line is stored as soon as it is left. They look
// at the invoice with the highest number, so a scenario needs a higher one than those before it.
// The order in main matters: the last scenario uses the condition and prices that the one before
// it sets up.
static const char* const kLines =
    "select string_agg(concat(stok_kodu,' ',trim_scale(sthar_gcmik-coalesce(sthar_malfisk,0)),'+',"
    "trim_scale(coalesce(sthar_malfisk,0))),', ' order by sira) from sthar where fisno="
    "(select max(fatirs_no) from fatuirs)";

static void Start(TTypingUser& user, const char* number, const char* condition)
{
    user.Open(1);
    user.Header(number);
    user.Enter("Kosul_Kodu", QString(condition) + '\n');
}

// Types the quantities one after another into the same line, which is left only at the end by
// going back to Kod. SelectAll makes each number replace the one before.
static void Type(TTypingUser& user, const char* stock, std::initializer_list<const char*> quantities)
{
    user.Enter("Kod", QString(stock) + '\n');
    for (const char* quantity : quantities) {
        user.Form()->FocusControl(user.Form()->Miktar);
        user.Form()->Miktar->SelectAll();
        user.Enter("Miktar", QString(quantity) + '\n');
    }
    user.Enter("Kod");
}

static void Correct(TTypingUser& user, int line, const char* quantity)
{
    user.Form()->KalemGetir(line, false);
    user.Form()->FocusControl(user.Form()->Miktar);
    user.Form()->Miktar->SelectAll();
    user.Enter("Miktar", QString(quantity) + '\n');
    user.Enter("Kod");
}

static void FreeGoods(TTypingUser& user)
{
    Start(user, "1", "BAYI");
    // 1000 would bring 100 free lamps and must leave nothing behind once 10 stands there. 19 typed
    // twice still brings one.
    Type(user, "STK-001", {"1000", "10"});
    Type(user, "STK-001", {"19", "19"});
    Type(user, "STK-001", {"100"});
    Expect("typed", kLines, "STK-001 10+1, STK-001 19+1, STK-001 100+10");
    Correct(user, 2, "40");
    Correct(user, 1, "9");
    Expect("corrected", kLines, "STK-001 10+1, STK-001 9+0, STK-001 40+4");
    user.Form()->KalemGetir(2, false);
    user.Enter("Malfazlasi", "6\n");  // agreed with the customer
    user.Enter("Kod");
    // Thirty would earn 3 by the condition, but the 6 typed into Malfazlasi outlives a change of
    // quantity, and saving as well.
    Correct(user, 2, "30");
    Expect("what was agreed stays", kLines, "STK-001 10+1, STK-001 9+0, STK-001 30+6");
    user.Totals();
    user.Confirm();
    user.Open(1)->Type("1\n");
    user.Enter("Kod");
    Correct(user, 0, "25");
    user.Totals();
    user.Confirm();
    Expect("in a saved invoice", kLines, "STK-001 25+2, STK-001 9+0, STK-001 30+6");
}

static void Turnover(TTypingUser& user)
{
    Start(user, "2", "CIRO");
    Type(user, "STK-003", {"100", "50"});
    Expect("typed", kLines, "STK-003 45+5");
    Correct(user, 0, "100");
    Expect("corrected", kLines, "STK-003 90+10");
    // 90 is the paid part of the line. Typing it again is no new quantity: taken as one, it would
    // be split into 81+9.
    Correct(user, 0, "90");
    Expect("passed", kLines, "STK-003 90+10");
    Type(user, "STK-001", {"1"});
    const auto update = [&](const char* field, TBulkMethod method, const char* value) {
        Command<TfrmTopluKalemGuncelleme>(user, "TopluKalemGuncelle", [&](TfrmTopluKalemGuncelleme& window) {
            window.btnSelectAll->Click();
            window.Update.Apply(field, method, value);
            window.tbKaydet->Click();
        });
    };
    // The line had drawn 10 of the 15 pieces. Seven fit only if its own ten are given back first,
    // as 15 - 10 leaves 5.
    update("FMiktar", TBulkMethod::Set, "70");
    Expect("for all lines at once", kLines, "STK-003 63+7, STK-001 70+0");
    update("FMiktar", TBulkMethod::Add, "10");
    Expect("ten more", kLines, "STK-003 72+8, STK-001 80+0");
    update("FMiktar", TBulkMethod::RaisePercent, "25");
    Expect("a quarter more", kLines, "STK-003 90+10, STK-001 100+0");
    update("FFiyat", TBulkMethod::RaisePercent, "10");
    Expect("only dearer", kLines, "STK-003 90+10, STK-001 100+0");
    // In this window 90 is a new whole quantity, unlike the 90 typed into the line above: a tenth
    // of it is free, hence 81+9.
    update("FMiktar", TBulkMethod::Set, "90");
    Expect("as many as were paid for", kLines, "STK-003 81+9, STK-001 90+0");
    user.Totals();
    user.Confirm();
    user.Open(1)->Type("2\n");
    user.Enter("Kod");
    Correct(user, 0, "50");
    user.Totals();
    user.Confirm();
    Expect("in a saved invoice", kLines, "STK-003 45+5, STK-001 90+0");
}

static void Gifts(TTypingUser& user)
{
    Start(user, "3", "BAYI");
    Type(user, "STK-002", {"5"});
    Type(user, "STK-003", {"1"});
    Expect("typed", kLines, "STK-002 5+0, STK-001 0+1, STK-003 1+0");
    Correct(user, 0, "15");
    Expect("three times as many", kLines, "STK-002 15+0, STK-001 0+3, STK-003 1+0");
    // Four chairs earn nothing, so the gift line goes away altogether and does not stay as 0+0.
    // When ten chairs earn two lamps again, the gift is a new line at the end, behind STK-003.
    Correct(user, 0, "4");
    Expect("too few", kLines, "STK-002 4+0, STK-003 1+0");
    Correct(user, 0, "10");
    Expect("enough again", kLines, "STK-002 10+0, STK-003 1+0, STK-001 0+2");
    user.Totals();
    user.Confirm();
    user.Open(1)->Type("3\n");
    user.Enter("Kod");
    Correct(user, 0, "5");
    user.Totals();
    user.Confirm();
    Expect("in a saved invoice", kLines, "STK-002 5+0, STK-003 1+0, STK-001 0+1");
}

// Equal lines are counted together: so are their gifts, and the levies on their packaging.
static void Scanned(TTypingUser& user)
{
    Parameter("barkodluislem='E', c_yedek3='H', gekap='E'");
    Start(user, "4", "BAYI");
    // No single entry of 5 lamps earns a free one, but the 15 on the common line do. The levies
    // add up to 2 + 3 + 0 = 5, so the last entry of 0 must not wipe out the others.
    for (const char* levy : {"2", "3", "0"}) {
        user.Enter("Kod", "STK-001\n");
        user.Enter("Miktar", "5\n");
        user.Enter("gekapAmbTutar", QString(levy) + '\n');
        user.Enter("Kod");
    }
    Type(user, "STK-002", {"4"});
    Type(user, "STK-002", {"1"});
    Expect("scanned", kLines, "STK-001 15+1, STK-002 5+0, STK-001 0+1");
    Expect("levy", "select trim_scale(sum(gekapambalajtutar))::text from tblkalemdetay where tablotipi=1", "5");
    // Steps types the same goods several times and needs a line for each, so counting together is
    // switched off again.
    Parameter("barkodluislem='H', gekap='H'");
}

// Ten per cent from 20 pieces on, an amount for each piece, and the prices 100, 90, 80 and 70 of 10, 20 and 100 pieces,
// however the line gets its quantity.
static void Steps(TTypingUser& user)
{
    Run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values ('ADIM', 'H');"
        "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, rangeisk, miktut, hangiisk, deger1,"
        " isk1, deger2, isk2) values ('ADIM', '2000-01-01', 'STK-001', 1, 'E', 'M', 1, 20, 10, 100, 20);"
        "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, orantutar, degeri) values"
        " ('ADIM', '2000-01-01', 'STK-002', 1, 'T', 3);"
        "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, miktar1, miktar2, miktar3) values"
        " ('ADIM', '2000-01-01', 'STK-003', 1, 10, 20, 100);"
        "update tblstsabit set satis_fiat1 = 100, satis_fiat2 = 90, satis_fiat3 = 80, satis_fiat4 = 70"
        " where stok_kodu like 'STK-00%';"
        "update tblstokfiat set fiyat1 = 100, fiyat2 = 90, fiyat3 = 80, fiyat4 = 70 where stokkodu like 'STK-00%'");
    Start(user, "5", "ADIM");
    // Reads the last line by sira, since the cases below pile up in one invoice. For isktipi 'T'
    // the discount is an amount for a piece: 100 - 3 = 97.
    const auto last =
        "select trim_scale(round(sthar_bf - sthar_satisk * case isktipi when 'T' then 1 else sthar_bf * 1000"
        " end, 2))::text from sthar where fisno = (select max(fatirs_no) from fatuirs) order by sira desc"
        " limit 1";
    // 24 pieces reach the step from 20 on but not the one from 100 on: 10 per cent off STK-001, a
    // price of 80 for STK-003. Correcting 24 to 2 or 5 must bring back the full 100.
    for (const auto& [stock, first, then, price] : {std::tuple("STK-001", "24", "", "90"), {"STK-001", "2", "24", "90"},
             {"STK-001", "24", "2", "100"}, {"STK-002", "5", "", "97"}, {"STK-002", "5", "6", "97"},
             {"STK-003", "24", "", "80"}, {"STK-003", "5", "24", "80"}, {"STK-003", "24", "5", "100"}}) {
        user.Enter("Kod", QString(stock) + '\n');
        user.Enter("Miktar", first);
        user.Form()->Key(VK_F5);
        if (*then)
            Correct(user, user.Form()->GnlFat->FGnlKalemler.KalemAdedi() - 1, then);
        Expect(qPrintable(QString("%1 %2 %3").arg(stock, first, then)), last, price);
    }

    // Other goods typed over a line get what is theirs, whether its quantity changes or not.
    for (const auto& [before, stock, quantity, price] :
        {std::tuple("STK-002", "STK-001", "24", "90"), {"STK-002", "STK-001", "30", "90"},
            {"STK-002", "STK-001", "2", "100"}, {"STK-001", "STK-002", "24", "97"}}) {
        user.Enter("Kod", QString(before) + '\n');
        user.Enter("Miktar", "24");
        user.Form()->Key(VK_F5);
        user.Form()->KalemGetir(user.Form()->GnlFat->FGnlKalemler.KalemAdedi() - 1, false);
        // The old code is selected so that the new one replaces it. With 24 typed over 24 the
        // quantity does not change, yet the 3 off STK-002 must give way to the 10 per cent of
        // STK-001: 90, not 97.
        FocusAndSelect(user.Form()->Kod, true);
        user.Enter("Kod", QString(stock) + '\n');
        user.Enter("Miktar", quantity);
        user.Form()->Key(VK_F5);
        Expect(qPrintable(QString("%1 %2 over %3").arg(quantity, stock, before)), last, price);
    }

    // Ten per cent from 1,000 lira on: another price earns it, or loses it.
    Run("update tblkosdetay set miktut = 'T', deger1 = 1000, deger2 = 100000 where kosul_kod = 'ADIM' and rangeisk = "
        "'E'");
    Start(user, "6", "ADIM");
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "5");
    user.Form()->Key(VK_F5);
    Expect("500 lira", last, "100");
    // Five pieces at 200 are exactly 1,000, which is enough: 200 less 10 per cent is 180. At 150
    // they are 750, so the discount must go again although the quantity never changed.
    for (const auto& [typed, price] : {std::pair("200", "180"), {"150", "150"}}) {
        user.Form()->KalemGetir(0, false);
        user.Enter("Fiyat", QString(typed) + '\n');
        user.Enter("Kod");
        Expect(typed, last, price);
    }
}

// From 20 pieces on it costs 80 euros, at 50 lira: 100 dollars, or 4,000 lira. A day before the euro stood at 60.
static void StepsInEuros(TTypingUser& user)
{
    Parameter("doviz_takip='E', doviz_takip_hangisi=1");
    Run("update tblstokfiat set fiyatdoviztipi = 2 where stokkodu = 'STK-003'; delete from doviz;"
        "insert into doviz (tarih, sira, dov_alis) values (current_date, 1, 40), (current_date - 1, 1, 40),"
        " (current_date, 2, 50), (current_date - 1, 2, 60)");
    // Says no to the question on prices and discounts and yes to the others. The lira price must
    // still follow the rate of the new date.
    const TPreparedAnswers keepsPrices({.Question = [](const QString& text, int kind) {
        return !IsQuestion(kind) ? mrOk : text.startsWith("Fiyat ve iskontolar") ? mrNo : mrYes;
    }});
    int number = 7;
    // Currency 1 comes once from the customer and once from DovTip; a typed 0 leaves the line in
    // lira alone. The invoices are numbered from 7 to 12.
    for (const auto& [customersCurrency, typedCurrency, today, before] : {std::tuple(1, "", "4000 1 100", "4800 1 120"),
             {0, "1", "4000 1 100", "4800 1 120"}, {0, "0", "4000 0 0", "4800 0 0"}})
        for (const char* first : {"24", "5"}) {
            Run(QString("update tblcasabit set doviz_tipi = %1 where cari_kod = '120001'").arg(customersCurrency));
            const QByteArray name = QByteArray::number(number++);
            Start(user, name, "ADIM");
            user.Enter("Kod", "STK-003\n");
            user.Enter("Miktar", QString(first) + '\n');
            if (*typedCurrency)
                user.Enter("DovTip", QString(typedCurrency) + '\n');
            user.Enter("Kod");
            // After 24 this repeats the same quantity and must change nothing. After 5 it crosses
            // the step, where the price falls from 100 to 80 euros.
            Correct(user, 0, "24");
            user.Totals();
            user.Confirm();
            const QString price = "select concat_ws(' ', trim_scale(sthar_bf), sthar_dovtip, trim_scale(sthar_dovfiat))"
                                  " from sthar where fisno = (select max(fatirs_no) from fatuirs)";
            const QString what =
                QString("%1 typed in '%2' for who keeps %3").arg(first, typedCurrency).arg(customersCurrency);
            Expect(qPrintable(what), price, today);
            user.Open(1)->Type(name + '\n');
            user.Enter("Tarih");
            user.Form()->Tarih->SetDate(Today().addDays(-1));
            user.Enter("Kod");
            user.Totals();
            user.Confirm();
            Expect(qPrintable(what + ", a day before"), price, before);
        }
}

int main()
{
    // The parameters come first. Turnover finds its budget untouched, because FreeGoods sells
    // under BAYI and draws nothing from CIRO.
    return WorkInDemo({[](TTypingUser&) { Parameter("c_yedek16='E', mal_fazlasi_iskonto='E', vade_gun='E'"); },
        FreeGoods, Turnover, Gifts, Scanned, Steps, StepsInEuros});
}
