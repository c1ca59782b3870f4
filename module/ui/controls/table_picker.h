// Lists from which the user picks a row: typing searches, arrows move, Enter picks, Esc leaves. Nothing picked is no
// row.
#pragma once
#include "module/ui/controls/table_search.h"

struct TPickerColumn {
    const char* field;
    const char* title;    // "#n": message n, "#-n" of the common catalogue
    bool amount = false;  // of money: "1.290,00", at the right
};

struct TPickerDef {  // what a picker button looks up, as constant data of a form
    const char* table;
    std::vector<TPickerColumn> columns;  // the first is the key
    const char* caption = "";
    const char* restriction = "";  // a condition without values; values are set at run time
    int returnField = 1;           // the column whose value goes into the field
};

struct TPickerRequest {
    QString table{};
    std::vector<TPickerColumn> columns{};
    TTableCondition restriction{};
    QStringList returnColumns{};  // read along with the shown ones
    QString caption{};
    QString text{};                   // searched for at once
    std::vector<QStringList> rows{};  // in place of a table
    bool noneAllowed = false;         // of several: no tick means none, not the current row
    bool distinct = false;            // equal rows once
};

class TPickedRow {
public:
    TPickedRow(QStringList n, QStringList v) : names(std::move(n)), values(std::move(v)) {}
    QString operator[](const QString& column) const;  // ignores case; raises for a column that was not asked for
    const QString& Key() const { return values[0]; }
    QString Value(int i) const { return values.value(i); }
private:
    QStringList names, values;
};

std::optional<TPickedRow> ShowTablePicker(const TPickerRequest& request);
// Several rows: a click in the first column or Ins ticks one, ticks stay while the search changes. Without a tick the
// current row counts. Nothing: the user gave up.
std::optional<std::vector<TPickedRow>> ShowMultiPicker(
    const TPickerRequest& request, const QStringList& tickedKeys = {});

std::optional<TPickedRow> RCallKullanici();      // KULLANICI_NO, KULLANICI_ISIM
std::optional<TPickedRow> RCallModul();          // MODUL_NO, MODUL_ADI
std::optional<TPickedRow> ShowCurrencyPicker();  // SIRA, ISIM
std::optional<TPickedRow> ShowCariMuhRehber();   // HESAP_KODU, HS_ADI: ledger accounts that take postings
QString ShowSharedOperationTypePicker();         // kept for the session; empty: none picked, the former stays
QString SharedOperationType();

// Shows the rows of a table that belong to a value: "$VAL" in the condition stands for it.
void CallQuickView(const QString& fields, const QString& table, const QString& condition, const QString& value);
