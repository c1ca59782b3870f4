// Help: a page about the window in use, and the keys that work in every form.
#pragma once
#include <QStringList>
#include <vector>
class TForm;

void ShowHelpForActiveForm();           // what goes wrong is shown, not raised
std::vector<QStringList> CommonKeys();  // a key, and what it does
void ShowKeyHelp();                     // the same as a list to look things up in

using TShowKorvanHelp = void(TForm* form, int module, int program);  // export of "Yardim"; -1: of no program
