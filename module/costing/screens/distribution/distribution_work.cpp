// Expenses and movements are listed, and one is spread over the other.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/costing/dialogs/distribution/premium_returns.h"
#include "module/costing/rules/distribution/cost_spreading.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/costing/screens/distribution/distribution_form.h"

using namespace cost_columns;

// Fills the grids from fEslestirmeYapi and spreads an expense over its movements. ShowCosts lists
// the expenses and selects the first; CostSelected then shows its movements, the link to its
// returns and the line that describes it. A change of amount or way sets the shares to zero, or
// lists the movements again if returns were deducted. Distribute needs an expense, a way and at
// least one movement, in that order, and then writes the shares. Methods that write a single
// column count rows from 1 along Hareketler, so the grid must show that same expense in the same
// order.
TMaliyetGridFrame& TfrmMaliyetDagitim::ActiveList()
{
    return IsFree() ? static_cast<TMaliyetGridFrame&>(*FrmMaliyetSerbestGridMasraf) : *FrmMaliyetGridMasraf;
}

// Typed expenses are found by place and invoice expenses by line key, so column and search must
// change together. An empty cell converts to 0, which stands for no expense; neither key may
// therefore be 0.
TMaliyetFisTra* TfrmMaliyetDagitim::CostOfRow(int row)
{
    const int key = ActiveList().grid->Cells(IsFree() ? int(fcPlace) : int(ecKey), row).toInt();
    if (!key)
        return nullptr;
    return IsFree() ? fEslestirmeYapi.FindBySiraNo(key) : fEslestirmeYapi.FindByStharIncKeyNo(key);
}

// ---- Rows

static void FillRows(TMaliyetGridFrame& list, const auto& items, const auto& cells)
{
    // Cleared first, so that no key of the former list lingers in the blank row that an empty one
    // leaves.
    list.ClearGrid();
    TKorCompGrid& grid = *list.grid;
    // Keeps one data row even without items. That row has no key, and CostOfRow answers null for
    // it.
    grid.SetDataRowCount(std::max(1, int(items.size())));
    // The empty string in front fills column 0, the pointer, so that the first cell of an item
    // lands in column 1.
    for (int row = grid.FixedRows(); const auto& item : items)
        grid.SetRows(row++, QStringList{QString()} + cells(item));
}

static TAltFat InvoiceKind(const THizmetSthar& line)
{
    // Whatever is not marked as a sales invoice counts as a purchase.
    return line.FatuirsFtIrsIp == AltFatKod[afSFat] ? afSFat : afAFat;
}

static QString KindName(const THizmetSthar& line)
{
    return InvoiceKind(line) == afSFat ? Msg(1746, "Sales invoice") : Msg(1747, "Purchase invoice");
}

QString DagitimTipiAdi(TDagitimTipi way)
{
    switch (way) {
    case dtMiktar: return Msg(501, "Quantity");
    case dtTutar: return Msg(961, "Amount");
    case dtMiktarXAgirlik: return Msg(5861, "Quantity x weight");
    case dtMiktarXTutar: return Msg(5891, "Quantity x amount");
    // Shares the last return with values outside the enum.
    case dtSecilmedi: break;
    }
    return Msg(3413, "Not chosen");
}

// The first columns of both lists
static QStringList InvoiceCells(const THizmetSthar& line)
{
    // Nine cells for columns 1 to 9. Both lists append their own after them, so one more here
    // would shift both.
    return {"...", KindName(line), FatTipAdi(TFatTip(line.FatuirsTipi)), line.FatuirsFatuNo, line.FatuirsCariKodu,
        line.CariIsim, DateText(line.FatuirsTarih), line.StSabitStokKodu, line.StSabitStokAdi};
}

void TfrmMaliyetDagitim::ShowCosts()
{
    const auto amount = [this](double value) { return FormatNDSValue(value, fNDS[ndstTutar]); };
    // A way that is not chosen is written as -1, the index of a combo box without a selection.
    const auto way = [](const TMaliyetFisTra& cost) {
        return QString::number(cost.DagitimTipi == dtSecilmedi ? -1 : int(cost.DagitimTipi));
    };
    if (IsFree())
        FillRows(*FrmMaliyetSerbestGridMasraf, fEslestirmeYapi.Masraflar, [&](const TMaliyetFisTra& cost) {
            // The order is that of TFree. The empty string holds the place of fcRun, so that
            // SiraNo lands in fcPlace, where CostOfRow looks for it.
            return QStringList{cost.SerbestBelgeTipi == dtSatis ? Msg(1105, "Sale") : Msg(1104, "Purchase"),
                cost.SerbestBelgeNo, cost.SerbestCariKodu, CustomerName(cost.SerbestCariKodu), amount(cost.Tutar),
                DagitimTipiAdi(cost.DagitimTipi), way(cost), QString::number(cost.SerbestBelgeTipi), QString(),
                QString::number(cost.SiraNo)};
        });
    else
        FillRows(*FrmMaliyetGridMasraf, fEslestirmeYapi.Masraflar, [&](const TMaliyetFisTra& cost) {
            const THizmetSthar& line = cost.HizmetSthar;
            const bool isNew = fActiveMode == amInsert;  // a saved voucher is part of what was spread
            // Continues at ecGross, the tenth column. Nothing is given for ecRun, as it is the
            // last and CostLook draws its picture.
            return InvoiceCells(line)
                + QStringList{amount(line.StharNetTut), isNew ? amount(cost.DagitilanMasraf) : QString(),
                    amount(cost.Tutar), DagitimTipiAdi(cost.DagitimTipi), QString::number(cost.StharIncKeyNo),
                    way(cost), line.FatuirsFtIrsIp};
        });
    // The pointer moves first, so that CurrentCost and the movements shown belong to the same row.
    // CostSelected is then called directly and refreshes them even if the pointer was in row 1
    // already.
    ActiveList().grid->MoveTo(ActiveList().grid->FixedCols(), 1);
    CostSelected(1);
}

// A blank row passes null to all three, which empties the movements, disables the link and hides
// the description.
void TfrmMaliyetDagitim::CostSelected(int row)
{
    const TMaliyetFisTra* cost = CostOfRow(row);
    ShowMovements(cost);
    ShowReturnLink(cost);
    ShowCostInfo(cost);
}

void TfrmMaliyetDagitim::ShowMovements(const TMaliyetFisTra* cost)
{
    TFrmMaliyetGrid& list = *FrmMaliyetGridHareket;
    if (!cost)
        return list.ClearGrid();
    const int amounts = fNDS[ndstTutar], quantities = fNDS[ndstMiktar];
    // The cell of mcLeft is filled only for a movement marked IadeLIFO, and is empty otherwise.
    // Its decimals are those of amounts when the expense is spread by amount.
    FillRows(list, cost->Hareketler, [&](const TMaliyetFisSthar& movement) {
        const THizmetSthar& line = movement.HizmetSthar;
        return InvoiceCells(line)
            + QStringList{FormatNDSValue(line.StharMiktar1, quantities), FormatNDSValue(line.StharBrutTut, amounts),
                FormatNDSValue(line.StharNetTut, amounts), FormatNDSValue(line.StSabitBirimAgirlik, quantities),
                movement.DagitimYapilacak ? "E" : "H",
                movement.IadeLIFO
                    ? FormatNDSValue(movement.DagitimaEsasTutMik, cost->DagitimTipi == dtTutar ? amounts : quantities)
                    : QString(),
                FormatNDSValue(movement.Tutar(), amounts), QString::number(movement.StharIncKeyNo),
                line.FatuirsFtIrsIp};
    });
    // One marked movement is enough to show the column. If none is left, it is hidden again for
    // the next expense.
    ShowLeftColumn(std::ranges::any_of(cost->Hareketler, &TMaliyetFisSthar::IadeLIFO));
    if (cost->IadeLIFO)
        ShowLeftAfterReturns(*cost);
}

void TfrmMaliyetDagitim::ShowLeftColumn(bool on)
{
    // StrColumns counts from 0 without the pointer column, so mcLeft, number 15, is at index 14.
    TStrColumn& left = FrmMaliyetGridHareket->grid->StrColumns(mcLeft - 1);
    left.SetColVisible(on);
    left.SetWidth(150);
}

// What the returns left of the movements: the cost is spread by it.
void TfrmMaliyetDagitim::ShowLeftAfterReturns(const TMaliyetFisTra& cost)
{
    TKorCompGrid& grid = *FrmMaliyetGridHareket->grid;
    // The column shows net amounts for the two ways that work with amounts, and quantities for the
    // others.
    const bool byAmount = cost.DagitimTipi == dtTutar || cost.DagitimTipi == dtMiktarXTutar;
    ShowLeftColumn(true);
    for (int row = 1; const TMaliyetFisSthar& movement : cost.Hareketler)
        grid.SetCells(mcLeft, row++,
            byAmount ? FormatNDSValue(movement.HizmetSthar.StharNetTut, fNDS[ndstTutar])
                     : FormatNDSValue(movement.HizmetSthar.StharMiktar1, fNDS[ndstMiktar]));
}

void TfrmMaliyetDagitim::ShowCostInfo(const TMaliyetFisTra* cost)
{
    // The panel is there only while an expense is selected.
    pnlActiveMasrafBilgi->SetVisible(cost);
    if (!cost)
        return;
    const auto part = [](const QString& title, const QString& value) { return title + " (" + value + ')'; };
    const THizmetSthar& line = cost->HizmetSthar;
    // A typed expense has no line key. Its kind, number and customer come from the Serbest fields,
    // because its invoice line is not filled.
    const QString kind = cost->StharIncKeyNo ? KindName(line)
        : cost->SerbestBelgeTipi == dtSatis
        ? Msg(1105, "Sale")
        : Msg(1104, "Purchase");
    QStringList parts{part(Msg(2788, "Kind"), kind),
        part(Msg(1114, "Document no"), cost->StharIncKeyNo ? line.FatuirsFatuNo : cost->SerbestBelgeNo),
        part(Msg(943, "Customer code"), cost->StharIncKeyNo ? line.FatuirsCariKodu : cost->SerbestCariKodu)};
    // Only an expense from an invoice has a stock code to show.
    if (cost->StharIncKeyNo)
        parts += part(Msg(500, "Stock code"), line.StSabitStokKodu);
    lblActiveMasrafBilgi->SetCaption(Msg(3414, "The movements are those of") + ' ' + parts.join(" / "));
}

// ---- Changes of an expense

// Its movements have shares of what it was before: they are spread again before the voucher can be saved.
void TfrmMaliyetDagitim::ForgetShares(TMaliyetFisTra& cost)
{
    // Only the shares go. The movements stay listed and keep their choice of taking part.
    for (TMaliyetFisSthar& movement : cost.Hareketler)
        movement.SetTutar(0);
    ShowShares(cost);
}

void TfrmMaliyetDagitim::SetAmount(TMaliyetFisTra& cost, double amount)
{
    // Compared as rounded: with two decimals 100.004 and 100.00 are the same amount, and shares
    // already spread survive a cell that was merely opened and left.
    if (RoundToDecimals(cost.Tutar, fNDS[ndstTutar]) == RoundToDecimals(amount, fNDS[ndstTutar]))
        return;
    cost.Tutar = amount;
    ForgetShares(cost);
}

void TfrmMaliyetDagitim::SetSpreading(TMaliyetFisTra& cost, int way)
{
    // A box without a selection gives -1 and changes nothing. Choosing the same way again keeps
    // the shares.
    if (way < 0 || cost.DagitimTipi == way)
        return;
    cost.DagitimTipi = TDagitimTipi(way);
    // Listing again replaces the movements and clears the mark, so the deduction has to be asked
    // for anew through the link.
    if (cost.IadeLIFO)  // returns were deducted for the other way
        ListMovements(cost);
    else
        ForgetShares(cost);
}

void TfrmMaliyetDagitim::ShowShares(const TMaliyetFisTra& cost)
{
    TKorCompGrid& grid = *FrmMaliyetGridHareket->grid;
    for (int row = 1; const TMaliyetFisSthar& movement : cost.Hareketler)
        grid.SetCells(mcShare, row++, FormatNDSValue(movement.Tutar(), fNDS[ndstTutar]));
}

// ---- Premiums

static std::vector<TMaliyetFisSthar> PremiumMovements(const TMaliyetFisTra& cost)
{
    const THizmetSthar& line = cost.HizmetSthar;
    QStringList keys;
    // The keys of the movements are found through the number, customer and kind of the invoice;
    // their rows are then read in one query.
    for (const int key :
        THizmetMaliyetMas::GetIadeHaricStokHareketList(line.FatuirsFatuNo, line.FatuirsCariKodu, InvoiceKind(line)))
        keys += QString::number(key);
    return DagitimHareketleri({Sql("STHAR_INCKEYNO In %1", keys)});
}

static bool HasPremiumReturns(const THizmetSthar& line)
{
    return !THizmetMaliyetMas::GetIadeStokHareketList(line.FatuirsFatuNo, line.FatuirsCariKodu, InvoiceKind(line))
                .empty();
}

void TfrmMaliyetDagitim::ShowReturnLink(const TMaliyetFisTra* cost)
{
    // The order of the tests matters: null is ruled out before the expense is used, and returns
    // are looked up only for premiums.
    iadeLifo_Lbl->SetEnabled(IsPremium() && cost && HasPremiumReturns(cost->HizmetSthar));
}

void TfrmMaliyetDagitim::iadeLifo_LblClick(TComponent*)
{
    TMaliyetFisTra* cost = CurrentCost();
    if (!cost || cost->DagitimTipi == dtSecilmedi)
        return void(ShowMessageDialog(Msg(3409, "Choose how to spread it."), mkNotice));
    // The movements are read afresh before returns are deducted, so a second click does not build
    // on the first deduction. Shares and ticks set before are lost with the old list.
    ListMovements(*cost);
    const THizmetSthar& line = cost->HizmetSthar;
    if (PrimeEsasIadeGoster(line.FatuirsFatuNo, line.FatuirsCariKodu, line.FatuirsFtIrsIp, *cost))
        ShowLeftAfterReturns(*cost);
}

// ---- What the user asks for

void TfrmMaliyetDagitim::ExpensesRunClick(TComponent*)
{
    // Asks only when an expense has movements, as that pairing would be lost. Any answer but yes
    // leaves the list alone.
    if (fEslestirmeYapi.EslestirilenMasrafVarMi()
        && ShowMessageDialog(Msg(3407, "The list has expenses with movements."), mkYesNo) != mrYes)
        return;
    auto costs = DagitilabilirMasraflar(
        IsPremium() ? mdatHizmetPrim : mdatOther, {FrmMaliyetFilterMasraf->SqlFilter()});
    // DeleteAllCosts hangs on the grid's event for deleting all rows and empties the list. The new
    // expenses are therefore put in after this call, not before.
    FrmMaliyetGridMasraf->DeleteAllRows();
    fEslestirmeYapi.Masraflar = std::move(costs);
    if (fEslestirmeYapi.Masraflar.empty())
        ShowMessageDialog(Msg(40314, "There is no such expense. Listed are services"), mkNotice);
    // One answer holds for the whole list; each premium then gets the movements of its own
    // invoice.
    if (IsPremium() && !fEslestirmeYapi.Masraflar.empty()
        && ShowMessageDialog(Msg(3432, "Bring the movements that earned them?"), mkYesNo) == mrYes)
        for (TMaliyetFisTra& cost : fEslestirmeYapi.Masraflar)
            cost.Hareketler = PremiumMovements(cost);
    // Runs for an empty result too, which leaves one blank row and no movements.
    ShowCosts();
}

void TfrmMaliyetDagitim::MovementsRunClick(TComponent*)
{
    if (TMaliyetFisTra* cost = CurrentCost())
        ListMovements(*cost);
    else
        ShowMessageDialog(Msg(3402, "No expense is chosen"), mkNotice);
}

void TfrmMaliyetDagitim::ListMovements(TMaliyetFisTra& cost)
{
    // The tick alone is not enough: outside premiums the filter decides, whatever the box says.
    // The former list is replaced as a whole.
    cost.Hareketler = IsPremium() && cbAltFilterPrimeEsasHareketler->Checked()
        ? PremiumMovements(cost)
        : DagitimHareketleri({FrmMaliyetFilterHareket->SqlFilter()});
    // The fresh rows have no returns deducted. Left on, the mark would make ShowMovements fill the
    // column for it.
    cost.IadeLIFO = false;
    ShowMovements(&cost);
    ShowReturnLink(&cost);
}

void TfrmMaliyetDagitim::Distribute()
{
    const auto tell = [](const QString& reason) { ShowMessageDialog(reason, mkNotice); };
    TMaliyetFisTra* cost = CurrentCost();
    if (!cost)
        return tell(Msg(3408, "Choose an expense first."));
    if (cost->DagitimTipi == dtSecilmedi)
        return tell(Msg(3409, "Choose how to spread it."));
    if (cost->Hareketler.empty())
        return tell(Msg(3575, "There are no movements."));
    // Writes the shares into the movements of this expense. Since the rows stay the same, only
    // their share column is drawn again.
    Dagit(*cost, cost->DagitimTipi);
    ShowShares(*cost);
}
