/*
 * Reads the distinct values of a column in sorted order, offers them in a picker of one column and
 * hands back the key of the chosen row.
 */
#include "module/ui/pickers/column_values.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/table_picker.h"

void PickColumnValue(
    const QString& table, const QString& column, const QString& caption, QString& chosen, const QString& condition)
{
    // Needs a name of its own: the request refers to these bytes until the picker is closed.
    const QByteArray title = caption.toUtf8();
    TPickerRequest request{.columns = {{"DEGER", title.constData()}}, .caption = caption};
    TXQuery values;
    values.RecSQL(Sql("Select Distinct %1 From %2 Where %1 Is Not Null And %3 Order By 1", SqlPiece{column},
        SqlPiece{table}, SqlPiece{condition}));
    for (; !values.Eof(); values.Next())
        request.rows.push_back({values.Fields(0).AsString()});
    // Without any value no picker opens.
    if (const auto row = request.rows.empty() ? std::nullopt : ShowTablePicker(request))
        chosen = row->Key();
}
