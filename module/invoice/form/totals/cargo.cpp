// Handing a saved document to a carrier. The cargo library knows the carriers.
#include "module/core/session/session.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"

void TToplamTab::ShowCargoPanel()
{
    PnlKargo->SetVisible(cbKargo->Visible());
    if (!PnlKargo->Visible())
        return;
    auto* const carriers = GetModuleDLLProc<QStringList(TBasisClass&)>("Kargo", "FillCarrierList");
    if (carriers && !cbKargoAd->Items.Count()) {
        cbKargoAd->SetStyle(csDropDownList);
        cbKargoAd->Items.SetText(carriers(NeededSession()).join('\n'));
        cbKargoAd->SetItemIndex(cbKargoAd->Items.Count() == 1 ? 0 : -1);
    }
    cbKargoClick(nullptr);
}

void TToplamTab::cbKargoClick(TComponent*)
{
    cbKargoAd->SetEnabled(cbKargo->Checked());
    cbKargoBasim->SetEnabled(cbKargo->Checked());
}

bool TToplamTab::CarrierChosen()
{
    const bool toChoose = cbKargo->Visible() && cbKargo->Checked() && cbKargoAd->Items.Count();
    return !toChoose || cbKargoAd->ItemIndex() >= 0 || form.Refuse(cbKargoAd, 22706);
}

static void OpenCargo(const TGnlFat& document, uint8_t carrier, bool labels)
{
    // the library may set another one
    const ProgramScope ownProgram(NeededSession().Module(), NeededSession().Program());
    const TUstBilgiler& ust = document.Ust;
    if (!HasSuiteLibrary("Kargo"))
        AskUser("Kargo modülü yüklenemedi!", mkError);
    else if (auto* open = GetModuleDLLProc<void(TBasisClass&, const QString&, const QString&, TAltFat, const QDateTime&,
                 uint8_t, bool)>("Kargo", "OpenKargoForFatura"))
        open(NeededSession(), ust.FatIrs_No, ust.Cari.Kod, ust.FtIrSip, ust.Tarih, carrier, labels);
}

void TToplamTab::SendCargo()
{
    try {
        OpenCargo(*GnlFat, uint8_t(std::max(cbKargoAd->ItemIndex(), 0)), cbKargoBasim->Checked());
    } catch (const EAbort&) {
    } catch (const std::exception& error) {
        throw EKorvanWarning(std::string("Kargo gönderimi esnasında hata oluştu!\r\n") + error.what());
    }
}
