// Cards with lines: price lists.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

// Without them a stock has one price in a list, whatever its unit, variant, currency and branch.
static bool DetailedLists() { return NeededSession().Company().DetayliFiatListesi == 'E'; }

// BITTAR aside, CheckPriceList lets a line pass with just two branches, -1 and that of the
// session, and these are the two results possible here. A change to one of the two functions needs
// the same change in the other.
static double BranchOfPrices()  // -1: they hold in all of them
{
    const TBasisClass& session = NeededSession();
    return session.Company().BranchPriceLists ? session.Branch() : -1;
}

// An empty cell reads as 0 through toInt(), so a line without a currency counts as one without
// foreign currency.
static bool InForeignCurrency(const TCardLines& lines, int line)
{
    return lines.Value(line, "FIYATDOVIZTIPI").toInt() != 0;
}

// One query answers for all the stocks together. The set holds their codes as the database spells
// them, and CheckForeignPrices looks them up letter for letter. Both callers hand over at least
// one stock, so the In list is never empty.
static QSet<QString> WithForeignPrice(TCardForm& card, const QStringList& stocks)  // on their own cards
{
    QSet<QString> found;
    // The side of the card decides which column is read: S takes SAT_DOV_TIP, whatever else takes
    // ALIS_DOV_TIP. The column name is one of two fixed texts, so nothing that a user typed
    // becomes part of the statement as a name.
    TXQuery q;
    for (q.RecSQL(Sql("Select STOK_KODU From STSABIT Where STOK_KODU In %1 And %2 <> 0", stocks,
             SqlPiece{card.Field("A_S").AsString() == "S" ? "SAT_DOV_TIP" : "ALIS_DOV_TIP"}));
         !q.Eof(); q.Next())
        found += q.Fields(0).AsString();
    return found;
}

// Where lists are kept in detail, a price in foreign currency counts only for a stock whose card has one.
static void CheckForeignPrices(TCardForm& card)
{
    if (!DetailedLists())
        return;
    TCardLines& lines = card.Lines();
    QStringList stocks;
    // The first pass only gathers stocks, so that the database is asked once, not once for each
    // line. The second pass below refuses the lines whose stock did not come back. A stock that is
    // gathered twice does no harm in the query.
    for (int line = 0; line < lines.Count(); line++)
        if (InForeignCurrency(lines, line))
            stocks += lines.Value(line, "STOKKODU").toString();
    // With no price in foreign currency there is nothing to ask.
    if (stocks.isEmpty())
        return;
    const QSet<QString> foreign = WithForeignPrice(card, stocks);
    // The message names the field that is missing on the stock's card. The test on A_S has to stay
    // the same as in WithForeignPrice, or the message would name the field of the other side.
    const int field = card.Field("A_S").AsString() == "S" ? 30279 : 30287;
    for (int line = 0; line < lines.Count(); line++)
        if (InForeignCurrency(lines, line) && !foreign.contains(lines.Value(line, "STOKKODU").toString()))
            lines.Refuse(line, "FIYATDOVIZTIPI", Msg(30699, "The card of this stock has no").arg(InvoiceText(field)));
}

// The goods above may have their price in dollars. Others follow them only if their card knows such prices.
static void FitRepeatedCurrency(TCardForm& card, int line)
{
    TCardLines& lines = card.Lines();
    const QString stock = lines.Value(line, "STOKKODU").toString();
    // The query stands last in the condition, so it runs only for detailed lists and only when the
    // new line has a foreign currency. Example: the line above has currency 1 and the new line
    // takes it over; if the new stock has 0 in the column of this side, its currency goes back to
    // 0.
    if (DetailedLists() && InForeignCurrency(lines, line) && WithForeignPrice(card, {stock}).isEmpty())
        lines.Complete(line, "FIYATDOVIZTIPI", 0.0);
}

// A list is all its prices: a side, a price group (none: for everybody else) and the day from which they hold.
static void CheckPriceList(TCardForm& card)
{
    // Another letter has to be refused here, because the currency check tests for S alone and
    // would treat it like A.
    if (const QString side = card.Field("A_S").AsString(); side != "A" && side != "S")
        card.RefuseValue("A_S", Msg(-9502, "This value is not valid: %1").arg(side));
    TCardLines& lines = card.Lines();
    for (int line = 0; line < lines.Count(); line++) {
        // A line without a last day passes, and so does one that ends on the first day itself.
        // With BASTAR on 5 March, an end on 4 March is refused and one on 5 March is not.
        const QVariant& end = lines.Value(line, "BITTAR");
        if (!end.isNull() && end.toDateTime() < card.Field("BASTAR").AsDateTime())
            lines.Refuse(line, "BITTAR", Msg(30700, "Lies before the first day."));
        // In branch 2, the values -1 and 2 pass and 3 is refused. An empty cell reads as 0, so it
        // passes only where the session's own branch is 0.
        const int branch = lines.Value(line, "SUBE_KODU").toInt(), own = NeededSession().Branch();
        if (branch != -1 && branch != own)
            lines.Refuse(line, "SUBE_KODU", Msg(-9502, "This value is not valid: %1").arg(branch));
    }
    CheckForeignPrices(card);
}

// The group ties a value to its feature: CheckFeaturePrices gives the card's OZKOD along with the
// code, so the code is sought among the values of that feature.
static constexpr TCardLookup FeatureValues{
    .table = "ESNOZTRA", .key = "DEGERKOD", .name = "DEGERACIK", .program = {4, 991}, .group = "OZKOD"};

// The DEGERKOD column has no lookup in its definition below, so its codes are tested here, against
// the feature in the key of the card.
static void CheckFeaturePrices(TCardForm& card)
{
    if (const QString side = card.Field("A_S").AsString(); side != "A" && side != "S")
        card.RefuseValue("A_S", Msg(-9502, "This value is not valid: %1").arg(side));
    // Every line is tested, and each refusal names its own line and the code that was not found.
    for (int line = 0; line < card.Lines().Count(); line++)
        if (const QString value = card.Lines().Value(line, "DEGERKOD").toString();
            !CodeExists(FeatureValues, value, card.Field("OZKOD").AsString()))
            card.Lines().Refuse(line, "DEGERKOD", Msg(30170, "%1 is not defined.").arg(value));
}

// In both cards the fields above and the lines name the same table, and the lines repeat the key
// columns above in the same order. A stored row is thus one line that carries the key of its list.
// The order matters, since TCardForm::KeyValues hands the key over as bare values.
std::vector<TCardDef> LineCards()
{
    using namespace lookups;
    // clang-format off
    return {
        {.program = {4, 994}, .name = "FiyatListesiFrm", .title = 30806, .table = "STOKFIAT",
            .keys = {{.column = "A_S", .label = 30712, .chars = 4},
                {.column = "FIYATGRUBU", .label = 30139, .optional = true, .lookup = &PriceGroups},
                {.column = "BASTAR", .label = 30584}},
            .groups = {{}},
            .check = CheckPriceList,
            .lines = {{.table = "STOKFIAT", .keys = {"A_S", "FIYATGRUBU", "BASTAR"}, .fields = {
                {.column = "STOKKODU", .label = 30174, .required = true, .lookup = &Stocks, .once = true, .named = true},
                {.column = "FIYAT1", .label = 30714, .chars = 12, .nds = ndstFiyat, .required = true},
                {.column = "FIYAT2", .label = 30715, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT3", .label = 30716, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT4", .label = 30717, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYATDOVIZTIPI", .label = 30132, .chars = 8, .lookup = &Currencies, .initial = "0", .once = true, .repeat = true},
                {.column = "BITTAR", .label = 30713, .chars = 12, .repeat = true},
                // whatever it says, the price is that of the stock's unit of prices
                {.column = "OLCUBR", .label = 30950, .choices = {{"1", 30230}, {"2", 30231}, {"3", 30232}}, .initial = "1", .heading = "Ölçü Birimi", .detail = true, .once = true},
                {.column = "YAPKOD", .label = 30589, .lookup = &Variants, .groupField = "STOKKODU", .detail = true, .once = true},
                {.column = "SUBE_KODU", .label = 30807, .chars = 8, .initial = "-1", .begins = BranchOfPrices, .once = true}},
                .detailed = DetailedLists, .begun = FitRepeatedCurrency}}},
        {.program = {4, 989}, .name = "OzellikFiyatFrm", .title = 30684, .table = "ESNYAPFIYAT",
            .keys = {{.column = "OZKOD", .label = 30578, .lookup = &Features}, {.column = "A_S", .label = 30712, .chars = 4}},
            .groups = {{}},
            .check = CheckFeaturePrices,
            .lines = {{.table = "ESNYAPFIYAT", .keys = {"OZKOD", "A_S"}, .fields = {
                {.column = "DEGERKOD", .label = 30579, .required = true, .once = true},
                {.column = "FIYAT1", .label = 30714, .chars = 12, .nds = ndstFiyat, .required = true},
                {.column = "FIYAT2", .label = 30715, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT3", .label = 30716, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT4", .label = 30717, .chars = 12, .nds = ndstFiyat},
                {.column = "DOVTIP", .label = 30132, .chars = 8, .lookup = &Currencies, .initial = "0", .once = true, .repeat = true},
                {.column = "BASTAR", .label = 30584, .chars = 12, .once = true, .repeat = true},
                {.column = "FIYATGRUBU", .label = 30139, .lookup = &PriceGroups, .once = true, .repeat = true},
                {.column = "STOKKODU", .label = 30174, .lookup = &Stocks, .once = true, .named = true, .repeat = true}}}}}};
    // clang-format on
}
