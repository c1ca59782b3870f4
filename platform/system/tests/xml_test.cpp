#include "platform/base/check.h"
#include "platform/system/code_page.h"
#include "platform/system/files.h"
#include "platform/system/xml.h"
#include <QFile>
#include <QStringEncoder>
#include <QTemporaryDir>

static QByteArray Sheet(const QByteArray& body, const QByteArray& head = {})
{
    return R"(<x:stylesheet version="2.0" xmlns:x="http://www.w3.org/1999/XSL/Transform" xmlns:e="http://exslt.org/common"
        extension-element-prefixes="e">)"
        + head + R"(<x:output method="text" encoding="ISO-8859-9"/><x:template match="/">)" + body
        + "</x:template></x:stylesheet>";
}

static void ElementsAreReadWhateverTheirPrefix()
{
    const XmlDocument document(
        R"(<p:a xmlns:p="urn:x"><p:b k="1&amp;2">x<!-- -->&lt;<![CDATA[ş>]]><c>y</c></p:b></p:a>)");
    const XmlElement b = document.root().find("b");
    CHECK(b.namespaceUri() == "urn:x" && b.text() == "x<ş>" && b.attribute("k") == "1&2");
    CHECK(document.root().find("b/c").text() == "y");
    CHECK(!document.root().find("d/c") && document.root().find("d").text().isEmpty());

    const QString awkward = "a<&\"\t\r\n]]>İ😀";
    const QByteArray escaped = XmlText(QString(awkward + QChar(1) + QChar(0xFFFF)));
    const XmlDocument again("<a k=\"" + escaped + "\">" + escaped + "</a>");
    CHECK(again.root().text() == awkward && again.root().attribute("k") == awkward);
    CHECK(XmlDocument("<a>" + QByteArray(12'000'000, 'x') + "</a>").root().text().size() == 12'000'000);
}

static QByteArray ManyAttributes(int count)
{
    QByteArray all;
    for (int i = 0; i < count; i++)
        all += " a" + QByteArray::number(i) + "=''";
    return all;
}

static void HostileTextsAreRefused()
{
    const QByteArray texts[] = {"", "<a>", "<p:a/>", "<a>&x;</a>",
        R"(<!DOCTYPE a [<!ENTITY x SYSTEM "file:///etc/passwd">]><a>&x;</a>)", R"(<!DOCTYPE a SYSTEM "a.dtd"><a/>)",
        QByteArray("<a>").repeated(101) + QByteArray("</a>").repeated(101),
        "<a>" + QByteArray("<b/>").repeated(2'000'000) + "</a>", "<a" + ManyAttributes(80'000) + "/>",
        "<?xml version='1.0' encoding='IBM037'?><a/>",
        "<?xml version='1.0'" + QByteArray(300, ' ') + "encoding='UTF-7'?><a/>",
        "<?xml version='encoding=\"UTF-8\"' encoding='UTF-7'?><a/>", "\x4C\x81\x61\x6E",
        QStringEncoder(QStringEncoder::Utf32LE)(QString("<a/>")),
        QStringEncoder(QStringEncoder::Utf32BE)(QString("<a/>"))};
    for (const QByteArray& text : texts)
        CHECK_RAISES(EXmlError, XmlDocument{text});

    // What only looks like too much of them.
    CHECK(XmlDocument("<a" + ManyAttributes(900) + "><!-- \" --><b c='>'/>" + QByteArray("\"").repeated(5'000) + "</a>")
              .root());
}

static void TurkishTextsAreReadInTheEncodingsInUse()
{
    const auto read = [](const QByteArray& xml) { return XmlDocument(xml).root().text(); };
    const QString text = "<?xml version=\"1.0\" encoding=\"%1\" standalone='yes'?>\n<a>şğİ</a>";
    for (const auto encoding : {QStringEncoder::Utf16LE, QStringEncoder::Utf16BE}) {
        CHECK(read(QStringEncoder(encoding)(text.arg("UTF-16"))) == "şğİ");
        CHECK(read(QStringEncoder(encoding, QStringEncoder::Flag::WriteBom)(text.arg("utf-16"))) == "şğİ");
    }
    CHECK(read("\xEF\xBB\xBF" + text.arg("UTF-8").toUtf8()) == "şğİ");
    for (const char* name : {"windows-1254", "ISO-8859-9"})
        CHECK(read(ToAnsi(text.arg(name))) == "şğİ");
}

// One step of these sheets would take years. The process that runs them goes, and the next sheet finds another.
static void SheetsOfStrangersEnd()
{
    const QByteArray text = "<a>" + QByteArray(4'000'000, 'x') + "</a>";
    const auto showing = [](const QByteArray& value) { return Sheet("<x:value-of select=\"" + value + "\"/>"); };
    CHECK(TransformXmlApart(text, showing("string-length(a)")) == "4000000");
    CHECK_RAISES(EXmlError, TransformXmlApart(text, showing("gone()")));
    CHECK_RAISES(EXmlError, TransformXmlApart(text, showing("contains(a, concat(substring(a, 2000000), 'y'))")));
    CHECK(TransformXmlApart(text, showing("string-length(a)")) == "4000000");
}

static void SheetsReachNothing()
{
    CHECK(TransformXml("<a>ş</a>", Sheet(R"(<x:value-of select="a"/>)")) == "ş");

    const QTemporaryDir folder;
    const QByteArray secret = folder.filePath("secret.xml").toUtf8(), planted = folder.filePath("planted").toUtf8();
    WriteWholeFile(secret, Sheet("secret"));
    const QByteArray doubling = R"x(<x:template name="double"><x:param name="text" select="'x'"/>
        <x:call-template name="double"><x:with-param name="text" select="concat($text, $text)"/></x:call-template>
        </x:template>)x";
    const QByteArray sheets[] = {
        Sheet("<x:value-of select=\"document('" + secret + "')\"/>"),
        Sheet("<x:value-of select=\"document('http://127.0.0.1:9/')\"/>"),
        Sheet("<x:apply-imports/>", "<x:import href=\"" + secret + "\"/>"),
        Sheet("<e:document href=\"" + planted + "\">x</e:document>"),
        Sheet(R"(<x:apply-templates select="/"/>)"),
        Sheet(R"x(<x:value-of select="count(//*[//*[//*[//*[//*[//*[false()]]]]]])"/>)x"),
        Sheet(R"x(<x:value-of select="upper-case(a)"/>)x"),
        Sheet(R"(<x:call-template name="double"/>)", doubling),
        "<html/>",
    };
    for (const QByteArray& sheet : sheets)
        CHECK_RAISES(EXmlError, TransformXml("<a>" + QByteArray("<b/>").repeated(100) + "</a>", sheet));
    CHECK(!QFile::exists(planted));
}

static void SchemasNameWhatIsWrong()
{
    const QTemporaryDir folder;
    const auto schema = [&](const QByteArray& content) {
        WriteWholeFile(
            folder.filePath("a.xsd"), R"(<schema xmlns="http://www.w3.org/2001/XMLSchema">)" + content + "</schema>");
        return XmlSchema(folder.filePath("a.xsd"));
    };
    const XmlSchema dates = schema(R"(<element name="a" type="date"/>)");
    CHECK(dates.findings(XmlDocument("<a>2026-02-28</a>").root()).empty());
    CHECK(dates.findings(XmlDocument("<a>2026-02-30</a>").root()).at(0).startsWith("/a: "));
    CHECK_RAISES(EXmlError, schema(R"(<import namespace="urn:x" schemaLocation="gone.xsd"/>)"));
}

int main()
{
    ElementsAreReadWhateverTheirPrefix();
    HostileTextsAreRefused();
    TurkishTextsAreReadInTheEncodingsInUse();
    SheetsReachNothing();
    SheetsOfStrangersEnd();
    SchemasNameWhatIsWrong();
    return failures;
}
