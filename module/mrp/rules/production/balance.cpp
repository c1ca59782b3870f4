/*
 * Tells how much of each asked stock production has at hand: what stands in its depots less what
 * is reserved for others, or only what is still reserved for the work order.
 * GetUretimStokBakiyeleri makes one ProductionBalance per question, and Answer leads it through
 * its steps. The parameters come first, since the mode they set decides whether reservations count
 * and whether depots are looked at. Each statement covers all stocks at once; its sums are kept by
 * stock and variant and then matched to the asked stocks. GetAsgariStoklar stands apart and takes
 * minimum stocks from the planning terms.
 */
#include "module/mrp/rules/production/balance.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/mrp/rules/params/plan_records.h"
#include "module/mrp/rules/params/plants.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/production/parameters.h"
#include <algorithm>
#include <map>

namespace {
class ProductionBalance {
public:
    ProductionBalance(const std::vector<TStokYapKod>& stocks, const TUretimBakiyeSorgusu& question);
    std::vector<double> Answer();

private:
    using TAmounts = std::map<std::pair<QString, QString>, long double>;  // stock and variant
    void ReadParameters();
    void ReadPlaces();
    bool CountsReservations();
    TAmounts Sum(const QString& statement);
    TAmounts OpenReservations();
    TAmounts There();
    SqlPiece Place(bool ofTotals) const;  // the condition of branches and depots
    double Of(const TAmounts& amounts, const TStokYapKod& stock) const;

    // References to what the caller gave; both must outlive the object.
    const std::vector<TStokYapKod>& stocks;
    const TUretimBakiyeSorgusu& question;
    TXQuery query;
    db::Cell codes;  // of all stocks: $1 of the statements
    // Stays 'H', without any reservations, when another company has no row of parameters.
    QChar mode = 'H';
    bool withTransit = false, byPlaces = false;
    TMRPSubeDepoParams places;  // of production
};
}

ProductionBalance::ProductionBalance(const std::vector<TStokYapKod>& given, const TUretimBakiyeSorgusu& asked)
    : stocks(given), question(asked)
{
    // Must come before the first statement, as parameters, factories and quantities are all read
    // through this query.
    if (!question.Sirket.isEmpty())
        query.SwitchMultiLogin(question.Sirket);
    query.PacketSize = 0;
    QStringList all;
    for (const TStokYapKod& stock : stocks)
        all += stock.StokKodu;
    // A stock asked for in several variants is sent once; Of tells the variants apart later.
    all.removeDuplicates();
    codes = ArrayCell(all);
}

static const TSpecialParam transfersNeedApproval{
    "URETIM", "BAKIYEDE_DAT_ONAYINA_BAK", 44106, "Transfers that wait for their approval are no part"};

// For the session's company the parameters come from InitUrmPar; for another one they are read
// from its own table. Quantities in transit count only if neither the company's setting nor the
// special parameter makes transfers wait for approval.
void ProductionBalance::ReadParameters()
{
    bool transfersWait = false;
    if (question.Sirket.isEmpty()) {
        const TUrmPar par = InitUrmPar();
        mode = par.USKdaIsEmrineAitMalzemelerinBakiyeTakibiChr;
        transfersWait = par.DAT_TRANSFER_ONAYI;
    } else if (query.RecSQL("select usk_isemribaktakip, dat_transfer_onayi from urmpar")) {
        mode = FirstCharOrDefault(query.Fields(0).AsString());
        transfersWait = query.Fields(1).AsString() == "E";
    }
    withTransit = !transfersWait && !transfersNeedApproval.IsOn();
}

// Of a factory, when the company tells factories apart; else of all production.
void ProductionBalance::ReadPlaces()
{
    // Through the query's connection, so that the factories are those of the asked company.
    const TMRPPlants plants = TMRPPlants::Load(query.DataBase());
    const bool ofOne = plants.IsPlantFilterActive(question.FabrikaKodu);
    places = ofOne ? plants.FindIt(question.FabrikaKodu) : plants.OfAll();
    // A single depot outside production turns the places off: with production depots 10 and 20 and
    // a question for 30, Place asks for depot 30 alone. This does not apply when one factory is
    // asked for, whose places then go before the asked depots.
    const bool elsewhere = question.DepoKodu > 0 && !std::ranges::count(places.depots, question.DepoKodu);
    byPlaces = ofOne || (question.UretimYerleri && !elsewhere);
}

// An empty list would give "TRUE" and so all depots; callers pass only lists with entries.
static QString AmongDepots(const std::vector<int>& depots)
{
    return TMRPSubeDepoParams{{}, depots}.DepoListSQL("depo_kodu").text;
}

// Row 0 of the totals holds all depots of a branch. A depot that belongs to one of the branches counts once.
SqlPiece ProductionBalance::Place(bool ofTotals) const
{
    // The totals need row 0 alone for a whole branch; with the rows of its depots added, each
    // quantity would count twice. Movements have no such row, so nothing is added for them.
    const QString wholeBranch = ofTotals ? " and depo_kodu = 0" : "", session = query.WhereXValue() + wholeBranch;
    // The list of depots goes before the single depot, and that before the session's own
    // condition.
    if (!byPlaces)
        return {!question.Depolar.empty() ? AmongDepots(question.Depolar)
                : question.DepoKodu       ? AmongDepots({question.DepoKodu})
                                          : session};
    if (places.branches.empty())
        return {places.depots.empty() ? session : AmongDepots(places.depots)};
    const QString branches = places.SubeListSQL("sube_kodu").text;
    // With branch 1 and depot 10 the totals get "(sube_kodu IN (1) and depo_kodu = 0 or depo_kodu
    // IN (10) and not sube_kodu IN (1))". "And" binds tighter than "or", and the last part drops
    // depot 10 where row 0 of branch 1 already holds it.
    return {places.depots.empty()
            ? branches + wholeBranch
            : '(' + branches + wholeBranch + " or " + AmongDepots(places.depots) + " and not " + branches + ')'};
}

// Expects stock, variant and quantity in this order, since the reader goes on by one column with
// each call.
ProductionBalance::TAmounts ProductionBalance::Sum(const QString& statement)
{
    TAmounts amounts;
    const auto result = query.DataBase().run(statement.toStdString(), {codes});
    for (TRowReader row(*result); row.Next();) {
        const QString stock = UpperCaseForDB(row.Text()), variant = row.Text();
        // Adds instead of setting, because stock codes that differ only in case meet under one
        // key.
        amounts[{stock, variant}] += row.Number();
    }
    return amounts;
}

static const TSpecialParam reservedWithoutOrder{
    "URETIM", "SUSK_REZERVEKONTROL_ISEMRIBOS", 44107, "Issues without a work order leave what is reserved for others"};

// Reservations count for a work order, and without one where the company wants the free quantity; not for products
// whose reservations nobody follows.
bool ProductionBalance::CountsReservations()
{
    if (question.IsEmriNo.isEmpty())
        return mode == 'M' && reservedWithoutOrder.IsOn();
    // Only the newest of the product's own terms decides. Without such terms the reservations
    // count. Fields is reached only after a row was found.
    return (mode == 'E' || mode == 'M')
        && (!query.RecSQL(Sql("select c.rezerv_bak_takip from caristok c join isemri i on i.stok_kodu = c.stok_kodu"
                              " and coalesce(i.yapkod,'') = coalesce(c.yapkod,'')"
                              " where i.isemrino = %1 and c.cari_kod is null order by c.bastar desc nulls last limit 1",
                question.IsEmriNo))
            || query.Fields(0).AsString() == "E");
}

// In mode E those of the work order, in mode M those of all others. Nobody counts insignificant materials.
ProductionBalance::TAmounts ProductionBalance::OpenReservations()
{
    const QString depots = !question.Depolar.empty() ? AmongDepots(question.Depolar)
        : question.DepoKodu                          ? AmongDepots({question.DepoKodu})
                                                     : "true";
    // What is still open of one reservation. The statement cuts it at 0 row by row: 10 reserved, 2
    // on the way and 15 issued give -3, which must not lessen the other reservations.
    const QString open = "coalesce(r.rezerve_miktar,0) + coalesce(r.yoldaki_miktar,0) - coalesce(r.uretim_miktari,0)"
                         " - coalesce(r.cikis_miktari,0)";
    return Sum(
        Sql("select r.stok_kodu, coalesce(r.yapkod,''), sum(greatest(%1, 0)) from isemristokbakiye r"
            " where r.stok_kodu = any($1::text[]) and r.isemri_no %2 %3 and %4 and coalesce((select c.onemsiz_stok "
            "from caristok c"
            " where c.stok_kodu = r.stok_kodu and coalesce(c.yapkod,'') = coalesce(r.yapkod,'') and c.cari_kod is null"
            " order by c.bastar desc nulls last limit 1),'H') <> 'E' group by 1, 2",
            SqlPiece{open}, SqlPiece{mode == 'M' ? "<>" : "="}, question.IsEmriNo, SqlPiece{depots}));
}

// Quantities on their way between depots stand in EXPORTMIK of the movements.
ProductionBalance::TAmounts ProductionBalance::There()
{
    // The totals lack what is on its way, so beside them only EXPORTMIK is taken from the
    // movements. When movements alone answer, they must bring the quantity itself, too.
    const char* const moved = question.Hareketlerden
        ? (withTransit ? "coalesce(sthar_gcmik,0) + coalesce(exportmik,0)" : "coalesce(sthar_gcmik,0)")
        : "exportmik";
    QString movements = Sql("select stok_kodu, coalesce(yapkod,'') yapkod, case sthar_gckod when 'G' then 1 else -1 end"
                            " * (%1) miktar from tblsthar where stok_kodu = any($1::text[]) and %2",
        SqlPiece{moved}, Place(false));
    // The days limit only this way of asking, both ends included; the totals below know no days.
    if (question.Hareketlerden) {
        if (question.BasTar.isValid())
            movements += Sql(" and sthar_tarih >= %1", question.BasTar);
        if (question.BitTar.isValid())
            movements += Sql(" and sthar_tarih <= %1", question.BitTar);
        return Sum("select stok_kodu, yapkod, sum(miktar) from (" + movements + ") m group by 1, 2");
    }
    const QString totals = Sql("select stok_kodu, coalesce(yapkod,'') yapkod, top_giris_mik - top_cikis_mik miktar"
                               " from tblstokph where stok_kodu = any($1::text[]) and %1",
        Place(true));
    // "Union all" is needed: a plain union would merge equal rows and lose their quantities.
    return Sum("select stok_kodu, yapkod, sum(miktar) from (" + totals
        + (withTransit ? " union all " + movements + " and exportmik <> 0" : QString()) + ") m group by 1, 2");
}

// Without a variant all variants of the stock are added: with V1 at 3 and V2 at 4 the stock gives
// 7, and V2 alone 4. The map is sorted by stock first, so the loop starts at the stock's first
// entry and stops at the next stock. A stock without entries gives 0.
double ProductionBalance::Of(const TAmounts& amounts, const TStokYapKod& stock) const
{
    const QString code = UpperCaseForDB(stock.StokKodu), variant = stock.YapKod.trimmed();
    long double sum = 0;
    for (auto row = amounts.lower_bound({code, QString()}); row != amounts.end() && row->first.first == code; ++row)
        if (variant.isEmpty() || row->first.second == variant)
            sum += row->second;
    return double(sum);
}

std::vector<double> ProductionBalance::Answer()
{
    std::vector<double> answer;
    if (stocks.empty())
        return answer;
    ReadParameters();
    const bool reservations = CountsReservations();
    const TAmounts reserved = reservations ? OpenReservations() : TAmounts();
    // In mode E a work order may use just what is reserved for it, so the depots are not read at
    // all. Without a work order this mode counts no reservations and answers with what is there.
    const bool onlyReserved = reservations && mode == 'E';
    if (!onlyReserved)
        ReadPlaces();
    const TAmounts there = onlyReserved ? TAmounts() : There();
    // One value per asked stock, in the same order. 10 there and 4 reserved for others leave 6;
    // the result may fall below 0. Where reservations do not count, "reserved" is empty and takes
    // off nothing.
    for (const TStokYapKod& stock : stocks)
        answer.push_back(onlyReserved ? Of(reserved, stock) : Of(there, stock) - Of(reserved, stock));
    return answer;
}

std::vector<double> GetUretimStokBakiyeleri(const std::vector<TStokYapKod>& Stoklar, const TUretimBakiyeSorgusu& Sorgu)
{
    return ProductionBalance(Stoklar, Sorgu).Answer();
}

// Gives one limit per stock in the given order, all 0 while the parameter is off.
std::vector<double> GetAsgariStoklar(const std::vector<TStokYapKod>& Stoklar)
{
    std::vector<double> limits(Stoklar.size());
    if (Stoklar.empty() || !GetCachedParamQuery(PRM_URETIM)->IsOn("USK_ASGARI_STOK_KONTROL"))
        return limits;
    QStringList codes;
    for (const TStokYapKod& stock : Stoklar)
        codes += stock.StokKodu;
    codes.removeDuplicates();
    // Declared before the records, which need it as long as they live.
    TTextIds ids;
    const TPlanKayitlariEngine records(ids, false, codes);
    // Codes must go through the same "ids" as the records, or the keys would not match. No day is
    // given, so the newest terms decide.
    for (size_t i = 0; i < limits.size(); i++)
        limits[i] = records.Limit(
            {ids.Of(Stoklar[i].StokKodu), ids.Of(Stoklar[i].YapKod)}, &TCariStokRecord::ASGARI_STOK);
    return limits;
}
