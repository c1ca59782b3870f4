/*
 * Replaces the saved schedule in the database with the engine's lines. ReplaceSavedSchedule makes
 * a backup, deletes the old rows and hands over to TSaving, which works out what each stock gets
 * in each period, draws keys, gathers the rows of four tables in memory and then inserts them
 * table by table. The lines themselves stay unchanged until the caller runs Apply on the returned
 * keys. SavedScheduleState and CheckSavedSchedule tell a caller whether the saved schedule was
 * replaced since it was loaded.
 */
#include "module/mrp/engine/schedule/saving.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/base/errors.h"

namespace mps {

std::string SavedScheduleState()
{
    // The highest keys of headers and periods, such as 12/340; an empty table leaves its side
    // blank. New keys come from sequences, so saving the same quantities again still changes the
    // answer.
    const auto state = Database().run("select (select max(inckeyno) from tblmpsmas), (select max(inckeyno) from "
                                      "tblmpstra)");
    return std::string(state->text(0, 0).value_or("")) + '/' + std::string(state->text(0, 1).value_or(""));
}

void CheckSavedSchedule(const std::string& asLoaded)
{
    if (SavedScheduleState() != asLoaded)
        RaiseWarning(Msg(39303, "Somebody has changed the saved schedule meanwhile"));
}

// The lines must still be alive, with no fewer periods than when they were saved, as Periods[i] is
// not checked.
void TSavedKeys::Apply() const
{
    for (const TKey& key : keys) {
        key.line->MPSMasIncKeyNo = key.master;
        for (size_t i = 0; i < key.periods.size(); i++) {
            key.line->Periods[i].MPSIncKeyNo = key.periods[i];
            // Turns true once a period has a quantity and is not set back here: a line of zeros
            // keeps what it had.
            key.line->MPSExist |= IsPositive(key.line->Periods[i].MPS);
        }
    }
}

// ---- The rows of a table

using TCells = std::vector<db::Cell>;

namespace {
// Cells are matched to columns by position alone, so a new column needs its cell at the same place
// in the method that builds the row.
struct TBlock {
    const char* table;
    std::vector<std::string> columns;
    std::vector<TCells> rows;
    void Insert() const { Database().insertMany(table, columns, rows); }
};

class TSaving {
public:
    TSaving(const TMPSEngine& pEngine, const TMPSOptions& pOptions) : engine(pEngine), options(pOptions) {}
    TSavedKeys Save(const std::vector<TStockItem*>& lines);

private:
    using TShares = std::map<TStockKey, double>;
    TShares SharesOf(const TStockItem& line, const TPeriodItem& period) const;
    void AddLine(const TStockItem& line, int key);
    void AddPeriod(const TStockItem& line, size_t index, int master, int key, TStockKey stock, double quantity);
    void AddDetails(const TStockItem& line, size_t index, int master, int key, TStockKey stock);

    db::Cell Variant(TStockKey stock) const;
    db::Cell InFirstUnit(TStockKey stock, double quantity) const;
    TCells Begin() const { return {company, branch}; }  // of each row; Finish ends it
    static void Add(TCells& row, std::initializer_list<db::Cell> cells) { row.insert(row.end(), cells); }
    void Finish(TBlock& block, TCells row) const;

    const TMPSEngine& engine;
    const TMPSOptions& options;
    const bool variants = NeededSession().Company().EsnekYap;
    const db::Cell company = WholeCell(NeededSession().Company().IsletmeKodu);
    const db::Cell branch = WholeCell(NeededSession().Branch());
    const db::Cell user = TextCell(NeededSession().State().KorvanUserName);
    // Read once, so that all rows of a save carry the same time.
    const db::Cell now = TextCell(QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss"));
    // Both read options, which must therefore stay declared above them.
    const db::Cell kind = WholeCell(options.KumuleTip), unit = WholeCell(options.OlcuBr);

    TBlock headers{"tblmpsmas",
        {"isletme_kodu", "sube_kodu", "inckeyno", "stok_kodu", "yapkod", "mps_periyot_tipi", "mps_ihtiyac_belirleme",
            "baslama_tarihi", "bitis_tarihi", "kumuletip", "olcubr", "forecastmasid", "kapasite_kontrol", "sonhareket",
            "kayityapankul", "kayittarihi"}};
    TBlock priorities{"tblmpsoncelik",
        {"isletme_kodu", "sube_kodu", "kod", "yapkod", "kumuletip", "oncelik", "stok_planlama_oncelik", "kayityapankul",
            "kayittarihi"}};
    TBlock periods{"tblmpstra",
        {"isletme_kodu", "sube_kodu", "inckeyno", "mpsmasid", "kod", "stok_kodu", "yapkod", "yilkodu", "periyot",
            "yilperiyot", "miktar", "miktar2", "kulmiktar", "olcubr_miktar2", "kumuletip", "useredit", "baslama_tarihi",
            "bitis_tarihi", "kayit_tipi", "kayityapankul", "kayittarihi"}};
    TBlock details{"tblmpstradetail",
        {"isletme_kodu", "sube_kodu", "mpsmasid", "mpstraid", "stokkodu", "yapkod", "miktar", "miktar2", "olcubr2",
            "kayit_tipi", "yilkodu", "periyotno", "periyottip", "kumuletip", "belge_no", "forecast_bastar",
            "forecast_bittar", "sipkont", "sthar_testar", "sthar_tarih", "irsaliye_tarih", "clc_irsaliye_tarih",
            "proje_kodu", "carikod", "kayityapankul", "kayittarihi"}};
};
}

static db::Cell PeriodCell(TPeriodType kind) { return std::string(1, PeriodTypeCodes[kind]); }

// Each column list ends with the user and the time, just as each starts with the two cells of
// Begin.
void TSaving::Finish(TBlock& block, TCells row) const
{
    Add(row, {user, now});
    block.rows.push_back(std::move(row));
}

db::Cell TSaving::Variant(TStockKey stock) const
{
    return variants ? TextCell(engine.Ids.Text(stock.variant)) : db::Cell();
}

// Converts from the plan's unit to unit 1; a stock without ratios keeps its number.
db::Cell TSaving::InFirstUnit(TStockKey stock, double quantity) const
{
    const auto ratios = engine.OlcuBirimleri.find(stock.stock);
    return NumberCell(
        ratios == engine.OlcuBirimleri.end() ? quantity : OlcuBirimiCevir(ratios->second, options.OlcuBr, 1, quantity));
}

void TSaving::AddLine(const TStockItem& line, int key)
{
    const db::Cell code = TextCell(engine.Ids.Text(line.Key.stock)), variant = Variant(line.Key);
    TCells header = Begin();
    Add(header,
        {WholeCell(key), code, variant, PeriodCell(line.Params.PeriodType), WholeCell(line.Params.DemandPolicy),
            DayCell(options.StartDate), DayCell(options.EndDate), kind, unit, WholeCell(options.ForecastID), "H",
            WholeCell(engine.LastMovement)});
    Finish(headers, std::move(header));
    TCells priority = Begin();
    Add(priority, {code, variant, kind, WholeCell(line.Oncelik), WholeCell(line.StokPlanlamaOncelik)});
    Finish(priorities, std::move(priority));
}

// What each stock has of a period's quantity. A group without orders and forecasts has nobody to make it.
TSaving::TShares TSaving::SharesOf(const TStockItem& line, const TPeriodItem& period) const
{
    // A typed zero of a single stock becomes a share of 0 and so gets a row marked E. A group
    // keeps nothing for such a period.
    if (!IsPositive(period.MPS))  // only what was typed is kept
        return period.UserEdit && options.KumuleTip == ktStokKodu ? TShares{{line.Key, 0}} : TShares{};
    if (options.KumuleTip == ktStokKodu)
        return {{line.Key, period.MPS}};
    // A copy, as the engine is const here. Of shares such as 0 and 50 just the 50 gets a row. If
    // none is left, the warning ends the save before a new row is inserted.
    TShares shares = period.DistributedStokDict;
    std::erase_if(shares, [](const auto& share) { return !IsPositive(share.second); });
    if (shares.empty())
        RaiseWarning(Msg(39304, "No stock of %1 can take the quantity planned for %2")
                         .arg(engine.Ids.Text(line.Key.stock), PeriodTitle(line.Params.PeriodType, period.No)));
    return shares;
}

// In the row, kod is what the line plans and stok_kodu the stock that gets the quantity, which
// differ in a group. The place of the period in the plan counts from 1, apart from its number
// within the year. The quantity stands first in unit 1, then in the plan's unit.
void TSaving::AddPeriod(const TStockItem& line, size_t index, int master, int key, TStockKey stock, double quantity)
{
    const TPeriodItem& period = line.Periods[index];
    TCells row = Begin();
    Add(row,
        {WholeCell(key), WholeCell(master), TextCell(engine.Ids.Text(line.Key.stock)),
            TextCell(engine.Ids.Text(stock.stock)), Variant(stock), WholeCell(period.No.year),
            WholeCell(period.No.number), WholeCell(int(index) + 1), InFirstUnit(stock, quantity), NumberCell(quantity),
            NumberCell(quantity), unit, kind, period.UserEdit ? "E" : "H", DayCell(period.PeriodMinDate),
            DayCell(period.PeriodMaxDate), std::string(1, KayitTipiOfMPS(line.Params.DemandPolicy, period))});
    Finish(periods, std::move(row));
}

// Writes the forecasts (F) and orders (S) of one stock and period under the key of their period
// row. Save calls it for each planned row, so demand in a period without such a row leaves no
// detail.
void TSaving::AddDetails(const TStockItem& line, size_t index, int master, int key, TStockKey stock)
{
    const db::Cell masterKey = WholeCell(master), periodKey = WholeCell(key), none;
    const auto begin = [&](TStockKey member, double quantity, const char* letter) {
        TCells row = Begin();
        row.reserve(details.columns.size());
        Add(row,
            {masterKey, periodKey, TextCell(engine.Ids.Text(member.stock)), Variant(member),
                InFirstUnit(member, quantity), NumberCell(quantity), unit, letter});
        return row;
    };
    for (const TDetailItem& detail : line.Periods[index].Forecast.Details) {
        if (detail.Stock != stock)
            continue;
        TCells row = begin(detail.Stock, detail.Amount, "F");
        // Forecasts and orders share a table, and each kind fills the columns that it has no value
        // for with none, to keep the positions.
        Add(row,
            {WholeCell(detail.period.year), WholeCell(detail.period.number), PeriodCell(detail.periodType),
                WholeCell(detail.kumuleTip), TextCell(detail.belgeNo), DayCell(detail.startDate),
                DayCell(detail.endDate), none, none, none, none, none, none, none});
        Finish(details, std::move(row));
    }
    for (const TOrderItem& order : line.CustomerOrders) {
        // An order is written under the period it falls in and with its whole amount, even where
        // smoothing serves parts of it from other periods.
        if (order.PeriodRef != int(index) || order.Stock != stock)
            continue;
        TCells row = begin(order.Stock, order.Amount, "S");
        const TPeriodNo due = line.Periods[index].No;
        Add(row,
            {WholeCell(due.year), WholeCell(due.number), "G", "0", TextCell(order.SipNo), none, none,
                WholeCell(order.SipKont), DayCell(order.DeliveryDate), DayCell(order.DocumentDate),
                DayCell(order.LoadDate), DayCell(order.AdjLoadDate), TextCell(order.ProjectCode),
                TextCell(order.CurrAccCode)});
        Finish(details, std::move(row));
    }
}

static std::vector<int> NewKeys(const char* sequence, size_t count)
{
    std::vector<int> keys;
    if (!count)
        return keys;
    // One query draws all the keys. A sequence does not go back on a rollback, so a failed save
    // leaves a gap in the numbers.
    const auto result = Database().run(
        "select nextval($1::regclass) from generate_series(1, $2::int)", {sequence, std::to_string(count)});
    for (TRowReader row(*result); row.Next();)
        keys.push_back(row.Whole());
    return keys;
}

TSavedKeys TSaving::Save(const std::vector<TStockItem*>& lines)
{
    struct TRow {
        size_t line, period;
        TStockKey stock;
        double quantity;
    };
    // Collected before the keys are drawn, since a group's period can need several rows and their
    // number decides how many keys to ask for. From then on planned[i] belongs to keys[i], and
    // lines[i] to masters[i].
    std::vector<TRow> planned;
    for (size_t i = 0; i < lines.size(); i++)
        for (size_t period = 0; period < lines[i]->Periods.size(); period++)
            for (const auto& [stock, quantity] : SharesOf(*lines[i], lines[i]->Periods[period]))
                planned.push_back({i, period, stock, quantity});

    const std::vector<int> masters = NewKeys("tblmpsmas_seq", lines.size());
    const std::vector<int> keys = NewKeys("tblmpstra_seq", planned.size());
    TSavedKeys saved;
    for (size_t i = 0; i < lines.size(); i++) {
        AddLine(*lines[i], masters[i]);
        saved.keys.push_back({lines[i], masters[i], std::vector<int>(lines[i]->Periods.size())});
    }
    for (size_t i = 0; i < planned.size(); i++) {
        const auto& [line, period, stock, quantity] = planned[i];
        AddPeriod(*lines[line], period, masters[line], keys[i], stock, quantity);
        AddDetails(*lines[line], period, masters[line], keys[i], stock);
        // In a group several rows can share a period, so no single key fits and the zeros stay.
        if (options.KumuleTip == ktStokKodu)
            saved.keys[line].periods[period] = keys[i];
    }
    // Nothing is inserted until all rows are built, and the headers go in ahead of the rows that
    // carry their keys.
    for (const TBlock* block : {&headers, &priorities, &periods, &details})
        block->Insert();
    return saved;
}

TSavedKeys ReplaceSavedSchedule(
    const TMPSEngine& engine, const TMPSOptions& options, const std::vector<TStockItem*>& lines)
{
    // Runs while the old rows are still there. An error after the deletes leaves the tables
    // emptied unless the caller rolls back.
    BackupMpsMas();
    // Headers, periods and details go whole, whatever KumuleTip they were planned by; priorities
    // of another KumuleTip stay.
    const std::string old[] = {"delete from tblmpsmas", "delete from tblmpstra", "delete from tblmpstradetail",
        "delete from tblmpsoncelik where kumuletip = " + std::to_string(options.KumuleTip)};
    Database().runMany(old);
    return TSaving(engine, options).Save(lines);
}

}  // namespace mps
