// How the company's documents reach the ledger: what is posted, and to which accounts. Read from the parameter tables
// by ParamDoldur.
#pragma once
#include "platform/base/value_types.h"

struct TEnt {  // cheques and notes
    bool Integrated = false;
    QString AccCode;
};

struct TCari_entegre {
    bool SupplierAccDetail = false;  // the account stands on the supplier's card, else SupplierAccCode
    bool CustomerAccDetail = false;
    QString CustomerAccCode, SupplierAccCode;
};

struct TStok_entegre {
    bool PurchaseAccDetail = false;  // the account stands on the stock card, else PurchaseAcc
    QString PurchaseAcc, PurchaseReturnAcc;
    bool SalesAccDetail = false;
    QString SalesAcc, SalesReturnAcc;
    QString SalesAcc1, SalesAcc2, SalesAcc3;  // chosen by the sales codes '2', '3' and '4'
};

struct TFatura_entegre {
    bool SalesInvoiceIntegration = false, PurchaseInvoiceIntegration = false, WarehouseTransferIntegration = false;
    bool SpecialCode1SalesAcc = false;  // a line's special code 1 chooses the sales account:
    uint8_t SalesCodeCount = 0;
    Numbered<QChar, 4> CodeValue;                                                // ... this value
    Numbered<QChar, 4> SalesCode;                                                // ... this account
    bool SalesDiscountIntegration = false, PurchaseDiscountIntegration = false;  // discounts on accounts of their own
    bool SpecialCode2Change = false;                                             // accounts vary with special code 2
    QChar SpecialCode2Value = ' ';
    Numbered<QString, 7> PurchaseAccCode, SalesDiscountAccCode;  // of discount n
    Numbered<QString, 3> PurchaseCostCode, SalesCostCode;        // of extra cost n
    Numbered<QString, 3> PurchaseReturnCostCode, SalesReturnCostCode;
    bool QuantityToLedger = false;
    bool MultipleVAT = false;
    uint8_t VATCount = 0;
    Numbered<double, 7> VATRatio;               // in percent, with fractions
    Numbered<QString, 7> DiscountedVATAccCode;  // deductible VAT of rate n
    Numbered<QString, 7> PromiseVATAccCode;     // payable VAT
    Numbered<QString, 7> ReturnDiscountedVATAccCode, ReturnPayableVATAccCode;
    bool ItemBasedDiscount = false;  // discounts are posted per item, on the sides that follow
    QChar WhichDiscount = ' ';
    bool PurchaseDiscountItemBased = false, SalesDiscountItemBased = false;
    bool PurchaseReturnDiscountItemBased = false, SalesReturnDiscountItemBased = false;
    QChar PurchaseDiscountSalesCode = ' ', SalesDiscountSalesCode = ' ';  // which account of the stock's ledger detail
    QChar PurchaseReturnDiscountSalesCode = ' ', SalesReturnDiscountSalesCode = ' ';
    QChar WhichQuantity = ' ';
    QString RoundingAccCode, RoundingCreditAccCode;
    bool ItemBasedVAT = false, SpecialCode2BasedVAT = false;
};

struct TOtv_entegre {  // special consumption tax; a document that takes goods in posts to the purchase side
    QString SalesAcc, SalesReturnAcc, PurchaseAcc, PurchaseReturnAcc;
    // '2' to '9': the account of the stock's ledger detail instead
    QChar SalesDetailCode = '1', PurchaseDetailCode = '1';
    QString SalesWithheldAcc, SalesReturnWithheldAcc, PurchaseWithheldAcc, PurchaseReturnWithheldAcc;
};
