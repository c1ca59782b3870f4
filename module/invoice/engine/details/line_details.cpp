#include "module/invoice/engine/details/line_details.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/data/writing/bulk_loader.h"
#include "module/invoice/document/kind_rules.h"
#include "platform/base/errors.h"

const TDetailTable MachineRows{"TBLYATTESVIKDETAY", {{"MAKINEID"}, {"MAKINESIRANO"}}},
    ShipmentRows{"TBLIDISDETAY", {{"SEVKIYATNO"}, {"ETIKETNO"}}},
    DrugRows{"TBLEFATILACDETAY", {{"URUNNO"}, {"PARTINO"}, {"URETTAR", true}, {"SONKULTAR", true}, {"SIRANO"}}};

void LockLineRows(int group, const std::vector<int>& keys)
{
    static constexpr const char* tables[] = {"TBLSTHAR", "TBLSTHAR", "TBLSIPATRA", "TBLTEKLIFTRA", "TBLPROFORMATRA"};
    const QString rows = "INCKEYNO IN " + KeyList(keys);
    TXQuery q;
    q.RecSQL(Sql("SELECT COUNT(*) FROM %1 WHERE %2", SqlPiece{tables[group]}, SqlPiece{rows}), tables[group], rows);
    if (q.Fields(0).AsInteger() != std::ssize(keys))
        RaiseWarning(Msg(23600, "The line was deleted by another user."));
}

TLineDetails::TLineDetails(const TDetailTable& rows, const TGnlKalem& line)
    : table(rows), group(GetBelgeGrubu(line)), lineKey(line.IncKeyNo)
{
    if (lineKey <= 0)
        RaiseWarning(Msg(5796, "Save the line and try again."));
}

QString TLineDetails::Columns(QChar between) const
{
    QStringList names;
    for (const TDetailColumn& column : table.columns)
        names += column.name;
    return names.join(between);
}

QString TLineDetails::OfLine() const { return Sql("REFINCKEYNO = %1 AND TABLOTIPI = %2", lineKey, group); }

std::vector<TDetailRow> TLineDetails::Read() const
{
    std::vector<TDetailRow> rows;
    TXQuery q;
    q.RecSQL(Sql("SELECT INCKEYNO, %1 FROM %2 WHERE %3 ORDER BY INCKEYNO", SqlPiece{Columns(',')}, SqlPiece{table.name},
        SqlPiece{OfLine()}));
    for (; !q.Eof(); q.Next()) {
        TDetailRow& row = rows.emplace_back(q.Fields(0).AsInteger());
        for (int i = 1; const TDetailColumn& column : table.columns) {
            const TField& field = q.Fields(i++);
            row.Values += column.date ? DateText(field.AsDateTime()) : field.AsString();
        }
    }
    return rows;
}

void TLineDetails::Add(const std::vector<QStringList>& rows) const
{
    if (rows.empty())
        return;
    TKorSqlBulkInsertEngine loader(table.name);
    loader.DestinationColumnMappings = "TABLOTIPI;REFINCKEYNO;" + Columns(';');
    const QStringList line{QString::number(group), QString::number(lineKey)};
    for (const QStringList& row : rows)
        loader.AddRow(line + row);

    db::Transaction whole(Database());
    LockLineRows(group, {lineKey});
    loader.BulkInsertFromFile();
    whole.commit();
}

void TLineDetails::Change(const TDetailRow& row) const
{
    QStringList changes;
    for (qsizetype i = 0; const TDetailColumn& column : table.columns) {
        const QString& text = row.Values.at(i++);
        const QString value = text.isEmpty() ? QString("NULL")
            : column.date                    ? SqlValue(ParseDate(text).value())
                                             : SqlValue(text);
        changes += Sql("%1 = %2", SqlPiece{column.name}, SqlPiece{value});
    }
    const QString statement = Sql("UPDATE %1 SET %2 WHERE INCKEYNO = %3 AND %4", SqlPiece{table.name},
        SqlPiece{changes.join(", ")}, row.Key, SqlPiece{OfLine()});
    if (!Database().run(statement.toStdString())->affected())
        RaiseWarning(Msg(23601, "The row was deleted by another user."));
}

void TLineDetails::Delete(const std::vector<int>& keys) const
{
    if (!keys.empty())
        TXQuery().Execute(Sql("DELETE FROM %1 WHERE INCKEYNO IN %2 AND %3", SqlPiece{table.name},
            SqlPiece{KeyList(keys)}, SqlPiece{OfLine()}));
}
