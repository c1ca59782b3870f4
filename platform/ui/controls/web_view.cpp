/*
 * Keeps a page as two strings, its text and its address, and lets an attached engine take over
 * saving and printing when there is one. Loading ends in Show, which replaces both strings, raises
 * the load count and, with neither engine nor desktop, reports the page as loaded at once. Without
 * an engine a PDF is made by a separate program that gets one line for a page and answers with
 * one. The sealing functions put a content policy in front of a page's own markup, and
 * FinishedPage has its scripts run in another process first.
 */
#include "platform/ui/controls/web_view.h"
#include "platform/base/property_table.h"
#include "platform/system/error_log.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/sealed_program.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/form.h"
#include "platform/ui/screen.h"
#include <QDeadlineTimer>
#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QUrl>
#include "platform/system/code_page.h"

// Setting "Html" by name goes through LoadFromString, so it loads a page with all its events;
// "Url" can only be read.
PUBLISH(TKorWebBrowser, TWinControl, READ_PROP(TKorWebBrowser, "Url", c.Url()),
    PROP(TKorWebBrowser, "Html", c.Given(), c.LoadFromString(v.toString())), FIELD(TKorWebBrowser, OnDocumentComplete))

// --- showing

void TKorWebBrowser::Show(const QString& newHtml, const QString& newUrl)
{
    html = newHtml;
    url = newUrl;
    // Raised even when the same text comes again, so a reload can be told from no change.
    loads++;
    Changed(TChange::Text);
    // Nobody else would report the end of loading here, so the handlers run before the loading
    // call returns.
    if (!Engine && !Desktop)
        Loaded(true, 200, url);
}

// The empty address matters later: MakePdf prints the address if there is one and the text
// otherwise.
void TKorWebBrowser::LoadFromString(const QString& text) { Show(text, {}); }

// Old documents are in the Turkish code page and do not always say so.
static QString Decoded(const QByteArray& bytes)
{
    if (const auto encoding = QStringConverter::encodingForData(bytes))  // a byte order mark
        return QStringDecoder(*encoding)(bytes);
    // Stateless makes a sequence cut off at the end an error; otherwise the decoder would wait for
    // more bytes and the text would pass as UTF-8.
    QStringDecoder utf8(QStringConverter::Utf8, QStringConverter::Flag::Stateless);
    if (const QString text = utf8(bytes); !utf8.hasError())
        return text;
    // Reached when the bytes are not valid UTF-8. A single byte FE is enough, as UTF-8 never uses
    // it.
    return FromAnsi(bytes);
}

void TKorWebBrowser::LoadFromFile(const QString& name) { LoadFromString(Decoded(ReadWholeFile(name))); }

bool TKorWebBrowser::NavigateToLocalFile(const QString& file)
{
    // A missing file leaves the present page, its address and the load count as they were.
    if (!QFile::exists(file))
        return false;
    Show({}, QUrl::fromLocalFile(file).toString());
    return true;
}

void TKorWebBrowser::NavigateToURL(const QString& address)
{
    // Completes what a user types: a bare host name gets http, while an absolute path becomes a
    // file address and is refused below.
    const QUrl target = QUrl::fromUserInput(address);
    if (target.scheme() != "http" && target.scheme() != "https")
        throw std::invalid_argument("not an address of the web: " + address.toStdString());
    Show({}, target.toString());
}

bool TKorWebBrowser::UserNavigate(const QString& target)
{
    // A link is followed unless a handler sets this to true.
    bool cancel = false;
    OnBeforeNavigate2(this, target, cancel);
    return !cancel;
}

void TKorWebBrowser::Loaded(bool success, int status, const QString& address)
{
    // A handler of the first event may destroy the control; self is then null and the second event
    // is not raised on a dead object.
    const TRef<TKorWebBrowser> self(this);
    OnNavigateComplated(this, success, status, address);
    if (self && success)
        OnDocumentComplete(this);
}

void TKorWebBrowser::ExecScript(const QString& script, const std::function<void(const QString&)>& result)
{
    if (Engine)
        Engine->ExecScript(script, result);
}

void TKorWebBrowser::ClearBrowsingData(bool cookies, bool cache)
{
    if (Engine)
        Engine->ClearBrowsingData(cookies, cache);
    // Remembered without an engine too, and a later call with cookies false does not take it back.
    ClearCacheAndBrowsingData |= cookies;
}

// --- sealed pages

static const QString Seal =
    "<meta http-equiv=\"Content-Security-Policy\" content=\"default-src 'none'; "
    "script-src 'unsafe-inline' 'unsafe-eval' data:; style-src 'unsafe-inline' data:; "
    "img-src data:; font-src data:; form-action 'none'; base-uri 'none'\">"
    "<meta charset=\"UTF-8\">";

// Before everything of the page's own; only the document type has to stay first.
static qsizetype PlaceOfSeal(const QString& html)
{
    // "<!DOCTYPE html><html>" gives 14 + 1 = 15, just behind the type. If the '>' is missing,
    // indexOf answers -1 and the place is 0, the very front.
    return html.startsWith("<!doctype", Qt::CaseInsensitive) ? html.indexOf('>') + 1 : 0;
}

QString SealedPage(const QString& html)
{
    // Sealing twice changes nothing, so callers need not know whether a page is sealed already.
    return IsSealedPage(html) ? html : QString(html).insert(PlaceOfSeal(html), Seal);
}

bool IsSealedPage(const QString& html) { return QStringView(html).sliced(PlaceOfSeal(html)).startsWith(Seal); }

bool HasScripts(const QString& html)
{
    // Finds script tags and attributes such as onclick=. Plain text like "once = 1" matches too,
    // which merely makes FinishedPage start the program.
    static const QRegularExpression script("<script|\\bon\\w+\\s*=", QRegularExpression::CaseInsensitiveOption);
    return html.contains(script);
}

QString StillPage(const QString& html)
{
    // When a page has several policies, a browser demands that all of them agree, so this one
    // overrules the scripts that Seal allows. It goes behind Seal, so IsSealedPage still holds for
    // the result.
    return SealedPage(html).insert(
        PlaceOfSeal(html) + Seal.size(), "<meta http-equiv=\"Content-Security-Policy\" content=\"script-src 'none'\">");
}

std::optional<QString> BuiltPageIn(const QByteArray& answer)
{
    // The answer is a length in bytes, a line feed and the page. "5\nhello" gives head 2 and size
    // 5, and its 7 bytes are enough; "5\nhel" has to wait. Without a line feed head is 0, which
    // also means not whole yet.
    const qsizetype head = answer.indexOf('\n') + 1, size = answer.first(head).trimmed().toLongLong();
    return head && answer.size() >= head + size
        ? std::optional(QString::fromUtf8(answer.sliced(head, size)))
        : std::nullopt;
}

QString FinishedPage(const QString& html)
{
    const QStringList command = HasScripts(html) ? SealedProgram("webpdf", {"--finish"}) : QStringList();
    if (command.isEmpty())
        return StillPage(html);
    // Turned into bytes before it is measured, because the length sent ahead counts bytes: "ş" is
    // one character but two bytes.
    const QByteArray text = SealedPage(html).toUtf8();
    QProcess program;
    program.start(command[0], command.sliced(1));
    program.write(QByteArray::number(text.size()) + '\n' + text);
    program.closeWriteChannel();
    QByteArray answer;
    std::optional<QString> built;
    // The 30 seconds cover the whole loop, not one read. It also ends when the program exits or
    // the answer grows too long, and built then stays empty unless a whole page had come.
    for (const QDeadlineTimer limit(30'000);
         !built && answer.size() < MostInBuiltPage && program.waitForReadyRead(int(limit.remainingTime()));) {
        answer += program.readAllStandardOutput();
        built = BuiltPageIn(answer);
    }
    program.kill();  // it has nothing to lose
    program.waitForFinished();
    // No answer and an empty page both fall back to the page as written. What the scripts built is
    // sealed and stilled again like anything else.
    return StillPage(built.value_or(QString()).isEmpty() ? html : *built);
}

// --- saving

QString TextOfHtml(const QString& html)
{
    // Goes with its content and before the other tags; removing just the tags would leave the code
    // of scripts and styles as visible text.
    static const QRegularExpression unseen("<!--.*?-->|<(script|style|head|title)\\b.*?</\\1\\s*>",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression lines(
        "<(?:br|/p|/div|/tr|/h[1-6]|/li|/table|hr)\\b[^>]*>", QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression cells("</t[dh]\\s*>", QRegularExpression::CaseInsensitiveOption), tags("<[^>]*>"),
        blanks("[ \\t\\r\\n\\x{A0}]+");
    static const QRegularExpression entity("&(#?)(x?)(\\w+);");
    QString text = html;
    // The order counts. Blanks shrink before line breaks are put in, or those would be swallowed;
    // rows and cells are read from their tags before these vanish. "<td>a</td><td>b</td></tr>"
    // becomes "a b" and a line break. Entities wait until the tags are gone, so "&lt;b&gt;" stays
    // readable as "<b>".
    text = text.remove(unseen).replace(blanks, " ").replace(lines, "\n").replace(cells, " ").remove(tags);
    static const QHash<QString, QString> names = {
        {"amp", "&"}, {"lt", "<"}, {"gt", ">"}, {"quot", "\""}, {"apos", "'"}, {"nbsp", " "}};
    QString read;
    qsizetype from = 0;
    for (auto match = entity.globalMatch(text); match.hasNext();) {
        const auto one = match.next();
        read += QStringView(text).mid(from, one.capturedStart() - from);
        if (one.capturedLength(1)) {
            // "&#x41;" is read with base 16 and "&#65;" with base 10, both giving "A". A number
            // that cannot be read becomes 0 and adds nothing.
            const char32_t letter = one.captured(3).toUInt(nullptr, one.capturedLength(2) ? 16 : 10);
            read += QString::fromUcs4(&letter, letter ? 1 : 0);
        } else {
            // The pattern may have taken a leading x of a name for the hexadecimal mark, so it is
            // put back before the lookup. Unknown names stay as written.
            read += names.value(one.captured(2) + one.captured(3), one.captured());
        }
        from = one.capturedEnd();
    }
    read += QStringView(text).mid(from);
    QStringList kept;
    for (const QString& line : read.split('\n'))
        if (const QString seen = line.simplified(); !seen.isEmpty())
            kept += seen;
    return kept.join('\n');
}

QString TKorWebBrowser::SaveToString(TKorWebBrowserSaveStyle style) const
{
    if (style == wbsBodyText)
        return Engine ? Engine->Text() : TextOfHtml(html);
    const QString all = Engine ? Engine->Html() : html;
    // The greedy middle reaches to the last closing tag. A page without a body is answered whole.
    static const QRegularExpression body("<body\\b[^>]*>(.*)</body\\s*>",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    const auto inside = style == wbsBodyHTML ? body.match(all) : QRegularExpressionMatch();
    return inside.hasMatch() ? inside.captured(1) : all;
}

void TKorWebBrowser::SaveToFile(const QString& file, TKorWebBrowserSaveStyle style) const
{
    WriteWholeFile(file, SaveToString(style).toUtf8());
}

// Points to the innermost printer of this thread without owning it; the outer members chain the
// others.
static thread_local TUnseenPrinter* unseenPrinter = nullptr;

// Takes the place of the printer around it, which the destructor puts back, so printers must end
// in reverse order, as blocks do. The program starts with the first page.
TUnseenPrinter::TUnseenPrinter() : program(std::make_unique<QProcess>()), outer(std::exchange(unseenPrinter, this)) {}

TUnseenPrinter::~TUnseenPrinter()
{
    unseenPrinter = outer;
    if (program->state() == QProcess::NotRunning)
        return;
    program->closeWriteChannel();  // it ends by itself
    if (!program->waitForFinished(5'000))
        program->kill();
    program->waitForFinished();
}

TUnseenPrinter* TUnseenPrinter::Mine() { return unseenPrinter; }

QString TUnseenPrinter::Print(const QString& page, const QString& pdf, const TPaper& paper)
{
    if (program->state() == QProcess::NotRunning) {  // it may have died of the page before
        program->setProcessChannelMode(QProcess::SeparateChannels);
        program->start(GetProgramDir() + "webpdf", {"-"});
    }
    // One line with four fields between tabs, such as page, pdf, "portrait", "10". Tabs and line
    // feeds separate, so no field may contain one.
    program->write(QStringList{page, pdf, paper.Landscape ? "landscape" : "portrait", QString::number(paper.Margin)}
                       .join('\t')
                       .toUtf8()
        + '\n');
    // One limit of 60 seconds for the page, however often output arrives. The wait also fails as
    // soon as the program has ended.
    for (QDeadlineTimer limit(60'000); !program->canReadLine();)
        if (limit.hasExpired() || !program->waitForReadyRead(int(limit.remainingTime()))) {
            // The last line of the error output is the reason; if it is silent, the process error
            // is. Both are read before kill, which would change them. The next page then starts a
            // new program.
            const QString said = QString::fromUtf8(program->readAllStandardError()).trimmed().section('\n', -1);
            const QString reason = said.isEmpty() ? program->errorString() : said;
            program->kill();
            program->waitForFinished();
            return reason;
        }
    // An empty line means success.
    return QString::fromUtf8(program->readLine()).trimmed();
}

static QString MakePdf(const QString& html, const QString& url, const QString& pdf, const TPaper& paper)
{
    // Filled only when no printer is around this call; its destructor then ends the program on
    // return.
    std::optional<TUnseenPrinter> own;
    TUnseenPrinter& printer = unseenPrinter ? *unseenPrinter : own.emplace();
    if (!url.isEmpty())
        return printer.Print(url, pdf, paper);
    const QString page = NewTempFile("page.html");
    WriteWholeFile(page, html.toUtf8());
    const QString reason = printer.Print(page, pdf, paper);
    QFile::remove(page);
    return reason;
}

// Whoever made it doesn't hear of a full disk.
static bool IsWholePdf(const QString& name)
{
    // A shorter file is read from its start, since the place to seek never falls below 0.
    constexpr qint64 longestEnd = 1024;
    QFile file(name);
    return file.open(QIODevice::ReadOnly) && file.seek(std::max<qint64>(0, file.size() - longestEnd))
        && file.readAll().contains("%%EOF");
}

QString TKorWebBrowser::SaveAsPdf(const QString& file, QStringList* log) const
{
    const QString pdf = file.isEmpty() ? NewTempFile("page.pdf") : file;
    const TBusyCursor busy;
    QString reason;
    if (Engine)
        reason = Engine->SaveAsPdf(pdf, Paper) ? QString() : '"' + pdf + '"';
    else
        reason = MakePdf(html, url, pdf, Paper);
    // Both are asked, because a printer can report success for a file that was cut short.
    if (reason.isEmpty() && IsWholePdf(pdf))
        return pdf;
    LogError("PDF of a page", reason);
    if (log)
        log->append(CommonText(7428) + ' ' + reason);
    return {};
}

bool TKorWebBrowser::Print()
{
    TPrintDialog dialog(this);
    return dialog.Execute() && Print(dialog);
}

// The host knows only the usual printer.
static bool SpoolAsChosen(const QString& pdf, const TPrintDialog& wish)
{
    QStringList arguments{"-d", wish.Printer, "-n", QString::number(wish.Copies)};
    // Page 0 stands for all pages, so no range is passed; 2 and 5 become "2-5".
    if (wish.FromPage)
        arguments << "-P" << QString("%1-%2").arg(wish.FromPage).arg(wish.ToPage);
    return QProcess::execute("lp", arguments << "--" << pdf) == 0;
}

bool TKorWebBrowser::Print(const TPrintDialog& dialog)
{
    QStringList reasons;
    // The engine prints on paper itself. Otherwise a PDF is made: with a file name it is the
    // result, without one it goes on to a printer. Reasons from any of these steps are gathered
    // and shown once at the end.
    if (Engine && dialog.FileName.isEmpty()) {
        if (!Engine->Print(dialog, Paper))
            reasons += CommonText(9783);
    } else if (const QString pdf = SaveAsPdf(dialog.FileName, &reasons);
               Host && !pdf.isEmpty() && dialog.FileName.isEmpty()) {
        if (dialog.Printer.isEmpty())
            Host->Deliver(pdf, "print");
        else if (!SpoolAsChosen(pdf, dialog))
            reasons += CommonText(9783);
    }
    if (!reasons.isEmpty())
        AskUser(reasons.join('\n'), mkWarning);
    return reasons.isEmpty();
}

void TKorWebBrowser::PageSetup()
{
    TPageSetupDialog dialog(this);
    dialog.Landscape = Paper.Landscape;
    dialog.Margin = Paper.Margin;
    // Giving up leaves the paper as it was.
    if (dialog.Execute())
        Paper = {dialog.Landscape, dialog.Margin};
}
