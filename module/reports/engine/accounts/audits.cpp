#include "module/reports/engine/accounts/audits.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/reports/engine/report_query.h"

QString AuditStatement(const TPreQuery& data, bool allBranches, bool withLedger)
{
    TReportQuery headers(data, "SELECT FATANA.* FROM FATANA", "FATANA");
    headers.Of({.SubeDahil = allBranches}).Where("FATANA.FTIRSIP BETWEEN '1' AND '9'");
    const char* ledger = R"(
        cross join lateral (select sum(greatest(signed, 0)) as ent_borc, sum(greatest(-signed, 0)) as ent_alacak
            from (select case when mgecdk in ('DD', 'KA', 'CA', 'SA') then tutar
                              when mgecdk in ('KB', 'CB', 'SB') then -tutar end as signed
                  from tblmuhagec where entegrefkey = k.ref and sube_kodu = d.sube_kodu and kayittipi in (1, 2)) g) e
        cross join lateral (select sum(tutar) filter (where ba = '1') as fis_borc, sum(tutar) filter (where ba = '2') as fis_alacak
            from tblmuhfis where entegrefkey = k.ref and sube_kodu = d.sube_kodu) m)";
    return Sql(R"(
        select * from (%1) d
        cross join lateral (select left('01' || d.ftirsip || d.fatirs_no || d.cari_kodu, 50) as ref,
            case when d.ftirsip in ('1', '3', '8') then 'C' else 'G' end as yon) k
        cross join lateral (select sum(worth) as stok, sum(worth / (1 + coalesce(sthar_kdv, 0) / 100)) as stok_kdvsiz
            from (select sthar_kdv, case when sthar_gcmik <= 0 then abs(sthar_bf)
                                         when sthar_gckod = k.yon then sthar_gcmik * sthar_bf end as worth
                  from tblsthar where sube_kodu = d.sube_kodu and sthar_ftirsip = d.ftirsip and fisno = d.fatirs_no
                       and sthar_aciklama = d.cari_kodu and sthar_htur <> 'N') l) s
        cross join lateral (select sum(borc) as cari_borc, sum(alacak) as cari_alacak
            from tblcahar where ent_ref_key = k.ref and sube_kodu = d.sube_kodu) c
        %2 order by %3)",
        SqlPiece{headers.Unordered()}, SqlPiece{withLedger ? ledger : ""},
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
};

constexpr int64_t OneLira = 100;
int64_t KurusApart(double a, double b) { return std::abs(std::llround(a * 100) - std::llround(b * 100)); }

// Prices that include VAT: with discounts the document's VAT is less than what the gross prices hold.
bool StockAgrees(const TAuditedRow& d)
{
    const auto fits = [&d](double worth) { return KurusApart(worth, d["BRUTTUTAR"]) <= OneLira; };
    return d.Text("KDV_DAHILMI") == u"E" ? fits(d["STOK"] - d["KDV"]) || fits(d["STOK_KDVSIZ"]) : fits(d["STOK"]);
}

std::optional<TAuditFinding> JournalFault(const TAuditedRow& d)
{
    const TFatura_entegre& posting = NeededSession().Company().Ent_F;
    if (!(d.IsSale() ? posting.SalesInvoiceIntegration : posting.PurchaseInvoiceIntegration))
        return {};
    const bool discountsApart = d.IsSale() ? posting.SalesDiscountIntegration : posting.PurchaseDiscountIntegration;
    const double total = d["GENELTOPLAM"] + (discountsApart ? d.Discounts() : 0);
    const bool debit = d.IsSale() != (d["TIPI"] == 1 || d["TIPI"] == 3);
    const double waiting = d[debit ? "ENT_BORC" : "ENT_ALACAK"];
    const double posted = waiting > 0 ? waiting : d[debit ? "FIS_BORC" : "FIS_ALACAK"];
    // Withheld VAT and an amount rounded off may stand on the customer's side, in lines of their own.
    for (const double withheld : {0.0, std::max(-d["FAT_ALTM2"], 0.0)})
        for (const double rounded : {0.0, std::abs(d["YUVARLAMA"])})
            if (KurusApart(posted, total + withheld + rounded) == 0)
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
    if (!d.IsInvoice())  // only invoices reach the accounts
        return {};
    if (d["TIPI"] == 2 && KurusApart(d[d.IsSale() ? "CARI_BORC" : "CARI_ALACAK"], total) != 0)
        return TAuditFinding{TAuditFault::Customer, total};
    return JournalFault(d);
}

std::vector<TAuditFault> StockAndCustomerFaults(TXQuery& row)
{
    const TAuditedRow d{row};
    std::vector<TAuditFault> faults;
    const bool onAccount = d.IsInvoice() && (d["TIPI"] == 2 || d["TIPI"] == 4 || d["TIPI"] == 5);
    const double net = d.Sum({"BRUTTUTAR", "FAT_ALTM1", "FAT_ALTM2", "FAT_ALTM3", "OTV", "KDV"}) - d.Discounts();
    if (onAccount && KurusApart(d.Sum({"CARI_BORC", "CARI_ALACAK"}), net) > OneLira)
        faults.push_back(TAuditFault::Customer);
    if (!StockAgrees(d))
        faults.push_back(TAuditFault::Stock);
    return faults;
}
