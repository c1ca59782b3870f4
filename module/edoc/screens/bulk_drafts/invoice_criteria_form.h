/*
 * Declares the e-invoice variant of the shared criteria page, which reaches it through the
 * overridden methods. The handlers of cmbIhracat and chbKumule both end in ChoicesChanged. What a
 * place in cmbIhracat means depends on OfferedKinds and on the chosen source, so the list,
 * OfferedKinds and Kind have to change together.
 */
#pragma once
#include "module/edoc/screens/bulk_drafts/criteria_form.h"

class TTopluEfaturaOlusturmaForm : public TTopluEBelgeForm {  // program 80
public:
    explicit TTopluEfaturaOlusturmaForm(TComponent* owner);
protected:
    QChar KindCode() const override;
    void ReadWishes(TBatchEDocParams& params) const override;
    void ShowList(const TBatchEDocParams& params) override;
    void TypeChosen() override;
    void ChoicesChanged() override;
private:
    void cmbIhracatChange(TComponent*) { ChoicesChanged(); }
    void chbKumuleClick(TComponent*) { ChoicesChanged(); }
    // In the order of cmbIhracat, since Kind looks up the chosen place in this result.
    std::vector<TEFatBelgeTip> OfferedKinds() const;
    TEFatBelgeTip Kind() const;
    // Read once at construction, so a changed parameter reaches only a form that is opened
    // afterwards.
    const bool exports;  // the company exports with e-invoices
    // ChoicesChanged compares it with FromApi() to see whether the list has to be filled anew.
    bool ofApi = false;  // what cmbIhracat offers now

public:
    // clang-format off
    Ctl<TComboBox> cmbIhracat{TipGrp, "cmbIhracat", {.label = 1257, .chars = 40, .change = ON(cmbIhracatChange)}};
    Ctl<TCheckBox> chbDisTicaret{TipGrp, "chbDisTicaret", {.msg = 4350}};

    Ctl<TCheckBox> chkSatirdaIskDikkatAlma{SecenekGrp, "chkSatirdaIskDikkatAlma", {.msg = 4351}};
    Ctl<TCheckBox> chbAttach{SecenekGrp, "chbAttach", {.msg = 31914}};
    Ctl<TCheckBox> chbSiparis{SecenekGrp, "chbSiparis", {.msg = 4353}};
    Ctl<TCheckBox> chbEkMaliyet{SecenekGrp, "chbEkMaliyet", {.msg = 31915}};
    Ctl<TCheckBox> chbBedelsiz{SecenekGrp, "chbBedelsiz", {.msg = 4355}};
    Ctl<TCheckBox> chbKumule{SecenekGrp, "chbKumule", {.msg = 4864, .click = ON(chbKumuleClick)}};
    Ctl<TRadioGroup> rgKum{SecenekGrp, "rgKum", {.msg = 31916}};
    Ctl<TCheckBox> chbTeslimCari{SecenekGrp, "chbTeslimCari", {.msg = 4311}};
    Ctl<TCheckBox> chbSigara{SecenekGrp, "chbSigara", {.msg = 31917}};
    Ctl<TCheckBox> chkCariDizayn{SecenekGrp, "chkCariDizayn", {.msg = 31918}};
    Ctl<TCheckBox> cbNotForCustom{SecenekGrp, "cbNotForCustom", {.msg = 31919}};
    Ctl<TCheckBox> chkMuhtelif{SecenekGrp, "chkMuhtelif", {.msg = 31920}};
    // clang-format on
};
