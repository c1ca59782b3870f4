// Printed documents: who may still change them, and printing in the course of a save.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

// The design of a kind, as the print log names it; 0: none.
static int DesignOf(const TGnlFat& document)
{
    static constexpr int designs[] = {1, 2, 3, 4, 7, 7, 6, 5, 8, 8, 3, 4, 26, 28, 25, 27};
    const TAltFat kind = document.Ust.FtIrSip;
    if (document.Flagler.contains(fgIrsdenFata))
        return kind == afSFat || kind == afSIrs ? 1 : 2;
    return size_t(kind) < std::size(designs) ? designs[kind] : 0;
}

bool TGnlFatFrm::IsPrintedLocked()
{
    const TUstBilgiler& header = GnlFat->Ust;
    if (AltFat > afAIrs && AltFat != afSSIrs && AltFat != afSAIrs)
        return false;
    if (!ReadSettingBool("FATURA", "BASILMISEVRAKKILITLE") || GnlFat->IsYeni())
        return false;
    const QString key =
        QString("<YERKODU>%1</YERKODU>%2<TIP>%3</TIP><NO>%4</NO><CARI>%5</CARI>")
            .arg(header.Sube)
            .arg(GnlFat->EFaturaCarisiMi() ? "<EFATURA>1</EFATURA>" : "")
            .arg(QChar(AltFatKod[header.FtIrSip]))
            .arg(header.FatIrs_No, header.Cari.Kod);
    return session->Connection()
        .run("select 1 from tbldznbasimlog where dizayntipi=$1 and anahtar=$2",
            {std::to_string(DesignOf(*GnlFat)), key.toStdString()})
        ->rows();
}

// The setting names the users who may, parted by ";".
bool TGnlFatFrm::PrintedChangeDenied()
{
    return IsPrintedLocked()
        && !ReadSettingValue("FATURA", "BASILMISEVRAKIZIN").split(';').contains(QString::number(session->User()));
}

bool TGnlFatFrm::SpecialAccountClosed() { return GnlFat->OzelhesapKapatmaYapilmis(*Query); }

bool TGnlFatFrm::PrintAndAskSave(bool askSave)
{
    if (!IsTicked(Toplamlar->Basim))
        return true;
    FOnBeforePrint(this);
    if (TransferKinds.contains(AltFat) && GnlFat->IsYeni() && ReadSettingBool("FATURA", "KAYDETVEBASIMYAP"))
        GnlFat->FGnlKalemler.KalemBackUp();
    bool printed = false;
    try {
        printed = BelgeYazdir(*GnlFat, {}, -1, -1);
    } catch (...) {
        FOnAfterPrint(this);
        throw;
    }
    FOnAfterPrint(this);
    if (!printed)
        ShowMessageDialog(Msg(9262, "Print designs are not installed yet: the"), mkNotice);
    if (!askSave || Toplamlar->fKaydetVeBasimYap || ReadSettingBool("FATURA", "BASIMYAPVEKAYDET"))
        return true;
    const bool save = ShowMessageDialog(Msg(1755, "Save the document?"), mkYesNo) == mrYes;
    GnlFat->InvoiceTraceLogWrite("PrintAndSaveMessage", save ? "choice:save" : "choice:do not save");
    return save;
}
