// "e-Tahsilat Linki Ekleme Kuralı": conditions on invoices whose e-invoices get a link for paying online.
#pragma once
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/definitions/definition_form.h"

class TFrmTahsilatLinkKural : public TTanimFrm {
public:
    explicit TFrmTahsilatLinkKural(TComponent* owner);
    // clang-format off
    Ctl<TKorEdit> edtKuralNo{UstPnl, "edtKuralNo", {.text = "Kural No", .chars = 8, .max = 9, .button = "rbKuralNo",
        .lookup = &Rules, .exit = ON(edtKuralNoExit)}};
    // Not tied to a field: ShowRecord fills it and Check reads it back.
    Ctl<TViewKisit> vKisit{this, "vKisit", {.at = {0, 0, 0, 210}, .align = alTop}};
    Ctl<TPanel> pnlAciklama{this, "pnlAciklama", {.align = alTop}};
    Ctl<TDBKEdit> edtAciklama{pnlAciklama, "edtAciklama", {.text = "Açıklama", .chars = 50, .max = 100, .source = TanimDS,
        .field = "ACIKLAMA"}};
    // clang-format on
    static const TPickerDef Rules;
protected:
    void FormCreate(TComponent* sender) override;
    // The key is a plain edit without a database field, so ShowRecord has to write the number into
    // it.
    TWinControl* Key() override { return edtKuralNo; }
    void ShowRecord() override;
    void Check() override;
private:
    // Leaving the number looks the rule up or begins a new one. The edit takes at most nine
    // characters, and 999999999 still fits the int that the handler converts to.
    void edtKuralNoExit(TComponent*);
    void vKisitNeedGuide(TComponent*, const QString& name, const QString& description, TFieldType, QString& value);
    void vKisitChangeData(TComponent*);
};
