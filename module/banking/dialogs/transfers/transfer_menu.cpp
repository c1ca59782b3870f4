// The menu of a saved transfer: reverse record, cancellation, status.
#include "module/banking/dialogs/cheques/protested_payment.h"
#include "module/banking/dialogs/online/account_statement.h"
#include "module/banking/dialogs/transfers/reverse_date.h"
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/banking/engine/transfer_print/transfer_notices.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/services/after_commit.h"
#include "platform/ui/loss_question.h"

// DURUM is the place in this list; the menu offers the first four.
void TFrmBnkHavale::AddStatusItems()
{
    Durum->SetStyle(csDropDownList);
    // The texts stand in the order of the stored numbers, not of their message numbers: 3043 comes
    // before 3042, so "Carried out" is 2 and "Not carried out" is 3. ShowRecord and DurumChange
    // pass DURUM and the item index to each other unchanged, so another order here would give
    // saved records another meaning.
    Durum->Items.AddStrings({Msg(37, 3040, "Entered"), Msg(37, 3041, "Instruction given"), Msg(37, 3043, "Carried out"),
        Msg(37, 3042, "Not carried out"), Msg(37, 3057, "Sent to the bank"), Msg(37, 3058, "Waiting at the bank"),
        Msg(37, 3059, "Refused by the bank"), Msg(37, 3060, "Returned")});
    // The four items share one handler, which reads the status from the item's place in mnDurum.
    // An item put before them would shift each status by one.
    for (int status = 0; status < 4; status++)
        mnDurum->Add(Durum->Items[status], Method(this, &TFrmBnkHavale::mnDurum1Click));
}

void TFrmBnkHavale::PopupMenu1Popup(TComponent*)
{
    // The menu of the list is about the row under it, unless a record is being typed.
    const bool begun = IsNew() ? !Field("KARSIHESKOD").IsNull() || !Field("TUTAR").IsNull() : Typing();
    // A new record without a counter account and an amount counts as untouched. It is dropped
    // here, so that the source can move to the row of the list. A saved record that is being
    // edited counts as begun and stays.
    if (PopupMenu1->PopupComponent.get() == XGBnkHavale.get() && !begun && QBnkLogTra->RowCount() > 0) {
        QBnkLogTra->Cancel();
        XGBnkHavale->SelectIntoSource();
    }
    // Read only after the move above, so that this and the fields below belong to the row the menu
    // is about.
    const bool saved = IsSaved() && !Typing();
    // The lock is asked for the record's own day, not for today. This only greys out items; the
    // handlers of cancellation and status ask IsRecordLocked about the record itself as well.
    const auto dayAllows = [&](TProgramOperation operation) {
        return CheckDateLockForDate(TransferProgram(FIslemTipi), operation, Field("BNKOPTARIH").AsDateTime()).allowed;
    };
    // Where postings go to the ledger by themselves, that reverses them in its own way.
    TersKayt1->Visible = !NeededSession().State().LedgerIntegration;
    // A number in TERSREFERANSNO means that the record already belongs to a pair, as the source or
    // as the reverse, so no further reverse is offered.
    TersKayt1->Enabled = saved && Field("TERSREFERANSNO").IsNull();
    KaydptalEt1->Enabled = saved && dayAllows(poDelete);
    mnDurum->Enabled = saved && dayAllows(poChange);
    HavaleEftBasm1->Enabled = opluHavaleEftBasm1->Enabled = saved;
    HavaleEftTalimatBasm1->Enabled = opluHavaleEftBasm2->Enabled = saved;
    KarlkszekSenetdemesi1->Visible = FIslemTipi == dtCariHvl;
    KarlkszekSenetdemesi1->Enabled = saved && Field("BA").AsString() == "B" && Field("TERSREFERANSNO").IsNull();
    CarIzleMItem->Enabled = FIslemTipi == dtCariHvl && !Field("KARSIHESKOD").IsNull();
}

bool TFrmBnkHavale::IsRecordLocked(TProgramOperation operation, bool tell) const
{
    // The verdict says what is allowed and this method answers the opposite: true means locked.
    // With tell false nothing is shown, which ShowRecord needs because it asks at each display.
    const Verdict verdict = MayChange(TransferProgram(FIslemTipi), JoinKeyValues(GetLogKeyData()), operation);
    if (!verdict && tell)
        ShowMessageDialog(Msg(-6198, "This record is locked"), mkNotice);
    return !verdict;
}

// Posted instead of called, so the running handler ends before WMBnkHesSabitYenile reloads the
// list and the balances. The true asks it to begin a new record as well.
void TFrmBnkHavale::BeginAnew() { PostMessage(Handle(), ToTransferForm::RefreshAccounts, true); }

void TFrmBnkHavale::TersKayt1Click(TComponent*)
{
    // A copy, because ShowRecord overwrites asShown whenever a record is displayed.
    // ReverseTransfer gets the record as it stood when the user chose the item.
    const THavaleKaydi seen = asShown;
    const QString number = seen.ReferansNo;
    if (ShowMessageDialog(Msg(37, 348, "Write a reverse record") + "\r\n" + number, mkYesNo) != mrYes)
        return;
    const auto question = NewDialog<TFrmTersKayTar>(this, Field("BNKOPTARIH").AsDateTime(), ListCondition());
    if (question->ShowModal() != mrOk)
        return;
    const THavaleSonucu reverse = ReverseTransfer(number, question->FRetTarih, &seen);
    // The reverse is already written at this point. The refresh is queued first, so it does not
    // depend on how the printing, the closing of items or the notice turn out.
    BeginAnew();
    AfterSaved([&] { AfterPosting(reverse); });
    AfterSaved([&] { AnnounceReversal(ReadTransferNotice(reverse.Kayit.ReferansNo, TransferTitle(FIslemTipi))); });
}

static QString TransferCancelQuestion(const THavaleKaydi& record)
{
    // There are three cases. Without TersReferansNo the record stands alone and the question is
    // plain. With one, TersKayit tells the side: true means this is the reverse and the number is
    // its source, false means the number is its reverse. Both go together, so the user has to see
    // the other number before agreeing.
    const QString number = record.ReferansNo + "\r\n";
    if (record.TersReferansNo.isEmpty())
        return number + Msg(37, 1967, "Cancel this record");
    const QString other = "\r\n" + Msg(37, 1970, "The other record:") + ' ' + record.TersReferansNo + "\r\n ";
    return record.TersKayit
        ? number + Msg(37, 1969, "This is a reverse record") + other + Msg(37, 1971, "Its source is cancelled too")
        : number + Msg(37, 1972, "This record was reversed") + other + Msg(37, 1973, "Its reverse is cancelled too");
}

void TFrmBnkHavale::KaydptalEt1Click(TComponent*)
{
    if (IsRecordLocked(poDelete, true))
        return;
    const THavaleKaydi record = TransferOf(*QBnkLogTra);
    CheckTransferMayGo(record);
    if (ShowMessageDialog(TransferCancelQuestion(record), mkYesNoLoss) != mrYes
        || !CheckIntegratedChange(this, true, true, nullptr))
        return;
    // The notice is read from the saved transfer, so this has to happen before CancelTransfer. It
    // is announced only after the cancellation has returned.
    const TTransferNotice notice = ReadTransferNotice(record.ReferansNo, TransferTitle(FIslemTipi));
    const QString told = CancelTransfer(record.ReferansNo, &record);
    BeginAnew();
    ShowMessageDialog(told, mkNotice);
    AnnounceCancellation(notice);
}

void TFrmBnkHavale::mnDurum1Click(TComponent* item)
{
    if (IsRecordLocked(poChange, true))
        return;
    const auto& items = mnDurum->Items();
    // The place of the clicked item is the new status: the third item gives 2, "Carried out". The
    // status is written by the engine and not through the dataset, so the form has to be refreshed
    // afterwards.
    SetTransferStatus(Field("REFERANSNO").AsString(), int(std::ranges::find(items, item) - items.begin()));
    BeginAnew();
}

void TFrmBnkHavale::CarIzleMItemClick(TComponent*)
{
    const QString customer = Field("KARSIHESKOD").AsString();
    if (const Verdict verdict = CheckDateLockForDate(TransferProgram(FIslemTipi), poView); !verdict)
        RaiseWarning(verdict.reason);
    // A counter account without a card in CASABIT opens no window.
    if (TXQuery().RecSQL(Sql("Select 1 From CASABIT Where CARI_KOD = %1", customer)))
        ShowCariHareket(customer);
    SetDataModuleButtons();
}

void TFrmBnkHavale::KarlkszekSenetdemesi1Click(TComponent*)
{
    if (KarsiliksizOdenebilir())
        KarsiliksizOdemeGir(HavaleParasi(TransferOf(*QBnkLogTra)));
    SetDataModuleButtons();
}

void TFrmBnkHavale::mnOnlineHesapOzetiClick(TComponent*) { ShowOnlineAccountStatement(); }
