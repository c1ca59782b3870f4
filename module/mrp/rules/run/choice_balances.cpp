/*
 * Replays the netting of single stocks up to the day of a choice, to tell what is left of them.
 * Kalan and Kullan both go through Today, which sets up a stock when it is first asked for and
 * closes its days in turn. GuneGec has to set the day before either is called.
 */
#include "module/mrp/rules/run/choice_balances.h"

namespace mrp {

TSecimBakiyeleri::TSecimBakiyeleri(
    const TGirdi& Girdi, const TSaticiSecimi& Saticilar, const TIhtiyacListesi& Ihtiyaclar)
    : input(Girdi), suppliers(Saticilar), needs(Ihtiyaclar)
{}

TSecimBakiyeleri::TStock& TSecimBakiyeleri::Today(int asked)
{
    const int index = PlanStogu(input, asked);
    auto found = stocks.find(index);
    if (found == stocks.end()) {
        // Read once for each stock: what is chosen later comes in through Kullan.
        auto known = needs.Al(index);
        const bool fromDepot = input.Ayarlar.BakiyeKontrol || DepodanBaslar(known);
        found = stocks
                    .emplace(index,
                        TStock{std::move(known), 0,
                            TStokNetleme(input.Stoklar[size_t(index)], fromDepot, input.Ayarlar, suppliers)})
                    .first;
    }
    TStock& stock = found->second;
    const auto close = [&] {
        TMRP row = stock.netting.Devir(stock.day);
        stock.netting.Kapat(row, stock.netting.Karsila(row, stock.needed));
        stock.needed = {};
    };
    // Days on which it is needed pass by as they will be netted, up to today.
    while (stock.day != today) {
        if (stock.day.isValid())
            close();
        // With needs on 3 and 5 May and today on 9 May, the stock passes through 3, 5 and 9.
        const bool earlier = stock.next < stock.needs.size() && stock.needs[stock.next].Gun < today;
        stock.day = earlier ? stock.needs[stock.next].Gun : today;
        for (; stock.next < stock.needs.size() && stock.needs[stock.next].Gun == stock.day; stock.next++)
            stock.needed.Ekle(stock.needs[stock.next].Miktar, stock.needs[stock.next].StoktanDus);
    }
    return stock;
}

double TSecimBakiyeleri::Kalan(int Stok)
{
    const TStock& stock = Today(Stok);
    const TMRP day = stock.netting.Devir(today);
    // With 30 there or to come and 12 needed, 4 of them Stoksuz, 22 are left.
    return day.DevStok + day.DevSip + day.DevIsEm - (stock.needed.Miktar - stock.needed.Stoksuz);
}

void TSecimBakiyeleri::Kullan(int Stok, double Miktar) { Today(Stok).needed.Ekle(Miktar, true); }

}  // namespace mrp
