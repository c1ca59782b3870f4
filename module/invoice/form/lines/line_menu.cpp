// Commands on the chosen line of the list.
#include "module/core/settings/special_params.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/posting/ledger/integration_forms.h"
#include "module/ui/framework/message_numbers.h"
using namespace line_editor;

static TGnlKalem* ChosenLine(const TGnlFatFrm& f)
{
    const TStrGrid& list = *f.KalemListesi;
    return f.GnlFat->FGnlKalemler.GetKalem(list.Row() - list.FixedRows());
}

void TGnlFatFrm::KalemListesiPopUpPopup(TComponent*)
{
    const TAltFat kind = GnlFat->Ust.FtIrSip;
    const int count = KalemSayisi();
    const bool slip = OneOf(kind, {afAmbarG, afAmbarC}),
               counted = IsInvoiceOrWaybill(kind) || slip || OneOf(kind, {afDepo, afLokalDepo});
    KalemKopyala->Enabled = count && !Kod->ReadOnly() && !OneOf(kind, {afSSIrs, afSAIrs, afSatTalep, afSatTeklif});
    KalemDetayIzle->Visible = count && counted;
    YevmiyeDetay1->Visible = !GnlFat->IsYeni() && counted && CheckDateLockForDate({12, 4}, poView);
    KalemDokmanEkleme1->Visible = FAktifKalem && FAktifKalem->IncKeyNo > 0 && !OneOf(kind, {afDepo, afLokalDepo})
        && (counted || IsOrder(kind) || IsRequestOrOffer(kind))
        && (GnlFat->IsYeni() || CheckUserRight(-1, 0, poChange, {}, {}, GnlFat->Ust.Tarih, nullptr));
}

// A line like the chosen one, ordered and delivered by nobody yet.
void TGnlFatFrm::KalemKopyalaClick(TComponent*)
{
    const TGnlKalem* chosen = LeaveLine() ? ChosenLine(*this) : nullptr;
    if (!chosen)
        return;
    TGnlKalem line = *chosen;
    line.IncKeyNo = line.IncKeyNo2 = 0;
    line.STra_SIPNUM.clear();
    line.STra_SIPKONT = 0;
    const TAltFat kind = GnlFat->Ust.FtIrSip;
    if (IsOrder(kind) || IsRequestOrOffer(kind)) {
        line.Firmadovtut = line.Firmadovmal = 0;
        if (!ReadSettingBool("FATURA", "TEKLIFBAGLANTI")) {
            line.Ambarkabulno.clear();
            line.Irsaliyeno.clear();
            line.Stra_IrsKont = line.Gir_Depo_Kodu = 0;
        }
    }
    StartNewLine();
    FGnlKalem = line;
    GnlFat->FGnlKalemler.KalemYaz(*KalemQ, line, GnlFat->Prm);
    ShowTypedValues(*KalemQ, line);
    StoreCurrentLine(this);
}

void TGnlFatFrm::YevmiyeDetay1Click(TComponent*) { ShowPostings(*this); }
