// The page with the values of one feature across.
#include "module/conditions/dialogs/combination_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"

// Shows variants as a table, with the values of one feature across and one price for each row. The
// matrix holds the state, and each change goes there first and is then drawn from it, so
// FillOutList never reads the grid. Below its rows the grid has one more for the totals, which has
// no entry in matrix.Rows. Column numbers depend on the features and on whether sets are ordered,
// so AddColumns must run before anything is shown or looked up by column.
void TMatrixCombinations::Build(const TCombinationStock& of, TVariantMatrix variants)
{
    Prepare(of);
    matrix = std::move(variants);
    for (TVariantMatrix::TRow& row : matrix.Rows) {
        const double own = row.Fiyat;
        for (TVariantMatrix::TCell& cell : row.Cells) {
            const TCmbFrmInputRec earlier = of.InputValue(cell.YapKod);
            // A request without lines starts with the quantities of one set.
            cell.Miktar = of.Request.Lines.empty() ? cell.SetMiktari : earlier.Miktar;
            // A row without a price takes the first one found in its earlier lines, in foreign
            // currency if the line has one.
            if (row.Fiyat <= 0)
                row.Fiyat = earlier.DovTip ? earlier.DovFiyat : earlier.Fiyat;
        }
        row.Dahil = !Sets() || row.Total() != 0;
        // The price that FillOutList compares with. If a row has no price of its own and 12 was
        // chosen before, a new entry keeps 0 here, so 12 is given out again; an existing entry
        // keeps 12, so nothing is given until the user changes it.
        earlierPrices.push_back(of.IsNewEntry() ? own : row.Fiyat);
    }
    pnlAsorti->SetVisible(Sets());
    sbAsorti->SetVisible(!Sets());
    neSetmik->TypeOfField = taInteger;
    // The common number is shown only if it is whole and the same in all rows: 2 and 2 show 2, but
    // 2 and 3 leave the field empty and setsOfAll at -1.
    const double sets = matrix.Rows.empty() ? 0 : matrix.Rows.front().Sets();
    if (sets == std::floor(sets)
        && std::ranges::all_of(matrix.Rows, [&](const auto& row) { return row.Sets() == sets; }))
        setsOfAll = int(sets);
    neSetmik->SetText(setsOfAll < 0 ? QString() : QString::number(setsOfAll));
    ncAsorti->OnSelectCell = Method(this, &TMatrixCombinations::ncAsortiSelectCell);
    ncAsorti->OnKeyDown = Method(this, &TMatrixCombinations::ncAsortiKeyDown);
    if (Sets())
        ncAsorti->OnCellDone = Method(this, &TMatrixCombinations::CellDone);
    ncAsorti->SetPopupMenu(AsortiPopUp);
    AsortiPopUp->OnPopup = Method(this, &TMatrixCombinations::AsortiPopUpPopup);
    AddColumns();
    ShowAll();
}

void TMatrixCombinations::AddColumns()
{
    const QString total = Msg(997, "Total quantity");
    for (const TEsnOzellik& feature : matrix.RowFeatures)
        AddColumn(CodeAndName(feature.Kod, feature.Aciklama), 140, taLeftJustify);
    if (Sets()) {
        colAsortiDahil = AddColumn("Faturaya Ekle", 100, taCenter);
        colAsortiTopMik = AddColumn(total, 104, taRightJustify, neAsortiMiktar);
        colAsortiLot = AddColumn("Set Miktarı", 90, taRightJustify, neAsortiMiktar);
    }
    // The value columns must stay together, from here up to the price: IsValueColumn and the index
    // into Cells depend on it. After five other columns the first value is in column 6.
    colSutunOzBas = ncAsorti->StrColumnCount() + 1;
    for (const QString& value : matrix.Columns)
        AddColumn(CodeAndName(value, matrix.ColumnFeature.NameOf(value)), 86, taRightJustify, neAsortiMiktar);
    colAsortiFiyat = AddColumn("Asorti Fiyat", 96, taRightJustify, neAsortiFiyat);
    if (!Sets())
        colAsortiTopMik = AddColumn(total, 104, taRightJustify);
    FirstInputColumn = Sets() ? colAsortiLot : colSutunOzBas;
    ncAsorti->SetDataRowCount(int(matrix.Rows.size()) + 1);
}

// The row of totals gives null as well, so callers may pass any position of the cursor.
const TVariantMatrix::TCell* TMatrixCombinations::CellAt(int col, int row) const
{
    const bool inside = IsValueColumn(col) && row >= 1 && row <= int(matrix.Rows.size());
    return inside ? &matrix.Rows[size_t(row - 1)].Cells[size_t(col - colSutunOzBas)] : nullptr;
}

void TMatrixCombinations::ShowRow(int at)
{
    const TVariantMatrix::TRow& row = matrix.Rows[size_t(at - 1)];
    for (int i = 0; i < row.Values.size(); i++)
        ncAsorti->SetCells(1 + i, at, CodeAndName(row.Values[i], matrix.RowFeatures[size_t(i)].NameOf(row.Values[i])));
    // A cell without a code has no variant behind it and stays blank, which sets it apart from a
    // quantity of 0.
    for (int col = colSutunOzBas; col < colAsortiFiyat; col++)
        if (!CellAt(col, at)->YapKod.isEmpty())
            SetNumber(col, at, CellAt(col, at)->Miktar);
    SetNumber(colAsortiFiyat, at, row.Fiyat);
    SetNumber(colAsortiTopMik, at, row.Total());
    // Rounded for display only; the matrix keeps the exact quantities.
    if (Sets())
        SetNumber(colAsortiLot, at, RoundToDecimals(row.Sets(), 2));
}

void TMatrixCombinations::ShowTotals()
{
    const int last = int(matrix.Rows.size()) + 1;
    double all = 0;
    // Without row features, column 1 is not a caption column but holds something else.
    if (!matrix.RowFeatures.empty())
        ncAsorti->SetCells(1, last, Msg(997, "Total quantity"));
    for (int col = colSutunOzBas; col < colAsortiFiyat; col++) {
        const double sum = matrix.ColumnTotal(size_t(col - colSutunOzBas));
        SetNumber(col, last, sum);
        all += sum;
    }
    SetNumber(colAsortiTopMik, last, all);
}

void TMatrixCombinations::ShowAll()
{
    for (int row = 1; row <= int(matrix.Rows.size()); row++)
        ShowRow(row);
    ShowTotals();
}

bool TMatrixCombinations::Editable(int col, int row) const
{
    // The row is checked first, since CellAt returns null for the totals and would be
    // dereferenced.
    return row <= int(matrix.Rows.size()) && (!IsValueColumn(col) || !CellAt(col, row)->YapKod.isEmpty());
}

void TMatrixCombinations::Take(int col, int at, TWinControl&)
{
    TVariantMatrix::TRow& row = matrix.Rows[size_t(at - 1)];
    // A negative quantity counts as 0. In the price column this number is read but not used.
    const double quantity = std::max(neAsortiMiktar->AsFloat(), 0.);
    if (col == colAsortiFiyat)
        row.Fiyat = neAsortiFiyat->AsFloat();
    else if (col == colAsortiLot)
        row.OrderSets(quantity);
    else if (col != colAsortiTopMik) {
        // A quantity brings the row in, but a 0 does not take it out again.
        row.Cells[size_t(col - colSutunOzBas)].Miktar = quantity;
        row.Dahil = row.Dahil || quantity != 0;
    } else if (const double missing = row.OrderTotal(quantity); missing != 0)
        ShowMessageDialog(FormatAmount(missing) + " tane eksik miktar girdiniz.", mkNotice);
    // One entry can change several cells of the row, and with them the totals below.
    ShowRow(at);
    ShowTotals();
}

void TMatrixCombinations::Paint(int col, int row, TCellLook& look)
{
    // Has to be the first case, as the next one indexes matrix.Rows.
    if (row > int(matrix.Rows.size()))
        look.bold = true;
    else if (col == colAsortiDahil)
        look.tick = matrix.Rows[size_t(row - 1)].Dahil ? tkOn : tkOff;
    else if (!Editable(col, row))
        look.background = clBtnFace;
}

void TMatrixCombinations::ncAsortiSelectCell(TComponent*, int col, int row, bool&)
{
    const TVariantMatrix::TCell* cell = CellAt(col, row);
    if (cell && !cell->YapKod.isEmpty())
        sbAsorti->SetPanel(0,
            Msg(3338, "Variant %1")
                .arg(cell->YapKod, QString::number(stock->Request.DepoKodu), FormatAmount(cell->Bakiye)));
    else
        sbAsorti->SetPanel(0, col == colAsortiFiyat ? Msg(3339, "The price holds for all variants") : QString());
}

void TMatrixCombinations::ncAsortiDblClick(TComponent*)  // takes a set out, or in again
{
    if (ncAsorti->Col() != colAsortiDahil || ncAsorti->Row() > int(matrix.Rows.size()))
        return;
    TVariantMatrix::TRow& row = matrix.Rows[size_t(ncAsorti->Row() - 1)];
    // A set that is taken in again starts with one; the number it had before is not kept.
    row.OrderSets(row.Dahil ? 0 : 1);
    typed = true;
    ShowAll();
}

void TMatrixCombinations::ncAsortiKeyDown(TComponent* sender, uint16_t& key, unsigned)
{
    if (key == VK_SPACE && ncAsorti->Col() == colAsortiDahil) {
        key = 0;
        ncAsortiDblClick(sender);
    }
}

void TMatrixCombinations::neSetmikExit(TComponent*)  // a changed number holds for all rows
{
    const int count = neSetmik->Text().isEmpty() ? -1 : neSetmik->AsInteger();
    // Leaving the field without a change must not touch the rows. After 3 for all and 5 typed into
    // one row, passing through the field again keeps the 5. An empty field changes nothing, while
    // 0 is a valid number.
    if (count < 0 || count == std::exchange(setsOfAll, count))
        return;
    for (TVariantMatrix::TRow& row : matrix.Rows)
        row.OrderSets(count);
    typed = true;
    ShowAll();
}

void TMatrixCombinations::AsortiPopUpPopup(TComponent*)
{
    mnMiktarSifir->Visible = IsValueColumn(ncAsorti->Col());
    mnMiktarSifir->Caption = ncAsorti->Cells(ncAsorti->Col(), 0) + " için Miktarları Sıfırla ";
}

void TMatrixCombinations::mnMiktarSifirClick(TComponent*)
{
    // Elsewhere the subtraction below would give an index outside Cells.
    if (!IsValueColumn(ncAsorti->Col()))
        return;
    for (TVariantMatrix::TRow& row : matrix.Rows)
        row.Cells[size_t(ncAsorti->Col() - colSutunOzBas)].Miktar = 0;
    ShowAll();
}

std::vector<TKombinasyonKalemRec> TMatrixCombinations::FillOutList()
{
    std::vector<TKombinasyonKalemRec> lines;
    for (size_t i = 0; const TVariantMatrix::TRow& row : matrix.Rows) {
        // 0 stands for a price left alone. If 12 was shown and is now 15, every line of the row
        // gets 15.
        const double price = row.Fiyat != earlierPrices[i++] ? row.Fiyat : 0;
        for (const TVariantMatrix::TCell& cell : row.Cells)
            if (!cell.YapKod.isEmpty()) {
                // Cells with quantity 0 are returned too, and Dahil is not consulted: the
                // quantities alone decide.
                lines.push_back(stock->Line(cell.YapKod, cell.Miktar));
                lines.back().Fiyat = price;
                // Without row features, value(0) gives an empty text where an index would be out
                // of range.
                lines.back().DegerRenkKod = row.Values.value(0);
            }
    }
    return lines;
}
