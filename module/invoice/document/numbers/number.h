// The number of the document that is being saved.
#pragma once
#include "module/data/writing/doc_number.h"
class THataForm;
struct TUstBilgiler;

class TFaturaDocNumber : public TDocNumberController {
public:
    explicit TFaturaDocNumber(THataForm* ErrFrm) : TDocNumberController("Dummy", "Dummy"), FErrFrm(ErrFrm) {}
    void SetUstBilgiler(TUstBilgiler* FatUstB);
    bool FEfatura = false;  // the number belongs to an e-document series
protected:
    db::Bound UsedQuestion(const QString& number) override;
    QString GetLastNumber() override;
private:
    TUstBilgiler* FUstB = nullptr;
    THataForm* const FErrFrm;
};
