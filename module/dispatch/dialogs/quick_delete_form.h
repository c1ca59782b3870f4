// Asks for the delivery customers whose lines are to leave a dispatch order.
#pragma once
#include "module/dispatch/rules/records.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

class Tcarikodfrm : public TKorForm {
public:
    Tcarikodfrm(TComponent* owner, const std::vector<TSevkTra>& lines);

    // clang-format off
    Ctl<TKorEdit> edtalt{this, "edtalt", {.label = 943, .chars = 15, .max = 15, .button = "rhbalt",
        .exit = ON(CodeExit)}};
    Ctl<TKorEdit> edtust{this, "edtust", {.label = 32031, .chars = 15, .max = 15, .button = "rhbust",
        .exit = ON(CodeExit)}};
    Ctl<TKorBitButton> BtOk{this, "BtOk", {.msg = 1015, .click = ON(BtOkClick)}};
    Ctl<TKorBitButton> BtIptal{this, "BtIptal", {.msg = 1922}};
    // clang-format on

private:
    void CodeExit(TComponent* sender);
    void PickerClick(TComponent* sender);
    void BtOkClick(TComponent*);
    QMap<QString, QString> customers;  // of the document: names by code
};

// The keys of the lines whose delivery customer lies in the range; none when the user gave up.
std::vector<int> CariKodAraligiSor(TComponent* owner, const std::vector<TSevkTra>& lines);
