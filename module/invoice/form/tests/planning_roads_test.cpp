// What planning gives to an order: the deliveries that the master schedule can promise, and configured products.
#include "module/core/format/dates.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/form/tests/dialog_user.h"
#include "module/mrp/dialogs/configuration/code_change_form.h"
#include "module/mrp/dialogs/promise/order_promise_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/database/test_database.h"

static const QDate monday = QDate::currentDate().addDays(1 - QDate::currentDate().dayOfWeek());
static QString Day(int fromMonday) { return DateText(monday.addDays(fromMonday).startOfDay()); }

static void AddStock(const char* code, const char* name)
{
    for (const char* table : {"stsabit", "stsabitek"})
        Run(QString("insert into tbl%1 select (jsonb_populate_record(s, jsonb_build_object('stok_kodu', '%2', "
                    "'stok_adi', '%3'))).* from tbl%1 s where stok_kodu = 'STK-001'")
                .arg(table, code, name));
}

// The second week makes 20 desks and the fourth one 10; 4 are there, and an order of the third week takes 5.
static void PrepareSchedule()
{
    for (const char* table :
        {"caristok", "esnstmas", "genel_takvim", "mpsmas", "mpstra", "mrp2param", "forecast_mps", "forecastmas_mps"})
        Run(QString("delete from tbl%1").arg(table));
    AddStock("DESK-B", "Masa");
    AddStock("CHAIR", "Sandalye");
    Run("insert into tblmrp2param (mps_periyot_tipi, forecast_periyot_tipi, mps_dondurulacak_periyot, "
        "mps_duzleme_periyot) values ('H', 'H', 2, -1)");
    Run("insert into tblesnstmas (stokkodu, mamulmu) values ('DESK-B', 'E')");
    Run("insert into tblsthar (sube_kodu, depo_kodu, stok_kodu, sthar_tarih, sthar_gckod, sthar_gcmik, sthar_ftirsip) "
        "select 0, 1, 'DESK-B', date_trunc('week', localtimestamp) - interval '1 day', 'G', 4, '2'");
    Run("insert into tblsipatra (sube_kodu, sthar_ftirsip, fisno, stra_sipkont, sira, stok_kodu, sthar_gcmik, "
        "firma_dovtut, sthar_htur, c_yedek6, sthar_tarih, sthar_testar, sthar_aciklama) select 0, '6', 'T1', 1, 1, "
        "'DESK-B', 5, 0, 'H', 'K', localtimestamp, date_trunc('week', localtimestamp) + interval '16 days', '120001'");
    Run("insert into tblforecastmas_mps (inckeyno, planno, periyottip, template) values (7, 'T7', 'H', 1)");
    Run("insert into tblmpsmas (stok_kodu, mps_periyot_tipi, kumuletip, olcubr, forecastmasid, baslama_tarihi, "
        "bitis_tarihi) select 'DESK-B', 'H', 0, 1, 7, week, week + interval '27 days' from date_trunc('week', "
        "localtimestamp) week");
    Run("insert into tblmpstra (mpsmasid, stok_kodu, yilkodu, periyot, kulmiktar, olcubr_miktar2, baslama_tarihi, "
        "bitis_tarihi) select m.inckeyno, 'DESK-B', extract(isoyear from day), extract(week from day), quantity, 1, "
        "day, "
        "day + interval '6 days' from tblmpsmas m, unnest(array[0, 20, 0, 10]) with ordinality made(quantity, week), "
        "lateral (select m.baslama_tarihi + (week - 1) * interval '7 days' as day) d");
}

static void EnterDesks(TDialogUser& user, int day)
{
    user.Enter("Kod", "DESK-B\n");
    user.Enter("YuklemeTar", Day(day) + '\n');
    user.Enter("Miktar", "12");  // and no Enter: the command comes while he is in the field
    user.told.clear();
}

// An order of 12 desks, with the line in the editor.
static TGnlFatFrm& Ask(TDialogUser& user, const char* number, int day)
{
    TGnlFatFrm& form = *user.Open(7);
    user.Header(number);
    EnterDesks(user, day);
    return form;
}

static void ExpectLines(const char* number, const char* expected)  // quantity, and loaded how long after that Monday
{
    Expect(number,
        QString("select coalesce(string_agg(concat_ws(' ', trim_scale(sthar_gcmik), irsaliye_tarih::date - '%1'::date),"
                " ', ' order by sira), '') from sipatra where fisno = '%2'")
            .arg(monday.toString(Qt::ISODate), QString(number).rightJustified(15, '0')),
        expected);
}

static void Promises(TDialogUser& user)
{
    Parameter("siphertes='E'");
    int answer = mrYes;
    TAnswers answers = user.Answers();
    answers.Question = [&, others = answers.Question](const QString& text, int kind) {
        others(text, kind);
        return IsQuestion(kind) ? answer : int(mrOk);
    };
    const TPreparedAnswers prepared(answers);
    const char* const command = "AnaretimPlanlamaBilgileri1";

    // The fourth week can give 10, and the second one the others.
    user.At<TfrmMPSSiparis>([&](TfrmMPSSiparis& window) {
        const TStrGrid& grid = *window.grdMPS;
        CHECK(!window.edtStok_Kodu->Enabled() && window.edtMiktar->AsFloat() == 12 && grid.ColCount() == 5);
        CHECK(
            grid.Cells(3, 1).startsWith('5') && grid.Cells(2, 2).startsWith('2') && grid.Cells(4, 2).startsWith("10"));
        Press(window, *window.btnOnay);
    });
    TGnlFatFrm& form = Ask(user, "70", 23);
    CHECK(form.Menus->Run(command) && user.Heard("öneriyor"));
    ExpectLines("70", "2 13, 10 23");
    // Twelve more: the second week has 13, after what the same order takes.
    user.At<TfrmMPSSiparis>([&](TfrmMPSSiparis& window) { Press(window, *window.btnOnay); });
    EnterDesks(user, 23);
    CHECK(form.Menus->Run(command));
    ExpectLines("70", "2 13, 10 23, 12 13");
    answer = mrNo;
    user.At<TfrmMPSSiparis>([](TfrmMPSSiparis& window) { Press(window, *window.btnOnay); });
    Ask(user, "71", 23).Menus->Run(command);
    ExpectLines("71", "12 23");

    // The schedule ends on day 27: what it can give first is offered in place of that date.
    answer = mrYes;
    user.At<TfrmMPSSiparis>([&](TfrmMPSSiparis& window) {
        CHECK(!window.dedtTeslimTarihi->Date().isValid());
        Press(window, *window.btnOnay);
    });
    Ask(user, "72", 40).Menus->Run(command);
    CHECK(user.Heard(Day(40)));
    ExpectLines("72", "12 13");
    user.At<TfrmMPSSiparis>([&](TfrmMPSSiparis& window) { window.Close(); });
    Ask(user, "73", 23).Menus->Run(command);
    ExpectLines("73", "");

    // A customer whose condition is by the box: the schedule counts desks all the same.
    Parameter("farkli_birimden_giri='E', c_yedek16='E'");
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=4 where stok_kodu='DESK-B'");
    Run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,olcubr) values ('PESIN',date '2000-01-01',"
        "'DESK-B',2)");
    user.At<TfrmMPSSiparis>([&](TfrmMPSSiparis& window) { Press(window, *window.btnOnay); });
    user.Open(7);
    user.Header("74");
    user.Enter("Kosul_Kodu", "PESIN\n");
    user.Enter("Kod", "DESK-B\n");
    user.Enter("YuklemeTar", Day(23) + '\n');
    user.Enter("Miktar", "3");
    CHECK(user.Form()->Menus->Run(command));
    ExpectLines("74", "2 13, 10 23");
    Parameter("siphertes='H', farkli_birimden_giri='H', c_yedek16='H'");
}

static void Inquiry(TDialogUser& user)
{
    const TPreparedAnswers answers(user.Answers());
    while (InvoiceModule()->CloseActiveModulForm(user.session))
        ProcessMessages();
    InvoiceModule()->OpenModulProgram(user.session, 30, 28);
    ProcessMessages();
    auto& window = dynamic_cast<TfrmMPSSiparis&>(*Screen().ActiveForm());
    user.Look(window);
    CHECK(!window.pnlAlt->Visible() && window.grdMPS->Cells(1, 0).isEmpty());
    user.Enter("edtStok_Kodu", "DESK-B\n");
    CHECK(window.edtStokAdi->Text() == "Masa");
    user.Enter("dedtTeslimTarihi", Day(13) + '\n');  // as much as there is until then, without what is booked
    CHECK(window.edtMiktar->AsFloat() == 19);
    window.edtMiktar->SetFocus();
    window.Type("3\n");
    CHECK(window.grdMPS->Cells(2, 2).startsWith('3'));

    int rows = 0;
    user.At<TForm>([&](TForm& box) {
        for (int i = 0; i < box.ComponentCount(); i++)
            if (auto* grid = dynamic_cast<TKorvanCxGrid*>(box.Components(i)))
                rows = grid->RowCount();
        box.Close();
    });
    const TPreparedAnswers orders(user.Answers());
    window.grdMPS->UserClick(3, 2);
    CHECK(rows == 0);
    window.grdMPS->UserClick(3, 1);
    CHECK(rows == 1);

    window.edtStok_Kodu->SetFocus();
    window.Type("CHAIR\n5\n");
    CHECK(window.lblStokDurumu->Caption().contains("plan") && window.grdMPS->Cells(1, 0).isEmpty());
    window.Close();
}

// A line waits for the product that the configurator makes.
static void ConfiguredCode(TDialogUser& user)
{
    const TPreparedAnswers answers(user.Answers());
    AddStock("KONFIG", "Konfigürasyon");
    Run("delete from tblconfigparams");
    Run("insert into tblconfigparams (siparis_konfig) values ('E')");
    NeededSession().ParamDoldur();
    TGnlFatFrm& form = *user.Open(7);
    user.Header("74");
    user.Line("KONFIG", "2", "100");
    const auto open = [&]() -> TKonfigKodDegistirFrm& {
        CHECK(form.Menus->Run("KonfigurasyonKoduDegistir"));
        ProcessMessages();
        user.Look(*Screen().ActiveForm());
        return dynamic_cast<TKonfigKodDegistirFrm&>(*Screen().ActiveForm());
    };
    const auto code = [&] { return QString(form.GnlFat->FGnlKalemler.GetKalem(0)->STra_KOD); };

    TKonfigKodDegistirFrm* window = &open();  // nothing is known of the line
    CHECK(window->txtBelgeNo->Text().contains("yok"));
    Press(*window, *window->btnStkTamam);
    CHECK(code() == "KONFIG");

    Run("insert into tblconfigmas (configmas_id, taslak_kodu, durumu, baz_mamul_kodu, yeni_stok_kodu, yeni_stok_adi)"
        " values (900, 'MASA', 'A', 'DESK-A', 'DESK-B', 'Özel masa')");
    Run("insert into tblconfigbelgeler (configmas_id, belge_id, belge_tipi) select 900, inckeyno, '6' from tblsipatra "
        "where stok_kodu = 'KONFIG'");
    window = &open();
    CHECK(window->txtYeniStokKodu->Text().contains("tamamlanmadı"));
    Press(*window, *window->btnStkTamam);
    CHECK(code() == "KONFIG");

    Run("update tblconfigmas set durumu = 'D'");
    window = &open();
    CHECK(window->txtYeniStokKodu->Text() == "DESK-B" && window->txtTaslakKodu->Text() == "MASA");
    Press(*window, *window->btnStkTamam);
    CHECK(code() == "DESK-B" && form.GnlFat->FGnlKalemler.GetKalem(0)->MALADI == "Özel masa" && form.Kod->Focused());
    Expect("line", "select concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik)) from sipatra where fisno like '%74'",
        "DESK-B 2");
}

int main()
{
    std::setbuf(stdout, nullptr);
    db::TestDatabase database;
    TBasisClass* session = InvoiceModule()->OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    InvoiceModule()->InitDll(*session);
    {
        const SessionScope inForce(session);
        PrepareSchedule();
        TDialogUser user{*session};
        Inquiry(user);
        user.deeds.clear();
        Promises(user);
        user.deeds.clear();
        ConfiguredCode(user);
        if (failures)
            std::puts(qPrintable(user.told.join('\n')));
        const TPreparedAnswers answers(user.Answers());
        user.Open(1);
    }
    InvoiceModule()->ModulKapat(session);
    return failures;
}
