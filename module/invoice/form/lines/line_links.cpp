// A line that comes from another document: what that document still offers, and what later documents took from this
// one.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/form/lines/line_store.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/stock_reads.h"
using namespace line_editor;

namespace {
// What a line of an order, request, offer or waybill holds, and how much of it was delivered. Free goods are part of
// both.
struct TSourceQuantity {
    bool found = false;
    double held = 0, delivered = 0;
    double Open() const { return held - delivered; }
};
}

static TSourceQuantity ReadSource(TXQuery& q, TAltFat kind, const QString& number, const QString& stock, int lineNo)
{
    const bool waybill = IsInvoiceOrWaybill(kind);
    const bool found = q.RecSQL(
        QString("Select Sum(Coalesce(Sthar_Gcmik,0)+Coalesce(ExportMik,0)),Sum(Coalesce(Firma_DovTut,0)),Count(*) From "
                "%1 Where FisNo = %2 And Sthar_Ftirsip = '%3' And Stok_Kodu = %4")
            .arg(KalemTablosu(kind), QuotedSQLStr(number), QChar(AltFatKod[kind]), QuotedSQLStr(stock))
        + (lineNo > 0 ? QString(" And %1 = %2").arg(waybill ? "Stra_IrsKont" : "Stra_SipKont").arg(lineNo)
                      : QString()));
    return {.found = found && q.Fields(2).AsInteger() > 0,
        .held = q.Fields(0).AsFloat(),
        .delivered = q.Fields(1).AsFloat()};
}

double TGnlFatFrm::OrderLineQuantity(
    TXQuery* query, const QString& stock, const QString&, const QString& order, int lineKey, bool whole, bool request)
{
    const TSourceQuantity source = ReadSource(*query, request ? TalepAltFat : SipAltFat, order, stock, lineKey);
    return whole ? source.held : source.delivered;
}

double TGnlFatFrm::OpenOrderQuantity(
    TXQuery* query, const QString& stock, const QString&, const QString& order, int lineKey)
{
    return ReadSource(*query, SipAltFat, order, stock, lineKey).Open();
}

// The new quantity covers what was delivered, or ordered from an offer.
bool TGnlFatFrm::CheckProcessedQuantity(bool lock, bool freeGoods, int lineKey, double quantity)
{
    if (lineKey <= 0)
        return true;
    const QString row = "IncKeyNo = " + QString::number(lineKey), table = KalemTablosu(AltFat);
    if (!Query2->RecSQL("Select Firma_DovTut,Firma_DovMal,F_Yedek3,F_Yedek4,Sira,FisNo From " + table + " Where " + row,
            lock ? table : QString(), lock ? row : QString()))
        return true;
    const bool apart = GnlPrm->DAT_TESAYRI == 'E';
    const double all = Query2->Fields(0).AsFloat() - (apart ? Query2->Fields(2).AsFloat() : 0),
                 free = Query2->Fields(1).AsFloat() - (apart ? Query2->Fields(3).AsFloat() : 0);
    const int decimals = GnlFat->NDSVal[ndstMiktar];
    bool enough = freeGoods ? quantity >= free
                            : RoundToDecimals(quantity, decimals) >= RoundToDecimals((long double)all - free, decimals);
    if (enough && IsRequestOrOffer(AltFat) && ReadSettingBool("TEKLIF", "SIPARISKONTROLYAPMA"))
        enough = !Query2->RecSQL(
            "Select 1 From TblSipaTra Where I_Yedek8 = " + QString::number(Query2->FieldByName("SIRA").AsInteger())
            + " And Irsaliye_No = " + QuotedSQLStr(Query2->FieldByName("FISNO").AsString()) + " And Firma_DovTut > 0");
    return enough;
}

bool TGnlFatFrm::IsTransitWaybill() const
{
    return AltFat == afAIrs && GnlPrm->TRANSIT_IRS == 'E' && Transit_irs && Transit_irs->Checked();
}

// The receiving side of a transfer and the sale behind a transit waybill are written when the totals are confirmed, in
// the same transaction.
bool TGnlFatFrm::WriteTransferCounterLine(TGnlKalem*, bool, TFaturaDocNumber*) { return true; }
bool TGnlFatFrm::WriteTransitCounterLine(TGnlKalem*, bool, TFaturaDocNumber*) { return true; }

// ---- Checks of a line that is being stored

void LineStore::CheckSources() const
{
    TakeWaybillPiece();
    f.CheckSetQuantity();
    if (!document.StokBazRezervasyonKontrol(&line, isNew ? nullptr : &f.FEskiKalem, *f.KalemQ)
        || (!isNew
            && !document.MRPRezerveSaticiSipKontrol(
                mrpsktKalemUpdate, line.STra_GCMIK, document.FGnlKalemler.KalemIndex(f.FAktifKalem))))
        Abort();
    if (IsOrder(header.FtIrSip) || OneOf(kind, {afAlTeklif, afSatTeklif}))
        CheckRequestOrOffer();
    const bool deliveredByWaybill = document.IsFatura() && prm.IrsaliyeParcalama == 'E' && !line.Irsaliyeno.isEmpty();
    if (!line.STra_SIPNUM.isEmpty() && !IsOrder(kind) && !deliveredByWaybill)
        CheckOrder();
    if (IsOrder(kind) && !isNew)
        CheckDelivered();
}

// An invoice takes part of a waybill line: the rest stays there.
void LineStore::TakeWaybillPiece() const
{
    const TGnlKalem& old = f.FEskiKalem;
    const bool changed = isNew || line.STra_GCMIK + line.STra_MALFISK != old.STra_GCMIK + old.STra_MALFISK
        || line.Irsaliyeno != old.Irsaliyeno;
    if (!changed || !document.IsFatura() || prm.IrsaliyeParcalama != 'E' || line.Irsaliyeno.isEmpty())
        return;
    if (ReadSettingBool("FATURA", "PARCALIIRSTESKONTROL")) {
        const TSourceQuantity waybill = ReadSource(
            *f.Query2, f.IrsAltFat, line.Irsaliyeno, line.STra_KOD, line.Stra_IrsKont);
        Require(!waybill.found || line.STra_GCMIK + line.STra_MALFISK <= waybill.held, 3256, f.Miktar);
    }
    TFaturaDocNumber number(f.HataForm.get());
    if (!isNew) {
        document.IDISBilgiSil(QString::number(line.IncKeyNo));
        TGnlKalem before = old;
        document.IrsaliyeKalemSaklaGeriAl(&number, before, true, false, f.IrsAltFat, *f.Query2, true, *f.KalemQ);
    }
    if (!document.IrsaliyeKalemSaklaGeriAl(&number, line, true, true, f.IrsAltFat, *f.Query2, !isNew, *f.KalemQ))
        Refuse(Msg(20111, "Waybill %s has no open line").replace("%s", line.Irsaliyeno), f.IrsaliyeNo);
}

// Of the source line this line may take what is open, more where the company and the customer agreed on it.
static void CheckOpen(const TGnlFat& document, TXQuery& q, const TGnlKalem& line, const TSourceQuantity& source,
    double ownBefore, double quantity, bool tolerance, const std::function<void(double)>& refuse)
{
    const int decimals = document.NDSVal[ndstMiktar];
    const double rate =
        tolerance ? GetFazTesOran(q, document.Ust.Cari.Kod, line.STra_KOD, document.Prm, document.Ust.Tarih) : 0;
    if (tolerance && rate == 0)
        return;
    const double open = RoundToDecimals(
        (long double)source.held * (100 + rate) / 100 - source.delivered + ownBefore, decimals);
    if (RoundToDecimals(quantity, decimals) > open)
        refuse(open);
}

void LineStore::CheckOrder() const
{
    TXQuery& q = *f.Query2;
    const TAltFat orderKind = f.Sources->OrderKind();
    const bool givesBack = f.Sources->IadedeSaticiSipGetir();
    if (document.IsYeni() && !givesBack
        && q.RecSQL(QString("Select Update_Kodu,Tipi From %1 Where FtIrSip = '%2' And FatIrs_No = %3")
                        .arg(AltFatUstKaynak[f.SipAltFat])
                        .arg(QChar(AltFatKod[f.SipAltFat]))
                        .arg(QuotedSQLStr(line.STra_SIPNUM)))) {
        Require(!q.Fields(0).AsString().startsWith('Y'), 3257, f.SiparisNo);
        const QString type = q.Fields(1).AsString();  // closed, or not approved yet
        Require(!type.startsWith('1'), 946, f.SiparisNo);
        Require(!type.startsWith('3'), 947, f.SiparisNo);
    }
    const TGnlKalem& old = f.FEskiKalem;
    const bool sameLink = SameStock() && old.STra_SIPNUM == line.STra_SIPNUM && old.STra_SIPKONT == line.STra_SIPKONT;
    if (f.LinesAreStored()) {  // who draws on the same line waits here, and then sees what is left
        const QString table = KalemTablosu(orderKind),
                      rows = Sql("FISNO = %1 And STHAR_FTIRSIP = %2 And STOK_KODU = %3 And SUBE_KODU = %4",
                          QString(line.STra_SIPNUM), AltFatKod[orderKind], QString(line.STra_KOD), document.FSube_Kodu);
        q.RecSQL("Select INCKEYNO From " + table + " Where " + rows, table, rows);
    }
    TSourceQuantity order = ReadSource(q, orderKind, line.STra_SIPNUM, line.STra_KOD, line.STra_SIPKONT);
    if (givesBack)  // no more than was delivered
        order = {.found = order.found, .held = order.delivered};
    const auto [waiting, waitingFree] = f.Sources->WaitingOn(line.STra_SIPNUM, line.STra_SIPKONT);
    order.delivered += waiting + waitingFree;
    Require(order.found, 9122, f.SiparisNo);
    const double before = sameLink && old.IncKeyNo > 0 ? document.FGnlKalemler.GCMFMik(old) : 0;
    CheckOpen(document, q, line, order, before, line.KoliStok ? line.STra_GCMIK2 : Quantity(),
        prm.c_yedek6 == 'E' && !givesBack, [&](double open) {
            Refuse(Msg(1731, "Open quantity of the order:") + ' ' + FormatAmount(open) + "\r\n"
                    + Msg(1732, "The quantity entered is larger."),
                f.Miktar);
        });
}

void LineStore::CheckRequestOrOffer() const
{
    const bool fromOffer = IsOrder(kind) && !line.Irsaliyeno.isEmpty() && line.Gir_Depo_Kodu > 0,
               fromRequest = !line.Ambarkabulno.isEmpty() && line.Stra_IrsKont > 0;
    if (!fromOffer && !fromRequest)
        return;
    const bool sales = GoesOut(kind);
    const TAltFat source = fromOffer ? (sales ? afSatTeklif : afAlTeklif) : (sales ? afSatTalep : afAlTalep);
    const TSourceQuantity held = ReadSource(*f.Query2, source, fromOffer ? line.Irsaliyeno : line.Ambarkabulno,
        line.STra_KOD, fromOffer ? line.Gir_Depo_Kodu : line.Stra_IrsKont);
    // an offer takes nothing
    const double before =
        SameStock() && IsOrder(kind) && line.IncKeyNo > 0 ? document.FGnlKalemler.GCMFMik(f.FEskiKalem) : 0;
    CheckOpen(document, *f.Query2, line, held, before, line.KoliStok ? line.STra_GCMIK2 : Quantity(),
        GetFatParam(source).c_yedek6 == 'E', [&](double open) {
            Refuse(Msg(4001, "Open quantity of the offer or request") + ':' + FormatAmount(open), f.Miktar);
        });
}

void LineStore::CheckDelivered() const
{
    const double quantity = line.KoliStok ? line.STra_GCMIK2 : line.STra_GCMIK;
    Require(f.CheckProcessedQuantity(f.LinesAreStored(), false, line.IncKeyNo, quantity), 1737, f.Miktar);
    if (line.STra_MALFISK > 0)
        Require(
            f.CheckProcessedQuantity(f.LinesAreStored(), true, line.IncKeyNo, line.STra_MALFISK), 1739, f.Malfazlasi);
}
