// The demo company's dispatch order goes out in parts: one truck has left with its waybill, another one is loaded and
// waits for its papers, and the rest is still to be loaded.
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/dispatch/engine/open_dispatches.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/risk.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/document/kind_rules.h"

// Half of what is left of every dispatch order, or all of the named one.
static std::vector<int> Load(const QString& truck, const QString& driver, const QString& whole = {})
{
    TShippingOrder loading(stYukleme, GetFatParam(afSSip));
    loading.Open(loading.NextNumber(loading.Prm.FATURADA_SERI_VARMI == 'E' ? 'Y' : '0'));
    loading.Ust.KAMYONNO = truck;
    loading.Ust.SOFORISIM = driver;
    std::vector<int> keys;
    const TOpenList<TOpenDispatchLine> dispatched = ListOpenDispatchLines({}, TOpenOrderSort::ByLine, {});
    for (const auto& open : dispatched.rows)
        if (whole.isEmpty() || open->FisNo == whole)
            keys.push_back(loading.SaveLine({.SIPNO = open->FisNo,
                .SIPKONT = open->Sira,
                .DEPO = open->DepoKodu,
                .MIKTAR = std::ceil(open->Unloaded() / (whole.isEmpty() ? 2 : 1))}));
    loading.Complete();
    return keys;
}

QString DispatchOrder(const QString& order)
{
    TShippingOrder dispatch(stSevk, GetFatParam(afSSip));
    const QString number = dispatch.NextNumber(dispatch.Prm.FATURADA_SERI_VARMI == 'E' ? 'S' : '0');
    dispatch.Open(number);
    TRiskListesi noRisk({}, dispatch.Prm, stSevk);
    dispatch.AddLines(LinesOfOrders({order}, nullptr), noRisk);
    dispatch.Complete();
    return number;
}

void ShipWholeOrder(const QString& order, const QString& waybill)
{
    const ProgramScope program(1, 61);
    MakeDocumentsOfLoadings(Load("34 KRV 202", "Ayşe Yıldız", DispatchOrder(order)),
        {.kind = afSIrs, .number = waybill, .date = Today(), .postingDate = Today()});
}

void AddDemoLoadings()
{
    const ProgramScope program(1, 61);
    MakeDocumentsOfLoadings(Load("34 KRV 202", "Murat Kaya"),
        {.kind = afSIrs, .number = "R00000000000005", .date = Today(), .postingDate = Today()});
    Load("34 KRV 101", "Hasan Demir");
}
