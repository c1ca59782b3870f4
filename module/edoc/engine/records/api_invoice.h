// An invoice that another program wrote into the API tables: TBLEFATMAS or TBLEARSIVMAS, and the tables below them.
#pragma once
#include "module/edoc/engine/records/profiles.h"
#include "module/invoice/document/kinds.h"
#include <QDateTime>
#include <array>
#include <vector>

struct TEFaturaUst {
    int IncKeyNo = 0, Durum = 0;
    QString FatirsNo, CariKod, CariIsim;
    QDateTime Tarih;
    int ProfileId = epBasic;
    TEFatTip EFatTip = eftAcik;
    int DovTip = 0;
    double F_Yedek2 = 0;  // what is deducted from the gross amount; in the rows of a stored document its rate
    // Payable, gross, VAT and special consumption tax: each in lira, and in the currency.
    double GenelToplam = 0, DovTutar = 0, BrutTutar = 0, DovizBrutTutar = 0, KDV = 0, DovizKDV = 0, OTV = 0,
           DovizOTV = 0;
    QString OTVtip;
    std::array<std::pair<double, double>, 7> KdvDetay{};  // rate and amount
    QString CariVergi_Numarasi, CariTCKimlikNo, CariVergi_Dairesi, CariAdres, CariIl, CariIlce;
    QString CariUlkeAdi;  // the country's code
    QString CariEposta;   // of e-archive invoices only
    QString UUID, SenderName, SenderVNo;
    int ResponseCode = 0;
    QString SiparisNum;
    QDateTime SiparisTarih;
    QString XsltPath, TaxExemptionReason, TaxExemptionReasonCode, PaymentMeansCode, DlvTermsId;

    double GetKdvDetOran(int n) const { return n < 1 ? 0 : KdvDetay.at(n - 1).first; }
    double GetKdvDetTutar(int n) const { return n < 1 ? 0 : KdvDetay.at(n - 1).second; }
};

struct TEFaturaKalem {
    int Sira = 0;
    QString StokKodu, StokAdi, OlcuBr, Aciklama, Uretici_Kodu, Alici_Stok_Kodu;
    double Stra_GCMik = 0, Stra_BF = 0, Stra_DovFiat = 0, Stra_Kdv = 0;  // quantity, the two prices, VAT rate
    int Stra_DovTip = 0;
    double IskTut = 0;  // the discount, and its reason
    QString IskAcik;
    double OIVTutar = 0, OIVOran = 0;  // special communication tax
    QString IrsaliyeNo, SiparisNo;     // waybill and order, with their dates and lines
    QDateTime IrsaliyeTarih, SiparisTarih;
    int IrsKont = 0, SipKont = 0;
    QString DlvAddStreet, DlvAddBuildName, DlvAddBuildNumber, DlvAddCityName, DlvAddCountry, DlvAddPostalZone;
    QString DlvShpGoodCustomId, DlvShpTraModeCode;
    QString TaxExemptionReason, TaxExemptionReasonCode;
};

struct TEfaturaUstTax {
    QString Name, TaxTypeCode;
    double TaxableAmount = 0, TaxAmount = 0, TaxPercent = 0;
    QString TaxExemptionReason, TaxExemptionReasonCode;
};
struct TEfaturaKalemTax : TEfaturaUstTax {
    int InvoiceLineId = 0, CalculationSequenceNumeric = 0;
};

struct TEfaturaNote {
    QString Tag, Caption, Description, Note;
};
struct TEfaturaKalemNote {
    int InvoiceLineId = 0;
    QString Note;
};

struct TEfaturaDocRef {
    QString DocRefID, DocRefType, DocRefTypeCode, DocRefDesc;
    QDateTime DocRefDate;
};

struct TEfaturaDelivery {  // a package of an export line
    int InvoiceLineId = 0;
    QString DlvShpTraHndActId, DlvShpTraHndActPckTypeCode;
    double DlvShpTraHndActQuantity = 0;
};

struct TGnlEFatura {
    explicit TGnlEFatura(bool isEArsiv = false, TAltFat kind = afSFat) : IsEArsiv(isEArsiv), Altfat(kind) {}
    bool BulveGetir(int IncKeyNo);           // false when there is no such header of its kind
    bool ExecProcess(QString& error) const;  // makes its draft, with a manager of its own
    bool TicariCari() const { return UstBilgiler.ProfileId == epCommercial; }
    bool Ihracat() const { return UstBilgiler.ProfileId == epExport; }

    bool IsEArsiv;
    TAltFat Altfat;
    bool EarsivInternetBelge = false;
    TEFaturaUst UstBilgiler;
    std::vector<TEFaturaKalem> Kalemler;
    std::vector<TEfaturaUstTax> UstTaxlar;
    std::vector<TEfaturaKalemTax> KalemTaxlar;
    std::vector<TEfaturaNote> Notlar;
    std::vector<TEfaturaKalemNote> KalemNotlari;
    std::vector<TEfaturaDocRef> AddDocRefler;
    std::vector<TEfaturaDelivery> Deliveries;
};
