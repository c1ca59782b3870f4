// What must be right before the list is read, and again before the run.
#include "module/bulk/screens/invoicing/invoicing_form.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/numbers/first_number.h"
#include "platform/database/errors.h"

namespace bulk_invoicing {

// Shows what HataForm has gathered and brings the user to the field. The pages are switched before
// the focus, as the field lies on one of them. It answers false in every case, so a check can end
// with return Refuse. An empty why means that the check has already put its words into HataForm.
bool TTopFatFrm::Refuse(TWinControl& field, const QString& why)
{
    if (!why.isEmpty())
        HataForm.Ekle(false, 0, 0, THataTip::htAcik, why);
    HataForm.Kontrol();
    SayfaKontrol->SetActivePage(IrsKisitTS);
    SayfaKontrolKisit->SetActivePage(IrsTanimTS);
    FocusLater(&field);
    return false;
}

bool TTopFatFrm::NumberFits(bool withGaps)
{
    const TInvoicingOptions options = Options();
    const TNumberFault fault = FirstNumberFault(FatTip, options.FatNo, options.EFatCari);
    // A proposal goes into the field whether or not there is a reason; only a reason refuses.
    if (!fault.proposal.isEmpty())
        FatNo->SetText(fault.proposal);
    if (!fault.reason.isEmpty())
        return Refuse(*FatNo, fault.reason);
    // Gaps in the series matter for sales invoices only, and only when the caller asks for them.
    if (FatTip != afSFat || !withGaps)
        return true;
    const bool archive = Prm.EARSIVUYGULANSIN == 'E' && CheckEArchiveSeries(options.FatNo.left(3));
    // An e-invoice customer decides first; the archive series, known by the first three
    // characters, counts only for the others.
    const TEBelge kind = options.EFatCari ? ebEFatura : archive ? ebEArsiv : ebYok;
    const auto gap = SeriesGapRefusal(kind, Prm, FatTip, options.FatNo, options.FatTar);
    return !gap || Refuse(*FatNo, *gap);
}

// Where waybills are not kept, invoicing deletes them.
bool TTopFatFrm::HasRights()
{
    const int program = FatTip == afSFat ? 5 : 6;
    // Both dates need the right to record, and the first that lacks it gets the focus.
    for (TKorMaskEdit* day : {FatTar.get(), EntTar.get()})
        if (!CheckUserRight(1, program, poRecord, {}, {}, day->Date(), &HataForm))
            return Refuse(*day);
    return Prm.IrsSaklansin == 'E' || CheckUserRight(1, program, poDelete, {}, {}, {}, &HataForm) || Refuse(*FatTar);
}

bool TTopFatFrm::OptionsFit()
{
    // Comes first, since the later checks work with these dates.
    for (TKorMaskEdit* day : {FatTar.get(), EntTar.get()})
        if (IsZeroDate(day->Date()))
            return Refuse(*day, InvoiceText(9256));
    // Gaps are tested on the way from the options to the list, not when the check is repeated from
    // another page.
    const bool leavesOptions = SayfaKontrol->ActivePage() == IrsKisitTS;
    // Run by hand so that the number is finished before Options reads it.
    FatNoExit(FatNo);
    if (ResmiBelgeNumarasi->Visible() && ResmiBelgeNumarasi->Text().size() != 16)
        return Refuse(*ResmiBelgeNumarasi, Msg(36055, "Enter the official number"));
    if (!NumberFits(leavesOptions))
        return false;
    const TInvoicingOptions options = Options();
    if (options.Tevkifat == tctCalcWithOrderValue && options.IrsBir)
        return Refuse(*IrsBir,
            "Seçtiğiniz tevkifat hesaplama yöntemi , İrsaliyeler Birleştirilsin mi seçeneği ile kullanılamaz!");
    if (options.Tevkifat == tctCalcWithOrderValue && options.MallarBir)
        return Refuse(
            *MallarBir, "Seçtiğiniz tevkifat hesaplama yöntemi , Mallar Birleştirilsin mi seçeneği ile kullanılamaz!");
    if (subeliFat->Visible() && subeliFat->Checked() && FSubeliste.isEmpty())
        return Refuse(*subeliFat, Msg(3350, "Choose the branches."));
    try {
        // Has the database parse the user's condition without fetching a row. The brackets matter:
        // with A Or B inside, 1 = 2 And (A Or B) is false for each row, whereas without them B
        // alone could let rows through.
        if (const QString advanced = Filter().Advanced; !advanced.isEmpty())
            TXQuery().RecSQL(Sql("Select 1 From FATANA Where 1 = 2 And (%1)", SqlPiece{advanced}));
    } catch (const EKorDataBaseError&) {
        SayfaKontrolKisit->SetActivePage(tsvkisit);
        return false;
    }
    return HasRights();
}

// The way back to the options is always open.
void TTopFatFrm::SayfaKontrolChanging(TComponent*, bool& allowed)
{
    // During a run no page can be changed. OptionsFit, which may show messages and move the focus,
    // is reached only when the options page is being left.
    allowed = !running && (SayfaKontrol->ActivePage() != IrsKisitTS || OptionsFit());
}

void TTopFatFrm::TamamBtnClick(TComponent*)
{
    if (SayfaKontrolKisit->ActivePage() == tsvkisit)
        SayfaKontrol->SelectPage(IrsListeTS);
    else
        SayfaKontrolKisit->SelectNextPage(true);
}
}
