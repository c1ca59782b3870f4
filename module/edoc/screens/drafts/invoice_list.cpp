/*
 * Turns the shared draft list into the invoice screen. The constructor hands TDraftListForm the
 * names and message numbers to work with, and the overrides add invoice columns, choose the
 * question before sending and pass previews and deletions on as invoices. The parameters given at
 * creation also decide which extra column appears and which source kind a deletion names.
 */
#include "module/edoc/screens/drafts/invoice_list.h"
#include "module/core/settings/shared_params.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/records/envelope_records.h"

TFaturaListesiForm::TFaturaListesiForm(TComponent* owner, const TBatchEDocParams& params)
    : TDraftListForm(owner,
        {.name = "FaturaListesiForm",
            .draftGrid = "cxEfaturalar",
            .program = {1, 80},
            .caption = 2787,
            .documents = 3457,
            .drafts = 3458,
            .documentsChosen = 4458,
            .draftsChosen = 4459,
            .currency = InvoiceCurrency,
            .askMake = 3453,
            .askCurrency = 4733,
            .askDelete = 3451,
            .deleted = 3452,
            .mostAtOnce = 3000},
        params)
{}

std::vector<TStrColumn2> TFaturaListesiForm::Columns(bool ofDrafts) const
{
    std::vector<TStrColumn2> columns = TDraftListForm::Columns(ofDrafts);
    // Link rules are shown beside documents, not drafts, and need both the parameter and a form
    // opened without ApiAratabloMu.
    const bool links = !ofDrafts && !Params.ApiAratabloMu && GetCachedParamQuery(PRM_EFAT)->IsOn("TAHSLINKEKLE");
    columns.push_back({.Title = "#1133", .DataField = "DOVIZTUTAR", .ColVisible = false, .NDSType = ndstDovTutar});
    columns.push_back({.Title = "#2260", .DataField = "DOVIZBRUTTUTAR", .ColVisible = false, .NDSType = ndstDovTutar});
    columns.push_back({.Title = "#-1550", .DataField = "KAYITYAPANKUL", .Width = 110, .ColVisible = false});
    if (links)
        columns.push_back({"#5859", "MATCHESTAHSLINKKURAL", 110});
    return columns;
}

bool TFaturaListesiForm::AskSending()
{
    // With CHGPROFILEID on, the user is asked message 4023, otherwise 3456.
    return AskedYes(GetCachedParamQuery(PRM_EFAT)->IsOn("CHGPROFILEID") ? 4023 : 3456);
}

void TFaturaListesiForm::Preview(const TDraftRow& draft) { PreviewEnveloped(draft, rkInvoice); }

void TFaturaListesiForm::Delete(const TDraftRows& drafts)
{
    // The source kind serves as index into AltFatKod, so a new kind needs its entry there.
    DeleteEnveloped(drafts, QChar(AltFatKod[SourceKindOf(Params)]), false);
}
