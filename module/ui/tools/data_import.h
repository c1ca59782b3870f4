// Rows of a spreadsheet into the form that shows such records: each goes through the form's own fields, checks and
// save.
#pragma once
#include <QHash>
#include <QStringList>
#include <functional>
class TBasisKorForm;

// a form without a record that can be added is told so
void ShowDataImport(TBasisKorForm& form, const QString& file = {});

struct TImportList {                                  // for a form that keeps its rows in a list of its own
    using TCells = QHash<QString, QString>;           // by the name of the field, as a user would type them
    std::vector<std::pair<QString, QString>> Fields;  // name, title
    std::function<QStringList(const std::vector<TCells>&)> Apply;  // for each row why it was refused; empty: taken
};
void ShowListImport(TBasisKorForm& form, const TImportList& list, const QString& file = {});
