// Turnover (ciro): a customer has a budget under a condition, and his lines get free goods or a discount out of it
// until it is used up.
#include "module/conditions/condition_reads.h"
#include "module/conditions/line_terms.h"
#include "module/conditions/offers_before.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static const TSpecialParam turnoverOnOrdersOnly{
    "SIPARIS", "CIROUYGULAMASI", 43615, "Turnover discounts are given on customers' orders"},
    turnoverAsAmount{
        "SIPARIS", "CIROTUTARISK", 43616, "Turnover is given as a discount on the line, not as free goods."};

static bool TurnoverOnOrders() { return turnoverOnOrdersOnly.IsOn(); }
bool CiroTutarIskontosu() { return turnoverAsAmount.IsOn(); }
// Either orders draw on the budget or invoices and waybills do, not both, so the same goods don't
// draw twice on their way from order to invoice.
bool CiroBelgesi(TAltFat kind) { return TurnoverOnOrders() ? kind == afSSip : kind == afSFat || kind == afSIrs; }

// The budget stands in the second threshold of the general range.
static double TurnoverBudget(const TKosulGenel& general) { return general.GenelRangeIskonto.Degerler[2]; }

// The setting goes before the condition: with discounts switched on, MiktarmiTutarmi is not looked
// at. Otherwise 'M' counts pieces and any other value counts money.
static TCiroSekli TurnoverMode(const TKosulGenel& general)
{
    if (CiroTutarIskontosu())
        return TCiroSekli::Discount;
    return general.GenelRangeIskonto.MiktarmiTutarmi == 'M' ? TCiroSekli::GoodsByQuantity : TCiroSekli::GoodsByValue;
}

// What a line draws, in the unit of the budget. A discount is an amount per piece, so 8 on 100
// pieces uses 800; one given as a percentage uses nothing. Free goods count as pieces, or as
// pieces times price when the budget is money.
static double TurnoverUsedBy(const TGnlKalem& line, TCiroSekli mode)
{
    if (mode == TCiroSekli::Discount)
        return line.Isk_Flag == itTutar ? line.STra_SatIsk * line.STra_GCMIK : 0;
    return line.STra_MALFISK * (mode == TCiroSekli::GoodsByValue ? line.STra_BF : 1);
}

// The share is the smaller of what is left and MaxRate percent of the line, turned into the line's
// unit. By value, 100 pieces at 80 and 10 percent allow 800: with 1000 left that is 10 pieces,
// with 200 left 2.5. A budget that is used up or overdrawn gives 0.
double CiroPayi(const TCiroDurumu& of)
{
    if (of.Remaining <= 0)
        return 0;
    // Without a price, free goods by value are counted in pieces instead, which also keeps the
    // division by the price below away from zero.
    const bool byValue = of.Mode == TCiroSekli::Discount || (of.Mode == TCiroSekli::GoodsByValue && of.Price != 0);
    const long double most = (long double)of.Quantity * (byValue ? of.Price : 1) * of.MaxRate / 100;
    // The rounded cap serves the comparison alone. What is given starts from the unrounded amount,
    // so that it is rounded once, at the end.
    const double cap = RoundToDecimals(most, byValue ? of.AmountDecimals : of.QuantityDecimals);
    const long double given = of.Remaining <= cap ? of.Remaining : most;
    // The budget is drawn as a total but the line holds a discount per piece: 100 left over 30
    // pieces gives 3.33.
    if (of.Mode == TCiroSekli::Discount)
        return of.Quantity != 0 ? RoundToDecimals(given / of.Quantity, of.RateDecimals) : 0;
    if (of.Mode == TCiroSekli::GoodsByValue && of.Price != 0)
        return RoundToDecimals(given / of.Price, of.QuantityDecimals);
    return RoundToDecimals(given, of.QuantityDecimals);
}

// The document must have the field that would take the share, and the condition, its current row
// and a budget above zero must all allow it. FKosulDetay belongs to the line asked about last, so
// the terms of the line at hand have to be read first.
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

// Goods of an order cost what it has agreed, by whichever way they are billed.
bool TKosul::TakesTurnover(const TGnlKalem& Kalem, const TGnlFat& GnlFat) const
{
    const TAltFat kind = GnlFat.Ust.FtIrSip;
    // An order is not bound by its own number; only later documents are held to what an order
    // agreed.
    const bool isOrdered = kind != afSSip && !Kalem.STra_SIPNUM.isEmpty();
    return !isOrdered && CiroUygulamasiVar(GnlFat.Prm) && CiroBelgesi(kind) && !CirodaMalFazlasiVarMi(Kalem.Ekalan1);
}

double TKosul::CiroButcesi() const { return TurnoverBudget(FKosulGenel); }
double TKosul::CiroKullanimi(const TGnlKalem& Kalem) const { return TurnoverUsedBy(Kalem, TurnoverMode(FKosulGenel)); }

// While a TReadTogether is in force the sum is read once and kept for the following lines;
// otherwise each call reads it again.
double TKosul::TurnoverOfOthers(const TGnlFat& document) const
{
    if (!together)
        return ReadTurnoverOfOthers(document);
    if (!together->TurnoverOfOthers)
        together->TurnoverOfOthers = ReadTurnoverOfOthers(document);
    return *together->TurnoverOfOthers;
}

// What the rows of other documents have. Those of this one may have changed since, or be gone: its lines count as they
// are now. Goods of a waybill stand there until their invoice is saved.
double TKosul::ReadTurnoverOfOthers(const TGnlFat& document) const
{
    const TUstBilgiler& header = document.Ust;
    // Total use of the budget with one row left out; "0" leaves out none. The difference of the
    // two is what that row has drawn: if 500 are used in all and 380 without it, it accounts for
    // 120.
    const auto usedWithout = [&](const char* row) {
        return SqlPiece{SQLOwnerPrefix()
            + Sql("CIROISKONTOBUL(%1,%2,%3,%3,%4,%5,0,%6,%7,%8,%9)", QString(header.Cari.Kod), QString(FKosulMas.Kod),
                FKosulGenel.BasTarih, FKosulMas.KosulRaporKodu, SqlPiece{row}, int(TurnoverMode(FKosulGenel)),
                int(TurnoverOnOrders()), int(IsMalFazlasiCiroPrimi()), GetMalFazlasiCiroPrimiParam())};
    };
    // The leading 0 keeps the IN list valid when none of the lines has been stored yet.
    QStringList keys{"0"};
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->IncKeyNo > 0)
            keys += QString::number(line->IncKeyNo);
    // Takes the rows of this document out of the total. The keys find those its lines came from,
    // wherever they stand; branch, kind and number also find those whose lines are gone from the
    // list. Joined by OR, a row that meets both is taken out once.
    FQuery->RecSQL(
        Sql("SELECT %1 - COALESCE((SELECT SUM(%1 - %2) FROM %3 L WHERE L.KOSULKODU = %4 AND (L.INCKEYNO IN (%5)"
            " OR (L.SUBE_KODU = %6 AND L.STHAR_FTIRSIP = %7 AND L.FISNO = %8))), 0)",
            usedWithout("0"), usedWithout("L.INCKEYNO"), SqlPiece{KalemTablosu(header.FtIrSip)}, QString(FKosulMas.Kod),
            SqlPiece{keys.join(',')}, document.FSube_Kodu, AltFatKod[header.FtIrSip], QString(header.FatIrs_No))
        + (SessionDatabase() == dtOracle ? " FROM DUAL" : ""));
    return FQuery->Fields(0).AsFloat();
}

// As soon as one of the two is stored the keys decide, so a new line never matches a stored one
// that has the same Sira. Comparing this way, not by address, lets a copy of a line find its place
// in the document.
static bool IsSameLine(const TGnlKalem& a, const TGnlKalem& b)
{
    return a.IncKeyNo > 0 || b.IncKeyNo > 0 ? a.IncKeyNo == b.IncKeyNo : a.Sira == b.Sira;
}

// A line is given what those before it leave, whichever of them is corrected last.
double TKosul::TurnoverBefore(const TGnlKalem& line, const TGnlFat& document) const
{
    long double used = TurnoverOfOthers(document);
    // Stops at the line itself, so the order of the list decides who is served first. A line that
    // is not in the list comes after all of them.
    for (const TGnlKalemPtr& other : document.FGnlKalemler.KlmList()) {
        if (IsSameLine(*other, line))
            break;
        if (other->Stra_KosulK == FKosulMas.Kod && !CirodaMalFazlasiVarMi(other->Ekalan1))
            used += other->Iliskiler.CiroPayi > 0 ? other->Iliskiler.CiroPayi : CiroKullanimi(*other);
    }
    return double(used);
}

double TKosul::GetCiroTopIsk(const TGnlKalem& Kalem, const TGnlFat& GnlFat)
{
    return TakesTurnover(Kalem, GnlFat) ? TurnoverBefore(Kalem, GnlFat) : 0;
}

double TKosul::GetCiroMalFIsk(const TGnlKalem& Kalem, const TGnlFat& GnlFat)
{
    if (!TakesTurnover(Kalem, GnlFat))
        return 0;
    // With a budget of 1000, 700 used by other documents and 100 by earlier lines, 200 remain. The
    // quantity has to be the whole one, free goods included, which is why a share is given back
    // before it is asked again.
    return CiroPayi({.Mode = TurnoverMode(FKosulGenel),
        .Remaining = TurnoverBudget(FKosulGenel) - GetCiroTopIsk(Kalem, GnlFat),
        .MaxRate = FKosulMas.CiroMaxIskOran,
        .Quantity = Kalem.STra_GCMIK,
        .Price = Kalem.STra_BF,
        .QuantityDecimals = GnlFat.NDSVal[ndstMiktar],
        .AmountDecimals = GnlFat.NDSVal[ndstTutar],
        .RateDecimals = GnlFat.NDSVal[ndstOran]});
}

// Checks the promised shares against what the database says now: those of the whole document, or
// that of one line if it is given. Lines without a promise need no check.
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
    // Holds customer and condition until the transaction ends. It has to come before the sums are
    // read, and the lines have to be stored in the same transaction, or two users could each see
    // the same money left.
    document.FQuery.DataBase().run("select pg_advisory_xact_lock(hashtextextended(current_schema||'ciro'||$1,0))",
        {QString(header.Cari.Kod + ' ' + header.KosulKodu).toStdString()});
    TKosul engine(document);
    engine.Hazirla(header.KosulKodu, document);
    if (!engine.FKosulMas.CirodaKullan)  // the document has another condition by now
        return;
    const TGnlKalem& last = *promised.back();
    // The last promise is enough, as TurnoverBefore() already holds all that the earlier lines
    // draw. With 1000 and 850 before it, a promise of 150 passes and 151 raises. Rounding to 6
    // places keeps floating-point residue from raising.
    if (RoundToDecimals(engine.CiroButcesi() - engine.TurnoverBefore(last, document) - last.Iliskiler.CiroPayi, 6) < 0)
        RaiseWarning(Msg(22310, "Another user has drawn on the turnover budget").arg(last.STra_KOD));
}

double& TurnoverShare(TGnlKalem& line) { return CiroTutarIskontosu() ? line.STra_SatIsk : line.STra_MALFISK; }
int TermOfTurnover() { return CiroTutarIskontosu() ? 1 : LineTerm::FreeGoods; }

// The reverse of TakeTurnover(): 90 pieces and 10 free become 100 again. The quantity is restored
// before the share is cleared, since it is made from it.
void LeaveTurnover(TGnlKalem& line)
{
    if (CiroTutarIskontosu())
        line.Isk_Flag = itOran;
    else
        line.STra_GCMIK += line.STra_MALFISK;
    TurnoverShare(line) = line.Iliskiler.CiroPayi = 0;
}

// A budget that has changed since, or lines before it that have, don't make its share somebody's own.
bool GiveBackTurnover(TKosul& engine, const TGnlFat& document, TGnlKalem& line)
{
    const double share = TurnoverShare(line);
    if (!engine.FKosulMas.CirodaKullan || share == 0)
        return false;
    // Tried on a copy, so the line stays as it was whenever the answer is false.
    TGnlKalem whole = line;
    LeaveTurnover(whole);
    const TKosulDetay row = TermsOf(engine, document.Ust, whole);
    // Whether the condition's own row accounts for such a discount or such free goods, in which
    // case the share need not have come from the budget.
    const bool isOfRow = CiroTutarIskontosu()
        ? row.Tutarmi || line.Isk_Flag != itTutar
        : KosulMalFazlasi(row.MalFazlasi, Goods(whole), document.NDSVal[ndstMiktar]) != 0;
    const bool isOffered = !isOfRow && engine.TakesTurnover(whole, document)
        && WhoSaid(line, TermOfTurnover()) == SaidBy::Offer;
    // A share goes back if it was offered out of the budget, or if it equals what the budget would
    // give now. Anything else counts as somebody's own and stays.
    if (!isOffered && engine.GetCiroMalFIsk(whole, document) != share)
        return false;
    line = whole;
    return true;
}

// A line that already has a share is left alone, so what somebody typed is kept and nothing is
// given twice.
void TakeTurnover(TKosul& engine, const TGnlFat& document, TGnlKalem& line)
{
    if (!engine.FKosulMas.CirodaKullan || line.Stra_KosulK != engine.FKosulMas.Kod || TurnoverShare(line) != 0)
        return;
    // The result is dropped: the call is there for the row it leaves in the engine, which the next
    // question about turnover looks at.
    TermsOf(engine, document.Ust, line);
    const double share = engine.GetCiroMalFIsk(line, document);
    line.BudgetOffer = share;
    if (share == 0)
        return;
    TurnoverShare(line) = share;
    // Has to be set before the use is computed below, because a discount that is not an amount
    // counts as 0.
    if (CiroTutarIskontosu())
        line.Isk_Flag = itTutar;
    // With 200 left, 30 pieces get 6.67 each, which makes 200.1; the promise is held to 200.
    line.Iliskiler.CiroPayi = std::min(  // rounding may go a little beyond the budget
        engine.CiroKullanimi(line), engine.CiroButcesi() - engine.GetCiroTopIsk(line, document));
    // Free goods come out of the quantity: 100 with a share of 10 leave 90 to be paid for.
    if (!CiroTutarIskontosu())
        line.STra_GCMIK -= share;
}

// Works on its own copy and leaves it to the caller what to keep of it. Giving back comes first,
// since TakeTurnover() passes over a line that still has a share.
static TGnlKalem AskedAnew(TKosul& engine, const TGnlFat& document, TGnlKalem line)
{
    GiveBackTurnover(engine, document, line);
    TakeTurnover(engine, document, line);
    return line;
}

static bool MayTakeTurnover(const TGnlFat& document, const TGnlKalem& line)
{
    return HasOwnPrice(document, line) && !IsAgreedElsewhere(document, line);
}

// Writes down what the budget would offer each line without changing its quantity or discount.
void NoteTurnover(TKosul& engine, TGnlFat& document)
{
    const TKosul::TReadTogether together(engine, LinesOf(document));
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (MayTakeTurnover(document, *line))
            line->BudgetOffer = AskedAnew(engine, document, *line).BudgetOffer;
}

void TakeTurnoverAnew(TGnlFat& document)
{
    if (!IsUnderCondition(document.Ust))
        return;
    TKosul engine(document);
    engine.Hazirla(document.Ust.KosulKodu, document);
    if (!engine.FKosulMas.CirodaKullan)
        return;
    // The other documents are read once for the whole loop.
    const TKosul::TReadTogether together(engine, LinesOf(document));
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (MayTakeTurnover(document, *line))
            *line = AskedAnew(engine, document, *line);
}

// Replaces a line only where the budget offers something else than noted, so corrections to other
// lines reach it and unaffected lines keep their terms. True means that at least one line was
// replaced.
bool FollowTurnover(TKosul& engine, TGnlFat& document)
{
    bool changed = false;
    const TKosul::TReadTogether together(engine, LinesOf(document));
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (!line->BudgetOffer)
            continue;
        const TGnlKalem anew = AskedAnew(engine, document, *line);
        if (anew.BudgetOffer == line->BudgetOffer)
            continue;
        *line = anew;
        changed = true;
    }
    return changed;
}
