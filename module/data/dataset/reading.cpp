// Tables are read in pages by their key: a form that opens 300,000 customers shows the first ones at once.
#include "module/data/dataset/rows.h"
#include "module/data/dataset/statement.h"

static TReading::Key KeyOf(const QString& line)  // "X", "X DESC", "*X"
{
    const QStringList words = line.simplified().split(' ');
    QString name = words.first();
    if (name.startsWith('*'))
        name.remove(0, 1);
    // "*KOD DESC" gives "kod", descending. Small letters, because PlanReading compares the name
    // with a select list in small letters.
    return {name.toLower().toStdString(), words.size() > 1 && words[1].compare("DESC", Qt::CaseInsensitive) == 0};
}

static QString WithSupplement(const TXKorSet& set, const QString& sql)
{
    // The line break keeps a comment at the end of the statement from swallowing the bracket. The
    // left join keeps rows that have no supplement.
    QString joined = "SELECT M.*,S.* FROM (" + sql + "\n) M LEFT JOIN " + set.SuppTableName + " S ON ";
    for (int i = 0; i < std::max(set.SuppFieldCount, 1); i++) {
        // Takes the bare column name: "H.KOD DESC" gives "H.KOD" and then "KOD", joined as
        // "S.KOD=M.KOD".
        const QString key =
            set.MasterFields.Count() > i ? set.MasterFields[i].section(' ', 0, 0).section('.', -1) : QString();
        if (key.isEmpty())
            throw std::logic_error("no key field joins " + set.SuppTableName.toStdString());
        joined += (i ? " AND S." : "S.") + key + "=M." + key;
    }
    return joined;
}

// Decides how much of the work the server can do, and returns as soon as a condition fails. At
// first there is just the statement with the wanted order; "ordered" means the server can sort,
// "pages" that it can also be asked for a piece at a time. Head and condition are the parts that
// PageText puts together again.
TReading PlanReading(const TXKorSet& set, const QString& sql, const QString& orderFields)
{
    TReading reading;
    const bool supplemented = !set.SuppTableName.isEmpty();
    reading.sql = supplemented ? WithSupplement(set, sql) : sql;
    // Order fields given by the caller replace the master fields altogether.
    if (orderFields.isEmpty())
        for (int i = 0; i < set.MasterFields.Count(); i++) {
            if (!set.MasterFields[i].trimmed().isEmpty())
                reading.order.push_back(KeyOf(set.MasterFields[i]));
        }
    else
        for (const QString& field : orderFields.split(';', Qt::SkipEmptyParts))
            reading.order.push_back(KeyOf(field));
    if (reading.order.empty() || !IsSelect(sql))
        return reading;
    if (QueryParse(sql, clOrder).position >= 0) {
        reading.order.clear();  // the text has its own
        return reading;
    }
    if (!ReadsOneTable(sql))
        return reading;  // sorted when the rows are here

    // The first word behind FROM is the table, without its alias; below, a schema before the point
    // is dropped too.
    const QString table = QueryParse(sql, clFrom).text.section(' ', 0, 0);
    const db::Table* shape = db::CatalogueOf(table.section('.', -1).toStdString());
    const QString list = QueryParse(sql, clSelect).text.toLower();
    const auto listed = [&](const std::string& name) {
        // The commas at both ends make whole names match: "ad" is not found in "kod,adres".
        return list == "*" || list.endsWith(".*")
            || (',' + QString(list).remove(' ') + ',').contains(QString(",%1,").arg(QString::fromStdString(name)));
    };
    if (!shape || !std::all_of(reading.order.begin(), reading.order.end(), [&](const auto& key) {
            return shape->column(key.name) && listed(key.name);
        }))
        return reading;

    // A page ends at a row, so the order must tell any two rows apart.
    for (const std::string& name : shape->key)
        if (name != "sube_kodu" || shape->shows != db::Table::Branch)
            if (std::none_of(
                    reading.order.begin(), reading.order.end(), [&](const auto& key) { return key.name == name; }))
                reading.order.push_back({name});
    reading.ordered = true;
    // A page continues from the values of its last row, so each column of the order must be among
    // those read and never be NULL: a comparison with NULL is not true, and rows would be left
    // out.
    reading.pages = !shape->key.empty() && set.PacketSize > 0
        && std::all_of(reading.order.begin(), reading.order.end(), [&](const auto& key) {
               const db::Column* column = shape->column(key.name);
               return listed(key.name) && (column->notNull || column->inKey);
           });
    if (supplemented) {  // the server takes a page of the table first, and joins its supplement
        reading.head = reading.sql;
        reading.columns = "M.";
        return reading;
    }
    const TClauseText where = QueryParse(sql, clWhere);
    reading.head = (where.position < 0 ? sql : sql.left(where.position)).trimmed();
    // The position is that of the word WHERE, and 5 is its length.
    reading.condition = where.position < 0 ? QString() : sql.mid(where.position + 5).trimmed();
    return reading;
}

// Builds the statement for the rows beyond "from", or from the start of the order when it is
// empty. Its cells and types must stand in the sequence of reading.order. A limit of 0 means all
// rows.
std::string PageText(const TReading& reading, const std::vector<db::Cell>& from,
    const std::vector<db::ColumnType>& types, bool backwards, int limit, TDataBaseType kind)
{
    // k1>=a AND (k1>a OR (k1=a AND k2>b)): the first part alone finds the place in the index.
    std::string beyond;
    const std::string columns = reading.columns.toStdString();
    const auto compared = [&](size_t i, const char* sign) {
        beyond += columns + reading.order[i].name + sign;
        AppendLiteral(beyond, from[i], types[i], kind);
    };
    // Descending and backwards cancel each other out. For "TARIH DESC, KOD" going forwards, the
    // signs are "<" and ">"; going backwards, ">" and "<".
    const auto sign = [&](size_t i) { return reading.order[i].descending != backwards ? "<" : ">"; };
    if (!from.empty()) {
        // With a single key, "k1>a" says it all, and neither the first part nor the brackets are
        // needed.
        if (from.size() > 1) {
            compared(0, reading.order[0].descending != backwards ? "<=" : ">=");
            beyond += " AND (";
        }
        for (size_t i = 0; i < from.size(); i++) {
            if (i) {
                beyond += " OR (";
                // Key i decides only where all keys before it are equal.
                for (size_t j = 0; j < i; j++) {
                    compared(j, "=");
                    beyond += " AND ";
                }
            }
            compared(i, sign(i));
            beyond += i ? ")" : "";
        }
        beyond += from.size() > 1 ? ")" : "";
    }
    std::string text = reading.head.toStdString();
    const std::string condition = reading.condition.toStdString();
    // The brackets hold an OR in the condition together: without them, "A=1 OR B=2" would let rows
    // with A=1 through from any page.
    if (!condition.empty())
        text += " WHERE "
            + (beyond.empty() ? condition : '(' + condition + "\n) AND " + beyond);  // it may end in a comment
    else if (!beyond.empty())
        text += " WHERE " + beyond;
    text += condition.empty() ? " ORDER BY " : "\nORDER BY ";
    // Backwards the whole order is turned around, so that the limit takes the rows nearest to
    // "from"; they arrive in reverse.
    for (const auto& key : reading.order)
        text += (&key == &reading.order.front() ? "" : ",") + columns + key.name
            + (key.descending != backwards ? " DESC" : "");
    if (!limit)
        return text;
    const std::string count = std::to_string(limit);
    switch (kind) {
    // ROWCOUNT stays in force on the connection, so it is set back to 0 after the statement.
    case dtMsSQL: return "SET ROWCOUNT " + count + "\n" + text + "\nSET ROWCOUNT 0";
    // Oracle numbers the rows before it sorts them, so the sorted statement must stand inside.
    case dtOracle: return "SELECT * FROM (" + text + ") WHERE ROWNUM<=" + count;
    default: return text + " LIMIT " + count;
    }
}

// Builds a statement that locks the rows of the condition, which may come with or without its
// WHERE. In "KOD IN (SELECT X FROM Y WHERE Z=1)" the only WHERE stands behind the bracket, so one
// is put in front. An empty condition locks the whole table.
std::string LockText(const QString& table, const QString& condition, TDataBaseType kind)
{
    std::string where = condition.trimmed().toStdString();
    // That of a subquery does not count.
    if (!where.empty() && !condition.section('(', 0, 0).contains("WHERE", Qt::CaseInsensitive))
        where = "WHERE " + where;
    if (!where.empty())
        where = ' ' + where;
    const std::string name = table.trimmed().toStdString();
    if (kind == dtMsSQL)
        return "Select Count(*) From " + name + " (UPDLOCK)" + where;
    // This form returns the rows themselves, where the other two return their count.
    if (kind == dtOracle)
        return "Select * From " + name + where + " For Update";
    // The view holds the rows of the branch, and only with the branch the index is used.
    const db::Table* shape = db::CatalogueOf(name);
    // PostgreSQL does not allow FOR UPDATE together with an aggregate, so the rows are locked
    // inside and counted outside.
    return "select count(*) from (select 1 from " + (shape && !shape->view.empty() ? shape->view : name) + where
        + " for update) q";
}
