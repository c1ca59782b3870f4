// Program 88: copies of a saved invoice become drafts, for trying out the way to the authority; and a producer receipt
// becomes its e-document.
#pragma once
#include "module/data/cards/official_number.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/document.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

// Two groups share the window: grpFatura has the number, customer, date, count and progress bar
// with its button, grpMustahsil a number and a button of its own. The member initializers build
// the controls in the order of their declaration, so a group box must stand above the controls
// that name it as their parent.
class TfrmEfatTestForm : public TFormChild {
public:
    explicit TfrmEfatTestForm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TGroupBox> grpFatura{this, "grpFatura", {.text = "Test Faturası Oluştur"}};
    Ctl<TKorEdit> Numara{grpFatura, "Numara", {.text = "Numara", .chars = 17, .max = OfficialNumberLength, .button = "FatRhbBtn",
        .lookup = &Invoices, .exit = ON(NumaraExit), .change = ON(NumaraChange)}};
    Ctl<TKorEdit> CariKod{grpFatura, "CariKod", {.text = "Cari Kodu", .chars = 17}};
    Ctl<TKorEdit> Cari_isim{grpFatura, "Cari_isim", {.label = 1122, .chars = 34}};
    Ctl<TKorEdit> Tarih{grpFatura, "Tarih", {.text = "Tarih", .chars = 11}};
    // Takes at most 7 characters, so the largest count is 9999999, which fits the int that
    // MakeCopies takes.
    Ctl<TKorEdit> Adet{grpFatura, "Adet", {.text = "Test Fatura Adet ", .chars = 8, .max = 7}};
    Ctl<TProgressBar> ProgressBar1{grpFatura, "ProgressBar1"};
    Ctl<TKorBitButton> BitBtn1{grpFatura, "BitBtn1", {.text = "Test Faturası Oluştur", .click = ON(BitBtn1Click)}};
    Ctl<TGroupBox> grpMustahsil{this, "grpMustahsil", {.msg = 31703}};
    Ctl<TKorEdit> MustahsilNo{grpMustahsil, "MustahsilNo", {.text = "Numara", .chars = 17, .max = 15}};
    Ctl<TKorBitButton> btnMustahsil{grpMustahsil, "btnMustahsil", {.msg = 31704, .click = ON(btnMustahsilClick)}};
    // clang-format on
private:
    // Numara keeps the address of this definition, so it has to outlive every form; as a static
    // member it is one object for all of them.
    static const TPickerDef Invoices;
    void NumaraChange(TComponent*);
    void NumaraExit(TComponent*);
    bool Load();
    void BitBtn1Click(TComponent*);
    void MakeCopies(int count);
    void btnMustahsilClick(TComponent*);
    THataForm fHataForm;
    TGnlFat fgnlfat;
};
