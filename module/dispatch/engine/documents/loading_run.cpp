/*
 * Splits the marked loading lines into groups and makes a document of each.
 * MakeDocumentsOfLoadings chooses the transaction, and TDocumentMaker locks, reads and saves one
 * group at a time. The maker carries the last number from one document to the next and holds back
 * the saved ones until Announce, which has to follow the commit of a transaction opened here. A
 * group that yields no document uses up no number, and its lines count as left out.
 */
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/core/settings/declared_params.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/core/sql/literals.h"
#include "module/dispatch/engine/documents/loading_document.h"
#include "module/dispatch/engine/source_lines.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "platform/base/errors.h"

static const TSpecialParam loadingKeepsCondition{
    "SEVKYUKLEME", "KOSULGUNCELLEME", 44330, "Documents of a loading keep the terms of the order, and take no"};

bool RenewsConditionsOfLoadings(QChar Kosul_Uygula) { return Kosul_Uygula == 'E' && !loadingKeepsCondition.IsOn(); }

static void LockLoadingLines(const std::vector<int>& keys)
{
    // The rows are locked in the order of their keys, so two runs that share lines wait for each
    // other instead of ending in a deadlock. The locks last until the transaction ends. Lines
    // whose IRSFLAG is no longer 0 are not locked.
    TXQuery().RecSQL(Sql("Select INCKEYNO From TBLSEVKTRA Where INCKEYNO In %1 And IRSFLAG = 0 Order By INCKEYNO"
                         " For No Key Update",
        SqlPiece{KeyList(keys)}));
}

namespace {
class TDocumentMaker {
public:
    TDocumentMaker(const TLoadingRun& run, const std::function<void(TGnlFat&)>& saved)
        : run(run), saved(saved), prm(GetFatParam(run.kind))
    {}
    void Make(const std::vector<int>& keys);  // inside a transaction
    void Announce();                          // after its commit
    int documents = 0, lines = 0;

private:
    QString NextNumber() const;
    const TLoadingRun& run;
    const std::function<void(TGnlFat&)>& saved;
    const PARAM prm;
    QString lastNumber;
    std::vector<std::unique_ptr<TLoadingDocument>> uncommitted;  // their mails go out with the commit
};
}

QString TDocumentMaker::NextNumber() const
{
    // Only a successful save sets lastNumber. If the first group gives no document, the next one
    // still gets run.number.
    if (lastNumber.isEmpty())
        return PaddedNumber(run.number);
    const TGnlFatNo next = NextFaturaNo(run.kind, prm.FATURADA_SERI_VARMI == 'E' ? lastNumber.front() : QChar('0'));
    return run.eWaybill ? InOwnSeries(prm, run.kind, true, next) : next;
}

void TDocumentMaker::Make(const std::vector<int>& keys)
{
    LockLoadingLines(keys);
    auto document = std::make_unique<TLoadingDocument>(run, prm);
    if (!document->Read(keys) || !document->Save(NextNumber()))
        return;
    lastNumber = document->Fat.Ust.FatIrs_No;
    lines += document->Fat.FGnlKalemler.KalemAdedi();
    uncommitted.push_back(std::move(document));
}

void TDocumentMaker::Announce()
{
    // The list is emptied before the first call, so a second Announce reports nothing twice.
    for (const auto& document : std::exchange(uncommitted, {})) {
        documents++;
        if (saved)
            saved(document->Fat);
    }
}

static const TSpecialParam loadingAllOrNothing{
    "SEVKYUKLEME", "TRANS_TUM_BELGE", 44334, "The documents of a loading are saved together, or none of them."};

TLoadingResult MakeDocumentsOfLoadings(
    const std::vector<int>& keys, const TLoadingRun& run, const std::function<void(TGnlFat&)>& saved)
{
    for (const QDateTime& day : {run.date, run.postingDate})
        if (IsTransfer(run.kind) && !CheckUserRight(1, 11, poRecord, {}, {}, day, nullptr))
            RaiseWarning(Msg(32500, "You may not enter transfers."));
    TDocumentBreaks breaks = run.breaks;
    breaks.anyCustomer = run.kind == afLokalDepo;
    breaks.withoutExports = run.kind == afSFat;
    breaks.discountKinds = !IsTransfer(run.kind);
    breaks.paymentPlan = !IsTransfer(run.kind) && run.paymentCode.isEmpty();
    const std::vector<std::vector<int>> groups = GroupLoadedLines(keys, breaks);

    TDocumentMaker maker(run, saved);
    std::optional<db::Transaction> whole;
    if (loadingAllOrNothing.IsOn() && !Database().inTransaction()) {
        // Such a run holds the totals of many documents, in no order: two of them must take turns.
        whole.emplace(Database());
        Database().run("select pg_advisory_xact_lock(hashtext(current_schema() || ' loading runs'))");
        // Takes the lines of all groups before the first document is made. Make locks its own
        // again, which costs no waiting within the same transaction.
        LockLoadingLines(keys);
    }
    // With `whole` open, the first branch is taken for all groups, and nothing is announced before
    // the commit below.
    for (const std::vector<int>& group : groups)
        if (Database().inTransaction())
            maker.Make(group);
        else {
            db::Transaction one(Database());
            maker.Make(group);
            one.commit();
            maker.Announce();
        }
    if (whole)
        whole->commit();
    maker.Announce();
    // With 10 keys and 8 lines in saved documents, 2 are left out.
    return {.documents = maker.documents, .linesLeftOut = int(keys.size()) - maker.lines};
}
