#include "module/ui/framework/print_preview.h"
#include "module/core/session/session.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/questions.h"
#include "platform/ui/controls/web_view.h"

namespace {
class TBaskiOnizlemeFrm : public TKorForm {
public:
    explicit TBaskiOnizlemeFrm(const TPrintPreview& preview)
        : TKorForm(nullptr, "BaskiOnizlemeFrm", {.width = 900, .height = 820, .catalogue = 255}),
          fileName(preview.FileName)
    {
        SetCaption(preview.Caption);
        Position = poMainFormCenter;
        Yazdir->SetKorButtonType(kbtnPrint);
        PdfKaydet->SetKorButtonType(kbtnExportDoc);
        Yazdir->SetEnabled(preview.MayPrint);
        PdfKaydet->SetEnabled(preview.MayPrint);
        Yazdir->Default = preview.MayPrint;
        Kapat->Cancel = true;
        Sayfa->LoadFromString(preview.Html);
    }
    bool NeedsFormNavigator() const override { return false; }

    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alTop}};
    Ctl<TKorBitButton> Yazdir{DugmePnl, "Yazdir", {.msg = -9401, .click = ON(YazdirClick)}};
    Ctl<TKorBitButton> PdfKaydet{DugmePnl, "PdfKaydet", {.msg = -9402, .click = ON(PdfKaydetClick)}};
    Ctl<TKorBitButton> Kapat{DugmePnl, "Kapat", {.msg = -9540, .click = ON(KapatClick)}};
    Ctl<TKorWebBrowser> Sayfa{this, "Sayfa", {.align = alClient}};
protected:
    void DoClose(TCloseAction& action) override
    {
        if (!Modal())
            action = caFree;
        TKorForm::DoClose(action);
    }
private:
    void YazdirClick(TComponent*)
    {
        if (Sayfa->Print())
            Close();
    }
    void PdfKaydetClick(TComponent*)
    {
        TSaveDialog dialog(this);
        dialog.FileName = fileName + ".pdf";
        dialog.Filter = "PDF (*.pdf)|*.pdf";
        dialog.DefaultExt = "pdf";
        dialog.Options += ofOverwritePrompt;
        QStringList reasons;
        if (dialog.Execute() && Sayfa->SaveAsPdf(dialog.FileName, &reasons).isEmpty())
            AskUser(reasons.join('\n'), mkWarning);
    }
    void KapatClick(TComponent*) { Close(); }
    const QString fileName;
};
}

void ShowPrintPreview(const TPrintPreview& preview)
{
    if (NeededSession().State().NoUIMode || (!Desktop && !TAnswers::Mine().Form))
        return;
    auto* form = TForm::New<TBaskiOnizlemeFrm>(preview);
    if (!preview.Modal)
        return form->Show();
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(form, [](TForm* shown) { shown->Free(); });
    form->ShowModal();
}
