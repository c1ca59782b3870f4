/*
 * Reads once, in the constructor, how customer configurations alter recipes, and answers from
 * memory afterwards. The query keeps to configurations that the plan or an open work order of the
 * given plant uses. Its rows go either to the replacements, looked up by configuration, product
 * and old part, or to the extra parts, listed by configuration and product. Nothing changes after
 * construction, so the pointers and references handed out hold as long as the engine lives.
 */
#include "module/mrp/rules/recipes/configured.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/recipes/sources.h"

// Configurations of the customer orders that are planned, or for which there are open work orders.
static SqlPiece KullanilanKonfigSorgusu(QDate BasTar, QDate BitTar, const QString& FabrikaKodu)
{
    const TMRPPlants plants = TMRPPlants::Load();
    // An invalid date leaves its side open: the condition becomes true, so the chain of ands stays
    // whole.
    const auto bound = [](const char* condition, QDate day) {
        return SqlPiece{day.isValid() ? Sql(condition, day.startOfDay()) : QString("true")};
    };
    return {Sql("select b.configmas_id from mrpplan p"
                " join configbelgelist b on b.belge_no = p.sipno and b.belge_kont = p.sipkont and b.belge_tipi = '6'"
                " where p.miktar > 0 and %1 and %2 and %3 union select b.configmas_id from isemri i"
                " join configbelgelist b on b.belge_no = i.tepesipno and b.belge_kont = i.tepesipkont"
                " and b.belge_tipi = '6' where coalesce(i.kapali, 'H') <> 'E' and %4 and %5",
        bound("p.tarih >= %1", BasTar), bound("p.tarih <= %1", BitTar), plants.PlantCondition(FabrikaKodu),
        bound("i.teslim_tarihi >= %1", BasTar), WorkOrdersOfPlant(plants, FabrikaKodu))};
}

// A line names the part that it changes as the recipe has it, or as another line has changed it before.
TConfigReceteGetirEngine::TConfigReceteGetirEngine(
    TTextIds& ids, QDate BasTar, QDate BitTar, const QString& FabrikaKodu)
{
    // eski_ham_kodu goes before ham_kodu: a line with ham_kodu A, eski_ham_kodu B and
    // yeni_ham_kodu C is filed under B and gives C. Without a yeni_ham_kodu the new part is
    // ham_kodu.
    const auto result = Database().run(Sql(
        "with t as (select *, coalesce(eski_ham_kodu, '') <> '' as eskili, coalesce(yeni_ham_kodu, '') <> '' as yenili"
        " from configtra where configmas_id in (%1))"
        " select false, configmas_id, mamul_kodu, mamyapkod, case when eskili then eski_ham_kodu else ham_kodu end as "
        "eski,"
        " case when eskili then eski_hamyapkod else hamyapkod end, case when yenili then yeni_ham_kodu else ham_kodu "
        "end,"
        " case when yenili then yeni_hamyapkod else hamyapkod end, 0 from t"
        " where coalesce(tip, '') <> 'EKP' and (eskili or coalesce(ham_kodu, '') <> '')"
        " union all select true, configmas_id, mamul_kodu, mamyapkod, null, null, yeni_ham_kodu, null, yeni_miktar "
        "from t"
        " where tip = 'EKP' and coalesce(ust_recete_id, 0) = 0 and yenili order by 1, 2, 3, 4, 5, 6, 7, 8",
        KullanilanKonfigSorgusu(BasTar, BitTar, FabrikaKodu))
                                           .toStdString());
    for (TRowReader row(*result); row.Next();) {
        const bool isExtra = row.Raw() == "t";
        const int configuration = row.Whole();
        // Braces evaluate from left to right, so code and variant are read in column order; the
        // initializer of the record relies on the same.
        const auto stock = [&] { return TStockKey{row.Code(ids), row.Code(ids)}; };
        TConfigReceteRecord record{.MAMUL = stock(), .ESK_HAM = stock(), .YEN_HAM = stock()};
        record.CONFIGMAS_ID = configuration;
        record.YeniMiktar = row.Number();
        // Of several replacements for one key try_emplace keeps the first, which the sorting by
        // eight columns settles.
        if (isExtra)
            extras[{configuration, record.MAMUL}].push_back(record);
        else
            changes.try_emplace({configuration, record.MAMUL, record.ESK_HAM}, record);
    }
}

const TConfigReceteRecord* TConfigReceteGetirEngine::getChangeRecord(
    TStockKey product, TStockKey part, int ConfigID) const
{
    const auto found = changes.find({ConfigID, product, part});
    return found == changes.end() ? nullptr : &found->second;
}

const std::vector<TConfigReceteRecord>& TConfigReceteGetirEngine::getEkParcaList(TStockKey product, int ConfigID) const
{
    // Lets a miss return a reference without adding an entry to extras.
    static const std::vector<TConfigReceteRecord> none;
    const auto found = extras.find({ConfigID, product});
    return found == extras.end() ? none : found->second;
}
