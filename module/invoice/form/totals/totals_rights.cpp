// What of the totals page may be changed.
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/params/param_record.h"

bool TToplamTab::TotalsLocked()
{
    return form.Locks->OnLines() || (form.Locks->IsMadeForBranch() && GnlFat->Onaylandimi());
}

void TToplamTab::EnableTotals()
{
    const TUstBilgiler& ust = GnlFat->Ust;
    const bool totalsLocked = TotalsLocked(), locked = !form.FEnable || totalsLocked,
               rateDifference = GnlFat->Flagler.contains(fgKurFarkiFat);
    const bool open = !locked && !rateDifference;
    const bool lockedEWaybill = locked && ust.FtIrSip == afSIrs && ust.EBelgeKont == 1;
    // Confirmed as they stand: an exchange difference whose save has failed, and an e-waybill that has an e-invoice.
    const bool confirmable = open || (!locked && (!GnlFat->Onaylandimi() || form.FDegistirildi))
        || (lockedEWaybill && IsEfaturaRecord(ust.FatIrs_No, ust.Cari.Kod, ust.FtIrSip, false, ust.TesCari.Kod));
    // A waybill of a closed month, or one that went out, as such or as the e-invoice of an export, cannot be changed
    // any more, but its invoice is still to come.
    const bool awaitsInvoice =
        (WaybillKinds.contains(ust.FtIrSip) && GnlFat->Onaylandimi() && form.Kilit->ClosesAlone() && !totalsLocked)
        || (lockedEWaybill
            && IsEIrsaliyeRecord(ust.FatIrs_No, ust.Cari.Kod, ust.FtIrSip, ust.CikisYeri, ust.TesCari.Kod))
        || (locked && IsIhracatKayitli(*GnlFat)
            && IsEfaturaRecord(ust.FatIrs_No, ust.Cari.Kod, ust.FtIrSip, false, ust.TesCari.Kod));

    Toplamlar1Grp->SetEnabled(open);
    Toplamlar2Grp->SetEnabled(open);
    _Toplamlar3Grp->SetEnabled(confirmable || awaitsInvoice);
    if (!open)
        for (TControl* part : _Toplamlar3Grp->Controls())
            part->SetEnabled(part == Panel4 && _Toplamlar3Grp->Enabled());
    ToplamOKBtn->SetEnabled(confirmable);
    form.IrsFat->ShowInvoiceButton(open || awaitsInvoice);
    if (open)
        EnableAmounts();
}

static const TSpecialParam grandTotalTyped{
    "FATURA", "GENTOPMUDAHALEET", 43340, "Companies that post nothing to the ledger may type the grand"};

void TToplamTab::EnableAmounts()
{
    SetTotalsFieldRights(false);  // the groups hand their state to every field
    for (TWinControl* shown : std::initializer_list<TWinControl*>{Bruttoplam, BDovTop, malfisk, MalFiskDov, SatIsk,
             SatIskDov, OtvTut, OtvTevTut, ToplamPuan, AraToplam2, KdvOran1, kdv1, KdvOran2, kdv2, KdvOran3, kdv3,
             KdvOran4, kdv4, KdvOran5, kdv5, KdvDovTop, GDovTop, KasaAdi, TopMalAgr, MikBr1, MikBr2, Mikbr3})
        shown->SetEnabled(false);
    if (GnlFat->Ust.HalFaturasi == THalFatTip::ftHalKomisyon)
        altm3->SetEnabled(false);
    if (HoldsImportCosts(GnlFat->Ust.ExternalRefId)) {  // VAT is paid at the customs, and costs to others
        for (TKorEdit* field : {toplamkdv.get(), altm2.get(), altm3.get()})
            field->SetEnabled(false);
        altm1->SetEnabled(GnlFat->Ust.Fat_AltM[1] != 0);
    }
    geneltoplam->SetEnabled(NeededSession().Company().MhHesEnt == 'H' && grandTotalTyped.IsOn());
    KarsiToplam->SetEnabled(MatchesOtherTotal(*GnlFat));

    const QString condition = form.KalemQ->Active() && form.KalemQ->FindField("KOSULKODU")
        ? form.KalemQ->FieldByName("KOSULKODU").AsString()
        : QString();
    const bool free = TermsMayChange(*GnlPrm, GnlFat->Ust.FtIrSip);
    for (TKorEdit* discount : {GenIsk1__1.get(), GenIsk1__2.get(), GenIsk1__3.get(), GenIsk2__1.get(), GenIsk2__2.get(),
             GenIsk2__3.get(), GenIsk3__1.get(), GenIsk3__2.get(), GenIsk3__3.get()})
        if (discount)
            discount->SetReadOnly(!free);
    const bool term = free && !form.FirstLineFlag()
        && (GnlFat->Flagler.contains(fgTopluFat) || !form.ConditionLockedForLine(condition));
    ApplyControlRight(Vadegun, term, &form.NFDList);
    ApplyControlRight(VadeTarih, term, &form.NFDList);
    EnableForeignFields();
    DraftOrSendClick(nullptr);
    cbKargoClick(nullptr);
    for (const TWinControl* group : {Toplamlar1Grp.get(), Toplamlar2Grp.get(), _Toplamlar3Grp.get()})
        for (TControl* part : group->Controls())
            if (auto* label = dynamic_cast<TLabel*>(part))
                label->SetEnabled(true);  // one names several fields, and figures that nobody types are read, too
}

// An amount may be typed in the document's currency where its local field may, and a line has a foreign price.
void TToplamTab::EnableForeignFields()
{
    const TUstBilgiler& ust = GnlFat->Ust;
    const bool foreign = !IsFarkliDovKontYapma(ust.FtIrSip) && NeededSession().Company().DovizTakibi == 'E'
        && GnlFat->Totals.DovizliKalemVarMi();

    // Withheld income tax and the accommodation tax each stand in one of the three extra costs.
    const bool withheld = GnlFat->Totals.HasStopaj();
    const int stay = AccommodationTax(*GnlFat).cost;
    const int incomeTax = IncomeTaxCost(*GnlFat);
    const bool firstIsTax = (withheld && incomeTax == 1) || (stay == 1);
    const auto noTaxElsewhere = [&](int n) { return (!withheld || incomeTax == n) && (!stay || stay == n); };
    const struct {
        TKorEdit *foreign, *local;
        bool free;
    } fields[] = {{GenIsk1__3, GenIsk1__1, true}, {GenIsk2__3, GenIsk2__1, true}, {GenIsk3__3, GenIsk3__1, true},
        {altm1__2, altm1, !firstIsTax && !HoldsImportCosts(ust.ExternalRefId)},
        {altm2__2, altm2, noTaxElsewhere(2) && GnlPrm->FAT_ALTM2_TANIM != "TEVKİFAT"},
        {altm3__2, altm3, noTaxElsewhere(3)}};
    for (const auto& [field, local, free] : fields)
        ApplyControlRight(field, foreign && free && local->Enabled(), &form.NFDList);
}
