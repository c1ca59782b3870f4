/*
 * Declares the criteria form for e-archive invoices in bulk, which fills three hooks of its base
 * class: reading the choices, opening the list and following changes. Its check boxes and the
 * combo box report to one handler, which passes on to ChoicesChanged.
 */
#pragma once
#include "module/edoc/screens/bulk_drafts/criteria_form.h"

class TTopluEArsivOlusturmaForm : public TTopluEBelgeForm {  // program 100
public:
    explicit TTopluEArsivOlusturmaForm(TComponent* owner);
protected:
    void ReadWishes(TBatchEDocParams& params) const override;
    void ShowList(const TBatchEDocParams& params) override;
    void ChoicesChanged() override;
private:
    void ChoiceClick(TComponent*) { ChoicesChanged(); }
    // Constant for the life of the form, because the constructor fits the combo boxes to it; a
    // changed setting takes effect when the form is opened anew.
    const TEArsivBelgeTip eArsivTipi;

public:
    // clang-format off
    Ctl<TCheckBox> chbEposta{TipGrp, "chbEposta", {.msg = 4312, .click = ON(ChoiceClick)}};
    Ctl<TLabel> lblEposta{TipGrp, "lblEposta", {.msg = 31921}};
    Ctl<TCheckBox> chbInternet{TipGrp, "chbInternet", {.msg = 4313, .click = ON(ChoiceClick)}};
    Ctl<TLabel> lblInternet{TipGrp, "lblInternet", {.msg = 31934}};
    Ctl<TCheckBox> chbTeknolojiDestek{TipGrp, "chbTeknolojiDestek", {.msg = 31923, .click = ON(ChoiceClick)}};
    Ctl<TLabel> lblTeknolojiDestek{TipGrp, "lblTeknolojiDestek", {.msg = 31924}};

    // The index carries the meaning, so a new entry belongs at the end.
    Ctl<TComboBox> YurtDisiSecim{SecenekGrp, "YurtDisiSecim", {.label = 1257, .chars = 20, .change = ON(ChoiceClick)}};
    Ctl<TCheckBox> chbTeslimCari{SecenekGrp, "chbTeslimCari", {.msg = 4311}};
    Ctl<TCheckBox> chbKalemKumule{SecenekGrp, "chbKalemKumule", {.msg = 4864}};
    Ctl<TCheckBox> chkSatirdaIskDikkatAlma{SecenekGrp, "chkSatirdaIskDikkatAlma", {.msg = 4351}};
    Ctl<TCheckBox> chbSigara{SecenekGrp, "chbSigara", {.msg = 31917}};
    Ctl<TCheckBox> chkCariDizayn{SecenekGrp, "chkCariDizayn", {.msg = 31918}};
    Ctl<TCheckBox> chbEkMaliyet{SecenekGrp, "chbEkMaliyet", {.msg = 31915}};
    Ctl<TCheckBox> chkMuhtelif{SecenekGrp, "chkMuhtelif", {.msg = 31920}};
    // clang-format on
};
