// Stocks of a risky group come with a warning and a label.
#pragma once
#include <QString>
#include <optional>

enum class TRiskliBelge : uint8_t {  // the documents for which a group may warn
    None,
    PurchaseWaybill,
    SalesWaybill,
    LocalTransfer,
    ReceiptSlip,
    IssueSlip,
    ProductionEnd,
    QualityControl,
    ProductionFlow,
    Any
};
struct TRiskliMalzInfo {
    QString Uyari;
    int DizaynKodu = 0;  // of the label; 0: none
};
std::optional<TRiskliMalzInfo> GetRiskliMalzInfo(const QString& stock, TRiskliBelge kind);
void PrintRiskliMalzemeEtiket(const QString& stock);  // nothing where the print designs are not installed
