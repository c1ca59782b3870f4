/*
 * Builds the set of stocks that a schedule covers while it adds the schedule's lines to the
 * engine. One query expands what was asked into stocks, and AddLines turns its rows into engine
 * lines, unit ratios, names and a lookup from stock to lines. A group comes back as a row for each
 * member, and these rows share one line. The lookup holds pointers to the engine's lines, so it is
 * of use just as long as those lines live.
 */
#include "module/mrp/engine/schedule/planned_stocks.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/array_values.h"
#include "module/mrp/rules/params/rows.h"
#include "platform/base/errors.h"

namespace mps {

// AddLines runs while codes is being initialised and already writes to lines and names, so both
// must exist by then.
TPlannedStocks::TPlannedStocks(
    TMPSEngine& engine, const TMPSOptions& options, const TMrpPar& par, const std::vector<TMPSKod>& asked)
    : codes(AddLines(engine, options, par, asked)), array(ArrayCell(codes)), records(engine.Ids, false, codes),
      terms(engine.Ids, records, options.StartDate)
{}

const TLines& TPlannedStocks::LinesOf(TStockKey stock) const
{
    // The answer is a reference, so a stock without lines needs an empty list that outlives the
    // call.
    static const TLines none;
    const auto found = lines.find(stock);
    return found == lines.end() ? none : found->second;
}

// A row for each stock, with the number of what was asked for it. The stocks of a group are those whose cards have its
// code.
static auto ReadStocks(const TMPSOptions& options, const TMrpPar& par, const std::vector<TMPSKod>& asked)
{
    const char* const groupColumn = KumuleTipFieldNames[options.KumuleTip];
    const SqlPiece members{options.KumuleTip == ktStokKodu
            ? QString("cross join lateral (select l.kod as stok_kodu, l.yapkod) b")
            : QString("join mpsstokrhb b on b.%1 = l.kod").arg(groupColumn)};
    const SqlPiece onlyProducts{par.RecetesiOlmayanStoklariAnaUretimPlaninaDahilEt
            ? ""
            : "join tblesnstmas e on e.stokkodu = b.stok_kodu and e.mamulmu = 'E' and coalesce(e.yapkod, '') = "
              "k_recipe_variant(b.stok_kodu, b.yapkod)"};
    // OlcuBr is clamped to 1..3 because it becomes part of a column name, olcu_br1 to olcu_br3.
    // The schedule subquery takes the highest key among the headers whose dates overlap the plan:
    // begun by EndDate and not ended before StartDate.
    return Database().run(
        Sql("select l.no, b.stok_kodu, b.yapkod, s.stok_adi, s.pay_1, s.payda_1, s.pay2, s.payda2, s.olcu_br%1 as unit,"
            " s.grup_kodu, s.kod_1, s.kod_2, s.kod_3, s.kod_4, s.kod_5, y.gen_acik, o.oncelik, o.stok_planlama_oncelik,"
            " (select max(m.inckeyno) from tblmpsmas m where m.stok_kodu = l.kod"
            "   and coalesce(m.yapkod, '') = coalesce(l.yapkod, '') and m.mps_periyot_tipi = $3"
            "   and m.baslama_tarihi <= $4 and m.bitis_tarihi >= $5) as schedule"
            " from unnest($1::text[], $2::text[]) with ordinality l(kod, yapkod, no) %2 %3"
            " left join stsabit s on s.stok_kodu = b.stok_kodu left join esnyapmas y on y.yapkod = l.yapkod"
            " left join tblmpsoncelik o on o.kod = l.kod and coalesce(o.yapkod, '') = coalesce(l.yapkod, '')"
            "   and o.kumuletip = %4 order by l.no",
            std::clamp(options.OlcuBr, 1, 3), members, onlyProducts, int(options.KumuleTip))
            .toStdString(),
        {ArrayCell(asked, [](const TMPSKod& each) { return each.Kod; }),
            ArrayCell(asked, [](const TMPSKod& each) { return each.YapKod; }),
            std::string(1, PeriodTypeCodes[par.AUPDegeriPeriyotTipi]), DayCell(options.EndDate),
            DayCell(options.StartDate)});
}

static void TakeCard(TStockItem& line, TRowReader& row)
{
    // A name that came with the request wins over the card's.
    if (line.StockName.isEmpty())
        line.StockName = row["stok_adi"].Text();
    line.GrupKodu = row["grup_kodu"].Text();
    line.Kod1 = row["kod_1"].Text();
    line.Kod2 = row["kod_2"].Text();
    line.Kod3 = row["kod_3"].Text();
    line.Kod4 = row["kod_4"].Text();
    line.Kod5 = row["kod_5"].Text();
    line.YapAcik = row["gen_acik"].Text();
}

QStringList TPlannedStocks::AddLines(
    TMPSEngine& engine, const TMPSOptions& options, const TMrpPar& par, const std::vector<TMPSKod>& asked)
{
    const bool byStock = options.KumuleTip == ktStokKodu;
    const auto result = ReadStocks(options, par, asked);
    QStringList found;
    for (TRowReader row(*result); row.Next();) {
        // Ordinality counts from 1, so row number 1 belongs to asked[0].
        const TMPSKod& wanted = asked.at(size_t(row["no"].Whole()) - 1);
        const TTextId code = row["stok_kodu"].Code(engine.Ids), variant = row["yapkod"].Code(engine.Ids);
        names[code] = row["stok_adi"].Text();
        found += engine.Ids.Text(code);
        TUnitRatios& ratios = engine.OlcuBirimleri[code];
        ratios.PAY_1 = row["pay_1"].Number();
        ratios.PAYDA_1 = row["payda_1"].Number();
        ratios.PAY2 = row["pay2"].Number();
        ratios.PAYDA2 = row["payda2"].Number();

        // A group's key has variant 0, so each member's row comes to the same line and sets its
        // fields anew.
        TStockItem& line = engine.AddStock({engine.Ids.Of(wanted.Kod), byStock ? engine.Ids.Of(wanted.YapKod) : 0});
        line.StockName = wanted.Adi;
        line.OlcuBrName = row["unit"].Text();
        if (byStock)  // the stocks of a group differ
            TakeCard(line, row);
        line.Oncelik = row["oncelik"].Whole();
        line.prevStokPlanlamaOncelik = row["stok_planlama_oncelik"].Whole();
        line.MPSMasIncKeyNo = row["schedule"].Whole();
        line.MPSExist = line.MPSMasIncKeyNo != 0;  // though it may make nothing
        // Keyed by the member, not by what was asked: a stock in two of the asked groups gets two
        // lines here, while a repeated row adds no second pointer.
        TLines& planned = lines[{code, variant}];
        if (std::ranges::count(planned, &line) == 0)
            planned.push_back(&line);
    }
    if (found.isEmpty())
        RaiseWarning(Msg(39302, "No stock was found"));
    // A stock can come in through several groups or variants, but its code is wanted once.
    found.removeDuplicates();
    return found;
}

}  // namespace mps
