// The materials of a product: through the levels of its recipe, by alternatives and revisions, and what that asks of
// the database.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/mrp/rules/recipes/document_materials.h"
#include "module/mrp/rules/recipes/sources.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Writes small recipes into a test database, asks for the materials of a quantity and compares
// them as one text, such as "SAC 15, VIDA 20". Card, Line and InStock write the rows, Wanted fills
// in the request, Materials has TDatReceteGetir work it out, and Check counts what differs. The
// functions share the database, so the stocks of Levels serve the later ones, and whatever would
// disturb those is taken back at the end of a function. Two of them look beside this path:
// LoadedTree at the levels as loaded, and Costs at the sums of a single line.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// The letter goes into otorec as it is, and mamulmu becomes 'E' for anything but 'H': "M" is a
// product with otorec 'M'. The total is the number of products that the quantities of the lines
// are meant for.
static void Card(const char* stock, const char* made = "H", double total = 1)
{
    Run(Sql("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu) values (%1, %1, 0)", stock));
    Run(Sql("insert into tblesnstmas (stokkodu, mamulmu, otorec, formul_toplami) values (%1, %2, %3, %4)", stock,
        *made == 'H' ? "H" : "E", made, total));
}

// The further columns are SQL text, set by an update afterwards. That update meets each line with
// this product and material, so the pair should be unique.
static void Line(const char* product, const char* material, double quantity, const QString& more = {})
{
    Run(Sql("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opr_bil, gec_flag, gec_son_durum, stok_maliyet)"
            " values (%1, %2, %3, 'B', 0, 'E', 'S')",
        product, material, quantity));
    if (!more.isEmpty())
        Run(Sql("update tblstokurm set %3 where mamul_kodu = %1 and ham_kodu = %2", product, material, SqlPiece{more}));
}

// Replaces the balance instead of adding to it, so that cases in a loop do not pile up. Depot 1 is
// the one that Wanted asks for.
static void InStock(const char* stock, double quantity)
{
    Run(Sql("delete from tblstokph where stok_kodu = %1", stock));
    Run(Sql("insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik) values"
            " (%1, 0, 1, %2, 0)",
        stock, quantity));
}

// Keeps the order of the lines and does not add up equal materials. No lines give an empty text.
static QString Materials(const TDATReceteParam& wanted)
{
    QStringList texts;
    for (const TReceteKalem& line : TDatReceteGetir(wanted).ReceteListesiGetir())
        texts += line.Ham_Kodu + ' ' + QString::number(line.SarfMiktari);
    return texts.join(", ");
}

static TDATReceteParam Wanted(const char* product, double quantity)
{
    TDATReceteParam wanted;
    wanted.PrmMamulKodu = product;
    wanted.PrmMiktar = quantity;
    wanted.PrmDepo = 1;
    wanted.YariMamulGetir = true;
    return wanted;
}

static void Check(const char* name, const QString& found, const char* expected)
{
    if (found != expected) {
        std::printf("%s: %s instead of %s\n", name, qPrintable(found), expected);
        failures++;
    }
}

// A machine holds a frame that is made by itself, and both need screws; the motor is made on its own orders.
static void Levels()
{
    Card("MAKINE", "E", 10);
    Card("GOVDE", "E");
    Card("PLAKA", "E");
    Card("VIDA");
    Card("SAC");
    Card("MOTOR", "M");
    Line("MAKINE", "GOVDE", 10);
    Line("MAKINE", "MOTOR", 10);
    Line("MAKINE", "VIDA", 20);
    Line("GOVDE", "PLAKA", 2);
    Line("GOVDE", "VIDA", 4);
    Line("PLAKA", "SAC", 1.5);
    Line("MOTOR", "SAC", 1);
    // The quantities of MAKINE are for 10, so 5 machines take 5 frames, 5 motors and 10 screws.
    // The frames take 10 plates and 20 screws, the plates 10 * 1.5 = 15 of SAC. What is opened is
    // replaced by its materials on the spot, so the frame's come first. MOTOR, with otorec 'M', is
    // listed and not opened.
    Check("three levels", Materials(Wanted("MAKINE", 5)), "SAC 15, VIDA 20, MOTOR 5, VIDA 10");
    TDATReceteParam flat = Wanted("MAKINE", 5);
    flat.YariMamulGetir = false;
    // Without the lower levels the products among the lines, GOVDE and MOTOR, are left out
    // altogether.
    Check("one level", Materials(flat), "VIDA 10");
    Check("no recipe", Materials(Wanted("SAC", 5)), "");

    // One that goes into itself is taken from the depot.
    Line("PLAKA", "GOVDE", 0.5);
    // One machine needs 2 plates, and these 2 * 0.5 = 1 frame. That frame is already being opened
    // further up, so it is listed as a material, which ends the loop.
    Check("a loop", Materials(Wanted("MAKINE", 1)), "SAC 3, GOVDE 1, VIDA 4, MOTOR 1, VIDA 2");
    Run("delete from tblstokurm where mamul_kodu = 'PLAKA' and ham_kodu = 'GOVDE'");

    // A total of 0 counts as 1: two plates still take 3 of SAC, and nothing is divided by zero.
    Run("update tblesnstmas set formul_toplami = 0 where stokkodu = 'PLAKA'");  // nobody entered it
    Check("a recipe for one", Materials(Wanted("MAKINE", 1)), "SAC 3, VIDA 4, MOTOR 1, VIDA 2");
    Run("update tblesnstmas set formul_toplami = 1 where stokkodu = 'PLAKA'");
}

static void LoadedTree()
{
    TTextIds ids;
    TReceteSeviyeleri levels(ids, {});
    const TStockKey machine{ids.Of("MAKINE"), 0}, plate{ids.Of("PLAKA"), 0};
    Run("update tblstokurm set maliyet_yuzdesi = 40 where ham_kodu = 'GOVDE'");
    Run("update tblstokurm set maliyet_yuzdesi = 50 where ham_kodu = 'PLAKA'");
    const std::vector<TReceteQueueItem> wanted{{.recipe = {.product = machine}}};
    levels.ReceteSeviyeGetir(isStokUrm, wanted);
    const auto* frame = levels.Find({{ids.Of("GOVDE"), 0}});
    // PLAKA is the first line of GOVDE, which is the first line of MAKINE: hence 1.1.1.
    CHECK(frame && frame->size() == 2 && ids.Text((*frame)[0].ReceteSeviyesi) == "1.1.1");
    // Shares multiply down the levels: 40 % of 50 % is 0.2. The tolerance is for rounding in
    // doubles.
    CHECK(frame && std::abs((*frame)[0].MALIYET_YUZDESI - 0.2) < 1e-12);
    // The code in small letters has to find the same product.
    CHECK(levels.IsInOrjinalReceteMamulleriList({ids.Of("govde"), 0}) && levels.Products().contains(plate));
    // The four are MAKINE, GOVDE, PLAKA and MOTOR: loading goes into the motor too, although
    // Materials does not open it.
    CHECK(levels.Products().size() == 4 && !levels.Find({{ids.Of("YOK"), 0}}));

    // The same from a plan, for one factory.
    Run("insert into tblmrpplan (tarih, mamul_kodu, fabrika_kodu) values (current_date, 'GOVDE', '00000')");
    TReceteSeviyeleri planned(ids, {.fReceteyeHammaddeGetir = false, .Names = false});
    planned.ReceteSeviyeGetir(isStokUrm, ProductsOfPlan(TMRPPlants::Load(), DefaultPlant));
    // The plan begins at GOVDE, so PLAKA is the one product below it. Without raw materials the
    // screws are not loaded, and one line is left.
    CHECK(planned.Products().size() == 2 && planned.Find({{ids.Of("GOVDE"), 0}})->size() == 1);
}

// Number 2 makes the frame of other plates; what it says nothing about is made as usual.
static void AlternativeRecipe()
{
    Run("insert into tblaltrec (mamul_kodu, alternatif_kodu, ham_kodu, bilesen_alternatif_kodu, miktar, opr_bil,"
        " stok_maliyet) values ('MAKINE', 2, 'GOVDE', 3, 10, 'B', 'S'), ('MAKINE', 2, 'PLAKA', 0, 10, 'B', 'S'),"
        " ('GOVDE', 3, 'VIDA', 0, 7, 'B', 'S')");
    TDATReceteParam wanted = Wanted("MAKINE", 2);
    wanted.PrmAltRecNo = 2;
    // Two machines take 2 frames by recipe 3, with 7 screws each, which is 14. The 2 plates name
    // no alternative and are made as usual: 2 * 1.5 = 3 of SAC.
    Check("an alternative recipe", Materials(wanted), "VIDA 14, SAC 3");
    Run("delete from tblaltrec");
}

static void WorkOrderRecipe()
{
    Run("insert into tblisemri (isemrino, stok_kodu, miktar) values ('IE7', 'MAKINE', 5)");
    // The total of 10 on the card of MAKINE holds here too: 5 / 10 * 30 = 15. The screws have
    // gec_flag 1 and are left out.
    Run("insert into tblisemrirec (isemrino, mamul_kodu, ham_kodu, miktar, opr_bil, gec_flag, stok_maliyet) values"
        " ('IE7', 'MAKINE', 'SAC', 30, 'B', 0, 'S'), ('IE7', 'MAKINE', 'VIDA', 30, 'B', 1, 'S')");
    TDATReceteParam wanted = Wanted("MAKINE", 5);
    wanted.Sthar_SipNo = "IE7";
    Check("its own recipe", Materials(wanted), "SAC 15");
    Run("insert into tblisemristokbakiye (isemri_no, stok_kodu, depo_kodu, rezerve_miktar, yoldaki_miktar,"
        " uretim_miktari, cikis_miktari) values ('IE7', 'SAC', 1, 4, 0, 0, 0)");
    wanted.IsEmriBakiyeTakibi = true;
    wanted.IsemriNo = "IE7";
    Check("less what is reserved", Materials(wanted), "SAC 11");
    InStock("SAC", 13);
    WriteSetting("URETIM", "KONTROLSETMIKTAR", "E");
    // With this setting the stock sets a limit: of 13 in the depot 4 are reserved, so 9 are free,
    // fewer than the 11 still needed.
    Check("what is free", Materials(wanted), "SAC 9");
    RemoveSetting("URETIM", "KONTROLSETMIKTAR");

    // All open work orders of a factory, from a day on.
    Run("insert into tblisemri (isemrino, stok_kodu, miktar, teslim_tarihi, kapali, rework) values"
        " ('IE8', 'GOVDE', 5, '2026-05-01', 'E', 'H'), ('IE9', 'GOVDE', 5, '2026-05-01', 'H', 'E')");
    Run("insert into tblisemrirec (isemrino, mamul_kodu, ham_kodu, miktar, opr_bil) values"
        " ('IE8', 'GOVDE', 'SAC', 1, 'B'), ('IE9', 'GOVDE', 'VIDA', 1, 'B')");
    const auto count = [](const TIsEmriSecimi& choice) {
        TTextIds ids;
        TReceteSeviyeleri levels(ids, {});
        levels.ReceteSeviyeGetir(isIsEmriRec, ProductsOfWorkOrders(TMRPPlants::Load(), choice));
        return levels.All().size();
    };
    // IE7 counts both times, and IE9 joins it once reworks are wanted. IE8 is closed and never
    // counts.
    CHECK(count({.FabrikaKodu = DefaultPlant}) == 1 && count({.FabrikaKodu = "F1", .ReworklerDahil = true}) == 2);
    // IE7 has no due date, so it drops out as soon as a first day is given.
    CHECK(count({.FabrikaKodu = DefaultPlant, .BasTar = DateOf(2026, 6, 1)}) == 0);
}

// One line came with the first revision and went with the third; R5 is carried out in the second, R6 in the third.
static void RecipeOfRevision()
{
    Card("KASA", "E");
    Line("KASA", "VIDA", 1);
    // Without a revision the gec_flag keeps this line out. With one, the set numbers decide: it is
    // in from 00000001 on and out at 00000003 itself.
    Line("KASA", "SAC", 1, "gec_flag = 1, setno = '00000001', gec_son_setno = '00000003'");
    Run("insert into tblrevyansno (revno, yansitmano, kulamac) values ('R5', '00000002', 'R'), ('R6', '00000003', "
        "'R')");
    // R5 stands for set 2 and still has SAC; R6 stands for set 3 and has it no more. R7 is unknown
    // and gets the recipe as it is now.
    for (const auto& [revision, expected] :
        {std::pair{"", "VIDA 2"}, {"R5", "VIDA 2, SAC 2"}, {"R6", "VIDA 2"}, {"R7", "VIDA 2"}}) {
        TDATReceteParam wanted = Wanted("KASA", 2);
        wanted.PrmSetNo = revision;
        Check(revision, Materials(wanted), expected);
    }
}

// A screw goes on 1 May, when a rivet comes.
static void RecipeOfDay()
{
    Card("KUTU", "E");
    Card("PERCIN");
    Line("KUTU", "SAC", 2);
    Line("KUTU", "VIDA", 4, "gec_son_durum = 'I', gecerlilik_tarihi = '2026-05-01'");
    Line("KUTU", "PERCIN", 3, "gec_son_durum = 'K', gecerlilik_tarihi = '2026-05-01'");
    // Days count from 1 April, so 30 is the 30th and 31 is 1 May. 'I' ends a line and 'K' begins
    // one, both on the date itself, so no day has both or neither.
    for (const auto& [day, expected] : {std::pair{30, "SAC 2, VIDA 4"}, {31, "SAC 2, PERCIN 3"}}) {
        TDATReceteParam wanted = Wanted("KUTU", 1);
        wanted.Tarih = DateOf(2026, 4, 1).addDays(day - 1);
        Check("on a day", Materials(wanted), expected);
    }
}

// Oil may be replaced by grease (half as much) and by wax.
static void Alternatives()
{
    Card("POMPA", "E");
    for (const char* stock : {"YAG", "GRES", "MUM"})
        Card(stock);
    Line("POMPA", "YAG", 1, "oncelik = 2, planlama_orani = 60, c_yedek1 = 'E'");
    // 'K' makes miktar a factor: one of YAG is worth two of GRES or one of MUM. Priority 1 comes
    // before the 2 of YAG itself.
    Run("insert into tblstokurmalt (bilesenkodu, altkodu, oncelik, planlama_orani, miktar, miktar_kat_sabit) values"
        " ('YAG', 'GRES', 1, 40, 2, 'K'), ('YAG', 'MUM', 3, 0, 1, 'K')");
    // Each case gives the policy, the three balances and the wished priority, where 0 is no wish.
    // By shares, 60 % of 10 stay YAG, and 40 %, which is 4, become 8 of GRES; MUM has a share of 0
    // and is not listed.
    const struct {
        const char* name;
        const char* policy;
        double oil, grease, wax;
        int priority;
        const char* expected;
    } cases[] = {
        {"none", "H", 0, 0, 0, 0, "YAG 10"},
        {"by priority", "C", 0, 0, 0, 0, "GRES 20"},
        {"the wished one", "C", 0, 0, 0, 3, "MUM 10"},
        {"by shares", "O", 0, 0, 0, 0, "YAG 6, GRES 8"},
        {"by balances", "B", 3, 8, 0, 0, "GRES 14, YAG 3"},  // 4 of oil in grease, and the 3 that nobody has
        {"all of them suffice", "B", 3, 8, 50, 0, "GRES 8, YAG 3, MUM 3"},
        {"one for all: grease", "Y", 50, 20, 50, 0, "GRES 20"},
        {"one for all: oil", "Y", 11, 19, 50, 0, "YAG 10"},
        {"one for all: wax, as oil just suffices", "Y", 10, 19, 50, 0, "MUM 10"},
        {"one for all: nobody has it", "Y", 1, 1, 1, 0, "GRES 20"},
    };
    // By balances, 8 of GRES cover 4 and YAG covers 3; the last 3 go to MUM if it has them, else
    // to GRES as 6 more, 14 in all. One for all wants a material that covers everything: 20 of
    // GRES are enough for 20, while YAG needs more than the 10 asked for. If none does, the first
    // priority takes it.
    for (const auto& each : cases) {
        Run(Sql("update tblstokurm set alternatif_politikasi_dat = %1 where ham_kodu = 'YAG'", each.policy));
        InStock("YAG", each.oil);
        InStock("GRES", each.grease);
        InStock("MUM", each.wax);
        TDATReceteParam wanted = Wanted("POMPA", 10);
        wanted.PrmOncelik = each.priority;
        Check(each.name, Materials(wanted), each.expected);
    }
}

// Revision R1 brings wax for oil, one and a half times as much; 4 of the old one are left.
static void Revisions()
{
    Run("delete from tblstokurmalt");
    // SET1 on the line leads through tblrevyansno to R1, and that to the change in tblbildeg. The
    // day from which it holds stands on the line itself.
    Run("update tblstokurm set alternatif_politikasi_dat = 'H', gec_son_setno = 'SET1', gecerlilik_tarihi = "
        "'2026-01-01' where ham_kodu = 'YAG'");
    Run("insert into tblrevyansno (revno, yansitmano, kulamac) values ('R1', 'SET1', 'R')");
    Run("insert into tblsetnotar (revno) values ('R1')");
    Run("insert into tblbildeg (revno, eskibil, yenibil, yenimiktar, miktar_kat_sabit) values "
        "('R1', 'YAG', 'MUM', 1.5, 'K')");
    InStock("YAG", 4);
    const QDate before(2025, 12, 31), from(2026, 1, 1);
    // Four of YAG are left. 'Y' takes the old one if it covers everything, else the new one alone:
    // 10 * 1.5 = 15. 'B' uses the 4 up and covers the other 6 with 9 of MUM. 'H' goes by the day
    // and not by the stock. Kind 'Y' drops the factor of 1.5; kind 'I' brings nothing new, so from
    // that day on the list is empty.
    const struct {
        const char* policy;
        double quantity;
        QDate day;
        const char* expected;
        const char* kind = "";  // of the change
    } cases[] = {
        {"Y", 4, from, "YAG 4"},
        {"Y", 10, from, "MUM 15"},
        {"B", 10, from, "YAG 4, MUM 9"},
        {"K", 4, from, "YAG 4"},
        {"H", 10, before, "YAG 10"},
        {"H", 10, from, "MUM 15"},
        {"H", 10, from, "MUM 10", "Y"},  // as much as of the old one
        {"B", 10, before, "YAG 10", "I"},
        {"B", 10, from, "", "I"},
    };
    for (const auto& each : cases) {
        Run(Sql("update tblsetnotar set revizyon_politikasi_usk = %1", each.policy));
        Run(Sql("update tblbildeg set yenidurum = %1", each.kind));
        TDATReceteParam wanted = Wanted("POMPA", each.quantity);
        wanted.Tarih = each.day.startOfDay();
        Check(each.policy, Materials(wanted), each.expected);
    }
    Run("update tblbildeg set yenidurum = null");
    Run("update tblsetnotar set revizyon_politikasi_usk = 'K'");
    // 'K' does not turn to the new material: 4 were fine above, but 5 are more than what is left
    // and raise the warning.
    CHECK_RAISES(EKorvanWarning, Materials(Wanted("POMPA", 5)));

    // The new material has an alternative of its own, which takes its place beside the old one.
    Run("update tblsetnotar set revizyon_politikasi_usk = 'B'");
    Run("update tblbildeg set yenialternatif_politikasi_dat = 'C', yenioncelik = 5");
    Run("insert into tblstokurmalt (bilesenkodu, altkodu, oncelik, miktar, miktar_kat_sabit) values"
        " ('MUM', 'GRES', 1, 2, 'K')");
    // After the 4 of YAG, 6 are open: 9 of MUM, and by priority GRES in its place, twice as much,
    // 18.
    Check("an alternative of the new one", Materials(Wanted("POMPA", 10)), "YAG 4, GRES 18");
}

static void Costs()
{
    TReceteKalem line;
    line.Miktar = 4;
    line.MamulMiktari = 10;
    line.MamulFormulToplami = 2;
    line.SabitFireMiktari = 5;
    line.BirimSarfMaliyet = 3;
    line.PrepareSarfMiktar();
    // 4 / 2 for each of 10 products is 20. The fixed scrap of 5 comes on top in the balance, which
    // is negative because nothing is in stock.
    CHECK(line.SarfMiktari == 20 && line.GetCurrentBalance() == -25);
    line.PrepareMaliyet(0);
    CHECK(line.BirimMamulMaliyet == 7.5);  // (4 / 2 + 5 / 10) * 3
    line.FireMiktari = 1;
    line.PrepareSarfFireMiktar(true, false);
    CHECK(line.SarfFireMiktari == 0.25);

    line.Sinif = rsYariMamul;
    line.PrepareUretimMiktar(15, true, false);
    // Needed are 20 and the scrap of 5; with 15 there, 10 remain to be made. With 100 there it is
    // 0 and not a negative quantity.
    CHECK(line.UretimMiktari == 10);
    line.PrepareUretimMiktar(100, true, false);
    CHECK(line.UretimMiktari == 0);
}

// Shirts are sewn by one recipe, but XL takes more cloth. A set holds one of size M.
static void Sizes()
{
    Card("TAKIM", "E");
    Card("GOMLEK", "E", 2);
    Card("KUMAS");
    Line("GOMLEK", "KUMAS", 3);
    Line("TAKIM", "GOMLEK", 1, "hamyapkod = 'M'");
    Run("insert into tblesnstmas (stokkodu, yapkod, mamulmu, formul_toplami) values ('GOMLEK', 'XL', 'E', 1);"
        " insert into tblstokurm (mamul_kodu, mamyapkod, ham_kodu, miktar) values ('GOMLEK', 'XL', 'KUMAS', 2)");
    // Size M has no recipe and takes that of the product, 3 for 2 shirts, so 15. XL has its own,
    // with a total of its own: 2 for 1, so 20. TAKIM gets its M through hamyapkod.
    for (const auto& [product, size, expected] :
        {std::tuple("GOMLEK", "M", "KUMAS 15"), {"GOMLEK", "XL", "KUMAS 20"}, {"TAKIM", "", "KUMAS 15"}}) {
        TDATReceteParam wanted = Wanted(product, 10);
        wanted.PrmMamulYapKodu = size;
        Check(size, Materials(wanted), expected);
    }

    // What is defined for the product holds for the sizes that its recipe makes: linen, or another recipe altogether.
    Card("KETEN");
    // The policy is set on the line of XL as well, yet XL stays with KUMAS: the alternative is
    // defined for the product, and XL has its own recipe. For the others the 15 become 30 of
    // KETEN.
    Run("update tblstokurm set alternatif_politikasi_dat = 'C', oncelik = 2 where ham_kodu = 'KUMAS';"
        " insert into tblstokurmalt (mamulkodu, bilesenkodu, altkodu, oncelik, miktar, miktar_kat_sabit) values"
        " ('GOMLEK', 'KUMAS', 'KETEN', 1, 2, 'K')");
    const auto check = [](int recipe, const char* ofM, const char* ofXL) {
        for (const auto& [size, expected] : {std::pair("", ofM), {"M", ofM}, {"XL", ofXL}}) {
            TDATReceteParam wanted = Wanted("GOMLEK", 10);
            wanted.PrmMamulYapKodu = size;
            wanted.PrmAltRecNo = recipe;
            Check(size, Materials(wanted), expected);
        }
    };
    check(0, "KETEN 30", "KUMAS 20");
    Run("insert into tblaltrec (mamul_kodu, mamyapkod, alternatif_kodu, ham_kodu, miktar, opr_bil, stok_maliyet) values"
        " ('GOMLEK', null, 2, 'VIDA', 2, 'B', 'S'), ('GOMLEK', 'XL', 2, 'VIDA', 3, 'B', 'S')");
    check(2, "VIDA 10", "VIDA 30");
    // Nothing but the recipes in tblaltrec has been added since the first check, and that alone
    // brings KUMAS back in the usual recipe.
    check(0, "KUMAS 15", "KUMAS 20");  // who has other recipes needs no other materials
    Run("delete from tblaltrec");
}

// 500 lines in 5 levels.
static void RoundTrips()
{
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu) select 'U'||i, 'U'||i, 0 from generate_series(0, 500) "
        "i");
    Run("insert into tblesnstmas (stokkodu, mamulmu, otorec, formul_toplami) select 'U'||i, case when i < 5 then 'E' "
        "else 'H' end, case when i < 5 then 'E' else 'H' end, 1 from generate_series(0, 500) i");
    // Policy 'B' makes each line depend on balances, so these too have to be read for many stocks
    // at once.
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opr_bil, gec_flag, stok_maliyet,"
        " alternatif_politikasi_dat) select 'U'||(case when i < 5 then i - 1 else i % 5 end), 'U'||i, 1, 'B', 0, 'S',"
        " 'B' from generate_series(1, 500) i");
    const db::ServerCalls calls;
    const auto lines = TDatReceteGetir(Wanted("U0", 1)).ReceteListesiGetir();
    // Of the 500 lines, U1 to U4 are opened and not listed, which leaves 496.
    CHECK(lines.size() == 496);
    std::printf("%zu round trips\n", calls.texts.size());
    CHECK(calls.texts.size() <= 15);
}

// Levels has to come first, since later functions use its VIDA and SAC, and Revisions needs the
// pump that Alternatives leaves behind.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Levels();
    LoadedTree();
    AlternativeRecipe();
    WorkOrderRecipe();
    RecipeOfRevision();
    RecipeOfDay();
    Alternatives();
    Revisions();
    Costs();
    Sizes();
    RoundTrips();
    return failures;
}
