// Records into a Word template: declare the columns, append records, name the template, merge. The result is a new
// document in the program's temporary folder, which the user's desktop opens; the template's folder is only read.
#pragma once
#include "platform/base/errors.h"
#include <QStringList>
#include <functional>
#include <vector>

struct EMailMergeError : EKorvanWarning {
    explicit EMailMergeError(const QString& text) : EKorvanWarning(text.toStdString()) {}
};

bool NamesItsFolder(const QString& file);  // from the root, a drive or a server

class TMailMerge {
public:
    void Clear();
    void SetColumns(const QString& names);  // parted by ";", after those that are there
    QString Columns() const { return columns.join(';'); }
    int ColumnCount() const { return int(columns.size()); }
    int RecordCount() const { return int(records.size()); }
    void Append();
    void SetFieldValue(const QString& FieldName, const QString& Value);  // of the last record
    QString GetFieldValue(const QString& FieldName) const;

    void SetDocumentName(const QString& file);  // a .docx; a .doc where LibreOffice is installed
    // With several records and a template whose first table has a second row: one copy, with that row for each record.
    bool OnlyOneCopy = false;
    std::function<void(const QStringList& used)> Kontrol;  // may refuse the template by the fields that it names
    bool LogTutulsun = false;                              // the print log gets a row under Key, also of a failure
    QString Key, Sablon;

    void Merge();
    QString WordDocument() const;  // the file that the last merge made
private:
    void InternalMerge();
    void WriteLog(const QString& error) const;
    qsizetype PlaceOf(const QString& column) const;
    void NeedRecord() const;
    QStringList columns;
    std::vector<QStringList> records;
    QString documentName, merged;
};
