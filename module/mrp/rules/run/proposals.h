// The proposals of a day: who is to deliver or produce what, and for which plan line.
#pragma once
#include "module/mrp/rules/run/details.h"

namespace mrp {

class TOneriler {
public:
    TOneriler(const TGirdi& Girdi, const TSaticiSecimi& Saticilar, const TDetaylar& Detaylar);
    // "PlanPayi" of the receipts is for plan lines of the stock itself, the rest for its products.
    void Ekle(const TMRP& Gun, const TSecilenler& Secilenler, double PlanPayi, std::span<const TDetail> Detaylar);
    std::vector<TMrpSip> Al() { return std::move(proposals); }

private:
    struct TTepe {
        int line;
        int orderLine;
        double quantity;
    };
    std::vector<TTepe> Split(
        const TStokCari& supplier, std::span<const TDetail> of, bool ownOnly, double quantity) const;
    void Add(const TMrpSip& proposal, size_t firstOfDay);

    const TGirdi& input;
    const TSaticiSecimi& suppliers;
    const TDetaylar& planLines;
    std::vector<TMrpSip> proposals;
};

}  // namespace mrp
