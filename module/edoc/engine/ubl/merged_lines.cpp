/*
 * Folds lines that read alike into the earliest of them and drops the rest, changing the
 * document's line list and its parallel list of copies in place. Each line is compared with those
 * kept so far: a match hands its figures to the kept line, otherwise the line is kept too.
 * Likeness is judged on the main list alone, and both lists then add up and lose the same places.
 */
#include "module/edoc/engine/ubl/merged_lines.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/ubl/line_selection.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"

// What such documents tell of their lines stands in rows of its own, under the key of each line.
static bool HasRowsBesideLines(const TUstBilgiler& header)
{
    // Merging would leave the rows of a dropped line with no line to stand under, so one such mark
    // on the header keeps all lines of the document apart.
    return header.IDIS || header.YatirimTesvik || header.IlacFaturasi == TIlacTip::ftIlac
        || header.HalFaturasi != THalFatTip::ftHalBos || header.SarjFaturasi != TSarjTip::ftSarjBos
        || header.Tipi == ftIhracat;
}

static bool StandsAlone(const TGnlKalem& line)
{
    const bool hasSerials = line.SeriTakibi == 'E' && NeededSession().Company().SeriTakibi == 'E';
    // Averaging by quantity needs a real one: a line with only an amount would weigh as 1.
    return line.KoliStok || !line.IsLoose() || line.STra_HTUR == 'E' || !HasQuantity(line) || hasSerials;
}

// Alike is what reads alike on paper: the goods, their price and taxes, and what the line refers to.
static bool AreAlike(const TGnlKalem& a, const TGnlKalem& b)
{
    const auto goods = [](const TGnlKalem& l) {
        return std::tie(l.STra_KOD, l.Yapkod, l.MALADI, l.Ekalan, l.Ekalan1, l.Olcubr, l.Stra_FiyatBirimi, l.CEVRIM);
    };
    const auto price = [](const TGnlKalem& l) {
        return std::tie(l.STra_BF, l.STra_DOVTIP, l.STra_DOVFIAT, l.Isk_Flag, l.STra_SatIsk, l.STra_SatIsk2,
            l.STra_SatIsk3, l.STra_SatIsk4, l.STra_SatIsk5, l.STra_SatIsk6, l.IskontoMuaf);
    };
    const auto taxes = [](const TGnlKalem& l) {
        const TGnlKalemDetay& d = l.KalemDetay;
        return std::tie(l.STra_KDV, l.OtvFlag, l.Otvtut, l.OTVKod, l.Stra_OTVFiyat, l.TDKod2, d.ExemptionCode,
            d.KALEMISTISNA, d.StopajOran, d.AccommodationRate, d.EKBILGI1, d.EKBILGI2);
    };
    const auto references = [](const TGnlKalem& l) {
        const TGnlKalemDetay& d = l.KalemDetay;
        return std::tie(l.STra_SIPNUM, l.Irsaliyeno, d.IadeFaturaNo, d.IadeSiraNo, d.ExemptionReason);
    };
    const auto notes = [](const TGnlKalem& l) -> const auto& { return l.KalemSatirAc.Aciklamalar.items; };
    return goods(a) == goods(b) && price(a) == price(b) && taxes(a) == taxes(b) && references(a) == references(b)
        && notes(a) == notes(b);
}

// Some figures are those of the whole line, others those of one unit.
static void TakeFigures(TGnlKalem& line, const TGnlKalem& other, const TGnlFat& document)
{
    using K = TGnlKalem;
    using D = TGnlKalemDetay;
    // Both are read before the sums below change the quantities, for they weigh the unit figures:
    // 2 pieces at 10 and 3 at 20 become 5 at (20 + 60) / 5 = 16.
    const long double own = MainQuantityOf(document, line), more = MainQuantityOf(document, other);
    for (const auto unit : {&K::STra_NF, &K::SpecialTaxOfPiece, &K::ToplamIsk, &K::ToplamMalFIsk})
        line.*unit = double((line.*unit * own + other.*unit * more) / (own + more));
    for (const auto whole : {&K::STra_GCMIK, &K::STra_GCMIK2, &K::STra_MALFISK, &K::Stra_Exportmik, &K::SatirKdvTutari,
             &K::KonaklamaVergisiTutar})
        line.*whole = double((long double)(line.*whole) + other.*whole);
    for (const auto whole : {&D::GEKAPTutar, &D::GEKAPAmbTutar, &D::OTVTevTutar, &D::KdvTutar, &D::STHAR_TEVKIFAT})
        line.KalemDetay.*whole = double((long double)(line.KalemDetay.*whole) + other.KalemDetay.*whole);
    // Were the rounding to two places, 1.004 and 1.004 would give 2.00 here, while their sum
    // rounded once would give 2.01.
    double& incomeTax = line.KalemDetay.StopajTutar;  // the totals rounded that of each line
    incomeTax = document.TutarYuvarla(incomeTax) + document.TutarYuvarla(other.KalemDetay.StopajTutar);
}

std::vector<int> MergeLikeLines(TGnlFat& document)
{
    TKalemListesi &lines = document.FGnlKalemler.KlmList(), &copies = document.FGnlKalemler.YedKlmList();
    const bool merges = !HasRowsBesideLines(document.Ust);
    std::vector<int> kept;
    for (int i = 0; i < int(lines.size()); i++) {
        const auto first = std::ranges::find_if(kept, [&](int earlier) {
            return merges && !StandsAlone(*lines[size_t(i)]) && AreAlike(*lines[size_t(earlier)], *lines[size_t(i)]);
        });
        if (first == kept.end()) {
            kept.push_back(i);
            continue;
        }
        // None of the figures changed here is compared in AreAlike, so a third like line still
        // finds the same first one.
        for (TKalemListesi* list : {&lines, &copies})
            TakeFigures(*list->at(size_t(*first)), *list->at(size_t(i)), document);
    }
    // The kept places ascend and occur once, so the order stays and nothing is moved twice: of
    // lines A, B, A, C the places 0, 1 and 3 remain.
    for (TKalemListesi* list : {&lines, &copies}) {
        TKalemListesi left;
        for (const int place : kept)
            left.push_back(std::move(list->at(size_t(place))));
        *list = std::move(left);
    }
    return kept;
}
