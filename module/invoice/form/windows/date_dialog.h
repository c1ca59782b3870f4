// Asks for one date. That of an e-invoice sets limits: from its day to today, or to the seventh day after it.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"

class TfrmTesTarDeg : public TKorForm {
public:
    TfrmTesTarDeg(TComponent* owner, const QString& caption, const QString& label, bool sevenDays = false,
        const QDateTime& eInvoiceDate = {});
    static QDateTime Ask(
        TComponent* owner, const QString& caption = {}, const QString& label = {});  // empty: no answer

    // clang-format off
    Ctl<TKorMaskEdit> edtTesTar{this, "edtTesTar", {.text = "Teslim Tarihi", .exit = ON(edtTesTarExit)}};
    Ctl<TButton> btntamam{this, "btntamam", {.text = "&Tamam", .click = ON(btntamamClick)}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
    QDateTime TesTar;
private:
    bool DateFits();  // says why not
    void edtTesTarExit(TComponent*);
    void btntamamClick(TComponent*);

    const bool EfaturPrm;
    const QDateTime efaturaTarih;
};
