// What a user chose before a report runs: restrictions, order and breaks over the columns of the report's query. Plain
// values: the pre-query form edits them, the result form gets a copy, and clauses.h turns them into SQL.
#pragma once
#include "platform/base/dataset.h"
#include <QStringList>

enum TFieldSourceType : uint8_t { fstStQuery, fstFieldTableMatch, fstTag };

struct TPreQueryColumn {
    QString name;       // in SQL: "TABLE.FIELD" or "FIELD"
    QString caption{};  // empty: not offered to the user
    TFieldType type = ftString;
    TFieldSourceType source = fstStQuery;
    QString table{};  // of a user-defined field
    QString Field() const { return name.section('.', -1); }
};

enum TRowKind : uint8_t { rkCondition = 249, rkClose, rkOpenNot, rkOpenOr, rkOpenAnd, rkOpen };
enum TRestrictionOperator : uint8_t {
    roEqual,
    roLess,
    roLessEqual,
    roGreater,
    roGreaterEqual,
    roBetween,
    roLike,
    roEmpty,
    roNotEqual,
    roIn,
    roTag = 99,
    roNone = 255  // the row is not confirmed yet
};

struct TRestrictionRow {  // a condition, or a bracket
    int column = -1;
    TRestrictionOperator op = roNone;
    // Data, never SQL: texts as they are, numbers with a point, dates as yyyy-mm-dd. Two for roBetween, any for roIn.
    QStringList values{};
    bool holds = true;    // false: negated
    bool withAnd = true;  // joins what stands before it with And, else with Or
    TRowKind kind = rkCondition;
    bool Opens() const { return kind > rkClose; }
    bool operator==(const TRestrictionRow&) const = default;
};

struct TOrderField {
    int column = -1;
    bool ascending = true;
    bool sum = false;  // a change of its value is a break with subtotals
    bool operator==(const TOrderField&) const = default;
};

struct TKulSahaItem {  // a table whose user-defined fields a report offers
    QString Table;
    QString Fields;         // its keys, parted by ";"
    QString Suffix{};       // the document kind, where one table serves several
    QString ProgramName{};  // stands after the captions
};

struct TPreQuery {
    static constexpr int MostRows = 500, MostOrderFields = 3, MostListLength = 1000;

    // Given by the report. The columns of its query come first, so that a column is also a place in a row.
    QString StQueryViewName{};
    std::vector<TPreQueryColumn> columns{};
    std::vector<TKulSahaItem> mappedTables{};

    // Chosen by the user.
    std::vector<TRestrictionRow> rows{};
    std::vector<TRestrictionRow> quickRows{};  // of the report's own pages; they hold whatever the user's rows say
    std::vector<TOrderField> order{};
    int BaslikSaha = -1;     // column whose value heads the groups of the first order field; -1: that field itself
    bool Kumule = false;     // one row a group, no details
    bool KirKaySay = false;  // a count of records at each break
    std::array<double, 9> scales{1, 1, 1, 1, 1, 1, 1, 1, 1};  // by TNDSType: numbers are shown divided by it

    bool GetOrderSum(int level) const { return level < int(order.size()) && order[size_t(level)].sum; }
    bool HasBreakTotals() const { return GetOrderSum(0) || GetOrderSum(1) || GetOrderSum(2); }
    int ColumnOf(const QString& name) const;  // with or without its table, in any case; -1: none
    bool WellFormed() const;                  // brackets match and hold something, every condition is confirmed
    void ClearChoices();                      // columns and tables stay
};
