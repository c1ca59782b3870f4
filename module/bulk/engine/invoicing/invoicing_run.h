// Many waybills become invoices in one run. Each invoice has a transaction of its own, in which its waybills are set
// aside and linked to it: whatever ends the run leaves whole invoices, and the rest of the waybills open.
#pragma once
#include "module/bulk/engine/invoicing/waybill_list.h"

namespace bulk_invoicing {
struct THataKalem {  // of the report behind the run; a waybill that was left out has no line
    TAltFat fIrsTip = afSIrs;
    QString fIrsNo{}, fCariKod{};
    int fKalemSiraNo = 0;
    QString fStokKodu{}, fStokAdi{};
    double fMiktar = 0, fFiyat = 0;
    QString fAciklama{};
};

class TInvoicingRun {
public:
    // All three stay the caller's. The waybills are in the order of the list.
    TInvoicingRun(const PARAM& prm, TInvoicingOptions& options, THataForm& errors, std::vector<TIrsaliyeBilgi> chosen);
    TWaybillGroup Rest() const { return rest; }
    bool TopluFatOlustur();  // the next group. False: the run is over

    // All may be missing. None is called inside a transaction.
    std::function<void(const TGnlFat&, TWaybillGroup)> Gathered;  // header and lines are known
    std::function<bool(TGnlFat&)> Confirm;                        // the user sees it, and may change it
    std::function<void(TGnlFat&, bool trial)> Print;

    bool FatDevam = true, FatIptal = false, FatHata = false;  // go on; the user gave up; an invoice failed
    std::vector<THataKalem> HataList;
    std::vector<std::pair<QString, QString>> Faturalasanlar;  // number and customer of what was saved
private:
    friend class TGroupInvoice;
    const PARAM& prm;
    TInvoicingOptions& options;
    THataForm& errors;
    std::vector<TIrsaliyeBilgi> waybills;
    TWaybillGroup rest;
    const QSet<int> depotsWithCells = DepotsWithCells();
    long double importedValue = 0;  // foreign, of the invoices so far
};
}
