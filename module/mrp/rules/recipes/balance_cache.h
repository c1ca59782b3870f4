// What is left of materials while a recipe is fetched: each line takes its part, and the next one sees the rest.
#pragma once
#include "module/mrp/rules/recipes/recipe_item.h"

struct TProductBalance {
    double Quantity = 0, MinimumQuantity = 0;
};

class TBalanceCache {  // of a production voucher
public:
    struct TKey {
        QString stock, variant;  // in capitals
        int depot = 0;
        bool operator<(const TKey& other) const
        {
            return std::tie(stock, variant, depot) < std::tie(other.stock, other.variant, other.depot);
        }
    };
    explicit TBalanceCache(const TUretimBaseParam& Prm) : Parameter(Prm) {}
    virtual ~TBalanceCache() = default;

    // Reads them at once. What nobody announced is read when it is asked for.
    void Expect(const std::vector<std::pair<QString, QString>>& materials, const std::vector<int>& depots);

    double GetBalance(const TReceteKalem& Recete) { return Entry(Recete).Quantity; }
    double GetMinimumStockBalance(const TReceteKalem& Recete) { return Entry(Recete).MinimumQuantity; }
    double GetBalanceByDepoCode(const QString& HamKod, const QString& YapKod, int DepoKod);
    void UpdateProductBalance(const TReceteKalem& Recete) { Entry(Recete).Quantity += Recete.GetCurrentBalance(); }
    void RollbackProductBalance(const TReceteKalem& Recete) { Entry(Recete).Quantity += Recete.SarfMiktari; }
    void UpdateProductBalanceManual(const TReceteKalem& Recete, double Miktar) { Entry(Recete).Quantity += Miktar; }
    void SetProductBalanceManual(const QString& MamulKodu, const QString& MamYapKod, int DepoKodu, double PrBalance);

protected:
    virtual std::vector<double> ReadProductBalance(const std::vector<TKey>& keys);  // in their order
    const TUretimBaseParam& Parameter;

private:
    TProductBalance& Entry(const TReceteKalem& line);
    TProductBalance& Entry(const QString& stock, const QString& variant, int depot);
    void Read(const std::vector<TKey>& keys);
    std::map<TKey, TProductBalance> balances;
};

// Of a depot transfer: what the depot has in the branch, or its pool of depots together.
class TDATBalanceCache : public TBalanceCache {
public:
    explicit TDATBalanceCache(const TDATReceteParam& Prm) : TBalanceCache(Prm), branch(Prm.UstSubeKodu) {}

protected:
    std::vector<double> ReadProductBalance(const std::vector<TKey>& keys) override;

private:
    const int branch;
};
