// Documents on paper, read from their placed pages. With a folder as its argument it leaves PDF files there, to be
// looked at.
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/rules/print/document_fields.h"
#include "module/reports/rules/print/labels.h"
#include "module/reports/screens/print/bulk_print_form.h"
#include "platform/base/errors.h"
#include "platform/database/test_database.h"
#include "platform/printing/pdf.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/printer.h"
#include "platform/ui/questions.h"
#include "suite/designs/design.h"
#include <random>

static QString folder;

// Takes the place of the real printers and keeps the pages of every job, so that tests can read
// them as text. With `works` off a job is still kept, but reported as failed.
static struct TestPrinter : IPrinters {
    std::vector<TPages> jobs;
    bool works = true;
    QStringList Names() override { return {"Kâğıt"}; }
    bool Print(std::span<const TPage> pages, const QString&, int, const QString& title) override
    {
        if (!folder.isEmpty())
            WritePdf(pages, folder + '/' + title + ".pdf");
        // Copied, because the span only borrows the caller's pages.
        jobs.emplace_back(pages.begin(), pages.end());
        return works;
    }
} printer;

static void Run(const QString& sql) { Database().run(sql.toStdString()); }

// In the plain text the cells of a row are separated by " | ", so one expected string can check a
// label together with its amount.
static void ExpectOn(const TPage& page, const QStringList& texts)
{
    const QString all = page.PlainText();
    for (const QString& text : texts)
        if (!all.contains(text))
            std::printf("no \"%s\" in\n%s\n", qPrintable(text), qPrintable(all)), failures++;
}

static TPages Printed(TGnlFat& document)
{
    CHECK(BelgeYazdir(document, {}, -1, -1));
    return printer.jobs.back();
}

// Gives an empty string when nothing was raised, so a test that expects the beginning of a message
// fails then too.
static QString FaultOf(const std::function<void()>& work)
{
    try {
        work();
        return {};
    } catch (const EKorvanWarning& fault) {
        return fault.what();
    }
}

static void FirstInvoice()
{
    TSampleDocument d;
    d.First();
    d.fat.ToplamOlustur();
    // A document that is not stored yet can be printed, but the paper has to say so.
    ExpectOn(Printed(d.fat).at(0), {"KAYDEDİLMEMİŞ"});
    // The print above must not count in the log that is checked below.
    Run("delete from tbldznbasimlog");
    CHECK(d.Save());
    // The instalments of 584 and 2.000 make up the 2.584 to be paid; the second is due 30 days
    // after the first.
    Run("insert into tblfatuvade (sube_kodu, fkod, fatirsno, ckod, sirano, odemegunu, tutar) values"
        " (0, '1', 'A00000000000001', '120001', 1, 0, 584), (0, '1', 'A00000000000001', '120001', 2, 30, 2000)");
    const auto stored = LoadForPrinting(afSFat, {"A00000000000001", "120001"});
    // A printer that fails must raise a warning and, as the log shows later, leave no entry.
    printer.works = false;
    CHECK_RAISES(EKorvanWarning, BelgeYazdir(*stored, {}, -1, -1));
    printer.works = true;
    const TPages pages = Printed(*stored);
    CHECK(pages.size() == 1 && pages[0].Width == 210 && !pages[0].PlainText().contains("MEMİŞ"));
    // 2.400 less 100 is 2.300, and 5 % of that is 115, which leaves 2.185. VAT is 20 % of 1.805
    // and 10 % of 380, so 361 + 38 = 399, and 2.185 + 399 gives 2.584.
    ExpectOn(pages[0],
        {"SATIŞ FATURASI", "VKN: 1234567890", "Demo Müşteri A.Ş.", "VKN: 1111111111", "%10 | %20 | 1.000,00",
            "Brüt Toplam | 2.400,00", "Satır İskontosu | 100,00", "Genel İskonto %5 | 115,00", "Ara Toplam | 2.185,00",
            "%20 | 1.805,00 | 361,00", "%10 | 380,00 | 38,00", "Ödenecek Tutar (TL) | 2.584,00",
            "Yalnız İKİBİNBEŞYÜZSEKSENDÖRT TL", "Sayfa 1 / 1",
            "Garanti Bankası   IBAN: TR65 0006 2000 0000 0006 2900 01",
            QString("Vade %1: 584,00").arg(DateText(stored->Ust.Tarih)),
            QString("Vade %1: 2.000,00").arg(DateText(stored->Ust.Tarih.addDays(30)))});
    CHECK(!pages[0].PlainText().contains("Vade Tarihi"));  // it is due on several days
    // One entry for two attempts with the stored document: the failed one is missing, and the
    // print of the unsaved one was deleted above.
    Expect("log", "select string_agg(dizayntipi||anahtar, ',') from tbldznbasimlog",
        "1<YERKODU>0</YERKODU><TIP>1</TIP><NO>A00000000000001</NO><CARI>120001</CARI>");
    // What the goods cost is read where a design asks for it.
    Run("update tblstsabit set alis_fiat1 = 7 where stok_kodu = 'STK-001'");
    // The design asks for the cost by a format, which the field's function receives. The price was
    // changed after the document had been loaded, and the new one is expected.
    const TDesign costs = ReadDesign("D", "band line Kalemler\ntext \"{Kod} = {Maliyet:alis}\"");
    ExpectOn(LayOut(costs, DesignDataOf(*stored)).at(0), {"STK-001 = 7,0"});

    TUstBilgiler& u = stored->Ust;  // nine tenths of the VAT are withheld
    u.FatIrs_No = "Tevkifat";
    stored->Prm.FAT_ALTM2_TANIM = "TEVKİFAT";
    // VAT is 399, nine tenths of it are 359,10, and 2.584 less 359,10 leaves 2.224,90. The amounts
    // are set by hand, as the totals are not calculated again.
    u.Fat_AltM[2] = -359.10;
    u.GenelToplam = 2224.90;
    ExpectOn(
        Printed(*stored).at(0), {"Vergiler Dahil Toplam | 2.584,00", "TEVKİFAT 9/10 | -359,10", "(TL) | 2.224,90"});
    u.Tipi = ftIade;
    auto& back = stored->FGnlKalemler.GetKalem(0)->KalemDetay;
    back.IadeFaturaNo = QString("DMF000000000900");
    back.IadeFaturaTarihi = QDate(2026, 2, 5).startOfDay();
    ExpectOn(Printed(*stored).at(0), {"İade edilen fatura: DMF000000000900 05.02.2026"});
    // With -1 no single line is chosen, and the three labels arrive as three pages of one job.
    CHECK(PrintLineLabels(*stored, -1, TLabelOf::Line) && printer.jobs.back().size() == 3);
}

// Wherever the page ends, no line is lost, the sums follow each other, and the closing has a line above it.
static void ManyPages()
{
    // One document grows from 1 to 70 lines and is printed after each, so that the page break
    // meets many different positions.
    TSampleDocument d;
    d.Head("Uzun");
    for (int count = 1; count <= 70; count++) {
        d.Line("STK-001", 1, 1000);
        // The name is repeated one to three times in turn, which makes lines of different heights.
        d.fat.FGnlKalemler.SonKalem()->MALADI = QString("Paslanmaz çelik dirsek ").repeated(1 + count % 3);
        d.fat.ToplamOlustur();
        const TPages pages = Printed(d.fat);
        qsizetype lines = 0;
        // Every line costs 1.000, so the carried sum is the number of lines in thousands. `lines`
        // is read at the time of the call: at first it holds those of earlier pages, after the
        // adding also those of this page.
        const auto carried = [&] { return QString("Nakli Yekûn | %1.000,00").arg(lines); };
        for (size_t i = 0; i < pages.size(); i++) {
            const QString text = pages[i].PlainText();
            // Each page must have a line and the column headings. The sum from before stands on
            // all pages but the first.
            CHECK(text.contains("STK-001") && text.contains("Birim Fiyat") && text.contains(carried()) == (i > 0));
            lines += text.count("STK-001");
            // A page that is followed by another ends with the sum so far, the last one with the
            // amount to be paid.
            ExpectOn(pages[i],
                {QString("Sayfa %1 / %2").arg(i + 1).arg(pages.size()), i + 1 < pages.size() ? carried() : "Ödenecek"});
            // The foot must be the last thing on the page, below anything that was carried or
            // closed.
            CHECK(text.trimmed().section('\n', -1).contains("Sayfa"));
        }
        // No line may be lost or printed twice. The 70 lines must fill more than two pages, or
        // breaks would hardly be tested.
        CHECK(lines == count && (count < 70 || pages.size() > 2));
    }
}

static void EveryKind()
{
    // Counts through the kinds by their numbers, so those between the two ends are printed as
    // well.
    for (int kind = afSFat; kind <= afSatTeklif; kind++) {
        TSampleDocument d{TAltFat(kind)};
        d.Head(qPrintable(QString::number(kind)));
        d.Line("STK-002", 4, 250);
        d.fat.ToplamOlustur();
        // A day and time of its own, so that the delivery note cannot pass by printing another
        // date.
        d.fat.EIrsEkBilgiler.SEVKTAR = QDateTime({2019, 3, 1}, {14, 5});
        ExpectOn(Printed(d.fat).at(0),
            kind == afSIrs ? QStringList{"SEVK İRSALİYESİ", "Fiilî Sevk Tarihi", "01.03.2019 14:05", "Teslim Alan"}
                : kind == afDepo ? QStringList{"KARŞI TARAF"}
                                 : QStringList{"STK-002"});
    }
    // Goods that move between the company's own stores have no counterpart. With an empty record
    // and the walk-in code, the heading and the code must both be left out.
    TSampleDocument moved{afLokalDepo};
    moved.Head("852");
    moved.Line("STK-002", 1, 250);
    moved.fat.Ust.Cari = {};
    moved.fat.Ust.Cari.Kod = kWalkIn;
    const QString paper = Printed(moved.fat).at(0).PlainText();
    CHECK(paper.contains("LOKAL DEPO TRANSFERİ") && !paper.contains("KARŞI TARAF") && !paper.contains("Kodu:"));
    TSampleDocument used{afAmbarC};  // by the company itself
    used.Head("853");
    used.Line("STK-002", 1, 250);
    used.fat.Ust.Cari = {};
    // Only the code is set here; the paper is expected to show the name that belongs to it.
    used.fat.Ust.Cari.Kod = "OFIS";
    used.fat.Ust.CikisYeri = 'M';
    ExpectOn(Printed(used.fat).at(0), {"MASRAF\nOfis kullanımı\nKodu: OFIS"});
}

// A missing field gives NaN, and any sum that contains it is NaN as well. The comparison in
// PapersAddUp is written so that this counts as a failure.
static double NumberOf(const TDesignRow& row, const char* name)
{
    const auto field = std::ranges::find(row, name, &TDesignField::Name);
    return field == row.end() ? NAN : std::get<TDesignNumber>(field->Value).Value;
}

// Whatever is sold: who adds up the paper gets to what he is to pay.
static void PapersAddUp()
{
    // The fixed seed repeats the same documents in the next run, so the number in a failure
    // message can be looked into.
    std::mt19937 random(5);
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    for (int n = 0; n < 60; n++) {
        TSampleDocument d;
        d.Head("Toplam");
        TUstBilgiler& u = d.fat.Ust;
        u.KDV_Dahilmi = below(3) == 0;
        // On average two documents in three get H and one gets E.
        d.fat.Prm.MAL_FAZLASI_KDVSI = below(3) ? 'H' : 'E';
        for (int lines = 1 + below(8); lines > 0; lines--) {
            const char* const stocks[] = {"STK-001", "STK-002", "STK-003", "STK-004", "STK-005"};
            // Quantities run from 1,00 to 90,99 and prices from 2,00 to 2.001,99. The product of
            // two draws leaves at least half of the lines without a discount and gives the others
            // up to 39.
            d.Line(stocks[below(5)], (100 + below(9000)) / 100.0, (200 + below(200000)) / 100.0, below(2) * below(40));
            d.fat.FGnlKalemler.SonKalem()->STra_MALFISK = below(5) ? 0 : 1 + below(3);
        }
        u.Gen_Isk[1].Oran = below(2) * below(1500) / 100.0;
        // The first amount is added to the invoice and the second, being negative, is taken off;
        // often one of them or both are 0.
        u.Fat_AltM[1] = below(3) ? 0 : below(10000) / 100.0;
        u.Fat_AltM[2] = below(4) ? 0 : -below(10000) / 100.0;
        d.fat.ToplamOlustur();

        const TDesignData page = DesignDataOf(d.fat);
        const auto value = [&](const char* name) { return NumberOf(page.Values, name); };
        // A list that the data does not have adds nothing, so a document without such rows still
        // works out.
        const auto sum = [&](const char* list) {
            double all = 0;
            if (const auto rows = page.Lists.find(list); rows != page.Lists.end())
                for (const TDesignRow& row : rows->second)
                    all += NumberOf(row, "Tutar");
            return all;
        };
        // Each row compares what a reader adds up with what is printed, and the later ones go on
        // from the earlier results: lines, discounts, VAT, then the total with taxes and what is
        // left to pay. Where prices include VAT, the lines add up to SatirToplami instead of Brut.
        const std::tuple<const char*, double, double> sums[] = {
            {"lines", sum("Kalemler"), value(u.KDV_Dahilmi ? "SatirToplami" : "Brut")},
            {"discounts",
                value("Brut") - value("MalFazlasiIskontosu") - value("SatirIskontosu") - sum("GenelIskontolar"),
                value("AraToplam")},
            {"VAT", sum("Kdvler"), value("Kdv")},
            {"taxes and costs", value("AraToplam") + sum("EkMaliyetler") + value("Kdv") + value("Yuvarlama"),
                value("VergilerDahil")},
            {"payable", value("VergilerDahil") + sum("Kesintiler"), value("Odenecek")}};
        // The tolerance is half of the last printed decimal. `!(a < b)` is also true for NaN,
        // where `a >= b` would let it pass.
        for (const auto& [what, added, printed] : sums)
            if (!(std::abs(added - printed) < 0.005))
                std::printf("document %d, %s: %.2f, printed %.2f\n", n, what, added, printed), failures++;
    }
}

static void ForeignCurrency()
{
    TSampleDocument d;
    d.Head("Doviz");
    // 3 x 400 is 1.200, with 20 % VAT 1.440. The line's price of 10 USD stands for 400, which
    // makes the rate 40, and 1.440 / 40 gives 36 USD.
    d.Line("STK-001", 3, 400);
    d.fat.FGnlKalemler.SonKalem()->STra_DOVTIP = 1;
    d.fat.FGnlKalemler.SonKalem()->STra_DOVFIAT = 10;
    d.fat.ToplamOlustur();
    ExpectOn(Printed(d.fat).at(0), {"USD / 40,00", "(TL) | 1.440,00", "Döviz Tutarı (USD) | 36,00"});
}

static void Labels()
{
    TSampleDocument d;
    d.First();
    CHECK(d.Save());
    const auto stored = LoadForPrinting(afSFat, {"A00000000000001", "120001"});
    // No serial numbers are stored yet, so there is nothing to print and a warning must come.
    CHECK_RAISES(EKorvanWarning, PrintLineLabels(*stored, -1, TLabelOf::Serials));
    // Two serials for the second line, one of 1 piece and one of 3. They give two labels and not
    // four: the quantity is printed on the label.
    Run(QString(
        "insert into tblseritra (sube_kodu, stra_inc, seri_no, miktar) values (0, %1, 'Ş1', 1), (0, %1, 'Ş2', 3)")
            .arg(stored->FGnlKalemler.GetKalem(1)->IncKeyNo));
    CHECK(PrintLineLabels(*stored, -1, TLabelOf::Serials) && printer.jobs.back().size() == 2);
    ExpectOn(printer.jobs.back().at(1), {"STK-002  ·  3 AD", "Seri No: Ş2"});
    // Two barcodes belong to a size in unit 1, the third to unit 2 without a size.
    Run("insert into tblstokbar (barkod, stok_kodu, yapkod, i_yedek1) values ('8690000000050', 'STK-001', 'BYZ-M', 1),"
        " ('8690000000067', 'STK-001', 'SYH-L', 1), ('8690000000074', 'STK-001', null, 2)");
    TGnlKalem& line = *stored->FGnlKalemler.GetKalem(0);
    struct TSold {
        const char* size;
        uint8_t unit;
        const char* barcode;
    };
    // The barcode must fit both size and unit. Unit 0 is served by the barcode of unit 1. BYZ-M in
    // unit 2, or no size in unit 1, has no barcode of its own, and the stock code takes its place.
    for (const TSold& sold : {TSold{"SYH-L", 0, "8690000000067"}, {"BYZ-M", 1, "8690000000050"},
             {"", 2, "8690000000074"}, {"BYZ-M", 2, "STK-001"}, {"", 1, "STK-001"}}) {
        line.Yapkod = sold.size;
        line.Olcubr = sold.unit;
        const TDesignRow label = LabelData(*stored, 0, TLabelOf::Line).Lists["Etiketler"].at(0);
        const auto barcode = std::ranges::find(label, "Barkod", &TDesignField::Name);
        // Printed with size and unit, since a bare check would not tell which of the five went
        // wrong.
        if (const QString shown = std::get<QString>(barcode->Value); shown != sold.barcode) {
            std::printf("%s in unit %d is labelled %s\n", sold.size, sold.unit, qPrintable(shown));
            failures++;
        }
    }
    line.Yapkod = "BYZ-M";
    line.YapAcik = "Beyaz, Orta";
    CHECK(PrintLineLabels(*stored, 0, TLabelOf::Line));
    ExpectOn(printer.jobs.back().at(0), {"Beyaz, Orta"});
    Expect("labels lock nothing", "select count(*) from tbldznbasimlog", "0");
}

static void Language()
{
    // One field of each sort: text that HTML must escape, an empty one, a number, and a function
    // whose value depends on the format, 3 for fifo and otherwise 0.
    const TDesignData data{
        .Values = {{"A", QString("<ş>")}, {"Bos", QString()}, {"N", TDesignNumber{1234.5}},
            {"R", TDesignRead([](const QString& way) { return TDesignNumber{way == u"fifo" ? 3.0 : 0}; })}},
        .Lists = {{"L", {{{"X", QString("1")}}, {{"X", QString("2")}}}}}};
    const auto text = [&](const QString& source) {
        return LayOut(ReadDesign("D", "band head\n" + source), data).at(0).PlainText();
    };
    // In the first text the part with the empty Bos vanishes together with its dash. The second
    // prints nothing, as its one field is empty. In the third R gives 3 for fifo, but 0 in the
    // brackets, which drops them. The fourth makes a line for each row of L.
    const std::pair<const char*, const char*> good[] = {
        {R"(text "{A:upper}[ - {Bos}][ {N:1}]" # remark)", "<Ş> 1.234,5\n"}, {R"(text "Ad: {Bos}")", ""},
        {R"(text "{A} {R:fifo}[ {R}]")", "<ş> 3,00\n"}, {R"(text unless=Bos each=L "\"{X}\"")", "\"1\"\n\"2\"\n"}};
    for (const auto& [source, expected] : good)
        CHECK(text(source) == expected);
    for (const char* broken : {R"(text "{Yok}")", R"(text "[{A}")", "text \"open", "texxt", R"(row "a")", "space",
             "barcode ean13 9 9 \"1\"", "band line Yok"})
        CHECK(FaultOf([&] { text(broken); }).startsWith("D dizaynı, satır 2:"));
    CHECK(FillHtmlDesign("D", "{{A}}{{#L}}[{{X}}]{{/L}}{a:b}", data) == "&lt;ş&gt;[1][2]{a:b}");
    // The document's value has row -1 and level 1; the rows of L are counted from 0 and have level
    // 2.
    CHECK(EDocumentValues(ReadDesign("D", "value 1004 \"{N}\"\nvalue 7 each=L \"{X}\""), data)
        == "1004#-1#1#0#$1.234,50\n7#0#2#0#$1\n7#1#2#0#$2");
}

static void ChangedDesignSurvives()
{
    // Only the design of kind 2 is changed here. The update must replace the untouched one of kind
    // 1 and leave this one as it is.
    Run("update tbldizaynsabit set metin='own' where dizayntipi=2");
    for (const int module : {1, 2})
        Run(QString("call ship_design(%1, 'FATURA', '', 'new')").arg(module));
    Expect("designs", "select string_agg(metin, ' ' order by dizayntipi) from tbldizaynsabit where dznadi='FATURA'",
        "new own");
}

static void Bulk()
{
    for (const char* number : {"A00000000000001", "A00000000000002", "A00000000000003"}) {
        TSampleDocument d;
        d.First(number);
        CHECK(d.Save());
    }
    // The first document does not exist. Its failure is noted under its number, and the next one
    // is printed all the same.
    const TBulkPrintResult result = PrintStoredDocuments(
        {.Documents = {{"YOK", "120001"}, {"A00000000000002", "120001"}}});
    CHECK(result.Documents == 1 && result.Failures.size() == 1 && result.Failures[0].startsWith("YOK"));
    printer.jobs.clear();
    // The list holds the same document twice, and the callback stops after the first. Nothing may
    // have reached the printer, not even the document that was finished.
    CHECK(PrintStoredDocuments(
        {.Documents = {2, {"A00000000000001", "120001"}}, .GoOn = [](size_t done) {
             return done < 1;
         }}).Stopped);
    CHECK(printer.jobs.empty());
    // Prints another document while the bulk print is running. These pages must go out as jobs of
    // their own and not get among the collected ones.
    const auto printsMeanwhile = [](size_t) {
        return BelgeYazdir(*LoadForPrinting(afSFat, {"A00000000000003", "120001"}), {}, -1, -1);
    };
    CHECK(PrintStoredDocuments({.Documents = {2, {"A00000000000001", "120001"}}, .GoOn = printsMeanwhile}).Printed);
    // Two jobs from the callback, one for each document, and then the bulk job with its two pages.
    CHECK(printer.jobs.size() == 3 && printer.jobs.back().size() == 2);
    printer.works = false;
    const TBulkPrintResult jammed = PrintStoredDocuments({.Documents = {{"A00000000000001", "120001"}}});
    CHECK(!jammed.Printed && jammed.Failures.size() == 1);
    printer.works = true;
    printer.jobs.clear();

    Run("delete from tbldznbasimlog");
    // With a second design for invoices the user has to be asked, which brings up the first of the
    // two windows expected below.
    Run("call ship_design(1, 'IKINCI', '', '')");
    QStringList windows;
    // Stands in for the user: notes the title of each window, presses Yazdir where there is such a
    // button and Enter otherwise.
    const TPreparedAnswers answers({.Form =
                                        [&](TForm& shown) {
                                            windows += shown.Caption();
                                            if (auto* print = dynamic_cast<TControl*>(shown.FindComponent("Yazdir")))
                                                print->Click();
                                            else
                                                shown.Key(VK_RETURN);
                                            return true;
                                        },
        .Dialog = [](TCommonDialog&) { return mrOk; }});
    const ProgramScope program(1, 962);
    auto* form = TForm::New<TfrmFatTopBas>(nullptr);
    form->Show();
    // The number is the lower end of the range: of the three stored invoices the second and third
    // are printed, as two pages of one job.
    form->xBelge_no__1->SetText("A00000000000002");
    form->RaporBtn1->Click();
    CHECK(windows == QStringList({"Dizayn Rehberi", "Toplu Basım"}) && printer.jobs.size() == 1
        && printer.jobs.at(0).size() == 2);
    // A job with two documents still makes an entry for each of them.
    Expect("log", "select count(*) from tbldznbasimlog", "2");
    form->xBelgeTipi->SetItemIndex(4);  // orders have a view of their own
    form->RaporBtn1->Click();
    CHECK(form->Sonuc->Text() == "Kısıtlara uyan belge yok.");
    form->Free();
}

int main(int argc, char** argv)
{
    folder = argc > 1 ? argv[1] : "";
    // Set before the first test, so that all that is printed arrives at the test printer.
    Printers = &printer;
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    for (const auto& test : {FirstInvoice, ManyPages, EveryKind, PapersAddUp, ForeignCurrency, Labels, Language,
             ChangedDesignSurvives, Bulk}) {
        const db::TestCase undone(database);
        test();
    }
    // Opened before the second login, so FirstInvoice again finds the data as they were at the
    // start.
    const db::TestCase undone(database);
    const auto english = LogIn({.user = "demo", .password = "demo", .language = 1}, database.login());
    const SessionScope reading(english.get());
    FirstInvoice();  // the paper is the same for its customer, whatever language its writer reads
    return failures;
}
