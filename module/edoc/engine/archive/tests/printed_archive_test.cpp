// The company's own print design of an invoice says what the e-document is known by.
#include "module/edoc/engine/archive/outbox.h"
#include "module/edoc/engine/archive/tests/sold_by_archive.h"
#include "module/edoc/rules/routines/on_paper.h"
#include "module/reports/rules/print/print_object.h"
#include "module/reports/rules/print/stored_documents.h"

static QString Paper(const QString& number)
{
    const auto document = LoadForPrinting(afSFat, {number, "120101"});
    TFaturaBasimObj print(*document);
    print.StreamSupport = true;
    CHECK(print.Print());
    return print.HTMLContent;
}

static void Bears(const QString& paper, const QStringList& texts, const QStringList& others)
{
    for (const QString& text : texts)
        if (!paper.contains(text))
            std::printf("no \"%s\" in\n%s\n", qPrintable(text), qPrintable(paper)), failures++;
    for (const QString& text : others)
        if (paper.contains(text))
            std::printf("\"%s\" in\n%s\n", qPrintable(text), qPrintable(paper)), failures++;
}

static void OnItsWay()
{
    TSampleDocument waiting;
    waiting.First();
    waiting.Head("DMA000000000001", "120101");
    CHECK(waiting.Save() || waiting.Tell());
    Bears(Paper("DMA000000000001"), {"SATIŞ FATURASI", "E-BELGE GÖNDERİLMEDİ", "İrsaliye yerine geçer"}, {"ETTN"});

    const int key = SellByArchive("DMA000000000002");
    const QString ettn = Cells("select uuid from tblearsiv"), official = Cells("select gib_fatirs_no from tblearsiv");
    Bears(Paper("DMA000000000002"),
        {"E-ARŞİV FATURA", "Resmî Belge No | " + official, "\nBelge No | DMA000000000002", "ETTN: " + ettn},
        {"SATIŞ FATURASI", "GÖNDERİLMEDİ"});
    // The cards go on; the paper says what was sent.
    edoc::Run("update tblcasabit set cari_isim = 'YENİ ÜNVAN', cari_adres = 'Yeni Cadde 7' where cari_kod = '120101'");
    edoc::Run("update tblstsabit set stok_adi = 'Yeni ad'");
    edoc::Run("update tblsubeler set adres = 'Taşındık 3'");
    Bears(Paper("DMA000000000002"), {"ETTN: " + ettn}, {"YENİ ÜNVAN", "Yeni Cadde 7", "Yeni ad", "Taşındık 3"});
    edoc::Run("update tblearsiv set earsivid = null");
    Bears(Paper("DMA000000000002"), {"E-ARŞİV FATURA", "E-BELGE GÖNDERİLMEDİ", "YENİ ÜNVAN", "Yeni ad"}, {});
    edoc::Run("update tblearsiv set earsivid = uuid");
    CreateEArchiveCancellation(key);
    Bears(Paper("DMA000000000002"), {"E-ARŞİV FATURA", "İPTAL EDİLDİ", "ETTN: " + ettn}, {"GÖNDERİLMEDİ"});
}

static void SquareCodes()
{
    const auto expected = [](QString code, const UblNode& document) {
        return code.arg(document.text("IssueDate"), document.text("ID"), document.text("UUID")).replace('\'', '"');
    };
    const UblNode invoice = HandMadeInvoice(1), waybill = HandMadeWaybill(2);
    const QString
        ofInvoice =
            "{'vkntckn':'1234567890','avkntckn':'9876543217','senaryo':'TICARIFATURA','tip':'SATIS',"
            "'tarih':'%1','no':'%2','ettn':'%3','parabirimi':'TRY','malhizmettoplam':'1000.00',"
            "'kdvmatrah(20)':'1000.00','hesaplanankdv(20)':'200.00','vergidahil':'1200.00','odenecek':'1200.00'}",
        ofWaybill = "{'vkntckn':'1234567890','avkntckn':'9876543217','senaryo':'TEMELIRSALIYE','tip':'SEVK',"
                    "'tarih':'%1','no':'%2','ettn':'%3','sevktarihi':'','sevkzamani':'','tasiyicivkn':'',"
                    "'plaka':''}";
    CHECK_SAME(SquareCodeOf(invoice), expected(ofInvoice, invoice));
    CHECK_SAME(SquareCodeOf(waybill), expected(ofWaybill, waybill));
}

int main()
{
    const TTwoCompanies companies;
    OnItsWay();
    SquareCodes();
    return failures;
}
