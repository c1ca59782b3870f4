// The keys of the daily roads in the demo company as it is installed, from the form that the menu opens to the saved
// document. A road that needs another key fails.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/entering_clerk.h"
#include "module/invoice/form/tests/keyboard_user.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/framework/navigator.h"

static void Walk(TTypingUser& user, const char* name, int module, int program, const QString& road, const char* result,
    const char* expected)
{
    TKeyboardUser keyboard;
    const int before = failures;
    std::printf("%s: %d keys\n", name, keyboard.Walk(user.session, module, program, road));
    Expect(name, result, expected);
    if (failures > before)
        std::puts(qPrintable(keyboard.told.join('\n')));
}

// Eight lines; "line" is typed for each, with its stock for %1.
static void Sell(TTypingUser& user, const char* name, const char* customer, const char* stocks, const char* line)
{
    QString road = QString("{F8}%1{F5}").arg(customer);
    for (int i = 0; i < 2; i++)
        for (const QString& stock : QString(stocks).split(' '))
            road += QString(line).arg(stock);
    Walk(user, name, 1, 1, road + "{F5}{F5}",
        "select h.cari_kodu||string_agg(' '||right(stok_kodu, 1)||trim_scale(sthar_gcmik), '' order by sira)"
        " from fatuirs h join sthar on fisno = fatirs_no and sthar_ftirsip = h.ftirsip"
        " where h.ftirsip = '1' and h.update_kodu is null group by fatirs_no, h.cari_kodu order by fatirs_no desc "
        "limit 1",
        "120001 13 23 33 53 13 23 33 53");
}

static TGnlFatFrm& NewInvoice(TTypingUser& user, const char* customer)
{
    TGnlFatFrm& form = *user.Open(1);
    form.Key(VK_F8);
    form.Type(customer);
    form.Type("\n");
    return form;
}

// Every field that takes a card's code takes it in small letters, too, and writes it as the card has it.
static void SmallLetters(TTypingUser& user)
{
    const auto copy = [](const char* table, const char* column, const char* from, const char* to) {
        NeededSession().Connection().run(
            QString("insert into %1 select (jsonb_populate_record(null::%1, to_jsonb(c) ||"
                    " jsonb_build_object('%2', '%4'))).* from %1 c where %2 = '%3'")
                .arg(table, column, from, to)
                .toStdString());
    };
    for (const char* code : {"KAYA", "ISIL", "İZMİR", "Kule"}) {
        copy("tblcasabit", "cari_kod", "120001", code);
        copy("tblcasabitek", "cari_kod", "120001", code);
    }
    for (const auto& [typed, stored] : {std::pair("kaya", "KAYA"), {"Kaya", "KAYA"}, {"KAYA", "KAYA"}, {"ısıl", "ISIL"},
             {"isil", "ISIL"}, {"izmir", "İZMİR"}, {"KULE", "Kule"}})
        CHECK(NewInvoice(user, typed).CariKod->Text() == QString::fromUtf8(stored));
    TGnlFatFrm& form = NewInvoice(user, "120001");
    user.Enter("Kod", "stk-001\n");
    CHECK(form.ActiveControl() == form.Miktar && form.FGnlKalem.STra_KOD == "STK-001");
    form.Key(VK_F6);
}

// Several stocks fit: the picker opens with what was typed. Whoever leaves it is back in the field.
static void PickByName(TTypingUser& user)
{
    for (const char* name : {"DEMO MÜŞ", "musteri demo"})  // in either case, without marks, words in any order
        CHECK(NewInvoice(user, name).CariKod->Text() == "120001");
    TGnlFatFrm& form = NewInvoice(user, "demo müş");
    CHECK(form.CariKod->Text() == "120001");
    user.Enter("Kod");
    QString searched;
    bool picks = false;
    const TPreparedAnswers atPicker({.Form = [&](TForm& list) {
        searched = static_cast<TWinControl*>(list.FindComponent("AraEdit"))->Text();
        list.Key(picks ? VK_RETURN : VK_ESCAPE);
        return true;
    }});
    form.Type("masa\n");
    CHECK(searched == "masa" && form.ActiveControl() == form.Kod && form.Kod->Text() == "masa");
    picks = true;
    form.Type("\n");
    CHECK(form.ActiveControl() == form.Miktar && form.FGnlKalem.STra_KOD == "GVD-001");
    form.Key(VK_F6);
    form.Type("STK-00\n");  // the beginning of a code
    CHECK(searched == "STK-00" && form.FGnlKalem.STra_KOD == "STK-001");
    form.Key(VK_F6);
}

// A line without a quantity holds the cursor nowhere but in its quantity, and lets the user go back.
static void NoTrap(TTypingUser& user)
{
    Parameter("mikkont='E'");
    TGnlFatFrm& form = NewInvoice(user, "120001");
    user.Enter("Kod", "STK-001\n");
    form.Type("\n");
    CHECK(form.Malfazlasi && form.ActiveControl() == form.Miktar && form.UstSB->SimpleText() == "Miktar girilmelidir.");
    form.Key(VK_TAB);  // free goods may stand alone
    CHECK(form.ActiveControl() == form.Malfazlasi);
    form.Key(VK_TAB, ssShift);
    CHECK(form.ActiveControl() == form.Miktar);
    form.Press(*form.Kod);
    CHECK(form.ActiveControl() == form.Kod);
    form.Type("STK-002\n2\n\n");
    CHECK(form.KalemSayisi() == 1 && form.GnlFat->FGnlKalemler.IlkKalem()->STra_KOD == "STK-002");
    Parameter("mikkont='H'");
}

// Who chooses a currency names the price in it.
static void PriceOfCurrency(TTypingUser& user)
{
    Run("update tblstsabit set sat_dov_tip = 1 where stok_kodu = 'STK-001'");
    TGnlFatFrm& form = NewInvoice(user, "120001");
    user.Enter("Kod", "STK-001\n");
    for (const auto& [currency, price] : {std::pair{"1\n", &form.DovFiyat}, {"0\n", &form.Fiyat}}) {
        form.Press(*form.DovTip);
        form.Type(currency);
        CHECK(form.ActiveControl() == *price);
    }
    form.Key(VK_F6);
    Run("update tblstsabit set sat_dov_tip = 0 where stok_kodu = 'STK-001'");
}

// Who has put one line right goes on to the totals, past the lines after it.
static void OneLinePutRight(TTypingUser& user)
{
    TGnlFatFrm& form = NewInvoice(user, "120001");
    for (const char* stock : {"STK-001", "STK-002", "STK-003", "STK-005"})
        user.Line(stock, "1", "10");
    form.Event([&] { form.KorDSMes(naFirst); });
    user.Enter("Miktar", "5");
    form.Key(VK_F5);
    CHECK(form.SayfaKontrol->ActivePage() == form.KalemTS);
    form.Key(VK_F5);
    CHECK(form.SayfaKontrol->ActivePage() == form.KayitTS && form.GnlFat->FGnlKalemler.IlkKalem()->STra_GCMIK == 5);
}

static void Sales(TTypingUser& user)
{
    const char *const codes = "STK-001 STK-002 STK-003 STK-005", *const names = "lamb ofis zey unu";
    Sell(user, "a sale by code", "120001", codes, "%1\n3\n\n");
    Sell(user, "a sale by name", "demo", names, "%1\n3\n\n");
    Sell(user, "a sale at proposed prices", "demo", names, "%1\n3{F5}");
    WriteSetting("FATURA", "ENTERFIYATGEC", "");
    Sell(user, "a sale at known prices", "demo", names, "%1\n3\n");
    RemoveSetting("FATURA", "ENTERFIYATGEC");
    WriteSetting("FATURA", "ENTERISKONTO", "");
    WriteSetting("FATURA", "ENTERDEPO", "");
    Sell(user, "a sale with discounts and warehouses", "120001", codes, "%1\n\n3\n\n\n");
    RemoveSetting("FATURA", "ENTERISKONTO");
    RemoveSetting("FATURA", "ENTERDEPO");
}

// The receipt's number, day and register are proposed.
static void Receipt(TTypingUser& user)
{
    Walk(user, "a receipt", 6, 15, "\ndemo{F5}500{F5}",
        "select string_agg(cari_kod||' '||trim_scale(alacak), ' ') from cahar where ent_ref_key like '0615%'",
        "120001 500");
}

// What comes back has the price and the discounts of its invoice: 2 x 100 less 10 % and 5 %, with 20 % VAT.
static void Return(TTypingUser& user)
{
    TSampleDocument bought(afAFat), invoice;
    bought.Head("A1", "320001");
    bought.Line("STK-001", 100, 60);
    invoice.First("F00000000000017");
    CHECK((bought.Save() && invoice.Save()) || bought.Tell() || invoice.Tell());
    Walk(user, "a customer's return", 1, 2, "{F8}i1\ndemo\n\ni{F5}lamb\nf17\n2{F5}{F5}{F5}",
        "select tipi||' '||trim_scale(geneltoplam) from fatuirs where ftirsip = '2' and cari_kodu = '120001'",
        "4 205.2");
}

// An order is delivered as it stands, and billed, by somebody who may enter documents and not change them.
static void OrderToInvoice(TTypingUser& user)
{
    Walk(user, "an order", 1, 7, "{F8}demo{F5}\nx{F5}lamb\n3{F5}{F5}{F5}",
        "select trim_scale(geneltoplam)::text from sipamas where update_kodu is null", "360");
    Run("update tblsipamas set fatirs_no = 'M00000000000016'; update tblsipatra set fisno = 'M00000000000016'");
    Walk(user, "its waybill", 1, 3, "m16{F5}{F5}{F5}{F5}",
        "select trim_scale(geneltoplam)::text from fatuirs where ftirsip = '3' and update_kodu is null", "360");
    Run("update tblfatuirs set fatirs_no = 'W00000000000016'; update tblsthar set fisno = 'W00000000000016'");
    Parameter("irsaliyeparcalama='E'");
    TGnlFatFrm& form = *user.Open(1);
    form.Press(*form.Siparisler->BelgeTipi);
    form.Type("i");  // irsaliye
    form.Press(*form.Siparisler->SiparisNumarasi);
    form.Type("w16");
    for (int page = 0; page < 4; page++)
        user.Totals();
    Expect("its invoice",
        "select trim_scale(geneltoplam)::text from fatuirs where ftirsip = '1' and update_kodu is null", "360");
    Parameter("irsaliyeparcalama='H'");
}

// Who takes the mouse wherever he can: the number that the form shows is that of the last invoice.
static void WithTheMouse(TTypingUser& user)
{
    TGnlFatFrm& form = *user.Open(1);
    const QString last = form.Numara->Text();
    QByteArray wanted;
    const TPreparedAnswers atPicker({.Form =
                                         [&](TForm& list) {
                                             list.Type(wanted);
                                             list.Key(VK_RETURN);
                                             return true;
                                         },
        .Question = [&](const QString& text, int) { return user.told += text, int(mrYes); }});
    const auto click = [&](TComponent* control) {
        form.Guard([&] { form.Click(dynamic_cast<TControl&>(*control)); });
        while (ProcessMessages()) {
        }
    };
    const auto pick = [&](const char* picker, const char* what) {
        wanted = what;
        click(form.FindComponent(picker));
    };
    const auto page = [&](TTabSheet* shown) {
        form.Guard([&] { form.SayfaKontrol->SelectPage(shown); });
        while (ProcessMessages()) {
        }
    };
    TComponent* const add = form.FormNavigator()->FindComponent("ToolBtnInsert");
    const auto lines = [&] {
        QStringList all;
        for (const TGnlKalemPtr& line : form.GnlFat->FGnlKalemler.KlmList())
            all += line->STra_KOD + '=' + QString::number(line->STra_GCMIK);
        return all.join(' ');
    };
    page(form.UstTS);
    pick("CariRehBtn", "120001");
    CHECK(form.Numara->Text() > last && form.CariIsim->Text() == "Demo Müşteri A.Ş.");
    CHECK(form.ActiveControl() == form.Tarih);
    page(form.KalemTS);
    pick("KodRehBtn", "STK-001");
    CHECK(form.ActiveControl() == form.Miktar);
    form.Type("3");
    click(add);  // into the list, and on to the next
    CHECK(lines() == "STK-001=3" && form.ActiveControl() == form.Kod && form.Kod->Text().isEmpty());
    form.Type("STK-002");
    CHECK(!form.Miktar->CanFocus());
    click(form.Fiyat);  // closed until the code is taken up
    CHECK(form.ActiveControl() == form.Fiyat);
    click(form.Miktar);
    form.Type("2");
    click(form.Kod);  // for the next goods
    CHECK(lines() == "STK-001=3 STK-002=2" && form.Kod->Text().isEmpty());
    form.Type("STK-003");
    click(add);
    CHECK(form.ActiveControl() == form.Miktar);  // it lacks its quantity
    click(add);
    CHECK(form.ActiveControl() == form.Miktar && lines() == "STK-001=3 STK-002=2");
    form.Type("1");
    page(form.KayitTS);
    CHECK(lines() == "STK-001=3 STK-002=2 STK-003=1");
    const QString number = form.GnlFat->Ust.FatIrs_No;
    click(form.Toplamlar->ToplamOKBtn);
    Expect("clicked",
        QString("select count(*) from fatuirs where update_kodu is null and fatirs_no = '%1'").arg(number), "1");
}

int main()
{
    const db::TestDatabase company;
    db::AddShowcase(company.login());
    Work(company.login(), EnteringClerk(company.login()), {OrderToInvoice});
    return Work(company,
        {PickByName, NoTrap, PriceOfCurrency, Sales, Receipt, Return, SmallLetters, WithTheMouse, OneLinePutRight});
}
