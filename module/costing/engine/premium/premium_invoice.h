// Pays a calculated premium: one document with one line, and the record of what earned it, all or nothing. The company
// decides by the setting FATURA (HIZMETPRIM) whether it is an invoice or an order.
#pragma once
#include "module/costing/engine/premium/premium_movements.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"

class TPrimFatura {
public:
    // Both outlive it.
    TPrimFatura(const TPrimHareketManager& run, const TPrimHesabi& premium);

    TGnlFatNo BelgeNo;  // after the save the number that it got
    QDateTime BelgeTarihi;
    TFatTip Tipi = ftAcik;
    QString ProjeKodu;
    int DepoKodu = 0;        // where lines have warehouses; 0: that of the stock
    TText<16> ResmiBelgeNo;  // of an invoice; empty: as its series gives it
    bool BForm = false;

    static TPrimBelgeTipi GetPrimBelgeTip();
    static TAltFat GetFaturaTipi(AlisSatis direction) { return PrimFaturaTipiBul(GetPrimBelgeTip(), direction); }
    // The next number: of the default series, or of the one whose letter is proposed. Other proposals stay.
    static QString GetSuitableInvoiceNumber(AlisSatis direction, const QString& proposed = {});

    // A refusal is an EKorvanWarning, and nothing was written. Answers the key of the record (service_costs.h).
    int FaturaKaydet();
private:
    void UstBilgiHazirla();
    void KalemHazirla();
    void CheckPeriod() const;
    void CheckMovements() const;
    int InsertRecord() const;
    [[noreturn]] void HataMesajlariniTopla();

    const TPrimHareketManager& run;
    const TPrimHesabi& premium;
    const TPrimTanim& definition;
    THataForm errors;
    TGnlFat fat;
};
