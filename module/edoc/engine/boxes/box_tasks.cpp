// The scheduled queries of the boxes: 8 of e-invoices, 26 of e-waybills. Whichever box recorded the task, both are
// asked.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/boxes/envelope_box.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/base/errors.h"

// Asks both boxes of one kind of document and returns the counts, which are empty if nothing was
// sent or received. The sent box is only checked for states; the received box is also downloaded.
static QString QueryBoxes(const TSchedulerTask& task, bool waybills)
{
    // A date that is missing or cannot be parsed becomes today, so a task without dates asks about
    // today alone.
    const auto day = [&](const char* key) { return ParseDate(task.SETTINGS.Value(key)).value_or(Today()); };
    TBoxQuery query{.What = TBoxQuery::Check,
        .From = day("EBelge.BasTarih"),
        .To = day("EBelge.BitTarih"),
        .AllBranches = task.SETTINGS.Value("EBelge.TumSubeler").compare("true", Qt::CaseInsensitive) == 0};
    TExchangeResult result = TEnvelopeBoxRules{boxSent, waybills}.Query(query);
    query.What = TBoxQuery::CheckAndDownload;
    result += TEnvelopeBoxRules{boxReceived, waybills}.Query(query);
    const QString counts = result.Sent + result.Received ? result.Counts() : QString();
    // Problems turn the whole run into a warning, but what was exchanged before stays done, so its
    // counts go in front. Without counts, trimmed() removes the leading line break.
    if (!result.Problems.isEmpty())
        RaiseWarning((counts + '\n' + result.Problems.join('\n')).trimmed());
    return counts;
}

static const TPredefinedJob invoiceBoxes(
    8, 31116, {1, 112}, [](const TSchedulerTask& task, const QDateTime&) { return QueryBoxes(task, false); },
    TPredefinedJob::DatesMove);
static const TPredefinedJob waybillBoxes(
    26, 31117, {1, 129}, [](const TSchedulerTask& task, const QDateTime&) { return QueryBoxes(task, true); },
    TPredefinedJob::DatesMove);
