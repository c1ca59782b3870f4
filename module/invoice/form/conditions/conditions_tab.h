// The conditions page: the sales condition of the document, with its dates and its term.
#pragma once
#include "module/invoice/form/form_part.h"

class TKosulTab : public TFormPart {
public:
    explicit TKosulTab(TGnlFatFrm& entry) : TFormPart(entry) {}

    // clang-format off
    Ctl<TGroupBox> GroupBox3{form.KosulTS, "GroupBox3"};
    Ctl<TEdit> Kosul_Kodu{GroupBox3, "Kosul_Kodu", {.text = "Koşul Kodu", .button = "RehberBtn7"}};
    Ctl<TKorMaskEdit> kosultar{GroupBox3, "kosultar", {.text = "Koşul Tarihi"}};
    Ctl<TKorMaskEdit> fiyattar{GroupBox3, "fiyattar", {.text = "Fiyat Tarihi"}};
    Ctl<TComboBox> vadegunliste{GroupBox3, "vadegunliste", {.text = "Vade Günü"}};
    Ctl<TEdit> OdemeKod{GroupBox3, "OdemeKod", {.text = "Ödeme Kodu"}};
    // clang-format on
};
