/*
 * Opens the import wizard either modally, handing back the rows once the user accepts, or beside
 * its owner, where the import callback gets the rows and the caller gets nothing. ShowDataImport
 * takes the second callback set from the form's own methods.
 */
#include "module/ui/import/data_import.h"
#include "module/ui/import/wizard.h"

std::optional<TReturnList> ShowExcelImport(
    TImportRowClass rowClass, const QString& file, TComponent* owner, TImportEvents events, const QString& extraColumns)
{
    if (!WorkbookReaderAtHand(file))
        return {};
    if (TfrmKorExcelImport* open = TfrmKorExcelImport::Open()) {
        open->BringToFront();
        return {};
    }
    auto* wizard = TForm::New<TfrmKorExcelImport>(owner, std::move(rowClass), std::move(events), extraColumns);
    // Frees the wizard on every way out, also when something throws. Only the modeless branch
    // releases it, because that window must live on after the return.
    std::unique_ptr<TForm, void (*)(TForm*)> owned(wizard, [](TForm* form) { form->Free(); });
    if (!file.isEmpty())
        wizard->Event([&] { wizard->StartWith(file); });
    const auto* ownerForm = dynamic_cast<const TForm*>(owner);
    if (wizard->IsFormDataMode() && !(ownerForm && ownerForm->Modal())) {  // nothing can be used beside a modal form
        owned.release()->Show();
        return {};
    }
    if (wizard->ShowModal() != mrOk)
        return {};
    return wizard->HandBack();
}

void ShowDataImport(TBasisKorForm& form, TImportRowClass rowClass, const QString& file, TDoImportProgress import,
    const QString& extraColumns)
{
    // The callbacks hold the form by reference, so it must outlive the wizard.
    ShowExcelImport(std::move(rowClass), file, &form,
        {.OnExcelValidationRequired = [&form](TBaseExcel& row) { form.ImportStatusMessage(row); },
            .OnFieldChangeAttribute =
                [&form](const QString& field, TKorFieldProperties& column) { form.BindControlByName(field, column); },
            .OnImportPrgress = std::move(import)},
        extraColumns);
}
