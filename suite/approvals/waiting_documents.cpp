/*
 * Reads the approvals in state 'B' for a user in the session's branch, each with its document if
 * there is one, and serves them in two forms. WaitingDocuments gives a hash keyed by approval
 * number for any user it is asked about. WaitingForUser calls it for the session's user, sorts the
 * keys and turns each entry into a row of open work with a link. Both need a session in force, as
 * branch and user come from it.
 */
#include "suite/approvals/waiting_documents.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/approval/process.h"
#include "module/ui/framework/open_work.h"
#include "module/ui/links/link_actions.h"

QHash<int, TWaitingDocument> WaitingDocuments(int user)
{
    // This piece names W, so it is valid only inside the lateral join below, where W is the
    // approval's row. ONAYNUM > 0 keeps a document without an approval number from matching.
    const auto documents = [](const char* table) {
        return SqlPiece{Sql("Select FATIRS_NO, CARI_KODU, GENELTOPLAM From %1 Where ONAYNUM = W.ONAYNUMARASI And"
                            " ONAYNUM > 0 And SUBE_KODU In (W.SUBE_KODU, -1)",
            SqlPiece{table})};
    };
    QHash<int, TWaitingDocument> waiting;
    TXQuery q;
    // The left joins keep an approval that has no document, with the columns of B and C null.
    // Limit 1 stands for the whole union, so an approval gets one document at most.
    for (q.RecSQL(Sql("Select W.ONAYNUMARASI, W.ILKACIKLAMA, B.*, C.CARI_ISIM From TBLWORKFLOWTRA W"
                      " Left Join Lateral (%3 Union All %4 Union All %5 Limit 1) B On True"
                      " Left Join CASABIT C On C.CARI_KOD = B.CARI_KODU"
                      " Where W.DURUMU = 'B' And W.SUBE_KODU = %1 And W.KULLANICINO In %2",
             NeededSession().Branch(), WFObjProcess::InPlaceOf(user), documents("TBLFATUIRS"), documents("TBLSIPAMAS"),
             documents("TBLTEKLIFMAS")));
         !q.Eof(); q.Next()) {
        const auto text = [&](const char* field) { return q.FieldByName(field).AsString(); };
        // Insert replaces, so of two rows with the same approval number the one read last remains.
        waiting.insert(q.FieldByName("ONAYNUMARASI").AsInteger(),
            {text("ILKACIKLAMA"), text("FATIRS_NO"), (text("CARI_KODU") + ' ' + text("CARI_ISIM")).trimmed(),
                q.FieldByName("GENELTOPLAM").AsFloat()});
    }
    return waiting;
}

// For the main window: the newest last, as their list has them.
static std::vector<TOpenWork> WaitingForUser()
{
    const QHash<int, TWaitingDocument> documents = WaitingDocuments(NeededSession().User());
    QList<int> approvals = documents.keys();
    // A hash has no order of its own; this puts the highest approval number last.
    std::ranges::sort(approvals);
    std::vector<TOpenWork> waiting;
    for (const int approval : approvals) {
        const TWaitingDocument& document = documents[approval];
        // Without a document number the row falls back to the approval's number and description,
        // and its amount stays blank instead of showing a zero.
        const bool named = !document.Number.isEmpty();
        waiting.push_back({.Number = named ? document.Number : QString::number(approval),
            .Customer = named ? document.Customer : document.Description,
            .Amount = named ? FormatNDSValue(document.Amount, 2) : QString(),
            .Link = TKorFormlinkFactory::GetKorLink(ActIsAkisTakip, {})});
    }
    return waiting;
}
static const TOpenWorkSource waitingForUser(WaitingForUser);
