#include "module/invoice/posting/ledger/posted.h"
#include "module/core/sql/literals.h"

TQuestion<bool> PostedQuestion(const QString& key, bool exact)
{
    const SqlPiece same{exact ? Sql("entegrefkey = %1", key)
                              : Sql("entegrefkey ~>=~ %1 and entegrefkey ~<~ (%1 || chr(1114111))", key)};
    return {Sql("select 1 where exists (select from tblmuhagec where %1 and kayittipi not in (3,5))"
                " or exists (select from tblmuhfis where %1)",
                same),
        [](const CachedRows& rows) { return rows.Found(); }};
}

bool MustTakeBack(const QString& key, bool exact)
{
    return !key.isEmpty() && (NeededSession().Company().MhHesEnt == 'E' || Ask(PostedQuestion(key, exact)));
}

// A group is the history of a record; lines of old vouchers have none, and their key tells what belongs together.
SqlPiece StandsInLedger(const char* line)
{
    return {Sql("(Coalesce(%1.KAYITSEKLI, 'D') <> 'T' And Not Exists (Select From TBLMUHFIS NEXT Where"
                " NEXT.GUID = %1.GUID And Coalesce(NEXT.ISLEMSIRANO, 0) > Coalesce(%1.ISLEMSIRANO, 0))"
                " And (%1.GUID Is Not Null Or Not Exists (Select From TBLMUHFIS NEXT Where NEXT.GUID Is Null And"
                " NEXT.ENTEGREFKEY = %1.ENTEGREFKEY And NEXT.SUBE_KODU = %1.SUBE_KODU"
                " And Coalesce(NEXT.ISLEMSIRANO, 0) > Coalesce(%1.ISLEMSIRANO, 0))))",
        SqlPiece{line})};
}

SqlPiece StandsAmongWaiting(const char* line)
{
    return {Sql("(%1.KAYITTIPI In (1, 2, 4) And Coalesce(%1.KAYITSEKLI, 'D') <> 'T')", SqlPiece{line})};
}

SqlPiece IsPosted(const char* key)
{
    return {Sql("(Exists (Select From TBLMUHAGEC W Where W.ENTEGREFKEY = %1 And %2)"
                " Or Exists (Select From TBLMUHFIS F Where F.ENTEGREFKEY = %1 And %3))",
        SqlPiece{key}, StandsAmongWaiting("W"), StandsInLedger("F"))};
}
