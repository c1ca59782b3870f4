// What products are made of: recipes, their alternatives and revisions, and how stocks are planned.
#include "module/core/messages/catalogue.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/literals.h"
#include "suite/cards/card_form.h"

namespace {
constexpr TCardLookup Operations{"OPERATIONS_KATALOG", "OPKODU", "OPISIM", {16, 51}, "OPKODU"},
    Revisions{"SETNOTAR", "REVNO", "ACIKLAMA", {16, 990}, "REVNO"};
}

// --- recipes

// Planning and production take a stock for a product by this mark. The tables of recipes mark its parts themselves.
static void MarkProduct(TCardForm& card)
{
    const auto value = [](TCardForm& form, const char* column) {
        const QString text = form.Field(column).AsString();
        return SqlPiece{text.isEmpty() ? QString("NULL") : SqlValue(text)};
    };
    TXQuery q;
    q.Execute(Sql("INSERT INTO TBLESNSTMAS (STOKKODU, YAPKOD, MAMULMU) SELECT %1, %2, CASE WHEN EXISTS"
                  " (SELECT 1 FROM TBLSTOKURM WHERE MAMUL_KODU = %1 AND MAMYAPKOD IS NOT DISTINCT FROM %2"
                  " AND COALESCE(GEC_FLAG, 0) = 0) THEN 'E' ELSE 'H' END"
                  " ON CONFLICT (STOKKODU, YAPKOD) DO UPDATE SET MAMULMU = EXCLUDED.MAMULMU",
        value(card, "MAMUL_KODU"), value(card, "MAMYAPKOD")));
}

// The line of a part whose own recipe leads back to the product; -1: there is none.
static int PartMadeOfIt(TCardForm& card)
{
    TCardLines& parts = card.Lines();
    QStringList codes, variants;
    for (int line = 0; line < parts.Count(); line++) {
        const bool isPart = parts.Value(line, "OPR_BIL").toString() != "Y";  // else it comes out of it
        codes += isPart ? parts.Value(line, "HAM_KODU").toString() : QString();
        variants += parts.Value(line, "HAMYAPKOD").toString();
    }
    const auto found = Database().run(
        "with recursive needed (line, code, variant) as (select no - 1, code, variant from unnest($1::text[], "
        "$2::text[])"
        " with ordinality given (code, variant, no) union select n.line, r.ham_kodu collate \"default\", "
        "coalesce(r.hamyapkod, '') collate \"default\""
        " from needed n join tblstokurm r on r.mamul_kodu = n.code and coalesce(r.opr_bil, 'B') = 'B' and"
        " coalesce(r.gec_flag, 0) = 0 and coalesce(r.mamyapkod, '') = coalesce(k_recipe_variant(n.code, n.variant), "
        "''))"
        " select min(line) from needed where (code, variant) = ($3, $4)",
        {ArrayCell(codes), ArrayCell(variants), card.Field("MAMUL_KODU").AsString().toStdString(),
            card.Field("MAMYAPKOD").AsString().toStdString()});
    return found->text(0, 0) ? std::stoi(std::string(*found->text(0, 0))) : -1;
}

static void CheckRecipe(TCardForm& card)
{
    TCardLines& parts = card.Lines();
    for (int line = 0; line < parts.Count(); line++)
        if (parts.Value(line, "HAM_KODU").toString() == card.Field("MAMUL_KODU").AsString()
            && parts.Value(line, "HAMYAPKOD").toString() == card.Field("MAMYAPKOD").AsString())
            parts.Refuse(line, "HAM_KODU", Msg(30995, "The product itself."));
    if (const int line = PartMadeOfIt(card); line >= 0)
        parts.Refuse(line, "HAM_KODU", Msg(39900, "Its own recipe needs the product."));
}

// How other materials take the place of one: in planning (MRP), and where goods are issued.
static std::vector<TCardChoice> Substitution(const QString& column)
{
    if (column.endsWith("_MRP"))
        return {{"H", 30972}, {"O", 30974}, {"B", 30975}, {"Y", 30976}};
    return {{"H", 30972}, {"C", 30973}, {"O", 30974}, {"B", 30975}, {"Y", 30976}};
}

static void AddValidity(std::vector<TCardField>& fields)
{
    fields.insert(fields.end(),
        {{.column = "GEC_SON_DURUM",
             .label = 30977,
             .chars = 16,
             .choices = {{"E", 30978}, {"I", 30979}, {"K", 30980}},
             .initial = "E"},
            {.column = "GECERLILIK_TARIHI", .label = 30981, .chars = 12},
            {.column = "SETNO", .label = 30982, .chars = 12, .lookup = &Revisions},
            {.column = "GEC_SON_SETNO", .label = 30983, .chars = 12, .lookup = &Revisions},
            {.column = "GEC_FLAG", .label = 0, .initial = "0"}});
}

static std::vector<TCardField> Materials(bool alternative)
{
    using namespace lookups;
    std::vector<TCardField> fields{
        {.column = "HAM_KODU", .label = 39871, .required = true, .lookup = &Stocks, .once = true, .named = true},
        {.column = "MIKTAR", .label = 30885, .chars = 12, .nds = ndstMiktar, .exact = true, .required = true},
        {.column = "OPNO",
            .label = 39862,
            .chars = 8,
            .required = true,
            .initial = "0010",
            .once = true,
            .repeat = true},
        {.column = "F_YEDEK1", .label = 30960, .chars = 10, .nds = ndstMiktar, .exact = true},
        {.column = "F_YEDEK2", .label = 30961, .chars = 10, .nds = ndstMiktar, .exact = true},
        {.column = "HAMYAPKOD",
            .label = 30589,
            .chars = 12,
            .lookup = &Variants,
            .groupField = "HAM_KODU",
            .once = true},
        {.column = "MIKTARSABITLE", .label = 30959, .chars = 8, .tick = true},
        {.column = "OPR_BIL", .label = 30962, .chars = 10, .choices = {{"B", 39871}, {"Y", 39870}}, .initial = "B"},
        {.column = "STOK_MALIYET",
            .label = 30963,
            .chars = 16,
            .choices = {{"S", 30964}, {"M", 30965}},
            .initial = "S"},
        {.column = "MALIYET_YUZDESI", .label = 30966, .chars = 10, .nds = ndstOran, .most = 100},
        {.column = "ONCELIK", .label = 30842, .chars = 8, .initial = "1"},
        {.column = "PLANLAMA_ORANI", .label = 30967, .chars = 10, .nds = ndstOran, .most = 100}};
    for (const auto& [column, label] :
        {std::pair{"ALTERNATIF_POLITIKASI_MRP", 30968}, {"ALTERNATIF_POLITIKASI_USK", 30969},
            {"ALTERNATIF_POLITIKASI_DAT", 30970}, {"ALTERNATIF_POLITIKASI_ACF", 30971}})
        fields.push_back(
            {.column = column, .label = label, .chars = 16, .choices = Substitution(column), .initial = "H"});
    fields.insert(fields.end(),
        {{.column = "C_YEDEK1", .label = 30378, .chars = 8, .tick = true},
            {.column = "SARFEDILEN_MAMUL", .label = 30377, .lookup = &Stocks},
            {.column = "ACIKLAMA", .label = 30462, .chars = 26}});
    if (alternative)
        fields.push_back({.column = "BILESEN_ALTERNATIF_KODU", .label = 30989, .chars = 8, .initial = "0"});
    AddValidity(fields);
    return fields;
}

static std::vector<TCardField> Steps()
{
    std::vector<TCardField> fields{
        {.column = "HAM_KODU",
            .label = 39869,
            .chars = 12,
            .required = true,
            .lookup = &Operations,
            .once = true,
            .named = true},
        {.column = "OPNO",
            .label = 39862,
            .chars = 8,
            .required = true,
            .initial = "0010",
            .once = true,
            .repeat = true},
        {.column = "ISTKODU", .label = 39864, .chars = 12, .lookup = &lookups::Stations, .once = true},
        {.column = "OPMIK", .label = 30984, .chars = 10, .nds = ndstMiktar, .initial = "1"},
        {.column = "URETSURE", .label = 30986, .chars = 10, .nds = ndstMiktar},
        {.column = "SETUPSURE", .label = 30985, .chars = 10, .nds = ndstMiktar},
        {.column = "GECISSURE", .label = 30987, .chars = 10, .nds = ndstMiktar},
        {.column = "ACIKLAMA", .label = 30462, .chars = 26}, {.column = "OPR_BIL", .label = 0, .initial = "O"},
        {.column = "MIKTAR", .label = 0, .initial = "1"}};
    AddValidity(fields);
    return fields;
}

static TCardDef RecipeCard(TProgramNo program, const char* name, int title, const char* table, bool alternative)
{
    std::vector<TCardField> keys{{.column = "MAMUL_KODU", .label = 39867, .lookup = &lookups::Stocks},
        {.column = "MAMYAPKOD",
            .label = 30589,
            .optional = true,
            .lookup = &lookups::Variants,
            .groupField = "MAMUL_KODU"}};
    std::vector<const char*> columns{"MAMUL_KODU", "MAMYAPKOD"};
    if (alternative) {
        keys.push_back({.column = "ALTERNATIF_KODU", .label = 30988, .chars = 8});
        columns.push_back("ALTERNATIF_KODU");
    }
    return {.program = program,
        .name = name,
        .title = title,
        .table = table,
        .keys = std::move(keys),
        .groups = {{}},
        .check = CheckRecipe,
        .lines = {{.title = 30957,
                      .table = table,
                      .keys = columns,
                      .fields = Materials(alternative),
                      .condition = "COALESCE(OPR_BIL, 'B') <> 'O' AND COALESCE(GEC_FLAG, 0) = 0"},
            {.title = 30958,
                .table = table,
                .keys = columns,
                .fields = Steps(),
                .condition = "OPR_BIL = 'O' AND COALESCE(GEC_FLAG, 0) = 0"}},
        .written = alternative ? nullptr : MarkProduct};
}

std::vector<TCardDef> RecipeCards()
{
    using namespace lookups;
    static const std::vector<TCardChoice> ofOld{{"Y", 30792}, {"B", 30791}, {"K", 30790}};
    // clang-format off
    return {
        RecipeCard({16, 1}, "ReceteFrm", 30951, "STOKURM", false),
        RecipeCard({16, 991}, "AlternatifReceteFrm", 30952, "ALTREC", true),
        {.program = {16, 992}, .name = "AlternatifMalzemeFrm", .title = 30953, .table = "STOKURMALT",
            .keys = {{.column = "BILESENKODU", .label = 39871, .lookup = &Stocks},
                {.column = "BILYAPKOD", .label = 30589, .optional = true, .lookup = &Variants, .groupField = "BILESENKODU"}},
            .groups = {{}},
            .lines = {{.table = "STOKURMALT", .keys = {"BILESENKODU", "BILYAPKOD"}, .fields = {
                {.column = "ALTKODU", .label = 30990, .required = true, .lookup = &Stocks, .once = true, .named = true},
                {.column = "ALTYAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "ALTKODU", .once = true},
                {.column = "MIKTAR", .label = 30885, .chars = 10, .nds = ndstMiktar, .exact = true, .required = true, .initial = "1"},
                {.column = "MIKTAR_KAT_SABIT", .label = 30991, .chars = 8, .choices = {{"K", 30992}, {"S", 30993}}, .initial = "K"},
                {.column = "ONCELIK", .label = 30842, .chars = 8, .initial = "1"},
                {.column = "PLANLAMA_ORANI", .label = 30967, .chars = 10, .nds = ndstOran, .most = 100},
                {.column = "FIREMIKTAR", .label = 30960, .chars = 10, .nds = ndstMiktar, .exact = true},
                {.column = "F_YEDEK7", .label = 30961, .chars = 10, .nds = ndstMiktar, .exact = true},
                {.column = "DEPO_KODU", .label = 30994, .chars = 8, .lookup = &Depots},
                {.column = "MAMULKODU", .label = 30782, .lookup = &Stocks, .once = true},
                {.column = "MAMYAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "MAMULKODU", .once = true},
                {.column = "OPNO", .label = 39862, .chars = 8, .once = true}}}}},
        {.program = Revisions.program, .name = "ReceteRevizyonFrm", .title = 30954, .table = Revisions.table,
            .keys = {{.column = Revisions.key, .label = 39855, .linkName = Revisions.control}},
            .groups = {{0, 0, {
                {.column = "ACIKLAMA", .label = 30196, .chars = 40, .required = true},
                {.column = "TARIH", .label = 30255, .chars = 12, .required = true},
                {.column = "REVIZYON_POLITIKASI_MRP", .label = 30794, .chars = 26, .choices = ofOld, .initial = "B"},
                {.column = "REVIZYON_POLITIKASI_USK", .label = 30793, .chars = 26, .choices = ofOld, .initial = "B"}}}},
            .usedIn = {{"TBLSTOKURM", "SETNO"}, {"TBLSTOKURM", "GEC_SON_SETNO"}},
            .lines = {{.title = 30957, .table = "BILDEG", .keys = {"REVNO"}, .fields = {
                {.column = "ESKIBIL", .label = 30996, .required = true, .lookup = &Stocks, .once = true, .named = true},
                {.column = "YENIDURUM", .label = 30998, .chars = 24, .choices = {{"M", 30805}, {"Y", 30800}, {"I", 30999}}, .initial = "M"},
                {.column = "YENIBIL", .label = 30997, .lookup = &Stocks, .named = true},
                {.column = "YENIMIKTAR", .label = 30885, .chars = 10, .nds = ndstMiktar, .exact = true, .initial = "1"},
                {.column = "MIKTAR_KAT_SABIT", .label = 30991, .chars = 8, .choices = {{"K", 30992}, {"S", 30993}}, .initial = "K"},
                {.column = "MAMUL_KODU", .label = 30782, .lookup = &Stocks, .once = true, .repeat = true},
                {.column = "MAMYAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "MAMUL_KODU", .once = true},
                {.column = "OPNO", .label = 39862, .chars = 8, .once = true},
                {.column = "ESKIBILYAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "ESKIBIL", .once = true},
                {.column = "YENIBILYAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "YENIBIL"},
                {.column = "YENIMIKTARSABITLE", .label = 30959, .chars = 8, .tick = true},
                {.column = "YENIONCELIK", .label = 30842, .chars = 8, .initial = "1"},
                {.column = "YENIPLANLAMA_ORANI", .label = 30967, .chars = 10, .nds = ndstOran, .most = 100},
                {.column = "YENIALTERNATIF_POLITIKASI_MRP", .label = 30968, .chars = 16, .choices = Substitution("YENIALTERNATIF_POLITIKASI_MRP"), .initial = "H"},
                {.column = "YENIALTERNATIF_POLITIKASI_USK", .label = 30969, .chars = 16, .choices = Substitution("YENIALTERNATIF_POLITIKASI_USK"), .initial = "H"},
                {.column = "YENIALTERNATIF_POLITIKASI_DAT", .label = 30970, .chars = 16, .choices = Substitution("YENIALTERNATIF_POLITIKASI_DAT"), .initial = "H"},
                {.column = "YENIALTERNATIF_POLITIKASI_ACF", .label = 30971, .chars = 16, .choices = Substitution("YENIALTERNATIF_POLITIKASI_ACF"), .initial = "H"}}},
                {.title = 30799, .table = "REVYANSNO", .keys = {"REVNO"}, .fields = {
                {.column = "YANSITMANO", .label = 30798, .required = true, .once = true},
                {.column = "KULAMAC", .label = 30797, .choices = {{"R", 30796}, {"P", 30795}}, .initial = "R", .once = true},
                {.column = "YEDEK1", .label = 30775, .chars = 12, .choices = {{"H", 30760}, {"M", 30761}}, .initial = "H"}}}}},
        {.program = {16, 993}, .name = "StokPlanlamaFrm", .title = 30955, .table = "ESNSTMAS",
            .keys = {{.column = "STOKKODU", .label = 30174, .lookup = &Stocks}, {.column = "YAPKOD", .label = 30589, .optional = true, .lookup = &Variants, .groupField = "STOKKODU"}},
            .groups = {{0, 0, {
                {.column = "STOK_PLANLANACAK", .label = 30789, .tick = true, .initial = "E"},
                {.column = "OTOREC", .label = 30788, .tick = true},
                {.column = "FORMUL_TOPLAMI", .label = 30787, .chars = 12, .nds = ndstMiktar, .required = true, .initial = "1"},
                {.column = "FIREORANI", .label = 30785, .chars = 12, .nds = ndstOran, .most = 100},
                {.column = "STOK_SATICI_KODU", .label = 30786, .lookup = &Customers},
                {.column = "DEPO_KODU", .label = 30994, .chars = 8, .lookup = &Depots},
                {.column = "URET_OLCU_BR", .label = 30476, .choices = {{"1", 30230}, {"2", 30231}, {"3", 30232}}, .initial = "1"}}},
                {0, 30306, {
                {.column = "YAPKODGENELKILIT", .label = 30161, .tick = true},
                {.column = "YAPKODSATISKILIT", .label = 30307, .tick = true},
                {.column = "YAPKODSATINALMAKILIT", .label = 30308, .tick = true},
                {.column = "YAPKODMUSTERIKILIT", .label = 30309, .tick = true},
                {.column = "YAPKODSATICIKILIT", .label = 30310, .tick = true}}},
                {0, 30313, {
                {.column = "GIRIS_SERI", .label = 30314, .tick = true},
                {.column = "CIKIS_SERI", .label = 30315, .tick = true},
                {.column = "SERI_GIR_OT", .label = 30320, .tick = true}}}},
            .usedIn = {{"TBLSTOKURM", "MAMUL_KODU"}}},
        {.program = {16, 994}, .name = "FireFrm", .title = 30956, .table = "STOKURM_FIRE_DETAY",
            .keys = {{.column = "HAMKOD", .label = 39871, .lookup = &Stocks}, {.column = "HAMYAPKOD", .label = 30589, .optional = true, .lookup = &Variants, .groupField = "HAMKOD"}},
            .groups = {{}},
            .lines = {{.table = "STOKURM_FIRE_DETAY", .keys = {"HAMKOD", "HAMYAPKOD"}, .fields = {
                {.column = "USTLIMIT", .label = 30783, .chars = 12, .nds = ndstMiktar, .required = true},
                {.column = "FIREORANI", .label = 30785, .chars = 12, .nds = ndstOran, .required = true, .most = 100},
                {.column = "ALTLIMIT", .label = 30784, .chars = 12, .nds = ndstMiktar, .initial = "0", .once = true},
                {.column = "MAMKODBAZINDA", .label = 30782, .chars = 8, .tick = true, .once = true},
                {.column = "MAMKOD", .label = 39867, .lookup = &Stocks, .once = true},
                {.column = "MAMYAPKOD", .label = 30589, .chars = 12, .lookup = &Variants, .groupField = "MAMKOD", .once = true}}}}}};
    // clang-format on
}
