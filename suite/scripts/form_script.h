// A script at work in one form: its names, its events, its menu.
#pragma once
#include "module/ui/framework/base_form.h"
#include "module/ui/scripting/core_script.h"

class TFormScript : public TComponent {
public:
    explicit TFormScript(TBasisKorForm& form) : TComponent(nullptr), form(&form) {}
    void Start(const QString& text);  // a mistake is told, and the form goes on without the script
    void BuildCustomMenu(const QStringList& items, bool separate);
private:
    class THook;
    enum class TFailure : bool { Raised, Told };
    void Hook(const QString& procedure);
    void Call(const QString& procedure, TComponent* sender, TFailure failure);
    void RemoveCustomMenu();
    void MenuClick(TComponent* item);
    void FormGoes(TComponent* sender);
    const TRef<TBasisKorForm> form;
    std::optional<KorvanCoreScript> host;
    TNotifyEvent formsOwnDestroy;
    TRef<TPopupMenu> customMenu, formsOwnMenu;
};

// Procedures that are named like those of events, though the form has no such component or event.
QStringList UnfitProcedures(TBasisKorForm& form, const TCompiledScript& script);
