/*
 * Turns the choices of a pre-query form into compact JSON and puts them back. Saving reads the
 * restrictions, order and other settings from form.Data, and the values of the saved controls
 * through StoredValue. Loading first builds a complete trial copy with StoredChoices, so that a
 * refusal comes before the controls are touched; then RestoreValue fills the controls, and the
 * choices are built once more on the form's current fields. A second pair of functions does the
 * same for a plain list of fields and shares the value helpers.
 */
#include "suite/reports/prequery_json.h"
#include "module/core/session/session.h"
#include "module/ui/reports/prequery/kept_state.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

// Written into both kinds of text, and the highest version that either loader accepts: a stored 2
// is refused.
static constexpr int PreQueryVersion = 1;
static int SessionLanguage() { return NeededSession().State().AktifKorvanDilNo; }

// The shape of the value depends on the control: a bool, a number, an object or a text. The first
// matching kind wins, and RestoreValue has to read the same shape for the same kind.
static QJsonValue StoredValue(const TWinControl& control)
{
    if (const auto* box = dynamic_cast<const TCheckBox*>(&control))
        return box->Checked();
    if (const auto* button = dynamic_cast<const TRadioButton*>(&control))
        return button->Checked();
    if (const auto* group = dynamic_cast<const TRadioGroup*>(&control))
        return group->ItemIndex();
    if (const auto* combo = dynamic_cast<const TComboBox*>(&control))
        return QJsonObject{{"index", combo->ItemIndex()}, {"text", combo->Text()}};
    if (const auto* frame = dynamic_cast<const IKeptState*>(&control))
        return frame->SaveState();
    return control.Text();
}

// A choice is known by its text, since lists from the database change; in another language by its place.
static void RestoreChoice(TComboBox& combo, const QJsonValue& stored, bool sameLanguage)
{
    const QString text = stored["text"].toString();
    const int place = stored["index"].toInt(-1), known = combo.Items.IndexOf(text);
    // An editable box may hold a text that its list lacks, so the list is not consulted.
    if (combo.Editable())
        combo.SetText(text);
    else if (known >= 0 || text.isEmpty())
        combo.SetItemIndex(known);
    else
        combo.SetItemIndex(!sameLanguage && place < combo.Items.Count() ? place : combo.Items.Add(text));
    // Called by hand, so that whatever depends on the choice follows the restored one.
    combo.OnChange(&combo);
}

// A value of the wrong JSON type does not raise here: it reads as false, 0 or an empty text.
static void RestoreValue(TWinControl& control, const QJsonValue& stored, bool sameLanguage)
{
    if (auto* box = dynamic_cast<TCheckBox*>(&control))
        box->SetChecked(stored.toBool());
    else if (auto* button = dynamic_cast<TRadioButton*>(&control))
        button->SetChecked(stored.toBool());
    else if (auto* group = dynamic_cast<TRadioGroup*>(&control))
        group->SetItemIndex(std::min(stored.toInt(), group->Items.Count() - 1));
    else if (auto* combo = dynamic_cast<TComboBox*>(&control))
        RestoreChoice(*combo, stored, sameLanguage);
    else if (auto* frame = dynamic_cast<IKeptState*>(&control))
        frame->RestoreState(stored.toString());
    else
        control.SetText(stored.toString());
}

static QString StoredName(const TOnSorguForm& form, const TWinControl& control)  // "Frame1.Numara" inside a frame
{
    return control.Owner() == &form ? control.Name() : control.Owner()->Name() + '.' + control.Name();
}

QByteArray PreQueryJson(const TOnSorguForm& form)
{
    const TPreQuery& data = form.Data;
    // A negative column means none and is stored as an empty name; StoredChoices reads an empty
    // heading as none again.
    const auto name = [&](int column) { return column < 0 ? QString() : data.columns.at(size_t(column)).name; };
    QJsonArray rows, order, scales;
    for (const TRestrictionRow& row : data.rows)
        rows += QJsonObject{{"kind", row.kind}, {"column", name(row.column)}, {"operator", row.op},
            {"values", QJsonArray::fromStringList(row.values)}, {"holds", row.holds}, {"and", row.withAnd}};
    for (const TOrderField& field : data.order)
        order += QJsonObject{{"column", name(field.column)}, {"ascending", field.ascending}, {"sum", field.sum}};
    std::ranges::copy(data.scales, std::back_inserter(scales));
    QJsonObject controls;
    for (const TWinControl* control : form.SavedControls())
        controls[StoredName(form, *control)] = StoredValue(*control);
    return QJsonDocument(QJsonObject{{"version", PreQueryVersion}, {"language", SessionLanguage()}, {"rows", rows},
                             {"order", order}, {"heading", name(data.BaslikSaha)}, {"cumulative", data.Kumule},
                             {"counts", data.KirKaySay}, {"scales", scales}, {"controls", controls}})
        .toJson(QJsonDocument::Compact);
}

// Callers go on as if the value were valid, so this must not return.
[[noreturn]] static void RefuseStoredPreQuery()
{
    RaiseWarning(Msg(27600, "The draft is damaged, or was saved by a newer version."));
}

// The result can index data.columns without a further check, because a negative one raises here.
static int StoredColumn(const TPreQuery& data, const QJsonValue& name)
{
    const int column = data.ColumnOf(name.toString());
    if (column < 0)
        RaiseWarning(Msg(27601, "The draft uses a field that the report no longer has:") + ' ' + name.toString());
    return column;
}

static TRestrictionRow StoredRow(const TPreQuery& data, const QJsonValue& stored)
{
    const int kind = stored["kind"].toInt(rkCondition), op = stored["operator"].toInt();
    // The range is checked before the cast, so that no number outside the enumeration becomes a
    // TRowKind. A missing kind counts as a condition.
    if (kind < rkCondition || kind > rkOpen)
        RefuseStoredPreQuery();
    // These rows need no column, so they return before StoredColumn could refuse an empty name.
    if (kind != rkCondition)
        return {.kind = TRowKind(kind)};
    const int column = StoredColumn(data, stored["column"]);
    // A column whose source is fstTag takes roTag and nothing else; other columns take the
    // operators from roEqual to roIn.
    if (data.columns[size_t(column)].source == fstTag ? op != roTag : op < roEqual || op > roIn)
        RefuseStoredPreQuery();
    return {.column = column,
        .op = TRestrictionOperator(op),
        .values = stored["values"].toVariant().toStringList(),
        .holds = stored["holds"].toBool(true),
        .withAnd = stored["and"].toBool(true)};
}

// Works on its own copy of the data, so a raise halfway leaves the caller's untouched. The columns
// have to outlast ClearChoices, since the stored names are looked up in them.
static TPreQuery StoredChoices(TPreQuery data, const QJsonDocument& stored)
{
    data.ClearChoices();
    for (const QJsonValue row : stored["rows"].toArray())
        data.rows.push_back(StoredRow(data, row));
    for (const QJsonValue field : stored["order"].toArray())
        data.order.push_back(
            {StoredColumn(data, field["column"]), field["ascending"].toBool(true), field["sum"].toBool()});
    if (!stored["heading"].toString().isEmpty())
        data.BaslikSaha = StoredColumn(data, stored["heading"]);
    data.Kumule = stored["cumulative"].toBool();
    data.KirKaySay = stored["counts"].toBool();
    // Runs over the scales the program has, not those stored: if two are stored and three are
    // needed, the third becomes 1.
    for (size_t kind = 0; kind < data.scales.size(); kind++)
        data.scales[kind] = stored["scales"][qsizetype(kind)].toDouble(1);
    // The rows were checked singly above; this judges the result as a whole.
    if (!data.WellFormed() || data.order.size() > TPreQuery::MostOrderFields)
        RefuseStoredPreQuery();
    return data;
}

void LoadPreQueryJson(TOnSorguForm& form, const QByteArray& json)
{
    // Damaged text gives a null document, whose version reads as 0 and is refused by the next
    // test.
    const QJsonDocument stored = QJsonDocument::fromJson(json);
    if (const int version = stored["version"].toInt(); version < 1 || version > PreQueryVersion)
        RefuseStoredPreQuery();
    StoredChoices(form.Data, stored);  // raises before anything is changed
    // A control without a stored value, such as one added to the form since, keeps what it shows.
    for (TWinControl* control : form.SavedControls())
        if (const QJsonValue value = stored["controls"][StoredName(form, *control)]; !value.isUndefined())
            RestoreValue(*control, value, stored["language"].toInt() == SessionLanguage());
    form.Data = StoredChoices(form.Data, stored);  // last: a control's handler may have loaded the fields anew
    form.ShowChoices();
}

// The keys are bare names without an owner, so names must be unique within the list; of two equal
// ones the later would win.
QByteArray FieldsJson(const std::vector<TWinControl*>& fields)
{
    QJsonObject controls;
    for (const TWinControl* field : fields)
        controls[field->Name()] = StoredValue(*field);
    const QJsonObject whole{{"version", PreQueryVersion}, {"language", SessionLanguage()}, {"controls", controls}};
    return QJsonDocument(whole).toJson(QJsonDocument::Compact);
}

void LoadFieldsJson(const std::vector<TWinControl*>& fields, const QByteArray& json)
{
    const QJsonObject whole = QJsonDocument::fromJson(json).object(), controls = whole["controls"].toObject();
    // Damaged text becomes an empty object and is caught by its lack of controls.
    if (controls.isEmpty() || whole["version"].toInt() > PreQueryVersion)
        RefuseStoredPreQuery();
    for (TWinControl* field : fields)
        if (controls.contains(field->Name()))
            RestoreValue(*field, controls[field->Name()], whole["language"].toInt() == SessionLanguage());
}
