// A completed slip by mail and by SMS, to the contacts of who gave the cheques or notes. Both follow the commit.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/mail/print_job.h"

class TCekSenetBasimObj : public TDizaynBasimObj {  // it is never printed: a slip has other roads to paper
public:
    TCekSenetBasimObj(int mdl, const QString& BordroNo);
protected:
    int GetModulID() const override;
    QString GetDLLName() const override;
    void EPostaHazirlik() override;
    void BasimHazirlik() override {}
    void StandartEPosta() override;
    void DizaynEPosta() override;
    bool DizaynBasim() override { return true; }
    QString PdfPassword() const override { return GetCariPdfPassword(giver); }
private:
    const int mdl;
    const QString slip;
    TXQuery rows;
    QString giver;
};

// The mail of those who have no design for it. Empty: nobody gave these rows.
QString BordroEPostaGovdesi(int mdl, TXQuery& Satirlar);

void BordroSMSGonder(int mdl, const QString& BordroNo);
