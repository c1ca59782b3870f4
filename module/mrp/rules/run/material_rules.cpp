/*
 * Loads the changes that revisions make and the alternative materials once, then answers for a
 * single recipe line which of them apply. Oku runs its queries together and hands the results to
 * two readers, which file each rule under the exact part, variant included, that it is about. A
 * question looks up that part first, then uses Yakinlik to drop the rules of other lines and to
 * prefer the nearer ones. The answers point into the tables held here, so they last no longer than
 * those do.
 */
#include "module/mrp/rules/run/material_rules.h"
#include "module/core/session/session.h"
#include "module/mrp/rules/params/rows.h"
#include <algorithm>

namespace mrp {

// A rule names a product when its stock is set, but then the variant has to match as well, with
// either Product() or RecipeOf(). A missing product costs 2 and a missing operation 1: a product
// in all operations gives 0 + 1 = 1, an operation of all products 2 + 0 = 2.
int TNerede::Yakinlik(const TCapacityReceteKalem& Satir) const
{
    const bool ofProduct = Mamul.stock != 0;
    if ((ofProduct && Mamul != Satir.Product() && Mamul != Satir.RecipeOf()) || (OpNo && OpNo != Satir.OpNo))
        return -1;
    return (ofProduct ? 0 : 2) + (OpNo ? 0 : 1);
}

// ---- From the tables

static TNerede WhereItHolds(TRowReader& row, TTextIds& ids)
{
    // The reader hands out columns from left to right, so the select lists of changes and of
    // alternatives both have to begin with these five, in this order. The callers go on with the
    // sixth.
    TNerede where;
    where.Mamul.stock = row.Code(ids);
    where.Mamul.variant = row.Code(ids);
    where.OpNo = row.Code(ids);
    where.Bilesen.stock = row.Code(ids);
    where.Bilesen.variant = row.Code(ids);
    return where;
}

TMalzemeKurallari TMalzemeKurallari::Oku(TTextIds& ids)
{
    // Results are told apart by position: 0 and 1 go to ReadRevisions, 2 and 3 to
    // ReadAlternatives. The left join keeps a change whose revision has no row in setnotar.
    const std::string statements[] = {
        "select b.mamul_kodu, b.mamyapkod, b.opno, b.eskibil, b.eskibilyapkod, b.revno, b.yenibil, b.yenibilyapkod,"
        " b.yenidurum, b.yenimiktarsabitle, b.miktar_kat_sabit, b.yenimiktar, b.yeniplanlama_orani, b.yenioncelik,"
        " b.yenialternatif_politikasi_mrp, s.revizyon_politikasi_mrp"
        " from bildeg b left join setnotar s on s.revno = b.revno",
        "select revno, yansitmano, kulamac, yedek1 from revyansno",
        "select a.mamulkodu, a.mamyapkod, a.opno, a.bilesenkodu, a.bilyapkod, a.altkodu, a.altyapkod, a.planlama_orani,"
        " a.miktar, a.f_yedek7, a.oncelik, a.miktar_kat_sabit from stokurmalt a",
        "select distinct a.mamul_kodu, a.mamyapkod from altrec a join esnstmas e on e.stokkodu = a.mamul_kodu"
        " and coalesce(e.yapkod, '') = coalesce(a.mamyapkod, '') and e.mamulmu = 'E'"};
    const auto results = Database().runMany(statements);
    TMalzemeKurallari rules;
    rules.ReadRevisions(*results[0], *results[1], ids);
    rules.ReadAlternatives(*results[2], *results[3], ids);
    return rules;
}

void TMalzemeKurallari::ReadRevisions(const db::Result& changed, const db::Result& known, TTextIds& ids)
{
    for (TRowReader row(changed); row.Next();) {
        TRevizyonKaydi change{WhereItHolds(row, ids)};
        change.RevNo = row.Code(ids);
        change.Yeni.stock = row.Code(ids);
        change.Yeni.variant = row.Code(ids);
        change.YENIDURUM = row.Letter(' ');
        change.MiktarSab = row.IsOn();
        change.Carpan = row.Letter('K') == 'K';
        change.Miktar = row.Number();
        change.PLOran = row.Number();
        change.Oncelik = row.Whole();
        change.MrpAltPol = row.Letter();
        change.MrpPol = row.Letter();
        changes[change.Bilesen].push_back(change);
    }
    for (TRowReader row(known); row.Next();) {
        const TTextId revision = row.Code(ids);
        revisionsOfSet[row.Code(ids)].push_back(revision);
        const char purpose = row.Letter('X');
        // A revision with several rows is added to the set of each, while the first row read
        // settles its purpose.
        purposes.try_emplace(revision, TRevizyonAmaci{purpose, row.Letter('T') == 'M'});
    }
}

void TMalzemeKurallari::ReadAlternatives(const db::Result& rows, const db::Result& products, TTextIds& ids)
{
    for (TRowReader row(rows); row.Next();) {
        TAlternatifKaydi other{WhereItHolds(row, ids)};
        other.Yerine.stock = row.Code(ids);
        other.Yerine.variant = row.Code(ids);
        other.Planlama_Orani = row.Number();
        other.Miktar = row.Number();
        other.SabitFire = row.Number();
        other.Oncelik = row.Whole();
        other.Miktar_Kat_Sabit = row.Letter('S') == 'S';
        alternatives[other.Bilesen].push_back(other);
    }
    for (TRowReader row(products); row.Next();) {
        const TTextId product = row.Code(ids);
        withAlternativeRecipes.insert({product, row.Code(ids)});
    }
}

// ---- For a line

std::vector<const TAlternatifKaydi*> TMalzemeKurallari::Alternatifler(
    const TCapacityReceteKalem& Satir, TStockKey Bilesen, char MrpAltPol) const
{
    std::vector<const TAlternatifKaydi*> found;
    const auto known = alternatives.find(Bilesen);
    if (MrpAltPol == 'H' || known == alternatives.end() || withAlternativeRecipes.contains(Satir.Product())
        || withAlternativeRecipes.contains(Satir.RecipeOf()))
        return found;
    // Under 'O' the need is split by share, so an alternative without one is passed over; the
    // other policies go by priority and pass over those without a priority.
    for (const TAlternatifKaydi& other : known->second)
        if (other.Yakinlik(Satir) >= 0 && (MrpAltPol == 'O' ? other.Planlama_Orani > 0 : other.Oncelik > 0))
            found.push_back(&other);
    // Priority goes before nearness: priority 1 for all products stands before priority 2 for
    // exactly this one. Full ties keep the order in which they were read.
    std::ranges::stable_sort(
        found, {}, [&](const TAlternatifKaydi* other) { return std::pair(other->Oncelik, other->Yakinlik(Satir)); });
    return found;
}

const TRevizyonKaydi* TMalzemeKurallari::Nearest(
    const TCapacityReceteKalem& line, std::span<const TTextId> revisions) const
{
    const TRevizyonKaydi* nearest = nullptr;
    const auto known = changes.find(line.Part());
    if (known == changes.end())
        return nullptr;
    for (const TRevizyonKaydi& change : known->second) {
        // A revision that was not asked for gets the same -1 as a rule for another line, so one
        // test drops both. Among equally near changes the first one read stays.
        const int distance = std::ranges::find(revisions, change.RevNo) == revisions.end() ? -1 : change.Yakinlik(line);
        if (distance >= 0 && (!nearest || distance < nearest->Yakinlik(line)))
            nearest = &change;
    }
    return nearest;
}

const TRevizyonKaydi* TMalzemeKurallari::Revizyon(const TCapacityReceteKalem& Satir, TTextId RevNo) const
{
    return Nearest(Satir, {&RevNo, 1});
}

const TRevizyonKaydi* TMalzemeKurallari::SetRevizyonu(const TCapacityReceteKalem& Satir) const
{
    const auto set = revisionsOfSet.find(Satir.GEC_SON_SETNO);
    return set == revisionsOfSet.end() ? nullptr : Nearest(Satir, set->second);
}

// An unknown revision gets the defaults: purpose 'X', and SadeceMamul off.
TRevizyonAmaci TMalzemeKurallari::Amac(TTextId RevNo) const
{
    const auto known = purposes.find(RevNo);
    return known == purposes.end() ? TRevizyonAmaci() : known->second;
}

}  // namespace mrp
