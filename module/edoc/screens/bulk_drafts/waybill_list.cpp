/*
 * Fits the general draft list to e-waybills by supplying its texts, its two SQL statements, its
 * columns and a step before the drafts are made. The parameters from the criteria form steer this:
 * the kind picks the caption, and ApiAratabloMu hides columns. Beside the list stands one carrier
 * record, which the user fills in a dialog and which PrepareMaking can pass on to a whole run.
 */
#include "module/edoc/screens/bulk_drafts/waybill_list.h"
#include "module/core/settings/shared_params.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/dialogs/carrier/carrier_form.h"
#include "module/edoc/engine/drafting_waybills/waybill_candidates.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/modal.h"

// Kinds without a case of their own, such as eiIrs and eiIhracat, share the default caption.
static int CaptionOf(TEIrsFlag kind)
{
    switch (kind) {
    case eiAmbarC: return 4764;
    case eiDAT: return 4763;
    case eiLokalDepo: return 31926;
    default: return 2662;
    }
}

// The carrier record is built with the parameters of afSIrs, whatever kind of waybill the list
// shows.
TIrsaliyeListesiForm::TIrsaliyeListesiForm(TComponent* owner, const TBatchEDocParams& params)
    : TDraftListForm(owner,
        {.name = "IrsaliyeListesiForm",
            .draftGrid = "cxEfaturalar",
            .program = {1, 124},
            .caption = CaptionOf(params.EIrsBelgeTip),
            .documents = 3457,
            .drafts = 3458,
            .documentsChosen = 4833,
            .draftsChosen = 4834,
            .currency = WaybillCurrency,
            .askMake = 4847,
            .askCurrency = 4733,
            .askDelete = 4852,
            .deleted = 4853},
        params),
      carrier(std::make_unique<TGnlFat>(nullptr, GetFatParam(afSIrs), afSIrs, false, nullptr))
{}

// Defined here because the header only declares TGnlFat, and the unique_ptr needs the complete
// type to delete it.
TIrsaliyeListesiForm::~TIrsaliyeListesiForm() = default;

QString TIrsaliyeListesiForm::CandidatesStatement() const { return WaybillCandidatesSql(Params); }
QString TIrsaliyeListesiForm::DraftsStatement() const { return WaybillDraftsSql(Params); }

std::vector<TStrColumn2> TIrsaliyeListesiForm::Columns(bool ofDrafts) const
{
    std::vector<TStrColumn2> columns = TDraftListForm::Columns(ofDrafts);
    std::erase_if(columns, [](const TStrColumn2& column) { return column.DataField == "OTV"; });
    for (TStrColumn2& column : columns) {
        if (column.DataField == "FATIRS_NO")
            column.Title = "#1625";
        if (column.DataField == "GIB_FATIRS_NO")
            column.Title = "#4835";
        // These columns are hidden, whereas OTV above is taken out altogether.
        if (Params.ApiAratabloMu && (column.DataField == "BRUTTUTAR" || column.DataField == "KDV"))
            column.ColVisible = false;
    }
    // The new column goes in front of TARIH. Without a TARIH column the search gives the end, and
    // the insertion simply appends.
    const auto customer = std::ranges::find(columns, "TARIH", &TStrColumn2::DataField);
    columns.insert(customer,
        {.Title = "#31927",
            .DataField = "ACIK9",
            .Width = 110,
            .ColVisible = !Params.ApiAratabloMu && ShowsLoadingNumber()});
    columns.push_back({.Title = "#-1550", .DataField = "KAYITYAPANKUL", .Width = 110, .ColVisible = false});
    return columns;
}

// ---- The carrier of all

static bool IsGiven(const TEIrsEkBilgiler& r)
{
    const QString texts[] = {r.LICENSEPLATEID, r.CARRIERVKN, r.CARRIERNAME, r.CARRIERSUBCITY, r.CARRIERCITY,
        r.CARRIERCOUNTRY, r.CARRIERPOSTAL, r.DPERSON1FIRSTNAME, r.DPERSON2FIRSTNAME, r.DPERSON3FIRSTNAME,
        r.DPERSON1FAMILYNAME, r.DPERSON2FAMILYNAME, r.DPERSON3FAMILYNAME, r.DPERSON1TITLE, r.DPERSON2TITLE,
        r.DPERSON3TITLE, r.DPERSON1NID, r.DPERSON2NID, r.DPERSON3NID, r.DORSEPLAKA1, r.DORSEPLAKA2, r.DORSEPLAKA3};
    // One filled text is enough, so a plate alone counts as a carrier. isEmpty does not trim, so a
    // text of blanks counts as filled.
    return !std::ranges::all_of(texts, &QString::isEmpty);
}

// The dialog gets the list's own record, so what was entered is still there for the next opening
// and for later runs.
void TIrsaliyeListesiForm::tbEkbilgiClick(TComponent*) { NewDialog<TEIrsEkBilgiForm>(this, *carrier)->ShowModal(); }

// The question comes up only when something was entered. A "no" leaves the run's own carrier data
// as they were and does not stop the making, as the result is true either way.
bool TIrsaliyeListesiForm::PrepareMaking(TDraftRun& run)
{
    if (IsGiven(carrier->EIrsEkBilgiler) && AskedYes(5228))
        run.EirsEkBilgiler = carrier->EIrsEkBilgiler;
    return true;
}

void TIrsaliyeListesiForm::Delete(const TDraftRows& drafts)
{
    // A draft keeps the letter that its waybill had.
    DeleteEnveloped(drafts, QChar(AltFatKod[SourceKindOf(Params)]), IsOfSalesWaybills(Params));
}
