// "Kargo Gönderimi": hands a saved sales invoice or sales waybill to a carrier, shows his answer, and prints the
// labels.
#pragma once
#include "module/data/cards/official_number.h"
#include "module/invoice/document/kinds.h"
#include "module/logistics/rules/cargo/cargo_data.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/web_view.h"
#include <QDateTime>

struct TCargoDocument {  // which document the form begins with, and what for
    QString pBelgeNo{}, pCariKod{};
    TAltFat pFatTip = afSIrs;
    QDateTime pTarih{};
    TCargoCompany pCargoComp = ccYurtici;
    bool pBasimYapilsin = false;  // labels are printed after a successful shipment
};

class TFrmKargoOperasyon : public TKorForm {
public:
    explicit TFrmKargoOperasyon(TComponent* owner, const TCargoDocument& document = {});
    bool NeedsFormNavigator() const override { return false; }
    void KorDSMes(TNavAction action) override
    {
        if (action == naPost)
            Click(*btnCreateShipment);
    }

    // clang-format off
    Ctl<TPageControl> pcAna{this, "pcAna", {.align = alClient}};
    Ctl<TTabSheet> tsKargo{pcAna, "tsKargo", {.text = "Kargo İşlem"}};
    Ctl<TPanel> pnlUst{tsKargo, "pnlUst", {.align = alTop}};
    Ctl<TComboBox> cbKargoAd{pnlUst, "cbKargoAd", {.text = "Kargo Şirketi", .chars = 20}};
    Ctl<TRadioGroup> rGrpFatTip{pnlUst, "rGrpFatTip", {.click = ON(rGrpFatTipClick)}};
    Ctl<TKorEdit> FatirsNo{pnlUst, "FatirsNo", {.text = "Fatura No", .chars = 18, .max = OfficialNumberLength,
        .button = "RehBtnFatirsNo", .exit = ON(FatirsNoExit)}};
    Ctl<TKorEdit> edtCariKod{pnlUst, "edtCariKod", {.text = "Cari Kodu", .chars = 18, .max = 15}};
    Ctl<TKorBitButton> btnCreateShipment{pnlUst, "btnCreateShipment",
        {.text = "Kargo &Gönder", .click = ON(btnCreateShipmentClick)}};
    Ctl<TPageControl> pcXML{tsKargo, "pcXML", {.align = alClient}};
    Ctl<TTabSheet> tsYanit{pcXML, "tsYanit", {.text = "Yanıt (XML)"}};
    Ctl<TKorWebBrowser> wbOutput{tsYanit, "wbOutput", {.align = alClient}};
    Ctl<TGroupBox> grpSonuc{tsKargo, "grpSonuc", {.text = "Sonuç Açıklama", .at = {.h = 90}, .align = alBottom}};
    Ctl<TMemo> mXMLAciklama{grpSonuc, "mXMLAciklama", {.align = alClient}};
    Ctl<TSplitter> Splitter1{tsKargo, "Splitter1", {.at = {.h = 6}, .align = alBottom}};
    // clang-format on
    Own<TPopupMenu> PopupFatura{this, "PopupFatura"};
    MenuItem miFindInvoiceDetail{
        PopupFatura, "miFindInvoiceDetail", {.text = "Fatura Bilgileri", .click = ON(miFindInvoiceDetailClick)}};
protected:
    void DoClose(TCloseAction& action) override;
private:
    void rGrpFatTipClick(TComponent*);
    void NameDocument();
    void RehBtnFatirsNoClick(TComponent*);
    void FatirsNoExit(TComponent*);
    void FatirsNo_LKorlinkExecute(TComponent*);
    void miFindInvoiceDetailClick(TComponent*);
    void btnCreateShipmentClick(TComponent*);
    bool FindDocumentCustomer();
    void Send(const class TGnlFat& document);
    TAltFat FFatirsTip;
    const bool FBasimYapilsin;
};
