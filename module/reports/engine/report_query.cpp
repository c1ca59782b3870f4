/*
 * Assembles the SQL of a report step by step. The constructor writes the SELECT, the joins and an
 * open WHERE, and the chained methods append conditions to that same text. Unordered() and Text()
 * then add the user's part to a copy.
 */
#include "module/reports/engine/report_query.h"
#include "module/core/session/session.h"
#include "module/data/dataset/statement.h"
#include "module/invoice/document/header_record.h"
#include "module/ui/reports/prequery/clauses.h"

// The chosen data is held by reference and read again when the text is made, so it must outlive
// this object.
TReportQuery::TReportQuery(const TPreQuery& chosen, const QString& select, const QString& headerView)
    : data(chosen), header(headerView)
{
    const QString document = QString("%1.FTIRSIP;%1.FATIRS_NO;%1.CARI_KODU;%1.SUBE_KODU").arg(header);
    sql.Add(select);
    BuildFieldTableJoins(sql, data,
        {{"TBLCARISAHATABLOESLEME", header + ".CARI_KODU"}, {"TBLFATUIRSSAHAEK", document},
            {"TBLSIPAMASSAHAEK", document}});
    // True for each row, so that a later condition can start with AND even when it is the first.
    sql.Add("WHERE 1 = 1");
}

TReportQuery& TReportQuery::Where(const QString& condition)
{
    // The brackets keep an OR inside the condition from loosening the others.
    sql.Add("AND (" + condition + ')');
    return *this;
}

TReportQuery& TReportQuery::Of(const TFaturaRaporSecenekleri& options)
{
    // Rows under branch -1 pass together with those of the session's branch.
    if (!options.SubeDahil)
        Where(Sql("%1.SUBE_KODU In (%2, -1)", SqlPiece{header}, NeededSession().Branch()));
    return Between(header + ".PROJE_KODU", options.projekod1, options.projekod2);
}

TReportQuery& TReportQuery::Between(const QString& column, const QString& first, const QString& last)
{
    if (!first.trimmed().isEmpty())
        Where(Sql("%1 >= %2", SqlPiece{column}, first));
    if (!last.trimmed().isEmpty())
        Where(Sql("%1 <= %2", SqlPiece{column}, last));
    return *this;
}

TReportQuery& TReportQuery::Equal(const QString& column, const QString& value)
{
    return value.trimmed().isEmpty() ? *this : Where(Sql("%1 = %2", SqlPiece{column}, value));
}

TReportQuery& TReportQuery::WithoutFreeExports()
{
    // Without COALESCE a null TIPI could turn the whole NOT into null and drop the row.
    return Where(
        Sql("NOT (%1.FTIRSIP IN ('1', '2') AND COALESCE(%1.TIPI, 0) = 6 AND COALESCE(%1.AMBAR_KBLNO, '') = %2)",
            SqlPiece{header}, kFreeOfCharge));
}

QString TReportQuery::Unordered() const
{
    TStrings whole = sql;
    BuildWhereClause(whole, data);
    return whole.Text();
}

QString TReportQuery::Text(const QString& ownOrder) const
{
    TStrings whole;
    whole.Add(Unordered());
    BuildOrderByClause(whole, data);
    // With an ORDER BY from the user, FATIRS_NO is added as ", FATIRS_NO"; without one it gets its
    // own ORDER BY.
    if (!ownOrder.isEmpty())
        whole.Add((QueryParse(whole.Text(), clOrder).position < 0 ? "ORDER BY " : ", ") + ownOrder);
    return whole.Text();
}
