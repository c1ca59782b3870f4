/*
 * Edits the rates and amounts of market fees in a grid, on a copy of the document's record.
 * MarketFees presents that copy as one fee for each row; a typed cell goes through SetDataValue to
 * Take, which brings rate and amount into line and has ShowRow write the row again. OK adds up the
 * fees and puts the copy into the document, so a cancelled dialog leaves the document as it was.
 */
#include "module/invoice/dialogs/market/expenses_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/posting/journal/market_fees.h"

THalFatMasrafGiris::THalFatMasrafGiris(TComponent* owner, TGnlFat& document)
    : TKorForm(owner, "HalFatMasrafGiris", {.width = 920, .height = 340, .catalogue = 1}), FGnlFat(document),
      working(document.FatHalEkBilgiler)
{
    SetCaption("Hal Faturası Masraf Girişi");
    Position = poMainFormCenter;
    KeyPreview = true;
    MakeCancelButton(*IptalBtn);
    new TTypedFields(*this);
    nedblField->TypeOfField = taDouble;
    nedblField->SetVisible(false);

    TKorCompGrid& grid = *ncgHalMasraf;
    for (const char* title : {"Masraf Oranı", "Masraf KDV Oranı", "Masraf Tutarı", "Masraf KDV Tutarı"}) {
        grid.AddColumn(title, 135, taRightJustify);
        // The four columns share one edit. The total gets none and is disabled, as ShowRow
        // calculates it from amount and VAT.
        grid.SetColumnControl(grid.StrColumnCount() - 1, nedblField);
    }
    grid.AddColumn(Msg(5086, "Total"), 135, taRightJustify).ColEnabled = false;
    grid.SetColWidths(colName, 200);
    grid.SetDataRowCount(int(MarketFees(working).size()));
    // Row 0 holds the titles, so row n shows the fee at n - 1.
    for (int row = 1; row < grid.RowCount(); row++)
        ShowRow(row);
    grid.OnGetDataValue = Method(this, &THalFatMasrafGiris::GetDataValue);
    grid.OnSetDataValue = Method(this, &THalFatMasrafGiris::SetDataValue);
    grid.OnCellDone = Method(this, &THalFatMasrafGiris::NextCell);
}

void THalFatMasrafGiris::ShowRow(int row)
{
    const TMarketFee fee = MarketFees(working).at(size_t(row - 1));
    const auto amount = [&](double value) { return FormatNDSValue(value, FGnlFat.NDSVal[ndstTutar]); };
    ncgHalMasraf->SetRows(row,
        {fee.name, FormatAmount(fee.rate), FormatAmount(fee.vatRate), amount(fee.amount), amount(fee.vat),
            amount(fee.amount + fee.vat)});
}

void THalFatMasrafGiris::GetDataValue(TComponent*, int, int, const QString& text)
{
    nedblField->SetText(FormatAmount(TextToFloat(text), {.thousands = false}));
}

void THalFatMasrafGiris::SetDataValue(TComponent*, int col, int row, QString& text)
{
    // Takes a value only if it differs from the one shown. Otherwise merely passing through a cell
    // would cut a calculated rate down to its visible digits. Negative input counts as 0.
    if (const double typed = TextToFloat(nedblField->Text()); typed != TextToFloat(text))
        Take(col, row, std::max(typed, 0.0));
    text = ncgHalMasraf->Cells(col, row);
}

// The totals calculate each amount from its rate again, so the rate of a typed amount is not rounded.
void THalFatMasrafGiris::Take(int col, int row, double typed)
{
    // The members of a fee refer to the working copy, so assigning through this const object
    // changes the copy.
    const TMarketFee fee = MarketFees(working).at(size_t(row - 1));
    const double gross = FGnlFat.Ust.BrutTutar;
    const int decimals = FGnlFat.NDSVal[ndstTutar];
    // With a gross of 2000 a typed amount of 50 gives the rate 2.5, and a VAT of 9 on that 50
    // gives 18. A whole of 0 gives 0 instead of a division by zero.
    const auto percent = [](double part, double whole) { return whole == 0 ? 0 : double(100.0L * part / whole); };
    if (col == colRate || col == colVatRate) {
        (col == colRate ? fee.rate : fee.vatRate) = typed;
        fee.ApplyRates(gross, decimals);
    } else if (col == colAmount) {
        fee.amount = RoundToDecimals(typed, decimals);
        if (fee.amount > 0)
            fee.rate = percent(fee.amount, gross);
    } else {
        // There is no VAT without an amount, so whatever is typed then becomes 0.
        fee.vat = fee.amount > 0 ? RoundToDecimals(typed, decimals) : 0;
        if (fee.vat > 0)
            fee.vatRate = percent(fee.vat, fee.amount);
    }
    ShowRow(row);
}

// Enter passes over a cell in which nothing was typed.
void THalFatMasrafGiris::KeyDown(uint16_t& key, unsigned shift)
{
    if (key != VK_RETURN || ActiveControl() != ncgHalMasraf)
        return TKorForm::KeyDown(key, shift);
    key = 0;
    NextCell(ncgHalMasraf->Col(), ncgHalMasraf->Row());
}

void THalFatMasrafGiris::NextCell(int col, int row)
{
    // Enter walks through the columns up to the VAT, then to the rate in the next row; the total
    // is passed over. In the last row the cursor stays on the VAT.
    if (col < colVat)
        ncgHalMasraf->MoveTo(col + 1, row);
    else if (row + 1 < ncgHalMasraf->RowCount())
        ncgHalMasraf->MoveTo(colRate, row + 1);
}

void THalFatMasrafGiris::TamamBtnClick(TComponent*)
{
    ncgHalMasraf->ClearActiveControl();
    // With a gross of 0 an amount of 0 says nothing about what was wanted, so typed rates are kept
    // in that case.
    for (const TMarketFee& fee : MarketFees(working))
        if (fee.amount == 0 && FGnlFat.Ust.BrutTutar != 0)  // else the totals would charge it again from its rate
            fee.rate = fee.vat = 0;
    SumMarketFees(working);
    FGnlFat.FatHalEkBilgiler = working;
    ModalResult = mrOk;
}

static const TScreenEntry marketExpenses{
    TDocScreen::MarketExpenses, [](const TScreenCall& call) {
        return NewDialog<THalFatMasrafGiris>(call.owner, call.document)->ShowModal() == mrOk;
    }};
