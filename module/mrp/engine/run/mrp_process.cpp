/*
 * Carries out one run of material planning: it reads the input in one snapshot, calculates in
 * memory and writes the results in one transaction. Calistir wraps Run and turns a statement that
 * was cancelled by a stop into an abort. Between the steps, and during the calculation, the stop
 * token is asked again, the last time just before the commit, so a stopped run leaves the former
 * results in place.
 */
#include "module/mrp/engine/run/mrp_process.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/mrp/rules/params/backups.h"
#include "module/mrp/rules/params/periods.h"
#include "module/mrp/rules/run/calculation.h"
#include "module/mrp/rules/run/open_documents.h"
#include "module/mrp/rules/run/results.h"
#include "platform/base/errors.h"
#include "platform/database/cancel.h"
#include "platform/database/errors.h"
#include "platform/database/snapshot.h"

bool TMRP1Process::Calistir(std::stop_token stop)
{
    // The callback runs in the thread that asks for the stop, so the id of this one is taken here.
    // It ends a statement that is waiting in the server, where no check of the token would be
    // reached.
    const std::stop_callback cancelling(stop, [thread = std::this_thread::get_id()] { db::CancelStatementOf(thread); });
    try {
        return Run(stop);
    } catch (const EKorDataBaseError&) {
        // A cancelled statement arrives as a database error. Only with a stop requested does it
        // become an abort; otherwise the error goes on unchanged.
        if (stop.stop_requested())
            Abort();
        throw;
    }
}

static void AbortWhenStopped(const std::stop_token& stop)
{
    if (stop.stop_requested())
        Abort();
}

// The stop is checked after the listener was called, so a listener may ask for it too.
void TMRP1Process::Tell(const std::stop_token& stop, const QString& status) const
{
    if (OnWriteStatusBarInfo)
        OnWriteStatusBarInfo(status);
    AbortWhenStopped(stop);
}

static const TSpecialParam comparesWithMovements{
    "MRP", "DENGELEMESIPBAKIYE", 44104, "Balances that were planned with can be compared with what has"};

// Stock balances are compared later with what has moved since.
static std::optional<int> LastMovement()
{
    if (!comparesWithMovements.IsOn())
        return {};
    const auto last = Database().run("select coalesce(max(inckeyno), 0) from sthar");
    // An aggregate without grouping always gives a row, and coalesce makes it 0 for an empty
    // table, so there is a value to read.
    return std::stoi(std::string(*last->text(0, 0)));
}

// The chosen date wins, then the earliest or latest day of the plan, then today. The check for an
// empty plan comes first because min and max need at least one element.
static QDate PlanLimit(const mrp::TGirdi& input, QDate chosen, auto choose)
{
    if (chosen.isValid() || input.Plan.empty())
        return chosen.isValid() ? chosen : QDate::currentDate();
    return choose(input.Plan, std::less<>(), &mrp::TPlanSatiri::Tarih).Tarih;
}

bool TMRP1Process::Run(const std::stop_token& stop)
{
    const QDateTime start = QDateTime::currentDateTime();
    Tell(stop, Msg(39231, "Plan, recipes and balances are read."));
    const TMRPPlants plants = TMRPPlants::Load();
    // Held until Run returns, and thus beyond the commit, as the transaction is declared later.
    const TPlanningLock lock(plants, options.PlantCode);
    const TMrpPar par = InitMrpPar(true);
    TTextIds ids;
    const mrp::TGirdiKaynagi source{options, par, plants, ids};
    mrp::TGirdi input;
    QStringList late;
    std::optional<int> lastMovement;
    std::optional<TPlanTakvimleri> calendars;
    // One snapshot for everything: if the last movement were read later than the balances, goods
    // moved in between would count as known though the plan never saw them.
    db::InSnapshot(Database(), [&] {
        input = mrp::GirdiOku(source);
        late = mrp::GecikenSiparisler(
            source, input.Stoklar, AcikBelgeBaslangici(options.BasTar, QDate::currentDate()), QDate::currentDate());
        lastMovement = LastMovement();
        calendars.emplace(par, PlanLimit(input, options.BasTar, std::ranges::min),
            PlanLimit(input, options.Bittar, std::ranges::max));
    });

    Tell(stop, Msg(39232, "Needs and orders are calculated."));
    if (OnMrpPlanItem)
        for (const mrp::TPlanSatiri& row : input.Plan) {
            const TStockKey product = input.Stoklar[size_t(row.Stok)].Stok;
            OnMrpPlanItem(ids.Text(product.stock), ids.Text(product.variant), ids.Text(row.SipNo), row.SipKont);
        }
    const mrp::TSonuc result = mrp::Hesapla(input, *calendars, ids, [&] { AbortWhenStopped(stop); });
    // Replaces the warnings of an earlier run, so the others have to be added after it.
    warnings = result.Uyarilar;
    if (!late.isEmpty())
        warnings.push_back(Msg(39235, "Counted as still to come, though their day is over").arg(late.join(", ")));

    Tell(stop, Msg(39233, "The results are written."));
    db::Transaction writing(Database());
    mrp::SonuclariYaz({source, input, result, start, lastMovement});
    // The last moment at which a stop can still undo the writing; an empty plan is committed as
    // well, to clear the former results.
    AbortWhenStopped(stop);
    writing.commit();
    if (input.Plan.empty())
        warnings.push_back(Msg(39234, "There is nothing to plan"));
    return !input.Plan.empty();
}
