/*
 * Opens and closes order lines in two ways. Started by hand, the form lets the user choose one
 * order, or all that fit a restriction, and changes the lines he marks. After a delivery,
 * OfferToCloseOrderLines hands in lines already read; the form then lists just those, marks the
 * fully delivered ones beforehand and closes after one run. FatCreate tells the two apart. In both
 * cases Run checks the user's rights by date before it changes a line.
 */
#include "module/orders/dialogs/states/order_closing_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/state_change.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

// The rights 154 and 155 keep a user to customer orders, or to supplier orders. With neither he has both.
static std::vector<TAltFat> KindsOfUser()
{
    const bool customers = CheckDateLockForDate({1, 154}, poChange, Today()).allowed;
    const bool suppliers = CheckDateLockForDate({1, 155}, poChange, Today()).allowed;
    // Equal answers, both yes or both no, give both kinds, so the result is never empty. If only
    // 154 is allowed, it is afSSip alone.
    if (customers == suppliers)
        return {afSSip, afASip};
    return {customers ? afSSip : afASip};
}

// FatCreate is worked out here because FormCreate later gives the lines away, after which an empty
// list would say nothing. It reads delivered, so that member has to be declared before it.
TSipAcKapa_Form::TSipAcKapa_Form(TComponent* owner, TOrderLineStates given, TAltFat kind)
    : TOrderStateForm(owner, "SipAcKapa_Form", 32063), delivered(std::move(given)), deliveredKind(kind),
      FatCreate(!delivered.empty())
{
    if (FatCreate)
        Position = poMainFormCenter;
}

void TSipAcKapa_Form::FormCreate(TComponent* sender)
{
    TOrderStateForm::FormCreate(sender);
    OfferOpenAndClose(*Islem_Tipi, FatCreate);
    OfferKinds(FatCreate ? std::vector{deliveredKind} : KindsOfUser());
    // Only lines that the action would change can be marked: open ones when closing, closed ones
    // when opening.
    SiparisListesi->MayMark = [this](int rec) { return lines[size_t(rec)]->Closed != Closing(); };
    if (!FatCreate)
        return;
    pnlUst->SetVisible(false);
    iptal->Cancel = true;
    // Marks open lines with nothing left: 0 remaining and 0 in Sevkte is marked, 0 and 3 is not,
    // and an excess of -2 is. This has to come before ShowLines, which takes the list away.
    for (const auto& line : delivered)
        line->Secim = !line->Closed && line->Kalan + line->Sevkte <= 0;
    ShowLines(std::move(delivered));
}

void TSipAcKapa_Form::Reset()
{
    TOrderStateForm::Reset();
    chkTumSiparisler->SetChecked(false);
}

TPickerRequest TSipAcKapa_Form::OrdersToPick() const
{
    // The restriction follows the kind and action chosen at that moment, so the list offers orders
    // with lines in the state that the action starts from.
    return {.table = "SIPACKAPAREHBER",
        .columns = {{"FISNO", "#1802"}, {"STHAR_ACIKLAMA", "#943"}, {"CARI_ISIM", "#1122"}, {"STHAR_TARIH", "#503"},
            {"ACIKLAMA", "#731"}},
        .restriction = {
            "STHAR_FTIRSIP = $1 And STHAR_HTUR = $2", {QChar(AltFatKod[SipAltFat()]), Closing() ? "H" : "K"}}};
}

// An empty text means the order may be used. The first reason that fits is returned, and the test
// for a missing order has to lead, as the rest read it. The lines must have been loaded before,
// because the last test looks at them.
QString TSipAcKapa_Form::Refusal(const std::optional<TOrderHeader>& order) const
{
    if (!order)
        return Msg(1783, "There is no such order.");
    if (chkDatOlmasin->Checked() && HasDepotMovements(order->number))
        return Msg(3682, "A depot transfer or a warehouse slip");
    if (Closing() && order->state == osClosed)
        return Msg(1450, "The order is closed already.");
    // When opening, a single closed line is enough to accept the order whatever its state. Without
    // one, a waiting order and one that is open already get different messages.
    if (!Closing() && !order->hasClosedLine && order->state == osWaiting)
        return Msg(947, "The order is not approved yet");
    if (!Closing() && !order->hasClosedLine && order->state != osClosed)
        return "Sipariş Açık !...";
    return lines.empty() ? Msg(1788, "Nothing is left to deliver.") : QString();
}

void TSipAcKapa_Form::chkTumSiparislerClick(TComponent*)
{
    const bool all = chkTumSiparisler->Checked();
    SiparisNumarasi->SetEnabled(!all);
    static_cast<TRehberBtn*>(FindComponent("SipRehberbtn"))->SetEnabled(!all);
    // The base version is called on purpose: this class's own Reset would untick the box that was
    // just ticked.
    TOrderStateForm::Reset();
    if (!all)
        return;
    const auto dialog = NewDialog<TFrmSipKisit>(this);
    dialog->ShowModal();
    TFilterConditions where;
    where.Add(OfOrdersToChange(Closing(), chkDatOlmasin->Checked()));
    where.Add(dialog->FSonuc);
    ShowLines(ReadOrderLineStates(SipAltFat(), where.Text().text));
    if (lines.empty())
        ShowMessageDialog(Msg(1783, "There is no such order."), mkNotice);
}

// An order of a day on which the user may not change orders stays as it is, and he is told so.
std::vector<int> TSipAcKapa_Form::LinesWithinRights(const std::vector<TOrderLineState*>& marked) const
{
    std::vector<int> keys;
    // Remembers the answer for each day, so that a hundred lines of one date cost one check.
    QMap<QDateTime, bool> openDays;
    QStringList refused;
    for (const TOrderLineState* line : marked) {
        if (!openDays.contains(line->Tarih))
            openDays[line->Tarih] = CheckDateLockForDate(KindProgram(SipAltFat()), poChange, line->Tarih).allowed;
        // Each line is judged by its own date, so the permitted ones still go ahead when others
        // are refused. An order with several refused lines is named once.
        if (openDays[line->Tarih])
            keys.push_back(line->IncKeyNo);
        else if (!refused.contains(line->FisNo))
            refused += line->FisNo;
    }
    if (!refused.isEmpty())
        ShowMessageDialog(Msg(4032, "You may not change orders of that day:") + '\n' + refused.join(", "), mkNotice);
    return keys;
}

void TSipAcKapa_Form::Run()
{
    if (lines.empty())
        return FocusLater(SiparisNumarasi);
    const std::vector<TOrderLineState*> marked = SiparisListesi->Marked<TOrderLineState>();
    if (marked.empty()) {
        ShowMessageDialog(Msg(1957, "No line is marked."), mkNotice);
        return;
    }
    // Has to be a named object, so that it lasts until Run ends and covers both the rights checks
    // and the change.
    const ProgramScope ownProgram(1, 22);
    const TStateChange change = FatCreate ? TStateChange::CloseAfterDelivery
        : Closing()                       ? TStateChange::Close
                                          : TStateChange::Open;
    // Two hurdles: the right to change states today, then the right for the date of each line. If
    // no line passes the second, nothing is written.
    if (!CheckDateLockForDate({1, 22}, poChange, Today()))
        ShowMessageDialog(Msg(4033, "You may not open or close orders today."), mkNotice);
    else if (const std::vector<int> keys = LinesWithinRights(marked); !keys.empty())
        RunStateChange([&] { SetOrderLinesState(SipAltFat(), keys, change); });
    // After a delivery the form closes even if the change was refused; by hand it is made ready
    // for the next order.
    if (FatCreate)
        return Close();
    Islem_Tipi->SetItemIndex(1);
    Reset();
    FocusLater(SiparisNumarasi);
}

void OfferToCloseOrderLines(TComponent* owner, const QStringList& orderLines, TAltFat kind)
{
    if (const std::vector<TAltFat> kinds = KindsOfUser(); std::ranges::find(kinds, kind) == kinds.end())
        RaiseWarning(Msg(-5345, "You have no right"));
    TOrderLineStates lines = ReadOrderLineStates(kind, OfOrderLines(orderLines));
    // Also keeps the form from opening in its manual mode, which is what an empty list would mean
    // to its constructor.
    if (lines.empty())
        return;
    const auto form = NewDialog<TSipAcKapa_Form>(owner, std::move(lines), kind);
    form->ShowModal();
}

// ---- The restriction

TFrmSipKisit::TFrmSipKisit(TComponent* owner)
    : TKorForm(owner, "FrmSipKisit", {.tag = 3343, .width = 720, .height = 440, .catalogue = 1})
{
    Position = poMainFormCenter;
    TXQuery columns;
    // The condition is never true, so the query brings the columns of SIPANA for the restriction
    // grid but no rows.
    columns.RecSQL("Select * From SIPANA Where 1 = 2");
    vkSipamas->Activate(&columns, {}, "MAS");
    vkSipamas->SetShowOrderTab(false);
    vkSipamas->SetValueColWidth(90);
    vkSipamas->OnNeedGuide = Method(this, &TFrmSipKisit::vkSipamasNeedGuide);
    MakeCancelButton(*btnIptal);
}

void TFrmSipKisit::btnTamamClick(TComponent*)
{
    // Stored before the dialog ends, because chkTumSiparislerClick adds it to its own conditions
    // afterwards.
    FSonuc = vkSipamas->SQLTxt();
    ModalResult = mrOk;
}

void TFrmSipKisit::vkSipamasNeedGuide(TComponent*, const QString& field, const QString&, TFieldType, QString& value)
{
    static const TPickerDef orders{
        "SIPREHBER", {{"FATIRS_NO", "#1621"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"TIPI", "#530"}}};
    // The name may carry a table prefix: MAS.CARI_KODU becomes CARI_KODU, and a name without a dot
    // stays whole. Fields other than the two below have no list, and their value is left alone, as
    // it is when the user picks nothing.
    const QString column = field.section('.', -1).toUpper();
    const TPickerDef* list = column == "FATIRS_NO" ? &orders : column == "CARI_KODU" ? &cards::Customers : nullptr;
    if (!list)
        return;
    if (const std::optional<TPickedRow> row = ShowTablePicker({.table = list->table, .columns = list->columns}))
        value = row->Key();
}
