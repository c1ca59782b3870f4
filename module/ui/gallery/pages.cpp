/*
 * Shows an HTML document held in the source, with buttons that print it or save it as PDF. The
 * constructor sets the button types, attaches the navigation handler and then loads the text. A
 * followed link leads to the status line and not to another page.
 */
#include "module/ui/controls/picker.h"
#include "module/ui/gallery/gallery.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/controls/web_view.h"

namespace {
class TSayfaTS : public TGallerySheet {  // a document of HTML: shown, printed, saved as PDF
public:
    TSayfaTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        Yazdir->SetKorButtonType(kbtnPrint);
        PdfKaydet->SetKorButtonType(kbtnExportDoc);
        // Attached before the text is loaded, so no navigation from the document can go past the
        // handler.
        Sayfa->OnBeforeNavigate2 = Method(this, &TSayfaTS::Navigate);
        Sayfa->LoadFromString(
            "<style>body { font: 14px Inter, sans-serif; margin: 32px; color: #1b2430 } td { padding: 4px 24px 4px 0 } "
            "td:last-child { text-align: right }"
            "tr.t td { border-top: 1px solid #bec5ce; font-weight: 600 }</style>"
            "<h2>Fatura SAT000000000012</h2><p>Yıldız Ticaret Ltd. Şti. · 05.02.2026</p>"
            "<table><tr><td>Çelik vida 4x40</td><td>100 ADET</td><td>250,00</td></tr><tr><td>Ölçü şeridi</td><td>5 "
            "ADET</td><td>400,00</td></tr>"
            "<tr class=t><td>Toplam</td><td></td><td>650,00</td></tr></table><p><a href='cari/120001'>Cari "
            "kartı</a></p>");
    }
    Ctl<TPanel> SayfaPnl{this, "SayfaPnl", {.align = alTop}};
    Ctl<TKorBitButton> Yazdir{SayfaPnl, "Yazdir", {.msg = -9401, .click = ON(YazdirClick)}};
    Ctl<TKorBitButton> PdfKaydet{SayfaPnl, "PdfKaydet", {.msg = -9402, .click = ON(PdfKaydetClick)}};
    Ctl<TKorWebBrowser> Sayfa{this, "Sayfa", {.align = alClient}};
private:
    // Cancels every navigation it is told of, so the document stays in view. For the link in the
    // sample the address ends in cari/120001.
    void Navigate(TComponent*, const QString& url, bool& cancel)
    {
        cancel = true;
        Tell(url);
    }
    void YazdirClick(TComponent*) { Sayfa->Print(); }
    void PdfKaydetClick(TComponent*)
    {
        // When the dialog is cancelled nothing is written and the status line keeps its text.
        // Otherwise SaveAsPdf gets the chosen name, and the text it returns is shown.
        TSaveDialog dialog(this);
        dialog.Filter = "PDF (*.pdf)|*.pdf";
        dialog.DefaultExt = "pdf";
        if (dialog.Execute())
            Tell(Sayfa->SaveAsPdf(dialog.FileName));
    }
};
const TGalleryPage page(60, "SayfaTS", -9400, NewSheet<TSayfaTS>);
}
