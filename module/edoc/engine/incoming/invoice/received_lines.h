// A line of a received invoice as a line of its purchase: how much of what, its price, its taxes, and what else it
// says.
#pragma once
#include "module/edoc/engine/incoming/delivered_goods.h"
#include "module/edoc/engine/incoming/discounts.h"
#include "module/edoc/engine/incoming/invoice/received_kind.h"
#include "module/edoc/engine/incoming/purchase.h"
#include "module/edoc/engine/incoming/sent_lines.h"
#include "module/edoc/rules/codes/code_lists.h"

class TReceivedLines {
public:
    TReceivedLines(const TReceivedDocument& received, const TReceivedKind& kind, TPurchaseInMaking& draft,
        const TIncomingDiscounts& discounts);

    // "line" has its stock. None: the goods don't fit the profile of the invoice, and the user knows it.
    std::optional<TDeliveredGoods::TBilledLine> Read(const UblNode& invoiceLine, TGnlKalem line) const;
    // Until somebody has said what a levy is, it is booked as its service.
    TGnlKalem ReadLevy(const TSentLevy& sent, const TGnlKalem& service) const;

private:
    bool FitsProfile(const TGnlKalem& line) const;
    void TakePrice(const UblNode& invoiceLine, const TStatedUnit& unit, TGnlKalem& line) const;
    void TakeTaxes(const UblNode& invoiceLine, TGnlKalem& line) const;
    void TakeAccommodationTax(const UblNode& tax, TGnlKalem& line) const;
    std::optional<double> VatOfAll() const;
    void TakeWithheldShare(const UblNode& invoiceLine, TGnlKalem& line) const;
    void TakeMarketGoods(const UblNode& item, TGnlKalem& line) const;
    void TakeSerials(const UblNode& item, TGnlKalem& line) const;

    const TReceivedDocument& received;
    const TReceivedKind& kind;
    TPurchaseInMaking& draft;
    const TIncomingDiscounts& discounts;
    const UblNode &invoice = received.root, withheldOfAll = invoice.find("WithholdingTaxTotal");
    const bool linesSayWithheld = bool(invoice.find("InvoiceLine/WithholdingTaxTotal"));
    const TCurrencyCodeList currencies;
    TUstBilgiler& header = draft.Document().Ust;
    const PARAM& prm = draft.Document().Prm;
};
