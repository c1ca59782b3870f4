// Printed documents: who may still change them, and printing in the course of a save.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/reports/rules/print/document_fields.h"
#include "platform/base/errors.h"

static size_t PrintsOf(const TGnlFat& document)
{
    // The rows carry only a constant; their number is the result, and 0 means no print was logged
    // for this design type and key.
    return Database()
        .run("select 1 from tbldznbasimlog where dizayntipi=$1 and anahtar=$2",
            {std::to_string(DesignModuleOf(document)), PrintKeyOf(document).toStdString()})
        ->rows();
}

static const TSpecialParam printedLocked{
    "FATURA", "BASILMISEVRAKKILITLE", 44409, "Printed invoices and waybills cannot be changed."};

bool TGnlFatFrm::IsPrintedLocked(const TGnlFat& document)
{
    if (AltFat > afAIrs && AltFat != afSSIrs && AltFat != afSAIrs)
        return false;
    // Cheap tests come first, so the log is not queried while the setting is off. Any count above
    // 0 locks.
    return printedLocked.IsOn() && document.Onaylandimi() && PrintsOf(document);
}

static const TSpecialParam mayChangePrinted{"FATURA", "BASILMISEVRAKIZIN", 44410,
    "Numbers, with ; between them, of the users who may change", TSpecialParam::Text};

// The setting names the users who may, parted by ";".
bool TGnlFatFrm::PrintedChangeDenied(const TGnlFat& document)
{
    // The user's number must equal a whole entry between the semicolons: in "21;40", user 2 is not
    // found and stays refused.
    return IsPrintedLocked(document) && !mayChangePrinted.Value().split(';').contains(QString::number(session->User()));
}

bool TGnlFatFrm::SpecialAccountClosed() { return GnlFat->OzelhesapKapatmaYapilmis(*Query); }

// Returns whether the save may go on, not whether anything was printed: without a tick at Basim it
// is true at once.
bool TGnlFatFrm::PrintAndAskSave(bool askSave)
{
    if (!IsTicked(Toplamlar->Basim))
        return true;
    FOnBeforePrint(this);
    if (TransferKinds.contains(AltFat) && !WasOpened(*GnlFat) && SavesAndPrints.IsOn())
        GnlFat->FGnlKalemler.KalemBackUp();
    // Counted before and after, since BelgeYazdir does not say here whether paper came out: 2 then
    // 3 is a print, 2 then 2 is not.
    const size_t before = PrintsOf(*GnlFat);
    try {
        BelgeYazdir(*GnlFat, {}, -1, -1);
        if (PrintsOf(*GnlFat) > before)  // else the user has only looked
            Toplamlar->Done += Msg(31739, "Printed.");
    } catch (const EKorvanWarning& reason) {  // the document can be saved without its paper
        ShowMessageDialog(reason.what(), mkWarning);
    } catch (...) {
        // FOnAfterPrint has to follow FOnBeforePrint on every way out. After a warning the code
        // runs on to the call below; any other exception skips that one, so it is called here
        // before rethrowing.
        FOnAfterPrint(this);
        throw;
    }
    FOnAfterPrint(this);
    // The question is left out if the caller does not want it, or if saving is already settled by
    // the button or the setting. Only a "no" to it makes the result false.
    if (!askSave || Toplamlar->fKaydetVeBasimYap || SavesAfterPrint.IsOn())
        return true;
    const bool save = ShowMessageDialog(Msg(1755, "Save the document?"), mkYesNo) == mrYes;
    GnlFat->InvoiceTraceLogWrite("PrintAndSaveMessage", save ? "choice:save" : "choice:do not save");
    return save;
}

// True means that no print is logged under this key. Kinds other than afSFat and afSIrs pass
// without a query.
bool TGnlFatFrm::NakliYekBasKontrol()
{
    if (AltFat != afSFat && AltFat != afSIrs)
        return true;
    // The number is read from the field on the form, not from the document's header, so the answer
    // holds for what stands there now.
    const QString key = QString("<TIP>%1</TIP><NO>%2</NO>").arg(QChar(AltFatKod[AltFat]), TextOf(Numara));
    return !session->Connection()
                .run("select 1 from tbldznbasimlog where dizayntipi=999 and anahtar=$1", {key.toStdString()})
                ->rows();
}
