// What holds for a stock from a day on: what is agreed with a customer, and special prices.
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "suite/cards/card_form.h"

// Describes three cards as data: a customer's terms for a stock, references with a project, and
// special prices. TermsCards names each card's table, keys and groups of fields, and ties it to a
// check function that gets the open card. The checks read fields by column name and refuse a bad
// value on the column it belongs to. CheckTermsOfStock also fills in a missing share from the
// database. CheckCustomerOrStock serves two cards, alone for the references and as the first step
// for the terms.
static void CheckCustomerOrStock(TCardForm& card)
{
    // Both keys are marked optional, so either may stay empty. Only the pair is refused, and the
    // complaint then stands at the customer.
    if (card.Field("CARI_KOD").IsNull() && card.Field("STOK_KODU").IsNull())
        card.RefuseValue("CARI_KOD", Msg(22, 167, "Must not be empty"));
}

// Planning goes back to that day, and would end at one that no week or month has. A week without a day has its
// Saturday.
static void CheckLoadingDay(TCardForm& card)
{
    // The letters are those of onDays in TermsCards. With G no day is refused here.
    const QString period = card.Field("YUKLEME_PERIYOD_TIPI").AsString();
    const int day = card.Field("YUKLEME_GUNU").AsInteger();
    // A week is checked at its upper end only, as 0 stands for no day. A month is checked at its
    // lower end only, as the field itself allows at most 31. So H with 8 and A with 0 are refused,
    // while H with 0 passes.
    if ((period == "H" && day > 7) || (period == "A" && day < 1))
        card.RefuseValue("YUKLEME_GUNU", Msg(-9502, "This value is not valid: %1").arg(day));
}

// Whoever says how long a supplier needs buys from him: what the others leave, unless a share was typed.
static void CheckTermsOfStock(TCardForm& card)
{
    CheckCustomerOrStock(card);
    CheckLoadingDay(card);
    // One of the three above zero is enough; a zero counts as nothing typed.
    const bool planned = std::ranges::any_of(
        std::initializer_list<const char*>{"TEDARIK_SURESI", "LOT_SIZE", "MINSIPARISMIKTARI"},
        [&](const char* column) { return card.Field(column).AsFloat() > 0; });
    // The test is for null, not for zero: a typed share of 0 stays. A share filled in below is no
    // longer null either, so a later check leaves it alone.
    if (!planned || !card.Field("DAGITIM_ORANI").IsNull())
        return;
    TXQuery q;
    // The row comes from CASABIT, so a customer whose type is not S gives no row and no share. His
    // own rows are left out of the sum, and COALESCE gives 100 when nobody else has a share. If
    // the others have 60 and 25, he gets 15; if they already have 100, the field stays empty.
    if (q.RecSQL(Sql("SELECT 100 - COALESCE((SELECT SUM(DAGITIM_ORANI) FROM CARISTOK WHERE STOK_KODU = %1"
                     " AND CARI_KOD <> %2), 0) FROM CASABIT WHERE CARI_KOD = %2 AND CARI_TIP = 'S'",
            card.Field("STOK_KODU").AsString(), card.Field("CARI_KOD").AsString()))
        && q.Fields(0).AsFloat() > 0)
        card.Field("DAGITIM_ORANI").Set(q.Fields(0).Value());
}

static void CheckSpecialPrice(TCardForm& card)
{
    // The key is a plain text field without choices, so this is where other letters, small ones
    // and an empty value are stopped.
    if (const QString side = card.Field("A_S").AsString(); side != "A" && side != "S")
        card.RefuseValue("A_S", Msg(-9502, "This value is not valid: %1").arg(side));
    // An empty last day is allowed, and so is one equal to the first day: a price may hold for a
    // single day.
    if (!card.Field("BITTAR").IsNull() && card.Field("BITTAR").AsDateTime() < card.Field("BASTAR").AsDateTime())
        card.RefuseValue("BITTAR", Msg(30700, "Lies before the first day."));
}

// The checks find their fields by the column texts given here, so a renamed column must be changed
// in both places. Designated initialisers have to keep the order in which the members are
// declared.
std::vector<TCardDef> TermsCards()
{
    using namespace lookups;
    // onDays and units store the same letters under different labels, and periods adds C and Y.
    // CheckLoadingDay compares with H and A, so those letters cannot change here alone.
    static const std::vector<TCardChoice> onDays{{"G", 30724}, {"H", 30725}, {"A", 30726}},
        periods{{"G", 30611}, {"H", 30610}, {"A", 30609}, {"C", 30608}, {"Y", 30607}},
        units{{"G", 30611}, {"H", 30610}, {"A", 30609}};
    // clang-format off
    return {
        {.program = {5, 990}, .name = "CariStokFrm", .title = 30590, .table = "CARISTOK",
            .keys = {{.column = "CARI_KOD", .label = 30106, .optional = true, .lookup = &Customers},
                {.column = "STOK_KODU", .label = 30174, .optional = true, .lookup = &Stocks},
                {.column = "YAPKOD", .label = 30589, .optional = true, .lookup = &Variants, .groupField = "STOK_KODU"},
                {.column = "BASTAR", .label = 30584}},
            .groups = {{0, 0, {}}, {30102, 0, {
                {.column = "SATISKDVORANI", .label = 30268, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "ALISKDVORANI", .label = 30269, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "FAZTESORAN", .label = 30591, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "CARISTOK_KODU", .label = 30593},
                {.column = "CARISTOKISMI", .label = 30594, .chars = 40},
                {.column = "YEDEK2", .label = 30595, .tick = true},
                {.column = "KILIT", .label = 30161, .tick = true}}},
                {30102, 0, {
                {.column = "ASGARI_STOK", .label = 30270, .chars = 12, .nds = ndstMiktar},
                {.column = "AZAMI_STOK", .label = 30271, .chars = 12, .nds = ndstMiktar},
                {.column = "REZERV_BAK_TAKIP", .label = 30721, .tick = true},
                {.column = "ONEMSIZ_STOK", .label = 30742, .tick = true},
                {.column = "EBELGEDEPOKODU", .label = 30722, .chars = 12, .lookup = &Depots}}},
                {30719, 0, {
                {.column = "NAKLIYE_SURESI", .label = 30592, .chars = 12},
                {.column = "TESLIMAT_PERIYOD_TIPI", .label = 30723, .choices = onDays, .initial = "G"},
                {.column = "TESLIMAT_GUNU", .label = 30727, .chars = 12, .most = 31, .dayOf = "TESLIMAT_PERIYOD_TIPI"},
                {.column = "YUKLEME_PERIYOD_TIPI", .label = 30728, .choices = onDays, .initial = "G"},
                {.column = "YUKLEME_GUNU", .label = 30727, .chars = 12, .most = 31, .dayOf = "YUKLEME_PERIYOD_TIPI"}}},
                {30720, 0, {
                {.column = "TEDARIK_SURESI", .label = 30729, .chars = 12, .nds = ndstMiktar},
                {.column = "HABER_PERIYOD_TIPI", .label = 30731, .choices = units, .initial = "G"},
                {.column = "TEDARIK_MIKTARI", .label = 30730, .chars = 12, .nds = ndstMiktar},
                {.column = "SIPARIS_POLITIKA", .label = 30732, .choices = {{"K", 30733}, {"S", 30734}}, .initial = "K"},
                {.column = "LOT_SIZE", .label = 30735, .chars = 12, .nds = ndstMiktar},
                {.column = "MINSIPARISMIKTARI", .label = 30736, .chars = 12, .nds = ndstMiktar}}},
                {30720, 30121, {
                {.column = "DAGITIM_ORANI", .label = 30737, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "ONCELIK", .label = 30842, .chars = 12},
                {.column = "KAPASITE", .label = 30738, .chars = 12, .nds = ndstMiktar},
                {.column = "KAPASITEPERYOTTIPI", .label = 30739, .choices = periods, .initial = "A"},
                {.column = "FASON", .label = 30740, .tick = true},
                {.column = "FASON_ISEMRI", .label = 30741, .tick = true}}}},
            .check = CheckTermsOfStock},
        {.program = {12, 995}, .name = "RefProjeFrm", .title = 30475, .table = "REFPROJE",
            .keys = {{.column = "CARI_KOD", .label = 30106, .optional = true, .lookup = &Customers},
                {.column = "STOK_KODU", .label = 30174, .optional = true, .lookup = &Stocks},
                {.column = "YAPKOD", .label = 30589, .optional = true, .lookup = &Variants, .groupField = "STOK_KODU"}},
            .groups = {{0, 0, {
                {.column = "REFERANS_KODU", .label = 30455, .lookup = &LedgerReferences},
                {.column = "PROJE_KODU", .label = 1588, .lookup = &Projects}}}},
            .check = CheckCustomerOrStock},
        {.program = {4, 993}, .name = "OzelFiyatFrm", .title = 30711, .table = "ESNOZFIY",
            .keys = {{.column = "STOK_KODU", .label = 30174, .lookup = &Stocks}, {.column = "A_S", .label = 30712, .chars = 4},
                {.column = "FIYATGRUBU", .label = 30139, .lookup = &PriceGroups}, {.column = "BASTAR", .label = 30584}},
            .groups = {{0, 0, {
                {.column = "BITTAR", .label = 30713},
                {.column = "FIYATDOVIZTIPI", .label = 30132, .lookup = &Currencies, .initial = "0"},
                {.column = "FIYAT1", .label = 30714, .chars = 12, .nds = ndstFiyat, .required = true},
                {.column = "FIYAT2", .label = 30715, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT3", .label = 30716, .chars = 12, .nds = ndstFiyat},
                {.column = "FIYAT4", .label = 30717, .chars = 12, .nds = ndstFiyat}}}},
            .check = CheckSpecialPrice}};
    // clang-format on
}
