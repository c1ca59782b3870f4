// Where nothing can be shut away, the scripts of a sender's sheet run nowhere: the document is shown with ours, and his
// page comes when it is asked for, without them.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/showing/rendering.h"
#include "module/edoc/rules/model/style_sheet.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/ui/controls/web_view.h"
#include <QDate>

static QByteArray InvoiceWithSheet(const QByteArray& body)
{
    const QString file = NewTempFile("sheet.xslt");
    WriteWholeFile(file,
        "<x:stylesheet version='1.0' xmlns:x='http://www.w3.org/1999/XSL/Transform'><x:template match='/'><html><body>"
            + body + "</body></html></x:template></x:stylesheet>");
    const UblNode invoice =
        UblNode::Document(UblKind::Invoice).set("ID", "ABC2026000000007").set("IssueDate", QDate(2026, 2, 5));
    EmbedStyleSheet(invoice, file);
    return invoice.toXml();
}

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    qputenv("PATH", "");  // no bubblewrap
    const QByteArray plain = InvoiceWithSheet("Kendi"), lively = InvoiceWithSheet("Kendi<script>alert(1)</script>");
    CHECK(TextOfHtml(EDocumentHtml(plain)) == "Kendi" && WithheldPage(plain).isEmpty());
    CHECK(TextOfHtml(EDocumentHtml(lively)).contains("ABC2026000000007") && !HasScripts(EDocumentHtml(lively)));
    CHECK(TextOfHtml(WithheldPage(lively)) == "Kendi" && WithheldPage(lively).contains("script-src 'none'"));
    return failures;
}
