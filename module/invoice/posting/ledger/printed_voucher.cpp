/*
 * Turns a voucher of the ledger into a printable table and shows it in the preview. PrintedVoucher
 * reads the header and the lines separately, lets ReadHead fill the top, and then builds columns,
 * rows and the closing sum in words. PrintIntegrationVoucher gives FisBasim the first chance,
 * while ShowVoucher goes straight to the preview. The company's FisBas setting and the user's
 * right decide whether printing is allowed.
 */
#include "module/invoice/posting/ledger/printed_voucher.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/plugins/services.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/framework/print_preview.h"
#include "platform/base/errors.h"

static bool HasPrintRight() { return CanPrintByUserRight({NeededSession().Module(), NeededSession().Program()}); }

// E: every user prints vouchers, K: those who have the right.
bool CanPrintVouchers()
{
    const QString& who = NeededSession().Company().FisBas;
    // Any other value of FisBas lets nobody print.
    return who == "E" || (who == "K" && HasPrintRight());
}

static CachedRows Read(const char* sql, const TFisNo& voucher)
{
    // The order is fixed: $1 is the year, $2 the month and $3 the number in both statements.
    return CachedRows(NeededSession().Connection().run(
        sql, {std::to_string(voucher.Yil), std::to_string(voucher.Ay), voucher.No.toStdString()}));
}

static void ReadHead(TPrintedTable& table, const CachedRows& head)
{
    const QString type = head.Text("FISTIP"), branch = head.Text("SUBE");
    // T and E have titles of their own; every other type gets 757.
    table.Title = GetModuleMessageText(type == "T" ? 758 : type == "E" ? 756 : 757, 5);
    table.Owner += head.Text("SIRKET").isEmpty() ? NeededSession().State().SirketAdi : head.Text("SIRKET");
    table.Owner += GetModuleMessageText(-9412) + ": " + head.Text("SUBE_KODU") + ' ' + branch;
    if (!head.Text("VNO").isEmpty())
        table.Owner += GetModuleMessageText(1220, 13) + ": " + (head.Text("VDAIRE") + ' ' + head.Text("VNO")).trimmed();
    for (const char* note : {"MASACIK1", "MASACIK2", "MASACIK3"})
        if (const QString text = head.Text(note).trimmed();
            !text.isEmpty() && text.compare(table.Title, Qt::CaseInsensitive) != 0)
            table.Notes += text;
}

TPrintedTable PrintedVoucher(const TFisNo& Fis)
{
    // Left joins, so a header is found even if its branch or company has no row.
    const CachedRows head = Read(
        "select m.fistip, m.masacik1, m.masacik2, m.masacik3, m.res_yevm_no, m.kayityapankul, "
        "m.sube_kodu, s.unvan sube, s.vdaire, s.vno, i.adi sirket"
        " from tblmuhmas m left join tblsubeler s on s.sube_kodu=m.sube_kodu left join "
        "tblisletmeler i on i.isletme_kodu=s.isletme_kodu"
        " where m.yil_kodu=$1 and m.ay_kodu=$2 and m.mas_fisno=$3",
        Fis);
    // The name in the chart of accounts goes before the one kept in the line, and the date of the
    // linked document before the line's own. A currency is looked up only for a type above 0.
    const CachedRows lines = Read(
        "select f.sira, f.hes_kod, coalesce(p.hs_adi, f.hesapismi) hesap, f.aciklama, f.ba, f.tutar, f.doviztut, "
        "f.kayitsekli, k.isim doviz, f.tarih, e.belge_no, coalesce(e.tarih, f.evraktarihi) belge_tarih"
        " from tblmuhfis f left join tblmuplan p on p.hesap_kodu=f.hes_kod left join kur k on k.sira=f.doviztip and "
        "f.doviztip>0"
        " left join tblmuhfisek e on e.muhyil_kodu=f.yil_kodu and e.muhay_kodu=f.ay_kodu and e.muhfisno=f.fisno and "
        "e.muhsira=f.sira and e.sube_kodu=f.sube_kodu"
        " where f.yil_kodu=$1 and f.ay_kodu=$2 and f.fisno=$3 order by f.sira, f.sube_kodu",
        Fis);
    // One of the two is enough: lines without a header can still be shown.
    if (!head.Found() && !lines.Found())
        RaiseWarning(GetModuleMessageText(1221, 13).arg(Fis.No));

    const TNDSVal decimals = GetNDSVal();
    const TNDSOndalikTipi zeros = GetNDSOndalikTipi();
    const auto amount = [=](double value) { return FormatNDSValue(value, decimals[ndstTutar], zeros); };
    TPrintedTable table;
    ReadHead(table, head);
    QDateTime first, last;
    double debit = 0;
    bool foreign = false;
    for (int i = 0; i < lines.RowCount(); i++) {
        const QDateTime date = lines.Date("TARIH", i);
        // The first row sets both ends, because the dates start out invalid and could not be
        // compared. Lines are sorted by number, not by date, so each one is looked at.
        first = !i || date < first ? date : first;
        last = !i || date > last ? date : last;
        // Has to be known before the columns are made: one line with a currency adds the column
        // for all rows.
        foreign |= !lines.Text("DOVIZ", i).isEmpty();
    }
    const QString from = DateText(first), to = DateText(last);
    // A voucher of a single day shows one date instead of a range.
    table.Facts = {
        {GetModuleMessageText(-1353), Fis.No}, {GetModuleMessageText(-9512), from == to ? from : from + " – " + to}};
    if (head.Integer("RES_YEVM_NO") > 0)
        table.Facts.push_back({GetModuleMessageText(1546, 5), head.Text("RES_YEVM_NO")});

    table.Columns = {{.Title = GetModuleMessageText(421, 5), .Width = 9, .Right = true},
        {.Title = GetModuleMessageText(744, 5), .Width = 25},
        {.Title = GetModuleMessageText(511, 5) + '\n' + GetModuleMessageText(365, 5)},
        {.Title = Msg(1114, "Document no") + '\n' + GetModuleMessageText(-9512), .Width = 30}};
    if (foreign)
        table.Columns.push_back({.Title = GetModuleMessageText(381, 5), .Width = 25, .Right = true});
    // Debit comes first, then credit; the cells at the end of each row follow the same order.
    for (const int side : {-9773, -9774})
        table.Columns.push_back({.Title = GetModuleMessageText(side), .Width = 25, .Right = true, .Sum = amount});
    for (int i = 0; i < lines.RowCount(); i++) {
        const bool owes = lines.Text("BA", i) == "1";
        const double sum = lines.Float("TUTAR", i);
        // Only the debit side is added up, for the amount in words at the end.
        debit += owes ? sum : 0;
        // Cells go in the order of table.Columns, with the currency cell before the two sides, so
        // a new column needs its cell at the same place.
        std::vector<TPrintedCell> row{{lines.Text("SIRA", i)}, {lines.Text("HES_KOD", i)},
            {lines.Text("HESAP", i) + '\n'
                + (lines.Text("KAYITSEKLI", i) == "T" ? Msg(20102, "Reversal:") + ' ' : QString())
                + lines.Text("ACIKLAMA", i)},
            {lines.Text("BELGE_NO", i) + '\n' + DateText(lines.Date("BELGE_TARIH", i))}};
        // A line without a currency gets an empty cell, or its amounts would move one column to
        // the left.
        if (foreign)
            row.push_back({lines.Text("DOVIZ", i).isEmpty()
                    ? QString()
                    : FormatNDSValue(lines.Float("DOVIZTUT", i), decimals[ndstDovTutar], zeros) + ' '
                        + lines.Text("DOVIZ", i)});
        // A line with BA 1 and 250 fills the debit cell and leaves the credit cell empty; any
        // other BA does the opposite.
        row.push_back(owes ? TPrintedCell{amount(sum), sum} : TPrintedCell{});
        row.push_back(owes ? TPrintedCell{} : TPrintedCell{amount(sum), sum});
        table.Rows.push_back(std::move(row));
    }
    table.Closing = {{GetModuleMessageText(1222, 13), YaziIleParaWithFraction(debit).trimmed()}};
    table.Signatures = {{GetModuleMessageText(1223, 13), head.Text("KAYITYAPANKUL")},
        {GetModuleMessageText(1224, 13), {}}, {GetModuleMessageText(1225, 13), {}}};
    table.Words = {GetModuleMessageText(-9781), GetModuleMessageText(-9780), GetModuleMessageText(-9712)};
    table.Foot = GetModuleMessageText(1226, 13).arg(
        DateTimeText(QDateTime::currentDateTime()), NeededSession().State().KorvanUserName);
    return table;
}

static void Preview(const TFisNo& voucher, bool modal)
{
    // Year 2030, month 3 and number 15 give the file name 2030-03-15. The preview opens whatever
    // the rights are. Only under K does printing from it need the user's right, so this is wider
    // than CanPrintVouchers.
    const TPrintedTable table = PrintedVoucher(voucher);
    ShowPrintPreview({.Caption = table.Title + ' ' + voucher.No,
        .Pages = PrintedPages(table),
        .FileName = QString("%1-%2-%3").arg(voucher.Yil).arg(voucher.Ay, 2, 10, QChar('0')).arg(voucher.No),
        .MayPrint = NeededSession().Company().FisBas != "K" || HasPrintRight(),
        .Modal = modal});
}

void PrintIntegrationVoucher(const TFisNo& Fis)
{
    // The preview here is used only when FisBasim returns false.
    if (!FisBasim(Fis.No, Fis.Ay, Fis.Yil))
        Preview(Fis, true);
}

// Does not ask FisBasim and is not modal, unlike PrintIntegrationVoucher.
void ShowVoucher(const TFisNo& Fis) { Preview(Fis, false); }
