/*
 * Turns what a planner has chosen into an open schedule. OpenSchedule completes the choice with
 * the draft flag and the company's smoothing policy, and LinesToPlan turns its codes into lines
 * with variants and names for the engine. A choice comes from JSON or, through SavedChoice, from
 * the saved schedule. TypedQuantities and TypeAgain carry the planner's entries from one engine to
 * another by code and period number, because the ids belong to a single engine.
 */
#include "module/mrp/engine/schedule/plan_choice.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include <set>
#include "module/core/sql/bound_values.h"
#include "module/mrp/engine/schedule/loading.h"
#include "module/mrp/rules/params/json_fields.h"
#include "module/mrp/rules/params/rows.h"

namespace mps {

// One list of fields serves both writing and reading, so the names cannot drift apart. The draft
// flag and the smoothing policy are not among them, as OpenSchedule sets both anew.
template <class F> void JsonFields(TMPSSecimi& choice, F&& field)
{
    field("startDate", choice.Schedule.StartDate);
    field("endDate", choice.Schedule.EndDate);
    field("forecastID", choice.Schedule.ForecastID);
    field("olcuBr", choice.Schedule.OlcuBr);
    int sumsUp = choice.Schedule.KumuleTip;
    field("kumuleTip", sumsUp);
    // KumuleTip is an index into KumuleTipFieldNames and CodeTables, so a number read from JSON
    // has to be brought into range: 99 becomes ktUrunGrubu.
    choice.Schedule.KumuleTip = TKumuleTipType(std::clamp(sumsUp, int(ktStokKodu), int(ktUrunGrubu)));
    field("kodlar", choice.Kodlar);
}

QString TMPSSecimi::Serialize() const { return json_fields::WrittenFields(*this).Text(); }

TMPSSecimi TMPSSecimi::Deserialize(const QString& json)
{
    TMPSSecimi choice;
    json_fields::ReadFields(choice, ParseJson(json).toObject());
    return choice;
}

// The lines of a forecast plan stand with the forecasts until a schedule has its own copy of them.
static bool IsDraftForecast(int ForecastID)
{
    const CachedRows plan(
        Database().run("select template from tblforecastmas_mps where inckeyno = $1", {WholeCell(ForecastID)}));
    // A null TEMPLATE has to be told apart from 0, as only 0 marks a draft.
    return !plan.IsNull("TEMPLATE") && plan.Integer("TEMPLATE") == 0;
}

std::optional<TMPSSecimi> SavedChoice()
{
    // Of several rows for one code the one with the highest inckeyno is kept, through the
    // descending order. Dates, kind, unit and forecast plan are then taken from the first code and
    // stand for the whole schedule.
    const CachedRows lines(Database().run(
        "select distinct on (stok_kodu) stok_kodu, baslama_tarihi, bitis_tarihi, kumuletip, olcubr, forecastmasid"
        " from tblmpsmas order by stok_kodu, inckeyno desc"));
    if (!lines.Found())
        return {};
    TMPSSecimi choice{.Schedule = {.StartDate = lines.Date("BASLAMA_TARIHI").date(),
                          .EndDate = lines.Date("BITIS_TARIHI").date(),
                          .KumuleTip = TKumuleTipType(lines.Integer("KUMULETIP")),
                          .OlcuBr = lines.Integer("OLCUBR"),
                          .ForecastID = lines.Integer("FORECASTMASID")}};
    for (int i = 0; i < lines.RowCount(); i++)
        choice.Kodlar += lines.Text("STOK_KODU", i);
    return choice;
}

// The tables that name the codes of stock cards; stocks have their names themselves, and product groups have none.
static constexpr const char* CodeTables[] = {
    nullptr, "tblstgrup", "tblstokkod1", "tblstokkod2", "tblstokkod3", "tblstokkod4", "tblstokkod5", nullptr};

static std::map<QString, QString> CodeNames(TKumuleTipType kind)
{
    std::map<QString, QString> names;
    if (!CodeTables[kind])
        return names;
    const auto result = Database().run("select grup_kod, grup_isim from " + std::string(CodeTables[kind]));
    for (TRowReader row(*result); row.Next();) {
        // Each call of Text takes the next column. The code needs a statement of its own, because
        // in a single assignment the right side would be evaluated first and get the code instead
        // of the name.
        const QString code = row.Text();
        names[code] = row.Text();
    }
    return names;
}

static std::vector<TMPSKod> LinesToPlan(const TMPSOptions& options, QStringList codes)
{
    const bool byStock = options.KumuleTip == ktStokKodu;
    // Wanted is what the forecast plan names, and what open order lines that are due still have to
    // deliver. The join turns each stock into its code of the chosen kind and drops stocks without
    // one. Taslak decides which forecast table is read, so it must be set before this call.
    const auto result = Database().run(
        Sql("select distinct b.%1, w.yapkod from ("
            " select stok_kodu, yapkod from tblforecast%2 where planid = $1"
            " union select stok_kodu, yapkod from tblsipatratamam t where %3 and sthar_ftirsip = '6'"
            "   and coalesce(sthar_gcmik, 0) > %4 and %5) w"
            " join mpsstokrhb b on b.stok_kodu = w.stok_kodu where b.%1 <> '' order by 1, 2",
            SqlPiece{KumuleTipFieldNames[options.KumuleTip]}, SqlPiece{options.Taslak ? "" : "_mps"},
            OrdersToServe("t"), DeliveredOf("t"), OrdersDue("t", {.Schedule = options}))
            .toStdString(),
        {WholeCell(options.ForecastID)});
    std::map<QString, std::set<QString>> wanted;  // code, with the variants that are asked for
    for (TRowReader row(*result); row.Next();) {
        const QString code = row.Text();
        // For groups the variant is left empty, so the set holds one entry and the group gets one
        // line.
        wanted[code].insert(byStock ? row.Text() : QString());
    }

    if (codes.isEmpty())
        for (const auto& [code, variants] : wanted)
            codes += code;
    const std::map<QString, QString> names = CodeNames(options.KumuleTip);
    std::vector<TMPSKod> lines;
    for (const QString& code : codes) {
        const auto name = names.find(code);
        const auto found = wanted.find(code);
        // A code wanted in variants A and B gives two lines. One that was chosen but is wanted
        // nowhere still gets a line, without a variant.
        for (const QString& variant : found == wanted.end() ? std::set{QString()} : found->second)
            lines.push_back({code, variant, name == names.end() ? QString() : name->second});
    }
    return lines;
}

TMPSEngine OpenSchedule(const TMPSSecimi& choice)
{
    TMPSOptions options = choice.Schedule;
    options.Taslak = IsDraftForecast(options.ForecastID);
    // A setting outside 0 to 2 is brought to the nearest policy: 7 becomes 2, and -1 becomes 0.
    options.OrderSmoothingPolicy = TOrderSmoothingPolicyType(std::clamp(InitMrpPar(true).DuzlemeYontemi, 0, 2));
    return TMPSEngine(options, LinesToPlan(options, choice.Kodlar));
}

std::vector<TMPSGirilen> TypedQuantities(TMPSEngine& schedule)
{
    std::vector<TMPSGirilen> typed;
    for (const auto& [key, line] : schedule.StockList())
        for (const TPeriodItem& period : line.Periods)
            if (period.UserEdit || period.SavedAsTyped)
                typed.push_back({schedule.Ids.Text(key.stock), schedule.Ids.Text(key.variant), period.No,
                    period.UserEdit ? std::optional(period.MPS) : std::nullopt});
    return typed;
}

void TypeAgain(TMPSEngine& schedule, const std::vector<TMPSGirilen>& typed)
{
    for (const TMPSGirilen& each : typed) {
        const auto line = schedule.StockList().find({schedule.Ids.Of(each.Kod), schedule.Ids.Of(each.YapKod)});
        if (line == schedule.StockList().end())
            continue;
        if (const int index = GetPeriodIndexByYearPeriod(line->second.Periods, each.Donem); index >= 0) {
            TPeriodItem& period = line->second.Periods[size_t(index)];
            period.UserEdit = each.Miktar.has_value();
            period.MPS = each.Miktar.value_or(period.MPS);
        }
    }
}

}  // namespace mps
