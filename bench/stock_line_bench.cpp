// What leaving the stock field asks of the documents: the card into the line, the price from the lists, the condition
// and the balance.
#include "module/conditions/conditions.h"
#include "module/core/session/login.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/price_lists.h"
#include "platform/ui/questions.h"
#include "bench/bench_database.h"
#include "bench/every_feature.h"

// Measures what entering a stock code costs, in statements and in time, first by direct calls on a
// document and then through keystrokes in the entry form. EnterStock prepares a database, a
// session and a document, and hands both ways to Measure, which runs the work once unmeasured,
// once to count statements and 101 times for the clock. More than six statements or a median above
// 10 ms counts as slow, and so does a form whose cursor never reaches the quantity.
template <class Work> static bool Measure(const char* what, Work work)  // true: too slow
{
    // This run takes the loading that happens only once, so that neither the count nor the times
    // include it.
    work();
    size_t calls = 0;
    {
        // The recorder lives only in this block, so the timed runs below go without it.
        const db::ServerCalls heard;
        work();
        calls = heard.texts.size();
        for (size_t i = 0; calls > 6 && i < calls; i++)
            std::printf("    %.160s\n", heard.texts[i].c_str());
    }
    std::vector<double> times;
    for (int i = 0; i < 101; i++) {
        const auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::sort(times.begin(), times.end());
    // Of 101 sorted times, index 50 is the median, which a few slow runs hardly move.
    std::printf("%s: %zu statements, %.2f ms\n", what, calls, times[50]);
    return calls > 6 || times[50] > 10;
}

static bool EnterStock(bool everyFeature)
{
    const db::TestDatabase database;
    std::puts(everyFeature ? "With every feature on" : "A plain invoice");
    if (everyFeature)
        SwitchEveryFeatureOn(database.login());
    const auto session = LogIn({.user = "DEMO", .password = "demo"}, database.login());
    const SessionScope scope(session.get());
    TGnlFat document(nullptr, GetFatParam(afSFat), afSFat, false, nullptr);
    document.Ust.Cari.Kod = "120001";
    TKosul engine(document);
    engine.Hazirla({}, document);
    TXQuery q;
    const auto leave = [&] {
        TGnlKalem line;
        TKosulDetay detail;
        document.KalemBulVeGetir("STK-001", 1, true, line, nullptr);
        line.STra_BF =
            GetStockPrice({.StokKodu = line.STra_KOD, .CariKodu = document.Ust.Cari.Kod, .Tarih = document.Ust.Tarih})
                .Fiyat;
        engine.DetayVer(
            {.Kalem = &line, .Tarih = document.Ust.Tarih, .VarsayilanFiyatTarihi = document.Ust.Tarih}, detail);
        document.KalemBakiye(false, q, line.STra_KOD, 0, 1, {}, false, false);
    };
    bool slow = Measure("stock into a line", leave);

    const TPreparedAnswers answers({.Form = [](TForm& box) {  // notices of the header
        box.ModalResult = mrOk;
        return true;
    }});
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    ProcessMessages();
    form->SayfaKontrol->SelectPage(form->UstTS);
    form->Numara->SetFocus();
    form->Type("1\n120001\n");
    // Enter moves through the header until the stock field has the focus. The limit of 80 ends the
    // loop if the form never gets there.
    for (int i = 0; i < 80 && form->ActiveControl() != form->Kod; i++) {
        form->Type(form->ActiveControl()->Name() == "Kosul_Kodu" ? "BAYI\n" : "\n");
        ProcessMessages();
    }
    slow |= Measure("the same in the entry form, from Enter to the next field", [form] {
        form->Kod->SetFocus();
        form->StartNewLine();
        form->Type("STK-001\n");
        if (form->ActiveControl() == form->Miktar)  // it cannot be left empty
            form->Type("1");
    });
    for (int i = 0; i < 20 && form->ActiveControl() != form->Miktar; i++)
        form->Type("\n");
    form->Miktar->SelectAll();
    form->Type("1");
    // Reads the typed quantity back. Without this, keystrokes that went astray would pass for a
    // fast form.
    const bool read = form->ActiveControl() == form->Miktar && form->Miktar->AsFloat() == 1;
    if (!read)
        std::printf("the cursor did not reach the quantity: it is in %s\n", qPrintable(form->ActiveControl()->Name()));
    form->Free();
    return slow || !read;
}

int main()
{
    const bool slow = EnterStock(false);
    // The call stands on the left of || so that the second round runs even when the first was
    // slow.
    return EnterStock(true) || slow;
}
