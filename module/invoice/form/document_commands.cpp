// The menu of the document: what it offers, and what requests and offers become.
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/sources/order_delivery_form.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/screen.h"

static const TAltFatlar WrittenByOthers{afSSIrs, afSAIrs, afSPSIrs, afSPAIrs, afSBirIrs};

static bool MayRecord(TAltFat kind)
{
    const TProgramNo program = KindProgram(kind);
    return CheckUserRight(program.module, program.program, poRecord, {}, {}, {}, nullptr);
}

// Only what the document and the rights of the user allow. The keys of the commands ask here, too.
void TGnlFatFrm::GnlFatPopUpPopup(TComponent*)
{
    const TUstBilgiler& header = GnlFat->Ust;
    const bool saved = !GnlFat->IsYeni() && GnlFat->Onaylandimi(),
               own = saved && !WrittenByOthers.contains(AltFat) && !IsDifferentBranchOrder() && !PrintedChangeDenied();
    const bool mayChange = own && !TransferKinds.contains(AltFat) && FEnable && !GnlFat->SiparisKapali()
        && CheckUserRight(-1, 0, poChange, GetDocumentKeyText(*GnlFat), {}, header.Tarih, nullptr)
        && StoredEDocument() == ebYok && !CheckExportFile(IsIhracatIrsaliyeKilitleme());
    const bool planned = OrderKinds.contains(AltFat) && header.SipIrsFatFlag == 'P';
    NumaraDeg->Enabled = mayChange;
    KodDeg->Enabled = mayChange && !planned && !SpecialAccountClosed() && !FreeTransferDone()
        && !GnlFat->IsUSKAmbarFisi();
    Kopyalama->Enabled = own && !FDegistirildi
        && (AltFat == afASip       ? CheckRight120(poRecord)
                : AltFat == afSSip ? CheckRight119(poRecord)
                                   : CheckUserRight(-1, 0, poRecord, {}, {}, {}, nullptr));
    YenileMenu->Enabled = !FDegistirildi;

    const bool request = AltFat == afAlTalep || AltFat == afSatTalep,
               sale = AltFat == afSatTalep || AltFat == afSatTeklif;
    aleplemler1->Visible = OfferKinds.contains(AltFat);
    TeklifOlustur1->Visible = request;
    TeklifOlustur1->Enabled = saved && !FDegistirildi && MayRecord(sale ? afSatTeklif : afAlTeklif);
    SiparisOlustur1->Enabled = saved && !FDegistirildi && MayRecord(sale ? afSSip : afASip);
}

void TGnlFatFrm::TeklifOlustur1Click(TComponent*) { ConvertRequest(AltFat == afSatTalep ? afSatTeklif : afAlTeklif); }
void TGnlFatFrm::SiparisOlustur1Click(TComponent*)
{
    ConvertRequest(AltFat == afSatTalep || AltFat == afSatTeklif ? afSSip : afASip);
}

// What is open of it, for its own customer or another one. The user sees the new document.
void TGnlFatFrm::ConvertRequest(TAltFat kind)
{
    TGnlFat source(HataForm.get(), *GnlPrm, AltFat, false, nullptr);
    auto* dialog = TForm::New<TSipOnaylama>(this, kind, source, QString());
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(dialog, [](TForm* form) { form->Free(); });
    if (!dialog->SipKalemleriYukle({{GnlFat->Ust.FatIrs_No, GnlFat->Ust.Cari.Kod, {}}}) || dialog->ShowModal() != mrOk)
        return;
    bool done = false;
    {
        const TBusyCursor busy;
        TFaturaDocNumber next(HataForm.get());
        done = source.TalepTeklifDonustur(
            kind, dialog->UstNo->Text(), &next, dialog->YeniTarih(), dialog->YeniCari->Text().trimmed(), true);
    }
    HataForm->Kontrol();
    if (done)
        ShowMade(kind, source.Ust);
}

// In the place of this form.
void TGnlFatFrm::ShowMade(TAltFat kind, const TUstBilgiler& header)
{
    TFormAcInfo made;
    made.GnlFatNo = header.FatIrs_No;
    made.CariKod = header.Cari.Kod;
    TComponent* const owner = Owner();
    CloseForm();
    FormOlustur(owner, kind, &made);
}
