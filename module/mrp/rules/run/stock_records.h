// How stocks are planned and who supplies them, out of their cards and the terms of suppliers.
#pragma once
#include "module/mrp/rules/params/plan_records.h"
#include "module/mrp/rules/run/input.h"
#include <optional>
#include <unordered_set>

namespace mrp {

class TStokKayitlari {
public:
    explicit TStokKayitlari(const TGirdiKaynagi& Kaynak);
    // None: it is not planned. Balances and open documents are still missing.
    std::optional<TStokMas> Kur(TStockKey Stok);

private:
    const TCariStokRecord* Newest(TStockKey stock, TTextId supplier) const;
    TStockKey WithTerms(TStockKey stock) const;
    std::vector<TStokCari> Suppliers(TStockKey stock, const TEsnStmasRecord& card);
    TStokCari Entry(const TCariStokRecord* ofStock, TStockKey stock, TTextId supplier, bool isProduct) const;

    TPlanKayitlariEngine records;
    const TTextIds& ids;
    const bool byCapacity, fallsBack;
    const TTextId family;
    std::unordered_set<TTextId> customers;  // whose terms say how they are supplied themselves
};

// SATICISECMEYONTEMI K: suppliers get what they can deliver, else their shares.
bool KapasiteyeGoreMi();

}  // namespace mrp
