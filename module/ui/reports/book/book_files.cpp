/*
 * Writes a workbook in the format that the file's ending asks for, and saves and loads the
 * program's own lossless form of it. The formats based on XLSX are drafted in a temporary folder,
 * adapted there and then copied to the target; CSV, text, HTML and XML are built in memory and
 * written in one go. SaveBook adds a packed copy of formats and sheets to an ordinary XLSX.
 * LoadBook looks for that copy, falls back to reading plain cell values, and translates the format
 * numbers into those of the receiving book.
 */
#include "module/ui/reports/book/book_files.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/office.h"
#include "platform/system/paths.h"
#include "platform/system/workbook_reader.h"
#include <QDataStream>
#include <QFileInfo>
#include <QTemporaryDir>

// A dot counts only after the last slash: rapor.xls becomes rapor.xlsx with the ending .xlsx,
// while in a.b/rapor the dot belongs to the folder and the ending is just appended. Without a dot
// or a slash both positions are -1 and the name is kept whole.
QString WithEnding(const QString& file, const QString& ending)
{
    const qsizetype point = file.lastIndexOf('.');
    return (point > file.lastIndexOf('/') ? file.left(point) : file) + ending;
}

// --- members of a ZIP file

// Writes an XLSX apart, lets `finish` work on it, and hands over the file that this answers.
static void ThroughXlsx(
    const TWorkbook& book, const QString& file, const std::function<QString(const QString&)>& finish)
{
    // The folder and what is in it vanish when this function returns, so the result has to be read
    // before that. The target is written last: if the draft or finish raises, an existing file
    // there is still untouched.
    const QTemporaryDir folder(GetTempFolder() + "kitap");
    const QString draft = folder.filePath("kitap.xlsx");
    WriteXlsx(book, draft);
    WriteWholeFile(file, ReadWholeFile(finish(draft)));
}

void WriteXls(const TWorkbook& book, const QString& file)
{
    ThroughXlsx(book, file, [&](const QString& draft) {
        const QString format = file.endsWith(".xlt", Qt::CaseInsensitive) ? "xlt" : "xls";
        // An XLS sheet ends at row 65536. If one sheet is longer, or the conversion answers with
        // an empty name, the XLSX draft itself is handed over under the requested name.
        const bool fits = std::ranges::all_of(book.Sheets, [](const TBookSheet& s) { return s.lastRow <= 65536; });
        // The converted file is put beside the draft, so it is cleared away together with it.
        const QString converted = fits ? ConvertWithOffice(draft, format, QFileInfo(draft).path()) : QString();
        return converted.isEmpty() ? draft : converted;
    });
}

static void WriteXltx(const TWorkbook& book, const QString& file)
{
    ThroughXlsx(book, file, [](const QString& draft) {
        constexpr const char* types = "[Content_Types].xml";
        // A template differs from a workbook in the content type declared for its main part. The
        // name without its beginning is enough to find it.
        WriteZipMember(draft, types, ReadZipMember(draft, types).replace("sheet.main+xml", "template.main+xml"));
        return draft;
    });
}

// --- texts

void WriteSheetText(const TWorkbook& book, const TBookSheet& sheet, const QString& file, QChar separator)
{
    QByteArray content = "\xEF\xBB\xBF";  // by this mark spreadsheets know the Turkish letters
    for (int row = 1; row <= sheet.lastRow; row++) {
        QStringList line;
        for (int col = 1; col <= sheet.lastCol; col++) {
            const TBookCell* cell = sheet.Find(row, col);
            QString text = book.ShownText(cell);
            // A number such as -5 keeps its sign, and a lone "-" is left alone; the text =A1
            // becomes '=A1. The cell is used only after the text proved longer than one character,
            // so ShownText has to give an empty text for a missing cell.
            if (text.size() > 1 && !cell->IsNumber() && QStringView(u"=+-@").contains(text[0]))
                text.prepend('\'');  // a spreadsheet would calculate it
            // Quoting comes after the apostrophe, so that the apostrophe ends up inside the
            // quotes. With a semicolon as separator, a;"b" is written as "a;""b""".
            if (text.contains(separator) || text.contains('"') || text.contains('\n') || text.contains('\r'))
                text = '"' + text.replace('"', "\"\"") + '"';
            line += text;
        }
        content += line.join(separator).toUtf8() + "\r\n";
    }
    WriteWholeFile(file, content);
}

// Makes one CSS class for each format of the book, named by its number: format 3 with size 10
// starts as .f3{font-size:10pt. WriteHtml puts the same number on the cells, so both must use the
// ids of the same book.
static QString StyleSheetOf(const TWorkbook& book)
{
    QString css = "table{border-collapse:collapse;font-family:Arial,sans-serif}td{padding:1px 6px;white-space:pre}"
                  ".r{text-align:right}.c{text-align:center}";
    for (int id = 0; id < book.FormatCount(); id++) {
        const TCellFormat& format = book.Format(TFormatId(id));
        css +=
            QString(".f%1{font-size:%2pt;color:#%3").arg(id).arg(format.FontSize).arg(ColorToHexStr(format.FontColor));
        css += format.FontBold ? ";font-weight:bold" : "";
        css += format.FontItalic ? ";font-style:italic" : "";
        css += format.FontUnderline ? ";text-decoration:underline" : "";
        css += format.Fill() == clNone ? "}" : ";background:#" + ColorToHexStr(format.Fill()) + '}';
    }
    return css;
}

// Puts the sheets one below the other into a single table. Hidden rows are written but marked
// hidden, while cells of hidden columns are left out.
void WriteHtml(const TWorkbook& book, const QString& file)
{
    QString html = "<!DOCTYPE html>\n<meta charset=\"utf-8\"><title>" + book.Title.toHtmlEscaped() + "</title><style>"
        + StyleSheetOf(book) + "</style>\n<table>\n";
    for (const TBookSheet& sheet : book.Sheets)
        for (int row = 1; row <= sheet.lastRow; row++) {
            html += sheet.RowHidden(row) ? "<tr hidden>" : "<tr>";
            for (int col = 1; col <= sheet.lastCol; col++) {
                const TBookCell* cell = sheet.Find(row, col);
                // A missing cell still gets its td, with format 0 and left alignment, so that the
                // following cells stay in their columns. A right-aligned cell of format 3 gets the
                // class "f3 r".
                const THAlign across = cell ? book.ShownAlignment(*cell) : haLeft;
                if (!sheet.ColumnAt(col).hidden)
                    html += "<td class=\"f" + QString::number(cell ? cell->format : 0)
                        + (across == haRight         ? " r\">"
                                : across == haCenter ? " c\">"
                                                     : "\">")
                        + book.ShownText(cell).toHtmlEscaped() + "</td>";
            }
            html += "</tr>\n";
        }
    WriteWholeFile(file, (html + "</table>\n").toUtf8());
}

static void WriteSpreadsheetXml(const TWorkbook& book, const QString& file)
{
    QString xml = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<?mso-application progid=\"Excel.Sheet\"?>\n"
                  "<Workbook xmlns=\"urn:schemas-microsoft-com:office:spreadsheet\" "
                  "xmlns:ss=\"urn:schemas-microsoft-com:office:spreadsheet\">\n";
    for (const TBookSheet& sheet : book.Sheets) {
        xml += "<Worksheet ss:Name=\"" + sheet.name.toHtmlEscaped() + "\"><Table>\n";
        for (int row = 1; row <= sheet.lastRow; row++) {
            xml += "<Row>";
            for (int col = 1; col <= sheet.lastCol; col++) {
                // Cells carry no position of their own here, so empty ones are written too;
                // leaving one out would shift the rest of the row to the left.
                const TBookCell* cell = sheet.Find(row, col);
                // NaN has no number form in this format and goes out as text. The 16 digits
                // matter: with the default of 6, 1234567.89 would become 1.23457e+06.
                xml += cell && cell->IsNumber() && !std::isnan(cell->number)
                    ? "<Cell><Data ss:Type=\"Number\">" + QString::number(cell->number, 'g', 16)
                    : "<Cell><Data ss:Type=\"String\">" + book.ValueText(cell).toHtmlEscaped();
                xml += "</Data></Cell>";
            }
            xml += "</Row>\n";
        }
        xml += "</Table></Worksheet>\n";
    }
    WriteWholeFile(file, (xml + "</Workbook>\n").toUtf8());
}

void WriteBookByEnding(const TWorkbook& book, const TBookSheet& sheet, const QString& file)
{
    // Lower case makes XLS and xls equal, and just the part after the last dot counts. An ending
    // that is not listed, or none, gives XLSX.
    const QString ending = QFileInfo(file).suffix().toLower();
    if (ending == "csv" || ending == "txt")
        WriteSheetText(book, sheet, file, ending == "csv" ? ';' : '\t');
    else if (ending == "htm" || ending == "html")
        WriteHtml(book, file);
    else if (ending == "xls" || ending == "xlt")
        WriteXls(book, file);
    else if (ending == "xltx")
        WriteXltx(book, file);
    else if (ending == "xml")
        WriteSpreadsheetXml(book, file);
    else
        WriteXlsx(book, file);
}

// --- the book's own file

namespace {
constexpr const char* OwnMember = "korvan/book.xml";
// LoadBook accepts the member only if it begins and ends with exactly these texts. After a change
// here, files saved before would be read as plain values.
constexpr QByteArrayView OwnStart = "<book version=\"1\">", OwnEnd = "</book>";

// One list of members serves writing and reading.
template <bool reads> struct TBookArchive {
    QDataStream& stream;
    // The comma fold runs from left to right, so the values are stored and read in the order of
    // the arguments.
    void operator()(auto&... values) { (One(values), ...); }
    template <class T> void One(T& value)
    {
        if constexpr (reads)
            stream >> value;
        else
            stream << value;
    }
    // Writes the count and then the elements. Reading appends, so the list must be empty
    // beforehand, and it stops at the first stream error, so a damaged count does not go on adding
    // elements.
    template <class T> void One(std::vector<T>& list)
    {
        auto count = quint32(list.size());
        One(count);
        for (size_t i = 0; i < count && stream.status() == QDataStream::Ok; i++)
            One(reads ? list.emplace_back() : list[i]);
    }
    // The elements of a set cannot be read in place, so they travel through a vector.
    void One(std::set<int>& numbers)
    {
        std::vector<int> list(numbers.begin(), numbers.end());
        One(list);
        if (reads)
            numbers.insert(list.begin(), list.end());
    }
    void One(TCellRange& r) { (*this)(r.row1, r.col1, r.row2, r.col2); }
    void One(TBookCell& c) { (*this)(c.kind, c.format, c.number, c.text); }
    void One(TBookRow& r) { (*this)(r.height, r.level, r.hidden, r.cells); }
    void One(TBookColumn& c) { (*this)(c.width, c.format, c.level, c.hidden); }
    // The order of members here and in the other overloads is the file format: adding, removing or
    // moving one makes saved books unreadable. lastRow and lastCol are not stored; LoadBook calls
    // Measure for them.
    void One(TBookSheet& s)
    {
        (*this)(s.name, s.format, s.frozenRows, s.frozenCols, s.rowBreaks, s.colBreaks, s.merged, s.columns, s.rows);
    }
    void One(TCellFormat& f)
    {
        (*this)(f.AlignHorizontal, f.WordWrap, f.AlignVertical, f.FontName, f.FontSize, f.FontBold, f.FontItalic,
            f.FontUnderline, f.FontStrikeout, f.FontColor, f.PatternStyle, f.PatternFG, f.PatternBG, f.ProtectionHidden,
            f.NumberFormat, f.Border[0], f.Border[1], f.Border[2], f.Border[3]);
    }
};

// A format's position in formats is the number by which the cells, rows of columns and sheets
// refer to it.
struct TStoredBook {
    std::vector<TCellFormat> formats;
    std::vector<TBookSheet> sheets;
};
}

void SaveBook(const TWorkbook& book, const QString& file)
{
    TStoredBook stored;
    for (int id = 0; id < book.FormatCount(); id++)
        stored.formats.push_back(book.Format(TFormatId(id)));
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    // LoadBook must set the same version, since the encoding of Qt's types can differ between
    // versions.
    stream.setVersion(QDataStream::Qt_6_4);
    TBookArchive<false>{stream}(stored.formats, const_cast<TWorkbook&>(book).Sheets);  // it only reads them
    ThroughXlsx(book, file, [&](const QString& draft) {
        // Base64 contains neither < nor &, so the packed bytes can stand inside an XML element.
        WriteZipMember(draft, OwnMember, qCompress(bytes, 1).toBase64().prepend(OwnStart).append(OwnEnd));
        return draft;
    });
}

static TStoredBook ValuesOf(const QString& file)
{
    // Two formats are enough here: 0 is the default and 1 shows dates. The date cells below refer
    // to that 1.
    TStoredBook stored{.formats = {{}, {.NumberFormat = "dd.mm.yyyy"}}};
    for (const TReadSheet& read : ReadWorkbook(file)) {
        TBookSheet& sheet = stored.sheets.emplace_back(TBookSheet{.name = read.name});
        for (int row = 1; row <= int(read.rows.size()); row++)
            for (int col = 1; const QVariant& value : read.rows[size_t(row - 1)]) {
                if (value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Int)
                    sheet.Fill(row, col) = {.number = value.toDouble(), .kind = TBookCell::Number};
                else if (value.typeId() == QMetaType::QDate || value.typeId() == QMetaType::QDateTime)
                    sheet.Fill(row, col) = {{}, DaySerial(value.toDate()), 1, TBookCell::Number};
                else if (value.isValid())
                    sheet.Fill(row, col) = {.text = value.toString(), .kind = TBookCell::Text};
                // Counted for empty values as well, so that a gap in the row keeps the later
                // values in their own columns.
                col++;
            }
    }
    return stored;
}

// Gathers everything in stored and replaces the book's sheets at the very end, so a damaged file
// raises while the old sheets are still in place.
void LoadBook(TWorkbook& book, const QString& file)
{
    TStoredBook stored;
    if (const QByteArray own = ReadZipMember(file, OwnMember); own.startsWith(OwnStart) && own.endsWith(OwnEnd)) {
        QDataStream stream(Uncompressed(QByteArray::fromBase64(own.mid(OwnStart.size()).chopped(OwnEnd.size()))));
        stream.setVersion(QDataStream::Qt_6_4);
        TBookArchive<true>{stream}(stored.formats, stored.sheets);
        if (stream.status() != QDataStream::Ok || stored.sheets.empty())
            RaiseWarning(Msg(27005, "The report file is damaged:") + ' ' + file);
    } else
        stored = ValuesOf(file);

    // The book may number its formats differently from the file. If saved format 2 is number 5
    // here, ids[2] is 5, and take turns a cell's 2 into 5. Each stored number must pass through
    // take exactly once.
    std::vector<TFormatId> ids;
    for (const TCellFormat& format : stored.formats)
        ids.push_back(book.IdOf(format));
    // A number beyond the saved formats falls back to format 0 instead of reading past the list.
    const auto take = [&](TFormatId& id) { id = id < ids.size() ? ids[id] : 0; };
    for (TBookSheet& sheet : stored.sheets) {
        take(sheet.format);
        for (TBookColumn& column : sheet.columns)
            take(column.format);
        for (TBookRow& row : sheet.rows)
            for (TBookCell& cell : row.cells)
                take(cell.format);
        // Must come before the next line, which reads lastCol; for a sheet without columns that
        // line still asks for column 1.
        sheet.Measure();
        sheet.Column(std::max(sheet.lastCol, 1));
    }
    book.Sheets = std::move(stored.sheets);
}
