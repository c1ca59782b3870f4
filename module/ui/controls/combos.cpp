/*
 * Ties a combo box to a dataset field whose stored codes may differ from the captions shown.
 * ShowValue brings the field into the box, Change marks the link as modified, and StoreValue
 * writes the chosen item's code back.
 */
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "platform/base/errors.h"
#include "platform/base/property_table.h"

PUBLISH(TKorComboBox, TComboBox, PROP(TKorComboBox, "Value", c.Value(), c.SetValue(v.toString())))

QString TKorComboBox::Value() const
{
    const int i = ItemIndex();
    return i >= 0 && i < Values.Count() ? Values[i] : Text();
}

void TKorComboBox::SetValue(const QString& value)
{
    // With items Cash and Card and Values N and K, "K" selects Card; "X" selects nothing and
    // stands as text, which Value then returns.
    const int i = Values.Count() ? int(Values.Lines().indexOf(value)) : Items.IndexOf(value);
    if (i >= 0 && i < Items.Count())
        SetItemIndex(i);
    else {
        SetItemIndex(-1);
        showing = true;
        SetText(value);
        showing = false;
    }
}

void TKorComboBox::Declare(const TDef& def)
{
    TComboBox::Declare(def);
    SetDataField(QString::fromLatin1(def.field));
    SetDataSource(def.source);
}

void TKorComboBox::SetEnabled(bool on)
{
    TComboBox::SetEnabled(on);
    EnableLabelOf(*this);
}

bool TKorComboBox::CanModify() { return TComboBox::CanModify() && (!DataSource() || Edit()); }

void TKorComboBox::Change()
{
    if (!showing && DataSource())
        TFieldDataLink::Modified();
    if (!showing)
        TComboBox::Change();
}

void TKorComboBox::DoExit()
{
    try {
        UpdateRecord();
    } catch (const std::exception&) {
        SetFocus();
        Abort();
    }
    TComboBox::DoExit();
}

void TKorComboBox::ShowValue()
{
    if (!DataSource())
        return;
    SetValue(Field() ? Field()->AsString() : QString());
    ClearUndo();
    // SetValue stays silent, so the event is run by hand, and just for a value that matched an
    // item.
    if (WhenDataChangeInvokeSelfChange && ItemIndex() >= 0)
        OnChange(this);
}

void TKorComboBox::StoreValue() { Field()->Set(Value()); }
