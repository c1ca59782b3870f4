// The demo company's dispatch order goes out in parts: one truck has left with its waybill, another one is loaded and
// waits for its papers, and the rest is still to be loaded.
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/dispatch/engine/open_dispatches.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/document/kind_rules.h"

static std::vector<int> LoadHalfOfTheRest(const QString& truck, const QString& driver)
{
    TShippingOrder loading(stYukleme, GetFatParam(afSSip));
    loading.Open(loading.NextNumber(loading.Prm.FATURADA_SERI_VARMI == 'E' ? 'Y' : '0'));
    loading.Ust.KAMYONNO = truck;
    loading.Ust.SOFORISIM = driver;
    std::vector<int> keys;
    const TOpenList<TOpenDispatchLine> dispatched = ListOpenDispatchLines({}, TOpenOrderSort::ByLine, {});
    for (const auto& open : dispatched.rows)
        keys.push_back(loading.SaveLine({.SIPNO = open->FisNo,
            .SIPKONT = open->Sira,
            .DEPO = open->DepoKodu,
            .MIKTAR = std::ceil(open->Unloaded() / 2)}));
    loading.Complete();
    return keys;
}

void AddDemoLoadings()
{
    const ProgramScope program(1, 61);
    MakeDocumentsOfLoadings(LoadHalfOfTheRest("34 KRV 202", "Murat Kaya"),
        {.kind = afSIrs, .number = "R00000000000005", .date = Today(), .postingDate = Today()});
    LoadHalfOfTheRest("34 KRV 101", "Hasan Demir");
}
