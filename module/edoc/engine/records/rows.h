// Statements on the tables of e-documents, on the session's connection, with bound values.
#pragma once
#include "module/core/sql/questions.h"
#include <QDateTime>

namespace edoc {
struct Value {  // an empty text and an empty date are NULL
    Value(std::nullptr_t) {}
    Value(const QString& text);
    Value(const char* text) : Value(QString(text)) {}
    Value(const QByteArray& utf8);
    Value(int number) : cell(std::to_string(number)) {}
    Value(double number);
    Value(const QDateTime& time);
    Value(QDate day) : Value(day.startOfDay()) {}
    db::Cell cell;
};
using Values = std::initializer_list<Value>;

CachedRows Read(const QString& sql, Values values = {});
QByteArray ReadXml(const QString& sql, Values values);  // the first cell as it is stored; empty without a row
int Run(const QString& sql, Values values = {});        // answers the number of rows

struct Field {
    std::string column;
    Value value;
};
using Fields = std::vector<Field>;

// New rows of one table, all with the same fields, written in one go. A text that is too long for its column is cut.
class Block {
public:
    explicit Block(std::string table) : table(std::move(table)) {}
    void Add(Fields row);
    void Insert();
    static void InsertTogether(std::initializer_list<Block*> blocks);  // those of a single document in one round trip
private:
    std::string table;
    std::vector<std::string> columns;
    std::vector<int> sizes;
    std::vector<std::vector<db::Cell>> rows;
};
std::vector<int> NewKeys(const char* table, size_t count);  // of its column INCKEYNO
TQuestion<int> NewKey(const char* table);
int Insert(const char* table, Fields row, int key = 0);  // under this key, or a new one, which it answers

// All or nothing: in a transaction of its own, or within the caller's, which goes on after a failure.
void Atomically(const std::function<void()>& work);
void LockName(const QString& name);  // within the company, to the end of the transaction

QString UserName();  // as the audit columns have it
enum LogKind { lkInvoice, lkArchive, lkWaybill };
void Log(LogKind kind, const QString& text);  // TBLEFATURALOG
}
