// A document that is not saved yet, as a page.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/engine/price_difference/price_dif.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/mail/html_page.h"

static QString PreviewAmount(double value) { return FormatAmount(value, {.decimals = 2, .fixed = true}); }

static void WritePreviewHeader(THTML& page, const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    const auto fact = [&](const QString& label, const QString& value) {
        if (!value.trimmed().isEmpty())
            page.Fact(label, value);
    };
    fact(Msg(1592, "Customer"), u.Cari.Kod + ' ' + u.Cari.Isim);
    fact(Msg(1142, "Document number"), u.FatIrs_No);
    fact(Msg(503, "Date"), DateText(u.Tarih));
    fact(Msg(518, "Salesperson"), u.Pla_Kodu);
    fact(Msg(3548, "Delivery customer"), u.TesCari.Kod + ' ' + u.TesCari.Isim);
    if (document.IsSiparis())
        fact(Msg(519, "Delivery date"), DateText(u.Siparis_Test));
    fact(Msg(1588, "Project code"), u.Proje_Kodu);
    fact(Msg(731, "Description"), u.Aciklama);
    if (u.Kod1 > ' ')
        fact(Msg(728, "Code 1"), u.Kod1);
    if (u.Kod2 > ' ')
        fact(Msg(729, "Code 2"), u.Kod2);
}

struct TPreviewCell {
    QString title, text;
    bool centred = true;
};

static std::vector<TPreviewCell> PreviewCells(const TGnlFat& document, const TGnlKalem& line)
{
    // clang-format off
    std::vector<TPreviewCell> cells{
        {Msg(500, "Stock code"), line.STra_KOD, false},
        {Msg(1575, "Stock name"), line.MALADI, false},
        {Msg(3129, "Variant code"), line.Yapkod, false},
        {Msg(3130, "Variant description"), line.YapAcik, false},
        {Msg(508, "Warehouse code"), QString::number(line.DEPO_KODU)},
        {Msg(666, "Receiving warehouse"), QString::number(line.Gir_Depo_Kodu)},
        {Msg(513, "Currency"), QString::number(line.STra_DOVTIP), false},
        {Msg(515, "Foreign price"), PreviewAmount(line.STra_DOVFIAT)},
        {Msg(501, "Quantity"), PreviewAmount(line.STra_GCMIK)},
        {Msg(511, "Free goods"), PreviewAmount(line.STra_MALFISK)},
        {Msg(505, "Gross price"), PreviewAmount(line.STra_BF)},
        {Msg(510, "Discount 1"), PreviewAmount(line.STra_SatIsk)},
        {Msg(512, "Discount 2"), PreviewAmount(line.STra_SatIsk2)},
        {Msg(961, "Amount"), PreviewAmount(document.FGnlKalemler.KalemTutar(line))},
        {Msg(519, "Delivery date"), DateText(line.STra_testar)}};
    // clang-format on
    if (!document.IsSiparis())
        cells.push_back({Msg(525, "Order number"), line.STra_SIPNUM});
    if (document.Prm.EK_ALAN == 'E')
        cells.push_back({Msg(1058, "Extra field"), line.Ekalan});
    if (NeededSession().State().ProjeUygulamasiVar == 'E')
        cells.push_back({Msg(1588, "Project code"), line.ProjeKodu});
    return cells;
}

static void WritePreviewLines(THTML& page, const TGnlFat& document)
{
    const QString whole = "style=\"white-space:pre; padding:0 4px\"";  // no amount is broken: the page scrolls
    page.Wrt(htTRow, hoStart);
    for (const TPreviewCell& cell : PreviewCells(document, {}))
        page.Element(htTHead, cell.title, whole);
    page.Wrt(htTRow, hoStop);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        page.Wrt(htTRow, hoStart);
        for (const TPreviewCell& cell : PreviewCells(document, *line))
            page.Element(htTCol, cell.text, cell.centred ? "Align=\"CENTER\" " + whole : whole);
        page.Wrt(htTRow, hoStop);
    }
}

static void WritePreviewTotals(THTML& page, const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    const auto unlessZero = [&](const QString& label, double amount) {
        if (amount != 0)
            page.Fact(label, PreviewAmount(amount));
    };
    unlessZero(Msg(1133, "Currency amount"), u.DovizTut);
    page.Fact(Msg(1128, "Gross total"), PreviewAmount(u.BrutTutar));
    unlessZero(Msg(821, "Line discounts"), u.Sat_IskT);
    unlessZero(Msg(511, "Free goods"), u.MFaz_IskT);
    for (int n = 1; n <= 3; n++)
        if (const TGenIsk& discount = u.Gen_Isk[n]; discount.Tutar != 0)
            page.Fact(
                InvoiceText(706 + 2 * n), " %" + PreviewAmount(discount.Oran) + " s " + PreviewAmount(discount.Tutar));
    page.Fact(Msg(1650, "VAT"), PreviewAmount(u.KDV));
    unlessZero(Msg(1642, "Extra cost 1"), u.Fat_AltM[1]);
    unlessZero(Msg(1643, "Extra cost 2"), u.Fat_AltM[2]);
    page.Fact(Msg(824, "Total"), PreviewAmount(u.GenelToplam));
}

QString PreviewPage(const TGnlFat& document)
{
    THTML page;
    page.NotForEPosta = true;
    page.InitPage(document.IsFatura() ? Msg(3547, "Price difference invoice")
            : document.IsSiparis()    ? Msg(3697, "Price difference order")
                                      : Msg(3696, "Price difference waybill"));
    page.Wrt(htCenter, hoStart);
    for (const auto write : {WritePreviewHeader, WritePreviewLines, WritePreviewTotals}) {
        page.OpenTable();
        write(page, document);
        page.Wrt(htTable, hoStop);
        page.Wrt(htLine, hoStart);
    }
    page.Wrt(htCenter, hoStop);
    page.DonePage();
    return page.GetHtmlText();
}
