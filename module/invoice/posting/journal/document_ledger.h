// The document in the ledger: its journal, and the voucher that was made of it.
#pragma once
#include "module/invoice/document/document_part.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/invoice/posting/ledger/posting_record.h"
class TBaseARProvider;

class TDocumentLedger : public TDocumentPart {
public:
    explicit TDocumentLedger(TGnlFat& whole) : TDocumentPart(whole) {}

    // The voucher of the last posting: month, number, year
    int FMuhFisAyKod = 0;
    QString FMuhFisNo;
    int FMuhFisYilKod = 0;
    bool FCanPrintMuhFis = false;
    void PrintMuhFis();

    // journal.cpp: makes the journal and hands it to the provider
    bool EntegreyeIsle(QChar Direction, TXQuery& DetailQuery, bool KeepOldType, const QString& IntegrationKey,
        bool LaterPass, bool BranchParams, TBaseARProvider& Provider);

    // Of each line, as a posting of today would have it: account, reference and project of its goods, and their worth
    std::vector<Enteg_rec> PlacesOfGoods();

    // Which accounts it goes to
    TOzelKod2KdvSozluk OzelKod2KdvHesapKodDict;  // of VAT, by special code 2; read when the document is made
    void OzelKod2KdvHesapKodDictDoldur();
    QString GetMuhDetayMuhasebeKodu(int MuhDetKod, const QString& MuhHesapAdi);  // one account of a detail code
    bool IadeOzelKod1HesapDegismesin() const;  // special code 1 changes nothing for returns
    bool SatisKDVDetayli() const;              // sales post their VAT by rate

    void HalEkMalOlustur(bool Sifirla);  // fees of the wholesale market: market_fees.cpp
};
