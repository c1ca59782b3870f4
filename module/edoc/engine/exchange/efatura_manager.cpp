/*
 * Connects the converters of documents with the place where drafts are stored. Each conversion
 * passes on the manager's codes or options together with a callback from Store, through which the
 * built document reaches PrepareXml. The opposite direction sets up a TIncomingImport for each
 * call, with the kind and parameters of a purchase. Options are read while converting, so set them
 * before the call.
 */
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/engine/api/api_builder.h"
#include "module/edoc/engine/despatch/despatch.h"
#include "module/edoc/engine/producer/credit_note.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"

TEfaturaManager::TEfaturaManager()
{
    SiparisBas = true;
    // The lambda reads IsEArsiv and the other options when a design is asked for, so they can
    // still be set after construction. It holds this manager's address, so a copy of the manager
    // would go on asking the first one.
    DesignNameOf = [this](const QString& customer) {
        return GetDesignName(customer, DesignTypeOf(IsEArsiv, IsEarsivInternet, Irsaliye));
    };
    TevkifatGenel = GetCachedParamQuery(PRM_EFAT)->Integer("EFATTEVKOD");
    TevkifatGenelArsiv = GetCachedParamQuery(PRM_EARSIV)->Integer("EFATTEVKOD");
}

TEDocStore TEfaturaManager::Store(int apiKey)
{
    // The callback refers to this manager, which must outlive it. Key 0 stands for a saved
    // document; the API conversions give the key of their row.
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
    // Param, when set, takes the place of the session's purchase parameters. Missing is passed by
    // address, so a caller reads the reason there after the call.
    const PARAM prm = Param ? *Param : GetFatParam(afAFat);
    return TIncomingImport{GetHataForm(), afAFat, prm, Unattended, &Missing}.EfaturaToFatura(
        envelopeId, key, supplier, isEArchive);
}

std::unique_ptr<TGnlFat> TEfaturaManager::EirsaliyeToIrsaliye(
    const QString& envelopeId, int key, const QString& supplier, TEirsMiktarFlag quantity)
{
    const PARAM prm = Param ? *Param : GetFatParam(afAIrs);
    return TIncomingImport{GetHataForm(), afAIrs, prm, Unattended, &Missing}.EirsaliyeToIrsaliye(
        envelopeId, key, supplier, quantity);
}

QByteArray TEfaturaManager::FaturaToEfatura(int incKeyNo)
{
    return ConvertApiInvoice(incKeyNo, *this, Codes, Store(incKeyNo), DizaynNo);
}

QByteArray TEfaturaManager::MustahsilToEfatura(const QString& fatirsNo)
{
    const auto designOf = [this](const QString& producer) -> TDesignChoice {
        // The lookup is kept for each producer, also when it found no design, so a long run of
        // receipts reads a card once. Without CariDizayn nothing is looked up and the name stays
        // empty.
        if (CariDizayn && !producerDesigns.contains(producer))
            producerDesigns[producer] = GetDesignName(producer, edtProducerReceipt);
        return {.Number = DizaynNo, .OfCustomer = CariDizayn, .Name = producerDesigns.value(producer)};
    };
    return ConvertProducerReceipt(fatirsNo, Codes, designOf, Store());
}

bool TGnlEFatura::ExecProcess(QString& error) const
{
    // Callers get a result instead of an exception: the text of the fault goes to error, which is
    // emptied only on success.
    try {
        TEfaturaManager manager;
        manager.EfatAPI = true;
        manager.IsEArsiv = IsEArsiv;
        manager.IsEarsivInternet = EarsivInternetBelge;
        manager.Ihracat = Ihracat();
        FaturaToEfaturaAPIUBL(*this, manager, manager.Codes, manager.Store(UstBilgiler.IncKeyNo));
        error.clear();
        return true;
    } catch (const std::exception& fault) {
        error = fault.what();
        return false;
    }
}

QString GetDesignName(const QString& customer, TEDocDesignType type)
{
    static const std::map<TEDocDesignType, const char*> columns{{edtInvoice, "efat_dznadi"},
        {edtArchive, "ears_dznadi"}, {edtArchiveInternet, "ears_int_dznadi"}, {edtWaybill, "eirs_dznadi"},
        {edtProducerReceipt, "emust_dznadi"}};
    // Descending order puts the session's branch before the common row, for example 3 before -1,
    // and the first row is the one used. A type that is not in the map makes at() raise
    // std::out_of_range.
    const CachedRows design = edoc::Read(
        QString("select dizaynno, dznadi from casabitek join dizaynsabit on dznadi = %1 "
                "where cari_kod = $1 and dizayntipi = $2 and sube_kodu in (-1, $3) order by sube_kodu desc")
            .arg(columns.at(type)),
        {customer, int(type), NeededSession().Branch()});
    return design.Found() ? design.Text("dizaynno") + ";H;" + design.Text("dznadi") : QString();
}

static const TSpecialParam edocumentsInForeground{
    "THREAD", "EBELGEOLUSTUR", 44502, "E-documents are not made in the background: the screen waits"};

bool CreateEDocumentsInThread() { return !edocumentsInForeground.IsOn() && !ApiAsksForDesign.IsOn(); }
