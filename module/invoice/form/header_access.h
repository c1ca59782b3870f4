// Fields of the form by value. A field that the layout freed takes nothing and reads as empty.
#pragma once
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/edits.h"
#include "platform/ui/controls/list.h"

inline void Put(TWinControl* field, const QString& text)
{
    if (field)
        field->SetText(text);
}
inline void Put(TKorMaskEdit* field, const QDateTime& date)
{
    if (field)
        field->SetDate(date);
}
inline void Put(TKorEdit* field, double value)
{
    if (field)
        field->SetFloat(value);
}
inline void Tick(TCheckBox* box, bool on)
{
    if (box)
        box->SetChecked(on);
}
inline void Choose(TComboBox* list, int item)
{
    if (list)
        list->SetItemIndex(item);
}
inline void FillList(TComboBox* list, const QStringList& items)
{
    if (!list)
        return;
    list->SetStyle(csDropDownList);
    list->Items.Clear();
    for (const QString& item : items)
        list->Items.Add(item);
    list->SetItemIndex(items.isEmpty() ? -1 : 0);
}
inline void ChooseByLetter(TComboBox* list, QChar letter)
{
    for (int i = 0; list && i < list->Items.Count(); i++)
        if (list->Items[i].startsWith(letter, Qt::CaseInsensitive))
            return list->SetItemIndex(i);
}
inline void Allow(TControl* control, bool on)
{
    if (control)
        control->SetEnabled(on);
}

inline QString TextOf(const TWinControl* field) { return field ? field->Text().trimmed() : QString(); }
inline QDateTime DateOf(const TKorMaskEdit* field) { return field ? field->Date() : QDateTime(); }
inline bool IsTicked(const TCheckBox* box) { return box && box->Checked(); }
inline int ChoiceOf(const TComboBox* list) { return list ? list->ItemIndex() : -1; }

inline TLabel* LabelOf(const TWinControl* field)
{
    return field ? static_cast<TLabel*>(field->Owner()->FindComponent(LabelNameOf(field->Name()))) : nullptr;
}
inline void SetLabel(const TWinControl* field, const QString& caption)
{
    if (TLabel* label = LabelOf(field))
        label->SetCaption(caption);
}

inline QString FormText(int message, int module = 1) { return GetModuleMessageText(message, module); }
