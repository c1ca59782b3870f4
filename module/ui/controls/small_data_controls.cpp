/*
 * Binds small controls to a field or to the user's settings. The date picker and the tick list ask
 * the dataset for edit mode before a change by the user and write to the field when the focus
 * leaves. The combo box reads the distinct values of its column on first entry and keeps them
 * until ClearItems. The title bar stores its open or folded state under a key of its own and
 * restores it when it is given its panel.
 */
#include "module/ui/controls/small_data_controls.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/user_values.h"
#include "platform/ui/form.h"

// A failed store puts the focus back and passes the exception on, so the rest of the caller's
// DoExit does not run and the user stays on the wrong value.
template <class T> static void StoreOnExit(T& control)
{
    try {
        control.UpdateRecord();
    } catch (...) {
        control.SetFocus();
        throw;
    }
}

// --- values that the column holds

void TDBDistCombo::ClearItems()
{
    Items.Clear();
    read = false;
}

void TDBDistCombo::SetFilter(const TTableCondition& newFilter)
{
    // Values read under the former filter may not meet the new one, so the list is dropped and
    // read again on the next entry.
    filter = newFilter;
    ClearItems();
}

void TDBDistCombo::ReadItems()
{
    const auto* query = DataSource() ? dynamic_cast<TXQuery*>(DataSource()->DataSet()) : nullptr;
    // Leaving here or at the empty table name keeps read false, so a later entry tries again once
    // field and session are there.
    if (read || !Field() || !CurrentSession())
        return;
    QString table = TableName.trimmed();
    // With a supplementary table, a field named "KUR.ISIM" gives the table KUR; without one the
    // query's own table is taken.
    if (table.isEmpty() && query)  // beside a supplementary table each field names its own
        table = query->SuppTableName.isEmpty() ? query->TableName : Field()->FieldName().section('.', 0, 0);
    if (table.isEmpty())
        return;
    read = true;
    // Works on a copy: adding to filter itself would pile up one more NOT NULL with each reading.
    TTableCondition condition = filter;
    condition.And(Field()->FieldName() + " IS NOT NULL");
    TTableSearch rows(table, {Field()->FieldName()}, condition);
    rows.Distinct = true;
    // Zero means no limit, so a number beyond practical size stands in for it.
    for (int row : rows.Find({}, MaxDistincts ? MaxDistincts : 1'000'000'000))
        Items.Add(rows.Text(row, 0));
}

void TDBDistCombo::DoEnter()
{
    if (!MaxLength && Field())
        MaxLength = Field()->Size();
    ReadItems();
    TKorComboBox::DoEnter();
}

void TDBDistCombo::DoExit()
{
    // A MaxLength set by the caller may exceed the column, and DoEnter leaves it alone, so the
    // text is cut here: with size 8 the first 8 characters stay.
    if (const int size = Field() ? Field()->Size() : 0; size > 0 && Text().size() > size)
        SetText(Text().left(size));
    // A newly typed value joins the list at once, without another query.
    if (!Text().isEmpty() && Items.IndexOf(Text()) < 0)
        Items.Add(Text());
    TKorComboBox::DoExit();
    last.Keep(Text());
}

bool TDBDistCombo::KeyAction(uint16_t key, unsigned shift)
{
    if (key == VK_DOWN && shift == ssCtrl && !QTables.trimmed().isEmpty() && !Text().trimmed().isEmpty()) {
        CallQuickView(QFields, QTables, QSuppState, Text().trimmed());
        return true;
    }
    return last.Recall(*this, key, shift) || TKorComboBox::KeyAction(key, shift);
}

// --- date

void TDBDateTime::Declare(const TDef& def)
{
    TDateTimePicker::Declare(def);
    SetDataField(QString::fromLatin1(def.field));
    SetDataSource(def.source);
}

void TDBDateTime::UserPick(const QDateTime& newValue)
{
    // Edit comes before the change: when it is refused, the date shown stays as it was.
    if (ReadOnly || !Edit())
        return;
    Modified();
    TDateTimePicker::UserPick(newValue);
}

bool TDBDateTime::KeyAction(uint16_t key, unsigned shift)
{
    if (key != VK_RIGHT || shift != ssCtrl || !last.isValid())
        return TDateTimePicker::KeyAction(key, shift);
    UserPick(last);
    // Posted, not sent, so the focus moves after this key has been dealt with; leaving then runs
    // DoExit, which stores the date.
    PostMessage(Form()->Handle(), WM_NEXTDLGCTL);
    return true;
}

void TDBDateTime::DoExit()
{
    StoreOnExit(*this);
    // Taken after the store, so a date that the field refused is never offered again by
    // Ctrl+Right.
    last = DateTime();
    TDateTimePicker::DoExit();
}

void TDBDateTime::ShowValue()
{
    if (Field() && Field()->AsDateTime().isValid())
        SetDateTime(Field()->AsDateTime());
}

void TDBDateTime::StoreValue() { Field()->Set(DateTime()); }

// --- bits

void TDBCheckListBox::Declare(const TDef& def)
{
    TCheckListBox::Declare(def);
    SetDataField(QString::fromLatin1(def.field));
    SetDataSource(def.source);
}

int TDBCheckListBox::GetCheckedMask() const
{
    // Unsigned, so that bit 31 can be set without overflow. Items 0 and 2 ticked give 1 + 4 = 5,
    // and SetMask(5) ticks the same two.
    unsigned mask = 0;
    for (int i = 0; i < Items.Count(); i++)
        if (Checked(i))
            mask |= 1u << (i % 32);
    return int(mask);
}

void TDBCheckListBox::SetMask(int mask)
{
    for (int i = 0; i < Items.Count(); i++)
        SetChecked(i, unsigned(mask) >> (i % 32) & 1);
}

void TDBCheckListBox::CheckItemsByVal(const QString& texts)
{
    const QStringList wanted = texts.split(',', Qt::SkipEmptyParts);
    for (int i = 0; !wanted.isEmpty() && i < Items.Count(); i++)
        SetChecked(i, wanted.contains(Items[i], Qt::CaseInsensitive));
}

void TDBCheckListBox::UserCheck(int i)
{
    // Without a field the list can still be ticked freely; with one, a refused Edit leaves the
    // tick as it was.
    if (Field() && !Edit())
        return;
    Modified();
    TCheckListBox::UserCheck(i);
}

void TDBCheckListBox::DoExit()
{
    StoreOnExit(*this);
    TCheckListBox::DoExit();
}

void TDBCheckListBox::ShowValue() { SetMask(Field() ? Field()->AsInteger() : 0); }
void TDBCheckListBox::StoreValue() { Field()->Set(GetCheckedMask()); }

// --- title of a panel that folds away

TCRMSeperator::TCRMSeperator(TComponent* owner, const char* name) : TPanel(owner, name)
{
    SetHeight(22);
    SetAlignment(taLeftJustify);
    TFont bold;
    bold.Style = {fsBold};
    SetFont(bold);
}

QString TCRMSeperator::Key() const
{
    // Owner and name go into one arg call, so a percent sign in the first is not taken for a place
    // of the second.
    return QString("CrmSeperator%1_%2_%3")
        .arg(CurrentSession() ? CurrentSession()->Module() : 0)
        .arg(Owner() ? Owner()->Name() : QString(), Name());
}

void TCRMSeperator::SetOwnedPanel(TWinControl* newPanel)
{
    panel = newPanel;
    const QString kept = TUserValues::Read(Key(), "IsExpand");
    // With nothing stored the present state stands. ShowState is called without Remember, so
    // merely opening a form writes no setting.
    ShowState(kept.isEmpty() ? open : kept == "1");
}

void TCRMSeperator::ShowState(bool on)
{
    open = on;
    if (panel)
        panel->SetVisible(on);
}

void TCRMSeperator::Remember() const
{
    TUserValues::Write(Key(), "IsExist", "Y");
    TUserValues::Write(Key(), "IsExpand", open ? "1" : "0");
}

void TCRMSeperator::SetOnEnlarge(const TNotifyEvent& show)
{
    enlarge = show;
    for (const auto& [name, caption] : {std::pair{"FEnlargeBtn", "*"}, {"FLeftBtn", "+"}}) {
        auto* button = new TSpeedButton(this, name);
        button->SetCaption(caption);
        button->SetFlat(true);
        button->SetParent(this);
        button->SetWidth(24);
        button->SetAlign(alRight);
        button->OnClick = Method(this, *caption == '*' ? &TCRMSeperator::EnlargeClick : &TCRMSeperator::FoldClick);
    }
}

void TCRMSeperator::SetIsPnlExpand(bool on)
{
    // No change means no write and no event. Otherwise the panel is switched and the state stored
    // first, so the handlers already see the new state.
    if (on == open)
        return;
    ShowState(on);
    Remember();
    (on ? OnPanelExpand : OnPanelCollapse)(this);
}
