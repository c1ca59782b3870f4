// The order of the lines, and when two lines are the same.
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/row_columns.h"

// The letter of the document's own order.
static TSiralamaTipi KeyOfLetter(QChar letter)
{
    // Letters count only in upper case here, and a character outside Latin-1 becomes 0 and ends in
    // the default.
    switch (letter.toLatin1()) {
    case 'I': return stStokKodu;
    case 'U': return stUreticiKodu;
    case 'R': return stGrupKodu;
    case 'O': return stKod1;
    case 'D': return stKod2;
    case 'L': return stKdV;
    case 'T': return stTestar;
    case 'P': return stDepoStokAdi;
    case '1': return stKullS1;
    case '2': return stKosulKodu;
    case '3': return stIskMuaf;
    case '4': return stKodTesTar;
    case '5': return stEkalan;
    case '6': return stStokAdi;
    default: return stParametre;  // no key: the lines stay as they are
    }
}

// Numbers compare as numbers before texts.
using TSortKey = std::tuple<double, double, QString>;
// The sort compares the first number, then the text, then the second number. Parts that a kind
// does not use stay 0 or empty, so they tie and leave the decision to the next part.
static TSortKey KeyOf(TSiralamaTipi kind, const TGnlKalem& line)
{
    // Whole days only, so the time of day does not separate lines. A line without a date gets 0
    // and comes before the dated ones.
    const double day = line.STra_testar.isValid() ? double(line.STra_testar.date().toJulianDay()) : 0;
    switch (kind) {
    case stStokKodu: return {0, 0, line.STra_KOD};
    // The stock code is appended so that lines with the same leading code are ordered by stock.
    // The same goes for the group and code keys below.
    case stUreticiKodu: return {0, 0, line.SATREF_KOD + line.STra_KOD};
    case stGrupKodu: return {0, 0, line.STOK_GRKOD + line.STra_KOD};
    case stKod1: return {0, 0, line.STOK_KOD1 + line.STra_KOD};
    case stKod2: return {0, 0, line.STOK_KOD2 + line.STra_KOD};
    // The text is empty here, so lines with the same discount fall through to their present
    // number.
    case stSatIsk: return {line.STra_SatIsk, double(line.Sira), {}};
    case stStraAcik: return {0, 0, line.STra_ACIK};
    case stKdV: return {line.STra_KDV, 0, {}};
    case stSiraNo:
    case stManuelSirala: return {double(line.Sira), 0, {}};
    case stTestar: return {day, 0, {}};
    case stDepoStokAdi: return {double(line.DEPO_KODU), 0, line.MALADI};
    case stKullS1: return {0, 0, line.Kull1S};
    case stKosulKodu: return {0, 0, line.Stra_KosulK};
    case stIskMuaf: return {0, 0, line.IskontoMuaf};
    // The day stands in second place on purpose: it is compared after the text, so the lines go by
    // stock code first and by date within it.
    case stKodTesTar: return {0, day, line.STra_KOD};
    case stEkalan: return {0, 0, line.Ekalan};
    case stStokAdi: return {0, 0, line.MALADI};
    case stDepoKodu:
    case stParametre: break;
    }
    // Empty keys are equal to each other, and the stable sort then leaves the lines where they
    // were.
    return {};
}

// Sorts the list in place, marks each line as sorted and renumbers on request. Sorting by hand,
// letter M, returns before any of this, so such lines keep their numbers and get no mark.
void TGnlKalemler::KalemleriSirala(
    TSiralamaTipi Tipi, TKalemListesi& KalemListesi, QChar Turu, bool YeniSipMi, bool SiraNoDuzenle)
{
    if (KalemListesi.empty() || Turu.toUpper() == 'M')  // by hand
        return;
    const TProfiled timing("TGnlKalemler.KalemleriSirala");
    // The document's letter decides where the caller names no usable key. Y overrides even a given
    // key; as KeyOfLetter does not know it, the lines keep their order but are still marked and
    // may be renumbered.
    const TSiralamaTipi kind = Tipi == stParametre || Tipi == stDepoKodu || Turu == 'Y' ? KeyOfLetter(Turu) : Tipi;
    std::vector<std::pair<TSortKey, TGnlKalemPtr>> keyed;
    // Each key is built once, not at each comparison. The line pointers move out of KalemListesi
    // here and come back only in the last loop, so nothing between may use the list or return
    // early.
    for (TGnlKalemPtr& line : KalemListesi)
        keyed.emplace_back(KeyOf(kind, *line), std::move(line));
    // Must stay stable: lines with equal keys keep the order in which they were entered.
    std::ranges::stable_sort(keyed, [&](const auto& a, const auto& b) {
        const auto& [a1, a2, aText] = a.first;
        const auto& [b1, b2, bText] = b.first;
        if (a1 != b1)
            return a1 < b1;
        const int texts = CompareTextForDB(aText, bText);
        return texts ? texts < 0 : a2 < b2;
    });
    for (size_t i = 0; i < keyed.size(); i++) {
        TGnlKalem& line = *(KalemListesi[i] = std::move(keyed[i].second));
        line.KalemFlag += kfSirali;
        // Numbers start at 1: the entry with i = 2 gets Sira 3.
        if (SiraNoDuzenle)
            line.Sira = int(i) + 1;
        // Has to follow the renumbering, since a new order takes its line number from Sira. With
        // both switches on, that third line also gets STra_SIPKONT 3.
        if (YeniSipMi)
            line.STra_SIPKONT = line.Sira;
    }
}

// Stored columns as values, to compare lines by content.
struct ColumnCollector {
    // A reference, so the vector must outlive the collector.
    std::vector<QVariant>& values;
    void operator()(const QString&, const auto& field, const char*) const
    {
        values.push_back(QVariant::fromValue(field));
    }
    template <int N> void operator()(const QString&, const TText<N>& field, const char*) const
    {
        // Fixed-length texts become QString, so that they are compared as plain text.
        values.push_back(QString(field));
    }
};

static std::vector<QVariant> StoredValues(const TGnlKalem& line, bool secondRecord)
{
    std::vector<QVariant> values;
    // Fields are blanked in a copy; the caller's line stays as it is.
    TGnlKalem copy = line;
    if (secondRecord) {  // the counterpart document has a kind, customer, side and place of its own
        copy.STra_FTIRSIP = copy.STra_GC = copy.C_Yedek6 = copy.Stra_OnayTipi = QChar();
        copy.STra_CARI_KOD.clear();
        copy.STra_ACIK.clear();
        copy.DEPO_KODU = copy.Gir_Depo_Kodu = copy.Stra_SubeKodu = copy.Stra_Exporttype = 0;
        copy.Stra_OnayNum = 0;
    }
    const ColumnCollector collect{values};
    // The values carry no names, so two lines are comparable only because both are collected in
    // this fixed sequence.
    LineColumns(collect, copy);
    PriceColumns(collect, copy);
    SourceColumns(collect, copy);
    DeliveryColumns(collect, copy);
    // The casts bring the flag and the key to one type, which the braced list requires.
    for (const double number : {copy.STra_GCMIK, copy.STra_GCMIK2, copy.STra_MALFISK, copy.KKMalF, copy.STra_SatIsk,
             copy.BolgFarr, double(copy.Isk_Flag), double(copy.Koli_Inc)})
        values.push_back(number);
    for (const QString& text :
        {QString(copy.Yapkod), QString(copy.C_Yedek6), QString(copy.Stra_OnayTipi), QString(copy.AsortiKod)})
        values.push_back(text);
    return values;
}

// Compares exactly and without rounding, unlike KalemlerEsitmiKumule. Under fgDekIhrIth no two
// lines are equal, not even a line and itself.
bool TGnlKalemler::KalemlerEsitmi(const TGnlKalem& GnlKalem1, const TGnlKalem& GnlKalem2, bool IkinciKayitMi) const
{
    return !FFatObj.Flagler.contains(fgDekIhrIth)
        && StoredValues(GnlKalem1, IkinciKayitMi) == StoredValues(GnlKalem2, IkinciKayitMi);
}

// Compares the fields named here and leaves the quantity STra_GCMIK out, so lines that differ only
// in it count as the same. Free goods in STra_MALFISK do have to match.
bool TGnlKalemler::KalemlerEsitmiKumule(
    const TGnlKalem& GnlKalem1, const TGnlKalem& GnlKalem2, const TNDSVal& NDSVal) const
{
    const TGnlKalem &a = GnlKalem1, &b = GnlKalem2;
    const auto same = [&](auto... fields) { return ((a.*fields == b.*fields) && ...); };
    const auto rounded = [&](double TGnlKalem::*field, TNDSType kind) {
        // Example: with two decimals for prices, 10.001 and 10.004 are the same price, as both
        // round to 10.00.
        return RoundToDecimals(a.*field, NDSVal[kind]) == RoundToDecimals(b.*field, NDSVal[kind]);
    };
    // An unset mark is a null character and counts as a blank, so a line never marked equals one
    // stored with a space.
    const auto mark = [](QChar c) { return c < ' ' ? QChar(' ') : c; };
    using K = TGnlKalem;
    // Only the letter of the first line is looked at for the exception on STra_SIPKONT; that the
    // second has the same letter is checked further down.
    return same(&K::STra_KOD, &K::Yapkod, &K::CEVRIM) && rounded(&K::STra_BF, ndstFiyat)
        && same(&K::STra_IAF, &K::STra_SatIsk2, &K::STra_MALFISK, &K::STra_DOVTIP, &K::PROMASYON_KODU)
        && rounded(&K::STra_DOVFIAT, ndstDovFiyat)
        && same(&K::STra_ODEGUN, &K::STra_SIPNUM, &K::STra_SIP_TURU, &K::Plasiyer_Kodu, &K::Ekalanneden, &K::Ekalan,
            &K::Ekalan1, &K::SpecialTaxOfPiece, &K::Redneden)
        && (same(&K::STra_SIPKONT)
            || QString("CDGH").contains(a.STra_FTIRSIP))  // lines of requests and offers come from several orders
        && same(&K::Irsaliyeno, &K::Irsaliyetar, &K::Stra_KosulK, &K::Ecza_fat_tip, &K::STra_testar, &K::Olcubr,
            &K::Vadetar, &K::Listeno, &K::BaglantiNo, &K::MuhasebeKodu, &K::ReferansKodu)
        && mark(a.C_Yedek6) == mark(b.C_Yedek6)
        && same(&K::ProjeKodu, &K::STra_FTIRSIP, &K::DEPO_KODU, &K::Gir_Depo_Kodu, &K::Stra_Exporttype,
            &K::STra_SatIsk3, &K::STra_SatIsk4, &K::STra_SatIsk5, &K::STra_SatIsk6, &K::Stra_KosTar, &K::Stra_FiyatTar,
            &K::Stra_SubeKodu, &K::Stok_IsletmeKod, &K::S_Yedek2)
        && a.Isk_Flag == b.Isk_Flag && a.STra_SatIsk == b.STra_SatIsk;
}
