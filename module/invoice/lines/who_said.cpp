#include "module/invoice/lines/who_said.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/numbers.h"
#include "module/invoice/lines/parcels.h"

QChar WhoSaid(const TGnlKalem& line, int term)
{
    return term < line.Soyleyen.size() ? line.Soyleyen[term] : SaidBy::Unknown;
}

void NoteWhoSaid(TGnlKalem& line, int term, QChar who)
{
    if (WhoSaid(line, term) == who)
        return;
    QString noted = line.Soyleyen.leftJustified(LineTerm::FreeGoods + 1, SaidBy::Unknown);
    noted[term] = who;
    line.Soyleyen = noted;
}

static double PriceInItsCurrency(const TGnlKalem& line) { return line.STra_DOVTIP ? line.STra_DOVFIAT : line.STra_BF; }

double PriceAsSent(const TGnlKalem& line, double goods)
{
    const double price = PriceInItsCurrency(line), counted = Goods(line) + line.Stra_Exportmik;
    return goods <= counted || counted == 0 ? price : RoundToDecimals((long double)price * counted / goods, 8);
}

bool CostsAsSent(const TGnlKalem& line, const TGnlKalem& sent)
{
    const double asked = PriceAsSent(sent, Goods(line) + line.Stra_Exportmik);
    return WhoSaid(sent, LineTerm::Price) == SaidBy::Supplier && line.STra_DOVTIP == sent.STra_DOVTIP
        && RoundToDecimals(PriceInItsCurrency(line) - asked, 7) == 0;
}

void NoteChanges(TGnlKalem& line, const TGnlKalem& before, QChar who)
{
    if (line.Soyleyen.isEmpty() && !before.Soyleyen.isEmpty())  // it got other goods
        line.Soyleyen = QString(SaidBy::Unknown);
    const bool sameForeign = line.STra_DOVTIP && line.STra_DOVFIAT == before.STra_DOVFIAT;  // at another rate
    if ((line.STra_DOVTIP != before.STra_DOVTIP || (line.STra_BF != before.STra_BF && !sameForeign))
        && !CostsAsSent(line, before))
        NoteWhoSaid(line, LineTerm::Price, who);
    if (WhoSaid(line, LineTerm::Price) == SaidBy::Supplier
        && Goods(line) + line.Stra_Exportmik < Goods(before) + before.Stra_Exportmik)
        NoteWhoSaid(line, LineTerm::Price, who);  // what he asked for is that of several lines now
    for (int slot = 1; slot <= 6; slot++)
        if (!HasDiscount(line, before, slot))
            NoteWhoSaid(line, slot, who);
    if (FreeGoods(line) != FreeGoods(before))
        NoteWhoSaid(line, LineTerm::FreeGoods, who);
}
