// Recipes as a run calculates with them.
#include "module/mrp/rules/run/input_builder.h"
#include "module/mrp/rules/run/materials.h"

namespace mrp {

// Gives the place of a recipe in input.Receteler, or -1 for a stock that is unknown or not
// produced. A new request is only registered here; its materials stay empty until FollowRecipes
// gets to it.
int TGirdiKurucu::RecipeNo(TStockKey product, int alternative, const TReceteIstegi& of)
{
    const int stock = StockNo(product);
    if (stock < 0 || !input.Stoklar[size_t(stock)].MAMULMU)
        return -1;
    TReceteIstegi wanted = of;
    wanted.Recete.product = PlannedAs(product);
    wanted.Recete.AltRecNo = alternative;
    // Being the product of the plan itself matters only for a revision with SadeceMamul. Otherwise
    // the mark is cleared, so that the same recipe at the top and further down shares one number.
    wanted.Tepe = of.Tepe && rules.Amac(of.Recete.RevNo).SadeceMamul;
    const auto [known, isNew] = recipeNumbers.try_emplace(wanted, int(recipes.size()));
    if (isNew) {
        // Both lists grow together, since one number is the index into both.
        recipes.push_back(wanted);
        input.Receteler.push_back({.Mamul = StockNo(wanted.Recete.product)});
    }
    return known->second;
}

// Each recipe brings parts, and with them further recipes.
void TGirdiKurucu::FollowRecipes()
{
    // Goes in rounds. With 2 recipes at first that bring 3 new ones, the first round handles 0 and
    // 1, the second reads and handles 2 to 4. It ends because a known request gets its old number
    // and adds nothing, even where recipes contain each other.
    for (size_t next = 0; next < recipes.size();) {
        ReadRecipes(next);
        for (const size_t end = recipes.size(); next < end; next++) {
            // A copy, because Materials can add recipes and so move the elements of this vector.
            const TReceteIstegi wanted = recipes[next];
            // The right side is evaluated first, so the element is looked up only after
            // input.Receteler may have grown. A reference taken before the call could dangle.
            input.Receteler[next].Hammaddeler = Materials(wanted);
        }
    }
}

// With the first ones come all recipes below them. Later ones are those of materials that stand in for others.
void TGirdiKurucu::ReadRecipes(size_t from)
{
    std::vector<TReceteQueueItem> alternatives, usual;
    // Alternatives go first, because only when they are read can the loop below see which of them
    // have no lines and need the usual recipe as well.
    for (size_t i = from; i < recipes.size(); i++)
        if (const TReceteKey& recipe = recipes[i].Recete; recipe.AltRecNo && !levels.Find(recipe))
            alternatives.push_back({.recipe = recipe});
    if (!alternatives.empty())
        levels.ReceteSeviyeGetir(isAltRec, alternatives);
    for (size_t i = from; i < recipes.size(); i++) {
        TReceteKey recipe = recipes[i].Recete;
        if (const auto* lines = recipe.AltRecNo ? levels.Find(recipe) : nullptr; lines && !lines->empty())
            continue;
        recipe.AltRecNo = 0;
        if (!levels.Find(recipe))
            usual.push_back({.recipe = recipe});
    }
    if (!usual.empty() || !alternatives.empty())
        levels.ReceteSeviyeGetir(isStokUrm, usual);
}

// Who has no such alternative is made as usual.
const TReceteSeviyeleri::TLines& TGirdiKurucu::LinesOf(const TReceteKey& recipe) const
{
    // Lives on after the call, so that a reference to an empty list can be returned.
    static const TReceteSeviyeleri::TLines none;
    const auto* lines = levels.Find(recipe);
    if (recipe.AltRecNo && (!lines || lines->empty())) {
        TReceteKey usual = recipe;
        usual.AltRecNo = 0;
        lines = levels.Find(usual);
    }
    return lines ? *lines : none;
}

std::vector<THamMadde> TGirdiKurucu::Materials(const TReceteIstegi& wanted)
{
    std::vector<THamMadde> materials;
    // A line whose own stock is unknown still counts when an alternative or a following revision
    // can take its place.
    const auto isNeeded = [](const THamMadde& each) {
        return each.Stok >= 0 || !each.Alternatifler.empty() || each.Revizyon >= 0;
    };
    for (const TCapacityReceteKalem& line : LinesOf(wanted.Recete)) {
        THamMadde material = Material(line, wanted);
        if (!Revise(material, line, wanted))
            continue;
        // This call may also set the last day and the policy of the material itself, even when it
        // returns nothing, so it has to come before the material is stored.
        if (std::optional<THamMadde> revised = FollowingRevision(material, line, wanted);
            revised && isNeeded(*revised)) {
            // Revizyon is an index into this same list. The revised material is therefore stored
            // first, directly before the one it follows.
            material.Revizyon = int(materials.size());
            materials.push_back(std::move(*revised));
        }
        if (isNeeded(material))
            materials.push_back(std::move(material));
    }
    // Parts that the customer's configuration adds come without alternatives and revisions.
    if (configured)
        for (const TConfigReceteRecord& extra :
            configured->getEkParcaList(wanted.Recete.product, wanted.ConfigMas_ID)) {
            THamMadde material{.Miktar = extra.YeniMiktar};
            SetPart(material, extra.YEN_HAM, 0, wanted);
            if (isNeeded(material))
                materials.push_back(material);
        }
    return materials;
}

void TGirdiKurucu::SetPart(THamMadde& material, TStockKey part, int alternative, const TReceteIstegi& wanted)
{
    TReceteIstegi below = wanted;
    // A part is never the top of the plan. The rest of the request, such as revision and
    // configuration, goes down to its recipe unchanged.
    below.Tepe = false;
    material.Stok = StockNo(part);
    material.Recete = RecipeNo(part, alternative, below);
}

void TGirdiKurucu::FindAlternatives(
    THamMadde& material, TStockKey part, const TCapacityReceteKalem& line, const TReceteIstegi& wanted)
{
    // Replace calls this for a material that already has the alternatives of its former part.
    // MrpAltPol has to be set before the call, as it takes part in the choice.
    material.Alternatifler.clear();
    for (const TAlternatifKaydi* other : rules.Alternatifler(line, part, material.MrpAltPol)) {
        THamMadde place;
        SetPart(place, other->Yerine, 0, wanted);
        if (place.Stok >= 0)
            material.Alternatifler.push_back({.Stok = place.Stok,
                .Recete = place.Recete,
                .Oncelik = other->Oncelik,
                .Planlama_Orani = other->Planlama_Orani,
                .Miktar = other->Miktar,
                .Miktar_Kat_Sabit = other->Miktar_Kat_Sabit,
                .SabitFire = other->SabitFire});
    }
}

THamMadde TGirdiKurucu::Material(const TCapacityReceteKalem& line, const TReceteIstegi& wanted)
{
    TStockKey part = line.Part();
    int alternative = line.BILESEN_ALTERNATIF_KODU;
    if (const TConfigReceteRecord* change =
            configured ? configured->getChangeRecord(wanted.Recete.product, part, wanted.ConfigMas_ID) : nullptr) {
        part = change->YEN_HAM;
        // The alternative recipe was named for the line's own part, so the part that replaces it
        // is made as usual.
        alternative = 0;
    }
    double scrap = 0;  // as a share, or for the quantity of the recipe
    if (withScrap)
        scrap = line.FireMik < 1 ? line.FireMik : line.Miktar ? line.FireMik / line.Miktar : 0;
    THamMadde material{.Miktar = line.Miktar,
        .MiktarSab = line.MiktarSabitle,
        .FireOrani = scrap,
        .SabitFire = line.SabitFireMik,
        .MrpAltPol = line.ALTERNATIF_POLITIKASI_MRP,
        .Oncelik = line.ONCELIK,
        .PLOran = line.PLANLAMA_ORANI};
    SetPart(material, part, alternative, wanted);
    FindAlternatives(material, part, line, wanted);
    return material;
}

// ---- Revisions

// BOSREVNORECETEDENGETIR: only revisions for which recipes have lines of their own change the usual recipe.
bool TGirdiKurucu::RevisionCounts(const TCapacityReceteKalem& line) const
{
    return !onlyOfRecipes || rules.Amac(line.GEC_SON_SETNO).Amac == 'R';
}

void TGirdiKurucu::Replace(
    THamMadde& material, const TRevizyonKaydi& change, const TCapacityReceteKalem& line, const TReceteIstegi& wanted)
{
    // A run that plans all variants at once keeps the variant of the line, not that of the
    // revision.
    const TStockKey part{change.Yeni.stock, options.HasFamilySupport ? line.HamYapKod : change.Yeni.variant};
    SetPart(material, part, 0, wanted);
    // 'Y' exchanges only the part; quantity, scrap and policies of the line stay.
    if (change.YENIDURUM != 'Y') {
        material.MiktarSab = change.MiktarSab;
        // With Carpan the revision holds a factor: 1.5 for a line of 4 gives 6. Without it the
        // quantity is 1.5.
        material.Miktar = change.Carpan ? change.Miktar * line.Miktar : change.Miktar;
        material.FireOrani = material.SabitFire = 0;
        material.MrpAltPol = change.MrpAltPol;
        material.Oncelik = change.Oncelik;
        material.PLOran = change.PLOran;
    }
    FindAlternatives(material, part, line, wanted);
}

// The plan row asks for a revision by its number, for the recipe as it was first, or for neither. False: the line falls
// away. One that is to come does so on its day.
bool TGirdiKurucu::Revise(THamMadde& material, const TCapacityReceteKalem& line, const TReceteIstegi& wanted)
{
    const TTextId revision = wanted.Recete.RevNo;
    const bool comesWithRevision = line.GEC_SON_DURUM == 'K';
    if (!revision || revision == originalRecipe) {
        if (!comesWithRevision)
            return true;
        material.BasTar = line.GecTar;
        // When no revision is wanted, a line that a revision brings needs a valid day to begin on,
        // or it is left out.
        return (revision || line.GecTar.isValid()) && (!line.GEC_SON_SETNO || RevisionCounts(line));
    }
    const TRevizyonAmaci purpose = rules.Amac(revision);
    if (purpose.Amac != 'P')
        return true;
    // A revision with SadeceMamul changes only the recipe of the planned product. Further down it
    // is treated as if it had no change for the line.
    const TRevizyonKaydi* change = purpose.SadeceMamul && !wanted.Tepe ? nullptr : rules.Revizyon(line, revision);
    // An unchanged line stays, but one that exists only through a revision falls away when the
    // wanted revision does not bring it.
    if (!change)
        return !comesWithRevision;
    if (change->YENIDURUM == 'I')
        return false;
    Replace(material, *change, line, wanted);
    return true;
}

// Without a wanted revision the last one of the line holds from its day on; one that ends by itself needs none. Where
// the old material is to be used up, the new one follows when nothing is left of it, before that day or after it, as
// documents do.
std::optional<THamMadde> TGirdiKurucu::FollowingRevision(
    THamMadde& material, const TCapacityReceteKalem& line, const TReceteIstegi& wanted)
{
    // A wanted revision was already worked in by Revise, for the whole time.
    if (wanted.Recete.RevNo || (line.GEC_SON_SETNO && !RevisionCounts(line)))
        return {};
    // A change on 15 May leaves the old material until 14 May, and the new one begins on the 15th,
    // so no day has both or neither.
    const QDate lastDay = line.GecTar.isValid() ? line.GecTar.addDays(-1) : QDate();
    const TRevizyonKaydi* change =
        line.GEC_SON_DURUM == 'I' || !line.GEC_SON_SETNO ? nullptr : rules.SetRevizyonu(line);
    if (line.GEC_SON_DURUM == 'I' || (change && change->YENIDURUM == 'I'))
        material.BitTar = lastDay;
    if (!change || change->YENIDURUM == 'I')
        return {};
    THamMadde revised = material;
    // A day that no plan reaches: where balances decide, or no day is known, the new material does
    // not begin by date. The copy was made before the old one got its last day, so it does not
    // inherit that end.
    revised.BasTar = QDate(9999, 12, 31);
    if (line.GecTar.isValid() && !LooksAtBalances(change->MrpPol)) {
        material.BitTar = lastDay;
        revised.BasTar = line.GecTar;
    }
    Replace(revised, *change, line, wanted);
    // Set after copying, so only the old material carries the policy for the change to its
    // successor.
    material.MrpPol = change->MrpPol;
    return revised;
}

}  // namespace mrp
