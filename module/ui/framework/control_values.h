// Values into the controls of a form from outside: from a link, an import or a script. They pass the same checks as
// typed ones.
#pragma once
#include "platform/base/errors.h"
#include "platform/ui/control.h"
class TBasisKorForm;

struct EDataImportException : EKorvanWarning {  // the control did not take its value
    EDataImportException(const QString& text, TWinControl* refusing);
    TRef<TWinControl> control;
};

struct TControlValue {
    QString Name, Value;  // "Frame1.Numara" names a control of a frame
    QString PropName{};   // empty: its text
};
// {"Controls": [{"Name", "Value", "PropName"}]}; empty for anything else
std::vector<TControlValue> ControlValues(const QString& json);

// In their order. Missing and hidden controls are passed over. What stands in a dataset goes through its field.
void SetControlValues(TBasisKorForm& form, const std::vector<TControlValue>& values);

QString GetComponentCaption(const TComponent& component);  // "Kaydet(TButton)"; empty when it shows no text
// what the user sees or ticks there; nothing for other components
QVariant GetComponentValue(const TComponent& component);
std::vector<TComponent*> GetComponents(const TComponent& owner);  // at every depth, by the names of their classes
