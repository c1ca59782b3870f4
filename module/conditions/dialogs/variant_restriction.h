// For the questions before a report: which variants it shows, told by their features.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/reports/prequery/kept_state.h"

class TfrmCokluKisit : public TKorForm {  // a restriction of the user's own over ESNYAPMASOTR
public:
    explicit TfrmCokluKisit(const QString& restriction);
    bool NeedsFormNavigator() const override { return false; }
    QString FYapKodKisit;  // as the builder keeps it: the condition, then its rows

    Own<TXQuery> xqEsnYapMasOtr{this, "xqEsnYapMasOtr"};
    Ctl<TViewKisit> vkEsnYapMas{this, "vkEsnYapMas", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnOK{pnlAlt, "btnOK", {.msg = -44, .click = ON(btnOKClick)}};
    Ctl<TKorBitButton> btnIpt{pnlAlt, "btnIpt", {.msg = -25}};
private:
    void btnOKClick(TComponent*);
    void vkEsnYapMasNeedGuide(TComponent*, const QString& field, const QString& caption, TFieldType, QString& value);
};

class TFrYapKodSorgula : public TFrame, public IKeptState {
public:
    explicit TFrYapKodSorgula(TComponent* owner, const char* name = "");
    QString YapKodKisit() const;  // over ESNYAPMASOTR, for BuildVariantCodeFilter; empty: all variants
    QString SaveState() const override;
    void RestoreState(const QString& text) override;

    // clang-format off
    Ctl<TKorEdit> neOzKodlar{this, "neOzKodlar", {.label = -1878, .chars = 30, .button = "NRYapKod"}};
    Ctl<TALinkLabel> lblOzelYapKisit{this, "lblOzelYapKisit",
        {.text = "İleri seviyede kısıt vermek için burayı kullanabilirsiniz.", .click = ON(lblOzelYapKisitClick)}};
    // clang-format on
private:
    void NRYapKodClick(TComponent*);
    void lblOzelYapKisitClick(TComponent*);
    QString FOzKisit, FViewYapKisit;  // of the picker, of the builder
};
