/*
 * Lets received waybills be answered from a list, supplying the steps in which they differ from
 * other documents to the shared TAnswerListForm. Whole waybills are accepted or refused through
 * MakeDraft, while a single one can be answered line by line from the popup menu. Both ways end in
 * PrepareDespatchResponse, which only makes a draft; SendDraft sends it later.
 */
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/answers/answer_list.h"
#include "module/edoc/screens/answers/receipt_forms.h"

TResponseIrsaliyeListesiForm::TResponseIrsaliyeListesiForm(TComponent* owner)
    : TAnswerListForm(owner, "ResponseIrsaliyeListesiForm", 4859, TAnswered::Waybills,
        {.documents = 31646,
            .drafts = 4765,
            .askDrafts = 4847,
            .drafted = 4854,
            .askDeletion = 4852,
            .askSending = 4855})
{
    IrsBazPopUpMenu->OnPopup = Method(this, &TResponseIrsaliyeListesiForm::IrsBazPopUpMenuPopup);
    cxFat->SetPopupMenu(IrsBazPopUpMenu.get());
}

// Its number comes with the draft: two users never get the same.
void TResponseIrsaliyeListesiForm::MakeDraft(const TChosenDocument& waybill)
{
    TEIrsaliyeYanitObj answer(waybill.uuid, waybill.refuses ? fgRed : fgKabul, waybill.envelopeId);
    answer.ObjeDoldur();
    answer.FUstAciklama =
        waybill.refuses ? Msg(4856, "All goods were refused.") : Msg(4857, "All goods were accepted.");
    TApplicationResponseManager().PrepareDespatchResponse(answer);
}

QString TResponseIrsaliyeListesiForm::LateAnswer(
    const TReceivedInvoice& waybill, const QDateTime& recorded, bool refuses) const
{
    // Only the date, its number and the direction of the answer go into the decision; the uuid
    // plays no part.
    return LateWaybillAnswer(recorded, {.number = waybill.notice.GibNo, .refuses = refuses, .now = Today()});
}

bool TResponseIrsaliyeListesiForm::SendDraft(const TAnswerDraft& draft, const TAnswerLog& log)
{
    return SendWaybillAnswer(draft.envelopeId, draft.uuid, log);
}

// The filter on ftirsip restricts the lookup to waybills.
TEDocumentView TResponseIrsaliyeListesiForm::ViewOfDocument(const QString& uuid) const
{
    const CachedRows row = edoc::Read(
        "select inckeyno, xmlveri from tblefatura where uuid = $1 and ftirsip = '4'", {uuid});
    return {.xml = row.Text("xmlveri").toUtf8(), .kind = rkWaybill, .documentKey = row.Integer("inckeyno")};
}

TEDocumentView TResponseIrsaliyeListesiForm::ViewOfDraft(const QString& id, const QString&) const
{
    return {.xml = GetResponseContent({}, 0, id), .kind = rkReceiptAdvice};
}

// ---- Line by line

void TResponseIrsaliyeListesiForm::IrsBazPopUpMenuPopup(TComponent*)
{
    // Quantities belong to the lines of one waybill, so the item is hidden for none or several.
    UygulamaYant1->Visible = cxFat->SelectedRecords().size() == 1;
}

void TResponseIrsaliyeListesiForm::UygulamaYant1Click(TComponent*)
{
    // The count is checked again here, and a late waybill ends the action before the form is
    // shown.
    const std::vector<TChosenDocument> chosen = ChosenDocuments();
    if (chosen.size() != 1 || TellLate(chosen[0], chosen[0].recorded, false))
        return;
    TEIrsaliyeYanitObj answer(chosen[0].uuid, fgParcali, chosen[0].envelopeId);
    answer.ObjeDoldur();
    // Cancelling the form leaves no draft. The lambda can ignore its argument, since chosen holds
    // just the waybill that answer was built for.
    if (AskReceiptAnswer(this, answer))
        MakeDrafts(
            chosen, [&](const TChosenDocument&) { TApplicationResponseManager().PrepareDespatchResponse(answer); });
}
