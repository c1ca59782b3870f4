// Sales conditions with what they give stocks and documents, and what they and customers name beside them.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "platform/base/errors.h"
#include "suite/cards/card_form.h"
#include "suite/cards/card_lookups.h"

// The check of a payment plan: the shares of its lines must make up 100. A plan without lines
// passes, and a line without a share adds 0.
static void CheckPlan(TCardForm& card)
{
    const TCardLines& lines = card.Lines();
    double sum = 0;
    for (int line = 0; line < lines.Count(); line++)
        sum += lines.Value(line, "ORAN").toDouble();
    // Rounding to four places first hides what binary fractions leave over: 33.33, 33.33 and 33.34
    // pass, while three times 33.33 gives 99.99 and raises the warning.
    if (lines.Count() && RoundToDecimals(sum, 4) != 100)
        RaiseWarning(Msg(30819, "The shares come to").arg(FormatAmount(sum)));
}

// --- conditions

// By what the lines of groups name a stock; 8 is a filter that scripts write.
static const TCardLookup* GroupsOf(int kind)
{
    using namespace lookups;
    // The numbers are those of KOSRAPORKODU in ConditionCard and do not run level with StockCodes.
    // As 4 has no list, 2 and 3 take the entry one below their number, but 5 to 7 the entry two
    // below: 5 gives StockCodes[3]. A change to the choices there has to be repeated here.
    switch (kind) {
    case 2: return &StockCodes[1];
    case 3: return &StockCodes[2];
    case 5: return &StockCodes[3];
    case 6: return &StockCodes[4];
    case 7: return &StockCodes[5];
    case 9: return &PriceGroups;
    // Null tells CheckCondition that there is no list to look in, and the group codes of the lines
    // then go unchecked.
    case 4:
    case 8: return nullptr;
    default: return &StockCodes[0];
    }
}

// An open end, a null last day, passes, and so does a condition for a single day, whose last day
// equals its first. The column names are passed in because the line tables spell them differently:
// BITISTARIHI for stocks, BITISTAR in the other two.
static void CheckDays(TCardLines& lines, int line, const char* first, const char* last)
{
    if (const QVariant& end = lines.Value(line, last);
        !end.isNull() && end.toDateTime() < lines.Value(line, first).toDateTime())
        lines.Refuse(line, last, Msg(30700, "Lies before the first day."));
}

// Where RANGEISK is ticked, HANGIISK has to name one of the discounts of the line, counted from 1.
// The caller gives their number: 4 passes with the 6 of stock lines and is refused with the 3 of
// document lines. An empty HANGIISK reads as 0 and is refused too. Without the tick it is not
// judged.
static void CheckSteps(TCardLines& lines, int line, int most)
{
    const int slot = lines.Value(line, "HANGIISK").toInt();
    if (lines.Value(line, "RANGEISK").toString() == "E" && (slot < 1 || slot > most))
        lines.Refuse(line, "HANGIISK", Msg(-9502, "This value is not valid: %1").arg(slot));
}

// New companies have one discount a line and one a document: no other would be given.
static int DiscountsInUse(const char* third, const char* second)
{
    int most = 1;
    for (const int side : {PRM_SFATURA, PRM_AFATURA}) {
        const auto row = GetCachedParamQuery(side);
        // The setting named by second is read both as a number and as a switch: a 4 in KADEMELI
        // gives 4, while one that is merely on gives 2, or 3 where third is on. The larger answer
        // of the two sides counts, so a discount used on one side is allowed for both.
        most = std::max({most, row->Text(second).toInt(), row->IsOn(third) ? 3 : row->IsOn(second) ? 2 : 1});
    }
    return most;
}

// The columns must stand in the order of the discounts, as those after the used ones are tested.
// With 2 in use and the six columns of a stock line, ISKORAN3 to ISKORAN6 must be 0 or empty. If
// used reaches the number of columns, nothing is tested.
static void CheckDiscounts(TCardLines& lines, int line, std::span<const char* const> columns, int used)
{
    for (size_t place = size_t(used); place < columns.size(); place++)
        if (lines.Value(line, columns[place]).toDouble() != 0)
            lines.Refuse(line, columns[place], Msg(42232, "Documents don't have this discount yet."));
}

// As the term of each line, or to tell who pays earlier or later.
static bool UsesDaysOfGoods(TCardForm& card)
{
    // The tick on the condition itself is enough; if it is missing, one of the two invoice
    // settings has to have VADE_GUN on.
    return card.Field("VADEISKVEYAFAIZ").AsString() == "E" || GetCachedParamQuery(PRM_SFATURA)->IsOn("VADE_GUN")
        || GetCachedParamQuery(PRM_AFATURA)->IsOn("VADE_GUN");
}

// One side with a value other than 0 is enough. A setting that is empty or no number reads as 0
// and so counts as none.
static bool HaveGroupConditions()
{
    return std::ranges::any_of(std::array{PRM_SFATURA, PRM_AFATURA},
        [](int side) { return GetCachedParamQuery(side)->Text("KOSGRUPUYGULAMAYERI").toInt() != 0; });
}

// Checks what the definition of a single field cannot say: rules between the columns of a line,
// between a line and the head of the card, and between a line and the settings. Plain limits stay
// with the fields, where ValueFault reads them.
static void CheckCondition(TCardForm& card)
{
    // The place in each array is the number of the discount, as DiscountsInUse counts them: DEGERI
    // is the first of stock lines although its name has no number. CheckDiscounts depends on this
    // order.
    static constexpr const char* ofStock[] = {"DEGERI", "ISKORAN2", "ISKORAN3", "ISKORAN4", "ISKORAN5", "ISKORAN6"};
    static constexpr const char* ofDocument[] = {"ISKORANI", "ISKORANI2", "ISKORANI3"};
    // Stock lines have one setting, so KADEMELI serves as both second and third: being on gives at
    // least 3 at once.
    const int lineDiscounts = DiscountsInUse("KADEMELI", "KADEMELI"),
              documentDiscounts = DiscountsInUse("ISKONTO5", "ISKONTO4");
    // The numbers follow the .lines of ConditionCard: KOSDETAY, KOSGENEL, KOSULEK. If another
    // table were put between them there, the checks here would read the wrong lines.
    TCardLines &byStock = card.Lines(0), &byDocument = card.Lines(1), &added = card.Lines(2);
    const TCardLookup* groups = GroupsOf(card.Field("KOSRAPORKODU").AsInteger());
    for (int line = 0; line < byStock.Count(); line++) {
        const QString group = byStock.Value(line, "RAPORKODU").toString();
        // Neither column can be marked required by itself, since one of the two is enough.
        if (byStock.Value(line, "STOKKODU").toString().isEmpty() && group.isEmpty())
            byStock.Refuse(line, "STOKKODU", Msg(30949, "Please enter a stock or a group."));
        // RAPORKODU has no lookup in TermsOfStocks, because its list depends on KOSRAPORKODU, so
        // its codes are looked up here. Unlike CodeFault, this takes the code as it stands and
        // does not rewrite it.
        if (!group.isEmpty() && groups && !CodeExists(*groups, group))
            byStock.Refuse(line, "RAPORKODU", Msg(30170, "%1 is not defined.").arg(group));
        CheckDiscounts(byStock, line, ofStock, lineDiscounts);
        // A number of days is accepted if the line also names a VADEKODU or if UsesDaysOfGoods
        // finds a use for it; 0 needs neither.
        if (byStock.Value(line, "VADEGUNU").toInt() != 0 && byStock.Value(line, "VADEKODU").toString().isEmpty()
            && !UsesDaysOfGoods(card))
            byStock.Refuse(line, "VADEGUNU", Msg(42233, "Documents don't have a term for each line yet."));
        if (byStock.Value(line, "ISLEMTIPI").toString() == "G" && !HaveGroupConditions())
            byStock.Refuse(line, "ISLEMTIPI", Msg(42234, "Documents apply no group conditions yet."));
        // The limit cannot be in the field as .most, since it holds for rates and not for amounts:
        // 150 is refused with O in ORANTUTAR and accepted with T. An empty ORANTUTAR is treated as
        // a rate.
        for (const char* rate : ofStock)
            if (byStock.Value(line, "ORANTUTAR").toString() != "T" && byStock.Value(line, rate).toDouble() > 100)
                byStock.Refuse(line, rate, Msg(30169, "At most %1.").arg(100));
        CheckSteps(byStock, line, 6);
        CheckDays(byStock, line, "BASLANGICTARIHI", "BITISTARIHI");
    }
    // No test for more than 100 is made here, as the three rates carry that limit as .most in
    // TermsOfDocuments.
    for (int line = 0; line < byDocument.Count(); line++) {
        CheckDiscounts(byDocument, line, ofDocument, documentDiscounts);
        CheckSteps(byDocument, line, 3);
        CheckDays(byDocument, line, "BASLANGICTAR", "BITISTAR");
    }
    for (int line = 0; line < added.Count(); line++) {
        // KOD cannot be marked required in its definition, because lines of kind 7 go without a
        // code. An empty KODTURU reads as 0, so such a line needs one.
        if (added.Value(line, "KODTURU").toInt() != 7 && added.Value(line, "KOD").toString().isEmpty())
            added.Refuse(line, "KOD", Msg(22, 167, "Must not be empty"));
        CheckDays(added, line, "BASLANGICTAR", "BITISTAR");
    }
}

// A discount that depends on quantity or amount; the order of the columns is that of typing.
static void AddSteps(std::vector<TCardField>& fields)
{
    static const std::vector<TCardChoice> measures{{"M", 30885}, {"T", 30828}};
    // Three pairs of a value and a discount follow, DEGER1 with ISK1 up to DEGER3 with ISK3.
    // HANGIISK has no .most, as its limit differs between the two callers; CheckSteps applies it.
    // The fields go behind what the caller has collected so far, so the place of the call decides
    // where they appear.
    fields.insert(fields.end(),
        {{.column = "RANGEISK", .label = 30883, .chars = 8, .tick = true},
            {.column = "MIKTUT", .label = 30884, .chars = 8, .choices = measures, .initial = "T"},
            {.column = "HANGIISK", .label = 30886, .chars = 8},
            {.column = "DEGER1", .label = 30887, .chars = 10, .nds = ndstTutar},
            {.column = "ISK1", .label = 30888, .chars = 8, .nds = ndstOran, .most = 100},
            {.column = "DEGER2", .label = 30889, .chars = 10, .nds = ndstTutar},
            {.column = "ISK2", .label = 30890, .chars = 8, .nds = ndstOran, .most = 100},
            {.column = "DEGER3", .label = 30891, .chars = 10, .nds = ndstTutar},
            {.column = "ISK3", .label = 30892, .chars = 8, .nds = ndstOran, .most = 100}});
}

// Builds the fields of KOSDETAY in three parts, with the shared steps in the middle.
// CheckCondition reads many of these columns by name, so a column renamed here has to be renamed
// there.
static std::vector<TCardField> TermsOfStocks()
{
    using namespace lookups;
    std::vector<TCardField> fields{
        {.column = "STOKKODU", .label = 30174, .lookup = &Stocks, .found = true, .named = true},
        {.column = "RAPORKODU", .label = 30868, .chars = 12, .found = true, .starts = true},
        {.column = "BASLANGICTARIHI", .label = 30584, .chars = 12, .required = true, .found = true, .repeat = true},
        {.column = "BITISTARIHI", .label = 30713, .chars = 12, .repeat = true},
        {.column = "ORANTUTAR", .label = 30870, .chars = 8, .choices = {{"O", 30871}, {"T", 30828}}, .initial = "O"},
        {.column = "DEGERI", .label = 30872, .chars = 10, .nds = ndstOran},
        {.column = "ISKORAN2", .label = 30873, .chars = 10, .nds = ndstOran},
        {.column = "ISKORAN3", .label = 30874, .chars = 10, .nds = ndstOran},
        {.column = "ISKORAN4", .label = 30875, .chars = 10, .nds = ndstOran},
        {.column = "ISKORAN5", .label = 30876, .chars = 10, .nds = ndstOran},
        {.column = "ISKORAN6", .label = 30877, .chars = 10, .nds = ndstOran},
        {.column = "MALFMIKTAR1", .label = 30879, .chars = 10, .nds = ndstMiktar},
        {.column = "MALFAZLASI1", .label = 30880, .chars = 10, .nds = ndstMiktar},
        {.column = "MALFMIKTAR2", .label = 30881, .chars = 10, .nds = ndstMiktar},
        {.column = "MALFAZLASI2", .label = 30882, .chars = 10, .nds = ndstMiktar},
        {.column = "MALFSTOKKODU", .label = 30878, .lookup = &Stocks},
        {.column = "VADEGUNU", .label = 30869, .chars = 8},
        {.column = "LISTEFIATI", .label = 30833, .chars = 8, .most = 7},
        {.column = "FIATTARIHI", .label = 30832, .chars = 12},
        {.column = "FIYATGRUBU", .label = 30139, .chars = 12, .lookup = &PriceGroups, .found = true}};
    AddSteps(fields);
    // VADEHANGIISK and FIREHANGIISK stop at 6, the number of discounts that a stock line has.
    // ISLEMTIPI offers one choice, G; left empty it becomes null, and the check for group
    // conditions passes it by.
    fields.insert(fields.end(),
        {{.column = "MIKTAR1", .label = 30779, .chars = 10, .nds = ndstMiktar},
            {.column = "MIKTAR2", .label = 30778, .chars = 10, .nds = ndstMiktar},
            {.column = "MIKTAR3", .label = 30904, .chars = 10, .nds = ndstMiktar},
            {.column = "PESISKORAN", .label = 30893, .chars = 10, .nds = ndstOran},
            {.column = "GECIKMEKATSAYI", .label = 30894, .chars = 10, .nds = ndstOran},
            {.column = "VADETARIHI", .label = 30781, .chars = 12}, {.column = "VADEKODU", .label = 30897, .chars = 10},
            {.column = "VADEHANGIISK", .label = 30898, .chars = 8, .most = 6},
            {.column = "VADEISKONTOTIPI", .label = 30899, .chars = 8, .lookup = &DiscountKinds},
            {.column = "FIREHANGIISK", .label = 30478, .chars = 8, .most = 6},
            {.column = "FIREISKONTOTIPI", .label = 30479, .chars = 8, .lookup = &DiscountKinds},
            {.column = "CIROISKDAHIL", .label = 30895, .chars = 8, .tick = true},
            {.column = "ISLEMTIPI", .label = 30529, .chars = 14, .choices = {{"G", 30530}}},
            {.column = "BASKIN_KOSUL", .label = 30780, .chars = 8, .tick = true},
            {.column = "KAPATILMIS", .label = 30896, .chars = 8, .tick = true}});
    return fields;
}

// The counterpart of TermsOfStocks for KOSGENEL. Its three rates are limited to 100 in the
// definition, as there is no ORANTUTAR here that could turn them into amounts.
static std::vector<TCardField> TermsOfDocuments()
{
    using namespace lookups;
    std::vector<TCardField> fields{
        {.column = "BASLANGICTAR", .label = 30584, .chars = 12, .required = true, .once = true},
        {.column = "BITISTAR", .label = 30713, .chars = 12}, {.column = "ACIKLAMA", .label = 30196, .chars = 26},
        {.column = "ISKORANI", .label = 30872, .chars = 10, .nds = ndstOran, .most = 100},
        {.column = "ISKORANI2", .label = 30873, .chars = 10, .nds = ndstOran, .most = 100},
        {.column = "ISKORANI3", .label = 30874, .chars = 10, .nds = ndstOran, .most = 100},
        {.column = "VADEGUNU", .label = 30869, .chars = 8},
        {.column = "ODEKOD", .label = 30141, .chars = 12, .lookup = &PaymentPlans},
        {.column = "LISTEFIATI", .label = 30833, .chars = 8, .most = 7, .initial = "1"},
        {.column = "FIATTAR", .label = 30832, .chars = 12}, {.column = "KOSULTAR", .label = 30831, .chars = 12},
        {.column = "PESISKORAN", .label = 30893, .chars = 10, .nds = ndstOran},
        {.column = "GECIKMEKATSAYI", .label = 30894, .chars = 10, .nds = ndstOran},
        {.column = "VADETARIHI", .label = 30781, .chars = 12},
        {.column = "RISKSIZICINVADE", .label = 30905, .chars = 8},
        {.column = "KOSVADETAR", .label = 30906, .chars = 8, .tick = true}};
    AddSteps(fields);
    // Four pairs of days and a price list. In a numeric column a list of 8 is refused by .most,
    // while 0 counts as empty and passes, as none of these fields is required.
    fields.insert(fields.end(),
        {{.column = "VADEGUNLERI1", .label = 30907, .chars = 8},
            {.column = "VADELISTEFIATI1", .label = 30908, .chars = 8, .most = 7},
            {.column = "VADEGUNLERI2", .label = 30909, .chars = 8},
            {.column = "VADELISTEFIATI2", .label = 30910, .chars = 8, .most = 7},
            {.column = "VADEGUNLERI3", .label = 30911, .chars = 8},
            {.column = "VADELISTEFIATI3", .label = 30912, .chars = 8, .most = 7},
            {.column = "VADEGUNLERI4", .label = 30913, .chars = 8},
            {.column = "VADELISTEFIATI4", .label = 30914, .chars = 8, .most = 7}});
    // Three GENELISKTIP and six SATIRISKTIP columns, the same counts as ofDocument and ofStock in
    // CheckCondition. The nine fields differ in column and label alone, so the loop below fills in
    // the rest.
    static constexpr std::pair<const char*, int> kinds[] = {{"GENELISKTIP1", 30915}, {"GENELISKTIP2", 30916},
        {"GENELISKTIP3", 30917}, {"SATIRISKTIP1", 30918}, {"SATIRISKTIP2", 30919}, {"SATIRISKTIP3", 30920},
        {"SATIRISKTIP4", 30921}, {"SATIRISKTIP5", 30922}, {"SATIRISKTIP6", 30923}};
    for (const auto& [column, label] : kinds)
        fields.push_back({.column = column, .label = label, .chars = 8, .lookup = &DiscountKinds});
    fields.push_back({.column = "KAPATILMIS", .label = 30896, .chars = 8, .tick = true});
    return fields;
}

// A new company has them switched off: its users type less until it needs them.
static QString WhatIsOff()
{
    const auto sales = GetCachedParamQuery(PRM_SFATURA);
    // Free goods are asked about after the conditions themselves, so the second message appears
    // only when C_YEDEK16 is on. The sales settings alone decide, unlike in the checks above,
    // which ask both sides. With both switches on the text is empty and there is nothing to tell.
    return !sales->IsOn("C_YEDEK16") ? Msg(42230, "Documents apply no conditions yet.")
        : !sales->IsOn("MAL_FAZLASI_ISKONTO")
        ? Msg(42231, "Documents have no free goods yet.")
        : QString();
}

// The order of .lines is fixed by CheckCondition, which takes the tables by number. The choices of
// KOSRAPORKODU have to agree with GroupsOf; 8 is not offered, though GroupsOf knows it, so
// TypedValue refuses it and ShownValue finds no label for it. PESISKHANGIISK stops at 3 and
// PESISKHANGISATISK at 6, the same numbers as the discounts of documents and of stock lines.
static TCardDef ConditionCard()
{
    using namespace lookups;
    // clang-format off
    return {.program = Conditions.program, .name = "KosulFrm", .title = 30840, .table = Conditions.table,
        .keys = {{.column = Conditions.key, .label = 30197, .linkName = Conditions.control}},
        .groups = {{0, 0, {{.column = Conditions.name, .label = 30196, .chars = 40, .required = true},
                {.column = "KOSTIPKODU", .label = 30864, .lookup = &ConditionKinds}}},
            {30845, 0, {
            {.column = "KOSRAPORKODU", .label = 30859, .chars = 20, .choices = {{"1", 30219}, {"2", 30220}, {"3", 30221},
                {"4", 30948}, {"5", 30222}, {"6", 30223}, {"7", 30224}, {"9", 30226}}, .initial = "1"},
            {.column = "URUNKISITLA", .label = 30846, .tick = true},
            {.column = "EKKOSULUSTEYAZ", .label = 30847, .tick = true},
            {.column = "EKKOSULTOPLA", .label = 30848, .tick = true},
            {.column = "KOSTABFIATNETLES", .label = 30860, .tick = true},
            {.column = "KOSTABGIRDEGFIAT", .label = 30861, .tick = true},
            {.column = "CIRODAKULLAN", .label = 30862, .tick = true},
            {.column = "CIROMAXISKORAN", .label = 30863, .chars = 8, .nds = ndstOran, .most = 100}}},
            {30845, 30869, {
            {.column = "VADEISKVEYAFAIZ", .label = 30849, .tick = true},
            {.column = "FIYATTANDUSULSUN", .label = 30850, .tick = true},
            {.column = "PESISKHANGIISK", .label = 30851, .chars = 8, .most = 3},
            {.column = "PESISKHANGISATISK", .label = 30852, .chars = 8, .most = 6},
            {.column = "VADEBAZLISTEFIATI", .label = 30853, .tick = true},
            {.column = "CAHESVADEBOLAT", .label = 30854, .tick = true},
            {.column = "CARIYEKDVAYRIAT", .label = 30855, .tick = true},
            {.column = "SIPDFIATFATTLCEV", .label = 30856, .tick = true},
            {.column = "SIPFYENGECTARGUN", .label = 30857, .tick = true},
            {.column = "IRSFYENGECTARGUN", .label = 30858, .tick = true}}}},
        .usedIn = {{"TBLCASABIT", "KOSULKODU"}, {"TBLBAGLANTI", "KOSUL_KOD"}, {"TBLFATUIRS", "KOSULKODU"}, {"TBLSIPAMAS", "KOSULKODU"}},
        .check = CheckCondition,
        .lines = {
            {.title = 30865, .table = "KOSDETAY", .keys = {"KOSUL_KOD"}, .fields = TermsOfStocks()},
            {.title = 30866, .table = "KOSGENEL", .keys = {"KOSUL_KOD"}, .fields = TermsOfDocuments()},
            {.title = 30867, .table = "KOSULEK", .keys = {"KOSUL_KOD"}, .fields = {
                {.column = "BASLANGICTAR", .label = 30584, .chars = 12, .required = true, .once = true, .repeat = true},
                {.column = "KODTURU", .label = 30924, .chars = 20, .choices = {{"1", 30106}, {"2", 30926}, {"3", 30927}, {"4", 30928}, {"5", 30929},
                    {"6", 30930}, {"7", 30931}, {"8", 1588}, {"9", 30142}, {"10", 30932}, {"11", 30933}, {"12", 30934}, {"13", 30935}},
                    .initial = "1", .once = true},
                {.column = "KOD", .label = 30925, .once = true},
                {.column = "BITISTAR", .label = 30713, .chars = 12, .repeat = true},
                {.column = "ACIKLAMA", .label = 30196, .chars = 26},
                {.column = "HANGIBILGILER", .label = 30936, .chars = 20, .choices = {{"1", 30937}, {"2", 30938}, {"3", 30939}}, .initial = "3"},
                {.column = "ILAVESEKLI", .label = 30940, .chars = 22, .choices = {{"1", 30941}, {"2", 30942}, {"3", 30943}, {"4", 30944}}, .initial = "4"},
                {.column = "ISKTOPLAMSEKLI", .label = 30945, .chars = 20, .choices = {{"1", 30946}, {"2", 30947}}, .initial = "1"}}}},
        .notice = WhatIsOff, .remedy = {1, 10}};
    // clang-format on
}

// VadeIskontoFrm has the same table for its head and its lines: the head is nothing but the key,
// and each line adds a number of days with its discount. In BaglantiFrm SUBE_KODU starts at -1,
// which ValueFault lets through because it is the initial value, though other numbers below 0 are
// refused in a numeric column. TUTAR is required there, so a 0 is refused as empty. The lines of
// OdemePlaniFrm are judged together by CheckPlan, while .most limits each single share to 100.
std::vector<TCardDef> ConditionCards()
{
    using namespace lookups;
    // clang-format off
    return {
        ConditionCard(),
        {.program = ConditionKinds.program, .name = "KosulTipiFrm", .title = 30841, .table = ConditionKinds.table,
            .keys = {{.column = ConditionKinds.key, .label = 30197, .linkName = ConditionKinds.control}},
            .groups = {{0, 0, {{.column = ConditionKinds.name, .label = 30196, .chars = 40, .required = true},
                {.column = "ONCELIK", .label = 30842, .chars = 8}}}},
            .usedIn = {{"TBLKOSULMAS", "KOSTIPKODU"}}},
        {.program = DiscountKinds.program, .name = "IskontoTipiFrm", .title = 30843, .table = DiscountKinds.table,
            .keys = {{.column = DiscountKinds.key, .label = 30197, .chars = 8, .linkName = DiscountKinds.control}},
            .groups = {{0, 0, {{.column = DiscountKinds.name, .label = 30196, .chars = 40, .required = true},
                {.column = "MUHASEBEKODU", .label = 30129, .lookup = &Accounts}}}}},
        {.program = {5, 994}, .name = "VadeIskontoFrm", .title = 30844, .table = "KOSVADEGUN",
            .keys = {{.column = "VADEKODU", .label = 30897}},
            .groups = {{}},
            .usedIn = {{"TBLKOSDETAY", "VADEKODU"}},
            .lines = {{.table = "KOSVADEGUN", .keys = {"VADEKODU"}, .fields = {
                {.column = "VADEGUNU", .label = 30869, .chars = 12, .required = true, .once = true},
                {.column = "ISKONTO", .label = 30834, .chars = 12, .nds = ndstOran, .most = 100}}}}},
        {.program = PaymentPlans.program, .name = "OdemePlaniFrm", .title = 30808, .table = PaymentPlans.table,
            .keys = {{.column = PaymentPlans.key, .label = 30197, .linkName = PaymentPlans.control}},
            .groups = {{0, 0, {{.column = PaymentPlans.name, .label = 30196, .chars = 40, .required = true}}}},
            .usedIn = {{"TBLCASABITEK", "ODEKOD"}, {"TBLKOSGENEL", "ODEKOD"}, {"TBLFATUIRS", "ODEKOD"}, {"TBLSIPAMAS", "ODEKOD"}},
            .check = CheckPlan,
            .lines = {{.table = "CAODETRA", .keys = {"ODEKOD"}, .fields = {
                {.column = "ORAN", .label = 30818, .chars = 12, .nds = ndstOran, .required = true, .most = 100},
                {.column = "VADETIPI", .label = 30809, .chars = 26, .choices = {{"0", 30810}, {"1", 30811}, {"2", 30812}, {"3", 30813}, {"4", 30814},
                    {"5", 30815}}, .initial = "1", .found = true, .repeat = true},
                {.column = "GUN", .label = 30816, .chars = 8, .found = true},
                {.column = "I_YEDEK1", .label = 30817, .chars = 8, .found = true}}, .number = "SIRANO"}}},
        {.program = {5, 59}, .name = "BaglantiFrm", .title = 30820, .table = "BAGLANTI",
            .keys = {{.column = "BAGLANTINO", .label = 30821, .chars = 12, .linkName = "BAGLANTI_KODU"}},
            .groups = {{0, 0, {
                {.column = "CARI_KOD", .label = 30106, .required = true, .lookup = &Customers},
                {.column = "ACIKLAMA", .label = 30196, .chars = 40},
                {.column = "TIPI", .label = 30825, .chars = 12, .choices = {{"A", 30826}, {"S", 30827}}, .initial = "A"},
                {.column = "STATUS", .label = 30822, .chars = 12, .choices = {{"A", 30823}, {"K", 30824}}, .initial = "A"},
                {.column = "TUTAR", .label = 30828, .nds = ndstTutar, .required = true},
                {.column = "DEVIRKAP", .label = 30829, .nds = ndstTutar},
                {.column = "SUBE_KODU", .label = 30807, .chars = 8, .required = true, .initial = "-1"}}},
                {0, 30840, {
                {.column = "KOSUL_KOD", .label = 30830, .lookup = &Conditions},
                {.column = "KOSULTARIHI", .label = 30831, .chars = 12},
                {.column = "FIYATTARIHI", .label = 30832, .chars = 12},
                {.column = "LISTEFIATI", .label = 30833, .chars = 8, .most = 7},
                {.column = "ISKORANI", .label = 30834, .chars = 8, .nds = ndstOran, .most = 100},
                {.column = "PROJE_KODU", .label = 1588, .lookup = &Projects},
                {.column = "PLASIYER_KODU", .label = 30142, .lookup = &Salespeople}}},
                {0, 30129, {
                {.column = "ALISHESAPKODU", .label = 30835, .lookup = &Accounts},
                {.column = "BORCHESAPKODU", .label = 30836, .lookup = &Accounts},
                {.column = "KASAANACARIISLE", .label = 30837, .tick = true},
                {.column = "CHBAKKONTROL1", .label = 30838, .tick = true},
                {.column = "CHBAKKONTROL2", .label = 30839, .tick = true}}}},
            .usedIn = {{"TBLCAHAR", "BAGLANTI_NO"}, {"TBLSIPATRA", "BAGLANTI_NO"}, {"TBLSTHAR", "BAGLANTI_NO"}}}};
    // clang-format on
}
