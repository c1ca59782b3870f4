// The import wizard for transfers.
#pragma once
#include "module/banking/engine/transfer_import/transfer_import.h"
class TBasisKorForm;

struct TTransferImportEvents {
    std::function<void(const THavaleSonucu&)> Saved{};     // after each row's commit
    std::function<void(const THavaleKaydi& last)> Done{};  // where a row was saved
};
// The wizard stays open beside the form, and goes with it.
void ShowTransferImport(
    TBasisKorForm& form, const QString& file, const TTransferImport& import, const TTransferImportEvents& events = {});
