/*
 * Turns a received e-waybill into a saved purchase document. One draft passes through the steps,
 * and their order matters: the supplier comes first because stocks are matched under his code,
 * then the arrived lines with quantities and prices, then the totals, and then the search for
 * invoices that already bill the goods. Where it applies, the user is asked about such invoices
 * and about open orders before saving. Saving runs two hooks, one that locks the invoices and
 * stocks concerned and one that sets the waybill aside on those invoices.
 */
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/edoc/engine/incoming/purchase.h"
#include "module/edoc/rules/codes/code_lists.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/goods_beside.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/lines/as_sent.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/waiting_orders.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "platform/base/errors.h"

// What our answer took of each line, by the line's place; the latest answer counts.
static QHash<int, double> AnsweredQuantities(const QString& waybillUuid, TEirsMiktarFlag policy)
{
    QHash<int, double> quantities;
    // Under other policies the empty result makes ArrivedLines fall back to the quantities that
    // were sent.
    if (policy != emfKabulMik && policy != emfKabulFazlaMik)
        return quantities;
    TXQuery q;
    q.RecSQL(Sql("Select K.KALEM_SIRANO, K.TESLIM_MIKTAR, K.FAZLA_MIKTAR From TBLEIRSYANITKALEM K"
                 " Join TBLEFATYANIT Y On Y.YANITID = K.REFYANITID Where Y.REFZARFID = %1 Order By Y.TARIH",
        waybillUuid));
    for (; !q.Eof(); q.Next()) {
        // With 10 delivered and 2 in excess, emfKabulFazlaMik gives 12 and emfKabulMik gives 10.
        // Rows come by rising answer date, so a later answer overwrites an earlier one for the
        // same line.
        const long double beyond = policy == emfKabulFazlaMik ? q.Fields(2).AsFloat() : 0;
        quantities[q.Fields(0).AsInteger()] = RoundToDecimals(q.Fields(1).AsFloat() + beyond, 8);
    }
    return quantities;
}

// Without a price the line keeps that of the stock.
static void TakeWaybillPrice(const UblNode& despatchLine, const TStatedUnit& unit, TGnlKalem& line,
    const TCurrencyCodeList& currencies, const TPurchaseInMaking& draft)
{
    // Without a stated price the loop does not run and the line is left as it was; of several
    // prices the last one stays.
    for (const UblNode& stated : despatchLine.all("Shipment/GoodsItem/InvoiceLine/Price/PriceAmount")) {
        const double price = unit.Price(stated.number());
        line.STra_DOVTIP = OwnCurrencyOf(stated.attribute({}, "currencyID"), currencies);
        line.STra_DOVFIAT = line.STra_DOVTIP ? price : 0;
        // A foreign price of 10 at a rate of 35.5 gives 355 here and keeps 10 in STra_DOVFIAT. A
        // price in our own currency, or a foreign price of zero, is taken directly, so no rate is
        // demanded for it.
        line.STra_BF = line.Yed_Bf = line.STra_DOVFIAT == 0
            ? price
            : RoundToDecimals((long double)price * NeedRate(draft.RateOf(line.STra_DOVTIP), line.STra_KOD), 8);
    }
}

namespace {
// The quantity is still in the unit of the waybill; TakeWaybillLines converts it.
struct TArrivedLine {
    UblNode despatchLine;
    double quantity;
};
// Zeros stand for a stock that has no last purchase, and PaidLast then finds no price above zero.
struct TLastPrice {
    double gross = 0, net = 0;
};
}

// A line that was refused, or of which nothing was sent, brings no goods.
static std::vector<TArrivedLine> ArrivedLines(const TReceivedDocument& received, TEirsMiktarFlag policy)
{
    const QHash<int, double> answered = AnsweredQuantities(received.uuid, policy);
    std::vector<TArrivedLine> arrived;
    for (int place = 1; const UblNode& line : received.root.all("DespatchLine"))
        if (const double quantity = answered.value(place++, line.number("DeliveredQuantity")); quantity > 0)
            arrived.push_back({line, quantity});
    return arrived;
}

static QHash<std::pair<QString, QString>, TLastPrice> LastPrices(const QStringList& stocks)  // by stock and variant
{
    QHash<std::pair<QString, QString>, TLastPrice> last;
    // Limited to the session's branch. A stock without a row there is simply absent from the
    // result.
    const CachedRows rows(Database().run(
        Sql("select stok_kodu, yapkod, son_gir_br_fiat gross, son_gir_net_fiat net from tblsongiris where sube_kodu=%1 "
            "and stok_kodu in %2",
            NeededSession().Branch(), stocks)
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        last[{rows.Text("stok_kodu", row), rows.Text("yapkod", row)}] = {
            rows.Float("gross", row), rows.Float("net", row)};
    return last;
}

// What such goods cost until their invoice comes. A received waybill names no discounts, and nobody types them: they
// are in the price. The taxes that are part of a cost are not. What was given away tells nothing.
static double PaidLast(const TGnlFat& purchase, const TGnlKalem& line, const TLastPrice& last)
{
    // With a gross of 100, a net of 85.5 gives 85.5, a net of 104 is held down to 100, and a net
    // of 0 gives the gross of 100.
    const double net = RoundToDecimals(WithoutTaxInCost(purchase, line, last.net), 8);
    return net > 0 ? std::min(net, last.gross) : last.gross;
}

// False means that the draft was refused or its cards could not be read, and the import must stop.
// The arrived lines, items, stocks and variants run in parallel, and one index ties them together.
static bool TakeWaybillLines(TPurchaseInMaking& draft, const std::vector<TArrivedLine>& arrived)
{
    if (arrived.empty())
        return draft.Refuse(Msg(31455, "The e-waybill has no line"));
    const TGnlFat& purchase = draft.Document();
    std::vector<TIncomingItem> items;
    for (const TArrivedLine& each : arrived)
        items.push_back(TIncomingItem::Of(each.despatchLine.find("Item")));
    QStringList variants;
    const QStringList stocks = MatchIncomingStocks(items, purchase.Ust.Cari.Kod, &variants);
    if (!draft.ReadCards(stocks))
        return false;

    const TCurrencyCodeList currencies;
    const auto hasPrice = [](const UblNode& despatchLine) {
        return bool(despatchLine.find("Shipment/GoodsItem/InvoiceLine/Price/PriceAmount"));
    };
    const QHash<std::pair<QString, QString>, TLastPrice> last = LastPrices(stocks);
    for (int i = 0; const auto& [despatchLine, quantity] : arrived) {
        TGnlKalem line = draft.NewLine(stocks[i], items[i], variants[i]);
        i++;
        // The unit has to be known before quantity and price, because it converts both.
        const TStatedUnit unit = draft.TakeUnit(despatchLine.attribute("DeliveredQuantity", "unitCode"), line);
        line.STra_GCMIK = unit.Quantity(quantity);
        TakeWaybillPrice(despatchLine, unit, line, currencies, draft);
        // First the whole line is marked as the user's, then the price alone is marked down when
        // the waybill names none. The other way round, the general mark would cover the special
        // one.
        NoteAllTerms(line, SaidBy::User);  // its terms stay, whatever lists say
        if (!hasPrice(despatchLine))
            NoteWhoSaid(line, LineTerm::Price, SaidBy::Offer);
        // A price on the waybill comes first. Without one, a price already on the line stays if
        // ALIS_FIATI is 'E'; otherwise the last purchase replaces it, provided that it gives more
        // than zero.
        const bool asListed = purchase.Prm.ALIS_FIATI == 'E' && line.STra_BF > 0;
        if (const double paid = PaidLast(purchase, line, last.value({line.STra_KOD, line.Yapkod}));
            paid > 0 && !asListed && !hasPrice(despatchLine)) {
            line.STra_BF = line.Yed_Bf = paid;
            NoteWhoSaid(line, LineTerm::Price, SaidBy::LastPurchase);
        }
        draft.TakeOwedCurrency(line);
        NoteAsSent(line);
        // Set after NoteAsSent, so that the zero is what remains: the supplier sent no price for
        // this line.
        if (!hasPrice(despatchLine))
            line.KalemDetay.GelenFiyat = 0;
        draft.AddLine(line);
    }
    draft.OpenParcels();
    return true;
}

// Leaves the waybill alone when no order is open. Tying can hand back further pieces; they become
// lines of their own, which is why the totals are calculated again.
static void TieToOrders(TPurchaseInMaking& draft)
{
    TGnlFat& waybill = draft.Document();
    TWaitingOrders ordered(waybill);
    AskForOrders(waybill, ordered);
    if (ordered.Open().empty())
        return;
    const std::vector<TGnlKalem> others = ordered.Tie(waybill);
    for (TGnlKalem piece : others)
        draft.AddLine(piece);
    draft.CalculateTotals();
}

// Asked after the waybill was set aside on its invoices: it is open as long as its row of kind '4'
// is still there.
static bool IsOpen(const TUstBilgiler& waybill)
{
    return TXQuery().RecSQL(
        Sql("Select 1 From TBLFATUIRS Where SUBE_KODU = %1 And FTIRSIP = '4' And FATIRS_NO = %2 And CARI_KODU = %3",
            int(waybill.Sube), waybill.FatIrs_No, waybill.Cari.Kod));
}

// A missing envelope or document raises. A refusal for the supplier, the lines or a billing
// invoice returns null, with the reason left in the draft. The last parameter is no number but the
// policy by which the answer's quantities are used.
std::unique_ptr<TGnlFat> TIncomingImport::EirsaliyeToIrsaliye(
    const QString& envelopeId, int key, const QString& supplier, TEirsMiktarFlag quantity) const
{
    if (envelopeId.isEmpty())
        RaiseWarning(Msg(5109, "The e-waybill has no envelope."));
    const auto received = ReadReceived(envelopeId, key, false, UblKind::DespatchAdvice);
    if (!received)
        RaiseWarning(Msg(5110, "The e-waybill was not found."));

    TPurchaseInMaking draft(*this, *received, kind);
    TUstBilgiler& header = draft.Document().Ust;
    header.Siparis_Test = header.Tarih;
    // The refusal is there to record the reason; a supplier without a card then ends the import
    // below, before any line is matched under an empty code.
    const bool known = draft.TakeSupplier(supplier)
        || draft.Refuse((supplier + ' ' + Msg(4626, "The sender has no card.")).trimmed());
    if (!known || !draft.AcceptSupplier() || !TakeWaybillLines(draft, ArrivedLines(*received, quantity)))
        return nullptr;
    draft.CalculateTotals();
    std::vector<TBillingInvoice> billing = InvoicesThatBill(
        header, received->senderTaxNumber, StocksOf(draft.Document().FGnlKalemler));
    const auto numbers = [&] {
        QStringList invoices;
        for (const TBillingInvoice& each : billing)
            invoices += each.number;
        return invoices;
    };
    // For a kind other than afAIrs this is false for each invoice, so a single invoice that bills
    // the goods is enough to refuse the import.
    const auto mayTake = [&](const TBillingInvoice& each) { return kind == afAIrs && each.MayTake(header); };
    // The user is asked also when no invoice was found, since all_of holds for an empty list. If
    // one found invoice already stands in the way there is nothing to ask. The chosen invoices
    // join the list and pass the same test below.
    if (kind == afAIrs && !unattended && std::ranges::all_of(billing, mayTake))
        for (const TOtherPaper& invoice : AskForSameGoods(draft.Document(), TNamesPaper::None, numbers()))
            billing.push_back({.number = invoice.number,
                .customer = header.Cari.Kod,
                .branch = invoice.branch,
                .elsewhere = invoice.elsewhere});
    if (const auto other = std::ranges::find_if_not(billing, mayTake); other != billing.end()) {
        draft.Refuse(other->Explain(header, received->officialNumber));
        return nullptr;
    }
    // What came with invoices was asked there.
    if (kind == afAIrs && !unattended && BringsMoreThan(draft.Document(), numbers()))
        TieToOrders(draft);
    // Its goods are in stock already, as far as they came with invoices.
    std::vector<std::unique_ptr<TGnlFat>> invoices;
    bool isBilled = false;
    // The first hook fills the list of invoices and the second one uses it, so both that list and
    // isBilled live outside the hooks.
    auto purchase = draft.Save({},
        {.before =
                [&] {
                    StockLocks stocks;  // their goods follow it into its warehouse
                    for (const TGnlKalemPtr& line : draft.Document().FGnlKalemler.KlmList())
                        stocks.Add(
                            {line->STra_KOD, line->Yapkod, line->STra_SIPNUM, int(header.Sube), line->DEPO_KODU});
                    for (const TBillingInvoice& each : billing) {
                        TGnlFat& invoice = *invoices.emplace_back(
                            std::make_unique<TGnlFat>(&errors, GetFatParam(afAFat), afAFat, false, nullptr));
                        // The invoices were found before saving began, so each is read afresh
                        // here; one that has gone meanwhile raises.
                        if (!invoice.BulVeGetir(afAFat, each.number, each.customer, true, false, false))
                            RaiseWarning(Msg(31456, "The e-invoice is gone, or stands for another record."));
                        LockStoredDocument(invoice, invoice.Ust);
                        stocks.AddStored(Sql("sube_kodu=%1 and sthar_ftirsip='2' and sthar_aciklama=%2 and fisno=%3",
                            int(invoice.FSube_Kodu), each.customer, each.number));
                    }
                    // Called once, after the goods of the waybill and of each invoice have been
                    // added, so that they are held together. Without invoices nothing is held
                    // here.
                    if (!billing.empty())
                        stocks.Hold();
                },
            .after =
                [&] {
                    for (const auto& invoice : invoices)
                        SetWaybillsAside(*invoice, {header.FatIrs_No});
                    // True only when there were invoices and the waybill no longer stands as an
                    // open one.
                    isBilled = !invoices.empty() && !IsOpen(header);
                }});
    if (purchase && isBilled && missing)  // lots and whatever else it lacks stand on the invoices
        missing->clear();
    return purchase;
}
