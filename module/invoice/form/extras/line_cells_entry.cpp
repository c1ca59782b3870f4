// The cells of a line: asked before it is stored, or by a command.
#include "module/core/format/numbers.h"
#include "module/core/rights/program_rights.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/lines/line_cells.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/ui/framework/cells.h"

namespace {
// Lets the user choose the warehouse cells that the goods of a line leave or enter, and keeps the
// choice in line.Hucreler until the row is written. CellSidesOf finds the warehouses concerned;
// they select the right to check and go into the question for the cell library. AskCells works
// before the line is stored, SaveLineCells after it, and two menu commands choose cells for one
// line or cancel those of the whole document. A null Hucreler means that no choice waits, an empty
// list that the line is to have no cells.
struct TCellSides {
    int from = 0, into = 0;  // the warehouses that have cells
    explicit operator bool() const { return from || into; }
    TProgramNo Program() const { return {33, from && into ? 7 : from ? 6 : 5}; }  // transfer, picking, placement
};
constexpr TProgramNo CellCancellation{33, 12};
}

static TCellSides CellSidesOf(TGnlFat& document, const TGnlKalem& line)
{
    if (!document.GoodsChecks.CheckDinamikDepoUstTip() || line.KoliStok || line.IsInParcel()
        || IsHizmetKodu(line.STra_KOD))
        return {};
    // 0 stands for a warehouse without cells, which the bool test of TCellSides relies on.
    const auto withCells = [&](int depot) {
        return document.GoodsChecks.DinamikDepoMu(depot, document.FSube_Kodu) ? depot : 0;
    };
    // A transfer can have cells on both sides. From 1 to 2 with cells in 2 alone gives {0, 2}, and
    // so the program for placement.
    if (document.Ust.FtIrSip == afLokalDepo)
        return {withCells(line.DEPO_KODU), withCells(line.Gir_Depo_Kodu)};
    if (AltFatGC[document.Ust.FtIrSip] == 'G')
        return {.into = withCells(line.DEPO_KODU)};
    return {.from = withCells(line.DEPO_KODU)};
}

bool TLineExtras::DynamicWarehouseAllowed(const TGnlKalem& line, bool cancel) const
{
    const TCellSides sides = CellSidesOf(*GnlFat, line);
    // With cancel set, the right to delete under CellCancellation is enough, even without the
    // right to the program itself.
    return sides
        && (CheckDateLockForDate(sides.Program(), poView)
            || (cancel && CheckDateLockForDate(CellCancellation, poDelete)));
}

// stored: the line of the document that it stands for; null: a new one
std::shared_ptr<const TCellMoves> TLineExtras::OpenDynamicWarehouse(
    const TGnlKalem& line, const TGnlKalem* stored) const
{
    auto* ask = cell_library::OpenDinamikDepoForFatura();
    if (!ask) {
        ShowMessageDialog(Msg(3141, "The library for warehouses with cells is"), mkNotice);
        return nullptr;
    }
    const TCellSides sides = CellSidesOf(*GnlFat, line);
    // The rows of deleted lines are passed from the start, as their stored moves are on the way
    // out.
    TCellQuestion question{.stock = line.STra_KOD,
        .variant = line.Yapkod,
        .quantity = CellQuantityOf(line),
        .decimals = GnlFat->NDSVal[ndstMiktar],
        .from = sides.from,
        .into = sides.into,
        .replacedRows = GnlFat->FGnlKalemler.SilinenSatirlar.values()};
    if (stored)
        question.ownRows = {stored->IncKeyNo, stored->IncKeyNo2};
    if (line.Hucreler)
        question.own = *line.Hucreler;
    // Other lines of the same stock and variant may have choices that are not written yet. Their
    // stored rows are named as replaced and their new moves passed as waiting, so that the same
    // goods are not counted twice.
    for (const TGnlKalemPtr& other : GnlFat->FGnlKalemler.KlmList())
        if (other.get() != stored && other->Hucreler && other->STra_KOD == line.STra_KOD
            && other->Yapkod == line.Yapkod) {
            question.replacedRows += {other->IncKeyNo, other->IncKeyNo2};
            question.waiting.insert(question.waiting.end(), other->Hucreler->begin(), other->Hucreler->end());
        }
    const std::optional<TCellMoves> chosen = ask(NeededSession(), question);
    // Null means that the user gave up; a choice without moves still comes back as a list.
    return chosen ? std::make_shared<TCellMoves>(*chosen) : nullptr;
}

// If one of these values changes, the cells have to be chosen again.
static auto WhatCellsHold(const TGnlKalem& line)
{
    return std::tuple(
        QString(line.STra_KOD), QString(line.Yapkod), CellQuantityOf(line), line.DEPO_KODU, line.Gir_Depo_Kodu);
}

// Cells never outlive the quantity that they were chosen for: the user chooses again, or the line has none, which the
// confirmation of the totals tells.
void TLineExtras::AskCells(TGnlKalem& line, bool isNew) const
{
    const TGnlKalem* stored = isNew ? nullptr : form.FAktifKalem;
    if (!GnlFat->GoodsChecks.CheckDinamikDepoUstTip())
        return;
    // A changed line first takes over the choice of the stored one, and is finished if nothing
    // that the cells depend on differs.
    if (isNew)
        line.Hucreler.reset();  // a copy has those of its original
    else if (line.Hucreler = stored->Hucreler; WhatCellsHold(line) == WhatCellsHold(*stored))
        return;
    // The cells of these goods belong to the waybill; SaveLineCells moves them to the invoice
    // line.
    if (GnlFat->IsFatura() && !line.Irsaliyeno.isEmpty() && WaybillHasCells(*GnlFat, line))
        return;
    TSharedReads* const shared = form.Feed->SharedReads();
    // HasCells is skipped where the shared reads already know that no line has stored cells.
    const bool had = stored && (!shared || stored->Hucreler || shared->AnyLineHasStoredCells()) && HasCells(*stored);
    if (!had && !GetOtomatikIslemDepo(line.DEPO_KODU, line.Gir_Depo_Kodu))
        return;
    // No window opens for a quantity of zero or less, during an import from Excel, or without the
    // right.
    const bool asks = CellQuantityOf(line) > 0 && !form.fFromExcel && DynamicWarehouseAllowed(line, false);
    // If a line with cells goes from 10 to 12 and the user gives up the question, it gets an empty
    // list rather than the cells for 10.
    if (const auto chosen = asks ? OpenDynamicWarehouse(line, stored) : nullptr; chosen || had)
        line.Hucreler = chosen ? chosen : std::make_shared<TCellMoves>();
}

void TLineExtras::SaveLineCells(const TGnlKalem& line) const
{
    WriteLineCells(*GnlFat, {&line}, false);
    if (GnlFat->IsFatura() && line.Irs_Inckeyno > 0)
        MoveWaybillCellsToInvoiceLines(*GnlFat, {line.IncKeyNo});
}

// ---- Commands

static void ChooseCells(TMenuContext& d)
{
    d.Change([&] {
        // The line is passed as its own stored version too, so its rows and choice are not taken
        // for those of another line.
        const auto chosen = d.form.Extras->OpenDynamicWarehouse(*d.line, d.line);
        if (chosen)
            d.line->Hucreler = chosen;
        return bool(chosen);
    });
}

static void CancelCells(TMenuContext& d)
{
    auto* agreed = cell_library::OpenDinamikDepoIptalForFatura();
    if (!agreed) {
        ShowMessageDialog(Msg(3141, "The library for warehouses with cells is"), mkNotice);
        return;
    }
    d.Change([&] {
        // Both row keys of each line are collected, and each line gets an empty list, so that no
        // choice made before is written after the cancellation.
        QList<int> rows;
        for (const TGnlKalemPtr& line : d.document.FGnlKalemler.KlmList()) {
            rows += {line->IncKeyNo, line->IncKeyNo2};
            line->Hucreler = std::make_shared<TCellMoves>();
        }
        return agreed(NeededSession(), d.header.FatIrs_No, rows);
    });
}

static const TFormActions cellActions{
    {"DinamikDepoHcreYerletirme1", ChooseCells}, {"DinamikDepoYerletirmeToplamaptali1", CancelCells}};
