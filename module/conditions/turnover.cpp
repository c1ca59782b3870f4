// Turnover (ciro): a customer has a budget under a condition, and his lines get free goods or a discount out of it
// until it is used up.
#include "module/conditions/conditions.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static const TSpecialParam turnoverOnOrdersOnly{
    "SIPARIS", "CIROUYGULAMASI", 43615, "Turnover discounts are given on customers' orders"},
    turnoverAsAmount{
        "SIPARIS", "CIROTUTARISK", 43616, "Turnover is given as a discount on the line, not as free goods."};

static bool TurnoverOnOrders() { return turnoverOnOrdersOnly.IsOn(); }
bool CiroTutarIskontosu() { return turnoverAsAmount.IsOn(); }
bool CiroBelgesi(TAltFat kind) { return TurnoverOnOrders() ? kind == afSSip : kind == afSFat || kind == afSIrs; }

// The budget stands in the second threshold of the general range.
static double TurnoverBudget(const TKosulGenel& general) { return general.GenelRangeIskonto.Degerler[2]; }

static TCiroSekli TurnoverMode(const TKosulGenel& general)
{
    if (CiroTutarIskontosu())
        return TCiroSekli::Discount;
    return general.GenelRangeIskonto.MiktarmiTutarmi == 'M' ? TCiroSekli::GoodsByQuantity : TCiroSekli::GoodsByValue;
}

static double TurnoverUsedBy(const TGnlKalem& line, TCiroSekli mode)
{
    if (mode == TCiroSekli::Discount)
        return line.Isk_Flag == itTutar ? line.STra_SatIsk * line.STra_GCMIK : 0;
    return line.STra_MALFISK * (mode == TCiroSekli::GoodsByValue ? line.STra_BF : 1);
}

double CiroPayi(const TCiroDurumu& of)
{
    if (of.Remaining <= 0)
        return 0;
    const bool byValue = of.Mode == TCiroSekli::Discount || (of.Mode == TCiroSekli::GoodsByValue && of.Price != 0);
    const long double most = (long double)of.Quantity * (byValue ? of.Price : 1) * of.MaxRate / 100;
    const double cap = RoundToDecimals(most, byValue ? of.AmountDecimals : of.QuantityDecimals);
    const long double given = of.Remaining <= cap ? of.Remaining : most;
    if (of.Mode == TCiroSekli::Discount)
        return of.Quantity != 0 ? RoundToDecimals(given / of.Quantity, of.RateDecimals) : 0;
    if (of.Mode == TCiroSekli::GoodsByValue && of.Price != 0)
        return RoundToDecimals(given / of.Price, of.QuantityDecimals);
    return RoundToDecimals(given, of.QuantityDecimals);
}

bool TKosul::CiroUygulamasiVar(const PARAM& Prm) const
{
    const bool hasField = CiroTutarIskontosu()
        ? Prm.MAL_BAZI_ISKONTOSU == 'E' && Prm.YUZDE_SORULSUN == 'E'
        : Prm.MAL_FAZLASI_ISKONTOSU == 'E';
    return hasField && FKosulMas.CirodaKullan && FKosulDetay.CiroIskDahil && TurnoverBudget(FKosulGenel) > 0;
}

bool TKosul::CirodaMalFazlasiVarMi(const QString& S)
{
    return IsMalFazlasiCiroPrimi() && GetMalFazlasiCiroPrimiParam() == S;
}

bool TKosul::TakesTurnover(const TGnlKalem& Kalem, const TGnlFat& GnlFat) const
{
    return CiroUygulamasiVar(GnlFat.Prm) && CiroBelgesi(GnlFat.Ust.FtIrSip) && !CirodaMalFazlasiVarMi(Kalem.Ekalan1);
}

double TKosul::CiroButcesi() const { return TurnoverBudget(FKosulGenel); }
double TKosul::CiroKullanimi(const TGnlKalem& Kalem) const { return TurnoverUsedBy(Kalem, TurnoverMode(FKosulGenel)); }

double TKosul::CiroKalani(const TGnlFat& GnlFat, int IncKeyNo)
{
    const QString call = Sql("CIROISKONTOBUL(%1,%2,%3,%3,%4,%5,0,%6,%7,%8,%9)", QString(GnlFat.Ust.Cari.Kod),
        QString(FKosulMas.Kod), FKosulGenel.BasTarih, FKosulMas.KosulRaporKodu, IncKeyNo,
        int(TurnoverMode(FKosulGenel)), int(TurnoverOnOrders()), int(IsMalFazlasiCiroPrimi()),
        GetMalFazlasiCiroPrimiParam());
    FQuery->RecSQL("SELECT " + SQLOwnerPrefix() + call + (SessionDatabase() == dtOracle ? " FROM DUAL" : ""));
    return TurnoverBudget(FKosulGenel) - FQuery->Fields(0).AsFloat();
}

double TKosul::GetCiroTopIsk(const TGnlKalem& Kalem, const TGnlFat& GnlFat)
{
    if (!TakesTurnover(Kalem, GnlFat))
        return 0;
    long double used = TurnoverBudget(FKosulGenel) - CiroKalani(GnlFat, Kalem.IncKeyNo);
    // Lines that were added to a saved document are not in the table before its totals are confirmed.
    for (const TGnlKalemPtr& line : GnlFat.FGnlKalemler.KlmList())
        if (line->IncKeyNo <= 0 && line->Sira != Kalem.Sira && line->Stra_KosulK == FKosulMas.Kod
            && !CirodaMalFazlasiVarMi(line->Ekalan1))
            used += CiroKullanimi(*line);
    return double(used);
}

double TKosul::GetCiroMalFIsk(const TGnlKalem& Kalem, const TGnlFat& GnlFat)
{
    if (!TakesTurnover(Kalem, GnlFat))
        return 0;
    return CiroPayi({.Mode = TurnoverMode(FKosulGenel),
        .Remaining = TurnoverBudget(FKosulGenel) - GetCiroTopIsk(Kalem, GnlFat),
        .MaxRate = FKosulMas.CiroMaxIskOran,
        .Quantity = Kalem.STra_GCMIK,
        .Price = Kalem.STra_BF,
        .QuantityDecimals = GnlFat.NDSVal[ndstMiktar],
        .AmountDecimals = GnlFat.NDSVal[ndstTutar],
        .RateDecimals = GnlFat.NDSVal[ndstOran]});
}

void CheckTurnoverBudget(const TGnlFat& document, const TGnlKalem* line)
{
    std::vector<const TGnlKalem*> promised;
    if (line)
        promised = {line};
    else
        for (const TGnlKalemPtr& each : document.FGnlKalemler.KlmList())
            promised.push_back(each.get());
    std::erase_if(promised, [](const TGnlKalem* each) { return each->Iliskiler.CiroPayi <= 0; });
    if (promised.empty())
        return;
    const TUstBilgiler& header = document.Ust;
    document.FQuery.DataBase().run("select pg_advisory_xact_lock(hashtextextended(current_schema||'ciro'||$1,0))",
        {QString(header.Cari.Kod + ' ' + header.KosulKodu).toStdString()});
    TKosul engine(document);
    engine.Hazirla(header.KosulKodu, document);
    if (!engine.FKosulMas.CirodaKullan)  // the document has another condition by now
        return;
    const double unused = engine.CiroKalani(document, 0);
    long double left = unused;
    for (const TGnlKalem* each : promised) {
        if (each->IncKeyNo > 0)  // what its row has now comes back
            left += engine.CiroKalani(document, each->IncKeyNo) - unused;
        left -= each->Iliskiler.CiroPayi;
    }
    if (RoundToDecimals(left, 6) < 0)
        RaiseWarning(Msg(22310, "Another user has drawn on the turnover budget").arg(promised.back()->STra_KOD));
}
