/*
 * Puts values from outside into a form's controls and reads them back out. SetControlValues finds
 * each control by name, and Enter focuses it, has Write store the value, and moves on, so that the
 * checks for leaving a field run. A value that is refused ends the whole run with an
 * EDataImportException that carries the control; the values before it stay in place. The functions
 * at the end describe components for callers that list or inspect them.
 */
#include "module/ui/framework/control_values.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/shown_field.h"
#include "module/ui/controls/small_data_controls.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/date.h"
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

// The control's name is added in brackets where there is one, so the message alone tells where the
// import stopped.
EDataImportException::EDataImportException(const QString& text, TWinControl* refusing)
    : EKorvanWarning((refusing ? text + " (" + refusing->Name() + ')' : text).toStdString()), control(refusing)
{}

std::vector<TControlValue> ControlValues(const QString& json)
{
    std::vector<TControlValue> values;
    // Text that is not JSON, or has no "Controls" array, gives an empty array here and so no
    // values. Going through QVariant turns numbers and booleans into text as well: true arrives as
    // "true".
    for (const QJsonValue& one : QJsonDocument::fromJson(json.toUtf8())["Controls"].toArray())
        values.push_back({one["Name"].toString(), one["Value"].toVariant().toString(), one["PropName"].toString()});
    return values;
}

static std::optional<bool> Tick(const QString& value)
{
    // Just the words true and false are taken in any case; E and H must be capitals. For anything
    // else the caller decides: a check box raises a warning, a boolean property becomes false.
    const QString text = value.toUpper();
    if (value == "E" || value == "1" || text == "TRUE")
        return true;
    if (value == "H" || value == "0" || value == "-1" || text == "FALSE")
        return false;
    return std::nullopt;
}

static QDateTime DateIn(const QString& value)
{
    if (const auto date = ParseDate(value))
        return *date;
    RaiseWarning(GetModuleMessageText(-9502).arg(value));
}

static void SetProperty(TWinControl& control, const char* name, const QString& value)
{
    const TPropInfo* property = control.FindProp(name);
    // A property that is unknown or cannot be set is passed over without an error.
    if (!property || !property->set)
        return;
    switch (property->kind) {
    case pkInteger:
    case pkEnumeration: return control.SetProp(name, LocalStrToInt(value));
    case pkFloat: return control.SetProp(name, TextToFloat(value));
    case pkDate:
        // The length chooses the format of a time: "08:30" has five characters and is read as
        // HH:mm, "08:30:15" with seconds.
        return control.SetProp(name,
            qstricmp(name, "Time") == 0 ? QVariant(QTime::fromString(value, value.size() > 5 ? "HH:mm:ss" : "HH:mm"))
                                        : QVariant(DateIn(value)));
    case pkBoolean: return control.SetProp(name, Tick(value).value_or(false));
    case pkText: return control.SetProp(name, value);
    default: return;
    }
}

static void Write(TWinControl& control, const TControlValue& value)
{
    TFieldDataLink* link = control.DataLink();
    TField* const field = link ? link->Field() : nullptr;
    // Comes before the general case for fields, because this list must tick its items first and
    // then store the mask that results from them.
    if (auto* list = dynamic_cast<TDBCheckListBox*>(&control)) {
        list->CheckItemsByVal(value.Value);
        if (field)
            field->Set(list->GetCheckedMask());
    } else if (field) {
        // An empty text goes to a date field as it is, since DateIn would raise a warning for it.
        const bool date = field->DataType() == ftDate || field->DataType() == ftDateTime || field->DataType() == ftTime;
        AsShown(*field).Set(
            date && !value.Value.trimmed().isEmpty() ? QVariant(DateIn(value.Value)) : QVariant(value.Value));
    } else if (auto* box = dynamic_cast<TCheckBox*>(&control)) {
        const auto on = Tick(value.Value);
        if (!on)
            RaiseWarning(GetModuleMessageText(-9502).arg(value.Value));
        box->SetChecked(*on);
    } else if (auto* picker = dynamic_cast<TDateTimePicker*>(&control);
               picker && value.PropName.compare("Time", Qt::CaseInsensitive) != 0)
        picker->SetDateTime(DateIn(value.Value));
    else if (value.PropName.isEmpty() || value.PropName.compare("Text", Qt::CaseInsensitive) == 0)
        control.SetTextFromOutside(value.Value);
    else
        SetProperty(control, value.PropName.toLatin1().constData(), value.Value);
}

// The control is entered and left as if the user had typed: its checks run. One that keeps the focus has refused the
// value.
static void Enter(TBasisKorForm& form, TWinControl& control, const TControlValue& value)
{
    // Focusing and writing run handlers that may destroy the control, so it is tested before each
    // further use.
    const TRef<TWinControl> alive(&control);
    // A control that cannot take the focus is still written, but then there is no leaving it and
    // no refusal to detect.
    const bool entered = control.CanFocus() && control.SetFocus();
    Write(control, value);
    if (!entered || !alive)
        return;
    form.SelectNext();
    // Staying counts as a refusal just while the import runs and there is another control to go
    // to. Without one, the focus would remain here even for a good value.
    if (!form.ImportDataFlag || !alive || form.ActiveControl() != &control || !form.FindNext(&control, true))
        return;
    // The refused value is not left standing: a bound control is reset through its link, another
    // is emptied.
    if (TFieldDataLink* link = control.DataLink(); link && link->Field())
        link->Reset();
    else
        control.SetText({});
    throw EDataImportException(GetModuleMessageText(-9503).arg(value.Value), &control);
}

void SetControlValues(TBasisKorForm& form, const std::vector<TControlValue>& values)
{
    for (const TControlValue& value : values) {
        auto* control = dynamic_cast<TWinControl*>(form.FindFormComponent(value.Name));
        // The form itself may be found by name too, but it takes no value.
        if (!control || control == &form || !control->Visible())
            continue;
        // This control is made of parts, and the code is typed into the inner one. Visibility was
        // tested on the whole.
        if (auto* variant = dynamic_cast<TDBEsnekYap*>(control))
            control = variant->dbeYapKod;
        try {
            Enter(form, *control, value);
        } catch (const EDataImportException&) {
            // It already names its control, and wrapping it again would add the name twice.
            throw;
        } catch (const std::runtime_error& error) {
            throw EDataImportException(QString::fromUtf8(error.what()), control);
        }
    }
}

QVariant GetComponentValue(const TComponent& component)
{
    // The order matters: a check box has a caption too, and its tick is what counts.
    for (const char* name : {"Checked", "Text", "Caption"})
        if (const TPropInfo* property = component.FindProp(name))
            return property->get(component);
    return {};
}

QString GetComponentCaption(const TComponent& component)
{
    QString caption;
    // Text is used just where the caption is missing or blank.
    for (const char* name : {"Caption", "Text"})
        if (const TPropInfo* property = component.FindProp(name); property && caption.trimmed().isEmpty())
            caption = property->get(component).toString();
    return caption.trimmed().isEmpty() ? QString() : caption.remove('&') + '(' + component.ClassName() + ')';
}

std::vector<TComponent*> GetComponents(const TComponent& owner)
{
    std::vector<TComponent*> all;
    const std::function<void(const TComponent&)> collect = [&](const TComponent& from) {
        // Components stand before what they own, and the stable sort keeps that order within a
        // class.
        for (int i = 0; i < from.ComponentCount(); i++) {
            all.push_back(from.Components(i));
            collect(*from.Components(i));
        }
    };
    collect(owner);
    std::ranges::stable_sort(all, {}, [](const TComponent* one) { return one->ClassName(); });
    return all;
}
