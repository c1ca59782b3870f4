// The reports of orders and waybills over the demo company's documents, whose amounts are worked out here by hand.
// Customer orders: M1 and M3 are 40 lamps at 90 net and 12 chairs at 250, M2 and M4 10 lamps at 100 and 24 litres of
// oil at 80. M1 went out in halves and M2 at once; of M3 a quarter is invoiced, a half is on a waybill; M4 waits.
#include "module/core/format/dates.h"
#include "module/core/settings/param_rows.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/engine/orders/order_summary.h"
#include "module/reports/screens/orders/item_forms.h"
#include "module/reports/screens/orders/line_forms.h"
#include "module/reports/screens/orders/order_forms.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/database/schema.h"
#include "suite/reports/prequery_json.h"
#include <thread>

// Numbers without their zeros, quantities without their decimals: "M3|40".
static QStringList Rows(TOnSorguForm& form, std::initializer_list<int> columns)
{
    static const QRegularExpression zeros("(?<=[A-Z])0{13}|,000\\b");
    return ReportRows(RunReport(form), columns).replaceInStrings(zeros, "");
}

static void Change(const char* sql)
{
    Database().run(sql);
    ForgetParamQueries();
}

static void Summary()
{
    auto& form = OpenReport<TSiparis_icmali>(27);
    CHECK_ROWS(Rows(form, {1, 6, 7, 8}), "M1|7.920,00|7.920,00|0,00", "M2|3.312,00|3.312,00|0,00",
        "M3|7.920,00|5.940,00|1.980,00", "M4|3.312,00|0,00|3.312,00", "Genel Toplam|22.464,00|17.172,00|5.292,00");
    // Somebody gives up the lamps of M3 that are still to come: what is open of it is the chairs.
    Change("update tblsipatra set sthar_htur = 'K' where fisno = 'M00000000000003' and sira = 1");
    CHECK_ROWS(Rows(form, {1, 6, 7, 8}).mid(2, 1), "M3|3.600,00|2.700,00|900,00");
    Change("update tblsipatra set sthar_htur = 'H' where fisno = 'M00000000000003'");
    form.chk_fark_siparis->SetChecked(true);
    form.fark_tutari__2->SetFloat(1980);
    CHECK_ROWS(Rows(form, {1, 8}), "M3|1.980,00", "Genel Toplam|1.980,00");
    form.xBelgeTipi->SetItemIndex(1);
    // a quarter of (2480 + 3300) * 1.2, less what 30 units that came dearer by 3 have cost beyond the order
    CHECK_ROWS(Rows(form, {1, 8}), "S2|1.626,00", "Genel Toplam|1.626,00");
}

static const char* const kCards =
    "select string_agg(trim_scale(coalesce(aciksiparis, 0))||'/'||trim_scale(coalesce(kull3n, 0)), ' ' "
    "order by cari_kod) from tblcasabit join tblcasabitek using (cari_kod) where cari_kod in ('120001', '120002')";

static void Posting()
{
    Change("update tblsipamas set odemetarihi = current_date + 10");
    Change("update tblcasabit set cm_borct = 0, cm_alact = 1000 where cari_kod = '120002'");
    Change("update tblcasabit set nakliye_katsayisi = 2");  // a part of the price, by which freight is calculated
    auto& form = OpenReport<TSiparis_icmali>(27);
    form.Cariye_isle->SetChecked(true);
    for (int run = 0; run < 2; run++) {  // the second takes the first back
        CHECK_ROWS(Rows(form, {1, 9, 10}), "M1|0,00|0,00", "M2|1.000,00|0,00", "M3|0,00|1.980,00",
            "M4|1.000,00|2.312,00", "Genel Toplam||4.292,00");
        Expect("posted", kCards, "1980/19800 3312/33120");
    }
    form.xCari_kodu__1->SetText("120001");
    form.xCari_kodu__2->SetText("120001");
    RunReport(form);
    Expect("the other customer is cleared", kCards, "1980/19800 0/0");
    form.xBelgeTipi->SetItemIndex(1);
    RunReport(form);
    Expect("suppliers' orders only clear", kCards, "0/0 0/0");
    Expect(
        "freight stays", "select string_agg(distinct trim_scale(nakliye_katsayisi)::text, ' ') from tblcasabit", "2");
}

// Two users post again and again, each another customer. Whoever looks finds exactly one posting, and that one once.
static void PostingsAtOnce(const db::Login& login)
{
    std::vector<std::thread> users;
    for (const char* customer : {"120001", "120002"})
        users.emplace_back([&login, customer] {
            const auto session = LogIn({"demo", "demo"}, login);
            const SessionScope inForce(session.get());
            for (int round = 0; round < 15; round++) {
                TOrderBalance order{
                    .customer = customer, .dueDate = Today().addDays(2), .lira = {.ordered = 100}, .currency = {}};
                PostOrderBalances({&order, 1}, Today());
                const QString cards = Value(kCards);
                CHECK(cards == "100/200 0/0" || cards == "0/0 100/200");
            }
        });
    for (std::thread& user : users)
        user.join();
    PostOrderBalances({}, Today());
}

// The clerk may read the report but not record in it; a tick that comes with a draft posts nothing either.
static void PostingWithoutTheRight(const db::Login& login)
{
    Change("update tblkullanprogp set kayit = 'H' where modul_no = 1 and program_no = 27");
    auto& allowed = OpenReport<TSiparis_icmali>(27);
    allowed.Cariye_isle->SetChecked(true);
    const QByteArray draft = PreQueryJson(allowed);

    const auto clerk = LogIn({"memur", "memur"}, login);
    const SessionScope inForce(clerk.get());
    int told = 0;
    const TPreparedAnswers answers(
        {.Form = {}, .Question = [&told](const QString&, int) { return told++, mrOk; }, .Dialog = {}});
    auto& form = OpenReport<TSiparis_icmali>(27);
    form.Cariye_isle->SetChecked(true);
    CHECK(told == 1 && !form.Cariye_isle->Checked() && !form.cari_bakiye->Visible());
    LoadPreQueryJson(form, draft);
    form.Event([&] { form.RaporBtn1->Click(); });
    if (TRaporForm* result = form.ActiveRaporForm())
        result->WaitForReport();
    Expect("nothing is posted", kCards, "0/0 0/0");
    TFaturaMainForm::End(*clerk);
}

// Each filter of program 31 leaves M4's lines, which were made to differ.
static void LineFilters()
{
    Change("update tblsipamas set tipi = 3 where fatirs_no = 'M00000000000004'");
    Change("update tblsipatra set c_yedek6 = 'P', depo_kodu = 2 where fisno = 'M00000000000004'");
    using TLinked = TTeslim_Baglantili_siparis_Rap;
    const std::function<void(TLinked&)> filters[] = {[](TLinked& form) { form.xOnay->SetItemIndex(2); },
        [](TLinked& form) { form.xKesinPlan->SetItemIndex(1); }, [](TLinked& form) { form.Depokodu__1->SetText("2"); }};
    for (const auto& filter : filters) {
        auto& form = OpenReport<TLinked>(31);
        form.testar__2->SetText("");
        filter(form);
        CHECK_ROWS(Rows(form, {2, 10}), "M4|10", "M4|24", "|34");
        form.Free();
    }
    Change("update tblsipamas set tipi = 2 where fatirs_no = 'M00000000000004'");
}

// Variants of one stock are rows of their own; lines without one are one row, and the last name given stands on it.
static void VariantsAndNames()
{
    Change("update tblsipatra set yapkod = case fisno when 'M00000000000001' then 'V1' when 'M00000000000002' then '' "
           "end where stok_kodu = 'STK-001'");
    Change("update tblsipatra set ekalan_neden = '1', ekalan = 'Abajur' where fisno = 'M00000000000003' and sira = 1");
    auto& items = OpenReport<TMal_Bazinda_siparis>(36);
    items.STOK_kodu__2->SetText("STK-001");
    items.kumule->SetChecked(true);
    QStringList rows = Rows(items, {3, 7, 8});
    rows.sort();
    CHECK_ROWS(rows, "V1|40|40", "|60|40");
    CHECK(Rows(items, {2, 3}).contains("Abajur|"));
    Change("update tblsipatra set yapkod = null, ekalan_neden = null, ekalan = null");
}

static void ByStock()
{
    auto& items = OpenReport<TMal_Bazinda_siparis>(36);
    items.STOK_kodu__2->SetText("STK-002");
    // on hand: 360 + 70 + 9 - 75 - 80 lamps, 180 + 35 - 6 - 24 - 63 - 21 chairs
    CHECK_ROWS(Rows(items, {1, 5, 7, 8, 9}), "STK-001|120001|80|70|10", "STK-001|120002|20|10|10",
        "Bakiye Miktarı||100|80|20", "STK-002|120001|24|21|3", "Bakiye Miktarı||24|21|3");
    items.kumule->SetChecked(true);
    CHECK_ROWS(Rows(items, {1, 5, 9, 10}), "STK-001||20|284", "STK-002||3|101");

    auto& customer = OpenReport<TMusteri_Bazinda_siparis>(40);
    customer.txtCari_kodu->SetText("12'0");
    CHECK_RAISES(EKorvanWarning, customer.Event([&] { customer.RaporBtn1->Click(); }));
    CHECK(!customer.ActiveRaporForm());
    customer.txtCari_kodu->SetText("120002");
    CHECK_ROWS(Rows(customer, {5, 6, 7, 8, 9, 10}).mid(0, 1), "20|10|10|10|20|284");
    CHECK_ROWS(Rows(customer, {1, 2, 3, 4, 5}).mid(5), "6.624,00|3.312,00|3.312,00|0,00|1.000,00");
}

static void Waybills()
{
    auto& invoiced = OpenReport<TFaturalanmisIrsRaporu>(52);
    invoiced.cbFaturayaGoreGrupla->SetChecked(true);
    CHECK_ROWS(Rows(invoiced, {1, 3, 5, 7, 11}), "120001|F5|R1|STK-001|20", "||R1|STK-002|6", "120001|F6|R2|STK-001|20",
        "||R2|STK-002|6", "120001|F00000000000012|R3|STK-001|10", "||R3|STK-002|3");
    invoiced.irsaliye_nosu__1->SetText("R00000000000003");  // a range without its end is open
    CHECK_ROWS(Rows(invoiced, {5}), "R3", "R3");

    auto& waiting = OpenReport<TFaturalanmamisIrsaliyeler>(156);
    CHECK_ROWS(Rows(waiting, {1, 3, 5, 9}), "120001|R4|STK-001|20", "|R4|STK-002|6");
    waiting.icmal_l->SetChecked(true);
    CHECK_ROWS(Rows(waiting, {1, 3}), "120001|R4");
    Change("update tblfatuirs set s_yedek1 = 'F1' where ftirsip = '3'");  // linked
    CHECK(Rows(waiting, {1}).isEmpty());
    Change("update tblfatuirs set s_yedek1 = null where ftirsip = '3'");
    Change("update tblfatuirs set faturalasmayacak = 'E' where ftirsip in ('3', '4')");
    CHECK(Rows(waiting, {1}).isEmpty());
    waiting.belge_tipi->SetItemIndex(1);
    CHECK_ROWS(Rows(waiting, {1, 3}), "320001|T4");
}

// Four of M3's lamps come back, and lamps are also counted in pairs.
static void LinesWithReturns()
{
    Change("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, sthar_htur, "
           "sthar_bgtip, sthar_gcmik, sthar_bf, sthar_nf, sthar_kdv, sthar_tarih, sthar_sipnum, stra_sipkont, "
           "i_yedek8) values "
           "(0, '2', 'BACK', '120001', 'STK-001', 'G', 'L', 'F', 4, 100, 90, 20, current_date, 'M00000000000003', 1, "
           "255)");
    Change("update tblstsabit set pay_1 = 1, payda_1 = 2 where stok_kodu = 'STK-001'");
    auto& lines = OpenReport<TSiparis_icmali_Detayli>(28);
    lines.xCari_kodu__1->SetText("120001");
    lines.xCari_kodu__2->SetText("120001");
    lines.chk_fark_siparis->SetChecked(true);
    lines.rdg_stok->SetItemIndex(int(TReservation::Waiting));
    CHECK_ROWS(
        Rows(lines, {1, 10, 11, 12, 14}), "M3|40|30|10|900,00", "M3|12|9|3|750,00", "Genel Toplam|52|39|13|1.650,00");
    Change("update tblafatuprm set iadetesmik = 'E'");
    lines.olcu_birimi->SetItemIndex(1);
    CHECK_ROWS(Rows(lines, {10, 11, 12, 13, 15}), "20|15|2|7|1.260,00", "12|9|0|3|750,00", "32|24|2|10|2.010,00");

    auto& summary = OpenReport<TSiparis_icmali>(27);
    CHECK_ROWS(Rows(summary, {1, 8, 9}).mid(2, 1), "M3|432,00|2.412,00");

    auto& details = OpenReport<TTeslim_Detayli_sip_icm>(30);
    details.chk_fark_siparis->SetChecked(true);
    CHECK_ROWS(Rows(details, {1, 4, 9, 10, 11, 14}), "M3|STK-001|40|10|30|Fatura", "||30|20|10|İrsaliye",
        "||10|-4|14|İade Faturası", "M3|STK-002|12|3|9|Fatura", "||9|6|3|İrsaliye", "M4|STK-001|10|0|10|",
        "M4|STK-003|24|0|24|");
    details.Data.order = {{.column = details.Data.ColumnOf("CARI_KODU"), .sum = true}};
    CHECK(RunReport(details).GetToplam_Genel(11) == 14 + 3 + 10 + 24);  // what is left of a line counts once

    auto& linked = OpenReport<TTeslim_Baglantili_siparis_Rap>(31);
    linked.testar__2->SetText("");
    linked.stok_kodu__1->SetText("STK-001");
    linked.Stok_kodu__2->SetText("STK-001");
    linked.chbFarkVerenler->SetChecked(true);
    linked.chbIskontoDusulsun->SetChecked(true);
    CHECK_ROWS(Rows(linked, {2, 10, 11, 12, 13, 14, 16, 17}), "M3|40|3.600,00|10|900,00|0|30|2.700,00",
        "|30||20|1.800,00|0|10|900,00", "|10||0|0,00|4|14|1.260,00", "M4|10|1.000,00|0|0,00|0|10|1.000,00",
        "|50|4.600,00|30|2.700,00|4|24|2.260,00");

    // A parcel, and a stock without a card, show their own values and not those of the line before.
    Change(
        "update tblsipatra set l_yedek9 = -1, sthar_gcmik2 = 2, kkmalf = 1 where fisno = 'M00000000000004' and sira = "
        "1");
    CHECK_ROWS(Rows(linked, {2, 10, 11, 16, 17}).mid(3, 1), "M4|2|1.000,00|2|0,00");
    auto& customer = OpenReport<TMusteri_Bazinda_siparis>(40);
    customer.txtCari_kodu->SetText("120002");
    CHECK_ROWS(Rows(customer, {5, 6}).mid(0, 1), "12|10");  // 10 lamps, and 2 parcels of which one is free
    Change("update tblsipatra set stok_kodu = 'GONE' where fisno = 'M00000000000003' and sira = 2");
    CHECK_ROWS(Rows(lines, {6, 7, 10}).mid(1, 1), "GONE||12");
}

// M3 in dollars at 40 lira, for another address; a warehouse slip and another branch's waybill name it too.
static void CurrencyAndStrangers()
{
    Change(
        "update tblsipamas set doviztip = 1, doviztut = 198, cari_kod2 = '120002' where fatirs_no = 'M00000000000003'");
    Change(
        "update tblsthar set sthar_dovtip = 1, sthar_dovfiat = sthar_bf / 40 where sthar_sipnum = 'M00000000000003'");
    AddBranch();
    Change("insert into tblsthar (sube_kodu, sthar_ftirsip, fisno, sthar_aciklama, stok_kodu, sthar_gckod, sthar_htur, "
           "sthar_gcmik, sthar_nf, sthar_sipnum, stra_sipkont) values "
           "(0, '8', 'STRANGE', 'OFIS', 'STK-001', 'C', 'B', 1, 90, 'M00000000000003', 1), "
           "(1, '3', 'STRANGE', '120001', 'STK-001', 'C', 'H', 5, 90, 'M00000000000003', 1)");
    auto& summary = OpenReport<TSiparis_icmali>(27);
    summary.chk_doviz_basilsin->SetChecked(true);
    summary.TesCariBas->SetChecked(true);
    summary.chk_subeler_dahil->SetChecked(true);
    CHECK_ROWS(
        Rows(summary, {2, 3, 7, 11, 12, 13}).mid(2, 1), "120002|Deneme Ticaret Ltd. Şti.|5.940,00|198,00|157,50|40,50");
    summary.chkDovTesTutIskontolu->SetChecked(true);
    CHECK_ROWS(Rows(summary, {12, 13}).mid(2, 1), "148,50|49,50");

    auto& lines = OpenReport<TSiparis_icmali_Detayli>(28);
    CHECK_ROWS(Rows(lines, {1, 11}).mid(4, 1), "M3|30");
    lines.chkDatKayitlariTeslim->SetChecked(true);
    CHECK_ROWS(Rows(lines, {1, 11}).mid(4, 1), "M3|31");
    Change("delete from tblsthar where fisno = 'STRANGE'");
}

// M3 and its deliveries have prices that include VAT: amounts stay what they were. M4 is in lira, and its lines have
// their net price where others have the foreign one.
static void PricesWithVat()
{
    const auto withVat = [](const char* times) {
        Change(qPrintable(Sql("update tblsthar set sthar_bf = sthar_bf %1, sthar_dovfiat = sthar_dovfiat %1"
                              " where sthar_sipnum = 'M00000000000003'",
            SqlPiece{times})));
        Change(qPrintable(Sql("update tblsipatra set sthar_dovtip = 1, sthar_dovfiat = sthar_bf %1 / 40, sthar_bf = "
                              "sthar_bf %1 where fisno = 'M00000000000003'",
            SqlPiece{times})));
    };
    withVat("* 1.2");
    Change("update tblsipatra set sthar_dovfiat = sthar_nf where fisno = 'M00000000000004'");
    Change("update tblsipamas set kdv_dahilmi = 'E' where fatirs_no = 'M00000000000003'");
    Change("update tblfatuirs f set kdv_dahilmi = 'E' from tblsthar l where l.sthar_sipnum = 'M00000000000003'"
           " and f.ftirsip = l.sthar_ftirsip and f.fatirs_no = l.fisno and f.cari_kodu = l.sthar_aciklama");
    auto& summary = OpenReport<TSiparis_icmali>(27);
    summary.chk_doviz_basilsin->SetChecked(true);
    CHECK_ROWS(Rows(summary, {7, 11, 12, 13}).mid(2, 1), "5.940,00|198,00|157,50|40,50");
    summary.chkDovTesTutIskontolu->SetChecked(true);
    CHECK_ROWS(Rows(summary, {12, 13}).mid(2, 1), "148,50|49,50");

    auto& lines = OpenReport<TSiparis_icmali_Detayli>(28);
    lines.chk_doviz_basilsin->SetChecked(true);
    CHECK_ROWS(Rows(lines, {1, 13, 16, 17}).mid(4), "M3|3.600,00|100,00|25,00", "M3|3.000,00|75,00|18,75",
        "M4|1.000,00|0,00|0,00", "M4|1.920,00|0,00|0,00", "Genel Toplam|19.040,00|175,00|43,75");
    auto& linked = OpenReport<TTeslim_Baglantili_siparis_Rap>(31);
    linked.testar__2->SetText("");
    linked.stok_kodu__1->SetText("STK-001");
    linked.Stok_kodu__2->SetText("STK-001");
    CHECK(Rows(linked, {2, 10, 11, 12, 13}).contains("M3|40|4.000,00|10|1.000,00"));

    Change("update tblsipamas set kdv_dahilmi = 'H'");
    Change("update tblfatuirs set kdv_dahilmi = 'H'");
    withVat("/ 1.2");
}

// Breaks and restrictions name the header's columns, beside which the lines' own stand.
static void BreaksAndDrafts()
{
    auto& lines = OpenReport<TSiparis_icmali_Detayli>(28);
    lines.Data.order = {{.column = lines.Data.ColumnOf("CARI_KODU"), .sum = true}};
    lines.Data.rows = {{.column = lines.Data.ColumnOf("SUBE_KODU"), .op = roEqual, .values = {"0"}}};
    CHECK(RunReport(lines).GetToplam_Genel(10) == 172);

    auto& items = OpenReport<TMal_Bazinda_siparis>(36);
    items.FrYapKod->RestoreState("OZKISIT=" + QByteArray("ROZKOD = 'RENK'").toBase64());
    const QByteArray draft = PreQueryJson(items);
    items.FrYapKod->RestoreState("OZKISIT=");
    CHECK(!Rows(items, {1}).isEmpty());
    LoadPreQueryJson(items, draft);
    CHECK(Rows(items, {1}).isEmpty());  // nothing in colours was ordered
}

int main()
{
    const db::TestDatabase database;
    db::AddShowcase(database.login());
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    AddDemoDocuments(TDemoExtent::TwoMonths);
    Summary();
    Posting();
    PostingsAtOnce(database.login());
    PostingWithoutTheRight(database.login());
    LineFilters();
    VariantsAndNames();
    ByStock();
    Waybills();
    BreaksAndDrafts();
    CurrencyAndStrangers();
    PricesWithVat();
    LinesWithReturns();
    TFaturaMainForm::End(*session);
    return failures;
}
