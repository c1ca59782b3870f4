// Questions and helpers that other files of the form ask for.
#include "module/conditions/general_discounts.h"
#include "module/core/session/session.h"
#include "module/core/rights/program_rights.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/questions.h"

bool TGnlFatFrm::IsViewOnlyUser() const
{
    const TBasisClass& session = NeededSession();
    return CheckDateLock({session.Module(), session.Program()}) == prView;
}

bool TGnlFatFrm::HataMesajiGetir(QString& text)
{
    text.clear();
    for (const THataKayit& entry : HataForm->Mesajlar())
        if (entry.HataTip == THataTip::htIkaz) {
            text = entry.Aciklama + ' ';
            break;
        }
    if (!text.isEmpty())
        HataForm->HataMesajiGetir();  // empties the list
    return !text.isEmpty();
}

// An invoice that the head office made for a branch.
bool TGnlFatFrm::CanAutoFill() const
{
    return NeededSession().Company().MerkezMi && GnlFat->IsFatura() && GnlFat->Ust.SipIrsFatFlag == 'X'
        && !GnlFat->Flagler.contains(fgTopluFat);
}

bool TGnlFatFrm::LineHasQualityControl(const QString& waybill, int lineKey)
{
    return Query2->RecSQL(TXQuery::SQLWithNoLock("Select KKNO From KKMAS Where IRSALIYENO = " + QuotedSQLStr(waybill)
        + " And INCKEYNO = " + QString::number(lineKey)));
}

// ---- General discounts of a condition

bool TGnlFatFrm::ConditionDiscountsToApply()
{
    if (!IsMadeOfDeliveries(*GnlFat))
        return true;
    if (!ConditionsApply())
        return true;
    if (DiscountsStay.IsOn())
        return false;
    const TIskontolar rates = Kosul->DiscountsOf(*GnlFat);
    for (int n = 1; n <= 3; n++)
        if (Toplamlar->GeneralDiscountField(n) && rates[n] != 0)
            return true;
    return false;
}

bool TGnlFatFrm::CameWithTotals() const
{
    return GnlFat->Onaylandimi() || (WasOpened(*GnlFat) && GnlFat->EskiUst.BrutTutar != 0);
}

// A new document gets what its condition gives. One that came with its totals keeps a discount that somebody typed; the
// others follow when its goods have changed.
void TGnlFatFrm::GiveConditionDiscounts()
{
    if (!ConditionsApply())
        return;
    if (!CameWithTotals()) {
        if (ConditionDiscountsToApply())
            ApplyConditionGeneralDiscounts();
        return;
    }
    if (std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(), [](const TGnlKalemPtr& line) {  // their invoice has said it
            return !line->KalemDetay.IadeFaturaNo.isEmpty() || line->KalemDetay.GelenMiktar > 0;
        }))
        return;
    Numbered<bool, 3> follows;
    for (int n = 1; n <= 3; n++)
        follows[n] = Toplamlar->GeneralDiscountField(n) && !HasTypedDiscount(GnlFat->Ust, n);
    FollowGoods(*Kosul, *GnlFat, DiscountsFor, follows);
    DiscountsFor = DiscountBasesOf(*GnlFat);
}

void TGnlFatFrm::ApplyConditionGeneralDiscounts()
{
    TUstBilgiler& ust = GnlFat->Ust;
    const bool offer = ust.FtIrSip == afAlTeklif || ust.FtIrSip == afSatTeklif,
               request = ust.FtIrSip == afAlTalep || ust.FtIrSip == afSatTalep;
    const bool keepsFirst = (offer && OfferDiscountStays.IsOn()) || (request && RequestDiscountStays.IsOn());
    DiscountsFor = DiscountBasesOf(*GnlFat);
    const TIskontolar rates = Kosul->DiscountsFor(DiscountsFor.at({}));
    for (int n = 1; n <= 3; n++)
        if (Toplamlar->GeneralDiscountField(n) && !(n == 1 && rates[n] == 0 && keepsFirst) && !HasTypedDiscount(ust, n))
            ust.Gen_Isk[n] = {.Oran = rates[n], .Tip = Kosul->FKosulGenel.GenelIskTipleri[n]};
}

// ---- Neighbours of the form

void TGnlFatFrm::OpenCargoForDocument(TGnlFat* document, uint8_t carrier, bool labels)
{
    // the library may set another one
    const ProgramScope ownProgram(NeededSession().Module(), NeededSession().Program());
    const TUstBilgiler& ust = document->Ust;
    if (!HasSuiteLibrary("Kargo"))
        AskUser("Kargo modülü yüklenemedi!", mkError);
    else if (auto* open = GetModuleDLLProc<void(TBasisClass&, const QString&, const QString&, TAltFat, const QDateTime&,
                 uint8_t, bool)>("Kargo", "OpenKargoForFatura"))
        open(NeededSession(), ust.FatIrs_No, ust.Cari.Kod, ust.FtIrSip, ust.Tarih, carrier, labels);
}

// From here on nothing can undo the save: what goes wrong is told as a warning, and the next step follows.
void TGnlFatFrm::FollowUp(const char* what, const std::function<void()>& step)
{
    try {
        step();
    } catch (const EAbort&) {
    } catch (const std::exception& error) {
        HataForm->Ekle(false, 0, 0, THataTip::htAcik,
            Msg(9164, "The document is saved, but a later step") + ' ' + QString::fromUtf8(what) + ": "
                + QString::fromUtf8(error.what()));
    }
}
