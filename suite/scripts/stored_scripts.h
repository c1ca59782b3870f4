// The texts of a company's scripts, by name: a form's class, a report, or one of the two below.
#pragma once
#include <QStringList>
class TForm;

inline const QString ConditionScriptName = "KOSSCRIPT", AppGlobalScriptName = "AppGlobal";
// "TGnlFatFrm"; of a report or a card, whose class serves many, with its program: "TRaporForm 1/26"
QString ScriptNameOf(const TForm& form);
QStringList FormScriptNames();  // those that have a text

QString CachedFormScript(const QString& name);  // for running; empty without one
QString StoredScript(const QString& name);      // as it stands in the database now

void CheckMayEditScripts();  // they run SQL with the program's rights: only administrators
// False, and nothing is written: the stored text is no longer the one that was read.
bool SaveScript(const QString& name, const QString& read, const QString& text);
bool ScriptIsSwitchedOn(const QString& name);
void SwitchScriptOn(const QString& name);  // for all branches; one switch serves all forms and reports
// Where scripts are switched on, and as long as the owner lives: a script that was saved elsewhere counts here too.
void WatchScripts(class TBasisClass& session, class TComponent& owner);
