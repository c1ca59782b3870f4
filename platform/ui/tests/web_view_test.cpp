// Pages without a display: their text, their links, and a PDF of them.
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"
#include "platform/ui/form.h"
#include "platform/ui/controls/web_view.h"
#include <QFile>

// Hosts the browser and records what its events report: the links that the form keeps for itself,
// and how often a page was finished.
class TPageForm : public TForm {
public:
    TPageForm() : TForm(nullptr, "PageForm")
    {
        Sayfa->OnBeforeNavigate2 = Method(this, &TPageForm::Navigate);
        Sayfa->OnDocumentComplete = Method(this, &TPageForm::Complete);
    }
    Ctl<TKorWebBrowser> Sayfa{this, "Sayfa"};
    QStringList commands;
    int complete = 0;
    void Navigate(TComponent*, const QString& url, bool& cancel)
    {
        // Setting cancel stops the browser from following the link, and the address is collected
        // instead.
        cancel = url.startsWith("korvan:belge");
        if (cancel)
            commands << url;
    }
    void Complete(TComponent*) { complete++; }
};

int main()
{
    TPageForm form;
    const QString page =
        "<html><head><title>x</title><style>p { color: red }</style></head><body><h1>Fatura &amp; İrsaliye</h1>"
        "<table><tr><td>Çelik vida</td><td>5&nbsp;ADET</td></tr></table><p>Toplam&#8378; 1.234,50</p></body></html>";
    form.Sayfa->LoadFromString(page);
    // Nothing here runs an event loop, so the load has to be complete when LoadFromString returns.
    CHECK(form.complete == 1 && form.Sayfa->SaveToString(wbsAll) == page);
    // Title and style are left out, entities are decoded, cells are parted by a space and blocks
    // by a line break.
    CHECK(form.Sayfa->SaveToString(wbsBodyText) == "Fatura & İrsaliye\nÇelik vida 5 ADET\nToplam₺ 1.234,50");
    CHECK(form.Sayfa->SaveToString(wbsBodyHTML).startsWith("<h1>")
        && form.Sayfa->SaveToString(wbsBodyHTML).endsWith("</p>"));
    // The second address goes through without being collected, so the count stays at 1.
    CHECK(!form.Sayfa->UserNavigate("korvan:belge/1") && form.Sayfa->UserNavigate("https://example.org")
        && form.commands.size() == 1);

    const QString old = NewTempFile("old.html");
    QFile file(old);
    // the Turkish code page
    CHECK(file.open(QIODevice::WriteOnly) && file.write("<p>\336i\376li \375\360d\375r</p>") > 0);
    file.close();
    form.Sayfa->LoadFromFile(old);
    // The file names no charset, so its bytes must be read as windows-1254 for these letters to
    // come out.
    CHECK(form.Sayfa->SaveToString(wbsBodyText) == "Şişli ığdır");
    // A missing file raises here, while NavigateToLocalFile below answers it with false.
    CHECK_RAISES(std::runtime_error, form.Sayfa->LoadFromFile(old + "x"));
    CHECK_RAISES(std::invalid_argument, form.Sayfa->NavigateToURL("file:///etc/passwd"));
    CHECK(!form.Sayfa->NavigateToLocalFile(old + "x"));

    form.Sayfa->LoadFromString(page);
    const QString pdf = form.Sayfa->SaveAsPdf();
    QFile made(pdf);
    CHECK(made.open(QIODevice::ReadOnly) && made.read(5) == "%PDF-" && made.size() > 2000);
    QStringList log;
    // A folder that does not exist gives an empty path and one line in the log, not an exception.
    CHECK(form.Sayfa->SaveAsPdf("/no/such/folder/x.pdf", &log).isEmpty() && log.size() == 1);
    return failures;
}
