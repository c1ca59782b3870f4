#include "suite/scripts/script_editor.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "platform/ui/loss_question.h"
#include "suite/scripts/form_script.h"
#include "suite/scripts/stored_scripts.h"

static QString TitleOfScript(const QString& name)
{
    if (name == ConditionScriptName)
        return Msg(38006, "Condition script");
    if (name == AppGlobalScriptName)
        return Msg(38007, "Shared code (AppGlobal)");
    const QStringList program = name.section(' ', 1).split('/');
    return program.size() == 2
        ? GetProgramName({program[0].toInt(), program[1].toInt()}).remove('&') + " (" + name + ')'
        : name;
}

TScriptEditor::TScriptEditor(TComponent* owner, TBasisKorForm* scripted)
    : TKorForm(owner, "ScriptEditor", {.tag = 38005, .width = 900, .height = 600, .catalogue = 1}), form(scripted)
{
    CheckMayEditScripts();
    SetData("ScriptUygulanacak", false);  // no script can lock its own repair out
    Position = poScreenCenter;
    btnKontrol->SetKorButtonType(kbtnCheck);
    btnKaydet->SetKorButtonType(kbtnOk);
    Durum->SetSimplePanel(true);
    memScript->SetFont({.Name = "DejaVu Sans Mono", .Style = {}});
    memScript->SetWordWrap(false);
    memScript->SetScrollBars(ssBoth);
    memScript->WantTabs = true;
    memScript->AutoSelect = false;
    names = QStringList{ConditionScriptName, AppGlobalScriptName} + FormScriptNames();
    if (form)
        names += ScriptNameOf(*form);
    names.removeDuplicates();
    cbScript->SetStyle(csDropDownList);
    for (const QString& each : names)
        cbScript->Items.Add(TitleOfScript(each));
    Choose(form ? ScriptNameOf(*form) : ConditionScriptName);
}

void TScriptEditor::Choose(const QString& chosen)
{
    read = StoredScript(chosen);
    name = chosen;
    cbScript->SetItemIndex(int(names.indexOf(name)));
    memScript->SetText(read);
    memScript->SetSelStart(0);
    memScript->ClearUndo();
    Durum->SetSimpleText(ScriptIsSwitchedOn(name) ? QString() : Msg(38010, "Switched off: this script does not run."));
}

void TScriptEditor::cbScriptChange(TComponent*)
{
    const QString wanted = names.value(cbScript->ItemIndex(), name);
    cbScript->SetItemIndex(int(names.indexOf(name)));
    if (wanted != name && MayDropText())
        Choose(wanted);
}

bool TScriptEditor::MayDropText()
{
    return memScript->Text().trimmed() == read.trimmed()
        || ShowMessageDialog(Msg(38011, "The changes to the script are not saved. Give them up?"), mkYesNoLoss)
        == mrYes;
}

void TScriptEditor::Check()
{
    const QString text = memScript->Text();
    try {
        // The condition script's own line breaks are "<br>": one in a text would end that text.
        const TCompiledScript script = CompiledScript(
            name == ConditionScriptName ? QString(text).replace("<br>", "\n", Qt::CaseInsensitive) : text);
        const QStringList unfit = form && name == ScriptNameOf(*form) ? UnfitProcedures(*form, script) : QStringList();
        if (!unfit.isEmpty())
            ShowMessageDialog(
                Msg(38012, "The form has no component or event for:") + ' ' + unfit.join(", "), mkWarning);
    } catch (const EScriptFailed& error) {
        qsizetype start = 0;
        for (const QString& line : text.split('\n').mid(0, error.Place.Line - 1))
            start += line.size() + 1;
        memScript->SetFocus();
        memScript->SetSelStart(int(start) + error.Place.Column - 1);
        Durum->SetSimpleText(QString(error.what()).section("\r\n", 1, 3).replace("\r\n", "   "));
        throw;
    }
}

void TScriptEditor::btnKontrolClick(TComponent*)
{
    Check();
    Durum->SetSimpleText(Msg(38013, "No mistake was found."));
}

void TScriptEditor::btnKaydetClick(TComponent*)
{
    Check();
    const bool saved = SaveScript(name, read, memScript->Text());
    read = StoredScript(name);
    if (!saved)
        RaiseWarning(Msg(38014, "Somebody else has changed this script meanwhile."));
    Durum->SetSimpleText(Msg(38015, "Saved. It works from the next opening on."));
    if (!read.isEmpty() && !ScriptIsSwitchedOn(name))
        OfferSwitch();
}

void TScriptEditor::OfferSwitch()
{
    const QString question = name == ConditionScriptName
        ? Msg(38016, "The condition script is switched off.")
        : Msg(38017, "Scripts on forms and reports are switched off.");
    if (ShowMessageDialog(question, mkYesNo) == mrYes)
        SwitchScriptOn(name);
    else
        Durum->SetSimpleText(Msg(38010, "Switched off: this script does not run."));
}

void TScriptEditor::KeyDown(uint16_t& key, unsigned shift)
{
    if (key != VK_F5 || shift)
        return TKorForm::KeyDown(key, shift);
    key = 0;
    btnKaydet->Click();
}

void TScriptEditor::DoClose(TCloseAction& action)
{
    if (!Modal())
        action = caFree;
    TKorForm::DoClose(action);
}
