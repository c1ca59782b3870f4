/*
 * Builds the conditions and questions that tell whether a record has lines in the ledger
 * (TBLMUHFIS) or waiting for it (TBLMUHAGEC). The pieces nest: IsPosted joins the tests for both
 * tables, and StandsInLedger includes ReversalWaits.
 */
#include "module/invoice/posting/ledger/posted.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"

static SqlPiece HasKey(const QString& line, const SqlPiece& key, bool exact)
{
    const SqlPiece column{line + "ENTEGREFKEY"};
    // The beginning of a key is tested as a range in character order, up to the highest code
    // point: AB finds AB and AB7, but not AC.
    return {exact ? Sql("%1 = %2", column, key) : Sql("%1 ~>=~ %2 And %1 ~<~ (%2 || Chr(1114111))", column, key)};
}

TQuestion<bool> PostedQuestion(const QString& key, bool exact)
{
    // Replaced rows and messages do not count, but any ledger line does, even a reversed one.
    // IsPosted is stricter.
    const SqlPiece same = HasKey("", {QuotedSQLStr(key)}, exact);
    return {Sql("select 1 where exists (select from tblmuhagec where %1 and kayittipi not in (3,5))"
                " or exists (select from tblmuhfis where %1)",
                same),
        [](const CachedRows& rows) { return rows.Found(); }};
}

QDateTime PostedDay(const QString& key)
{
    // max over no rows is null, which gives the invalid date.
    const CachedRows day(Database().run(
        Sql("select max(tarih) as day from (select tarih from tblmuhfis f where entegrefkey=%1 and %2 union all select "
            "tarih from tblmuhagec w where entegrefkey=%1 and %3) posted",
            key, StandsInLedger("f"), StandsAmongWaiting("w"))
            .toStdString()));
    return day.Date("day");
}

bool MustTakeBack(const QString& key, bool exact)
{
    // The database is asked only when the key is not empty and the company does not post.
    return !key.isEmpty() && (NeededSession().Company().MhHesEnt == 'E' || Ask(PostedQuestion(key, exact)));
}

SqlPiece ReversalWaits(const char* line)
{
    // Lines without a GUID never match, since null equals nothing.
    return {Sql("Exists (Select From TBLMUHAGEC R Where R.ENTEGREFKEY = %1.ENTEGREFKEY And R.GUID = %1.GUID And"
                " R.KAYITSEKLI = 'T' And R.KAYITTIPI In (1, 2, 4) And R.ISLEMSIRANO > Coalesce(%1.ISLEMSIRANO, 0))",
        SqlPiece{line})};
}

// A group is the history of a record; lines of old vouchers have none, and their key tells what belongs together. The
// reversal of a line may wait for the ledger.
SqlPiece StandsInLedger(const char* line)
{
    // With numbers 1 (D), 2 (T) and 3 (D) in a group only 3 stands; with 1 and 2 alone, nothing
    // does.
    return {Sql("(Coalesce(%1.KAYITSEKLI, 'D') <> 'T' And Not Exists (Select From TBLMUHFIS NEXT Where"
                " NEXT.GUID = %1.GUID And Coalesce(NEXT.ISLEMSIRANO, 0) > Coalesce(%1.ISLEMSIRANO, 0))"
                " And (%1.GUID Is Not Null Or Not Exists (Select From TBLMUHFIS NEXT Where NEXT.GUID Is Null And"
                " NEXT.ENTEGREFKEY = %1.ENTEGREFKEY And NEXT.SUBE_KODU = %1.SUBE_KODU"
                " And Coalesce(NEXT.ISLEMSIRANO, 0) > Coalesce(%1.ISLEMSIRANO, 0))) And Not %2)",
        SqlPiece{line}, ReversalWaits(line))};
}

SqlPiece StandsAmongWaiting(const char* line)
{
    return {Sql("(%1.KAYITTIPI In (1, 2, 4) And Coalesce(%1.KAYITSEKLI, 'D') <> 'T')", SqlPiece{line})};
}

SqlPiece IsPosted(const char* key, bool exact)
{
    // key goes into the statement as it is, so it must be a column or a literal already quoted.
    const SqlPiece value{QString::fromUtf8(key)};
    return {
        Sql("(Exists (Select From TBLMUHAGEC W Where %1 And %2) Or Exists (Select From TBLMUHFIS F Where %3 And %4))",
            HasKey("W.", value, exact), StandsAmongWaiting("W"), HasKey("F.", value, exact), StandsInLedger("F"))};
}

TQuestion<bool> PostedElsewhereQuestion(const QString& key, const QStringList& accounts)
{
    // True if a posted record lacks one of the accounts: posted on 100 and 600, the list 100, 601
    // gives true. Empty accounts are passed over, but the list itself needs an entry, as Values
    // must have a row.
    QStringList quoted;
    for (const QString& account : accounts)
        quoted += '(' + QuotedSQLStr(account) + ')';
    return {
        Sql("Select 1 From (Values %1) T (ACCOUNT) Where T.ACCOUNT > '' And %2 And Not Exists (Select From TBLMUHAGEC"
            " W Where W.ENTEGREFKEY = %3 And W.HESKOD = T.ACCOUNT And %4) And Not Exists (Select From TBLMUHFIS F"
            " Where F.ENTEGREFKEY = %3 And F.HES_KOD = T.ACCOUNT And %5) Limit 1",
            SqlPiece{quoted.join(',')}, IsPosted(QuotedSQLStr(key).toUtf8()), key, StandsAmongWaiting("W"),
            StandsInLedger("F")),
        [](const CachedRows& rows) { return rows.Found(); }};
}
