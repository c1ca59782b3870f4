// One step of the run: a group of orders becomes a document, or one a condition. Private to this folder.
#pragma once
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/numbers/number.h"
#include "module/orders/engine/conversion/bulk_conversion.h"
#include "module/orders/engine/conversion/order_claims.h"

namespace bulk_conversion {
class TGroupConversion {
public:
    TGroupConversion(
        TSipToIrsFat& engine, TOrderGroup group, TNewDocOptions& options, const TSipToIrsFatFilter& filter, bool last);
    void CreateDocumentFromGroup();  // each document, each failure and each order that was left out gets a result
private:
    // group_building.cpp. False: the error list says why there is no document.
    bool Build();
    bool BeginHeader();
    bool PrepareTransitDispatch();
    void TakeHeader(const TGnlFat& order);
    void TakeLines(TGnlFat& order);
    bool TakeOpenParts();
    void AddSources();
    bool IsEArchiveDocument() const;
    bool Refuse(const QString& why);

    // group_saving.cpp
    void SaveByCondition(const QStringList& codes);
    bool Finish(TCompletion& completed);
    void TakeNumbers(TGnlFat& document);
    bool Confirm(TCompletion& completed);
    bool Save(TGnlFat& document);
    void AfterCommit(TGnlFat& document);
    void MoveNumbersOn(TGnlFat& saved);
    void Record(const TOrder& order, const TGnlFat& document, bool saved);

    TSipToIrsFat& engine;
    const TOrderGroup group;
    TNewDocOptions& options;
    const TSipToIrsFatFilter& filter;
    const PARAM& prm;
    const TAltFat kind;
    const TOrder* named = &group[0];  // in results: the first one that could be read
    THataForm errors;
    TFaturaDocNumber numbers{&errors};
    TGnlFat fat;
    TCompletion completion;
    TRateOf rates;  // of its day, where it takes them
    TOrderClaims claims;
    std::vector<TUstBilgiler> ordersRead;
    TSourceParts parts{fat, filter.SourceDocType};
};
}
