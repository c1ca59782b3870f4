// The receipt of a collection or payment on paper, or as a mail to the customer's contacts for cash receipts.
#pragma once
#include "module/banking/rules/cards/card_records.h"
#include "module/ui/designs/design_data.h"
#include "module/ui/mail/print_job.h"

class TTahsilatBasimObj : public TDizaynBasimObj {
public:
    explicit TTahsilatBasimObj(bool mail = false);
    // with the ways to pay that are stored under the key
    void SetParams(const QString& BelgeNo, const QString& CariKod, const QDateTime& Tarih, const QString& Entegrefkey);
    void SetRows(std::vector<TTahsilatList> shown, bool ofPayment);  // those of a form in their place
    TDesignData DesignData() const;
protected:
    int GetModulID() const override { return 18; }
    QString GetDLLName() const override;
    void EPostaHazirlik() override;
    void BasimHazirlik() override {}
    void StandartEPosta() override;
    void DizaynEPosta() override;
    bool DizaynBasim() override;
    QString PdfPassword() const override { return GetCariPdfPassword(customer); }
private:
    QString number, customer, key;
    QDateTime date;
    std::vector<TTahsilatList> rows;
    bool payment = false;
};
