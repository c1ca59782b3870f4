// Columns that users have added to the lists of a form: a title, a width, and an expression for each row.
#pragma once
#include "platform/ui/control.h"
#include <functional>
#include <vector>
class TXQuery;

struct TGridColumnExt {
    int Inckeyno = -1;
    QString Caption, FieldName, ColumnQuery;
    TNDSType NdsType = ndstNone;
    int ColWidth = 50;
    QString DataFieldName() const { return "NCF_" + FieldName; }  // in the rows of the list
};

class TGridColumnExtManager {
public:
    explicit TGridColumnExtManager(const TWinControl& grid) : condition(OfGrid(grid)) {}
    static QString CreateGridUniqName(const TWinControl& grid);  // class of its form "." its name
    static QString OfGrid(const TWinControl& grid);              // which rows of GRIDCUSTOMCOLUMN are its own
    std::vector<TGridColumnExt> GridColumnExtList;
    void FillGridExtColumns();  // of every branch and of the user's own
    // the statement with them after its own columns; raises when one of them is not allowed
    QString UpdateSQLText(const QString& sql) const;
    // why the database does not run it with them; empty: it does, for every row. The statement is told before it is
    // tried
    QString Refusal(const QString& sql, const std::function<void(const QString&)>& tell) const;
    static bool MayDefine();  // the right of this user
    static void ShowWizard(const QString& sql, const TWinControl& grid);
private:
    const QString condition;
};

// Opens the list, with them when it has "own" ones. When one of them fails, "drop" takes them out, and the statement
// runs as the form gave it.
void OpenWithOwnColumns(TXQuery& query, const TWinControl& grid, const QString& plain, bool own,
    const std::function<QString()>& statement, const std::function<void()>& drop);

// "SELECT *" with the columns that a list shows instead: a table of a hundred columns costs a hundred places a row.
QString WithFields(const QString& sql, const QStringList& fields);
