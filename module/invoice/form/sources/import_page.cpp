// An import: beside the terms of the new invoice its exchange rate, what it cost on the way, and the accounts that bear
// it.
#include "module/core/format/numbers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/posting/ledger/accounts.h"

using TCost = std::pair<TEdit*, TKorEdit*>;  // account, amount
// The order matters: TakeImport stores pair 0 under index 1 of Masraf and Tutar, and pair 4 under
// index 5.
static std::array<TCost, 5> CostsOf(TGnlFatFrm& f)
{
    return {{{f.IrsFat->MasrafKod1__1, f.IrsFat->MasrafKod1__2}, {f.IrsFat->MasrafKod2__1, f.IrsFat->MasrafKod2__2},
        {f.IrsFat->MasrafKod3__1, f.IrsFat->MasrafKod3__2}, {f.IrsFat->MasrafKod4__1, f.IrsFat->MasrafKod4__2},
        {f.IrsFat->MasrafKod5__1, f.IrsFat->MasrafKod5__2}}};
}

void TIrsFatTab::IthalatBtnClick(TComponent*)
{
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    const int currency = lines.empty() ? 0 : lines.front()->STra_DOVTIP;
    // Zero stands for an empty list as well as for a first line without foreign currency. Past
    // this check there is a first line, which ShowImport takes for granted.
    if (!currency)
        return form.Report(1809);
    // One exchange rate is applied to the whole value, so a second currency among the lines can't
    // be imported with it.
    if (std::ranges::any_of(lines, [&](const TGnlKalemPtr& line) { return line->STra_DOVTIP != currency; }))
        return form.Report(1810);
    Begin(TMakes::Import);
}

void TIrsFatTab::ShowImport()
{
    IthalatGrp->SetVisible(makes == TMakes::Import);
    if (!IthalatGrp->Visible())
        return;
    const TGnlKalem& first = *GnlFat->FGnlKalemler.KlmList().front();
    Put(IthalatDov, ImportedValue(*GnlFat));
    // A price of 350 against 10 in foreign currency gives a rate of 35. Without a foreign price
    // the rate is 0, and TakeImport refuses the amount of 0 that follows from it.
    Put(IthalatKur, first.STra_DOVFIAT != 0 ? first.STra_BF / first.STra_DOVFIAT : 0);
    IthalatDov->SetReadOnly(true);
    Tick(IthalatSatHes, true);
    // Called by hand so that the amount and the account field follow the values just put in.
    IthalatKurExit(nullptr);
    IthalatSatHesClick(nullptr);
}

void TIrsFatTab::IthalatKurExit(TComponent*)
{
    Put(IthalatBedel__2,
        RoundToDecimals(
            (long double)ParseAmount(IthalatDov->Text()) * ParseAmount(IthalatKur->Text()), GnlFat->NDSVal[ndstTutar]));
}

// Where the supplier's account does not take the value of the goods, another one does.
void TIrsFatTab::IthalatSatHesClick(TComponent*)
{
    for (TControl* part :
        {static_cast<TControl*>(IthalatBedel__1), static_cast<TControl*>(form.FindComponent("IthalatBedelRehBtn"))})
        part->SetEnabled(!IthalatSatHes->Checked());
}

bool TIrsFatTab::TakeImport(TGnlFat& waybill)
{
    TIthalat import{.Fob = ParseAmount(IthalatDov->Text()), .TLFob = ParseAmount(IthalatBedel__2->Text())};
    // The rate is worked out again from the two amounts, so that it agrees with the rounded one: 3
    // at 1.23456 is 3.70 with two decimals, and the rate becomes 1.2333.
    if (import.TLFob <= 0 || import.Fob <= 0)
        return form.Refuse(IthalatKur, 9124);
    import.Kur = import.TLFob / import.Fob;
    import.Tutar[6] = import.TLFob;
    // Refuse returns false, so a bad account puts the focus on its field and stops TakeImport in
    // one step.
    const auto take = [&](TEdit* field, TText<50>& account) {
        QString code = TextOf(field), name;
        account = code;
        return CheckAccountCode(code, name, form.Query2, false) || form.Refuse(field, 1801);
    };
    const auto costs = CostsOf(form);
    // An account is checked just where its amount isn't 0; a cost without an amount may leave it
    // blank or wrong.
    for (int i = 0; i < 5; i++)
        if (import.Tutar[i + 1] = ParseAmount(costs[size_t(i)].second->Text());
            import.Tutar[i + 1] != 0 && !take(costs[size_t(i)].first, import.Masraf[i + 1]))
            return false;
    if (!IthalatSatHes->Checked() && !take(IthalatBedel__1, import.Masraf[6]))
        return false;
    // Everything was collected in a local until here, so a refused field leaves the waybill
    // without half an import.
    waybill.Ust.Ithalat = import;
    waybill.Flagler += fgIthalat;
    if (!IthalatSatHes->Checked())
        waybill.Flagler += fgCariyeYazma;
    return true;
}
