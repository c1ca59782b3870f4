// Ways into the lines: entering the page, the stock picker, the product configurator.
#include "module/core/settings/special_params.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/line_editor.h"
using namespace line_editor;

// The lines of a stored document come with the first entry. Later the page is as it was left, with the line that was being typed.
void TGnlFatFrm::KalemTSEnter(TComponent*)
{
    if (KalemQ->State() >= dsEdit && !FGnlKalem.STra_KOD.isEmpty())
        return;
    KalemQ->RightChecking = KalemQ->DeleteWarning = false;       // the document is asked for as a whole
    KalemQ->AfterInsertOpr = aiNone;
    KalemQ->AfterUpdateOpr = auNone;
    KalemQ->AfterDeleteOpr = adNone;
    if (auto* picker = dynamic_cast<TRehberBtn*>(FindComponent("KodRehBtn")); picker && !picker->OnClick) {
        static const TPickerDef kStocks{"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "#2205"};
        picker->Lookup(kStocks);
        picker->OnClick = Method(this, &TGnlFatFrm::KodRehBtnClick);
    }
    GnlFat->Flagler += fgFromGFatFrm;
    if (!GnlFat->IsYeni() && !KalemSayisi()) {
        KalemListesi->ClearAllLines();
        GnlFat->KalemleriGetir(false);
    }
    KalemTSEnterWork();
}

void TGnlFatFrm::KalemTSEnterWork() { KalemTSHazirla(); }

void TGnlFatFrm::KodRehBtnClick(TComponent* sender)
{
    const auto* picker = dynamic_cast<TRehberBtn*>(sender);
    if (!picker || !picker->Row)
        return;
    Put(Isim, (*picker->Row)["STOK_ADI"]);
    FocusAndSelect(Kod, false);
}

void TGnlFatFrm::KodExitForKonfig() { KodExit(nullptr); }
