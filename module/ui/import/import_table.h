// The rows of an import before they go in: each cell read as a value of its column, each row judged. No window.
#pragma once
#include "module/ui/import/data_import.h"
#include "platform/system/workbook_reader.h"

// The fields that are not hidden once the caller has seen them, then the extra columns.
TImportColumns OfferedColumns(
    const TImportRowClass& rowClass, const TImportEvents& events, const QString& extraColumns);

// What a cell of a workbook or a typed text means in a column. Nothing: it is no such value.
std::optional<QVariant> ReadImportCell(const QVariant& cell, const TImportField& field);

class TImportTable {
public:
    struct TRow {
        std::unique_ptr<TBaseExcel> object;
        int place = 0;        // in the sheet, as the spreadsheet counts; 0: typed or pasted
        QList<int> failed{};  // columns; such a cell keeps what was given, as a text
    };

    TImportTable(const TImportRowClass& rowClass, const TImportEvents& events) : rowClass(rowClass), events(events) {}
    void Begin(TImportColumns included);  // without rows
    const TImportColumns& Columns() const { return *columns; }

    // "sources" has the sheet's column of each field; -1: none
    void Load(const TReadSheet& sheet, bool headingRow, const std::vector<int>& sources);
    void AddDefaults(const QStringList& defaults);     // one for each column
    void Paste(const std::vector<QStringList>& rows);  // into the included columns; a row that is all empty gives way
    void Edit(int row, int column, const QString& text);
    void Delete(int row) { rows.erase(rows.begin() + row); }
    void ResetImportStatus();  // before a run: what was not imported is offered again

    int Count() const { return int(rows.size()); }
    const TRow& operator[](int row) const { return rows.at(size_t(row)); }
    int CountOf(TImportDataStatus status) const;
    TImportRows Objects() const;
    TReturnList TakeGoodRows();
private:
    TRow& Append();
    void Put(TRow& row, int column, const QVariant& cell);
    void Judge(TRow& row);

    const TImportRowClass& rowClass;
    const TImportEvents& events;
    std::shared_ptr<const TImportColumns> columns = std::make_shared<TImportColumns>();
    std::vector<TRow> rows;
    QString ready;  // the text of dsInitial
    int ID_Gen = 0;
};
