// How the controls of the fields are made and placed.
#include "module/conditions/fields/field_panels.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"

namespace {
constexpr int ColumnWidth = 440, LabelWidth = 160, FieldGap = 4, RowHeight = 24, LookupWidth = 26, GroupTitle = 26;
// Together the columns are 880 wide. A kept splitter position may leave neither below 260, so the
// left one ranges from 260 to 620.
constexpr int BothColumns = 2 * ColumnWidth, NarrowestColumn = LabelWidth + 100, SplitterWidth = 6;

int HeightOf(const TKulAlanNesne& field)
{
    // A column count of 0 is taken as 1, which also keeps the division below valid.
    const int choices = int(field.AlanItemList.size()), columns = std::max(field.SutunSay, 1);
    switch (field.EkranKontrolTipi) {
    case CustCtrlMemo: return 2 * RowHeight;
    // Ten choices show four rows, 4 * 22 + 4 = 92, and the rest scroll.
    case CustCtrlChListBox: return std::clamp(choices, 1, 4) * 22 + 4;
    // Rounds the rows up: 5 choices in 2 columns need 3 rows, so 26 + 8 + 72 = 106.
    case CustCtrlRadioGrp: return GroupTitle + 8 + (choices + columns - 1) / columns * RowHeight;
    default: return RowHeight;
    }
}
}

TKulAlanPanel::TKulAlanPanel(TComponent* owner, const char* name) : TFrame(owner, name)
{
    SpltKulAlan->SetWidth(SplitterWidth);
    SpltKulAlan->MinSize = NarrowestColumn;
    SpltKulAlan->OnMoved = Method(this, &TKulAlanPanel::SpltKulAlanMoved);
}

QString TKulAlanPanel::LayoutKey() const
{
    // The owner's name and the panel's are part of the key, so each panel keeps its own splitter.
    // Renaming either means that the kept position is no longer found.
    return QString("%1%2_%3_%4")
        .arg(LayoutFamily())
        .arg(NeededSession().Module())
        .arg(Owner() ? Owner()->Name().toUpper() : QString(), Name().toUpper());
}

void TKulAlanPanel::SpltKulAlanMoved(TComponent*)
{
    // Only the left width is stored; drawing derives the right one from the fixed total.
    TUserValues::Write(LayoutKey(), "SplitterLeft", QString::number(PnlKulAlan1->Width()));
}

// The left column takes the larger half. A group stands where its first field would.
void TKulAlanPanel::DrawUserDefinedFields()
{
    // Fields already read mean that the controls exist, and making them again would double them. A
    // panel without fields reads again on the next call.
    if (UserDefinedFieldCount())
        return;
    UserDefinedObj.ReadKulAlanFields(Tables);
    if (UserDefinedFieldCount()) {
        // Text that is no number gives 0, which stands for nothing kept. The widths must be set
        // before any field is placed, because PlaceField measures its parent.
        const int kept = TUserValues::Read(LayoutKey(), "SplitterLeft").toInt();
        PnlKulAlan1->SetWidth(kept ? std::clamp(kept, NarrowestColumn, BothColumns - NarrowestColumn) : ColumnWidth);
        PnlKulAlan2->SetWidth(BothColumns - PnlKulAlan1->Width());
    }
    int placed = 0, tops[2] = {FieldGap, FieldGap};
    for (TKulAlanNesne& field : UserDefinedObj.Fields) {
        // Already placed, together with an earlier field of its group.
        if (field.KulAlanObj)
            continue;
        // Of 5 fields the first 3 go left. A group is never split: one of three that starts after
        // 2 placed fields goes left as a whole, and the next field goes right.
        const int column = placed >= (UserDefinedFieldCount() + 1) / 2;
        TWinControl& parent = column ? *PnlKulAlan2 : *PnlKulAlan1;
        std::vector<TKulAlanNesne*> group;
        for (TKulAlanNesne& other : UserDefinedObj.Fields)
            if (!field.GrupBaslik.isEmpty() && other.GrupBaslik == field.GrupBaslik)
                group.push_back(&other);
        tops[column] =
            group.empty() ? PlaceField(field, parent, FieldGap, tops[column]) : PlaceGroup(group, parent, tops[column]);
        placed += std::max(int(group.size()), 1);
    }
    contentHeight = std::max(tops[0], tops[1]) + FieldGap;
    PnlKulAlanMain->SetBounds(0, 0, BothColumns + SplitterWidth, contentHeight);
    // Comes last, so that the fields that can be shown are already in place.
    if (!UserDefinedObj.Errors.isEmpty())
        ShowMessageDialog(UserDefinedObj.Errors.join('\n'), mkNotice);
}

TWinControl* TKulAlanPanel::NewControl(const TKulAlanNesne& field)
{
    // LookupButtonClick finds the field again by this control name, so the two must stay in step.
    const QByteArray name = (Tables.TableName + '_' + field.AlanAdi).toLatin1();
    const auto listed = [&](auto* control) {
        control->Items.AddStrings(field.AlanItemList);
        return control;
    };
    switch (field.EkranKontrolTipi) {
    case CustCtrlEdit: return NewEdit(field, name);
    case CustCtrlChListBox: return listed(new TDBCheckListBox(this, name));
    case CustCtrlCombo: {
        auto* combo = listed(new TKorComboBox(this, name));
        combo->SetStyle(csDropDownList);
        return combo;
    }
    case CustCtrlRadioGrp: {
        auto* group = listed(new TDBRadioGroup(this, name));
        group->SetColumns(std::max(field.SutunSay, 1));
        return group;
    }
    case CustCtrlChBox: {
        auto* box = new TDBCheckBox(this, name);
        // The first list item is the checked value and the second the unchecked one;
        // SetUserFieldDefaultValues relies on the same order.
        box->ValueChecked = field.AlanItemList[0];
        box->ValueUnchecked = field.AlanItemList[1];
        return box;
    }
    case CustCtrlMemo: break;
    }
    auto* memo = new TDBMemo(this, name);
    memo->WantReturns = false;
    return memo;
}

int TKulAlanPanel::PlaceField(TKulAlanNesne& field, TWinControl& parent, int margin, int top)
{
    const int width = parent.Width() - 2 * margin;
    // Stored in the field at once, because the label, the lookup button and Bind all reach the
    // control through it.
    TWinControl* control = field.KulAlanObj = NewControl(field);
    // These two draw their caption themselves and so take the label's space as well.
    const bool ownCaption = field.EkranKontrolTipi == CustCtrlChBox || field.EkranKontrolTipi == CustCtrlRadioGrp;
    const bool lookup = field.Tus && !field.IsList();
    const int indent = ownCaption ? 0 : LabelWidth;
    if (ownCaption)
        control->SetCaption(field.Baslik);
    else
        AddLabel(field, parent, margin, top);
    control->SetParent(&parent);
    control->TabStop = true;
    // In a column 440 wide with margin 4, a field with label and lookup button starts at 164 and
    // is 432 - 160 - 26 = 246 wide.
    control->SetBounds(margin + indent, top, width - indent - (lookup ? LookupWidth : 0), HeightOf(field));
    // Anchored on both sides, so that the control follows the column's width when the splitter
    // moves.
    control->SetAnchors({akLeft, akTop, akRight});
    if (auto* text = dynamic_cast<TTextControl*>(control); text && field.MaxLength())
        text->MaxLength = field.MaxLength();
    // Only after SetBounds, since the button is placed by the control's edges.
    if (lookup)
        AddLookupButton(field);
    Bind(field);
    control->Loaded();
    top += HeightOf(field) + FieldGap;
    if (!field.Cizgili)
        return top;
    auto* line = new TPanel(this, (control->Name() + "PNL").toLatin1());
    line->SetParent(&parent);
    line->SetColor(clBtnShadow);
    line->SetBounds(margin, top, width, 1);
    line->SetAnchors({akLeft, akTop, akRight});
    return top + 1 + FieldGap;
}

int TKulAlanPanel::PlaceGroup(const std::vector<TKulAlanNesne*>& fields, TWinControl& column, int top)
{
    // The counter keeps the names of several boxes in one panel apart.
    auto* box = new TGroupBox(this, ("grp" + Name() + QString::number(++groups)).toLatin1());
    box->SetCaption(fields.front()->GrupBaslik);
    box->SetParent(&column);
    // The fields are measured against this width, so it comes before them; the height is known
    // only after the last one.
    box->SetWidth(column.Width() - 2 * FieldGap);
    box->SetAnchors({akLeft, akTop, akRight});
    int bottom = GroupTitle;
    for (TKulAlanNesne* field : fields)
        bottom = PlaceField(*field, *box, 10, bottom);
    box->SetBounds(FieldGap, top, box->Width(), bottom + FieldGap);
    return top + box->Height() + FieldGap;
}

void TKulAlanPanel::AddLabel(const TKulAlanNesne& field, TWinControl& parent, int left, int top)
{
    auto* label = new TKorLabel(this, (field.KulAlanObj->Name() + "_L").toLatin1());
    label->SetCaption(field.Baslik);
    label->FocusControl = field.KulAlanObj;
    label->SetLayout(tlCenter);
    label->SetParent(&parent);
    // One row high even beside a taller control, so the caption lines up with its first row.
    label->SetBounds(left, top, LabelWidth - FieldGap, RowHeight);
    if (field.Zorunlu)
        label->SetFontStyle({fsBold});
    if (const auto link = TKorFormLink::Deserilize(field.LinkData); link && !link->EmptyLink()) {
        label->KorFormLink() = *link;
        label->SetKorFormLinkEnabled(true);
        label->OnKorlinkExecute = Method(this, &TKulAlanPanel::FieldLinkExecute);
    }
}

// The values of a defined link name controls: of the form, or fields of this panel.
void TKulAlanPanel::FieldLinkExecute(TComponent* sender)
{
    for (TKorFormLinkControl& value : static_cast<TKorLabel*>(sender)->KorFormLink().Controls) {
        const QString name = value.CtrlValue;
        // A value with RefCtrlName set was resolved by an earlier click, and its CtrlValue now
        // holds text instead of a name.
        if (value.RefCtrlName || name.isEmpty())
            continue;
        // A component of the form goes before a field of the panel. The field is tried by the
        // plain name and then with the suffix of the tables.
        TWinControl* source = dynamic_cast<TWinControl*>(Form()->FindComponent(name));
        for (const QString& column : {name, name + '_' + Tables.FieldSuffix})
            source = source ? source : FieldControl(column);
        if (!source) {
            ShowMessageDialog(Msg(-6766, "The link names a field that").arg(name), mkError);
            // Stops here, so that the link does not go on with a value that has no control.
            Abort();
        }
        value.RefCtrlName = source;
        value.CtrlValue = source->Text();
    }
}

void TKulAlanPanel::AddLookupButton(const TKulAlanNesne& field)
{
    TWinControl& edit = *field.KulAlanObj;
    auto* button = new TRehberBtn(this, ("rb_" + edit.Name()).toLatin1());
    button->SetParent(edit.Parent());
    button->SetBounds(edit.Left() + edit.Width(), edit.Top(), LookupWidth, RowHeight);
    // Keeps the button at the right edge while the edit beside it changes its width.
    button->SetAnchors({akTop, akRight});
    button->LUCustomEdit = &edit;
    button->OnClick = Method(this, &TKulAlanPanel::LookupButtonClick);
}

void TKulAlanPanel::LookupButtonClick(TComponent* sender)
{
    TWinControl& edit = *static_cast<TRehberBtn*>(sender)->LUCustomEdit;
    edit.SetFocus();
    // An empty answer leaves the text as it was.
    if (const QString chosen = OzelRehber(UserDefinedObj.FindKulAlanByCtrlName(edit.Name())->Tus); !chosen.isEmpty())
        edit.SetTextFromOutside(chosen);
}

TWinControl* TKulAlanPanel::FieldControl(const QString& column) const
{
    const TKulAlanNesne* field = UserDefinedObj.GetKulAlanByName(column);
    // Null also for a field that has not been drawn yet.
    return field ? field->KulAlanObj : nullptr;
}

bool TKulAlanPanel::FocusFirstField()
{
    // Takes the first field in list order that can have the focus, passing over hidden and
    // disabled ones. The fields must have been drawn.
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        if (field.KulAlanObj->CanFocus())
            return field.KulAlanObj->SetFocus();
    return false;
}

void TKulAlanPanel::SetIzleme(bool viewOnly)
{
    // Ending view-only mode enables every field, whatever had disabled it before.
    for (const TKulAlanNesne& field : UserDefinedObj.Fields)
        field.KulAlanObj->SetEnabled(!viewOnly);
}

TWinControl* TKulAlanPanel::Point(const TKulAlanNesne* field)
{
    if (!field)
        return nullptr;
    // A control in a hidden panel cannot take the focus, so the panel is shown first. The control
    // is returned even if it cannot take it.
    SetVisible(true);
    if (field->KulAlanObj->CanFocus())
        field->KulAlanObj->SetFocus();
    return field->KulAlanObj;
}
