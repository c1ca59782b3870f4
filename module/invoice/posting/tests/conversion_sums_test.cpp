// What is made out of documents adds up to its sources, on every road, whole or in parts.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/risk.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/storage/rename_copy.h"
#include "module/invoice/form/sources/order_delivery_form.h"
#include "module/invoice/lines/line_query.h"
#include "module/orders/engine/offers/offer_conversion.h"
#include "module/orders/engine/revision/order_revision.h"
#include "module/orders/engine/supply/automatic_waybills.h"

// ---- Sources

// Ten lamps for 1,000 with a levy of 60, in two cases; with costs of 30 and 20, or 180 of its 200 VAT withheld. The
// second source has ten chairs for 500, a discount of a tenth, and costs of 10.
static void SaveSource(TAltFat kind, const QString& number, bool withheld)
{
    const bool first = number.endsWith('1');
    const ProgramScope program(KindProgram(kind));
    TSampleDocument d(kind);
    d.Head(qPrintable(number));
    d.fat.Ust.Siparis_Test = d.fat.Ust.FiiliTarih = d.fat.Ust.Tarih;
    if (kind == afSIrs)
        d.fat.Ust.Tipi = ftAcik;
    d.Line(first ? "STK-001" : "STK-002", 10, first ? 100 : 50);
    TGnlKalem& line = *d.fat.FGnlKalemler.IlkKalem();
    line.STra_testar = d.fat.Ust.Tarih;
    line.STra_SIPKONT = line.Stra_IrsKont = 1;
    line.STra_GCMIK2 = first ? 2 : 0;
    line.KalemDetay.GEKAPTutar = first ? 60 : 0;
    d.fat.Flagler += fgKalemDetay;
    d.fat.Ust.Gen_Isk[1].Oran = first ? 0 : 10;
    d.fat.Ust.Fat_AltM[1] = first ? 30 : 10;
    d.fat.Ust.Fat_AltM[2] = !first ? 0 : withheld ? -180 : 20;
    d.fat.ToplamOlustur(false, false, nullptr);
    TFaturaDocNumber next(&d.errors);
    CHECK((d.fat.HesapOncesiKontroller(true, false, false, false, false, false)
              && d.fat.HesaplaraIsle(&next, true, nullptr, nullptr, nullptr))
        || d.Tell());
}

// ---- Roads

struct TTaking {
    QStringList sources;
    double quantity = 0;  // of each line; 0: all that is open
    QString number;       // of what is made
};

static void Take(TGnlFat& source, const TTaking& wanted)
{
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList())
        if (wanted.quantity > 0) {
            line->STra_GCMIK = wanted.quantity;
            line->TesMik = line->TesMFMik = 0;
        }
}

// An unfinished document is opened by the user, who confirms its totals.
static bool Confirm(TAltFat kind, const QString& number)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument made(kind);
    return made.Load(qPrintable(number)) && (made.Save() || made.Tell());
}

// The page that lists open orders and waybills. It may refuse to put them into one document.
static bool OnOrderPage(TAltFat from, TAltFat to, const TTaking& wanted)
{
    TSampleDocument d(from);
    TSipOnaylama page(nullptr, to, d.fat, {});
    std::vector<TSecilenBelge> picks;
    for (const QString& number : wanted.sources)
        picks.push_back({number, "120001", {}});
    if (!page.SipKalemleriYukle(picks))
        return false;
    Take(d.fat, wanted);
    TFaturaDocNumber next(&d.errors);
    TXQuery q;
    TGnlFatNo number = wanted.number, slip;
    if (to == afLokalDepo) {
        d.fat.Ust.Cari.Kod = QString(15, '0');
        for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
            line->Gir_Depo_Kodu = 2;
        return d.fat.Sip_DepTrans(to, number, &next, Today(), {}, true) || d.Tell();
    }
    const bool made = from == afSIrs
        ? d.fat.IrsParcali_Fat(to, number, &next, Today(), slip, q)
        : d.fat.Sip_IrsFat(to, number, &next, Today(), {}, q, true);
    return (made || d.Tell()) && Confirm(to, number);
}

template <TAltFat from, TAltFat to> static bool OrderPage(const TTaking& wanted)
{
    return OnOrderPage(from, to, wanted);
}

static bool WholeWaybill(const TTaking& wanted)
{
    if (wanted.quantity > 0)
        return OnOrderPage(afSIrs, afSFat, wanted);
    if (wanted.sources.size() > 1)
        return false;
    TSampleDocument d(afSIrs);
    TFaturaDocNumber next(&d.errors);
    TGnlFatNo number = wanted.number;
    return (d.Load(qPrintable(wanted.sources[0])) && d.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 0))
        || d.Tell();
}

static bool BulkOrders(const TTaking& wanted)
{
    if (wanted.quantity > 0)
        return OnOrderPage(afSSip, afSIrs, wanted);
    TSampleRun run(afSIrs, qPrintable(wanted.number));
    run.options.MergeOrders = true;
    run.options.TevkifatCalculationType = tctCalcWithOrderValue;
    const QString result = run.All();
    return result.contains('>') || (std::printf("%s\n", qPrintable(result)), false);
}

static bool BulkInvoicing(const TTaking& wanted)
{
    if (wanted.quantity > 0)
        return OnOrderPage(afSIrs, afSFat, wanted);
    TSampleInvoicing run;
    run.options.FatNo = wanted.number;
    run.options.IrsBir = true;
    run.options.Tevkifat = tctCalcWithOrderValue;
    return run.All() > 0;
}

static bool AutomaticWaybills(const TTaking& wanted)
{
    if (wanted.quantity > 0)
        return OnOrderPage(afSSip, afSIrs, wanted);
    const ProgramScope program(1, 51);
    const TDateBounds today{Today(), Today()};
    THataForm errors;
    const TWaybillRun run = MakeAutomaticWaybills(
        {.orderDates = today, .deliveryDates = today, .firstNumber = wanted.number}, errors);
    return run.made.size() == wanted.sources.size()
        || (std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false);
}

static bool SingleOffer(const TTaking& wanted)
{
    if (wanted.sources.size() > 1)
        return false;
    TSampleDocument d(afSatTeklif);
    if (!d.Load(qPrintable(wanted.sources[0])))
        return d.Tell();
    Take(d.fat, wanted);
    TFaturaDocNumber next(&d.errors);
    return d.fat.TalepTeklifDonustur(afSSip, wanted.number, &next, Today(), {}, true) || d.Tell();
}

static bool OfferRun(const TTaking& wanted)
{
    if (wanted.quantity > 0)
        return SingleOffer(wanted);
    TChosenOfferLines lines;
    for (const auto& line : ReadOpenOfferLines({.kind = afSatTeklif}))
        lines.push_back(*line);
    THataForm errors;
    const TOfferRun run{.way = fromSatTeklifToSiparis, .number = wanted.number, .date = Today(), .delivery = Today()};
    return !ConvertOfferLines(run, lines, errors).empty()
        || (std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false);
}

static std::vector<int> Keys(const char* of)
{
    std::vector<int> keys;
    TXQuery q;
    for (q.RecSQL(QString("select inckeyno from tblsevktra where irsflag=0 and ") + of + " order by inckeyno");
         !q.Eof(); q.Next())
        keys.push_back(q.Fields(0).AsInteger());
    return keys;
}

static bool Loadings(const TTaking& wanted)
{
    const ProgramScope program(1, 7);
    const auto ship = [](TSevkTip kind, const std::vector<int>& lines, double quantity) {
        TShippingOrder order(kind, GetFatParam(afSSip));
        order.Open(order.NextNumber());
        TRiskListesi noRisk({}, order.Prm, kind);
        order.AddLines(lines, noRisk);
        for (TSevkTra line : order.Lines())
            if (quantity > 0) {
                line.MIKTAR = quantity;
                order.SaveLine(line);
            }
        order.Complete();
    };
    if (Keys("tip=1").empty())
        ship(stSevk, LinesOfOrders(wanted.sources, nullptr), 0);
    ship(stYukleme, Keys("tip=1"), wanted.quantity);
    return MakeDocumentsOfLoadings(
               Keys("tip=3"), {.kind = afSIrs, .number = wanted.number, .date = Today(), .postingDate = Today()})
               .documents
        > 0;
}

static bool Copied(const TTaking& wanted)
{
    TSampleDocument d(afSIrs);
    TDocumentCopy copy{.number = wanted.number};
    return (d.Load(qPrintable(wanted.sources[0])) && CopyDocument(d.fat, copy) && Confirm(afSIrs, wanted.number))
        || d.Tell();
}

static bool Revised(const TTaking& wanted)
{
    TSampleDocument d(afSSip);
    return (d.Load(qPrintable(wanted.sources[0])) && ReviseOrder(d.fat, {.number = wanted.number})) || d.Tell();
}

static const struct TRoad {
    const char* name;
    TAltFat from, to;
    bool (*take)(const TTaking&);               // false: these cannot go together
    bool inParts = true, keepsWithheld = true;  // the run may decide on it
} kRoads[] = {{"order page", afSSip, afSIrs, OrderPage<afSSip, afSIrs>},
    {"transfer", afSSip, afLokalDepo, OrderPage<afSSip, afLokalDepo>}, {"bulk orders", afSSip, afSIrs, BulkOrders},
    {"automatic waybills", afSSip, afSIrs, AutomaticWaybills}, {"loadings", afSSip, afSIrs, Loadings, true, false},
    {"waybill lines", afSIrs, afSFat, OrderPage<afSIrs, afSFat>}, {"whole waybill", afSIrs, afSFat, WholeWaybill},
    {"bulk invoicing", afSIrs, afSFat, BulkInvoicing}, {"single offer", afSatTeklif, afSSip, SingleOffer},
    {"offer run", afSatTeklif, afSSip, OfferRun}, {"copy", afSIrs, afSIrs, Copied, false},
    {"revision", afSSip, afSSip, Revised, false}};

// ---- Sums

using TSums = std::map<QString, double>;

static TSums SumsOf(TAltFat kind, const QString& numbers, bool withheld)
{
    const QString of = QString("ftirsip='%1' and fatirs_no like '%2%'").arg(QChar(AltFatKod[kind])).arg(numbers);
    const QString lines =
        QString(" from %1 l where sthar_ftirsip='%2' and fisno like '%3%' and sthar_gckod is distinct from 'G'")
            .arg(KalemTablosu(kind))
            .arg(QChar(AltFatKod[kind]))
            .arg(numbers);
    const auto number = [](const QString& sql) { return Value("select (coalesce(sum(" + sql).toDouble(); };
    const QString header = QString("),0))::text from %1 where ").arg(AltFatUstTablo[kind]) + of;
    if (withheld)
        return {{"withheld", number("fat_altm2" + header)}};
    return {{"total", number("geneltoplam" + header)}, {"VAT", number("kdv" + header)},
        {"first cost", number("fat_altm1" + header)}, {"second cost", number("fat_altm2" + header)},
        {"second quantity", number("sthar_gcmik2),0))::text" + lines)},
        {"levy",
            number("(select gekaptutar from tblkalemdetay d where d.refinckeyno=l.inckeyno and d.tablotipi="
                + QString::number(BelgeTipiGrubu(QChar(AltFatKod[kind]))) + ")),0))::text" + lines)}};
}

// What is still wrong. Whoever mends one takes its name away: a name too many fails as well.
static const std::map<QString, QString> kStillWrong{{"loadings, two sources", "VAT, total"},
    {"offer run, two sources", "VAT, total"}, {"order page, two sources", "VAT, total"},
    {"transfer, two sources", "VAT, total"}, {"waybill lines, two sources", "VAT, total"}};

static void Forget()
{
    ForgetDocuments();
    for (const char* table : {"tblsevkmas", "tbltekliftra", "tblteklifmas"})
        Database().run(std::string("delete from ") + table);
}

static void AddUp(const TRoad& road, const QString& how, bool withheld, QStringList& wrong)
{
    const bool two = how == "two sources";
    QStringList sources{"S00000000000001"};
    if (two)
        sources += "S00000000000002";
    for (const QString& number : sources)
        SaveSource(road.from, number, withheld);
    const TSums whole = SumsOf(road.from, "S", withheld);
    if (how == "parts")
        CHECK(road.take({sources, 4, "N00000000000001"}) && road.take({sources, 0, "N00000000000002"}));
    else if (!road.take({sources, 0, "N00000000000001"}))
        CHECK(
            two && road.take({{sources[0]}, 0, "N00000000000001"}) && road.take({{sources[1]}, 0, "N00000000000002"}));
    for (const auto& [field, sum] : SumsOf(road.to, "N", withheld))
        if (std::fabs(sum - whole.at(field)) > 0.004) {
            wrong += field;
            if (!kStillWrong.contains(road.name + (", " + how)))
                std::printf(
                    "%s, %s: %s %g of %g\n", road.name, qPrintable(how), qPrintable(field), sum, whole.at(field));
        }
    Forget();
}

// Three tenths of 30.05 are 9.015, and six tenths 18.03.
static void ToTheLastKurus()
{
    SaveSource(afSSip, "S00000000000001", false);
    Database().run("update tblsipamas set fat_altm1=30.05");
    for (const auto& [quantity, number] :
        {std::pair{3, "N00000000000001"}, {3, "N00000000000002"}, {0, "N00000000000003"}})
        CHECK(OnOrderPage(afSSip, afSIrs, {{"S00000000000001"}, double(quantity), number}));
    Expect("three parts", "select string_agg(trim_scale(fat_altm1)::text,' ' order by fatirs_no) from fatuirs",
        "9.02 9.01 12.02");
    Forget();
}

// Between the look at an order and the save somebody else delivers from it.
static void TwoUsers()
{
    SaveSource(afSSip, "S00000000000001", false);
    TSampleDocument order(afSSip), waybill(afSIrs);
    CHECK(order.Load("S00000000000001"));
    TGnlKalem& line = *order.fat.FGnlKalemler.IlkKalem();
    TSourceParts parts(waybill.fat, afSSip);
    parts.Read(order.fat.FGnlKalemler.KlmList(), true);
    line.STra_GCMIK = 3;
    parts.TakeLine(line, line.IncKeyNo);
    parts.CheckUntouched();
    CHECK(OnOrderPage(afSSip, afSIrs, {{"S00000000000001"}, 3, "N00000000000001"}));
    CHECK_RAISES(EKorvanWarning, parts.CheckUntouched());
    Forget();
}

// Where waybills are owed, a part that is invoiced changes nothing in what the customer owes.
static void OwedWaybill()
{
    Database().run("update tblsfatuprm set irs_cari='E'");
    RefreshFatParams();
    SaveSource(afSIrs, "S00000000000001", false);
    const QString owed = "select string_agg(trim_scale(borc)::text,' ' order by borc) from cahar";
    Expect("waybill", owed, "1322");
    CHECK(OnOrderPage(afSIrs, afSFat, {{"S00000000000001"}, 4, "N00000000000001"}));
    Expect("invoice and the rest", owed, "528.8 793.2");
    Database().run("update tblsfatuprm set irs_cari='H'");
    RefreshFatParams();
    Forget();
}

// Where transfers are counted apart, goods that moved to another warehouse are delivered from there, and once.
static void MovedGoods()
{
    Database().run("update tblsfatuprm set dat_tesayri='E'");
    RefreshFatParams();
    for (const TRoad& road : kRoads) {
        if (road.from != afSSip || road.to != afSIrs)
            continue;
        SaveSource(afSSip, "S00000000000001", false);
        const TTaking moved{{"S00000000000001"}, 0, "M00000000000001"}, delivered{moved.sources, 0, "N00000000000001"};
        CHECK(OnOrderPage(afSSip, afLokalDepo, moved) && !OnOrderPage(afSSip, afLokalDepo, moved));
        CHECK(road.take(delivered) && !OnOrderPage(afSSip, afSIrs, delivered));
        Expect(road.name, "select trim_scale(firma_dovtut)||' '||trim_scale(f_yedek3) from tblsipatra", "20 10");
        Forget();
    }
    Database().run("update tblsfatuprm set dat_tesayri='H'");
    RefreshFatParams();
}

static void NameCosts(bool withheld)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
        Database().run(std::string("update ") + table
            + " set irssaklansin='E', fat_altm1_varmi='E', fat_altm1_tanim='NAKLİYE', fat_altm2_varmi='E', "
              "fat_altm2_tanim='"
            + (withheld ? "TEVKİFAT'" : "SİGORTA'"));
    RefreshFatParams();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    const ProgramScope program(1, 1);
    const_cast<TG_VClass&>(session->Company()).Ent_F.SalesCostCode.items.fill("600-01-001");
    Database().run("update tblparam set gekapsatishes='600-01-001'");
    NameCosts(false);
    ToTheLastKurus();
    TwoUsers();
    OwedWaybill();
    MovedGoods();
    std::map<QString, QStringList> wrong;
    for (const bool withheld : {false, true}) {
        NameCosts(withheld);
        for (const TRoad& road : kRoads)
            for (const char* how : {"whole", "parts", "two sources"})
                if ((road.inParts || QString(how) == "whole") && (road.keepsWithheld || !withheld))
                    AddUp(road, how, withheld, wrong[road.name + QString(", ") + how]);
    }
    for (const auto& [name, fields] : wrong) {
        const auto known = kStillWrong.find(name);
        const QString expected = known == kStillWrong.end() ? QString() : known->second;
        if (fields.join(", ") != expected)
            std::printf("{\"%s\", \"%s\"} and not \"%s\"\n", qPrintable(name), qPrintable(fields.join(", ")),
                qPrintable(expected)),
                failures++;
    }
    return failures;
}
