/*
 * Sums the VAT of saved invoices in four SQL passes and returns one summary. ReadKdvIcmali runs
 * the counts of a TVatCounter in turn; each sends its query through the shared dataset q and adds
 * every row to the summary. All queries start with the columns of GroupColumns and filter by
 * Invoices, so amounts fall under the same projects, branches and blocks. CountRates goes first
 * because its sorted rows set the order of the rates.
 */
#include "module/reports/engine/accounts/vat_summary.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/params.h"

// Rates match by exact equality. A new one goes to the end, so the order of calls shows in the
// list: 1, 10, 20 from one count and 8 from the next stay 1, 10, 20, 8.
void TKdvOranlari::Add(double rate, const TKdvTutarlari& amounts)
{
    const auto known = std::ranges::find(rates, rate, &std::pair<double, TKdvTutarlari>::first);
    (known == rates.end() ? rates.emplace_back(rate, TKdvTutarlari{}) : *known).second += amounts;
    total += amounts;
}

namespace {
class TVatCounter {
public:
    explicit TVatCounter(const TKdvIcmalSecenekleri& chosen) : options(chosen) {}
    void CountRates();
    void CountWithheldOfLines();
    void CountWithheldOfExpenses();
    void CountMarketFees();
    TKdvIcmali summary;
private:
    SqlPiece GroupColumns() const;
    SqlPiece Invoices() const;
    long double Number(const char* field) { return q.FieldByName(field).AsFloat(); }
    size_t Block() { return size_t(Number("BLOK")); }
    void AddTo(size_t block, double rate, const TKdvTutarlari& amounts);
    void Withhold(const QString& share, long double base, long double amount);
    const TKdvIcmalSecenekleri& options;
    const PARAM sales = GetFatParam(afSFat), purchases = GetFatParam(afAFat);
    // Shared by all counts: Number, Block and AddTo read its current row, so a count must finish
    // with its rows before the next query runs.
    TXQuery q;
};

// blok is the index into TKdvBloklari: a sales invoice of type 4 gives 1 + 2 = 3, an ordinary
// purchase 0. These are columns 1 to 3 of every query, and the positions in group by and order by
// rely on that.
SqlPiece TVatCounter::GroupColumns() const
{
    return {Sql("%1 as proje, %2 as sube,"
                " case d.ftirsip when '1' then 1 else 0 end + case when d.tipi in (4, 5) then 2 else 0 end as blok",
        SqlPiece{options.byProject ? "d.proje_kodu" : "''::text"},
        SqlPiece{options.SubelerdeKumulatif ? "0" : "d.sube_kodu"})};
}

// What is still being typed (Y) is no invoice yet, nor is what nobody has approved.
SqlPiece TVatCounter::Invoices() const
{
    // The project condition stands in brackets so that an OR inside it cannot widen the other
    // filters. A null update_kodu passes, and a null onaytipi counts as 'A'.
    return {
        Sql("d.sube_kodu in (select sube_kodu from raporsubeler) and d.tarih between %1 and %2"
            " and d.ftirsip in ('1', '2') and d.tipi between 1 and 6"
            " and d.update_kodu is distinct from 'Y' and (%4 or coalesce(d.onaytipi, 'A') not in ('I', 'U')) and (%3)",
            options.Bas_Trh, options.Bit_Trh,
            SqlPiece{options.projectCondition.trimmed().isEmpty() ? "1 = 1" : options.projectCondition},
            SqlPiece{NeededSession().State().DeskhubVarmi ? "false" : "true"})};
}

void TVatCounter::AddTo(size_t block, double rate, const TKdvTutarlari& amounts)
{
    summary.groups[{q.FieldByName("PROJE").AsString(), int(Number("SUBE"))}][block].Add(rate, amounts);
}

// As the invoices say it. What VAT was taken from, and at which rates extra costs bore it, was for their settings to
// tell.
void TVatCounter::CountRates()
{
    q.RecSQL(Sql("select %1, v.oran, sum(v.matrah) matrah, sum(v.kdv) kdv, sum(v.haric) haric from tblfatuirs d"
                 " cross join lateral jsonb_to_recordset(d.kdvoranlari::jsonb)"
                 " v(oran numeric, matrah numeric, kdv numeric, haric numeric)"
                 " where %2 and (%3 = 1 or v.kdv <> 0) group by 1, 2, 3, 4 order by 4",
        GroupColumns(), Invoices(), int(options.SifirKdvDokulsun)));
    for (; !q.Eof(); q.Next())
        AddTo(Block(), double(Number("ORAN")),
            {.base = Number("MATRAH"), .vat = Number("KDV"), .unclaimed = Number("HARIC")});
}

// The rest of the amounts is counted.
void TVatCounter::Withhold(const QString& share, long double base, long double amount)
{
    const double rate = double(Number("ORAN"));
    AddTo(Block(), rate, {.withheld = amount});
    // Without a share there is no key to list the amount under, so it counts in its group alone. A
    // base of 1000 at rate 20 adds a VAT of 200.
    if (!share.isEmpty())
        summary.withholding[Block()][{rate, share}] += {base, base / 100 * rate, amount};
}

// Of the invoice d, as k.
static constexpr char kLinesWithDetails[] = R"((
            select l.sthar_kdv, k.f_yedek1, k.f_yedek2, k.sthar_tevkifat from tblsthar l
            join tblkalemdetay k on k.refinckeyno = l.inckeyno and k.tablotipi = '1'
            where l.sthar_ftirsip = d.ftirsip and l.fisno = d.fatirs_no and l.sthar_aciklama = d.cari_kodu
                and (l.sube_kodu = d.sube_kodu or d.kapatilmis = 'X' and d.tipi not in (4, 5))) k)";

// The lines keep their shares unrounded: together they come to what the document withholds, and the ledger has. Its VAT
// is rounded, and what is withheld of that again.
void TVatCounter::CountWithheldOfLines()
{
    // Lines that miss the document's amount by mere rounding are scaled to meet it: three lines
    // coming to 99.99 against 100.00 are within 0.006 + 0.015, so each is multiplied by 100 /
    // 99.99. A larger gap leaves them as they are. naktevtutar holds freight's own part with a
    // minus sign: -20 beside a fat_altm2 of -120 leaves 100 for the lines.
    q.RecSQL(Sql(R"(
        select %1, k.sthar_kdv oran, k.f_yedek1 pay, k.f_yedek2 payda, sum(abs(k.sthar_tevkifat)) pay_tutari,
               sum(abs(k.sthar_tevkifat) * case when abs(t.tutar - k.toplam) <= 0.006 + 0.005 * least(k.satir, 10)
                   then t.tutar / k.toplam else 1 end) tevkifat
        from tblfatuirs d
        cross join lateral (select coalesce(d.naktevtutar, 0) - d.fat_altm2 as tutar) t
        cross join lateral (select k.*, sum(abs(k.sthar_tevkifat)) over () toplam, count(*) over () satir from %3
            where k.sthar_tevkifat <> 0) k
        where %2 and d.kdv <> 0 and d.fat_altm2 < 0 and k.sthar_kdv > 0
        group by 1, 2, 3, 4, 5, 6 order by 4, 5)",
        GroupColumns(), Invoices(), SqlPiece{kLinesWithDetails}));
    for (; !q.Eof(); q.Next()) {
        const long double part = Number("PAY"), whole = Number("PAYDA");
        const bool known = part > 0 && whole > 0;
        // The base is worked back from the unscaled amount: 100 withheld as 5/10 means a VAT of
        // 200, at rate 20 a base of 1000. The query admits only rates above 0, so the division
        // holds.
        Withhold(known ? QString("%1/%2").arg(double(part)).arg(double(whole)) : QString(),
            known ? Number("PAY_TUTARI") * whole / part * 100 / Number("ORAN") : 0, Number("TEVKIFAT"));
    }
}

static SqlPiece OfSide(int ofSales, int ofPurchases)
{
    return {Sql("case d.ftirsip when '1' then %1 else %2 end", ofSales, ofPurchases)};
}

// Freight may be withheld by a code of its own. What the lines have of the rest leaves nothing, but for rounding, or
// the document was withheld by one share, which counts for all its VAT.
void TVatCounter::CountWithheldOfExpenses()
{
    // Freight with its own amount takes that. Otherwise, if the lines do not explain the document,
    // an expense takes a part in proportion to its VAT: with 100 withheld of a VAT of 200, a cost
    // of 100 at rate 20 bears 20, so 10 is withheld and pay is 10 * 1000 / (100 * 20) = 5. In
    // other cases the amount is null and the row drops out.
    q.RecSQL(Sql(R"(
        select %1, e.oran, round((w.tutar * 1000 / (e.tutar * e.oran))::numeric, 1) pay, sum(e.tutar) tutar,
               sum(w.tutar) tevkifat
        from tblfatuirs d
        cross join lateral (select coalesce(d.fat_altm1_kdvoran, %3) as freight,
            coalesce(d.fat_altm3_kdvoran, %4) as third) r
        cross join lateral (select coalesce(d.naktevtutar, 0) as own) n
        cross join lateral (select count(*) > 0
                and abs(n.own - d.fat_altm2 - sum(abs(k.sthar_tevkifat))) > 0.006 + 0.005 * least(count(*), 10) as bydocument
            from %5 where k.f_yedek1 > 0 or k.sthar_tevkifat <> 0) g
        cross join lateral (values (d.fat_altm1, r.freight, n.own), (d.fat_altm3, r.third, 0)) e (tutar, oran, own)
        cross join lateral (select case when e.own <> 0 then -e.own when g.bydocument
            then (n.own - d.fat_altm2) * e.tutar * e.oran / 100
                / nullif(d.kdv - case when n.own <> 0 then d.fat_altm1 * r.freight / 100 else 0 end, 0) end as tutar) w
        where %2 and d.kdv <> 0 and d.fat_altm2 < 0 and e.tutar <> 0 and e.oran > 0 and abs(w.tutar) > 0.001
        group by 1, 2, 3, 4, 5 order by 4, 5)",
        GroupColumns(), Invoices(), OfSide(sales.NAKLIYE_KDV_ORANI, purchases.NAKLIYE_KDV_ORANI),
        OfSide(sales.FAT_ALTM3_KDVORAN, purchases.FAT_ALTM3_KDVORAN), SqlPiece{kLinesWithDetails}));
    for (; !q.Eof(); q.Next())
        Withhold(QString("%1/10").arg(double(Number("PAY"))), Number("TUTAR"), Number("TEVKIFAT"));
}

// Services of the market's agent: he sells them on a purchase of his, and is paid for them on a sale to him.
void TVatCounter::CountMarketFees()
{
    QStringList fees;
    // The fees lie side by side in one row; the values list makes them a row each, to be grouped
    // by rate.
    for (const char* fee :
        {"komisyon", "navlun", "hammaliye", "gelirver", "bagtev", "rusum", "ticborsasi", "millisavunmafon", "diger"})
        fees += QString("(round(m.hks%1kdvoran), m.hks%1tutar, m.hks%1kdvtutar)").arg(fee);
    q.RecSQL(Sql("select %1, f.oran, sum(f.tutar) tutar, sum(f.kdv) kdv from tblfatuirs d join tblhalmasrafek m"
                 " on m.sube_kodu = d.sube_kodu and m.fkod = d.ftirsip and m.fatirsno = d.fatirs_no"
                 " and m.ckod = d.cari_kodu cross join lateral (values %2) f (oran, tutar, kdv)"
                 " where %3 and d.halfat = %4 and f.kdv <> 0 group by 1, 2, 3, 4 order by 4",
        GroupColumns(), SqlPiece{fees.join(", ")}, Invoices(), int(THalFatTip::ftHalKomisyon)));
    // Flipping the lowest bit swaps purchase and sale but keeps returns among returns: 0 becomes
    // 1, 3 becomes 2.
    for (; !q.Eof(); q.Next())
        AddTo(Block() ^ 1, double(Number("ORAN")), {Number("TUTAR"), Number("KDV")});
}
}

TKdvIcmali ReadKdvIcmali(const TKdvIcmalSecenekleri& options)
{
    TVatCounter counter(options);
    counter.CountRates();
    counter.CountWithheldOfLines();
    counter.CountWithheldOfExpenses();
    counter.CountMarketFees();
    // Any count can create a group, so only after the last is it known whether this empty one is
    // needed.
    if (counter.summary.groups.empty())
        counter.summary.groups[{QString(), NeededSession().Branch()}] = {};
    return std::move(counter.summary);
}
