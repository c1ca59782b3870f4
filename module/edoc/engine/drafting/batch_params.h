// What a bulk run of e-documents was asked for: which documents, and what becomes of them. The criteria screens fill
// it; lists and scheduled tasks work by it.
#pragma once
#include "module/invoice/document/links/edocument_records.h"

enum TEFatBelgeTip : uint8_t { efYurtici, efIhracKayitli, efIhracat };  // domestic, sold to an exporter, exported
enum TEIrsFlag : uint8_t {
    eiIrs,           // sales waybill
    eiDAT,           // transfer between depots
    eiAmbarC,        // issue slip
    eiLokalDepo,     // transfer to a local depot
    eiIhracKayitli,  // sales waybill to an exporter
    eiIhracat        // export waybill
};
enum TEArsivBelgeTip : uint8_t { eaNormal, eaGIB };  // through the integrator, or through the authority's portal

struct TBatchEDocParams {
    TEBelge EDocType = ebEFatura;  // e-invoices, e-archive invoices or e-waybills

    // Which documents. An empty bound does not bind.
    QDateTime BasTarihi{}, BitTarihi{};
    QString BasCariKod{}, BitCariKod{}, BasBelgeNo{}, BitBelgeNo{}, BasProjeKodu{}, BitProjeKodu{};
    QString Kod1{}, Kod2{}, CariGrupKodu{};
    Numbered<QString, 5> BasCariKodlar{}, BitCariKodlar{};  // of the customer's five report codes
    bool SubelerDahil = false;                              // of all branches
    bool MuhtelifFaturaGelsin = false;                      // also those made out to customers without a card
    bool ApiAratabloMu = false;                             // what other programs handed in, whatever the bounds say
    TEFatBelgeTip EFatBelgeTip = efYurtici;
    bool DisTicaretModulunden = false;  // exports come from proformas
    TEIrsFlag EIrsBelgeTip = eiIrs;
    bool FaturalanmisIrsaliyeler = false;  // waybills that are invoiced already
    TEArsivBelgeTip EArsivBelgeTip = eaNormal;
    bool InternetTipliFatura = false;  // sold over the internet
    bool YurtDisiBelge = false;        // sold abroad
    QStringList SeriList{};            // the series of e-archive invoices: GetEDocumentSeriesList

    // What they are to become
    int DizaynNo = -1;              // as TDesignChoice::Number
    bool CariDizaynKullan = false;  // the design of the customer's card
    bool DovizliDegerBas = false;   // amounts in the document's currency
    bool SatirdaIskDikkatAlma = false, EklentilerDahil = false, SiparisBas = false, EkMaliyetDagit = false;
    bool BedelsizIhracat = false, KalemlerKumule = false, TeslimCari = false, SigaraFaturasi = false;
    bool FiyatBilgiBas = false, GonderimSekliEPosta = false, TeknolojiDestek = false;
    bool NotForCustom = false;   // exports that are not declared to the customs
    int OzelKumulasyonTipi = 0;  // how like lines are merged: 0 FOB, 1 CIF
};

TAltFat SourceKindOf(const TBatchEDocParams& params);  // the kind of the documents
inline bool IsDeclaredExport(const TBatchEDocParams& params)
{
    return params.EDocType == ebEFatura && params.EFatBelgeTip == efIhracat && !params.NotForCustom;
}
