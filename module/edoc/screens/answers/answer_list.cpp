/*
 * Runs a form of two pages: one lists documents that await an answer, the other the drafts made
 * from them. The answer is first just a word in the DURUM cell of a row; making drafts reads it
 * back from there, and sending reads the drafts anew by their ids. Late answers are looked for
 * across the whole choice before the first draft is made or sent. What differs between invoices
 * and waybills comes from the kind, the texts and the virtual methods. Both grids are loaded again
 * after work on them, and the outcome of each document goes to the log of its page.
 */
#include "module/edoc/screens/answers/answer_list.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/small_windows.h"
#include "platform/database/errors.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

TAnswerListForm::TAnswerListForm(
    TComponent* owner, const char* name, int caption, TAnswered answered, const TTexts& ofKind)
    : TFormChild(owner, name, {.tag = caption, .width = 1180, .height = 620, .catalogue = 1}), kind(answered),
      texts(ofKind)
{
    const bool invoices = kind == TAnswered::Invoices;
    tsFaturalar->SetCaption(InvoiceText(texts.documents));
    tsTaslaklar->SetCaption(InvoiceText(texts.drafts));
    for (TToolBar* bar : {tbFaturalar.get(), tbTaslaklar.get()})
        bar->SetShowCaptions(true);
    for (TGroupBox* summary : {grpFatOzet.get(), grpTasOzet.get()})
        summary->SetHeight(130);
    for (TMemo* log : {InvoiceLog.get(), EnvelopeLog.get()}) {
        log->SetReadOnly(true);
        log->SetScrollBars(ssVertical);
    }
    // These columns are shared by both grids, so a change here shows on both pages.
    const TStrColumn2 number{
        invoices ? Msg(3441, "E-invoice no") : Msg(3785, "Official document no"), "GIB_FATIRS_NO", 160},
        date{Msg(1115, "Document date"), "TARIH", 110},
        type{.Title = Msg(3442, "Kind of document"), .DataField = "FTIRSIP", .Width = 104, .ColVisible = invoices},
        envelope{Msg(3440, "Envelope"), "ZARFID", 128}, uuid{Msg(4470, "Document UUID"), "UUID", 128};
    cxFat->StrColumns = {number, date, type, envelope, {Msg(3776, "Printed"), "YEDEK1", 126}, uuid,
        {Msg(1122, "Customer name"), invoices ? "CARI_ISIM" : "SUPP_CARI_ISIM", 220},
        {Msg(4471, "Answer"), "DURUM", 80}, {Msg(-1551, "Date of record"), "KAYITTARIHI", 110}};
    // YEDEK1 holds the answer in this grid, but the printed mark in the grid of documents. Code
    // that reads a cell by field name must know which grid it has.
    cxTaslak->StrColumns = {number, date, type, envelope, {Msg(3776, "Printed"), "BASIM", 126}, uuid,
        {Msg(3940, "Id of the answer"), "YANITID", 110},
        {.Title = Msg(3443, "Answer"), .DataField = "YEDEK9", .Width = 160, .ColVisible = false},
        {Msg(4719, "Answer"), "YEDEK1", 80}, {Msg(1122, "Customer name"), "CARI_ISIM", 220},
        {.Title = Msg(-1551, "Date of record"), .DataField = "EFATKAYTAR", .Width = 90, .ColVisible = false}};
    cxFat->MultiSelect = cxTaslak->MultiSelect = true;
    pc->OnChanging = Method(this, &TAnswerListForm::pcChanging);
    pc->SetActivePage(tsFaturalar);
}

void TAnswerListForm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    // The column can be looked up because the constructor has already declared it. Being editable,
    // it lets the user type an answer into a single row.
    cxFat->GetColumnByPropName("DURUM")->Editable = true;
    ShowDocuments();
}

void TAnswerListForm::ShowDocuments()
{
    cxFat->SQL.SetText(DocumentsToAnswerSql(kind));
    cxFat->Refresh();
}

void TAnswerListForm::ShowDrafts()
{
    cxTaslak->SQL.SetText(AnswerDraftsSql(kind));
    cxTaslak->Refresh();
}

void TAnswerListForm::pcChanging(TComponent*, bool&)
{
    // The event comes before the change, so the active page is still the one being left: leaving
    // the documents loads the drafts, and leaving the drafts loads the documents.
    if (pc->ActivePage() == tsFaturalar)
        return ShowDrafts();
    InvoiceLog->Lines.Clear();
    ShowDocuments();
}

void TAnswerListForm::SelectClick(TComponent* button)
{
    // Four buttons share this handler. The active page picks the grid, and the sender tells
    // selecting from clearing.
    TKorvanGrid2& grid = pc->ActivePage() == tsFaturalar ? *cxFat : *cxTaslak;
    if (button == tbSelectAll1 || button == tbSelectAll2)
        grid.SelectAll();
    else
        grid.ClearSelection();
}

// ---- Answers to the chosen documents

void TAnswerListForm::Mark(const QString& answer)
{
    // Writes into the grid's cells; no draft is made until ChosenDocuments reads the word back.
    for (const int record : cxFat->SelectedRecords())
        cxFat->View().SetValue(record, *cxFat->GetColumnByPropName("DURUM"), answer);
}

void TAnswerListForm::tbHepsiKabulClick(TComponent*) { Mark(Msg(3737, "Accept")); }
void TAnswerListForm::tbHepsiRetClick(TComponent*) { Mark(Msg(3738, "Reject")); }

std::vector<TAnswerListForm::TChosenDocument> TAnswerListForm::ChosenDocuments() const
{
    std::vector<TChosenDocument> chosen;
    for (const int record : cxFat->SelectedRecords()) {
        const auto cell = [&](const char* column) {
            return cxFat->View().Value(record, *cxFat->GetColumnByPropName(column));
        };
        TChosenDocument& document = chosen.emplace_back();
        document.envelopeId = cell("ZARFID").toString();
        document.uuid = cell("UUID").toString();
        document.notice.GibNo = cell("GIB_FATIRS_NO").toString();
        document.recorded = cell("KAYITTARIHI").toDateTime();
        // Only the word for rejection refuses, whatever its case and the blanks around it. An
        // empty cell or other text therefore counts as acceptance.
        document.refuses =
            cell("DURUM").toString().trimmed().compare(Msg(3738, "Reject").trimmed(), Qt::CaseInsensitive) == 0;
    }
    return chosen;
}

static void TellNothingChosen() { ShowMessageDialog(Msg(3449, "No document is chosen."), mkWarning); }

bool TAnswerListForm::TellLate(const TReceivedInvoice& document, const QDateTime& recorded, bool refuses) const
{
    // The reason doubles as the flag: an empty text means in time. True tells the caller to stop,
    // and the user has then already seen why.
    const QString reason = LateAnswer(document, recorded, refuses);
    if (!reason.isEmpty())
        ShowMessageDialog(reason, mkWarning);
    return !reason.isEmpty();
}

static void AddTimeTo(TMemo& log, const QString& event)
{
    log.Lines.Add(event + " (" + DateTimeText(QDateTime::currentDateTime()) + ')');
}

void TAnswerListForm::MakeDrafts(
    const std::vector<TChosenDocument>& chosen, const std::function<void(const TChosenDocument&)>& make)
{
    // One document that fails leaves its message in the log and the loop goes on with the next.
    // The documents are loaded again at the end, once the drafts have been attempted.
    AddTimeTo(*InvoiceLog, Msg(-1239, "Begun"));
    for (const TChosenDocument& document : chosen)
        try {
            make(document);
            InvoiceLog->Lines.Add(document.notice.GibNo + ' ' + InvoiceText(texts.drafted));
        } catch (const EConnectionError&) {
            // A lost connection would fail for the remaining documents too, so it leaves the loop.
            // This handler must stand before the general one, which could otherwise catch it and
            // go on.
            throw;
        } catch (const std::runtime_error& error) {
            InvoiceLog->Lines.Add(document.notice.GibNo + ": " + error.what());
        }
    AddTimeTo(*InvoiceLog, Msg(-1240, "Done"));
    ShowDocuments();
}

void TAnswerListForm::tbEFaturaOlusturClick(TComponent*)
{
    const std::vector<TChosenDocument> chosen = ChosenDocuments();
    if (chosen.empty())
        return TellNothingChosen();
    // One late document stops the whole batch, before the question is asked and before any draft
    // exists.
    for (const TChosenDocument& document : chosen)
        if (TellLate(document, document.recorded, document.refuses))
            return;
    if (ShowMessageDialog(InvoiceText(texts.askDrafts), mkYesNo) != mrYes)
        return;
    InvoiceLog->Lines.Clear();
    MakeDrafts(chosen, [this](const TChosenDocument& document) { MakeDraft(document); });
}

// ---- Drafts

QStringList TAnswerListForm::ChosenDrafts() const
{
    QStringList ids;
    // The ids are read from the cells, so YANITID must stay a column of this grid.
    for (const int record : cxTaslak->SelectedRecords())
        ids << cxTaslak->View().Value(record, *cxTaslak->GetColumnByPropName("YANITID")).toString();
    return ids;
}

void TAnswerListForm::tbTaslakSilClick(TComponent*)
{
    const QStringList ids = ChosenDrafts();
    if (ids.isEmpty())
        return TellNothingChosen();
    if (ShowMessageDialog(InvoiceText(texts.askDeletion), mkYesNoLoss) != mrYes)
        return;
    try {
        // A refusal is shown as a warning and does not leave the handler; the page is changed
        // afterwards in either case. Other exceptions pass through.
        DeleteAnswerDrafts(ids, kind);
    } catch (const EKorvanWarning& refusal) {
        ShowMessageDialog(refusal.what(), mkWarning);
    }
    pc->SelectNextPage(true);
}

void TAnswerListForm::tbZarfOlusturClick(TComponent*)
{
    const QStringList ids = ChosenDrafts();
    if (ids.isEmpty())
        return TellNothingChosen();
    if (ShowMessageDialog(InvoiceText(texts.askSending), mkYesNo) != mrYes)
        return;
    // The drafts are read afresh, because the grid may be older than the database: another user
    // can have sent or deleted some since it was loaded.
    const std::vector<TAnswerDraft> drafts = ReadAnswerDrafts(ids);
    for (const TAnswerDraft& draft : drafts)
        if (TellLate(draft, draft.recorded, draft.Refuses()))
            return;
    EnvelopeLog->Lines.Clear();
    const TAnswerLog log = [this](const QString& line) { EnvelopeLog->Lines.Add(line); };
    // Fewer drafts than ids means that some are gone. With five ids and three drafts found, the
    // message is logged once and the three are sent.
    if (qsizetype(drafts.size()) < ids.size())
        log(Msg(31383, "There is no draft of an answer: it has been sent or deleted meanwhile."));
    for (const TAnswerDraft& draft : drafts)
        SendDraft(draft, log);
    // Loads the list again so that it shows the drafts as they stand after the sending.
    ShowDrafts();
}

// ---- Looking at one

// Closing it decides about the document, as the viewer's list says. That begins with the answer of the row, so a mere
// look refuses nothing.
void TAnswerListForm::cxFatDblClick(TComponent*)
{
    const int record = cxFat->SelectedIndex();
    if (record < 0)
        return;
    const TChosenDocument document = ChosenDocuments()[0];
    TEDocumentView view = ViewOfDocument(document.uuid);
    // Without text there is nothing to view, and the answer in the row stays as it is.
    if (view.xml.isEmpty())
        return;
    view.asksAnswer = true;
    // The view is moved into the dialog, so what the form needs from it must be set before, as
    // asksAnswer is.
    const auto viewer = NewDialog<TEFaturaGoruntulemeForm>(this, std::move(view));
    {
        // The inner block ends the wait window before the viewer opens; otherwise it would stay up
        // while the user decides.
        const TWaitDialog wait(Msg(4755, "The e-document is being prepared."), Msg(-5412, "Please wait"));
        if (!viewer->ShowFileContent())
            return;
    }
    // The boolean serves as the index: a refusing row gives 0, an accepting one 1.
    viewer->cmbRedKabul->SetItemIndex(!document.refuses);
    viewer->ShowModal();
    // The decision goes back into the cell of the row, where it waits for the making of drafts
    // like an answer set by the buttons.
    cxFat->View().SetValue(
        record, *cxFat->GetColumnByPropName("DURUM"), viewer->FKabul ? Msg(3737, "Accept") : Msg(3738, "Reject"));
}

void TAnswerListForm::cxTaslakDblClick(TComponent*)
{
    const int record = cxTaslak->SelectedIndex();
    if (record < 0)
        return;
    const auto cell = [&](const char* column) {
        return cxTaslak->View().Value(record, *cxTaslak->GetColumnByPropName(column)).toString();
    };
    // A draft is shown for reading only: no answer is asked for and nothing is written back to the
    // row.
    if (const TEDocumentView view = ViewOfDraft(cell("YANITID"), cell("UUID")); !view.xml.isEmpty())
        ShowEDocument(this, view);
}
