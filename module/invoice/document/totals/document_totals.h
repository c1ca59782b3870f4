// What the totals of a document are made of. TGnlFat::ToplamOlustur calculates them; totals_pass.h has the steps.
#pragma once
#include "module/core/containers/record_tree.h"
#include "module/invoice/document/document_part.h"
#include "module/invoice/document/header_record.h"
#include <optional>

class TDocumentTotals : public TDocumentPart {
public:
    explicit TDocumentTotals(TGnlFat& whole) : TDocumentPart(whole) {}

    TNakliyeYapi FNakliyeDeger;                    // freight
    std::optional<KeyedList<TKdvOzelRec>> KdvTop;  // VAT exemptions, in companies that keep them

    // totals.cpp: one run, in the currency of the document where afterCopies converts its lines
    using AfterCopies = void (TDocumentTotals::*)(TGnlFat*);
    TYuvFarklari YTLToplamOlustur(bool IlkAtama, double EkrGnlTop, double EkrKdvTop, const TYuvFarklari* YuvFarklari,
        AfterCopies AfterItemBackUpOperation);
    void GenelIskOranHesapla();    // rates of general discounts that were typed as amounts
    void RisksizArtiVadeUygula();  // more days for customers without risk
    void InvoiceTraceLogWrite(const QString& Header, const QString& LogMessage);

    // totals_closing.cpp
    void RiskAsimVadeBol();  // what exceeds the customer's risk is due at another time
    void KdvIstisnaLimitKontrol(bool IlkAtama);

    // foreign_currency.cpp
    bool DovizliKalem(const TGnlKalem& Klm) const;  // it has its price in a foreign currency
    bool DovizliKalemVarMi() const;
    void DovizBilgileriniAktifParaSistemineCevir(TGnlFat* Sender);
    void DovizliAltMaliyetDuzenle(TUstBilgiler& DovizUst);
    double BrutDovTopBul() const;

    // special tax: totals_setup.cpp
    bool KalemOtvOranli(const TGnlKalem& Line) const;  // by rate, not by piece
    TGnlKalem* OtvKaynakKalem(int Index);              // the record of the line that it is read from
    double KalemOtvTutari(int Index);
    double GetOtvOranPayda() const;  // divisor of its rates, never 0

    // What the document is charged, or spared
    double IskDusulmusTop(bool MaliyetVarmi, bool AraToplam) const;         // after discounts: see the two below
    double DiscountedGoods() const { return IskDusulmusTop(false, true); }  // without costs and special taxes
    double BeforeVat() const { return IskDusulmusTop(true, false); }        // with both
    bool HasStopaj() const;                                                 // income tax is withheld
    bool KonaklamaVergisiSatiriVar() const;                                 // a line is nothing but accommodation tax
    bool DiplomatikFat() const;                                             // diplomats pay no accommodation tax
    bool IsExportInvoice() const;
    bool EkMaliyetYeniMi(const QString& fEkMalStr) const;  // the text of extra costs has its newer form
    void SetExemptionCodeForPayerMarketPlace();            // links/linked_records.cpp
    void Ithalat_Dagit();                                  // import costs onto the lines: links/import_costs.cpp
};
