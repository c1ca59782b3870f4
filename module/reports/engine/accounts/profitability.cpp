#include "module/reports/engine/accounts/profitability.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"

std::optional<double> TKar::Yuzde(bool overCost) const
{
    const long double base = overCost ? Maliyet : Satis;
    return base > 0 ? std::optional(double((Satis - Maliyet) / base * 100)) : std::nullopt;
}

TReportQuery ProfitDocuments(const TPreQuery& data, const TKarlilikSecenekleri& options)
{
    const char* orders = "SELECT SIPANA.*, (SELECT T.CARI_ISIM FROM TBLCASABIT T WHERE T.CARI_KOD = SIPANA.CARI_KOD2)"
                         " AS TESLIM_ISIM FROM SIPANA";
    TReportQuery query(
        data, options.orders ? orders : "SELECT FATANA.* FROM FATANA", options.orders ? "SIPANA" : "FATANA");
    query.Of(options.byLine ? TFaturaRaporSecenekleri{.SubeDahil = options.common.SubeDahil} : options.common);
    return query;
}

QString ProfitDocumentKey(TXQuery& row)
{
    QString key;
    for (const char* field : {"SUBE_KODU", "FTIRSIP", "FATIRS_NO", "CARI_KODU"})
        key += row.FieldByName(field).AsString() + '\n';
    return key;
}

static QString ProfitLinesStatement(const TPreQuery& data, const TKarlilikSecenekleri& options)
{
    // The lines of a price difference (YEDEK M) on a sale stand as receipts.
    const QString direction = options.orders
        ? "case d.ftirsip when '7' then 'G' else 'C' end"
        : Sql("case when d.ftirsip in ('1', '3', '5') and not (%1 = 1 and coalesce(d.yedek, '') = 'M') then 'C' else "
              "'G' end",
            int(options.MiktarsizGoster));
    QString more;
    if (!options.orderLineKind.isEmpty())
        more += Sql(" and l.sthar_htur = %1", options.orderLineKind);
    if (options.byLine) {  // the projects are those of the lines
        more += " and s.stok_kodu is not null";
        if (!options.common.projekod1.trimmed().isEmpty())
            more += Sql(" and l.proje_kodu >= %1", options.common.projekod1);
        if (!options.common.projekod2.trimmed().isEmpty())
            more += Sql(" and l.proje_kodu <= %1", options.common.projekod2);
    }
    for (const auto& [column, first, last] : options.stockRanges)
        if (!first.isEmpty() && !last.isEmpty())
            more += Sql(" and s.%1 between %2 and %3", SqlPiece{column}, first, last);
    // Goods that came back had cost what their sale did, unless somebody has typed another cost.
    const char* sold = options.orders
        ? "select null::int as row, null::date as day"
        : "select s.inckeyno as row, s.maliyettarihi::date as day from tblkalemdetay k "
          "join tblmaliyethareket s on s.fisno = k.iadefaturano and s.sthar_ftirsip = '1' "
          "and s.sube_kodu = l.sube_kodu and s.sthar_aciklama = l.sthar_aciklama and "
          "s.stok_kodu = l.stok_kodu where l.maliyetturu = 'L' and l.sthar_gckod = 'G' and "
          "k.refinckeyno = l.inckeyno and k.tablotipi = 1 and k.iademaliyeti = l.sthar_iaf "
          "order by (s.sira = k.iadesirano) is true desc, s.inckeyno limit 1";
    return Sql(R"(
        select d.sube_kodu, d.ftirsip, d.fatirs_no, d.cari_kodu, %7 as gun, l.stok_kodu, l.yapkod, v.yapacik, l.inckeyno,
               case when l.ekalan_neden = '1' and l.ekalan <> '' then l.ekalan else s.stok_adi end as stok_adi,
               l.sthar_gcmik, l.sthar_gcmik2, l.sthar_htur, l.sthar_iaf, l.sthar_odegun, %8 as iade_maliyeti, r.row as satis, r.day as satis_gunu,
               case when d.ftirsip in ('1', '3') and l.sthar_gckod = 'G' then abs(n.price) else n.price end as net
        from (%1) d
        join %2 l on %5
        cross join lateral (select %6 as price) n
        left join lateral (%9) r on true
        left join tblstsabit s on s.stok_kodu = l.stok_kodu
        left join tblesnyapmas v on v.yapkod = l.yapkod
        where l.sthar_htur <> 'N' and l.sthar_gckod = %3 %4
        order by l.stok_kodu, gun)",
        SqlPiece{ProfitDocuments(data, options).Unordered()},
        SqlPiece{options.orders ? "tblsipatra" : MovementsWith(options.EkMaliyetVar)}, SqlPiece{direction},
        SqlPiece{more}, LinesOfHeader("l", "d"),
        NetPriceOf("l", options.orders ? 2 : 1, options.orders || options.EkMaliyetVar == emvNo ? "0" : "l.ekmaliyet"),
        SqlPiece{options.orders ? "d.tarih" : "l.maliyettarihi"},
        options.orders ? SqlPiece{"0"}
                       : SqlPiece{Sql("case when l.maliyetturu = 'L' and l.sthar_gckod = 'G' then %1 end",
                           CostOfReturn(options.EkMaliyetVar))},
        SqlPiece{sold});
}

static const TSpecialParam lastPurchaseIsCost{
    "FATURA", "SONGIRISFIAT", 44210, "Profitability counts by the chosen method, not by the special"};

QHash<QString, std::vector<TKarSatiri>> ReadProfitLines(
    const TPreQuery& data, const TKarlilikSecenekleri& options, const std::function<bool()>& stopped)
{
    const bool stored = options.MaliyetFiyatiBazAlinsin
        || (GetCachedParamQuery(PRM_STOK)->IsOn("OZEL_MALIYET") && !lastPurchaseIsCost.IsOn());
    const TCostScope scope = ScopeOfCosts(
        options.method, options.common.SubeDahil ? TCostScope::ReportBranches : TCostScope::Branch);
    const bool byDay = options.orders || options.method == TCostMethod::Purchase
        || options.method == TCostMethod::Weighted || options.method == TCostMethod::Monthly;
    QHash<QString, std::vector<TKarSatiri>> documents;
    std::optional<TStockCosts> costs;  // lines come stock by stock, day by day
    std::tuple<QString, QDate, QString> costed;
    TUnitCost cost;
    TXQuery q;
    const auto text = [&q](const char* field) { return q.FieldByName(field).AsString(); };
    const auto number = [&q](const char* field) { return q.FieldByName(field).AsFloat(); };
    for (q.RecSQL(ProfitLinesStatement(data, options)); !q.Eof() && !stopped(); q.Next()) {
        TKarSatiri line{{}, text("STOK_KODU"), text("STOK_ADI"), text("YAPKOD"), text("YAPACIK"), number("STHAR_GCMIK"),
            number("STHAR_GCMIK2"), number("NET"), 0, int(number("STHAR_ODEGUN")), int(number("INCKEYNO"))};
        const QDate day = q.FieldByName("GUN").AsDateTime().date();
        const double back = number("IADE_MALIYETI");  // what a customer gives back had cost that
        const int sale = q.FieldByName("SATIS").AsInteger();
        const QDate left = sale ? q.FieldByName("SATIS_GUNU").AsDateTime().date() : day;
        const std::tuple wanted(line.stock, left, line.variant);
        if (!stored && (back <= 0 || sale) && (wanted != costed || !byDay)) {
            if (!costs || line.stock != std::get<0>(costed))
                costs.emplace(TCostSource{.stock = line.stock, .scope = scope, .EkMaliyetVar = options.EkMaliyetVar});
            cost = costs->CostOfIssue(options.method, options.orders ? 0 : sale ? sale : line.key, left, line.variant);
            costed = wanted;
        }
        const TUnitCost unit = stored ? TUnitCost{.price = number("STHAR_IAF")}
            : back > 0 && !sale       ? TUnitCost{.price = back}
                                      : cost;
        const long double times = text("STHAR_HTUR") == u"E" ? 1 : line.Miktar;
        line.Maliyet = times * unit.price;
        line.Satis = times * line.Net_Fiyat;
        line.purchaseDays = unit.paymentDays;
        documents[ProfitDocumentKey(q)].push_back(std::move(line));
    }
    for (std::vector<TKarSatiri>& lines : documents)
        std::ranges::sort(lines, {}, &TKarSatiri::key);
    return documents;
}
