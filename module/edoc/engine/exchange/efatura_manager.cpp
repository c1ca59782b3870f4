#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/edoc/engine/despatch/despatch.h"

TEfaturaManager::TEfaturaManager()
{
    SiparisBas = true;
    TevkifatGenel = GetCachedParamQuery(PRM_EFAT)->Integer("EFATTEVKOD");
    TevkifatGenelArsiv = GetCachedParamQuery(PRM_EARSIV)->Integer("EFATTEVKOD");
}

TEDocStore TEfaturaManager::Store(int apiKey)
{
    return [this, apiKey](TBuiltDocument& built) { return PrepareXml(built, *this, apiKey); };
}

QByteArray TEfaturaManager::FaturaToEfatura(const QString& fatirsNo, int sube_kodu)
{
    return Convert(fatirsNo, Store(), sube_kodu);
}

QByteArray TEfaturaManager::IrsaliyeToEFatura(int incKeyNo)
{
    return ConvertApiWaybill(incKeyNo, Codes, Store(incKeyNo));
}

bool CreateEDocumentsInThread()
{
    return !ReadSettingBool("THREAD", "EBELGEOLUSTUR") && !ReadSettingBool("EFATURA", "EFATAPIDIZAYNSOR");
}
