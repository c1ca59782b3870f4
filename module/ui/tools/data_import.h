// Rows of a spreadsheet into the form that shows such records: each goes through the form's own fields, checks and
// save.
#pragma once
#include <QString>
class TBasisKorForm;

// a form without a record that can be added is told so
void ShowDataImport(TBasisKorForm& form, const QString& file = {});
