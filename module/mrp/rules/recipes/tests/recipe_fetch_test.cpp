// Recipes and routings as planning and capacity see them, what customers configure, and changes of recipes.
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/mrp/rules/capacity/routing.h"
#include "module/mrp/rules/params/plants.h"
#include "module/mrp/rules/recipes/recipe_changes.h"
#include "module/mrp/rules/recipes/recipe_fetch.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/ui/controls/tree_view.h"

// Builds the recipe of one cupboard in a test database and compares what the engines make of it
// with texts written out by hand. The functions share that database and build on one another:
// Recipes writes DOLAP and its parts, Routes, Configured and Modes add to them, and Changes takes
// them apart. An engine loads recipes, routings or changes first and is then asked by key. Keys
// hold numbers from a TTextIds, so an engine and the keys given to it have to share one. Check
// counts what differs in failures, which main returns.
static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// Joins all cells, row after row, with a dash for null. The text does not show where a row ends,
// and no row at all gives an empty text.
static QString Answer(const QString& sql)
{
    const auto result = Database().run(sql.toStdString());
    QStringList cells;
    for (size_t row = 0; row < result->rows(); row++)
        for (size_t column = 0; column < result->columns().size(); column++)
            cells += QString::fromStdString(std::string(result->text(row, column).value_or("-")));
    return cells.join(' ');
}

static void Check(const char* name, const QString& found, const QString& expected)
{
    if (found != expected) {
        std::printf("%s: %s instead of %s\n", name, qPrintable(found), qPrintable(expected));
        failures++;
    }
}

// Keeps the engine's order and the quantity of each line as it stands. The list holds pointers,
// which are turned into text while the engine is still alive.
static QString PartsOf(const TCapacityReceteGetirEngine& engine, const TTextIds& ids, const TReceteKey& recipe)
{
    TCapacityReceteGetirEngine::TLineList lines;
    engine.ReceteGetir(lines, recipe);
    QStringList texts;
    for (const TCapacityReceteKalem* line : lines)
        texts += ids.Text(line->Ham_Kodu) + ' ' + QString::number(line->Miktar);
    return texts.join(", ");
}

// A cupboard has doors, which are made by themselves, and both need boards. Its doors have glass, on their own orders.
static void Recipes()
{
    Run("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, olcu_br1, olcu_br2) select code, code, 0, 'AD', 'KG'"
        " from unnest(array['DOLAP', 'KAPAK', 'CAM', 'TAHTA', 'KULP']) code");
    // KAPAK alone has otorec 'E'. TAHTA and KULP are no products (mamulmu 'H'), so they drop out
    // when raw materials are not asked for.
    Run("insert into tblesnstmas (stokkodu, mamulmu, otorec, formul_toplami, bilesenmi) values"
        " ('DOLAP', 'E', 'H', 1, 'H'), ('KAPAK', 'E', 'E', 1, 'E'), ('CAM', 'E', 'H', 1, 'E'),"
        " ('TAHTA', 'H', 'H', 1, 'E'), ('KULP', 'H', 'H', 1, 'E')");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opno, opr_bil, gec_flag, gec_son_durum) values"
        " ('DOLAP', 'KAPAK', 2, '0010', 'B', 0, 'E'), ('DOLAP', 'TAHTA', 5, '0020', 'B', 0, 'E'),"
        " ('KAPAK', 'CAM', 1, '0010', 'B', 0, 'E'), ('KAPAK', 'KULP', 1, '0020', 'B', 0, 'E'),"
        " ('CAM', 'DOLAP', 0.1, '0010', 'B', 0, 'E')");  // from broken ones: a loop
    // Alternative 3 of the cupboard asks for alternative 5 of its door, which is where the 7
    // boards of the expected text come from.
    Run("insert into tblaltrec (mamul_kodu, alternatif_kodu, ham_kodu, bilesen_alternatif_kodu, miktar, opno, opr_bil)"
        " values ('DOLAP', 3, 'KAPAK', 5, 1, '0010', 'B'), ('KAPAK', 5, 'TAHTA', 0, 7, '0010', 'B')");
    Run("insert into tblisemri (isemrino, stok_kodu, miktar, kapali) values ('IE1', 'DOLAP', 5, 'H')");
    // The order's own recipe says nothing of what a door needs, so CAM 1 and KULP 1 follow from
    // the door's usual recipe.
    Run("insert into tblisemrirec (isemrino, mamul_kodu, ham_kodu, miktar, opno, opr_bil, gec_flag) values"
        " ('IE1', 'DOLAP', 'KAPAK', 3, '0010', 'B', 0)");

    TTextIds ids;
    const TStockKey cupboard{ids.Of("DOLAP"), 0}, door{ids.Of("KAPAK"), 0};
    const TTextId order = ids.Of("IE1");
    const auto parts = [&](const TCapacityOptions& options, const TReceteKey& wanted) {
        TCapacityReceteGetirEngine engine(ids, options);
        engine.InitializeEngineForKarsilastirmaRaporu(
            {{cupboard}, {.product = cupboard, .AltRecNo = 3}, {.product = cupboard, .IsemriNo = order}});
        // The three are DOLAP, KAPAK and CAM, which have lines of their own. Their number stays
        // the same under each set of options below.
        CHECK(engine.IsInOrjinalReceteMamulleriList(door) && engine.MamSayisi() == 3);
        return PartsOf(engine, ids, wanted);
    };
    TCapacityOptions options;
    options.fReceteyeHammaddeGetir = options.fForAltRec = options.fForIsemriRec = true;
    TCapacityOptions deep = options;
    deep.fTumSeviyeler = true;
    Check("usual", parts(options, {cupboard}), "KAPAK 2, TAHTA 5");
    // Goes level by level: the lines of DOLAP, those of KAPAK, then that of CAM. It leads back to
    // DOLAP, which is listed but not opened again, or the walk would never end. Quantities are not
    // multiplied on the way: CAM stays 1 although two doors are needed.
    Check("all levels, once around", parts(deep, {cupboard}), "KAPAK 2, TAHTA 5, CAM 1, KULP 1, DOLAP 0.1");
    Check("alternative", parts(options, {.product = cupboard, .AltRecNo = 3}), "KAPAK 1, TAHTA 7");
    // An unknown alternative falls back on the usual recipe, while an unknown revision, two lines
    // below, gives nothing.
    Check("no such alternative", parts(options, {.product = cupboard, .AltRecNo = 4}), "KAPAK 2, TAHTA 5");
    Check("work order", parts(options, {.product = cupboard, .IsemriNo = order}), "KAPAK 3, CAM 1, KULP 1");
    Check("no such revision", parts(options, {.product = cupboard, .RevNo = ids.Of("R9")}), "");
    options.fReceteyeHammaddeGetir = false;
    Check("what is made", parts(options, {cupboard}), "KAPAK 2");
}

// Each machine with the seconds for one unit: two equal saws and a new one, a painter who makes 500 a day, one who has
// the goods for three days, and an assembly without machines.
static void Routes()
{
    // Two saws are told apart as copies 1 and 2; a machine with a makinesayisi of 0 or 1 gets copy
    // 0. LAZER takes part without a durum, ESKI with 'P' does not.
    Run("insert into tblmrpmakine (inckeyno, demir_kodu, istkodu, durum, makinetipi, makinesayisi, uretmiktari) values"
        " (901, 'TESTERE', 'KES', 'A', '1', 2, 0), (902, 'LAZER', 'KES', null, '1', 0, 0),"
        " (903, 'ESKI', 'KES', 'P', '1', 1, 0), (904, 'BOYACI', 'BOY', 'A', '3', 1, 500),"
        " (905, 'KAPLAMACI', 'KAP', 'A', '3', 1, 0)");
    // 'O' marks operations, as 'B' marks parts. FIKIR names no station and gets no step. MNT has
    // no machine, so its step carries the code of the station instead.
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, opno, opr_bil, istkodu, opmik, uretsure, setupsure, gec_flag,"
        " gec_son_durum) values ('DOLAP', 'KESME', '0030', 'O', 'KES', 4, 60, 300, 0, 'E'),"
        " ('DOLAP', 'BOYA', '0040', 'O', 'BOY', 1, 10, 0, 0, 'E'),"
        " ('DOLAP', 'KAPLAMA', '0050', 'O', 'KAP', 1, 259200, 0, 0, 'E'),"
        " ('DOLAP', 'FIKIR', '0060', 'O', null, 1, 10, 0, 0, 'E'),"
        " ('DOLAP', 'MONTAJ', '0070', 'O', 'MNT', 1, 90, 0, 0, 'E')");
    Run("insert into tblaltrec (mamul_kodu, alternatif_kodu, ham_kodu, opno, opr_bil, istkodu, opmik, uretsure) values"
        " ('DOLAP', 3, 'MONTAJ', '0010', 'O', 'MNT', 1, 45)");
    TTextIds ids;
    TRotalar routes(ids);
    const TStockKey cupboard{ids.Of("DOLAP"), 0}, red{cupboard.stock, ids.Of("KIRMIZI")}, handle{ids.Of("KULP"), 0};
    const auto text = [&](const TReceteKey& recipe) -> QString {
        const TRota* route = routes.RotaGetir(recipe);
        // Null means that the routing was not loaded. A product that was loaded but has no
        // operations gives an empty route, and the two must not look alike.
        if (!route)
            return "?";
        QStringList steps;
        for (const TRotaAdimi& step : *route) {
            QStringList machines;
            for (const TRotaOperasyonu& one : step)
                machines += QString("%1/%2 %3").arg(ids.Text(one.MakineKodu)).arg(one.Copy).arg(one.ProductionTimeUnit);
            steps += machines.join(", ");
        }
        return steps.join(" > ");
    };
    // A saw does 4 pieces in 60 seconds, 15 for one. The painter's time is a day divided by his
    // daily quantity, 86400 / 500 = 172.8, and not the 10 seconds of the operation. KAPLAMACI has
    // no such quantity, and his 259200 seconds (three days) come out as 1.
    const QString usual = "TESTERE/1 15, TESTERE/2 15, LAZER/0 15 > BOYACI/0 172.8 > KAPLAMACI/0 1 > MNT/0 90";
    routes.RotaBilgisiYukle({{cupboard}, {.product = cupboard, .AltRecNo = 3}, {handle}});
    Check("usual", text({cupboard}), usual);
    Check("alternative", text({.product = cupboard, .AltRecNo = 3}), "MNT/0 45");
    // Neither the order nor the variant was loaded or has operations of its own, so both keys find
    // the route of the product.
    Check("no work order's own", text({.product = cupboard, .IsemriNo = ids.Of("IE1")}), usual);
    Check("a variant's", text({red}), usual);
    Check("bought", text({handle}), "");
    Check("not read", text({{ids.Of("CAM"), 0}}), "?");
    const TRotaOperasyonu& saw = routes.RotaGetir({cupboard})->front().front();
    CHECK(saw.SetupTime == 300 && saw.ProductionQuantity == 4 && saw.ProductionTimeTotal == 60 && saw.MachineId == 901);

    // A plan goes back in time, on the machines that take part in it.
    TCapacityModel model;
    TRotalar ofModel(model.Ids);
    const TReceteKey inModel{{model.Ids.Of("DOLAP"), 0}};
    ofModel.RotaBilgisiYukle({inModel});
    model.AddCenter({.StationId = "MNT"});
    model.AddCenter({.MachineId = 901, .Copy = 2});
    const TRouting routing = RoutingOn(model, *ofModel.RotaGetir(inModel));
    // The last step comes first: routing[0] is the assembly and routing[3] the sawing. The second
    // saw is center 1 there; the first is not in the model but keeps its place and its 15 seconds,
    // with center -1.
    CHECK(routing.size() == 4 && routing[0][0].CapacityCenter == 0 && routing[3][1].CapacityCenter == 1);
    CHECK(routing[3][0].CapacityCenter == -1 && routing[3][0].ProductionTimeUnit == 15);

    TCapacityReceteGetirEngine engine(ids, {});
    TTreeView tree(nullptr);
    tree.Items.AddChild(&tree.Items.Add("x"), "DOLAP");
    engine.RotaGetirEkr(cupboard, tree);
    // Two nodes were there, and the four operations that have a station come below DOLAP.
    CHECK(tree.Items.Count() == 6 && tree.Items[5].Text() == "(MONTAJ,0070,MNT) " && tree.Items[5].Level() == 2);
    const db::ServerCalls calls;  // what is not there is asked once
    CHECK(engine.RotaGetir({handle}) && engine.RotaGetir({handle})->empty() && calls.texts.size() == 1);

    // The time for one unit is a division by opmik, so a zero has to be refused.
    Run("update tblstokurm set opmik = 0 where ham_kodu = 'KESME'");
    CHECK_RAISES(EKorvanWarning, TRotalar(ids).RotaBilgisiYukle({{cupboard}}));
    // Takes the operation with the zero away before later functions load DOLAP. MONTAJ stays in
    // tblaltrec, and Modes expects that it is not listed among the parts of alternative 3.
    Run("delete from tblstokurm where opr_bil = 'O' and mamul_kodu = 'DOLAP'");
}

// The customer wants other handles and two locks; another order, that is made no more, wanted no glass.
static void Configured()
{
    Run("insert into tblsipatra (inckeyno, fisno, stra_sipkont, stok_kodu, sthar_ftirsip, sube_kodu) values"
        " (990001, 'S1', 1, 'DOLAP', '6', 0), (990002, 'S2', 1, 'DOLAP', '6', 0)");
    Run("insert into tblconfigmas (configmas_id, baz_mamul_kodu) values (801, 'DOLAP'), (802, 'DOLAP')");
    // belge_id is the inckeyno of an order line, so S1 leads to configuration 801 and S2 to 802.
    Run("insert into tblconfigbelgeler (configmas_id, belge_id, belge_tipi) values (801, 990001, '6'),"
        " (802, 990002, '6')");
    // 'BIL' puts one part in place of another, 'EKP' adds one. The part replaced is eski_ham_kodu
    // where that is given, else ham_kodu: in DOLAP it is TAHTA that goes, not X.
    Run("insert into tblconfigtra (configmas_id, tip, mamul_kodu, ham_kodu, eski_ham_kodu, yeni_ham_kodu, yeni_miktar,"
        " ust_recete_id) values (801, 'BIL', 'KAPAK', 'KULP', null, 'PIRINC', 0, 0),"
        " (801, 'BIL', 'DOLAP', 'X', 'TAHTA', 'MESE', 0, 0), (801, 'EKP', 'KAPAK', null, null, 'KILIT', 2.5, 0),"
        " (802, 'BIL', 'KAPAK', 'CAM', null, 'TAHTA', 0, 0)");
    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar, sipno, sipkont) values ('2026-05-04', 'DOLAP', 3, 'S1', "
        "1)");
    Run("insert into tblisemri (isemrino, stok_kodu, kapali, teslim_tarihi, tepesipno, tepesipkont) values"
        " ('IE2', 'DOLAP', 'E', '2026-05-04', 'S2', 1)");
    TTextIds ids;
    const auto stock = [&](const char* code) { return TStockKey{ids.Of(code), 0}; };
    // The first date is for the plan, the second for the work orders. From 1 May on the plan has
    // the row of S1 and so brings 801. S2 hangs on IE2, which is closed, so 802 stays unknown.
    const TConfigReceteGetirEngine all(ids, QDate(2026, 5, 1), {}, DefaultPlant);
    const auto* handle = all.getChangeRecord(stock("KAPAK"), stock("KULP"), 801);
    const auto* board = all.getChangeRecord(stock("DOLAP"), stock("TAHTA"), 801);
    CHECK(handle && handle->YEN_HAM == stock("PIRINC") && board && board->YEN_HAM == stock("MESE"));
    CHECK(!all.getChangeRecord(stock("KAPAK"), stock("CAM"), 802));
    const auto& extra = all.getEkParcaList(stock("KAPAK"), 801);
    CHECK(extra.size() == 1 && extra[0].YEN_HAM == stock("KILIT") && extra[0].YeniMiktar == 2.5);
    CHECK(all.getEkParcaList(stock("DOLAP"), 801).empty());

    const TConfigReceteGetirEngine later(ids, QDate(2026, 5, 5), {}, DefaultPlant);
    CHECK(!later.getChangeRecord(stock("KAPAK"), stock("KULP"), 801));
    Run("update tblisemri set kapali = 'H' where isemrino = 'IE2'");
    // Without a date for the plan none of it is read, so 801 is unknown now. The reopened IE2, due
    // on 4 May, brings 802.
    const TConfigReceteGetirEngine open(ids, {}, QDate(2026, 5, 1), DefaultPlant);
    CHECK(open.getChangeRecord(stock("KAPAK"), stock("CAM"), 802));
    CHECK(!open.getChangeRecord(stock("KAPAK"), stock("KULP"), 801));
}

// Which recipes each way of loading knows of a product: its usual one, its alternative and that of its work order.
static void Modes()
{
    // This row asks for alternative 3. Loading for materials follows it; loading for capacity
    // keeps to the usual recipe.
    Run("insert into tblmrpplan (tarih, mamul_kodu, miktar, altrecno) values ('2026-05-04', 'DOLAP', 3, 3)");
    using TEngine = TCapacityReceteGetirEngine;
    TTextIds ids;
    const TReceteKey cupboard{{ids.Of("DOLAP"), 0}}, alternative{.product = cupboard.product, .AltRecNo = 3},
        ofOrder{.product = cupboard.product, .IsemriNo = ids.Of("IE1")};
    const char *const usual = "KAPAK 2, TAHTA 5", *const other = "KAPAK 1, TAHTA 7",
                      *const own = "KAPAK 3, CAM 1, KULP 1";
    // The three answers are for the usual recipe, alternative 3 and order IE1, in the order of the
    // loop below. A special recipe that was not loaded is answered by the usual one, and with
    // nothing loaded each answer is empty. InitializeEngineForIUP is given just the product and
    // still knows all three.
    const struct {
        const char* name;
        std::function<void(TEngine&)> load;
        const char* expected[3];
    } cases[] = {{"capacity of a plan", [](TEngine& e) { e.InitializeEngineForMrp(); }, {usual, usual, usual}},
        {"capacity of nothing", [](TEngine& e) { e.InitializeEngineForMps({}); }, {"", "", ""}},
        {"materials", [](TEngine& e) { e.InitializeEngineForMrpRecete(); }, {usual, other, own}},
        {"by demand", [&](TEngine& e) { e.InitializeEngineForDDMRP({cupboard}); }, {usual, usual, usual}},
        {"alternatives", [&](TEngine& e) { e.InitializeEngineForIsEmriRec({alternative}); }, {usual, other, usual}},
        {"work orders", [&](TEngine& e) { e.InitializeEngineForIsEmriParcalama({ofOrder}); }, {usual, usual, own}},
        {"machines", [&](TEngine& e) { e.InitializeEngineForIUP({cupboard}); }, {usual, other, own}}};
    TCapacityOptions options;
    options.fReceteyeHammaddeGetir = options.fForAltRec = options.fForIsemriRec = true;
    for (const auto& each : cases) {
        TEngine engine(ids, options);
        each.load(engine);
        const char* const* expected = each.expected;
        for (const TReceteKey& recipe : {cupboard, alternative, ofOrder})
            Check(each.name, PartsOf(engine, ids, recipe), *expected++);
    }

    const TStockKey red{cupboard.product.stock, ids.Of("KIRMIZI")};
    TEngine engine(ids, options);
    // KIRMIZI has no recipes of its own, so loading it has to bring those of the product, the
    // alternative included.
    engine.InitializeEngineForIUP({{red}});
    Check("machines for a variant", PartsOf(engine, ids, {.product = red, .AltRecNo = 3}), other);
}

// Gives the flags in the order of the columns, so "H H E H" is a stock that is no product but
// still a part. A dash is a flag that was never set.
static QString Marks(const char* stock)
{
    return Answer(Sql("select mamulmu, otorec, bilesenmi, eskibilesenmi from tblesnstmas where stokkodu = %1", stock));
}

// Finds the line in force, not a former one. No line gives 0, and so would several, because "12
// 13" is no number; a pair must therefore be unique. The table goes in as SqlPiece, being a name
// and not a value.
static int LineOf(const char* product, const char* part, const char* table = "tblstokurm")
{
    return Answer(Sql("select inckeyno from %3 where mamul_kodu = %1 and ham_kodu = %2 and coalesce(gec_flag, 0) = 0",
                      product, part, SqlPiece{table}))
        .toInt();
}

static void Changes()
{
    // Both of the door's lines stand in one operation, which had another handle before.
    Run("update tblstokurm set opno = '0010' where mamul_kodu = 'KAPAK'");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, opno, gec_flag) values ('KAPAK', 'ESKIKULP', '0010', 1)");
    ReceteKalemSil(LineOf("KAPAK", "KULP"));
    Check("used no more", Marks("KULP"), "H H H -");
    Check("keeps a line", Marks("KAPAK"), "E E E -");
    // CAM is left, and ESKIKULP stays with it as long as operation 0010 has a line in force. When
    // CAM goes as well, the former line goes too.
    CHECK(Answer("select count(*) from tblstokurm where mamul_kodu = 'KAPAK'") == "2");
    ReceteKalemSil(LineOf("KAPAK", "CAM"));
    // KAPAK still has alternative 5 in tblaltrec, but that does not make it a product. A work
    // order's recipe does count, as DOLAP shows below.
    Check("has no recipe, but is a part", Marks("KAPAK"), "H H E H");
    CHECK(Answer("select count(*) from tblstokurm where mamul_kodu = 'KAPAK'") == "0");
    CHECK_RAISES(EKorvanWarning, ReceteKalemSil(1234567));

    // A work order still makes cupboards of doors.
    ReceteSil("DOLAP", "");
    Check("a work order has it", Marks("DOLAP"), "E H E -");  // and the loop, as a part
    Check("a work order needs it", Marks("KAPAK"), "H H E H");
    Check("nobody needs it", Marks("TAHTA"), "H H H -");

    const int alternative = LineOf("KAPAK", "TAHTA", "tblaltrec");
    // Copies the alternative's line into the usual recipe, with its 7 boards. KAPAK becomes a
    // product again, but its otorec stays 'H'. A second copy is refused, as the line is there by
    // then.
    ReceteKalemleriKaydet({alternative});
    Check("the alternative's part", Marks("TAHTA"), "H H E -");
    Check("a product again", Marks("KAPAK"), "E H E H");
    CHECK(Answer("select miktar::int from tblstokurm where mamul_kodu = 'KAPAK' and ham_kodu = 'TAHTA'") == "7");
    CHECK_RAISES(EKorvanWarning, ReceteKalemleriKaydet({alternative}));

    // KG is the second unit on the card, so uret_olcu_br becomes 2.
    KaydetUstBilgiler({.MamKod = "KAPAK", .ReceteToplami = 12, .OtoRec = "E", .OlcuBr = "KG"});
    const QString header = "select uret_olcu_br, formul_toplami::int, otorec from tblesnstmas where stokkodu = 'KAPAK'";
    Check("header", Answer(header), "2 12 E");
    // A total of 0 and a unit that is not given both become 1, while otorec keeps its value.
    KaydetUstBilgiler({.MamKod = "KAPAK", .ReceteToplami = 0});
    Check("what is not given", Answer(header), "1 1 E");
    // Refused are a stock without a card, an unknown otorec, a unit in small letters where the
    // card has 'AD', and a variant that has no row.
    const TReceteUstBilgi refused[] = {{.MamKod = "YOK"}, {.MamKod = "KAPAK", .OtoRec = "X"},
        {.MamKod = "KAPAK", .OlcuBr = "ad"}, {.MamKod = "KAPAK", .MamYapKod = "V1"}};
    for (const TReceteUstBilgi& header : refused)
        CHECK_RAISES(EKorvanWarning, KaydetUstBilgiler(header));
}

// Each of two users takes the same part out of a recipe. Whoever comes second sees that nobody uses it any more.
static void TwoUsers()
{
    Run("insert into tblesnstmas (stokkodu, bilesenmi) values ('CIVI', 'E')");
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, opno, opr_bil, gec_flag) values ('M1', 'CIVI', '1', 'B', 0),"
        " ('M2', 'CIVI', '1', 'B', 0)");
    const int line = LineOf("M2", "CIVI");
    db::Transaction open(Database());
    // Stays uncommitted, so the other user has to wait for what this transaction holds.
    ReceteKalemSil(LineOf("M1", "CIVI"));
    TCoreThread other([&] { ReceteKalemSil(line); });
    // Counts the lock requests held up by this connection. The loop lasts until the other user is
    // stuck there, so that the two really overlap; Finished() ends it if he never has to wait.
    const char* const waiting = "select count(*) from pg_locks where not granted and"
                                " pg_backend_pid() = any(pg_blocking_pids(pid))";
    while (Answer(waiting) == "0" && !other.Finished()) {
    }
    // Has to come before Wait(), or each side would wait for the other.
    open.commit();
    other.Wait();
    // The second deletion must look for other uses after the commit. If it still saw the line of
    // M1, bilesenmi would stay 'E'.
    Check("two users", Marks("CIVI"), "- - H -");
}

// 500 lines in 5 levels, with their routings.
static void RoundTrips()
{
    Run("insert into tblesnstmas (stokkodu, mamulmu) select 'U'||i, case when i < 5 then 'E' else 'H' end"
        " from generate_series(0, 500) i");
    // U1 to U4 hang below one another under U0. The rest is spread by remainder: U7 goes into U2,
    // as 7 % 5 = 2.
    Run("insert into tblstokurm (mamul_kodu, ham_kodu, miktar, opr_bil, gec_flag)"
        " select 'U'||(case when i < 5 then i - 1 else i % 5 end), 'U'||i, 1, 'B', 0 from generate_series(1, 500) i");
    TTextIds ids;
    TCapacityOptions options;
    options.fReceteyeHammaddeGetir = options.fTumSeviyeler = true;
    TCapacityReceteGetirEngine engine(ids, options);
    const db::ServerCalls calls;
    engine.InitializeEngineForMps({{{ids.Of("U0"), 0}}});
    TCapacityReceteGetirEngine::TLineList lines;
    engine.ReceteGetir(lines, {{ids.Of("U0"), 0}});
    CHECK(lines.size() == 500);
    // Asks for 500 routings. Read one at a time, they alone would break the limit of 15.
    for (const TCapacityReceteKalem* line : lines)
        CHECK(engine.RotaGetir({line->Part()}));
    std::printf("%zu round trips\n", calls.texts.size());
    CHECK(calls.texts.size() <= 15);
}

// Modes has to run before Changes, which deletes the recipe of DOLAP. The locals end in reverse
// order: the scope before the session it points to, and that before the database.
int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    Recipes();
    Routes();
    Configured();
    Modes();
    Changes();
    TwoUsers();
    RoundTrips();
    return failures;
}
