// A waybill that another program wrote into the API tables TBLEIRSMAS, TBLEIRSKALEM and TBLEIRSNOTES.
#pragma once
#include "module/edoc/engine/parties/parties.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/kinds.h"
struct TDesignData;

struct TEIrsaliyeUst {
    int IncKeyNo = 0;
    QString FatirsNo, CariKod;
    QDateTime Tarih;
    int DovizTip = 0;
    double GenelToplam = 0;
    TPartyCard Cust;       // the columns CUST_CARI_...
    TEIrsEkBilgiler Ship;  // the columns SHIP_...: vehicle, drivers, carrier, despatch date
};

struct TEIrsaliyeKalem {
    int Sira = 0;
    QString StokKodu, StokAdi, OlcuBr;
    double Stra_GCMik = 0, Stra_BF = 0;  // quantity and price
    QString SiparisNo;                   // the order, with its date and line
    QDateTime SiparisTarih;
    int SipKont = 0;
};

struct TEIrsaliyeNote {
    QString Description, Note;
};

struct TGnlEIrsaliye {
    explicit TGnlEIrsaliye(TAltFat kind = afSIrs) : Altfat(kind) {}
    bool BulveGetir(int incKeyNo);   // false: no such waybill of this kind
    TDesignData DesignData() const;  // what a print design sees of it

    TAltFat Altfat;
    TEIrsaliyeUst UstBilgiler;
    std::vector<TEIrsaliyeKalem> Kalemler;
    std::vector<TEIrsaliyeNote> Notes;
};
