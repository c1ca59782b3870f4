// Files that are made to stop whoever reads them: deep, wide, repeated, or a thousand times larger than they look. Each
// is read or refused with no more time and memory than a good file of that size wants, in the same run.
#include "module/edoc/engine/showing/rendering.h"
#include "module/edoc/engine/transport/envelope.h"
#include "module/edoc/rules/model/style_sheet.h"
#include "module/invoice/engine/details/tracking_file.h"
#include "module/ui/reports/book/book_files.h"
#include "platform/base/check.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/workbook.h"
#include "platform/system/workbook_reader.h"
#include "platform/system/zip_bytes.h"
#include <QBuffer>
#include <QFile>
#include <QStringEncoder>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using TReading = std::function<void()>;

struct TCost {
    double seconds, megabytes;  // of the processor; of the largest process
};

// Each reading runs in a process of its own, so its peak of memory is not mixed with that of
// earlier ones and a crash does not end the test. Nothing it changes comes back, not even the
// count of failures; only its exit status and its use of resources do.
static TCost CostOf(const TReading& read)
{
    const pid_t reader = fork();
    if (reader == 0) {
        // A reader that uses up its 120 seconds of processor time is killed by the system. It then
        // has not exited normally, and the CHECK below fails.
        const rlimit most{120, 120};  // so that the test ends, too
        setrlimit(RLIMIT_CPU, &most);
        std::thread([&] {  // what belongs to the thread, such as the process for style sheets, ends with it
            // Refusing a hostile file is as good an answer as reading it, so the exception ends
            // here and the exit code stays 0.
            try {
                read();
            } catch (const std::exception&) {  // refused
            }
        })
            .join();
        // _exit leaves out the exit handlers and output buffers inherited from the parent, which
        // would otherwise run or be printed twice.
        _exit(0);
    }
    int ending = 0;
    rusage used{};
    // The order matters: the status means something only once wait4 has answered for this process.
    CHECK(wait4(reader, &ending, 0, &used) == reader && WIFEXITED(ending) && WEXITSTATUS(ending) == 0);
    const auto seconds = [](const timeval& time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
    // Linux gives ru_maxrss in kilobytes, hence the division by 1024.
    return {seconds(used.ru_utime) + seconds(used.ru_stime), double(used.ru_maxrss) / 1024};
}

// Beside three times what the good file wants, a reader may have limits of its own.
static void Compare(
    const char* reader, const TReading& good, const std::map<const char*, TReading>& hostile, TCost more = {2, 50})
{
    // The good file sets the measure, so the test suits slow and fast machines. If it takes 1
    // second and 100 MB, a hostile one may take 3 + 2 = 5 seconds and 300 + 50 = 350 MB with the
    // default allowance.
    const TCost usual = CostOf(good);
    std::printf("%s: %.2f s, %.0f MB\n", reader, usual.seconds, usual.megabytes);
    for (const auto& [kind, read] : hostile) {
        const TCost cost = CostOf(read);
        const bool bears = cost.seconds <= 3 * usual.seconds + more.seconds
            && cost.megabytes <= 3 * usual.megabytes + more.megabytes;
        std::printf("  %s: %.2f s, %.0f MB%s\n", kind, cost.seconds, cost.megabytes, bears ? "" : "  TOO MUCH");
        // One failure for each hostile file over the limit; the others are still measured.
        failures += !bears;
    }
}

// In bytes, the common length by which the good and the hostile files are sized.
constexpr int Size = 20'000'000;

// Rounded down to whole pieces: "<a>" fits 6,666,666 times into 20 million bytes. A piece longer
// than the size would give nothing.
static QByteArray Repeated(const QByteArray& piece, qsizetype size = Size)
{
    return piece.repeated(size / piece.size());
}

// Attribute names are numbered, because XML forbids the same one twice in a tag. The larger of the
// two sizes makes sure of at least one whole tag: with 3,000,000 attributes the tag alone is
// longer than Size, and a size of 0 asks for exactly one.
static QByteArray Wide(int attributes, qsizetype size = Size)
{
    QByteArray tag = "<a";
    for (int i = 0; i < attributes; i++)
        tag += " a" + QByteArray::number(i) + "=''";
    return "<r>" + Repeated(tag + "/>", std::max(size, tag.size() + 2)) + "</r>";
}

// Each prefix is looked for in all tags that are open.
static QByteArray Prefixes(int tags, int inEach)
{
    QByteArray open;
    for (int tag = 0; tag < tags; tag++) {
        open += "<r";
        for (int i = 0; i < inEach; i++)
            open += " xmlns:n" + QByteArray::number(tag * inEach + i) + "='u'";
        open += '>';
    }
    // n0 is declared in the outermost tag, and with 95 tags of 990 declarations there are 94,050
    // in force when it is looked up, again for each of the small elements.
    return open + Repeated("<n0:b/>", Size / 4) + QByteArray("</r>").repeated(tags);
}

// Markup in an encoding where it looks otherwise: whoever counts it in the bytes counts another text.
static QByteArray Utf7(const QByteArray& xml)
{
    QByteArray text;
    // Only the characters of markup are rewritten, as base64 of their two bytes in UTF-16: "<" is
    // 00 3C and becomes "+ADw-".
    for (const char c : xml)
        text += QByteArrayView("<>='").contains(c)
            ? '+' + QByteArray{"\0", 1}.append(c).toBase64(QByteArray::OmitTrailingEquals) + '-'
            : QByteArray(1, c);
    // The declaration stays readable, but 300 spaces keep the name of the encoding out of the
    // first bytes.
    return "<?xml version=\"1.0\"" + QByteArray(300, ' ') + "encoding=\"UTF-7\"?>" + text;
}

static QByteArray Ebcdic(const QByteArray& xml)
{
    QByteArray text;
    // Each row is shifted as a whole, so "r" becomes 0x91 + 8 = 0x99. Other characters must be
    // among the eight in the last string: anything else gives the index -1, so the texts passed in
    // have to keep to this set.
    for (const char c : "<?xml version='1.0'?>" + xml)  // letters stand in three rows
        text += c >= 'a' && c <= 'i' ? char(0x81 + c - 'a')
            : c >= 'j' && c <= 'r'   ? char(0x91 + c - 'j')
            : c >= 's' && c <= 'z'   ? char(0xA2 + c - 's')
            : c >= '0' && c <= '9'   ? char(0xF0 + c - '0')
                                     : "\x4C\x6E\x7E\x7D\x61\x6F\x4B\x40"[QByteArrayView("<>='/?. ").indexOf(c)];
    return text;
}

// The keys are compared as pointers and not as words, so the order in which the results are
// printed has nothing to do with the alphabet.
static std::map<const char*, QByteArray> HostileTexts()
{
    // One tag of 300,000 attributes, used again below behind a fault and in two other encodings,
    // so that these cases differ only in their disguise.
    const QByteArray wide = Wide(300'000, 0);
    // The smaller sizes bring the number of pieces just below two million: 7,900,000 bytes make
    // 1,975,000 empty elements, and 13,000,000 make 1,857,142 comments. At full size there are
    // 5,000,000 and 2,857,142. The text for UTF-32 is a quarter as long, because each character
    // takes four bytes there.
    return {{"deep", Repeated("<a>")}, {"wide", Wide(3'000'000)}, {"wide, just allowed", Wide(990, Size / 4)},
        {"repeated", "<r>" + Repeated("<b/>") + "</r>"},
        {"repeated, just allowed", "<r>" + Repeated("<b/>", 7'900'000) + "</r>"}, {"prefixes", Prefixes(95, 990)},
        {"comments", "<r>" + Repeated("<!---->") + "</r>"},
        {"comments, just allowed", "<r>" + Repeated("<!---->", 13'000'000) + "</r>"},
        {"wide behind a fault", "<r><x \"><b/>" + wide}, {"wide in UTF-7", Utf7(wide)},
        {"deep in UTF-7", Utf7(Repeated("<a>", Size / 10))}, {"wide in EBCDIC", Ebcdic(wide)},
        {"deep in UTF-32",
            QStringEncoder(QStringEncoder::Utf32, QStringEncoder::Flag::WriteBom)(
                QString("<!--\"-->" + Repeated("<a>", Size / 4)))}};
}

static UblNode Invoice()
{
    return UblNode::Document(UblKind::Invoice).set("ID", "ABC2026000000007").set("IssueDate", QDate(2026, 2, 5));
}

// 15,000,000 bytes grow by a third in base64, to 20,000,000 characters. The good document is thus
// as long as the hostile ones, but simple in structure.
static QByteArray LongInvoice()
{
    UblNode invoice = Invoice();
    invoice.add("AdditionalDocumentReference")
        .setBinary("Attachment/EmbeddedDocumentBinaryObject", QByteArray(Size / 4 * 3, 'x'), "text/plain", "a.txt");
    return invoice.toXml();
}

static void Envelopes()
{
    const QString id = "0f8fad5b-d9cb-469f-a165-70867728950e";
    const auto reading = [&](const QByteArray& xml) {
        // The zip is packed when the closure is made, before CostOf forks, so only opening and
        // reading it is measured.
        return [id, zip = ZippedEnvelope(id, xml)] { TOpenedEnvelope(zip, id).Documents(); };
    };
    const TEnvelopeHeader header{.Id = id,
        .Sender = {"1234567890", "urn:mail:defaultgb@a.example"},
        .Receiver = {"9876543217", "urn:mail:defaultpk@b.example"},
        .Created = QDateTime(QDate(2026, 2, 5), QTime(0, 0))};
    std::map<const char*, TReading> hostile;
    for (const auto& [kind, text] : HostileTexts())
        hostile[kind] = reading(text);
    // Half a billion equal bytes shrink to a small zip: the size of the packed file says nothing
    // about what it unpacks to.
    hostile["compressed"] = reading(QByteArray(500'000'000, ' '));
    Compare("envelopes", reading(EnvelopeXml(header, UblKind::Invoice, {LongInvoice()})), hostile);
}

static void DocumentsAndSheets()
{
    const auto showing = [](const QByteArray& xml) { return [xml] { EDocumentHtml(xml); }; };
    std::map<const char*, TReading> hostile;
    for (const auto& [kind, text] : HostileTexts())
        hostile[kind] = showing(text);
    Compare("documents", showing(LongInvoice()), hostile);

    // The sheet is built and embedded beforehand; measured is EDocumentHtml alone. Where a sheet
    // is refused, that includes showing the document with ours. The second argument takes further
    // templates, which may not stand inside the first.
    const auto sheet = [&](const QByteArray& body, const QByteArray& more = {}) {
        const QString file = NewTempFile("sheet.xslt");
        WriteWholeFile(file,
            "<x:stylesheet version='1.0' xmlns:x='http://www.w3.org/1999/XSL/Transform'><x:template match='/'>" + body
                + "</x:template>" + more + "</x:stylesheet>");
        const UblNode invoice = Invoice();
        EmbedStyleSheet(invoice, file);
        return showing(invoice.toXml());
    };
    // The template calls itself without end and doubles its text each time: from 8 characters, 20
    // calls make 8,388,608 and 27 make more than a billion. Memory runs out long before the depth
    // of calls looks remarkable.
    const QByteArray doubled =
        "<x:template name='t'><x:param name='s' select=\"'xxxxxxxx'\"/><x:call-template name='t'>"
        "<x:with-param name='s' select='concat($s, $s)'/></x:call-template></x:template>";
    Compare("style sheets", sheet("<p>" + QByteArray(Size / 4, 'x') + "</p>"),
        {{"deep", sheet(Repeated("<a>", Size / 4))}, {"repeated", sheet(Repeated("<b/>", Size / 4))},
            {"endless",
                sheet("<x:call-template name='t'/>",
                    "<x:template name='t'><b/><x:call-template name='t'/></x:template>")},
            {"doubled", sheet("<x:call-template name='t'/>", doubled)}},
        {8, 1'000});  // the process for them has its seconds
}

// The first column is text and different in each row, the second the number of the row: row 3
// gives "Masa lambası 3" and 3.
static QString Table(int rows)
{
    const QString file = NewTempFile("tablo.xlsx");
    WriteWorkbook(file,
        {.name = "Stoklar", .columns = {{"Ad"}, {"Miktar"}}, .rows = rows, .value = [](int row, int column) {
             return column ? QVariant(row) : QVariant("Masa lambası " + QString::number(row));
         }});
    return file;
}

static void Workbooks()
{
    // Only the sheet is exchanged in an otherwise good workbook, so the reader gets as far as the
    // hostile part.
    const auto reading = [](const QByteArray& sheet) {
        const QString file = Table(1);
        WriteZipMember(file, "xl/worksheets/sheet1.xml", sheet);
        return [file] { ReadWorkbook(file); };
    };
    std::map<const char*, TReading> hostile;
    for (const auto& [kind, text] : HostileTexts())
        hostile[kind] = reading(text);
    // XFD is column 16,384, the last one of a worksheet. About 571,000 rows have a single cell
    // there; a reader that filled the gaps before it would create more than nine billion cells.
    hostile["far cells"] = reading(
        "<worksheet><sheetData>" + Repeated("<row><c r='XFD1'><v>1</v></c></row>") + "</sheetData></worksheet>");
    hostile["compressed"] = reading(QByteArray(600'000'000, ' '));
    hostile["deep, compressed"] = reading(Repeated("<a>", 250'000'000));
    Compare("workbooks", [file = Table(400'000)] { ReadWorkbook(file); }, hostile, {5, 700});  // 20 million cells
}

static void SerialNumbers()
{
    const auto reading = [](const QByteArray& xml) {
        // The buffer needs bytes it may write to, and what the closure holds is constant, hence
        // the copy. It is declared before the buffer, which keeps a pointer to it.
        return [xml] {
            QByteArray text = xml;
            QBuffer file(&text);
            file.open(QIODevice::ReadOnly);
            ReadTrackingFile(file);
        };
    };
    std::map<const char*, TReading> hostile;
    for (const auto& [kind, text] : HostileTexts())
        hostile[kind] = reading(text);
    // The good file is one flat list, as long as most of the hostile texts.
    Compare("serial numbers",
        reading(
            "<t><carrier><productList>" + Repeated("<serialNumber>1</serialNumber>") + "</productList></carrier></t>"),
        hostile);
}

static void StoredReports()
{
    const QString good = Table(400'000);
    const auto reading = [](const QByteArray& content) {
        const QString file = Table(1);
        // The content is packed twice, by qCompress and by the zip, so a reader has two places
        // where a small input turns into a large one.
        WriteZipMember(file, "korvan/book.xml", "<book version=\"1\">" + qCompress(content).toBase64() + "</book>");
        return [file] {
            TWorkbook book;
            LoadBook(book, file);
        };
    };
    // The captured path lives until Compare returns, and the forked process has its own copy of
    // it. The 700 million zeros test the unpacking. The bytes 0x7f test the reading after it: any
    // four of them taken as a number make 2,139,062,143, far more entries than the content could
    // hold.
    Compare("stored reports",
        [&] {
            TWorkbook book;
            LoadBook(book, good);
        },
        {{"compressed", reading(QByteArray(700'000'000, '\0'))}, {"endless lists", reading(QByteArray(Size, '\x7f'))}},
        {5, 700});
}

int main()
{
    qputenv("PATH", "");  // without bubblewrap: what is shut away cannot be measured
    Envelopes();
    DocumentsAndSheets();
    Workbooks();
    SerialNumbers();
    StoredReports();
    return failures;
}
