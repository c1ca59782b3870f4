// The menus of a box, and what opens from its lists.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/answers/stored_answers.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/edoc/screens/envelopes/branch_form.h"
#include "module/edoc/screens/envelopes/envelope_box_form.h"
#include "module/edoc/screens/setup/invoice_file_form.h"
#include "platform/base/errors.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// ---- The menu of the envelopes

void TEnvelopeBoxForm::ZarfPopupPopup(TComponent*)
{
    // The rules are asked afresh each time the menu opens, for the focused envelope. Without one,
    // the status items, the deletion and the repeated sending are hidden.
    const std::optional<TListedEnvelope> envelope = Focused();
    for (TMenuItem* item : {Tamamlandi1.get(), YanitGelmedi1.get(), YanitBasarisiz1.get(), Gonderilemedi1.get()})
        item->Visible = envelope && Rules.MaySetStatus(envelope->Id, StatusOf(item));
    ZarfSil1->Visible = Sent() && envelope && Rules.MayDelete(envelope->Id);
    ZarfTekrar1->Visible = Sent() && envelope && Rules.MayResend(envelope->Id);
    // UsesKnownCodes counts only for received e-invoices. Sent envelopes and waybills need no more
    // than the right to rebuild.
    AraTabloda1->Visible = Rules.MayDo(baRebuild) && (Sent() || Rules.Waybills || !UsesKnownCodes.IsOn());
    // Sent waybills cannot be moved, as SubeDegistir1Click has no TMoved for them and would take
    // them for received ones.
    SubeDegistir1->Visible = !(Sent() && Rules.Waybills) && Rules.MayDo(baMove);
}

// Tells the status items apart by address, and whatever is not one of the first three gives 1210.
// Both the visibility of an item and its click come here, so the status that was allowed is the
// one that is set.
int TEnvelopeBoxForm::StatusOf(const TComponent* item) const
{
    return item == Tamamlandi1.get()  ? 1300
        : item == YanitGelmedi1.get() ? 1220
        : item == YanitBasarisiz1.get()
        ? 1230
        : 1210;
}

void TEnvelopeBoxForm::StatusClick(TComponent* item)
{
    const std::optional<TListedEnvelope> envelope = Focused();
    const int status = StatusOf(item);
    // The rule is asked again because the menu's answer may be out of date by the time of the
    // click. The list is read again only if SetEnvelopeStatus returns true.
    if (envelope && Rules.MaySetStatus(envelope->Id, status) && SetEnvelopeStatus(envelope->Id, status))
        ListEnvelopes();
}

void TEnvelopeBoxForm::AraTabloda1Click(TComponent*)
{
    const std::optional<TListedEnvelope> envelope = Focused();
    if (!envelope)
        return;
    {
        // The inner block ends the busy cursor before the message is shown.
        const TBusyCursor busy;
        Rules.Rebuild(envelope->Key);
    }
    ShowMessageDialog(Msg(1893, "Done."), mkNotice);
    ShowContents(this);
}

void TEnvelopeBoxForm::SubeDegistir1Click(TComponent*)
{
    // The right is demanded before anything is gathered or asked.
    Rules.Need(baMove);
    std::vector<int> keys;
    for (const TListedEnvelope& envelope : Chosen())
        keys.push_back(envelope.Key);
    // Program numbers for AskNewBranch: both e-invoice boxes go under 90, received waybills under
    // 142.
    constexpr int ofInvoices = 90, ofWaybills = 142;
    const TMoved what = Rules.Waybills ? TMoved::ReceivedWaybills
        : Sent()                       ? TMoved::SentInvoices
                                       : TMoved::ReceivedInvoices;
    if (!keys.empty() && AskNewBranch(this, keys, what, Rules.Waybills ? ofWaybills : ofInvoices))
        ListEnvelopes();
}

// ---- Files

void TEnvelopeBoxForm::btnOfflineProcessClick(TComponent*)
{
    TOpenDialog dialog(nullptr);
    dialog.Filter = "Zip (*.zip)|*.zip|";
    if (!dialog.Execute())
        return;
    try {
        // The cursor lives inside the try block, so it is gone before the handler lists and warns.
        const TBusyCursor busy;
        if (Sent())
            LoadOwnEnvelope(dialog.FileName);
        else
            TEnvelopeManager().AddOfflineDocument(dialog.FileName, NeededSession().Branch());
    } catch (const EKorvanWarning& refusal) {
        // The list is read first, because the warning leaves the method and the call at the end is
        // then not reached. Other exceptions pass through without a new list.
        ListEnvelopes();
        RaiseWarning(Msg(5644, "The envelope could not be loaded:") + ' ' + refusal.what());
    }
    ListEnvelopes();
}

void TEnvelopeBoxForm::btnInvoiceClick(TComponent*)
{
    // The form has to live until its two texts are read, which happens after ShowModal, and it is
    // released through Free.
    const std::unique_ptr<TFrmInvoiceImport, void (*)(TFrmInvoiceImport*)> form(
        TFrmInvoiceImport::FormOlustur(this), [](TFrmInvoiceImport* shown) { shown->Free(); });
    if (form->ShowModal() != mrOk)
        return;
    GetEFaturaFacade().LoadDocumentFile(form->neDosya->Text(), form->neAd->Text());
    ShowMessageDialog(Msg(1893, "Done."), mkNotice);
    ListEnvelopes();
}

// ---- The menu of the answers

void TEnvelopeBoxForm::SystemPopupPopup(TComponent*)
{
    const TBoxResponse* response = lvSistemYanitlari->GetItem<TBoxResponse>(lvSistemYanitlari->FocusedRecord());
    // An answer to waybills may be deleted if it has a number, one to invoices if
    // CanDeleteResponse agrees. The right stands before both, which spares that call when it is
    // missing.
    YantSil1->Visible = response && Rules.MayDo(baDeleteAnswer)
        && (Rules.Waybills ? response->HasNumber : CanDeleteResponse(response->YanitId));
    // Answers to waybills are not offered for repeated sending, whatever the right says.
    YantTekrar1->Visible = response && !Rules.Waybills && Rules.MayDo(baResendAnswer)
        && CanResendResponse(response->YanitId);
}

void TEnvelopeBoxForm::YantSil1Click(TComponent*)
{
    const TBoxResponse* response = lvSistemYanitlari->GetItem<TBoxResponse>(lvSistemYanitlari->FocusedRecord());
    if (!response || ShowMessageDialog(Msg(4590, "Delete the answer?"), mkYesNoLoss) != mrYes)
        return;
    Rules.Need(baDeleteAnswer);
    // A key other than 0 means that the answer is already in an envelope and is deleted as a sent
    // one. With 0 it is still a draft, and then its kind must be named too.
    if (response->EnvelopeKey)
        DeleteSentAnswer(response->YanitId);
    else
        DeleteAnswerDrafts({response->YanitId}, Rules.Waybills ? TAnswered::Waybills : TAnswered::Invoices);
    // Comes last, since it replaces Responses and with them the row that the pointer leads to.
    ShowContents(this);
}

void TEnvelopeBoxForm::YantTekrar1Click(TComponent*)
{
    const TBoxResponse* response = lvSistemYanitlari->GetItem<TBoxResponse>(lvSistemYanitlari->FocusedRecord());
    if (!response || ShowMessageDialog(Msg(4591, "Prepare the answer for sending again?"), mkYesNo) != mrYes)
        return;
    Rules.Need(baResendAnswer);
    ReturnAnswerToDrafts(response->YanitId);
    ShowContents(this);
}

// ---- The viewer

void TEnvelopeBoxForm::ZarfDblClick(TComponent*, int record, TGridCol*)
{
    // A negative number stands for no row, and EnvelopeAt does not test for it.
    if (record < 0)
        return;
    const int key = EnvelopeAt(record).Key;
    if (const QByteArray xml = GetEnvelopeXml({}, key); !xml.isEmpty())
        ShowEDocument(this, {.xml = xml, .kind = rkXml, .envelopeKey = key});
}

void TEnvelopeBoxForm::lvEFaturalarDblClick(TComponent*)
{
    auto* document = lvEFaturalar->GetItem<TBoxDocument>(lvEFaturalar->FocusedRecord());
    const std::optional<TListedEnvelope> envelope = Focused();
    if (!document || !envelope)
        return;
    // The box decides where the key is looked up, just as it decides the kind given to the viewer.
    const QByteArray xml = StoredXml(Rules.Waybills ? ebEIrsaliye : ebEFatura, document->Key);
    if (!xml.isEmpty())
        ShowEDocument(this,
            {.xml = xml,
                .kind = Rules.Waybills ? rkWaybill : rkInvoice,
                .documentKey = document->Key,
                .envelopeKey = envelope->Key,
                .approved = document->State != "1"});
    // Asked afresh after the viewer, so that a print made meanwhile shows. Only this row's text
    // changes, without loading the contents of the envelope again.
    document->Basildi = IsEInvoicePrinted(document->Key) ? Msg(1085, "Yes") : Msg(1086, "No");
    lvEFaturalar->ApplyChanges();
}

void TEnvelopeBoxForm::lvSistemYanitlariDblClick(TComponent*)
{
    const TBoxResponse* response = lvSistemYanitlari->GetItem<TBoxResponse>(lvSistemYanitlari->FocusedRecord());
    if (!response)
        return;
    // The answer brings its own envelope key, so unlike the documents above it needs no focused
    // envelope.
    const QByteArray xml = GetResponseContent({}, response->EnvelopeKey, response->YanitId);
    if (!xml.isEmpty())
        ShowEDocument(this,
            {.xml = xml,
                .kind = response->IsReceiptAdvice ? rkReceiptAdvice : rkResponse,
                .envelopeKey = response->EnvelopeKey});
}
