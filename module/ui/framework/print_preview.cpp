/*
 * Shows finished pages in a window from which they can be printed or saved as PDF.
 * ShowPrintPreview moves the preview into the form, which keeps the pages in its page view and the
 * callbacks in members. If savePdf is given, it makes the file in place of the built-in ways;
 * "printed" hears of each output, with the printer's name or "PDF". A modeless window frees itself
 * on closing, a modal one is freed by ShowPrintPreview.
 */
#include "module/ui/framework/print_preview.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/questions.h"
#include "platform/ui/controls/page_view.h"
#include "platform/printing/pdf.h"
#include "platform/ui/printer.h"

namespace {
// The first page decides for all: one of 297 x 210 gives the wide window of 1220. Without pages it
// is 900.
int WidthFor(const TPages& pages) { return !pages.empty() && pages[0].Width > pages[0].Height ? 1220 : 900; }

class TBaskiOnizlemeFrm : public TKorForm {
public:
    explicit TBaskiOnizlemeFrm(TPrintPreview preview)
        : TKorForm(nullptr, "BaskiOnizlemeFrm", {.width = WidthFor(preview.Pages), .height = 820, .catalogue = 255}),
          fileName(preview.FileName), printed(preview.OnPrinted), savePdf(preview.SavePdf)
    {
        SetCaption(preview.Caption);
        Position = poMainFormCenter;
        Yazdir->SetKorButtonType(kbtnPrint);
        PdfKaydet->SetKorButtonType(kbtnExportDoc);
        // MayPrint governs the file as well as the paper; without it the print button is not the
        // default button either.
        Yazdir->SetEnabled(preview.MayPrint);
        PdfKaydet->SetEnabled(preview.MayPrint);
        Yazdir->Default = preview.MayPrint;
        Kapat->Cancel = true;
        Konum->SetSimplePanel(true);
        Sayfa->OnScroll = Method(this, &TBaskiOnizlemeFrm::SayfaScroll);
        Sayfa->SetTabOrder(0);  // the keys turn the pages at once
        // Moved out last, because the base class above still needs the pages for the width.
        Sayfa->SetPages(std::move(preview.Pages));
    }
    bool NeedsFormNavigator() const override { return false; }

    // Controls are made in the order of declaration, so the panel has to stand before the buttons
    // that take it as their parent.
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alTop}};
    Ctl<TKorBitButton> Yazdir{DugmePnl, "Yazdir", {.msg = -9401, .click = ON(YazdirClick)}};
    Ctl<TKorBitButton> PdfKaydet{DugmePnl, "PdfKaydet", {.msg = -9402, .click = ON(PdfKaydetClick)}};
    Ctl<TKorBitButton> Kucult{DugmePnl, "Kucult", {.msg = -9790, .click = ON(KucultClick)}};
    Ctl<TKorBitButton> Buyut{DugmePnl, "Buyut", {.msg = -9791, .click = ON(BuyutClick)}};
    Ctl<TKorBitButton> Kapat{DugmePnl, "Kapat", {.msg = -9540, .click = ON(KapatClick)}};
    Ctl<TStatusBar> Konum{this, "Konum", {.align = alBottom}};
    Ctl<TPageView> Sayfa{this, "Sayfa", {.align = alClient}};
protected:
    void DoClose(TCloseAction& action) override
    {
        // Only a modeless window may free itself here; a modal one would otherwise be freed a
        // second time by ShowPrintPreview.
        if (!Modal())
            action = caFree;
        TKorForm::DoClose(action);
    }
private:
    void YazdirClick(TComponent*)
    {
        TPrintDialog wish(this);
        if (!wish.Execute())
            return;
        // PrintPages serves the printer, and a file too when there is no savePdf. If savePdf
        // returns false, the window stays open and nothing is reported.
        if (wish.FileName.isEmpty() || !savePdf)
            PrintPages(Sayfa->Pages(), wish, Caption());
        else if (!savePdf(wish.FileName))  // a file is an export, whichever button makes it
            return;
        // After a file the window stays open and shows the name in its status bar; after printing
        // on paper it closes.
        if (!wish.FileName.isEmpty())
            return Kept(wish.FileName);
        if (printed)
            printed(wish.Printer);
        Close();
    }
    void PdfKaydetClick(TComponent*)
    {
        TSaveDialog dialog(this);
        const QString company = NeededSession().State().SirketAdi;  // others may keep their papers in the same folder
        // Company "ABC" and file name "Invoice 12" give "ABC Invoice 12.pdf". With an empty
        // company simplified() removes the leading blank. The extension is added after the
        // characters were replaced.
        dialog.FileName = ReplaceFileNameChars((company + ' ' + fileName).simplified()) + ".pdf";
        dialog.Filter = "PDF (*.pdf)|*.pdf";
        dialog.DefaultExt = "pdf";
        dialog.Options += ofOverwritePrompt;
        if (!dialog.Execute())
            return;
        if (!savePdf)
            WritePdf(Sayfa->Pages(), dialog.FileName, Caption());
        else if (!savePdf(dialog.FileName))
            return;
        Kept(dialog.FileName);
    }
    // The common end of both ways to a file. "printed" may be empty, so it is checked before the
    // call.
    void Kept(const QString& file)
    {
        if (printed)
            printed("PDF");
        Konum->SetSimpleText("✓ " + Msg(20121, "%1 was saved.").arg(file));
    }
    void KucultClick(TComponent*) { Sayfa->SetZoom(Sayfa->Zoom() - 25); }
    void BuyutClick(TComponent*) { Sayfa->SetZoom(Sayfa->Zoom() + 25); }
    void SayfaScroll(TComponent*)
    {
        // CurrentPage counts from 0, the reader from 1.
        Konum->SetSimpleText(Msg(-9795, "Page %1 / %2").arg(Sayfa->CurrentPage() + 1).arg(Sayfa->Pages().size()));
    }
    void KapatClick(TComponent*) { Close(); }
    const QString fileName;
    const std::function<void(const QString&)> printed;
    const std::function<bool(const QString&)> savePdf;
};
}

// NoUIMode rules the window out in any case; otherwise either a desktop or a Form in TAnswers is
// enough.
bool CanShowPrintPreview() { return !NeededSession().State().NoUIMode && (Desktop || TAnswers::Mine().Form); }

void ShowPrintPreview(TPrintPreview preview)
{
    // Returns without a word, so a caller that needs to know asks CanShowPrintPreview beforehand.
    if (!CanShowPrintPreview())
        return;
    // Read before the preview is moved into the form; after that it must not be relied on.
    const bool modal = preview.Modal;
    auto* form = TForm::New<TBaskiOnizlemeFrm>(std::move(preview));
    if (!modal)
        return form->Show();
    // Frees the form also when ShowModal ends with an exception.
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(form, [](TForm* shown) { shown->Free(); });
    form->ShowModal();
}
