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
