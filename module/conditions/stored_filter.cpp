#include "module/conditions/stored_filter.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/plain_condition.h"
#include "module/data/dataset/user_texts.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include <QSet>

static const QSet<QString>& Columns(const QString& view)
{
    static thread_local QHash<QString, QSet<QString>> known;
    QSet<QString>& columns = known[view];
    if (columns.isEmpty()) {
        TXQuery q;
        q.RecSQL("SELECT * FROM " + view + " WHERE 1=2");
        for (int i = 0; i < q.FieldCount(); i++)
            columns += q.Fields(i).FieldName().toUpper();
    }
    return columns;
}

bool IsStoredFilter(const QString& text, const QString& view)
{
    const QSet<QString>& columns = Columns(view);
    return IsPlainCondition(text, [&](const QString& name) { return columns.contains(name); });
}

QSet<QString> KeysPassingStoredFilter(
    const QString& text, const QString& view, const QString& keyColumn, const QStringList& keys)
{
    const QString filter = text.section("--<", 0, 0).trimmed();  // the builder's own form may follow
    if (!filter.isEmpty() && !IsStoredFilter(filter, view))
        RaiseWarning("Koşul kısıtı geçersiz: " + filter);
    TXQuery q;
    ReadAsUsers(q);
    q.RecSQL(Sql("SELECT %1 FROM %2 WHERE %1 IN %3 AND (%4)", SqlPiece{keyColumn}, SqlPiece{view}, keys,
        SqlPiece{filter.isEmpty() ? "1=1" : filter}));
    QSet<QString> passing;
    for (; !q.Eof(); q.Next())
        passing += q.Fields(0).AsString();
    return passing;
}

bool PassesStoredFilter(const QString& text, const QString& view, const QString& keyColumn, const QString& key)
{
    return !KeysPassingStoredFilter(text, view, keyColumn, {key}).isEmpty();
}
