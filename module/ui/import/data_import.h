// The import wizard: the user chooses a workbook and matches its columns, or types and pastes rows; he corrects what is
// marked, and the rows go to the caller.
#pragma once
#include "module/ui/import/row_class.h"
class TBasisKorForm;

using TDoImportProgress = std::function<void(const TImportRows& rows, const TOnImportProgressDone& done)>;
using TReturnList = std::vector<std::unique_ptr<TBaseExcel>>;

struct TImportEvents {                                                 // each may be missing
    std::function<void(TBaseExcel& row)> OnExcelValidationRequired{};  // refuses a row by dsFail and a message
    std::function<void(const TImportRows& rows)> OnExcelBeforePrintPreviewEvent{};
    std::function<void(const QString& field, TKorFieldProperties& column)> OnFieldChangeAttribute{};
    // Of a row class on TFormExcelData: imports the rows that CanImport, gives each its state and reports it.
    TDoImportProgress OnImportPrgress{};
};

// A row class on TBaseExcel: the rows that the user confirmed, or nothing. One on TFormExcelData: always nothing; the
// wizard stays open beside its owner. One wizard is open at a time. Extra columns are
// {"Controls": [{"Title", "Optional", "RefControlName", "TypeKind", "TypeName"}]}.
std::optional<TReturnList> ShowExcelImport(TImportRowClass rowClass, const QString& file, TComponent* owner,
    TImportEvents events = {}, const QString& extraColumns = {});

// With the form's own BindControlByName and ImportStatusMessage.
void ShowDataImport(TBasisKorForm& form, TImportRowClass rowClass, const QString& file, TDoImportProgress import,
    const QString& extraColumns = {});
