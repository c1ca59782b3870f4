// Two papers of one partner may bring the same goods though neither names the other, such as an invoice without a
// waybill and the waybills that wait. Only a clerk knows which belong together: whichever comes last asks him.
#pragma once
#include "module/invoice/document/document.h"
#include <map>
class TWaitingOrders;

using TPiecesByStock = std::map<QString, double>;
struct TOtherPaper {
    QString number, official;  // he knows it by the second one
    QDateTime day;
    TPiecesByStock goods;
    int branch = 0;
    QString elsewhere;           // the name of that branch, where it is another one
    bool mayStandAlone = false;  // and have moved its goods itself: only an e-invoice would name its waybill
    bool chosen = false;
};
// Those that hold any of the goods, by their days. Chosen at first is the one that has just them, or some that followed
// each other and have them together: of several the nearest to the day, and those of this branch before others. Where
// only one holds any, and is here, it is that, however many came. Those that may stand alone are listed if they
// have about as many of one stock, and chosen only where all that are listed have just these goods.
std::vector<TOtherPaper> HoldingSameGoods(
    const TPiecesByStock& goods, const QDateTime& day, std::vector<TOtherPaper> others);

// The window in which he ticks them; false: it is none of these. Aborts when he leaves it: nothing is saved then.
inline bool (*ChoosePapers)(const QString& question, std::vector<TOtherPaper>& papers) = nullptr;

// Why two papers that belong together don't name each other: an invoice names no waybill, or one that nobody has
// entered, whose number may be mistyped. Then those that have about as many may belong together all the same.
enum class TNamesPaper { None, Mistyped };

// Of a purchase: the waybills whose goods it bills. Of a waybill: purchases whose goods no waybill has brought, beside
// those that name it, which take theirs by themselves. Nothing, where there are none or the user says so.
std::vector<TOtherPaper> AskForSameGoods(
    const TGnlFat& document, TNamesPaper names = TNamesPaper::None, const QStringList& itsInvoices = {});
// Whether a waybill brings more than these purchases still wait for.
bool BringsMoreThan(const TGnlFat& waybill, const QStringList& invoices);
// The same before a save in the entry form that brings goods, unless the papers name each other: into its
// AnsweredPapers. Returned is why it cannot be saved so: another branch has them. Who has said that it is none of them
// may be asked "again", for the same goods. An answer holds until the save, unless other papers are offered by then, or
// a check has refused it.
QString AskForSameGoodsByNow(TGnlFat& document, bool again = false);

// Of goods that have come without naming an order: for which of the open ones that is. The others are left out.
void AskForOrders(const TGnlFat& document, TWaitingOrders& ordered);
