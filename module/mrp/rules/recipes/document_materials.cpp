/*
 * Breaks a product down into the materials that a document takes from a depot. FetchLevel walks
 * one recipe and hands each line, or the substitutes chosen for it, to AddToResult, which either
 * calls FetchLevel again for the part or puts the line into the result. Before a level is worked
 * on, ReadWhatGoesWith loads substitutes, scrap bands, reservations and balances for recipes not
 * seen yet. The levels share one set of balances, brought up to date line by line, so the order of
 * the lines matters.
 */
#include "module/mrp/rules/recipes/document_materials.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/mrp/rules/params/rows.h"
#include "module/mrp/rules/production/parameters.h"
#include "module/stock/reservations.h"

TDatReceteGetir::TDatReceteGetir(const TDATReceteParam& parameter)
    : prm(parameter),
      engine({.RevNo = prm.PrmSetNo,
          .OtomatigeDikkatEt = prm.YariMamulGetir,
          .IsEmriNo = prm.Sthar_SipNo,
          .Gun = prm.Tarih.date()}),
      balances(prm), decimals(GetNDSVal()), countsSets(CountsSets.IsOn())
{}

std::vector<TReceteKalem> TDatReceteGetir::ReceteListesiGetir()
{
    FetchLevel(nullptr, prm.PrmMiktar);
    return std::exchange(result, {});
}

// Of the product that was asked for, or of a part. False: it has no recipe.
bool TDatReceteGetir::FetchLevel(const TReceteKalem* part, double quantity)
{
    const QString product = part ? part->Ham_Kodu : prm.PrmMamulKodu,
                  variant = part ? part->HamYapKod : prm.PrmMamulYapKodu;
    const int recipe = part ? part->Bilesen_Alternatif_Kodu : prm.PrmAltRecNo;
    const auto* lines = engine.FindIt(product, variant, false, 0, recipe);
    if (!lines)
        lines = engine.FindIt(product, variant, true, 0, recipe);
    if (!lines)
        return false;
    ReadWhatGoesWith();
    // A std::set keeps this iterator valid while deeper levels insert and erase their own
    // products. The entry goes after the loop, so that the same product can be taken apart again
    // in another branch.
    const auto place = branch.emplace(product, variant).first;
    // Each line is copied, as its quantities hold for this call alone. Deeper levels call
    // engine.FindIt while the loop still runs over *lines, so the engine has to keep the lists it
    // has handed out.
    for (TReceteKalem line : *lines) {
        if (line.Miktar == 0 || line.Ham_Kodu.isEmpty() || line.OprBil != 'B' || line.StokMaliyet != 'S')
            continue;
        PrepareLine(line, quantity);
        std::vector<TReceteKalem> others;
        // When a work order is followed up, or the product has alternative recipes, the line stays
        // as it is. Otherwise a list that is not empty takes its place altogether.
        if (!prm.IsEmriBakiyeTakibi && std::ranges::none_of(withAlternativeRecipes, [&](const auto& product) {
                return line.IsOfProduct(product.first, product.second);
            }))
            others = PrepareAlternativeList(line, substitutes,
                {.Oncelik = prm.PrmOncelik,
                    .Tip = prm.AlternatifTipi,
                    .Prm = prm,
                    .Bakiye = balances,
                    .NDSVal = decimals});
        if (others.empty())
            AddToResult(line);
        for (TReceteKalem& other : others) {
            other.MamulMiktari = quantity;
            other.SarfDepo = prm.PrmDepo;
            AddToResult(other);
        }
    }
    branch.erase(place);
    return true;
}

void TDatReceteGetir::PrepareLine(TReceteKalem& line, double quantity) const
{
    line.NDSVal = decimals;
    line.MamulMiktari = quantity;
    line.PrepareSarfMiktar();
    // The first pass looks at bands of this product, the second at those for all products, so a
    // product's own band goes first. Both limits belong to a band: with 0 to 100 and 100 to 500, a
    // quantity of 100 takes the one that stands first in scrap. A FIREORANI of 5 becomes 0.05;
    // without a band the line keeps its FireMiktari.
    for (const bool ofProduct : {true, false}) {
        const auto band = std::ranges::find_if(scrap, [&](const TScrapBand& each) {
            return line.IsSameMaterial(each.HAMKOD, each.HAMYAPKOD) && each.MAMKOD.isEmpty() != ofProduct
                && (!ofProduct || line.IsOfProduct(each.MAMKOD, each.MAMYAPKOD)) && each.ALTLIMIT <= line.SarfMiktari
                && line.SarfMiktari <= each.USTLIMIT;
        });
        if (band != scrap.end()) {
            line.FireMiktari = band->FIREORANI / 100;
            break;
        }
    }
    line.PrepareSarfDepo(prm);
    if (prm.IsEmriBakiyeTakibi)
        TakeReservations(line);
}

// What the work order has reserved already need not be brought; where sets are counted, only what is free may go.
void TDatReceteGetir::TakeReservations(TReceteKalem& line) const
{
    const auto found = reserved.find({line.Ham_Kodu, line.HamYapKod});
    const double amount = found == reserved.end() ? 0 : found->second;
    // With a need of 10 and an amount of 4, 6 remain to be brought. Where sets are counted only 4
    // may go, a material without an entry gets 0, and an automatic recipe keeps its 10.
    if (!countsSets)
        line.SarfMiktari -= amount;
    else if (!line.IsOtomatikRecete())
        line.SarfMiktari = std::min(line.SarfMiktari, amount);
    // An amount above the need gives 0, and AddToResult then drops the line.
    line.SarfMiktari = std::max(0.0, line.SarfMiktari);
}

void TDatReceteGetir::AddToResult(TReceteKalem line)
{
    if (line.SarfMiktari <= 0)
        return;
    // The quantity is worked out with the balance before this line, and the line then shows the
    // balance after it, so these steps cannot change places.
    line.PrepareUretimMiktar(balances.GetBalance(line), false, false);
    balances.UpdateProductBalance(line);
    line.SetBalance(balances.GetBalance(line));
    line.MinStokMiktari = balances.GetMinimumStockBalance(line);

    // A product that goes into itself is taken from the depot, and so is one that has no recipe.
    bool takenApart = false;
    if (prm.YariMamulGetir && line.IsOtomatikRecete() && !branch.contains({line.Ham_Kodu, line.HamYapKod})) {
        // The count starts at 1, so the first product gets 2. A number is used up even if
        // FetchLevel then finds no recipe.
        line.YMamSiraNo = ++count;
        takenApart = FetchLevel(&line, line.UretimMiktari);
    }
    if (!takenApart && (prm.YariMamulGetir || !line.MamulMu))
        result.push_back(line);
}

// ---- What belongs to the materials of all levels, in one go

static const char* const SubstituteColumns =
    " a.planlama_orani, a.miktar, a.firemiktar, a.f_yedek7, a.oncelik, coalesce(nullif(a.depo_kodu, 0), e.depo_kodu)";

// Reads by position: seven texts, four numbers, two whole numbers, a flag and the card. The first
// two statements of StatementsAbout have to begin with columns in exactly this order.
static TSubstitute ReadSubstitute(TRowReader& row)
{
    TSubstitute other;
    for (QString* text : {&other.MamulKodu, &other.MamYapKod, &other.OpNo, &other.BilesenKodu, &other.BilYapKod,
             &other.Card.Ham_Kodu, &other.Card.HamYapKod})
        *text = row.Text();
    for (double* number : {&other.Planlama_Orani, &other.Miktar, &other.FireMiktar, &other.SabitFire})
        *number = row.Number();
    other.Oncelik = row.Whole();
    other.DEPO_KODU = row.Whole();
    other.ReplacesQuantity = row.IsOn();
    TakeMaterialCard(row, other.Card);
    return other;
}

// Alternatives, what revisions put in their place, products that have several recipes, and what is lost as scrap.
static std::vector<std::string> StatementsAbout(const QStringList& materials, const QStringList& products)
{
    static const char* const cards =
        " left join stsabit s on s.stok_kodu = e.stokkodu left join esnyapmas y on y.yapkod = e.yapkod";
    const SqlPiece card{MaterialCardColumns};
    // The place in this list is the index by which ReadWhatGoesWith takes the results; the scrap
    // bands stand last because they may be absent. Alternatives are read for the new materials of
    // revisions too. A null miktar_kat_sabit counts as S for an alternative, but not for a
    // revision.
    std::vector<std::string> statements{
        Sql("select a.mamulkodu, a.mamyapkod, a.opno, a.bilesenkodu, a.bilyapkod, a.altkodu, a.altyapkod,%2,"
            " case when coalesce(a.miktar_kat_sabit, 'S') = 'S' then 'E' end, %3 from stokurmalt a"
            " join esnstmas e on e.stokkodu = a.altkodu and coalesce(e.yapkod, '') = coalesce(a.altyapkod, '')%4"
            " where a.bilesenkodu in %1 or a.bilesenkodu in (select yenibil from bildeg where eskibil in %1)",
            materials, SqlPiece{SubstituteColumns}, card, SqlPiece{cards})
            .toStdString(),
        Sql("select b.mamul_kodu, b.mamyapkod, b.opno, b.eskibil, b.eskibilyapkod, b.yenibil, b.yenibilyapkod,"
            " b.yeniplanlama_orani, b.yenimiktar, 0, 0, b.yenioncelik, e.depo_kodu,"
            " case when b.miktar_kat_sabit = 'S' then 'E' end, %2, v.yansitmano, r.revizyon_politikasi_usk,"
            " case when coalesce(b.yenimiktarsabitle, 'H') <> 'H' then 'E' end, b.yenialternatif_politikasi_usk,"
            " b.yenialternatif_politikasi_dat, b.yenialternatif_politikasi_acf, b.yenidurum"
            " from bildeg b join revyansno v on v.revno = b.revno left join setnotar r on r.revno = b.revno"
            " left join esnstmas e on e.stokkodu = b.yenibil and coalesce(e.yapkod, '') = coalesce(b.yenibilyapkod, '')"
            "%3 where b.eskibil in %1",
            materials, card, SqlPiece{cards})
            .toStdString(),
        Sql("select distinct a.mamul_kodu, a.mamyapkod from altrec a join esnstmas e on e.stokkodu = a.mamul_kodu"
            " and coalesce(e.yapkod, '') = coalesce(a.mamyapkod, '') and e.mamulmu = 'E' where a.mamul_kodu in %1",
            products)
            .toStdString()};
    if (InitUrmPar().DetayliFireTanimi)
        statements.push_back(Sql("select hamkod, hamyapkod, case when mamkodbazinda = 'E' then mamkod end,"
                                 " case when mamkodbazinda = 'E' then mamyapkod end, altlimit, ustlimit, fireorani"
                                 " from stokurm_fire_detay where hamkod in %1 order by altlimit",
            materials)
                                 .toStdString());
    return statements;
}

static TSubstitute ReadRevised(TRowReader& row)
{
    TSubstitute other = ReadSubstitute(row);
    other.Set = row.Text();
    other.RevizyonPolitikasi = QChar(row.Letter());
    other.YeniMiktarSabit = row.IsOn();
    for (QChar* letter : {&other.YeniUSK, &other.YeniDAT, &other.YeniACF, &other.YeniDurum})
        *letter = QChar(row.Letter());
    return other;
}

TDatReceteGetir::TScrapBand TDatReceteGetir::ReadScrap(TRowReader& row)
{
    TScrapBand band;
    for (QString* text : {&band.HAMKOD, &band.HAMYAPKOD, &band.MAMKOD, &band.MAMYAPKOD})
        *text = row.Text();
    for (double* number : {&band.ALTLIMIT, &band.USTLIMIT, &band.FIREORANI})
        *number = row.Number();
    return band;
}

void TDatReceteGetir::ReadWhatGoesWith()
{
    QStringList materials, products;
    std::vector<std::pair<QString, QString>> asked;  // whose balance may be needed
    std::set<int> depots{prm.PrmDepo};
    // The engine's recipes are gone through at each level, and knownRecipes lets each pass once.
    // An empty one is skipped before it is marked.
    for (const auto& [recipe, lines] : engine.All()) {
        if (lines.empty() || !knownRecipes.insert(recipe).second)
            continue;
        products += lines[0].MamulKodu;
        for (const TReceteKalem& line : lines) {
            asked.emplace_back(line.Ham_Kodu, line.HamYapKod);
            if (!known.contains(line.Ham_Kodu))
                materials += line.Ham_Kodu;
            if (prm.PrmUseSelfDepo && line.SarfDepo)
                depots.insert(line.SarfDepo);
        }
    }
    if (products.isEmpty())
        return;
    materials.removeDuplicates();
    products.removeDuplicates();

    const auto results = Database().runMany(StatementsAbout(materials, products));
    std::set<QString> done;  // materials whose alternatives are there, as those of a revision's new material
    // Has to be complete before the rows are read: if it grew with them, the second alternative of
    // a new material would be taken for a known one and dropped.
    for (const TSubstitute& other : substitutes.alternatives)
        done.insert(other.BilesenKodu);
    for (TRowReader row(*results[0]); row.Next();) {
        const TSubstitute other = ReadSubstitute(row);
        if (done.contains(other.BilesenKodu))
            continue;
        asked.emplace_back(other.Card.Ham_Kodu, other.Card.HamYapKod);
        substitutes.alternatives.push_back(other);
    }
    known.insert(materials.begin(), materials.end());
    // Only materials not known before were asked for, so revisions and scrap bands need no check
    // like the one above.
    for (TRowReader row(*results[1]); row.Next();) {
        const TSubstitute& other = substitutes.revisions.emplace_back(ReadRevised(row));
        asked.emplace_back(other.Card.Ham_Kodu, other.Card.HamYapKod);
    }
    for (TRowReader row(*results[2]); row.Next();) {
        // Read in a statement of its own, because C++ does not fix the order in which arguments
        // are evaluated; two reads inside emplace could swap the columns.
        const QString product = row.Text();
        withAlternativeRecipes.emplace(product, row.Text());
    }
    if (results.size() > 3)
        for (TRowReader row(*results[3]); row.Next();)
            scrap.push_back(ReadScrap(row));
    // Free amounts are asked for by material and merged level by level, where an entry already
    // there stays. The reservations of the work order do not depend on the materials, so once
    // found they are not read again.
    if (prm.IsEmriBakiyeTakibi && countsSets)
        reserved.merge(GetUretimSerbestMiktarlari(materials, prm.PrmDepo));
    else if (prm.IsEmriBakiyeTakibi && reserved.empty())  // of the whole work order
        reserved = GetIsEmriRezervKalanlari(prm.IsemriNo);
    balances.Expect(asked, {depots.begin(), depots.end()});
}
