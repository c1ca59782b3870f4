/*
 * Carries out what the menu of the e-invoice list offers: handing over, checking, matching,
 * booking, answering and cancelling. Work on one invoice goes through Do of the base class, which
 * reads the row anew, checks the deed and reloads the list if the work returns true. Handing over
 * and checking take several rows through ForChosen, where one refused row stops all. Matching has
 * a loop of its own that passes over rows it cannot match. A work function returns false when
 * nothing was changed, be it that the user gave up or that something was merely shown.
 */
#include "module/edoc/screens/documents/invoice_list_form.h"
#include "module/banking/dialogs/vouchers/voucher_detail.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/dialogs/accounts/customer_choice.h"
#include "module/edoc/engine/answers/answering.h"
#include "module/edoc/engine/documents/matches.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/screens/answers/answer_view_form.h"
#include "module/edoc/screens/documents/check_form.h"
#include "module/edoc/screens/documents/hand_over_form.h"
#include "module/edoc/screens/documents/note_forms.h"
#include "module/edoc/screens/vouchers/voucher_form.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/windows/date_dialog.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"
#include <QJsonDocument>
#include <QJsonObject>

TFaturaBazliListeleme::TFaturaBazliListeleme(TComponent* owner, TDirection direction)
    : TBelgeBazliListe(owner, "FaturaBazliListeleme", direction == Received ? 5017 : 5018,
        {.waybills = false, .received = direction == Received})
{
    btnEslestir->OnClick = Method(this, &TFaturaBazliListeleme::btnEslestirClick);
    OfflineProcessPopup->OnPopup = Method(this, &TFaturaBazliListeleme::OfflineProcessPopupPopup);
    cxzarf2->SetPopupMenu(OfflineProcessPopup);
}

// Runs whenever the menu opens, so that the items fit the row focused at that moment. Kabul1 goes
// by the same deed as the submenu it stands in, while Red1 has one of its own.
void TFaturaBazliListeleme::OfflineProcessPopupPopup(TComponent*)
{
    using enum TDocumentDeed;
    OfferFor({{KullaniciBilgiVer_1_92, HandOver}, {KontrolEdildi_1_91, Check}, {AlisFaturasiOlustur_1_93, MakePurchase},
        {RedlUygulamaYant1, TDocumentDeed::Answer}, {Kabul1, TDocumentDeed::Answer}, {Red1, Refuse},
        {AraTablodaKaytOlutur1, TDocumentDeed::RebuildRows}, {EFaturaEletirmeptali1, UndoMatch},
        {mnDekont, MakeVoucher}, {UygulamaYantAklama1, ShowNote}, {YantDetayGrntle1, ShowAnswer},
        {KaynakFaturaGster1, TDocumentDeed::ShowDocument}, {HariciFaturaSil1, CancelOutside}});
    // Has to follow OfferFor, which sets Visible from the focused row alone. With three rows
    // chosen the item is hidden even if the focused one allows the deed.
    HariciFaturaSil1->Visible = HariciFaturaSil1->Visible && SelectedKeys().size() == 1;
}

// ---- Several at once

void TFaturaBazliListeleme::ForChosen(
    TDocumentDeed deed, const std::function<bool(const std::vector<TEDocumentRow>&)>& work)
{
    // The keys are kept because the list is reloaded after the work, and the last of them is then
    // focused again.
    const std::vector<int> keys = SelectedKeys();
    if (keys.empty())
        return;
    // All rows are read and checked before the work starts. With keys 5, 6 and 7 and a reason
    // against 6, the warning ends the method: 7 is not read and nothing is handed to the work.
    std::vector<TEDocumentRow> rows;
    for (const int key : keys) {
        rows.push_back(ReadRow(key));
        if (const QString reason = WhyNot(deed, rows.back(), DeedsOf(rows.back()), false); !reason.isEmpty())
            RaiseWarning(reason);
        // May make the intermediate rows and read the row again in place, so the work finds
        // IncKeyNo set. It comes after the check, so nothing is made for a row that is refused.
        NeedHeader(rows.back());
    }
    if (!work(rows))
        return;
    RefreshList();
    LocateRow(keys.back());
}

void TFaturaBazliListeleme::KullaniciBilgiVer_1_92Click(TComponent*)
{
    ForChosen(TDocumentDeed::HandOver,
        [this](const std::vector<TEDocumentRow>& rows) { return ShowHandOverForm(this, rows); });
}

void TFaturaBazliListeleme::KontrolEdildi_1_91Click(TComponent*)
{
    ForChosen(TDocumentDeed::Check, [this](const std::vector<TEDocumentRow>& rows) {
        // IncKeyNo can be used here because ForChosen has called NeedHeader for every row.
        TCokluSecimler chosen;
        for (const TEDocumentRow& row : rows)
            chosen.push_back({row.IncKeyNo, row.GibFatirsNo});
        return ShowCheckForm(this, 91, chosen, TCheckedKind::Invoices);
    });
}

// One that another user has booked meanwhile does not stop the others.
static bool MatchIfFree(int key)
{
    // Catches just the warning class; any other exception leaves the loop of the caller.
    try {
        // Read from the database, not from the grid, which may be older. The tests stand before
        // MatchEInvoice, so a row already matched or cancelled outside is not tried and counts as
        // not matched.
        const TEDocumentRow row = ReadEDocumentRow(key);
        return !row.IsMatched() && !row.HariciFatIptalTarih.isValid() && MatchEInvoice(row);
    } catch (const EKorvanWarning&) {
        return false;
    }
}

void TFaturaBazliListeleme::btnEslestirClick(TComponent*)
{
    const std::vector<int> keys = SelectedKeys();
    if (keys.empty())
        return;
    // Matching needs the same right as undoing a match. It is asked once before the loop, because
    // a warning raised inside MatchIfFree would be swallowed there.
    if (const Verdict right = RightTo(TDocumentDeed::UndoMatch, false); !right)
        RaiseWarning(right.reason);
    int matched = 0;
    // The bool adds 0 or 1. Of four keys, one already matched and one ending in a warning, two are
    // left and the message names 4 and 2.
    for (const int key : keys)
        matched += MatchIfFree(key);
    ShowMessageDialog(Msg(5301, "Of %1 chosen e-invoices %2 were matched.").arg(keys.size()).arg(matched), mkNotice);
    if (matched) {
        RefreshList();
        LocateRow(keys.back());
    }
}

// ---- Purchases and vouchers

// A sender without a card gets one while the purchase is made. One whose cards are locked, or of whose cards none was
// chosen, gives nothing.
static std::optional<QString> SupplierOf(const TEDocumentRow& row)
{
    const QString code = FindCustomersByTaxNumber(row.SenderVNo, TCardChoice::Ask);
    if (!code.isEmpty())
        return code;
    const TTaxNumberCards cards = CardsWithTaxNumber(row.SenderVNo);
    // An optional with an empty text is not the same as an empty optional. No card at all gives
    // the first, and the purchase goes on without a supplier code. Two usable cards of which none
    // was chosen, or just a locked one, give the second, and the caller stops.
    return cards.usable.empty() && cards.lastUnusable.isEmpty() ? std::optional(QString()) : std::nullopt;
}

void TFaturaBazliListeleme::AlisFaturasiOlustur_1_93Click(TComponent*)
{
    // The order of these three counts: errors points to window and the manager to errors, and
    // locals are destroyed in reverse, so the purchase goes first and the window last.
    TErrorWindow window(this);
    THataForm errors(&window);
    std::unique_ptr<TGnlFat> purchase;
    Do(TDocumentDeed::MakePurchase, [&](TEDocumentRow& row) {
        const std::optional<QString> supplier = SupplierOf(row);
        if (!supplier)
            return false;
        TEfaturaManager manager;
        manager.AltFat = afAFat;
        manager.HataForm = &errors;
        purchase = manager.EfaturaToFatura(row.ZarfId, row.EFatIncKeyNo, *supplier);
        if (!purchase)
            RaiseWarning(Msg(3761, "No purchase invoice was made."));
        // If WasOpened holds, the text names the e-invoice's official number, otherwise the number
        // of the new purchase. TellPurchase shows this text only when manager.Missing is empty.
        TellPurchase(*purchase,
            WasOpened(*purchase) ? row.GibFatirsNo + ' ' + Msg(4737, "is the e-invoice of this document.")
                                 : purchase->Ust.FatIrs_No + ' ' + Msg(3762, "The purchase was made."),
            manager.Missing);
        if (purchase->Flagler.contains(fgEfaturaSakla))
            purchase->Links.IndKDVBilgiGiris();
        return true;
    });
    // Waits until Do has returned, when the list is up to date and the BranchScope of the row has
    // ended. OpenPurchase compares the purchase with the session's branch, so it must not run
    // inside that scope.
    if (purchase)
        OpenPurchase(*purchase);
}

void TFaturaBazliListeleme::mnDekontClick(TComponent*)
{
    Do(TDocumentDeed::MakeVoucher, [this](TEDocumentRow& row) {
        // The voucher is made with IncKeyNo, which is 0 as long as the intermediate rows are
        // missing. NeedHeader makes them or raises a warning.
        NeedHeader(row);
        return EFaturadanDekontOlustur(this, {row.IncKeyNo, row.ZarfId, row.GibFatirsNo, row.CariKod});
    });
}

void TFaturaBazliListeleme::EFaturaEletirmeptali1Click(TComponent*)
{
    Do(TDocumentDeed::UndoMatch, [](TEDocumentRow& row) {
        const QString voucher = VoucherOf(row);
        // Without a voucher there is nothing to ask, and No is assumed: just the match is undone.
        // With one, Yes deletes it, No keeps it and undoes the match, and any other answer changes
        // nothing.
        const int answer = voucher.isEmpty()
            ? int(mrNo)
            : ShowMessageDialog(Msg(31414, "Delete the voucher %2, too?").arg(row.GibFatirsNo, voucher), mkYesNoCancel);
        if (answer == mrYes)
            DeleteVoucherOf(row);  // which gives the e-invoice free
        else if (answer == mrNo)
            UndoDocumentMatch(row, false);
        else
            return false;
        ShowMessageDialog(Msg(-1644, "The work is done."), mkNotice);
        return true;
    });
}

static void ShowLinkedCashRecord(int key)
{
    const CachedRows record = edoc::Read("select fisno, tarih, tutar from tblkasa where sira = $1", {key});
    if (!record.Found())
        RaiseWarning(Msg(31531, "The e-invoice names a document that is not stored any more."));
    ShowMessageDialog(Msg(31530, "Cash record: %1 of %2, amount %3")
                          .arg(record.Text("fisno"), DateText(record.Date("tarih")), record.Text("tutar")),
        mkNotice);
}

static void ShowLinkedVoucher(const QJsonObject& link)
{
    const QString series = link["FDekSeri"].toString();
    // Goes through QVariant because a number may be stored as JSON text: QJsonValue::toInt would
    // give 0 for "12", the variant gives 12.
    const int number = link["FDekNo"].toVariant().toInt(), branch = link["FSube_Kodu"].toVariant().toInt();
    // An aggregate without grouping returns a row even if nothing matches. The having clause drops
    // that row, so Found tells whether the voucher exists.
    const CachedRows voucher = edoc::Read("select max(subegirilecek) own from tbldekotra where sube_kodu = $1 "
                                          "and seri_no = $2 and dekont_no = $3 having count(*) > 0",
        {branch, series, number});
    if (!voucher.Found())
        RaiseWarning(Msg(31531, "The e-invoice names a document that is not stored any more."));
    // The cast to void throws away the dialog's answer, so that it can stand in the return of a
    // void function.
    if (voucher.IsOn("own") && branch != NeededSession().Branch())
        return void(ShowMessageDialog(Msg(4774, "The voucher belongs to another branch."), mkNotice));
    DekontDetayGoster(branch, series, number);
}

void TFaturaBazliListeleme::KaynakFaturaGster1Click(TComponent*)
{
    Do(TDocumentDeed::ShowDocument, [](TEDocumentRow& row) {
        // Yedek10 decides what is shown. A JSON object names a voucher by series, number and
        // branch; other text such as 4711 is the key of a cash record; an empty text leads to the
        // invoice itself.
        if (const QJsonObject voucher = QJsonDocument::fromJson(row.Yedek10.toUtf8()).object(); !voucher.isEmpty())
            ShowLinkedVoucher(voucher);
        else if (!row.Yedek10.isEmpty())
            ShowLinkedCashRecord(row.Yedek10.toInt());
        else
            FaturaDetayGoster(row.BelgeTipi, row.FatirsNo, row.CariKod, false, row.SubeKodu, -1, nullptr);
        return false;
    });
}

// ---- Answers

// An invoice that nobody answered in time counts as accepted; the user hears why it takes no answer any more.
bool TFaturaBazliListeleme::IsTooLateFor(bool refusal) const
{
    const int key = FocusedKey();
    const TEDocumentRow row = key ? ReadRow(key) : TEDocumentRow();
    // Rows outside this group are left to the checks in Do. A row within it is put to
    // LateInvoiceAnswer, whose empty text means that an answer is still possible.
    if (!row.IsReceived() || !row.IsCommercial() || row.Durum == "0" || row.Durum == "1")
        return false;
    const QString late = LateInvoiceAnswer(row.ZarfId, {.number = row.GibFatirsNo, .refuses = refusal});
    if (!late.isEmpty())
        ShowMessageDialog(late, mkNotice);
    return !late.isEmpty();
}

void TFaturaBazliListeleme::Answer(bool refuses)
{
    // Comes before Do, so a late invoice is explained by one notice and neither the note nor the
    // deed is asked for.
    if (IsTooLateFor(refuses))
        return;
    Do(refuses ? TDocumentDeed::Refuse : TDocumentDeed::Answer, [&](TEDocumentRow& row) {
        const std::optional<QString> note = AskAnswerNote(
            this, refuses ? Msg(4735, "Reason for refusing") : Msg(4736, "Note on accepting"));
        // No value means the user gave up, while an empty note is a valid one. Accepting goes on
        // without a text; refusing with nothing but blanks asks once more, and anything but Yes
        // sends nothing.
        if (!note
            || (refuses && note->trimmed().isEmpty()
                && ShowMessageDialog(Msg(31534, "The refusal has no reason. Send it all the same?"), mkYesNoLoss)
                    != mrYes))
            return false;
        // Cleared only now, so the lines of the last answer stay if the user gives up before.
        InvoiceLog->Clear();
        const auto log = [this](const QString& line) { WriteErrorToInvoiceLog(line); };
        // Handed over as a function, so SendInvoiceAnswer decides when the answer is prepared. It
        // holds the row and the note by reference and must not be kept after that call.
        const auto make = [&] {
            TApplicationResponseManager().PrepareAppResponse(row.ZarfId, row.UUID, refuses ? fgRed : fgKabul, *note);
        };
        if (SendInvoiceAnswer({.envelopeId = row.ZarfId,
                                  .uuid = row.UUID,
                                  .notice = {row.GibFatirsNo, row.SenderVNo, row.SenderName, row.Tarih}},
                refuses, log, make))
            log(Msg(1253, "The operation is complete."));
        // True even if the sending reported no success, so the list shows the stored state in
        // either case.
        return true;
    });
}

void TFaturaBazliListeleme::UygulamaYantAklama1Click(TComponent*)
{
    Do(TDocumentDeed::ShowNote, [](TEDocumentRow& row) {
        ShowAppResponseNote(row.UUID);
        return false;
    });
}

void TFaturaBazliListeleme::YantDetayGrntle1Click(TComponent*)
{
    Do(TDocumentDeed::ShowAnswer, [this](TEDocumentRow& row) {
        const auto answer = NewDialog<TYanitGoruntulemeForm>(this, row.GibFatirsNo, row.UUID, row.FtirSip);
        answer->ShowModal();
        // Read after the window has closed; the list is reloaded only if the window set it.
        return answer->FUpdated;
    });
}

// ---- Cancelled outside

// Invalid: the user gave up, or it cannot have been cancelled, which he was told.
static QDateTime AskCancelDate(TComponent* owner, const TEDocumentRow& row)
{
    const bool limited = GetFatParam(row.IsReceived() ? afAFat : afSFat).HARICIFATSIL;
    // The first answer is looked up just for a sent invoice under the limit. In other cases the
    // date stays invalid and is passed on so.
    const QDateTime answered = limited && !row.IsReceived() ? GetFirstResponseDate(row) : QDateTime();
    if (limited && !row.IsReceived() && !answered.isValid()) {
        ShowMessageDialog(
            Msg(4978, "The invoice was not answered, so it cannot have been cancelled outside."), mkNotice);
        return {};
    }
    // The eighth day counts to the minute: recorded on 1 March at 10:00, an invoice can be
    // cancelled until 9:59 on 9 March, and at 10:00 it is too late.
    if (limited && row.IsReceived() && row.KayitTarihi.addDays(8) <= QDateTime::currentDateTime()) {
        ShowMessageDialog(
            Msg(5658, "The invoice was recorded 8 days ago or more, so it cannot be cancelled outside."), mkNotice);
        return {};
    }
    // Only a sent invoice without the limit gets here with no answer date, as the limited one was
    // turned away above. It takes the present time without a dialog.
    if (!row.IsReceived() && !answered.isValid())
        return QDateTime::currentDateTime();
    const QString words = Msg(4972, "Cancelled outside on");
    const auto dialog = NewDialog<TfrmTesTarDeg>(owner, words, words, limited, answered);
    return dialog->ShowModal() == mrOk ? dialog->TesTar : QDateTime();
}

void TFaturaBazliListeleme::HariciFaturaSil1Click(TComponent*)
{
    Do(TDocumentDeed::CancelOutside, [this](TEDocumentRow& row) {
        const QDateTime date = AskCancelDate(this, row);
        if (!date.isValid())
            return false;
        // A matched sale cannot be kept: declining its deletion gives up the whole deed. For a
        // matched received invoice the question concerns its document alone, and No still marks
        // the invoice as cancelled. An unmatched one is marked without a question about a
        // document.
        const bool sale = row.IsMatched() && !row.IsReceived();
        if (sale
            && ShowMessageDialog(Msg(31417, "The sale %1 will be deleted, too").arg(row.FatirsNo), mkYesNoLoss)
                != mrYes)
            return false;
        const bool asked = row.IsMatched() && row.IsReceived();
        const bool deletes = row.IsMatched()
            && (!asked
                || ShowMessageDialog(
                       Msg(5657, "The invoice will be marked as cancelled outside. Delete document %1, too?")
                           .arg(row.FatirsNo),
                       mkYesNo)
                    == mrYes);
        CancelOutsideInvoice(row, date, deletes ? TOwnDocument::IsDeleted : TOwnDocument::Stays);
        ShowMessageDialog(deletes ? row.FatirsNo + ' ' + Msg(4971, "was cancelled.")
                                  : Msg(5656, "The invoice is marked as cancelled outside."),
            mkNotice);
        return true;
    });
}
