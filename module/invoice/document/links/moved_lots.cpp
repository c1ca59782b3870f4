/*
 * Reads lots before a document is saved and again after it, and acts on the difference. TLotChange
 * warns when changed receipts leave a lot with more gone than came; TLeftLots hands the lots that
 * an invoice no longer bills back to lines of its waybills. Both constructors queue a question
 * whose answer fills their members, so the batch has to run before the save, and the object must
 * stay in its place until then. Tell and GiveBack belong after the save, as they read the changed
 * rows.
 */
#include "module/invoice/document/links/moved_lots.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/xquery.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed/waybill_rows.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/ui/questions.h"

namespace {
// One lot in one depot of a branch. The balance falls below zero when more has left than came, and
// at most five documents are listed.
struct TLot {
    QString stock, number, documents;  // that have taken some of it
    double balance = 0;
};
}

// The argument is a finished SQL condition that goes into the text as it stands, so its values
// must be quoted before. Keys join branch, depot, stock and lot with '|', which lets Tell match
// the two readings. A lot that has no rows any more gets no entry.
static QHash<QString, TLot> Balances(const QString& lots)
{
    const CachedRows rows(Database().run(
        ("select concat_ws('|',sube_kodu,depokod,stok_kodu,seri_no) place,stok_kodu,seri_no,"
         "sum(case gckod when 'G' then miktar else -miktar end) balance,array_to_string("
         "(array_agg(distinct belgeno) filter (where gckod='C'))[1:5],', ') documents from tblseritra where "
            + lots + " and kayit_tipi in ('A','D') group by sube_kodu,depokod,stok_kodu,seri_no")
            .toStdString()));
    QHash<QString, TLot> found;
    for (int row = 0; row < rows.RowCount(); row++)
        found[rows.Text("PLACE", row)] = {rows.Text("STOK_KODU", row), rows.Text("SERI_NO", row),
            rows.Text("DOCUMENTS", row), rows.Float("BALANCE", row)};
    return found;
}

TLotChange::TLotChange(TGnlFat& document, TKorBatchInsertUpdate& asked) : document(document)
{
    // Every early return leaves the condition empty, which Tell takes as nothing to do.
    if (!document.FSeriListe || StageOf(document) != Stage::Finished)
        return;
    // Deleted lines are asked for as well, since their receipts vanish with the save, and a line
    // that stays counts with both of its keys.
    QList<int> lines = document.FGnlKalemler.SilinenSatirlar.values();
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        lines << line->IncKeyNo << line->IncKeyNo2;
    if (lines.isEmpty())
        return;
    asked.AddQuestion(Bind("select distinct sube_kodu,depokod,stok_kodu,seri_no from tblseritra where gckod='G' and"
                           " stra_inc=any(%1::int[])",
                          ArrayCell(lines, [](int line) { return QString::number(line); })),
        [this](std::unique_ptr<db::Result> rows) {
            const CachedRows brought(std::move(rows));
            QStringList places;
            for (int row = 0; row < brought.RowCount(); row++)
                places += Sql("(%1,%2,%3,%4)", brought.Integer("SUBE_KODU", row), brought.Integer("DEPOKOD", row),
                    brought.Text("STOK_KODU", row), brought.Text("SERI_NO", row));
            if (places.isEmpty())
                return;
            lots = "(sube_kodu,depokod,stok_kodu,seri_no) in (" + places.join(',') + ')';
            // This must happen while the old rows are there: afterwards nobody could tell a
            // shortage that is new from one that was there before.
            for (const auto& [place, lot] : Balances(lots).asKeyValueRange())
                before[place] = lot.balance;
        });
}

void TLotChange::Tell(bool typed) const
{
    if (lots.isEmpty())
        return;
    const int decimals = document.NDSVal[ndstMiktar];
    QStringList told;
    // Told is only what is short now and has got worse. From 10 to -3, 3 are missing and the
    // balance fell by 13: a message. From -3 to -3 or from -5 to -3 nothing fell, so an old
    // shortage is not told again at each save. Rounding keeps tiny float differences from
    // counting.
    for (const auto& [place, lot] : Balances(lots).asKeyValueRange())
        if (const double missing = RoundToDecimals(-lot.balance, decimals);
            missing > 0 && RoundToDecimals(before[place] - lot.balance, decimals) > 0)
            told += Msg(24061, "%3 more of lot %1 (%2) have left than came")
                        .arg(lot.number, lot.stock, FormatAmount(missing), lot.documents);
    if (told.isEmpty())
        return;
    // The box waits for the end of the transaction, so it neither holds locks while somebody reads
    // it nor tells of a save that was rolled back. The text is captured by value, as this object
    // may be gone by then.
    if (typed)
        Database().atEnd([text = told.join('\n')](bool committed) {
            if (committed)
                ShowMessageDialog(text, mkNotice);
        });
    else if (document.FHata)
        for (const QString& text : told)
            document.FHata->Ekle(false, 24061, 0, THataTip::htBilgi, text);
}

// ---- Lots that go back to a waybill

TLeftLots::TLeftLots(const TGnlFat& invoice, TKorBatchInsertUpdate& asked) : invoice(invoice)
{
    if (!invoice.IsFatura() || NeededSession().Company().SeriTakibi != 'E' || StageOf(invoice) != Stage::Finished)
        return;
    asked.AddQuestion(AskGoodsAside(invoice, "distinct waybill", "beside"), [this](std::unique_ptr<db::Result> rows) {
        const CachedRows beside(std::move(rows));
        for (int row = 0; row < beside.RowCount(); row++)
            waybills += beside.Text("waybill", row);
        // Read here, before the save, these are the lots as the invoice had them. Without waybills
        // beside it, they stay empty and GiveBack does nothing.
        if (!waybills.isEmpty())
            left = Lots();
    });
}

static constexpr const char* kGoods = "stok_kodu||' '||coalesce(yapkod,'') as goods";

// Only lines that are tied to no waybill line count. Goods whose lines have no lots still get an
// entry with an empty list, which is why GiveBack tests the lists and not just the map.
std::map<QString, TSeriListesi> TLeftLots::Lots() const
{
    const CachedRows lines(Database().run(
        Sql("select inckeyno, %5 from tblsthar where sube_kodu=%1 and sthar_ftirsip=%2 and sthar_aciklama=%3 and "
            "fisno=%4 and coalesce(irs_inckeyno,0)=0",
            int(invoice.FSube_Kodu), AltFatKod[invoice.FAltFat], invoice.Ust.Cari.Kod, invoice.Ust.FatIrs_No,
            SqlPiece{kGoods})
            .toStdString()));
    QList<int> keys;
    for (int row = 0; row < lines.RowCount(); row++)
        keys += lines.Integer("inckeyno", row);
    const QHash<int, TSeriListesi> stored = LoadLineSerials(keys);
    std::map<QString, TSeriListesi> lots;
    for (int row = 0; row < lines.RowCount(); row++)
        std::ranges::copy(stored.value(keys[row]), std::back_inserter(lots[lines.Text("goods", row)]));
    return lots;
}

void TLeftLots::GiveBack()
{
    if (std::ranges::all_of(left, [](const auto& each) { return each.second.empty(); }))
        return;
    const std::map<QString, TSeriListesi> now = Lots();
    for (auto& [goods, lots] : left) {
        const auto stay = now.find(goods);
        const TSeriListesi stays = stay == now.end() ? TSeriListesi() : stay->second;
        // Taken before the loop below, which shrinks the old list. If 10 of lot X became 10 of lot
        // Y, fewer is 0: the lot was renamed, and no goods went back.
        const double fewer = lots.Toplam() - stays.Toplam();  // a lot may have been mistyped
        // Strikes out what is still billed, lot by lot. The pieces carry over between entries of
        // one lot: 6 that stay, against two entries of 4, strike out 4 and then 2, and 2 are left
        // to go back.
        for (const TSeri_Rec& still : stays)
            for (double pieces = still.Miktar; TSeri_Rec & had : lots) {
                const double both = had.SeriNo == still.SeriNo ? std::min(pieces, had.Miktar) : 0;
                had.Miktar -= both;
                pieces -= both;
            }
        lots = TakeSerials(lots, fewer);
    }
    std::erase_if(left, [](const auto& each) { return each.second.empty(); });
    if (left.empty())
        return;
    // These are read after the waybills have their goods again, so the quantities are those that
    // now wait there. The order by key makes older lines fill up first.
    const CachedRows open(Database().run(
        Sql("select inckeyno, sthar_gcmik, %5 from tblsthar where sube_kodu=%1 and sthar_ftirsip=%2 and "
            "sthar_aciklama=%3 and fisno in %4 order by inckeyno",
            int(invoice.FSube_Kodu), AltFatKod[invoice.IsSatisTarafi() ? afSIrs : afAIrs], invoice.Ust.Cari.Kod,
            waybills, SqlPiece{kGoods})
            .toStdString()));
    QList<int> lines;
    for (int row = 0; row < open.RowCount(); row++)
        lines += open.Integer("inckeyno", row);
    const QHash<int, TSeriListesi> stored = LoadLineSerials(lines);
    QHash<int, TSeriListesi> completed;
    for (int row = 0; row < open.RowCount(); row++) {
        const auto its = left.find(open.Text("goods", row));
        if (its == left.end())
            continue;
        // A line is filled up to its quantity: with 10 pieces and lots for 6, it asks for 4 more.
        TSeriListesi lots = stored.value(lines[row]);
        const TSeriListesi taken = TakeSerials(its->second, open.Float("sthar_gcmik", row) - lots.Toplam());
        std::ranges::copy(taken, std::back_inserter(lots));
        // The whole list is kept, old lots and new ones together, because it takes the place of
        // what the line had. Lines that got nothing are not written.
        if (!taken.empty())
            completed[lines[row]] = lots;
    }
    ReplaceLineSerials(completed);
}
