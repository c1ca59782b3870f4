#include "module/invoice/document/conversion/waybill_rest.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/source_parts.h"

void CalculateOpenPart(TGnlFat& waybill)
{
    const TUstBilgiler whole = waybill.Ust;
    TSourceParts rest(waybill, whole.FtIrSip);
    rest.Read(waybill.FGnlKalemler.KlmList(), HasCosts(whole));
    for (const TGnlKalemPtr& line : waybill.FGnlKalemler.KlmList())
        rest.TakeLine(*line, line->IncKeyNo);
    rest.GiveCosts(waybill.Ust);
    waybill.ToplamOlustur(false, false, nullptr);
    RenewRounding(waybill, whole);
}
