/*
 * Saves two general vouchers, each with a debit line (B) and a credit line (A) of the same amount;
 * AddDemoVoucher gives the lines of each their common date, document number and text.
 */
#include "module/entry/demo_vouchers.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"

static void AddDemoVoucher(
    const QString& series, int daysAgo, const QString& document, const QString& text, std::vector<TDekotraItem> lines)
{
    for (TDekotraItem& line : lines) {
        line.TARIH = line.VALORTRH = Today().addDays(-daysAgo);
        line.FISNO = document;
        line.ACIKLAMA1 = text;
    }
    SaveNewVoucher(series, std::move(lines));
}

void AddDemoVouchers()
{
    // Only a company whose BankaEntegre is E gets the vouchers; for the others nothing is written.
    if (NeededSession().Company().BankaEntegre != 'E')
        return;
    AddDemoVoucher("SM", 9, "SMM-0412", "Mali müşavirlik ücreti",
        {{.C_M = "M", .KOD = "770-03-001", .B_A = "B", .TUTAR = 5000, .KDV_ORAN = 20, .YEDEK3 = 1000, .YEDEK4 = 1000},
            {.C_M = "B", .KOD = "GAR-TL", .B_A = "A", .TUTAR = 5000}});
    AddDemoVoucher("GD", 3, "MHS-07", "Müşterinin satıcımıza doğrudan ödemesi",
        {{.C_M = "C", .KOD = "320001", .B_A = "B", .TUTAR = 1500},
            {.C_M = "C", .KOD = "120002", .B_A = "A", .TUTAR = 1500}});
}
