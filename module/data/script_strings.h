// A list of lines as scripts see it: over a list of its own, or over one that belongs to somebody else.
#pragma once
#include "platform/base/string_list.h"
#include <memory>

class TKorStrings {
public:
    TKorStrings() : own(std::make_unique<TStrings>()), list(own.get()) {}
    explicit TKorStrings(TStrings& others) : list(&others) {}
    QString Get_Text() const { return list->Text(); }
    void Set_Text(const QString& text) { list->SetText(text); }
    int Add(const QString& line) { return list->Add(line); }
    void Append(const QString& line) { Add(line); }
    void Delete(int index) { list->Delete(index); }
    void Clear() { list->Clear(); }
    int Get_Count() const { return list->Count(); }
    QString Get_Items(int index) const { return (*list)[index]; }
    // scripts keep a number beside a line
    intptr_t Get_Objects(int index) const { return reinterpret_cast<intptr_t>(list->Objects(index)); }
    void Set_Objects(int index, intptr_t value) { list->SetObject(index, reinterpret_cast<void*>(value)); }
    TStrings& Strings() const { return *list; }
private:
    std::unique_ptr<TStrings> own;
    TStrings* list;
};
