// What goods cost is the same on every road that looks their price up: that of a piece, in its own currency, at the
// rate of the day. Nothing is given away because a price or a rate is missing.
#include "module/orders/engine/conversion/tests/sample_orders.h"
#include "module/invoice/document/conversion/resale.h"
#include "module/invoice/engine/price_difference/differences.h"
#include "module/invoice/lines/list_prices.h"
#include "module/orders/engine/offers/offer_conversion.h"
#include "module/orders/engine/states/repricing.h"
#include "module/orders/engine/supply/automatic_waybills.h"
#include "module/orders/engine/supply/supplier_orders.h"
#include "platform/base/errors.h"

// Puts a list price, a unit and exchange rates into the database, sends one piece down seven roads
// and compares the price that comes out. A road is a function that makes its own documents and
// gives back either "price currency foreign-price" or the text of the refusal, so that one table
// of cases serves them all. Later tests use some of these roads again for conditions, typed prices
// and suppliers billed in dollars. The tests share one database and build on what earlier ones
// left there, such as the rate of 40 or the twelve pieces to a case, so their order in main
// matters.
constexpr const char* lamp = "STK-001";
// No list or card price in these tests comes to 77, so a 77 in a result shows that the agreed
// price was kept.
constexpr double kAgreed = 77;
static const QString kOrder = QString("1").rightJustified(15, '0');

// ---- Roads

static QString PriceOf(const char* table, const QString& where)
{
    // Rounding to four places and trimming zeros gives texts such as "400 1 10", which can be
    // compared as they are. concat_ws leaves out nulls, so an empty column shortens the text and
    // the comparison fails.
    return Value("select concat_ws(' ', trim_scale(round(sthar_bf, 4)), sthar_dovtip, trim_scale(sthar_dovfiat)) from "
        + QString(table) + " where " + where);
}

static void Order(const QString& condition = {}, int currency = 0)
{
    SaveOrder(kOrder, "120001", {{lamp, 1, kAgreed}}, [&](TGnlFat& order) {
        // Ten days ago the rate was still 36. A road that takes the rate of the order's date
        // instead of today's turns 10 dollars into 360, not 400.
        const QDateTime before = Today().addDays(-10);
        order.Ust.Tarih = order.Ust.Entegre_Trh = order.Ust.Siparis_Test = before;
        order.Ust.KosulKodu = condition;
        order.Ust.KosulTarihi = order.Ust.FiyatTarihi = Today();
        TGnlKalem& line = *order.FGnlKalemler.IlkKalem();
        line.STra_DOVTIP = currency;
        // 2 dollars fit 77 lira neither at 36 (72) nor at 40 (80). "77 1 2" therefore means that
        // nobody has recalculated the line.
        line.STra_DOVFIAT = currency ? 2 : 0;
        line.Ekalan = "E320001";
        line.Stra_FiyatBirimi = line.Fiat_birimi;
    });
}

// Converts the one order to a waybill and reads the price from the stored row. If loading or
// converting fails, the messages come back instead; the number generator writes to the same
// errors, so its complaints are among them.
static QString DeliveredOrder()
{
    TSampleDocument d(afSSip);
    d.fat.Prm.Kosul_Uygula = 'E';
    TFaturaDocNumber next(&d.errors);
    TXQuery q;
    return d.Load(qPrintable(kOrder)) && d.fat.Sip_IrsFat(afSIrs, "W1", &next, Today(), {}, q, true)
        ? PriceOf("sthar", "sthar_ftirsip = '3'")
        : d.errors.HataMesajiGetir();
}

static QString ByList()
{
    // Stays on after this road; EveryRoad removes it when its cases are through.
    WriteSetting("FATURA", "SIP2IRSFATFIYAT", "E");
    Order();
    return DeliveredOrder();
}

// Buys at 77 and sells the same goods on. A 77 in the result would mean that the cost was passed
// on instead of the list price. The R number keeps the sale apart from the purchase P1 in the same
// table.
static QString Resold()
{
    TSampleDocument purchase(afAFat);
    purchase.Head("P1", "320001");
    purchase.Line(lamp, 1, kAgreed);
    CHECK(purchase.Save() || purchase.Tell());
    TDocumentCopy copy{.number = "R00000000000001", .customer = "120001"};
    return SatisBelgesiOlustur(purchase.fat, afSFat, copy)
        ? PriceOf("sthar", "fisno like 'R%'")
        : purchase.errors.HataMesajiGetir();
}

static QString Offered()
{
    WriteSetting("TEKLIF", "FIYATGETIR", "E");
    TSampleDocument offer(afSatTeklif);
    offer.Head("T1");
    offer.Line(lamp, 1, kAgreed);
    offer.fat.FGnlKalemler.IlkKalem()->STra_SIPKONT = 1;
    offer.fat.Ust.Tipi = ftYurtici;
    CHECK(offer.Save() || offer.Tell());
    TChosenOfferLines lines;
    // The number is taken from the saved document, not repeated as T1, so the filter fits whatever
    // form it was stored in.
    for (const auto& line : ReadOpenOfferLines({.kind = afSatTeklif, .offer = offer.fat.Ust.FatIrs_No}))
        lines.push_back(*line);
    THataForm errors;
    ConvertOfferLines(
        {.way = fromSatTeklifToSiparis, .number = "S00000000000001", .date = Today(), .delivery = Today()}, lines,
        errors);
    // Success is judged by the messages alone: with none, the new order's price is read, otherwise
    // their text is the result.
    const QString refusal = errors.HataMesajiGetir();
    return refusal.isEmpty() ? PriceOf("sipatra", "fisno like 'S%'") : refusal;
}

static QString BoughtForOrder()
{
    Order();
    std::vector<TSipOlusSecim> lines;
    // The filter is empty, so the caller has to clear older documents first; otherwise their open
    // lines could be ordered as well and at(0) might be another order.
    for (const auto& line : SipOlusAdayListesi({}))
        lines.push_back(*line);
    THataForm errors;
    return MakeSupplierOrders(lines, {.firstNumber = "A00000000000001"}, errors).at(0).Saved
        ? PriceOf("sipatra", "sthar_ftirsip = '7'")
        : errors.HataMesajiGetir();
}

// Changes the stored order in place, so the same row is read again. Where no price or rate is
// found it still says 77.
static QString Repriced()
{
    Order();
    TRepricingRun wanted;
    wanted.kind = afSSip;
    wanted.priceKind = pkList1;
    wanted.rateDate = Today();
    Reprice(wanted);
    return PriceOf("sipatra", "sthar_ftirsip = '6'");
}

static QString Moved()
{
    TSampleDocument transfer(afLokalDepo), opened(afLokalDepo);
    transfer.Head("T00000000000001");
    transfer.fat.Ust.Cari = {};
    transfer.Line(lamp, 1, kAgreed);
    transfer.fat.FGnlKalemler.IlkKalem()->Gir_Depo_Kodu = 2;
    CHECK(transfer.Save() || transfer.Tell());
    WriteSetting("FATURA", "TRANSFERLISTEFIYATI", "E");
    // The price is looked up while loading, so the opened document is read and not the table,
    // where the agreed price was saved. arg() writes whole numbers without decimals, which gives
    // the same form as PriceOf.
    CHECK(opened.Load("T00000000000001") || opened.Tell());
    const TGnlKalem& line = *opened.fat.FGnlKalemler.IlkKalem();
    return QString("%1 %2 %3").arg(line.STra_BF).arg(line.STra_DOVTIP).arg(line.STra_DOVFIAT);
}

static QString Charged()  // what the list says, told by the difference to it
{
    TSampleDocument purchase(afAFat);
    purchase.Head("P2", "320001");
    purchase.Line(lamp, 1, kAgreed);
    try {
        // The difference is agreed less listed: with 100 in the list it is -23, and 77 + 23 = 100.
        // There is no currency in it, so EveryRoad compares only the first word.
        const double listed = kAgreed
            - TDifferences(purchase.fat, {InPrice, false, Today(), true}).Rows.at(0).difference;
        return QString::number(listed);
    } catch (const EKorvanWarning& refusal) {
        return QString::fromUtf8(refusal.what());
    }
}

static void EveryRoad()
{
    const std::pair<const char*, QString (*)()> roads[] = {{"order delivered", ByList}, {"purchase resold", Resold},
        {"offer ordered", Offered}, {"supplier order", BoughtForOrder}, {"re-priced", Repriced}, {"transfer", Moved},
        {"price difference", Charged}};
    // Unit 2 is the case, of which a piece is pay_1 / payda_1 = 1/12: 1200 / 12 = 100 lira, and
    // 120 / 12 = 10 dollars x 40 = 400 lira.
    const struct {
        const char* what;
        double price;
        int currency;
        const char* unit;  // fiat_birimi
        double rate;
        const char* expected;  // null: the agreed price, or a refusal
    } cases[] = {{"a case of twelve for 1,200", 1200, 0, "2", 40, "100 0 0"},
        {"10 dollars", 10, 1, "1", 40, "400 1 10"}, {"a case for 120 dollars", 120, 1, "2", 40, "400 1 10"},
        {"no rate", 10, 1, "1", 0, nullptr}, {"no price", 0, 0, "1", 40, nullptr}};
    for (const auto& each : cases) {
        // The card's own prices are set to 0, so that a road falling back on them cannot pass by
        // luck.
        Database().run(
            "update tblstsabit set fiat_birimi = $1::int, pay_1 = 1, payda_1 = 12, satis_fiat1 = 0, alis_fiat1 "
            "= 0 where stok_kodu = 'STK-001'",
            {std::string(each.unit)});
        Database().run(
            "update tblstokfiat set fiyat1 = $1::numeric, fiyatdoviztipi = $2::int where stokkodu = 'STK-001'",
            {std::to_string(each.price), std::to_string(each.currency)});
        Database().run("delete from doviz");
        // The rate in the case only says whether there are rates at all; the 40 is written out in
        // the insert. Whoever changes one must change the other.
        if (each.rate)
            Database().run("insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
                           " (current_date - 20, 1, 36, 36, 36, 36), (current_date, 1, 40, 40, 40, 40)");
        for (const auto& [name, road] : roads) {
            // The roads use fixed numbers, and some read whatever is open, so nothing may be left
            // from the road before.
            ForgetDocuments();
            Database().run("delete from tbltekliftra; delete from tblteklifmas");
            const QString found = road();
            const bool unpriced = (road == BoughtForOrder || road == Resold) && each.price == 0;  // the user is told
            // Without a price or rate, a road may keep 77 or refuse with a text about the rate or
            // the zero price. A stored price of 0 matches none of these and fails.
            const bool same = !each.expected
                ? found.startsWith("77") || found.contains("kur") || found.contains("0 fiyatla")
                : road == Charged ? found == QString(each.expected).section(' ', 0, 0)
                                  : found == each.expected;
            if (!same && !unpriced)
                std::printf("%s, %s: %s\n", name, each.what, qPrintable(found)), failures++;
        }
    }
    // Left on, the first setting would bring list prices into the deliveries of later tests, where
    // the condition alone should decide.
    for (const char* setting : {"SIP2IRSFATFIYAT", "TRANSFERLISTEFIYATI"})
        RemoveSetting("FATURA", setting);
}

// A card without the wanted price changes nothing, and is reported.
static void ByCard()
{
    // The second card price is 0, so 77 stays and one problem is reported. A lira price leaves a
    // line agreed in dollars alone, without a problem; the card's currency price replaces dollars
    // and euros alike.
    const struct {
        int kind, agreed;  // currency
        const char* expected;
        qsizetype problems;
    } cases[] = {{pkCard1, 0, "100 0 0", 0}, {pkCard1 + 1, 0, "77 0 0", 1}, {pkCardCurrency, 1, "400 1 10", 0},
        {pkCardCurrency, 2, "400 1 10", 0}, {pkCard1, 1, "77 1 2", 0}};
    // A case still holds the twelve pieces EveryRoad wrote: 1200 / 12 = 100, and 120 / 12 x 40 =
    // 400.
    Database().run("update tblstsabit set fiat_birimi = 2, satis_fiat1 = 1200, satis_fiat2 = 0, dov_satis_fiat = 120,"
                   " sat_dov_tip = 1 where stok_kodu = 'STK-001'");
    for (const auto& each : cases) {
        ForgetDocuments();
        Order({}, each.agreed);
        TRepricingRun wanted;
        wanted.kind = afSSip;
        wanted.priceKind = each.kind;
        wanted.rateDate = Today();
        CHECK(Reprice(wanted).problems.size() == each.problems);
        CHECK_TEXT(PriceOf("sipatra", "sthar_ftirsip = '6'"), each.expected);
    }
}

// The customer pays 2 dollars; the card of the stock names euros. The supplier's order says the same as his.
static void AsTheCustomer()
{
    Database().run("update tblstsabit set alis_dov_tip = 2 where stok_kodu = 'STK-001'");
    ForgetDocuments();
    Order({}, 1);
    std::vector<TSipOlusSecim> lines;
    for (const auto& line : SipOlusAdayListesi({}))
        lines.push_back(*line);
    THataForm errors;
    CHECK(MakeSupplierOrders(lines, {.firstNumber = "A00000000000001", .customersPrices = true}, errors).at(0).Saved);
    CHECK_TEXT(PriceOf("sipatra", "sthar_ftirsip = '7'"), "77 1 2");
    // SupplierInDollars uses the same card next and needs it without currencies.
    Database().run("update tblstsabit set alis_dov_tip = 0, sat_dov_tip = 0 where stok_kodu = 'STK-001'");
}

// The supplier keeps his account in dollars, which purchases count at their selling rate. Lira could not be billed.
static void SupplierInDollars()
{
    // 100 lira at the selling rate of 50 are 2 dollars. The buying rate is still 40 and would give
    // 2.5, so the result shows which one was used.
    Database().run("update tblcasabit set doviz_tipi = 1 where cari_kod = '320001';"
                   "update tblafatuprm set doviz_takip_hangisi = 2; update tblstsabit set fiat_birimi = 1;"
                   "update tblstokfiat set fiyat1 = 100, fiyatdoviztipi = 0 where stokkodu = 'STK-001';"
                   "update doviz set dov_satis = 50");
    RefreshFatParams();
    ForgetDocuments();
    CHECK_TEXT(BoughtForOrder(), "100 1 2");
    Database().run("update tblcasabit set doviz_tipi = 0 where cari_kod = '320001'; update tblafatuprm set"
                   " doviz_takip_hangisi = 1");
    RefreshFatParams();
}

// ---- Renewed by a condition

static QString InBulk()
{
    TSampleRun run(afSIrs);
    run.prm.Kosul_Uygula = 'E';
    const QString result = run.All();
    // A '>' in the report is taken as a sign that a document was made. Otherwise the report itself
    // is returned, which lets the case without a rate find its message.
    return result.contains('>') ? PriceOf("sthar", "sthar_ftirsip = '3'") : result;
}

// The order is ten days old, when the dollar cost 36. The condition sells at the list.
static void RenewedByCondition()
{
    Database().run("insert into tblkosulmas (kosul_kod,kosraporkodu,sipdfiatfattlcev,kostabgirdegfiat,sipfyengectargun)"
                   " values ('LISTE',0,'H','H','E')");
    // Begins fifteen days ago, before the order's date, so that it covers both the order and its
    // delivery.
    Database().run("insert into tblkosdetay (kosul_kod,baslangictarihi,stokkodu,orantutar,degeri,iskoran2,kapatilmis)"
                   " values ('LISTE',current_date-15,'STK-001','O',0,0,'H')");
    // Currency 2 has only an old rate and currency 5 none at all, which the last case needs.
    Database().run("delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values"
                   " (current_date - 20, 1, 36, 36, 36, 36), (current_date, 1, 40, 40, 40, 40),"
                   " (current_date - 20, 2, 50, 50, 50, 50)");
    // The list decides the currency, even for an order in euros, with one exception: a lira price
    // does not replace one agreed in dollars, and "77 1 2" stays.
    const struct {
        const char* what;
        int agreed;  // currency
        double price;
        int listed;
        const char* expected;
        const char* unit = "1";
    } cases[] = {{"lira and dollars", 0, 10, 1, "400 1 10"}, {"a case", 0, 1200, 0, "100 0 0", "2"},
        {"dollars and dollars", 1, 10, 1, "400 1 10"}, {"euros and dollars", 2, 10, 1, "400 1 10"},
        {"dollars and lira", 1, 300, 0, "77 1 2"}, {"lira and lira", 0, 300, 0, "300 0 0"},
        {"a currency without a rate", 0, 10, 5, "kuru bulunamadı"}};
    for (const auto& each : cases)
        for (const auto road : {DeliveredOrder, InBulk}) {
            // Cleared for either road, since the second would otherwise find the order already
            // delivered.
            ForgetDocuments();
            Database().run(
                "update tblstsabit set fiat_birimi = $1::int where stok_kodu = 'STK-001'", {std::string(each.unit)});
            Database().run(
                "update tblstokfiat set fiyat1 = $1::numeric, fiyatdoviztipi = $2::int where stokkodu = 'STK-001'",
                {std::to_string(each.price), std::to_string(each.listed)});
            Order("LISTE", each.agreed);
            // Looks for a part of the text, because the case without a rate names only a piece of
            // the message.
            if (const QString found = road(); !found.contains(each.expected))
                std::printf("%s%s: %s\n", each.what, road == InBulk ? " in bulk" : "", qPrintable(found)), failures++;
        }
}

// What somebody typed there was agreed, whatever the lists ask on the day of the delivery.
static void TypedPriceStays()
{
    WriteSetting("FATURA", "SIP2IRSFATFIYAT", "E");
    ForgetDocuments();
    Order();
    // Marks the stored line as typed. The list still says 100 from DiscountOfDelivery, and with
    // this setting ByList takes the list price, so a mark that is overlooked shows up as 100.
    Database().run("update tblsipatra set soyleyen = 'E'");
    CHECK_TEXT(DeliveredOrder(), "77 0 0");
    RemoveSetting("FATURA", "SIP2IRSFATFIYAT");
}

// The condition gives documents 10 % off since yesterday. The order is older than that, and its goods leave today. What
// somebody typed into it was agreed.
static void DiscountOfDelivery()
{
    // Both rows hold today. The order's own date falls under the first alone, so a 5 in the result
    // would mean that the discount was chosen by that date.
    Database().run("update tblstokfiat set fiyat1 = 100, fiyatdoviztipi = 0 where stokkodu = 'STK-001';"
                   "insert into tblkosgenel (kosul_kod, baslangictar, iskorani, listefiati) values"
                   " ('LISTE', current_date - 20, 5, 1), ('LISTE', current_date - 1, 10, 1)");
    for (const auto road : {DeliveredOrder, InBulk})
        for (const bool typed : {false, true}) {
            ForgetDocuments();
            Order("LISTE");
            // Writes the figure together with the mark that it was typed; 3 is neither of the
            // condition's discounts.
            if (typed)
                Database().run("update tblsipamas set gen_isk1o = 3, externalrefid = '{\"TypedDiscount1\":3}'");
            road();
            CHECK_TEXT(Value("select trim_scale(gen_isk1o) from fatuirs where ftirsip = '3'"), (typed ? "3" : "10"));
        }
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope orders(1, 7);
    // Warehouse 2 is where the transfer in Moved goes.
    Database().run("insert into tblstokdp (sube_kodu,depo_kodu,depo_ismi,depo_kilitle,eksibakiye) values "
                   "(0,2,'İkinci','H','E') on conflict do nothing");
    // The tests only update this row, so it has to exist before them; without it their list prices
    // would go nowhere.
    Database().run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr) values"
                   " ('STK-001','A','2020-01-01',-1,0,0,1)");
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Database().run("update " + std::string(table) + " set doviz_takip = 'E', doviz_takip_hangisi = 1");
    RefreshFatParams();
    EveryRoad();
    RenewedByCondition();
    DiscountOfDelivery();
    TypedPriceStays();
    ByCard();
    AsTheCustomer();
    SupplierInDollars();
    return failures;
}
