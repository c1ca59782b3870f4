// "Toplu Fatura Basımı": the saved documents that fit the restrictions go out as one job or one PDF.
#pragma once
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"

class TfrmFatTopBas : public TKorForm {
public:
    explicit TfrmFatTopBas(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TGroupBox> GenelKisit0{this, "GenelKisit0", {.msg = 26060, .align = alTop}};
    Ctl<TComboBox> xBelgeTipi{GenelKisit0, "xBelgeTipi", {.label = 26061, .chars = 24}};
    Ctl<TComboBox> Tipi{GenelKisit0, "Tipi", {.label = 530, .chars = 24}};
    Ctl<TDateTimePicker> xTrh__1{GenelKisit0, "xTrh__1", {.label = 503}};
    Ctl<TDateTimePicker> xTrh__2{GenelKisit0, "xTrh__2"};
    Ctl<TKorEdit> xBelge_no__1{GenelKisit0, "xBelge_no__1", {.label = 1142, .chars = 17, .max = 15, .button = "xBelge_No_1"}};
    Ctl<TKorEdit> xBelge_no__2{GenelKisit0, "xBelge_no__2", {.chars = 17, .max = 15, .button = "xBelge_No_2"}};
    Ctl<TKorEdit> xCari__1{GenelKisit0, "xCari__1", {.label = 943, .chars = 17, .max = 15, .button = "xCariReh1",
        .lookup = &Customers}};
    Ctl<TKorEdit> xCari__2{GenelKisit0, "xCari__2", {.chars = 17, .max = 15, .button = "xCariReh2", .lookup = &Customers}};
    Ctl<TKorEdit> xProje__1{GenelKisit0, "xProje__1", {.label = 1588, .chars = 17, .max = 15}};
    Ctl<TKorEdit> xProje__2{GenelKisit0, "xProje__2", {.chars = 17, .max = 15}};
    Ctl<TKorEdit> xCari_group{GenelKisit0, "xCari_group", {.label = 862, .chars = 10, .max = 8}};
    Ctl<TKorEdit> xKod1{GenelKisit0, "xKod1", {.label = 728, .chars = 3, .max = 1}};
    Ctl<TKorEdit> xkod2{GenelKisit0, "xkod2", {.label = 729, .chars = 3, .max = 1}};
    Ctl<TCheckBox> chk_subeler_dahil{GenelKisit0, "chk_subeler_dahil", {.msg = 26062}};
    Ctl<TMemo> Sonuc{this, "Sonuc", {.align = alClient}};
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TKorBitButton> RaporBtn1{DugmePnl, "RaporBtn1", {.msg = -9401, .click = ON(RaporBtn1Click)}};
    Ctl<TKorBitButton> PdfBtn{DugmePnl, "PdfBtn", {.msg = -9402, .click = ON(PdfBtnClick)}};
    Ctl<TKorBitButton> DurdurBtn{DugmePnl, "DurdurBtn", {.msg = 26063, .click = ON(DurdurBtnClick)}};
    // clang-format on
private:
    static const TPickerDef Customers;
    TAltFat Kind() const;
    QString KolayKisitlar() const;
    std::vector<TStoredDocument> Documents() const;
    void Run(const QString& pdfFile);
    void SetRunning(bool on);
    void xBelge_No_1Click(TComponent* sender);
    void RaporBtn1Click(TComponent*) { Run({}); }
    void PdfBtnClick(TComponent*);
    void DurdurBtnClick(TComponent*) { SetRunning(false); }
};
