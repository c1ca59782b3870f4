/*
 * Declares the criteria form for drafting e-waybills, which fills in the steps of the general
 * criteria form and adds the kind of waybill and the options for the drafts. Whether a document is
 * passed to the constructor decides for the form's whole life which of its two ways of working it
 * follows.
 */
#pragma once
#include "module/edoc/screens/bulk_drafts/criteria_form.h"

// Program 124; and after a save, for the one document.
class TTopluEirsaliyeOlusturmaForm : public TTopluEBelgeForm {
public:
    // The document is read during construction only; afterwards the form remembers just that there
    // was one.
    explicit TTopluEirsaliyeOlusturmaForm(TComponent* owner, const TGnlFat* document = nullptr);
protected:
    void ReadWishes(TBatchEDocParams& params) const override;
    void ShowList(const TBatchEDocParams& params) override;
    bool HasOtherDrafts(const TBatchEDocParams& params) const override;
    void ChoicesChanged() override;
    void FormCreate(TComponent* sender) override;
private:
    void ShowDocument(const TGnlFat& document);
    void ChoiceClick(TComponent*) { ChoicesChanged(); }
    void chbSaklanmisClick(TComponent*);
    void NumberClick(TComponent* button);
    TEIrsFlag SelectedDocTypeFlag() const;
    const bool ModalForm;

public:
    // clang-format off
    Ctl<TComboBox> cmbIhracat{TipGrp, "cmbIhracat", {.label = 1257, .chars = 40, .change = ON(ChoiceClick)}};
    // Its click handler also sets chbKumule, so the two boxes are not independent.
    Ctl<TCheckBox> chbSaklanmis{TipGrp, "chbSaklanmis", {.msg = 5155, .click = ON(chbSaklanmisClick)}};

    Ctl<TCheckBox> chbSiparis{SecenekGrp, "chbSiparis", {.msg = 4353}};
    Ctl<TCheckBox> chbFiyatBas{SecenekGrp, "chbFiyatBas", {.msg = 4870}};
    Ctl<TCheckBox> chbKumule{SecenekGrp, "chbKumule", {.msg = 4864}};
    Ctl<TCheckBox> chbTeslimCari{SecenekGrp, "chbTeslimCari", {.msg = 4311}};
    Ctl<TCheckBox> chkCariDizayn{SecenekGrp, "chkCariDizayn", {.msg = 31918}};
    // clang-format on
};
