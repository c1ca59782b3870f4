// Amounts that are easily wrong in the tables: a currency quoted for 100, lines that only correct a price, and
// numbers that no document may hold.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/document_lines.h"
#include "module/invoice/document/conversion/resale.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/schema_files.h"
#include "platform/database/test_database.h"

// Saves or converts sample documents in a test database and compares the amounts in the tables, or
// in the document's own totals, with figures worked out by hand. The cases run one after another
// on the same database, so rows, parameters and currency rates that a case writes stay for the
// next unless it puts them back. A CHECK of the form x || d.Tell() reaches Tell() only when x
// failed. Main returns failures, and logs in a second time for the two transit cases, which run
// under another fiat_sistemi.
constexpr int kYen = 3;  // 100 are bought at 27.10

// The typed 250 differs on purpose from what 1000 yen cost at the rate above: 1000 / 100 x 27.10 =
// 271. So 271 in a result shows a price reckoned anew from STra_DOVFIAT, and 250 one that was
// carried over.
static void InYen(TSampleDocument& d, const char* number)
{
    d.Head(number);
    d.Line("STK-001", 1, 250);
    d.fat.FGnlKalemler.GetKalem(0)->STra_DOVTIP = d.fat.Ust.DovizTip = kYen;
    d.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT = 1000;
}

static void WaybillAtNewRate()
{
    TSampleDocument waybill(afSIrs), loaded(afSIrs);
    InYen(waybill, "W00000000000001");
    CHECK((waybill.Save() || waybill.Tell()) && loaded.Load("W00000000000001"));
    TFaturaDocNumber next(&loaded.errors);
    TGnlFatNo number = "Y00000000000001";
    CHECK(loaded.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 1) || loaded.Tell());
    // If the quotation for 100 were forgotten, this would be 27100.
    Expect("1000 yen", "select trim_scale(sthar_bf)::text from sthar where fisno='Y00000000000001'", "271");
}

static void OrderAtNewRate()
{
    TSampleDocument order(afSSip), loaded(afSSip);
    InYen(order, "S00000000000001");
    CHECK((order.Save() || order.Tell()) && loaded.Load("S00000000000001"));
    // The document in loaded was built before this change, so its own Prm is set by hand as well.
    // Nothing here puts the parameter back; the cases that follow run with it.
    NeededSession().Connection().run("update tblsfatuprm set sipkurguncelle='E'");
    RefreshFatParams();
    loaded.fat.Prm.SipKurGuncelle = 'E';
    TFaturaDocNumber next(&loaded.errors);
    TXQuery query;
    CHECK(loaded.fat.Sip_IrsFat(afSIrs, "W00000000000002", &next, Today(), {}, query, true) || loaded.Tell());
    Expect("1000 yen", "select trim_scale(sthar_bf)::text from sthar where fisno='W00000000000002'", "271");
}

// Bought goods go straight on to a customer, who pays a tenth more for the freight.
static void TransitWithFreight()
{
    TSampleDocument bought(afAIrs);
    InYen(bought, "W00000000000003");
    // A copy of the header stands for the sale, so the purchase keeps its own kind. Nothing is
    // saved in this case.
    TUstBilgiler sold = bought.fat.Ust;
    sold.FtIrSip = afSIrs;
    sold.TesCari.NAKLIYE_KATSAYISI = 10;
    TGnlKalem line = *bought.fat.FGnlKalemler.GetKalem(0);
    bought.fat.KalemiHazirla(line, bought.fat.Ust, sold, true);
    // 271 and a tenth more are 298.1; the typed 250 would have given 275. The product is not exact
    // in binary, hence the rounding.
    CHECK(RoundToDecimals(line.STra_BF, 4) == 298.1);
}

// Confirmed once more, the purchase is sold at the price that was agreed: 10 x 120 with VAT, then 5.
static void TransitSaleKeepsItsRise()
{
    NeededSession().Connection().run("update tblsfatuprm set transit_irs='E'; update tblafatuprm set transit_irs='E'");
    RefreshFatParams();
    {
        TSampleDocument bought(afAIrs);
        bought.Head("W00000000000009");
        bought.Line("STK-001", 10, 100);
        bought.fat.Flagler += fgTransIrs;
        TUstBilgiler& u = bought.fat.Ust;
        CHECK(CariBilgiGetir("120002", u.TesCari, bought.fat.FQuery2));
        u.Cari_Kod2 = "120002";
        // Set after CariBilgiGetir has filled TesCari, so that reading the customer cannot replace
        // it.
        u.TesCari.NAKLIYE_KATSAYISI = 20;
        CHECK(bought.Save() || bought.Tell());
    }
    const QString sale =
        "select trim_scale(geneltoplam)::text from tblfatuirs where ftirsip='3' and cari_kodu='120002'";
    // 10 x 100 raised by 20 percent are 1200, and 1440 with 20 percent VAT.
    Expect("sold", sale, "1440");
    // The purchase is loaded afresh and its factor is not typed again. A rise applied twice would
    // give 1728 for ten pieces, a lost one 1200. Five pieces at 120 are 600, and 720 with VAT.
    for (const auto& [quantity, total] : {std::pair(10, "1440"), {5, "720"}}) {
        TSampleDocument again(afAIrs);
        CHECK(again.Load("W00000000000009"));
        again.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = quantity;
        CHECK(again.Save() || again.Tell());
        Expect("confirmed once more", sale, total);
    }
    NeededSession().Connection().run("update tblsfatuprm set transit_irs='H'; update tblafatuprm set transit_irs='H'");
    RefreshFatParams();
}

static void DiscountOfAnExport()
{
    TSampleDocument order(afSSip);
    InYen(order, "E00000000000001");
    order.fat.Ust.Tipi = ftYurtDisi;
    order.fat.Ust.Gen_Isk[1].Tutar = 27.1;
    TFaturaDocNumber number(&order.errors);
    // Only the header is written, not the whole document. The comma expression commits when that
    // succeeded and yields true, so CHECK still judges the saving alone.
    CHECK((order.fat.HeaderRows.UstBilgileriKaydet(true, nullptr, &number) && (CommitTransaction(), true))
        || order.Tell());
    // The discount was given as 27.1 lira, which at 27.10 for 100 is 100 yen.
    Expect("in yen",
        "select trim_scale(round(gen_isk1t,2))::text from fatuirsdovinfo where fatirs_no='E00000000000001'", "100");
}

static void TransferAtListPrices()
{
    NeededSession().Connection().run("insert into tblstokdp (sube_kodu,depo_kodu,depo_ismi,depo_kilitle,eksibakiye) "
                                     "values (0,2,'İkinci','H','E') on conflict do nothing");
    NeededSession().Connection().run("update tblstokfiat set fiyat1=1000,fiyatdoviztipi=3 where stokkodu='STK-002'");
    TSampleDocument transfer(afLokalDepo), loaded(afLokalDepo);
    transfer.Head("T00000000000001");
    transfer.fat.Ust.Cari = {};
    transfer.Line("STK-001", 1, 10);
    transfer.Line("STK-002", 1, 10);
    for (const TGnlKalemPtr& line : transfer.fat.FGnlKalemler.KlmList())
        line->Gir_Depo_Kodu = 2;
    CHECK(transfer.Save() || transfer.Tell());
    // Switched on only after the transfer was saved with 10 for each line. The total is read
    // straight after Load, with no ToplamOlustur between, so 371 instead of 20 shows that loading
    // itself takes the list prices, 1000 yen of STK-002 being 271.
    WriteSetting("FATURA", "TRANSFERLISTEFIYATI", "E");
    loaded.fat.Prm.DOVIZ_TAKIP = 'E';
    CHECK(loaded.Load("T00000000000001") && loaded.fat.Ust.BrutTutar == 100 + 271);
}

// Where the company bears freight of its customers' orders, their factor may be typed, and invoices keep their
// insurance fund.
static void FreightSupport()
{
    WriteSetting("FATURA", "NAKLIYEDESTEGI", "");
    // Reckons one unsaved document and returns the amount below its total that number selects. Prm
    // belongs to the document, so the parameters set here do not reach the tables.
    const auto cost = [](TAltFat kind, double quantity, double price, int number) {
        TSampleDocument d(kind);
        d.Head("N00000000000001");
        d.Line("STK-001", quantity, price);
        TGnlKalem& line = *d.fat.FGnlKalemler.GetKalem(0);
        line.ST_BRAGIR = 2;
        line.ST_NAKT = 3;
        d.fat.Ust.BrMaliyet = 5;
        PARAM& prm = d.fat.Prm;
        prm.FAT_ALTM1_VARMI = prm.FAT_ALTM2_VARMI = prm.FAT_ALTM2_HESAPLANSI = prm.sipmaliyet = 'E';
        prm.SIGORTA_FON_ORANI = 0.5;
        prm.FON_BRUT_NET = 'N';
        d.fat.ToplamOlustur();
        return d.fat.Ust.Fat_AltM[number];
    };
    CHECK(cost(afSSip, 10, 100, 1) == 300);  // 10 x 2 x 3 x 5
    // The rate counts per thousand; as a percentage it would give 100.
    CHECK(cost(afSFat, 2000, 10, 2) == 10);  // a thousandth of 2000 x 10 x 0.5
    // Removed so that the totals of later cases are reckoned without it.
    RemoveSetting("FATURA", "NAKLIYEDESTEGI");
}

// Its row has the opposite sign on the receiving side; the ledger sees a sale.
static void PriceOnly()
{
    TSampleDocument d;
    d.Head("P00000000000001");
    d.Line("STK-001", 0, 100);
    d.fat.FGnlKalemler.GetKalem(0)->STra_HTUR = 'E';
    // The second round saves the document as loaded from the tables. The same row and journal must
    // come out, with the sign not turned again and no entry added.
    for (int save = 0; save < 2; save++) {
        CHECK(d.Save() || d.Tell());
        Expect("row", "select sthar_gckod||trim_scale(sthar_nf) from sthar where fisno='P00000000000001'", "G-100");
        // The three entries add up to nothing: -120 for the customer, 20 of VAT and 100 of sales.
        Expect("journal",
            "select string_agg(heskod||' '||trim_scale(tutar),',' order by heskod) from muhagec where kayittipi in "
            "(1,2) and entegrefkey='011P00000000000001120001'",
            "120-01-001 -120,391-01-020 20,600-01-001 100");
        CHECK(d.Load("P00000000000001"));
    }
}

// Ten dollars, a tenth less, and their VAT are 10.80. They stay so when the invoice is opened and saved again.
static void DollarsSavedAgain()
{
    // The rate stays for the next two cases, which also reckon with 40 lira for a dollar.
    NeededSession().Connection().run(
        "update doviz set dov_alis=40, dov_satis=40, eff_alis=40, eff_satis=40 where sira=1");
    // Both settings owe the same: 400 less a tenth is 360, and 432 with VAT, or 10.8 dollars. They
    // differ in the net price of the row. With KDVEKLENSIN it includes VAT, 432 and 10.8; with
    // BRUT_GECSIN the lira stay at 400 while the dollars are 10 less a tenth, 9.
    for (const auto& [setting, net] :
        {std::pair{&PARAM::KDVEKLENSIN, "432 10.8"}, {&PARAM::BRUT_GECSIN, "400 9"}}) {  // the second keeps 400 gross
        TSampleDocument sold;
        sold.Head("D00000000000001");
        sold.Line("STK-001", 1, 400, 10);
        sold.fat.FGnlKalemler.GetKalem(0)->STra_DOVTIP = sold.fat.Ust.DovizTip = 1;
        sold.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT = 10;
        sold.fat.Prm.*setting = sold.fat.Prm.DOVIZ_TAKIP = 'E';
        CHECK(sold.Save() || sold.Tell());
        // The first round looks at what sold wrote, the second at what the reopened invoice wrote
        // over it.
        for (int again = 0; again < 2; again++) {
            Expect("owed",
                "select trim_scale(round(borc,2))||' '||trim_scale(round(doviz_tutar,2)) from cahar where ent_ref_key "
                "like "
                "'%D00000000000001%'",
                "432 10.8");
            Expect("net price",
                "select trim_scale(round(sthar_nf,4))||' '||trim_scale(round(sthar_dovnf,4)) from sthar join "
                "tblkalemdetay d on refinckeyno=sthar.inckeyno where fisno='D00000000000001'",
                net);
            TSampleDocument opened;
            // Each document has its own Prm, so the settings are repeated, and before Load.
            opened.fat.Prm.*setting = opened.fat.Prm.DOVIZ_TAKIP = 'E';
            CHECK((opened.Load("D00000000000001") && opened.Save()) || opened.Tell());
        }
        // Cancelled so that the next setting can use the same number.
        TSampleDocument last;
        CHECK((last.Load("D00000000000001") && last.fat.Iptal(nullptr, true, false, true, fiDefault)) || last.Tell());
    }
}

// Two pieces at 87.14 are 4.357 dollars. Their 4.36 in the books make no piece dearer.
static void DollarsAreRounded()
{
    TSampleDocument sold;
    sold.Head("D00000000000002");
    sold.Line("STK-001", 2, 87.14);
    TGnlKalem& line = *sold.fat.FGnlKalemler.IlkKalem();
    line.STra_DOVTIP = sold.fat.Ust.DovizTip = 1;
    line.STra_DOVFIAT = 2.1785;
    sold.fat.Prm.DOVIZ_TAKIP = 'E';
    CHECK(sold.Save() || sold.Tell());
    // Two pieces cost 174.28 lira. Reckoned back from the rounded 4.36 dollars they would cost
    // 174.40, or 87.20 a piece.
    Expect("price of a piece",
        Sql("select trim_scale(round(%1, 4))::text from sthar l where fisno = 'D00000000000002'", NetPriceOf("l")),
        "87.14");
}

// 100 dollars at 40 and 100 euros at 50 are 225 dollars, and 270 with VAT.
static void DollarsAndEuros()
{
    TSampleDocument order(afSSip);
    order.Head("E00000000000001");
    for (const auto& [currency, rate] : {std::pair{1, 40}, {2, 50}}) {
        order.Line("STK-001", 1, 100 * rate);
        order.fat.FGnlKalemler.SonKalem()->STra_DOVTIP = currency;
        order.fat.FGnlKalemler.SonKalem()->STra_DOVFIAT = 100;
    }
    order.fat.ToplamOlustur();
    // 4000 and 5000 lira are 9000, divided by 40 that is 225 dollars, and a fifth more is 270.
    CHECK(order.fat.Ust.DovizTut == 270);
    // Here each line stays in its own currency: the euros are still 100, not the 125 dollars they
    // are worth.
    for (const TGnlKalemPtr& line : order.fat.FGnlKalemler.KlmList())
        CHECK(std::abs(line->KalemDetay.STHAR_DOVNF - 100) < 1e-9);
}

// Invoices of earlier versions have VAT in their prices, and say nowhere at which rate. The second line bears none.
static void RateInOldPrices()
{
    TSampleDocument sold;
    sold.Head("K00000000000001");
    sold.Line("STK-001", 1, 100);
    sold.Line("STK-002", 1, 100);
    sold.fat.Prm.KDVEKLENSIN = 'E';
    CHECK(sold.Save() || sold.Tell());
    // A missing rate reads as 0 here, so the result does not tell null from 0.
    const char* rates =
        "select string_agg(trim_scale(coalesce(f_yedek6, 0))::text, ' ' order by sira) from sthar l join"
        " tblkalemdetay on refinckeyno = l.inckeyno where fisno = 'K00000000000001'";
    Expect("kept", rates, "20 20");
    // Brings the tables into the old state: no line has a rate, and the parameter, until now set
    // in the document alone, stands in the table for the script to find. The exemption on STK-002
    // is what makes its rate 0 instead of 20.
    Database().run(
        "update tblkalemdetay set f_yedek6 = null; update tblsfatuprm set kdveklensin = 'E'; update tblkalemdetay"
        " set kalemistisna = 351 from sthar l where refinckeyno = l.inckeyno and stok_kodu = 'STK-002'");
    RunAsProgram(QString::fromStdString(db::ReadSchemaFile(db::SchemaFolder() + "company/9_vat_in_stored_prices.sql")));
    Expect("after an update", rates, "20 0");
    Database().run("update tblsfatuprm set kdveklensin = 'H'");
}

// What was bought abroad, or where VAT is part of the cost, has the rate 0. It is sold at that of its card.
static void SoldAgain()
{
    for (const bool imported : {false, true}) {
        TSampleDocument purchase(afAFat);
        purchase.Head(imported ? "B2" : "B1", "320001");
        purchase.Line("STK-001", 1, 50);
        if (imported) {
            purchase.fat.Ust.Tipi = ftIhracat;
            // Set after Line, which fills in a rate of its own.
            purchase.fat.FGnlKalemler.SonKalem()->STra_KDV = 0;
        } else
            purchase.fat.Prm.KDVEKLENSIN = 'E';
        CHECK(purchase.Save() || purchase.Tell());
        TDocumentCopy copy{.number = imported ? "B00000000000002" : "B00000000000001", .customer = "120001"};
        CHECK(SatisBelgesiOlustur(purchase.fat, afSFat, copy) || purchase.Tell());
        Expect("sold again", Sql("select trim_scale(sthar_kdv) from sthar where fisno = %1", copy.number), "20");
    }
}

// A customer may have VAT rates of his own, stock by stock. The others keep those of their cards.
static void AgreedVat()
{
    NeededSession().Connection().run("insert into tblcaristok (cari_kod,stok_kodu,bastar,satiskdvorani) values "
                                     "('120001','STK-001','2020-01-01',1)");
    TSampleDocument d;
    d.Head("V00000000000001");
    // Must come before the lines, because Line picks the rate when it adds one.
    d.fat.Ust.Cari.Musteribazkdv = 'E';
    d.Line("STK-001", 1, 100);
    d.Line("STK-002", 1, 100);
    CHECK(d.fat.FGnlKalemler.GetKalem(0)->STra_KDV == 1 && d.fat.FGnlKalemler.GetKalem(1)->STra_KDV == 20);
    // The next case sets Musteribazkdv too, and expects the rates of the card.
    NeededSession().Connection().run("delete from tblcaristok");
}

// A new line bears the rate of its side. Goods go back at that of the other one, and wholesalers pay as the company
// does.
static void VatOfNewLines()
{
    // With 10 for buying and 20 for selling, a rate taken from the wrong side shows.
    NeededSession().Connection().run("update tblstsabit set alis_kdv_kodu = 10 where stok_kodu = 'STK-002'");
    // A plain sale bears 20 and its return 10; a purchase is the reverse. Customer type T buys at
    // 10. The last two rows allow rates of the customer's own, but none is stored, so those of the
    // card hold.
    const struct {
        TAltFat kind;
        TFatTip type;
        char customer, ownRates;
        double rate;
    } cases[] = {{afSFat, ftAcik, 'A', 'H', 20}, {afSFat, ftIade, 'A', 'H', 10}, {afAFat, ftAcik, 'A', 'H', 10},
        {afAFat, ftIade, 'A', 'H', 20}, {afSFat, ftAcik, 'T', 'H', 10}, {afSFat, ftAcik, 'A', 'E', 20},
        {afSFat, ftIade, 'A', 'E', 10}};
    for (const auto& each : cases) {
        TSampleDocument d(each.kind);
        d.Head("Y00000000000001");
        d.fat.Ust.Tipi = each.type;
        d.fat.Ust.Cari.Tip = QChar(each.customer);
        d.fat.Ust.Cari.Musteribazkdv = QChar(each.ownRates);
        d.Line("STK-002", 1, 100);
        CHECK(d.fat.FGnlKalemler.SonKalem()->STra_KDV == each.rate);
    }
    NeededSession().Connection().run("update tblstsabit set alis_kdv_kodu = kdv_orani where stok_kodu = 'STK-002'");
}

static void UnsoundNumbers()
{
    // A null refusal means that the document must be saved. The first case implies a rate of -50 /
    // 10 = -5. In the third each number passes by itself but the product, 1e14, is too large. A
    // negative quantity is allowed.
    const struct {
        double quantity, price, foreign;
        const char* refusal;
    } cases[] = {
        {1, -50, 10, "kuru eksi"}, {1, 1e20, 0, "çok büyük"}, {1e7, 1e7, 0, "çok büyük"}, {-2, 50, 0, nullptr}};
    for (const auto& each : cases) {
        TSampleDocument d;
        d.Head("N00000000000001");
        d.Line("STK-001", each.quantity, each.price);
        // The comparison gives currency 1 where there is a foreign price, and 0 otherwise.
        d.fat.FGnlKalemler.GetKalem(0)->STra_DOVTIP = each.foreign != 0;
        d.fat.FGnlKalemler.GetKalem(0)->STra_DOVFIAT = each.foreign;
        const bool saved = d.Save();
        CHECK(each.refusal ? !saved && d.errors.HataMesajiGetir().contains(each.refusal) : saved || d.Tell());
    }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    WaybillAtNewRate();
    OrderAtNewRate();
    DiscountOfAnExport();
    TransferAtListPrices();
    PriceOnly();
    FreightSupport();
    DollarsSavedAgain();
    DollarsAreRounded();
    DollarsAndEuros();
    RateInOldPrices();
    SoldAgain();
    AgreedVat();
    VatOfNewLines();
    UnsoundNumbers();
    session->Connection().run("update tblparam set fiat_sistemi='H'");
    // The first session was made before fiat_sistemi changed, so a new one is opened and put in
    // force over it.
    const auto withoutLists = LogIn({"demo", "demo"}, database.login());
    const SessionScope cardPrices(withoutLists.get());
    TransitWithFreight();
    TransitSaleKeepsItsRise();
    return failures;
}
