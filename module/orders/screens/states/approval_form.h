// Approves one order, or takes its approval back.
#pragma once
#include "module/orders/dialogs/states/order_form.h"

class TSipOnay_form : public TOrderStateForm {
public:
    // 32064 is also the number under which orderStatePrograms lists this form.
    explicit TSipOnay_form(TComponent* owner) : TOrderStateForm(owner, "SipOnay_form", 32064) {}

protected:
    void FormCreate(TComponent* sender) override;
    TPickerRequest OrdersToPick() const override;
    QString Refusal(const std::optional<TOrderHeader>& order) const override;
    void Run() override;

private:
    // Index 0 is the entry that FormCreate adds first; changing the order there would swap
    // approving and taking back.
    bool Approving() const { return Islem_Tipi->ItemIndex() == 0; }
};
