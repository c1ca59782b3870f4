/*
 * Reads and advances the number counters that each kind of paper has per branch. Every access goes
 * through ReadNumberRow, which raises the warning if the branch has no row. CekSenetNumaralari and
 * CekSenetSerisi merely look, while TakeNumber locks the row, hands out the stored number and
 * writes its successor.
 */
#include "module/banking/rules/cheques/numbers.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

// Module 9 gives TBLMCEKNO; a module that is none of the four kinds falls back to TBLBSENNO.
static SqlPiece NumberTable(int mdl)
{
    const QString kind = CekSenetTabloAdi(mdl);
    return {"TBL" + (kind.isEmpty() ? "BSEN" : kind) + "NO"};
}

[[noreturn]] static void RaiseNoNumbers(int mdl) { RaiseWarning(GetModuleMessageText(937, mdl)); }

static void ReadNumberRow(TXQuery& q, int mdl, const char* columns, const char* lock = "")
{
    if (!q.RecSQL(Sql("Select %1 From %2 Where SUBE_KODU = %3 %4", SqlPiece{columns}, NumberTable(mdl),
            NeededSession().Branch(), SqlPiece{lock})))
        RaiseNoNumbers(mdl);
}

TCekSenetNumaralari CekSenetNumaralari(int mdl)
{
    TXQuery q;
    ReadNumberRow(q, mdl, "SIRA_NO, ALB_NO, VERB_NO");
    return {q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsString()};
}

static QString TakeNumber(int mdl, const char* column)
{
    // The locking Select and the Update must share one transaction, or the lock would be gone
    // before the new number is written.
    db::JoinedTransaction transaction(Database());
    TXQuery q;
    ReadNumberRow(q, mdl, (QByteArray("SERI, ") + column).constData(), "For Update");
    const QString series = q.Fields(0).AsString(), number = q.Fields(1).AsString();
    bool isNumber = false;
    // With series A, "A00000000000041" is handed out and "A00000000000042" stored. The old letter
    // is skipped here, so a changed SERI shows from the following number on.
    const qlonglong next = number.mid(1, 14).toLongLong(&isNumber) + 1;
    if (series.isEmpty() || !isNumber)
        RaiseNoNumbers(mdl);
    TXQuery().Execute(Sql("Update %1 Set %2 = %3 Where SUBE_KODU = %4", NumberTable(mdl), SqlPiece{column},
        series + QString::number(next).rightJustified(14, '0'), NeededSession().Branch()));
    transaction.commit();
    return number;
}

QString SiradakiCekNo(int mdl) { return TakeNumber(mdl, "SIRA_NO"); }
QString SiradakiBordroNo(int mdl) { return TakeNumber(mdl, "ALB_NO"); }

QString CekSenetSerisi(int mdl)
{
    TXQuery q;
    ReadNumberRow(q, mdl, "SERI");
    return q.Fields(0).AsString();
}
