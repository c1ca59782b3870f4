// Mixed parcels and assortments: typed, saved, corrected, copied and taken back.
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"

// Checks that a parcel line and the lines of its contents stay consistent in quantity, free
// quantity and price while a document is typed, saved, corrected, copied or given to another
// customer. Parcel adds a parcel to a document, Lines turns the document into one text, and Same
// compares that text with the expected one. main creates the stock KOLI and its recipe, and the
// tests then run in a fixed order because several of them change that recipe or delete a stock.
// Assortments runs afterwards in a session of its own with other settings.
static QString Lines(const TGnlFat& fat)
{
    // A line reads as code, quantity+free and price, with a dash before contents: "-STK-001 20+4
    // 12.5". Parcels keep their quantities in other fields than ordinary lines, so both pairs are
    // chosen by KoliStok.
    QStringList texts;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        texts += QString("%1%2 %3+%4 %5")
                     .arg(line->IsInParcel() ? "-" : "", line->STra_KOD)
                     .arg(line->KoliStok ? line->STra_GCMIK2 : line->STra_GCMIK)
                     .arg(line->KoliStok ? line->KKMalF : line->STra_MALFISK)
                     .arg(RoundToDecimals(line->STra_BF, 4));
    return texts.join(", ");
}

// A difference is printed and counted, and the test goes on, so later steps can still report.
static void Same(const char* step, const QString& found, const QString& expected)
{
    if (found != expected)
        std::printf("%s: %s\n  instead of %s\n", step, qPrintable(found), qPrintable(expected)), failures++;
}

// Adds one KOLI line and lets KarmaKoliIsle add its contents: three lines in all with the full
// recipe. A rate above zero makes the price a foreign one.
static void Parcel(TSampleDocument& d, double parcels, double free, double price, double dollar = 0)
{
    TGnlKalem line;
    CHECK(d.fat.KalemBulVeGetir("KOLI", 1, true, line, nullptr) && line.KoliStok);
    // The number of parcels goes into STra_GCMIK2; the parcel's own stock quantity is saved as 0,
    // because the contents are what moves.
    line.STra_GCMIK2 = parcels;
    line.KKMalF = free;
    line.STra_BF = line.Yed_Bf = price;
    if (dollar > 0)
        GivePrice(line, {price, 1}, dollar);
    line.DEPO_KODU = 1;
    // true enters a new parcel; the corrections further down pass false for one that is already
    // there.
    d.fat.Parcels.KarmaKoliIsle(line, true, afSSip);
}

// A lamp at a quarter of the price, two in each; the chairs cost the rest.
static void Parcels()
{
    TSampleDocument d;
    d.Head("A00000000000001");
    Parcel(d, 10, 2, 100);
    // Ten parcels and two free ones hold 20+4 lamps and 30+6 chairs. A quarter of 100 over two
    // lamps is 12.5, the other 75 over three chairs is 25.
    const QString typed = "KOLI 10+2 100, -STK-001 20+4 12.5, -STK-002 30+6 25";
    Same("typed", Lines(d.fat), typed);
    d.Line("STK-003", 1, 50);
    CHECK(d.Save() || d.Tell());
    // The parcel's row is marked with -1 and each content points to that row's key; the ordinary
    // line has neither. Free pieces are included in the stored quantity: 20+4 gives 24.
    Expect("rows",
        "select string_agg(concat_ws(' ',stok_kodu,trim_scale(sthar_gcmik),l_yedek9=-1,l_yedek9=(select inckeyno from "
        "sthar where stok_kodu='KOLI')),',' order by sira) from sthar",
        "KOLI 0 t f,STK-001 24 f t,STK-002 36 f t,STK-003 1 f f");
    Expect("fetched into another document, which gives its own free ones",
        "select trim_scale(sthar_gcmik)::text from hizlikalemtra where stok_kodu='KOLI'", "10");

    TSampleDocument read;
    CHECK(read.Load("A00000000000001"));
    Same("read", Lines(read.fat), typed + ", STK-003 1+0 50");
    // A copy, so the document still holds the old parcel when KarmaKoliIsle gets the new values.
    TGnlKalem line = *read.fat.FGnlKalemler.GetKalem(0);
    line.STra_GCMIK2 = 1;
    line.KKMalF = 0;
    line.STra_BF = line.Yed_Bf = 10;  // a third does not come out even
    read.fat.Parcels.KarmaKoliIsle(line, false, afSSip);
    // The contents are replaced where they stood, before STK-003, and the free pieces are gone.
    // 2.5 over two lamps is 1.25, 7.5 over three chairs is 2.5.
    Same("corrected", Lines(read.fat), "KOLI 1+0 10, -STK-001 2+0 1.25, -STK-002 3+0 2.5, STK-003 1+0 50");
    Parcel(read, 1, 0, 7);  // a second parcel of the same kind keeps its own contents
    // Four lines and a second parcel of three make seven; fewer would mean that the two parcels
    // were merged.
    CHECK(read.fat.FGnlKalemler.KalemAdedi() == 7 && (read.Save() || read.Tell()));
    CHECK(read.Load("A00000000000001"));
    // Index 0 is the first parcel, and its two contents go with it; the second parcel keeps its
    // own.
    read.fat.Parcels.KarmaKoliSil(0);
    Same("one taken out", Lines(read.fat), "STK-003 1+0 50, KOLI 1+0 7, -STK-001 2+0 0.875, -STK-002 3+0 1.75");
    CHECK(read.Save() || read.Tell());
    // 50 for the ordinary line and 7 for the parcel. The contents must not be added again.
    Expect("total", "select trim_scale(bruttutar)::text from fatuirs where fatirs_no='A00000000000001'", "57");

    TDocumentCopy copy{.number = "A00000000000002"};
    TSampleDocument copied;
    CHECK((read.Load("A00000000000001") && CopyDocument(read.fat, copy) && copied.Load("A00000000000002"))
        || read.Tell());
    Same("copied", Lines(copied.fat), Lines(read.fat));

    TSampleDocument order(afSSip);
    order.Head("A00000000000002");
    Parcel(order, 1, 0, 7);
    CHECK(order.Save() || order.Tell());
    // Order rows live in another table and need the same link from both contents to their parcel.
    Expect("in the parcel of an order",
        "select count(*) from sipatra where l_yedek9=(select inckeyno from sipatra where stok_kodu='KOLI')", "2");

    // A quarter of 10.01 dollars is 2.50 in whole cents, but 100.10 lira at 40.
    TSampleDocument dollars;
    dollars.Head("A00000000000003");
    Parcel(dollars, 1, 0, 10.01, 30);
    // Every line gets the new rate of 40, contents included, so their lira prices must still add
    // up to the parcel's.
    for (const TGnlKalemPtr& each : dollars.fat.FGnlKalemler.KlmList())
        CHECK(GiveRates(dollars.fat, *each, 1, [](int) { return 40; }));
    // 10.01 at 40 is 400.40. A quarter, 100.10, over two lamps gives 50.05; going through 2.50
    // dollars would give 50.
    Same("at another rate", Lines(dollars.fat), "KOLI 1+0 400.4, -STK-001 2+0 50.05, -STK-002 3+0 100.1");

    // From here on the recipe names a stock that does not exist. The tests that need STK-002 have
    // to run before this.
    NeededSession().Connection().run("delete from stsabit where stok_kodu='STK-002'");
    TSampleDocument missing;
    missing.Head("A00000000000003");
    try {
        Parcel(missing, 1, 0, 1);
        // Reached when no exception came, which is the failure here.
        failures++;
    } catch (const EAbort&) {
        // The message has to name the missing stock, and no line may remain, not even the parcel
        // that was begun.
        CHECK(missing.errors.HataMesajiGetir().startsWith("STK-002 ") && !missing.fat.FGnlKalemler.KalemAdedi());
    }
}

// A content with a price of its own, in a currency that is quoted for 100: they cost 27.10.
static void ContentInYen()
{
    // Leaves one content, since STK-002 has been deleted by then.
    NeededSession().Connection().run("delete from tblstokkoli where bilesenstok_kodu<>'STK-001'");
    NeededSession().Connection().run("update tblstokkoli set bilesenozelfiyat='H'");
    NeededSession().Connection().run("update tblstokfiat set fiyat1=1000,fiyatdoviztipi=3 where stokkodu='STK-001'");
    TSampleDocument d;
    d.fat.Prm.DOVIZ_TAKIP = 'E';
    d.Head("A00000000000004");
    // The parcel itself has no price, so what the content costs can come from its own price alone.
    Parcel(d, 1, 0, 0);
    // The first part, the parcel, is cut off. 1000 yen at 27.10 for 100 are 271.
    Same("in yen", Lines(d.fat).section(", ", 1), "-STK-001 2+0 271");
}

static void Assortments()
{
    TSampleDocument d;
    d.Head("A00000000000009");
    d.Line("STK-001", 1, 100);
    d.Line("STK-003", 1, 100);
    d.fat.Parcels.AsortiKalemIsle(*d.fat.FGnlKalemler.GetKalem(0), "YAZ", {}, 3, 40);
    // Captures the document by reference, so each call shows its present lines.
    const auto variants = [&] {
        QStringList texts;
        for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
            texts += line->STra_KOD + ' ' + line->Yapkod + ' ' + QString::number(line->STra_GCMIK);
        return texts.join(", ");
    };
    // Three sets of 1, 2 and 1 give 3, 6 and 3; the variant with quantity 0 gets no line. The
    // first variant takes the place of the original line and the others go to the end.
    Same("assortment", variants(), "STK-001 K-S 3, STK-003  1, STK-001 K-M 6, STK-001 M-S 3");
    // Index 2 is K-M, yet all three variants go, because they came from one assortment. The two
    // spaces in the result surround an empty variant code.
    d.fat.Parcels.AsortiKalemSil(2);
    Same("taken out", variants(), "STK-003  1");
}

// Prices, costs and VAT of what they hold are read for all parcels together.
static size_t StatementsToReprice(TAltFat kind, int parcels)
{
    TSampleDocument d(kind);
    d.Head("A00000000000009", kind == afAFat ? "320001" : "120001");
    for (int i = 0; i < parcels; i++)
        Parcel(d, 1, 0, 100);
    // Listening starts after the document is filled, so the statements for adding parcels are not
    // counted, but those of the two helpers below are.
    const db::ServerCalls heard;
    TParcelFitter fitter(d.fat);
    const TVatRates vat(d.fat);
    for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList()) {
        if (line->KoliStok) {
            // Fit needs the line as it was, so it is copied before the price changes.
            const TGnlKalem before = *line;
            line->STra_BF = line->Yed_Bf = 200;
            fitter.Fit(*line, before, true);
        }
        line->STra_KDV = vat.Usual(*line);
    }
    return heard.texts.size();
}

static void ManyParcels()
{
    Database().run("update tblstokkoli set oran=0");  // each bears what it is worth
    for (const TAltFat kind : {afSFat, afAFat}) {
        // Two parcels are measured first, then twelve. Reading per parcel would make the second
        // number grow; fewer statements are accepted.
        const size_t few = StatementsToReprice(kind, 2), many = StatementsToReprice(kind, 12);
        if (many > few)
            std::printf("kind %d: %zu statements for 12 parcels, %zu for two\n", kind, many, few), failures++;
    }
    // Puts back the shares of 25 and 75 from which Parcels derives its prices.
    Database().run("update tblstokkoli set oran=case bilesenstok_kodu when 'STK-001' then 25 else 75 end");
}

// Ten parcels and what they hold are of one group, whose ten pieces earn a free one, and 1,000 lira 3 %.
static void EarnTogether()
{
    for (const char* setting :
        {"delete from tblstokkoli where bilesenstok_kodu <> 'STK-001'", "update tblstokkoli set oran = 100",
            "update tblstsabit set kod_5 = 'OFIS' where stok_kodu in ('KOLI', 'STK-001')",
            "update tblkosdetay set islemtipi = 'G', hangiisk = 1 where kosul_kod = 'OFISGRP'",
            "update tblcasabit set dovizlimi = 'H', doviz_tipi = 0, iskonto_orani = 0, kosulkodu = 'OFISGRP'"
            " where cari_kod = '120002'",
            "update tblsfatuprm set c_yedek16 = 'E', mal_fazlasi_iskonto = 'E', kosgrupuygulamayeri = '3'"})
        Database().run(setting);
    // Needed after the changes above, so that the document is priced by the new settings.
    RefreshFatParams();
    TGnlFatNo number = "G00000000000001";
    TCariKodu customer = "120002";
    TSampleDocument d, read;
    d.Head("G00000000000001");
    Parcel(d, 10, 0, 120);
    // The document is saved for the usual customer and then given to 120002, so the terms must be
    // applied by the change itself and not while typing.
    CHECK(
        (d.Save() && d.fat.KodNumaraDegistir(nullptr, 1, number, customer, {}, false, false, false, true)) || d.Tell());
    CHECK(read.Load("G00000000000001"));
    Same("together", Lines(read.fat), "KOLI 10+0 120, -STK-001 20+0 60, STK-003 0+1 80");
    // 1,200 less 3 % is 1,164, and with 20 % VAT 1,396.80. The contents add nothing, and neither
    // does the free piece.
    CHECK(read.fat.Ust.GenelToplam == 1396.8);
}

// One of three chairs was missing, which somebody has corrected. The others cost what they did, whoever gets them.
static void MissingChair()
{
    TSampleDocument d;
    d.Head("A00000000000077");
    Parcel(d, 1, 0, 1000);
    // Index 2 is the chairs, after the parcel and the lamps. Their quantity goes from three to two
    // while the price of 250 stays.
    d.fat.FGnlKalemler.GetKalem(2)->STra_GCMIK = 2;
    CHECK(d.Save() || d.Tell());
    TSampleDocument read;
    TKeyChange change{.customer = "120002"};
    CHECK((read.Load("A00000000000077") && ChangeDocumentKey(read.fat, change)) || read.Tell());
    // A new customer must not lead to a refill from the recipe, which would bring the third chair
    // back or spread 750 over two.
    Expect("two chairs",
        "select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), trim_scale(sthar_bf)), ', ' order by "
        "sira)"
        " from sthar where fisno = 'A00000000000077'",
        "KOLI 0 1000, STK-001 2 125, STK-002 2 250");
    TGnlKalem two = *read.fat.FGnlKalemler.GetKalem(0);
    two.STra_GCMIK2 = 2;
    read.fat.Parcels.KarmaKoliIsle(two, false, afSSip);
    // Two parcels double what the line really held, so there are four chairs and not the six of
    // the recipe.
    Same("two boxes of them", Lines(read.fat), "KOLI 2+0 1000, -STK-001 4+0 125, -STK-002 4+0 250");
    // Parcels reads the movement table without naming a document, so rows left here would change
    // its results.
    Database().run("delete from tblsthar; delete from tblfatuirs; delete from tblcahar; delete from tblfatuno");
}

int main()
{
    const db::TestDatabase database;
    const db::TestCase nothingStays(database);
    // The setting is changed through a first login and the session returned comes from a second
    // one, which therefore starts with the new value.
    const auto open = [&](const char* change) {
        const auto before = LogIn({"demo", "demo"}, database.login());
        before->Connection().run(change);
        return LogIn({"demo", "demo"}, database.login());
    };
    {
        const auto session = open("update tblparam set karma_koli='E'");
        const SessionScope inForce(session.get());
        const ProgramScope invoices(1, 1);
        TKorvanBaseDbConnection& tables = session->Connection();
        // KOLI is made as a copy of the lamp's rows in both tables; the temporary table is dropped
        // each time because its name is used again.
        for (const char* table : {"tblstsabit", "tblstsabitek"}) {
            const std::string name = table;
            tables.run("create temp table c as select * from " + name + " where stok_kodu='STK-001'");
            tables.run(
                name == "tblstsabit" ? "update c set stok_kodu='KOLI', b_yedek7=1" : "update c set stok_kodu='KOLI'");
            tables.run("insert into " + name + " select * from c");
            tables.run("drop table c");
        }
        // One parcel holds two lamps for 25 % and three chairs for 75 %. The third row is marked
        // by bilgiamacli and must not appear among the contents.
        tables.run(
            "insert into tblstokkoli (kolistok_kodu,bilesenstok_kodu,miktar,oran,bilesenozelfiyat,bilgiamacli) values"
            " ('KOLI','STK-001',2,25,'E',null),('KOLI','STK-002',3,75,'E',null),('KOLI','STK-0012',1,0,null,'E')");
        // MissingChair and ManyParcels need STK-002, which Parcels deletes at its end; the last
        // two reduce the recipe to the lamp.
        MissingChair();
        ManyParcels();
        Parcels();
        EarnTogether();
        ContentInYen();
    }
    const auto session = open("update tblstokparam set esnekyap='E'");
    const SessionScope inForce(session.get());
    const ProgramScope invoices(1, 1);
    WriteSetting("FATURA", "ASORTISAHA", "1");
    // The quantities per set are 1, 2, 0 and 1; the zero tests that such a variant is left out.
    session->Connection().run(
        "insert into tblstokasortiyapkod "
        "(stok_kodu,asortikod,aozkod,aozdegerkod,bozkod,bozdegerkod,asorti_miktar,yapkod) values "
        "('STK-001','YAZ','RENK','K','BEDEN','1',1,'K-S'),"
        "('STK-001','YAZ','RENK','K','BEDEN','2',2,'K-M'),('STK-001','YAZ','RENK','K','BEDEN','3'"
        ",0,'K-L'),('STK-001','YAZ','RENK','M','BEDEN','1',1,'M-S')");
    Assortments();
    return failures;
}
