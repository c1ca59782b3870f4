#include "module/mrp/engine/schedule/loading.h"
#include "module/core/sql/approved.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/document_lines.h"
#include "module/mrp/rules/params/plants.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/production/parameters.h"
#include "module/mrp/rules/schedule/delivered.h"
#include "module/mrp/rules/schedule/forecasts.h"
#include "module/mrp/rules/schedule/order_terms.h"
#include "module/mrp/rules/schedule/planning.h"
#include "platform/base/errors.h"
#include "platform/database/snapshot.h"

namespace mps {

namespace {
class TLoading {
public:
    TLoading(TMPSEngine& pEngine, const TLoadOptions& pOptions);
    void Load(const std::vector<TMPSKod>& StockList);

private:
    using TLines = std::vector<TStockItem*>;
    void ReadStocks(const std::vector<TMPSKod>& StockList);
    void ReadParams();
    void ReadBalances(const SqlPiece& places);
    void ReadDeliveries(const SqlPiece& places);
    void ReadOrders();
    void ReadForecasts();
    void ReadSavedSchedule();

    TStockKey Stock(TRowReader& row) const;
    const TLines& LinesOf(TStockKey stock) const;  // that plan this stock: its own, or those of its groups
    double InUnit(TStockKey stock, double quantity, int unit = 1) const;  // of the schedule
    void AddOrder(TStockItem& line, const TOrderItem& order, double delivered) const;
    SqlPiece OrderField(int field) const;

    TMPSEngine& engine;
    const TLoadOptions& wanted;
    const TMPSOptions& options;
    const TMrpPar par = InitMrpPar();
    const bool byStock;
    std::unordered_map<TStockKey, TLines> lines;
    std::unordered_map<TStockItem*, double> made;  // by production, of what the saved schedule plans
    std::unordered_map<TTextId, QString> names;
    db::Cell stocks;  // all that are planned, as an array
    std::optional<TPlanKayitlariEngine> records;
    std::optional<TOrderTerms> terms;
};
}

// The depots of production that are not locked; all of the branch when production has none of its own. A company that
// keeps no depots has its stock in depot 0.
static SqlPiece ProductionDepots()
{
    const TMRPSubeDepoParams places = TMRPPlants::Load().OfAll();
    if (NeededSession().Company().LocalDepo != 'E')
        return {"select sube_kodu, 0 as depo_kodu, '' as depo_ismi from tblsubeler where "
            + (places.branches.empty() ? QString("sube_kodu = k_sube()") : places.SubeListSQL("sube_kodu").text)};
    return {"select sube_kodu, depo_kodu, depo_ismi from tblstokdp where coalesce(depo_kilitle, 'H') <> 'E' and "
        + places.Condition("sube_kodu", "depo_kodu").text};
}

SqlPiece OrdersToServe(const QString& lines)
{
    const QString branch = lines + ".sube_kodu";
    return {'(' + branch + " in (-1, k_sube()) or "
        + TMRPPlants::Load().OfAll().Condition(branch, lines + ".depo_kodu").text + ") and "
        + Approved(lines.toUtf8()).text};
}

SqlPiece OrdersDue(const QString& lines, const TLoadOptions& options)
{
    const SqlPiece line{lines}, due{QString("coalesce(%1.irsaliye_tarih, %1.sthar_testar)").arg(lines)};
    const QDate first = options.Schedule.StartDate;
    const SqlPiece late{options.Transfer && first > Today().date()
            ? QString("false")
            : Sql("%1 >= %2 and coalesce(%3.sthar_htur, 'H') <> 'K' and coalesce(%3.sthar_gcmik, 0) > %4", due,
                AcikBelgeBaslangici(first, Today().date()).startOfDay(), line, DeliveredOf(lines))};
    return {Sql("%1 <= %2 and (%1 >= %3 or %4)", due, options.Schedule.EndDate.startOfDay(), first.startOfDay(), late)};
}

TLoading::TLoading(TMPSEngine& pEngine, const TLoadOptions& pOptions)
    : engine(pEngine), wanted(pOptions), options(pOptions.Schedule), byStock(options.KumuleTip == ktStokKodu)
{}

void TLoading::Load(const std::vector<TMPSKod>& StockList)
{
    const auto read = [&] {
        engine.LastMovement = CachedRows(Database().run("select max(inckeyno) as last from tblsthar")).Integer("LAST");
        ReadStocks(StockList);
        ReadParams();
        const SqlPiece places = ProductionDepots();
        ReadBalances(places);
        ReadDeliveries(places);
        ReadOrders();
        ReadForecasts();
        ReadSavedSchedule();
    };
    if (Database().inTransaction())
        read();
    else
        db::InSnapshot(Database(), read);
    for (auto& [line, quantity] : made)  // it lies in the depots already
        for (TPeriodItem& period : line->Periods) {
            const double ready = std::min(quantity, period.MPS);
            period.MPS -= ready;
            quantity -= ready;
        }
    for (auto& [key, line] : engine.StockList()) {
        if (wanted.Transfer)  // also what makes nothing: who has ordered it gets what lies there
            line.MPSExist = true;
        DeductDeliveredFromForecast(line);
        UpdateATP(line);
    }
}

TStockKey TLoading::Stock(TRowReader& row) const
{
    const TTextId stock = row.Code(engine.Ids);
    return {stock, row.Code(engine.Ids)};
}

const TLoading::TLines& TLoading::LinesOf(TStockKey stock) const
{
    static const TLines none;
    const auto found = lines.find(stock);
    return found == lines.end() ? none : found->second;
}

double TLoading::InUnit(TStockKey stock, double quantity, int unit) const
{
    return OlcuBirimiCevir(engine.OlcuBirimleri.at(stock.stock), unit, options.OlcuBr, quantity);
}

// ---- The lines, and the stocks that they plan

void TLoading::ReadStocks(const std::vector<TMPSKod>& StockList)
{
    // The stocks of a group are those whose cards have its code.
    const char* const groupColumn = KumuleTipFieldNames[options.KumuleTip];
    const SqlPiece members{byStock ? QString("cross join lateral (select l.kod as stok_kodu, l.yapkod) b")
                                   : QString("join mpsstokrhb b on b.%1 = l.kod").arg(groupColumn)};
    const SqlPiece onlyProducts{par.RecetesiOlmayanStoklariAnaUretimPlaninaDahilEt
            ? ""
            : "join tblesnstmas e on e.stokkodu = b.stok_kodu and e.mamulmu = 'E' and coalesce(e.yapkod, '') = "
              "k_recipe_variant(b.stok_kodu, b.yapkod)"};
    const auto result = Database().run(
        Sql("select l.no, b.stok_kodu, b.yapkod, s.stok_adi, s.pay_1, s.payda_1, s.pay2, s.payda2, s.olcu_br%1,"
            " s.grup_kodu, s.kod_1, s.kod_2, s.kod_3, s.kod_4, s.kod_5, y.gen_acik, o.oncelik, o.stok_planlama_oncelik,"
            " (select max(m.inckeyno) from tblmpsmas m where m.stok_kodu = l.kod"
            "   and coalesce(m.yapkod, '') = coalesce(l.yapkod, '') and m.mps_periyot_tipi = $3"
            "   and m.baslama_tarihi <= $4 and m.bitis_tarihi >= $5)"
            " from unnest($1::text[], $2::text[]) with ordinality l(kod, yapkod, no) %2 %3"
            " left join stsabit s on s.stok_kodu = b.stok_kodu left join esnyapmas y on y.yapkod = l.yapkod"
            " left join tblmpsoncelik o on o.kod = l.kod and coalesce(o.yapkod, '') = coalesce(l.yapkod, '')"
            "   and o.kumuletip = %4 order by l.no",
            std::clamp(options.OlcuBr, 1, 3), members, onlyProducts, int(options.KumuleTip))
            .toStdString(),
        {ArrayCell(StockList, [](const TMPSKod& each) { return each.Kod; }),
            ArrayCell(StockList, [](const TMPSKod& each) { return each.YapKod; }),
            std::string(1, PeriodTypeCodes[par.AUPDegeriPeriyotTipi]), DayCell(options.EndDate),
            DayCell(options.StartDate)});

    QStringList codes;
    for (TRowReader row(*result); row.Next();) {
        const TMPSKod& asked = StockList.at(size_t(row.Whole()) - 1);
        const TStockKey stock = Stock(row);
        TStockItem& line = engine.AddStock({engine.Ids.Of(asked.Kod), byStock ? engine.Ids.Of(asked.YapKod) : 0});
        const QString name = row.Text();
        line.StockName = asked.Adi.isEmpty() && byStock ? name : asked.Adi;
        TUnitRatios& ratios = engine.OlcuBirimleri[stock.stock];
        for (double TUnitRatios::*ratio :
            {&TUnitRatios::PAY_1, &TUnitRatios::PAYDA_1, &TUnitRatios::PAY2, &TUnitRatios::PAYDA2})
            ratios.*ratio = row.Number();
        line.OlcuBrName = row.Text();
        for (QString TStockItem::*code : {&TStockItem::GrupKodu, &TStockItem::Kod1, &TStockItem::Kod2,
                 &TStockItem::Kod3, &TStockItem::Kod4, &TStockItem::Kod5, &TStockItem::YapAcik}) {
            const QString text = row.Text();
            if (byStock)  // the stocks of a group differ
                line.*code = text;
        }
        line.Oncelik = row.Whole();
        line.prevStokPlanlamaOncelik = row.Whole();
        line.MPSMasIncKeyNo = row.Whole();
        line.MPSExist = line.MPSMasIncKeyNo != 0;  // though it may make nothing

        names[stock.stock] = name;
        TLines& planned = lines[stock];
        if (std::ranges::count(planned, &line) == 0)
            planned.push_back(&line);
        codes += engine.Ids.Text(stock.stock);
    }
    if (codes.isEmpty())
        RaiseWarning(Msg(39302, "No stock was found"));
    codes.removeDuplicates();
    stocks = ArrayCell(codes);
    records.emplace(engine.Ids, false, codes);
    terms.emplace(engine.Ids, *records, options.StartDate);
}

// A group has neither lots nor limits.
void TLoading::ReadParams()
{
    if (!byStock)
        return;
    for (auto& [key, line] : engine.StockList()) {
        const auto limit = [&](double TCariStokRecord::*which) {
            return InUnit(key, records->Limit(key, which, options.StartDate));
        };
        TMPSParams& params = line.Params;
        params.MinStock = line.AsgariLimit = limit(&TCariStokRecord::ASGARI_STOK);
        params.MaxStock = par.AUPMiktariHesaplanirkenAzamiStokDikkateAlinsin ? limit(&TCariStokRecord::AZAMI_STOK) : 0;
        const TCariStokRecord* own = terms->InForce(key);
        if (!own)
            continue;
        params.UseLotSize = own->SIPARIS_POLITIKA != 'K';
        params.LotSize = InUnit(key, own->LOT_SIZE);
        if (params.UseLotSize && params.LotSize == 0)
            params.LotSize = 1;
        params.MinOrderQuantity = InUnit(key, own->MINSIPARISMIKTARI);
        line.StokPlanlamaOncelik = own->ONCELIK;
    }
}

// ---- What is there

// What is there, with all that was made until the last day. Goods that work orders keep for other products are not
// free; those that they keep for a customer's order are, when it is among the needs.
void TLoading::ReadBalances(const SqlPiece& places)
{
    const SqlPiece keptForOrders{wanted.Transfer
            ? QString("false")
            : Sql(
                "i.stok_kodu = r.stok_kodu and exists (select from tblsipatratamam t where %2 and t.sthar_ftirsip = '6'"
                " and t.fisno = i.siparis_no and t.stra_sipkont = i.sipkont and %1)",
                OrdersDue("t", wanted), OrdersToServe("t"))};
    const auto result = Database().run(
        Sql("with places as (%1), amounts as ("
            " select p.stok_kodu, p.yapkod, p.depo_kodu, p.top_giris_mik - p.top_cikis_mik as there, 0 as kept"
            " from tblstokph p join places d using (sube_kodu, depo_kodu) where p.stok_kodu = any($1)"
            " union all"
            " select h.stok_kodu, h.yapkod, d.depo_kodu, -h.sthar_gcmik, 0"
            " from tblsthar h join places d on d.sube_kodu = h.sube_kodu and d.depo_kodu in (0, h.depo_kodu)"
            " where h.stok_kodu = any($1) and h.sthar_tarih >= $2 and k_produced(h.sthar_gckod, h.sthar_htur, "
            "h.sthar_ftirsip)"
            " union all"
            " select r.stok_kodu, r.yapkod, r.depo_kodu, 0, greatest(coalesce(r.rezerve_miktar, 0)"
            "   - coalesce(r.uretim_miktari, 0) - coalesce(r.cikis_miktari, 0), 0)"
            " from tblisemristokbakiye r left join tblisemri i on i.isemrino = r.isemri_no"
            " where r.stok_kodu = any($1) and r.depo_kodu in (select depo_kodu from places) and not (%2))"
            " select stok_kodu, yapkod, depo_kodu,"
            "   (select min(depo_ismi) from places d where d.depo_kodu = amounts.depo_kodu), sum(there), sum(kept)"
            " from amounts group by 1, 2, 3 order by 1, 2, 3",
            places, keptForOrders)
            .toStdString(),
        {stocks, DayCell(options.EndDate.addDays(1))});
    for (TRowReader row(*result); row.Next();) {
        TOnHandItem depot{.Stock = Stock(row)};
        depot.DepoKodu = row.Whole();
        depot.DepoAdi = row.Text();
        depot.TopMik = InUnit(depot.Stock, row.Number());
        depot.RezerveMik = InUnit(depot.Stock, row.Number());
        depot.SerbestMik = depot.TopMik - depot.RezerveMik;
        for (TStockItem* line : LinesOf(depot.Stock)) {
            line->OnHand += depot.SerbestMik;
            if (IsPositive(depot.SerbestMik))
                line->OnHands.push_back(depot);
        }
    }
}

// What customers have taken of a forecast: what was ordered stood in that of the day on which it was due. Where it
// holds no orders, or loses what was delivered of them, only what went out without one. And what production has brought
// since the schedule was planned: it need not make that again.
void TLoading::ReadDeliveries(const SqlPiece& places)
{
    const bool ordersApart = par.MusteriSipTesMiktariTahminlemeMiktarlarindanDusulsun
        || engine.StockList().begin()->second.Params.DemandPolicy == dpSumCustomerOrderOrForecast;
    const auto result = Database().run(
        Sql("with places as (%1) select h.stok_kodu, h.yapkod,"
            " coalesce((select min(coalesce(o.irsaliye_tarih, o.sthar_testar)) from tblsipatra o"
            "   where h.sthar_gckod = 'C' and o.sthar_ftirsip = '6' and o.fisno = h.sthar_sipnum"
            "   and o.stra_sipkont = h.stra_sipkont and %3), h.sthar_tarih), h.sthar_gckod, sum(h.sthar_gcmik)"
            " from tblsthar h join places d on d.sube_kodu = h.sube_kodu and d.depo_kodu in (0, h.depo_kodu)"
            " where h.stok_kodu = any($1) and h.sthar_tarih between $2 and $3"
            " and (h.sthar_gckod = 'C' and h.sthar_ftirsip in ('1', '3') and %2"
            "   or k_produced(h.sthar_gckod, h.sthar_htur, h.sthar_ftirsip)"
            "     and h.inckeyno > (select coalesce(max(sonhareket), 0) from tblmpsmas)) group by 1, 2, 3, 4",
            places, SqlPiece{ordersApart ? "h.sthar_sipnum is null" : "true"},
            DeliveredFor("h.sube_kodu", "o.sube_kodu", "o.sthar_ftirsip", "o.fisno"))
            .toStdString(),
        {stocks, DayCell(options.StartDate), DayCell(options.EndDate)});
    for (TRowReader row(*result); row.Next();) {
        const TStockKey stock = Stock(row);
        const QDate day = row.Day();
        const bool produced = row.Letter() == 'G';
        const double quantity = InUnit(stock, row.Number());
        for (TStockItem* line : LinesOf(stock))
            if (produced)
                made[line] += quantity;
            else if (const int index = GetPeriodIndexByDate(line->Periods, day); index >= 0) {
                line->Periods[size_t(index)].Taken += quantity;
                line->Periods[size_t(index)].Gone[stock] += quantity;
            }
    }
}

// ---- What is ordered

// The texts of an order line in which a company keeps what it has no columns for.
SqlPiece TLoading::OrderField(int field) const
{
    if (!wanted.Transfer || field <= rtsHicbiri || field > rtsSatirAciklama10)
        return {"null"};
    return {(field <= rtsEkAlan2 ? "t." : "a.") + QString(RevTutSahaFieldNames[field])};
}

static int WholeNumberIn(const QString& text)
{
    bool isWhole = false;
    const int number = text.trimmed().toInt(&isWhole);
    return isWhole ? number : 0;
}

void TLoading::ReadOrders()
{
    const TMRPTransferOptions* const transfer = wanted.Transfer;
    QString condition;
    if (transfer && !transfer->SipNo1.isEmpty() && !transfer->SipNo2.isEmpty())
        condition += Sql(" and t.fisno between %1 and %2", transfer->SipNo1, transfer->SipNo2);
    if (transfer && !transfer->PlanKesin.isEmpty())
        condition += Sql(" and coalesce(t.c_yedek6, 'K') = %1", transfer->PlanKesin);
    // Products that work orders keep for their order need not be made again.
    const TMRPPlants plants = transfer ? TMRPPlants::Load() : TMRPPlants();
    const SqlPiece itsDepots = transfer && plants.IsPlantFilterActive(transfer->FabrikaKodu)
        ? plants.FindIt(transfer->FabrikaKodu).DepoListSQL("r.depo_kodu")
        : SqlPiece{"true"};
    const SqlPiece kept{!transfer
            ? QString("0")
            : Sql("(select sum(greatest(coalesce(r.rezerve_miktar, 0)"
                  " - coalesce(r.uretim_miktari, 0) - coalesce(r.cikis_miktari, 0), 0))"
                  " from tblisemri i join tblisemristokbakiye r on r.isemri_no = i.isemrino"
                  " where i.siparis_no = t.fisno and i.sipkont = t.stra_sipkont"
                  " and r.stok_kodu = t.stok_kodu and %1)",
                itsDepots)};
    const SqlPiece notes{transfer ? "left join tblssatirac a on a.sube_kodu = t.sube_kodu and a.bgtip = t.sthar_ftirsip"
                                    " and a.fatno = t.fisno and a.ckod = t.sthar_aciklama and a.sirano = t.sira"
                                  : ""};
    const auto result = Database().run(
        Sql("select t.stok_kodu, t.yapkod, t.inckeyno, t.fisno, t.stra_sipkont, t.sthar_tarih, t.sthar_testar,"
            " coalesce(t.irsaliye_tarih, t.sthar_testar), t.proje_kodu, t.sthar_aciklama, c.cari_isim, d.cari_kod,"
            " d.cari_isim, coalesce(t.c_yedek6, 'K'), t.sthar_htur, coalesce(t.sthar_gcmik, 0), %1, %2, %3, %4, %5"
            " from tblsipatratamam t join tblcasabit c on c.cari_kod = t.sthar_aciklama"
            " left join tblcasabit d on d.cari_kod = t.sthar_carikod %6"
            " where %7 and t.sthar_ftirsip = '6' and t.stok_kodu = any($1) and %8",
            DeliveredOf("t"), kept, OrderField(par.MusteriSiparisiSiralamaKriterininTutulacagiSaha),
            OrderField(transfer ? transfer->RevSaha : rtsHicbiri),
            OrderField(transfer ? WholeNumberIn(InitUrmPar().AlternatifReceteninMusteriSiparisindeTutulacagiAlan) : 0),
            notes, OrdersToServe("t"), OrdersDue("t", wanted))
                .toStdString()
            + condition.toStdString() + " order by 8, 1, 2, t.fisno, t.stra_sipkont",
        {stocks});
    for (TRowReader row(*result); row.Next();) {
        TOrderItem order;
        order.Stock = Stock(row);
        const TLines& planned = LinesOf(order.Stock);
        if (planned.empty())  // another variant
            continue;
        order.IncKeyNo = row.Whole();
        order.SipNo = row.Text();
        order.SipKont = row.Whole();
        order.DocumentDate = row.Day();
        order.DeliveryDate = row.Day();
        order.LoadDate = row.Day();
        order.ProjectCode = row.Text();
        order.CurrAccCode = row.Text();
        order.CurrAccName = row.Text();
        order.TeslimCariKodu = row.Text();
        order.TeslimCariAdi = row.Text();
        order.Kesin_Plan = row.Text();
        const bool closed = row.Letter(' ') == 'K';
        const double ordered = row.Number(), given = row.Number(), reserved = row.Number();
        const QString priority = row.Text();
        order.RevTutSaha = row.Text();
        order.AltRecNo = WholeNumberIn(row.Text());
        order.StockName = names.at(order.Stock.stock);

        const TTextId customer = engine.Ids.Of(order.CurrAccCode);
        if (!priority.isEmpty())
            order.OrderPriority = WholeNumberIn(priority);
        else if (transfer && par.MusteriSiparisOnceligiIcinPlanlamaKayitlarinaBakilsin)
            order.OrderPriority = terms->GetOrderPriority(order.Stock, customer);
        if (!closed && IsPositive(ordered - given)) {
            order.Amount = InUnit(order.Stock, std::max(ordered - given - reserved, 0.0));
            order.AdjLoadDate = terms->GetAdjustedLoadDate(order.Stock, order.LoadDate, customer);
        }
        for (TStockItem* line : planned)
            AddOrder(*line, order, InUnit(order.Stock, given));
    }
}

// Loaded before the first period: it counts in the first one.
void TLoading::AddOrder(TStockItem& line, const TOrderItem& order, double delivered) const
{
    if (line.Periods.empty())
        return;
    const auto periodOf = [&](QDate day) {
        return GetPeriodIndexByDate(line.Periods, std::max(day, line.Periods.front().PeriodMinDate));
    };
    if (const int due = order.AdjLoadDate.isValid() ? periodOf(order.AdjLoadDate) : -1; due >= 0)
        line.CustomerOrders.emplace_back(order).PeriodRef = due;
    if (!par.MusteriSipTesMiktariTahminlemeMiktarlarindanDusulsun || !IsPositive(delivered))
        return;
    if (const int expected = GetPeriodIndexByDate(line.Periods, order.DeliveryDate); expected >= 0) {
        line.Periods[size_t(expected)].MusSipTeslimMikItems.push_back(delivered);
        line.Periods[size_t(expected)].Gone[order.Stock] += delivered;
    }
}

// ---- What is expected, and what was planned

void TLoading::ReadForecasts()
{
    const char* const suffix = options.Taslak ? "" : "_mps";
    const auto result = Database().run(
        Sql("select f.stok_kodu, f.yapkod, f.yilkodu, f.periyot_no, f.miktar, f.baslama_tarihi, f.bitis_tarihi,"
            " f.kumuletip, m.planno, m.periyottip"
            " from tblforecastmas%1 m join tblforecast%1 f on f.planid = m.inckeyno"
            " where m.inckeyno = $1 and f.stok_kodu = any($2) and f.baslama_tarihi <= $3 and f.bitis_tarihi >= $4"
            " order by f.stok_kodu, f.yilkodu, f.periyot_no",
            SqlPiece{suffix})
            .toStdString(),
        {WholeCell(options.ForecastID), stocks, DayCell(options.EndDate), DayCell(options.StartDate)});
    QString plan;
    for (TRowReader row(*result); row.Next();) {
        TDetailItem detail;
        detail.Stock = Stock(row);
        const TLines& planned = LinesOf(detail.Stock);
        if (planned.empty())
            continue;
        detail.period.year = row.Whole();
        detail.period.number = row.Whole();
        detail.Amount = InUnit(detail.Stock, row.Number());
        const QDate first = row.Day(), last = row.Day();
        detail.startDate = terms->GetAdjustedLoadDate(detail.Stock, first);
        detail.endDate = last.addDays(first.daysTo(detail.startDate));
        detail.kumuleTip = TKumuleTipType(row.Whole());
        if (const QString number = row.Text(); number != plan)
            plan = number;
        detail.belgeNo = plan;  // one text for all
        detail.periodType = PeriodTypeOf(QChar(row.Letter('A')));
        detail.StockName = names.at(detail.Stock.stock);
        for (TStockItem* line : planned)
            AddForecast(*line, detail);
    }
    for (auto& [key, line] : engine.StockList())
        SetForecastPercents(line);
}

// The quantities of a group are those of its stocks, whether they were planned as a group or one by one.
void TLoading::ReadSavedSchedule()
{
    const TPeriods periods = engine.Periods();
    if (periods.empty())
        return;
    const auto result = Database().run(
        "select t.stok_kodu, t.yapkod, t.inckeyno, t.yilkodu, t.periyot, t.kulmiktar, t.olcubr_miktar2, t.useredit"
        // the schedules are looked up first: joined, they cost seconds until the server has counted what was just
        // written
        " from tblmpstra t where t.stok_kodu = any($1)"
        " and t.mpsmasid = any(array(select inckeyno from tblmpsmas where mps_periyot_tipi = $2))"
        " and t.yilkodu between $3 and $4 order by t.inckeyno",
        {stocks, std::string(1, PeriodTypeCodes[engine.StockList().begin()->second.Params.PeriodType]),
            WholeCell(periods.front().No.year), WholeCell(periods.back().No.year)});
    for (TRowReader row(*result); row.Next();) {
        const TStockKey stock = Stock(row);
        const int key = row.Whole(), year = row.Whole(), number = row.Whole();
        const double quantity = row.Number();
        const int unit = row.Whole();
        const bool typed = row.IsOn();
        for (TStockItem* line : LinesOf(stock)) {
            line->MPSExist = true;
            const int index = GetPeriodIndexByYearPeriod(line->Periods, {year, number});
            if (index < 0)
                continue;
            TPeriodItem& period = line->Periods[size_t(index)];
            const double planned = InUnit(stock, quantity, unit);
            period.MPS += planned;
            if (typed)
                period.UserEdit = period.SavedAsTyped = true;
            if (byStock)
                period.MPSIncKeyNo = key;
            else
                period.DistributedStokDict[stock] += planned;
        }
    }
}

void LoadSchedule(TMPSEngine& engine, const TLoadOptions& options, const std::vector<TMPSKod>& StockList)
{
    TLoading(engine, options).Load(StockList);
}

}  // namespace mps
