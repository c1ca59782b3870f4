// Filling the due-date page: from the payment plan, from what was stored, or from the lines.
#include "module/core/containers/record_tree.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/conversion/instalments.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include <QScopedValueRollback>

// Of a document that was typed here there are none yet; one that is made of an order brings them along.
static bool HasStoredTerms(const TGnlFat& document)
{
    return WasOpened(document) || IsBeingMadeOf(document, Origin::Orders);
}

static const TSpecialParam newTermClearsDues{
    "FATURA", "VADEBOSLISTE", 43412, "Another term of a stored document empties its list of instalments."};

// Another term makes the stored instalments worthless. Their rows go with the save.
bool TVadeTab::DropStoredDueDates()
{
    if (!GnlFat->DueDates.VadeDegistirilmis || GnlPrm->vade_gun == 'E' || !newTermClearsDues.IsOn()
        || GnlFat->Risk.RiskAsanlariVadele() || !HasStoredTerms(*GnlFat) || !GnlFat->DueDates.CarideBolunsun)
        return false;
    GnlFat->DueDates.VadeTop.Clear();
    return true;
}

// Days cannot be changed where a payment plan or the lines set them.
void TVadeTab::LockDueDateEntry(bool lock, bool mark)
{
    if (CariVadeGun)
        CariVadeGun->Tag = mark;
    for (TWinControl* field :
        std::initializer_list<TWinControl*>{CariVadeGun, CariVadeTarihi, CariVadeOran, CariVadeTut, raporkodu})
        if (field)
            field->SetEnabled(!lock);
    if (PrjKod)
        PrjKod->SetEnabled(!lock && NeededSession().State().ProjeUygulamasiVar == 'E');
    form.OpenPicker(PrjKod, PrjKod && PrjKod->Enabled());
    if (Taksitlisatisgrp)
        Taksitlisatisgrp->SetVisible(!lock);
}
bool TVadeTab::DueDateEntryTag() const { return CariVadeGun && CariVadeGun->Tag; }

// Amounts that were typed one by one stay. The last one takes what the total has moved since, as long as something is
// left of it.
static void LastFollowsTotal(TGnlFat& document)
{
    if (!document.DueDates.VadeTop.Count())
        return;
    long double rest = OdenecekTutar(document);
    for (const auto& due : document.DueDates.VadeTop)
        rest -= due.value.Tutar;
    double& last = document.DueDates.VadeTop.At(document.DueDates.VadeTop.Count() - 1).value.Tutar;
    if (const double now = RoundToDecimals(last + rest, document.NDSVal[ndstTutar]); now > 0)
        last = now;
    else
        document.DueDates.FollowTotal(false);
}

void TVadeTab::ReadDueRows()
{
    GnlFat->DueDates.VadeTop.Clear();
    for (int row = 1; row < VadeGunGrid->RowCount(); row++)
        if (const double amount = ParseAmount(VadeGunGrid->Cells(4, row)); amount != 0) {
            const int days = StrToIntNoSeparators(VadeGunGrid->Cells(1, row));
            const QString project = VadeGunGrid->Cells(colVadePrjKod, row);
            GnlFat->DueDates.VadeTop[GnlFat->DueDates.VadeProjeKey(days, project)] = {
                .VadeGunu = days, .ProjeKodu = project, .Tutar = amount, .RaporKodu = VadeGunGrid->Cells(5, row)};
        }
}

// A debt that was due on one day, that of the header, follows it.
static void ReadStoredDueDates(TGnlFat& document)
{
    FatuVadeOku(document);
    if (document.DueDates.VadeTop.Count() != 1)
        return;
    TVadeProje& due = document.DueDates.VadeTop.At(0).value;
    if (due.VadeGunu == document.EskiUst.OdemeGunu)
        due.VadeGunu = document.Ust.OdemeGunu;
}

void TVadeTab::FillDueDates()
{
    TUstBilgiler& ust = GnlFat->Ust;
    PrepareDueGrid();
    const bool dropped = DropStoredDueDates(), risk = GnlFat->Risk.RiskAsanlariVadele();
    const bool planned = GnlFat->DueDates.CarideBolunsun && !ust.OdeKod.trimmed().isEmpty() && ust.GenelToplam != 0;
    if (planned) {
        const QScopedValueRollback day(ust.Tarih);
        if (!IsZeroDate(ust.Siparis_Tar) && GnlFat->IsSiparis()
            && !form.OrderDueChangeAllowed(GnlPrm->SiparisVadeDegis, AltFat))
            ust.Tarih = ust.Siparis_Tar;  // the plan runs from the order
        TVadeListe plan = OdemePlaniOku(*form.Query2, ust, *GnlPrm, GnlFat->NDSVal);
        GnlFat->DueDates.VadeTopAktar(plan);
        GnlFat->DueDates.FollowTotal(
            false);  // the plan leaves out taxes that are owed apart, and they have its instalments as well
    } else if (!dropped && !risk && GnlFat->DueDates.CarideBolunsun && GnlPrm->vade_gun != 'E') {
        if (form.DueDatesTyped)
            ReadDueRows();
        else if (HasStoredTerms(*GnlFat))
            ReadStoredDueDates(*GnlFat);
        else if (!form.IsBulkDocument()
            || GnlFat->DueDates.VadeTop.Count() < 2)  // it brings the instalments of its source
            ProposeInstalments(*GnlFat);              // without what the lines made of the document as it was before
        form.DueDatesTyped && !sharedOut
            ? LastFollowsTotal(*GnlFat)
            : GnlFat->DueDates.FollowTotal(form.DueDatesTyped || WasOpened(*GnlFat));
    }
    // Instalments are typed into an empty list. One that stays empty falls due by the term of the document.
    if (GnlFat->DueDates.VadeTop.Count() == 0 && !planned && (GnlPrm->vade_gun == 'E' || newTermClearsDues.IsOn()))
        SplitDueDatesByLines();
    const bool given = (planned && GnlFat->DueDates.VadeTop.Count()) || GnlPrm->vade_gun == 'E';
    LockDueDateEntry(given, given);

    VadeGunGrid->ClearAllLines();
    const int decimals = GnlFat->NDSVal[ndstTutar];
    GnlFat->DueDates.VadeTop.InKeyOrder([&](const QString&, const TVadeProje& due) {
        if (due.Tutar > 0)
            AddDueRow(due.VadeGunu, RoundToDecimals(due.Tutar, decimals), due.RaporKodu,
                due.ProjeKodu.isEmpty() ? QString(ust.Proje_Kodu) : QString(due.ProjeKodu));
    });
    ShowDueTotals();
}
