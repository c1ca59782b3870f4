// How many keys a sale of eight lines takes, in the demo company as it is installed: each character that is typed
// counts, as do Enter and the function keys, from the form that the menu opens to the saved invoice.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/tests/typing_user.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"

namespace {
struct TCount {
    int keys = 0, enters = 0;
    QStringList road{};  // where each Enter was pressed

    static QString At()
    {
        const TWinControl* at = Screen().ActiveForm()->ActiveControl();
        return at ? at->Name() : QString();
    }
    void Type(const QString& text)
    {
        keys += int(text.size());
        Screen().ActiveForm()->Type(text.toUtf8());
    }
    void Enter()
    {
        road += At();
        enters++;
        Type("\n");
    }
    void Key(uint16_t key)
    {
        keys++;
        Screen().ActiveForm()->Key(key);
        ProcessMessages();
    }
};

// What differs from a plain sale of stocks that are typed whole.
struct TSale {
    const char* name;
    QStringList stocks;
    const char* customer;
    int most;
    const char* lineRoad;  // where Enter is pressed in a line
};
}

static void Sell(TTypingUser& user, const TSale& sale)
{
    const int before = Value("select count(*)::text from fatuirs where ftirsip='1' and update_kodu is null").toInt();
    TGnlFatFrm* const form = user.Open(1);
    user.told.clear();
    TCount count;
    count.Key(VK_F8);
    count.Type(sale.customer);
    count.Enter();
    CHECK(form->CariKod->Text() == "120001");
    while (form->SayfaKontrol->ActivePage() != form->KalemTS && count.keys < 60)
        count.Key(VK_F5);
    count.road.clear();
    for (const QString& stock : sale.stocks) {
        CHECK(count.At() == "Kod");
        count.Type(stock);
        const int lines = form->KalemSayisi();
        for (int i = 0; i < 20 && form->KalemSayisi() == lines; i++) {
            if (count.At() == "Miktar")
                count.Type("3");
            count.Enter();
        }
    }
    const QString expected = QStringList(sale.stocks.size(), sale.lineRoad).join(' ');
    const TRef<TGnlFatFrm> open(form);
    for (int i = 0; i < 5 && open && user.Form() == form; i++)
        count.Key(VK_F5);
    const int after = Value("select count(*)::text from fatuirs where ftirsip='1' and update_kodu is null").toInt();
    std::printf("%s: %d keys, %d of them Enter\n", sale.name, count.keys, count.enters);
    if (after != before + 1 || count.keys > sale.most || count.road.join(' ') != expected)
        std::printf("%d saved, at most %d keys, road %s\n%s\n", after - before, sale.most,
            qPrintable(count.road.join(' ')), qPrintable(user.told.join('\n'))),
            failures++;
}

// Several stocks fit: the picker opens with what was typed. Whoever leaves it is back in the field.
static void PickByName(TTypingUser& user)
{
    for (const char* name : {"DEMO MÜŞ", "musteri demo"}) {  // in either case, without marks, words in any order
        TGnlFatFrm& form = *user.Open(1);
        form.Key(VK_F8);
        form.Type(name);
        form.Type("\n");
        CHECK(form.CariKod->Text() == "120001");
    }
    TGnlFatFrm& form = *user.Open(1);
    form.Key(VK_F8);
    form.Type("demo müş\n");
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
    TGnlFatFrm& form = *user.Open(1);
    form.Key(VK_F8);
    form.Type("120001\n");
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
    TGnlFatFrm& form = *user.Open(1);
    form.Key(VK_F8);
    form.Type("120001\n");
    user.Enter("Kod", "STK-001\n");
    for (const auto& [currency, price] : {std::pair{"1\n", &form.DovFiyat}, {"0\n", &form.Fiyat}}) {
        form.Press(*form.DovTip);
        form.Type(currency);
        CHECK(form.ActiveControl() == *price);
    }
    form.Key(VK_F6);
    Run("update tblstsabit set sat_dov_tip = 0 where stok_kodu = 'STK-001'");
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    db::AddShowcase(database.login());
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        TTypingUser user{*session};
        const TPreparedAnswers answers(user.Answers());
        const QStringList codes{"STK-001", "STK-002", "STK-003", "STK-005", "STK-001", "STK-002", "STK-003", "STK-005"},
            names{"lamb", "ofis", "zey", "unu", "lamb", "ofis", "zey", "unu"};
        Sell(user, {"by code", codes, "120001", 99, "Kod Miktar Fiyat"});
        PickByName(user);
        NoTrap(user);
        PriceOfCurrency(user);
        Sell(user, {"by name", names, "demo", 69, "Kod Miktar Fiyat"});
        WriteSetting("FATURA", "ENTERFIYATGEC", "");
        Sell(user, {"at known prices", codes, "120001", 91, "Kod Miktar"});
        RemoveSetting("FATURA", "ENTERFIYATGEC");
        WriteSetting("FATURA", "ENTERISKONTO", "");
        WriteSetting("FATURA", "ENTERDEPO", "");
        Sell(user, {"with discount and warehouse", codes, "120001", 115, "Kod DepoKod Miktar Fiyat Iskonto1"});
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
