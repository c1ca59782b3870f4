// A line that comes from another document: what that document still offers, and what later documents took from this
// one.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/lines/line_store.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/waybills/pieces.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/stock/reservations.h"
#include "platform/base/errors.h"
using namespace line_editor;

static const TSpecialParam offersWithDeliveriesStay{
    "TEKLIF", "SIPARISKONTROLYAPMA", 43519, "Requests and offers stay open once something was delivered"};

// The new quantity covers what was delivered, or ordered from an offer.
// What stands on dispatch orders leaves as well.
static QString OnDispatchOrders(TAltFat kind)
{
    return kind == afSSip
        ? "Ksf_SevkYukKalMikGetir(FisNo,Stra_SipKont,1) Waiting,"
          "Ksf_SevkYukKalMikGetir(FisNo,Stra_SipKont,2) Free_Waiting"
        : "0 Waiting,0 Free_Waiting";
}

bool TGnlFatFrm::CheckProcessedQuantity(bool lock, bool freeGoods, int lineKey, double quantity)
{
    if (lineKey <= 0)
        return true;
    const QString row = "IncKeyNo = " + QString::number(lineKey), table = KalemTablosu(AltFat);
    const QString columns =
        "Firma_DovTut,Firma_DovMal,F_Yedek3,F_Yedek4,Sira,FisNo,Sthar_Gcmik,Sthar_Gcmik2,Sthar_Malfisk,"
        "Kkmalf,L_Yedek9,";
    if (!Query2->RecSQL("Select " + columns + OnDispatchOrders(AltFat) + " From " + table + " Where " + row,
            lock ? table : QString(), lock ? row : QString()))
        return true;
    auto [all, free] = DeliveredOf(DeliveriesSeenBy(AltFat, AltFat, *GnlPrm), *Query2);
    all += Query2->FieldByName("WAITING").AsFloat();
    free += Query2->FieldByName("FREE_WAITING").AsFloat();
    const auto stored = [this](const char* column) { return Query2->FieldByName(column).AsFloat(); };
    const bool isParcel = stored("L_YEDEK9") == -1;
    const double freeOrdered = stored(isParcel ? "KKMALF" : "STHAR_MALFISK"),
                 ordered = isParcel ? stored("STHAR_GCMIK2") : stored("STHAR_GCMIK") - freeOrdered;
    // More may have come than was ordered: a quantity that stays is no obstacle to other corrections.
    const double least = freeGoods ? std::min(freeOrdered, free) : std::min(ordered, double((long double)all - free));
    const int decimals = GnlFat->NDSVal[ndstMiktar];
    bool enough = RoundToDecimals(quantity, decimals) >= RoundToDecimals(least, decimals);
    if (enough && IsRequestOrOffer(AltFat) && offersWithDeliveriesStay.IsOn())
        enough = !Query2->RecSQL(
            "Select 1 From TblSipaTra Where I_Yedek8 = " + QString::number(Query2->FieldByName("SIRA").AsInteger())
            + " And Irsaliye_No = " + QuotedSQLStr(Query2->FieldByName("FISNO").AsString())
            + " And Sthar_Ftirsip = " + (GoesOut(AltFat) ? "'6'" : "'7'") + " And Sube_Kodu In (-1,"
            + QString::number(session->Branch()) + ") And Firma_DovTut > 0");
    return enough;
}

bool TGnlFatFrm::IsTransitWaybill() const
{
    return AltFat == afAIrs && GnlPrm->TRANSIT_IRS == 'E' && Transit_irs && Transit_irs->Checked();
}

// ---- Checks of a line that is being stored

void LineStore::CheckSources() const
{
    TakeWaybillPiece();
    f.Balance->CheckSets();
    if (!document.GoodsChecks.StokBazRezervasyonKontrol(&line, isNew ? nullptr : &f.FEskiKalem, *f.KalemQ)
        || (!isNew
            && !document.GoodsChecks.MRPRezerveSaticiSipKontrol(
                mrpsktKalemUpdate, line.STra_GCMIK, document.FGnlKalemler.KalemIndex(f.FAktifKalem))))
        Abort();
    if (IsOrder(kind))
        CheckRequestOrOffer();
    if (OneOf(kind, {afAlTeklif, afSatTeklif}))
        CheckRequestState();
    ReleaseWorkOrder();
    const bool deliveredByWaybill = document.IsFatura() && prm.IrsaliyeParcalama == 'E' && !line.Irsaliyeno.isEmpty();
    if (!NamedOrder(kind, line).isEmpty() && !IsOrder(kind) && !deliveredByWaybill)
        CheckOrder();
    if (IsOrder(kind) && !isNew)
        CheckDelivered();
    try {
        const TGnlKalem* const replaced = isNew ? nullptr : f.FAktifKalem;
        CheckReturnedPieces(document, line, replaced);
        f.Sources->CheckReturnedPrice(line, replaced);
    } catch (const EKorvanWarning& tooMuch) {
        Refuse(QString::fromUtf8(tooMuch.what()), f.Miktar);
    }
}

// An invoice takes part of a waybill line: the rest stays there. A line that waits in memory takes it with its row.
void LineStore::TakeWaybillPiece() const
{
    const TGnlKalem& old = f.FEskiKalem;
    const auto piece = [](const TGnlKalem& of) {
        return std::tuple(QString(of.Irsaliyeno), of.Stra_IrsKont, of.STra_GCMIK, of.STra_MALFISK);
    };
    if (!document.IsFatura() || prm.IrsaliyeParcalama != 'E')
        return;
    if (!isNew)
        line.Irs_Inckeyno = old.Irs_Inckeyno;
    else if (f.LinesAreStored() || line.Irsaliyeno.isEmpty())
        line.Irs_Inckeyno = 0;
    if ((line.Irsaliyeno.isEmpty() && line.Irs_Inckeyno <= 0) || (!isNew && piece(line) == piece(old)))
        return;
    if (f.LinesAreStored()) {
        const TJoinedGoods joined = JoinedGoods(document);
        GiveBackPieceOfWaybill(document, line);
        TakePieceOfWaybill(document, line, joined);
    } else
        line.Iliskiler.IrsaliyeDegisti = true;
}

namespace {
struct TSourceGoods {  // of a line of an order, request or offer, without its free goods
    bool found = false;
    double held = 0, delivered = 0, dispatched = 0;  // what waits on a dispatch counts as delivered
};
}

static TSourceGoods ReadSource(TGnlFat& document, const TSipKalanSorgu& query)
{
    TSourceGoods sum;
    for (const TSipKalanKalem& line : document.Sources.SipTesKalMikGetir(query))
        sum = {true, sum.held + line.Miktar, sum.delivered + line.Delivered(), sum.dispatched + line.SevkKalanMiktar};
    return sum;
}

// What a line may take of its source: more than is open where the company and the customer agreed on it. Nothing:
// there is no limit.
static std::optional<double> MostOf(
    const TGnlFat& document, const TGnlKalem& line, const TSourceGoods& source, bool tolerance)
{
    TXQuery q;
    const double rate =
        tolerance ? GetFazTesOran(q, document.Ust.Cari.Kod, line.STra_KOD, document.Prm, document.Ust.Tarih) : 0;
    if (tolerance && (rate == 0 || line.IsInParcel()))
        return {};
    return RoundToDecimals(
        (long double)source.held * (100 + rate) / 100 - source.delivered, document.NDSVal[ndstMiktar]);
}

static const TSpecialParam closedOrdersCount{
    "FATURA", "KAPALISIPKONTROL", 43520, "Closed order lines count too when too large a delivery"};

void LineStore::CheckOrder() const
{
    TXQuery& q = *f.Query2;
    const TGnlKalem& old = f.FEskiKalem;
    const bool givesBack = f.Sources->IadedeSaticiSipGetir(), tolerance = prm.OrdersMayBeExceeded() && !givesBack;
    const bool sameLink = SameStock() && old.STra_SIPNUM == line.STra_SIPNUM && old.STra_SIPKONT == line.STra_SIPKONT;
    if (sameLink && (GoodsOf(line) <= GoodsOf(old) || CameWithEDocument(document, old)))  // so many came
        return;
    TSipKalanSorgu query{.Transaction = f.LinesAreStored(),  // who draws on the same line waits, and sees what is left
        .GnlSipNo = line.STra_SIPNUM,
        .StokKod = line.STra_KOD,
        .SipKontNo = line.STra_SIPKONT > 0 ? line.STra_SIPKONT : -1,
        .SipAltFat = f.Sources->OrderKind(),
        .HTurControl = !sameLink && (!tolerance || !closedOrdersCount.IsOn()),  // what it delivers was open then
        .MasterBilesen = true,
        .Local_Depo = IsTransfer(kind) || IsSlip(kind),
        .PlanKontrol = false};
    if (query.SipAltFat == afASip && IsInvoiceOrWaybill(kind))  // each supplier has numbers of his own
        query.CariKod = header.Cari.Kod;
    if (!document.Onaylandimi() && !givesBack
        && document.Sources.SiparisBul(
            q, query.SipAltFat, query.GnlSipNo, query.CariKod, false, {}, false, false, nullptr)) {
        Require(TextIn(q, "UPDATE_KODU") != "Y", 3257, f.SiparisNo);
        Require(TextIn(q, "TIPI") != "1", 946, f.SiparisNo);  // closed
        Require(TextIn(q, "TIPI") != "3", 947, f.SiparisNo);  // not approved yet
    }
    TSourceGoods order = ReadSource(document, query);
    if (!order.found && sameLink && NeededSession().Company().MerkezMi) {  // it delivered the order of a branch
        query.TumParcali = true;
        order = ReadSource(document, query);
    }
    if (!order.found)  // it may wait for its approval again
        Require(false, WhyNoOrder(query.SipAltFat, line.STra_SIPNUM) == 947 ? 947 : 9122, f.SiparisNo);
    if (givesBack)  // no more than was delivered
        order = {.held = order.delivered - order.dispatched};
    order.delivered += f.Sources->TakenByOthers(TLineSources::Order)[{line.STra_SIPNUM, line.STra_SIPKONT}].goods;
    const std::optional<double> most = MostOf(document, line, order, tolerance);
    if (!most || RoundToDecimals(GoodsOf(line), document.NDSVal[ndstMiktar]) <= *most)
        return;
    // In pieces, while the quantity may have been typed in boxes.
    const QString goods = ' ' + QString(FormatAmount(*most) + ' ' + line.OBR[1]).trimmed() + "\r\n";
    Refuse(tolerance ? Msg(4555, "With what may be delivered beyond the order:") + goods
                + Msg(2059, "The quantity exceeds the tolerance.")
                     : Msg(1731, "Open quantity of the order:") + goods + Msg(1732, "The quantity entered is larger."),
        f.Miktar);
}

// A line of an order that was made of an offer or a request.
void LineStore::CheckRequestOrOffer() const
{
    const bool fromOffer = !line.Irsaliyeno.isEmpty() && line.OfferLine() > 0,
               fromRequest = !line.Ambarkabulno.isEmpty() && line.Stra_IrsKont > 0;
    const double before = SameStock() && line.IncKeyNo > 0 ? GoodsOf(f.FEskiKalem) : 0;
    if ((!fromOffer && !fromRequest) || GoodsOf(line) <= before)
        return;
    const bool sales = GoesOut(kind);
    const TAltFat from = fromOffer ? (sales ? afSatTeklif : afAlTeklif) : (sales ? afSatTalep : afAlTalep);
    TSourceGoods source = ReadSource(document,
        {.Transaction = f.LinesAreStored(),
            .GnlSipNo = fromOffer ? line.Irsaliyeno : line.Ambarkabulno,
            .StokKod = line.STra_KOD,
            .SipKontNo = fromOffer ? line.OfferLine() : line.Stra_IrsKont,
            .SipAltFat = from,
            .HTurControl = false});
    source.delivered += fromOffer
        ? f.Sources->TakenByOthers(TLineSources::Offer)[{line.Irsaliyeno, line.OfferLine()}].goods
        : f.Sources->TakenByOthers(TLineSources::Request)[{line.Ambarkabulno, line.Stra_IrsKont}].goods;
    const bool tolerance = GetFatParam(from).OrdersMayBeExceeded();
    const std::optional<double> most = MostOf(document, line, source, tolerance);
    if (!most || RoundToDecimals(GoodsOf(line), document.NDSVal[ndstMiktar]) <= *most)
        return;
    Refuse(tolerance ? Msg(4002, "Quantity entered:") + ' ' + FormatAmount(GoodsOf(line)) + "\r\n"
                + Msg(2059, "The quantity exceeds the tolerance.")
                     : Msg(4001, "Open quantity of the offer or request") + ':' + FormatAmount(*most),
        f.Miktar);
}

// An offer takes nothing of its request, but a closed or unapproved one is not answered.
void LineStore::CheckRequestState() const
{
    TXQuery& q = *f.Query2;
    if (line.Ambarkabulno.isEmpty() || document.Onaylandimi()
        || !document.Sources.TalepBul(q, f.TalepAltFat, line.Ambarkabulno, header.Cari.Kod, false))
        return;
    if (const QString type = TextIn(q, "TIPI"); type == "1" || type == "3")
        Refuse(GetModuleMessageText(type == "1" ? 122 : 123, 40), f.TalepNo);
}

// What a transfer reserved for one work order or order is not another's. A saved one gives it up with its save.
void LineStore::ReleaseWorkOrder() const
{
    const TGnlKalem& old = f.FEskiKalem;
    const bool relinked = line.STra_SIPNUM != old.STra_SIPNUM || line.STra_SIPKONT != old.STra_SIPKONT
        || line.Irsaliyeno != old.Irsaliyeno;
    if (kind == afLokalDepo && !isNew && relinked && f.LinesAreStored())
        f.KalemQ->DataBase().run(IsEmriRezervSil(header.FatIrs_No, line.Sira));
}

void LineStore::CheckDelivered() const
{
    const TGnlKalem& old = f.FEskiKalem;
    if (f.Feed->SharedReads() && GoodsOf(line) >= GoodsOf(old) && line.STra_MALFISK >= old.STra_MALFISK)
        return;  // of many lines only those are asked about that shrink
    Require(f.CheckProcessedQuantity(f.LinesAreStored(), false, line.IncKeyNo, Goods(line)), 1737, f.Miktar);
    if (const double free = FreeGoods(line); free > 0)
        Require(f.CheckProcessedQuantity(f.LinesAreStored(), true, line.IncKeyNo, free), 1739, f.Malfazlasi);
}
