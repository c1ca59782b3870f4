// A receipt without a document: its header is typed, and "Tamam" posts it.
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/banking/dialogs/payments/quick_form.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/cards/receipt_print.h"
#include "module/banking/rules/cheques/givers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/rights/data_lock.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/number_settings.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/posting/ledger/printed_voucher.h"
#include "module/ui/services/after_commit.h"
#include "platform/ui/questions.h"

void TQuickCashForm::ShowCaption()
{
    SetCaption(QString("%1 { %2 %3 - %4 %5 } ")
                   .arg(GetModuleMessageText(names.caption, 6), Msg(37, 2078, "Cash register:"), input.KsKodu,
                       Msg(37, 2079, "Date:"), DateText(input.KsTarihi)));
}

static const TSpecialParam collectionNumberGiven{
    "KASA", "HIZLITAHSILATFISNO", 44010, "The program gives quick collections their number, and nobody"};

void TQuickCashForm::BeginReceipt()
{
    receipt.reset();
    rows.clear();
    checkedCustomer.clear();
    GlbKartNo.clear();
    FBelgeDegistimi = goesThrough = false;
    input = {.KsKodu = nextRegister, .KsTarihi = nextDay};  // not those of one that was corrected
    SetChangeLocked(false);
    pnlUst->SetEnabled(true);
    const bool numberGiven = !names.payment && collectionNumberGiven.IsOn();  // nobody types one
    proposedNumber = names.payment ? QString() : YeniKasaFisNo();
    BelgeNo->SetText(proposedNumber);
    BelgeNo->SetEnabled(!numberGiven);
    for (TKorEdit* field : {CariKodu.get(), CariKoduAck.get(), hesap_bakiyesi.get()})
        field->SetText({});
    IsTarih->SetDate(input.KsTarihi);
    KsKodu->SetText(proposedRegister = input.KsKodu);
    IsTarih->Modified = KsKodu->Modified = false;
    ShowCaption();
    ShowRows();
    NewRow();
    FocusLater(FirstOfHeader());
}

TWinControl* TQuickCashForm::FirstOfHeader() const { return BelgeNo->Enabled() ? BelgeNo : CariKodu; }

// A command where nothing was begun, such as a second click on the button that has just saved: what that told stays.
bool TQuickCashForm::IsBlank() const
{
    const TWinControl* next = ActiveControl();
    return (next == btnTamam.get() || next == this) && !BelgeNo->Modified && CariKodu->Text().trimmed().isEmpty()
        && lblInfo1->Caption() != names.advice;
}

// Register and day are those of its key, or empty: they stay as they are proposed.
void TQuickCashForm::NameReceipt(const QString& number, const QString& customer, const QString& registerAndDay)
{
    proposedNumber.clear();
    BelgeNo->SetText(number);
    CariKodu->SetText(customer);
    if (registerAndDay.isEmpty())
        return;
    KsKodu->SetText(RegisterOfReceipt(registerAndDay, input.KsKodu));
    IsTarih->SetDate(QDate::fromString(registerAndDay.right(8), "yyyyMMdd").startOfDay());
}

// The number and the customer, or the customer alone. A movement of his account names its own row as well; without it,
// the customer's latest receipt with this number is meant.
void TQuickCashForm::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    if (values.empty() || receipt)
        return;
    if (values.size() == 1) {
        CariKodu->SetText(values[0].Value);
        return void(TakeCustomer());
    }
    const int movement = values.size() > 2 ? values[2].Value.toInt() : 0;
    const QString registerAndDay =
        ReadRows("select substr(ent_ref_key, 5, 16) kasa_gun from cahar where cari_kod=$1 and"
                 " belge_no=$2 and ent_ref_key like '0615%' order by inc_key_number=$3 desc,"
                 " tarih desc",
            {TextCell(values[1].Value.trimmed()), TextCell(values[0].Value.trimmed()), WholeCell(movement)})
            .Text("KASA_GUN");
    NameReceipt(values[0].Value, values[1].Value, registerAndDay);
    pnlUstExit(nullptr);
    if (!receipt)
        return;
    EditRow(int(receipt->RowOf(movement)));
    FocusLater(AmountField());
}

// Receipts of this kind; an invoice's own collection is corrected with the invoice.
void TQuickCashForm::BelgeNoRhbClick(TComponent*)
{
    const QString customer = CariKodu->Text().trimmed();
    const QString ofCustomer = customer.isEmpty() ? QString() : Sql(" and cari_kod=%1", customer);
    const auto picked = ShowTablePicker({.table = names.payment ? "HIZLIODEME" : "HIZLITAHSILAT",
        .columns = {{"BELGE_NO", "Belge No"}, {"TARIH", "Tarih"}, {"CARI_KOD", "Cari Kodu"}, {"TUTAR", "Tutar", true}},
        .restriction = {"1=1" + ofCustomer, {}},
        .returnColumns = {"KASA_GUN"},
        .caption = GetModuleMessageText(2060, 37)});
    if (!picked)
        return;
    NameReceipt((*picked)["BELGE_NO"], (*picked)["CARI_KOD"], (*picked)["KASA_GUN"]);
    FocusLater(Kinds);
}

// ---- The customer

bool TQuickCashForm::ShowCustomer(const QString& code)
{
    const CachedRows card = ReadRows(
        "select cari_isim, plasiyer_kodu from casabit where cari_kod=$1", {TextCell(code)});
    CariKodu->SetText(code);
    CariKoduAck->SetText(card.Text("CARI_ISIM"));
    if (!OfDocument() && NeededSession().Company().PlasiyerVar == 'E')
        input.PlasiyerKodu = card.Text("PLASIYER_KODU");
    return card.Found();
}

// Such a one keeps its contract, and the sub-account that this has led it to.
bool TQuickCashForm::NamesStoredReceipt() const
{
    const QString registerAndDay = KsKodu->Text().trimmed() + TarihYilAyGun(IsTarih->Date());
    return !NumberIsProposed()
        && IsPaymentPosted(
            KartEntegRefKeyOlustur(registerAndDay, CariKodu->Text().trimmed(), BelgeNo->Text().trimmed()));
}

bool TQuickCashForm::RegisterIsTyped() const
{
    return KsKodu->Modified || KsKodu->Text().trimmed() != proposedRegister;
}

// Number, customer and day name a receipt of his also where it stands in another register than the one that is
// proposed.
void TQuickCashForm::FindRegister()
{
    if (RegisterIsTyped())
        return;
    const QString shown = std::exchange(proposedRegister, nextRegister);
    if (!NumberIsProposed()) {
        const CachedRows stored = ReadRows(
            std::string("select kasa_gun from ") + (names.payment ? "hizliodeme" : "hizlitahsilat")
                + " where cari_kod=$1 and lpad(belge_no,15,'0')=$2 and right(kasa_gun,8)=$3"
                  " order by kasa_gun=lpad($4||$3,16,'0') desc",
            {TextCell(CariKodu->Text().trimmed()), TextCell(BelgeNo->Text().trimmed().rightJustified(15, '0')),
                TextCell(TarihYilAyGun(IsTarih->Date())), TextCell(shown)});
        if (stored.Found())
            proposedRegister = RegisterOfReceipt(stored.Text("KASA_GUN"), shown);
    }
    KsKodu->SetText(proposedRegister);
}

bool TQuickCashForm::TakeCustomer()
{
    FindRegister();
    const QString typed = CariKodu->Text().trimmed();
    const bool stored = NamesStoredReceipt();
    if (!typed.isEmpty() && typed == checkedCustomer && (stored || !checkedAsStored))
        return true;
    const auto refuse = [this](const QString& box) {
        ShowMessageDialog(box, mkNotice);
        Refuse(CariKodu, {});
        return false;
    };
    const auto mayServe = [&](const QString& code) {
        if (!ShowCustomer(code)) {
            Refuse(CariKodu,
                code.isEmpty() ? Msg(34260, "This field must be filled.") : Msg(34261, "%1 is not defined.").arg(code));
            return false;
        }
        return !GetCariKilitKey(code, {6, names.payment ? 17 : 15}) || refuse(code + ' ' + Msg(-1369, "is locked"));
    };
    if (!mayServe(typed))
        return false;
    TBaglantiYapi contract;  // it may lead the money to another account
    if (!stored) {
        if (AltCariMi(typed))
            return refuse(Msg(2020, "A sub-account of a customer"));
        if (!BaglantiSec(nullptr, typed, false, contract))
            contract = {};
    }
    if (!contract.CariKod.isEmpty() && contract.CariKod != typed && !mayServe(contract.CariKod))
        return false;
    input.BagNo = contract.BaglantiNo;
    checkedCustomer = CariKodu->Text();
    checkedAsStored = stored;
    hesap_bakiyesi->SetFloat(
        ReadRows("select sum(borc)-sum(alacak) bakiye from raporcahar where cari_kod=$1", {TextCell(checkedCustomer)})
            .Float("BAKIYE"));
    Tell({}, false);
    return true;
}

void TQuickCashForm::CariKoduExit(TComponent*)
{
    if (!OfDocument() && !receipt && ActiveControl() != btnIptal.get() && ActiveControl() != BelgeNo.get()
        && !IsBlank())
        TakeCustomer();
}

// ---- Opening and saving

// Those that the other customer's card had proposed: he has his own.
static void TakeSalesperson(std::vector<TTahsilatList>& rows, const QString& from, const QString& to)
{
    if (from == to || NeededSession().Company().PlasiyerVar != 'E')
        return;
    const auto ofCard = [](const QString& customer) {
        return ReadRows("select plasiyer_kodu from casabit where cari_kod=$1", {TextCell(customer)})
            .Text("PLASIYER_KODU");
    };
    const QString had = ofCard(from), gets = ofCard(to);
    for (TTahsilatList& row : rows)
        if (row.PlasiyerKodu == had)
            row.PlasiyerKodu = gets;
}

// A receipt that is put right keeps the register and the day that nobody has typed. If nothing else differs, it is the
// day that is shown which puts it right.
void TQuickCashForm::KeepUntyped(const TTahsilatFormInput& place)
{
    if (!RegisterIsTyped())
        input.KsKodu = place.KsKodu;
    const bool dayIsTyped = IsTarih->Modified || IsTarih->Date() != nextDay;
    if (!dayIsTyped && (input.CariKod != place.CariKod || input.KsKodu != place.KsKodu))
        input.KsTarihi = place.KsTarihi;
    receipt.emplace(names.payment, input);
}

// Who corrects the day, the register or the customer of a receipt types it again with the right one, and means that
// receipt, not a second one. False: the user wants to look at its header again.
bool TQuickCashForm::TakeFromWrongPlace()
{
    const std::optional<TTahsilatFormInput> place = receipt->StandsElsewhere();
    if (!place)
        return true;
    const int answer = ShowMessageDialog(
        Msg(34297, "Receipt %1 is there: %2, %3, cash register %4.")
            .arg(input.BelgeNo, place->CariKod, DateText(place->KsTarihi), place->KsKodu),
        mkYesNoCancel);
    if (answer != mrYes)
        return answer == mrNo;
    try {
        KeepUntyped(*place);
        rows = receipt->MoveFrom(*place);
        TakeSalesperson(rows, place->CariKod, input.CariKod);
    } catch (const EKorvanWarning& settled) {
        ShowMessageDialog(QString::fromUtf8(settled.what()), mkNotice);
        return false;
    }
    FBelgeDegistimi = std::ranges::all_of(rows, [&](TTahsilatList& row) { return TakeRatesHere(row, *place); });
    if (!FBelgeDegistimi)
        rows.clear();
    return FBelgeDegistimi;
}

// Its money is worth what it is on this day, and to this customer, and cash is in the currency of its register. False:
// the user has named no rate.
bool TQuickCashForm::TakeRatesHere(TTahsilatList& row, const TTahsilatFormInput& place)
{
    FollowDay(row, place.KsTarihi, input.KsTarihi);
    const auto currencyOf = [&](const QString& box) {
        const auto means = checks.MeansOf({.KasaKod = box, .TahTipi = ttNakit});
        return means ? means->currency : 0;
    };
    if (const int there = currencyOf(place.KsKodu), here = currencyOf(input.KsKodu);
        row.TahTipi == ttNakit && there != here && row.DovTip == there) {
        row.DovTip = here;
        row.Kur = here ? GetKurFromQuery(here, {}, input.KsTarihi) : 0;
        row.DovTutar = row.Kur > 0 ? RoundToDecimals((long double)row.Tutar / row.Kur, GetNDSVal()[ndstDovTutar]) : 0;
    }
    row.CariDovTip = 0;
    row.CariDovizTutar = 0;
    return AskCustomerCurrency(row);
}

void TQuickCashForm::pnlUstExit(TComponent*)
{
    if (OfDocument() || receipt || ActiveControl() == btnIptal.get() || IsBlank())
        return;
    if (BelgeNo->Text().trimmed().isEmpty())
        return Refuse(BelgeNo, Msg(34260, "This field must be filled."));
    if (!TakeCustomer())
        return;
    if (!IsTarih->Date().isValid())
        return Refuse(IsTarih, Msg(34260, "This field must be filled."));
    const QString box = KsKodu->Text().trimmed();
    if (const QString fault = checks.FaultOf(TWayField::Register, {.KasaKod = box}); !fault.isEmpty())
        return Refuse(KsKodu->Visible() ? KsKodu : CariKodu, fault);
    input.CariKod = checkedCustomer;
    input.BelgeNo = BelgeNo->Text().trimmed();
    input.KsKodu = box;
    input.KsTarihi = IsTarih->Date();
    try {
        receipt.emplace(names.payment, input, NumberIsProposed());
    } catch (const EKorvanWarning& taken) {
        return Refuse(BelgeNo, QString::fromUtf8(taken.what()));
    }
    rows = receipt->Rows();
    if (!TakeFromWrongPlace()) {
        receipt.reset();
        return Refuse(BelgeNo, {});
    }
    input = receipt->Header();
    BelgeNo->SetText(input.BelgeNo);
    IsTarih->SetDate(input.KsTarihi);
    KsKodu->SetText(input.KsKodu);
    if (opened = rows.size(); !opened)
        nextRegister = input.KsKodu, nextDay = input.KsTarihi;
    TWinControl* const chosen = ActiveControl();
    headerLeft = chosen == this;  // by a command for the form, which leads to the amount alone
    pnlUst->SetEnabled(false);
    ShowCaption();
    ShowRows();
    NewRow();
    EditRow(0);  // a stored one is opened to be corrected
    const bool goesOn = chosen && (pnlEntry->Contains(chosen) || pnlTutar->Contains(chosen));
    if (goesOn && chosen == Tutar.get())
        FocusLater(AmountField());
    else if (goesOn && chosen->CanFocus())
        FocusLater(chosen);
    SetIntegrationChangeState(this);
    if (!receipt->IsSettled())
        return;
    SetChangeLocked(true);
    ShowMessageDialog("belge ile ilgili tahsilat işlemi yapıldığı için değişiklik yapamazsınız.", mkNotice);
}

// A refusal is raised and leaves the rows as they were typed. What follows the commit cannot undo it.
TQuickReceipt TQuickCashForm::SaveReceipt()
{
    const bool changed = rows != receipt->Rows(), isNew = receipt->Rows().empty();
    const double before = TotalOf(receipt->Rows()), now = Total();
    receipt->Save(rows);
    TQuickReceipt saved = std::move(*receipt);
    const TTahsilatFormInput& head = saved.Header();
    const bool print = input.Basim;
    BeginReceipt();
    QString done = saved.Rows().empty() ? Msg(34256, "Receipt %1 is cancelled.") : Msg(34255, "Receipt %1 is saved.");
    if (!isNew && !saved.Rows().empty() && now != before) {  // a sum may have been added that was to be put right
        const auto money = [decimals = GetNDSVal()[ndstTutar]](double sum) { return FormatNDSValue(sum, decimals); };
        done += ' ' + Msg(22367, "The total was %1, and is %2").arg(money(before), money(now));
    }
    if (changed)
        Tell(done.arg(head.BelgeNo), false);
    if (saved.Rows().empty())
        return saved;
    const auto deliver = [&](bool mail) {
        TTahsilatBasimObj job(mail);
        job.SetParams(head.BelgeNo, head.CariKod, head.KsTarihi, head.Entegrefkey);
        job.Print();
    };
    const TFisNo voucher = saved.Voucher();
    if (changed)
        AfterSaved([&] { saved.CloseOpenItems(); });
    if (print)
        AfterSaved([&] { deliver(false); });
    if (changed)
        AfterSaved([&] { deliver(true); });
    if (!voucher.No.isEmpty() && CanPrintVouchers())
        AfterSaved([&] { PrintIntegrationVoucher(voucher); });
    return saved;
}
