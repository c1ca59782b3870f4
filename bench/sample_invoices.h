// Invoices for measurements, and the rows of one as statements that another program could send.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/schema.h"
#include <atomic>

// Makes sample invoices, posts them, and turns the rows they leave in the database into SQL text
// for a plain connection. Invoice() gives the source, CopyOf() a renamed copy and Post() saves it;
// Statements() then reads the rows back, and PlainInvoice() does the same for a correction and a
// cancellation. The texts hold marks such as @voucher@ and @base@, which have to be replaced
// before sending. This counter is shared by all names, so none repeats within a run.
inline std::atomic<int> number = 0;
// B and 14 digits make 15 characters; the first name is B00000000000001.
inline QString NextName() { return QString("B%1").arg(++number, 14, 10, QChar('0')); }

// A source for CopyOf(), which gives the number and the totals. Lines alternate, beginning with
// STK-003: quantity 1 at 100, then STK-001 with 2 at 101.
inline std::unique_ptr<TSampleDocument> Invoice(int lines)
{
    auto d = std::make_unique<TSampleDocument>();
    d->Head("B");
    for (int i = 0; i < lines; i++)
        d->Line(i % 2 ? "STK-001" : "STK-003", i + 1, 100 + i);
    return d;
}

inline std::unique_ptr<TSampleDocument> CopyOf(const TSampleDocument& source)
{
    auto d = std::make_unique<TSampleDocument>();
    d->fat.Assign(source.fat);
    // Both number fields take the new name, or the copy would still carry a number of its source.
    d->fat.Ust.FatIrs_No = d->fat.Ust.Gib_Fatirs_No = NextName();
    d->fat.ToplamOlustur();
    return d;
}

inline void Post(TSampleDocument& d)
{
    TFaturaDocNumber name(&d.errors);
    // Ends the program on failure, so callers can take the rows as saved.
    if (!d.fat.HesaplaraIsle(&name))
        std::printf("%s\n", qPrintable(d.errors.HataMesajiGetir())), std::exit(2);
}

// What belongs to an invoice, table by table. Its ledger rows name it in their key, their vouchers are found by them.
inline std::vector<std::pair<std::string, std::string>> TablesOf(const std::string& invoice)
{
    const std::string no = '\'' + invoice + '\'', key = "entegrefkey='011" + invoice + "120001'",
                      voucher = " in (select fisno from tblmuhfis where " + key + ')';
    // The order is relied upon: PlainInvoice() picks header, lines, details and tblcahar as 0 to
    // 3, and takes the ledger from 4 on. Some conditions end in an order by, which must be cut off
    // before use in an update or delete.
    return {{"tblfatuirs", "sube_kodu=0 and ftirsip='1' and fatirs_no=" + no},
        {"tblsthar", "sube_kodu=0 and sthar_ftirsip='1' and fisno=" + no + " order by sira"},
        {"tblkalemdetay",
            "refinckeyno in (select inckeyno from tblsthar where sube_kodu=0 and sthar_ftirsip='1' and fisno=" + no
                + ") order by refinckeyno"},
        {"tblcahar", "ent_ref_key='011" + invoice + "120001'"}, {"tblmuhagec", key + " and kayittipi<>3"},
        {"tblmuhmas", "mas_fisno" + voucher}, {"tblmuhfis", key}, {"tblmuhfisek", "muhfisno" + voucher}};
}

// Keys that the database gives are left to it; those that refer to them are unique numbers.
inline std::string Insertion(const std::string& table, const std::string& condition)
{
    const auto rows = NeededSession().Connection().run("select * from " + table + " where " + condition);
    std::string columns, values;
    for (size_t row = 0; row < rows->rows(); row++) {
        values += row ? ",(" : "(";
        bool first = true;
        for (size_t column = 0; column < rows->columns().size(); column++) {
            const std::string& name = rows->columns()[column].name;
            if (name == "inckeyno" || name == "inc_key_number" || (name == "sira" && table == "tblmuhagec"))
                continue;
            // The first row alone collects the column names; the rows after it skip the same
            // columns, so values and names stay in step.
            if (!row)
                (columns += first ? "" : ",") += name;
            // Keys that refer to other rows become marks. Row 2 of the details gets @base@+2,
            // which the server adds up once the mark is replaced, and the ledger tables share one
            // '@voucher@'. Other values are quoted as text, and the server converts them to the
            // column's type.
            const auto cell = rows->text(row, column);
            (values += first ? "" : ",") += name == "refinckeyno" ? "@base@+" + std::to_string(row)
                : name == "mas_fisno" || name == "muhfisno" || (name == "fisno" && table == "tblmuhfis") ? "'@voucher@'"
                : cell ? QuotedSQLStr(QString::fromStdString(std::string(*cell))).toStdString()
                       : "null";
            first = false;
        }
        values += ')';
    }
    // Without rows there is nothing to insert, and an empty values list would be a syntax error.
    return rows->rows() ? "insert into " + table + " (" + columns + ") values " + values + ";\n" : std::string();
}

inline QString Statements(const QString& invoice)
{
    // One transaction, as a document's rows belong together.
    std::string sql = "begin;";
    for (const auto& [table, condition] : TablesOf(invoice.toStdString()))
        sql += Insertion(table, condition);
    return QString::fromStdString(sql + "commit");
}

// The same of a correction and a cancellation: rows of header, lines and account change in place, those of the ledger
// are replaced.
struct TPlainInvoice {
    // Texts with @invoice@ in place of the number. The last two also need @year@ and @month@ where
    // ledger vouchers are deleted.
    QString made, corrected, cancelled;
};
// Posts a copy, reads its rows, lets correct change it, posts it again and writes updates for the
// columns that differ. The rows are compared place by place, so correct must leave their number as
// it was.
inline TPlainInvoice PlainInvoice(const TSampleDocument& source, const std::function<void(TSampleDocument&)>& correct)
{
    const auto sample = CopyOf(source);
    Post(*sample);
    const std::string invoice = sample->fat.Ust.FatIrs_No.toStdString();
    const auto tables = TablesOf(invoice);
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const auto read = [&](int i) {
        return database.run("select * from " + tables[size_t(i)].first + " where " + tables[size_t(i)].second);
    };
    // Details are not compared; the null keeps the indexes equal to those of tables.
    const std::unique_ptr<db::Result> before[] = {read(0), read(1), nullptr, read(3)};
    // Has to be read before the correction, which overwrites these rows.
    const QString made = Statements(sample->fat.Ust.FatIrs_No);
    correct(*sample);
    Post(*sample);
    std::string sql = "begin;", gone = "begin;";
    for (const int i : {0, 1, 3}) {
        const auto after = read(i);
        const db::Table* shape = db::CatalogueOf(tables[size_t(i)].first);
        std::vector<size_t> changed;
        // A column that differs in one row is updated in all of them, as one statement serves the
        // whole table. The break keeps it from being listed twice.
        for (size_t column = 0; column < after->columns().size(); column++)
            for (size_t row = 0; row < after->rows(); row++)
                if (!after->columns()[column].name.starts_with("inc")
                    && after->text(row, column) != before[i]->text(row, column)) {
                    changed.push_back(column);
                    break;
                }
        std::string set, values;
        for (const size_t column : changed)
            (set += set.empty() ? "" : ",") += after->columns()[column].name + "=n." + after->columns()[column].name;
        for (size_t row = 0; row < after->rows(); row++) {
            values += (row ? ",(" : "(") + std::to_string(row + 1);
            for (const size_t column : changed) {
                const auto cell = after->text(row, column);
                values += cell ? ",'" + std::string(*cell) + '\'' : std::string(",null");
                // Untyped literals in a values list would become text, which does not assign to a
                // numeric or date column. A cast in the first row settles the type for the rows
                // below it.
                if (!row)
                    values += "::"
                        + shape->types[size_t(shape->column(after->columns()[column].name) - shape->columns.data())];
            }
            values += ')';
        }
        std::string names = "place";
        for (const size_t column : changed)
            (names += ',') += after->columns()[column].name;
        const std::string condition = tables[size_t(i)].second.substr(0, tables[size_t(i)].second.find(" order by"));
        // Lines are matched by sira, which has to count from 1 in the order read. For the other
        // two tables the condition alone finds the row.
        sql += "update " + tables[size_t(i)].first + " t set " + set + " from (values " + values + ") n (" + names
            + ") where " + condition + (i == 1 ? " and t.sira=n.place;\n" : ";\n");
    }
    const auto takeBack = [&](std::string& text) {
        text += "update tblmuhagec set kayittipi=3 where " + tables[4].second + ";\n";
        // Asked now, while the text is built: an invoice without a voucher gets no deletions for
        // one.
        if (database.run("select 1 from tblmuhfis where " + tables[6].second)->rows())
            text += "delete from tblmuhfisek where muhyil_kodu=@year@ and muhay_kodu=@month@ and "
                    "muhfisno='@voucher@';delete from tblmuhfis where yil_kodu=@year@ and ay_kodu=@month@ and "
                    "fisno='@voucher@';"
                    "delete from tblmuhmas where yil_kodu=@year@ and ay_kodu=@month@ and mas_fisno='@voucher@';\n";
    };
    // The old ledger rows must go before the new ones come, since both carry the same voucher mark
    // and the deletions would take the new rows too.
    takeBack(sql);
    for (size_t i = 4; i < tables.size(); i++)
        sql += Insertion(tables[i].first, tables[i].second);
    // Details go first, because their condition finds them through the lines, which must still
    // exist then.
    for (const int i : {2, 1, 0, 3})
        gone += "delete from " + tables[size_t(i)].first + " where "
            + tables[size_t(i)].second.substr(0, tables[size_t(i)].second.find(" order by")) + ";\n";
    takeBack(gone);
    const QDate date = sample->fat.Ust.Tarih.date();
    const auto complete = [&](const std::string& text) {
        return QString::fromStdString(text + "commit")
            .replace("@year@", QString::number(date.year()))
            .replace("@month@", QString::number(date.month()))
            .replace(QString::fromStdString(invoice), "@invoice@");
    };
    return {QString(made).replace(QString::fromStdString(invoice), "@invoice@"), complete(sql), complete(gone)};
}

inline std::string Renamed(QString statements, const QString& known, const QString& name)
{
    // The name must be one letter and digits. P00000000000007 gives the voucher V00000000000007
    // and keys from 500,007,000, with room for 1,000 before the next document's range.
    return statements.replace(known, name)
        .replace("@voucher@", 'V' + name.mid(1))
        .replace("@base@", QString::number(500000000 + 1000 * name.mid(1).toInt()))
        .toStdString();
}
// apart from the numbers that the system gives
inline std::string Renamed(const QString& statements, const QString& known)
{
    // Takes a number from the shared counter and puts P for the B, which sets these rows apart
    // from invoices that the program posted.
    return Renamed(statements, known, 'P' + NextName().mid(1));
}
