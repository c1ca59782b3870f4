// The viewer in the menus of the entry form.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/invoice/document/links/document_screens.h"

static bool ShowDocumentOfForm(const TScreenCall& call)
{
    const CachedRows row(Database().run(
        "select zarfid, yedek4, efatdurum(zarfid, uuid, ftirsip) durum from tblefatura where inckeyno=$1",
        {std::to_string(call.key)}));
    if (!row.Found())
        return false;
    // An empty envelope id makes the document a draft with envelope key 0, so an export of the
    // envelope falls back to the document itself. DURUM "1" takes the approval away.
    const QString envelope = row.Text("ZARFID");
    ShowEDocument(call.owner,
        {.xml = StoredXml(ebEFatura, call.key),
            .kind = row.Integer("YEDEK4") == 3 ? rkWaybill : rkInvoice,  // an export waybill goes out as an invoice
            .documentKey = call.key,
            .envelopeKey = envelope.isEmpty() ? 0 : GetEnvelopeKey(envelope),
            .approved = row.Text("DURUM") != "1",
            .draft = envelope.isEmpty()},
        TViewing::Beside);
    return true;
}

static bool ShowAnswerToWaybill(const TScreenCall& call)
{
    // A waybill may have several answers; sorting by date downwards puts the latest in the first
    // row, the one that is read.
    const CachedRows answer(
        Database().run("select y.xmlveri, y.yedek3 from tblefatura e join tblefatyanit y on "
                       "y.refzarfid=e.uuid where e.inckeyno=$1 and y.yedek10='E' order by y.tarih desc",
            {std::to_string(call.key)}));
    if (!answer.Found())
        return false;
    // No document key is given, so printing marks no record and the button for exporting the
    // document stays hidden. The other export button takes the envelope whose key is in YEDEK3.
    ShowEDocument(call.owner,
        {.xml = answer.Text("XMLVERI").toUtf8(), .kind = rkReceiptAdvice, .envelopeKey = answer.Integer("YEDEK3")},
        TViewing::Beside);
    return true;
}

// All three handlers return false when there is no row for the key, and all open the viewer beside
// the form.
static const TScreenEntry documentView{TDocScreen::EDocumentView, ShowDocumentOfForm},
    waybillAnswerView{TDocScreen::EWaybillAnswer, ShowAnswerToWaybill},
    archiveView{TDocScreen::EArchiveView,
        [](const TScreenCall& call) { return ShowEArchiveDocument(call.owner, call.key, false, TViewing::Beside); }};
