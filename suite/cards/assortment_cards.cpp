// Assortments: how many of each size (the feature of the set) are sold together in each colour (the one that is
// chosen), and which stocks are sold so.
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/variant_choice.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

// The group makes a value count only within its feature, so the same code may exist under two
// features, and a check has to name the one it means.
static constexpr TCardLookup ValuesOfFeature{
    .table = "ESNOZTRA", .key = "DEGERKOD", .name = "DEGERACIK", .group = "OZKOD"};

// Runs before the card is written. It checks the two features and the values in the lines, then
// has the variants made for each stock of the card, which SpreadAssortment later looks up.
static void CheckAssortment(TCardForm& card)
{
    // BOZKOD is the feature that is chosen, AOZKOD the one that the set covers. They must differ,
    // as each combination below is a hash keyed by feature: with equal keys the second value would
    // replace the first, and one of the two would be lost.
    const QString chosen = card.Field("BOZKOD").AsString(), ofSet = card.Field("AOZKOD").AsString();
    if (chosen == ofSet)
        card.RefuseValue("AOZKOD", Msg(42229, "The set needs another feature than the one that is chosen."));
    TCardLines& held = card.Lines();
    // Both values of a line are checked, each against its own feature: ANADEGERKOD within the
    // chosen one, ASORTIDEGERKOD within that of the set.
    for (int line = 0; line < held.Count(); line++)
        for (const auto& [column, feature] : {std::pair("ANADEGERKOD", chosen), {"ASORTIDEGERKOD", ofSet}})
            if (const QString value = held.Value(line, column).toString(); !CodeExists(ValuesOfFeature, value, feature))
                held.Refuse(line, column, Msg(30170, "%1 is not defined.").arg(value));
    std::vector<QHash<QString, QString>> sizes;  // a set sells all of them, also those that nobody has had yet
    // Each line gives one combination. With colour chosen and size in the set, a line of red and M
    // becomes {colour: red, size: M}.
    for (int line = 0; line < held.Count(); line++)
        sizes.push_back({{chosen, held.Value(line, "ANADEGERKOD").toString()},
            {ofSet, held.Value(line, "ASORTIDEGERKOD").toString()}});
    // Lines(1) is the second table in the card's definition, the stocks. Each of them is given all
    // the combinations collected above.
    for (int line = 0; line < card.Lines(1).Count(); line++)
        MakeVariants(card.Lines(1).Value(line, "STOK_KODU").toString(), sizes);
}

// Lines hold the features beside their values, and each stock its variants in the set.
static void SpreadAssortment(TCardForm& card)
{
    const QString code = card.Field("ASORTIKOD").AsString();
    TXQuery q;
    // This has to come before the insert, which finds the variants by the two feature columns
    // filled in here. People type only the values in the lines; the features come from the card's
    // head.
    q.Execute(
        Sql("UPDATE TBLASORTITRA SET ANAOZKOD = BOZKOD, ASORTIOZKOD = AOZKOD FROM TBLASORTIMAS WHERE ASORTIKOD = AKOD"
            " AND AKOD = %1",
            code));
    // The rows are built anew each time, so those of a removed line or stock don't stay behind,
    // and writing the same card twice doesn't double them.
    q.Execute(Sql("DELETE FROM TBLSTOKASORTIYAPKOD WHERE ASORTIKOD = %1", code));
    // TBLESNYAPTRA is joined twice because a variant must carry both values of the line, and each
    // value is a row of its own. These are inner joins: a stock without a variant for a
    // combination gets no row for it. Two stocks and three lines give six rows if each combination
    // has one variant.
    q.Execute(Sql(
        "INSERT INTO TBLSTOKASORTIYAPKOD (STOK_KODU, ASORTIKOD, AOZKOD, AOZDEGERKOD, BOZKOD, BOZDEGERKOD,"
        " ASORTI_MIKTAR, YAPKOD) SELECT S.STOK_KODU, S.ASORTIKOD, L.ANAOZKOD, L.ANADEGERKOD, L.ASORTIOZKOD,"
        " L.ASORTIDEGERKOD, L.MIKTAR, Y.YAPKOD FROM TBLSTOKASORTITRA S JOIN TBLASORTITRA L ON L.AKOD = S.ASORTIKOD"
        " JOIN TBLESNYAPMAS Y ON Y.YPLNDRSTOKKOD = S.STOK_KODU"
        " JOIN TBLESNYAPTRA A ON A.YAPKOD = Y.YAPKOD AND A.OZKOD = L.ANAOZKOD AND A.DEGERKOD = L.ANADEGERKOD"
        " JOIN TBLESNYAPTRA B ON B.YAPKOD = Y.YAPKOD AND B.OZKOD = L.ASORTIOZKOD AND B.DEGERKOD = L.ASORTIDEGERKOD"
        " WHERE S.ASORTIKOD = %1",
        code));
}

// The order of the two tables under lines matters, as CheckAssortment reads the stocks by index 1.
// In the first table both values are marked once, so only the pair must be unique: red with M and
// red with L may stand together, but red with M not twice. Since the first value repeats, a new
// line starts with the colour of the line above.
std::vector<TCardDef> AssortmentCards()
{
    using namespace lookups;
    // clang-format off
    return {{.program = {4, 988}, .name = "AsortiFrm", .title = 42220, .table = "ASORTIMAS",
        .keys = {{.column = "ASORTIKOD", .label = 30197}},
        .groups = {{0, 0, {
            {.column = "ASORTIACIK", .label = 30196, .chars = 40, .required = true},
            {.column = "BOZKOD", .label = 42221, .required = true, .lookup = &Features},
            {.column = "AOZKOD", .label = 42222, .required = true, .lookup = &Features}}}},
        .check = CheckAssortment,
        .lines = {
            {.title = 42223, .table = "ASORTITRA", .keys = {"AKOD"}, .fields = {
                {.column = "ANADEGERKOD", .label = 42224, .required = true, .once = true, .repeat = true},
                {.column = "ASORTIDEGERKOD", .label = 42225, .required = true, .once = true},
                {.column = "MIKTAR", .label = 42226, .chars = 12, .nds = ndstMiktar, .required = true}}},
            {.title = 42136, .table = "STOKASORTITRA", .keys = {"ASORTIKOD"}, .fields = {
                {.column = "STOK_KODU", .label = 30174, .required = true, .lookup = &Stocks, .once = true, .named = true},
                {.column = "VARSAYILAN", .label = 42227, .chars = 12, .choices = {{"0", 42086}, {"1", 42085}}, .initial = "0"}}}},
        .written = SpreadAssortment}};
    // clang-format on
}
