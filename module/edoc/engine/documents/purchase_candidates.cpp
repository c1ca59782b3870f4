/*
 * Lists received e-invoices that can be turned into purchases, and checks a supplier chosen for
 * one of them against his tax numbers. The statement does all the selecting, and the loop only
 * turns its rows into texts and values for display. The check of the supplier is separate and
 * answers with the objection itself, or with nothing.
 */
#include "module/edoc/engine/documents/purchase_candidates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/texts.h"

static QString YesOrNo(bool yes) { return yes ? Msg(1085, "Yes") : Msg(1086, "No"); }
QString PrintedText(int key) { return YesOrNo(IsEInvoicePrinted(key)); }

// A commercial invoice can be refused until it was accepted or eight days have passed.
TPurchaseCandidates ListPurchaseCandidates(const TPurchaseFilter& filter)
{
    // An answer of '1' is always left out. Profile 1 needs the answer '0' or an envelope at least
    // 8 days old: with another answer it is missing on day 7 and listed on day 8. Age counts from
    // the envelope's date, not the invoice's, and an invoice without a received envelope is not
    // listed. The end is exclusive and one day later, so a last day of 31 March takes in all its
    // hours. A null parameter switches its condition off; strpos takes % and _ in a name
    // literally.
    const CachedRows rows = edoc::Read(
        "select * from (select e.inckeyno, e.sube_kodu, e.gib_fatirs_no, e.tarih, e.sendername, e.sendervno, e.zarfid, "
        "e.yedek1, coalesce(m.profileid, e.profileid, 0) profile, current_date - z.tarih::date age, "
        "efatdurum(e.zarfid, e.uuid, e.ftirsip) answer from tblefatura e "
        "join tblefatzarf z on z.zarfid = e.zarfid and z.tip = 2 left join tblefatmas m on m.efatinckeyno = e.inckeyno "
        "where e.ftirsip = '2' and e.fatirs_no is null and e.yedek7 is null and e.tarih >= $1 and e.tarih < $2 "
        "and ($3 = 1 or e.sube_kodu = $4) and ($5::text is null or e.sendervno = $5) "
        "and ($6::text is null or strpos(upper(e.sendername), $6) > 0) "
        "and ($7::text is null or e.gib_fatirs_no = $7)) waiting "
        "where answer <> '1' and (profile = 1 and answer = '0' or profile in (0, 5, 6, 7) or age >= 8) "
        "order by tarih, gib_fatirs_no",
        {filter.first, filter.last.addDays(1), int(filter.everyBranch), NeededSession().Branch(), filter.taxNumber,
            UpperCaseForDB(filter.name), filter.officialNumber});
    TPurchaseCandidates list;
    // Each candidate is allocated on its own, so its address stays the same when the list grows.
    for (int row = 0; row < rows.RowCount(); ++row)
        list.push_back(std::make_unique<TPurchaseCandidate>(TPurchaseCandidate{.Goster = Msg(4621, "Show"),
            .GibFatirsNo = rows.Text("gib_fatirs_no", row),
            .Tarih = rows.Date("tarih", row),
            .SenderName = rows.Text("sendername", row),
            .SenderVNo = rows.Text("sendervno", row),
            .Durum = AnswerText(rows.Text("answer", row)),
            .ZarfId = rows.Text("zarfid", row),
            .Basim = YesOrNo(rows.IsOn("yedek1", row)),
            .IncKeyNo = rows.Integer("inckeyno", row),
            .SubeKodu = rows.Integer("sube_kodu", row)}));
    return list;
}

QString ObjectionToSupplier(const QString& customer, const QString& taxNumber)
{
    const CachedRows numbers = edoc::Read("select vergino from cariverginolari where cari_kod = $1", {customer});
    if (!numbers.Found())
        return Msg(31563, "There is no customer %1.").arg(customer);
    // A customer may have several numbers, one in each row, and one equal text is enough.
    for (int row = 0; row < numbers.RowCount(); ++row)
        if (numbers.Text("vergino", row) == taxNumber)
            return {};
    return Msg(31564, "This customer does not have the sender's tax number.");
}
