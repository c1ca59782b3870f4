// The two lists that go with a truck: what the warehouse picks for it, and the documents that travel on it (72).
#pragma once
#include "module/reports/screens/accounts/list_forms.h"
#include "module/ui/controls/range_fields.h"

extern const TPickerDef LoadingOrders;

// Asks for a range of loadings; the list then writes one block per loading. Both ends are checked
// on leaving the field.
class TfrmTopMalAyir : public TOnePageReportForm {
public:
    explicit TfrmTopMalAyir(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> grpGenel{TabSheet1, "grpGenel", {.msg = 2177}};
    Ctl<TNumberRangeEdit> YukNo__1{grpGenel, "YukNo__1", {.label = 2238, .chars = 17, .button = "YukNo__1Rhb",
        .lookup = &LoadingOrders, .exit = ON(YukNoExit)}};
    Ctl<TNumberRangeEdit> YukNo__2{grpGenel, "YukNo__2", {.chars = 17, .button = "YukNo__2Rhb",
        .lookup = &LoadingOrders, .exit = ON(YukNoExit)}};
    // Handed to InUnits as its last argument, so it affects how a quantity is shown in the three
    // units, not which rows are listed.
    Ctl<TCheckBox> chkOlcuBr{grpGenel, "chkOlcuBr", {.msg = 3998}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;

private:
    void YukNoExit(TComponent* edit);
};
// Opens the form with one loading filled in and returns it, so the caller can go on with it.
TfrmTopMalAyir& ShowPickingList(TComponent* owner, const QString& loading);

// Takes a single loading, unlike the picking form, because its list writes one truck heading and
// one total.
class TfrmSevkiyat : public TOnePageReportForm {
public:
    explicit TfrmSevkiyat(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> grpGenel{TabSheet1, "grpGenel", {.msg = 2177}};
    Ctl<TNumberRangeEdit> YukNo__1{grpGenel, "YukNo__1", {.label = 2238, .chars = 17, .button = "YukNo__1Rhb",
        .lookup = &LoadingOrders}};
    // Narrows the documents of that loading; RaporBtn1Click asks for the loading only.
    Ctl<TNumberRangeEdit> FatNo1{grpGenel, "FatNo1", {.label = 27573, .chars = 17}};
    Ctl<TNumberRangeEdit> FatNo2{grpGenel, "FatNo2", {.chars = 17}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void RaporBtn1Click(TComponent*) override;
};
