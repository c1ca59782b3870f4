// A receiver may have several mailboxes: the user says to which one an envelope goes.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"

class TfrmAliasList : public TKorForm {
public:
    TfrmAliasList(TComponent* owner, const QString& cariKod, const QStringList& aliases);
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TKorEdit> txtCariKodu{this, "txtCariKodu", {.label = 1121, .chars = 16}};
    Ctl<TKorEdit> txtCariIsim{this, "txtCariIsim", {.label = 1122, .chars = 44}};
    Ctl<TComboBox> cmbCariAlias{this, "cmbCariAlias", {.label = 4931, .chars = 44}};
    Ctl<TKorBitButton> btntamam{this, "btntamam", {.text = "&Tamam", .click = ON(btntamamClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
private:
    void btntamamClick(TComponent*) { ModalResult = mrOk; }
};

// The only one is taken unasked. Empty: there is none, or the user leaves the choice to the customer's card.
QString ChooseAlias(
    TComponent* owner, const QString& vergiNo, const QString& cariKod, const QString& tesCariKod, bool irsaliye);
