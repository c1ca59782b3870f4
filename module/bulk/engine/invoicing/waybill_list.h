// The open waybills that bulk invoicing offers, and how the chosen ones fall into invoices.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/invoice/document/conversion/completion.h"
#include "module/invoice/document/conversion/merging.h"
#include <span>

namespace bulk_invoicing {
enum TKirilim : uint8_t { byNumber, byCustomer, byDeliveryCustomer, byCondition, byDescription, byProject };

struct TWaybillFilter {  // what is empty does not count
    TDateBounds Dates{};
    TTextBounds Customers{}, Numbers{}, Conditions{};
    TRangeBounds<TFatTip> Types{ftKapali, ftAcik};
    QString PlaKod{}, Kod1{}, Kod2{}, Aciklama{};
    Numbered<QString, 8> EkAciklamalar{};
    QString PlakaNo{};   // the waybills of this vehicle, whatever the fields above say
    QString Advanced{};  // SQL of the restriction builder, over FATANA
};

struct TInvoicingOptions {
    TAltFat FatTip = afSFat;
    QString FatNo{};  // of the next invoice, as the official one is: the run moves both on
    TOfficialNumber ResmiBelgeNumarasi{};
    QDateTime FatTar{}, EntTar{};
    TKirilim Kirilim = byNumber;  // the order of the list; only neighbours merge
    bool IrsBir = true;           // waybills of a customer make one invoice
    bool TesCariBirlestir = false, KosulKoduBirlestir = true, ProjeKodBirlestir = true, PlasiyerKodBirlestir = false;
    bool MallarBir = false;  // equal goods make one line
    bool TopOnay = false;    // the user confirms each; the run switches it on when an exemption code is missing
    bool DenBas = false;     // a trial print, and nothing is saved
    bool Basim = false;
    bool DizaynKodSorma = false;  // one print job for the run, which sends the mails too
    int KurTipi = 0;              // the kind of rate at which foreign prices are renewed; 0: they stay
    QString KasaKodu{};           // of closed invoices
    QString Aciklama{};           // in the place of the waybills' own
    int IstisnaKodu = 0;          // why lines of an e-document bear no VAT
    TTevkifatCalculationType Tevkifat = tctDontCalc;
    bool KeepsWithheld = false;  // what the waybills withhold stays, though none is calculated
    bool VatOfCards = false;     // else that of the waybills
    bool EFatCari = false;       // for the customers who take e-invoices; else for the others
    bool BForm = false, EHODBS = false, YatirimTesvik = false;
    QList<int> Subeler{};  // the head office invoices the waybills of these branches
    // An import: Fob is the foreign value of all chosen waybills, and the costs are those of all their invoices.
    std::optional<TIthalat> Ithalat{};
    bool SatHesYazilsin = true;  // the supplier's account takes the value of the imported goods

    TAltFat IrsTip() const { return FatTip == afSFat ? afSIrs : afAIrs; }
};

struct TIrsaliyeBilgi {
    bool Secim = false;
    QString CARI_KODU{}, CARI_ISIM{}, FATIRS_NO{};
    QDateTime TARIH{};
    QString Durum{};  // "-": not finished
    TFatTip TIPI = ftAcik;
    QString TipAdi{};
    double Miktar = 0, GenelToplam = 0;
    int KalAdet = 0;
    QString CARI_KOD2{}, KOD1{}, KOD2{}, KDV_DAHILMI{}, PLA_KODU{}, KosulKodu{}, Yedek{}, OdeKod{}, ACIKLAMA{};
    QString PROJE_KODU{};
    int BAG_TUTAR = 0, GenIsk1Tip = 0, GenIsk2Tip = 0, GenIsk3Tip = 0;
    int Sube_Kodu = 0, EXPORTTYPE = 0, ILACFAT = 0, HALFAT = 0, SARJFAT = 0, EBELGETIP = 0;
    bool EBelge = false, Refused = false;  // an e-waybill; its customer has refused it as a whole
};
using TWaybillRows = std::vector<std::unique_ptr<TIrsaliyeBilgi>>;
using TWaybillGroup = std::span<const TIrsaliyeBilgi>;

TWaybillRows ListWaybills(const PARAM& prm, const TWaybillFilter& filter, const TInvoicingOptions& options);
bool HasVehicleTrips();  // the distribution module is there, and was used
QSet<int> DepotsWithCells();

void SortWaybills(std::vector<TIrsaliyeBilgi>& waybills, const TInvoicingOptions& options);
TWaybillGroup FirstGroup(TWaybillGroup waybills, const TInvoicingOptions& options);  // they make the next invoice
int InvoiceCount(TWaybillGroup waybills, const TInvoicingOptions& options);

QString WaybillKeys(TWaybillGroup waybills);  // SQL: a table of branch, customer and number
// Raises a warning for a customer who is locked, and for a waybill that is invoiced or gone by now.
void CheckStillOpen(TWaybillGroup waybills, const TInvoicingOptions& options);
// The foreign value of the goods and the rate at which they came in. Raises when the lines have several currencies.
TIthalat ImportValue(TWaybillGroup waybills);
}
