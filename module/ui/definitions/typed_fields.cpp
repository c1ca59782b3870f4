/*
 * Finds out whether a form's fields were changed by comparing two lists of texts. Begin stores
 * what the fields show, first when the form is ready, and the close question compares that with a
 * fresh list. The comparison goes place by place, so Shown must walk the fields in the same way
 * both times.
 */
#include "module/ui/definitions/typed_fields.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/hosting_grid.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/grid_control.h"
#include "platform/ui/loss_question.h"

TTypedFields::TTypedFields(TBasisKorForm& owner) : TComponent(&owner, "TypedFields"), form(owner)
{
    form.OnCloseQuery = Method(this, &TTypedFields::Ask);
    form.CallWhenReady(Method(this, &TTypedFields::Ready));
}

void TTypedFields::Begin() { begun = Shown(); }

// Of a grid, what its user can type or choose there.
static void AddCells(const TGridView& view, QStringList& values)
{
    for (int col = 0; col < view.ColCount(); col++)
        for (int record = 0; view.Cols(col).Editable && record < view.Rows().Count(); record++)
            values += view.Text(record, view.Cols(col));
    // The count tells of a row added or removed even where no column can be edited.
    values += QString::number(view.Rows().Count());
}

QStringList TTypedFields::Shown() const
{
    QStringList values;
    // A hidden or read-only text field adds an empty text to keep its place; controls of other
    // types than those below add nothing when visible.
    for (const TWinControl* field : form.TabOrderList())
        if (!field->Visible())  // such as the fields that lie over a cell
            values += QString();
        else if (const auto* text = dynamic_cast<const TTextControl*>(field))
            values += text->ReadOnly() ? QString() : text->Text();
        else if (const auto* box = dynamic_cast<const TCheckBox*>(field))
            values += QString::number(box->Checked());
        else if (const auto* group = dynamic_cast<const TRadioGroup*>(field))
            values += QString::number(group->ItemIndex());
        else if (const auto* list = dynamic_cast<const TCheckListBox*>(field))
            for (int i = 0; i < list->Items.Count(); i++)
                values += QString::number(list->Checked(i));
        else if (const auto* grid = dynamic_cast<const TGridControl*>(field); grid && grid->Editable)
            AddCells(grid->View(), values);
        else if (const auto* cells = dynamic_cast<const TKorCompGrid*>(field))
            for (int row = cells->FixedRows(); row < cells->RowCount(); row++)
                for (int col = cells->FixedCols(); col < cells->ColCount(); col++)
                    values += cells->Cells(col, row);
    return values;
}

void TTypedFields::Ask(TComponent*, bool& allowed)
{
    // A modal result other than mrCancel means that the dialog was confirmed, so nothing is asked.
    // A form without a result goes on to the comparison.
    const bool confirmed = form.ModalResult && form.ModalResult != mrCancel;
    allowed = confirmed || !Typed()
        || ShowMessageDialog(Msg(-6269, "The changes are not saved."), mkYesNoLoss) == mrYes;
}
