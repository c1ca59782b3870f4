/*
 * Chooses the descriptions with which the rows of a general voucher's line are written. A line
 * either brings its own MuhAcik or gets a text built here from its description, and the built one
 * passes through OwnVoucherText, where a company's own description can replace it. The names of
 * export expenses come straight from the message catalogue.
 */
#include "module/banking/rules/vouchers/voucher_texts.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/ledger/own_texts.h"

QString OwnVoucherText(TVoucherText source, const TDekotraItem& line, const QString& text)
{
    if (!HasOwnTexts())
        return text;
    TXQuery row;
    row.RecSQL(Sql("Select * From DEKOTRA Where SUBE_KODU = %1 And SERI_NO = %2 And DEKONT_NO = %3 And SIRA_NO = %4",
        NeededSession().Branch(), line.SERI_NO, line.DEKONT_NO, line.SIRA_NO));
    return GetCariMuhAciklama(uint8_t(source), row, text);
}

QString NumberedVoucherText(const TGenelDekont& line, int width, const QString& tag)
{
    const TDekotraItem& row = line.DekoTra;
    if (!line.DekontPrm->IsOn("YEDEK5"))
        return row.ACIKLAMA1;
    const QString number = line.DekontPrm->IsOn("YEDEK2") ? "FN:" + row.FISNO : "DN:" + QString::number(row.DEKONT_NO);
    const QString suffix = " SN:" + row.SERI_NO + ' ' + number + tag;
    // Only the description is cut, so the suffix stays whole: with width 50 and a suffix of 20
    // characters, 30 remain for it. A suffix longer than the width leaves 0, since left() would
    // return the whole text for a negative length.
    return row.ACIKLAMA1.left(std::max<qsizetype>(width - suffix.size(), 0)) + suffix;
}

QString VoucherLedgerText(const TGenelDekont& line, TVoucherText source, const QString& tag)
{
    // The customer's ledger row gets the built text even when the line brings its own.
    if (line.MT940DosyaAcikKullanilsin && source != TVoucherText::CustomerLedger)
        return line.MuhAcik;
    return OwnVoucherText(source, line.DekoTra, NumberedVoucherText(line, 50, tag).trimmed());
}

QString VoucherMovementText(const TGenelDekont& line, TVoucherText source)
{
    const TDekotraItem& row = line.DekoTra;
    if (line.MT940DosyaAcikKullanilsin)
        return line.MuhAcik;
    const bool numbered = line.DekontPrm->IsOn("YEDEK5") && !row.FISNO.isEmpty();
    return OwnVoucherText(source, row, numbered ? row.FISNO + ' ' + row.ACIKLAMA1 : row.ACIKLAMA1);
}

QString ExportExpenseName(int type)
{
    // Type 15 gives message 1421, type 16 gives 1436.
    return GetModuleMessageText(type <= 15 ? 1406 + type : 1420 + type, 11);  // two runs of the catalogue
}
