// One step of the run: a group of waybills becomes an invoice, or one a condition. Private to this folder.
#pragma once
#include "module/bulk/engine/invoicing/invoicing_run.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/lines/waybills/waybill_parking.h"

namespace bulk_invoicing {
class TGroupInvoice {
public:
    TGroupInvoice(TInvoicingRun& run, TWaybillGroup group, bool lastWaybill);
    bool Make();  // false: no further invoice may be made
private:
    enum TOutcome { Done, Skipped, Stopped };
    struct TSource {
        TUstBilgiler header;
        int version = 0;  // as it was read
    };
    struct TTaken {  // of a waybill line
        TWaybillPart part;
        size_t source = 0;
    };

    // group_building.cpp
    void BeginHeader();
    TOutcome Gather();
    bool MayGoOut(TGnlFat& waybill);
    void TakeHeader(const TGnlFat& waybill);
    void RenewLines(TGnlFat& waybill);
    void TakeLine(TGnlKalem& line);
    QByteArray MergeKey(const TGnlKalem& line) const;
    void Report(const TGnlKalem& line, const QString& text);
    bool IsEArchiveInvoice() const;
    TOutcome Complete();

    // group_saving.cpp
    TOutcome Finish(TCompletion& completed, WaybillParking::TExtent extent);
    void ShareImportCosts(TGnlFat& invoice);
    bool Save(TGnlFat& invoice, WaybillParking::TExtent extent);
    void Lock(const std::vector<TSource*>& used);
    void AfterCommit(TGnlFat& invoice, const QString& planned, bool ofCondition);
    void AskToGoOn(const QString& trouble);

    TInvoicingRun& run;
    const TWaybillGroup group;
    TInvoicingOptions& options;
    const PARAM& prm;
    THataForm& errors;
    TFaturaDocNumber numbers{&errors};
    TGnlFat fat;
    TCompletion completion;
    TRateOf rates;  // of its day, where it takes them
    std::vector<TSource> sources;
    std::vector<TTaken> taken;
    QHash<QByteArray, TGnlKalem*> mergeable;
    struct TMergeRules {
        bool byForeignPrice, byCondition, byNotes, secondQuantity;
    } merging;
};
}
