/*
 * Answers whether a saved document may still be changed, from the document in memory, from
 * settings and from the database. OnHeader joins four of the questions, and OnLines adds its own
 * to these, so a locked header locks the lines too, but not the other way round. IsMadeForBranch
 * and IsPriceDifference belong to neither and have to be asked separately. The one thing
 * remembered between calls is the document for which a voucher change was agreed.
 */
#include "module/invoice/form/document_locks.h"
#include "module/invoice/document/links/document_links.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/reports/rules/print/document_fields.h"
#include "platform/database/schema.h"

size_t PrintsOf(const TGnlFat& document)
{
    return Database()
        .run("select 1 from tbldznbasimlog where dizayntipi=$1 and anahtar=$2",
            {std::to_string(DesignModuleOf(document)), PrintKeyOf(document).toStdString()})
        ->rows();
}

static const TSpecialParam printedLocked{
    "FATURA", "BASILMISEVRAKKILITLE", 44409, "Printed invoices and waybills cannot be changed."};

bool TDocumentLocks::IsPrinted(const TGnlFat& document) const
{
    // The kind comes from the form, the rest from the document passed in. Kinds after afAIrs in
    // the enumeration are never locked, but for the two named here.
    if (AltFat > afAIrs && AltFat != afSSIrs && AltFat != afSAIrs)
        return false;
    // The print log is queried last, only if the setting is on and the document qualifies.
    return printedLocked.IsOn() && document.Onaylandimi() && PrintsOf(document);
}

static const TSpecialParam mayChangePrinted{"FATURA", "BASILMISEVRAKIZIN", 44410,
    "Numbers, with ; between them, of the users who may change", TSpecialParam::Text};

bool TDocumentLocks::RefusesPrinted(const TGnlFat& document) const
{
    // Whole entries are compared: "3;12" admits users 3 and 12, but not user 1. An empty list
    // admits nobody.
    return IsPrinted(document) && !mayChangePrinted.Value().split(';').contains(QString::number(form.session->User()));
}

// Its reference names the file, as "FILE@...". For the foreign-trade program any reference does.
bool TDocumentLocks::IsExported() const
{
    const TUstBilgiler& header = GnlFat->Ust;
    const bool waybill = OneOf(header.FtIrSip, {afSIrs, afAIrs, afSBirIrs}) && GnlFat->Onaylandimi();
    // For "FILE@..." this is 4, and left(4) gives the file. It is -1 without an "@" and 0 with
    // nothing before it; neither names a file.
    const qsizetype end = header.Exportrefno.indexOf('@');
    if (IsIhracatIrsaliyeKilitleme() || !waybill || (header.Tipi != ftIhracat && header.Tipi != ftYurtDisi)
        || header.Exportrefno.isEmpty())
        return false;
    if (form.FDisTicBelgesi)
        return true;
    // The catalogue is asked first, because a query on a table that does not exist would fail.
    if (end <= 0 || !db::CatalogueOf("TBLIHRDOSYAMAS"))  // foreign trade is a part of its own
        return false;
    return Database()
        .run("select 1 from tblihrdosyamas where dosyano=$1", {header.Exportrefno.left(end).toStdString()})
        ->rows();
}

bool TDocumentLocks::IsSent() const
{
    return form.FisEfatura && GnlFat->Onaylandimi() && GnlFat->Ust.EBelgeKont == 0
        && !EfatDurumKontrol(*GnlFat, poChange);
}

bool TDocumentLocks::IsSettled() const
{
    return GnlFat->Accounts.OzelhesapKapatmaYapilmis(*form.Query) || GnlFat->Links.SerbestVirmanYapilmis(*form.Query)
        || GnlFat->DepoOnay();
}

bool TDocumentLocks::HasLockedStocks() const
{
    // Without lines in memory the answer is false, so those of a stored document have to be loaded
    // before.
    return std::ranges::any_of(GnlFat->FGnlKalemler.KlmList(),
        [this](const TGnlKalemPtr& line) { return StokKilitli(GnlFat->Ust.FtIrSip, *line); });
}

bool TDocumentLocks::IsMadeForBranch() const
{
    return NeededSession().Company().MerkezMi && GnlFat->IsFatura() && GnlFat->Ust.SipIrsFatFlag == 'X'
        && !GnlFat->Flagler.contains(fgTopluFat);
}

static const TSpecialParam transferLockedForSender{
    "FATURA", "DEPOONAYDEGISMESIN", 44414, "The branch that sends a transfer under approval cannot change"};

static bool AwaitsReceiver(const TGnlFat& transfer)
{
    const TUstBilgiler& header = transfer.Ust;
    // afLokalDepo is locked at every branch, other kinds only at the one the goods leave: with
    // Cikis 2, branch 2 is held and branch 5 is not.
    return transfer.Onaylandimi() && transferLockedForSender.IsOn() && NeedsApproval(header)
        && (header.FtIrSip == afLokalDepo || header.GirisCikisKod.Cikis == NeededSession().Branch());
}

bool TDocumentLocks::OnLines() const
{
    const bool invoiced = OneOf(GnlFat->Ust.FtIrSip, {afSSIrs, afSAIrs, afSPSIrs, afSPAIrs});
    return invoiced || GnlFat->SiparisKapali() || GnlFat->SiparisMerkezSameBranch() || AwaitsReceiver(*GnlFat)
        || OnHeader() || HasLockedStocks();
}

bool TDocumentLocks::IsPriceDifference() const
{
    return GnlFat->IsFatura() && GnlFat->Onaylandimi() && HasPriceDifference(GnlFat->Ust);
}

bool TDocumentLocks::VoucherMayChange(bool first, bool ask)
{
    // An empty agreed equals no document, so the first call with ask set puts the question, and
    // opening another document brings it back. A refusal returns before anything is remembered,
    // and a call without ask leaves agreed as it was.
    if (!CheckIntegratedChange(&form, first, ask && agreed != form.Choice->Open(), nullptr))
        return false;
    if (ask)
        agreed = form.Choice->Open();
    return true;
}
