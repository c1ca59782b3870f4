/*
 * Adds columns defined by users to the query of a grid and keeps a bad one from making the list
 * unusable. FillGridExtColumns loads the definitions, UpdateSQLText puts them before the FROM of
 * the query, and Refusal runs the result once as a trial. OpenWithOwnColumns opens the extended
 * query and falls back to the plain one if that fails. WithFields works the other way and narrows
 * a SELECT * to the fields needed.
 */
#include "module/ui/grids/custom_columns.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/column_expression.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/statement.h"
#include "module/data/dataset/user_texts.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/definitions/own_program.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/schema.h"
#include "platform/system/error_log.h"
#include "platform/ui/form.h"
#include <QRegularExpression>

// Joins the form's class and the grid's name, as in "TOrderForm.Liste". Without a form the name
// starts with the dot.
QString TGridColumnExtManager::CreateGridUniqName(const TWinControl& grid)
{
    return (grid.Form() ? grid.Form()->ClassName() : QString()) + '.' + grid.Name();
}

QString TGridColumnExtManager::OfGrid(const TWinControl& grid)
{
    // Where several programs share a form class, the name alone would mix their columns, so the
    // module and program numbers are added to the condition.
    const TBasisKorForm* card = SharesItsClass(grid.Form());
    return Sql("CONTROLNAME = %1", CreateGridUniqName(grid))
        + (card ? Sql(" AND MODUL_NO = %1 AND PROGRAM_NO = %2", card->KorMdlNo, card->KorPrgNo) : QString());
}

bool TGridColumnExtManager::MayDefine() { return bool(CheckDateLockForDate({22, 85}, poOther)); }

void TGridColumnExtManager::FillGridExtColumns()
{
    // Cleared first, so that a second call does not double the columns.
    GridColumnExtList.clear();
    TXQuery q;
    // Rows with branch -1 serve every branch; the others must match the branch of the session. The
    // order by INCKEYNO keeps the columns in a fixed sequence.
    for (q.RecSQL(Sql("SELECT * FROM GRIDCUSTOMCOLUMN WHERE %1 AND SUBE_KODU IN (-1, %2) ORDER BY INCKEYNO",
             SqlPiece{condition}, NeededSession().Branch()));
         !q.Eof(); q.Next())
        GridColumnExtList.push_back({.Inckeyno = q.FieldByName("INCKEYNO").AsInteger(),
            .Caption = q.FieldByName("COLUMNCAPTION").AsString(),
            .FieldName = q.FieldByName("FIELDNAME").AsString(),
            .ColumnQuery = q.FieldByName("COLUMNQUERY").AsString(),
            .NdsType = TNDSType(std::clamp(q.FieldByName("NDS").AsInteger(), 0, int(ndstDovFiyat))),
            .ColWidth = q.FieldByName("COLUMNWIDTH").AsInteger()});
}

QString TGridColumnExtManager::UpdateSQLText(const QString& sql) const
{
    // The name has to start with a letter and go on with letters, digits or underscores: KAR_1
    // passes, while 1KAR and KAR ORANI do not.
    static const QRegularExpression name("^[A-Za-z][A-Za-z0-9_]*$");
    // A negative position means that no FROM was found, and the query is then returned unchanged.
    const int from = QueryParse(sql, clFrom).position;
    if (GridColumnExtList.empty() || from < 0)
        return sql;
    QString columns;
    for (const TGridColumnExt& column : GridColumnExtList) {
        // Names and expressions become part of the statement as text, so both are checked on every
        // use, not just when they are saved. One bad column refuses the whole list.
        if (!name.match(column.FieldName).hasMatch() || !IsColumnExpression(column.ColumnQuery))
            RaiseWarning(GetModuleMessageText(-7153) + '\n' + column.Caption);
        columns += ",\n(" + column.ColumnQuery.trimmed() + ") " + column.DataFieldName();
    }
    // "SELECT A FROM T" with the expression A * 2 becomes "SELECT A, (A * 2) X FROM T", where X
    // stands for the result of DataFieldName. The text from FROM onwards is untouched.
    return sql.left(from).trimmed() + columns + '\n' + sql.mid(from);
}

// Counting the new columns makes the database work out each of them in every row, and sends back one.
QString TGridColumnExtManager::Refusal(const QString& sql, const std::function<void(const QString&)>& tell) const
{
    // The list must hold at least one column, or the outer SELECT would have nothing to count.
    // Warnings and database errors become the returned reason; other exceptions pass to the
    // caller.
    try {
        const QString statement = UpdateSQLText(sql);
        tell(statement);
        QStringList counts;
        for (const TGridColumnExt& column : GridColumnExtList)
            counts += "COUNT(" + column.DataFieldName() + ')';
        TXQuery test;
        // Set before the statement runs, as the expressions come from users.
        ReadAsUsers(test);
        test.RecSQL("SELECT " + counts.join(',') + " FROM (" + statement + "\n) Q");
        return {};
    } catch (const EKorvanWarning& refused) {
        return QString::fromUtf8(refused.what());
    } catch (const EKorDataBaseError& error) {
        return GetModuleMessageText(-7153) + '\n' + QString::fromUtf8(error.what());
    }
}

void OpenWithOwnColumns(TXQuery& query, const TWinControl& grid, const QString& plain, bool own,
    const std::function<QString()>& statement, const std::function<void()>& drop)
{
    try {
        // Building the statement is inside the try, so a column refused there also leads to the
        // plain list.
        query.SQL.SetText(statement());
        ReadAsUsers(query, own);
        query.Open();
    } catch (const std::runtime_error& error) {
        // A lost connection is passed on, since the plain query would fail as well. The exception
        // is SQLSTATE 28000, a refused authorization, while reading with own set: the plain query
        // then runs without it.
        if (const auto* lost = dynamic_cast<const EConnectionError*>(&error); lost && !(own && lost->state == "28000"))
            throw;
        LogError("List " + TGridColumnExtManager::CreateGridUniqName(grid), QString::fromUtf8(error.what()));
        // The caller drops its extra columns before the plain query opens, because that query does
        // not supply their fields. An error in this second Open goes to the caller.
        drop();
        ReadAsUsers(query, false);
        query.SQL.SetText(plain);
        query.Open();
    }
}

QString WithFields(const QString& sql, const QStringList& fields)
{
    const TClauseText list = QueryParse(sql, clSelect);
    const int from = QueryParse(sql, clFrom).position;
    QStringList names;
    // Empty names are skipped and repeats are found without regard to case, so A, a and B give A
    // and B.
    for (const QString& field : fields)
        if (!field.isEmpty() && !names.contains(field, Qt::CaseInsensitive))
            names += field;
    // Only a query on one table gets its key added. The table name is the first word after FROM
    // without its schema: "public.tblx t" gives tblx. An unknown table adds nothing.
    if (const db::Table* table = ReadsOneTable(sql)
            ? db::CatalogueOf(QueryParse(sql, clFrom).text.section(' ', 0, 0).section('.', -1).toStdString())
            : nullptr)
        for (const std::string& key : table->key)  // by which it is read in pages
            if (const QString name = QString::fromStdString(key);
                (name != "sube_kodu" || table->shows != db::Table::Branch)
                && !names.contains(name, Qt::CaseInsensitive))
                names += name;
    // Only a list that is exactly * is replaced: "SELECT * FROM T" with A and B becomes "SELECT
    // A,B FROM T". Without a FROM or without names the query stays as it was.
    return list.text != "*" || from < 0 || names.isEmpty() ? sql : "SELECT " + names.join(',') + ' ' + sql.mid(from);
}
