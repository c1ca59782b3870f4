#include "module/edoc/engine/records/source_state.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/invoice/document/header_record.h"
#include "platform/base/errors.h"

static QString Unapproved(const QString& number) { return Msg(31977, "%1 is not approved yet").arg(number); }

void NeedApproved(const TUstBilgiler& document)
{
    if (!IsApproved(document.OnayTipi))
        RaiseWarning(Unapproved(document.FatIrs_No));
}

// Drafts of other programs' rows have no such document, older ones do not know when it was saved.
SqlPiece SourceState()
{
    const QString columns = "sube_kodu, ftirsip, fatirs_no, onaytipi, duzeltmetarihi, kayittarihi";
    return {QString("(select max(case when not (%1) then 'W' when e.kaynakzamani <> coalesce(s.duzeltmetarihi, "
                    "s.kayittarihi) then 'C' end) from (select %2 from tblfatuirs union all select %2 from "
                    "tblproformamas) s where (s.sube_kodu, s.ftirsip, s.fatirs_no) = (e.sube_kodu, e.ftirsip, "
                    "e.fatirs_no)) source_state")
                .arg(Approved("s").text, columns)};
}

QString ObjectionToSource(const QString& number, const QString& state)
{
    return state == "W" ? Unapproved(number)
        : state == "C"  ? Msg(31978, "%1 was corrected after its draft was made").arg(number)
                        : QString();
}
