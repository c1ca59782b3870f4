/*
 * Moves a GEKAP item between its record and a group of controls, in the same way for a line and
 * for a packaging row. SetUp comes first, because Show limits the status to the entries that SetUp
 * added. Show then fills the fields, Calculate follows each change of quantity, unit or status,
 * and Take completes the item before it is saved. The functions keep no state: the position in a
 * list box is translated to a number through the item, so the item passed to Calculate and Take
 * must be the one last shown.
 */
#include "module/invoice/dialogs/packaging/item_fields.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"

// The messages follow each other in the order of the statuses: status 2 is message 3288.
static QString StatusText(int status) { return GetModuleMessageText(3286 + status, 4); }

// Units without a name are left out, except the item's own. With 1 named, 2 unnamed and 3 named,
// and the item in unit 1, the result is {1, 3}, so position 1 means unit 3. Show and Calculate
// both count on this order.
static std::vector<int> OfferedUnits(const TGekapItem& item)
{
    std::vector<int> numbers;
    for (const auto& [number, unit] : item.OlcuBrList)
        if (!unit.name.isEmpty() || number == item.OlcuBr)
            numbers.push_back(number);
    return numbers;
}

// The -1 for a missing value leaves a list box without a selection.
static int PlaceIn(const std::vector<int>& list, int value)
{
    const auto found = std::ranges::find(list, value);
    return found == list.end() ? -1 : int(found - list.begin());
}

void TGekapFields::SetUp(TGekapDurum lastStatus) const
{
    for (TComboBox* choice : {&unit, &status, &basis})
        choice->SetStyle(csDropDownList);
    // Calculate turns the position straight into a TGekapDurum, so the entries must start at gdBey
    // and have no gaps.
    for (int i = gdBey; i <= lastStatus; i++)
        status.Items.Add(StatusText(i));
    for (TKorEdit* shown : {&name, &price, &currency, &amount}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
}

void TGekapFields::Show(const TGekapItem& item) const
{
    code.SetText(item.StokKodu);
    name.SetText(item.StokAdi);
    quantity.SetFloat(item.Miktar);
    unit.Items.Clear();
    for (const int number : OfferedUnits(item))
        unit.Items.Add(item.OlcuBrList.at(number).name);
    unit.SetItemIndex(PlaceIn(OfferedUnits(item), item.OlcuBr));
    price.SetFloat(item.BirimFiyat);
    currency.SetText(item.ParaBirimi);
    amount.SetFloat(item.Tutar);
    // A status beyond the offered ones is shown as the last: with three entries, status 3 gets
    // position 2. An item without a code starts at gdBey.
    status.SetItemIndex(item.StokKodu.isEmpty() ? gdBey : std::min<int>(item.GekapDurumu, status.Items.Count() - 1));
    basis.Items.Clear();
    for (const int number : item.Dayanaklar)
        basis.Items.Add(DayanakAciklamasi(number));
    basis.SetItemIndex(PlaceIn(item.Dayanaklar, item.Dayanak));
    basis.SetEnabled(status.ItemIndex() == gdBey);
}

void TGekapFields::Calculate(TGekapItem& item) const
{
    basis.SetEnabled(status.ItemIndex() == gdBey);
    if (!basis.Enabled())
        basis.SetItemIndex(-1);
    TGekapItem typed = item;
    // For a line tied to an invoice the quantity is disabled, and quantity and unit stay those of
    // the item.
    if (quantity.Enabled() && unit.ItemIndex() >= 0) {
        typed.Miktar = quantity.AsFloat();
        typed.OlcuBr = OfferedUnits(item).at(size_t(unit.ItemIndex()));
    }
    typed.GekapDurumu = TGekapDurum(status.ItemIndex());
    if (typed.Miktar == item.Miktar && typed.OlcuBr == item.OlcuBr && typed.GekapDurumu == item.GekapDurumu)
        return;
    // Set back to GekapTutar first, so that the calculation does not start from a unit price left
    // by an earlier one.
    typed.BirimFiyat = typed.GekapTutar;
    typed.GekapTutarHesapla();
    item = typed;
    price.SetFloat(item.BirimFiyat);
    amount.SetFloat(item.Tutar);
}

TWinControl* TGekapFields::Take(TGekapItem& item) const
{
    Calculate(item);
    // A disabled quantity cannot take the focus, so the status is answered in its place.
    if (item.Miktar <= 0)
        return quantity.Enabled() ? static_cast<TWinControl*>(&quantity) : &status;
    if (basis.Enabled() && basis.ItemIndex() < 0)
        return &basis;
    // A status without a legal basis stores 0, whatever the item had before.
    item.Dayanak = basis.Enabled() ? item.Dayanaklar.at(size_t(basis.ItemIndex())) : 0;
    return nullptr;
}

void AddGekapColumns(TStrGrid& grid)
{
    grid.AddColumn(Msg(500, "Stock code"), 100);
    grid.AddColumn(Msg(1575, "Stock name"), 170);
    grid.AddColumn(Msg(23020, "Status"), 170);
    grid.AddColumn(Msg(23021, "Legal basis"), 100);
    grid.AddColumn(Msg(501, "Quantity"), 80, taRightJustify);
    grid.AddColumn(Msg(23022, "Unit"), 80);
    grid.AddColumn(Msg(23023, "Unit price"), 85, taRightJustify);
    grid.AddColumn(Msg(961, "Amount"), 95, taRightJustify);
}

// The cells must keep the order of AddGekapColumns. The unit price shown is GekapTutar, not
// BirimFiyat. The legal basis loses its first 18 characters, and a text no longer than that gives
// an empty cell.
QStringList GekapCells(const TGekapItem& item)
{
    const TNDSVal decimals = GetNDSVal();
    return {item.StokKodu, item.StokAdi, StatusText(item.GekapDurumu), DayanakAciklamasi(item.Dayanak).mid(18),
        FormatNDSValue(item.Miktar, decimals[ndstMiktar]), item.OlcuBrStr(), FormatAmount(item.GekapTutar),
        FormatNDSValue(item.Tutar, decimals[ndstTutar])};
}
