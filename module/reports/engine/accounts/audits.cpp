#include "module/reports/engine/accounts/audits.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/ledger/posted.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/params.h"
#include "module/reports/engine/report_query.h"

// Of one side: the VAT of a header's extra costs, of which the second may be withheld VAT, by the rates that it keeps
// (h) or else by those of the parameters; and whether these put VAT into its prices.
static SqlPiece AuditTerms(TAltFat kind, const char* direction)
{
    const PARAM prm = GetFatParam(kind);
    return {Sql("select (coalesce(d.fat_altm1, 0) * coalesce(h.fat_altm1_kdvoran, %1)"
                " + greatest(d.fat_altm2, 0) * coalesce(h.fat_altm2_kdvoran, %2)"
                " + coalesce(d.fat_altm3, 0) * coalesce(h.fat_altm3_kdvoran, %3)) / 100 as masraf_kdv,"
                " %4 as kdv_eklenir where k.yon = %5",
        int(prm.NAKLIYE_KDV_ORANI), int(prm.SIGORTA_FON_KDV_ORAN), int(prm.FAT_ALTM3_KDVORAN),
        int(prm.KDVEKLENSIN == 'E'), direction)};
}

// A line without a quantity is worth its price, on either side. What others have taken of a waybill (A, E, Z of a sale,
// B, F of a purchase) is part of it: its quantity stands in F_YEDEK3, with the free goods. Those may bear VAT. The
// lines of transfers and slips (8, 9) name no customer: the mark of their header tells them apart. Samples (F) are not
// owed.
static constexpr char kAuditedLines[] = R"(
    select sum(times * sthar_bf) as stok, sum(times * sthar_bf / (1 + coalesce(sthar_kdv, 0) / 100)) as stok_kdvsiz,
           sum(times * sthar_nf) as stok_net,
           sum(malfazlasi * sthar_bf * sthar_kdv / (100 + sthar_kdv)) as mf_brut_kdv,
           sum(malfazlasi * sthar_nf * sthar_kdv / 100) as mf_net_kdv, sum(gekap) as gekap,
           count(*) filter (where sthar_htur = 'F') as numune
    from (select l.sthar_kdv, l.sthar_htur, l.sthar_bf, abs(%2) * sign(l.sthar_bf) as sthar_nf,
                 case when m.miktar = 0 then sign(l.sthar_bf) when l.sthar_gckod = k.yon then m.miktar end as times,
                 m.malfazlasi,
                 coalesce(t.gekaptutar, 0) + coalesce(t.gekapambalajtutar, 0) as gekap
          from tblsthar l
          left join tblkalemdetay t on t.sube_kodu = l.sube_kodu and t.tablotipi = '1' and t.refinckeyno = l.inckeyno
          cross join lateral (select l.sthar_ftirsip <> d.ftirsip as alinan) a
          cross join lateral (
              select case when a.alinan then coalesce(l.f_yedek3, 0)
                          else coalesce(l.sthar_gcmik, 0) + coalesce(l.exportmik, 0) end as miktar,
                     coalesce(case when a.alinan then l.f_yedek4 else l.sthar_malfisk end, 0) as malfazlasi) m
          where %1 and l.fisno = d.fatirs_no
                and l.sthar_ftirsip = any(case d.ftirsip when '3' then array['3', 'A', 'E', 'Z']::bpchar[]
                                                         when '4' then array['4', 'B', 'F']::bpchar[]
                                                         else array[d.ftirsip] end)
                and (a.alinan or l.sthar_htur is distinct from 'N')
                and case when d.ftirsip in ('8', '9') then coalesce(l.c_yedek6, ' ') = coalesce(d.yedek, ' ')
                         else l.sthar_aciklama = d.cari_kodu end) lines)";

// A payment that came with the invoice stands under the same key.
static constexpr char kAuditedMovements[] = R"(
    select sum(coalesce(borc, 0) - coalesce(alacak, 0)) filter (where hareket_turu in ('B', 'C')) as cari_borc,
           count(*) as cari_hareket, count(*) filter (where hareket_turu not in ('B', 'C')) as odeme,
           abs(sum(coalesce(borc, 0) - coalesce(alacak, 0)) filter (where hareket_turu not in ('B', 'C'))) as odenen
    from tblcahar where ent_ref_key = k.ref and sube_kodu = d.sube_kodu)";

// Rows that wait for the ledger, and its voucher.
static constexpr char kAuditedJournal[] = R"(
    cross join lateral (select sum(greatest(signed, 0)) as ent_borc, sum(greatest(-signed, 0)) as ent_alacak,
            (sum(signed) = 0 and bool_or(abs(signed) = -d.geneltoplam))::int as ent_geri
        from (select case when mgecdk in ('DD', 'KA', 'CA', 'SA') then tutar
                          when mgecdk in ('KB', 'CB', 'SB') then -tutar end as signed
              from tblmuhagec w where entegrefkey = k.ref and sube_kodu = d.sube_kodu and %1) g) e
    cross join lateral (select sum(tutar) filter (where ba = '1') as fis_borc, sum(tutar) filter (where ba = '2') as fis_alacak,
            (sum(case ba when '1' then tutar else -tutar end) = 0 and bool_or(abs(tutar) = -d.geneltoplam))::int as fis_geri
        from tblmuhfis f where entegrefkey = k.ref and sube_kodu = d.sube_kodu and %2) m
    cross join lateral (select sum(tutar) as kesinti from tblbnkheskstdetay  -- what banks keep of card payments
        where entegrefkey = k.ref and sube_kodu = d.sube_kodu) b)";

QString AuditStatement(const TPreQuery& data, bool allBranches, bool withLedger)
{
    TReportQuery headers(data, "SELECT FATANA.* FROM FATANA", "FATANA");
    headers.Of({.SubeDahil = allBranches}).Where("FATANA.FTIRSIP BETWEEN '1' AND '9'");
    headers.Where("FATANA.UPDATE_KODU IS DISTINCT FROM 'Y'");  // nothing is posted while it is typed
    return Sql(R"(
        select * from (%1) d
        cross join lateral (select left('01' || d.ftirsip || d.fatirs_no || d.cari_kodu, 50) as ref,
            case when d.ftirsip in ('1', '3', '8') then 'C' else 'G' end as yon) k
        left join lateral (select otvtevtutar, fat_altm1_kdvoran, fat_altm2_kdvoran, fat_altm3_kdvoran,
                case when externalrefid like '{%"Ithalat":{%' then fat_altm1 end as ithalat_masraf,  -- owed to others
                case when externalrefid like '{%"Ithalat":{%"CariyeYazma":true%' then geneltoplam
                    when externalrefid like '{%"ReturnsDeferredVat":true%' then d.kdv + coalesce(d.otv, 0) end as cariye_yazilmayan
            from tblfatuirs where sube_kodu = d.sube_kodu
            and ftirsip = d.ftirsip and fatirs_no = d.fatirs_no and cari_kodu = d.cari_kodu) h on true
        cross join lateral (%2 union all %3) p
        cross join lateral (%4) s
        cross join lateral (%5) c
        %6 order by %7)",
        SqlPiece{headers.Unordered()}, AuditTerms(afSFat, "C"), AuditTerms(afAFat, "G"),
        SqlPiece{Sql(kAuditedLines, InBranchesOfHeader("l.sube_kodu", "d"), NetPriceOf("l"))},
        SqlPiece{kAuditedMovements},
        SqlPiece{withLedger ? Sql(kAuditedJournal, StandsAmongWaiting("w"), StandsInLedger("f")) : QString()},
        SqlPiece{withLedger ? "d.tarih, d.ftirsip, d.fatirs_no" : "d.ftirsip, d.fatirs_no"});
}

namespace {
struct TAuditedRow {
    TXQuery& row;
    double operator[](const char* field) const { return row.FieldByName(field).AsFloat(); }
    QString Text(const char* field) const { return row.FieldByName(field).AsString(); }
    double Sum(std::initializer_list<const char*> fields) const
    {
        long double sum = 0;
        for (const char* field : fields)
            sum += (*this)[field];
        return double(sum);
    }
    double Discounts() const { return Sum({"MFAZ_ISKT", "SAT_ISKT", "GEN_ISK1T", "GEN_ISK2T", "GEN_ISK3T"}); }
    bool IsInvoice() const { return Text("FTIRSIP") == u"1" || Text("FTIRSIP") == u"2"; }
    bool IsSale() const { return Text("YON") == u"C"; }
    bool Is(TFatTip type) const { return (*this)["TIPI"] == FatTipKod[type]; }
    bool InCash() const
    {
        return Is(ftKapali) || Is(ftMuhtelIf) || ((Is(ftIade) || Is(ftZIade)) && Text("CARI_KODU") == kWalkIn);
    }
    bool IsOwed() const { return IsInvoice() && (*this)["NUMUNE"] == 0; }
    double OnAccount() const { return IsSale() ? (*this)["CARI_BORC"] : -(*this)["CARI_BORC"]; }
    double Owed(double total) const { return total - (*this)["CARIYE_YAZILMAYAN"]; }
};

constexpr int64_t OneLira = 100;
int64_t KurusApart(double a, double b) { return std::abs(std::llround(a * 100) - std::llround(b * 100)); }

// The gross amount is without taxes. Where prices include them, VAT came off after the discounts or before them.
bool StockAgrees(const TAuditedRow& d)
{
    const auto fits = [&d](double worth) { return KurusApart(worth, d["BRUTTUTAR"]) <= OneLira; };
    const double vatOfGoods = d["KDV"] - d["MASRAF_KDV"];
    const bool included = d.Text("KDV_DAHILMI") == u"E";
    const auto fitsWithVat = [&](double ofFreeGoods) { return fits(d["STOK"] - vatOfGoods + ofFreeGoods - d["OTV"]); };
    if (included ? fitsWithVat(0) || fitsWithVat(d["MF_BRUT_KDV"]) || fitsWithVat(d["MF_NET_KDV"])
                || fits(d["STOK_KDVSIZ"] - d["OTV"])
                 : fits(d["STOK"]))
        return true;
    if (d["KDV_EKLENIR"] == 0 || !d.IsInvoice())
        return false;
    // Where VAT counts as a cost, the gross amount has it and the rows have lost its rate: what it was on the discounts
    // and on the special tax is not known any more.
    const double worth = included ? d["STOK"] : d["STOK_NET"] + d.Discounts();
    const double apart = worth + d["MASRAF_KDV"] - d["BRUTTUTAR"];
    return std::abs(apart) <= 1 + d["OTV"] + (included ? d.Discounts() : 0);
}

// The sums of a journal's sides exceed the total by whatever stands on the customer's side in a line of its own. Which
// of these do is a matter of settings that may have changed since.
std::vector<double> PossibleJournalSums(const TAuditedRow& d, double total)
{
    const bool paidAtOnce = d["ODEME"] > 0 || (d.Is(ftKapali) && d["CARI_HAREKET"] > 0);
    std::vector<double> sums{std::abs(total)};
    for (const double part : {d["ITHALAT_MASRAF"], -d["FAT_ALTM1"], -d["FAT_ALTM2"], -d["FAT_ALTM3"], -d["OTVTEVTUTAR"],
             -d["YUVARLAMA"], paidAtOnce ? std::abs(total) : 0, d["ODENEN"] == std::abs(total) ? 0 : d["ODENEN"],
             d.Discounts(), d["KESINTI"]})
        for (size_t i = 0, known = sums.size(); part > 0 && i < known; i++)
            sums.push_back(sums[i] + part);
    return sums;
}

bool HasJournal(const TAuditedRow& d)
{
    const TG_VClass& company = NeededSession().Company();
    const bool trial = d.Text("KOD2") == u"X", free = d.Is(ftIhracat) && d.Text("AMBAR_KBLNO") == kFreeOfCharge;
    return d.IsInvoice() && !trial && !free && company.MhHesEnt != 'H'
        && (d.IsSale() ? company.Ent_F.SalesInvoiceIntegration : company.Ent_F.PurchaseInvoiceIntegration);
}

std::optional<TAuditFinding> JournalFault(const TAuditedRow& d)
{
    const double total = d["GENELTOPLAM"];
    const bool debit = d.IsSale() != d.InCash();
    const double waiting = d[debit ? "ENT_BORC" : "ENT_ALACAK"];
    const double posted = waiting > 0 ? waiting : d[debit ? "FIS_BORC" : "FIS_ALACAK"];
    for (const double sum : PossibleJournalSums(d, total))
        if (KurusApart(posted, sum) == 0)
            return {};
    // Where more comes back than is bought, either side has some of the goods: one row is the money, and all balance.
    if (d[waiting > 0 ? "ENT_GERI" : "FIS_GERI"] != 0)
        return {};
    return TAuditFinding{waiting > 0 ? TAuditFault::Integration : TAuditFault::Ledger, total};
}
}

std::optional<TAuditFinding> FirstAuditFault(TXQuery& row)
{
    const TAuditedRow d{row};
    const double total = d["GENELTOPLAM"];
    if (!StockAgrees(d))
        return TAuditFinding{TAuditFault::Stock, total};
    if (d.IsOwed() && d.Is(ftAcik) && KurusApart(d.OnAccount(), d.Owed(total)) != 0)
        return TAuditFinding{TAuditFault::Customer, total};
    return HasJournal(d) ? JournalFault(d) : std::nullopt;
}

std::vector<TAuditFault> StockAndCustomerFaults(TXQuery& row)
{
    const TAuditedRow d{row};
    std::vector<TAuditFault> faults;
    const bool onAccount = d.IsOwed() && !d.InCash() && (d.Is(ftAcik) || d.Is(ftIade) || d.Is(ftZIade));
    const double net = d["BRUTTUTAR"] - d.Discounts()
        + d.Sum({"FAT_ALTM1", "FAT_ALTM2", "FAT_ALTM3", "OTV", "OTVTEVTUTAR", "GEKAP", "KDV", "YUVARLAMA"})
        - d["ITHALAT_MASRAF"];
    if (onAccount && KurusApart(d.OnAccount(), d.Owed(net)) > OneLira)
        faults.push_back(TAuditFault::Customer);
    if (!StockAgrees(d))
        faults.push_back(TAuditFault::Stock);
    return faults;
}
