// Many documents become drafts. One that fails is reported, and the others go on; each is done or untouched, so the
// next run takes the rest. It needs no form: lists run it in the background, scheduled tasks call MakeAll.
//
//     TDraftRun run{.Params = params, .Told = [&](const QString& line) { log += line; }};
//     run.Make({{.Number = "DMF000000000001"}});
#pragma once
#include "module/edoc/engine/drafting/batch_params.h"
#include "module/edoc/engine/ubl/document_converter.h"

struct TDraftSource {
    QString Number{};
    int Branch = -1;           // -1: the session's
    int ApiKey = 0;            // of the API tables' header, with ApiAratabloMu
    bool InOwnMoney = true;    // the document is in the company's currency
    bool PaymentLink = false;  // wanted; documents shown in another currency get none
};

struct TDraftRun {
    TBatchEDocParams Params{};
    std::optional<TEIrsEkBilgiler> EirsEkBilgiler{};  // carrier and drivers of all e-waybills
    TOpenAttachList OpenAttachList{};                 // with EklentilerDahil
    std::function<void(const QString& line)> Told{};  // for the log: each document as it is done
    std::function<void()> Step{};                     // after each document
    std::function<bool()> Cancelled{};                // asked before each

    int Make(const std::vector<TDraftSource>& documents) const;  // answers how many have their draft now
    // All that CandidatesSql or the given statement finds. Answers a line for the history of tasks, with what failed.
    QString MakeAll(const QString& candidates = {}) const;
};
