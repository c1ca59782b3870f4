// Documents of every sort, written by the real save: the VAT summary adds them up as one does by hand, and the audits
// find nothing in them.
#include "module/core/format/dates.h"
#include "module/core/session/tests/as_program.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/engine/accounts/vat_summary.h"
#include "module/reports/screens/accounts/vat_summary_form.h"
#include "module/reports/screens/tests/report_run.h"
#include "platform/database/schema_files.h"

using TDocumentChange = std::function<void(TGnlFat&)>;

// The reference points into the document's own list, so a change through it changes the document.
// It needs at least one line, and after a deletion it names whichever line has moved to the front.
static TGnlKalem& FirstLine(TGnlFat& d) { return *d.FGnlKalemler.GetKalem(0); }

static void Withhold(TGnlFat& d)  // half of the VAT
{
    d.Prm.FAT_ALTM2_VARMI = 'E';
    d.Prm.FAT_ALTM2_TANIM = "TEVKİFAT";
    d.Prm.TevkifatOraniPay = 5;
    d.Prm.TevkifatOraniPayda = 10;
    // The totals come first, for the share is taken from the VAT they hold: 5/10 of 399 is 199.50.
    // A change that adds freight or discounts must therefore do so before it calls this.
    d.ToplamOlustur();
    d.Withholding.TevkifatOlustur(false);
}

// 1,000 less 10 % and 1,000, both at 20 %; 400 at 10 %; 5 % off all. Bases 1,805 and 380; VAT 361 and 38.
static QString Save(
    TAltFat kind, const QString& name, const TDocumentChange& change = [](TGnlFat&) {})
{
    // The counter runs through the whole program, so one name can be saved many times. The name is
    // cut or filled with zeros to 11 characters and the count takes 4: the first SALE is
    // SALE00000000001. Queries that look for a name have to find it within those 11.
    static int count = 0;
    const QString number = QString("%1%2").arg(name.leftJustified(11, '0', true)).arg(++count, 4, 10, QChar('0'));
    TSampleDocument d(kind);
    d.First(qPrintable(number));
    for (const TGnlKalemPtr& line : d.fat.FGnlKalemler.KlmList())
        line->STra_IAF = 50;  // what it cost, should it come back
    change(d.fat);
    d.fat.ToplamOlustur({.first = d.fat.Ust.Fat_AltM[2] == 0});  // a first calculation forgets what is withheld
    TFaturaDocNumber next(&d.errors);
    // The checks come before the posting, and a refusal by either is printed and counted. The
    // number is returned all the same, so the test goes on and later figures may fail in
    // consequence.
    if (!d.fat.HesapOncesiKontroller() || !d.fat.HesaplaraIsle(&next))
        std::printf("%s: ", qPrintable(number)), d.Tell(), failures++;
    return number;
}

static void Return(TGnlFat& d) { d.Ust.Tipi = ftIade; }
// main sets the VAT rate of freight to 20, so this adds 100 to the base at 20 % and 20 to the VAT:
// 399 becomes 419.
static void Freight(TGnlFat& d) { d.Ust.Fat_AltM[1] = 100; }

// On a piece of the first line, of which there are ten, 7; and 30 on the line. Both bear VAT: 100 more at 20 %.
static void SpecialTax(TGnlFat& d)
{
    FirstLine(d).OtvFlag = d.IsSatisTarafi() ? 1 : 2;
    FirstLine(d).Otvtut = 7;
}
static void TaxesUnderVat(TGnlFat& d) { SpecialTax(d), FirstLine(d).KalemDetay.GEKAPTutar = 30; }

// The rate lines, total and difference of the block that begins in this column.
static QStringList Block(IRaporBook& book, int first, int width)
{
    // The blocks stand side by side on the same rows, so a row is judged by the first cell of this
    // block alone; titles and rows where only a neighbour has something are passed over. Empty
    // cells keep their place, as in "Fark||383,00". Only the sheet that is selected is read.
    QStringList rows;
    for (int row = 1; row <= book.LastRow(); row++) {
        QStringList cells;
        for (int col = first; col < first + width; col++)
            cells += book.GetFormatedTextRC(row, col).trimmed();
        if (cells[0].contains('%') || cells[0] == u"Toplam" || cells[0] == u"Fark")
            rows += cells.join('|');
    }
    return rows;
}

// Whatever VAT is taken from, and whoever may deduct it: the summary says what the ledger does.
static void VatOfTheBooks()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // Both codes name one account under 391, so whatever is posted to it enters the sum below.
    // That sum has to come to 0, as all 399 of the VAT is claimed by nobody.
    const auto forExport = [](TGnlFat& d) {
        d.Ust.Tipi = ftIhracat;
        d.Ust.Exporttype = ftIhrKayit;
        d.Prm.TECTERKULLAN = true;
        d.Prm.TecTerKdvKodu = d.Prm.BorcluKdvKodu = "391-01-020";
    };
    const auto expense = [](TGnlFat& d) {  // 855 with 171 of VAT
        d.Prm.c_yedek1 = 'E';
        d.Prm.KKEGMASRAFORAN = 30;
        FirstLine(d).STra_KOD = "HIZ-01";
        FirstLine(d).StokMevzuat = 4;
        FirstLine(d).MuhasebeKodu = "600-01-001";
    };
    // The usual figures are 2,185 and 399. FROMGROSS takes VAT from the amounts before discounts:
    // 2,000 at 20 % and 400 at 10 % give 440. DEDUCTION has 100 less at 20 %, hence 2,085 and 379.
    struct {
        TAltFat kind;
        const char* name;
        TDocumentChange change;
        double base, vat, unclaimed;
    } const cases[]{
        {afSFat, "EXPORTED", forExport, 2185, 399, 399},
        {afAFat, "EXPORTED", forExport, 2185, 399, 399},
        {afAFat, "EXPENSE", expense, 2185, 399, 51.3},
        {afSFat, "FROMGROSS", [](TGnlFat& d) { d.Prm.KDVHARICBRUTNET = 'E'; }, 2400, 440, 0},
        {afSFat, "DEDUCTION", [](TGnlFat& d) { d.Ust.Fat_AltM[1] = -100; }, 2085, 379, 0},
    };
    for (const auto& c : cases) {
        const QString number = Save(c.kind, c.name, c.change);
        // The first group is taken unseen, which needs the document just saved to be the only one
        // of today. Within a group index 1 holds the sales and 0 the purchases.
        const TKdvOranlari found =
            ReadKdvIcmali({.Bas_Trh = Today(), .Bit_Trh = Today()}).groups.begin()->second[c.kind == afSFat];
        // Accounts that begin with 191 or 391 are summed for this one document, found by its
        // number within the key. The two sides carry opposite signs, so only the size is compared.
        const double posted = std::fabs(
            Value("select sum(tutar)::text from tblmuhagec where heskod ~ '^[13]91' and entegrefkey ~ '" + number + "'")
                .toDouble());
        if (std::fabs(double(found.total.base) - c.base) > 0.001 || std::fabs(double(found.total.vat) - c.vat) > 0.001
            || std::fabs(double(found.total.unclaimed) - c.unclaimed) > 0.001
            || std::fabs(posted - (c.vat - c.unclaimed)) > 0.001)
            std::printf("%s: base %g, VAT %g, of which nobody claims %g; posted %g\n", c.name, double(found.total.base),
                double(found.total.vat), double(found.total.unclaimed), posted),
                failures++;
        // Out of today's range, so that the next case is read alone. The same line closes the
        // other steps that read one day and expect exact totals.
        database.run("update tblfatuirs set tarih = '2001-01-01'");
    }
}

// Invoices of earlier versions get, when the program is updated, what a save would have written.
static void InvoicesOfBefore()
{
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    database.run(
        "create temp table saved as select sube_kodu, ftirsip, fatirs_no, cari_kodu, kdvoranlari from tblfatuirs");
    // With the column emptied, whatever the comparison finds afterwards can only come from the
    // script. The temporary table keeps what the saves had written.
    database.run("update tblfatuirs set kdvoranlari = null");
    RunAsProgram(QString::fromStdString(db::ReadSchemaFile(db::SchemaFolder() + "company/9_vat_by_rate.sql")));
    // What was saved with other settings than the company's is told in proportion.
    Expect("VAT of earlier invoices",
        "select string_agg(fatirs_no || ' ' || s.kdvoranlari || ' ' || coalesce(h.kdvoranlari, ''), ' ') from saved s"
        " join tblfatuirs h using (sube_kodu, ftirsip, fatirs_no, cari_kodu)"
        " where s.kdvoranlari::jsonb is distinct from h.kdvoranlari::jsonb and fatirs_no !~ "
        "'FREEVAT|TAXED|EXPORTED|FROMGROSS|EXPENSE'",
        "");
}

// Each step saves documents dated today, reads the summary for today and then moves them to 2001.
// A step that left its documents behind would spoil the totals of the next.
static void VatSummary()
{
    Save(afSFat, "SALE", Freight);
    Save(afSFat, "WITHHELD", Withhold);
    Save(afAFat, "BOUGHT");
    // A return among the purchase documents is goods that a customer brings back, so it lands in
    // the third block. GIVENBACK, a return among the sales documents, goes to the supplier and
    // lands in the fourth.
    Save(afAFat, "TAKENBACK", [](TGnlFat& d) { Return(d), Freight(d); });
    // Half off instead of 5 %: 1,900 becomes 950 and 400 becomes 200, with 190 and 20 of VAT.
    Save(afSFat, "GIVENBACK", [](TGnlFat& d) { Return(d), d.Ust.Gen_Isk[1].Oran = 50; });
    Save(afSIrs, "WAYBILL");
    Save(afSFat, "TYPED");
    // A document with this mark stays out of the summary, as a waybill does: neither TYPED nor
    // WAYBILL adds to the figures below.
    NeededSession().Connection().run("update tblfatuirs set update_kodu = 'Y' where fatirs_no ~ 'TYPED'");

    auto& form = OpenReport<TKDV_icmali>(26);
    form.chkTevkifatDetayli->SetChecked(true);
    // Both rounds must show the same figures, since all the documents belong to one branch.
    for (const bool cumulative : {false, true}) {
        form.chkAllSube->SetChecked(cumulative);
        // With the withholding shown, each of the four blocks takes five columns, so they begin at
        // 1, 6, 11 and 16. The last two of the sales block are what is withheld and what remains:
        // 76 - 19 = 57.
        IRaporBook& book = *RunReport(form).RaporBook;
        CHECK(book.PrintLandscape);  // 20 columns
        CHECK_ROWS(Block(book, 1, 3), "% 10|380,00|38,00", "% 20|1.805,00|361,00", "Toplam|2.185,00|399,00");
        // With the freight: 100 + 2 x 1,805.
        CHECK_ROWS(Block(book, 6, 5), "% 10|760,00|76,00|19,00|57,00", "% 20|3.710,00|742,00|180,50|561,50",
            "Toplam|4.470,00|818,00|199,50|618,50", "Fark||419,00||");
        // The freight of a return counts here, and only here.
        CHECK_ROWS(
            Block(book, 11, 3), "% 10|380,00|38,00", "% 20|1.905,00|381,00", "Toplam|2.285,00|419,00", "Fark||209,00");
        CHECK_ROWS(Block(book, 16, 3), "% 10|200,00|20,00", "% 20|950,00|190,00", "Toplam|1.150,00|210,00");
        CHECK(book.GetTextRC(1, 2) == form.Trh__1->Text() + " - " + form.Trh__2->Text());
        // The last line can be worked out from the others: 818 - 399 - 419 + 210 - 199.50 = 10.50.
        QStringList summary = ReportRows(*form.ActiveRaporForm(), {2, 3});
        CHECK_ROWS(summary.mid(summary.indexOf("KDV Toplamları|")), "KDV Toplamları|", "Alış KDV|399,00",
            "Satış KDV|818,00", "Satıştan İadeler|419,00", "Alıştan İadeler|210,00", "Tevkifat|199,50",
            "Ödenecek KDV|10,50");
        // The second sheet splits what is withheld by VAT rate and share. Only WITHHELD is in it:
        // half of 38 is 19, and half of 361 is 180.50.
        book.SetSheet(2);
        CHECK_ROWS(Block(book, 5, 4), "10%|5/10|380,00|19,00", "20%|5/10|1.805,00|180,50");
    }
    // SALE and TAKENBACK have 419 each, WITHHELD and BOUGHT 399 each and GIVENBACK 210, together
    // 1,846. Withholding takes nothing off the VAT of the invoice itself. No date is asked for, so
    // the query goes on counting documents that were moved to 2001.
    const char* ofInvoices = "select round(sum(kdv))::text from fatuirs where ftirsip < '3' and fatirs_no !~ 'TYPED'";
    Expect("the invoices", ofInvoices, "1846");

    // Purchases may take the special tax into their cost.
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // The setting is written to the database and then read again, because the save works with the
    // parameters the session holds.
    const auto taxInCost = [&](const char* on) {
        database.run("update tblafatuprm set c_yedek13 = $1", {std::string(on)});
        RefreshFatParams();
    };
    // Without the withholding a block is three columns wide, and the sales begin in column 4
    // instead of 6.
    form.chkTevkifatDetayli->SetChecked(false);
    database.run("update tblfatuirs set tarih = '2001-01-01'");
    // The setting may change where the tax is booked but not the VAT: under both values the base
    // at 20 % is 1,805 + 70 + 30 = 1,905.
    for (const char* inCost : {"H", "E"}) {
        taxInCost(inCost);
        Save(afSFat, "TAXED", TaxesUnderVat);
        Save(afAFat, "TAXED", TaxesUnderVat);
        IRaporBook& book = *RunReport(form).RaporBook;
        CHECK_ROWS(Block(book, 1, 3), "% 10|380,00|38,00", "% 20|1.905,00|381,00", "Toplam|2.285,00|419,00");
        CHECK_ROWS(Block(book, 4, 3), "% 10|380,00|38,00", "% 20|1.905,00|381,00", "Toplam|2.285,00|419,00");
        database.run("update tblfatuirs set tarih = '2001-01-01'");
    }
    taxInCost("H");
    // Four more invoices of 419 each: 1,846 + 1,676 = 3,522.
    Expect("the taxed invoices", ofInvoices, "3522");

    // A market's agent keeps 80 of what he owes for the goods, and owes their VAT.
    database.run("update tblfatuirs set tarih = '2001-01-01'");
    Save(afAFat, "MARKET", [](TGnlFat& d) {
        d.Prm.HALFATURASI = true;
        d.Ust.HalFaturasi = THalFatTip::ftHalKomisyon;
        for (const TGnlKalemPtr& line : d.FGnlKalemler.KlmList())
            line->KalemDetay.KunyeNo = QString("1234567890123456789");
        d.FatHalEkBilgiler.HKSKOMISYONTUTAR = 80;
        d.FatHalEkBilgiler.HKSKOMISYONKDVORAN = 20;
        d.FatHalEkBilgiler.HKSKOMISYONKDVTUTAR = 16;
        // The commission with its VAT, 80 + 16, is taken off what the invoice comes to.
        d.Ust.Fat_AltM[3] = -96;
    });
    // One purchase document fills both sides: the goods' 399 as purchase and the commission's 16
    // as sale, which leaves a difference of 383.
    IRaporBook& market = *RunReport(form).RaporBook;
    CHECK_ROWS(
        Block(market, 1, 3), "% 10|380,00|38,00", "% 20|1.805,00|361,00", "Toplam|2.185,00|399,00", "Fark||383,00");
    CHECK_ROWS(Block(market, 4, 3), "% 20|80,00|16,00", "Toplam|80,00|16,00");
    database.run("update tblfatuirs set tarih = '2001-01-01'");

    // Freight has 20 of VAT: withheld are two tenths by a code of its own, or half of it and of the goods' 399. Whether
    // the company withholds by the codes of the goods at another time does not matter.
    const TBasisClass& session = NeededSession();
    // A second session on the same state and login, with a copy of the company, that differs in
    // this one parameter. It counts only while a SessionScope puts it in force.
    TBasisClass byGoods(session.State(), std::make_shared<TG_VClass>(session.Company()),
        SpecialParams({{"FATURA/SATIRBAZITEVKIFAT", "KOD_1"}}), session.Login());
    database.run("update tblsfatuprm set fat_altm2_tanim = 'TEVKİFAT'");
    RefreshFatParams();
    // With the code only the freight's 20 is withheld from, at 2/10, which is 4. Without it half
    // of everything is: 209.50 of 419, of which 190.50 falls to the 381 at 20 %.
    for (const auto& [code, share, ofFreight, ofAll] :
        {std::tuple(QChar('N'), "2/10", 4.0, 4.0), {QChar(), "5/10", 190.5, 209.5}}) {
        Save(afSFat, "FREIGHT", [&](TGnlFat& d) { Freight(d), d.Ust.NakTevKod = code, Withhold(d); });
        // Declared after the save, so the document is written under the usual session and only
        // read under the other one. BYGOODS below does it the other way round.
        const SessionScope since(&byGoods);
        const TKdvIcmali sold = ReadKdvIcmali({.Bas_Trh = Today(), .Bit_Trh = Today()});
        const auto& shares = sold.withholding[1];
        CHECK(std::fabs(double(sold.groups.begin()->second[1].total.withheld) - ofAll) < 0.001);
        CHECK(shares.contains({20, share}) && std::fabs(double(shares.at({20, share}).withheld) - ofFreight) < 0.001);
        database.run("update tblfatuirs set tarih = '2001-01-01'");
    }
    // 300 lines more, for 100 less 5 %, and 15 of freight: half of 399 + 5,700 + 3. Many lines leave no more to
    // rounding than a few.
    Save(afSFat, "MANYLINES", [](TGnlFat& d) {
        for (int i = 0; i < 300; i++) {
            // A copy of the first line, so price and rate stay; with one piece and no discount of
            // its own it comes to 100. The lines have to be added before Withhold, which works
            // from the totals.
            TGnlKalem line = FirstLine(d);
            line.STra_GCMIK = 1;
            line.STra_SatIsk = 0;
            d.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        }
        d.Ust.Fat_AltM[1] = 15;
        Withhold(d);
    });
    const TKdvIcmali many = ReadKdvIcmali({.Bas_Trh = Today(), .Bit_Trh = Today()});
    CHECK(std::fabs(double(many.groups.begin()->second[1].total.withheld) - 3051) < 0.001);
    database.run("update tblfatuirs set tarih = '2001-01-01'");

    // Of the goods' 399, and of nothing else.
    {
        const SessionScope before(&byGoods);
        Save(afSFat, "BYGOODS", [&](TGnlFat& d) {
            Freight(d);
            for (const TGnlKalemPtr& line : d.FGnlKalemler.KlmList())
                line->TDKod2 = "N";
            Withhold(d);
        });
    }
    const TKdvIcmali sold = ReadKdvIcmali({.Bas_Trh = Today(), .Bit_Trh = Today()});
    // The code on each line gives 2/10 of the goods' 399, which is 79.80. The freight carries no
    // code here, so its 20 stays out and the 5/10 is not used.
    CHECK(std::fabs(double(sold.groups.begin()->second[1].total.withheld) - 79.8) < 0.001);
    database.run("update tblfatuirs set tarih = '2001-01-01'");

    // The lines' VAT is 360.962 and 37.996: half of the invoice's 398.96 is withheld, and not of 398.958.
    Save(afSFat, "KURUS", [](TGnlFat& d) { d.Ust.Gen_Isk[1].Oran = 5.01, Withhold(d); });
    const TKdvIcmali odd = ReadKdvIcmali({.Bas_Trh = Today(), .Bit_Trh = Today()});
    // The wrong order of rounding would give 199.479, only 0.001 away, so the tolerance has to be
    // finer than in the checks above.
    CHECK(std::fabs(double(odd.groups.begin()->second[1].total.withheld) - 199.48) < 0.0001);
    database.run("update tblfatuirs set tarih = '2001-01-01'");

    // 210.046 of VAT is 210.05, and half of that 105.03.
    Save(afSFat, "ONELINE", [](TGnlFat& d) {
        for (const int line : {2, 0})
            d.FGnlKalemler.KalemSil(line);
        TGnlKalem& line = FirstLine(d);
        line.STra_GCMIK = 1, line.STra_SatIsk = 0, line.STra_BF = line.Yed_Bf = 1050.23;
        d.Ust.Gen_Isk[1].Oran = 0;
        Withhold(d);
    });
    const TKdvIcmali single = ReadKdvIcmali({.Bas_Trh = Today(), .Bit_Trh = Today()});
    // Without the first rounding, half of 210.046 would be 105.023 and end as 105.02.
    CHECK(std::fabs(double(single.groups.begin()->second[1].total.withheld) - 105.03) < 0.0001);
    // ONELINE also gets the mark that TYPED has, so the counts made for the audits leave it out.
    database.run(
        "update tblfatuirs set tarih = '2001-01-01', update_kodu = case when fatirs_no like 'ONELINE%' then 'Y' "
        "else update_kodu end");

    VatOfTheBooks();

    // A book's sheet has no room for the blocks of that many projects.
    database.run(
        "insert into tblfatuirs (sube_kodu, ftirsip, fatirs_no, cari_kodu, tarih, tipi, kdv, proje_kodu, kdvoranlari)"
        " select 0, '1', 'P' || n, '120001', current_date, 2, 20, 'P' || 10000 + n,"
        " '[{\"oran\":20,\"matrah\":100,\"kdv\":20}]' from generate_series(1, 1500) n");
    form.PrjReh->chkproje->SetChecked(true);
    IRaporBook& book = *RunReport(form).RaporBook;
    int projects = 0;
    for (int sheet = 1; sheet <= book.NumSheets(); sheet++) {
        book.SetSheet(sheet);
        CHECK(book.LastRow() <= book.MaxRow);
        // Each project has exactly one such line, so the sum over the sheets shows that none is
        // lost or repeated where one sheet ends and the next begins.
        projects += int(Block(book, 4, 3).filter("% 20|100,00|20,00").size());
    }
    CHECK(projects == 1500 && book.NumSheets() == 2);
    form.PrjReh->chkproje->SetChecked(false);
    database.run("delete from tblfatuirs where proje_kodu like 'P1%'");
}

static void IncludeVat(TGnlFat& d) { d.Ust.KDV_Dahilmi = true; }
static void FreeGoodsWithVat(TGnlFat& d, char16_t ofPrice)  // 33 lira of it stand in the invoice's VAT
{
    IncludeVat(d);
    FirstLine(d).STra_MALFISK = 2;
    d.Prm.MAL_FAZLASI_ISKONTOSU = d.Prm.MAL_FAZLASI_KDVSI = 'E';
    d.Prm.MALFAZKDVSIBRUTNET = ofPrice;
}
static void PayCash(TGnlFat& d)
{
    d.Ust.Tipi = ftKapali;
    // Any cash desk will do; the lowest code is taken so that every run uses the same one.
    d.Ust.KasaKodu = Value("select min(ksmas_kod) from kasamas");
}
static void InDollars(TGnlFat& d)
{
    FirstLine(d).STra_DOVTIP = d.Ust.DovizTip = 1;
    // At 32 lira to the dollar this is the line's price of 100.
    FirstLine(d).STra_DOVFIAT = 3.125;
}

// Twenty variations for each of four kinds, then transfers between warehouses, and documents that
// arise from others or are saved twice. It runs under two sets of settings; the counter in Save
// keeps the numbers apart.
static void SaveEverySort()
{
    const std::pair<const char*, TDocumentChange> sorts[]{
        {"RETURN", Return},
        {"RECEIPT", [](TGnlFat& d) { d.Ust.Tipi = ftZIade; }},
        {"CASH", PayCash},
        {"CASHSHOWN", [](TGnlFat& d) { PayCash(d), d.Prm.KAPALIFATURACARI = 'E'; }},
        {"INCLUDED", IncludeVat},
        {"VATFIRST", [](TGnlFat& d) { IncludeVat(d), d.Prm.KDVDAHILONCEKDVDUSUL = 'E'; }},
        {"INCFREIGHT", [](TGnlFat& d) { IncludeVat(d), Freight(d); }},
        {"WITHHELD", [](TGnlFat& d) { Freight(d), Withhold(d); }},
        {"DOLLARS", InDollars},
        {"EXPORT", [](TGnlFat& d) { InDollars(d), d.Ust.Tipi = ftIhracat; }},
        {"FREEGOODS", [](TGnlFat& d) { FirstLine(d).STra_MALFISK = 2; }},
        {"FREEVATGROSS", [](TGnlFat& d) { FreeGoodsWithVat(d, 'B'); }},
        {"FREEVATNET", [](TGnlFat& d) { FreeGoodsWithVat(d, 'N'); }},
        {"PRICEONLY", [](TGnlFat& d) { FirstLine(d).STra_GCMIK = 0; }},
        {"NEGATIVE", [](TGnlFat& d) { FirstLine(d).STra_GCMIK = -2; }},
        {"MOREBACK",
            [](TGnlFat& d) {
                // A hundred pieces back at 90 outweigh the 1,400 of the other lines, so the total
                // is negative and the cash goes the other way.
                PayCash(d);
                FirstLine(d).STra_GCMIK = -100;
            }},
        {"OTV", SpecialTax},
        {"OTVINCL", [](TGnlFat& d) { SpecialTax(d), IncludeVat(d); }},
        {"ROUNDED", [](TGnlFat& d) { d.Prm.Yuvarlama = 10, d.Ust.Yuvarlama = -4; }},
        {"TRIAL", [](TGnlFat& d) { d.Ust.Kod2 = 'X'; }},
    };
    for (const TAltFat kind : {afSFat, afAFat, afSIrs, afAIrs})
        for (const auto& [name, change] : sorts)
            Save(kind, AltFatKod[kind] + QString(name), change);

    for (const TAltFat kind : {afDepo, afLokalDepo, afAmbarG, afAmbarC})
        Save(kind, "DEPOT", [](TGnlFat& d) {
            // Such slips have no customer and no general discount. Goods of an afLokalDepo slip go
            // to warehouse 2, which main adds beforehand; those of an afDepo slip go to warehouse
            // 1, with 1 as the second entry and exit code.
            d.Ust.Cari = {};
            d.Ust.Gen_Isk[1].Oran = 0;
            d.Ust.GirisCikisKod = {0, int16_t(d.FAltFat == afDepo)};
            for (const TGnlKalemPtr& line : d.FGnlKalemler.KlmList())
                line->Gir_Depo_Kodu = d.FAltFat == afLokalDepo ? 2 : d.FAltFat == afDepo;
        });

    TSampleDocument corrected, waybill(afSIrs);
    // The document is loaded, changed from 10 pieces to 11 and saved over itself, so the audits
    // also see postings that were replaced. Tell is reached only when the step before it fails,
    // and says why.
    CHECK(corrected.Load(qPrintable(Save(afSFat, "CORRECTED"))));
    FirstLine(corrected.fat).STra_GCMIK = 11;
    CHECK(corrected.Save() || corrected.Tell());

    CHECK(waybill.Load(qPrintable(Save(afSIrs, "INVOICED"))));
    TFaturaDocNumber next(&waybill.errors);
    // The count of documents, filled to 14 digits behind a letter, makes a new number of 15
    // characters. Y, Z and V keep the three ways of making an invoice apart.
    TGnlFatNo number = QString("Y%1").arg(Value("select count(*) from fatuirs"), 14, '0');
    CHECK(waybill.fat.Irs_Fat(number, afSFat, &next, Today(), Today(), false, 1) || waybill.Tell());

    TSampleDocument inParts(afSIrs), itsInvoice;  // 3 of 10 pieces and the other lines
    CHECK(inParts.Load(qPrintable(Save(afSIrs, "INPARTS"))));
    FirstLine(inParts.fat).STra_GCMIK = 3;
    TGnlFatNo slip, ofParts = QString("Z%1").arg(Value("select count(*) from fatuirs"), 14, '0');
    TXQuery q;
    CHECK(inParts.fat.IrsParcali_Fat(afSFat, ofParts, &next, Today(), slip, q) || inParts.Tell());
    // The invoice made of the parts is opened and saved once more, so it too has been through an
    // ordinary save.
    CHECK((itsInvoice.Load(qPrintable(QString(ofParts))) && itsInvoice.Save()) || itsInvoice.Tell());

    for (const bool supplierIsOwed : {true, false}) {  // customs are no debt to him
        TSampleDocument imported(afAIrs);
        CHECK(imported.Load(qPrintable(Save(afAIrs, supplierIsOwed ? "IMPORTED" : "IMPORTED2"))));
        double value = 0;
        for (const TGnlKalemPtr& line : imported.fat.FGnlKalemler.KlmList()) {
            line->STra_DOVTIP = 1;
            line->STra_DOVFIAT = line->STra_BF / 40;
            value += line->STra_BF * line->STra_GCMIK;
        }
        // The lines' value before discounts is 2,400 lira, or 60 in foreign money at 40. The first
        // amount is 500 of costs on 760-01-010; the sixth is the goods' value, which goes to an
        // account of its own when the supplier is not the one owed.
        imported.fat.Ust.Ithalat = {.Fob = value / 40,
            .TLFob = value,
            .Kur = 40,
            .Masraf = {{"760-01-010", "", "", "", "", supplierIsOwed ? "" : "381-01-001"}},
            .Tutar = {{500, 0, 0, 0, 0, value}}};
        imported.fat.Flagler += fgIthalat;
        if (!supplierIsOwed)
            imported.fat.Flagler += fgCariyeYazma;
        TGnlFatNo ofImport = QString("V%1").arg(Value("select count(*) from fatuirs"), 14, '0');
        CHECK(imported.fat.Irs_Fat(ofImport, afAFat, &next, Today(), Today(), false, 1) || imported.Tell());
    }
}

// Of goods that had been registered for export: nobody owes their VAT.
static void ReturnWithoutVat()
{
    // These codes are set only now, after SaveEverySort, and stay for the documents saved later
    // on. Without RefreshFatParams the saves below would still use the old ones.
    for (const char* parameters : {"tblsfatuprm", "tblafatuprm"})
        NeededSession().Connection().run(
            std::string("update ") + parameters + " set tecterkdvkodu='391-01-020', borclukdvkodu='391-01-010'");
    RefreshFatParams();
    for (const TAltFat kind : {afSFat, afAFat})
        Save(kind, "DEFERRED", [](TGnlFat& d) { Return(d), SetHeaderJson(d.Ust, kReturnsDeferredVat, true); });
}

static QStringList Findings(int program)
{
    // Programs 37 and 39 share one form but keep the text of a finding in different columns. An
    // empty list means that the audit has nothing to report.
    auto& form = OpenReport<TFaturaRap_OnSorguForm>(program);
    form.chk_subeler_dahil->SetChecked(true);
    return ReportRows(RunReport(form), {2, program == 37 ? 7 : 5});
}

static void Audits(TFatura_entegre& posting)
{
    SaveEverySort();
    InvoicesOfBefore();
    ReturnWithoutVat();
    for (const bool apart : {true, false}) {  // whatever was set since
        // Changed only in memory, and after the documents were saved: the audit must judge them by
        // what was posted, not by the setting of the moment.
        posting.SalesDiscountIntegration = posting.PurchaseDiscountIntegration = apart;
        CHECK_ROWS(Findings(37));
    }
    CHECK_ROWS(Findings(39));

    // Nothing passes for being unusual: each document is found when a row of its own is damaged.
    TKorvanBaseDbConnection& database = NeededSession().Connection();
    // The condition is joined to the rest by "and", so one that has an "or" in it would need
    // brackets.
    const auto all = [](const char* condition) {
        return Value(QString("select count(*) from fatana where update_kodu is distinct from 'Y' and ") + condition)
            .toInt();
    };
    // Each amount moves a kuruş away from zero, whichever side it is on; rows of 0 stay. Every
    // invoice is then off by the least possible sum, and all but the TRIAL ones, marked X, must be
    // reported.
    database.run("update tblmuhagec set tutar = tutar + sign(tutar) * 0.01");
    database.run("update tblmuhfis set tutar = tutar + 0.01");
    CHECK(Findings(37).size() == all("ftirsip < '3' and kod2 is distinct from 'X'"));
    // One price in each document is enough, for every document of the sample has a line of this
    // stock. This comes after the count for program 37, so that count rests on the ledger's damage
    // alone.
    database.run("update tblsthar set sthar_bf = sthar_bf + 0.75 where stok_kodu = 'STK-002'");
    CHECK(Findings(39).size() == all("ftirsip <= '9'"));
}

// A company that posts its discounts apart, and counts the VAT of its purchases as a cost.
static void AuditsUnderOtherSettings(TFatura_entegre& posting)
{
    NeededSession().Connection().run("update tblfatuirs set update_kodu = 'Y'");  // the damaged ones step aside
    NeededSession().Connection().run("update tblafatuprm set kdveklensin = 'E'");
    RefreshFatParams();
    posting.SalesDiscountIntegration = posting.PurchaseDiscountIntegration = true;
    // Every one of the seven discounts gets an account, so that none is posted to an empty code.
    for (int discount = 1; discount <= 7; discount++)
        posting.SalesDiscountAccCode[discount] = posting.PurchaseAccCode[discount] = "136-01-001";
    SaveEverySort();
    CHECK_ROWS(Findings(37));
    CHECK_ROWS(Findings(39));
}

int main()
{
    // Output is written line by line even into a pipe, so what was printed before a crash is not
    // lost. It has to be set before anything is printed.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const db::TestDatabase database;
    // This login only prepares the company. The tests use a second one, made after the parameters,
    // the warehouse and the branch are in place, so that it starts out with them.
    const auto first = LogIn({.user = "demo", .password = "demo"}, database.login());
    {
        const SessionScope settingUp(first.get());
        for (const char* table : {"tblsfatuprm", "tblafatuprm"})
            first->Connection().run(
                std::string("update ") + table + " set nakliye_kdv_orani = 20, fat_altm1_varmi = 'E'");
        first->Connection().run("update tblparam set gekapalishes = '360-01-001', gekapsatishes = '360-01-001',"
                                " kkegkdv = '600-01-001', kkegdetaykdv = '600-01-001', kkeggider = '600-01-001'");
        first->Connection().run("insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi, depo_kilitle, eksibakiye)"
                                " values (0, 2, 'İkinci', 'H', 'E') on conflict do nothing");
        AddBranch();
    }
    const auto session = LogIn({.user = "demo", .password = "demo"}, database.login());
    const SessionScope inForce(session.get());
    // The accounts are set in the session's own company and not in the database. The reference is
    // good as long as the session lives, and the copy that VatSummary makes of the company already
    // has them.
    TFatura_entegre& accounts = const_cast<TG_VClass&>(session->Company()).Ent_F;
    for (auto* costs : {&accounts.PurchaseCostCode, &accounts.PurchaseReturnCostCode, &accounts.SalesCostCode,
             &accounts.SalesReturnCostCode})
        (*costs)[1] = (*costs)[3] = "600-01-001", (*costs)[2] = "136-01-001";
    accounts.RoundingAccCode = accounts.RoundingCreditAccCode = "600-01-001";
    TOtv_entegre& special = const_cast<TG_VClass&>(session->Company()).Ent_O;
    special.SalesAcc = special.PurchaseAcc = "600-01-001";
    // The summary comes first because it expects exact totals for today, and SaveEverySort leaves
    // its documents there. The last step relies on Audits too: it sets the damaged documents aside
    // before it saves new ones.
    VatSummary();
    Audits(accounts);
    AuditsUnderOtherSettings(accounts);
    TFaturaMainForm::End(*session);
    return failures;
}
