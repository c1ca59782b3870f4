/*
 * Deletes or cuts down old documents up to a limit date, after asking. The confirm button has the
 * derived form count what would be lost, puts the number into a question and, unless the user
 * declines, lets the form do the work, logs it and closes. Counting and work read the same date
 * and the same choice, so they cover the same selection. An exception during the work leaves the
 * window open, with no log entry and no message of completion.
 */
#include "module/bulk/screens/tools/period_forms.h"
#include "module/bulk/engine/tools/period_end.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

TPeriodEndForm::TPeriodEndForm(TComponent* owner, const char* name, int caption)
    : TFormChild(owner, name, {.tag = caption, .border = bsToolWindow, .catalogue = 1})
{
    Position = poScreenCenter;
    // Stays hidden unless a derived constructor calls Offer; TSiparisDevri has no choices and
    // leaves it so.
    Secim->SetVisible(false);
    Sinir_trh->SetEditMask(GetDateEditMask());
    Sinir_trh->SetDate(Today());
}

void TPeriodEndForm::Offer(const QStringList& choices, int first)
{
    Secim->Items.AddStrings(choices);
    Secim->SetItemIndex(first);
    Secim->SetVisible(true);
}

void TPeriodEndForm::tamambtnClick(TComponent*)
{
    Sinir_trh->SetFocus();  // where it stays after a refusal
    const QDateTime limit = Sinir_trh->Date();
    // The question is put only when there is something to lose. With a count of 0 the condition is
    // false at once and Run still follows.
    if (const auto [documents, question] = LossUntil(limit); documents
        && ShowMessageDialog(
               Msg(36035, "Documents up to %1: %2.").arg(Sinir_trh->Text()).arg(documents) + '\n' + question,
               mkYesNoLoss)
            != mrYes)
        return;
    Run(limit);
    // Without choices value() finds no line and yields an empty string; the blank that join leaves
    // at the end is trimmed.
    const QStringList detail{
        Msg(1174, "Limit date"), Sinir_trh->Text(), Secim->Items.Lines().value(Secim->ItemIndex())};
    WriteInternalLog(Caption(), detail.join(' ').trimmed());
    ShowMessageDialog(Msg(1253, "The operation is complete."), mkNotice);
    Close();
}

TFatIrsDonemSilme::TFatIrsDonemSilme(TComponent* owner) : TPeriodEndForm(owner, "FatIrsDonemSilme", 45)
{
    Offer({Msg(2084, "Invoices and waybills"), Msg(2083, "Invoiced waybills")}, 0);
}

TPeriodEndForm::TLoss TFatIrsDonemSilme::LossUntil(const QDateTime& limit) const
{
    // The second choice, index 1, restricts both the count and the deletion to invoiced waybills.
    return {CountOldDocuments(limit, Secim->ItemIndex() == 1), Msg(36036, "They will be deleted for good. Go on?")};
}

void TFatIrsDonemSilme::Run(const QDateTime& limit) { DeleteOldDocuments(limit, Secim->ItemIndex() == 1); }

TSiparisDonemselSilme::TSiparisDonemselSilme(TComponent* owner) : TPeriodEndForm(owner, "SiparisDonemselSilme", 71)
{
    // Starts with both kinds of order selected.
    Offer({Msg(30, "Customer order"), Msg(32, "Supplier order"), Msg(1175, "All")}, 2);
}

static const std::vector<TAltFat>& OrderKinds(int choice)
{
    // Indexed by the position of the choice in Offer, so both lists must keep the same order; 2
    // stands for both kinds. The vectors are static because a reference to one is returned.
    static const std::vector<TAltFat> kinds[] = {{afSSip}, {afASip}, {afSSip, afASip}};
    return kinds[choice];
}

TPeriodEndForm::TLoss TSiparisDonemselSilme::LossUntil(const QDateTime& limit) const
{
    return {CountOldOrders(limit, OrderKinds(Secim->ItemIndex())),
        Msg(2068, "The orders up to this date will be deleted for good. Go on?")};
}

void TSiparisDonemselSilme::Run(const QDateTime& limit) { DeleteOldOrders(limit, OrderKinds(Secim->ItemIndex())); }

TSiparisDevri::TSiparisDevri(TComponent* owner) : TPeriodEndForm(owner, "SiparisDevri", 46) {}

void TSiparisDevri::DoShow()
{
    // The base class shows the window first, then the warning appears over it. The same warning
    // returns in the question, now with the number of orders.
    TPeriodEndForm::DoShow();
    ShowMessageDialog(
        Msg(1251, "Delivered lines are deleted, the others cut to what is open. This cannot be undone."), mkNotice);
}

TPeriodEndForm::TLoss TSiparisDevri::LossUntil(const QDateTime& limit) const
{
    return {CountOrdersToCarry(limit),
        Msg(1251, "Delivered lines are deleted, the others cut to what is open. This cannot be undone.") + '\n'
            + Msg(1777, "Go on?")};
}

void TSiparisDevri::Run(const QDateTime& limit) { CarryOrdersOver(limit); }
