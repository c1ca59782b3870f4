/*
 * Moves e-documents to another branch by rewriting the branch code on the envelope, its documents
 * and their master rows. MoveToBranch opens the transaction and reads the target branch;
 * MoveEnvelopes locks, checks and updates. A warning raised on the way leaves nothing moved.
 * E-archive invoices take a short path with a single update.
 */
#include "module/edoc/engine/boxes/branch_change.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/key_list.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"

// Each receiver's number is compared after trimming, and the first one that differs stops the
// move. A branch without a number is refused at once.
static void CheckTaxNumber(const CachedRows& envelopes, const QString& ofBranch)
{
    if (ofBranch.isEmpty())
        RaiseWarning(Msg(5388, "The branch has no tax number."));
    for (int row = 0; row < envelopes.RowCount(); ++row)
        if (envelopes.Text("alicivno", row).trimmed() != ofBranch)
            RaiseWarning(Msg(5389, "The branch has another tax number than the receiver of") + ' '
                + envelopes.Text("zarfid", row));
}

static const TSpecialParam branchChecksTaxNumber{
    "EFATURA", "SUBEVERGINO", 43909, "A received e-document can only go to a branch with the tax"};

static void MoveEnvelopes(const QString& keys, size_t count, TMoved what, int branch, const QString& taxNumber)
{
    const bool waybills = what == TMoved::SentWaybills || what == TMoved::ReceivedWaybills;
    const bool received = what == TMoved::ReceivedInvoices || what == TMoved::ReceivedWaybills;
    // The rows stay locked until the transaction ends, in key order, so that two moves of the same
    // envelopes wait for each other and do not deadlock here. The keys must be distinct: 5 and 5
    // find one row for a count of two, and the move is refused.
    const CachedRows envelopes = edoc::Read(
        "select zarfid, alicivno from tblefatzarf where inckeyno in " + keys + " order by inckeyno for update");
    if (size_t(envelopes.RowCount()) != count)
        RaiseWarning(Msg(31351, "The envelope is not there any more."));
    if (received && branchChecksTaxNumber.IsOn())
        CheckTaxNumber(envelopes, taxNumber);

    // This text completes "e.zarfid in" below and relies on the alias e for tblefatura. An ftirsip
    // of 2 or 4 means received, so documents of the other direction stay where they are even if
    // they share the envelope id.
    const QString documents = QString("(select zarfid from tblefatzarf where inckeyno in %1) and (e.ftirsip in "
                                      "('2', '4')) = %2")
                                  .arg(keys, received ? "true" : "false");
    edoc::Run("update tblefatzarf set sube_kodu = $1 where inckeyno in " + keys, {branch});
    edoc::Run("update tblefatura e set sube_kodu = $1 where e.zarfid in " + documents, {branch});
    // The master rows are found through efatinckeyno, the key of the document in tblefatura.
    edoc::Run(
        QString("update %1 m set sube_kodu = $1 from tblefatura e where m.efatinckeyno = e.inckeyno and e.zarfid in ")
                .arg(waybills ? "tbleirsmas" : "tblefatmas")
            + documents,
        {branch});
    // The log entry below is written for invoices alone.
    if (waybills)
        return;
    QStringList ids;
    for (int row = 0; row < envelopes.RowCount(); ++row)
        ids << envelopes.Text("zarfid", row);
    edoc::Log(edoc::lkInvoice, Msg(5387, "%1 moved envelopes to another branch").arg(edoc::UserName(), ids.join(", ")));
}

void MoveToBranch(const std::vector<int>& keys, TMoved what, int branch)
{
    edoc::Atomically([&] {
        // The tax number of the branch is vno, or tcno where vno is empty.
        const CachedRows target = edoc::Read(
            "select trim(coalesce(nullif(vno, ''), tcno)) taxnumber from tblsubeler where sube_kodu = $1", {branch});
        if (!target.Found())
            RaiseWarning(Msg(31115, "There is no branch %1.").arg(branch));
        // E-archive keys belong to another table and have no envelope, so neither the count nor
        // the tax number is checked for them.
        if (what == TMoved::EArchive)
            edoc::Run("update tblearsiv set sube_kodu = $1 where inckeyno in " + KeyList(keys), {branch});
        else
            MoveEnvelopes(KeyList(keys), keys.size(), what, branch, target.Text("taxnumber"));
    });
}
