/*
 * Turns one recipe line and a number of products into the stocks and quantities to take.
 * MalzemeleriBul first uses up the old material if a revision waits for that, and leaves the rest
 * to TakeFor, which picks by balance, by share or just the line's own material. Whatever is taken
 * is booked on the balances at once, when there are any, so that the next line sees what is left.
 */
#include "module/mrp/rules/run/materials.h"
#include "module/mrp/rules/run/suppliers.h"

namespace mrp {

namespace {
struct TCandidate {
    int stock, recipe;
    // Of this stock, for one unit of the line's own material; above 0, since TakeByBalance divides
    // by it.
    double perUnit;
};
}

// When this is true, MalzemeleriBul may use its balances without a null check, so the caller has
// to pass them.
bool BakiyeyeBakar(const THamMadde& Satir)
{
    return (Satir.Revizyon >= 0 && LooksAtBalances(Satir.MrpPol))
        || (!Satir.Alternatifler.empty() && LooksAtBalances(Satir.MrpAltPol));
}

// If Miktar_Kat_Sabit is set, both quantities are per recipe: 6 of the alternative against 4 of
// the line's own gives 1.5. Otherwise the alternative's quantity is the factor itself.
double BirimKarsiligi(const THamMadde& Satir, const TAlternatifMadde& Alternatif)
{
    if (!Alternatif.Miktar_Kat_Sabit)
        return std::max(0., Alternatif.Miktar);
    return Satir.Miktar > 0 ? std::max(0., Alternatif.Miktar / Satir.Miktar) : 0;
}

// With 2 a piece, 10 products, a scrap rate of 0.05 and 1 of fixed scrap it is 2 * 10 * 1.05 + 1 =
// 22. MiktarSab leaves out the 10, which gives 3.1.
static double QuantityFor(const THamMadde& line, double products)
{
    return line.Miktar * (line.MiktarSab ? 1 : products) * (1 + line.FireOrani) + line.SabitFire;
}

// The line's own material stands after alternatives of the same priority.
static std::vector<TCandidate> ByPriority(const THamMadde& line)
{
    std::vector<TCandidate> candidates;
    bool ownIsListed = line.Stok < 0;
    const auto listOwn = [&] {
        if (!std::exchange(ownIsListed, true))
            candidates.push_back({line.Stok, line.Recete, 1});
    };
    // This needs the alternatives in ascending priority. With the line's own at 2 and others at 1,
    // 2 and 3, the order becomes 1, 2, own, 3.
    for (const TAlternatifMadde& other : line.Alternatifler) {
        if (other.Oncelik > line.Oncelik)
            listOwn();
        if (const double perUnit = BirimKarsiligi(line, other); perUnit > 0)
            candidates.push_back({other.Stok, other.Recete, perUnit});
    }
    listOwn();
    return candidates;
}

static void Take(std::vector<TMalzeme>& taken, const TCandidate& from, double units)
{
    const auto known = std::ranges::find(taken, from.stock, &TMalzeme::Stok);
    if (known != taken.end())
        known->Miktar += units * from.perUnit;
    else
        taken.push_back({from.stock, from.recipe, units * from.perUnit});
}

// What nobody has in stock is ordered of the first one.
static void TakeByBalance(std::vector<TMalzeme>& taken, const THamMadde& line, double needed, TStokBakiyeleri& balances)
{
    // All amounts here are in units of the line's own material. Say 10 are needed, the first
    // candidate has 4, and the second has 8 at 2 per unit, which is worth 4. Policy 'B' takes both
    // and orders the missing 2 of the first, so 6 and 8 are taken. Policy 'Y' wants one candidate
    // that covers everything, finds none and orders all 10 of the first.
    const std::vector<TCandidate> candidates = ByPriority(line);
    const double all = needed;
    for (const TCandidate& candidate : candidates) {
        if (!VarMi(needed, all))
            return;
        const double there = balances.Kalan(candidate.stock) / candidate.perUnit;
        const bool suffices = !VarMi(needed - there, all);
        if (!VarMi(there) || (line.MrpAltPol == 'Y' && !suffices))
            continue;
        const double units = suffices ? needed : there;
        Take(taken, candidate, units);
        balances.Kullan(candidate.stock, units * candidate.perUnit);
        needed -= units;
    }
    if (VarMi(needed, all) && !candidates.empty()) {
        Take(taken, candidates.front(), needed);
        balances.Kullan(candidates.front().stock, needed * candidates.front().perUnit);
    }
}

// Each of the others has its own fixed scrap.
static void TakeByShare(std::vector<TMalzeme>& taken, const THamMadde& line, double needed)
{
    if (line.Stok >= 0)
        taken.push_back({line.Stok, line.Recete, needed * line.PLOran / 100});
    for (const TAlternatifMadde& other : line.Alternatifler)
        taken.push_back({other.Stok, other.Recete,
            needed * other.Planlama_Orani / 100 * BirimKarsiligi(line, other) + other.SabitFire});
}

// "part" of what the products need of the line.
static void TakeFor(
    std::vector<TMalzeme>& taken, const THamMadde& line, double products, double part, TStokBakiyeleri* balances)
{
    const double needed = QuantityFor(line, products) * part;
    if (!line.Alternatifler.empty() && LooksAtBalances(line.MrpAltPol))
        return TakeByBalance(taken, line, needed, *balances);
    const size_t before = taken.size();
    // QuantityFor has put the fixed scrap into the need, scaled by "part" like the rest; it comes
    // out again here so that it is not divided among the alternatives.
    if (!line.Alternatifler.empty() && line.MrpAltPol == 'O')
        TakeByShare(taken, line, needed - line.SabitFire * part);
    else if (line.Stok >= 0)
        taken.push_back({line.Stok, line.Recete, needed});
    // Earlier entries were booked when they were taken, so booking starts at "before".
    // TakeByBalance books for itself and has returned by now.
    for (size_t i = before; balances && i < taken.size(); i++)
        balances->Kullan(taken[i].Stok, taken[i].Miktar);
}

std::vector<TMalzeme> MalzemeleriBul(
    const TRecete& Recete, const THamMadde& Satir, double Mamul, TStokBakiyeleri* Bakiyeler)
{
    std::vector<TMalzeme> taken;
    const double needed = QuantityFor(Satir, Mamul);
    if (Satir.Revizyon < 0 || !LooksAtBalances(Satir.MrpPol) || !VarMi(needed)) {
        TakeFor(taken, Satir, Mamul, 1, Bakiyeler);
        return taken;
    }
    // The old material is used up, then the revision holds.
    double there = Satir.Stok < 0 ? 0 : std::clamp(Bakiyeler->Kalan(Satir.Stok), 0., needed);
    // 'Y' does not mix old and new: unless the old material covers the whole need, none of it is
    // used.
    if (Satir.MrpPol == 'Y' && VarMi(needed - there, needed))
        there = 0;
    if (VarMi(there)) {
        taken.push_back({Satir.Stok, Satir.Recete, there});
        Bakiyeler->Kullan(Satir.Stok, there);
    }
    if (const double left = needed - there; VarMi(left, needed)) {
        const THamMadde& revised = Recete.Hammaddeler[size_t(Satir.Revizyon)];
        const size_t ofOld = taken.size();
        // With 100 needed and 30 there, 0.7 of the revised line's full quantity is taken. Asking
        // for fewer products instead would not reduce its fixed quantities and scrap.
        TakeFor(taken, revised, Mamul, left / needed, Bakiyeler);
        for (size_t i = ofOld; i < taken.size(); i++)
            taken[i].YeniRevizyon = true;
    }
    return taken;
}

}  // namespace mrp
