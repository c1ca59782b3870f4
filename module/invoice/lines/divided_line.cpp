/*
 * Hands on what is said of all goods of a line together, its serials and amounts, when it is
 * divided or takes up another. AmountsOf lists these amounts for sharing, adding and clearing
 * alike, so a new one belongs there. The pieces need their quantities before anything is shared.
 */
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/as_sent.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/line_serials.h"

bool IsInOnePiece(const TGnlKalem& line)
{
    return (line.SeriTakibi == 'E' && IsMiktarsizSeri()) || line.STra_GCMIK2 != 0 || line.Isk_Flag != itOran
        || line.KalemDetay.GEKAPTutar != 0;
}

void DivideSerials(const TGnlKalem& line, std::vector<TGnlKalem>& pieces)
{
    // A copy, from which the pieces are served in their order; the list of the line stays whole.
    TSeriListesi serials = line.Seriler ? *line.Seriler : LoadLineSerials(line.IncKeyNo);
    if (serials.empty())
        return;
    for (TGnlKalem& piece : pieces)
        piece.Seriler = std::make_shared<TSeriListesi>(TakeSerials(serials, SerialQuantityOf(piece)));
}

namespace {
struct TAmount {
    // Refers into the line, which must outlive the list.
    double& value;
    std::optional<int> decimals;  // none: it is not rounded
};
}

static std::vector<TAmount> AmountsOf(TGnlKalem& line, int quantity = 0, int money = 0)
{
    TGnlKalemDetay& detail = line.KalemDetay;
    std::vector<TAmount> amounts{
        {detail.GelenMiktar, {}}, {detail.GEKAPTutar, money}, {detail.GEKAPAmbTutar, money}, {detail.KdvTutar, money}};
    if (!line.KoliStok)  // else it counts the parcels
        amounts.push_back({line.STra_GCMIK2, quantity});
    return amounts;
}

void ShareAmounts(const TGnlFat& document, std::vector<TGnlKalem>& pieces)
{
    long double all = 0, before = 0;
    for (const TGnlKalem& piece : pieces)
        all += GoodsWithExported(piece);
    for (TGnlKalem& piece : pieces) {
        const double goods = GoodsWithExported(piece);
        for (const auto& [amount, decimals] : AmountsOf(piece, document.NDSVal[ndstMiktar], document.NDSVal[ndstTutar]))
            amount = ShareOf(amount, before, goods, all, decimals);
        before += goods;
    }
}

void AddAmounts(TGnlKalem& line, TGnlKalem other)
{
    // Both must agree in KoliStok, which decides how long each list is.
    const std::vector<TAmount> to = AmountsOf(line), from = AmountsOf(other);
    for (size_t i = 0; i < to.size(); i++)
        to[i].value += from[i].value;
}

void LeaveAmounts(TGnlKalem& line)
{
    for (const TAmount& amount : AmountsOf(line))
        amount.value = 0;
}
