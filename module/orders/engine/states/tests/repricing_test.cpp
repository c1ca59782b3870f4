// Ten lamps of 100 get the second price of their card, 200: what the waybill holds beside its lines follows them.
#include "module/invoice/form/tests/parcel.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include "module/orders/engine/states/repricing.h"

struct TCase {
    const char *name, *parameters, *header;  // of the waybill before it gets new prices
    const char* query;
    const char* expected;
};

static void Run(const TCase& each)
{
    Database().run(std::string("update tblsfatuprm set ") + each.parameters);
    RefreshFatParams();
    SaveOrder(
        "1", "120001", {{"STK-001", 10, 100}}, [](TGnlFat& waybill) { waybill.Ust.Tipi = ftAcik; }, afSIrs);
    Database().run(each.header);
    const TRepriced done = Reprice({.kind = afSIrs, .priceKind = pkCard1 + 1, .rateDate = Today()});
    CHECK(done.documents == 1 && done.problems.isEmpty());
    Expect(each.name, each.query, each.expected);
    ForgetDocuments();
}

// A run has put the VAT of the order into the prices of the waybill: 1,200. The new prices have none yet.
static void VatInPrices()
{
    Database().run("update tblsfatuprm set kdveklensin='E'");
    RefreshFatParams();
    SaveOrder("1", "120001", {{"STK-001", 10, 100}});
    CHECK_TEXT(TSampleRun(afSIrs).All(), "1>F1=1200");
    for (const int documents : {1, 0}) {
        CHECK(Reprice({.kind = afSIrs, .priceKind = pkCard1 + 1, .rateDate = Today()}).documents == documents);
        Expect("with VAT", "select trim_scale(geneltoplam)::text from tblfatuirs", "2400");
    }
    ForgetDocuments();

    // A typed waybill says itself that its goods bear none.
    SaveOrder(
        "1", "120001", {{"STK-001", 10, 100}},
        [](TGnlFat& waybill) {
            waybill.Ust.Tipi = ftAcik;
            waybill.FGnlKalemler.IlkKalem()->STra_KDV = 0;
        },
        afSIrs);
    CHECK(Reprice({.kind = afSIrs, .priceKind = pkCard1 + 1, .rateDate = Today()}).documents == 1);
    Expect("without VAT", "select trim_scale(geneltoplam)::text from tblfatuirs", "2000");
    ForgetDocuments();
}

// A piece is 10, and 9 by the case since yesterday.
static void PriceOfTheUnit()
{
    Database().run("delete from tblstokfiat where stokkodu='STK-001'");
    Database().run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) values"
                   " ('STK-001','S',current_date-1,-1,9,0,2), ('STK-001','S',current_date-30,-1,10,0,1)");
    auto company = std::make_shared<TG_VClass>(NeededSession().Company());
    company->DetayliFiatListesi = 'E';
    TBasisClass session(NeededSession().State(), company, NeededSession().Settings(), NeededSession().Login());
    const SessionScope scope(&session);
    SaveOrder("1", "120001", {{"STK-001", 5, 100}, {"STK-001", 5, 100}},
        [](TGnlFat& order) { order.FGnlKalemler.SonKalem()->Olcubr = 2; });
    CHECK(Reprice({.kind = afSSip, .priceKind = pkList1, .rateDate = Today()}).documents == 1);
    Expect("prices", "select string_agg(trim_scale(sthar_bf)::text, ' ' order by sira) from tblsipatra", "10 9");
}

// Lamps at 100 lira, ordered for 2.5 dollars by who keeps an account in them: 200 lira are 5.
static void OfCustomerInDollars()
{
    Database().run("update tblcasabit set doviz_tipi=1 where cari_kod='120001';"
                   "update tblstokfiat set fiyat1=200 where stokkodu='STK-001' and a_s='S'");
    SaveOrder("1", "120001", {{"STK-001", 10, 100}}, [](TGnlFat& order) {
        order.FGnlKalemler.IlkKalem()->STra_DOVTIP = 1;
        order.FGnlKalemler.IlkKalem()->STra_DOVFIAT = 2.5;
    });
    const char* price =
        "select concat_ws(' ', trim_scale(sthar_bf), trim_scale(sthar_dovfiat), sthar_dovtip) from tblsipatra";
    CHECK(Reprice({.kind = afSSip, .priceKind = pkList1}).documents == 1);
    Expect("in dollars", price, "200 5 1");

    // A line that has lost its currency gets it back.
    Database().run("delete from doviz where sira=1 and tarih=current_date;"
                   "insert into doviz (sira, tarih, dov_alis, dov_satis) values (1, current_date, 40, 40);"
                   "update tblsfatuprm set doviz_takip='E'; update tblsipatra set sthar_dovtip=0, sthar_dovfiat=0");
    RefreshFatParams();
    CHECK(Reprice({.kind = afSSip, .priceKind = pkList1, .rateDate = Today()}).documents == 1);
    Expect("in dollars again", price, "200 5 1");

    // The rate of a day that was chosen is the line's own: it stays when the order is dated anew.
    Database().run("insert into doviz (sira, tarih, dov_alis, dov_satis) values (1, current_date-1, 30, 30)");
    for (const auto& [day, expected] : {std::pair(-1, "150 5 1"), {0, "200 5 1 D"}}) {
        CHECK(Reprice({.kind = afSSip, .priceKind = pkLineCurrency, .rateDate = Today().addDays(day)}).documents == 1);
        Expect("at a chosen rate",
            "select concat_ws(' ', trim_scale(sthar_bf), trim_scale(sthar_dovfiat), sthar_dovtip, fiyatesasi) from"
            " tblsipatra",
            expected);
    }
    Database().run("update tblcasabit set doviz_tipi=0 where cari_kod='120001'");
    ForgetDocuments();
}

// Its condition sells at the second list. Who prices it by the first one says so of the line, which keeps to it.
static void OtherListThanCondition()
{
    Database().run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values ('IKI', 'H'); insert into tblkosgenel"
                   " (kosul_kod, baslangictar, listefiati) values ('IKI', '2020-01-01', 2);"
                   "update tblcasabit set liste_fiati=0 where cari_kod='120001'");
    SaveOrder("1", "120001", {{"STK-001", 10, 100}}, [](TGnlFat& order) { order.Ust.KosulKodu = "IKI"; });
    CHECK(Reprice({.kind = afSSip, .priceKind = pkList1, .rateDate = Today()}).documents == 1);
    Expect("its own list", "select liste_no::text from tblsipatra", "1");
    ForgetDocuments();
}

// From A to Z there are the groups of Ç and Ş, too.
static void GroupsInTurkishOrder()
{
    Database().run("update tblstsabit set grup_kodu='ÇAY' where stok_kodu='STK-001'");
    SaveOrder("1", "120001", {{"STK-001", 10, 100}});
    TRepricingRun run{.kind = afSSip, .priceKind = pkCard1 + 1, .rateDate = Today()};
    for (const auto& [from, to, documents] : {std::tuple{"D", "Z", 0}, {"A", "C", 0}, {"A", "Z", 1}}) {
        run.stockGroup = {from, to};
        CHECK(Reprice(run).documents == documents);
    }
    ForgetDocuments();
}

// Two lamps have their own price in the parcel, and three chairs bear the rest of what it costs: 1,300 and 200 now.
static void Parcels(const db::Login& company)
{
    AddParcel(company);
    Database().run("update tblstokkoli set bilesenozelfiyat='H' where bilesenstok_kodu='STK-001';"
                   "update tblstsabit set satis_fiat2=1300 where stok_kodu='KOLI'");
    CurrentSession()->ParamDoldur();
    SaveOrder("1", "120001", {}, [](TGnlFat& order) {
        TGnlKalem parcel;
        CHECK(order.KalemBulVeGetir("KOLI", 1, true, parcel, nullptr));
        parcel.STra_GCMIK2 = 4;
        parcel.DEPO_KODU = 1;
        parcel.STra_testar = order.Ust.Tarih;
        order.Parcels.KarmaKoliIsle(parcel, true, afSSip);
    });
    const TRepriced done = Reprice({.kind = afSSip, .priceKind = pkCard1 + 1, .rateDate = Today()});
    CHECK(done.documents == 1 && done.problems.isEmpty());
    Expect("each at its price", "select string_agg(trim_scale(sthar_bf)::text, ' ' order by sira) from tblsipatra",
        "1300 200 300");
}

// From 1,500 lira on the condition gives ten per cent: ten lamps earn them at 200, not at 100.
static void StepsByAmount()
{
    Database().run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values ('ADIM', 'H');"
                   "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, rangeisk, miktut,"
                   " hangiisk, deger1, isk1, deger2, isk2) values ('ADIM', '2000-01-01', 'STK-001', 1, 'E', 'T', 1,"
                   " 1500, 10, 100000, 20);"
                   "update tblsfatuprm set c_yedek16='E'");
    RefreshFatParams();
    SaveOrder("1", "120001", {{"STK-001", 10, 100}}, [](TGnlFat& order) { order.Ust.KosulKodu = "ADIM"; });
    for (const auto& [list, expected] : {std::pair(1, "200 10"), {0, "100 0"}}) {
        CHECK(Reprice({.kind = afSSip, .priceKind = pkCard1 + list, .rateDate = Today()}).documents == 1);
        Expect("steps",
            "select concat_ws(' ', trim_scale(sthar_bf), trim_scale(sthar_satisk * 100000)) from tblsipatra", expected);
    }
    ForgetDocuments();
    Database().run("update tblsfatuprm set c_yedek16='H'");
    RefreshFatParams();
}

// Two lamps came for nothing, and nobody knew yet what two others cost.
static void CameForNothing()
{
    Database().run("update tblstsabit set alis_fiat1=60 where stok_kodu='STK-001'");
    for (const bool onlyWithoutPrice : {false, true}) {
        SaveOrder(
            "1", "320001", {{"STK-001", 10, 50}, {"STK-001", 2, 0}, {"STK-001", 2, 0}},
            [](TGnlFat& waybill) { NotePrice(waybill, *waybill.FGnlKalemler.GetKalem(1), SaidBy::User); }, afAIrs);
        CHECK(Reprice({.kind = afAIrs, .rateDate = Today(), .onlyWithoutPrice = onlyWithoutPrice}).documents == 1);
        Expect(onlyWithoutPrice ? "those without a price" : "all",
            "select string_agg(trim_scale(sthar_bf)::text, ' ' order by sira) from tblsthar",
            onlyWithoutPrice ? "50 60 60" : "60 0 60");
        ForgetDocuments();
    }
}

int main()
{
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 15);
    Database().run("update tblstsabit set satis_fiat2=200 where stok_kodu='STK-001'");
    const TCase cases[] = {
        {"nine tenths of the VAT are withheld", "fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT'",
            "update tblfatuirs set fat_altm2=-180, geneltoplam=1020",
            "select concat_ws(' ', trim_scale(kdv), trim_scale(fat_altm2), trim_scale(geneltoplam)) from tblfatuirs",
            "400 -360 2040"},
        {"a half, which was rounded up", "fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT'",
            "update tblfatuirs set kdv=164.13, fat_altm2=-82.07",
            "select concat_ws(' ', trim_scale(kdv), trim_scale(fat_altm2), trim_scale(geneltoplam)) from tblfatuirs",
            "400 -200 2200"},
        {"to tens", "fat_altm2_tanim='', c_yedek12='2'", "update tblfatuirs set yuvarlama=5, geneltoplam=1205",
            "select concat_ws(' ', trim_scale(yuvarlama), trim_scale(geneltoplam)) from tblfatuirs", "0 2400"},
        {"a quarter in 10 days, the rest in 60", "c_yedek12='1', caride_bolunsun='E', vade_gun='H', vade_tar='H'",
            "delete from tblfatuvade; insert into tblfatuvade"
            " (sube_kodu, fkod, fatirsno, ckod, sirano, odemegunu, oran, tutar) values"
            " (0, '3', '000000000000001', '120001', 1, 10, 0.25, 300),"
            " (0, '3', '000000000000001', '120001', 2, 60, 0.75, 900)",
            "select string_agg(odemegunu||':'||trim_scale(tutar), ' ' order by sirano) from tblfatuvade",
            "10:600 60:1800"}};
    for (const TCase& each : cases)
        Run(each);
    VatInPrices();
    PriceOfTheUnit();
    ForgetDocuments();
    OtherListThanCondition();
    GroupsInTurkishOrder();
    OfCustomerInDollars();
    StepsByAmount();
    CameForNothing();
    Parcels(database.login());
    return failures;
}
