/*
 * Builds the SELECT for waybill lines from FATIRSSTHAROTR and returns it as text: conditions are
 * gathered in one list, the options choose the sort, and the columns are the same for either kind
 * of line.
 */
#include "module/reports/engine/orders/waybill_lines.h"

QString WaybillLinesStatement(const TWaybillLineOptions& options)
{
    // Invoiced lines are A and E for sales, B and F for purchases; waiting ones are 3 for sales
    // and 4 for purchases.
    const QStringList taken = options.sales ? QStringList{"A", "E"} : QStringList{"B", "F"};
    TFilterConditions where;
    where.Add(Sql("FTIRSIP IN %1", options.invoiced ? taken : QStringList(options.sales ? "3" : "4")))
        .Add(VisibleBranches("SUBE_KODU"))
        .Add(options.variantCondition)
        .Within("STHAR_TARIH", TDateBounds{options.firstDay, options.lastDay})
        .Within("FISNO", options.waybills)
        .Within("KOD_1", options.cards.code1)
        .Within("KOD_2", options.cards.code2)
        .Within("STHAR_ACIKLAMA", options.customers)
        .Within("STOK_KODU", options.stocks)
        .Within("SATICI_KODU", options.cards.supplier)
        .Within("GRUP_KODU", options.cards.group)
        .Within("FATURANO", options.invoices)
        .Within("FAT_GIB_FATIRS_NO", options.officialNumbers);
    // A null S_YEDEK1 fails the comparison, so a header with one leaves its lines in the list.
    if (!options.invoiced && options.sales)  // a linked one is billed
        where.Add("NOT EXISTS (SELECT 1 FROM TBLFATUIRS H WHERE H.SUBE_KODU = FATIRSSTHAROTR.SUBE_KODU"
                  " AND H.FTIRSIP = FATIRSSTHAROTR.FTIRSIP AND H.FATIRS_NO = FISNO AND H.CARI_KODU = STHAR_ACIKLAMA"
                  " AND H.S_YEDEK1 <> '')");
    // A null mark counts as H, so unmarked lines stay.
    if (options.withoutNeverInvoiced && options.sales)
        where.Add("COALESCE(FATURALASMAYACAK, 'H') = 'H'");
    // Waiting lines ignore byInvoice. SIRA and INCKEYNO, added below, settle ties.
    const char* order = !options.invoiced ? "STHAR_TARIH, FISNO, STHAR_ACIKLAMA"
        : options.byInvoice               ? "FATURANO, STHAR_ACIKLAMA, FISNO"
                                          : "STOK_KODU, FATURANO, FISNO";
    return Sql("SELECT FISNO, STHAR_ACIKLAMA, CARI_ISIM, STHAR_TARIH, STOK_KODU, STOK_ADI, STHAR_GCMIK, FATURANO, "
               "FAT_TARIH, FAT_MIKTAR, CASE WHEN EKALAN_NEDEN = '1' THEN NULLIF(EKALAN, '') END AS EK_AD, %1 "
               "FROM FATIRSSTHAROTR WHERE %2 ORDER BY %3, SIRA, INCKEYNO",
        VariantColumnsOf("FATIRSSTHAROTR"), where.Text(), SqlPiece{order});
}
