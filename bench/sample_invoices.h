// Invoices for measurements, and the rows of one as statements that another program could send.
#pragma once
#include "module/core/sql/literals.h"
#include "module/invoice/posting/sample_document.h"
#include <atomic>

inline std::atomic<int> number = 0;
inline QString NextName() { return QString("B%1").arg(++number, 14, 10, QChar('0')); }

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
    d->fat.Ust.FatIrs_No = d->fat.Ust.Gib_Fatirs_No = NextName();
    d->fat.ToplamOlustur(true, false, nullptr);
    return d;
}

inline void Post(TSampleDocument& d)
{
    TFaturaDocNumber name(&d.errors);
    if (!d.fat.HesaplaraIsle(&name, true, nullptr, nullptr, nullptr))
        std::printf("%s\n", qPrintable(d.errors.HataMesajiGetir())), std::exit(2);
}

// Keys that the database gives are left to it; those that refer to them are unique numbers.
inline QString Statements(const QString& invoice)
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    const std::string no = '\'' + invoice.toStdString() + '\'', key = "entegrefkey like '%" + invoice.toStdString() + "%'";
    const std::string voucher = " in (select fisno from tblmuhfis where " + key + ')';
    std::string sql = "begin;";
    const std::pair<std::string, std::string> tables[] = {
        {"tblfatuirs", "fatirs_no=" + no}, {"tblsthar", "fisno=" + no + " order by sira"}, {"tblkalemdetay", "refinckeyno in (select inckeyno from tblsthar where fisno=" + no + ") order by refinckeyno"},
        {"tblcahar", "belge_no=" + no}, {"tblmuhagec", key}, {"tblmuhmas", "mas_fisno" + voucher}, {"tblmuhfis", key}, {"tblmuhfisek", "muhfisno" + voucher}};
    for (const auto& [table, condition] : tables) {
        const auto rows = database.run("select * from " + table + " where " + condition);
        std::string columns, values;
        for (size_t row = 0; row < rows->rows(); row++) {
            values += row ? ",(" : "(";
            bool first = true;
            for (size_t column = 0; column < rows->columns().size(); column++) {
                const std::string& name = rows->columns()[column].name;
                if (name == "inckeyno" || name == "inc_key_number" || (name == "sira" && table == "tblmuhagec"))
                    continue;
                if (!row)
                    (columns += first ? "" : ",") += name;
                const auto cell = rows->text(row, column);
                (values += first ? "" : ",") += name == "refinckeyno"                                                  ? "@base@+" + std::to_string(row)
                                              : name == "mas_fisno" || name == "muhfisno" || (name == "fisno" && table == "tblmuhfis") ? "'@voucher@'"
                                              : cell                                                                   ? QuotedSQLStr(QString::fromStdString(std::string(*cell))).toStdString()
                                                                                                                       : "null";
                first = false;
            }
            values += ')';
        }
        if (rows->rows())
            sql += "insert into " + table + " (" + columns + ") values " + values + ";\n";
    }
    return QString::fromStdString(sql + "commit");
}
inline std::string Renamed(QString statements, const QString& known)
{
    const QString name = 'P' + NextName().mid(1);       // apart from the numbers that the system gives
    return statements.replace(known, name).replace("@voucher@", 'V' + name.mid(1)).replace("@base@", QString::number(500000000 + 1000 * name.mid(1).toInt())).toStdString();
}
