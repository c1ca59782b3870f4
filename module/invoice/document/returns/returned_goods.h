// Lines of a return name the invoice whose goods come back: a purchase of this supplier, or a sale to this customer, in
// whatever branch. An invoice gives back what it holds of a stock, in pieces and in money, whichever returns bring it.
#pragma once
#include "module/core/sql/literals.h"
#include "module/core/sql/questions.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include <map>
#include <set>

// In the JSON text of a return's header: the taxes of its goods were deferred, and nobody gets them back.
inline constexpr char kReturnsDeferredVat[] = "ReturnsDeferredVat";

inline TAltFat KindOfReturnedInvoice(TAltFat returning) { return GoesOut(returning) ? afAFat : afSFat; }

// Raises when more pieces come back than an invoice holds. Invoices that are older than these books have no limit.
// Inside a transaction, after the header: the invoices stay held. The line that is being typed stands for the one that
// it replaces, if there is one.
void CheckReturnedPieces(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced);

// The same for a document that is being saved, and for the money: the totals have given its lines their net prices. The
// invoices are held after its header, and asked once its lines have their pieces of waybills.
void HoldReturnedInvoices(const TGnlFat& document, const TKalemListesi& lines);
// While it is typed, no totals have given them any yet: then pieces alone count.
void CheckReturnedGoods(TGnlFat& document, const TKalemListesi& priced, bool withMoney);

struct TReturnableLine {
    int key = 0, branch = 0;
    double left = 0;                    // pieces that have not come back
    int unit = 1;                       // in which they were sold: boxes may have had another price
    QList<int> soldBy{}, returnedBy{};  // all lines of these goods, this one first; those that have brought any back
};
// The invoice's line that the goods of a return are from: the one that was named, else the first that has any left.
// Goods that were sold by themselves come before those of parcels, paid ones before gifts, and those in the line's unit
// before others.
std::optional<TReturnableLine> FindReturnableLine(
    TGnlFat& document, const QString& invoice, const TGnlKalem& typed, const TGnlKalem* replaced);

// The line that the typed goods name, where it has fewer of them left and others of its invoice cost another price.
std::optional<TReturnableLine> FindExceededLine(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced);

// The same where the typed goods are more than were paid for at its price, and the others are left as free ones.
// "left": those that were paid for.
std::optional<TReturnableLine> FindLineWithFree(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced);

// What the invoices of a return that was set aside say by now of the general discounts and of the withheld VAT.
void RenewTermsOfInvoices(TGnlFat& document);

// Keys of the lines with the typed stock that have come back whole, of all invoices that may be named.
QStringList LinesWithNothingLeft(TGnlFat& document, const TGnlKalem& typed, const TGnlKalem* replaced);

// An invoice of a price difference may have made its goods dearer or cheaper since: they come back at so many times
// their price.
double PriceChangeSince(TGnlFat& document, const TGnlKalem& billed);
QHash<int, double> PriceChangesSince(
    TGnlFat& document, const std::vector<TGnlKalem>& billed);  // of one invoice, by key

// What a piece had cost the branch that sold it, when it left; 0: nobody knows, or the goods go back to their supplier.
double CostOfSale(TGnlFat& document, const TGnlKalem& line, const TReturnableLine& sold);

// The packaging levy (GEKAP) that was paid for the pieces that come back; false: there was none.
bool TakeReturnedLevy(TGnlFat& document, TGnlKalem& typed, const TGnlKalem* replaced);

// Those of the named invoices that are returns themselves: what a customer gave back goes to him again, and what a
// supplier got back comes from him again.
QStringList NamedReturns(const TGnlFat& document);

QString ReturnsOf(const TUstBilgiler& invoice);  // their numbers; empty: nothing has come back
TQuestion<QString> ReturnsQuestion(const TUstBilgiler& invoice);
// What an invoice of a price difference corrects, as it stands before this changes or goes. Afterwards Check raises
// when returns have credited more for these goods than they still cost.
class TCorrectedGoods {
public:
    explicit TCorrectedGoods(const TGnlFat& difference);
    void Check() const;
private:
    struct TSource {
        TAltFat kind;
        QString number, customer;
        QStringList stocks;
    };
    std::vector<TSource> sources;
    const int branch, decimals;
};
// What invoices have left of the goods that other lines may bring back, by the name that these have for the invoice.
// One that is older than these books has no limit, and is not among them.
struct TReturnedGoods {
    QString invoice, stock, variant;
    bool operator==(const TReturnedGoods&) const = default;
    bool operator<(const TReturnedGoods& b) const
    {
        return std::tie(invoice, stock, variant) < std::tie(b.invoice, b.stock, b.variant);
    }
};
std::map<TReturnedGoods, double> LeftToReturn(const TGnlFat& returning, const std::set<TReturnedGoods>& goods);
// What returns have left of each line of a loaded document, the free ones among them, by its key.
QHash<int, double> PiecesLeft(const TGnlFat& document);
SqlPiece LinesReturning(const TUstBilgiler& invoice);  // in TBLSTHAR, whatever became of their document
QString LinesReturning(TAltFat invoice);  // the same for Bind: %1 is its number, %2 the official one, %3 its customer
// The statement by which returns follow an invoice to another number.
QString RenameReturnedInvoice(const TUstBilgiler& from, const TUstBilgiler& to);

// Raises when a corrected invoice no longer holds what came back of it. The document's query holds its stored lines.
void CheckHoldsReturnedGoods(TGnlFat& invoice, const TKalemListesi& priced);
