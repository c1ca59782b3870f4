/*
 * Gathers the lines of a document into assortment groups with their totals and the number of
 * complete sets. GroupByAssortment first loads the descriptions and set contents for all lines
 * into TAssortmentFacts, then assigns each line to a group by its code, and counts sets last, when
 * the groups have all their lines. Groups hold positions of lines, not the lines themselves.
 */
#include "module/invoice/dialogs/views/line_groups.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/lines/line_rules.h"

bool HasAssortmentView() { return AssortmentField.IsOn(); }
TViewType AssortmentViewType() { return AssortmentByWarehouse.IsOn() ? vtAssort2 : vtAssort; }

namespace {
// The company's field has it only once the line was read from its row.
QString AssortCodeOfLine(const TGnlKalem& line)
{
    QString code = line.AsortiKod;
    if (code.isEmpty())
        GetAsortiSaha(line, code);
    return code;
}

struct TAssortmentFacts {
    explicit TAssortmentFacts(const TKalemListesi& lines);
    QHash<QString, std::pair<QString, QString>> values;  // of the grouping feature, with its description; by variant
    QHash<QString, QString> descriptions;                // by assortment
    QHash<std::pair<QString, QString>, double> pieces;   // in one set; by assortment and variant
};

TAssortmentFacts::TAssortmentFacts(const TKalemListesi& lines)
{
    QStringList variants, assortments;
    for (const TGnlKalemPtr& line : lines) {
        // A line without a variant adds its empty code too, so both lists have an entry whenever
        // there are lines, and the In conditions are not left without a value.
        variants += line->Yapkod;
        assortments += AssortCodeOfLine(*line);
    }
    variants.removeDuplicates();
    assortments.removeDuplicates();
    // Links a variant to its feature values and to the feature settings of its stock. Two
    // statements share it: C_YEDEK2 picks the grouping feature, C_YEDEK1 the one that leads to the
    // set contents.
    const SqlPiece features{"ESNYAPMAS M Join ESNYAPTRA T On T.YAPKOD = M.YAPKOD Join ESNYAPPROF P On P.STOK_KODU = "
                            "M.YPLNDRSTOKKOD And P.OZKOD = T.OZKOD"};
    // Serves the three statements in turn. In the last one the fourth column sorts
    // STOKASORTIYAPKOD behind ASORTITRA, so its quantity overwrites the other: 2 from ASORTITRA
    // and 3 from the stock's list leave 3.
    TXQuery q;
    const auto text = [&](int field) { return q.Fields(field).AsString(); };
    for (q.RecSQL(Sql("Select M.YAPKOD, T.DEGERKOD, D.DEGERACIK From %1 Left Join ESNOZTRA D On D.OZKOD = T.OZKOD And "
                      "D.DEGERKOD = T.DEGERKOD Where P.C_YEDEK2 = 'E' And M.YAPKOD In %2",
             features, variants));
         !q.Eof(); q.Next())
        values[text(0)] = {text(1), text(2)};
    for (q.RecSQL(Sql("Select ASORTIKOD, ASORTIACIK From ASORTIMAS Where ASORTIKOD In %1", assortments)); !q.Eof();
         q.Next())
        descriptions[text(0)] = text(1);
    // Where the stock's own list of the set names the variant, that holds.
    for (q.RecSQL(
             Sql("Select A.AKOD, M.YAPKOD, A.MIKTAR, 1 From %1 Join ASORTITRA A On A.ANAOZKOD = T.OZKOD And "
                 "A.ANADEGERKOD = T.DEGERKOD Where P.C_YEDEK1 = 'E' And M.YAPKOD In %2 And A.AKOD In %3 Union All "
                 "Select ASORTIKOD, YAPKOD, ASORTI_MIKTAR, 2 From STOKASORTIYAPKOD Where YAPKOD In %2 And ASORTIKOD "
                 "In %3 Order By 4",
                 features, variants, assortments));
         !q.Eof(); q.Next())
        pieces[{text(0), text(1)}] = q.Fields(2).AsFloat();
}

QString PlaceOfLine(const TGnlKalem& line, const QString& assortment)
{
    // Stock a1, assortment S, price code 1, warehouse 3 and project P give "A1 - S - 1 - 3-P".
    // Upper case lets codes that differ only in case fall together.
    return QString("%1 - %2 - %3 - %4-%5")
        .arg(line.STra_KOD, assortment, line.KalemDetay.FIYATKODU, QString::number(line.DEPO_KODU), line.ProjeKodu)
        .toUpper();
}

// The variant of the first line tells: how much the document has of it, against how much one set holds.
double CompleteSets(const TViewMaster& group, const TGnlKalemler& lines, const TAssortmentFacts& facts)
{
    const TGnlKalem& first = *lines.GetKalem(group.Items[0]);
    const double inOneSet = facts.pieces.value({group.AsortiCode, first.Yapkod});
    // Without known set contents the group counts as one set, which also avoids a division by
    // zero.
    if (inOneSet <= 0)
        return 1;
    long double quantity = 0;
    for (const int item : group.Items)
        if (const TGnlKalem& line = *lines.GetKalem(item);
            line.Yapkod == first.Yapkod && PlaceOfLine(line, {}) == PlaceOfLine(first, {}))
            quantity += line.STra_GCMIK + line.Stra_Exportmik;
    // With 2 in one set and 7 in the document, 3.5 becomes 3 complete sets. Rounding comes first,
    // so that a quotient just below 3 through binary error is not cut to 2.
    return std::trunc(RoundToDecimals(quantity / inOneSet, 8));
}
}

std::vector<TViewMaster> GroupByAssortment(const TGnlKalemler& lines, TViewType type)
{
    if (!lines.KalemAdedi())
        return {};
    const TAssortmentFacts facts(lines.KlmList());
    std::map<QString, TViewMaster> byCode;
    for (int i = 0; const TGnlKalem* line = lines.GetKalem(i); i++) {
        const QString assortment = AssortCodeOfLine(*line);
        // A variant without a grouping feature gives two empty strings here.
        const auto [value, description] = facts.values.value(line->Yapkod);
        const QString code = (type == vtAssort2 ? PlaceOfLine(*line, assortment) + value : assortment).toUpper();
        // Only the first line of a code fills in the descriptions. In vtAssort a group can mix
        // values of the grouping feature, and DegerKod is then that of its first line.
        TViewMaster& group =
            byCode
                .try_emplace(
                    code, TViewMaster{code, assortment, facts.descriptions.value(assortment), value, description})
                .first->second;
        group.Items.push_back(i);
        group.TotalQuantity += lines.GCMFMik(*line);
        group.TotalAmount = RoundToDecimals((long double)group.TotalAmount + lines.KalemTutar(*line, 2), 2);
    }
    std::vector<TViewMaster> groups;
    // A second pass, because CompleteSets needs the full Items; the map's order by code carries
    // over to the result.
    for (auto& [code, group] : byCode) {
        group.SetQuantity = CompleteSets(group, lines, facts);
        groups.push_back(std::move(group));
    }
    return groups;
}
