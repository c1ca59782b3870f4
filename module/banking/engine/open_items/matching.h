// Which open rows close each other, and by how much. A refusal is an EKorvanWarning.
#pragma once
#include "module/banking/engine/open_items/open_rows.h"
#include "module/banking/rules/open_items/closing_pairs.h"
#include <span>

using TPickedRows = std::vector<TGridKayit*>;

bool ClosesByProject();                        // the company closes only within a project
bool ClosesByCurrency();                       // and only within a currency
bool OzelHesapOpsiyonKontrol();                // it limits how much later than its debit a credit may fall due
int OzelHesOpsGunAl(const QString& customer);  // to so many days

struct TClosingRules {
    bool ByProject = false, ByCurrency = false;
    std::optional<int> OptionDays{};
    int Decimals = 2;

    static TClosingRules Of(const QString& customer);  // as the company has set them
    bool ProjeUygun(const QString& first, const QString& second) const;
};

// One debit against one credit, with amounts that the user may have typed. Their currencies may differ.
void CheckPair(const TGridKayit& debit, const TGridKayit& credit, const TClosingRules& rules);

// Each row of the driving side uses up those of the other side, in their order, until one side is spent.
std::vector<TClosingPair> ListeleriEsle(
    const TPickedRows& driving, const TPickedRows& others, const TClosingRules& rules);

// First in, first out: of the candidates that fit the driver, in their order, as many as cover the amount ...
TPickedRows RowsToCover(
    const TGridKayit& driver, double amount, const TPickedRows& candidates, const TClosingRules& rules);
// ... or the first that closes him alone. Null: there is none.
TGridKayit* RowToClose(const TGridKayit& driver, const TPickedRows& candidates, const TClosingRules& rules);

double OpenTotalOf(const TPickedRows& rows);
QDateTime AverageDueDate(const TPickedRows& rows);  // weighted by what is open; of rows with nothing open, the last's
