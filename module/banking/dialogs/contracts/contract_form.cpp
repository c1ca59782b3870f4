/*
 * Lays out a customer's contracts in a grid and ends with mrOk once one is picked. The constructor
 * keeps its own copy of the list and writes it in the same order under the titles in row 0. Grid
 * row 1 is therefore contract 0, and Chosen gets from row to contract by subtracting one. Sorting
 * the grid alone would break that link.
 */
#include "module/banking/dialogs/contracts/contract_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"

// The order must match the column table in the constructor, since titles and cells are paired by
// position alone.
static QStringList ContractCells(const TContract& contract)
{
    const auto flag = [](bool on) { return on ? "E" : "H"; };
    return {QString::number(contract.BaglantiNo), contract.CariKod, contract.Tipi, contract.Aciklama,
        FormatNDSValue(contract.Tutar, 2), contract.KosulKodu, DateText(contract.KosulTarihi),
        DateText(contract.FiyatTarihi), flag(contract.ChBakKontrol1), flag(contract.ChBakKontrol2),
        contract.AlisHesapKodu, contract.BorcHesapKodu};
}

TBaglantiFrm::TBaglantiFrm(const std::vector<TContract>& offered, bool withConditions)
    : TBasisKorForm(
        nullptr, "BaglantiFrm", {.tag = 34620, .width = withConditions ? 1320 : 660, .height = 300, .catalogue = 1}),
      contracts(offered)
{
    static const std::pair<int, int> columns[] = {{1999, 90}, {943, 90}, {530, 40}, {509, 170}, {1998, 115}, {1907, 85},
        {1908, 90}, {1909, 90}, {4057, 125}, {4058, 110}, {4059, 140}, {4060, 130}};  // title, width
    constexpr int amount = 4;
    // Without conditions the list ends with the amount: columns 0 to 4, so 5 are shown.
    const int shown = withConditions ? int(std::size(columns)) : amount + 1;
    TStrGrid& grid = *BaglantiListesi;
    CanDoSaveFormLayout = false;
    MakeCancelButton(*Iptal);
    grid.SetFixedCols(1);
    grid.SetColCount(shown + 1);
    grid.SetRowCount(int(contracts.size()) + 1);
    grid.SetColWidths(0, TitleWidth(" # "));
    grid.SetCells(0, 0, " # ");
    grid.RowSelect = true;
    for (int i = 0; i < shown; i++)
        grid.AddColumn(InvoiceText(columns[i].first), columns[i].second, i == amount ? taRightJustify : taLeftJustify);
    for (int row = 1; const TContract& contract : contracts) {
        const QStringList cells = QStringList{QString::number(row)} + ContractCells(contract);
        // Runs up to and including shown, because cells[0] is the running number in front of the
        // data.
        for (int column = 0; column <= shown; column++)
            grid.SetCells(column, row, cells[column]);
        row++;
    }
}

void TBaglantiFrm::TamamClick(TComponent*)
{
    // Row 0 holds the titles; Chosen would compute index -1 from it.
    if (BaglantiListesi->Row() < 1)
        RaiseWarning(Msg(2005, "Choose a contract."));
    ModalResult = mrOk;
}
