/*
 * Lets a user switch dispatch orders between open and closed, line by line in one form and as
 * whole orders in the other. In both, the rows that were read sit in a vector bound to the grid;
 * the user marks some, and the confirming button copies their keys or numbers and hands them on
 * inside RunStateChange. The choice in the radio group, read through Closing(), governs both which
 * rows can be taken and which state is written. After a change the rows are dropped, so the next
 * change starts from a new read.
 */
#include "module/dispatch/screens/state_forms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/cards/official_number.h"
#include "module/dispatch/rules/settings.h"
#include "module/ui/framework/state_change.h"
#include "module/ui/links/label_link.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/questions.h"

GRID_FIELDS(TDispatchLineState, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(Tarih, .msg = 2336, .width = 96), GRID_FIELD(BelgeNo, .msg = 2237, .width = 140),
    GRID_FIELD(Durum, .msg = 2337, .width = 70), GRID_FIELD(SipKn, .msg = 996, .width = 54),
    GRID_FIELD(SiparisNo, .msg = 1621, .width = 140), GRID_FIELD(StokKodu, .msg = 500, .width = 96),
    GRID_FIELD(StokAdi, .msg = 2206, .width = 140), GRID_FIELD(Sevk, .msg = 2207, .width = 104, .nds = ndstMiktar),
    GRID_FIELD(Yukleme, .msg = 2208, .width = 126, .nds = ndstMiktar),
    GRID_FIELD(Kalan, .msg = 994, .width = 76, .nds = ndstMiktar), GRID_FIELD(Depo, .msg = 668, .width = 54),
    GRID_FIELD(YapKod, .msg = 3129, .width = 140), GRID_FIELD(YapAcik, .msg = 3130, .width = 180))

GRID_FIELDS(TDispatchHeaderRow, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(BelgeNo, .msg = 2237, .width = 140), GRID_FIELD(Tarih, .msg = 2336, .width = 100),
    GRID_FIELD(Kod1, .msg = 863, .width = 66), GRID_FIELD(Kod2, .msg = 864, .width = 66),
    GRID_FIELD(Acik1, .msg = 731, .width = 280))

const TPickerDef DispatchOrders{
    "SEVKMAS", {{"BELGENO", "#2984"}, {"TARIH", "#503"}, {"KOD1", "#1146"}, {"KOD2", "#1147"}}, "#2237", "TIP = 1"};

// ---- Lines of one order

TSevkAcKapa_Form::TSevkAcKapa_Form(TComponent* owner)
    : TFormChild(owner, "SevkAcKapa_Form", {.tag = 32051, .width = 1180, .height = 520, .catalogue = 1})
{}

void TSevkAcKapa_Form::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    OfferOpenAndClose(*Islem_tipi, true);
    SevkNo->SetCharCase(ecUpperCase);
    LinkLabelOf(*SevkNo, {1, 59}, "dbNo");
    // The name has to stay the same as .button of SevkNo in the header, because the result is used
    // without a test.
    static_cast<TRehberBtn*>(FindComponent("SipRehberbtn"))->LURestriction = cards::OfThisBranch().And("TIP = 1");
    tarih->SetReadOnly(true);
    tarih->TabStop = false;
    SevkListesi->BindToList(lines);
    // A line can be marked only if the change would alter it: with entry 1 chosen Closing() is
    // true, so a line whose Closed is already true is refused.
    SevkListesi->MayMark = [this](int rec) { return lines[size_t(rec)]->Closed != Closing(); };
    OfferColumns(*SevkListesi, {"YapKod", "YapAcik"}, NeededSession().Company().EsnekYap);
}

void TSevkAcKapa_Form::ShowOrder(const QString& number)
{
    lines.clear();
    if (!number.isEmpty())
        lines = ReadDispatchLineStates(number);
    SevkListesi->ApplyChanges();
    // A number without lines is wiped from the field, so the field and the date never show an
    // order that the grid does not hold.
    SevkNo->SetText(lines.empty() ? QString() : number);
    tarih->SetText(lines.empty() ? QString() : DateText(lines.front()->Tarih));
}

void TSevkAcKapa_Form::SevkNoExit(TComponent*)
{
    const QString number = WholeDocumentNumber(
        SevkNo->Text(), [](const QString& one) { return !ReadDispatchLineStates(one).empty(); });
    // Leaving for iptal must not bring up a message. An order already shown is not read again,
    // since that would replace its rows and what was set in them.
    if (ActiveControl() == iptal || (!lines.empty() && lines.front()->BelgeNo == number))
        return;
    ShowOrder(number);
    // Tests the local number, because ShowOrder has already emptied the field. An empty number
    // just clears the form, without a message.
    if (!number.isEmpty() && lines.empty()) {
        ShowMessageDialog(Msg(2817, "There is no such dispatch order."), mkNotice);
        SevkNo->SetFocus();
    }
}

void TSevkAcKapa_Form::tamamClick(TComponent*)
{
    FocusLater(SevkNo);
    if (lines.empty())
        return;
    std::vector<int> keys;
    for (const TDispatchLineState* line : SevkListesi->Marked<TDispatchLineState>())
        keys.push_back(line->Key);
    if (keys.empty()) {
        ShowMessageDialog(Msg(2340, "No row is marked."), mkNotice);
        return;
    }
    RunStateChange([&] { SetDispatchLinesClosed(lines.front()->BelgeNo, keys, Closing()); });
    // Comes after the change, which still needs the order number from the first line; this call
    // empties the list.
    ShowOrder({});
    Islem_tipi->SetItemIndex(1);
}

// ---- Whole orders

TfrmOtomatikSevkAcKapat::TfrmOtomatikSevkAcKapat(TComponent* owner)
    : TFormChild(owner, "frmOtomatikSevkAcKapat", {.tag = 32052, .width = 760, .height = 520, .catalogue = 1})
{
    sevkno.From->Chars = sevkno.To->Chars = 17;
}

void TfrmOtomatikSevkAcKapat::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    OfferOpenAndClose(*Islem_Tipi, true);
    sevkno.Restrict(cards::OfThisBranch().And("TIP = 1"));
    SevkListesi->BindToList(orders);
}

void TfrmOtomatikSevkAcKapat::Islem_TipiClick(TComponent*)
{
    // The rows were listed for the former choice. New ones come only when Panel3 is left again.
    orders.clear();
    SevkListesi->ApplyChanges();
}

void TfrmOtomatikSevkAcKapat::Panel3Exit(TComponent*)
{
    if (ActiveControl() == CikBtn)
        return;
    // The first argument is the reverse of what OkBtnClick writes: with entry 1 chosen it is false
    // here and true there.
    orders = ListDispatchOrders(!Closing(), sevkno.Codes(), tarih.Dates());
    SevkListesi->ApplyChanges();
    if (orders.empty())
        ShowMessageDialog(Msg(2817, "There is no such dispatch order."), mkNotice);
}

void TfrmOtomatikSevkAcKapat::OkBtnClick(TComponent* sender)
{
    QStringList numbers;
    for (const TDispatchHeaderRow* order : SevkListesi->Marked<TDispatchHeaderRow>())
        numbers += order->BelgeNo;
    if (numbers.isEmpty()) {
        ShowMessageDialog(Msg(2340, "No row is marked."), mkNotice);
        return;
    }
    RunStateChange([&] { SetDispatchOrdersClosed(numbers, Closing()); });
    // Called only to empty the list; the radio group keeps its choice.
    Islem_TipiClick(sender);
}
