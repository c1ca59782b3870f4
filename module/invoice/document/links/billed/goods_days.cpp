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
static void DateInvoice(int branch, TAltFat invoice, const QString& number, const QString& customer)
{
    const QChar kind(AltFatKod[invoice]);
    Database().run(Bind("call k_date_billed_goods(%1, %2, %3, %4)", branch, kind, number, customer));
    if (GetFatParam(invoice).IRS_TARIHI_KALSIN == 'E')  // as lines that were made of waybills
        Database().run(Bind(
            "update tblsthar l set sthar_tarih=coalesce(maltarihi,h.tarih) from tblfatuirs h where l.sube_kodu=%1 and "
            "sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4 and coalesce(irs_inckeyno,0)=0 and "
            "h.sube_kodu=l.sube_kodu and h.ftirsip=sthar_ftirsip and h.fatirs_no=fisno and h.cari_kodu=sthar_aciklama "
            "and sthar_tarih<>coalesce(maltarihi,h.tarih)",
            branch, kind, number, customer));
    if (NeededSession().Company().SeriTakibi != 'E')
        return;
    const CachedRows rows(Database().run(
        Bind("select inckeyno from tblsthar where sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4",
            branch, kind, number, customer)));
    QList<int> lines;
    for (int row = 0; row < rows.RowCount(); row++)
        lines += rows.Integer("inckeyno", row);
    RefreshLineSerials(lines);
}

void DateByWaybills(const TGnlFat& invoice)
{
    DateInvoice(invoice.FSube_Kodu, invoice.FAltFat, invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod);
}

void DateInvoicesOf(const TGnlFat& waybill)
{
    const TAltFat kind = waybill.IsSatisTarafi() ? afSFat : afAFat;
    for (const QString& invoice : InvoicesHolding({waybill.Ust.FatIrs_No}, waybill))
        DateInvoice(waybill.FSube_Kodu, kind, invoice, waybill.Ust.Cari.Kod);
}
