/*
 * Locks the header of a transit sale and tells whether the sale has been billed. Both queries find
 * the header by the same number, customer and branch.
 */
#include "module/invoice/posting/transit_sale.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"

static SqlPiece HeaderOf(const TUstBilgiler& sale)
{
    return {Sql("from tblfatuirs where ftirsip in ('3','A','E') and fatirs_no=%1 and cari_kodu=%2 and sube_kodu=%3",
        sale.FatIrs_No, sale.Cari.Kod, int(sale.Sube))};
}

// The lock lasts until the transaction ends, so the caller needs one open; where no header
// matches, nothing is locked.
void LockTransitSale(const TUstBilgiler& sale)
{
    Database().run(Sql("select 1 %1 for update", HeaderOf(sale)).toStdString());
}

// Where waybills are not kept, only the lines of the invoice tell.
bool IsTransitSaleBilled(const TUstBilgiler& sale)
{
    const QString lines = "exists (select from tblsthar where sthar_ftirsip in %1 and %2=%3 and sthar_aciklama=%4 and "
                          "sube_kodu=%5)";
    const auto found = [&](const QStringList& kinds, const char* column) {
        return SqlPiece{Sql(lines, kinds, SqlPiece{column}, sale.FatIrs_No, sale.Cari.Kod, int(sale.Sube))};
    };
    // Once a header exists, only lines of kind A or E count.
    return Database()
               .run(Sql("select 1 where %1 or (not exists (select %2) and %3)", found({"A", "E"}, "fisno"),
                   HeaderOf(sale), found({"1"}, "irsaliye_no"))
                        .toStdString())
               ->rows()
        > 0;
}
