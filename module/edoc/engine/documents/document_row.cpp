/*
 * Reads one e-document by its key in a single statement that brings together its own row, the copy
 * of its header and its envelope. The caller says whether it is a waybill, and that choice picks
 * both the header table and the database function that works out the answer. A key that finds no
 * row ends in a warning, so a returned row was there when it was read.
 */
#include "module/edoc/engine/documents/document_row.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"

TEDocumentRow ReadEDocumentRow(int key, bool isWaybill)
{
    // The left joins keep an e-document that has no header or envelope yet. The envelope must also
    // be of the document's own direction: tip 2 for FTIRSIP 2 or 4, the pair that IsReceived
    // tests, and 1 otherwise. A kind in yedek2 goes before FTIRSIP, and the header's profile
    // before the row's own.
    const CachedRows row = edoc::Read(
        QString("select e.sube_kodu, e.gib_fatirs_no, e.fatirs_no, e.cari_kodu, e.sendername, e.sendervno, e.ftirsip, "
                "e.zarfid, e.uuid, e.yedek7, e.yedek10, coalesce(e.yedek2, e.ftirsip) kind, e.tarih, e.kayittarihi, "
                "coalesce(m.profileid, e.profileid) profileid, m.inckeyno header, z.inckeyno envelope, z.durum, "
                "z.zarftip, z.tarih packed, %1(e.zarfid, e.uuid, e.ftirsip) answer, "
                "exists (select from tblefatyanit y where y.refzarfid = e.uuid) answered "
                "from tblefatura e left join %2 m on m.efatinckeyno = e.inckeyno "
                "left join tblefatzarf z on z.zarfid = e.zarfid "
                "and z.tip = (case when e.ftirsip in ('2', '4') then 2 else 1 end) where e.inckeyno = $1")
            .arg(isWaybill ? "eirsdurum" : "efatdurum", GetSourceLinkTable(isWaybill)),
        {key});
    if (!row.Found())
        RaiseWarning(Msg(31510, "The e-document is not stored any more. Read the list again."));
    // PostgreSQL writes a true boolean as "t", hence the comparison for YanitVar.
    return {.EFatIncKeyNo = key,
        .IncKeyNo = row.Integer("header"),
        .FatInckeyNo = row.Integer("envelope"),
        .SubeKodu = row.Integer("sube_kodu"),
        .GibFatirsNo = row.Text("gib_fatirs_no"),
        .FatirsNo = row.Text("fatirs_no"),
        .CariKod = row.Text("cari_kodu"),
        .SenderName = row.Text("sendername"),
        .SenderVNo = row.Text("sendervno"),
        .FtirSip = row.Text("ftirsip"),
        .ZarfId = row.Text("zarfid"),
        .UUID = row.Text("uuid"),
        .Yedek10 = row.Text("yedek10"),
        .BelgeTipi = row.Text("kind"),
        .Durum = row.Text("answer"),
        .ProfileId = row.Integer("profileid"),
        .YanitVar = row.Text("answered") == "t",
        .ZarfDurum = row.Integer("durum"),
        .ZarfTip = row.Integer("zarftip"),
        .Tarih = row.Date("tarih"),
        .KayitTarihi = row.Date("kayittarihi"),
        .ZarfTarih = row.Date("packed"),
        .HariciFatIptalTarih = row.Date("yedek7")};
}
