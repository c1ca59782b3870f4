// What the company's price lists and stock cards ask for the lines of a document. Nobody else reads prices of goods.
#pragma once
#include "module/invoice/document/document.h"
#include "module/stock/price_lists.h"
#include <map>
#include <optional>
#include <set>
struct TCariMas;

struct TListPrice {
    double price = 0;        // of the stock's first unit, as in lines; 0: there is none
    int currency = 0;        // 0: local
    bool ofVariant = false;  // a list names the variant: what its features cost is in it
    double said = 0;         // where it was asked in another currency: there
    int saidIn = 0;          // 0: local
    explicit operator bool() const { return price > 0; }
};

bool LacksPrice(const TGnlKalem& line);  // what is given away needs none

// A line may go by another list than its document. That is a term of it, and no typed price: size, unit, customer and
// day change what it costs as they do on any line, in that list.
int ListOf(const TGnlKalem& line, int ofDocument);
void ChooseList(TGnlKalem& line, int list, int ofDocument);  // that one, or none of the four, is no choice

// Lists and cards may name the price of a larger unit. What it comes to for one of the first.
double OfFirstUnit(const TGnlKalem& line, double price);
double CardPriceOf(const TGnlKalem& line, int number);  // 1 to 4, 5 foreign purchase, 6 foreign sale, 7 foreign cost
void ReadCardPricesOfSide(TGnlFat& document);           // again, when it has become a return, or ceased to be one
// Of the stock alone. Detailed lists may have a row for the line's variant and unit, and one in the wanted currency
// beside the newest.
TListPrice PriceForLine(const TGnlKalem& line, const TStokFiyati& listed, std::optional<int> currency = {});
TListPrice PriceOnCard(
    const PARAM& prm, QChar side, const TGnlKalem& line, int list);  // of a line that has read its card
// What the features of variants cost beside their stocks. Those of all the lines that it knows are read at once.
class TFeatureCosts {
public:
    TFeatureCosts() = default;
    explicit TFeatureCosts(const std::vector<const TGnlKalem*>& lines);
    // The price of the stock with what they cost. "asked" names side, list, day and group.
    TListPrice In(TListPrice ofStock, const TGnlKalem& line, const TFiyatSorgusu& asked);
private:
    double Of(const TGnlKalem& line, int currency, const TFiyatSorgusu& asked);
    using TVariant = std::pair<QString, QString>;  // its stock, and its code
    std::set<TVariant> variants;
    std::map<std::tuple<QChar, QDate, int, QString, int>, std::map<TVariant, double>> costs;
};
TListPrice WithFeatures(TListPrice ofStock, const TGnlKalem& line, const TFiyatSorgusu& asked);
TListPrice PriceInLists(const TGnlKalem& line, const TFiyatSorgusu& asked);  // of a piece, with its features

// What was said of a line in foreign currency, by its user or a list: its price there, the one in lira, or one in a
// third currency. The others follow by the rates of the day. None: it has a rate of its own, which stays, or nobody has
// noted it.
namespace PriceBasis {
constexpr QChar Foreign = 'D', Lira = 'L', Other = 'B';
}
void NoteBasis(TGnlKalem& line, const TListPrice& price);
inline TListPrice AskedInLira(double lira, int currency, double rate)  // of a line that is in that currency
{
    return currency ? TListPrice{.price = lira / rate, .currency = currency, .said = lira} : TListPrice{lira};
}
// The price in its own currency, and what it is worth at that rate; a discount that was agreed in it follows. Without
// "keepsCurrency" only its worth stays.
void GivePrice(TGnlKalem& line, const TListPrice& price, double rate, bool keepsCurrency = true);

// What was agreed in another document, as this one says it: the prices of each may hold VAT or not. People who agree on
// prices with VAT mean all taxes of the goods; a stored invoice whose VAT is part of its cost holds VAT alone.
enum class PriceHolds : uint8_t { NoTax, Vat, AllTaxes };
// The price of paid pieces holds the tax of the free ones that go with them, where that is an amount a piece.
double PriceInTermsOf(const TGnlFat& document, const TGnlKalem& goods, double price, PriceHolds held, double vatRate,
    double rate = 0, double piecesPerPaid = 1);  // rate: of the price's currency; 0: lira
double AmountInTermsOf(
    const TGnlFat& document, double amount, bool heldVat, double vatRate, bool foreign = false);  // VAT alone
// The prices of a line, and a discount by the piece. "rate" is that of its currency; 0: as the line has it.
void TakeVatTerms(const TGnlFat& document, TGnlKalem& line, bool heldVat, double rate = 0);
// The line has got more or less free goods than those for which its price was taken over from another document.
void FollowFreeGoods(const TGnlFat& document, TGnlKalem& line, double piecesPerPaidBefore);
bool IsMadeOfOthers(const TGnlFat& document, const TGnlKalem& line);
// Nobody has said the price of the line: it is that of the last purchase.
bool CostsAsLastBought(const TGnlFat& document, const TGnlKalem& line);
// The prices of the document have begun, or ceased, to hold VAT. What its lines took from waybills, orders, offers or
// returned invoices is said the new way, and so is what was paid last; a price that somebody typed stays, and so do
// those of the lists.
void FollowVatTerms(TGnlFat& document);
bool FollowsVatTerms(const TGnlFat& document, const TGnlKalem& line);
// Of each line that is a part of what its order holds by now, or its waybill where those are billed in parts: the
// whole, with the prices and discounts that it has there, as this document says them. None: the line stands for itself.
std::vector<std::optional<TGnlKalem>> AgreedWholes(TGnlFat& document, const std::vector<const TGnlKalem*>& lines);

// Where VAT is part of the price, an invoice was saved with the rate 0, and so was a waybill that a run made of orders.
// A line that gets a new price needs its rate again, so that VAT comes on top of that one as well.
void TakeVatRateBack(const TGnlFat& document, TGnlKalem& line);

// Prices of one customer. Each list of a day, and the cards, are read once for all the stocks. All are those of the
// line's variant: what its features cost is in them.
class TListPrices {
public:
    TListPrices(const PARAM& prm, QChar side, const TCariMas& customer, const QStringList& stocks);
    TListPrice ListPriceOf(
        const TGnlKalem& line, int list, const QDateTime& day);  // else the card's, where that counts
    TListPrice InLists(const TGnlKalem& line, int list, const QDateTime& day, std::optional<int> currency = {});
    TListPrice StockOnCard(const TGnlKalem& line, int list);  // without features
    TListPrice OnCard(const TGnlKalem& line, int list, const QDateTime& day);
    TListPrice LocalOnCard(const TGnlKalem& line, int list, const QDateTime& day);
    TListPrice ForeignOnCard(const TGnlKalem& line, const QDateTime& day);
    int CurrencyOnCard(const TGnlKalem& line) { return CardOf(line).currency; }
    void KnowCard(const TGnlKalem& line);  // of the only stock: the line has just read it
    TFiyatManager RowsOf(const TGnlKalem& line, int list, const QDateTime& day) const;  // none where no list was asked
private:
    struct TCard {
        Numbered<double, 4> prices;
        double foreign = 0;
        int currency = 0;
    };
    TListPrice Whole(const TListPrice& ofStock, const TGnlKalem& line, int list, const QDateTime& day);
    TListPrice Listed(const TGnlKalem& line, int list, const QDateTime& day, std::optional<int> currency);
    TCard CardOf(const TGnlKalem& line);
    const PARAM& prm;
    const QChar side;  // A purchase, S sales
    const QString customer, group;
    const QStringList stocks;
    std::map<std::pair<int, QDate>, QHash<QString, TStokFiyati>> lists;
    TFeatureCosts features;
    std::optional<QHash<QString, TCard>> cards;
};

QStringList StocksOf(const TGnlKalemler& lines);
