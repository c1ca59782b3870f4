// What follows a save, in its order, and the boxes of the totals page that ask for it.
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/form/totals/due_tab.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "platform/system/suite_libraries.h"

// Returns the number of the program that would send the document, or 0 when there is nothing to
// send, so callers use it both as a yes or no and for the check of rights. A waybill is decided
// first, before the test for sales invoices, and gives 124 whatever its kind. For a sales invoice
// the series of the number chooses between 80 and 100, and a record that exists already turns
// either into 0.
int SendingProgram(TMenuContext& d)
{
    const QString number = d.header.FatIrs_No;
    if (IsEWaybill(d))
        return 124;
    if (d.kind != afSFat)
        return 0;
    if (IsEfatSeri(d.prm, number, nullptr, false, false, false, false))
        return d.EInvoiced() ? 0 : 80;
    // The series is the first three characters, so a number like ABC0000000000012 is looked up as
    // ABC. A number of such a series that has its record gives 0, as does one of a series that is
    // not known here.
    return CheckEArchiveSeries(number.left(3)) && !IsEArsivRecord(number, d.kind, false) ? 100 : 0;
}

static bool MaySend(TMenuContext& d)
{
    // Program 0 ends the test before a right is asked. The right is that of recording in the
    // sending program, on the date of the document and not of today.
    const int program = SendingProgram(d);
    return program && CheckUserRight(1, program, poRecord, {}, {}, d.header.Tarih, nullptr);
}

// Decides whether the box for sending is shown. A waybill with FDisTicBelgesi set does not get it,
// even if the user has the right.
static bool SendsAtOnce(TMenuContext& d) { return !(IsEWaybill(d) && d.form.FDisTicBelgesi) && MaySend(d); }

static QString SendCaption(TMenuContext& d)
{
    // The last text also stands for program 0, but the row asks for its caption only while
    // SendsAtOnce holds, and then the program is not 0.
    const int program = SendingProgram(d);
    return FormText(program == 124 ? 5358 : program == 80 ? 5359 : 5360);
}

// While this is on, the boxes for the draft and for sending both come up unticked. They are still
// shown, so the user can tick them himself.
static const TSpecialParam draftUnticked{
    "FATURA", "TASLAKISARETLEME", 43977, "The boxes that make and send an e-document are not ticked"};

// Together with ProposesSending this never proposes both boxes for one document: the draft needs
// FisEfatura unset, sending needs it set.
static bool ProposesDraft(TMenuContext& d) { return !d.form.FisEfatura && !draftUnticked.IsOn(); }

static bool ProposesSending(TMenuContext& d)
{
    return IsEWaybill(d) && d.form.FisEfatura && !IsEWaybillDraft(d) && !draftUnticked.IsOn();
}

static void Send(TMenuContext& d)
{
    const int program = SendingProgram(d);
    // The series can speak for e-archive while the document itself counts as an e-invoice. The
    // user is told and nothing is opened.
    if (program == 100 && GetEBelge(d.document) == ebEFatura)
        return void(ShowMessageDialog(
            Msg(22802, "The number %1 is one of e-archive invoices").arg(d.header.FatIrs_No), mkNotice));
    // Stays in place until the function returns, so the screen is opened and used under the
    // sending program and not under that of the entry form.
    const ProgramScope sender(1, program);
    d.Open(TDocScreen::SendEDocument);
}

// Who carries the goods belongs to what is sent: whoever sends a saved waybill names him without changing it.
static void NameCarrier(TMenuContext& d)
{
    // The screen opens only when the carrier is lacking. If the user leaves it without an answer
    // nothing is stored here, and SendShown still goes on to Send.
    if (!d.form.Toplamlar->LacksCarrier(true) || !d.Open(TDocScreen::CarrierDetails))
        return;
    // Lock and write share one transaction, so the stored document stays locked while the row is
    // written.
    db::Transaction whole(Database());
    LockStoredDocument(d.document, d.header);
    d.document.HeaderRows.InsertEIrsaliyeEkBilgiler();
    whole.commit();
}

// One key sends: the document that is shown, and on the totals page the one that is being typed.
static void SendShown(TMenuContext& d)
{
    // Program 0 ends here too. The menu row is also offered for it, so F9 answers with this notice
    // instead of doing nothing.
    if (!SendingProgram(d) || (IsEWaybill(d) && d.form.FisEfatura))
        return void(ShowMessageDialog(Msg(22344, "The document has its e-document."), mkNotice));
    // The screens opened through the context get this same list. It is emptied before the first of
    // them, or the closing message would repeat what an earlier sending left in it.
    QStringList& done = d.form.Toplamlar->Done;
    done.clear();
    NameCarrier(d);
    Send(d);
    d.form.ShowMade(d.kind, TUstBilgiler(d.header), done.join(' '));  // as it is now
}

// The draft that is proposed for an e-waybill gives way, one that was made does not.
static bool MaySendTyped(TMenuContext& d)
{
    const TToplamTab& totals = *d.form.Toplamlar;
    // A disabled box for sending is accepted only while the draft box is ticked and no draft
    // exists, because SaveAndSend unticks the draft before it ticks sending.
    return totals.chkSendEBelge->Visible()
        && (totals.chkSendEBelge->Enabled() || (totals.chkEIrsTaslakOlus->Checked() && !IsEWaybillDraft(d)));
}

// Sends nothing by itself on the normal path: it ticks the box and clicks the button that saves,
// and the follow-up row of chkSendEBelge does the sending after the save. Only a user without the
// right to change, who has typed nothing new, goes straight to SendShown.
static void SaveAndSend(TMenuContext& d)
{
    TToplamTab& totals = *d.form.Toplamlar;
    if (d.form.FisEfatura && !totals.ToplamOKBtn->Enabled())  // nothing is left to save
        return void(ShowMessageDialog(Msg(22344, "The document has its e-document."), mkNotice));
    if (!d.HasChangeRight() && !d.form.HasUnsavedChanges())  // he may send what he may not save again
        return SendShown(d);
    totals.chkEIrsTaslakOlus->SetChecked(false);
    totals.chkSendEBelge->SetChecked(true);
    if (d.form.SayfaKontrol->ActivePage() == d.form.VadelereBolTS)  // which confirms in the place of the totals
        d.form.Click(*d.form.Vadeler->VadeTamamBtn);
    else
        d.form.Click(*totals.ToplamOKBtn);
}

static const TSpecialParam usesCargo{
    "FATURA", "KARGO_KULLANIM", 44307, "Sales invoices and waybills can make a cargo shipment when they"};

static bool UsesCargoLibrary(TMenuContext& d)
{
    return d.Is({afSFat, afSIrs}) && usesCargo.IsOn() && HasSuiteLibrary("Kargo");
}

// clang-format off
static const TFormCommands sendShown{TMenuOf::Document, {
    {.name = "EBelgeGonder1", .text = "E-Belge Gönder", .parent = "Efaturalemleri1", .shortCut = "F9",
        .shown = WHEN(GetEBelge(d.document) <= ebEIrsaliye && (!SendingProgram(d) || MaySend(d))),
        .screen = TDocScreen::SendEDocument, .action = SendShown},
}, 21};
static const TFormCommands saveAndSend{TMenuOf::Totals, {
    {.name = "EBelgeKaydetGonder1", .text = "Kaydet ve E-Belge Gönder", .shortCut = "F9", .shown = MaySendTyped,
        .screen = TDocScreen::SendEDocument, .action = SaveAndSend},
}, 110};
// The same command under a second name, because the page of due dates has a menu of its own and
// TFormMenus finds items by name alone.
static const TFormCommands saveAndSendWithDueDates{TMenuOf::DueDates, {
    {.name = "EBelgeKaydetGonder2", .text = "Kaydet ve E-Belge Gönder", .shortCut = "F9", .shown = MaySendTyped,
        .screen = TDocScreen::SendEDocument, .action = SaveAndSend},
}, 110};

// Steps run by rising place, so the draft at 100 comes before the sending at 110. A row with a box
// runs when it is ticked; one without a box runs when its rule holds, and without a rule, like
// place 30, after each save. Where a row has both a screen and an action, the screen decides
// whether the box is offered and the action does the work.
static const TFollowUps followUps{
    {.place = 20, .what = "İş emri", .shown = WHEN(d.Is(TransferKinds)),
        .action = [](TMenuContext& d) { d.document.Links.IsEmriStatusGuncelle(); }},
    {.place = 30, .what = "Muhasebe fişi", .action = [](TMenuContext& d) { d.document.Ledger.PrintMuhFis(); }},
    {.place = 40, .what = "Özel hesap", .shown = WHEN(!d.document.Flagler.contains(fgKurFarkiFat)),
        .action = [](TMenuContext& d) { d.document.Accounts.OzelHesapKapat(nullptr); }},
    {.place = 50, .what = "KDV", .action = [](TMenuContext& d) { d.document.Links.IndKDVBilgiGiris(); }},
    {.place = 60, .what = "Maliyet Dağ.", .box = "cbMaliyetDagitim", .shown = DistributesCosts,
        .screen = TDocScreen::CostDistribution},
    {.place = 70, .what = "Fiyat Farkı", .box = "chbfiyatFarki", .shown = WHEN(d.kind == afAFat),
        .screen = TDocScreen::PriceDifference},
    {.place = 80, .what = "Kargo Kullanılsın", .box = "cbKargo", .shown = UsesCargoLibrary,
        .action = [](TMenuContext& d) { d.form.Toplamlar->SendCargo(); }},
    {.place = 90, .what = "Sipariş",
        .action = [](TMenuContext& d) { d.form.Toplamlar->SipAcKapaKontrol(d.form.Owner(), d.form.SipAltFat); }},
    {.place = 100, .what = "Taslak Oluşturma Ekranı Açılsın", .box = "chkEIrsTaslakOlus",
        .shown = WHEN(IsEWaybill(d) && MaySend(d)), .ticked = ProposesDraft, .screen = TDocScreen::EWaybillDrafts},
    {.place = 110, .what = "Anlık e-Belge Gönderimi", .box = "chkSendEBelge", .shown = SendsAtOnce, .ticked = ProposesSending,
        .caption = SendCaption, .screen = TDocScreen::SendEDocument, .action = Send},
    {.place = 120, .what = "Kargo Gönderilsin", .box = "chkSendKargo", .shown = GoesByCargo,
        .screen = TDocScreen::MarketplaceCargo},
    {.place = 130, .what = "E-Tahsilat İle Ödeme Al", .box = "chkETahsilatKaydi", .shown = ECollectionApplies,
        .screen = TDocScreen::ECollection, .action = TakeECollectionPayment},
    {.place = 140, .what = "EHÖ DBS", .shown = WHEN(d.header.Cari.EHODBSCarisi),
        .action = [](TMenuContext& d) { d.document.HeaderRows.SaveEHODBSInfo(); }},
};
// clang-format on
