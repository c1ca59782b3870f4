/*
 * Fits the draft list to e-archive invoices: it rearranges the columns, deletes by e-archive keys
 * and replaces the sending in envelopes by a sending one at a time. Send refuses the whole choice
 * if a draft has a portal number, then lets the worker call SendOne for each draft until one
 * returns false or the user gives up. For the portal SendOne first gets a verification code
 * through AskCode, which opens its dialog by way of Run->InForm. Lines for the log go through
 * Run->Tell while the worker runs.
 */
#include "module/edoc/screens/drafts/archive_list.h"
#include "module/core/settings/shared_params.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/dialogs/instant/code_form.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"

// MayMakeNothing lets a click with Ctrl held start the making without a chosen row; the run then
// gets an empty list. As Ctrl does not mean OwnCurrency here, it does not suppress the question
// about the currency.
TEArsivListesiForm::TEArsivListesiForm(TComponent* owner, const TBatchEDocParams& params)
    : TDraftListForm(owner,
        {.name = "EArsivListesiForm",
            .draftGrid = "cxEArsiv",
            .program = {1, 100},
            .caption = 31805,
            .documents = 3457,
            .drafts = 31806,
            .documentsChosen = 3807,
            .draftsChosen = 3808,
            .currency = ArchiveCurrency,
            .askMake = 3811,
            .askCurrency = 3812,
            .askDelete = 3809,
            .deleted = 3810,
            .sendCaption = 31807,
            .ctrl = TDraftListDef::MayMakeNothing},
        params)
{}

std::vector<TStrColumn2> TEArsivListesiForm::Columns(bool ofDrafts) const
{
    const bool api = Params.ApiAratabloMu;
    // What follows counts on the base's order, with SUBE_KODU first and GENELTOPLAM tenth.
    // Rotating ten columns takes the branch from index 0 to index 9, behind GENELTOPLAM; rotating
    // eleven takes it to index 10, behind YEDEK1. A column added to the base before these needs
    // new counts here.
    std::vector<TStrColumn2> columns = TDraftListForm::Columns(ofDrafts);
    // the branch stands after the amounts, in the list of drafts also after the mark of printing
    std::rotate(columns.begin(), columns.begin() + 1, columns.begin() + (ofDrafts ? 11 : 10));
    for (TStrColumn2& column : columns) {
        if (column.DataField == "SUBE_KODU")
            column.ColVisible = Params.SubelerDahil || api;
        // The whole column is replaced, its visibility too: the base hides the official number
        // with API tables, this list shows it for all drafts.
        if (column.DataField == "GIB_FATIRS_NO")
            column = {.Title = "#31808", .DataField = "GIB_FATIRS_NO", .Width = 140, .ColVisible = ofDrafts};
    }
    if (ofDrafts) {
        columns.push_back({"#4476", "GONDERIM", 80});
        columns.push_back({"#4477", "EPOSTAADR", 180});
    } else {
        columns.push_back({.Title = "#1133", .DataField = "DOVIZTUTAR", .Width = 100, .NDSType = ndstDovTutar});
        columns.push_back({.Title = "#2260",
            .DataField = "DOVIZBRUTTUTAR",
            .Width = 100,
            .ColVisible = api,
            .NDSType = ndstDovTutar});
    }
    columns.push_back({.Title = "#-1550", .DataField = "KAYITYAPANKUL", .Width = 110, .ColVisible = ofDrafts || !api});
    return columns;
}

void TEArsivListesiForm::Preview(const TDraftRow& draft)
{
    // Looking at a draft does not count as printing, so the mark is taken from the stored state
    // after the viewer was called.
    ShowEArchiveDocument(this, draft.Key, true);
    MarkPrinted(draft, IsEArchivePrinted(draft.Key));
}

void TEArsivListesiForm::Delete(const TDraftRows& drafts)
{
    std::vector<TEArsivKeyData> keys;
    for (const TDraftRow& draft : drafts)
        keys.push_back({.Fatirs_No = draft.Number, .GibFatirs_no = draft.OfficialNumber, .EArsivInckeyno = draft.Key});
    DeleteEArchiveDrafts(keys, Params.ApiAratabloMu, QChar(AltFatKod[SourceKindOf(Params)]));
}

// ---- Sending

void TEArsivListesiForm::Send(const TDraftRows& drafts)
{
    EnvelopeLog->Lines.Clear();
    // The test covers the whole choice before anything starts: with five drafts and a GIB number
    // on the third, not even the first two are sent.
    for (const TDraftRow& draft : drafts)
        if (draft.Number.startsWith(u"GIB")) {  // the portal has given it its number already
            AddLine(draft.Number + ' ' + Msg(5888, "has a number of the portal. Nothing is sent."));
            return LogTime(-1240);
        }
    // The drafts are captured by value, as the work runs in the worker and must not lean on the
    // caller's list.
    Start(
        drafts.size(),
        [this, drafts] {
            for (const TDraftRow& draft : drafts) {
                if (Run->GivenUp() || !SendOne(draft))
                    return;
                Run->Step();
            }
        },
        [this] { LogTime(-1240); });
}

// In the worker. False: the others are not sent either.
bool TEArsivListesiForm::SendOne(const TDraftRow& draft)
{
    // Holds until the return, so that both the request for a code and the sending happen in the
    // draft's branch.
    const BranchScope inBranch(draft.Branch);
    const bool portal = Params.EArsivBelgeTip == eaGIB;
    TEnvelopeManager envelopes;
    envelopes.OnPrepareEnvelopeError = envelopes.OnSendEnvelopeSuccess = [this](const QString& line) {
        Run->Tell(line);
    };
    TEArsivItem item{
        .fInckeyNo = draft.Key, .fGibFatirsNo = draft.OfficialNumber.isEmpty() ? draft.Number : draft.OfficialNumber};
    try {
        if (portal) {
            const std::optional<QString> code = AskCode(envelopes);
            if (!code) {
                Run->Tell(draft.Number + ' ' + Msg(5426, "was not sent: the verification code is missing."));
                return false;
            }
            item.fTFACode = *code;
        }
        // EAbort and a lost connection are thrown on and end the whole run. Another exception
        // becomes a line in the log, and the return below decides about the remaining drafts.
        envelopes.SendEArchive({item});
    } catch (const EAbort&) {
        throw;
    } catch (const EConnectionError&) {
        throw;
    } catch (const std::exception& error) {
        Run->Tell(draft.Number + ' ' + Msg(3806, "could not be sent.") + "\r\n"
            + QuotedSQLStr(QString::fromUtf8(error.what())));
    }
    // Of three drafts the second leaves an entry in Errors: without the portal the third is not
    // tried, with the portal it is.
    return portal || envelopes.Errors.isEmpty();
}

// The authority sends one to the taxpayer's telephone.
std::optional<QString> TEArsivListesiForm::AskCode(TEnvelopeManager& envelopes)
{
    std::optional<QString> code;
    envelopes.Send2FACode();
    // The worker may not open windows itself, hence InForm. The dialog gets a function for asking
    // for a further code, which makes a manager of its own. If no code comes back, SendOne ends
    // the run.
    Run->InForm([&] { code = AskVerificationCode(this, [] { TEnvelopeManager().Send2FACode(); }); });
    return code;
}
