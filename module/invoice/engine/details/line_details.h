// Rows beside a line: its machines, İDİS labels and tracked drugs. They hang on the line's key and are written at once,
// outside the save of the document; they go with the line (KalemEkleriniSil).
#pragma once
#include "module/invoice/lines/line_record.h"

struct TDetailColumn {
    const char* name;
    bool date = false;
};

struct TDetailTable {
    const char* name;
    std::vector<TDetailColumn> columns;
};
extern const TDetailTable MachineRows, ShipmentRows, DrugRows;

struct TDetailRow {
    int Key = 0;
    QStringList Values;  // one for each column, a date as people read it; empty is NULL
};

class TLineDetails {
public:
    TLineDetails(const TDetailTable& table, const TGnlKalem& line);  // raises for a line that has no row yet
    std::vector<TDetailRow> Read() const;                            // in the order in which they came

    // Each is all or nothing, and raises when somebody has deleted the line meanwhile.
    void Add(const std::vector<QStringList>& rows) const;
    void Change(const TDetailRow& row) const;
    void Delete(const std::vector<int>& keys) const;
private:
    QString Columns(QChar between) const;
    QString OfLine() const;
    const TDetailTable& table;
    const int group, lineKey;
};

// Until the end of the open transaction; raises when one of them is gone. "group" as GetBelgeGrubu counts.
void LockLineRows(int group, const std::vector<int>& keys);
