// The windows around a slip of cheques, as a user fills them in.
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/cheques/completion_form.h"
#include "module/banking/dialogs/cheques/currency_dialog.h"
#include "module/banking/dialogs/cheques/movement_note.h"
#include "module/banking/dialogs/cheques/split_entry.h"
#include "module/banking/dialogs/cheques/tool_dialogs.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/core/session/login.h"
#include "module/core/settings/tests/stored_rows.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "platform/database/test_database.h"

static void NoFaults(TForm& box)
{
    for (const QString& fault : FormFaults(box))
        std::printf("%s\n", qPrintable(fault)), failures++;
}

static void GiveUpUnlessDone(TForm& box)
{
    if (box.ModalResult == mrNone)
        box.Close();
}

static void ForeignAmounts()
{
    Set("update tblcariparam set carikur_degis='E'");
    Database().run("insert into tblcarikur (cari_kod, doviz_tipi, bastarih, bittarih, dov_alis) values"
                   " ('120002', 1, current_date, current_date, 40)");
    const struct {
        const char *customer, *currency, *amount;
        double rate, lira;
        bool rateIsOpen;
    } cases[] = {{"", "1", "100", 42.3, 4230, true}, {"120002", "1", "100", 40, 4000, false},
        {"", "3", "1000", 0.271, 271, true}};
    TMenuUser user;
    for (const auto& c : cases) {
        user.inDialog = [&](TForm& form) {
            auto& box = dynamic_cast<TDoviz_oku&>(form);
            NoFaults(box);
            box.Type(c.currency);
            box.tutar->SetFocus();
            CHECK(box.kur->Enabled() == c.rateIsOpen && !box.scr_doviz_tipi->Text().isEmpty());
            box.Type(c.amount);
            box.Click(*box.tamam);
        };
        const auto typed = DovizKurOku({}, {.CariKod = c.customer});
        if (!typed || typed->Kur != c.rate || typed->TLTutar != c.lira)
            std::printf(
                "currency %s: %g lira at %g\n", c.currency, typed ? typed->TLTutar : -1, typed ? typed->Kur : -1),
                failures++;
    }

    user.inDialog = [&](TForm& form) {
        auto& box = dynamic_cast<TDoviz_oku&>(form);
        CHECK(!box.doviz_tipi->Enabled() && box.kur->AsFloat() == 40);  // as it was entered, whatever today's is
        box.Tarih->SetFocus();
        box.tutar->SetFocus();
        CHECK(box.kur->AsFloat() == 40);  // for who passes by the day, too
        box.Tarih->SetFocus();
        box.Tarih->SetDate(Today().addDays(1));
        box.tutar->SetFocus();
        CHECK(box.kur->AsFloat() == 0);  // that day has none
        box.Click(*box.tamam);
        user.Heard("Döviz tutarını ve kurunu");
        box.Close();
    };
    CHECK(!DovizKurOku({.DovTip = 1, .DovTutar = 10, .TLTutar = 400}, {}));

    user.inDialog = [](TForm& form) { form.Type("0\n"); };
    const auto lira = DovizKurOku({}, {});
    CHECK(lira && lira->DovTip == 0 && lira->TLTutar == 0);
}

static void ASlipIsSharedOut()
{
    Set("update tblparam set doviz_takibi='E'");
    EnterPapers({{1000}, {500}});
    const auto slip = ParcalanacakBordro(mdMusteriCek, SampleSlip);
    TParcalamaList parts;
    bool prints = false;
    TMenuUser user;
    const auto add = [&](TParcalamaFormChild& box, const char* customer, const char* amount) {
        box.CariKodu->SetFocus();
        box.CariKodu->SelectAll();
        box.Type(customer);
        box.Type("\n");
        box.Tutar->SetFocus();
        box.Type(amount);
        box.Click(*box.PostBtn);
    };
    user.inDialog = [&](TForm& form) {
        auto& box = dynamic_cast<TParcalamaFormChild&>(form);
        NoFaults(box);
        box.Type("99\n");
        CHECK(box.ActiveControl() == box.CariKodu);  // no customer
        add(box, "120001", "1000");
        add(box, "120002", "499");
        add(box, "320001", "0");  // nothing for him
        CHECK(box.Parcalar.size() == 2 && box.ParStatusBar->Panel(1) == "1.499,00");
        box.Click(*box.btnTamam);
        user.Heard("bordronun toplamına eşit değil");

        box.ParcalamaStrGrid->SetRow(2);
        box.ParcalamaStrGrid->DblClick();
        CHECK(box.CariKodu->Text() == "120002" && box.Tutar->AsFloat() == 499);
        box.Tutar->SetFloat(500);
        box.ParBasCB->SetChecked(true);
        box.Click(*box.btnTamam);
    };
    CHECK(ParcalamaGir(*slip, parts, prints) && prints && parts.size() == 2);
    CHECK(parts[1].CariKod == "120002" && parts[1].Tutar == 500 && parts[1].Tip == 'T');

    user.inDialog = [&](TForm& form) {
        auto& box = dynamic_cast<TParcalamaFormChild&>(form);
        box.ParcalamaStrGrid->SetRow(1);
        box.ParcalamaStrGrid->DblClick();
        box.Click(*box.DeleteBtn);
        user.Heard("silinsin mi");
        CHECK(box.Parcalar.size() == 1 && box.ParcalamaStrGrid->Cells(1, 2).isEmpty());
        box.Close();
    };
    CHECK(!ParcalamaGir(*slip, parts, prints) && parts.size() == 2);

    user.inDialog = [&](TForm& form) {
        if (auto* asked = dynamic_cast<TDoviz_oku*>(&form)) {
            const bool again = asked->tutar->AsFloat() > 0;
            asked->Type(again ? "\n" : "1\n");
            if (!again)
                asked->kur->SetFloat(40), asked->tutar->SetFloat(10);
            asked->Click(*asked->tamam);
            return;
        }
        auto& box = dynamic_cast<TParcalamaFormChild&>(form);
        box.TipRG->UserSelect(1);
        for (int twice = 0; twice < 2; twice++) {
            box.TipRG->SetFocus();
            box.CekSenNo->SetFocus();
            CHECK(box.DovTip->AsInteger() == 1 && box.DovTut->AsFloat() == 10 && box.Tutar->AsFloat() == 400);
        }
        box.Close();
    };
    CHECK(!ParcalamaGir(*slip, parts, prints));
}

// 100 dollars at 40, while the day's rate is 42.3.
static void AForeignSlipIsSharedOutAtItsOwnRate()
{
    Set("update tblparam set doviz_takibi='E'");
    EnterPapers({{4000, 30, 1, 100}});
    TParcalamaList parts;
    bool prints = false;
    TMenuUser user;
    user.inDialog = [&](TForm& form) {
        if (auto* asked = dynamic_cast<TDoviz_oku*>(&form)) {
            asked->tutar->SetFocus();
            asked->Type(parts.empty() ? "33,33" : "66,67");
            asked->Click(*asked->tamam);
            return;
        }
        auto& box = dynamic_cast<TParcalamaFormChild&>(form);
        for (const char* customer : {"120001", "120002"}) {
            box.Type(customer);
            box.TipRG->SetFocus();
            box.CekSenNo->SetFocus();
            box.Click(*box.PostBtn);
            parts = box.Parcalar;
        }
        box.Click(*box.btnTamam);
    };
    CHECK(ParcalamaGir(*ParcalanacakBordro(mdMusteriCek, SampleSlip), parts, prints) && parts.size() == 2);
    CHECK(parts[0].DovTut == 33.33 && parts[0].Tutar == 1333.2 && parts[1].Tutar == 2666.8 && parts[1].Tip == 'D');
}

static void WhatTheToolsAsk()
{
    TMenuUser user;
    const struct {
        const char *count, *day;
        int kind;
        const char* stopsAt;  // null: it is taken
    } copies[] = {{"0", "5", 0, "neAdet"}, {"", "5", 0, "neAdet"}, {"3", "0", 0, nullptr}, {"3", "0", 1, "neGun"},
        {"3", "32", 1, "neGun"}, {"3", "31", 1, nullptr}};
    for (const auto& c : copies) {
        user.inDialog = [&](TForm& form) {
            auto& box = dynamic_cast<TfrmTopluCSGir&>(form);
            NoFaults(box);
            box.neAdet->SetText(c.count);
            box.neGun->SetText(c.day);
            box.rgVadeTip->SetItemIndex(c.kind);
            box.Click(*box.Tamam);
            if (c.stopsAt)
                CHECK(box.ActiveControl()->Name() == c.stopsAt);
            GiveUpUnlessDone(box);
        };
        CHECK(TopluGirisSor(mdMusteriCek).has_value() == !c.stopsAt);
    }

    Set("update tblcariparam set dovcari_belgede='E'");
    for (const auto& [code, currency, taken] :
        {std::tuple("", 0, false), {"99", 0, false}, {"120002", 0, true}, {"120002", 1, false}}) {
        user.inDialog = [&](TForm& form) {
            auto& box = dynamic_cast<TfrmKodDegis&>(form);
            NoFaults(box);
            CHECK(box.EskiKod->Text() == "120001");
            CHECK(static_cast<TControl*>(box.FindComponent("YeniKod_L"))->Caption() == "Yeni Kod");
            box.YeniKod->SetText(code);
            box.Click(*box.Tamam);
            GiveUpUnlessDone(box);
        };
        CHECK(YeniVerenSor(mdMusteriSenet, "120001", currency).has_value() == taken);
    }
    user.Heard("yeni kodun döviz tipi uyumsuzdur");

    user.inDialog = [&](TForm& form) {
        auto& box = dynamic_cast<TFrmGirisTarDeg&>(form);
        NoFaults(box);
        box.Click(*box.Tamam);
        CHECK(box.ModalResult == mrNone && box.ActiveControl() == box.YeniTarih);
        box.YeniTarih->SetDate(Today());
        box.Click(*box.Tamam);
    };
    CHECK(GirisTarihiDegistir(mdMusteriCek, Today().addDays(-1)) == Today());

    Database().run(
        "insert into tblproje (proje_kodu, proje_aciklama, tur) values ('X1', 'Depo', 'M'), ('X2', 'Ana', 'A')");
    for (const auto& [code, taken] : {std::pair("X1", true), {"X2", false}, {"", false}}) {
        user.inDialog = [&](TForm& form) {
            auto& box = dynamic_cast<TfrmProjeKoduOku&>(form);
            NoFaults(box);
            box.ProjeKodu->SetText(code);
            box.Click(*box.btnTamam);
            GiveUpUnlessDone(box);
        };
        CHECK(ProjeKoduSor().has_value() == taken);
    }

    user.inDialog = [&](TForm& form) {
        NoFaults(form);
        form.Type("Mart kirası\n");
    };
    CHECK(HareketAciklamasiGir("Çek alındı") == "Mart kirası");
}

static void TheSlipIsCompleted()
{
    EnterPapers({{1000}, {500}});
    const TBordroParametreleri params = BordroVarsayilanlari(mdMusteriCek, SampleSlip);
    TMenuUser user;
    user.inDialog = [&](TForm& form) {
        auto& box = dynamic_cast<Tbortam&>(form);
        NoFaults(box);
        CHECK(box.toptut->AsFloat() == 1500 && box.adatt->Date() == Today() && !box.Rap_Kod->Enabled());
        box.ParcalaCB->SetChecked(true);
        box.carimuh->SetChecked(false);
        CHECK(!box.ParcalaCB->Enabled() && !box.ParcalaCB->Checked());
        box.bordrobas->SetChecked(true);
        CHECK(box.OzelBasim->Checked() && !box.aciklamabas->Enabled());  // the company has a design
        box.OzelBasim->SetChecked(false);
        CHECK(box.aciklamabas->Enabled());
        box.bordrobas->SetChecked(false);
        CHECK(!box.aciklamabas->Enabled() && !box.aciklamabas->Checked());
        box.Close();
    };
    CHECK(!BordroTamamla(params) && Credits().isEmpty());

    // A refusal keeps the window; with the rate the slip of a dollar customer goes through.
    Set("update tblparam set doviz_takibi='E'");
    Database().run("update tblcasabit set doviz_tipi=1, dovizlimi='E' where cari_kod='120001'");
    double rate = 0;
    user.inDialog = [&](TForm& form) {
        if (auto* asked = dynamic_cast<TDoviz_oku_b*>(&form)) {
            asked->kur->SetFocus();
            asked->kur->SetFloat(rate);
            asked->Click(*asked->tamam);
            return;
        }
        auto& box = dynamic_cast<Tbortam&>(form);
        box.Click(*box.tamam);
        user.Heard("başka bir dövizle çalışıyor");
        CHECK(box.ModalResult == mrNone && Credits().isEmpty());
        rate = 40;
        box.Click(*box.tamam);
    };
    CHECK(BordroTamamla(params));
    CHECK(Credits() == "120001 1000/25#1 30, 120001 500/12.5#1 30");
    CHECK(user.told.isEmpty());

    // All of it goes over to another customer, or none when the user gives up.
    Database().run("update tblcasabit set doviz_tipi=0, dovizlimi='H' where cari_kod='120001'");
    const QString before = Credits();
    user.inDialog = [](TForm& form) { form.Close(); };
    CHECK(!BordroTamamla(params, {.YeniVeren = "120002"}) && Credits() == before);
    user.inDialog = [](TForm& form) {
        if (auto* asked = dynamic_cast<TDoviz_oku_b*>(&form))
            asked->Click(*asked->tamam);
        else
            form.Click(*dynamic_cast<Tbortam&>(form).tamam);
    };
    CHECK(BordroTamamla(params, {.YeniVeren = "120002"}));
    CHECK(Credits() == "120002 1000 30, 120002 500 30");
}

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto test :
        {ForeignAmounts, ASlipIsSharedOut, AForeignSlipIsSharedOutAtItsOwnRate, WhatTheToolsAsk, TheSlipIsCompleted}) {
        test();
        nothingStays.Undo();
        ForgetParamQueries();
        session->ParamDoldur();
    }
    TFaturaMainForm::Of(*session).Free();
    return failures;
}
