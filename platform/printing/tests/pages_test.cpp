// Measuring and wrapping, and PDF files as another program reads them.
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/printing/barcode.h"
#include "platform/printing/pdf.h"
#include "platform/printing/printed_table.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include <QCoreApplication>
#include <QFile>
#include <QProcess>

// The "-" makes pdftotext write to standard output. Line and page breaks collapse into single
// spaces, and a file it cannot open yields an empty text.
static QString TextOf(const QString& file, const QString& password = {})
{
    QProcess reader;
    reader.start("pdftotext", {"-upw", password, file, "-"});
    reader.waitForFinished(-1);
    return QString::fromUtf8(reader.readAllStandardOutput()).simplified();
}

static void Wrapping()
{
    const TPageFont mono{.Mono = true};
    const double five = mono.Width(u"12345");
    // The width holds five letters of a monospaced font. An empty text is still one line, a word
    // that is too long starts on a line of its own and is then cut, and a carriage return with its
    // line feed is one break.
    const std::pair<const char*, QStringList> cases[] = {{"", {""}}, {"ab cd", {"ab cd"}}, {"ab cd e", {"ab cd", "e"}},
        {"abcdefghijk", {"abcde", "fghij", "k"}}, {"a\r\n\nb", {"a", "", "b"}}, {"a bcdefg", {"a", "bcdef", "g"}}};
    for (const auto& [text, lines] : cases)
        CHECK(mono.Wrapped(text, five) == lines);
    // A width of 0 still takes one letter a line. Below, the ellipsis uses one of the five places,
    // so four letters stay.
    CHECK(mono.Wrapped("ab", 0) == QStringList({"a", "b"}));
    CHECK(mono.Elided("abcdef", five) == "abcd…" && mono.Elided("abcde", five) == "abcde");
    CHECK(TPageFont().Width(u"1111") == TPageFont().Width(u"8080"));
}

// A plan of half a year: the text shrinks, and no word is broken.
static void WideTable()
{
    // 26 columns of 8 mm ask for at least 208 where an upright sheet has 185, so the table must go
    // across.
    TPrintedTable table{.Title = "Plan"};
    table.Rows.emplace_back();
    for (int week = 1; week <= 26; week++) {
        table.Columns.push_back({.Title = QString("2027 / %1.Hafta").arg(week), .Width = 8});
        table.Rows[0].push_back({"MAS-001"});
    }
    FitToSheet(table);
    const TPages pages = PrintedPages(table);
    CHECK(table.Across && pages.size() == 1 && pages[0].PlainText().count("MAS-001") == 26
        && pages[0].PlainText().count(".Hafta") == 26);
}

static void Files()
{
    TPages pages(2);
    pages[0].Text(10, 10, 0, "Çağrı İŞÇİOĞLU 1.250,50 ₺", {});
    pages[1].Text(10, 10, 100, "ikinci", {.Bold = true}, TTextAlign::Right);
    const char* dot =
        "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
    for (TPage& page : pages)
        page.Picture({150, 10, 40, 20}, QByteArray::fromBase64(dot));
    // An area of 40 by 20 gives a width of 20: the picture keeps its proportions instead of
    // filling the area.
    CHECK(std::get<TPlacedPicture>(pages[0].Items.back()).Area.Width == 20);
    CHECK_RAISES(EKorvanWarning, pages[0].Picture({0, 0, 9, 9}, "GIF89a"));
    PlaceBarcode(pages[1], {10, 30, 30, 30}, TBarcodeKind::Qr, "Şişli");
    CHECK_RAISES(EKorvanWarning, PlaceBarcode(pages[1], {10, 70, 40, 10}, TBarcodeKind::Ean13, "12"));
    const QString file = NewTempFile("a.pdf"), twice = NewTempFile("b.pdf"), text = "Çağrı İŞÇİOĞLU 1.250,50 ₺ ikinci";
    WritePdf(pages, file);
    // The QR code adds no text, so the reader finds just the two strings.
    CHECK(TextOf(file) == text);

    MergePdfs({file, file}, twice);
    // Input and output are the same file here. Without the password the reader must get nothing.
    ProtectPdf(twice, "gizli", twice);
    CHECK(TextOf(twice).isEmpty() && TextOf(twice, "gizli") == text + ' ' + text);

    WriteWholeFile(file, "no PDF");
    const QString never = NewTempFile("c.pdf");
    // The first call fails on reading its source, the second on a folder that does not exist;
    // neither may create the path.
    CHECK_RAISES(EKorvanWarning, ProtectPdf(file, "gizli", never));
    CHECK_RAISES(EKorvanWarning, WritePdf(pages, never + "/inside.pdf"));
    CHECK(!QFile::exists(never));
}

int main(int argc, char** argv)
{
    const QCoreApplication application(argc, argv);
    Wrapping();
    WideTable();
    Files();
    return failures;
}
