// Rows of a table, read once and searched in memory: fast enough to follow every key press on a hundred thousand rows.
#pragma once
#include "module/core/session/session.h"
#include "platform/base/dataset.h"
#include <QStringList>

struct TTableCondition {  // constant text with $1, $2 ... for the values
    QString text;
    QStringList values;
    TTableCondition& And(const QString& more, const QStringList& itsValues = {});  // numbers its $1 anew
};

class TTableSearch {
public:
    // Names of columns and tables must be plain names: anything else raises, since some of them come from settings.
    TTableSearch(const QString& table, const QStringList& columns, const TTableCondition& condition = {});
    explicit TTableSearch(std::vector<QStringList> rows);

    // Rows that hold every word anywhere in one of their searched columns, in the order of the first column; those
    // whose first column begins with the text come first. Without a text the first rows of the table.
    const std::vector<int>& Find(const QString& text, int most);
    void Prepare();                           // reads the whole table now, so that the first letter need not wait
    bool More() const { return more; }        // there were more than asked for
    QString Text(int row, int column) const;  // dates as people read them
    int RowOf(const QString& key) const;      // with this text in the first column; -1: none
    int SearchedColumns = 0;                  // the first so many; 0: all
    bool Distinct = false;                    // equal rows once
private:
    void Read(int most);
    QString table;
    QStringList columns;
    TTableCondition condition;
    std::unique_ptr<db::Result> rows;
    bool whole = false, more = false;
    std::vector<bool> dates;  // columns that hold dates
    std::string letters;      // of all rows, as they are compared; a row ends with a line break
    std::vector<size_t> ends;
    std::vector<int> found;
};
