// The flow chart: a document as a circle among the boxes of its relatives. A click on one makes it the centre.
#pragma once
#include "module/bulk/engine/tools/document_flow.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/web_view.h"

void BelgeAkisGoster(const QString& BelgeNo, const QString& BelgeTip, const QString& CariKodu, const QDateTime& Tarih);

QString BuildFlowPage(const TDocumentFlow& flow);  // it loads nothing

class TfrmBelgeAkis : public TBasisKorForm {
public:
    explicit TfrmBelgeAkis(TDocumentFlow first);
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TKorWebBrowser> FlowBrowser{this, "FlowBrowser", {.align = alClient}};
private:
    void Command(TComponent*, const QString& text);
    void ShowNode(size_t place);
    void SaveAsJpeg(const QByteArray& picture);
    TDocumentFlow flow;
};
