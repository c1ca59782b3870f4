// What keeps a stored document from being changed or deleted.
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/line_list.h"

// Number and date stay within reach: through them the user goes on to another document. Lines and totals close
// themselves by FEnable.
bool THeaderLock::Close()
{
    const bool open = std::exchange(form.FEnable, false);
    if (std::exchange(locked, true))
        return false;
    alone = open;
    const std::vector<const TComponent*> kept{
        form.Numara, LabelOf(form.Numara), form.FindComponent("NumRehBtn"), form.Tarih, form.KalemlereGecEdit};
    std::vector<TControl*> parts{form._FaturaEkGrp, form.Kosullar->GroupBox3, form.Sahalar->pnlUstKulTanimSaha,
        form.Sahalar->pnlKalemlerKulTanimSaha};
    for (TControl* part : form._FaturaSabitGrp->Controls())
        if (std::ranges::find(kept, part) == kept.end() && !dynamic_cast<TLabel*>(part))
            parts.push_back(part);
    for (TControl* part : parts)
        if (part && part->Enabled()) {
            part->SetEnabled(false);
            closed.emplace_back(part);
        }
    form.Tarih->SetReadOnly(true);
    return true;
}

void THeaderLock::Lock(const QString& why)
{
    if (Close())
        form.Report(why);
}

void THeaderLock::Unlock()
{
    if (!std::exchange(locked, false))
        return;
    for (const TRef<TControl>& part : std::exchange(closed, {}))
        Allow(part.get(), true);
    form.Tarih->SetReadOnly(false);
}

// The ledger says whether the voucher of the invoice may still change: not by whoever lacks the right.
void TGnlFatFrm::SetChangeLocked(bool locked)
{
    if (!InvoiceKinds.contains(AltFat) || !WasOpened(*GnlFat))
        return;
    if (!locked)
        return Kilit->Unlock();
    if (MissingRight().isEmpty())
        Kilit->Lock(Msg(22507, "The ledger voucher of the document can no longer be changed. It is only shown."));
    else
        Kilit->Close();
}

// Whoever may not change such documents on any day wants to look at this one: the status line is enough.
QString TGnlFatFrm::MissingRight() const
{
    return CheckDateLockForDate({KorMdlNo, KorPrgNo}, RightFor(*GnlFat, poChange)).reason.replace('\n', ' ');
}

QString TGnlFatFrm::IntegrationKey() const
{
    const bool posted = InvoiceKinds.contains(AltFat) || TransferKinds.contains(AltFat) || SlipKinds.contains(AltFat);
    return posted && GnlFat->Onaylandimi() ? GnlFat->BelgeEntegrefkey() : QString();
}

// A right that the user lacks on every day is told by the command itself.
bool TGnlFatFrm::DocumentDateLocked() const
{
    if (!GnlFat || !WasOpened(*GnlFat))
        return false;
    const TProgramNo program{KorMdlNo, KorPrgNo};
    return !CheckDocumentRight(*GnlFat, poChange, {}, nullptr, program)
        && CheckDateLockForDate(program, RightFor(*GnlFat, poChange));
}

// Export invoices are deleted where they were made. Only one for export by the buyer, straight from an order, is ours.
static bool BelongsToForeignTrade(TGnlFatFrm& form)
{
    const TUstBilgiler& header = form.GnlFat->Ust;
    if (!WasOpened(*form.GnlFat) || !InvoiceKinds.contains(form.AltFat) || !KeptByForeignTrade(header))
        return false;
    if (form.AltFat != afSFat || header.Exporttype != ftIhrKayit)
        return true;
    form.Edit->LoadLines();
    const TGnlKalem* first = form.GnlFat->FGnlKalemler.IlkKalem();
    return !first || first->STra_SIPNUM.isEmpty() || !first->Irsaliyeno.isEmpty();
}

void TGnlFatFrm::DeleteShownDocument()
{
    if (Locks->IsPriceDifference())
        return Report(3550);
    if (Locks->RefusesPrinted(*GnlFat))
        return Report(3151);
    if (BelongsToForeignTrade(*this)) {
        Report(2026);
        return FocusAndSelect(Numara, true);
    }
    const QString told = Msg(9872, "Document %1 is deleted.").arg(GnlFat->Ust.FatIrs_No);
    if (CancelDocument())
        GoOnAfter(told);
}
