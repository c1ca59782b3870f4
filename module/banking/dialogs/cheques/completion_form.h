// "Bordro Tamamlama": the user says how a slip is posted, shared out and printed, and it is completed.
#pragma once
#include "module/banking/rules/cheques/slip_parameters.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

struct TTamamlamaYeri {
    bool Uyar = false;           // the slip is posted already: asks before its voucher changes
    bool HizliTahsilat = false;  // it comes from a quick collection, which closes its items itself
    QString OrtakIslemTipi{};
    QString YeniVeren{};  // all its cheques go over to this customer, in the same transaction
};
bool BordroTamamla(const TBordroParametreleri& Params, const TTamamlamaYeri& Yer = {});  // false: it was not completed

class Tbortam : public TKorForm, public IIntegration {
public:
    Tbortam(TComponent* owner, const TBordroParametreleri& params, const TTamamlamaYeri& place);
    // clang-format off
    Ctl<TKorEdit> toptut{this, "toptut", {.label = 392, .chars = 16, .nds = ndstTutar}};
    Ctl<TKorMaskEdit> adatt{this, "adatt", {.label = 393, .chars = 12, .documentDay = true}};
    Ctl<TKorMaskEdit> EntTar{this, "EntTar", {.label = 589, .chars = 12, .documentDay = true}};
    Ctl<TKorEdit> Rapor_kodu{this, "Rapor_kodu", {.label = 406, .chars = 3, .max = 1}};
    Ctl<TKorEdit> Rap_Kod{this, "Rap_Kod", {.label = 1076, .chars = 16, .max = 15}};
    Ctl<TCheckBox> bordrobas{this, "bordrobas", {.msg = 394, .click = ON(bordrobasClick)}};
    Ctl<TCheckBox> OzelBasim{this, "OzelBasim", {.msg = 399, .click = ON(OzelBasimClick)}};
    Ctl<TCheckBox> aciklamabas{this, "aciklamabas", {.msg = 201}};
    Ctl<TCheckBox> carimuh{this, "carimuh", {.msg = 396, .click = ON(carimuhClick)}};
    Ctl<TCheckBox> ParcalaCB{this, "ParcalaCB", {.msg = 398}};
    Ctl<TKorBitButton> tamam{this, "tamam", {.msg = 352, .click = ON(tamamClick)}};
    Ctl<TKorBitButton> iptal{this, "iptal", {.msg = 354}};
    // clang-format on
    bool Dogru = false;  // the slip was completed

    bool NeedsFormNavigator() const override { return false; }
    void SetChangeLocked(bool) override {}  // the form of the slip shows its lock
    QString IntegrationKey() const override;
    bool IsIntegrated() const override { return true; }
    std::optional<TBasimKey> BasimListesi() override;
protected:
    void DoShow() override;
private:
    void SetUpPosting();
    void SetUpPrinting();
    void bordrobasClick(TComponent*);
    void OzelBasimClick(TComponent*);
    void carimuhClick(TComponent*);
    void tamamClick(TComponent*);
    bool DayAllows(TKorMaskEdit& day);  // false: the user was told why not
    void TakeChoices();
    void Complete();
    void AfterCompletion();

    TBordroParametreleri Params;
    const TTamamlamaYeri Yer;
    QString VerenKod;
    bool ozelBasExist = false;
};
