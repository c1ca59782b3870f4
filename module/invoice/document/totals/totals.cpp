// The totals of a document, from outside: how often and in which currency they are calculated.
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/audit.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/discount_base.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/document/totals/totals_pass.h"
#include "module/ui/framework/neighbours.h"
#include <numeric>

TYuvFarklari TDocumentTotals::YTLToplamOlustur(bool IlkAtama, double EkrGnlTop, double EkrKdvTop,
    const TYuvFarklari* YuvFarklari, AfterCopies AfterItemBackUpOperation)
{
    return TotalsPass(document, IlkAtama, YuvFarklari, AfterItemBackUpOperation)
        .Run(EkrGnlTop, EkrKdvTop, AfterItemBackUpOperation);
}

// Discounts are rounded line by line and in the header; the first line that has one takes what lies between.
static void SpreadDiscountDifferences(TGnlFat& document)
{
    using Place = double TGnlKalemDetay::*;
    const auto spread = [&](double total, std::initializer_list<Place> places) {
        const TKalemListesi& lines = document.FGnlKalemler.YedKlmList();
        long double difference = total;
        for (const TGnlKalemPtr& line : lines)
            for (const Place place : places)
                difference -= line->KalemDetay.*place;
        if (lines.empty() || std::fabs(difference) <= 0.001)
            return;
        for (const TGnlKalemPtr& line : lines)
            for (const Place place : places)
                if (line->KalemDetay.*place > 0) {
                    line->KalemDetay.*place = document.TutarYuvarla(double(line->KalemDetay.*place + difference));
                    return;
                }
        if (difference > 0)
            lines[0]->KalemDetay.*(*places.begin()) += double(difference);
    };
    using D = TGnlKalemDetay;
    spread(document.Ust.Sat_IskT, {&D::SatIsk1, &D::SatIsk2, &D::SatIsk3, &D::SatIsk4, &D::SatIsk5, &D::SatIsk6});
    spread(document.Ust.Gen_Isk[1].Tutar, {&D::GenIsk1});
    spread(document.Ust.Gen_Isk[2].Tutar, {&D::GenIsk2});
    spread(document.Ust.Gen_Isk[3].Tutar, {&D::GenIsk3});
}

// The second run evens out what the first one lost by rounding.
static void RunTwice(
    TGnlFat& document, bool first, const TEkranToplam& screen, TDocumentTotals::AfterCopies afterCopies)
{
    const TYuvFarklari differences = document.Totals.YTLToplamOlustur(
        first, screen.GenelToplam, screen.KDVToplam, nullptr, afterCopies);
    document.Totals.YTLToplamOlustur(first, screen.GenelToplam, screen.KDVToplam, &differences, afterCopies);
    SpreadDiscountDifferences(document);
}

// Foreign amounts of the lines, from the copies that were calculated in the document's currency; null clears them.
static void TakeForeignAmounts(TGnlKalemDetay& line, const TGnlKalem* calculated, long double unit = 1)
{
    using Place = double TGnlKalemDetay::*;
    using D = TGnlKalemDetay;
    static constexpr std::pair<Place, Place> amounts[] = {{&D::SatDovIsk1, &D::SatIsk1}, {&D::SatDovIsk2, &D::SatIsk2},
        {&D::SatDovIsk3, &D::SatIsk3}, {&D::SatDovIsk4, &D::SatIsk4}, {&D::SatDovIsk5, &D::SatIsk5},
        {&D::SatDovIsk6, &D::SatIsk6}, {&D::GenDovIsk1, &D::GenIsk1}, {&D::GenDovIsk2, &D::GenIsk2},
        {&D::GenDovIsk3, &D::GenIsk3}};
    for (const auto& [foreign, amount] : amounts)
        line.*foreign = calculated ? double(calculated->KalemDetay.*amount / unit) : 0;
    line.STHAR_DOVNF = calculated ? double(calculated->STra_NF / unit) : 0;
    line.Sthar_Kur = calculated ? calculated->KalemDetay.Sthar_Kur : 0;
}

// The totals in the document's currency. Goods that have their price in the company's count nothing here: the header
// stays as it was, else their discounts would be lost.
static TUstBilgiler ForeignTotals(TGnlFat& document, bool first, const TEkranToplam& screen)
{
    const TNDSVal decimals = document.NDSVal;
    struct Restore {
        TNDSVal& to;
        const TNDSVal& from;
        ~Restore() { to = from; }
    } restore{document.NDSVal, decimals};
    TUstBilgiler header = document.Ust;
    RunTwice(document, first, screen, &TDocumentTotals::DovizBilgileriniAktifParaSistemineCevir);
    for (int i = 0; i < document.FGnlKalemler.KalemAdedi(); i++) {
        TGnlKalem& line = *document.FGnlKalemler.GetKalem(i);
        TakeForeignAmounts(line.KalemDetay,
            document.Totals.DovizliKalem(line) ? document.FGnlKalemler.GetYedekKalem(i) : nullptr,
            InCurrencyOfDocument(document, line));
    }
    TUstBilgiler totals = std::exchange(document.Ust, std::move(header));
    totals.Fat_AltM = {};  // the run leaves them out: they are in the company's currency
    totals.Yuvarlama = 0;
    return totals;
}

static const TSpecialParam riskFreeTerm{
    "FATURA", "RISKSIZARTIVADEBASIT", 43405, "Customers within their risk get the additional days"};

static void Calculate(TGnlFat& document, bool first, const TEkranToplamlari& screen)
{
    const bool foreign = document.Totals.DovizliKalemVarMi();
    TUstBilgiler inForeign;
    if (foreign)
        inForeign = ForeignTotals(document, first, screen.DovizPara);
    else
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
            TakeForeignAmounts(line->KalemDetay, nullptr);

    document.Totals.InvoiceTraceLogWrite("9", "MAKECALC");
    RunTwice(document, first, screen.AktifPara, nullptr);
    if (foreign)
        document.Totals.DovizliAltMaliyetDuzenle(inForeign);
    TUstBilgiler& u = document.Ust;
    u.Sat_IskDovT = inForeign.Sat_IskT;
    u.MFaz_IskDovT = inForeign.MFaz_IskT;
    for (int k = 1; k <= 3; k++) {
        u.Gen_Isk[k].DovTutar = inForeign.Gen_Isk[k].Tutar;
        u.Fat_AltMDetay[k] = inForeign.Fat_AltM[k];
    }
    u.DovizBrutToplam = inForeign.BrutTutar;
    u.DovizKdvTut = inForeign.KDV;
    u.DovizOtvTut = inForeign.OTV;
    u.DovizTut = inForeign.GenelToplam;
    FollowVatOfPaper(document);
}

void TGnlFat::ToplamOlustur(const TTotalsHow& how)
{
    Totals.InvoiceTraceLogWrite("1", "MAKECALC");
    const TEkranToplamlari screen = how.screen ? *how.screen : TEkranToplamlari();
    Calculate(*this, how.first, screen);
    const bool withheld = FollowWithheldShare(*this);
    if (withheld)
        Calculate(*this, false, screen);
    IthalatYenile(*this);

    if (riskFreeTerm.IsOn())
        Totals.RisksizArtiVadeUygula();
    if (DueDates.CarideBolunsun)
        DueDates.FollowTotal(  // lines and payment plans have shares alone
            WasOpened(*this) && Prm.vade_gun != 'E' && Ust.OdeKod.trimmed().isEmpty());
    Totals.RiskAsimVadeBol();
    Totals.KdvIstisnaLimitKontrol(how.first && !withheld);
    Totals.InvoiceTraceLogWrite("14", "MAKECALC");
}

void TDocumentTotals::InvoiceTraceLogWrite(const QString& Header, const QString& LogMessage)
{
    if (DetailLog.IsOn())
        WriteDetailLog(
            Header, "Invoice:" + Ust.FatIrs_No + " Customer: " + Ust.Cari.Kod + " | LogMessage:" + LogMessage);
}

// A condition may give customers without open risk some days more.
void TDocumentTotals::RisksizArtiVadeUygula()
{
    const bool given = Ust.RiskYapisi.ArtiVade > 0 && Ust.Tarih.daysTo(Ust.OdemeTarihi) == Ust.OdemeGunu;
    if ((FAltFat != afSFat && FAltFat != afSIrs) || Ust.KosulKodu.isEmpty() || document.Onaylandimi()
        || SaveLeavesUnfinished(document) || given)
        return;
    if (!FQuery.RecSQL(TXQuery::SQLWithNoLock(
            "SELECT RISKSIZICINVADE FROM KOSGENEL WHERE KOSUL_KOD = " + QuotedSQLStr(Ust.KosulKodu)))
        || FQuery.Fields(0).AsInteger() <= 0)
        return;
    Ust.RiskYapisi.ArtiVade = FQuery.Fields(0).AsInteger();
    FQuery.RecSQL("SELECT CARISKBUL('E', 'TOP', " + QuotedSQLStr(Ust.Cari.Kod) + ", " + SQLDateLiteral(Ust.Entegre_Trh)
        + ", NULL, NULL)");
    Ust.RiskYapisi.RiskDegeri = FQuery.Fields(0).AsFloat();
    if (Ust.RiskYapisi.RiskDegeri >= 0)
        return;
    Ust.OdemeTarihi = VadeBul(Ust.Cari.Kod, Ust.OdemeGunu + Ust.RiskYapisi.ArtiVade, Ust.Tarih);
    Ust.OdemeGunu = int16_t(Ust.Tarih.daysTo(Ust.OdemeTarihi));
}

// Prices with VAT hold the special tax. No discount lowers one that is an amount; one by rate becomes less by its share
// of each discount, beside what that took off the goods.
static long double TaxOutsideDiscounts(const TGnlFat& document, int number, bool foreign)
{
    long double outside = 0;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList()) {
        const bool exempt = line->IskontoMuaf == '1' && IsGeneralParamOn();  // and not in the base
        if (line->SpecialTaxOfPiece == 0 || exempt || !BearsSpecialTax(document, *line))
            continue;
        const TGnlKalemDetay& d = line->KalemDetay;
        const long double quantity = line->STra_HTUR == 'E' ? 1 : document.FGnlKalemler.HesMik(*line),
                          inCurrency = !foreign ? 1 : Share(line->STra_DOVFIAT, line->STra_BF);
        const double earlier[] = {d.SatIsk1, d.SatIsk2, d.SatIsk3, d.SatIsk4, d.SatIsk5, d.SatIsk6,
            number > 1 ? d.GenIsk1 : 0, number > 2 ? d.GenIsk2 : 0};
        outside += inCurrency
            * (document.Totals.KalemOtvOranli(*line)
                    ? TaxShareAt(document, *line, line->STra_BF) * std::accumulate(earlier, std::end(earlier), 0.0L)
                    : line->SpecialTaxOfPiece * quantity * (1 + line->STra_KDV / 100.0L));
    }
    return outside;
}

long double BaseOfGeneralDiscount(const TGnlFat& document, int number, bool foreign)
{
    const TUstBilgiler& u = document.Ust;
    const TGnlKalemler& lines = document.FGnlKalemler;
    const bool net = u.KDV_Dahilmi && AmountRules(document).vatFirst, withoutExempt = IsGeneralParamOn();
    long double base = foreign
        ? (net ? u.DovizBrutToplam : lines.ToplamDovTutar(withoutExempt)) - (long double)u.MFaz_IskDovT - u.Sat_IskDovT
        : (net ? u.BrutTutar : lines.ToplamTutar(withoutExempt)) - (long double)u.MFaz_IskT - u.Sat_IskT;
    for (int i = 1; i < number; i++)
        base -= foreign ? u.Gen_Isk[i].DovTutar : u.Gen_Isk[i].Tutar;
    if (u.KDV_Dahilmi && !net && !ChargesCommunicationTax.IsOn())
        base -= TaxOutsideDiscounts(document, number, foreign);
    return base;
}

// Rates of general discounts that were typed as amounts.
void TDocumentTotals::GenelIskOranHesapla()
{
    if (!FGnlKalemler.KalemAdedi())
        return;
    for (int k = 1; k <= 3; k++)
        if (TGenIsk& discount = Ust.Gen_Isk[k]; discount.Tutar != 0) {
            const long double base = BaseOfGeneralDiscount(document, k);
            discount.Oran = double(
                Share(discount.Tutar, double(AmountRules(document).discountsFromPrice ? base : base - discount.Tutar))
                * 100);
        }
}
