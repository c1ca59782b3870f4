// The engine of the large grids, without any control: columns, filter, sort, groups and totals over the rows of a
// TGridRows. What is shown is worked out when it is next read, so thousands of writes cost one computation.
#pragma once
#include "platform/ui/grid/grid_rows.h"
#include <QSet>
#include <memory>

struct TGridGroup {  // a group row: what its records have in common
    const TGridCol* col;
    int level;  // 0: outermost
    QString text;
    int first, count;  // its records in sorted order
    bool open;
    QString path;  // names the group as long as its values stay
};

class TGridView {
public:
    explicit TGridView(TGridRows* rows) : rows(rows) {}
    TGridRows& Rows() const { return *rows; }
    void SetRows(TGridRows* newRows)
    {
        rows = newRows;
        Refresh();
    }
    std::function<void()> OnChange;  // something else is to be shown

    // Columns, in the order in which they are shown. A column keeps its address.
    int ColCount() const { return int(cols.size()); }
    TGridCol& Cols(int i) const { return *cols.at(size_t(i)); }
    TGridCol* FindCol(const QString& field) const;  // ignores case; null when there is none
    int IndexOf(const TGridCol* col) const;
    TGridCol& AddCol(TGridCol col);
    TGridCol& AddCol(const TGridField& field, int slot, const QString& caption);
    void DeleteCol(int i);
    void ClearCols();
    void MoveCol(int from, int to);

    // Values by record. Writing does not move the record: the order is renewed by Refresh or another sort.
    QVariant Value(int rec, const TGridCol& col) const { return rows->Get(rec, col); }
    QString Text(int rec, const TGridCol& col) const;  // as people read it
    void SetValue(int rec, const TGridCol& col, const QVariant& value);
    bool Delete(int rec);
    void Refresh();        // records came, went or changed
    void ReadAll() const;  // where the rows come as they are asked for; sort, filter and groups need all of them
    void BeginUpdate() { locks++; }
    void EndUpdate();

    // Shown rows: records that pass the filter in sorted order, group rows before what they hold.
    int RowCount() const { return int(Shown().size()); }
    int Record(int row) const;               // -1: a group row, or no row
    int RowOf(int rec) const;                // -1: filtered away, or in a closed group
    const TGridGroup* Group(int row) const;  // null: a record
    // all that pass the filter, closed groups included
    const std::vector<int>& Records() const
    {
        Shown();
        return sorted;
    }

    void SortBy(TGridCol& col, bool descending, bool add = false);  // add: keeps the present order above it
    void ClearSort();
    void GroupBy(TGridCol& col, int place = -1);  // -1: innermost
    void Ungroup(TGridCol& col);
    std::vector<TGridCol*> GroupCols() const;
    void Open(int row, bool on);
    void OpenAll(bool on);

    // texts contain it, numbers and dates equal it, or follow <, >, <=, >=
    void SetFilter(TGridCol& col, const QString& text);
    void SetOneOf(TGridCol& col, const QStringList& texts);
    void ClearFilter();
    bool Filtered() const;
    // of the records that pass the filters, whatever is ticked here; each once, sorted, those with this part
    QStringList Texts(const TGridCol& col, const QString& part = {}) const;

    QString Total(const TGridCol& col, const TGridGroup* group = nullptr) const;  // empty without a total
    bool HasTotals() const;

    QString Layout() const;               // columns, sort, groups, filter and totals as text
    bool SetLayout(const QString& text);  // false: made for other columns
private:
    const std::vector<int>& Shown() const;
    void Changed();
    // the filters; one column without its chosen values
    std::vector<int> Passing(const TGridCol* without = nullptr) const;
    void Sort(std::vector<int>& records, const std::vector<const TGridCol*>& order) const;
    void AddGroups(const std::vector<TGridCol*>& by, int level, int first, int end, const QString& path) const;
    TGridRows* rows;
    std::vector<std::unique_ptr<TGridCol>> cols;
    int nextSlot = 0, locks = 0;
    bool allOpen = false;
    QSet<QString> turned;  // groups that are not as allOpen says
    mutable bool known = false;
    mutable std::vector<int> sorted, shown;  // shown: a record, or -1 - index of a group
    mutable std::vector<int> places;         // of a record in shown; made when first asked
    mutable std::vector<TGridGroup> groups;
    mutable QHash<std::pair<const TGridCol*, qint64>, QString> totals;  // by column and group, -1: all records
};
