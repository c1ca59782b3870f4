// Two small windows that write into the document's extension record, and only on OK.
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/date.h"

// The investment incentive certificate (yatırım teşvik belgesi), kept as JSON in EbelgeDetayJson.
class TfrmYatirimTesvikBilgiGirisi : public TKorForm {
public:
    TfrmYatirimTesvikBilgiGirisi(TComponent* owner, TGnlFatEk& extension, bool editable);
    // clang-format off
    Ctl<TKorEdit> edtYTBNo{this, "edtYTBNo", {.label = 23621, .chars = 12, .max = 6, .exit = ON(edtYTBNoExit)}};
    Ctl<TKorMaskEdit> edtYTBTarih{this, "edtYTBTarih", {.label = 23622, .chars = 12, .exit = ON(edtYTBTarihExit)}};
    Ctl<TButton> btnOk{this, "btnOk", {.msg = 1015, .click = ON(btnOkClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    bool YTBNoKontrol();
    bool YTBTarihKontrol();
    void edtYTBNoExit(TComponent*);
    void edtYTBTarihExit(TComponent*);
    void btnOkClick(TComponent*);
    TGnlFatEk& fEk;
};

// The receipt of the cash register (ÖKC) on which the document was issued too.
class TOKCGirisForm : public TKorForm {
public:
    TOKCGirisForm(TComponent* owner, TGnlFat& document);
    // clang-format off
    Ctl<TKorEdit> Fisno{this, "Fisno", {.label = 1758, .chars = 32, .max = 25}};
    Ctl<TKorMaskEdit> Tarih{this, "Tarih", {.label = 3018, .chars = 12}};
    Ctl<TDateTimePicker> dbSaat{this, "dbSaat", {.label = 4405, .chars = 12}};
    Ctl<TKorComboBox> Tipi{this, "Tipi", {.label = 530, .chars = 32}};
    Ctl<TKorEdit> ZRaporNo{this, "ZRaporNo", {.label = 4404, .chars = 32, .max = 25}};
    Ctl<TKorEdit> OKCSerino{this, "OKCSerino", {.label = 4406, .chars = 32, .max = 25}};
    Ctl<TButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    void FillTypes();
    void TamamBtnClick(TComponent*);
    TGnlFat& document;
};
