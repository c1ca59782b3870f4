/*
 * Notes a line's quantity and price at one moment, rescales both when the unit changes, and later
 * tells whether the line costs the same.
 */
#include "module/invoice/lines/as_sent.h"
#include "module/core/format/numbers.h"
#include "module/invoice/lines/parcels.h"

double GoodsWithExported(const TGnlKalem& line) { return Goods(line) + line.Stra_Exportmik; }
double PriceInItsCurrency(const TGnlKalem& line) { return line.STra_DOVTIP ? line.STra_DOVFIAT : line.STra_BF; }

void NoteAsSent(TGnlKalem& line)
{
    line.KalemDetay.GelenMiktar = GoodsWithExported(line);
    line.KalemDetay.GelenFiyat = PriceInItsCurrency(line);
}

void CountSentGoods(TGnlKalemDetay& sent, long double pieces)
{
    sent.GelenMiktar = double(sent.GelenMiktar * pieces);
    sent.GelenFiyat = double(sent.GelenFiyat / pieces);
}

double PriceAsSent(const TGnlKalemDetay& sent, double goods)
{
    if (sent.GelenMiktar <= 0)
        return 0;
    // Ten sent at 6 and now counted as 12 cost 6 * 10 / 12 = 5 each, while eight of them cost 6 as
    // before.
    return goods <= sent.GelenMiktar
        ? sent.GelenFiyat
        : RoundToDecimals((long double)sent.GelenFiyat * sent.GelenMiktar / goods, 8);
}

bool CostsAsSent(const TGnlKalem& line)
{
    const double asked = PriceAsSent(line.KalemDetay, GoodsWithExported(line));
    return asked != 0 && RoundToDecimals(PriceInItsCurrency(line) - asked, 7) == 0;
}
