// The rows of an open query as the large grid shows them. Nothing is copied: a value is read where the database put it.
// What the grid changes (ticks, calculated cells, a record that was saved meanwhile) stays beside the rows.
#pragma once
#include "module/data/dataset/xquery.h"
#include "platform/ui/grid/grid_view.h"

TGridColKind GridKindOf(const TField& field);
int FieldIndex(TDataSet& set, const QString& name);  // "T.NAME" too; -1 when missing

void AddFieldColumns(TGridView& view, TDataSet& set);  // one a field, for a view without columns

// The key of a row as the form's query has it.
QStringList KeyFieldsOf(const TXQuery* source);  // without sort signs and table; none without a source
// for FindKey; empty when a field or the row is missing
QStringList KeyOfRow(TDataSet& set, int row, const QStringList& names);
// among the rows in memory, first beside the one given; -1: none
int FindRowByKey(TDataSet& set, const QStringList& names, const QStringList& key, int near = -1);

class TQueryRows : public TGridRows {
public:
    explicit TQueryRows(TXQuery& q) : query(q) {}
    void Bind(TGridView& view);  // after each opening; columns without a kind of their own get that of their field
    int Count() const override;
    bool More() const override { return query.MoreRows(); }
    bool ReadOn() override { return query.ReadOn(); }
    QVariant Get(int rec, const TGridCol& col) const override;
    void Set(int rec, const TGridCol& col, const QVariant& value) override;
    bool Delete(int rec) override;  // only here
    int Row(int rec) const;         // of the query ...
    int Record(int row) const;      // ... and back; -1: deleted here
private:
    TXQuery& query;
    std::vector<int> fields;                       // by slot of the column; -1: none
    std::vector<int> deleted;                      // rows of the query, ascending
    QHash<std::pair<int, int>, QVariant> written;  // by row and slot
};
