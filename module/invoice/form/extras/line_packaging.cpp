#include "module/invoice/form/extras/line_packaging.h"
#include "module/core/rights/program_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/packaging/gekap_engine.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

void RefreshLineGekap(TGnlFatFrm& form, TGnlKalem& typed)
{
    TGnlFat& document = *form.GnlFat;
    const TGnlKalem& before = *form.FAktifKalem;
    const TGnlKalemler& lines = document.FGnlKalemler;
    const bool same = lines.GCMFMik(before) == lines.GCMFMik(typed)
        && std::max<int>(before.Olcubr, 1) == std::max<int>(typed.Olcubr, 1);
    if (same || !document.IsFatura() || !document.Prm.GEKAPUYGULAMASI || !GekapAmountsOf({.key = before.IncKeyNo})
        || !CheckDateLockForDate({4, 364}, poView))
        return;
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
