/*
 * Sets the dates of the goods on the stored rows of an invoice and then brings the serials of its
 * lines up to date. DateInvoice does the work for one invoice, known by branch, kind, number and
 * customer. DateByWaybills calls it for the invoice at hand, DateInvoicesOf for each invoice that
 * holds a given waybill, so a change on either side leads to the same statements.
 */
#include "module/invoice/document/links/billed/goods_days.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/params.h"
#include "module/stock/serials/serial_writer.h"

// This needs no RaiseVersions: each save of an invoice ends here, and dates its goods anew.
static void DateInvoice(int branch, TAltFat invoice, const PARAM& prm, const QString& number, const QString& customer)
{
    const QChar kind(AltFatKod[invoice]);
    std::vector<db::Bound> statements{Bind("call k_date_billed_goods(%1, %2, %3, %4)", branch, kind, number, customer)};
    // Lines without a link get their maltarihi or, where it is null, the date of the header. The
    // last condition spares rows that already have that date.
    if (prm.IRS_TARIHI_KALSIN == 'E')  // as lines that were made of waybills
        statements.push_back(Bind(
            "update tblsthar l set sthar_tarih=coalesce(maltarihi,h.tarih) from tblfatuirs h where l.sube_kodu=%1 and "
            "sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4 and coalesce(irs_inckeyno,0)=0 and "
            "h.sube_kodu=l.sube_kodu and h.ftirsip=sthar_ftirsip and h.fatirs_no=fisno and h.cari_kodu=sthar_aciklama "
            "and sthar_tarih<>coalesce(maltarihi,h.tarih)",
            branch, kind, number, customer));
    // This select has to stay the last statement, because only the last result is read below.
    statements.push_back(
        Bind("select inckeyno from tblsthar l where sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 and "
             "sthar_aciklama=%4 and exists (select from tblseritra where stra_inc=l.inckeyno)",
            branch, kind, number, customer));
    const CachedRows rows(std::move(Database().runMany(statements).back()));
    // The dates are set in any case; only the refresh of the serials depends on this setting, and
    // it follows the dating.
    if (NeededSession().Company().SeriTakibi != 'E')
        return;
    QList<int> lines;
    for (int row = 0; row < rows.RowCount(); row++)
        lines += rows.Integer("inckeyno", row);
    RefreshLineSerials(lines);
}

void DateByWaybills(const TGnlFat& invoice)
{
    DateInvoice(invoice.FSube_Kodu, invoice.FAltFat, invoice.Prm, invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod);
}

void DateInvoicesOf(const TGnlFat& waybill)
{
    // The parameters must be those of the invoice's kind, not the waybill's, as IRS_TARIHI_KALSIN
    // is read from them. Branch and customer are taken from the waybill.
    const TAltFat kind = waybill.IsSatisTarafi() ? afSFat : afAFat;
    const PARAM prm = GetFatParam(kind);
    for (const QString& invoice : InvoicesHolding({waybill.Ust.FatIrs_No}, waybill))
        DateInvoice(waybill.FSube_Kodu, kind, prm, invoice, waybill.Ust.Cari.Kod);
}
