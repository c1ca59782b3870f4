/*
 * Turns the settings of the two postings into parameters of scheduler tasks and back, and runs
 * such tasks. One table for each posting ties parameter names to members, and both directions go
 * through it: MakeTask writes the settings out, TakeSettings reads them in. A run takes its
 * settings once, works out which periods are due and posts them one after the other with the same
 * posting object. What each period had to say is gathered into one text, which is raised as a
 * warning if any of them failed.
 */
#include "module/logistics/engine/warehouse/posting_tasks.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/ui/schedule/predefined_jobs.h"
#include "platform/base/errors.h"
#include <variant>

namespace {
// std::visit needs an AsParam and a FromParam for each kind of member here; a new kind without
// them does not compile.
template <class T> using TPostingField =
    std::variant<QString T::*, int T::*, bool T::*, THesapTipi T::*, TTurKisitlamasi T::*, TMuhasebelestirmeTipi T::*>;
template <class T> using TPostingFields = std::map<QString, TPostingField<T>>;  // by the name after "prmMuh."

using A = TKorXAmbMuhFis;
// Each default parameter of the task needs its name here, as MakeTask looks it up with at(), which
// throws. TakeSettings passes over a name it does not know, so renaming an entry would silently
// drop that setting from tasks already stored.
const TPostingFields<A> slipFields{{"Ay", &A::FIntAy}, {"Yil", &A::FIntYil}, {"Gun", &A::FIntGun},
    {"Aciklama", &A::FAciklama}, {"GrupKod1", &A::FGrupKod1}, {"GrupKod2", &A::FGrupKod2}, {"FisNo1", &A::FFisNo1},
    {"FisNo2", &A::FFisNo2}, {"KirilimliAktar", &A::FAmbFisNoKirilimliAktar}, {"SubelerDahil", &A::FSubelerDahil},
    {"MamParDahil", &A::MamulParcalamaDahil}, {"HesapTipi", &A::FHesapTipi}, {"TurKisit", &A::FTurKisit}};

using D = TKorXDepTransMuh;
// AlisHesapTipi fills FGirisHesapTipi: the name of a parameter need not be that of its member.
const TPostingFields<D> transferFields{{"Yil", &D::FYilKodu}, {"Ay", &D::FAyKodu}, {"TurKisit", &D::FTurKisitlamasi},
    {"MuhTipi", &D::FMuhTipi}, {"MuhtelifTipHarDahEt", &D::FMuhtelifTipHarDahEt},
    {"EntBilMerkezdeOlus", &D::FEntBilMerkezdeOlus}, {"FarkTransferMuhKodu", &D::FFarkTransferMuhKodu},
    {"CikisHesapTipi", &D::FCikisHesapTipi}, {"AlisHesapTipi", &D::FGirisHesapTipi}};

QString AsParam(const QString& value) { return value; }
// Preferred to the template below for a bool, which would otherwise be written as "1" and read
// back as false.
QString AsParam(bool value) { return value ? "true" : "false"; }
template <class N> QString AsParam(N value) { return QString::number(int(value)); }

// Blank text counts as 0. With 31 as "most", " 12 " gives 12, while "32", "-1" and "x" raise the
// warning. That happens while the settings are read, before any period is posted.
int NumberUpTo(const QString& text, int most)
{
    bool isNumber = false;
    const int number = text.trimmed().isEmpty() ? 0 : text.trimmed().toInt(&isNumber);
    if ((!isNumber && !text.trimmed().isEmpty()) || number < 0 || number > most)
        RaiseWarning(Msg(31900, "The task has a value that it cannot have:") + ' ' + text);
    return number;
}
void FromParam(const QString& text, QString& value) { value = text.trimmed(); }
// Whatever is not "true", in any case of letters, is false without a warning, "1" and blank text
// included.
void FromParam(const QString& text, bool& value) { value = text.compare("true", Qt::CaseInsensitive) == 0; }
void FromParam(const QString& text, int& value) { value = NumberUpTo(text, 31); }
// The limit is the enumerator named here, and likewise in the next two. A value added to the enum
// beyond it is refused until the limit moves too.
void FromParam(const QString& text, THesapTipi& value) { value = THesapTipi(NumberUpTo(text, htSatDiger3)); }
void FromParam(const QString& text, TTurKisitlamasi& value) { value = TTurKisitlamasi(NumberUpTo(text, tkHepsi)); }
void FromParam(const QString& text, TMuhasebelestirmeTipi& value)
{
    value = TMuhasebelestirmeTipi(NumberUpTo(text, mtKumule));
}

template <class T>
TSchedulerTask MakeTask(int code, const QString& caption, const T& settings, const TPostingFields<T>& fields)
{
    TSchedulerTask task = TSchedulerTask::Predefined(code, caption);
    // The defaults bring the list of parameters, and the loop then replaces their values with the
    // settings.
    TScheduleTaskSettings::SetDefaultParams(code, task.SETTINGS.PARAMS);
    for (TScheduleTaskParam& param : task.SETTINGS.PARAMS) {
        // The table is searched by what follows the first dot: "prmMuh.Ay" is found as "Ay".
        param.VALUE = std::visit(
            [&](auto member) { return AsParam(settings.*member); }, fields.at(param.KEY.section('.', 1)));
        if (param.KEY == "prmMuh.SubelerDahil")
            param.ENABLED = NeededSession().Company().MerkezMi;
    }
    return task;
}

template <class T> void TakeSettings(const TSchedulerTask& task, const TPostingFields<T>& fields, T& settings)
{
    // A setting for which the task has no parameter keeps the value that the posting was
    // constructed with.
    for (const TScheduleTaskParam& param : task.SETTINGS.PARAMS)
        if (const auto field = fields.find(param.KEY.section('.', 1)); field != fields.end())
            std::visit([&](auto member) { FromParam(param.VALUE, settings.*member); }, field->second);
}

// A task that runs each month, or each day, posts the period of its run, and before it those that are open still.
std::vector<TPostingPeriod> PeriodsOfRun(const TSchedulerTask& task, const QDateTime& now, const TPostingPeriod& asked)
{
    if (task.RECURRENCETYPE == rtnone || now < task.STARTTIME)
        return {asked};
    std::vector<TPostingPeriod> periods;
    // Goes day by day from the later of NEXTTIME and STARTTIME through today, and keeps a period
    // only when its Ilk differs from the last one. Due on the 3rd and run on the 5th, a daily
    // posting gets three periods; days that fall into the same month give a monthly one a single
    // period. If the next run lies after today the list is empty.
    for (QDate day = std::max(task.NEXTTIME, task.STARTTIME).date(); day <= now.date(); day = day.addDays(1))
        if (TPostingPeriod period = asked.MovedBy(task.STARTTIME, day.startOfDay());
            periods.empty() || periods.back().Ilk != period.Ilk)
            periods.push_back(std::move(period));
    return periods;
}

// One that cannot be posted does not keep the others back. Earlier ones that were locked meanwhile are told of once,
// and left.
QString PostPeriods(
    const std::vector<TPostingPeriod>& periods, const std::function<QString(const TPostingPeriod&)>& post)
{
    const TProgramNo program{NeededSession().Module(), NeededSession().Program()};
    QStringList told, failed;
    for (const TPostingPeriod& period : periods)
        try {
            // Only earlier periods are passed over for a lock. The last one goes on to "post" even
            // if it is locked.
            if (const Verdict open = CheckDateLockForDate(program, poRecord, period.Son);
                !open && &period != &periods.back()) {
                told += period.Name() + ' ' + Msg(2840, "The period is locked.") + ' ' + open.reason;
                continue;
            }
            if (const QString result = post(period).trimmed(); !result.isEmpty())
                told += period.Name() + ' ' + result;
        } catch (const std::exception& failure) {
            failed += period.Name() + ' ' + failure.what();
        }
    // Raised only after all periods had their turn. The failures come first, and what the others
    // told follows, so that nothing is lost from the message.
    if (!failed.isEmpty())
        RaiseWarning((failed + told).join('\n'));
    return told.join('\n');
}

QString WrittenVouchers(const std::vector<TEntFisRec>& vouchers)
{
    QStringList numbers;
    for (const TEntFisRec& voucher : vouchers)
        numbers += voucher.FisNo;
    return numbers.join(", ");
}

QString PostSlips(const TSchedulerTask& task, const QDateTime& now)
{
    TKorXAmbMuhFis posting(otExternal);
    TakeSettings(task, slipFields, posting);
    // Worked out before the loop, because each round overwrites these members with its own period.
    const auto asked = TPostingPeriod::Of(posting.FIntYil, posting.FIntAy, posting.FIntGun);
    return PostPeriods(PeriodsOfRun(task, now, asked), [&](const TPostingPeriod& period) {
        posting.FIntYil = period.Yil;
        posting.FIntAy = period.Ay;
        posting.FIntGun = period.Gun.toInt();
        posting.Calistir();
        return posting.Told().isEmpty()  // no movements
            ? QString()
            : posting.Told().last() + ' ' + WrittenVouchers(posting.MuhFisList());
    });
}

QString PostTransfers(const TSchedulerTask& task, const QDateTime& now)
{
    TKorXDepTransMuh posting(otExternal);
    TakeSettings(task, transferFields, posting);
    const auto asked = TPostingPeriod::Of(posting.FYilKodu, posting.FAyKodu);
    return PostPeriods(PeriodsOfRun(task, now, asked), [&](const TPostingPeriod& period) {
        posting.FYilKodu = period.Yil;
        posting.FAyKodu = period.Ay;
        posting.Calistir();
        // An empty WhyNot adds nothing to the text, as PostPeriods leaves out empty results.
        return posting.Posted() ? Msg(1253, "The operation is complete.") + ' ' + WrittenVouchers(posting.MuhFisList())
                                : posting.WhyNot();
    });
}

// The codes 39 and 40 and the captions 175 and 2269 stand again in the TaskOf functions and must
// agree with them.
const TPredefinedJob slipJob(39, 175, {1, 21}, PostSlips);
const TPredefinedJob transferJob(40, 2269, {1, 54}, PostTransfers);
}

TSchedulerTask TaskOf(const TKorXAmbMuhFis& Ayar)
{
    return MakeTask(39, Msg(175, "Posting of warehouse slips"), Ayar, slipFields);
}
TSchedulerTask TaskOf(const TKorXDepTransMuh& Ayar)
{
    return MakeTask(40, Msg(2269, "Posting of depot transfers"), Ayar, transferFields);
}
