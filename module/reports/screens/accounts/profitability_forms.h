// Profitability of invoices (33), of orders (74), and line by line (34).
#pragma once
#include "module/reports/engine/accounts/profitability.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

// Declares the query forms for profitability: a common base with the cost choices and two forms
// that add their own fields. The base constructor is protected, so the base is created only as
// part of a derived form. Both derived forms override RaporBtn1Click, where they take the common
// choices from CostOptions, add theirs and start the report. They also place check boxes in the
// SecenekGrp of the base, which works because base members are built before derived ones.
class TKarlilikForm : public TFaturaRap_OnSorguForm {
public:
    // clang-format off
    Ctl<TRadioGroup> Maliyet_tipi{TabSheet1, "Maliyet_tipi", {.msg = 1221}};
    Ctl<TGroupBox> SecenekGrp{TabSheet1, "SecenekGrp", {.msg = 27578}};
    Ctl<TCheckBox> CbKar{SecenekGrp, "CbKar", {.msg = 3005}};
    // Has no text number here; the constructor sets its caption and checks it.
    Ctl<TCheckBox> cbEkMaliyet{SecenekGrp, "cbEkMaliyet"};
    Ctl<TCheckBox> chkMaliyeFiyatiBazAlinsin{SecenekGrp, "chkMaliyeFiyatiBazAlinsin", {.msg = 5412,
        .click = ON(chkMaliyeFiyatiBazAlinsinClick)}};
    // clang-format on
protected:
    TKarlilikForm(TComponent* owner, const char* name, int caption, const QString& reportUnqId, TFatSip mode);
    TKarlilikSecenekleri CostOptions();  // warns about stored cost prices
    QString ResultCaption(int report) const;
private:
    // Only switches the list on or off. The chosen method is kept, so clearing the box brings the
    // earlier choice back into use.
    void chkMaliyeFiyatiBazAlinsinClick(TComponent*)
    {
        Maliyet_tipi->SetEnabled(!chkMaliyeFiyatiBazAlinsin->Checked());
    }
};

class TFatura_Siparis_Karlilik : public TKarlilikForm {
public:
    // The flag defaults to false, so a caller that passes the owner alone gets the invoice
    // version; the order version has to be asked for explicitly.
    explicit TFatura_Siparis_Karlilik(TComponent* owner, bool orders = false);
    // Fixed for the life of the form, since the title, the report id and the visible fields are
    // settled from the same flag in the constructor.
    const bool FSip;
    // Shown for orders only, and read only for them when the report starts.
    Ctl<TCheckBox> TesCariBas{SecenekGrp, "TesCariBas", {.msg = 2080}};
protected:
    void RaporBtn1Click(TComponent*) override;
};

class TMal_Detayli_karlilik_Rap : public TKarlilikForm {
    static const TPickerDef Stocks, StockCodes[6];
public:
    explicit TMal_Detayli_karlilik_Rap(TComponent* owner);
    // clang-format off
    Ctl<TCheckBox> chbMiktarsiz{SecenekGrp, "chbMiktarsiz", {.msg = 4409}};
    // Its visibility follows the sales or purchase parameters and is set anew in
    // OnSorguPContChange.
    Ctl<TCheckBox> chbMiktar2{SecenekGrp, "chbMiktar2", {.msg = 4049}};
    Ctl<TGroupBox> StokGrp{TabSheet1, "StokGrp", {.msg = 28000}};
    // In each pair below, the lower bound has the label and the exit handler, and both bounds use
    // the same picker, so they offer the same codes.
    Ctl<TKorEdit> stokkodu1{StokGrp, "stokkodu1", {.label = 500, .chars = 14, .button = "stokkodu1Reh",
        .lookup = &Stocks, .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> stokkodu2{StokGrp, "stokkodu2", {.chars = 14, .button = "stokkodu2Reh",
        .lookup = &Stocks}};
    Ctl<TKorEdit> stok_grupkod1{StokGrp, "stok_grupkod1", {.label = 1189, .chars = 14, .button = "stok_grupkod1Reh",
        .lookup = &StockCodes[0], .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> stok_grupkod2{StokGrp, "stok_grupkod2", {.chars = 14, .button = "stok_grupkod2Reh",
        .lookup = &StockCodes[0]}};
    Ctl<TKorEdit> stok_kod1_1{StokGrp, "stok_kod1_1", {.label = 1190, .chars = 14, .button = "stok_kod1_1Reh",
        .lookup = &StockCodes[1], .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> stok_kod1_2{StokGrp, "stok_kod1_2", {.chars = 14, .button = "stok_kod1_2Reh",
        .lookup = &StockCodes[1]}};
    Ctl<TKorEdit> stok_kod2_1{StokGrp, "stok_kod2_1", {.label = 1191, .chars = 14, .button = "stok_kod2_1Reh",
        .lookup = &StockCodes[2], .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> stok_kod2_2{StokGrp, "stok_kod2_2", {.chars = 14, .button = "stok_kod2_2Reh",
        .lookup = &StockCodes[2]}};
    Ctl<TKorEdit> stok_kod3_1{StokGrp, "stok_kod3_1", {.label = 2265, .chars = 14, .button = "stok_kod3_1Reh",
        .lookup = &StockCodes[3], .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> stok_kod3_2{StokGrp, "stok_kod3_2", {.chars = 14, .button = "stok_kod3_2Reh",
        .lookup = &StockCodes[3]}};
    Ctl<TKorEdit> stok_kod4_1{StokGrp, "stok_kod4_1", {.label = 2266, .chars = 14, .button = "stok_kod4_1Reh",
        .lookup = &StockCodes[4], .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> stok_kod4_2{StokGrp, "stok_kod4_2", {.chars = 14, .button = "stok_kod4_2Reh",
        .lookup = &StockCodes[4]}};
    Ctl<TKorEdit> stok_kod5_1{StokGrp, "stok_kod5_1", {.label = 2267, .chars = 14, .button = "stok_kod5_1Reh",
        .lookup = &StockCodes[5], .exit = ON(FirstBoundExit)}};
    Ctl<TKorEdit> stok_kod5_2{StokGrp, "stok_kod5_2", {.chars = 14, .button = "stok_kod5_2Reh",
        .lookup = &StockCodes[5]}};
    // clang-format on
protected:
    void RaporBtn1Click(TComponent*) override;
    // Calls the base version first, then decides on the second quantity from the selected document
    // type.
    void OnSorguPContChange(TComponent* sender) override;
private:
    // The pointers refer to members of this form and are not owned by the caller.
    std::vector<std::tuple<const char*, TKorEdit*, TKorEdit*>> Ranges();  // with the column of the stock card
    void FirstBoundExit(TComponent* edit);
};
