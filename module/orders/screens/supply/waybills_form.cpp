/*
 * Makes waybills from the customer orders that fall in the ranges on the form. FormCreate sets the
 * fields by the parameters of afSIrs; on tamamClick, MayRun checks the input, GiveNotices says
 * what to expect, and Wanted packs the fields and callbacks into the request for
 * MakeAutomaticWaybills. The carrier details stay in FEIrsEkBilgiler between clicks and join the
 * request only if an e-waybill is ticked. A run without failures clears the form through Reset;
 * after a failed one the input stays for another try.
 */
#include "module/orders/screens/supply/waybills_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/text/series_number.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/screen.h"

TSiparis_irsaliyeleme::TSiparis_irsaliyeleme(TComponent* owner)
    : TFormChild(owner, "Siparis_irsaliyeleme", {.tag = 32330})
{
    tamam->SetKorButtonType(kbtnOk);
    iptal->SetKorButtonType(kbtnCancel);
    iptal->Cancel = true;
}

void TSiparis_irsaliyeleme::FormCreate(TComponent* sender)
{
    using namespace run_fields;
    TFormChild::FormCreate(sender);
    const PARAM prm = GetFatParam(afSIrs);
    for (TKorMaskEdit* day : {SipTar__1.get(), SipTar__2.get(), TesTar__1.get(), TesTar__2.get()}) {
        day->SetEditMask(GetDateEditMask());
        day->SetDate(GetWorkDate());
    }
    for (TKorMaskEdit* day : {KosulTarihi.get(), FiyatTarihi.get()}) {
        day->SetEditMask(GetDateEditMask());
        // Without 'E' both boxes are disabled and get no date. Where they do get one, it is
        // today's date and not the work date used above.
        Enable(*day, prm.Kosul_Uygula == 'E');
        if (day->Enabled())
            day->SetDate(Today());
    }
    siparisno__1->JoinWith(*siparisno__2);
    // The extra condition keeps orders with TIPI 1 out of what the two boxes offer.
    for (TKorEdit* number : {siparisno__1.get(), siparisno__2.get()})
        OfferOrders(*number, afSSip, " and TIPI<>1");
    for (TKorEdit* code : {PlasKod__1.get(), PlasKod__2.get()})
        Enable(*code, NeededSession().Company().PlasiyerVar == 'E');
    Enable(*ozelkod1, prm.OZEL_KOD1 == 'E');
    Enable(*Ozelkod2, prm.OZEL_KOD2 == 'E');
    LinkLabel(*CariKod__1, 5, 2, "CARI_KOD");
    LinkLabel(*siparisno__1, 1, 7, "Numara");
    LinkLabel(*PlasKod__1, 5, 6, "grup_kod");
    LinkLabel(*ozelkod1, 1, 48, "ozelkod");
    LinkLabel(*Ozelkod2, 1, 43, "ozelkod");
    eksibakiye->SetChecked(prm.SIPTE_STOK_KONT == 'E');
    chbEirsaliye->SetEnabled(prm.EIRSALIYE);
    chbEirsaliye->SetChecked(prm.EIRSALIYE);
    // Called directly, so that the carrier link fits the tick whether or not SetChecked raises a
    // click.
    chbEirsaliyeClick(nullptr);
}

void TSiparis_irsaliyeleme::IrsnoExit(TComponent*)
{
    // An empty result means the text could not be completed as a series number; it is then padded
    // like an ordinary one.
    if (const QString whole = WholeSeriesNumber(Irsno->Text().trimmed()); !whole.isEmpty())
        Irsno->SetText(whole);  // nothing has this number yet
    else
        run_fields::PadNumber(*Irsno);
}

void TSiparis_irsaliyeleme::chbEirsaliyeClick(TComponent*)
{
    eIrsEkBilgi->SetEnabled(chbEirsaliye->Checked() && run_fields::MayAskCarrier());
}

// Stops at the first field that fails, puts the focus on it and returns false, before a waybill
// has been made.
bool TSiparis_irsaliyeleme::MayRun()
{
    const auto refuse = [this](TWinControl* field, const QString& why) {
        // An invalid date comes without a reason: the focus alone shows which box is meant.
        if (!why.isEmpty())
            ShowMessageDialog(why, mkWarning);
        FocusLater(field);
        return false;
    };
    for (TKorMaskEdit* day : {SipTar__1.get(), SipTar__2.get(), TesTar__1.get(), TesTar__2.get()})
        if (!day->Date().isValid())
            return refuse(day, {});
    for (TKorMaskEdit* day : {SipTar__1.get(), SipTar__2.get()})  // the waybills bear these dates
        if (const Verdict allowed = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poRecord, day->Date()); !allowed)
            return refuse(day, allowed.reason);
    // An empty number passes, as there is nothing to check yet; a typed one must be accepted by
    // IsEIrsSeri.
    if (chbEirsaliye->Checked() && !Irsno->Text().isEmpty() && !IsEIrsSeri(Irsno->Text(), nullptr))
        return refuse(Irsno, Msg(4825, "The number of an e-waybill must be"));
    return true;
}

// Gathers the notices into one message box. They inform and do not stop the run.
void TSiparis_irsaliyeleme::GiveNotices()
{
    QStringList notices;
    if (GetFatParam(afSIrs).CARIDE_BOLUNSUN == 'E')
        notices << Msg(3224, "Totals are split into due dates.") << Msg(3225, "The instalments of the orders");
    if (IsGeneralParamOn())
        notices << "Karma Koli İçeren Siparişler "
                << "İrsaliye Oluşturma İşlemine Dahil Edilmeyecektir.";
    if (!notices.isEmpty())
        ShowMessageDialog(notices.join("\r\n"), mkNotice);
}

// The onOrder callback captures this and writes to the status bar, so the request must not outlive
// the form.
TAutomaticWaybills TSiparis_irsaliyeleme::Wanted()
{
    TAutomaticWaybills wanted{.orderDates = {SipTar__1->Date(), SipTar__2->Date()},
        .deliveryDates = {TesTar__1->Date(), TesTar__2->Date()},
        .orders = {siparisno__1->Text(), siparisno__2->Text()},
        .customers = {CariKod__1->Text(), CariKod__2->Text()},
        .salespersons = {PlasKod__1->Text(), PlasKod__2->Text()},
        .description = Aciklama->Text(),
        .code1 = ozelkod1->Text(),
        .code2 = Ozelkod2->Text(),
        .waitingOrders = kilit->Checked(),
        .cutToStock = eksibakiye->Checked(),
        .firstNumber = Irsno->Text(),
        .conditionDate = KosulTarihi->Date(),
        .priceDate = FiyatTarihi->Date(),
        .onOrder = [this](const QString& order) { sbInfo->SetPanel(0, Msg(1052, "Order") + ' ' + order); }};
    // Without the tick, details entered earlier are held back and eWaybill keeps its default.
    if (chbEirsaliye->Checked())
        wanted.eWaybill = FEIrsEkBilgiler;
    if (cbBasim->Checked())
        wanted.onSaved = [](TGnlFat& waybill) { BelgeYazdir(waybill, {}, -1, -1); };
    return wanted;
}

// The dates are kept for the next run. The option boxes are cleared, not put back to the parameter
// values they got in FormCreate.
void TSiparis_irsaliyeleme::Reset()
{
    FEIrsEkBilgiler = {};
    // The list type is written out because the range boxes and the plain edits are different
    // control types, from which no common pointer type can be deduced.
    for (TKorEdit* field : std::initializer_list<TKorEdit*>{
             siparisno__1, siparisno__2, CariKod__1, CariKod__2, Irsno, Aciklama, ozelkod1, Ozelkod2})
        field->SetText({});
    for (TCheckBox* option : {chbEirsaliye.get(), eksibakiye.get(), kilit.get(), cbBasim.get()})
        option->SetChecked(false);
    chbEirsaliyeClick(nullptr);
}

void TSiparis_irsaliyeleme::tamamClick(TComponent*)
{
    if (!MayRun())
        return;
    GiveNotices();
    TErrorWindow window(this);
    THataForm errors(&window);
    // The busy cursor lives inside the lambda, so it is gone before the messages below wait for
    // the user.
    const TWaybillRun run = [&] {
        const TBusyCursor busy;
        return MakeAutomaticWaybills(Wanted(), errors);
    }();
    // With no orders to work on, the form stays as it is and no completion message follows.
    if (!run.orders)
        return;
    sbInfo->SetPanel(0, Msg(32336, "%1 waybills were made.").arg(run.made.size()) + ' ' + run.made.join(", "));
    errors.Kontrol();
    if (!run.failed) {
        ShowMessageDialog(Msg(1253, "The operation is complete."), mkNotice);
        Reset();
    }
    FocusLater(SipTar__1);
}
