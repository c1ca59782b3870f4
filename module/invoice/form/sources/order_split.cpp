// First in, first out: a new line becomes a line for each open order line that its quantity reaches.
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/price_now.h"
#include "module/invoice/form/sources/unnamed_orders.h"
#include "module/invoice/lines/fifo_split.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/stock/serials/serial_records.h"
#include <QScopedValueRollback>

static const TSpecialParam transfersByFifo{
    "FATURA", "DATSIPARISFIFO", 43528, "Transfers take the oldest orders by themselves too."},
    fifoByDelivery{"FATURA", "FIFOTESTAR", 43529, "Orders that are taken by themselves leave out those that are"};

bool TUnnamedOrders::DeliversOldest(bool scanned) const
{
    return GnlPrm->SIPARISFIFO == 'E'
        && (AltFat < afDepo || (!scanned && TransferKinds.contains(AltFat) && transfersByFifo.IsOn()));
}

bool TUnnamedOrders::TakesOldest(bool scanned) const
{
    return DeliversOldest(scanned) && !splitting && TEditedRow{*form.KalemQ}.IsNew()
        && (!form.IsLineGridActive() || scanned) && TextOf(form.IrsaliyeNo).isEmpty();
}

TSipKalanSorgu TUnnamedOrders::QueryOfOldest() const
{
    TSipKalanSorgu query = form.Sources->QueryOf(TLineSources::Order, {});
    query.FaturaTipi = GnlFat->Ust.Tipi;
    query.TipKontrol = true;
    return query;
}

std::vector<TLineSources::TOpenLine> TUnnamedOrders::OrdersOfEditor() const
{
    std::vector<TOpenLine> open = form.Sources->OpenLines(TLineSources::Order, QueryOfOldest());
    std::erase_if(open, [&](const TOpenLine& openLine) { return openLine.line.BaglantiNo != GnlFat->Ust.BaglantiNo; });
    return open;
}

// Of its pieces the last may lie beyond what was ordered.
TUnnamedOrders::TServed TUnnamedOrders::ServeFrom(
    const std::vector<TOpenLine>& open, double quantity, bool scanned) const
{
    std::vector<TFifoLine> lines;
    for (const TOpenLine& openLine : open) {
        const int place = openLine.OnlyFree() ? std::numeric_limits<int>::max() : openLine.line.Sira;
        lines.push_back({openLine.line.TeslimTarihi, openLine.line.Tarih, place, openLine.Pieces()});
    }
    const bool byDate = !scanned && fifoByDelivery.IsOn();
    const TFifoSplit split = SplitFifo(lines, quantity, byDate ? std::optional(GnlFat->Ust.Tarih) : std::nullopt);
    TServed served;
    const bool isFixed = form.DepoKod && !form.DepoKod->Enabled();
    if (GnlPrm->SIPDEPOKODKULLAN == 'E' || isFixed || TransferKinds.contains(AltFat))  // which may go to the order's
        served.depot = TEditedRow{*form.KalemQ}.Integer("DEPO_KODU");
    std::vector<TOpenLine>& pieces = served.pieces;
    for (const auto& [line, goods] : split.pieces)
        pieces.push_back(open[line].OnlyFree() ? TOpenLine{open[line].line, 0, goods}
                                               : TOpenLine{open[line].line, goods, open[line].freeGoods});
    served.linked = pieces.size();

    // The rest is delivered beyond the first order line, as far as agreed, or goes without an order.
    if (split.rest > 0 && byDate) {
        const QString stock = TEditedRow{*form.KalemQ}.Text("STOK_KODU");
        const double rate = GetFazTesOran(*form.Query2, GnlFat->Ust.Cari.Kod, stock, *GnlPrm, GnlFat->Ust.Tarih),
                     beyond = rate > 0 ? std::min(split.rest, pieces.front().goods * rate / 100) : split.rest;
        pieces.push_back({pieces.front().line, beyond, 0});
        served.linked++;
        if (beyond < split.rest)
            served.note = Msg(22301, "%1 exceeds what may be delivered beyond").arg(FormatAmount(split.rest - beyond));
    } else if (split.rest > 0) {
        pieces.push_back({pieces.back().line, split.rest, 0});
        served.note = FormatAmount(split.rest) + ' ' + Msg(1794, "is not covered by an open order");
    }
    return served;
}

bool TUnnamedOrders::Split(bool scanned)
{
    const TEditedRow row{*form.KalemQ};
    const double quantity = row.Number(form.FGnlKalem.KoliStok ? "STHAR_GCMIK2" : "STHAR_GCMIK");
    if (quantity <= 0 || !TakesOldest(scanned))
        return false;
    if (form.dbyapkod && !form.dbyapkod->KombKalemler.empty()) {
        const auto sizes = form.dbyapkod->KombKalemler;
        const bool ordered = std::ranges::any_of(sizes, [&](const TKombinasyonKalemRec& size) {
            form.Line->SetVariant(size.YapKod);
            return !OrdersOfEditor().empty();
        });
        form.Line->SetVariant(sizes[0].YapKod);
        if (ordered && !form.Feed->FillsFields())
            form.StoreCurrentLine(&form);  // each of them is served as it goes into the document
        return ordered;
    }
    const std::vector<TOpenLine> open = OrdersOfEditor();
    if (open.empty() && !scanned)
        return false;
    if (open.empty()) {  // only what was ordered can be scanned
        const QString stock = row.Text("STOK_KODU");
        form.StartNewLine();
        FocusAndSelect(form.Kod, true);
        form.Report(stock + ": " + FormText(22300));
        return true;
    }
    form.FFifoSipBulundu = true;
    if (form.Feed->FillsFields())  // it is served when it is stored, with its price
        return true;
    const TServed served = ServeFrom(open, quantity, scanned);
    if (!scanned)
        FocusAndSelect(form.Kod, true);
    if (!StorePieces(served))
        FocusAndSelect(scanned ? static_cast<TWinControl*>(form.Kod) : form.Miktar, true);
    else if (!served.note.isEmpty())
        form.Report(served.note);
    return true;
}

// False: the order line is gone.
bool TUnnamedOrders::TakePiece(const TServed& served, size_t i)
{
    const TEditedRow row{*form.KalemQ};
    const QString project = row.Text("PROJE_KODU");
    if (!form.Sources->TakeOver(TLineSources::Order, served.pieces[i])) {
        form.Report(Msg(1796, "The document has no such open line."));
        return false;
    }
    if (i >= served.linked)
        form.Sources->Unlink(TLineSources::Order);
    else
        form.Sources->TakeShares(true);
    if (form.Proje && !project.isEmpty())
        row.Set("PROJE_KODU", project);
    row.Set("DEPO_KODU", served.depot.value_or(served.pieces[i].line.DepoKodu));
    return true;
}

// The typed line, once for each piece: all of them or none. Those after the linked ones go without an order.
bool TUnnamedOrders::StorePieces(const TServed& served)
{
    TGnlKalem typed = form.FGnlKalem;
    if (!form.Feed->IsFeeding())
        typed.KalemFlag += kfTypedHere;
    TEditedRow{*form.KalemQ}.Set("SOYLEYEN", QString(form.Line->Record().Soyleyen));  // a piece keeps what he said
    std::vector<std::pair<QVariant, bool>> values;                                    // and whether he has typed them
    for (int i = 0; i < form.KalemQ->FieldCount(); i++)
        values.emplace_back(form.KalemQ->Fields(i).Value(), IsTyped(form.KalemQ->Fields(i)));
    QString serial = form.retSeriNo;
    const QScopedValueRollback busy(splitting, true);
    return form.Feed->AddEach(served.pieces.size(), [&](size_t i) {
        form.FGnlKalem = typed;
        form.retSeriNo = serial;
        for (int column = 0; const auto& [value, isTyped] : values) {
            TField& field = form.KalemQ->Fields(column++);
            isTyped ? Type(field, value) : field.Set(value);
        }
        if (!TakePiece(served, i))
            return;
        form.Extras->AskSerials();
        if (const auto& chosen = form.FGnlKalem.Seriler; chosen && chosen->size() == 1 && chosen->front().Miktar > 1)
            serial = chosen->front().SeriNo;  // a lot: it is proposed for the next piece
        form.StoreCurrentLine(&form);
    });
}

// Each of several sizes that were chosen together.
void TUnnamedOrders::SplitSizes(std::vector<TGnlKalem>& sizes)
{
    if (!TakesOldest(false))
        return;
    const QScopedValueRollback busy(splitting, true);
    std::vector<TGnlKalem> lines;
    for (const TGnlKalem& size : sizes) {
        const auto show = [&] { ::ShowLine(form, form.FGnlKalem = size); };
        show();
        const std::vector<TOpenLine> open = OrdersOfEditor();
        if (open.empty() || Goods(size) <= 0) {
            lines.push_back(size);
            continue;
        }
        const TServed served = ServeFrom(open, Goods(size), false);
        for (size_t i = 0; i < served.pieces.size(); i++) {
            show();
            form.QuantityTyped = Goods(size);
            if (!TakePiece(served, i))
                Abort();
            TGnlKalem& line = lines.emplace_back(form.Line->Record());
            line.KoliFiyatHesapla = line.KoliStok && form.PriceNow->IsTyped(line);
        }
        if (!served.note.isEmpty())
            form.Report(size.Yapkod + ": " + served.note);
    }
    sizes = std::move(lines);
}
