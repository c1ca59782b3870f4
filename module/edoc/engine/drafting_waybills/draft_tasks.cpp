/*
 * Stores the parameters of a bulk run in a scheduled task and restores them when the task runs.
 * DraftTask writes and ParamsOfDraftTask reads, both by the names in kAskedFields, so a value
 * returns to the member it came from. MakeDrafts, the function behind the three jobs at the end,
 * restores the parameters and hands them to TDraftRun. The TextOf and Read overloads must stay a
 * pair for each type in the map.
 */
#include "module/edoc/engine/drafting_waybills/draft_tasks.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/drafting/draft_run.h"
#include "module/edoc/engine/drafting_waybills/waybill_candidates.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/base/errors.h"
#include <variant>

// ---- What a task holds

using P = TBatchEDocParams;

// Its design and its currency are chosen in the task itself.
static const std::map<QString,
    std::variant<bool P::*, QString P::*, QDateTime P::*, TEFatBelgeTip P::*, TEIrsFlag P::*>>
    kAskedFields{{"ApiAratabloMu", &P::ApiAratabloMu}, {"EFatBelgeTip", &P::EFatBelgeTip},
        {"DisTicaretModulunden", &P::DisTicaretModulunden}, {"EIrsBelgeTip", &P::EIrsBelgeTip},
        {"FaturalanmisIrsaliyeler", &P::FaturalanmisIrsaliyeler}, {"GonderimSekliEPosta", &P::GonderimSekliEPosta},
        {"InternetTipliFatura", &P::InternetTipliFatura}, {"BasBelgeNo", &P::BasBelgeNo},
        {"BitBelgeNo", &P::BitBelgeNo}, {"BasTarihi", &P::BasTarihi}, {"BitTarihi", &P::BitTarihi},
        {"BasCariKod", &P::BasCariKod}, {"BitCariKod", &P::BitCariKod}, {"BasProjeKodu", &P::BasProjeKodu},
        {"BitProjeKodu", &P::BitProjeKodu}, {"SubelerDahil", &P::SubelerDahil},
        {"SatirdaIskDikkatAlma", &P::SatirdaIskDikkatAlma}, {"SiparisBas", &P::SiparisBas},
        {"FiyatBilgiBas", &P::FiyatBilgiBas}, {"BedelsizIhracat", &P::BedelsizIhracat},
        {"KalemlerKumule", &P::KalemlerKumule}, {"TeslimCari", &P::TeslimCari}};

// Matches the "True" that TextOf writes, in any case; other text, the empty one included, counts
// as false.
static bool IsTrue(const QString& text) { return text.compare("true", Qt::CaseInsensitive) == 0; }

static int NumberIn(const QString& text, int least, int most)
{
    // Raises a warning instead of letting a bad number be cast to an enum. For EFatBelgeTip 0 to 2
    // pass, while "3", "x" and an empty text are refused.
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (!isNumber || number < least || number > most)
        RaiseWarning(Msg(31900, "The task has a value that it cannot have:") + ' ' + text);
    return number;
}

static QString TextOf(bool value) { return value ? "True" : "False"; }
static QString TextOf(const QString& value) { return value; }
static QString TextOf(const QDateTime& value) { return TaskDateText(value); }
// Takes the enums; for bool, QString and QDateTime the plain overloads above are the better match.
template <class E> static QString TextOf(E value) { return QString::number(int(value)); }

static void Read(const QString& text, bool& value) { value = IsTrue(text); }
static void Read(const QString& text, QString& value) { value = text.trimmed(); }
// A text that is no date becomes an empty QDateTime, which as a bound does not bind.
static void Read(const QString& text, QDateTime& value) { value = ParseDate(text).value_or(QDateTime()); }
static void Read(const QString& text, TEFatBelgeTip& value) { value = TEFatBelgeTip(NumberIn(text, 0, efIhracat)); }
static void Read(const QString& text, TEIrsFlag& value) { value = TEIrsFlag(NumberIn(text, 0, eiIhracat)); }

// The codes and captions are repeated in the jobs at the end and have to agree with them: a task
// is stored under the code here and run by the job with that code.
static constexpr struct {
    TEBelge type;
    int code, caption;
} kTasks[] = {{ebEArsiv, 29, 31902}, {ebEFatura, 31, 31903}, {ebEIrsaliye, 33, 31904}};

// All that follows the first dot: "X.BasTarihi" gives "BasTarihi". A key without a dot gives an
// empty name, which matches no field.
static QString NameOf(const TScheduleTaskParam& param) { return param.KEY.section('.', 1); }

TSchedulerTask DraftTask(const TBatchEDocParams& params)
{
    // The result is used without a check, so EDocType must have a row in kTasks.
    const auto& kind = *std::ranges::find(kTasks, params.EDocType, [](const auto& row) { return row.type; });
    TSchedulerTask task = TSchedulerTask::Predefined(kind.code, InvoiceText(kind.caption));
    // The defaults come first because the loop fills in existing parameters and adds none. Those
    // outside of kAskedFields, such as DizaynNo, keep their default.
    TScheduleTaskSettings::SetDefaultParams(kind.code, task.SETTINGS.PARAMS);
    for (TScheduleTaskParam& param : task.SETTINGS.PARAMS) {
        if (const auto field = kAskedFields.find(NameOf(param)); field != kAskedFields.end())
            param.VALUE = std::visit([&](auto member) { return TextOf(params.*member); }, field->second);
        if (params.EDocType == ebEFatura && NameOf(param) == "SiparisBas")
            param.ENABLED = GetFatParam(afSFat).UBLVERSION == 1;
    }
    return task;
}

TEArsivBelgeTip EArchiveWay() { return GetFatParam(afSFat).GIBEArsiv == 'E' ? eaGIB : eaNormal; }

void TakeEArchiveSeries(TBatchEDocParams& params)
{
    // Depends on two other fields, so these must be set before the call.
    params.SeriList = GetEDocumentSeriesList(params.InternetTipliFatura, params.SubelerDahil);
}

TBatchEDocParams ParamsOfDraftTask(const TSchedulerTask& task)
{
    const int code = task.SETTINGS.PREDEFINEDTASKTYPE;
    TBatchEDocParams params{
        .EDocType = std::ranges::find(kTasks, code, [](const auto& row) { return row.code; })->type};
    // The order of the stored parameters does not matter, and names that are not known are passed
    // over. An empty DizaynNo leaves the -1 of the struct.
    for (const TScheduleTaskParam& param : task.SETTINGS.PARAMS) {
        const QString name = NameOf(param);
        if (const auto field = kAskedFields.find(name); field != kAskedFields.end())
            std::visit([&](auto member) { Read(param.VALUE, params.*member); }, field->second);
        else if (name == "DizaynNo" && !param.VALUE.trimmed().isEmpty())
            params.DizaynNo = NumberIn(param.VALUE, -1, INT_MAX);
        else if (name == "DovizliDegerBas")
            params.DovizliDegerBas = IsTrue(param.VALUE);
    }
    // The way and the series are not stored in the task but looked up at each run, so a change in
    // the parameters reaches existing tasks. This comes after the loop because the series depend
    // on InternetTipliFatura and SubelerDahil, which the loop reads.
    if (params.EDocType == ebEArsiv) {
        params.EArsivBelgeTip = EArchiveWay();
        TakeEArchiveSeries(params);
    }
    return params;
}

// ---- The runs

static QString MakeDrafts(const TSchedulerTask& task, const QDateTime&)
{
    const TBatchEDocParams params = ParamsOfDraftTask(task);
    // An empty text makes MakeAll build CandidatesSql itself; waybills bring a statement of their
    // own.
    return TDraftRun{.Params = params}.MakeAll(
        params.EDocType == ebEIrsaliye ? WaybillCandidatesSql(params) : QString());
}

// One function serves all three jobs, since ParamsOfDraftTask finds the document type from the
// code in the task.
static const TPredefinedJob archiveDrafts(29, 31902, {1, 100}, MakeDrafts, TPredefinedJob::DatesMove);
static const TPredefinedJob invoiceDrafts(31, 31903, {1, 80}, MakeDrafts, TPredefinedJob::DatesMove);
static const TPredefinedJob waybillDrafts(33, 31904, {1, 124}, MakeDrafts, TPredefinedJob::DatesMove);
