/*
 * Ties edits, memos, combo boxes, check boxes, radio groups and labels to a dataset field, since
 * each control here is its own TFieldDataLink. Declare attaches the field, ShowValue brings its
 * value into the control and StoreValue takes the control's value back. A change by the user must
 * first get leave from Edit() and is then reported through Modified(). DoExit calls UpdateRecord
 * before anything else. The text controls raise showing while the field writes into them, so that
 * this does not count as typing.
 */
#include "platform/ui/controls/data_controls.h"
#include "platform/base/errors.h"
#include "platform/base/property_table.h"
#include "platform/ui/form.h"

// A component that is no TDataSource becomes null in the cast. DataField reads as empty while the
// link has no field, even if a name was set.
#define DATA_PROPS(Class) \
    PROP(Class, "DataSource", static_cast<TComponent*>(c.DataSource()), \
        c.SetDataSource(dynamic_cast<TDataSource*>(v.value<TComponent*>()))), \
        PROP(Class, "DataField", c.Field() ? c.Field()->FieldName() : QString(), c.SetDataField(v.toString()))
PUBLISH(TBoundEdit, TCustomMaskEdit, DATA_PROPS(TBoundEdit))
PUBLISH(TDBMemo, TMemo, DATA_PROPS(TDBMemo))
PUBLISH(TDBCheckBox, TCheckBox, DATA_PROPS(TDBCheckBox), FIELD(TDBCheckBox, ValueChecked),
    FIELD(TDBCheckBox, ValueUnchecked))
PUBLISH(TDBComboBox, TComboBox, DATA_PROPS(TDBComboBox))
PUBLISH(TDBRadioGroup, TRadioGroup, DATA_PROPS(TDBRadioGroup))
PUBLISH(TDBText, TLabel, DATA_PROPS(TDBText))

static void Bind(TFieldDataLink& link, const TDef& def)
{
    link.SetDataField(QString::fromLatin1(def.field));
    link.SetDataSource(def.source);
}

// What a control holds is stored when the focus leaves it. A value that the field refuses keeps the focus, without a
// word.
template <class T> static void StoreOnExit(T& control, TFieldDataLink& link)
{
    try {
        link.UpdateRecord();
    } catch (const std::exception&) {
        control.SetFocus();
        // Decided at compile time: a control without SelectAll simply lacks this step.
        if constexpr (requires { control.SelectAll(); })
            control.SelectAll();
        // Ends the exit, so the steps that follow StoreOnExit in each DoExit are not reached.
        Abort();
    }
}

// ---- edits and memos

void TBoundEdit::Declare(const TDef& def)
{
    TCustomMaskEdit::Declare(def);
    Bind(*this, def);
}

// The control is asked first, so a read-only one does not put the dataset into edit.
bool TBoundEdit::CanModify() { return TCustomMaskEdit::CanModify() && Edit(); }

void TBoundEdit::Change()
{
    // The class name is needed here: plain Modified is the text control's flag, not the link's
    // method.
    if (!showing)
        TFieldDataLink::Modified();
    TCustomMaskEdit::Change();
}

void TBoundEdit::DoEnter()
{
    // With such a handler the text for display can differ from the value; FieldText picks by
    // focus, so the text is loaded again on entering and on leaving.
    if (Field() && Field()->OnGetText)
        Reset();
    TCustomMaskEdit::DoEnter();
}

void TBoundEdit::DoExit()
{
    // Storing comes before Reset, which would otherwise replace the typed text with the field's
    // old value.
    StoreOnExit(*this, *this);
    if (Field() && Field()->OnGetText)
        Reset();
    TCustomMaskEdit::DoExit();
}

bool TBoundEdit::KeyAction(uint16_t key, unsigned shift)
{
    if (key != VK_ESCAPE || shift || !TTextControl::Modified)
        return TCustomMaskEdit::KeyAction(key, shift);
    Reset();
    SelectAll();
    return true;
}

QString TBoundEdit::FieldText() const
{
    return !Field() ? QString() : Focused() ? Field()->AsString() : Field()->DisplayText();
}

void TBoundEdit::ShowValue()
{
    showing = true;
    SetText(FieldText());
    showing = false;
    // TTextControl::SetText returns early on an equal text and leaves the flag as it was, so it is
    // cleared here too.
    TTextControl::Modified = false;
    ClearUndo();  // it would bring back another row's text
}

// A blank edit passes an empty QVariant, while TBoundText passes its text even when that is empty.
void TBoundEdit::StoreValue() { Field()->Set(IsBlank() ? QVariant() : QVariant(Text())); }

template <class Base> void TBoundText<Base>::Declare(const TDef& def)
{
    Base::Declare(def);
    Bind(*this, def);
}

template <class Base> bool TBoundText<Base>::CanModify() { return Base::CanModify() && Edit(); }

template <class Base> void TBoundText<Base>::Change()
{
    if (!showing)
        TFieldDataLink::Modified();
    Base::Change();
}

template <class Base> void TBoundText<Base>::DoExit()
{
    StoreOnExit(*this, *this);
    Base::DoExit();
}

template <class Base> void TBoundText<Base>::ShowValue()
{
    showing = true;
    this->SetText(Field() ? Field()->AsString() : QString());
    showing = false;
    this->ClearUndo();
}

template <class Base> void TBoundText<Base>::StoreValue() { Field()->Set(Base::Text()); }

// The template's bodies stand in this file, so each further Base needs a line here or it will not
// link.
template class TBoundText<TMemo>;
template class TBoundText<TComboBox>;

// ---- choices

void TDBCheckBox::Declare(const TDef& def)
{
    TCheckBox::Declare(def);
    Bind(*this, def);
}

void TDBCheckBox::Toggle()
{
    if (!Edit())
        return;
    Modified();
    TCheckBox::Toggle();
}

void TDBCheckBox::DoExit()
{
    StoreOnExit(*this, *this);
    TCheckBox::DoExit();
}

static bool OneOf(const QString& values, const QString& text)
{
    // Whole entries are compared and blanks around ";" count: "Y;1" matches "y" and "1", but "Y;
    // 1" does not match "1".
    return values.split(';').contains(text, Qt::CaseInsensitive);
}

void TDBCheckBox::ShowValue()
{
    const TField* field = Field();
    // A null is grayed where AllowGrayed permits. So is a text found in neither list; without
    // AllowGrayed both show as unchecked.
    if (!field || field->IsNull())
        ShowState(field && AllowGrayed ? cbGrayed : cbUnchecked);
    else if (field->DataType() == ftBoolean)
        ShowState(field->AsBoolean() ? cbChecked : cbUnchecked);
    else
        ShowState(OneOf(ValueChecked, field->AsString()) ? cbChecked
                : AllowGrayed && !OneOf(ValueUnchecked, field->AsString())
                ? cbGrayed
                : cbUnchecked);
}

void TDBCheckBox::StoreValue()
{
    // Grayed goes back as null. With ValueChecked "Y;1" a checked box writes "Y", even if the
    // field held "1" before.
    if (State() == cbGrayed)
        Field()->Clear();
    else if (Field()->DataType() == ftBoolean)
        Field()->Set(Checked());
    else
        Field()->Set((Checked() ? ValueChecked : ValueUnchecked).section(';', 0, 0));
}

void TDBRadioGroup::Declare(const TDef& def)
{
    TRadioGroup::Declare(def);
    Bind(*this, def);
}

void TDBRadioGroup::UserSelect(int index)
{
    if (!Usable() || index == ItemIndex() || !Edit())
        return;
    // Reported before the choice, because the base class runs OnClick from there.
    Modified();
    TRadioGroup::UserSelect(index);
}

void TDBRadioGroup::DoExit()
{
    StoreOnExit(*this, *this);
    TRadioGroup::DoExit();
}

// Values may be shorter than Items: with items A, B, C and values 1, 2, item 0 gives "1" and item
// 2 gives "C".
QString TDBRadioGroup::ValueOf(int index) const { return index < Values.Count() ? Values[index] : Items[index]; }

void TDBRadioGroup::ShowValue()
{
    // Searches from the end, so the last of several equal values wins. Without a field or a match
    // it ends at -1, and ShowItemIndex shows that without running OnClick.
    int found = Items.Count() - 1;
    while (found >= 0 && (!Field() || ValueOf(found) != Field()->AsString()))
        found--;
    ShowItemIndex(found);
}

void TDBRadioGroup::StoreValue()
{
    // With no item chosen the field keeps its value, which may be one that no item stands for.
    if (ItemIndex() >= 0)
        Field()->Set(ValueOf(ItemIndex()));
}

void TDBText::Declare(const TDef& def)
{
    TLabel::Declare(def);
    Bind(*this, def);
}

void TDBText::ShowValue() { SetCaption(Field() ? Field()->DisplayText() : QString()); }
