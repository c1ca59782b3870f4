// A line in foreign currency: which of its figures stays, and what becomes of the others.
#include "module/core/format/numbers.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/tests/demo_user.h"

// Lira, currency, foreign price, first discount, special price.
static QString Shown(const TGnlKalem& line)
{
    QStringList texts;
    // The order is that of the expected strings in OneLine. The currency is cast because a braced
    // list needs a single element type, and rounding to 4 places keeps the noise of divisions out
    // of the text.
    for (const double figure :
        {line.STra_BF, double(line.STra_DOVTIP), line.STra_DOVFIAT, line.STra_SatIsk, line.Stra_OTVFiyat})
        texts += QString::number(RoundToDecimals(figure, 4), 'g', 12);
    return texts.join(' ');
}

// Empties the document tables, so that number 1 is free again for the next case, and restores both
// rates. The four kinds of rate start equal; the step "dollar" moves dov_alis alone, so a 45 in a
// result can only come from that column.
static void Prepare()
{
    for (const char* table : {"tblsthar", "tblkalemdetay", "tblfatuirs", "tblcahar", "tblfatuno"})
        Run(QString("delete from ") + table);
    Run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
        " (current_date, 1, 40, 40, 40, 40), (current_date, 2, 50, 50, 50, 50)");
}

// Typed into a line of one piece: a field with what it gets, or what happens meanwhile.
static void Take(TTypingUser& user, const char* field, const char* text)
{
    TGnlFatFrm& form = *user.Form();
    // The QString on one side makes this a comparison of text; two plain char pointers would be
    // compared by address.
    if (field == QString("dollar"))
        Run(QString("update doviz set dov_alis = %1 where sira = 1").arg(text));
    else if (field == QString("no euros"))
        Run("delete from doviz where sira = 2");
    else if (field == QString("gives way"))
        form.Sabitle->SetItemIndex(*text - '0');
    else if (field == QString("stored")) {
        user.Enter("Kod");
        form.KalemGetir(0, true);
    } else if (field == QString("rates of the day")) {
        // The rates are refreshed while the cursor is out of the line. The line is then fetched
        // once more, because later steps and their figures must start from the refreshed state.
        user.Enter("Kod");
        form.UpdateExchangeRates(true);
        form.KalemGetir(0, true);
    } else {
        user.Enter(field, text);
        // Moves on to the quantity, so that the field is left and its figure is worked into the
        // others. A step with an empty text only passes through its field, which must change
        // nothing.
        form.Press(*form.Miktar);
    }
    while (ProcessMessages()) {
    }
}

using TSteps = std::vector<std::pair<const char*, const char*>>;

// Lira, currency, foreign price, discount by the piece, special price. A dollar is worth 40 lira, a euro 50. Silver
// asks 10 dollars, and has a special price of 5.
static void OneLine(TTypingUser& user)
{
    // At 40 lira a dollar, the first list makes a price of 4000. The second adds a discount: the
    // space switches the check box Tutarmi, then 10 dollars off are 400 lira.
    const TSteps hundred{{"DovTip", "1"}, {"DovFiyat", "100"}},
        tenOff{{"DovTip", "1"}, {"DovFiyat", "100"}, {"Tutarmi", " "}, {"IskDovTip", "1"}, {"Iskonto1", "10"}};
    // Both step lists are played on the same line, one after the other. With "gives way" 1, a
    // price of 1000000 for 30000 dollars implies a rate of 33.33..., and passing the rate field
    // must not multiply a rounded rate back into the price. By default 440 lira at 40 become 11
    // dollars; with 2 the typed 440 falls back to 10 * 40 = 400. Special prices follow the rate (5
    // * 44 = 220), but one typed as 210 lira stays 210.
    const struct {
        const char *what, *stock;
        TSteps first, then;
        const char* expected;
    } cases[] = {
        {"the rate gives way, and is passed", "STK-001", {{"gives way", "1"}, {"DovTip", "1"}, {"DovFiyat", "30000"}},
            {{"Fiyat", "1000000"}, {"DovKur", ""}}, "1000000 1 30000 0 0"},
        {"the foreign price gives way", "STK-001", {{"DovTip", "1"}, {"DovFiyat", "10"}},
            {{"Fiyat", "440"}, {"DovKur", ""}}, "440 1 11 0 0"},
        {"typed lira give way", "STK-001", {{"gives way", "2"}, {"DovTip", "1"}, {"DovFiyat", "10"}},
            {{"Fiyat", "440"}, {"DovKur", ""}}, "400 1 10 0 0"},
        {"lira go to a currency whose rate is typed later", "STK-001", hundred,
            {{"Fiyat", "3400"}, {"no euros", ""}, {"DovTip", "2"}, {"DovKur", "34"}}, "3400 2 100 0 0"},
        {"dollars off, passed again", "STK-001", tenOff, {{"Iskonto1", ""}}, "4000 1 100 400 0"},
        {"dollars off, the currency again", "STK-001", tenOff, {{"stored", ""}, {"dollar", "45"}, {"DovTip", "1"}},
            "4500 1 100 450 0"},
        {"dollars off, the price again", "STK-001", tenOff, {{"stored", ""}, {"dollar", "45"}, {"DovFiyat", "100"}},
            "4500 1 100 450 0"},
        {"dollars off, another rate", "STK-001", tenOff, {{"DovKur", "44"}}, "4400 1 100 440 0"},
        {"dollars off, the rate gives way", "STK-001", tenOff, {{"gives way", "1"}, {"Fiyat", "5000"}},
            "5000 1 100 500 0"},
        {"dollars off become lira", "STK-001", tenOff, {{"IskDovTip", "0"}}, "4000 1 100 10 0"},
        {"dollars off become a rate, the line lira", "STK-001", tenOff, {{"Tutarmi", " "}, {"DovTip", "0"}},
            "4000 0 0 10 0"},
        {"silver", "STK-002", {}, {}, "400 1 10 0 200"},
        {"silver, all fields passed", "STK-002", {}, {{"dovOTVFiyat", ""}, {"OTVFiyat", ""}}, "400 1 10 0 200"},
        {"silver, another rate", "STK-002", {}, {{"DovKur", "44"}}, "440 1 10 0 220"},
        {"silver, the rate of another day", "STK-002", {}, {{"dollar", "45"}, {"rates of the day", ""}},
            "450 1 10 0 225"},
        {"silver, special price typed", "STK-002", {{"dovOTVFiyat", "6"}}, {}, "400 1 10 0 240"},
        {"silver, special price in lira", "STK-002", {{"OTVFiyat", "210"}},
            {{"dovOTVFiyat", ""}, {"dollar", "45"}, {"rates of the day", ""}}, "450 1 10 0 210"},
        {"silver, sold in lira", "STK-002", {}, {{"DovTip", "0"}, {"dovOTVFiyat", ""}}, "400 0 0 0 200"},
    };
    for (const auto& each : cases) {
        // Must come before the form is created, since the form is to find the empty tables and the
        // restored rates.
        Prepare();
        TGnlFatFrm::FormOlustur(nullptr, afSFat);
        ProcessMessages();
        user.Header("1");
        user.Enter("Kod", QString(each.stock) + '\n');
        user.Enter("Miktar", "1\n");
        for (const auto& steps : {each.first, each.then})
            for (const auto& [field, text] : steps)
                Take(user, field, text);
        user.Enter("Kod");
        // A wrong case is printed and counted and the loop goes on, so one run shows all cases
        // that differ.
        if (const QString found = Shown(*user.Form()->GnlFat->FGnlKalemler.IlkKalem()); found != each.expected)
            std::printf("%s: %s, not %s\n", each.what, qPrintable(found), each.expected), failures++;
        user.Form()->CloseForm();
        ProcessMessages();
    }
}

// All lines of an export are in the currency of the first: euros, also where the goods ask dollars, and on a document
// that is opened again.
static void Export(TTypingUser& user)
{
    Run("update tblcasabit set doviz_tipi = 99 where cari_kod = '120001'");  // he takes any
    // Twelve rounds: new or reopened document, goods priced in lira or dollars, and for the second
    // line no currency, dollars or lira typed.
    for (const bool again : {false, true})
        for (const char* stock : {"STK-001", "STK-002"})
            for (const char* typed : {"", "1", "0"}) {
                Prepare();
                TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSIrs);
                ProcessMessages();
                user.Header("1");
                form->DocumentType->Set(ftIhracat);
                form->DocumentType->TipiChange(form->Tipi);
                form->IthIhr_tipi->SetItemIndex(0);
                form->exportrefnumara->SetText("IHR-1");
                user.Enter("Kod", "STK-001\n");
                user.Enter("Miktar", "1\n");
                user.Enter("DovTip", "2\n");
                user.Enter("DovFiyat", "5\n");
                user.Enter("Kod");
                // Confirming ends the first form, so the pointer is set to a new one, in which
                // typing number 1 brings the stored document back.
                if (again) {
                    user.Totals();
                    user.Confirm();
                    form = TGnlFatFrm::FormOlustur(nullptr, afSIrs);
                    ProcessMessages();
                    form->Type("1\n");
                }
                // Cleared here so that the check below hears only what the second line provokes.
                user.told.clear();
                user.Enter("Kod", QString(stock) + '\n');
                user.Enter("Miktar", "1\n");
                if (*typed)
                    user.Enter("DovTip", QString(typed) + '\n');
                // The refusal must come exactly when a currency was typed, and stay away when the
                // proposed one is left alone.
                CHECK(user.told.join(' ').contains("aynı döviz tipinde") == (*typed != 0));
                user.Enter("DovFiyat", "8\n");
                user.Enter("Kod");
                const TGnlKalemler& lines = form->GnlFat->FGnlKalemler;
                // The second line is in euros whatever was typed: 8 euros at 50 are 400 lira.
                CHECK(
                    lines.KalemAdedi() == 2 && lines.SonKalem()->STra_DOVTIP == 2 && lines.SonKalem()->STra_BF == 400);
                form->CloseForm();
                ProcessMessages();
            }
}

int main()
{
    return WorkInDemo({[](TTypingUser& user) {
        for (const char* setting : {"GUMUSTEVKIFATUYGULAMASI", "GUMUSTEVKIFATDOVIZLIOZELFIYAT"})
            WriteSetting("FATURA", setting, "E");
        WriteSetting("FATURA", "GUMUSTEVKIFATOZELFIYAT", "2");
        // STK-001 gets no price of its own, so its figures come from what is typed. The 10 and 5
        // dollars of the silver cases are fiyat1 and fiyat2 of the row inserted for STK-002.
        Run("update tblstsabit set kul_mik = 92.5, sat_dov_tip = 1 where stok_kodu = 'STK-002';"
            "update tblstsabit set satis_fiat1 = 0, sat_dov_tip = 1 where stok_kodu = 'STK-001';"
            "delete from tblstokfiat where stokkodu in ('STK-001', 'STK-002');"
            "insert into tblstokfiat (stokkodu, a_s, bastar, sube_kodu, olcubr, fiyat1, fiyat2, fiyatdoviztipi) values"
            " ('STK-002', 'S', '2020-01-01', -1, 1, 10, 5, 1)");
        Parameter("doviz_takip = 'E', doviz_takip_hangisi = 1, yuzde_sorulsun = 'E'");
        OneLine(user);
        // Goes last because it changes the currency of account 120001 and does not put it back.
        Export(user);
    }});
}
