// Prints or mails one trade document, whose lines are loaded and whose totals are calculated. For many in one job, see
// TBulkPrint.
#pragma once
#include "module/invoice/document/kinds.h"
#include "module/ui/mail/print_job.h"
class TGnlFat;
struct TGnlKalem;

class TFaturaBasimObj : public TDizaynBasimObj {
public:
    explicit TFaturaBasimObj(const TGnlFat& document, bool mail = false, TIcIslemTipi operation = icitNone)
        : TDizaynBasimObj(mail, operation), document(document)
    {}
    bool StreamSupport = false;  // nothing is printed: HTMLContent gets the pages as text, or the path of the PDF
    QString PDFPath;
    QString PlakaNo;
    int GlbDizaynId = -1;
    int PrinterIndex = -1;                   // for documents of the automation interface
    const TGnlKalem* EPostaKalem = nullptr;  // the mail concerns this line alone
protected:
    int GetModulID() const override;
    QString GetDLLName() const override;
    void EPostaHazirlik() override;
    void BasimHazirlik() override;
    void StandartEPosta() override;
    void DizaynEPosta() override;
    bool DizaynBasim() override;
    QString PdfPassword() const override;
private:
    void FindContacts();
    QString Subject() const;
    const TGnlFat& document;
};

TDisIslemTipi DisIslemTipiOf(TAltFat kind);  // under which contacts ask for it; disitNone: they cannot
QString OwnerOfWarehouse(int warehouse);     // a customer's code; empty for one of the company
