// The rows of a widget, in memory, and the restrictions that narrow them.
#pragma once
#include "module/data/dataset/cells.h"
#include <QStringList>

struct TOwnResult final : db::Result {  // rows that came from no database
    std::vector<db::Column> names;
    std::vector<std::vector<db::Cell>> cells;
    std::span<const db::Column> columns() const override { return names; }
    size_t rows() const override { return cells.size(); }
    CellView text(size_t row, size_t column) const override { return cells[row][column]; }
    long long affected() const override { return 0; }
};

class TWidgetRows {
public:
    TWidgetRows() = default;
    explicit TWidgetRows(std::shared_ptr<const db::Result> read);
    int Count() const { return int(kept.size()); }
    const QStringList& FieldNames() const { return names; }
    int Field(const QString& name) const;  // ignores case; raises when there is none
    db::ColumnType Type(int field) const { return result->columns()[size_t(field)].type; }
    CellView Cell(int row, int field) const;  // no value after the last row
    QString Text(int row, int field) const { return TextOf(Cell(row, field), Type(field)); }
    double Number(int row, int field) const;  // raises for what is no number
    void Keep(int field, const std::function<bool(CellView)>& passes);
private:
    std::shared_ptr<const db::Result> result;
    QStringList names;
    std::vector<size_t> kept;
};

// One restriction. As a line: "FIELD|EQ|0|control|value", or "FIELD|IN|1|what follows SELECT".
struct TFilterLine {
    QString Field, Operator;
    bool FromSql = false;
    QString Source;  // the SQL, or the name of the control that gave the value
    QString Value;   // as a user types it; for IN and NI several, parted by ";"
    static TFilterLine Parse(const QString& line);
    QString Line() const;
};

struct TFilterOperator {
    const char* code;
    int message;  // of module 41
};
inline constexpr TFilterOperator FilterOperators[] = {{"EQ", 134}, {"NE", 135}, {"LT", 136}, {"GT", 138}, {"LE", 137},
    {"GE", 139}, {"CO", 168}, {"NC", 169}, {"IN", 144}, {"NI", 145}};
inline constexpr size_t DraftOperatorCount = 6;  // report drafts know the comparisons only

// Values are compared, never put into a statement; texts without regard to case. SQL that finds no row restricts
// nothing.
void ApplyFilter(TWidgetRows& rows, const QStringList& lines);

// "SELECT " + text on the company's database, through a connection that cannot write.
std::unique_ptr<db::Result> ReadUserQuery(const QString& text);
QString UserStatement(const QString& text);  // "SELECT " + text; raises unless that is one reading statement
