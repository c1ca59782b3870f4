/*
 * Adds and reads lines for scripts; an index outside the list reads as an empty text or 0.
 */
#include "module/data/script_strings.h"

int TKorStrings::Add(const QString& line)
{
    list->Add(line);
    return list->Count() - 1;
}

QString TKorStrings::Get_Items(int index) const { return index >= 0 && index < list->Count() ? (*list)[index] : QString(); }
intptr_t TKorStrings::Get_Objects(int index) const { return index >= 0 && index < list->Count() ? reinterpret_cast<intptr_t>(list->Objects(index)) : 0; }
