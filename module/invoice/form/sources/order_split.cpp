// First in, first out: a new line becomes a line for each open order line that its quantity reaches.
#include "module/core/format/numbers.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/fifo_split.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/stock/serials/serial_records.h"
#include <QScopedValueRollback>

static const TSpecialParam transfersByFifo{
    "FATURA", "DATSIPARISFIFO", 43528, "Transfers take the oldest orders by themselves too."},
    fifoByDelivery{"FATURA", "FIFOTESTAR", 43529, "Orders that are taken by themselves leave out those that are"};

bool TLineSources::SplitOverOrders(bool scanned)
{
    const TEditedRow row{*form.KalemQ};
    const double quantity = row.Number(form.FGnlKalem.KoliStok ? "STHAR_GCMIK2" : "STHAR_GCMIK");
    const bool delivers = AltFat < afDepo || (!scanned && TransferKinds.contains(AltFat) && transfersByFifo.IsOn());
    if (GnlPrm->SIPARISFIFO != 'E' || !delivers || splitting || !row.IsNew() || quantity <= 0
        || (form.IsLineGridActive() && !scanned) || !TextOf(form.IrsaliyeNo).isEmpty())
        return false;
    TSipKalanSorgu query = QueryOf(Order, {});
    query.FaturaTipi = GnlFat->Ust.Tipi;
    query.TipKontrol = true;
    std::vector<TOffer> open = OpenLines(Order, query);
    std::erase_if(open, [&](const TOffer& offer) { return offer.line.BaglantiNo != GnlFat->Ust.BaglantiNo; });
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

    std::vector<TFifoLine> lines;
    for (const TOffer& offer : open)
        lines.push_back({offer.line.TeslimTarihi, offer.line.Tarih, offer.line.Sira, offer.goods});
    const bool byDate = !scanned && fifoByDelivery.IsOn();
    const TFifoSplit split = SplitFifo(lines, quantity, byDate ? std::optional(GnlFat->Ust.Tarih) : std::nullopt);
    std::vector<TOffer> pieces;
    for (const auto& [line, goods] : split.pieces)
        pieces.push_back({open[line].line, goods, open[line].freeGoods});

    // The rest is delivered beyond the first order line, as far as agreed, or goes without an order.
    QString note;
    if (split.rest > 0 && byDate) {
        const double rate = GetFazTesOran(
                         *form.Query2, GnlFat->Ust.Cari.Kod, query.StokKod, *GnlPrm, GnlFat->Ust.Tarih),
                     beyond = rate > 0 ? std::min(split.rest, pieces.front().goods * rate / 100) : split.rest;
        pieces.push_back({pieces.front().line, beyond, 0});
        if (beyond < split.rest)
            note = Msg(22301, "%1 exceeds what may be delivered beyond").arg(FormatAmount(split.rest - beyond));
    } else if (split.rest > 0) {
        pieces.push_back({pieces.back().line, split.rest, 0});
        note = FormatAmount(split.rest) + ' ' + Msg(1794, "is not covered by an open order");
    }
    if (!scanned)
        FocusAndSelect(form.Kod, true);
    if (!StorePieces(pieces, byDate ? pieces.size() : split.pieces.size()))
        FocusAndSelect(scanned ? static_cast<TWinControl*>(form.Kod) : form.Miktar, true);
    else if (!note.isEmpty())
        form.Report(note);
    return true;
}

// The typed line, once for each piece: all of them or none. Those behind the linked ones go without an order.
bool TLineSources::StorePieces(const std::vector<TOffer>& pieces, size_t linked)
{
    const TEditedRow row{*form.KalemQ};
    const TGnlKalem typed = form.FGnlKalem;
    std::vector<QVariant> values;
    for (int i = 0; i < form.KalemQ->FieldCount(); i++)
        values.push_back(form.KalemQ->Fields(i).Value());
    const QString project = row.Text("PROJE_KODU");
    QString serial = form.retSeriNo;
    const int depot = row.Integer("DEPO_KODU");
    const bool keepsDepot = GnlPrm->SIPDEPOKODKULLAN == 'E' || (form.DepoKod && !form.DepoKod->Enabled());
    const QScopedValueRollback busy(splitting, true);
    return form.Feed->AddEach(pieces.size(), [&](size_t i) {
        form.FGnlKalem = typed;
        form.retSeriNo = serial;
        for (size_t column = 0; column < values.size(); column++)
            form.KalemQ->Fields(int(column)).Set(values[column]);
        if (!TakeOver(Order, pieces[i]))
            return form.Report(Msg(1796, "The document has no such open line."));
        if (i >= linked)
            Unlink(Order);
        else
            TakeShares(true);
        if (form.Proje && !project.isEmpty())
            row.Set("PROJE_KODU", project);
        row.Set("DEPO_KODU", keepsDepot ? depot : pieces[i].line.DepoKodu);
        form.Extras->AskSerials();
        if (const auto& chosen = form.FGnlKalem.Seriler; chosen && chosen->size() == 1 && chosen->front().Miktar > 1)
            serial = chosen->front().SeriNo;  // a lot: it is proposed for the next piece
        form.StoreCurrentLine(&form);
    });
}
