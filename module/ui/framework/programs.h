// The programs of the menu. Each folder of screens registers its own, in its file programs.cpp:
//     static const TPrograms programs(200, {{1, 18, "Kayit_Mi", "MasrafMerkezleri__1__18", 9729,
//     OpenProgram<TMasrafMerkezi>}});
#pragma once
#include "platform/ui/form.h"

struct TProgramRow {
    int module, program;
    const char* group;                  // name of the menu that it stands in
    const char* name;                   // of its menu item, which ends with both numbers: SatisFaturasi__1__1
    int caption;                        // message; a negative one of the common catalogue
    TForm* (*open)(TComponent& owner);  // makes and shows its form
};
struct TPrograms {
    TPrograms(int place, std::initializer_list<TProgramRow> rows);  // smaller places come first in a menu
};
const std::vector<TProgramRow>& ProgramTable();
bool HasProgram(int module, int program);  // false: it is one of the suite's other modules

// A menu of programs. Every module has "Kayit_Mi" (100), "Islemler_Mi" (200) and "StandartRaporlar_Mi" (900).
struct TMenuGroup {
    const char* name;
    int caption;
};
struct TMenuGroups {
    TMenuGroups(int place, std::initializer_list<TMenuGroup> groups);
};
const std::vector<TMenuGroup>& MenuGroups();

template <class F> TForm* OpenProgram(TComponent& owner)
{
    F* form = TForm::New<F>(&owner);
    form->Show();
    return form;
}
