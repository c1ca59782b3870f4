// Printed documents: their lock, and the print around the save.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/after_save.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/database/schema.h"

// The print designs log what they print, by the key of the document.
bool TGnlFatFrm::IsPrintedLocked()
{
    const bool printable = AltFat <= afAIrs || AltFat == afSSIrs || AltFat == afSAIrs;
    QStringList key;
    if (!printable || GnlFat->IsYeni() || !ReadSettingBool("FATURA", "BASILMISEVRAKKILITLE") || !db::TableExists(NeededSession().Connection(), "tbldznbasimlog"))
        return false;
    GetDocumentLogKey(key);
    return Query->RecSQL(TXQuery::SQLWithNoLock("Select ANAHTAR From TBLDZNBASIMLOG Where DIZAYNTIPI = " + QString::number(PrintDesignKind()) + " And ANAHTAR = " + QuotedSQLStr(key.join("#$$#"))));
}

int TGnlFatFrm::PrintDesignKind() const
{
    switch (GnlFat->Ust.FtIrSip) {
    case afSFat: return 1;
    case afAFat: return 2;
    case afSIrs: case afSSIrs: return 3;
    case afAIrs: case afSAIrs: return 4;
    case afSSip: return 5;
    case afASip: return 6;
    case afDepo: case afLokalDepo: return 7;
    case afAmbarG: case afAmbarC: return 8;
    default: return GnlFat->IsTalepTeklif() ? 25 + GnlFat->Ust.FtIrSip - afAlTalep : 0;
    }
}

bool TGnlFatFrm::PrintedChangeDenied()
{
    return IsPrintedLocked() && !ReadSettingValue("FATURA", "BASILMISEVRAKIZIN").split(';', Qt::SkipEmptyParts).contains(QString::number(NeededSession().User()));
}

bool TGnlFatFrm::SpecialAccountClosed() { return GnlFat->OzelhesapKapatmaYapilmis(*Query); }

// True: the document is to be saved.
bool TGnlFatFrm::PrintAndAskSave(bool askSave)
{
    if (!Basim || !Basim->Visible() || !Basim->Checked())
        return true;
    FOnBeforePrint(this);
    if (ReadSettingBool("FATURA", "KAYDETVEBASIMYAP") && GnlFat->IsYeni() && (GnlFat->Ust.FtIrSip == afDepo || GnlFat->Ust.FtIrSip == afLokalDepo))
        GnlFat->FGnlKalemler.KalemBackUp();
    try {
        BelgeYazdir(*GnlFat, {}, -1, -1);
    } catch (...) {
        FOnAfterPrint(this);
        throw;
    }
    FOnAfterPrint(this);
    if (!askSave || fKaydetVeBasimYap || ReadSettingBool("FATURA", "BASIMYAPVEKAYDET"))
        return true;
    const bool save = ShowMessageDialog(GetModuleMessageText(1755, 1), 1) == 6;
    GnlFat->InvoiceTraceLogWrite("PrintAndSaveMessage", save ? "choice:save" : "choice:do not save");
    return save;
}
