/*
 * Builds an HTML page as a list of lines and sends it as a mail or writes it to disk. InitPage has
 * to come first, since it discards the former lines and reads the company's data; the content
 * follows, and DonePage closes the page. NotForEPosta is read at both ends, so it must be set
 * before InitPage and stay unchanged until DonePage.
 */
#include "module/ui/mail/html_page.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include <QFile>
#include <QRegularExpression>

// Fills company with one entry (title), three (title, link, words) or none. With fewer than three,
// the text file replaces them all if it can be opened; otherwise a title from the table stays.
void THTML::ReadCompany()
{
    company.clear();
    TXQuery q;
    if (q.RecSQL(Sql("Select FIRMAUNVANI, LINKADRESI, LINKBASLIGI From EMAILBASLIK Where SIRKET = %1",
            NeededSession().State().DatabaseName))
        && !q.Fields(0).AsString().trimmed().isEmpty()) {
        company += q.Fields(0).AsString();
        if (!q.Fields(1).AsString().trimmed().isEmpty())
            company << q.Fields(1).AsString() << q.Fields(2).AsString();
    }
    if (QFile file(GetProgramDir() + "EPosta/Vumo.Txt");
        company.size() < 3 && file.open(QIODevice::ReadOnly | QIODevice::Text))
        company = QString::fromUtf8(file.readAll()).trimmed().split('\n');
}

void THTML::InitPage(const QString& title)
{
    ReadCompany();
    lines = QStringList{R"(<HTML><HEAD> <META HTTP-EQUIV="Content-Type" CONTENT="text/html;charset=utf-8"> )",
        "<TITLE>" + title.toHtmlEscaped() + "</TITLE>", "<STYLE>", "BODY {MARGIN-TOP: 5px; FONT-SIZE: 8pt; ",
        "      MARGIN-LEFT: 30px; COLOR: #333399;", "      FONT-FAMILY: Verdana, Arial, Tahoma}",
        "TABLE {FONT-SIZE: 8pt; ", "      FONT-FAMILY: Verdana, Arial, Tahoma}", "</STYLE></HEAD>",
        "<BODY bgColor=#ffffff >", "<Center>"};
    // Without any entry in company the session's SirketAdi stands in.
    if (!NotForEPosta)
        lines += "<H2>" + company.value(0, NeededSession().State().SirketAdi).toHtmlEscaped() + "</H2>";
    lines += "<BR><h3>" + title.toHtmlEscaped() + "</h3>";
    lines += "</Center><HR>";
}

void THTML::Wrt(THTMLTag tag, THTMLOp op, const QString& detail)
{
    // Indexed by THTMLTag, so the order must follow that enum.
    static constexpr const char* names[] = {
        "B", "CENTER", "TABLE", "TR", "TD", "TH", "A", "FONT", "HR", "BR", "Font Color=", "S"};
    const QString name = names[tag];
    lines += op == hoStart ? '<' + name + ' ' + detail + '>' : "</" + name + '>';
}

static QString WithLinks(const QString& line)
{
    // Group 1 or 2 is set only where the address starts without a scheme; the href then gets one
    // while the visible text stays as typed. A match runs to the next space, so a full stop right
    // behind an address becomes part of it.
    static const QRegularExpression address(
        R"((?:https?://|ftp://|(www\.)|(ftp\.)|\\\\)[^ ]+)", QRegularExpression::CaseInsensitiveOption);
    QString html;
    qsizetype done = 0;
    for (const QRegularExpressionMatch& found : address.globalMatch(line)) {
        const QString scheme = found.hasCaptured(1) ? "http://" : found.hasCaptured(2) ? "ftp://" : "";
        html += line.mid(done, found.capturedStart() - done).toHtmlEscaped();
        // Both places are filled in one pass, so a "%2" within an address is left alone. Escaping
        // turns quotes into entities, which keeps the address inside its attribute.
        html += QString("<A href=\"%1%2\">%2</A> ").arg(scheme, found.captured().toHtmlEscaped());
        done = found.capturedEnd();
    }
    return html + line.mid(done).toHtmlEscaped();
}

void THTML::Txt(const QString& line, bool findLinks) { lines += findLinks ? WithLinks(line) : line.toHtmlEscaped(); }

void THTML::Element(THTMLTag tag, const QString& text, const QString& detail)
{
    Wrt(tag, hoStart, detail);
    Txt(text);
    Wrt(tag, hoStop);
}

void THTML::Fact(const QString& label, const QString& value)
{
    Wrt(htTRow, hoStart);
    Element(htTHead, label, "Align=\"LEFT\"");
    Element(htTCol, value, "Align=\"LEFT\"");
    Wrt(htTRow, hoStop);
}

void THTML::Link(const QString& address, const QString& text, const QString& detail)
{
    // The detail follows the closing quote directly, so further attributes must begin with a
    // space.
    Element(htLink, text, "href=\"" + address.toHtmlEscaped() + '"' + detail);
}

void THTML::DonePage()
{
    lines += "<BR><HR>";
    Wrt(htCenter, hoStart);
    // The link needs entries 1 and 2, which exist only if all three are there.
    if (!NotForEPosta && company.size() >= 3)
        lines << "<B><A HRef=\"" + company[1].toHtmlEscaped() + "\">" + company[2].toHtmlEscaped() + "</A>"
              << "</CENTER>"
              << "<HR>";
    lines << "</Body>"
          << "</HTML>";
}

// Works on its own copy of the mail: recipients, subject and files are the caller's, while body
// and both switches come from the page.
bool THTML::SendIt(TEPosta mail) const
{
    mail.Body = GetHtmlText();
    mail.HtmlSupport = HtmlSupport;
    mail.WriteToLog = WriteToLog;
    return SendEPosta(std::move(mail));
}

bool THTML::WriteToFile() const
{
    WriteWholeFile(GetProgramDir() + "test.html", GetHtmlText().toUtf8());
    return true;
}
