// "Toplu ... Oluşturma": what a bulk run of e-documents is asked for. The first page says how and of what kind, the
// others which documents. "Rapor" opens the list of what fits; the same wishes can be left to the scheduler.
//
// What other programs handed in is taken as a whole: with that choice the user stays on the first page.
#pragma once
#include "module/edoc/engine/drafting/candidates.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"
struct PARAM;

class TTopluEBelgeForm : public TFaturaRap_OnSorguForm {
public:
    TTopluEBelgeForm(TComponent* owner, const char* name, int caption, int typeCaption, const QString& reportUnqId);
    void KolayKisitlar() override {}
    TBatchEDocParams Wishes() const;  // raises when a date is missing

protected:
    // For descendants
    virtual void ReadWishes(TBatchEDocParams& params) const = 0;
    virtual void ShowList(const TBatchEDocParams& params) = 0;
    virtual bool HasOtherDrafts(const TBatchEDocParams& params) const { return HasDraftsOfOtherDates(params); }
    virtual void ChoicesChanged() {}  // offers what fits the choices; also when a page is left
    virtual void TypeChosen() { ChoicesChanged(); }
    void cmbTipChange(TComponent*) { TypeChosen(); }
    bool FromApi() const { return cmbTip->ItemIndex() == 1; }
    static void Offer(TCheckBox& box, bool fits);  // else it is unticked

    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
    void UpdateControlStates() override;

private:
    void PageChanging(TComponent*, bool& allowed);
    void ScheduleClick(TComponent*);
    void EdtKod1Exit(TComponent* edit);
    static const TPickerDef Codes[5];
    QHash<QString, TRangeBegin> begins;

public:
    // clang-format off
    Ctl<TTabSheet> tsTip{OnSorguPCont, "tsTip", {.msg = 31910}};
    Ctl<TGroupBox> TipGrp{tsTip, "TipGrp"};
    Ctl<TComboBox> cmbTip{TipGrp, "cmbTip", {.label = 31911, .chars = 40, .change = ON(cmbTipChange)}};
    Ctl<TGroupBox> SecenekGrp{GenelKisit0, "SecenekGrp", {.msg = 31912}};

    Ctl<TTabSheet> TabCariKisit{OnSorguPCont, "TabCariKisit", {.msg = 31913}};
    Ctl<TGroupBox> IlkKodGrp{TabCariKisit, "IlkKodGrp", {.msg = 31930}};
    Ctl<TKorEdit> EdtKod1{IlkKodGrp, "EdtKod1", {.label = 863, .chars = 12, .max = 8, .button = "RehKod1",
        .lookup = &Codes[0], .exit = ON(EdtKod1Exit)}};
    Ctl<TKorEdit> EdtKod2{IlkKodGrp, "EdtKod2", {.label = 864, .chars = 12, .max = 8, .button = "RehKod2",
        .lookup = &Codes[1], .exit = ON(EdtKod1Exit)}};
    Ctl<TKorEdit> EdtKod3{IlkKodGrp, "EdtKod3", {.label = -1954, .chars = 12, .button = "RehKod3",
        .lookup = &Codes[2], .exit = ON(EdtKod1Exit)}};
    Ctl<TKorEdit> EdtKod4{IlkKodGrp, "EdtKod4", {.label = -1957, .chars = 12, .button = "RehKod4",
        .lookup = &Codes[3], .exit = ON(EdtKod1Exit)}};
    Ctl<TKorEdit> EdtKod5{IlkKodGrp, "EdtKod5", {.label = -1960, .chars = 12, .button = "RehKod5",
        .lookup = &Codes[4], .exit = ON(EdtKod1Exit)}};
    Ctl<TGroupBox> SonKodGrp{TabCariKisit, "SonKodGrp", {.msg = 31931}};
    Ctl<TKorEdit> EdtKod1_2{SonKodGrp, "EdtKod1_2", {.label = 863, .chars = 12, .max = 8, .button = "RehKod1_2",
        .lookup = &Codes[0]}};
    Ctl<TKorEdit> EdtKod2_2{SonKodGrp, "EdtKod2_2", {.label = 864, .chars = 12, .max = 8, .button = "RehKod2_2",
        .lookup = &Codes[1]}};
    Ctl<TKorEdit> EdtKod3_2{SonKodGrp, "EdtKod3_2", {.label = -1954, .chars = 12, .button = "RehKod3_2",
        .lookup = &Codes[2]}};
    Ctl<TKorEdit> EdtKod4_2{SonKodGrp, "EdtKod4_2", {.label = -1957, .chars = 12, .button = "RehKod4_2",
        .lookup = &Codes[3]}};
    Ctl<TKorEdit> EdtKod5_2{SonKodGrp, "EdtKod5_2", {.label = -1960, .chars = 12, .button = "RehKod5_2",
        .lookup = &Codes[4]}};
    // clang-format on
};
