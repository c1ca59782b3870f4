#include "module/invoice/form/menus/shared_rules.h"
#include "module/core/session/session.h"
#include "module/core/settings/switches.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/programs.h"
#include "platform/system/suite_libraries.h"

bool MayUse(TProgramNo program, TProgramOperation operation)
{
    return CheckUserRight(program.module, program.program, operation, {}, {}, {}, nullptr);
}

bool LinesMayChange(TMenuContext& d) { return d.LinesOpen() && d.HasChangeRight(); }
bool IsLinked(TMenuContext& d) { return d.Is(TradeKinds) && !d.Is(OfferKinds); }
bool KeepsPackaging(TMenuContext& d) { return d.prm.GEKAPUYGULAMASI && MayUse({4, 364}, poView); }
bool IsWithheld(const TMenuContext& d) { return d.prm.FAT_ALTM2_TANIM == "TEVKİFAT"; }
bool DistributesCosts(TMenuContext& d) { return d.Is(InvoiceKinds) && MayUse({1, 78}, poView); }

bool IsEWaybill(const TMenuContext& d)
{
    return d.prm.EIRSALIYE && d.header.EBelgeKont == 1 && d.Is({afSIrs, afDepo, afLokalDepo, afAmbarC});
}

bool IsEWaybillDraft(const TMenuContext& d)
{
    return d.form.FisEfatura && IsEWaybill(d) && GetEfatZarfDurum(d.header.FatIrs_No, d.kind) == 1;
}

bool HasCardWindow(const char* name)
{
    return GetModuleDLLProc<void(TBasisClass&, const QString&)>("GenelServis", name);
}

bool HasMovementsWindow(TMenuContext&)
{
    return GetModuleDLLProc<void(TBasisClass&, const QString&, const QString&, double* const&)>(
        "GenelServis", "ShowStokHareket");
}

bool ShowsCustomerCard(TMenuContext& d)
{
    if (d.form.Customer->IsWalkIn())
        return d.prm.MuhtelifCariKaydet && (d.Is(InvoiceKinds) || d.Is(OfferKinds));
    return !d.Is(TransferKinds) && !d.Is(SlipKinds) && !d.header.Cari.Kod.isEmpty() && HasCardWindow("ShowCariKart");
}

void ShowCustomerCard(TMenuContext& d)
{
    if (d.form.Customer->IsWalkIn())
        d.form.Customer->AskForWalkIn();
    else
        ShowCariKart(d.header.Cari.Kod);
}

bool GoesByCargo(TMenuContext& d) { return d.Is({afSFat, afSIrs, afDepo, afLokalDepo}) && IsCargoEnabled(); }

void ShowCargoStatus(TMenuContext& d)
{
    if (!d.Open(TDocScreen::CargoStatus))
        ShowMessageDialog(Msg(5616, "The document has no cargo record."), mkNotice);
}

// A customer who pays at once has nothing open, unless his waybills and orders stay off his account.
bool ECollectionApplies(TMenuContext& d)
{
    return d.Is({afSFat, afSIrs, afSSip}) && MayUse({5, 139}, poView)
        && (d.header.Cari.hesaptutmasekli != 'K' || (d.kind != afSFat && d.prm.IRS_CARI != 'E'));
}

void TakeECollectionPayment(TMenuContext& d)
{
    if (d.header.OnayTipi <= ' ' || d.header.OnayTipi == 'A')
        d.Open(TDocScreen::ECollection);
    else
        d.form.HataForm->Ekle(true, 0, 0, THataTip::htIkaz, Msg(5695, "A document that is not approved cannot"));
}
