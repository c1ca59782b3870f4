// A page of HTML. Without a display the control keeps the page, so that bulk runs save it and tests read it; on the
// screen the browser engine shows it. Pages never reach the files of this machine.
#pragma once
#include "platform/ui/control.h"
#include <optional>
class TPrintDialog;

enum TKorWebBrowserSaveStyle : uint8_t { wbsAll, wbsBodyHTML, wbsBodyText };

struct TPaper {
    bool Landscape = false;
    int Margin = 10;  // millimetres
};

struct TWebEngine {  // the page on the screen; the renderer puts it there when it first shows the control
    virtual ~TWebEngine() = default;
    virtual QString Html() = 0;  // as scripts have made it
    virtual QString Text() = 0;
    virtual bool SaveAsPdf(const QString& file, const TPaper& paper) = 0;
    virtual bool Print(const TPrintDialog& wish, const TPaper& paper) = 0;
    virtual void ExecScript(const QString& script, const std::function<void(const QString&)>& result) = 0;
    virtual void ClearBrowsingData(bool cookies, bool cache) = 0;
};

class TKorWebBrowser : public TWinControl {
public:
    using TWinControl::TWinControl;
    void LoadFromString(const QString& html);
    void LoadFromFile(const QString& file);  // its content, whatever its encoding; raises when it cannot be read
    // a file of the program's own, with what lies beside it; false: there is none
    bool NavigateToLocalFile(const QString& file);
    void NavigateToURL(const QString& url);        // of the web; one that names a file is refused
    const QString& Url() const { return url; }     // empty for a page given as a text
    const QString& Given() const { return html; }  // that text
    int Loads() const { return loads; }            // counts the pages, for the renderer

    QString SaveToString(TKorWebBrowserSaveStyle style) const;
    void SaveToFile(const QString& file, TKorWebBrowserSaveStyle style) const;  // UTF-8
    // Path of the PDF, a new temporary one without a name. Empty when it could not be made: the reason goes into the
    // log.
    QString SaveAsPdf(const QString& file = {}, QStringList* log = nullptr) const;
    bool Print();                          // asks for the printer; false: the user gave up, or was told why it failed
    bool Print(const TPrintDialog& wish);  // asks nothing
    void PageSetup();                      // paper of prints and PDF files
    // nothing without a display
    void ExecScript(const QString& script, const std::function<void(const QString&)>& result = {});
    void ClearBrowsingData(bool cookies = true, bool cache = true);

    // From the renderer and tests.
    // a link was followed: OnBeforeNavigate2 may refuse; false: the page stays
    bool UserNavigate(const QString& target);
    void Loaded(bool success, int status, const QString& address);
    void Message(const QString& text) { OnWebMessageReceived(this, text); }
    void Failed(const QString& reason)
    {
        failed = true;
        OnErrorOccurred(this, reason);
    }
    bool EngineFailed() const { return failed; }  // pages are shown plainly, without their scripts
    using TWinControl::Loaded;

    // address, cancel: pages give commands through their links
    TEvent<TComponent*, const QString&, bool&> OnBeforeNavigate2;
    TNotifyEvent OnDocumentComplete;
    TEvent<TComponent*, bool, int, const QString&> OnNavigateComplated;  // success, status, address
    TEvent<TComponent*, const QString&> OnWebMessageReceived;            // window.chrome.webview.postMessage(text)
    TEvent<TComponent*, const QString&> OnErrorOccurred;                 // the engine cannot start
    TPaper Paper;
    bool OffersCopying = false;              // in a menu of the page; without it that of the form around it opens
    bool ClearCacheAndBrowsingData = false;  // no cookie of an earlier page is sent
    TWebEngine* Engine = nullptr;
    const TPropTable& PropTable() const override;
private:
    void Show(const QString& newHtml, const QString& newUrl);
    QString html, url;
    int loads = 0;
    bool failed = false;
};

// Pages that no window shows are printed by a program of its own. For the length of a block one serves all of this
// thread; outside of it, each page starts one.
class TUnseenPrinter {
public:
    TUnseenPrinter();
    ~TUnseenPrinter();
    TUnseenPrinter(const TUnseenPrinter&) = delete;
    // A file or an address becomes a PDF. Answers what went wrong.
    QString Print(const QString& page, const QString& pdf, const TPaper& paper);
    static TUnseenPrinter* Mine();  // the innermost one of this thread; null outside
private:
    std::unique_ptr<class QProcess> program;
    TUnseenPrinter* const outer;
};
QString TextOfHtml(const QString& html);  // what a reader sees, in lines

// For a stranger's page: it loads nothing, calls nobody and leads nowhere. Pictures and fonts that stand in it are
// shown. Its scripts run in a program that is shut away (platform/system/sealed_program.h); what they have built is
// shown.
QString SealedPage(const QString& html);
bool IsSealedPage(const QString& html);
bool HasScripts(const QString& html);
QString StillPage(const QString& html);  // a sealed page whose scripts do not run
// A stranger's page to be handed on: as its scripts build it, and without them. Where they can't run, as it is written.
QString FinishedPage(const QString& html);
// What that program has answered: nothing while it is not whole, and an empty page when the scripts did not end.
std::optional<QString> BuiltPageIn(const QByteArray& answer);
constexpr qsizetype MostInBuiltPage = 50'000'000;  // bytes; one that scripts make longer is shown as it is written
