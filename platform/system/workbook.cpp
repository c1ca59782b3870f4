#include "platform/system/workbook.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/whole_file.h"
#include <QDateTime>
#include <QFile>
#include <QRegularExpression>
#include <memory>
#include <xlsxwriter.h>

[[noreturn]] static void Fail(const QString& file, const QString& reason)
{
    RaiseWarning(QString("\"%1\" yazılamadı: %2").arg(file, WhyNotWritten(reason)));
}

QByteArray SheetName(const QString& title, const QString& otherwise)
{
    static const QRegularExpression refused(R"([\[\]:*?/\\'[:cntrl:]])");
    const QString name = QString(title).replace(refused, " ").simplified().left(31).trimmed();
    return (name.isEmpty() ? otherwise : name).toUtf8();
}

QDate DayInText(const QString& text)
{
    const bool fits = text.size() == 10 && text[2] == '.' && text[5] == '.';
    const QDate day = fits ? QDate::fromString(text, "dd.MM.yyyy") : QDate();
    return day.year() >= 1900 ? day : QDate();  // earlier ones, as those of another calendar, no spreadsheet knows
}

void WriteWorkbook(const QString& file, const TSheet& sheet)
{
    lxw_workbook_options options{};
    options.constant_memory = LXW_TRUE;  // rows go to the file as they come
    lxw_workbook* book = workbook_new_opt(QFile::encodeName(file).constData(), &options);
    if (!book)
        Fail(file, "not enough memory");
    lxw_worksheet* page = workbook_add_worksheet(book, SheetName(sheet.name, "Liste").constData());
    if (!page) {
        workbook_close(book);
        Fail(file, sheet.name);
    }
    lxw_format* title = workbook_add_format(book);
    format_set_bold(title);
    format_set_bottom(title, LXW_BORDER_THIN);
    lxw_format* date = workbook_add_format(book);
    format_set_num_format(date, "dd.mm.yyyy");
    std::vector<lxw_format*> numbers;
    for (size_t i = 0; i < sheet.columns.size(); i++) {
        const TSheetColumn& column = sheet.columns[i];
        worksheet_set_column(page, lxw_col_t(i), lxw_col_t(i), std::max(column.width, 20) / 7.0, nullptr);
        numbers.push_back(nullptr);
        if (column.decimals >= 0) {
            numbers.back() = workbook_add_format(book);
            format_set_num_format(
                numbers.back(), (column.decimals ? "#,##0." + QByteArray(column.decimals, '0') : "#,##0").constData());
        }
    }
    for (size_t i = 0; i < sheet.columns.size(); i++)
        worksheet_write_string(page, 0, lxw_col_t(i), sheet.columns[i].title.toUtf8().constData(), title);
    for (int row = 0; row < sheet.rows; row++)
        for (size_t i = 0; i < sheet.columns.size(); i++) {
            const QVariant value = sheet.value(row, int(i));
            const auto at = lxw_row_t(row + 1);
            const auto column = lxw_col_t(i);
            switch (value.typeId()) {
            case QMetaType::UnknownType: break;
            case QMetaType::Double:
            case QMetaType::Int:
            case QMetaType::LongLong: worksheet_write_number(page, at, column, value.toDouble(), numbers[i]); break;
            case QMetaType::Bool: worksheet_write_boolean(page, at, column, value.toBool(), nullptr); break;
            case QMetaType::QDate:
            case QMetaType::QDateTime: {
                const QDate day = value.toDate();
                lxw_datetime when{day.year(), day.month(), day.day(), 0, 0, 0};
                if (day.isValid())
                    worksheet_write_datetime(page, at, column, &when, date);
                break;
            }
            default: worksheet_write_string(page, at, column, value.toString().toUtf8().constData(), nullptr);
            }
        }
    if (sheet.rows && !sheet.columns.empty())
        worksheet_autofilter(page, 0, 0, lxw_row_t(sheet.rows), lxw_col_t(sheet.columns.size() - 1));
    worksheet_freeze_panes(page, 1, 0);
    if (workbook_close(book))
        Fail(file, qt_error_string());
}

void WriteTextTable(const QString& file, const TSheet& sheet, const std::function<QString(int, int)>& text)
{
    const bool html = file.endsWith(".html", Qt::CaseInsensitive)
        || file.endsWith(".doc", Qt::CaseInsensitive);  // word processors read it
    const auto line = [&](QIODevice& out, auto cell, const char* tag) {
        QString all;
        for (int column = 0; column < int(sheet.columns.size()); column++) {
            QString one = cell(column);
            if (html)
                all += QString("<%1>%2</%1>").arg(QLatin1StringView(tag), one.toHtmlEscaped());
            else
                all += (column ? "\t" : "") + one.replace('\t', ' ').replace('\n', ' ');
        }
        out.write((html ? "<tr>" + all + "</tr>\n" : all + "\r\n").toUtf8());
    };
    const QString reason = WhyNotWhole(file, [&](QIODevice& out) {
        if (html)
            out.write(("<!DOCTYPE html><meta charset=\"utf-8\"><title>" + sheet.name.toHtmlEscaped()
                + "</title><style>td,th{border:1px solid #ccc;padding:2px 6px}table{border-collapse:collapse;font:13px "
                  "sans-serif}</style><table>\n")
                          .toUtf8());
        line(
            out, [&](int column) { return sheet.columns[size_t(column)].title; }, "th");
        for (int row = 0; row < sheet.rows; row++)
            line(
                out, [&](int column) { return text(row, column); }, "td");
        if (html)
            out.write("</table>\n");
    });
    if (!reason.isEmpty())
        Fail(file, reason);
}
