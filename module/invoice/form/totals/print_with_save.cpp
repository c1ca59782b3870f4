// Printing in the course of a save.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

bool TToplamTab::PrintAndAskSave(bool askSave)
{
    if (!IsTicked(Basim))
        return true;
    form.FOnBeforePrint(&form);
    if (TransferKinds.contains(AltFat) && !WasOpened(*GnlFat) && SavesAndPrints.IsOn())
        GnlFat->FGnlKalemler.KalemBackUp();
    const size_t before = PrintsOf(*GnlFat);
    try {
        BelgeYazdir(*GnlFat, {}, -1, -1);
        if (PrintsOf(*GnlFat) > before)  // else the user has only looked
            Done += Msg(31739, "Printed.");
    } catch (const EKorvanWarning& reason) {  // the document can be saved without its paper
        ShowMessageDialog(reason.what(), mkWarning);
    } catch (...) {
        form.FOnAfterPrint(&form);
        throw;
    }
    form.FOnAfterPrint(&form);
    if (!askSave || fKaydetVeBasimYap || SavesAfterPrint.IsOn())
        return true;
    const bool save = ShowMessageDialog(Msg(1755, "Save the document?"), mkYesNo) == mrYes;
    GnlFat->Totals.InvoiceTraceLogWrite("PrintAndSaveMessage", save ? "choice:save" : "choice:do not save");
    return save;
}
