// What waits for the user's approval, for the main window. A document is named by its own number, customer and amount.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/open_work.h"
#include "module/ui/links/link_actions.h"

// One statement finds the approvals in state 'B' that name the session's user himself in the
// session's branch, and each row becomes one piece of open work in the order read.
static std::vector<TOpenWork> WaitingForUser()
{
    constexpr int most = 100;
    // Built once for each of the three document tables. It refers to W of the outer statement and
    // so works only within the lateral join.
    const auto documents = [](const char* table) {
        return SqlPiece{Sql("Select FATIRS_NO, CARI_KODU, GENELTOPLAM From %1 Where ONAYNUM = W.ONAYNUMARASI And"
                            " ONAYNUM > 0 And SUBE_KODU In (W.SUBE_KODU, -1)",
            SqlPiece{table})};
    };
    std::vector<TOpenWork> waiting;
    TXQuery q;
    // Where more than 100 approvals wait, those with the lowest INCKEYNO are shown. The inner
    // Limit 1 keeps an approval from appearing twice when several documents carry its number.
    for (q.RecSQL(Sql("Select W.ONAYNUMARASI, W.ILKACIKLAMA, B.*, C.CARI_ISIM From TBLWORKFLOWTRA W"
                      " Left Join Lateral (%3 Union All %4 Union All %5 Limit 1) B On True"
                      " Left Join CASABIT C On C.CARI_KOD = B.CARI_KODU"
                      " Where W.DURUMU = 'B' And W.SUBE_KODU = %1 And W.KULLANICINO = %2 Order By W.INCKEYNO Limit %6",
             NeededSession().Branch(), NeededSession().User(), documents("TBLFATUIRS"), documents("TBLSIPAMAS"),
             documents("TBLTEKLIFMAS"), most));
         !q.Eof(); q.Next()) {
        const auto text = [&](const char* field) { return q.FieldByName(field).AsString(); };
        // The reference holds only for this pass, since the next emplace_back may move the
        // vector's elements.
        TOpenWork& work = waiting.emplace_back(TOpenWork{.Link = TKorFormlinkFactory::GetKorLink(ActIsAkisTakip, {})});
        // No document was found: the approval's own number and description stand in, and the
        // amount is left unset.
        if (text("FATIRS_NO").isEmpty()) {
            work.Number = text("ONAYNUMARASI");
            work.Customer = text("ILKACIKLAMA");
            continue;
        }
        work.Number = text("FATIRS_NO");
        // A customer without a name leaves just the code: "C1" and nothing give "C1 ", trimmed to
        // "C1".
        work.Customer = (text("CARI_KODU") + ' ' + text("CARI_ISIM")).trimmed();
        work.Amount = FormatNDSValue(q.FieldByName("GENELTOPLAM").AsFloat(), 2);
    }
    return waiting;
}
static const TOpenWorkSource waitingForUser(WaitingForUser);
