// The counterpart of a transfer: customer or account, his bank and IBAN; the descriptions and codes of the record.
#include "module/banking/dialogs/accounts/bank_pickers.h"
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/banking/engine/transfers/transfer_descriptions.h"
#include "module/banking/rules/accounts/iban.h"
#include "module/banking/rules/cheques/givers.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"

// ---- Descriptions

// Money goes to another bank by EFT, within one by havale.
QString TFrmBnkHavale::TransferWord() const
{
    return TransferWordOf(FIslemTipi, Hesap, Field("KARSIBANKAKODU").AsString(), ibanBank);
}

// The counterpart's name is read from the form, so KarsiHesKodKontrol must have shown it before
// these texts are built.
THavaleAciklamalari TFrmBnkHavale::UsualDescriptions() const
{
    return DefaultDescriptions(
        FIslemTipi, TransferWord(), Hesap, Field("DEKONTNO").AsString(), KarsiHesKodIsim->Text());
}

// They follow what they are made of. Typed ones stay.
void TFrmBnkHavale::SetDefaultDescriptions()
{
    const THavaleAciklamalari texts = UsualDescriptions(), before = std::exchange(memory.described, texts);
    const auto follow = [&](const char* column, const QString& was, const QString& now) {
        const QString text = Field(column).AsString();
        // A text is replaced only if it is empty or the beginning of the former proposal.
        // SetTextField cuts to the column's size, so "Transfer to Exam" still counts as the
        // proposal "Transfer to Example", while "Rent for May" is the user's and stays.
        if (was != now && (text.isEmpty() || was.startsWith(text)))  // it may have been cut
            SetTextField(column, now);
    };
    follow("KARSIACIKLAMA", before.KarsiAciklama, texts.KarsiAciklama);
    follow("YEVACIKLAMA", before.YevAciklama, texts.YevAciklama);
    follow("ACIKLAMA", before.Aciklama, texts.Aciklama);
}

void TFrmBnkHavale::pnlGenelExit(TComponent*)
{
    if (Typing())
        SetDefaultDescriptions();
}

void TFrmBnkHavale::DekontNoExit(TComponent*)
{
    if (!Typing() || !memory.passed.IsNew(Field("DEKONTNO")))
        return;
    // A new slip number renews this one description even if it was typed. Remembering it keeps
    // SetDefaultDescriptions from seeing the same text as a change afterwards.
    memory.described.YevAciklama = UsualDescriptions().YevAciklama;
    SetTextField("YEVACIKLAMA", memory.described.YevAciklama);
}

// ---- Customer or account

std::optional<QString> TFrmBnkHavale::KarsiHesKodKontrol(TMoment mode)
{
    // An empty result means accepted; a text means refused, and an empty text refuses without a
    // message. A save leaves the shown name and balance alone, since it only checks.
    if (mode != TMoment::Save) {
        KarsiHesKodIsim->Clear();
        hesap_bakiyesi->SetText("0");
    }
    // An empty code may be left behind while the user moves through the form, but it does not pass
    // a save.
    if (Field("KARSIHESKOD").AsString().isEmpty())
        return mode == TMoment::Exit ? std::nullopt : std::optional(QString());
    return FIslemTipi == dtCariHvl ? CheckCustomer(mode) : CheckCounterAccount(mode);
}

std::optional<QString> TFrmBnkHavale::CheckCustomer(TMoment mode)
{
    const QString code = Field("KARSIHESKOD").AsString();
    TXQuery card;
    if (!card.RecSQL(
            Sql("Select CARI_ISIM, PLASIYER_KODU, DOVIZLIMI, DOVIZ_TIPI From CASABIT Where CARI_KOD = %1", code)))
        return Msg(30170, "%1 is not defined.").arg(code);
    if (mode != TMoment::Save) {
        KarsiHesKodIsim->SetText(card.Fields(0).AsString());
        ShowCustomerBalance();
    }
    // Showing a record ends here: it must neither ask anything nor change the rates and codes that
    // were read with it.
    if (mode == TMoment::Display)
        return {};
    if (GetCariKilitKey(code, TransferProgram(dtCariHvl)))
        return code + ' ' + Msg(-1369, "is locked for documents of this kind");
    // Only another customer than before loses the rate and gets new proposals. Passing through the
    // field again keeps what has been entered since.
    if (mode == TMoment::Exit && memory.passed.IsNew(Field("KARSIHESKOD"))) {
        KarsiKur = {};
        ProposeForCustomer(card.Fields(1).AsString());
    }
    // The answer is found on leaving the field and kept in memory, so that the save relies on it
    // and does not decide again. It can be true only for a customer marked for foreign currency
    // while the own account is in lira.
    if (mode == TMoment::Exit)
        memory.staysInLira = card.Fields(2).AsString() == "E" && Hesap.DovizTipi == 0
            && StaysInLira(code, Gelen(), Field("ENTEGREFKEY").AsString());
    if (card.Fields(2).AsString() != "E" || memory.staysInLira) {
        KarsiKur = {};
        return {};
    }

    // Where the setting says so, he takes the rate that is given for the own account's amount.
    const int currency = card.Fields(3).AsInteger();
    // If the setting is on and his currency is open or that of the account, no rate is asked for
    // here. DovizTutarExit copies the account's rate to him once a foreign amount is entered.
    const bool followsAccount = TransferTakesBankRate.IsOn() && (currency == 0 || currency == Hesap.DovizTipi);
    return TakeCounterCurrency(mode, currency, !followsAccount);
}

std::optional<QString> TFrmBnkHavale::CheckCounterAccount(TMoment mode)
{
    const QString code = Field("KARSIHESKOD").AsString();
    const auto account = CounterAccount(code, Hesap, FIslemTipi);
    if (!account)
        return WhyNoCounterpart(code, Hesap, FIslemTipi);
    if (mode != TMoment::Save)
        KarsiHesKodIsim->SetText(account->Aciklama);
    if (mode == TMoment::Display)
        return {};
    // Whether the account can be used is checked before anything of it is written, so a refused
    // one leaves the bank fields as they were.
    if (const QString reason = WhyUnusable(*account); !reason.isEmpty())
        return reason;
    // The bank data come from the account itself and are written again at the save, whatever the
    // fields held before.
    SetCounterBank(account->TcmbBankaKodu, account->TcmbSubeKodu, account->BankaHesNo, account->IBANNo);
    if (account->DovizTipi > 0)
        return TakeCounterCurrency(mode, account->DovizTipi, true);
    KarsiKur = {};
    return {};
}

// Currency 0: the counterpart takes any, and the user chooses.
std::optional<QString> TFrmBnkHavale::TakeCounterCurrency(TMoment mode, int currency, bool ask)
{
    // The save asks for nothing; it only refuses a fixed currency whose rate is missing or belongs
    // to another currency. With currency 0 it passes even without a rate.
    if (mode == TMoment::Save) {
        if (currency > 0 && (KarsiKur.DovTip != currency || KarsiKur.Kur <= 0))
            return Field("KARSIHESKOD").AsString() + ' ' + Msg(34072, "is kept in a foreign currency, and its rate");
        return {};
    }
    // A rate of another currency is dropped. One of the same currency stays and is proposed in the
    // dialog.
    if (currency != 0 && KarsiKur.DovTip != currency)
        KarsiKur = {currency, 0};
    if (ask)
        AskRate(KarsiKur, currency == 0);
    return {};
}

void TFrmBnkHavale::ProposeForCustomer(const QString& salesman)
{
    const QString code = Field("KARSIHESKOD").AsString();
    // The salesman is replaced only while the field still holds the one of the customer before, or
    // nothing if there was none. If that customer's was P1 and the field says P1, the new one
    // comes in; a typed P9 stays.
    const std::optional<TVeren> before = VerenBul(std::exchange(memory.proposedFor, code));
    if (NeededSession().Company().PlasiyerVar == 'E'
        && Field("PLASIYERKODU").AsString() == (before ? before->PlasiyerKodu : QString()))  // else it was typed
        SetTextField("PLASIYERKODU", salesman);
    // Agreed codes are looked up for a new record only, so choosing another customer in a
    // correction does not overwrite the project and reference codes.
    const TRefProje agreed = IsNew() ? GetRefProjeKodu({.customer = code, .variant = {}, .stock = {}}) : TRefProje();
    if (ProjeKodu->Enabled() && !agreed.ProjeKodu.isEmpty())
        SetTextField("PROJEKODU", agreed.ProjeKodu);
    if (MuhRefKod->Enabled() && !agreed.ReferansKodu.isEmpty())
        SetTextField("MUHREFKOD", agreed.ReferansKodu);
    if (Gelen())  // else a corrected one too is paid to his bank, not to that of the one before
        return;
    TXQuery bank;  // the one that his card names, or his only open one
    bank.RecSQL(Sql("Select BANKAKODU, SUBEKODU, BANKAHESNO, IBANNO From CABNKSABIT c Where CARIKODU = %1"
                    " And (DEFAULTMU = 'E' Or (DURUM = 0 And Not Exists (Select 1 From CABNKSABIT other"
                    " Where other.CARIKODU = c.CARIKODU And other.DURUM = 0 And other.INCKEYNO <> c.INCKEYNO)))",
        code));
    // If no account is found, all four values are empty, and SetCounterBank clears what belonged
    // to the former customer.
    const auto value = [&](int column) { return bank.FFound ? bank.Fields(column).AsString() : QString(); };
    SetCounterBank(value(0), value(1), value(2), value(3));
}

void TFrmBnkHavale::ShowCustomerBalance()
{
    TXQuery q;
    // Debits less credits: 500 against 200 shows 300, and a negative number means that the credits
    // are higher.
    q.RecSQL(
        Sql("Select Sum(BORC) - Sum(ALACAK) From RAPORCAHAR Where CARI_KOD = %1", Field("KARSIHESKOD").AsString()));
    hesap_bakiyesi->SetText(FormatNDSValue(q.Fields(0).AsFloat(), decimals[ndstTutar]));
}

void TFrmBnkHavale::KarsiHesKodExit(TComponent*)
{
    if (!Typing())
        return;
    // The check below may change the rate, and the amounts are recomputed only if it did.
    // Recomputing each time would disturb amounts that the user has settled by hand.
    const TDovizKur before = KarsiKur;
    if (const auto refusal = KarsiHesKodKontrol(TMoment::Exit))
        return Return(KarsiHesKod, *refusal);
    if (std::tie(before.DovTip, before.Kur) != std::tie(KarsiKur.DovTip, KarsiKur.Kur))
        FollowRates();
    // This follows the check because the descriptions contain the name that the check has just
    // shown.
    SetDefaultDescriptions();

    // The foreign amount may just have become the next field.
    const bool onwards = ActiveControl() == FindNext(KarsiHesKod, true);
    SetControlEnabled(DovizTutar, Hesap.DovizTipi > 0 || KarsiKur.DovTip > 0);
    if (onwards)
        FocusLater(FindNext(KarsiHesKod, true));
}

static const TSpecialParam banksOfOwnUnit{
    "BANKA", "ISLETME_BANKA", 44013, "Transfers offer only the bank accounts of the own business unit."};

void TFrmBnkHavale::NRKarsiHesKodClick(TComponent*)
{
    FocusLater(KarsiHesKod);
    QString code;
    if (FIslemTipi == dtCariHvl) {
        const auto row = ShowTablePicker({.table = cards::Customers.table,
            .columns = cards::Customers.columns,
            .caption = Msg(37, 298, "Customers")});
        code = row ? row->Key() : QString();
    } else {
        TTableCondition others{CurrentAccountKinds, {}};
        others.And("KORHESKODU <> $1", {Hesap.KorHesKodu});
        // A transfer between banks offers only accounts at other banks, the remaining kind only
        // those at the same bank. The own account itself is left out in both cases.
        others.And(FIslemTipi == dtBankaHvl ? "TCMBBANKAKODU <> $1" : "TCMBBANKAKODU = $1", {Hesap.TcmbBankaKodu});
        code = banksOfOwnUnit.IsOn() ? BankaHesapRehberKisit(others) : BankaHesapRehberTumu(others);
    }
    if (!code.isEmpty())
        SetTextField("KARSIHESKOD", code);
}

// ---- His bank

void TFrmBnkHavale::SetCounterBank(
    const QString& bank, const QString& branch, const QString& number, const QString& iban)
{
    SetTextField("KARSIBANKAKODU", bank);
    SetTextField("KARSISUBEKODU", branch);
    SetTextField("KARSIBANKAHESNO", number);
    SetTextField("KARSIIBANNO", iban);
    // The IBAN is compared with the bank code in the record, so the four fields must be written
    // before this call.
    ShowIBANInfo();
    PnlBankaSubeExit(this);
}

// The pickers look at the customer's own accounts, or at the central bank's list.
void TFrmBnkHavale::RGRehberClick(TComponent*)
{
    // The IBAN picker knows only the customer's own accounts and therefore needs the first choice.
    // SetControlEnabled switches the picker along with its field, so this has to run after it.
    static_cast<TControl*>(FindComponent("NRIBANNo"))->SetEnabled(IBANNo->Enabled() && RGRehber->ItemIndex() == 0);
}

void TFrmBnkHavale::PnlBankaSubeExit(TComponent*)
{
    // The handler is also called directly, for instance by SetCounterBank, so it checks for itself
    // that there is a record to read from.
    if (!QBnkLogTra->Active())
        return;
    const auto names = GetTCMBBankaSubeIsmi(Field("KARSIBANKAKODU").AsString(), Field("KARSISUBEKODU").AsString());
    KarsiBankaIsmi->SetText(names ? names->Banka : QString());
    KarsiSubeIsmi->SetText(names ? names->Sube : QString());
}

void TFrmBnkHavale::PickCustomersAccount(TComponent*)
{
    const auto row = ShowTablePicker({.table = "CABNKSABITOTR",
        .columns = {{"BANKAKODU", "#34015"}, {"BANKAADI", "#34011"}, {"SUBEKODU", "#34016"}, {"SUBEADI", "#34012"},
            {"BANKAHESNO", "#34013"}, {"IBANNO", "#-4390"}, {"DURUMACIK", "#34014"}, {"DEFAULTMU", "#34073"}},
        .restriction = {"CARIKODU = $1", {Field("KARSIHESKOD").AsString()}},
        .caption = Msg(37, 345, "The customer's bank accounts")});
    // The four values are taken from one row together, so that bank, branch, number and IBAN
    // belong to the same account. Key() is the bank code, the first column.
    if (row)
        SetCounterBank(row->Key(), (*row)["SUBEKODU"], (*row)["BANKAHESNO"], (*row)["IBANNO"]);
}

void TFrmBnkHavale::PickCounterBank(TComponent* button)
{
    const bool branches = button->Name() == "NRKarsiSubeKodu";
    FocusLater(branches ? KarsiSubeKodu : KarsiBankaKodu);
    if (RGRehber->ItemIndex() == 0)
        return PickCustomersAccount(button);
    // The branch button narrows the list to the bank already entered, the bank button shows all of
    // them. Either way bank and branch are set together from the chosen row.
    const QString bank = branches ? Field("KARSIBANKAKODU").AsString() : QString();
    const auto row = TCMBSubeRehber(bank.isEmpty() ? TTableCondition() : TTableCondition{"BANKAKODU = $1", {bank}});
    if (!row)
        return;
    SetTextField("KARSIBANKAKODU", row->Key());
    SetTextField("KARSISUBEKODU", (*row)["SUBEKODU"]);
    PnlBankaSubeExit(this);
}

// ---- His IBAN

void TFrmBnkHavale::ShowIBANInfo()
{
    const QString iban = Field("KARSIIBANNO").AsString(), bank = IBANBankPart(iban);
    QString information;
    // Both parts are emptied first. For an IBAN that does not begin with TR they stay empty, and
    // the two questions about bank code and account number then end without asking.
    ibanBank.clear();
    ibanAccount.clear();
    if (iban.startsWith("TR")) {  // others, and the account numbers of countries without IBAN, tell nothing
        ibanAccount = IBANAccountPart(iban);
        ibanBank = NormalizeIBANBankCode(IBANBankCodeMatch(bank, Field("KARSIBANKAKODU").AsString()));
        information = Msg(37, 2264, "Bank code:") + NormalizeIBANBankCode(bank) + ' ' + Msg(37, 2265, "Bank:")
            + IBANBankName(bank) + ' ' + Msg(37, 2271, "Account:") + ibanAccount;
    }
    KarsiIBANAcik->SetText(information);
    KarsiIBANAcik->SetHint(information);
    IBANNo->SetHint(information);
}

void TFrmBnkHavale::IBANNoExit(TComponent*)
{
    if (QBnkLogTra->Active())
        ShowIBANInfo();
}

void TFrmBnkHavale::IBANNoBankPart(TComponent*, const QString&)
{
    // On a saved record the IBAN may be corrected without any question about the bank code; the
    // matching is offered for new ones only.
    if (!IsNew())
        return;
    if (ibanBank == IBAN_TCMB_NOT_FOUND)
        ShowMessageDialog(Msg(37, 2272, "The bank of this IBAN is not in the central bank's list"), mkError);
    else
        AskUpdateBankCode();
}

void TFrmBnkHavale::IBANNoAccountPart(TComponent*, const QString&)
{
    if (IsNew())
        AskUpdateAccountNo();
}

// Where nothing stands yet, there is nothing to ask.
void TFrmBnkHavale::AskUpdateBankCode()
{
    const QString code = Field("KARSIBANKAKODU").AsString();
    if (ibanBank.isEmpty() || ibanBank == code
        || (!code.isEmpty() && ShowMessageDialog(Msg(37, 2268, "Take the bank code from the IBAN"), mkYesNo) != mrYes))
        return;
    SetTextField("KARSIBANKAKODU", ibanBank);
    // The old branch belonged to the former bank, so it is cleared before the names are looked up
    // again.
    Field("KARSISUBEKODU").Clear();
    PnlBankaSubeExit(this);
}

// An IBAN fills the number up with zeros: that alone is no difference.
void TFrmBnkHavale::AskUpdateAccountNo()
{
    const QString number = Field("KARSIBANKAHESNO").AsString();
    if (ibanAccount.isEmpty())
        return;
    // An empty number is filled without a question. Otherwise the typed one is padded to the
    // IBAN's length first: 1234567 against 0000000001234567 becomes equal and is left alone, and
    // only a real difference leads to the question.
    if (number.isEmpty()
        || (number.rightJustified(ibanAccount.size(), '0') != ibanAccount
            && ShowMessageDialog(Msg(37, 2269, "Take the account number from the IBAN"), mkYesNo) == mrYes))
        SetTextField("KARSIBANKAHESNO", ibanAccount);
}

// ---- Codes. Those of a new record are proposed for its charge and tax.

void TFrmBnkHavale::MuhRefKodExit(TComponent* sender)
{
    auto* edit = static_cast<TDBKEdit*>(sender);
    if (!Typing())
        return;
    // The code is checked for whichever reference field was left, but only the transfer's own
    // passes it on. A new value there overwrites the codes of the bank charge and its tax; the
    // other charge keeps its own.
    if (!MuhRefKodKontrol(TKodGerekli::Hayir, edit->Field()->AsString()))
        Return(edit);
    else if (edit == MuhRefKod && IsNew() && memory.passed.IsNew(*edit->Field()))
        for (TDBKEdit* other : {bankCharge.RefKod, chargeTax.RefKod})
            other->Field()->Set(edit->Field()->Value());
}

void TFrmBnkHavale::ProjeKoduExit(TComponent* sender)
{
    auto* edit = static_cast<TDBKEdit*>(sender);
    if (!Typing())
        return;
    // This works like the reference code above: an unknown project sends the user back to the
    // field that he left, and only the transfer's own project is copied.
    if (!ProjeKoduKontrol(TKodGerekli::Hayir, edit->Field()->AsString()))
        Return(edit);
    else if (edit == ProjeKodu && IsNew() && memory.passed.IsNew(*edit->Field()))
        for (TDBKEdit* other : {bankCharge.ProjeKodu, chargeTax.ProjeKodu})
            other->Field()->Set(edit->Field()->Value());
}

void TFrmBnkHavale::PlasiyerKoduExit(TComponent*)
{
    if (Typing() && !PlasiyerKoduKontrol(TKodGerekli::Hayir, Field("PLASIYERKODU").AsString()))
        Return(PlasiyerKodu);
}
