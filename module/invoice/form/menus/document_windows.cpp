// The form's side of the windows that work on a whole document: its key, its revisions, its waybills.
#include "module/core/settings/declared_params.h"
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/invoice/dialogs/document/revision_dialog.h"
#include "module/invoice/dialogs/document/waybill_link_form.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/links/revisions.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/posting/accounts/document_cards.h"

static const TSpecialParam lockedStocksCopied{
    "FATURA", "KILITLI_STOKLAR_KOPYALANSIN", 43823, "Documents with locked stocks can be copied too."};

// The document that results takes the place of this one.
template <TGnlFatIslem operation> static void ChangeKey(TMenuContext& d)
{
    TGnlFatFrm& form = d.form;
    TGnlFat& document = *form.GnlFat;
    const auto refuse = [&](int message) {
        form.HataForm->Ekle(true, 0, 0, THataTip::htAcik, GetModuleMessageText(message, 1));
    };
    if (!document.FSurum || document.Ust.FatIrs_No.isEmpty())
        return refuse(2830);
    // The stored document changes: what was typed since would be lost.
    if (form.HasUnsavedChanges() || form.YeniKalemEklendi)
        return refuse(9781);
    if (document.Flagler.contains(fgKurFarkiFat) && operation < fiKopyala)
        return refuse(5399);
    form.Edit->LoadLines();
    if (operation == fiKopyala && form.Locks->HasLockedStocks() && !lockedStocksCopied.IsOn())
        return refuse(5936);
    const bool byCompany = document.Cards.FirmaKrediKartiVar();
    if (bool bound = false; operation < fiKopyala && !document.IsKasayaIslemeFlagSet()
        && (byCompany || document.Cards.KrediKartiVar()) && IadeEslemeKontrol(document, bound))
        return refuse(!byCompany ? 5676 : bound ? 5679 : 5675);
    auto* dialog = TForm::New<TGnlFatExt>(&form, document, operation);
    const bool done = dialog->ShowModal() == mrOk;
    const TKeyResult result = dialog->Sonuc;
    dialog->Free();
    if (!done)
        return;
    const TFormAcInfo made{result.number, result.customer, result.flags};
    if (operation >= fiSatFat)
        form.AltFat = result.kind;
    if (operation < fiKopyala)  // it has another key now
        form.LastSaved = {d.kind, result.number, result.customer};
    form.FormReFresh(&made)->TellDone(result.notes.join(' '));
}

static void Revise(TMenuContext& d)
{
    if (d.form.HasUnsavedChanges())  // the backup is that of the stored document
        return d.form.Report(9781);
    if (!(RevisionsAreBackups() ? TGnlBelgeRevizyon::Revise(&d.form, d.document) : d.Open(TDocScreen::OrderRevision)))
        return;
    const TFormAcInfo current{d.header.FatIrs_No, d.header.Cari.Kod, {}};  // without backups it has a new number
    d.form.FormReFresh(&current);
}

static const TFormActions keyActions{{"NumaraDeg", ChangeKey<fiNoDegis>}, {"KodDeg", ChangeKey<fiKodDegis>},
    {"Kopyalama", ChangeKey<fiKopyala>}, {"SatFaturas1", ChangeKey<fiSatFat>}, {"Satrsaliyesi1", ChangeKey<fiSatIrs>},
    {"RevizeEdilsin1", Revise}};

// On the way from the header to the lines. What the user chooses waits for the save.
void TGnlFatFrm::AskLinkedWaybills()
{
    if (AltFat != afSFat || GnlPrm->c_yedek8 != 'E' || !FEnable || GnlFat->Ust.Cari.Kod == QString(15, '0'))
        return;
    if (TIrsSorFrm::Choose(this, *GnlFat))
        MarkCorrected();
}
