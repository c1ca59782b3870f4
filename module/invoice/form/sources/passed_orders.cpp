// Orders that a document passes by: its user is asked before the save, and may tie his lines to them instead.
#include "module/core/format/numbers.h"
#include "module/core/sql/key_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/waiting_orders.h"

// Rows of the document whose lines hold other goods by now.
QSet<int> TUnnamedOrders::RowsWithOtherGoods() const
{
    QHash<int, const TGnlKalem*> lines;
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
        if (line->IncKeyNo > 0)
            lines[line->IncKeyNo] = line.get();
    QSet<int> rows;
    if (lines.isEmpty())
        return rows;
    TXQuery q;
    for (q.RecSQL(Sql("Select INCKEYNO, STOK_KODU, YAPKOD From %1 Where INCKEYNO In %2", SqlPiece{KalemTablosu(AltFat)},
             SqlPiece{KeyList(lines.keys())}));
         !q.Eof(); q.Next())
        if (const TGnlKalem& line = *lines[q.Fields(0).AsInteger()];
            line.STra_KOD != q.Fields(1).AsString() || line.Yapkod != q.Fields(2).AsString())
            rows += line.IncKeyNo;
    return rows;
}

TSipKalanListe TUnnamedOrders::PassedBy()
{
    const TLineSources::TSource source = IsOrder(AltFat) ? TLineSources::Offer : TLineSources::Order;
    const bool saved = GnlFat->Onaylandimi(),
               anyOrder = source == TLineSources::Order && DeliversOldest(false) && !saved,
               ownOrders = (IsInvoice(AltFat) || IsWaybill(AltFat) || IsOrder(AltFat))
        && !form.Sources->HasField(source);
    if (IsReturn(GnlFat->Ust.Tipi) || (!anyOrder && !ownOrders))
        return {};
    std::vector<const TGnlKalem*> lines;  // without an order
    QSet<QString> own;
    for (const TGivenUpGoods::TGoods& one : form.Sources->GivenUp->All())
        if (one.source == source)
            own += one.link.number;
    TSipKalanSorgu query = source == TLineSources::Order ? QueryOfOldest() : form.Sources->QueryOf(source, {});
    query.StokKod.clear();
    if (source == TLineSources::Offer) {
        query.CariKod = GnlFat->Ust.Cari.Kod;
        query.HTurControl = true;
    }
    const QSet<int> renamed = saved ? RowsWithOtherGoods() : QSet<int>();
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
        if (const QString number = TLineSources::LinkOf(source, *line).number; !number.isEmpty())
            own += number;
        else if (!NamesItsSource(AltFat, line->Irsaliyeno) && !line->IsInParcel() && Goods(*line) > 0
            && (!saved || line->IncKeyNo <= 0 || renamed.contains(line->IncKeyNo))
            && (source == TLineSources::Order || line->Ambarkabulno.isEmpty())) {
            lines.push_back(line.get());
            query.Stoklar += line->STra_KOD;
        }
    if (lines.empty() || (!anyOrder && !saved && own.isEmpty()))
        return {};
    TLineSources::TTaken taken = form.Sources->TakenBySave(source);
    for (const auto& [order, pieces] : taken)  // of lines that are gone, too
        own += order.first;
    TSipKalanListe passed;
    if (!anyOrder && own.isEmpty())
        return passed;
    const TSipKalanListe ordered = GnlFat->Sources.SipTesKalMikGetir(query);
    for (const TGnlKalem* line : lines) {
        const auto order = std::ranges::find_if(ordered, [&](const TSipKalanKalem& one) {
            return one.StokKodu == line->STra_KOD && one.YapKod == line->Yapkod
                && one.BaglantiNo == GnlFat->Ust.BaglantiNo && (anyOrder || own.contains(one.FisNo))
                && RoundToDecimals(one.Acik() - taken[{one.FisNo, one.KontNo}].goods, 8) > 0;
        });
        if (order != ordered.end())
            passed.push_back(*order);
    }
    return passed;
}

bool TUnnamedOrders::MayPass()
{
    const TSipKalanListe passed = PassedBy();
    if (passed.empty())
        return true;
    QStringList goods;
    for (const TSipKalanKalem& order : passed)
        goods += QString("%1 %2").arg(order.StokKodu, order.YapKod).trimmed() + " (" + order.FisNo + ')';
    goods.removeDuplicates();
    const TLineSources::TSource source = IsOrder(AltFat) ? TLineSources::Offer : TLineSources::Order;
    const QString told = (source == TLineSources::Offer ? Msg(22373, "Offers of these goods stay open: %1")
                                                        : Msg(22366, "Orders of these goods stay open: %1"))
                             .arg(goods.join(", "));
    if (ShowMessageDialog(told + "\r\n" + Msg(1777, "Go on?"), mkYesNo) == mrYes)
        return true;
    for (const TSipKalanKalem& order : passed)
        form.Sources->GivenUp->Note({order.StokKodu, source, {order.FisNo, order.KontNo}});
    return false;
}

// ---- Who has typed what was ordered, without the order, ties his lines to it in the end.

QStringList TUnnamedOrders::ToTie() const
{
    if (!form.FEnable || form.IsBulkDocument() || DeliversOldest(false))
        return {};
    return TWaitingOrders(*GnlFat).Numbers();
}

bool TUnnamedOrders::Tie()
{
    return form.Edit->Change([this] { return form.Feed->AddComplete(TWaitingOrders(*GnlFat).Tie(*GnlFat)); });
}
