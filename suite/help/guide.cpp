/*
 * Reads the user's guide from disk and turns its pages into HTML that needs no further files. A
 * tab-separated table gives the pages, their titles, their order and the programs they explain; it
 * is read anew at each call, so nothing here goes stale. A page goes through the Markdown
 * converter first and gets its pictures afterwards.
 */
#include "suite/help/guide.h"
#include "module/core/session/session.h"
#include "platform/system/paths.h"
#include <QFile>
#include <QRegularExpression>
#include <md4c-html.h>

static QString GuideFolder() { return SuiteFolder() + "../docs/kilavuz/"; }

// Raises with the file name and the system's reason, so callers never mistake an unreadable file
// for an empty one.
static QByteArray ReadOfGuide(const QString& file)
{
    QFile read(GuideFolder() + file);
    if (!read.open(QIODevice::ReadOnly))
        throw std::runtime_error((file + ": " + read.errorString()).toStdString());
    return read.readAll();
}

namespace {
struct TGuideRow {
    QString page, title;
    QStringList programs;
};
}

// A line holds page, title and programs, the last parted by spaces, as in "5/2 5/3". Lines that
// start with # are skipped, and missing cells after the first count as empty.
static std::vector<TGuideRow> GuideTable()
{
    std::vector<TGuideRow> rows;
    for (const QString& line : QString::fromUtf8(ReadOfGuide("sayfalar.txt")).split('\n', Qt::SkipEmptyParts))
        if (const QStringList cells = line.split('\t'); !line.startsWith('#'))
            rows.push_back({cells[0], cells.value(1), cells.value(2).split(' ', Qt::SkipEmptyParts)});
    return rows;
}

// The first row that lists the program wins. Entries are compared whole, so "5/2" does not match
// "5/21".
QString GuidePageOf(int module, int program)
{
    for (const TGuideRow& row : GuideTable())
        if (row.programs.contains(QString("%1/%2").arg(module).arg(program)))
            return row.page;
    return {};
}

bool HasGuidePage(const QString& name)
{
    return std::ranges::any_of(GuideTable(), [&](const TGuideRow& row) { return row.page == name; });
}

QString GuideContents()
{
    QString html;
    for (const TGuideRow& row : GuideTable())
        html += QString("<li><a href='%1.md'>%2</a></li>").arg(row.page, row.title.toHtmlEscaped());
    return "<ul>" + html + "</ul>";
}

// A page that is shown reaches no files, so its pictures stand in it.
static QString WithPictures(const QString& html)
{
    // Matches only plain .png names without a folder; other images keep their source as written.
    static const QRegularExpression picture("(<img src=\")([\\w-]+\\.png)\"");
    QString all;
    qsizetype from = 0;
    for (const QRegularExpressionMatch& found : picture.globalMatch(html)) {
        all += html.mid(from, found.capturedStart() - from) + found.captured(1) + "data:image/png;base64,"
            + QString::fromLatin1(ReadOfGuide(found.captured(2)).toBase64()) + '"';
        // The match includes the closing quote, which is why it is put back above and copying
        // resumes behind it.
        from = found.capturedEnd();
    }
    return all + html.mid(from);
}

QString GuideHtml(const QString& name)
{
    // The English page is used only if it exists; otherwise the reader gets the main one.
    const QString english = "english/" + name + ".md";
    const bool inEnglish = CurrentSession() && CurrentSession()->State().AktifKorvanDilNo == 1
        && QFile::exists(GuideFolder() + english);
    const QByteArray text = ReadOfGuide(inEnglish ? english : name + ".md");
    QByteArray html;
    // The converter delivers its output in pieces, so each is appended. The lambda must not
    // capture, as it is passed as a C function pointer; the buffer travels through the last
    // parameter.
    const auto add = [](const char* part, MD_SIZE size, void* to) {
        static_cast<QByteArray*>(to)->append(part, qsizetype(size));
    };
    if (md_html(text.data(), MD_SIZE(text.size()), add, &html, MD_FLAG_TABLES | MD_FLAG_NOHTML, 0) != 0)
        throw std::runtime_error((name + ".md").toStdString());
    return WithPictures(QString::fromUtf8(html));
}
