/*
 * Turns a carrier's answer, or the reason there is none, into the XML and the page that users
 * read. The declaration shown follows the culture of the session and need not match how the text
 * is held.
 */
#include "module/logistics/engine/cargo/cargo_xml.h"
#include "module/core/session/session.h"
#include "platform/ui/controls/web_view.h"
#include <QRegularExpression>

static QString CultureEncoding()
{
    static constexpr const char* encodings[] = {"windows-1254", "windows-1252", "UTF-8", "windows-1251", "windows-1251",
        "windows-1251", "windows-1256", "windows-1252"};
    const int culture = NeededSession().State().CalismaKulturNumarasi;
    // A culture outside the table gives an empty name. Culture 2 gives UTF-8, while 3, 4 and 5
    // share windows-1251.
    return culture >= 0 && culture < int(std::size(encodings)) ? encodings[culture] : "";
}

QString GetXMLHeaderString() { return QString(R"(<?xml version="1.0" encoding="%1"?>)").arg(CultureEncoding()); }

QString CreateCargoErrorXML(const QString& reason)
{
    return R"(<?xml version="1.0" encoding="windows-1254"?>  <KARGORES>   <ErrMsg>)"
        + QString::fromUtf8(XmlText(reason)) + "</ErrMsg> </KARGORES>";
}

// The text is in memory, whatever encoding its declaration names.
QString DisplayCargoXMLContent(const QString& answer)
{
    static const QRegularExpression declaration(R"(\A\s*<\?xml[^>]*\?>)");
    // The parser gets UTF-8 bytes, so a declaration that names windows-1254 would contradict them
    // and has to go first.
    const XmlDocument document(QString(answer).remove(declaration).toUtf8());
    const QString text = GetXMLHeaderString() + '\n' + QString::fromUtf8(document.root().source(true));
    return SealedPage(
        "<!DOCTYPE html><meta charset=\"utf-8\"><pre style=\"white-space:pre-wrap;overflow-wrap:anywhere\">"
        + text.toHtmlEscaped() + "</pre>");
}
