// Makes the documents of marked loading lines.
#pragma once
#include "module/dispatch/engine/documents/loaded_lines.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/kinds.h"
#include <functional>
#include <optional>
class TGnlFat;

struct TLoadingRun {        // what all its documents share
    TAltFat kind = afSIrs;  // afSFat, afSIrs, afDepo or afLokalDepo
    QString number;         // of the first one; the others follow in its series
    QDateTime date, postingDate;
    QString container{}, note{}, paymentCode{}, reference{};
    TDocumentBreaks breaks{};
    bool customersCondition = false;  // that of his card, not of the order
    bool withholding = false;
    std::optional<TEIrsEkBilgiler> eWaybill{};
    // Transfers: where the goods go, and whose account stands for that place.
    int toBranch = 0, toWarehouse = 0;
    QString counterAccount{};
};

struct TLoadingResult {
    int documents = 0;
    int linesLeftOut = 0;  // somebody took them meanwhile, or they are exports and no invoice takes them
};

// Each document has its own transaction, or with TRANS_TUM_BELGE all have one. `saved` hears of each after its commit.
// Inside a transaction of the caller they are part of that one.
// The first that fails ends the run with an EKorvanWarning that names its customer and the reason.
TLoadingResult MakeDocumentsOfLoadings(
    const std::vector<int>& keys, const TLoadingRun& run, const std::function<void(TGnlFat&)>& saved = {});

bool RenewsConditionsOfLoadings(QChar Kosul_Uygula);
