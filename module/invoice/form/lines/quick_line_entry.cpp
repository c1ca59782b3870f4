// Ways into the lines: entering the page, the stock picker, the product configurator.
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/feed/line_loader.h"
#include "module/invoice/form/lines/line_editor.h"
using namespace line_editor;

static void Connect(TGnlFatFrm& f)
{
    TXQuery& row = *f.KalemQ;
    row.AfterOpenOpr = aoFirst;
    row.AfterInsertOpr = aiNone;
    row.AfterUpdateOpr = auNone;
    row.AfterDeleteOpr = adNone;
    row.AfterInsert = Method(&f, &TGnlFatFrm::KalemQAfterInsert);
    row.BeforePost = Method(&f, &TGnlFatFrm::KalemQBeforePost);
    f.KalemQDS->OnDataChange = Method(&f, &TGnlFatFrm::KalemQDSDataChange);
    TGnlKalemler& lines = f.GnlFat->FGnlKalemler;
    lines.OnKalemEkleDuzelt = Method(&f, &TGnlFatFrm::KalemEkleDuzelt);
    lines.OnKalemSil = Method(&f, &TGnlFatFrm::KalemSilOlayi);
    lines.OnKalemIlerle = Method(&f, &TGnlFatFrm::KalemIlerle);
    lines.OnKalemEkleDuzeltEditEnter = Method(&f, &TGnlFatFrm::StoreCurrentLine);
    if (auto* picker = dynamic_cast<TRehberBtn*>(f.FindComponent("KodRehBtn"))) {
        static const TPickerDef sold{"STOKREHBER",
            {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}, {"SATISFIYATI", "#933", true}, {"BAKIYE", "#22322", true}},
            "#2205"},
            bought{"STOKREHBER",
                {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}, {"ALISFIYATI", "#933", true},
                    {"BAKIYE", "#22322", true}},
                "#2205"};
        picker->Lookup(GoesOut(f.AltFat) ? sold : bought);
        picker->OnClick = Method(&f, &TGnlFatFrm::KodRehBtnClick);
    }
}

// The lines of a stored document come with the first entry. Later the page is as it was left, with the line that was
// being typed.
void TGnlFatFrm::KalemTSEnter(TComponent*)
{
    if (KalemQ->State() >= dsEdit && !FGnlKalem.STra_KOD.isEmpty())
        return;
    Connect(*this);
    ArrangeLinesPage();
    if (Loader->Start())
        return;
    Edit->LoadLines();
    KalemTSEnterWork();
}

void TGnlFatFrm::KalemTSEnterWork() { KalemTSHazirla(); }

void TGnlFatFrm::KodRehBtnClick(TComponent* sender)
{
    const auto* picker = dynamic_cast<TRehberBtn*>(sender);
    if (!picker || !picker->Row)
        return;
    Put(Isim, (*picker->Row)["STOK_ADI"]);
    StockTyped = true;  // it may be the stock that stood there
    FocusAndSelect(Kod, false);
}

void TGnlFatFrm::KodExitForKonfig() { KodExit(nullptr); }
