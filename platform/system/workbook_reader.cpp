#include "platform/system/workbook_reader.h"
#include "platform/base/errors.h"
#include "platform/system/office.h"
#include "platform/system/xml.h"
#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QStringConverter>
#include <QTemporaryDir>
#include <QXmlStreamReader>
#include <zip.h>

namespace {
constexpr zip_uint64_t Largest = 256 << 20;  // of all parts once they are unpacked
constexpr qsizetype LongestRow = 16'384, MostRows = 1'048'576;
constexpr qsizetype MostCells = 20'000'000;  // of all sheets, the empty ones and their rows included

class TArchive {
public:
    explicit TArchive(const QString& file) : zip(zip_open(QFile::encodeName(file).constData(), ZIP_RDONLY, nullptr)) {}
    ~TArchive()
    {
        if (zip)
            zip_discard(zip);
    }
    TArchive(const TArchive&) = delete;
    explicit operator bool() const { return zip; }
    QByteArray Read(const QString& name) const  // empty when it is missing
    {
        zip_stat_t about;
        if (zip_stat(zip, name.toUtf8().constData(), 0, &about) != 0)
            return {};
        if (about.size > Largest - unpacked)
            RaiseWarning("Dosya çok büyük.");
        unpacked += about.size;
        zip_file_t* part = zip_fopen(zip, name.toUtf8().constData(), 0);
        QByteArray bytes(qsizetype(about.size), Qt::Uninitialized);
        const zip_int64_t read = part ? zip_fread(part, bytes.data(), about.size) : -1;
        if (part)
            zip_fclose(part);
        if (read != zip_int64_t(about.size))
            RaiseWarning("Dosya bozuk.");
        try {
            return PlainXml(bytes);
        } catch (const EXmlError&) {
            RaiseWarning("Dosya bozuk.");
        }
    }
private:
    zip_t* const zip;
    mutable zip_uint64_t unpacked = 0;
};

// False at the end of the text. Half a sheet must not pass for the whole.
bool ReadOn(QXmlStreamReader& reader)
{
    if (reader.readNext() == QXmlStreamReader::Invalid)
        RaiseWarning("Dosya bozuk.");
    return !reader.isEndDocument();
}

// What a number of the file is to the one who typed it.
struct TNumberFormat {
    bool date = false, percentage = false;
    int digits = 0;  // of a code that begins with zeros, as "00000"
};
struct TBookFacts {  // what the cells of all sheets refer to
    QStringList shared;
    QList<TNumberFormat> styles;
    QDate dayZero{1899, 12, 30};
    qsizetype cells = 0;
    void Grow(qsizetype more)
    {
        if ((cells += more) > MostCells)
            RaiseWarning("Dosya çok büyük.");
    }
};

QStringList SharedTexts(const QByteArray& xml)
{
    QStringList texts;
    for (QXmlStreamReader reader(xml); !xml.isEmpty() && ReadOn(reader);) {
        if (reader.isStartElement() && reader.name() == u"si")
            texts += QString();
        else if (reader.isStartElement() && reader.name() == u"rPh")
            reader.skipCurrentElement();  // how a word is pronounced
        else if (reader.isStartElement() && reader.name() == u"t" && !texts.isEmpty())
            texts.last() += reader.readElementText();
    }
    return texts;
}

TNumberFormat FormatOf(const QString& code)
{
    // Texts, colours, and signs that only stand there, fill the cell or leave room for themselves.
    static const QRegularExpression inert(R"("[^"]*"|\[[^\]]*\]|[\\*_].)"),
        parts("[ymdhs]", QRegularExpression::CaseInsensitiveOption), zeros("\\A00+\\z");
    const QString active = QString(code).remove(inert);
    return {.date = active.contains(parts),
        .percentage = active.contains('%'),
        .digits = code.contains(zeros) ? int(code.size()) : 0};
}

void ReadStyles(const QByteArray& xml, TBookFacts& book)
{
    QHash<int, TNumberFormat> formats{{9, {.percentage = true}}, {10, {.percentage = true}}};
    for (const int date : {14, 15, 16, 17, 18, 19, 20, 21, 22, 45, 46, 47})
        formats[date].date = true;
    bool ofCells = false;
    for (QXmlStreamReader reader(xml); !reader.atEnd();) {
        reader.readNext();
        if (reader.name() == u"cellXfs")
            ofCells = reader.isStartElement();
        else if (reader.isStartElement() && reader.name() == u"numFmt")
            formats[reader.attributes().value("numFmtId").toInt()] = FormatOf(
                reader.attributes().value("formatCode").toString());
        else if (reader.isStartElement() && ofCells && reader.name() == u"xf")
            book.styles += formats.value(reader.attributes().value("numFmtId").toInt());
    }
}

int ColumnOf(QStringView cell)  // "AB12" is column 27
{
    int column = 0;
    for (const QChar c : cell) {
        if (!c.isLetter() || column > LongestRow)
            break;
        column = column * 26 + (c.toUpper().unicode() - 'A' + 1);
    }
    return column - 1;
}

QVariant Cell(const QString& kind, const QString& text, const TBookFacts& book, int style)
{
    if (text.isEmpty())
        return {};
    if (kind == "s")
        return book.shared.value(text.toInt());
    if (kind == "b")
        return text == "1";
    if (kind == "str" || kind == "inlineStr" || kind == "e" || kind == "d")
        return text;
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    constexpr double year10000 = 2'958'466;
    if (!isNumber)
        return text;
    const TNumberFormat format = book.styles.value(style);
    if (format.percentage)  // 10, where the file has 0.1
        return QString::number(number * 100, 'g', 15).toDouble();
    if (format.digits && number >= 0 && number == std::floor(number))
        return QString::number(number, 'f', 0).rightJustified(format.digits, '0');
    if (!format.date || !(number >= 0 && number < year10000))
        return number;
    // Days and time apart: seconds since 1899 would count the changes of the clock since then.
    const qint64 seconds = qint64(std::round(number * 86'400));
    return QDateTime(book.dayZero.addDays(seconds / 86'400), QTime(0, 0).addSecs(int(seconds % 86'400)));
}

std::vector<QVariantList> Rows(const QByteArray& xml, TBookFacts& book)
{
    std::vector<QVariantList> rows;
    QString kind, text;
    int column = 0, style = 0;
    for (QXmlStreamReader reader(xml); ReadOn(reader);) {
        const QXmlStreamAttributes given = reader.attributes();
        if (reader.isStartElement() && reader.name() == u"row") {
            const qsizetype place =
                given.hasAttribute("r") ? given.value("r").toLongLong() : qsizetype(rows.size()) + 1;
            if (place < 1 || place > MostRows)
                RaiseWarning("Dosya bozuk.");
            book.Grow(std::max(place - qsizetype(rows.size()), qsizetype(0)));
            rows.resize(std::max(rows.size(), size_t(place)));
        } else if (reader.isStartElement() && reader.name() == u"c" && !rows.empty()) {
            kind = given.value("t").toString();
            style = given.value("s").toInt();
            column = given.hasAttribute("r") ? ColumnOf(given.value("r")) : int(rows.back().size());
            text.clear();
        } else if (reader.isStartElement() && (reader.name() == u"v" || reader.name() == u"t"))
            text += reader.readElementText();
        else if (reader.isEndElement() && reader.name() == u"c" && !rows.empty() && column >= 0 && column < LongestRow
            && (!text.isEmpty() || column == rows.back().size())) {
            if (rows.back().size() <= column) {
                book.Grow(column + 1 - rows.back().size());
                rows.back().resize(column + 1);
            }
            rows.back()[column] = Cell(kind, text, book, style);
        }
    }
    return rows;
}

std::vector<TReadSheet> ReadXlsx(const TArchive& archive)
{
    QHash<QString, QString> targets;
    for (QXmlStreamReader reader(archive.Read("xl/_rels/workbook.xml.rels")); !reader.atEnd();)
        if (reader.readNext() == QXmlStreamReader::StartElement && reader.name() == u"Relationship") {
            const QString target = reader.attributes().value("Target").toString();
            targets[reader.attributes().value("Id").toString()] =
                target.startsWith('/') ? target.mid(1) : "xl/" + target;
        }
    TBookFacts book{.shared = SharedTexts(archive.Read("xl/sharedStrings.xml"))};
    ReadStyles(archive.Read("xl/styles.xml"), book);
    std::vector<TReadSheet> sheets;
    for (QXmlStreamReader reader(archive.Read("xl/workbook.xml")); !reader.atEnd();)
        if (reader.readNext() == QXmlStreamReader::StartElement && reader.name() == u"workbookPr") {
            if (const QString mac = reader.attributes().value("date1904").toString(); mac == "1" || mac == "true")
                book.dayZero = QDate(1904, 1, 1);
        } else if (reader.isStartElement() && reader.name() == u"sheet") {
            const auto given = reader.attributes();
            const QString part = targets.value(
                given.value("http://schemas.openxmlformats.org/officeDocument/2006/relationships", "id").toString());
            sheets.push_back({given.value("name").toString(), Rows(archive.Read(part), book)});
        }
    return sheets;
}

// The sign that the first line has most divides the cells. Quoted cells may hold it, and line ends too.
std::vector<QVariantList> ReadText(const QString& text)
{
    const QString first = text.section('\n', 0, 0);
    constexpr QStringView signs = u"\t;,";
    const QChar divider = *std::ranges::max_element(signs, {}, [&](QChar sign) { return first.count(sign); });
    std::vector<QVariantList> rows;
    QVariantList row;
    QString cell;
    bool quoted = false;
    const auto end = [&] {
        row.append(cell.isEmpty() ? QVariant() : QVariant(cell));
        cell.clear();
    };
    for (qsizetype i = 0; i < text.size(); i++) {
        const QChar c = text[i];
        if (c == '"' && quoted && text.sliced(i + 1).startsWith('"'))
            cell += text[i++];
        else if (c == '"' && (quoted || cell.isEmpty()))
            quoted = !quoted;
        else if (c == divider && !quoted)
            end();
        else if (c == '\n' && !quoted) {
            end();
            rows.push_back(std::exchange(row, {}));
        } else if (c != '\r' || quoted)
            cell += c;
    }
    if (!cell.isEmpty() || !row.isEmpty()) {
        end();
        rows.push_back(row);
    }
    return rows;
}

// The binary format of older programs.
std::optional<std::vector<TReadSheet>> ReadXls(const QString& file, const QByteArray& bytes)
{
    constexpr qsizetype header = 512;
    if (!bytes.startsWith("\xD0\xCF\x11\xE0") || bytes.size() < header)
        return {};
    const QTemporaryDir folder;
    const TArchive converted(ConvertWithOffice(file, "xlsx", folder.path()));
    return converted ? std::optional(ReadXlsx(converted)) : std::nullopt;
}
}

std::vector<TReadSheet> ReadWorkbook(const QString& file)
{
    if (const TArchive archive(file); archive) {
        auto sheets = ReadXlsx(archive);
        if (sheets.empty())
            RaiseWarning(QString("\"%1\" bir çalışma kitabı değil.").arg(QFileInfo(file).fileName()));
        return sheets;
    }
    QFile text(file);
    if (!text.open(QIODevice::ReadOnly))
        RaiseWarning(QString("\"%1\" açılamadı: %2").arg(file, text.errorString()));
    if (text.size() > qint64(Largest))
        RaiseWarning("Dosya çok büyük.");
    const QByteArray bytes = text.readAll();
    if (auto sheets = ReadXls(file, bytes))
        return std::move(*sheets);
    if (bytes.startsWith("PK\3\4") || file.endsWith(".xlsx", Qt::CaseInsensitive))
        RaiseWarning(QString("\"%1\" bozuk ya da bir çalışma kitabı değil.").arg(QFileInfo(file).fileName()));
    if (bytes.contains('\0') && !QStringConverter::encodingForData(bytes))
        RaiseWarning(QString("\"%1\" okunamıyor. Dosyayı .xlsx olarak kaydedin.").arg(QFileInfo(file).fileName()));
    const auto encoding = QStringConverter::encodingForData(bytes).value_or(QStringConverter::Utf8);
    QStringDecoder decode(encoding);
    QString content = decode(bytes);
    if (decode.hasError()) {  // files of older programs: the Turkish code page
        content = QString::fromLatin1(bytes);
        const QString latin = "ÐÝÞðýþ", turkish = "ĞİŞğış";
        for (QChar& c : content)
            if (const qsizetype at = latin.indexOf(c); at >= 0)
                c = turkish[at];
    }
    return {{QFileInfo(file).completeBaseName(), ReadText(content)}};
}
