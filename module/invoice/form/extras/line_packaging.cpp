/*
 * Keeps the GEKAP amounts of a line in step when its quantity or unit changes. Lines without
 * detail rows have their amounts scaled; for an invoice line with rows, the packaging window opens
 * on a copy. Giving up that window, or a warning from it, adds an entry to the form's message list
 * and does not stop the change.
 */
#include "module/invoice/form/extras/line_packaging.h"
#include "module/core/format/numbers.h"
#include "module/core/rights/program_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/packaging/gekap_engine.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

// Without such rows, what somebody typed was for the quantity that stood there.
static void ShareLevy(TGnlKalem& typed, const TGnlKalem& before, double share, int decimals)
{
    // An amount that differs from the stored one was typed in this edit and stays. Otherwise it
    // follows the quantity: 5.00 for 10 becomes 6.00 for 12.
    for (double TGnlKalemDetay::*levy : {&TGnlKalemDetay::GEKAPTutar, &TGnlKalemDetay::GEKAPAmbTutar})
        if (typed.KalemDetay.*levy == before.KalemDetay.*levy)
            typed.KalemDetay.*levy = RoundToDecimals(typed.KalemDetay.*levy * share, decimals);
}

void RefreshLineGekap(TGnlFatFrm& form, TGnlKalem& typed)
{
    TGnlFat& document = *form.GnlFat;
    const TGnlKalem& before = *form.FAktifKalem;
    const TGnlKalemler& lines = document.FGnlKalemler;
    const double had = lines.GCMFMik(before), has = lines.GCMFMik(typed);
    // Units below 1 count as 1, so going from 0 to 1 is no change.
    const bool same = had == has && std::max<int>(before.Olcubr, 1) == std::max<int>(typed.Olcubr, 1);
    if (same || !document.Prm.GEKAPUYGULAMASI)
        return;
    if (!GekapAmountsOf({.key = before.IncKeyNo})) {
        // A former quantity of zero gives no share to divide by, and the amounts of another stock
        // say nothing about this one.
        if (had != 0 && typed.STra_KOD == before.STra_KOD)
            ShareLevy(typed, before, has / had, document.NDSVal[ndstTutar]);
        return;
    }
    if (!document.IsFatura() || !CheckDateLockForDate({4, 364}, poView))
        return;
    // The copy has the stored key and place, by which the existing rows belong to it. If the
    // window is confirmed, KalemDetay alone goes back to typed.
    TGnlKalem line = typed;
    line.IncKeyNo = before.IncKeyNo;
    line.Sira = before.Sira;
    try {
        if (OpenScreen(TDocScreen::LinePackaging, {.owner = &form, .document = document, .line = &line}))
            typed.KalemDetay = line.KalemDetay;
        else
            form.HataForm->Ekle(true, 0, 0, THataTip::htBilgi,
                "Gekap Bilgi Girişi yapılan belgede değişiklik yapılmıştır, GEKAP bilgilerini ilgili ekrandan "
                "düzenleyebilirsiniz");
    } catch (const EKorvanWarning& problem) {  // the line changes all the same
        form.HataForm->Ekle(true, 0, 0, THataTip::htBilgi, QString::fromUtf8(problem.what()));
    }
}
