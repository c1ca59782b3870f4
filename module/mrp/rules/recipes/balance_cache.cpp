/*
 * Keeps a balance for each material, variant and depot while a recipe is worked out. The first
 * question for a key reads it through ReadProductBalance, which depot transfers override;
 * afterwards the entry in memory answers. Bookings change that entry alone, so a line sees what
 * earlier ones left.
 */
#include "module/mrp/rules/recipes/balance_cache.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/mrp/rules/production/balance.h"
#include "module/mrp/rules/production/parameters.h"
#include "module/stock/balance.h"

void TBalanceCache::Expect(const std::vector<std::pair<QString, QString>>& materials, const std::vector<int>& depots)
{
    // Keys that are known are not read again, since a fresh read would undo what was booked on
    // them. The set drops duplicates.
    std::set<TKey> unknown;
    for (const auto& [stock, variant] : materials)
        for (const int depot : depots)
            if (const TKey key{UpperCaseForDB(stock), UpperCaseForDB(variant), depot}; !balances.contains(key))
                unknown.insert(key);
    if (!unknown.empty())
        Read({unknown.begin(), unknown.end()});
}

void TBalanceCache::Read(const std::vector<TKey>& keys)
{
    const std::vector<double> quantities = ReadProductBalance(keys);
    std::vector<TStokYapKod> watched;
    // With the control off watched stays empty, and the loop below must then not index limits.
    if (Parameter.UskAsgariLimitKontrol)
        for (const TKey& key : keys)
            watched.push_back({key.stock, key.variant});
    const std::vector<double> limits = GetAsgariStoklar(watched);
    for (size_t i = 0; i < keys.size(); i++)
        balances[keys[i]] = {quantities[i], watched.empty() ? 0 : limits[i]};
}

TProductBalance& TBalanceCache::Entry(const QString& stock, const QString& variant, int depot)
{
    // Without the capitals ham1 and HAM1 would each have a balance of their own.
    const TKey key{UpperCaseForDB(stock), UpperCaseForDB(variant), depot};
    if (!balances.contains(key))
        Read({key});
    return balances[key];
}

TProductBalance& TBalanceCache::Entry(const TReceteKalem& line)
{
    return Entry(line.BalanceKod(), line.HamYapKod, line.SarfDepo);
}

double TBalanceCache::GetBalanceByDepoCode(const QString& HamKod, const QString& YapKod, int DepoKod)
{
    return Entry(HamKod, YapKod, DepoKod).Quantity;
}

void TBalanceCache::SetProductBalanceManual(
    const QString& MamulKodu, const QString& MamYapKod, int DepoKodu, double PrBalance)
{
    Entry(MamulKodu, MamYapKod, DepoKodu).Quantity = PrBalance;
}

// On the day of the voucher, where the company looks back; else as it is now.
std::vector<double> TBalanceCache::ReadProductBalance(const std::vector<TKey>& keys)
{
    const bool asOfDay = InitUrmPar().USKdaTarihselBakiyeyeBakilsin && Parameter.Tarih.isValid();
    std::map<int, std::vector<size_t>> byDepot;
    // Depots 91, 92, 91 give 91 the places 0 and 2 and 92 the place 1, so one call serves a depot
    // and its results find their way back.
    for (size_t i = 0; i < keys.size(); i++)
        byDepot[keys[i].depot].push_back(i);
    std::vector<double> quantities(keys.size());
    for (const auto& [depot, places] : byDepot) {
        std::vector<TStokYapKod> stocks;
        for (const size_t place : places)
            stocks.push_back({keys[place].stock, keys[place].variant});
        // With htTumDepolar no single depot is asked for, whatever the key says.
        const std::vector<double> found = GetUretimStokBakiyeleri(stocks,
            {.Hareketlerden = asOfDay,
                .BitTar = asOfDay ? Parameter.Tarih : QDateTime(),
                .DepoKodu = Parameter.HangiDepo == htTumDepolar ? 0 : depot,
                .IsEmriNo = Parameter.Sthar_SipNo});
        for (size_t i = 0; i < places.size(); i++)
            quantities[places[i]] = found[i];
    }
    return quantities;
}

std::vector<double> TDATBalanceCache::ReadProductBalance(const std::vector<TKey>& keys)
{
    // Read pairs results with keys by index, so the questions must keep the order of the keys.
    std::vector<TBakiyeSorgusu> questions;
    for (const TKey& key : keys)
        questions.push_back({.StokKod = key.stock, .YapKod = key.variant, .SubeKod = branch, .DepoKod = key.depot});
    TXQuery query;
    return StokBakiyeleriGetir(query, questions);
}
