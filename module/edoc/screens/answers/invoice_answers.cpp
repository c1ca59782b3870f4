/*
 * Fills in what the general answer list leaves open for e-invoices: its messages, the making and
 * sending of a draft, the check for lateness and the XML to show. The list form calls these
 * overrides; they hold no state of their own and pass the work to the engine.
 */
#include "module/core/format/dates.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/answers/answer_list.h"

TResponseFaturaListesiForm::TResponseFaturaListesiForm(TComponent* owner)
    : TAnswerListForm(owner, "ResponseFaturaListesiForm", 31613, TAnswered::Invoices,
        {.documents = 31644,
            .drafts = 31645,
            .askDrafts = 3453,
            .drafted = 4632,
            .askDeletion = 3451,
            .askSending = 3456})
{}

// An invoice is accepted or refused as a whole, so only two of the flags occur here.
void TResponseFaturaListesiForm::MakeDraft(const TChosenDocument& invoice)
{
    TApplicationResponseManager().PrepareAppResponse(
        invoice.envelopeId, invoice.uuid, invoice.refuses ? fgRed : fgKabul, {});
}

// The date handed in is ignored; lateness is judged from the envelope and today's date.
QString TResponseFaturaListesiForm::LateAnswer(const TReceivedInvoice& invoice, const QDateTime&, bool refuses) const
{
    return LateInvoiceAnswer(invoice.envelopeId, {.number = invoice.notice.GibNo, .refuses = refuses, .now = Today()});
}

bool TResponseFaturaListesiForm::SendDraft(const TAnswerDraft& draft, const TAnswerLog& log)
{
    return SendInvoiceAnswer(draft, draft.Refuses(), log);
}

TEDocumentView TResponseFaturaListesiForm::ViewOfDocument(const QString& uuid) const
{
    // The uuid alone is not enough: ftirsip '2' restricts the search to received invoices.
    const CachedRows row = edoc::Read(
        "select inckeyno, xmlveri from tblefatura where uuid = $1 and ftirsip = '2'", {uuid});
    return {.xml = row.Text("xmlveri").toUtf8(), .documentKey = row.Integer("inckeyno")};
}

TEDocumentView TResponseFaturaListesiForm::ViewOfDraft(const QString&, const QString& uuid) const
{
    return ViewOfDocument(uuid);  // the answer says no more than its column
}
