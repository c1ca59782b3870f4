// Many rows of texts into one table at once.
#pragma once
#include <QStringList>
#include <vector>

class TKorSqlBulkInsertEngine {
public:
    explicit TKorSqlBulkInsertEngine(const QString& table) : DestinationTableName(table) {}
    const QString DestinationTableName;
    QString DestinationColumnMappings;  // "A;B": the columns in row order; empty: all of the table
    QString FilePath;                   // a file that the caller prepared, one row a line, is loaded too
    QString FieldTerminator = "\t";
    bool KeepIdentity = false;               // the rows bring their keys; the sequence goes on after the largest
    void AddRow(const QStringList& values);  // an empty text is NULL; numbers and dates in the user's form
    void AddRowField(const QString& value) { pending += value; }
    void SaveRow();
    int RowCount() const { return int(rows.size()); }
    void BulkInsertFromFile();  // all or nothing; ends empty
private:
    QStringList pending;
    std::vector<QStringList> rows;
};

int GetNextIdentity(const QString& sequence);  // takes the next value of a sequence
