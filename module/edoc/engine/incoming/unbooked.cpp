/*
 * Decides whether a received document may still be booked, and raises at the first reason against
 * it. NeedUnbooked locks the document's row before it asks anything else, so that the later
 * queries run after a competing booking has ended. It then looks for a refusal, for a booking of
 * the same supplier's document, and last for the document's own link.
 */
#include "module/edoc/engine/incoming/unbooked.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/links/booked.h"
#include "platform/base/errors.h"

// A draft of a refusal counts for the eight days in which it can be sent.
static bool IsRefused(int key)
{
    // A waybill is dated by its own record, an invoice by its envelope. On 10 March the limit is 3
    // March, so one that came on the 3rd still counts. With yedek3 filled or no known date, the
    // refusal counts whatever its age.
    return edoc::Read("select 1 from tblefatura e join tblefatyanit y on y.refzarfid = e.uuid and y.durum = 1"
                      " left join tblefatzarf z on z.zarfid = e.zarfid and z.tip = 2 cross join lateral (select"
                      " case when e.ftirsip = '4' then e.kayittarihi else z.tarih end came) c where e.inckeyno = $1 and"
                      " (y.yedek3 is not null or c.came is null or c.came >= $2)",
        {key, Today().addDays(-7)})
        .Found();
}

// A link to a purchase that is gone binds nobody.
static QString LinkedDocument(const TToBook& document, const SqlPiece& table)
{
    // For an e-archive document the link counts only while the purchase exists; otherwise a filled
    // yedek10 is enough. A purchase without an official number is taken as a match.
    return edoc::Read(
        Sql("select fatirs_no from %1 e where inckeyno = %2 and fatirs_no is not null and (%3 exists (select"
            " from tblfatuirs f where (f.sube_kodu, f.fatirs_no, f.cari_kodu) = (e.sube_kodu, e.fatirs_no,"
            " e.cari_kodu) and position(f.ftirsip in %4) > 0 and coalesce(f.gib_fatirs_no,"
            " e.gib_fatirs_no) = e.gib_fatirs_no))",
            table, document.key, SqlPiece{document.isEArchive ? "" : "yedek10 is not null or"}, document.kinds))
        .Text("fatirs_no");
}

void NeedUnbooked(const TToBook& document)
{
    const SqlPiece table{document.isEArchive ? "tblearsiv" : "tblefatura"};
    const CachedRows row = edoc::Read(
        Sql("select gib_fatirs_no, sendervno from %1 where inckeyno = %2 for update", table, document.key));
    if (!row.Found())
        RaiseWarning(Msg(4625, "The e-invoice was not found."));
    const QString official = row.Text("gib_fatirs_no");
    // IsRefused looks the key up in tblefatura, where the key of an e-archive document would mean
    // another record.
    if (!document.isEArchive && IsRefused(document.key))
        RaiseWarning(Msg(31399, "%1 has been refused. It cannot be booked.").arg(official));
    const TSuppliersDocument supplied{.official = official,
        .customer = document.customer,
        .taxNumber = row.Text("sendervno"),
        .kinds = document.kinds};
    if (const auto booked = Ask(BookedAlready(supplied)))
        RaiseWarning(booked->Explain(supplied));
    if (const QString linked = LinkedDocument(document, table); !linked.isEmpty())
        RaiseWarning(Msg(31453, "%1 has been entered already").arg(official, linked));
}
