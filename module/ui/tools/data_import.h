// Rows of a spreadsheet into the form that shows such records: each goes through the form's own fields, checks and save.
#pragma once
#include <QString>
class TBasisKorForm;

void ShowDataImport(TBasisKorForm& form, const QString& file = {});    // a form without a record that can be added is told so
