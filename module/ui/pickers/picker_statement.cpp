/*
 * Turns a list's definition and the user's searches into one SELECT for SQL Server, Oracle or
 * PostgreSQL. PickerStatement takes columns, conditions and sorting from the searches, puts them
 * around what Source makes of the definition's own SQL and adds the row limit in the form the
 * database knows. Conditions therefore name columns of the inner result, without table prefixes.
 * Nothing is kept between calls; a definition that cannot be used raises a warning while the text
 * is built.
 */
#include "module/ui/pickers/picker_statement.h"
#include "module/core/format/calendar.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/plain_condition.h"
#include "module/data/dataset/statement.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"
#include <QRegularExpression>

static bool IsNumberColumn(const TKolonType& kolon)  // also types that only definitions know: currency, BCD, byte
{
    return IsNumericFieldType(kolon.SahaTipi) || kolon.SahaTipi == 7 || kolon.SahaTipi == 8 || kolon.SahaTipi == 44;
}

static bool IsName(const QString& text)
{
    static const QRegularExpression name("^[A-Za-z_]\\w*(\\.[A-Za-z_]\\w*){0,2}$");
    return name.match(text).hasMatch();
}

// The column as the statement around the definition's own sees it.
static QString Column(const TKolonType& kolon)
{
    // The prefix is cut because the inner query's tables are not visible from outside: Distinct
    // S.STOK_KODU becomes STOK_KODU. What is left must be a name, or the definition is refused.
    const QString name = kolon.FieldName().section('.', -1);
    if (!IsName(name))
        RaiseWarning(GetModuleMessageText(-9341).replace("%1", kolon.Adi));
    return name;
}

static QString AsText(const TKolonType& kolon, TDataBaseType kind)
{
    const bool lob = kolon.SahaTipi == ftBlob || kolon.SahaTipi == ftMemo;
    return !lob ? Column(kolon)
                : "CAST(" + Column(kolon)
            + (kind == dtMsSQL         ? " AS VARCHAR(MAX))"
                    : kind == dtOracle ? " AS VARCHAR2(4000))"
                                       : " AS TEXT)");
}

static QString TextCondition(const TRehberArama& search, TDataBaseType kind)
{
    const QString column = AsText(*search.kolon, kind), text = search.text;
    // The N makes the literal Unicode; without it SQL Server turns the text into the code page of
    // the database and loses letters missing there.
    const QString mark =
        kind == dtMsSQL && search.kolon->FieldName().startsWith("UNICODE_", Qt::CaseInsensitive) ? "N" : "";
    const bool own = kind == dtPostgreSQL, pattern = text.contains('%');
    switch (search.type) {
    case fsearchExact:
        return own ? column + " ~ " + QuotedSQLStr('^' + SearchPattern(text) + '$')
                   : column + " = " + mark + QuotedSQLStr(text);
    case fsearchBeginWith:
        return own ? column + " ~ " + QuotedSQLStr('^' + SearchPattern(text))
                   : column + " LIKE " + mark + QuotedSQLStr(text + '%');
    case fsearchGreater: return column + " >= " + mark + QuotedSQLStr(text);
    case fsearchLike: break;
    }
    // A % typed by the user makes the text his own pattern; otherwise it is looked for anywhere in
    // the column.
    if (own)
        return pattern ? SQLLike(column, text, kind) : column + " ~ " + QuotedSQLStr(SearchPattern(text));
    return column + " LIKE " + mark + QuotedSQLStr(pattern ? text : '%' + text + '%');
}

QString SearchCondition(const TRehberArama& search, TDataBaseType kind)
{
    const TKolonType& kolon = *search.kolon;
    if (search.text.trimmed().isEmpty())
        return {};
    // The search type is not looked at here. 12.2023 finds the days of that month because the
    // column is compared as dd.MM.yyyy, so the typed text must follow the same order.
    if (IsDateFieldType(kolon.SahaTipi)) {  // any part of the date as people read it
        const QString shown = IsFarsiCalendarActive()
            ? (kind == dtMsSQL ? "dbo." : "") + ("CONVERTTOSHAMSIVARCHAR(" + Column(kolon) + ", 'dd.MM.yyyy')")
            : kind == dtMsSQL ? "CONVERT(VARCHAR, " + Column(kolon) + ", 104)"
                              : "TO_CHAR(" + Column(kolon) + ", 'DD.MM.YYYY')";
        return shown + " LIKE " + QuotedSQLStr('%' + search.text.trimmed() + '%');
    }
    if (!IsNumberColumn(kolon))
        return TextCondition(search, kind);
    // Text that is no number gives no condition, so the list stays unrestricted instead of
    // failing. 1.234,5 goes into the statement as 1234.5.
    if (!IsFloatText(search.text))  // a sign without digits yet
        return {};
    return Column(kolon) + (search.type == fsearchExact ? " = " : " >= ") + FloatToSQLStr(TextToFloat(search.text));
}

QString WordsCondition(const std::vector<const TKolonType*>& columns, const QString& words, TDataBaseType kind)
{
    QStringList texts;
    for (const TKolonType* kolon : columns)
        if (!IsNumberColumn(*kolon) && !IsDateFieldType(kolon->SahaTipi))
            texts += AsText(*kolon, kind);
    QStringList conditions;
    for (const QString& word : words.simplified().split(' ', Qt::SkipEmptyParts)) {
        if (kind == dtPostgreSQL) {
            // CONCAT_WS passes over nulls, so an empty column does not hide the row, and the blank
            // between columns keeps a word from matching across two of them.
            const QString all = "CONCAT_WS(' ', " + texts.join(", ") + ')';
            // In the LIKE branch the backslash is doubled first; done last, it would double those
            // put before % and _ as well.
            if (std::any_of(word.begin(), word.end(), [](QChar c) { return c.isLetter(); }))
                conditions += all + " ~ " + QuotedSQLStr(SearchPattern(word));
            else  // without letters it is found much faster, so it goes first
                conditions.prepend(all + " LIKE "
                    + QuotedSQLStr(
                        '%' + QString(word).replace('\\', "\\\\").replace('%', "\\%").replace('_', "\\_") + '%'));
            continue;
        }
        // Each word may stand in another column, but all words must be found. The brackets are
        // needed because AND binds tighter than OR.
        QStringList one;
        for (const QString& text : texts)
            one += text + " LIKE " + QuotedSQLStr('%' + word + '%');
        conditions += '(' + one.join(" OR ") + ')';
    }
    return texts.isEmpty() ? QString() : conditions.join(" AND ");
}

// What stands after FROM in the statement around it.
static QString Source(const TRehberType& rehber, const QString& columns)
{
    const QString from = QueryParse(rehber.SQL, clFrom).text;
    if (from.isEmpty())
        RaiseWarning(GetModuleMessageText(-9340));
    if (!rehber.FromText) {  // written by a form of the program
        // The ORDER BY is cut off since SQL Server refuses it in a subquery without TOP. The line
        // break keeps a closing -- comment from swallowing the bracket.
        const int order = QueryParse(rehber.SQL, clOrder).position;
        return '(' + (order < 0 ? rehber.SQL : rehber.SQL.left(order)) + "\n) R";
    }
    const QString where = QueryParse(rehber.SQL, clWhere).text;
    const auto isName = [](const QString& name) { return IsName(name); };
    // FROM must be one bare name, so A, B and (SELECT 1) Q fail IsName. The definition's select
    // list is not examined because it is not used: the columns are named by the caller.
    const bool plain = QueryParse(rehber.SQL, clSelect).position >= 0 && IsName(from) && !from.contains('.')
        && !from.startsWith("pg_", Qt::CaseInsensitive) && (where.isEmpty() || IsPlainCondition(where, isName))
        && QueryParse(rehber.SQL, clGroup).position < 0 && QueryParse(rehber.SQL, clHaving).position < 0;
    if (!plain)
        RaiseWarning(GetModuleMessageText(-9341).replace("%1", rehber.SQL.trimmed()));
    const bool distinct = rehber.Kolonlar.Kolon[0].Adi.trimmed().startsWith("Distinct ", Qt::CaseInsensitive);
    // The definition's WHERE stays in its own subquery, so an OR in it cannot mix with the
    // conditions that PickerStatement joins by AND.
    return where.isEmpty() && !distinct
        ? from
        : QString("(SELECT %1%2 FROM ").arg(distinct ? "DISTINCT " : "", columns) + from
            + (where.isEmpty() ? QString() : " WHERE " + where) + ") R";
}

QString PickerStatement(const TRehberType& rehber, const std::vector<TRehberArama>& searches, const QString& words,
    int most, TDataBaseType kind)
{
    QStringList columns, conditions, order;
    std::vector<const TKolonType*> searched;
    // The select list comes from here, so a column without text or sorting still needs its entry.
    // Of two entries with the same name the first is selected, while both add their condition and
    // sorting.
    for (const TRehberArama& search : searches) {
        const QString column = Column(*search.kolon);
        if (!columns.contains(column, Qt::CaseInsensitive))
            columns += column;
        if (search.kolon->Arama)
            searched.push_back(search.kolon);
        conditions += SearchCondition(search, kind);
        if (search.sort)
            order += column + (search.sort == fsrtAsc ? " ASC" : " DESC");
    }
    conditions += WordsCondition(searched, words, kind);
    conditions.removeAll(QString());
    if (columns.isEmpty())
        RaiseWarning(GetModuleMessageText(-9340));
    QString sql = "SELECT " + (most && kind == dtMsSQL ? QString("TOP %1 ").arg(most) : QString()) + columns.join(", ")
        + " FROM " + Source(rehber, columns.join(", "));
    if (!conditions.isEmpty())
        sql += " WHERE " + conditions.join(" AND ");
    if (!order.isEmpty())
        sql += " ORDER BY " + order.join(", ");
    if (most && kind == dtPostgreSQL)
        sql += QString(" LIMIT %1").arg(most);
    // Oracle numbers rows before it sorts them, so the limit stands around the sorted statement;
    // beside ORDER BY it would cut off arbitrary rows.
    if (most && kind == dtOracle)
        sql = "SELECT * FROM (" + sql + ") WHERE ROWNUM <= " + QString::number(most);
    return sql;
}

void CheckPicker(const TRehberType& rehber)
{
    std::vector<TRehberArama> all;
    for (const TKolonType& kolon : rehber.Kolonlar.Kolon)
        all.push_back({&kolon});
    // Searches without text still take each column name and the SQL through their checks, and the
    // database kind has no part in what raises.
    PickerStatement(rehber, all, {}, 0, dtPostgreSQL);
}
