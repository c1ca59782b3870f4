// Amounts and rates of a transfer, its charges and the tax on them.
#include "module/banking/dialogs/accounts/bank_pickers.h"
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"

// ---- Rates

// One that was given already is proposed again. The customer's own may have been agreed with him.
void TFrmBnkHavale::AskRate(TDovizKur& rate, bool currencyMayChange)
{
    // The addresses are compared, not the values: the customer's code goes along only when the
    // caller passes the member KarsiKur itself. Hand over the member, since a copy of it would be
    // asked for without the customer.
    const bool ofCustomer = FIslemTipi == dtCariHvl && &rate == &KarsiKur;
    const auto parameters = GetCachedParamQuery(PRM_BANKA_SUBE);
    // With YEDEK2 on, the kind of conversion is fixed by YEDEK5; otherwise the user chooses it in
    // the dialog. The result overwrites the caller's rate, so AskRatesAgain keeps a copy before it
    // calls here.
    rate = DovizKuruSor(rate,
        {.DovizDegisir = currencyMayChange,
            .Tarih = Field("BNKOPTARIH").AsDateTime(),
            .CevrimTipi = parameters->IsOn("YEDEK2") ? parameters->Integer("YEDEK5") : CevrimSecilsin,
            .CariKodu = ofCustomer ? Field("KARSIHESKOD").AsString() : QString(),
            .EskiKurKalir = true});
    SetDataModuleButtons();
}

// The day has changed, and the rates were those of another one. Who gives none keeps them.
void TFrmBnkHavale::AskRatesAgain()
{
    const auto ask = [this](TDovizKur& rate) {
        const TDovizKur former = rate;
        if (!former.Known())
            return;
        // Only the number is dropped; the currency stays, so the question is put for the same one.
        // Without this, the rate of the former day would go into the dialog as one already given.
        rate.Kur = 0;
        AskRate(rate);
        if (!rate.Known())
            rate = former;
    };
    ask(KarsiKur);
    // With the same currency on both sides one question is enough, because FollowRates copies the
    // counterpart's rate to the own account.
    if (CikHesKur.DovTip != KarsiKur.DovTip)
        ask(CikHesKur);
    // This must come before the charges, which copy from KarsiKur and CikHesKur and need both in
    // their final state.
    FollowRates();
    for (TChargeFields* charge : {&bankCharge, &chargeTax, &otherCharge}) {
        // A charge in a currency of the transfer takes over its new rate. Where both rates have
        // that currency, the second one, CikHesKur, is what remains.
        for (const TDovizKur& known : {KarsiKur, CikHesKur})
            if (known.Known() && known.DovTip == charge->Kur->DovTip)
                *charge->Kur = known;
        if (charge->Kur->Known() && charge->DovizTutar->Field()->AsFloat() > 0)
            ChargeDovizTutarExit(charge->DovizTutar);
    }
    // The converted charge counts as taxed already. Otherwise leaving its field later would look
    // like a change and replace the tax amount by the usual one.
    memory.taxedCharge = Field("GELGIDTUTAR").AsFloat();
}

// Another rate, or a counterpart with another currency: what was typed last stands, and the other amount follows.
void TFrmBnkHavale::FollowRates()
{
    const bool own = Hesap.DovizTipi > 0;
    // An account in lira has no rate of its own and borrows the counterpart's; so does one in the
    // same currency, once that rate is there. With two different foreign currencies CikHesKur
    // stays as it was asked for.
    if (!own || (Hesap.DovizTipi == KarsiKur.DovTip && KarsiKur.Kur != 0))
        CikHesKur = {Hesap.DovizTipi, KarsiKur.Kur};
    const long double local = Field("TUTAR").AsExtended(), foreign = Field("DOVIZTUTAR").AsExtended();
    // Neither side has a rate, so a foreign amount left over from an earlier counterpart is
    // emptied. It is written only when it differs from 0.
    if (!own && !KarsiKur.Known()) {
        if (foreign != 0)
            Field("DOVIZTUTAR").Set(0);
    } else if (CikHesKur.Kur > 0 && foreign > 0 && (own || memory.foreignTyped))
        Field("TUTAR").Set(RoundToDecimals(foreign * CikHesKur.Kur, decimals[ndstTutar]));
    else if (CikHesKur.Kur > 0 && local > 0)
        Field("DOVIZTUTAR").Set(double(local / CikHesKur.Kur));
    // Both amounts are noted as seen, so that leaving their fields does not take the computed
    // values for typed ones.
    memory.passed.Know(Field("DOVIZTUTAR"), Field("TUTAR"));
}

// A correction goes on with the rates that the record was saved with.
void TFrmBnkHavale::TakeRatesOf(const THavaleKaydi& record)
{
    const auto rateOf = [&](int currency, double local, double foreign) {
        if (currency <= 0 || foreign <= 0)
            return TDovizKur{currency, 0};
        // The saved rate is kept if it reproduces the local amount. With 100 foreign at 32.5 and
        // 3250 local it stays 32.5; with 3300 local it does not fit, and 3300 / 100 = 33 is used.
        // The check above keeps the divisor from being 0.
        const bool typed = RoundToDecimals((long double)foreign * record.Kur, decimals[ndstTutar]) == local;
        return TDovizKur{currency, typed ? record.Kur : local / foreign};  // as it was typed, without their rounding
    };
    KarsiKur = rateOf(record.KarsiDovizTipi, record.Tutar, record.KarsiDovizTutar);
    memory.staysInLira = record.KarsiDovizTipi == 0;
    // As in FollowRates, an account in lira carries currency 0 together with the counterpart's
    // rate.
    CikHesKur =
        record.DovizTipi > 0 ? rateOf(record.DovizTipi, record.Tutar, record.DovizTutar) : TDovizKur{0, KarsiKur.Kur};
    const auto rateOfCharge = [&](const TMasrafGrubu& charge) {  // one that is still to come is the own account's
        return rateOf(charge.Var() ? charge.DovizTipi : record.DovizTipi, charge.Tutar, charge.DovizTutar);
    };
    GidHesKur = rateOfCharge(record.GelGid);
    DigMasKur = rateOfCharge(record.DigMas);
}

// ---- The transfer's amount

std::optional<TDovDegisenSaha> TFrmBnkHavale::Following() const
{
    // The position in the list is cast straight to the enumeration, so the texts that
    // PrepareFields adds must keep its order. Without a choice the result is empty, equals none of
    // the values, and TutarExit then changes nothing.
    if (!Degissin->Enabled() || Degissin->ItemIndex() < 0)
        return {};
    return TDovDegisenSaha(Degissin->ItemIndex());
}

void TFrmBnkHavale::DovizTutarExit(TComponent*)
{
    // An unchanged foreign amount is normally left alone, but it is still converted while the
    // local amount is 0. So 100 foreign beside 0 local goes on to the conversion, even if it was
    // not typed anew.
    if (!Typing()
        || (!memory.passed.IsNew(Field("DOVIZTUTAR"))
            && (Field("DOVIZTUTAR").AsFloat() == 0 || Field("TUTAR").AsFloat() != 0)))
        return;
    memory.foreignTyped = true;
    CikHesKur.DovTip = Hesap.DovizTipi;
    if (Hesap.DovizTipi <= 0 || (Hesap.DovizTipi == KarsiKur.DovTip && KarsiKur.Kur != 0))
        CikHesKur.Kur = KarsiKur.Kur;
    else {
        AskRate(CikHesKur);
        // This closes what CheckCustomer left open: it did not ask for a rate when the customer
        // follows the account, so he now gets the one just given for the account.
        if (FIslemTipi == dtCariHvl && (KarsiKur.DovTip == 0 || KarsiKur.DovTip == Hesap.DovizTipi)
            && TransferTakesBankRate.IsOn())
            KarsiKur = CikHesKur;
    }
    Field("TUTAR").Set(RoundToDecimals(Field("DOVIZTUTAR").AsExtended() * CikHesKur.Kur, decimals[ndstTutar]));
    memory.passed.Know(Field("TUTAR"));
}

// Of foreign amount, rate and amount, the one that the user has chosen gives way.
void TFrmBnkHavale::TutarExit(TComponent*)
{
    if (!Typing() || FIslemTipi != dtCariHvl)
        return;
    if (memory.passed.IsNew(Field("TUTAR")))
        memory.foreignTyped = false;
    const long double local = Field("TUTAR").AsExtended(), foreign = Field("DOVIZTUTAR").AsExtended();
    // With the foreign field closed the user has nothing to choose, so the foreign amount simply
    // follows the counterpart's rate, if there is one.
    if (!DovizTutar->Enabled()) {
        if (KarsiKur.Kur > 0)
            Field("DOVIZTUTAR").Set(RoundToDecimals(local / KarsiKur.Kur, decimals[ndstDovTutar]));
        return;
    }
    if (foreign == 0 && CikHesKur.Kur > 0) {
        Field("DOVIZTUTAR").Set(double(local / CikHesKur.Kur));
        return memory.passed.Know(Field("DOVIZTUTAR"));
    }
    const double byRate = RoundToDecimals(foreign * CikHesKur.Kur, decimals[ndstTutar]);
    if (foreign > 0 && byRate == double(local))  // they agree: the rounding of the one must not change the other
        return;
    // Take 100 foreign, a rate of 32 and a newly typed amount of 3300, where the rate gives 3200.
    // Depending on the choice, the foreign amount becomes 103.125, the amount goes back to 3200,
    // or the rate becomes 33.
    if (Following() == ddsDovTutar)
        Field("DOVIZTUTAR").Set(CikHesKur.Kur == 0 ? 0 : double(local / CikHesKur.Kur));
    else if (Following() == ddsTutar)
        Field("TUTAR").Set(byRate);
    else if (Following() == ddsKur && foreign > 0)
        CikHesKur.Kur = double(local / foreign);
    else if (Following() == ddsKur && local != 0)
        Return(DovizTutar, Msg(34074, "No rate follows from a foreign amount of 0"));
    memory.passed.Know(Field("DOVIZTUTAR"), Field("TUTAR"));
}

// ---- Charges

TFrmBnkHavale::TChargeFields& TFrmBnkHavale::ChargeOf(const TComponent* field)
{
    // The group box around a control tells its charge, which lets one handler serve the fields and
    // buttons of all three. Whatever lies outside the first two boxes counts as the other charge.
    const auto* control = static_cast<const TControl*>(field);
    return GBIslemMasraf->Contains(control) ? bankCharge : GBBsmv->Contains(control) ? chargeTax : otherCharge;
}

// What a charge needs beside its amount, also one that a saved transfer gets later. Typed codes stay.
void TFrmBnkHavale::ProposeCharges()
{
    const auto parameters = GetCachedParamQuery(PRM_BANKA_SUBE);
    const auto propose = [](const TDBKEdit* field, const QString& code) {
        if (field->Field()->IsNull())
            field->Field()->Set(code);
    };
    for (const TChargeFields* charge : {&bankCharge, &otherCharge}) {
        propose(charge->Hesap, Hesap.KorHesKodu);
        propose(charge->MuhKodu, parameters->Text("ISMASMUHKODU"));
    }
    propose(chargeTax.MuhKodu, parameters->Text("BSMVMUHKODU"));
    // The names and the need for a reference code are read again, also for codes that were there
    // before. An unknown code only leaves its name empty here; ChargeLedgerExit is where the user
    // is sent back.
    for (TChargeFields* charge : {&bankCharge, &chargeTax, &otherCharge})
        ShowChargeLedger(*charge);
}

// The proposals come first because TakeChargeAccount reads the account code that they may just
// have filled in. The rate is fetched only for a charge with an account field, a foreign currency
// and no rate yet.
void TFrmBnkHavale::ChargeTyped(TChargeFields& charge)
{
    ProposeCharges();
    if (charge.Hesap && charge.Kur->DovTip > 0 && !charge.Kur->Known())
        TakeChargeAccount(charge);
}

void TFrmBnkHavale::EnableChargeFields()
{
    for (const TChargeFields* charge : {&bankCharge, &chargeTax, &otherCharge}) {
        if (charge->Hesap)
            SetControlEnabled(charge->Hesap, mayType);
        SetControlEnabled(charge->MuhKodu, mayType);
        // RefVar is set by ShowChargeLedger, so that must have run for the current ledger code
        // before the fields are enabled.
        SetControlEnabled(charge->RefKod, mayType && charge->RefVar);
        SetControlEnabled(charge->DovizTutar, mayType && charge->Kur->DovTip > 0);
        SetControlEnabled(charge->Tutar, mayType);
    }
}

// An account in a foreign currency takes a rate that the transfer has already, else asks for one.
void TFrmBnkHavale::TakeChargeAccount(TChargeFields& charge)
{
    if (!Typing())
        return;
    const QString code = charge.Hesap->Field()->AsString();
    const auto account = code.isEmpty() ? std::nullopt : ChargeAccount(code, Hesap);
    const QString reason = account ? WhyUnusable(*account) : QString();
    // An unknown or unusable account counts as lira: its rate is emptied below and the foreign
    // amount is closed, until the code is corrected.
    const int currency = account && reason.isEmpty() ? account->DovizTipi : 0;
    TDovizKur& rate = *charge.Kur;
    if (rate.DovTip != currency || currency == 0)
        rate = {currency, 0};
    for (const TDovizKur& known : {KarsiKur, CikHesKur})
        if (known.Known() && known.DovTip == currency)
            rate = known;
    if (currency > 0 && !rate.Known())
        AskRate(rate);
    rate.DovTip = currency;
    EnableChargeFields();
    // For a code that is not found the reason is empty, so Return moves the focus without a
    // message.
    if (!code.isEmpty() && (!account || !reason.isEmpty()))
        Return(charge.Hesap, reason);
}

void TFrmBnkHavale::PickChargeAccount(TComponent* button)
{
    TDBKEdit* edit = ChargeOf(button).Hesap;
    FocusLater(edit);
    TTableCondition atTheBranch{CurrentAccountKinds, {}};
    // A charge can be picked only from accounts at the same bank and branch as the transfer's own
    // account.
    atTheBranch.And("TCMBBANKAKODU = $1 AND TCMBSUBEKODU = $2", {Hesap.TcmbBankaKodu, Hesap.TcmbSubeKodu});
    if (const QString code = BankaHesapRehberKisit(atTheBranch); !code.isEmpty())
        edit->Field()->Set(code);
}

// False: the chart has no such account.
bool TFrmBnkHavale::ShowChargeLedger(TChargeFields& charge)
{
    TField& code = *charge.MuhKodu->Field();
    const auto account = GetMuhHesapBilgi(TKodGerekli::Hayir, code.AsString());
    charge.MuhIsim->SetText(account ? account->Isim : QString());
    charge.RefVar = account && account->RefGerekli;
    // The chart may answer with another spelling of the code than the typed one; the record then
    // takes the chart's. While nothing is being typed the record must stay untouched.
    if (account && Typing() && account->Kod != code.AsString())
        code.Set(account->Kod);
    return account.has_value();
}

void TFrmBnkHavale::ChargeLedgerExit(TComponent* sender)
{
    if (!Typing())
        return;
    TChargeFields& charge = ChargeOf(sender);
    // This has to be asked before the fields are enabled, because enabling the reference code
    // changes what FindNext returns.
    const bool onwards = ActiveControl() == FindNext(charge.MuhKodu, true);
    const bool known = ShowChargeLedger(charge);
    EnableChargeFields();
    if (!known)
        Return(charge.MuhKodu);
    else if (onwards)  // the reference code may just have become the next field
        FocusLater(FindNext(charge.MuhKodu, true));
}

void TFrmBnkHavale::ChargeDovizTutarExit(TComponent* sender)
{
    if (!Typing())
        return;
    TChargeFields& charge = ChargeOf(sender);
    if (charge.DovizTutar->Field()->AsFloat() != 0)
        ChargeTyped(charge);
    // An emptied foreign amount gives a local amount of 0. With 20 foreign at 32.5 the charge
    // becomes 650.
    charge.Tutar->Field()->Set(
        RoundToDecimals(charge.DovizTutar->Field()->AsExtended() * charge.Kur->Kur, decimals[ndstTutar]));
}

void TFrmBnkHavale::GelGidDovizTutarExit(TComponent* sender)
{
    if (!Typing())
        return;
    ChargeDovizTutarExit(sender);
    if (Field("GELGIDTUTAR").AsFloat() == memory.taxedCharge)
        return;
    // The foreign tax is set here, the local one by GelGidTutarExit. That method also updates
    // memory.taxedCharge; doing it here already would make it see no change and skip the tax.
    Field("VERGIDOVIZTUTAR1").Set(BsmvDovizTutari(Field("GELGIDDOVIZTUTAR").AsFloat()));
    GelGidTutarExit(sender);
}

// The bank may have taken another tax: it stands until the charge changes.
void TFrmBnkHavale::GelGidTutarExit(TComponent*)
{
    const double charge = Field("GELGIDTUTAR").AsFloat();
    // The new charge is remembered in the same step that compares it, and only while typing, since
    // the exchange is not reached otherwise.
    if (!Typing() || std::exchange(memory.taxedCharge, charge) == charge)
        return;
    Field("VERGITUTAR1").Set(BsmvTutari(charge, decimals[ndstTutar]));
    ProposeCharges();
}
