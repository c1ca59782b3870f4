// A restriction and an order that a user puts together from the fields of a dataset: rows of connector, negation,
// field, operator and values. It gives SQL with quoted values, the same in words, and one line of XML in which forms
// keep it.
#pragma once
#include "platform/base/dataset.h"
#include <QStringList>

enum TOperatorType : int8_t {
    otEquals,
    otLess,
    otLessEqual,
    otGreater,
    otGreaterEqual,
    otLike,
    otBetween,
    otIn,
    otNotEquals,
    otNone,
    otNull,
    otNotNull
};

struct TKisitField {
    QString name, description;  // without a description the name stands for itself
    TFieldType type = ftString;
    QString prefix{};  // of a field from a second table
    const QString& Shown() const { return description.isEmpty() ? name : description; }
};
struct TKisitRow {
    int connector = 0;       // 1 and, 2 or
    bool negated = false;    // only of a bracket
    QString text;            // "(" or ")", else the field is meant
    int field = -1;          // place in the fields
    int op = -1;             // TOperatorType; -1: none yet
    QString value1, value2;  // as typed
};
struct TSiralamaRow {
    int field;
    bool used = false, descending = false;
};

class TKisit {
public:
    // Fields are sorted as they are shown. Prefix is the alias of their table in the caller's statement.
    void Activate(std::vector<TKisitField> fields, const QString& prefix = {});
    // The fields of a dataset; descriptions by place, or "NAME=description". Each row of "more" is a further field
    // under its own alias: the type of the first column, the name in the second.
    void Activate(TDataSet& set, const QStringList& descriptions = {}, const QString& prefix = {},
        const QString& morePrefix = {}, TDataSet* more = nullptr);
    void DeActivate();
    bool Activated() const { return activated; }
    const std::vector<TKisitField>& Fields() const { return fields; }
    int FieldAt(const QString& text) const;  // by name or by description; -1: none

    std::vector<TKisitRow> rows{1};
    std::vector<TSiralamaRow> order;  // every field once, in the order wanted
    QStringList FixFldList;           // fields whose first row stays; without an operator it does not count
    bool IsFree(int row) const;
    bool Uses(int row) const { return IsFree(row) || rows[size_t(row)].op >= 0; }
    enum TColumn { kcConnector = 1, kcNegation, kcField, kcOperator, kcValue1, kcValue2 };
    bool TakesPart(int row, TColumn column) const;  // may be edited, and goes into the text
    void Normalise();                               // missing connectors become "and"
    static QString OperatorText(int op);            // as people read it; empty for none

    QString SQLTxt() const;      // after WHERE or AND; raises for a row without an operator, a value that does
                                 // not fit its field, and brackets that do not match
    QString UserSQLTxt() const;  // the same in words, also while it is not complete
    QString OrderTxt() const;    // after ORDER BY
    QString UserOrderTxt() const;
    QString UsedFldNames() const;  // one a line
    QString UsedOrderNames() const;
    QString XMLData() const;
    bool SetXMLData(const QString& xml);    // a damaged text leaves an empty restriction and a note in the log
    QString FullData() const;               // the SQL, "--" and the XML in one line
    void SetFullData(const QString& text);  // only the XML counts: SQL from outside never runs
private:
    QString Order(bool readable) const;
    QString Name(int field) const;
    std::vector<TKisitField> fields;
    QString prefix;
    bool activated = false;
};
