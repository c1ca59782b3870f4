/*
 * Finds the line of a document that a newly scanned one can join, and builds the sum of the two.
 * Both candidates are copied, brought to the terms of one piece and prepared as for storing, so
 * that only lasting differences keep them apart. Neither function changes a line of the document:
 * EqualLineIndex gives a place, MergedLine a copy, and the caller stores the result.
 */
#include "module/invoice/form/feed/equal_lines.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/divided_line.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include <QJsonDocument>
#include <QJsonObject>

// Serials belong to one line. Parcels merge as wholes: what they hold follows them, and joins no other line.
static bool MayMerge(const TGnlKalem& line) { return line.SeriTakibi != 'E' && !line.IsInParcel(); }

// MayMerge sees only the serials of the line itself. A parcel may also contain goods with serials,
// which point to it through Koli_Inc; one of them is enough to keep it apart.
static bool HoldsSerials(const TGnlKalemler& lines, const TGnlKalem& parcel)
{
    return parcel.KoliStok && std::ranges::any_of(lines.KlmList(), [&](const TGnlKalemPtr& held) {
        return held->Koli_Inc == parcel.IncKeyNo && held->SeriTakibi == 'E';
    });
}

// What was typed into the company's own fields would be lost in a line that holds something else.
static bool HoldsOwnFields(const TGnlKalem& line, const TGnlKalem& typed)
{
    const QJsonObject held = QJsonDocument::fromJson(line.KulTanimSahaJson.toUtf8()).object(),
                      given = QJsonDocument::fromJson(typed.KulTanimSahaJson.toUtf8()).object();
    // Goes one way: each field of the typed line must match, while the held line may have more.
    // Values are compared as text, so a missing field equals an empty one, and a typed line
    // without fields always fits.
    return std::ranges::all_of(given.keys(), [&](const QString& field) {
        return held[field].toVariant().toString() == given[field].toVariant().toString();
    });
}

int EqualLineIndex(
    TGnlFat& document, const TGnlKalem& typed, const std::function<void(TGnlKalem& line)>& takeTermsOfOne)
{
    const PARAM& prm = document.Prm;
    // Merging needs one of the two scanning parameters. Where lines have notes it is off
    // altogether.
    if ((prm.miktar_bir_gelsin != 'E' && prm.BarkodluIslem != 'E') || prm.LinesHaveNotes() || !MayMerge(typed))
        return -1;
    const TUstBilgiler& header = document.Ust;
    const bool numbersItsLines = IsOrder(header.FtIrSip) || IsRequestOrOffer(header.FtIrSip);
    const auto asStored = [&](TGnlKalem line) {
        // Taking the terms of one piece sets the quantity to 1. A gift with quantity 0 would then
        // look like goods that were sold.
        if (line.STra_GCMIK != 0)  // a gift stays apart
            takeTermsOfOne(line);
        document.KalemiHazirla(line, header, header, false);
        // The number differs from line to line, so with it no two lines would ever be equal.
        if (numbersItsLines)
            line.STra_SIPKONT = 0;
        if (prm.vade_tar != 'E') {  // a line that asks for no term has that of the document in the end
            line.Vadetar = {};
            if (prm.vade_gun != 'E')
                line.STra_ODEGUN = 0;
        }
        return line;
    };
    const TGnlKalemler& lines = document.FGnlKalemler;
    for (int i = 0; i < lines.KalemAdedi(); i++) {
        const TGnlKalem& line = *lines.GetKalem(i);
        // Settles the cheap questions first: the copies and their preparation below are made only
        // for lines of the same stock.
        if (line.STra_KOD != typed.STra_KOD || !MayMerge(line) || (numbersItsLines && line.STra_HTUR == 'K'))
            continue;
        const TGnlKalem a = asStored(typed), b = asStored(line);
        // The first line that fits takes the quantity. The fields compared by name here come on
        // top of what the list itself compares.
        if (lines.KalemlerEsitmiKumule(a, b, document.NDSVal) && a.STra_KDV == b.STra_KDV
            && a.STra_CARI_KOD == b.STra_CARI_KOD && a.KalemDetay.KunyeNo == b.KalemDetay.KunyeNo
            && HoldsOwnFields(line, typed) && !HoldsSerials(lines, line))
            return i;
    }
    return -1;
}

// The line is a copy, so the stored one stays as it is until the sum is accepted. Price and terms
// remain those of the first; 3 pieces and 1 scanned make 4.
TGnlKalem MergedLine(TGnlKalem line, const TGnlKalem& typed)
{
    AddAmounts(line, typed);
    line.STra_GCMIK += typed.STra_GCMIK;
    if (line.KoliStok)
        line.STra_GCMIK2 += typed.STra_GCMIK2;
    line.STra_MALFISK += typed.STra_MALFISK;
    line.KKMalF += typed.KKMalF;
    line.Stra_Exportmik += typed.Stra_Exportmik;
    return line;
}
