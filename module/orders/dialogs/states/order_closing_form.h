// Closes order lines of which nothing more will be delivered, and opens them again: from the menu, or right after a
// document that delivered them.
#pragma once
#include "module/orders/dialogs/states/order_form.h"
#include "module/ui/controls/restriction_frame.h"

class TSipAcKapa_Form : public TOrderStateForm {
public:
    // With lines: only these are shown, to be closed.
    explicit TSipAcKapa_Form(TComponent* owner, TOrderLineStates delivered = {}, TAltFat kind = afSSip);

    // clang-format off
    Ctl<TCheckBox> chkDatOlmasin{grpSecim, "chkDatOlmasin", {.msg = 3681}};
    Ctl<TCheckBox> chkTumSiparisler{grpSecim, "chkTumSiparisler", {.msg = 32062, .click = ON(chkTumSiparislerClick)}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    TPickerRequest OrdersToPick() const override;
    QString Refusal(const std::optional<TOrderHeader>& order) const override;
    void Run() override;
    void Reset() override;

private:
    bool Closing() const { return Islem_Tipi->ItemIndex() == 1; }
    void chkTumSiparislerClick(TComponent*);
    std::vector<int> LinesWithinRights(const std::vector<TOrderLineState*>& marked) const;
    TOrderLineStates delivered;
    const TAltFat deliveredKind;
    const bool FatCreate;  // it follows a document
};

class TFrmSipKisit : public TKorForm {  // which orders are listed
public:
    explicit TFrmSipKisit(TComponent* owner);
    QString FSonuc;  // a condition over MAS

    Ctl<TViewKisit> vkSipamas{this, "vkSipamas", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{pnlAlt, "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{pnlAlt, "btnIptal", {.msg = 1922}};

private:
    void btnTamamClick(TComponent*);
    void vkSipamasNeedGuide(TComponent*, const QString& field, const QString&, TFieldType, QString& value);
};

// Each line is "number~line". Nothing is shown when none of them belongs to an open order.
void OfferToCloseOrderLines(TComponent* owner, const QStringList& orderLines, TAltFat kind);
