#include "module/orders/engine/conversion/order_list.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/data/value_lists.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"

namespace bulk_conversion {

// ---- The statement

static QString CodeFilter(const QString& column, const QString& text)
{
    return text.isEmpty() ? QString() : Sql(" And %1 In %2", SqlPiece{column}, FilterValues(text));
}

static QString TextFilter(const QString& column, const QString& text)  // a ";" is part of it
{
    return text.isEmpty() || IsWrittenList(text)
        ? CodeFilter(column, text)
        : Sql(" And %1 = %2", SqlPiece{column}, text);
}

// The head office sees all branches, or those that it names. Of an order for several branches (-1) each delivers its
// own lines.
static QString BranchFilter(const QString& column, const TSipToIrsFatFilter& filter)
{
    QStringList named;
    for (const QString& code : FilterValues(filter.BranchCode))
        named += QString::number(code.toInt());
    QString wanted = Sql("%1 = %2", SqlPiece{column}, NeededSession().Branch());
    if (NeededSession().Company().MerkezMi && HasBranches()) {
        wanted = Sql("%1 In (Select SUBE_KODU From RAPORSUBELER)", SqlPiece{column});
        if (!named.isEmpty())
            wanted += Sql(" And %1 In (%2)", SqlPiece{column}, SqlPiece{named.join(',')});
    }
    return " And (" + wanted + " Or MAS.SUBE_KODU = -1)";
}

static QString HeaderFilters(const TSipToIrsFatFilter& f)
{
    QString sql = CodeFilter("MAS.CARI_KODU", f.CustomerCode);
    if (!IsZeroDate(f.OrderDateBegin))
        sql += Sql(" And MAS.TARIH >= %1", f.OrderDateBegin);
    if (!IsZeroDate(f.OrderDateEnd))
        sql += Sql(" And MAS.TARIH <= %1", f.OrderDateEnd);
    if (!f.OrderNoBegin.isEmpty())
        sql += Sql(" And MAS.FATIRS_NO >= %1", f.OrderNoBegin);
    if (!f.OrderNoEnd.isEmpty())
        sql += Sql(" And MAS.FATIRS_NO <= %1", f.OrderNoEnd);
    sql += CodeFilter("MAS.KOSULKODU", f.ConditionCode) + CodeFilter("MAS.PLA_KODU", f.SalePersonCode)
        + CodeFilter("MAS.PROJE_KODU", f.ProjectCode) + CodeFilter("MAS.KOD1", f.SpecialCode1)
        + CodeFilter("MAS.KOD2", f.SpecialCode2) + TextFilter("MAS.ACIKLAMA", f.Description)
        + BranchFilter("MAS.SUBE_KODU", f);
    QString notes;
    for (int i = 1; i <= 16; i++)
        notes += TextFilter("EK.ACIK" + QString::number(i), f.AdditionalDescriptions[i]);
    if (!notes.isEmpty())
        sql += " And Exists (Select 1 From TBLFATUEK EK Where EK.SUBE_KODU = MAS.SUBE_KODU And EK.FKOD = MAS.FTIRSIP"
               " And EK.FATIRSNO = MAS.FATIRS_NO And EK.CKOD = MAS.CARI_KODU"
            + notes + ')';
    return f.AdvancedFilter.isEmpty() ? sql : sql + " And (" + f.AdvancedFilter + ')';
}

// A supplier counts from the day on which he was registered.
static QString EDocumentFilter(const PARAM& prm, const TSipToIrsFatFilter& filter, const TNewDocOptions& options)
{
    const bool invoices = IsInvoice(options.DestinationDocType);
    if (!invoices && !prm.EIRSALIYE)
        return {};
    QString registered = invoices ? "Select 1 From EFATCARIEKR Where KORCARI = MAS.CARI_KODU"
                                  : "Select 1 From EIRSCARIEKR Where KORCARI = MAS.CARI_KODU";
    if (!GoesOut(options.DestinationDocType))
        registered += Sql(
            " And Coalesce(%1,%2) <= %2", SqlPiece{invoices ? "EFATTARIH" : "EIRSTARIH"}, options.DocDate);
    return (filter.OnlyEDocCustomers ? " And Exists (" : " And Not Exists (") + registered + ')';
}

// Where their orders are invoiced in a series of their own, no other series offers them.
static QString MarketplaceFilter(const PARAM& prm, const TSipToIrsFatFilter& filter, const TNewDocOptions& options)
{
    const bool apart = options.DestinationDocType == afSFat && prm.EARSIVUYGULANSIN == 'E' && !filter.OnlyEDocCustomers
        && GetKullaniciSifre() && GetCachedParamQuery(PRM_PAZARYERI)->IsOn("SIPINTERNETFAT");
    if (!apart || IsEfatSeri(prm, options.DocNo, nullptr, true, true, false, false))
        return {};
    return " And Not Exists (Select 1 From TBLPAZARYERISIPARISLER PZ Where PZ.KORVANFISNO = MAS.FATIRS_NO"
           " And PZ.SUBEKODU In (MAS.SUBE_KODU,-1))";
}

// Closed (1) and waiting (3) orders never. Exports (6) go by waybill, unless they are registered for export (5).
static QString TypeFilter(TOrderType wanted, bool invoices)
{
    const QString exported = invoices ? "MAS.TIPI = 6 And MAS.EXPORTTYPE = 5" : "MAS.TIPI = 6";
    const QString domestic = "MAS.TIPI Not In (1,3,6)";
    return " And ("
        + (wanted == otDomestic             ? domestic
                : wanted == otInternational ? exported
                                            : domestic + " Or " + exported)
        + ')';
}

// A parcel counts in its second quantity.
static QString OpenLineFilter(const PARAM& prm, const TSipToIrsFatFilter& filter, TAltFat target)
{
    const TDeliveredColumns delivered = DeliveredColumns(DeliveriesSeenBy(target, filter.SourceDocType, prm), "TRA");
    const QString free = "Case When TRA.L_YEDEK9 = -1 Then TRA.KKMALF Else TRA.STHAR_MALFISK End";
    QString sql = " And Exists (Select 1 From TBLSIPATRA TRA Where " + LinesOfHeader("TRA", "MAS").text
        + " And TRA.STHAR_HTUR = 'H' And (Case When TRA.L_YEDEK9 = -1 Then TRA.STHAR_GCMIK2 Else TRA.STHAR_GCMIK End > "
        + QString("k_got_of_order(%1, %2, %3) Or %3 > %2)").arg(delivered.goods, delivered.free, free)
        + BranchFilter("TRA.SUBE_KODU", filter)
        + Sql(" And (TRA.SUBE_KODU = %1 Or MAS.SUBE_KODU <> -1)", NeededSession().Branch());
    if (!PlannedOrdersToo.IsOn())
        sql += " And Coalesce(TRA.C_YEDEK6,' ') <> 'P'";
    return sql + " And " + Approved("TRA").text + ')';
}

QString OrderListStatement(const PARAM& prm, const TSipToIrsFatFilter& filter, const TNewDocOptions& options)
{
    const QString order = filter.AdvancedOrder.isEmpty()
        ? "MAS.CARI_KOD2,MAS.KOSULKODU,MAS.ACIKLAMA,MAS.PROJE_KODU,MAS.PLA_KODU"
        : filter.AdvancedOrder;
    return Sql("Select MAS.CARI_KODU,CA.CARI_ISIM,MAS.FATIRS_NO,MAS.TARIH,MAS.TIPI,MAS.EXPORTTYPE,"
               "(Select Sum(Coalesce(TRA.STHAR_GCMIK,0) + Coalesce(TRA.EXPORTMIK,0))"
               " From TBLSIPATRA TRA Where %2 And TRA.L_YEDEK9 Is Distinct From -1),"  // a parcel is its contents
               "MAS.GENELTOPLAM,MAS.FATKALEM_ADEDI,MAS.ACIKLAMA,MAS.KDV_DAHILMI,MAS.BAG_TUTAR,MAS.KOD1,MAS.KOD2,"
               "MAS.ODEKOD,MAS.GENISK1TIP,MAS.GENISK2TIP,MAS.GENISK3TIP,MAS.CARI_KOD2,MAS.KOSULKODU,MAS.PLA_KODU,"
               "MAS.PROJE_KODU,MAS.SUBE_KODU,MAS.KAPATILMIS"
               " From TBLSIPAMAS MAS Left Join CASABIT CA On CA.CARI_KOD = MAS.CARI_KODU"
               " Where MAS.FTIRSIP = %1 And Coalesce(MAS.UPDATE_KODU,' ') <> 'Y'",
               AltFatKod[filter.SourceDocType], LinesOfHeader("TRA", "MAS"))
        + HeaderFilters(filter) + EDocumentFilter(prm, filter, options) + MarketplaceFilter(prm, filter, options)
        + TypeFilter(filter.OrderType, IsInvoice(options.DestinationDocType))
        + OpenLineFilter(prm, filter, options.DestinationDocType) + " Order By MAS.CARI_KODU," + order
        + ",MAS.FATIRS_NO";
}

static TOrder OrderOfRow(TXQuery& q)
{
    const auto text = [&](int column) { return q.Fields(column).AsString(); };
    const auto whole = [&](int column) { return q.Fields(column).AsInteger(); };
    const int type = whole(4);
    const bool taxIncluded = text(10) == "E";
    return {.CustomerCode = text(0),
        .CustomerName = text(1),
        .OrderNo = text(2),
        .OrderDate = q.Fields(3).AsDateTime(),
        .OrderType = TFatTip(type),
        .OrderTypeName = type >= ftKapali && type <= ftIhracat ? InvoiceText(537 + type) : QString(),
        .ExportType = TIhrIthTip(whole(5)),
        .ExportTypeName = GetExportTypeText(TIhrIthTip(whole(5))),
        .TotalQuantity = q.Fields(6).AsFloat(),
        .GrandTotal = q.Fields(7).AsFloat(),
        .ItemCount = whole(8),
        .Description = text(9),
        .TaxIncluded = taxIncluded,
        .TaxIncludedStr = taxIncluded ? "Evet" : "Hayır",
        .ConnectionNo = whole(11),
        .SpecialCode1 = text(12),
        .SpecialCode2 = text(13),
        .PaymentCode = text(14),
        .GenDisType1 = whole(15),
        .GenDisType2 = whole(16),
        .GenDisType3 = whole(17),
        .DeliveryCustomerCode = text(18),
        .ConditionCode = text(19),
        .SalePersonCode = text(20),
        .ProjectCode = text(21),
        .BranchCode = whole(22),
        .SipIrsFat = text(23).isEmpty() ? QChar() : text(23)[0]};
}

TOrderList ReadOpenOrders(const PARAM& prm, const TSipToIrsFatFilter& filter, const TNewDocOptions& options)
{
    if (!IsOrder(filter.SourceDocType))
        RaiseWarning(Msg(5601, "Only customer and supplier orders"));
    TOrderList orders;
    TXQuery q;
    q.PacketSize = 0;  // all at once
    for (q.RecSQL(TXQuery::SQLWithNoLock(OrderListStatement(prm, filter, options))); !q.Eof(); q.Next())
        orders.push_back(std::make_unique<TOrder>(OrderOfRow(q)));
    return orders;
}

// ---- Groups

void SortOrders(std::vector<TOrder>& orders, TTransformType by)
{
    const auto place = [](const auto& value) {
        if constexpr (std::is_same_v<decltype(value), const QString&>)
            return SortKey(value);
        else
            return value;
    };
    const auto sort = [&](auto... keys) {
        std::ranges::stable_sort(orders, {}, [&](const TOrder& order) { return std::tuple(place(order.*keys)...); });
    };
    const auto customer = &TOrder::CustomerCode, condition = &TOrder::ConditionCode, number = &TOrder::OrderNo;
    const auto code1 = &TOrder::SpecialCode1, code2 = &TOrder::SpecialCode2;
    const auto contract = &TOrder::ConnectionNo;
    switch (by) {
    case ttOrderNo: return sort(number, customer, condition);
    case ttDeliveryCustomerCode:
        return sort(&TOrder::DeliveryCustomerCode, customer, code1, code2, contract, condition);
    case ttDescription: return sort(&TOrder::Description, number, customer, condition);
    case ttCustomerCode: return sort(customer, code1, code2, contract, condition);
    case ttConditionCode: return sort(customer, condition, code1, code2, contract);
    case ttProjectCode: return sort(customer, &TOrder::ProjectCode, condition);
    }
}

static TSharedTerms TermsOf(const TOrder& order)
{
    return {.type = order.OrderType,
        .exportType = order.ExportType,
        .vatIncluded = order.TaxIncluded,
        .contract = order.ConnectionNo,
        .code1 = order.SpecialCode1,
        .code2 = order.SpecialCode2,
        .plan = order.PaymentCode,
        .discountKinds = {order.GenDisType1, order.GenDisType2, order.GenDisType3}};
}

static bool Merges(const TOrder& a, const TOrder& b, const TNewDocOptions& options)
{
    return options.MergeOrders && a.CustomerCode == b.CustomerCode && MayMerge(TermsOf(a), TermsOf(b))
        && (options.MergeDifferentDeliveryCustomer || a.DeliveryCustomerCode == b.DeliveryCustomerCode)
        && (options.MergeDifferentSalesPerson || a.SalePersonCode == b.SalePersonCode)
        && (options.MergeDifferentCondition || a.ConditionCode == b.ConditionCode)
        && (options.MergeDifferentProjectCode || a.ProjectCode == b.ProjectCode);
}

TOrderGroup FirstGroup(TOrderGroup orders, const TNewDocOptions& options)
{
    size_t count = 1;
    while (count < orders.size() && Merges(orders[0], orders[count], options))
        count++;
    return orders.first(count);
}
}
