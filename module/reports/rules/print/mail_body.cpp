/*
 * Builds the HTML of a mail from one trade document: the facts of its header, a table of its lines
 * and a table of its totals. StandardMailBody owns the page and hands it to the writers in that
 * order, so the order of the calls is the order on the screen. MailCellsOf decides about the
 * columns for the headings as well as for the rows, which keeps the two in step. The amounts of
 * the header record are shown as they stand, so the totals must have been calculated before.
 */
#include "module/reports/rules/print/mail_body.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/mail/html_page.h"

namespace {
QString MailAmount(double value) { return FormatNDSValue(value, 2); }

// The customer, number, date and due date get their rows in any case; optional facts leave no
// empty row behind.
void WriteMailHeader(THTML& page, const TUstBilgiler& u)
{
    // A value of blanks alone counts as empty. The value itself is written untrimmed.
    const auto unlessEmpty = [&](const QString& label, const QString& value) {
        if (!value.trimmed().isEmpty())
            page.Fact(label, value);
    };
    // A null letter turned into a string would be one character long and not blank, so unlessEmpty
    // would write a row for it. An empty string prevents that.
    const auto code = [](QChar letter) { return letter.isNull() ? QString() : QString(letter); };
    page.OpenTable();
    page.Fact(Msg(1592, "Customer"), u.Cari.Kod + ' ' + u.Cari.Isim);
    page.Fact(Msg(1142, "Document number"), u.FatIrs_No);
    page.Fact(Msg(503, "Date"), DateText(u.Tarih));
    unlessEmpty(Msg(518, "Salesperson"), u.Pla_Kodu);
    if (!u.TesCari.Kod.isEmpty())
        page.Fact("Teslim Cari Bilgileri", u.TesCari.Kod + ' ' + u.TesCari.Isim);
    if (IsOrder(u.FtIrSip))
        page.Fact(Msg(519, "Delivery date"), DateText(u.Siparis_Test));
    unlessEmpty(Msg(1588, "Project code"), u.Proje_Kodu);
    page.Fact(Msg(926, "Due date"), DateText(u.OdemeTarihi));
    unlessEmpty(Msg(731, "Description"), u.Aciklama);
    unlessEmpty(Msg(728, "Code 1"), code(u.Kod1));
    unlessEmpty(Msg(729, "Code 2"), code(u.Kod2));
    page.Wrt(htTable, hoStop);
}

// One cell of a row together with the heading of its column. The heading is kept as a message
// number and becomes text in WriteMailLines.
struct MailCell {
    bool shown;
    int title;  // message
    QString text;
    bool centred = true;
    // Follows the heading, as the number of the line note does.
    QString titleEnd{};
};

// With a value outside 1 to 10 the mail has no column for a note.
static const TSpecialParam lineNoteInMail{"FATURA", "EPOSTASATIRACIKLAMA", 44212,
    "Number (1 to 10) of the line note that mails of a document show.", TSpecialParam::Whole};

// Gives the cells of a line in the order of the columns. Whether a cell is shown must depend on
// the document, the session and the parameters, never on the line: the headings are made with an
// empty line, and a condition on the line would shift the rows against them.
std::vector<MailCell> MailCellsOf(const TGnlFat& document, const TGnlKalem& line)
{
    const PARAM& prm = document.Prm;
    const bool variants = NeededSession().Company().EsnekYap;
    // The number of discount columns. With 'E' and a KADEMELI of 3 the columns 510, 512 and 3659
    // appear; with 'E' and 0 there is still the first; without 'E' there are none.
    const int discounts = prm.MAL_BAZI_ISKONTOSU == 'E' ? std::max<int>(1, prm.KADEMELI) : 0;
    const int note = lineNoteInMail.Value().toInt();
    const bool noted = note >= 1 && note <= 10;
    // Every cell is worked out, also those that are dropped below, so each expression must be
    // valid for hidden columns too. A note number of 25 therefore reads note 1, and its cell goes
    // away because noted is false. Column 525 relies on the order of the TAltFat values up to
    // afAIrs.
    std::vector<MailCell> cells{
        {true, 500, line.STra_KOD, false},
        {true, 1575, line.MALADI, false},
        {variants, 3129, line.Yapkod, false},
        {variants, 3130, line.YapAcik, false},
        {true, 508, QString::number(line.DEPO_KODU)},
        {true, 666, QString::number(line.Gir_Depo_Kodu)},
        {true, 513, QString::number(line.STra_DOVTIP), false},
        {true, 515, MailAmount(ForeignPriceOf(document, line))},
        {true, 501, MailAmount(line.STra_GCMIK)},
        {prm.MAL_FAZLASI_ISKONTOSU == 'E', 511, MailAmount(line.STra_MALFISK)},
        {true, 505, MailAmount(line.STra_BF)},
        {discounts >= 1, 510, MailAmount(line.STra_SatIsk)},
        {discounts >= 2, 512, MailAmount(line.STra_SatIsk2)},
        {discounts >= 3, 3659, MailAmount(line.STra_SatIsk3)},
        {discounts >= 4, 3660, MailAmount(line.STra_SatIsk4)},
        {discounts >= 5, 3661, MailAmount(line.STra_SatIsk5)},
        {discounts >= 6, 3662, MailAmount(line.STra_SatIsk6)},
        {true, 961, MailAmount(document.FGnlKalemler.KalemTutar(line))},
        {true, 519, DateText(line.STra_testar)},
        {document.Ust.FtIrSip <= afAIrs, 525, line.STra_SIPNUM},
        {prm.EK_ALAN == 'E', 1058, line.Ekalan},
        {noted, 1606, line.KalemSatirAc.Aciklamalar[noted ? note : 1], true, QString::number(note)},
        {NeededSession().State().ProjeUygulamasiVar == 'E', 1588, line.ProjeKodu},
    };
    std::erase_if(cells, [](const MailCell& cell) { return !cell.shown; });
    return cells;
}

void WriteMailLines(THTML& page, const TGnlFat& document, const TGnlKalem* onlyLine)
{
    const auto write = [&](const TGnlKalem& line) {
        page.Wrt(htTRow, hoStart);
        for (const MailCell& cell : MailCellsOf(document, line))
            page.Element(htTCol, cell.text, cell.centred ? "Align=\"CENTER\"" : "");
        page.Wrt(htTRow, hoStop);
    };
    page.OpenTable();
    page.Wrt(htTRow, hoStart);
    // An empty line is enough for the headings, as their texts do not come from it. Its amounts
    // are calculated nevertheless, so ForeignPriceOf and KalemTutar also run on a line without
    // values.
    for (const MailCell& cell : MailCellsOf(document, {}))
        page.Element(htTHead, InvoiceText(cell.title) + cell.titleEnd);
    page.Wrt(htTRow, hoStop);
    if (onlyLine)
        write(*onlyLine);
    else
        for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
            write(*line);
    page.Wrt(htTable, hoStop);
}

// Gross, VAT and total are written even when they are zero; the other amounts need a value.
void WriteMailTotals(THTML& page, const TUstBilgiler& u)
{
    // Compares before rounding: an amount of 0.001 still gets its row.
    const auto unlessZero = [&](const QString& label, double amount) {
        if (amount != 0)
            page.Fact(label, MailAmount(amount));
    };
    page.OpenTable();
    unlessZero(Msg(1133, "Currency amount"), u.DovizTut);
    page.Fact(Msg(1128, "Gross"), MailAmount(u.BrutTutar));
    unlessZero(Msg(821, "Line discounts"), u.Sat_IskT);
    unlessZero(Msg(511, "Free goods"), u.MFaz_IskT);
    // The general discounts are counted from 1, and their messages lie two apart: 708, 710 and
    // 712. The amount decides about the row, so a rate without an amount is left out.
    for (int k = 1; k <= 3; k++)
        if (const TGenIsk& discount = u.Gen_Isk[k]; discount.Tutar != 0)
            page.Fact(InvoiceText(706 + 2 * k), " %" + MailAmount(discount.Oran) + " s " + MailAmount(discount.Tutar));
    page.Fact(Msg(1650, "VAT"), MailAmount(u.KDV));
    unlessZero(Msg(1642, "Extra cost 1"), u.Fat_AltM[1]);
    unlessZero(Msg(1643, "Extra cost 2"), u.Fat_AltM[2]);
    page.Fact(Msg(824, "Total"), MailAmount(u.GenelToplam));
    page.Wrt(htTable, hoStop);
}
}

QString StandardMailBody(const TGnlFat& document, const QString& subject, const TGnlKalem* onlyLine)
{
    THTML page;
    page.InitPage(subject);
    page.Wrt(htCenter, hoStart);
    WriteMailHeader(page, document.Ust);
    page.Wrt(htLine, hoStart);
    WriteMailLines(page, document, onlyLine);
    page.Wrt(htLine, hoStart);
    // The totals belong to the whole document, so they would mislead beside a single line, and a
    // document without lines has none to show.
    if (!onlyLine && document.FGnlKalemler.KalemAdedi()) {
        WriteMailTotals(page, document.Ust);
        page.Wrt(htLine, hoStart);
    }
    page.Wrt(htCenter, hoStop);
    page.DonePage();
    return page.GetHtmlText();
}
