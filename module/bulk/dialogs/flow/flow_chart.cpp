#include "module/bulk/dialogs/flow/flow_chart.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/ui/framework/modal.h"
#include "platform/system/files.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/questions.h"

TfrmBelgeAkis::TfrmBelgeAkis(TDocumentFlow first)
    : TBasisKorForm(nullptr, "frmBelgeAkis", {.tag = 5422, .width = 1200, .height = 620, .catalogue = 1}),
      flow(std::move(first))
{
    Position = poScreenCenter;
    FlowBrowser->OnWebMessageReceived = Method(this, &TfrmBelgeAkis::Command);
    FlowBrowser->LoadFromString(BuildFlowPage(flow));
}

void TfrmBelgeAkis::Command(TComponent*, const QString& text)
{
    const QString argument = text.section('_', 1);
    if (text.startsWith("Node_"))
        ShowNode(argument.toUInt() - 1);
    else if (text == "ResetChart")
        ShowNode(0);
    else if (text.startsWith("Save_"))
        SaveAsJpeg(QByteArray::fromBase64(argument.toLatin1()));
}

void TfrmBelgeAkis::ShowNode(size_t place)
{
    flow = TDocumentFlow(flow.Items.at(place));
    FlowBrowser->LoadFromString(BuildFlowPage(flow));
}

void TfrmBelgeAkis::SaveAsJpeg(const QByteArray& picture)
{
    TSaveDialog dialog(nullptr);
    dialog.Filter = "Image file|*.jpg";
    dialog.DefaultExt = "jpg";
    if (dialog.Execute())
        WriteWholeFile(dialog.FileName, picture);
}

void BelgeAkisGoster(const QString& BelgeNo, const QString& BelgeTip, const QString& CariKodu, const QDateTime& Tarih)
{
    TDocumentFlow flow({BelgeNo, BelgeTip, CariKodu, Tarih});
    if (flow.Items.size() > 1)
        ShowModalForm<TfrmBelgeAkis>(std::move(flow));
    else
        ShowMessageDialog(Msg(-6586, "There are no data to show."), mkNotice);
}

// Dispatch and loading orders give their letter as the key.
static const TScreenEntry flowChart{TDocScreen::DocumentFlow, [](const TScreenCall& call) {
                                        const TUstBilgiler& header = call.document.Ust;
                                        const QChar kind(call.key ? char(call.key) : AltFatKod[header.FtIrSip]);
                                        BelgeAkisGoster(header.FatIrs_No, kind, header.Cari.Kod, header.Tarih);
                                        return false;
                                    }};
