// What an open dataset holds. Only the files of the datasets include this.
#pragma once
#include "module/data/dataset/cells.h"
#include "module/data/dataset/steps.h"
#include "module/data/dataset/xkorset.h"
#include "platform/database/schema.h"

enum class TWriter : uint8_t { Program, User, UserJustNow };  // of a value (typed_field.h)

class TXField final : public TField {
public:
    TXField(TXKorSet& owner, int place) : set(owner), index(place) {}
    const QString& FieldName() const override;
    TFieldType DataType() const override;
    int Size() const override;
    bool IsNull() const override { return !Cell(); }
    QString AsString() const override;
    int AsInteger() const override;
    double AsFloat() const override { return double(NumberOf(Cell())); }
    long double AsExtended() const override { return NumberOf(Cell()); }
    bool AsBoolean() const override { return BooleanOf(Cell()); }
    QDateTime AsDateTime() const override { return DateOf(Cell()); }
    QByteArray AsBytes() const override;
    QVariant Value() const override;
    void Set(const QVariant& value) override { Write(value, TWriter::Program); }
    void Write(const QVariant& value, TWriter writer);
    TWriter* Writer() const;  // null: no row is being edited
    void ShowTimes(double factor);
    double Times() const { return times; }
    TField* Shown() const { return shown.get(); }  // null: it is shown as it is held
private:
    CellView Cell() const;
    TXKorSet& set;
    const int index;
    double times = 1;
    std::unique_ptr<TField> shown;
    friend class TXKorSet;
};

class TNameIndex {  // places by name, without regard to case
public:
    bool Add(QStringView name, int place);  // false when the name is there already
    int Find(QStringView name) const;       // -1 when missing
    void Clear(size_t names);
private:
    struct Entry {
        QStringView name;
        int place = -1;
        size_t next = 0;  // what was looked up after it the last time
    };
    size_t Slot(QStringView name) const;
    mutable std::vector<Entry> entries;
    mutable size_t last = 0;
};

// How the rows of a statement are read: at once, or a table in pages by its key, which also orders them.
struct TReading {
    struct Key {
        std::string name;
        bool descending = false;
        int column = -1;
    };
    QString sql;
    QString head, condition;  // of a statement on one table: up to WHERE, and what stands after it
    QString columns;          // what stands before its columns: "M." where a supplement is joined
    std::vector<Key> order;
    bool ordered = false;  // by the database, through this order
    bool pages = false;
};

struct TXKorSet::Wanted {
    int column;
    db::Cell cell;
};

struct TXKorSet::Rows {
    // Joined: a second column of the same name, from another table
    enum Part : uint8_t { Main, Supplement, Joined, Extra };
    struct Column {
        QString name;
        db::Column stored;
        Part part = Main;
    };
    struct Write {
        bool set = false;
        TWriter writer = TWriter::Program;
        db::Cell cell;
    };
    struct Place {
        uint32_t result, row;
    };  // of a row in the results

    // The open statement
    TDataBaseType kind = dtPostgreSQL;
    TReading reading;
    std::vector<Column> columns;
    std::vector<std::unique_ptr<TXField>> fields;
    TNameIndex names;
    std::vector<std::pair<QString, TNameIndex>> behindPrefixes;  // of a table's own columns: FindField
    std::shared_ptr<const std::vector<db::Column>> storedColumns;
    std::vector<std::pair<int, int>> joins;  // key columns of the main row and of its supplement
    bool open = false, readInTransaction = false;

    // Its rows. Changed and new rows are results of their own.
    std::vector<std::unique_ptr<db::Result>> results;
    std::vector<Place> list;
    bool moreBefore = false, moreAfter = false;
    std::unique_ptr<TSteppedReading> steps;  // where further rows come from, unless the table is read by its key
    int pageSize = 0;                        // of the next one
    int at = -1;
    std::optional<Place> deleted;  // during its AfterDelete
    bool bof = true, eof = true;

    // The row being written
    TDataSetState state = dsInactive;
    std::vector<Write> written;
    bool untouched = true;
    int begun = 0;  // rows so far

    // Where it works
    std::optional<db::Login> login;
    bool log = false;
    QString orderFields;  // "A;B", "A DESC": instead of the key fields
    QStringList findValues;

    CellView Cell(Place place, int column) const
    {
        const db::Result& result = *results[place.result];
        return size_t(column) < result.columns().size() ? result.text(place.row, size_t(column)) : CellView();
    }
    CellView Stored(int column) const
    {
        return deleted ? Cell(*deleted, column)
            : at >= 0 && state != dsInsert
            ? Cell(list[size_t(at)], column)
            : CellView();
    }
    CellView Value(int column) const
    {
        return state >= dsEdit && written[size_t(column)].set ? CellView(written[size_t(column)].cell) : Stored(column);
    }
    bool Changed(int column) const;
    TNameIndex& NamesBehind(const QString& prefix);
    int PlaceOf(std::string_view name, Part part, int likely) const;  // of a column of the database; -1 when missing
    // of a line of MasterFields; -1: no key, or not in the result
    int KeyPlace(const TXKorSet& set, const QString& line) const;
    std::vector<int> Masters(const TXKorSet& set) const;  // places of the key fields; raises when one is missing
    std::vector<int> KeyColumns(const TXKorSet& set, Part part, const db::Table* shape) const;
    void StartWriting(TDataSetState newState);
    void StopWriting();
    void Forget();       // rows, not columns
    int NextPageSize();  // who reads on reads everything: each page is twice as long as the one before
    void Add(std::unique_ptr<db::Result> result, bool before = false, bool backwards = false);
    bool SetColumns(const db::Result& result, const TXKorSet& set);   // false when they are the same as before
    int Search(const std::vector<Wanted>& keys, int from = 0) const;  // among the rows in memory; -1 when missing
    CellView InRow(int row, int column) const;  // with what is being changed; none outside the rows
    bool HasKey(Place place) const;             // false until the database has numbered it
    int Compare(Place a, Place b) const;        // by the order of the rows
    void Sort();
};

struct TOwnRow : db::Result {  // one row that the dataset has put together
    std::shared_ptr<const std::vector<db::Column>> names;
    std::vector<db::Cell> cells;
    std::span<const db::Column> columns() const override { return *names; }
    size_t rows() const override { return 1; }
    CellView text(size_t, size_t column) const override { return cells[column]; }
    long long affected() const override { return 1; }
};

inline db::Cell Copied(CellView text) { return text ? db::Cell(*text) : db::Cell(); }

TReading PlanReading(const TXKorSet& set, const QString& sql, const QString& orderFields);
// A page after or before the given key values; without them the first or the last one.
std::string PageText(const TReading& reading, const std::vector<db::Cell>& from,
    const std::vector<db::ColumnType>& types, bool backwards, int limit, TDataBaseType kind);
std::string LockText(const QString& table, const QString& condition, TDataBaseType kind);
