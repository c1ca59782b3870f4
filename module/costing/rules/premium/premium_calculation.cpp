/*
 * Turns movements into the amount of a premium. For earlier premiums to count,
 * OncekiPrimleriYansit must run before PrimHesapla: it leaves on each movement the share already
 * given per unit of turnover, which is taken off when the movement joins its group. PrimHesapla
 * gathers the groups, totals them, finds the tier of each and applies it. Turnover exists as
 * gross, discounted and net, and the definition chooses which is the base. Returns enter the group
 * sums with a minus.
 */
#include "module/costing/rules/premium/premium_calculation.h"
#include <QHash>

// ---- The turnover of a movement

long double TPrimeEsasKalem::GetBrutCiro() const
{
    // The tax is worked out from the net turnover: with 120 at the unit price, 100 net and a rate
    // of 20, 20 is taken off and 100 remains.
    return GetBirimFiyatCiro() - (FaturaKDVDahilMi ? GetNetCiro() * KDVOran / 100 : 0);
}

// Each discount is taken of what the ones before it left.
long double TPrimeEsasKalem::GetIskontoCiro(int discounts) const
{
    // Discounts of 10 and 5 percent on 200 leave 180, then 171, so 29 is taken off the gross
    // turnover. Discounts count from 1, and there are 6 at most.
    long double left = GetBirimFiyatCiro();
    for (int i = 1; i <= discounts; i++)
        left -= left * Iskonto[i] / 100;
    return GetBrutCiro() - (GetBirimFiyatCiro() - left);
}

long double TPrimeEsasKalem::GetCiro(const TPrimTanim& definition) const
{
    switch (definition.MatrahTuru) {
    case mtBrutCiro: return GetBrutCiro();
    case mtIskontoCiro: return GetIskontoCiro(definition.IskontoKademe);
    default: return GetNetCiro();
    }
}

// ---- Earlier premiums

void OncekiPrimleriYansit(std::vector<TPrimeEsasKalem>& movements, std::vector<TPrimeEsasKalem> others,
    const std::vector<TOncekiPrim>& earlier)
{
    // Holds pointers into both lists, so neither may grow while it is in use. A key should stand
    // in one list only, since a later insert replaces the earlier. The shares given to "others"
    // stay in this function's copy.
    QHash<int, TPrimeEsasKalem*> known;
    known.reserve(qsizetype(movements.size() + others.size()));
    for (auto* list : {&movements, &others})
        for (TPrimeEsasKalem& movement : *list)
            known.insert(movement.IncKeyNo, &movement);
    for (const TOncekiPrim& premium : earlier) {
        std::vector<TPrimeEsasKalem*> earned;
        long double gross = 0, net = 0;
        // Keys in neither list are passed over. The others make the turnover complete: a premium
        // of 10 on movements of 60 and 40 gives a share of 0.1, even if this run counts only the
        // 60.
        for (const int key : premium.StokHarList)
            if (TPrimeEsasKalem* movement = known.value(std::abs(key))) {
                earned.push_back(movement);
                gross += (key < 0 ? -1 : 1) * movement->GetBirimFiyatCiro();
                net += (key < 0 ? -1 : 1) * movement->GetNetCiro();
            }
        for (TPrimeEsasKalem* movement : earned) {
            // Shares of several earlier premiums add up. Where returns cancel the turnover there
            // is nothing to divide by, and the share is 0.
            movement->OncekiBrutPay += gross != 0 ? double(premium.Tutar / gross) : 0;
            movement->OncekiNetPay += net != 0 ? double(premium.Tutar / net) : 0;
        }
    }
}

// ---- Totals

long double TPrimToplami::Matrah(MatrahTurleri kind) const
{
    // AddMovement fills the discounted total only when the definition asks for that kind, so pass
    // the definition's own kind.
    return kind == mtNetCiro ? NetTutar : kind == mtBrutCiro ? BrutTutar : IskontoluTutar;
}

TPrimToplami& TPrimToplami::operator+=(const TPrimToplami& more)
{
    GCMik += more.GCMik;
    NetTutar += more.NetTutar;
    BrutTutar += more.BrutTutar;
    IskontoluTutar += more.IskontoluTutar;
    return *this;
}

// A return takes back its turnover, and with it what earlier premiums gave for that.
static void AddMovement(TPrimEsasUrunGrubu& group, const TPrimeEsasKalem& movement, const TPrimTanim& definition)
{
    const int sign = movement.IadeMi() ? -1 : 1;
    // The minus marks a return for OncekiPrimleriYansit, which reads such lists back.
    group.StokHarList.push_back(sign * movement.IncKeyNo);
    // A net turnover of 100 with an earlier share of 0.1 counts as 90, and as -90 for a return.
    // The gross share is multiplied by the unit price turnover because it was worked out from
    // that.
    group.Toplam += {
        .GCMik = sign * movement.OlcuBirimMiktari(definition.UrunGruplari[size_t(group.UrunGrubu)].OlcuBirimi),
        .NetTutar = sign * movement.GetNetCiro() * (1 - (long double)movement.OncekiNetPay),
        .BrutTutar = sign * (movement.GetBrutCiro() - movement.GetBirimFiyatCiro() * movement.OncekiBrutPay),
        .IskontoluTutar =
            definition.MatrahTuru == mtIskontoCiro ? sign * movement.GetIskontoCiro(definition.IskontoKademe) : 0,
    };
    group.BelgeDovIsim = movement.DovizIsim;
}

// ---- Tiers

// Without a quota the first tier counts. One that goes by the total of all groups is found by that.
static const TUrunGrubuKalemBilgi& ReachedTier(
    const TUrunGrubuBilgi& products, const TPrimToplami& total, MatrahTurleri kind)
{
    const auto& tiers = products.Araliklar;
    if (!products.KotaVar)
        return tiers.front();
    const long double reached = products.DegerTipi == cftCiro ? total.Matrah(kind) : total.GCMik;
    // The limit itself still belongs to its tier. With limits 100 and 200, a total of 100 reaches
    // the first, 150 the second, and 300 falls to the last. Tiers must stand in rising order and
    // may not be missing.
    const auto tier = std::ranges::find_if(tiers, [&](const auto& each) { return each.UstSinir >= reached; });
    return tier == tiers.end() ? tiers.back() : *tier;
}

// Each tier gives its percentage of its own part of the turnover, also where the tiers go by quantity. What lies above
// the last tier belongs to it.
static long double Tiered(const TUrunGrubuBilgi& products, const TPrimToplami& own, MatrahTurleri kind)
{
    const auto& tiers = products.Araliklar;
    const long double base = own.Matrah(kind), value = products.DegerTipi == cftCiro ? base : own.GCMik;
    // With a first limit that is not negative, zero and negative totals end here, so the division
    // by value below never meets a zero.
    if (value <= tiers.front().UstSinir)
        return base * tiers.front().Iskonto / 100;
    long double premium = 0, covered = 0;
    for (const TUrunGrubuKalemBilgi& tier : tiers) {
        const long double until = &tier == &tiers.back() ? value : std::min<long double>(tier.UstSinir, value);
        // With 5 percent up to 100 and 10 percent up to 200, a turnover of 150 gives 5 + 5 = 10.
        // By quantity, 150 pieces worth 1500 give 1000 * 5 percent + 500 * 10 percent = 100. Tiers
        // beyond the value add 0.
        premium += base * (until - covered) / value * tier.Iskonto / 100;
        covered = until;
    }
    return premium;
}

static long double PremiumOf(const TUrunGrubuBilgi& products, const TPrimEsasUrunGrubu& group, MatrahTurleri kind)
{
    const double given = group.UrunGrubuAraligi.Iskonto;
    // Fixed amounts come before the tiered case, so that flag has no effect on them. The amount is
    // given once or for each piece.
    if (products.IskontoTipi == itTutar)
        return products.IskontoAdetBazinda ? group.Toplam.GCMik * given : given;
    if (products.IskontoKademeli && products.KotaVar)
        return Tiered(products, group.Toplam, kind);
    return group.Toplam.Matrah(kind) * given / 100;
}

// ---- The whole premium

double TPrimHesabi::ToplamPrimTutari() const
{
    long double sum = 0;
    for (const TPrimEsasUrunGrubu& group : Gruplar)
        sum += group.PrimTutar;
    return double(sum);
}

TPrimHesabi PrimHesapla(const TPrimTanim& definition, const std::vector<TPrimeEsasKalem>& movements)
{
    TPrimHesabi made;
    const auto& products = definition.UrunGruplari;
    std::vector<int> places(products.size(), -1);  // of the definition's groups among those of the calculation
    const auto groupOf = [&](int wanted) -> TPrimEsasUrunGrubu& {
        // A place of -1 means that the group is not there yet. The result points into
        // made.Gruplar, which may move when another group is added, so it must not be kept across
        // calls.
        int& place = places[size_t(wanted)];
        if (place < 0) {
            place = int(made.Gruplar.size());
            made.Gruplar.push_back({.UrunGrubu = wanted});
        }
        return made.Gruplar[size_t(place)];
    };
    for (const TPrimeEsasKalem& movement : movements) {
        // The group is made before the test, so one whose movements are all left out still
        // appears, with empty totals.
        TPrimEsasUrunGrubu& group = groupOf(movement.UrunGrubu);
        if (movement.AddToCalculation)
            AddMovement(group, movement, definition);
    }
    for (size_t i = 0; i < products.size(); i++)
        if (products[i].SabitBedelliUrunGrubu())
            groupOf(int(i));
    // Must be finished before the tiers are looked up, as they may go by this total.
    for (const TPrimEsasUrunGrubu& group : made.Gruplar)
        made.Toplam += group.Toplam;

    bool cancelled = false;
    for (TPrimEsasUrunGrubu& group : made.Gruplar) {
        const TUrunGrubuBilgi& own = products[size_t(group.UrunGrubu)];
        // Affects only which tier is reached; the premium is still taken from the group's own
        // totals.
        const TPrimToplami& counting = definition.FarkliKisitToplamiUygulansin ? made.Toplam : group.Toplam;
        group.UrunGrubuAraligi = ReachedTier(own, counting, definition.MatrahTuru);
        group.PrimTutar = double(PremiumOf(own, group, definition.MatrahTuru));
        cancelled = cancelled || (group.UrunGrubuAraligi.GrupHesaplamaSifirlansin && group.PrimTutar == 0);
    }
    // Waits for the end of the loop, because one cancelling group also clears those worked out
    // before it.
    if (definition.FarkliGrupSinirDegerDahilEdilsin && cancelled)
        for (TPrimEsasUrunGrubu& group : made.Gruplar)
            group.PrimTutar = 0;
    return made;
}
