// A received e-document becomes a saved purchase; its rows learn of it in the same transaction. Screens come
// here through TEfaturaManager.
#pragma once
#include "module/invoice/document/document.h"

enum TEirsMiktarFlag : uint8_t {  // the quantity that a line of a purchase waybill takes
    emfIrsMik,                    // as on the e-waybill
    emfKabulMik,                  // what our answer accepted
    emfKabulFazlaMik,             // that, and what came beyond it
    emfSorulsunMik                // the caller asks the user for one of the three
};

struct TIncomingHeader {  // of an invoice, as the tables of the API have it
    QDate FTarih;
    QString FCariKod;  // the buyer's card; without one his number, and the next six
    QString FVergi_Numarasi, FAdres, FVergi_Dairesi, FCariUlkeAdi, FCariIl, FCariIlce;
    int FDovTip = 0;
    double FDovTutar = 0, FGenelToplam = 0, FBrutTutar = 0;
};

// Both imports answer the saved purchase, or none with the reason in the error list. They raise EKorvanWarning for a
// document that is not there, cannot be read or was imported meanwhile, and for whatever fails in the save. A purchase
// with Update_Kodu 'Y' is incomplete: nothing is posted until the user has finished it in the entry form.
struct TIncomingImport {
    THataForm& errors;  // lives as long as the purchases
    TAltFat kind;       // of the purchase
    const PARAM& prm;
    bool unattended = false;     // nobody is asked
    QString* missing = nullptr;  // takes why the purchase is not booked yet, or nothing

    // The key is that of TBLEFATURA (-1: the envelope's first) or of TBLEARSIV. Without a supplier the sender's tax
    // number finds him. An invoice without lines comes back unsaved.
    std::unique_ptr<TGnlFat> EfaturaToFatura(
        const QString& envelopeId, int key, const QString& supplier = {}, bool isEArchive = false) const;
    std::unique_ptr<TGnlFat> EirsaliyeToIrsaliye(
        const QString& envelopeId, int key, const QString& supplier, TEirsMiktarFlag quantity) const;
};

TIncomingHeader EfaturaToAraTablo(const QByteArray& xml);  // stores nothing

// The window in which the user completes and saves the card that header.Cari proposes; false: he gave up.
inline bool (*AskForSupplierCard)(TUstBilgiler& header) = nullptr;
