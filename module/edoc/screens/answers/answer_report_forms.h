// Reports of e-invoices and of e-waybills with their answers.
#pragma once
#include "module/edoc/engine/answers/answer_reports.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

// Shared prequery tab of the two answer reports. A derived form passes its view name and its lists
// of kinds and states to the protected constructor, and can call ReadOptions to gather the typed
// limits into one TYanitBazliFaturaParam.
class TYanitBazliForm : public TFaturaRap_OnSorguForm {  // what both ask for
public:
    void KolayKisitlar() override {}
    // clang-format off
    Ctl<TTabSheet> tsYanitBazliFat{OnSorguPCont, "tsYanitBazliFat", {.msg = -1224}};
    // Members are built in the order they are declared, so a parent has to stand above its
    // children: the tab, then this group, then the fields that take it as parent.
    Ctl<TGroupBox> grpKisit{tsYanitBazliFat, "grpKisit"};
    Ctl<TKorEdit> ResmiBelgeNo__1{grpKisit, "ResmiBelgeNo__1", {.label = 3785, .chars = 18, .max = 16,
        .exit = ON(ResmiBelgeNo_1Exit)}};
    // Both pick buttons share ResmiBelgeNo_Click, which is given the pressed button and so can
    // tell the two ends of the range apart.
    Ctl<TRehberBtn> ResmiBelgeNo_1{grpKisit, "ResmiBelgeNo_1", {.click = ON(ResmiBelgeNo_Click)}};
    Ctl<TKorEdit> ResmiBelgeNo__2{grpKisit, "ResmiBelgeNo__2", {.chars = 18, .max = 16, .exit = ON(ResmiBelgeNo_2Exit)}};
    Ctl<TRehberBtn> ResmiBelgeNo_2{grpKisit, "ResmiBelgeNo_2", {.click = ON(ResmiBelgeNo_Click)}};
    Ctl<TKorMaskEdit> TarihAraligi__1{grpKisit, "TarihAraligi__1", {.label = 1242, .chars = 12}};
    Ctl<TKorMaskEdit> TarihAraligi__2{grpKisit, "TarihAraligi__2", {.chars = 12}};
    Ctl<TKorEdit> ZarfId{grpKisit, "ZarfId", {.label = 3927, .chars = 40, .max = 50}};
    Ctl<TKorEdit> FaturaId{grpKisit, "FaturaId", {.label = 3941, .chars = 40, .max = 200}};
    Ctl<TKorEdit> YanitId{grpKisit, "YanitId", {.label = 3940, .chars = 40, .max = 50}};
    Ctl<TComboBox> cbTip{grpKisit, "cbTip", {.label = 530, .chars = 24}};
    Ctl<TComboBox> cbDurumu{grpKisit, "cbDurumu", {.label = 31616, .chars = 24}};
    Ctl<TCheckBox> chkYanitIdGetir{grpKisit, "chkYanitIdGetir", {.msg = 4410}};
    Ctl<TCheckBox> chkSadeceBasariDurumlar{grpKisit, "chkSadeceBasariDurumlar", {.msg = 4411}};
    // clang-format on
protected:
    // value is a borrowed pointer, so its text must outlive the form; string literals do.
    struct TChoice {
        int text;  // of the catalogue
        const char* value;
    };
    using TChoices = std::vector<TChoice>;
    TYanitBazliForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId, const char* view,
        TChoices kinds, TChoices states);
    void ReadOptions(TYanitBazliFaturaParam& options) const;  // raises when a date is missing
    void FormCreate(TComponent* sender) override;
private:
    void ResmiBelgeNo_1Exit(TComponent*);
    void ResmiBelgeNo_2Exit(TComponent*);
    void ResmiBelgeNo_Click(TComponent* button);
    // Only the pointer is kept, under the same condition as TChoice::value.
    const char* const view;
    // Held by the form itself and constant, so the choices given at construction stay the same for
    // its whole life.
    const TChoices kinds, states;
};

class TYanitBazliFatura_Form : public TYanitBazliForm {  // program 106
public:
    explicit TYanitBazliFatura_Form(TComponent* owner);
private:
    void RaporBtn1Click(TComponent*) override;
};

class TYanitBazliIrsaliye_Form : public TYanitBazliForm {  // program 132
public:
    explicit TYanitBazliIrsaliye_Form(TComponent* owner);
    // Its parent grpKisit belongs to the base class, which is complete before this member is
    // built; the box therefore follows the common controls.
    Ctl<TCheckBox> chkMiktarGoster{grpKisit, "chkMiktarGoster", {.msg = 5222}};
private:
    void RaporBtn1Click(TComponent*) override;
};
