/*
 * Links the forms of a session with its data module and the host. The module registers itself in
 * the session, where forms and components find it when they have no direct owner of that type. It
 * passes messages to the status bar and the host, and turns the keys that a form hands on into
 * moves of the form's record or calls to the host.
 */
#include "module/ui/framework/data_module.h"
#include "module/core/session/session.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/neighbours.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

static const QString slot = "DataModule";
using TSlot = TRef<TBasGFrmDM>;

// The session keeps a TRef, not ownership, so that OfThread answers null once the module is gone.
TBasGFrmDM::TBasGFrmDM(TComponent* owner) : TDataModule(owner)
{
    if (TBasisClass* session = CurrentSession())
        session->RegisterInternalObject(slot, std::make_shared<TSlot>(this));
}

TBasGFrmDM::~TBasGFrmDM() = default;

TBasGFrmDM* TBasGFrmDM::OfThread()
{
    const TBasisClass* session = CurrentSession();
    const auto kept = session ? session->GetInternalObject<TSlot>(slot) : nullptr;
    return kept ? kept->get() : nullptr;
}

TBasGFrmDM* TKorvanMainFormDispatcher::GetBasGFrm(const TComponent* component)
{
    // The component's own module goes first; the one of the session is the fallback.
    auto* owner = component ? dynamic_cast<TBasGFrmDM*>(component->Owner()) : nullptr;
    return owner ? owner : TBasGFrmDM::OfThread();
}

TBasisKorForm* TBasGFrmDM::ActiveForm() const { return dynamic_cast<TBasisKorForm*>(Screen().ActiveForm()); }

void TBasGFrmDM::NotifyDataForPlugins(int kind, const QString& json)
{
    if (Host && ActiveForm())
        Host->PlugInEvent(kind, json);
}

void TBasGFrmDM::YazStatusBar(const QString& text)
{
    if (TBasisKorForm* form = ActiveForm())
        if (auto* bar = dynamic_cast<TStatusBar*>(form->FindComponent("StatusBarInfo")))
            bar->SetPanel(0, text);
    if (Host)
        Host->Notify(text);
}

// The form hears of a navigation key whether or not its record followed.
void TBasGFrmDM::OnChildFormKeyDown(uint16_t key, unsigned shift, TBasisKorForm& form)
{
    // Moving the record runs handlers that may close the form, so it is told of the action just if
    // it still exists.
    const TRef<TBasisKorForm> alive(&form);
    auto move = [&](TNavAction action, TNavKind button, bool allowed = true) {
        const auto act = [&] {
            // Tested inside `act`, that is after the field was left, because leaving it may change
            // what the record allows.
            if (allowed && form.Record.ButtonEnabled(button))
                form.Record.NavigateDataset(action);
            if (alive)
                form.KorDSMes(action);
        };
        // Cancelling drops what was typed, so the field need not be left and checked first. Other
        // actions wait for AfterLeaving.
        if (action == naCancel)
            act();
        else
            form.AfterLeaving(form, act);
    };
    // Page Up and Page Down belong to a grid that has the focus. The record then stays, but the
    // form still hears of the key. No focus at all counts as a grid.
    const bool inGrid = !form.ActiveControl() || form.ActiveControl()->InheritsFrom("TCustomGrid");
    if (shift == ssCtrl) {
        if (key == VK_HOME || key == VK_END)
            return move(key == VK_HOME ? naFirst : naLast, key == VK_HOME ? nkFirst : nkLast);
        if (Host && !form.Modal() && key == 'F')
            Host->KeyPressed(THostKey::Search, 0);
        if (Host && (key == 'D' || key == 'E'))
            Host->KeyPressed(THostKey::Desk, key == 'D');
        return;
    }
    if (shift == (ssCtrl | ssAlt) && key == 'K')
        ShowKarekodBarkodReader(form);
    // G stands in for F on keyboards where Ctrl+Alt+F types a sign
    if (shift == (ssCtrl | ssAlt) && (key == 'F' || key == 'G') && Host && !form.Modal())
        Host->KeyPressed(THostKey::Search, 1);
    // Below this, keys count just without modifiers.
    if (shift)
        return;
    switch (key) {
    case VK_NEXT: return move(naNext, nkNext, !inGrid);
    case VK_PRIOR: return move(naPrior, nkPrior, !inGrid);
    case VK_F5: return move(naPost, nkPost);
    case VK_F6: return move(naCancel, nkCancel);
    // With a locked document date F7 does nothing, and the form is not told either.
    case VK_F7: return form.DocumentDateLocked() ? void() : move(naDelete, nkDelete);
    case VK_F8: return move(naInsert, nkInsert);
    default: return;
    }
}
