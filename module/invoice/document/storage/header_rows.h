// The stored header of a document, and the rows beside it that have no line.
#pragma once
#include "module/invoice/document/document_part.h"
#include "platform/database/connection.h"

class THeaderRows : public TDocumentPart {
public:
    explicit THeaderRows(TGnlFat& whole) : TDocumentPart(whole) {}

    // header_save.cpp. False: nothing was written, and the error list says why. Without a header it is that of the
    // document.
    bool UstBilgileriKaydet(bool StartTrn, TUstBilgiler* UstBilgi, TFaturaDocNumber* FatDocNumberController);
    bool UstBilgileriDuzelt(bool StartTrn, TUstBilgiler* UstBilgi);
    bool InternalUstBilgileriIsle(
        bool StartTrn, TUstBilgiler* UstBilgi, bool Duzelt, TFaturaDocNumber* FatDocNumberController);
    std::unique_ptr<TXQuery> CreateHeaderQuery();         // its table, with one row that is not stored, filled from Ust
    TGnlFatNo SonNumaraKontrol(const TGnlFatNo& Numara);  // the number to hand back to a series

    // header_delete.cpp
    bool UstBilgileriSil(bool Transaction, TUstBilgiler* UstBilgi);  // with the rows that depend on it
    // The same as statements, to be sent with others. None: the user may not, and the error list says why.
    std::vector<db::Bound> HeaderGone(const TUstBilgiler& header) const;
    bool GirisIptalBakiyeKontrol(bool FormGoster);  // cancelled receipts leave no negative stock
    void SilinenKayitYaz(const QString& Json);      // into the archive of deleted documents

    // header_extras.cpp: each takes the place of the rows that stood there
    void InsertEIrsaliyeEkBilgiler();
    void DeleteEIrsaliyeEkBilgiler();
    void InsertHalMasrafEk();  // costs of the produce exchange
    void DeleteHalMasrafEk();
    bool EnableEHODBS() const;           // the bank may collect it by direct debit
    void SaveEHODBSInfo();               // what it is to collect
    void DeleteEHODBS(bool DBSKontrol);  // what it has not collected yet
    void IhracatDosyasiSil();            // the file of an export
    // Fields that the company has added
    bool KulTanimSahaBelgeler(TAltFat aAltFat) const;  // the kind may have some
    void KulTanimSahaOku();
    void KulTanimSahaUstYaz(TUstBilgiler& Ust);
};
