/*
 * Moves waybills between a list of free ones and a list of those tied to one invoice. With an
 * invoice handed in by Choose, the form fills its lists at once and leaves the result in that
 * document's waybill lists. Without one, FatNoExit loads the invoice by its typed number, and OK
 * writes the links through Store. In both cases linked holds what the tables say, and Chosen what
 * the right-hand list says now.
 */
#include "module/invoice/dialogs/document/waybill_link_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

TIrsSorFrm::TIrsSorFrm(TComponent* owner, TGnlFat* invoice)
    : TKorForm(owner, "IrsSorFrm", {.width = 648, .height = 440, .border = bsDialog, .catalogue = 1}), entered(invoice)
{
    static const TPickerDef invoices{"FATREHBER",
        {{"FATIRS_NO", "#1114"}, {"ACIKLAMA", "#731"}, {"TARIH", "#503"}, {"CARI_KODU", "#943"}}, "Fatura rehberi",
        "FTIRSIP = '1'"};
    SetCaption("İrsaliyeleri Fatura ile Bağlama");
    Position = poScreenCenter;
    auto* picker = static_cast<TRehberBtn*>(FindComponent("FatNoRehBtn"));
    picker->Lookup(invoices);
    picker->SetEnabled(!entered);
    FatNo->SetCharCase(ecUpperCase);
    FatNo->SetEnabled(!entered);
    CariIsim->SetEnabled(false);
    Irsaliyeler->MultiSelect = IrsListe->MultiSelect = true;
    IptalBtn->Cancel = true;
    if (!entered)
        return;
    FatNo->SetText(entered->Ust.FatIrs_No);
    ShowWaybills();
}

bool TIrsSorFrm::Choose(TComponent* owner, TGnlFat& invoice)
{
    auto* dialog = New<TIrsSorFrm>(owner, &invoice);
    const QStringList before = dialog->Chosen();
    // With both lists empty the form is not shown at all, and the result is false.
    const bool any = dialog->Irsaliyeler->Items.Count() || dialog->IrsListe->Items.Count(),
               changed = any && dialog->ShowModal() == mrOk && dialog->Chosen() != before;
    invoice.Waybills.EskiIrsListe = dialog->linked;
    // After a cancel the list from the opening is put back, so a choice made at an earlier visit
    // survives.
    invoice.Waybills.YeniIrsListe = changed ? dialog->Chosen() : before;
    dialog->Free();
    return changed;
}

// Choose still reads the lists after the modal form has closed and then frees it itself, so caFree
// is set only where no invoice was handed in.
void TIrsSorFrm::DoClose(TCloseAction& action)
{
    if (!entered)  // nobody waits for the program
        action = caFree;
    TKorForm::DoClose(action);
}

void TIrsSorFrm::FatNoExit(TComponent*)
{
    // Short numbers are filled with zeros on the left to 15 places: if InSeries gives "123", the
    // result is "000000000000123". Longer ones are not cut.
    const QString typed = FatNo->Text().trimmed(), number = InSeries(afSFat, typed).rightJustified(15, '0');
    // Leaving the field with the same number must not load again, as that would refill the lists
    // and lose the moves made so far.
    if (typed.isEmpty() || ActiveControl() == IptalBtn || (saved && saved->Ust.FatIrs_No == number))
        return;
    FatNo->SetText(number);
    saved = std::make_unique<TGnlFat>(&errors, GetFatParam(afSFat), afSFat, false, nullptr);
    if (!saved->BulVeGetir(afSFat, number, {}, true, false, false) || saved->Ust.Faturalasmayacak == 'E'
        || saved->Ust.Update_Kodu == 'Y')
        saved.reset();
    errors.HataMesajiGetir();
    ShowWaybills();
}

// What the user chose at an earlier visit of the entry form stands before what the tables say.
void TIrsSorFrm::ShowWaybills()
{
    const TGnlFat* const invoice = entered ? entered : saved.get();
    Irsaliyeler->Items.Clear();
    IrsListe->Items.Clear();
    linked.clear();
    CariIsim->SetText(invoice ? QString(invoice->Ust.Cari.Isim) : Msg(23305, "There is no such sales invoice."));
    if (!invoice)
        return;
    // The two lists differ only if an earlier visit changed something. With old {A} and new {A,
    // B}, B stands on the right although the tables do not link it yet.
    const bool chosen = invoice->Waybills.YeniIrsListe != invoice->Waybills.EskiIrsListe;
    for (const TLinkableWaybill& waybill : ReadLinkableWaybills(invoice->Ust)) {
        if (waybill.linked)
            linked += waybill.number;
        const bool right = chosen ? invoice->Waybills.YeniIrsListe.contains(waybill.number) : waybill.linked;
        (right ? IrsListe : Irsaliyeler)->Items.Add(waybill.number + "   " + DateText(waybill.date));
    }
}

static void MoveSelectedWaybills(TListBox& from, TListBox& to)
{
    // Moved rows go to the end of the other list. The rest is collected first and put back
    // afterwards, because deleting inside the loop would shift the indexes.
    QStringList staying;
    for (int i = 0; i < from.Items.Count(); i++)
        if (from.Selected(i))
            to.Items.Add(from.Items[i]);
        else
            staying += from.Items[i];
    from.Items.Clear();
    from.Items.AddStrings(staying);
}

void TIrsSorFrm::EkleBtnClick(TComponent*) { MoveSelectedWaybills(*Irsaliyeler, *IrsListe); }
void TIrsSorFrm::CikarBtnClick(TComponent*) { MoveSelectedWaybills(*IrsListe, *Irsaliyeler); }

QStringList TIrsSorFrm::Chosen() const
{
    QStringList numbers;
    // Takes the number back out of the row text, so the three spaces must match the separator that
    // ShowWaybills writes.
    for (int i = 0; i < IrsListe->Items.Count(); i++)
        numbers += IrsListe->Items[i].section("   ", 0, 0);
    // Sorted, so that a waybill moved out and back again, which lands at the end of the list, does
    // not count as a change in Choose.
    numbers.sort();
    return numbers;
}

// A failure is told, and the lists show the tables again.
bool TIrsSorFrm::Store()
{
    try {
        if (!CheckDocumentRight(*saved, poChange, GetDocumentKeyText(*saved), &errors, {1, 23}))
            Abort();
        StoreWaybillLinks(*saved, linked, Chosen());
        return true;
    } catch (const std::exception& error) {
        // Abort carries no text of its own for the user; the reason is in errors. Other exceptions
        // bring their own message.
        const bool listed = dynamic_cast<const EAbort*>(&error);
        ShowMessageDialog(listed ? errors.HataMesajiGetir() : QString::fromUtf8(error.what()), mkWarning);
    }
    // The invoice must be dropped first, or FatNoExit would see the same number and return without
    // reading again.
    saved.reset();
    FatNoExit(nullptr);
    return false;
}

void TIrsSorFrm::OKBtnClick(TComponent*)
{
    if (!entered && !saved)
        return FocusAndSelect(FatNo, true);
    // The question comes only if the links really change and linking drops account movements. Any
    // answer but yes leaves the form open with its lists as they are.
    if (Chosen() != linked && LinkingDropsAccountMovements()
        && ShowMessageDialog(Msg(4073, "The account movements of the linked waybills"), mkYesNo) != mrYes)
        return;
    // For the entry form nothing is written here; Choose picks up the lists. Otherwise the form
    // closes only after Store has succeeded.
    if (entered)
        ModalResult = mrOk;
    else if (Store())
        Close();
}
