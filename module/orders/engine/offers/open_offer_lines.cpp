/*
 * Builds one select statement from the filter and the caller's restrictions, runs it and copies
 * each row into a record of its own. The statement decides which lines count as open; the copying
 * brings quantities into the unit of the line. Requests and offers come from two views in which a
 * request number stands in different fields, FATIRS_NO or TALEP_NO, so several conditions depend
 * on the kind.
 */
#include "module/orders/engine/offers/open_offer_lines.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/export_types.h"
#include "module/reports/engine/report_query.h"

QString OfferLinesView(TAltFat kind) { return IsRequest(kind) ? "TALEPTRAOTR" : "TEKLIFTRAOTR"; }

static QString OpenLinesStatement(const TOfferLineFilter& filter, TPreQuery restrictions)
{
    const QString view = OfferLinesView(filter.kind);
    const bool requests = IsRequest(filter.kind);
    // The order of the restrictions is dropped from this copy, so that sorting by stock below is
    // not preceded by another one.
    if (filter.byStock)
        restrictions.order.clear();
    TReportQuery query(restrictions, Sql("Select * From %1", SqlPiece{view}), view);
    // A line is open while its quantity exceeds what was ordered: 100 with 40 ordered stays, 100
    // with 100 goes. Where L_YEDEK9 is -1 the second quantity is compared instead, and OpenLineOf
    // must choose in the same way. Rows with a positive L_YEDEK9 are left out.
    query.Where(Sql("SUBE_KODU = %1 And FTIRSIP = %2", NeededSession().Branch(), AltFatKod[filter.kind]))
        .Where("TIPI Not In (1, 3) And STHAR_HTUR = 'H' And Coalesce(UPDATE_KODU, ' ') <> 'Y'")
        .Where("L_YEDEK9 <= 0 And Case When L_YEDEK9 = -1 Then STHAR_GCMIK2 Else STHAR_GCMIK End > FIRMA_DOVTUT")
        .Where(Sql(filter.sundry ? "CARI_KODU = %1" : "CARI_KODU <> %1", kSundryCustomer))
        .Where(Approved().text)
        .Equal(requests ? "FATIRS_NO" : "TALEP_NO", filter.request)
        .Equal("FATIRS_NO", filter.offer)
        .Equal("CARI_KODU", filter.customer);
    // A request line goes only if its stock is locked for purchase and for sales orders alike; for
    // an offer the customer order lock is enough.
    if (filter.withoutLocked)
        query.Where(requests ? "Not (SATINALMAKILIT = 'E' And SATICISIPKILIT = 'E')" : "MUSTERISIPKILIT <> 'E'");
    if (filter.requestDate.isValid())
        query.Where(Sql(requests ? "TARIH = %1" : "TALEP_TARIHI = %1", filter.requestDate));
    if (filter.offerDate.isValid())
        query.Where(Sql("TARIH = %1", filter.offerDate));
    return query.Text(filter.byStock ? "STOK_KODU, FATIRS_NO, SIRA" : "FATIRS_NO, SIRA");
}

static QString TypeText(int type, int terms)
{
    // Terms count from 1, so 1 shows the first export text, and 0 leaves the plain word for
    // foreign.
    if (type != FatTipKod[ftYurtDisi])
        return Msg(544, "Domestic");
    return Msg(545, "Foreign") + (terms ? '/' + ExportTypeTexts().value(terms - 1) : QString());
}

static TBilgiGosterData OpenLineOf(TXQuery& q)
{
    const auto text = [&](const char* field) { return q.FieldByName(field).AsString(); };
    const auto number = [&](const char* field) { return q.FieldByName(field).AsFloat(); };
    const auto whole = [&](const char* field) { return q.FieldByName(field).AsInteger(); };
    // Both quantities are multiplied by it, so they stay comparable: 24 with 6 ordered and a
    // factor of 0.5 become 12 and 3.
    const double factor = number("BIRIM_ORANI");
    return {.BelgeNo = text("FATIRS_NO"),
        .Tarih = q.FieldByName("TARIH").AsDateTime(),
        .TipDesc = TypeText(whole("TIPI"), whole("EXPORTTYPE")),
        .CariKodu = text("CARI_KODU"),
        .CariIsmi = text("CARI_ISMI"),
        .StokKodu = text("STOK_KODU"),
        .StokIsmi = text("STOK_ADI"),
        .YapKod = text("YAPKOD"),
        .YapAcik = text("YAP_ACIK"),
        .Miktar = number(whole("L_YEDEK9") == -1 ? "STHAR_GCMIK2" : "STHAR_GCMIK") * factor,
        .SipMik = number("FIRMA_DOVTUT") * factor,
        .OlcuBr = text("BIRIM"),
        .BrutFiyat = number("STHAR_BF"),
        .NetFiyat = number("STHAR_NF"),
        .TalepNo = text("TALEP_NO"),
        .TalepEden =
            whole("TALEPKULNO") == -1 && text("TALEP_EDEN").isEmpty() ? Msg(40, 299, "All users") : text("TALEP_EDEN"),
        .ProjeKodu = text("PROJE_KODU"),
        .PlasiyerKodu = text("PLASIYER_KODU"),
        .Kod1 = text("KOD1"),
        .Kod2 = text("KOD2"),
        .KdvDahil = text("KDV_DAHILMI"),
        .TesCariKod = text("TESLIM_CARI"),
        .Terms = ReadSharedTerms(q),
        .TeslimTarih = q.FieldByName("STHAR_TESTAR").AsDateTime(),
        .Ekalan1 = text("EKALAN"),
        .Ekalan2 = text("EKALAN1"),
        .DovTip = whole("STHAR_DOVTIP"),
        .DovFiyat = number("STHAR_DOVFIAT"),
        .Inckeyno = whole("INCKEYNO"),
        .Sira = whole("SIRA")};
}

TOpenOfferLines ReadOpenOfferLines(const TOfferLineFilter& filter, const TPreQuery& restrictions)
{
    TOpenOfferLines lines;
    TXQuery q;
    // Each record has its own allocation, so pointers to it stay valid while the vector grows.
    for (q.RecSQL(OpenLinesStatement(filter, restrictions)); !q.Eof(); q.Next())
        lines.push_back(std::make_unique<TBilgiGosterData>(OpenLineOf(q)));
    return lines;
}
