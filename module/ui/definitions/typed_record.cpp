/*
 * Decides whether closing a form would lose entries, by comparing the record's values outside the
 * key with those last stored. They are stored anew after an insert and when the record changes as
 * a whole in browse state, but not while single fields are edited.
 */
#include "module/ui/definitions/typed_record.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/query_rows.h"
#include "platform/ui/controls/edit.h"
#include "platform/ui/loss_question.h"

TTypedRecord::TTypedRecord(TBasisKorForm& owner, TXQuery& its)
    : TComponent(&owner, "TypedRecord"), form(owner), record(its)
{
    form.OnCloseQuery = Method(this, &TTypedRecord::Ask);
    form.CallWhenReady(Method(this, &TTypedRecord::Ready));
}

void TTypedRecord::Ready(TComponent*)
{
    // The handler that was there is kept and called first in Inserted, so that the defaults it
    // fills in are not taken for typed values.
    defaults = std::exchange(record.AfterInsert, Method(this, &TTypedRecord::Inserted));
    source->OnDataChange = Method(this, &TTypedRecord::Shown);
    source->SetDataSet(&record);
    Begin();
}

void TTypedRecord::Inserted(TXKorSet& set)
{
    defaults(set);
    Begin();
}

void TTypedRecord::Shown(TComponent*, TField* field)
{
    if (!field && record.State() == dsBrowse)
        Begin();
}

void TTypedRecord::Begin() { begun = Values(); }

// A key alone is no loss.
QStringList TTypedRecord::Values() const
{
    QStringList values;
    const QStringList keys = KeyFieldsOf(&record);
    for (int i = 0; i < record.FieldCount(); i++) {
        const TField& field = record.Fields(i);
        // Only the last part of the name is compared: t.KOD counts as KOD.
        if (!keys.contains(field.FieldName().section('.', -1), Qt::CaseInsensitive))
            values += field.AsString();
    }
    return values;
}

bool TTypedRecord::Typed() const
{
    if (record.State() < dsEdit)
        return false;
    auto* field = dynamic_cast<TTextControl*>(form.ActiveControl());  // not stored before it is left
    // An edit bound to the record counts as soon as it is modified; one without a data link does
    // not.
    return (field && field->DataLink() && field->Modified) || Values() != begun;
}

void TTypedRecord::Ask(TComponent*, bool& allowed)
{
    allowed = !Typed() || ShowMessageDialog(Msg(-6269, "The changes are not saved."), mkYesNoLoss) == mrYes;
}
