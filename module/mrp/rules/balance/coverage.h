// What covers each need of one stock in the last run of material planning: what lay in the depots, open documents, and
// those that the run proposes. Earlier needs take first.
#pragma once
#include "module/mrp/rules/balance/order_balance.h"
#include "module/mrp/rules/params/plants.h"
#include "module/mrp/rules/run/open_documents.h"
#include <deque>

namespace mrp {

class TStokKarsilama {
public:
    // Days and documents ascend. The days say how much of the documents has counted: some may have changed since.
    TStokKarsilama(
        std::span<const TMRP> Gunler, std::span<const TAcikBelgeSatiri> Belgeler, std::span<const TMrpSip> Oneriler);
    const TMRPSipProcessData* Ihtiyac(QDate Gun) const;  // null: nothing is needed on that day

private:
    struct TKaynak {
        TBaglantiBaseDataRec link;
        double left = 0;
        bool isNew = false;  // nobody has used it yet
    };
    using TKaynaklar = std::vector<TKaynak>;

    TKaynak Document(TBelgeTipi kind, TTextId number, QDate due, double quantity);
    void AddOpen(TBelgeTipi kind, double quantity, std::span<const TAcikBelgeSatiri> due, TKaynaklar& sources);
    TKaynaklar Proposed(const TMRP& day, std::span<const TMrpSip> proposals);
    static double Take(TMRPSipProcessData& need, TKaynaklar& sources, double quantity);

    std::deque<TMRPSipProcessData> needs;
    std::deque<TSonucMRPProcessBaseData> documents;  // of the links; they know their numbers
    int proposed = 0;
};

// Of the factory's last run; the codes of documents and suppliers join "ids".
std::unique_ptr<TStokKarsilama> KarsilamaOku(
    const TMRPPlants& Fabrikalar, const QString& FabrikaKodu, TStockKey Stok, TTextIds& ids);

}  // namespace mrp
