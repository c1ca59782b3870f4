// The statement of a report, put together in the order that all reports share: SELECT, joins of user-defined fields,
// the report's own conditions, the user's restrictions, the user's order, the report's own order.
//     TReportQuery(data, "SELECT FATANA.* FROM FATANA", "FATANA").Of(options).Between("TOPDEPO", from,
//     to).Text("FATIRS_NO")
#pragma once
#include "module/core/sql/literals.h"
#include "module/ui/reports/prequery/invoice_options.h"
#include "module/ui/reports/prequery/prequery_model.h"
#include "platform/base/string_list.h"

class TReportQuery {
public:
    // `select` ends with the report's own joins. `header` is the name there of the view of document headers, to which
    // the user-defined fields of customers and documents are joined.
    TReportQuery(const TPreQuery& data, const QString& select, const QString& header);

    TReportQuery& Where(const QString& condition);             // made by Sql()
    TReportQuery& Of(const TFaturaRaporSecenekleri& options);  // branch and projects; the rest is in the quick rows
    // A blank value restricts nothing.
    TReportQuery& Between(const QString& column, const QString& first, const QString& last);
    TReportQuery& Equal(const QString& column, const QString& value);
    TReportQuery& WithoutFreeExports();  // export invoices made out free of charge

    // The report's own order decides where the user's leaves rows equal.
    QString Text(const QString& ownOrder) const;
    QString Unordered() const;  // to stand inside a statement that reads more for the same documents
private:
    const TPreQuery& data;
    const QString header;
    TStrings sql;
};
