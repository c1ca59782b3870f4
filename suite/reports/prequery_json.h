// A pre-query as it is stored: versioned JSON, with columns and controls by name, so that it outlives changes of the
// report. It holds values only, never SQL.
#pragma once
#include <QByteArray>
#include <vector>
class TOnSorguForm;
class TWinControl;

QByteArray PreQueryJson(const TOnSorguForm& form);
// Raises, and leaves the form alone, when the text is damaged, is newer than the program, or restricts a column that
// the report no longer has: a report without one of its restrictions would look right and be wrong.
void LoadPreQueryJson(TOnSorguForm& form, const QByteArray& json);

// The same for the fields of any other form.
QByteArray FieldsJson(const std::vector<TWinControl*>& fields);
void LoadFieldsJson(const std::vector<TWinControl*>& fields, const QByteArray& json);
