/*
 * Turns chosen lines of customers' orders into orders to suppliers. MakeSupplierOrders cuts the
 * lines into groups, and a TSupplierOrder makes one order of each from two documents: the
 * customer's order that is being read, and the supplier's that is being filled. The header begins
 * with the first customer's order, then come cards and price lists, then quantity and price line
 * by line, and the header is completed last. The customers' lines are marked as ordered and the
 * stock is checked again in the transaction that saves the order, so neither holds without the
 * other.
 */
#include "module/orders/engine/supply/supplier_orders.h"
#include "module/conditions/group_conditions.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/orders/engine/supply/missing_goods.h"
#include "platform/base/errors.h"
#include <span>

namespace {
// Lives for one order. The members depend on their sequence: header and prm refer into order, and
// missing and condition are built from the two documents, so these must be declared after them.
class TSupplierOrder {
public:
    TSupplierOrder(const TSupplierOrderOptions& options, std::span<const TSipOlusSecim> chosen, THataForm& errors)
        : options(options), chosen(chosen), customersOrder(&errors, GetFatParam(afSSip), afSSip, false, nullptr),
          order(&errors, GetFatParam(afASip, options.branch), afASip, false, nullptr, options.branch)
    {}
    // None: the stock covers all of its lines, which are marked all the same.
    std::optional<TOlusanSiparis> Make(const TGnlFatNo& number);
private:
    const TGnlKalem& CustomersLine(const TSipOlusSecim& row);
    void BeginHeader();
    void TakeCondition(const QString& code);
    void CompleteHeader();
    void ReadCards();
    void AddLine(const TSipOlusSecim& row);
    TGnlKalem LineFor(const TGnlKalem& wanted);
    bool TakeQuantity(const TGnlKalem& wanted, const TSipOlusSecim& row, TGnlKalem& line);
    double QuantityToOrder(const TGnlKalem& wanted, const TSipOlusSecim& row);
    void PriceLine(const TGnlKalem& wanted, TGnlKalem& line);
    void TakeConditionTerms(const TGnlKalem& wanted, TGnlKalem& line);
    void TakeCustomersPrice(const TGnlKalem& wanted, TGnlKalem& line) const;
    void TakePrice(TGnlKalem& line, const TListPrice& price);
    TListPrice PriceInLists(const TGnlKalem& line, const QDateTime& day);
    TListPrice PriceOnCard(const TGnlKalem& line);
    bool HasCondition() const { return prm.Kosul_Uygula == 'E' && !header.KosulKodu.isEmpty(); }
    void Claim();
    const TSupplierOrderOptions& options;
    const std::span<const TSipOlusSecim> chosen;
    TGnlFat customersOrder;  // of the line that was looked at last
    TGnlFat order;
    TUstBilgiler& header = order.Ust;
    const PARAM& prm = order.Prm;
    TMissingGoods missing{KeysOf(chosen), order.FSube_Kodu, customersOrder.Prm.TarihselBakiye == 'E'};
    TKosul condition{order};
    TEmptyLines cards;
    // Empty until ReadCards, because the lists are opened for the supplier's data, which
    // BeginHeader reads.
    std::optional<TListPrices> prices;
    TRateOf rates;
    QStringList unpriced;
};
}

std::vector<TOlusanSiparis> MakeSupplierOrders(
    const std::vector<TSipOlusSecim>& lines, const TSupplierOrderOptions& options, THataForm& errors)
{
    // Only neighbours with the same key form a group, as nothing is sorted here: keys "a", "A ",
    // "B" give two orders, but "A", "B", "A" give three.
    const auto keyOf = [](const TSipOlusSecim& line) { return line.EkAlan.trimmed().toUpper(); };
    TGnlFatNo number = options.firstNumber.isEmpty() ? NextFaturaNo(afASip) : options.firstNumber;
    std::vector<TOlusanSiparis> orders;
    for (auto first = lines.begin(); first != lines.end();) {
        const auto end = std::find_if(
            first, lines.end(), [&](const auto& line) { return keyOf(line) != keyOf(*first); });
        // The number moves on only after a save. If an order fails or the stock covers it, the
        // next group tries the same number.
        if (const auto made = TSupplierOrder(options, {first, end}, errors).Make(number.rightJustified(15, '0'))) {
            orders.push_back(*made);
            if (made->Saved)  // where that number is taken, the save finds the next free one of its series
                number = IncBelgeNo15(made->SiparisNo);
        }
        errors.Kontrol();
        first = end;
    }
    return orders;
}

std::optional<TOlusanSiparis> TSupplierOrder::Make(const TGnlFatNo& number)
{
    header.FatIrs_No = number;
    header.Cari.Kod = chosen[0].Supplier();
    TOlusanSiparis made{number, header.Cari.Kod};
    try {
        // Loads the first customer's order, from which BeginHeader copies. The returned line is
        // not needed yet.
        CustomersLine(chosen[0]);
        BeginHeader();
        ReadCards();
        for (const TSipOlusSecim& line : chosen)
            AddLine(line);
        if (!order.FGnlKalemler.KalemAdedi()) {  // the stock covers them: nobody else may count on these goods
            // There is no save here to bring a transaction, so the marks get their own. The commit
            // is reached only if Claim raises nothing.
            db::Transaction marks(Database());
            Claim();
            marks.commit();
            return {};
        }
    } catch (const EKorvanWarning& warning) {
        order.FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(warning.what()));
        return made;
    }
    CompleteHeader();
    TFaturaDocNumber numbers(order.FHata);
    // Claim runs inside the save, so a warning from it keeps the order from being stored. The
    // number is read back afterwards because the save may have chosen another.
    made.Saved = order.HesapOncesiKontroller()
        && SaveConverted({.source = order, .made = order, .number = &numbers, .before = [&] { Claim(); }});
    made.SiparisNo = header.FatIrs_No;
    if (made.Saved && !unpriced.isEmpty())
        order.FHata->Ekle(false, 0, 0, THataTip::htAcik,
            Msg(32821, "Order %1 is saved with the price 0 for:").arg(made.SiparisNo, unpriced.join(", ")));
    return made;
}

// Inside a transaction.
void TSupplierOrder::Claim()
{
    // Confirm raises on any difference, also a welcome one: if 1 piece was missing and now none
    // is, the quantity of the order no longer fits. The marks made just before then fall with the
    // transaction.
    MarkAsOrdered(chosen);
    missing.Confirm();
}

// ---- Header

void TSupplierOrder::TakeCondition(const QString& code)
{
    if (prm.Kosul_Uygula != 'E' || code.isEmpty())
        return;
    const auto orToday = [](const QDateTime& day) { return IsZeroDate(day) ? GetWorkDate() : day; };
    header.KosulKodu = code;
    // The work date stands in while the condition is being prepared. Afterwards its own dates
    // replace it, and an empty one falls back to the work date.
    header.KosulTarihi = GetWorkDate();
    condition.Hazirla(code, order);
    header.KosulTarihi = orToday(condition.FKosulGenel.KosulTarih);
    header.FiyatTarihi = orToday(condition.FKosulGenel.FiyatTarih);
}

// Most of it is that of the first customer's order.
void TSupplierOrder::BeginHeader()
{
    if (!CariBilgiGetir(TCariKodu(header.Cari.Kod), header.Cari, order.FQuery2))
        RaiseWarning(Msg(5335, "The customer was not found:") + ' ' + header.Cari.Kod);
    if (IsCariKilitli(order.FQuery2, header.Cari.Kod, 1, afASip, 0))
        RaiseWarning(header.Cari.Kod + ' ' + Msg(-1369, "is locked for documents of this kind."));
    // Runs before the customer's fields are copied, so what it sets in one of those is overwritten
    // below.
    if (options.chooseContract)
        options.chooseContract(order);
    header.Tipi = options.abroad ? ftYurtDisi : ftYurtici;
    if (options.abroad) {
        header.Exportrefno = options.exportReference;
        header.Exporttype = options.deliveryTerm;
    }
    const TUstBilgiler& wanted = customersOrder.Ust;
    header.FiiliTarih = wanted.FiiliTarih;
    header.FiyatTarihi = wanted.FiyatTarihi;
    header.Siparis_Test = wanted.Siparis_Test;
    header.Kod1 = wanted.Kod1;
    header.Kod2 = wanted.Kod2;
    header.Aciklama = wanted.Aciklama;
    header.Proje_Kodu = wanted.Proje_Kodu;
    header.Pla_Kodu = wanted.Pla_Kodu;
    header.Cari_Kod2 = wanted.Cari_Kod2;
    header.TesCari = wanted.TesCari;
    order.Ek.Acik = customersOrder.Ek.Acik;
    // Comes last because a condition replaces the price date that was just copied. The customer's
    // condition is taken only if the user wants it and the order has one; otherwise that of the
    // supplier's card applies.
    TakeCondition(options.customersCondition && !wanted.KosulKodu.isEmpty() ? wanted.KosulKodu : header.Cari.KosulKodu);
}

// What the last customer's order says of the whole.
void TSupplierOrder::CompleteHeader()
{
    if (prm.DOVIZ_TAKIP == 'E')
        header.Sabitlensin = GetDovDegisenSaha();
    header.OdemeGunu = customersOrder.Ust.OdemeGunu;
    // The notes were copied from the first customer's order in BeginHeader. By now customersOrder
    // holds the one of the last line, so with lines from several orders this names the last.
    order.Ek.Acik[14] = QString(customersOrder.Ust.FatIrs_No);  // the 14th note
    if (HasCondition()) {
        Attempt(order, [&] { return GiveGroupTerms(order), true; });
        TIskontolar rates;
        condition.GenelIskontolariVer(order, rates);
        for (int i = 1; i <= 3; i++)
            header.Gen_Isk[i].Oran = rates[i];
    }
    order.ToplamOlustur();  // may put the supplier's own term in its place
    // Counted after the totals, since these may change the term of payment: with 30 days, an order
    // of 1 March is due on 31 March.
    header.OdemeTarihi = header.Tarih.addDays(header.OdemeGunu);
}

// ---- Lines

// What the customer has got is needed no more.
static void LeaveOpenPart(TGnlKalem& line)
{
    double& goods = Goods(line);
    // Of 10 ordered with 4 delivered, 6 stay, and a second quantity of 5 shrinks in proportion to
    // 3. More delivered than ordered leaves 0, not less. The test for ordered above 0 also guards
    // the division.
    const double ordered = std::exchange(goods, std::max(goods - line.TesMik, 0.0));
    if (!line.KoliStok && ordered > 0)
        line.STra_GCMIK2 *= goods / ordered;
}

const TGnlKalem& TSupplierOrder::CustomersLine(const TSipOlusSecim& row)
{
    // Loaded only when the number changes, and the delivered part is taken off right then. Doing
    // so for each row would take it off twice: 10 less 4 is 6, and again 2. The returned line
    // belongs to customersOrder and is good only until another order is loaded.
    if (customersOrder.Ust.FatIrs_No != row.SiparisNo
        && customersOrder.BulVeGetir(afSSip, row.SiparisNo, row.CariKod, false, false, false)) {
        customersOrder.KalemleriGetir(true);
        for (const TGnlKalemPtr& line : customersOrder.FGnlKalemler.KlmList())
            LeaveOpenPart(*line);
    }
    for (const TGnlKalemPtr& line : customersOrder.FGnlKalemler.KlmList())
        if (line->IncKeyNo == row.IncKeyNo && !line->IsClosed())
            return *line;
    RaiseWarning(Msg(32252, "Order %1 was changed by another user").arg(row.SiparisNo));
}

void TSupplierOrder::ReadCards()
{
    QStringList stocks;
    for (const TSipOlusSecim& line : chosen)
        stocks += line.StokKod;
    // If the cards cannot be read, the set is empty and LineFor raises at the first line.
    cards = EmptyLinesOf(order, stocks, 0, false).value_or(TEmptyLines());
    prices.emplace(prm, 'A', header.Cari, stocks);
}

static void CarryOverToSupplier(const TGnlKalem& wanted, TGnlKalem& line)
{
    line.ReferansKodu = wanted.ReferansKodu;
    line.Yapkod = wanted.Yapkod;
    line.STra_testar = wanted.STra_testar;
    line.STra_GCMIK2 = wanted.STra_GCMIK2;
    line.Stra_FiiliTar = wanted.Stra_FiiliTar;
    line.Ambarkabulno = wanted.Ambarkabulno;
    line.Plasiyer_Kodu = wanted.Plasiyer_Kodu;
    line.ProjeKodu = wanted.ProjeKodu;
    line.Olcubr = wanted.Olcubr;
    // Number and line of the customer's order tie the supplier's line to it. TMissingGoods sums
    // what suppliers owe by such a pair, so without it the same goods would be ordered again.
    line.STra_SIPNUM = wanted.STra_FATIRSNO;
    line.KalemDetay.CustomerOrderLine = wanted.STra_SIPKONT;
    line.Koli_Inc = wanted.Koli_Inc;
    if (wanted.IsParcel())  // its contents name it by this key
        line.IncKeyNo = wanted.IncKeyNo;
}

// Of the stock's card, with what the customer's line says of the goods. Quantity and price are the supplier's.
TGnlKalem TSupplierOrder::LineFor(const TGnlKalem& wanted)
{
    // Unlike a transfer, which leaves such a line behind, this gives up the whole order: Make
    // catches the warning.
    if (!cards.contains(wanted.STra_KOD))
        RaiseWarning(Msg(32255, "There is no stock card %1.").arg(wanted.STra_KOD));
    TGnlKalem line = cards[wanted.STra_KOD];
    line.STra_NF = line.STra_IAF = line.STra_MALFISK = 0;
    for (int i = 1; i <= 6; i++)
        LineDiscount(line, i) = 0;
    CarryOverToSupplier(wanted, line);
    // All terms start as merely offered; TakeCustomersPrice later notes the price as said by the
    // user.
    NoteAllTerms(line, SaidBy::Offer);
    return line;
}

// False: nothing of it is missing.
bool TSupplierOrder::TakeQuantity(const TGnlKalem& wanted, const TSipOlusSecim& row, TGnlKalem& line)
{
    line.STra_GCMIK = QuantityToOrder(wanted, row);
    // Scaled from the customer's line: if 10 pieces go with a second quantity of 5 and only 4 are
    // ordered, it becomes 2.
    if (wanted.IsLoose() && wanted.STra_GCMIK > 0)
        line.STra_GCMIK2 = wanted.STra_GCMIK2 * line.STra_GCMIK / wanted.STra_GCMIK;
    // A parcel is counted by its second quantity, so it stays even when its first one comes to 0.
    const bool hasParcels = wanted.IsParcel() && wanted.STra_GCMIK2 > 0;
    return line.STra_GCMIK > 0 || hasParcels;
}

void TSupplierOrder::AddLine(const TSipOlusSecim& row)
{
    const TGnlKalem& wanted = CustomersLine(row);
    TGnlKalem line = LineFor(wanted);
    // No line in the order, but the row stays among the chosen ones, so Claim marks it as well.
    if (!TakeQuantity(wanted, row, line))
        return;
    line.DEPO_KODU = int16_t(options.warehouse ? options.warehouse : wanted.DEPO_KODU);
    line.Irsaliyetar = header.Tarih;
    // Has to precede the pricing, where TakeCustomersPrice converts with the VAT rate of this
    // line.
    if (options.customersVat)
        line.STra_KDV = wanted.STra_KDV;
    PriceLine(wanted, line);
    if (prm.LinesHaveNotes()) {
        line.BaglantiNo = wanted.IncKeyNo;  // in the place of a contract
        line.KalemSatirAc = wanted.KalemSatirAc;
    }
    // Counted from the lines that are in the order, so a covered one leaves no gap.
    line.Sira = line.STra_SIPKONT = order.FGnlKalemler.KalemAdedi() + 1;
    order.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
}

double TSupplierOrder::QuantityToOrder(const TGnlKalem& wanted, const TSipOlusSecim& row)
{
    // Each question uses up stock for the lines after it, so it must be asked once a line.
    // Services have no stock and take the other way.
    if (OrderLines::IsReserved(customersOrder, wanted) && !IsHizmetKodu(wanted.STra_KOD))
        return missing.Of(wanted);
    // What was ordered before is taken off: with 10 wanted, 4 ordered and 8 still open, it is the
    // smaller of 8 and 6. A result of 0 or less makes TakeQuantity drop the line, unless it has
    // parcels.
    return row.Ordered > 0 ? std::min(wanted.STra_GCMIK, row.Wanted - row.Ordered) : wanted.STra_GCMIK;
}

// ---- Prices

static const TSpecialParam keepsCustomersPrice{
    "FATURA", "MUSTERISIPFIYATSILME", 43654, "Orders to suppliers keep the price of the customer's order."};

// A condition of the order comes first, the customer's price second if the user wants it, then the price lists, and the
// card of the stock where the company has none. A setting puts the customer's price above them all.
void TSupplierOrder::PriceLine(const TGnlKalem& wanted, TGnlKalem& line)
{
    if (HasCondition())
        TakeConditionTerms(wanted, line);
    else if (options.customersPrices)
        TakeCustomersPrice(wanted, line);
    else
        TakePrice(line,
            NeededSession().Company().FiatSistemi == 'E' ? PriceInLists(line, wanted.STra_TAR) : PriceOnCard(line));
    // Replaces only the price: discounts that a condition gave above stay on the line.
    if (keepsCustomersPrice.IsOn() && IsVersion5012())
        TakeCustomersPrice(wanted, line);
    if (line.STra_BF == 0 && line.IsLoose())  // of a parcel either it has the price, or its contents have
        unpriced += line.STra_KOD;
}

static const TSpecialParam suppliersByQuantity{
    "FATURA", "KOSULMIKTARARALIGI", 43653, "Orders to suppliers take their price by the quantities"};

void TSupplierOrder::TakeConditionTerms(const TGnlKalem& wanted, TGnlKalem& line)
{
    const TKosulDetay detail = TermsOf(condition, header, line, true, suppliersByQuantity.IsOn());
    TLineTerms terms{.Term = true, .Waste = true};
    // The first three discounts are always taken, the others only up to the company's number of
    // steps: with KADEMELI 5, the 4th and 5th but not the 6th.
    for (int i = 1; i <= 6; i++)
        terms.Discounts[i] = i <= 3 || (prm.MAL_BAZI_ISKONTOSU == 'E' && i <= prm.KADEMELI);
    ApplyConditionToLine(condition, detail, order, terms, line);
    // The line keeps the condition of the customer's line only if the user asked for it and both
    // documents allow conditions by line. Otherwise it gets that of the header.
    const bool ownCondition = options.customersCondition && prm.satirbazikosul == 'E'
        && customersOrder.Prm.satirbazikosul == 'E';
    line.Stra_KosulK = ownCondition ? wanted.Stra_KosulK : header.KosulKodu;

    const bool asOnCard = detail.KalemBrutFiyat == 0 && line.DOVTIP;  // without a price of its own: in that currency
    TakePrice(line, asOnCard ? PriceOnCard(line) : TListPrice{detail.KalemBrutFiyat, detail.KalemDovTip});
}

// Either order may have prices with VAT, each with its own rate.
void TSupplierOrder::TakeCustomersPrice(const TGnlKalem& wanted, TGnlKalem& line) const
{
    // VAT is taken out at the customer's rate and put in at the supplier's. A price of 120 with
    // 20% becomes 100 without VAT, or 110 with 10%; if neither order includes VAT, it stays 120.
    // The foreign and the local price are both converted, so no exchange rate is needed.
    const long double paid = customersOrder.Ust.KDV_Dahilmi ? 100 + wanted.STra_KDV : 100,
                      asked = header.KDV_Dahilmi ? 100 + line.STra_KDV : 100;
    NoteWhoSaid(line, LineTerm::Price, SaidBy::User);
    line.STra_DOVTIP = wanted.STra_DOVTIP;
    line.STra_DOVFIAT = double(wanted.STra_DOVFIAT * asked / paid);
    line.Yed_Bf = line.STra_BF = double(wanted.STra_BF * asked / paid);
}

void TSupplierOrder::TakePrice(TGnlKalem& line, const TListPrice& price)
{
    // Read with the first price and kept, so all lines of the order are converted at the rates of
    // its date.
    if (!rates)
        rates = RatesOn(order, header.Tarih);
    line.TakePrice(TGnlKalem());  // it stays 0 where nothing asks one
    line.Yed_Bf = 0;
    TakeAskedPrice(order, line, price, rates, TakesCurrency(order));
}

TListPrice TSupplierOrder::PriceInLists(const TGnlKalem& line, const QDateTime& day)
{
    // The day is that of the customer's line, whereas PriceOnCard goes by the date of the new
    // order.
    return prices->ListPriceOf(line, condition.ListFor(header), day);
}

static const TSpecialParam suppliersInLira{
    "FATURA", "MUSSATSIPDOVGETIR", 43652, "Orders to suppliers turn the foreign price of the stock card"};

TListPrice TSupplierOrder::PriceOnCard(const TGnlKalem& line)
{
    const int list = condition.ListFor(header);
    return suppliersInLira.IsOn() ? prices->LocalOnCard(line, list, header.Tarih)
                                  : prices->OnCard(line, list, header.Tarih);
}
