/*
 * Builds the SQL by which other statements reach the waybill rows of a purchase: a condition for
 * the open ones, and a subselect with names of its own for those set aside. GoodsAside and
 * AskGoodsAside share one text for the latter, the first to be put into a larger statement, the
 * second to be run by itself with bound values.
 */
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/core/sql/bound_sql.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/waybills/waybill_parking.h"

SqlPiece OpenRows(const TGnlFat& invoice, const QStringList& waybills)
{
    return {Sql("sube_kodu=%1 and sthar_ftirsip='4' and sthar_aciklama=%2 and fisno in %3", int(invoice.FSube_Kodu),
        invoice.Ust.Cari.Kod, waybills)};
}

// Both users fill the places in this order: branch, kinds, account, invoice number. yedek13 bears
// two things: -1 says beside, and a number above 0 is the joined row. Otherwise joined is null,
// not 0.
static const QString kGoodsAside =
    "(select inckeyno as key, fisno as waybill, sthar_tarih as day, stra_irskont as place, sira as rank, "
    "sthar_sipnum as order_number, depo_kodu as warehouse, stok_kodu as stock, coalesce(yapkod,'') as "
    "variant, f_yedek3 as pieces, coalesce(nullif(ekalan1,''),ekalan) as supplier_name, "
    "coalesce(l_yedek9,0) as parcel, coalesce(yedek13,0)=-1 as beside, sthar_ftirsip in ('A','B') as "
    "whole, case when yedek13>0 then yedek13 end as joined from tblsthar where sube_kodu=%1 and "
    "sthar_ftirsip in %2 and sthar_aciklama=%3 and irsaliye_no=%4) aside";

SqlPiece GoodsAside(const TGnlFat& invoice)
{
    return {Sql(kGoodsAside, int(invoice.FSube_Kodu), SetAsideKinds(invoice.IsSatisTarafi()), invoice.Ust.Cari.Kod,
        invoice.Ust.FatIrs_No)};
}

db::Bound AskGoodsAside(const TGnlFat& invoice, const QString& columns, const QString& condition)
{
    // The kinds go into the text itself, so it stays the same from invoice to invoice while
    // branch, account and number are bound.
    return Bind("select " + columns + " from " + kGoodsAside + " where " + condition, int(invoice.FSube_Kodu),
        SqlPiece{MultiValueToSqlList(SetAsideKinds(invoice.IsSatisTarafi()))}, invoice.Ust.Cari.Kod,
        invoice.Ust.FatIrs_No);
}
