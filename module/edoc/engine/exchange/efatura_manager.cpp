#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/edoc/engine/despatch/despatch.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"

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

std::unique_ptr<TGnlFat> TEfaturaManager::EfaturaToFatura(
    const QString& envelopeId, int key, const QString& supplier, bool isEArchive)
{
    const PARAM prm = Param ? *Param : GetFatParam(afAFat);
    return TIncomingImport{GetHataForm(), afAFat, prm, Unattended}.EfaturaToFatura(
        envelopeId, key, supplier, isEArchive);
}

std::unique_ptr<TGnlFat> TEfaturaManager::EirsaliyeToIrsaliye(
    const QString& envelopeId, int key, const QString& supplier, TEirsMiktarFlag quantity)
{
    const PARAM prm = Param ? *Param : GetFatParam(afAIrs);
    return TIncomingImport{GetHataForm(), afAIrs, prm, Unattended}.EirsaliyeToIrsaliye(
        envelopeId, key, supplier, quantity);
}

bool CreateEDocumentsInThread()
{
    return !ReadSettingBool("THREAD", "EBELGEOLUSTUR") && !ReadSettingBool("EFATURA", "EFATAPIDIZAYNSOR");
}
