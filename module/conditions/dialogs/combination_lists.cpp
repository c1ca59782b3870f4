// The two plain pages: all combinations, and rows that the user puts together.
#include "module/conditions/dialogs/combination_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/base/turkish.h"

// Both pages keep their entries in a vector of rows, and the grid is only its picture: grid row n
// shows rows[n - 1], with the quantity in column 1. Build fills the vector from the stock, adds
// the columns in the order that the column constants expect, and shows everything. What the user
// types reaches the vector through Take, and FillOutList makes the lines from the vector without
// reading the cells. The first page has a fixed set of rows that can be sorted, while the second
// lets rows come and go and joins equal ones.
constexpr int ListQuantityColumn = 1;

// A name equal to the code is not repeated: "M" and "Medium" give "M Medium", but "38" and "38"
// give "38".
QString CodeAndName(const QString& code, const QString& name)
{
    return name.isEmpty() || name == code ? code : code + ' ' + name;
}

// An empty value returns early, or its cell would show the unit alone. Trimming removes the blank
// left by a feature without a unit.
static QString ValueCellText(const TEsnOzellik& feature, const QString& value)
{
    return value.isEmpty() ? QString() : (CodeAndName(value, feature.NameOf(value)) + ' ' + feature.OlcuBR).trimmed();
}

static QString FeatureTitle(const TEsnOzellik& feature) { return CodeAndName(feature.Kod, feature.Aciklama); }

// ---- All combinations

constexpr int FixedBalanceColumn = 2, FixedCodeColumn = 3, FirstFixedFeature = 4;

// A second call returns at once and so keeps the quantities typed. The check on the number of rows
// comes before Prepare, so a page that was refused still has no stock and can be tried again.
void TFixedCombinations::Build(const TCombinationStock& of)
{
    constexpr int MostRows = 5000;  // beyond that nobody finds his variant
    if (stock)
        return;
    // An existing entry lists just the known variants that have a quantity in it. A new entry
    // lists all known variants if OnlyKnownVariants is on, and otherwise every combination, known
    // or not.
    if (!of.IsNewEntry() || OnlyKnownVariants.IsOn()) {
        for (const auto& [values, variant] : of.Known)
            if (const double quantity = of.InputValue(variant.YapKod).Miktar; quantity != 0 || of.IsNewEntry())
                rows.push_back({values, variant, quantity});
    } else if (const qint64 count = of.Features.ToplamOzellikSayisi(); count > MostRows)
        RaiseWarning(Msg(-9455, "More than %1 combinations do not fit").arg(MostRows));
    else
        for (qint64 number = 0; number < count; number++) {
            const TVaryant values = of.Features.Kombinasyon(number);
            // A combination without a variant stays in the list with an empty record.
            const TKnownVariant variant = of.Known.contains(values) ? of.Known.at(values) : TKnownVariant();
            rows.push_back({values, variant, of.InputValue(variant.YapKod).Miktar});
        }
    // Has to precede ShowRows, which reads the features through stock.
    Prepare(of);
    ncGiris->OnKeyDown = Method(this, &TFixedCombinations::ncGirisKeyDown);
    AddColumn(Msg(-9451, "Quantity"), 90, taRightJustify, neMiktar);
    AddColumn(Msg(25002, "Balance"), 90, taRightJustify);
    AddColumn(Msg(-1878, "Variant code"), 150, taLeftJustify);
    for (const TEsnOzellik& feature : of.Features.Ozellikler)
        AddColumn(FeatureTitle(feature), 130, taLeftJustify);
    ShowRows();
}

void TFixedCombinations::ShowRows()
{
    const std::vector<TEsnOzellik>& features = stock->Features.Ozellikler;
    ncGiris->SetDataRowCount(int(rows.size()));
    for (int at = 1; const TRow& row : rows) {
        SetNumber(ListQuantityColumn, at, row.quantity);
        SetNumber(FixedBalanceColumn, at, row.variant.Bakiye);
        ncGiris->SetCells(FixedCodeColumn, at, row.variant.YapKod);
        // Feature i stands in column 4 + i, so the third one (i = 2) is in column 6.
        for (int i = 0; i < row.values.size(); i++)
            ncGiris->SetCells(FirstFixedFeature + i, at, ValueCellText(features[size_t(i)], row.values[i]));
        at++;
    }
}

void TFixedCombinations::Take(int col, int row, TWinControl&)
{
    // Rows count from 1 in the grid and from 0 in the vector. A grid row with no entry behind it
    // is ignored.
    if (row <= int(rows.size()))
        SetNumber(col, row, rows[size_t(row - 1)].quantity = neMiktar->AsFloat());
}

void TFixedCombinations::Paint(int col, int row, TCellLook& look)
{
    if (row > int(rows.size()))
        return;
    const TRow& shown = rows[size_t(row - 1)];
    if (col == ListQuantityColumn && shown.quantity != 0)
        look.background = clMoneyGreen;
    if (col == FixedBalanceColumn && shown.variant.Bakiye != 0)
        look.color = shown.variant.Bakiye < 0 ? clRed : clGreen;
}

// Alt with an arrow sorts by the code or the feature of the current column.
void TFixedCombinations::ncGirisKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    const int col = ncGiris->Col();
    // Other keys go on to the grid untouched, and so does Alt with an arrow in the quantity and
    // balance columns.
    if (shift != ssAlt || (key != VK_UP && key != VK_DOWN) || col < FixedCodeColumn)
        return;
    const auto value = [col](const TRow& row) {
        return SortKey(col == FixedCodeColumn ? row.variant.YapKod : row.values[col - FirstFixedFeature]);
    };
    // The key is cleared so that the grid does not move as well. The sort is stable in both
    // directions: sorting by colour and then by size leaves the colours in order within each size.
    if (std::exchange(key, 0) == VK_UP)
        std::ranges::stable_sort(rows, std::less(), value);
    else
        std::ranges::stable_sort(rows, std::greater(), value);
    ShowRows();
}

// Rows with quantity 0 are returned too, so a line of the document whose quantity was cleared is
// still reported.
std::vector<TKombinasyonKalemRec> TFixedCombinations::FillOutList()
{
    std::vector<TKombinasyonKalemRec> lines;
    for (const TRow& row : rows) {
        lines.push_back(stock->Line(row.variant.YapKod, row.quantity));
        // For a combination that has no code yet, the values alone tell which one is meant.
        lines.back().Degerler = row.values;
    }
    return lines;
}

// ---- Rows of the user

constexpr int FirstTypedFeature = 2;

// Not for the quantity column, where the index would fall below 0; callers deal with that one
// first. Column 4 gives feature 2, counted from 0.
const TEsnOzellik& TTypedCombinations::FeatureAt(int col) const
{
    return stock->Features.Ozellikler[size_t(col - FirstTypedFeature)];
}

void TTypedCombinations::Build(const TCombinationStock& of)
{
    Prepare(of);
    ncGirisDinamik->OnKeyDown = Method(this, &TTypedCombinations::ncGirisDinamikKeyDown);
    cbSabitOz->SetStyle(csDropDownList);
    cbSabitOz->SetVisible(false);
    neDinOzellik->SetVisible(false);
    AddColumn(Msg(-9451, "Quantity"), 90, taRightJustify, neDinMiktar);
    // One editor serves all columns of its kind, so Offer has to set it up anew for each cell.
    for (const TEsnOzellik& feature : of.Features.Ozellikler)
        AddColumn(FeatureTitle(feature), 150, taLeftJustify,
            feature.Dinamik ? static_cast<TWinControl*>(neDinOzellik) : cbSabitOz);
    for (const auto& [values, variant] : of.Known)
        if (const double quantity = of.InputValue(variant.YapKod).Miktar; quantity != 0)
            rows.push_back({values, quantity});
    // There is at least one row from here on, as DeleteRow also replaces the last one. Take, Offer
    // and Paint count on it and index rows without a check.
    if (rows.empty())
        rows.push_back({TVaryant(std::ssize(of.Features.Ozellikler))});
    ShowRows();
}

void TTypedCombinations::ShowRows()
{
    ncGirisDinamik->SetDataRowCount(int(rows.size()));
    for (int at = 1; const TRow& row : rows) {
        SetNumber(ListQuantityColumn, at, row.quantity);
        for (int col = FirstTypedFeature; const QString& value : row.values) {
            ncGirisDinamik->SetCells(col, at, ValueCellText(FeatureAt(col), value));
            col++;
        }
        at++;
    }
}

// Does not set typed, because an empty row is no input yet.
void TTypedCombinations::AddRow(TComponent*)
{
    ncGirisDinamik->ClearActiveControl();
    rows.push_back({TVaryant(std::ssize(stock->Features.Ozellikler))});
    ShowRows();
    ncGirisDinamik->SetFocus();
    ncGirisDinamik->MoveTo(ListQuantityColumn, int(rows.size()));
}

void TTypedCombinations::DeleteRow(TComponent*)
{
    // Comes before the erase: Take finds its row by number, and afterwards that number would
    // belong to the row that moved up.
    ncGirisDinamik->ClearActiveControl();
    rows.erase(rows.begin() + ncGirisDinamik->Row() - 1);
    typed = true;
    rows.empty() ? AddRow() : ShowRows();
}

void TTypedCombinations::ncGirisDinamikKeyDown(TComponent*, uint16_t& key, unsigned shift)
{
    if (shift || (key != VK_INSERT && key != VK_DELETE))
        return;
    std::exchange(key, 0) == VK_INSERT ? AddRow() : DeleteRow();
}

void TTypedCombinations::Offer(int col, int row, TWinControl& editor, const QString& text)
{
    if (col == ListQuantityColumn)
        return editor.SetText(text);
    const TEsnOzellik& feature = FeatureAt(col);
    const QString& value = rows[size_t(row - 1)].values[col - FirstTypedFeature];
    if (feature.Dinamik) {
        // The limit of 15 characters is the same one that Take applies to the text.
        neDinOzellik->TypeOfField = feature.VeriTipi == TEsnOzellik::Whole ? taInteger
            : feature.VeriTipi == TEsnOzellik::Number
            ? taDouble
            : taString;
        neDinOzellik->MaxLength = feature.VeriTipi == TEsnOzellik::Letter ? 1 : 15;
        // The bare value and not the text of the cell: that may hold a name and a unit, as in "10
        // cm", which Take would store as part of the value.
        return editor.SetText(value);
    }
    // The choices keep the order of Kalemler, because Take uses the place in the box as the index
    // there. A sorted box would store the wrong code.
    cbSabitOz->Items.Clear();
    for (const TEsnOzKalemRec& choice : feature.Kalemler) {
        const int place = cbSabitOz->Items.Add(CodeAndName(choice.DegerKod, feature.NameOf(choice.DegerKod)));
        // An empty cell proposes the default choice; it becomes the value only when Take runs.
        if (value.isEmpty() ? choice.OnDegerMi : choice.DegerKod == value)
            cbSabitOz->SetItemIndex(place);
    }
}

void TTypedCombinations::Take(int col, int row, TWinControl& editor)
{
    TRow& changed = rows[size_t(row - 1)];
    if (col == ListQuantityColumn)
        changed.quantity = neDinMiktar->AsFloat();
    else if (FeatureAt(col).Dinamik)
        changed.values[col - FirstTypedFeature] = editor.Text().trimmed().left(15);
    else if (cbSabitOz->ItemIndex() >= 0)
        changed.values[col - FirstTypedFeature] = FeatureAt(col).Kalemler[size_t(cbSabitOz->ItemIndex())].DegerKod;
    // Puts the name and the unit back into the cell, where the editor had the bare value.
    ShowRows();
}

void TTypedCombinations::Paint(int col, int row, TCellLook& look)
{
    if (col == ListQuantityColumn && rows[size_t(row - 1)].quantity != 0)
        look.background = clMoneyGreen;
}

// Rows of the same values make one line. Lines of the document whose row is gone come back without a quantity.
std::vector<TKombinasyonKalemRec> TTypedCombinations::FillOutList()
{
    std::vector<TKombinasyonKalemRec> lines;
    // From the values to the index of their line. An index stays valid when lines grows, which a
    // pointer would not.
    std::map<TVaryant, size_t> places;
    const auto add = [&](const TVaryant& values, double quantity) {
        // For values seen before, emplace changes nothing and returns the earlier place. Two rows
        // of the same values with 3 and 5 thus end as one line of 8.
        const auto [place, isNew] = places.emplace(values, lines.size());
        if (isNew) {
            lines.push_back(stock->Line(stock->Known.contains(values) ? stock->Known.at(values).YapKod : QString(), 0));
            lines.back().Degerler = values;
        }
        lines[place->second].Miktar += quantity;
    };
    for (int at = 1; const TRow& row : rows) {
        // Finds the first empty value. A row with a gap is skipped if it has no quantity, as the
        // blank row at the start; otherwise the cursor goes to the gap before the warning is
        // raised.
        if (const int missing = int(row.values.indexOf(QString())); missing < 0)
            add(row.values, row.quantity);
        else if (row.quantity != 0) {
            ncGirisDinamik->SetFocus();
            ncGirisDinamik->MoveTo(FirstTypedFeature + missing, at);
            RaiseWarning(Msg(25003, "Row %1 has no value for")
                             .arg(at)
                             .arg(FeatureTitle(FeatureAt(FirstTypedFeature + missing))));
        }
        at++;
    }
    // Adding 0 leaves a line made from the rows as it is, so only the missing ones are really new.
    for (const auto& [values, variant] : stock->Known)
        if (stock->InputValue(variant.YapKod).KeyValue)
            add(values, 0);
    return lines;
}
