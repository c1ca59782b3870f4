// The small definitions that cards and documents name, each as the program that links lead to.
#include "module/core/accounting/account_codes.h"
#include "module/core/messages/catalogue.h"
#include "suite/cards/card_form.h"

// A code and its name. "longest" is what the columns that name the code can hold.
static TCardDef CodeList(
    const TCardLookup& list, int title, int longest, std::vector<TCardColumn> usedIn, std::vector<TCardField> more = {})
{
    // The name goes in front of the extra fields, so the card for Depots shows its name and then
    // DEPO_KILITLE. The vector came in by value, so nothing of the caller's changes.
    more.insert(more.begin(), {.column = list.name, .label = 30196, .chars = 40, .required = true});
    // Table, key and program come from the lookup itself, so a card and the fields that look codes
    // up in it cannot drift apart. ValueFault reads .most as the greatest number for a numeric
    // key: with the 9999 of Depots, 10000 is refused. A text key gets past that comparison, as
    // ValueFault stops before it when the column is not numeric. A list marked ofBranch sets
    // codesOfCompany along with it.
    return {.program = list.program,
        .name = list.table,
        .title = title,
        .table = list.table,
        .ofBranch = list.ofBranch,
        .codesOfCompany = list.ofBranch,
        .keys = {{.column = list.key, .label = 30197, .most = double(longest), .linkName = list.control}},
        .groups = {{0, 0, std::move(more)}},
        .usedIn = std::move(usedIn)};
}

// The check of the chart of accounts. A new or altered code must already have the form that
// FormatAccountCode gives it; one that the function would rewrite is refused rather than
// corrected. An untouched code is not tested, so the other fields of its account can still be
// changed.
static void CheckAccountShape(TCardForm& card)
{
    const QString typed = card.Field("HESAP_KODU").AsString();
    QString code = typed;
    // The order counts: the comparison reads what FormatAccountCode has left in code, so it must
    // come after the call.
    if (card.Changed("HESAP_KODU") && (!FormatAccountCode(code) || code != typed))
        card.RefuseValue("HESAP_KODU", Msg(30198, "Does not have the levels of the chart."));
}

// Where risk counts for customers whose cards say so, who has limits is meant.
static void WatchCustomer(TCardForm& card)
{
    // Hooked in as .written of the risk card. "Is distinct from" also holds for null, so a
    // customer whose mark was never set is included, while one already marked is not written
    // again. Without a row of limits for this customer nothing changes, and the mark is not taken
    // back here either. The update adds no row, so a customer who has none in tblcasabitek stays
    // without a mark.
    Database().run("update tblcasabitek set caririsk = 'E' where cari_kod = $1 and caririsk is distinct from 'E' and"
                   " exists (select from tblcarisk where carikod = $1)",
        {card.Field("CARIKOD").AsString().toStdString()});
}

// An empty text means there is nothing to tell. The setting is asked for at each call, so the
// answer is not fixed when the definitions are built.
static QString SalespeopleAreOff()
{
    return GetCachedParamQuery(PRM_GENEL)->IsOn("PLASIYER_VAR")
        ? QString()
        : Msg(42409, "Documents have no salespersons yet.");
}

// CodeList has no parameter for a notice, so this adds one to a finished definition. The card
// takes the function and not its text, because CodeCards builds the definitions once while the
// setting behind a notice may change later.
static TCardDef WithNotice(TCardDef card, QString (*notice)(), TProgramNo remedy)
{
    card.notice = notice;
    card.remedy = remedy;
    return card;
}

// Lists of a code, a name and perhaps a few more fields go through CodeList; cards with a second
// key, a second group or a hook are written out in full. Fields hold their lookups by address, so
// the lookups declared here are static: as plain locals they would be gone when the function
// returns, and the cards would point at nothing.
static std::vector<TCardDef> SmallDefinitions()
{
    using namespace lookups;
    // clang-format off
    static constexpr TCardLookup deeds{"BILDIRIMISLEMLERI", "ISLEMTIPI", "ACIKLAMA"},
        users{"BILDIRIMKULLANICILARI", "KULLANICI_NO", "ISIM_SOYAD"},
        signOns{"BILDIRIMKULLANICILARI", "SSOUSERID", "ISIM_SOYAD"};
    // Shared by the five RISKDAVRAN fields of the risk card, each starting at 0. As these fields
    // have choices, IsEmptyValue does not take that 0 for an empty field. TypedValue accepts the
    // number or the label: 2 and the text of message 30201 both give "2".
    static const std::vector<TCardChoice> beyondTheLimit{{"0", 30199}, {"1", 30200}, {"2", 30201},
        {"3", 30202}, {"4", 30203}};
    // The last two parts are the program and the control that CodeList puts into the card. The
    // lookups above leave them out, as no card is made of them here. Two of those read the same
    // table by different keys, so the sign-on fields hold other codes than the mail and SMS
    // fields.
    static constexpr TCardLookup references{"REFERANS", "ENTEG_REF_KOD", "ENTEG_ISIM", {12, 990}, "grup_kod"};
    // Countries, cities and districts form a chain. A city names its country in ULKEKODU and a
    // district its city in SEHIRKODU, each through the lookup one step up, and the usedIn of the
    // upper card names that same column. A change to one of these columns has to be made on both
    // sides. Districts end the chain, so their usedIn is empty.
    static constexpr TCardLookup containers{"IHRKONTEYNIRTIP", "TIP_KODU", "ACIKLAMA", {48, 17}, "txtKod"},
        countries{"ULKESABIT", "ULKEKODU", "ULKEADI", {22, 7}, "UlkeKodu"},
        cities{"SEHIRSABIT", "SEHIRKODU", "SEHIRADI", {22, 8}, "SehirKodu"},
        districts{"ILCESABIT", "ILCEKODU", "ILCEADI", {22, 26}, "dbneIlce"};
    // In the risk card IRSRISKO and SIPRISKO start at 100 and stop there, so 120 is refused. PAY
    // and PAYDA are required and start at 1, since ValueFault refuses a 0 as empty in a numeric
    // column. CariAltKodFrm has an empty group: its keys are the whole card. Tables in usedIn may
    // need a prefix that .table leaves out, as TBLSTMUHDETAY for STMUHDETAY.
    return {
        CodeList(CustomerCodes[0], 30204, 8, {{"TBLCASABIT", "GRUP_KODU"}}),
        CodeList(CustomerCodes[1], 30205, 8, {{"TBLCASABIT", "RAPOR_KODU1"}}),
        CodeList(CustomerCodes[2], 30206, 8, {{"TBLCASABIT", "RAPOR_KODU2"}}),
        CodeList(CustomerCodes[3], 30207, 8, {{"TBLCASABIT", "RAPOR_KODU3"}}),
        CodeList(CustomerCodes[4], 30208, 8, {{"TBLCASABIT", "RAPOR_KODU4"}}),
        CodeList(CustomerCodes[5], 30209, 8, {{"TBLCASABIT", "RAPOR_KODU5"}}),
        WithNotice(CodeList(Salespeople, 30185, 8, {{"TBLCASABIT", "PLASIYER_KODU"}, {"TBLSTHAR", "PLASIYER_KODU"},
            {"TBLSIPATRA", "PLASIYER_KODU"}, {"TBLCAHAR", "PLASIYER_KODU"}}), SalespeopleAreOff, {22, 994}),
        {.program = {5, 66}, .name = "CariAltKodFrm", .title = 30190, .table = "CARIALTKOD",
            .keys = {{.column = "CARI_KOD", .label = 30106, .lookup = &Customers},
                {.column = "CALTKOD", .label = 30210, .lookup = &Customers},
                {.column = "TIP", .label = 30211, .chars = 4, .required = true, .most = 4}},
            .groups = {{}}},
        {.program = {5, 82}, .name = "CariRiskFrm", .title = 30212, .table = "CARISK",
            .keys = {{.column = "CARIKOD", .label = 30106, .lookup = &Customers, .linkName = "CARI_KOD"}},
            .groups = {{0, 0, {
                {.column = "RISKLIMITI", .label = 30194, .nds = ndstTutar, .initial = "0"},
                {.column = "IRSRISKO", .label = 30213, .nds = ndstOran, .most = 100, .initial = "100"},
                {.column = "SIPRISKO", .label = 30214, .nds = ndstOran, .most = 100, .initial = "100"}}},
                {0, 30215, {
                {.column = "SIPRISKDAVRAN", .label = 30216, .choices = beyondTheLimit, .initial = "0"},
                {.column = "IRSRISKDAVRAN", .label = 30217, .choices = beyondTheLimit, .initial = "0"},
                {.column = "FATRISKDAVRAN", .label = 30218, .choices = beyondTheLimit, .initial = "0"},
                {.column = "SEVKRISKDAVRAN", .label = 30368, .choices = beyondTheLimit, .initial = "0"},
                {.column = "YUKRISKDAVRAN", .label = 30369, .choices = beyondTheLimit, .initial = "0"}}}},
            .written = WatchCustomer},

        CodeList(StockCodes[0], 30219, 8, {{"TBLSTSABIT", "GRUP_KODU"}}),
        CodeList(StockCodes[1], 30220, 8, {{"TBLSTSABIT", "KOD_1"}}),
        CodeList(StockCodes[2], 30221, 8, {{"TBLSTSABIT", "KOD_2"}}),
        CodeList(StockCodes[3], 30222, 8, {{"TBLSTSABIT", "KOD_3"}}),
        CodeList(StockCodes[4], 30223, 8, {{"TBLSTSABIT", "KOD_4"}}),
        CodeList(StockCodes[5], 30224, 8, {{"TBLSTSABIT", "KOD_5"}}),
        CodeList(Depots, 30184, 9999, {{"TBLSTHAR", "DEPO_KODU"}, {"TBLSIPATRA", "DEPO_KODU"}, {"TBLSTSABIT", "DEPO_KODU"}}, {
            {.column = "DEPO_KILITLE", .label = 30161, .tick = true},
            {.column = "EKSIBAKIYE", .label = 30225, .tick = true, .initial = "E"},
            {.column = "C_YEDEK2", .label = 30458, .tick = true},
            {.column = "C_YEDEK1", .label = 30457, .tick = true},
            {.column = "CARI_KODU", .label = 30370, .lookup = &Customers},
            {.column = "EMANETDEPO", .label = 30371, .tick = true},
            {.column = "S_YEDEK2", .label = 30456},
            {.column = "S_YEDEK1", .label = 30455},
            {.column = "I_YEDEK1", .label = 30459, .choices = {{"0", 30760}, {"1", 30761}}, .initial = "0"}}),
        CodeList(PriceGroups, 30226, 30, {{"TBLCASABIT", "FIYATGRUBU"}}),
        {.program = {4, 28}, .name = "StokBarkodFrm", .title = 30227, .table = "STOKBAR",
            .keys = {{.column = "STOK_KODU", .label = 30174, .lookup = &Stocks}, {.column = "BARKOD", .label = 30228}},
            .groups = {{0, 0, {{.column = "I_YEDEK1", .label = 30229, .choices = {{"1", 30230}, {"2", 30231},
                {"3", 30232}}, .initial = "1"}, {.column = "YAPKOD", .label = 30589, .lookup = &Variants, .groupField = "STOK_KODU"}}}},
            .check = CheckFurtherBarcode},
        {.program = Units.program, .name = "StokBirimFrm", .title = 30233, .table = "STBIRIM",
            .keys = {{.column = "INCKEYNO", .label = 30197, .chars = 8, .required = true}},
            .groups = {{0, 0, {
                {.column = "OLCUBIRIMI", .label = 30229, .chars = 8, .required = true},
                {.column = "ACIKLAMA", .label = 30196, .chars = 26},
                {.column = "PAY", .label = 30234, .chars = 12, .nds = ndstMiktar, .required = true, .initial = "1"},
                {.column = "PAYDA", .label = 30235, .chars = 12, .nds = ndstMiktar, .required = true, .initial = "1"},
                {.column = "KOD", .label = 30174, .lookup = &Stocks}}},
                {0, 30236, {
                {.column = "EN", .label = 30237, .chars = 12, .nds = ndstMiktar},
                {.column = "BOY", .label = 30238, .chars = 12, .nds = ndstMiktar},
                {.column = "YUKSEKLIK", .label = 30239, .chars = 12, .nds = ndstMiktar},
                {.column = "NETAGIRLIK", .label = 30240, .chars = 12, .nds = ndstMiktar},
                {.column = "BRUTAGIRLIK", .label = 30241, .chars = 12, .nds = ndstMiktar}}}},
            .usedIn = {{"TBLSTSABITEK", "I_YEDEK1"}, {"TBLSTSABITEK", "L_YEDEK1"}}},
        {.program = AccountDetails.program, .name = "StokMuhDetayFrm", .title = 30242, .table = "STMUHDETAY",
            .ofBranch = true, .branchesFollow = true,
            .keys = {{.column = "MUH_DETAYKOD", .label = 30197, .chars = 8, .linkName = "MUH_DETAYKODU"}},
            .groups = {{0, 0, {
                {.column = "SATIS_HESABI", .label = 30243, .lookup = &Accounts},
                {.column = "SATISTAN_IADE", .label = 30244, .lookup = &Accounts},
                {.column = "ALIS_HESABI", .label = 30245, .lookup = &Accounts},
                {.column = "ALISTAN_IADE", .label = 30246, .lookup = &Accounts}}},
                {0, 30372, {
                {.column = "SATIS_DIGER_1", .label = 42322, .lookup = &Accounts},
                {.column = "SATIS_DIGER_2", .label = 42323, .lookup = &Accounts},
                {.column = "SATIS_DIGER_3", .label = 42324, .lookup = &Accounts},
                {.column = "SATIS_DIGER_4", .label = 42325, .lookup = &Accounts},
                {.column = "SATIS_DIGER_5", .label = 42326, .lookup = &Accounts},
                {.column = "SATIS_DIGER_6", .label = 42327, .lookup = &Accounts},
                {.column = "SATIS_DIGER_7", .label = 42328, .lookup = &Accounts},
                {.column = "SATIS_DIGER_8", .label = 42329, .lookup = &Accounts}}}},
            .usedIn = {{"TBLSTSABIT", "MUH_DETAYKODU"}}},

        {.program = Accounts.program, .name = "HesapPlaniFrm", .title = 30183, .table = "MUPLAN",
            .keys = {{.column = "HESAP_KODU", .label = 30129}},
            .groups = {{0, 0, {{.column = "HS_ADI", .label = 30196, .chars = 40, .required = true},
                {.column = "AGM", .label = 30247, .choices = {{"A", 30248}, {"G", 30249},
                    {"M", 30250}}, .initial = "M"},
                {.column = "HS_BLKZ", .label = 30373, .chars = 4},
                {.column = "ENF_FARK_HESKOD", .label = 30374, .lookup = &Accounts}}}},
            .usedIn = {{"TBLMUHFIS", "HES_KOD"}, {"TBLMUHAGEC", "HESKOD"}, {"TBLCASABIT", "M_KOD"},
                {"TBLSTMUHDETAY", "SATIS_HESABI"}, {"TBLSTMUHDETAY", "SATISTAN_IADE"}, {"TBLSTMUHDETAY", "ALIS_HESABI"},
                {"TBLSTMUHDETAY", "ALISTAN_IADE"}},
            .check = CheckAccountShape},
        CodeList(Projects, 30186, 15, {{"TBLSTHAR", "PROJE_KODU"}, {"TBLSIPATRA", "PROJE_KODU"}, {"TBLCAHAR", "PROJE_KODU"}}, {
            {.column = "TUR", .label = 30251, .choices = {{"A", 30248}, {"M", 30250}}, .initial = "M"},
            {.column = "REF_KOD", .label = 30455, .lookup = &LedgerReferences}}),
        CodeList(containers, 23663, 15, {{"TBLCEKILIST", "KONTEYNER_KODU"}}),
        CodeList(countries, 23660, 4, {{"TBLCASABIT", "ULKE_KODU"}, {"SEHIRSABIT", "ULKEKODU"}}),
        CodeList(cities, 23661, 30, {{"ILCESABIT", "SEHIRKODU"}}, {{.column = "ULKEKODU", .label = 30112, .lookup = &countries}}),
        CodeList(districts, 23662, 30, {}, {{.column = "SEHIRKODU", .label = 30110, .lookup = &cities}}),
        {.program = {22, 990}, .name = "BildirimAliciFrm", .title = 30704, .table = "KULEMAIL", .ofBranch = true, .branchesFollow = true,
            .keys = {{.column = "ISLEMTIPI", .label = 30705, .chars = 8, .lookup = &deeds}},
            .groups = {{0, 0, {
                {.column = "EMAILKULID", .label = 30706, .lookup = &users, .several = true},
                {.column = "CCMAILKULID", .label = 30707, .lookup = &users, .several = true},
                {.column = "SMSKULID", .label = 30708, .lookup = &users, .several = true},
                {.column = "NOTIF_SSO_USERID", .label = 30709, .lookup = &signOns, .several = true},
                {.column = "MOBIL_SSO_USERID", .label = 30710, .lookup = &signOns, .several = true}}}},
            .written = [](TCardForm&) { ForgetParamQueries(); }},
        CodeList(references, 30681, 8, {}),
        CodeList(Currencies, 30187, 255, {{"DOVIZ", "SIRA"}, {"TBLSTHAR", "STHAR_DOVTIP"}, {"TBLCASABIT", "DOVIZ_TIPI"}}, {
            {.column = "BIRIM", .label = 30253, .chars = 8, .required = true, .initial = "1"}}),
        {.program = {18, 2}, .name = "DovizKurFrm", .title = 30254, .table = "DOVIZ",
            .keys = {{.column = "SIRA", .label = 30132, .chars = 12, .required = true, .lookup = &Currencies},
                {.column = "TARIH", .label = 30255, .chars = 12}},
            .groups = {{0, 0, {
                {.column = "DOV_ALIS", .label = 30256, .chars = 12, .nds = ndstKur, .required = true},
                {.column = "DOV_SATIS", .label = 30257, .chars = 12, .nds = ndstKur, .required = true},
                {.column = "EFF_ALIS", .label = 30258, .chars = 12, .nds = ndstKur},
                {.column = "EFF_SATIS", .label = 30259, .chars = 12, .nds = ndstKur}}}}}};
    // clang-format on
}

// Hands out one shared list, the same object at each call, so pointers to its entries stay good
// while the program runs.
const std::vector<TCardDef>& CodeCards()
{
    // Built at the first call, while C++ makes other threads wait until it is done. It is const
    // afterwards, so a text that depends on settings has to come from a function, as notices do.
    static const std::vector<TCardDef> cards = [] {
        std::vector<TCardDef> all = SmallDefinitions();
        // Cards from elsewhere get into the list only through a function named here, and its place
        // decides where they come, after those of SmallDefinitions. Each function returns a fresh
        // vector, so the definitions can be moved out instead of copied. The functions must share
        // one signature, or the braces would not deduce a type.
        for (auto* more : {MoneyCards, TermsCards, ProductionCards, LineCards, ConditionCards, RecipeCards,
                 FurtherCards, PlanningCards, PremiumCards, MaintenanceCards, AccountCards, AssortmentCards})
            std::ranges::move(more(), std::back_inserter(all));
        return all;
    }();
    return cards;
}
