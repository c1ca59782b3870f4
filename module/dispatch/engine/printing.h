// Dispatch and loading orders on paper and in mails. Their design library is reached by name.
#pragma once
#include "module/dispatch/rules/records.h"
#include "module/ui/mail/print_job.h"

class TBasisClass;
class THataForm;

inline const QString kShippingDesignLibrary = "SevkYukDizayn";
// Its exports. `module` is the DIZAYNTIPI of the designs. "SevkYukBasimi" answers false when no design was chosen,
// "EPostaBasimWithPDF" the path of the PDF.
using TSevkYukBasimi = bool(TBasisClass&, int module, const TSevkYukYapi&);
using TSevkYukEPostaBasim = QString(TBasisClass&, int module, const TSevkYukYapi&, int design, const QString& folder);

inline int DesignModuleOf(const TSevkYukYapi& key) { return key.SevkMi ? 22 : 23; }
QString ShippingOrderName(TSevkTip tip);

// False: nothing was printed. The error list says why, unless the user gave up.
bool PrintDispatchLoadingOrder(THataForm& HataForm, const TSevkYukYapi& key);

class TSvYkBasimObj : public TDizaynBasimObj {  // the mail to one delivery customer
public:
    explicit TSvYkBasimObj(TSevkYukYapi key) : TDizaynBasimObj(true, icitNone), Ust(std::move(key)) {}
    QString Subject() const;
    const TSevkYukYapi Ust;
    QString StandartEpostaHTML;  // for contacts who have no design

protected:
    int GetModulID() const override { return DesignModuleOf(Ust); }
    QString GetDLLName() const override { return kShippingDesignLibrary; }
    void EPostaHazirlik() override;
    void BasimHazirlik() override {}
    void StandartEPosta() override;
    void DizaynEPosta() override;
    bool DizaynBasim() override { return false; }
    QString PdfPassword() const override;
};
