#include "module/costing/rules/distribution/returns.h"
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/invoice/document/kind_rules.h"

std::vector<THizmetSthar> PrimIadeHareketleri(const QString& document, const QString& customer, QChar kind)
{
    const std::vector<int> keys = THizmetMaliyetMas::GetIadeStokHareketList(
        document, customer, FindAltFatByCode(kind, {}, false));
    if (keys.empty())
        return {};
    std::vector<THizmetSthar> returns;
    for (TMaliyetFisSthar& movement : DagitimHareketleri({"H.STHAR_INCKEYNO In (" + MovementList(keys) + ")"}))
        returns.push_back(std::move(movement.HizmetSthar));
    return returns;
}

void IadeleriDus(TMaliyetFisTra& cost, const std::vector<THizmetSthar>& returns)
{
    double THizmetSthar::*const measure =
        cost.DagitimTipi == dtTutar ? &THizmetSthar::StharNetTut : &THizmetSthar::StharMiktar1;
    for (const THizmetSthar& returned : returns) {
        double rest = returned.*measure;
        for (TMaliyetFisSthar& movement : cost.Hareketler) {
            if (rest <= 0)
                break;
            THizmetSthar& target = movement.HizmetSthar;
            if (target.StSabitStokKodu != returned.StSabitStokKodu)
                continue;
            const double taken = std::min(rest, target.*measure);
            rest -= taken;
            target.*measure -= taken;
        }
    }
    cost.IadeLIFO = true;
}
