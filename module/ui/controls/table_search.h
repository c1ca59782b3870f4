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
    TTableSearch(TTableSearch&&) noexcept;
    ~TTableSearch();

    // Rows that hold every word anywhere in one of their searched columns, in the order of the first column; those
    // whose first column begins with the text come first. Without a text the first rows of the table.
    const std::vector<int>& Find(const QString& text, int most);
    // The first page is on show: a worker reads the rest while the user looks. A search waits for what is missing.
    void ReadAhead();
    int Prepare();  // has the whole table, and tells its count of rows. Their numbers may differ from the first page's
    void SortBy(int column, bool down);       // of a table, which is read anew; -1: by the first, as at the start
    bool More() const { return more; }        // there were more than asked for
    QString Text(int row, int column) const;  // dates as people read them
    int SearchedColumns = 0;                  // the first so many; 0: all
    bool Distinct = false;                    // equal rows once
private:
    struct Rows;
    struct Reader;
    std::string Statement() const;
    std::vector<db::Cell> Values() const;
    int Searched() const { return SearchedColumns ? SearchedColumns : int(columns.size()); }
    void Read(int most);
    QString table;
    QStringList columns;
    TTableCondition condition;
    std::unique_ptr<Rows> rows;
    std::unique_ptr<Reader> reader;
    int sorted = -1;
    bool sortedDown = false, more = false;
    std::vector<int> found;
};
