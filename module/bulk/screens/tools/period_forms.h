// The three programs that clear up a period, up to a limit date.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/list.h"

// Frame for the period programs: it owns the limit date, the question, the log entry and the
// closing. A derived form supplies the count and the work, and may offer choices.
class TPeriodEndForm : public TFormChild {
public:
    TPeriodEndForm(TComponent* owner, const char* name, int caption);
    bool NeedsFormNavigator() const override { return false; }

    Ctl<TRadioGroup> Secim{this, "Secim", {.msg = 36005}};
    Ctl<TKorMaskEdit> Sinir_trh{this, "Sinir_trh", {.label = 1174, .chars = 12}};
    Ctl<TKorBitButton> tamambtn{this, "tamambtn", {.msg = 1015, .click = ON(tamambtnClick)}};
    Ctl<TKorBitButton> iptalbtn{this, "iptalbtn", {.msg = 1029, .click = ON(iptalbtnClick)}};
protected:
    // What a run would cost: the number of documents affected, and the text that follows this
    // number in the question.
    struct TLoss {
        int documents;
        QString question;
    };
    virtual TLoss LossUntil(const QDateTime& limit) const = 0;  // asked about first, when there are documents
    // Called after the user has agreed, or without a question when the count was 0, so it must
    // cope with having nothing to do.
    virtual void Run(const QDateTime& limit) = 0;
    // Fills the choices, selects the one at `first` and makes the group visible. Meant for the
    // derived constructor.
    void Offer(const QStringList& choices, int first);
private:
    void tamambtnClick(TComponent*);
    void iptalbtnClick(TComponent*) { Close(); }
};

// Deletes invoices and waybills, or just the waybills already invoiced.
class TFatIrsDonemSilme : public TPeriodEndForm {
public:
    explicit TFatIrsDonemSilme(TComponent* owner);
protected:
    TLoss LossUntil(const QDateTime& limit) const override;
    void Run(const QDateTime& limit) override;
};

// Deletes customer orders, supplier orders or both.
class TSiparisDonemselSilme : public TPeriodEndForm {
public:
    explicit TSiparisDonemselSilme(TComponent* owner);
protected:
    TLoss LossUntil(const QDateTime& limit) const override;
    void Run(const QDateTime& limit) override;
};

// Carries open orders over: delivered lines go and the others are reduced to what is still open.
// It has no choices, and warns as soon as it is shown.
class TSiparisDevri : public TPeriodEndForm {
public:
    explicit TSiparisDevri(TComponent* owner);
protected:
    void DoShow() override;
    TLoss LossUntil(const QDateTime& limit) const override;
    void Run(const QDateTime& limit) override;
};
