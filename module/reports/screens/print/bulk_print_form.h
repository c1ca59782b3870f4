// "Toplu Fatura Basımı": the saved documents that fit the restrictions go out as one job or one PDF.
#pragma once
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"

class TfrmFatTopBas : public TFaturaRap_OnSorguForm {
public:
    explicit TfrmFatTopBas(TComponent* owner);
    bool isSchedulerForm() const override { return false; }
    void KolayKisitlar() override;

    Ctl<TKorBitButton> PdfBtn{Button_Panel, "PdfBtn", {.msg = -9402, .click = ON(PdfBtnClick)}};
    Ctl<TKorBitButton> DurdurBtn{Button_Panel, "DurdurBtn", {.msg = 26063, .click = ON(DurdurBtnClick)}};
    Ctl<TTabSheet> SonucTab{OnSorguPCont, "SonucTab", {.msg = 26060}};
    Ctl<TMemo> Sonuc{SonucTab, "Sonuc", {.align = alClient}};  // how far the run is, then what failed
protected:
    QChar KindCode() const override { return AltFatKod[Kind()]; }
    bool ShowTagField() const override { return false; }
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void RaporBtn1Click(TComponent*) override { Run({}); }
private:
    TAltFat Kind() const;
    std::vector<TStoredDocument> Documents();
    void Run(const QString& pdfFile);
    void SetRunning(bool on);
    void Tell(const QString& text);
    void PdfBtnClick(TComponent*);
    void DurdurBtnClick(TComponent*) { DurdurBtn->SetEnabled(false); }
};
