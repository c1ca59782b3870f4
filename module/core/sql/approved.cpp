/*
 * Lets approved documents through, as an SQL condition or for a letter already read; without
 * DeskhubVarmi everything passes.
 */
#include "module/core/sql/approved.h"
#include "module/core/session/session.h"

SqlPiece Approved(const char* row)
{
    const QString column = (row ? QString(row) + '.' : QString()) + "ONAYTIPI";
    return {NeededSession().State().DeskhubVarmi ? "Coalesce(" + column + ",'A') = 'A'" : "1 = 1"};
}

bool IsApproved(QChar approval) { return approval <= ' ' || approval == 'A' || !NeededSession().State().DeskhubVarmi; }
