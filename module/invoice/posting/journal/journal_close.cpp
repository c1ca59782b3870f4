// The end of a journal: it adds up to 0 in both currencies, its accounts exist, and the provider takes it. What fails
// is kept in the log.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/one_run.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/journal/journal_steps.h"
#include "module/invoice/posting/ledger/printed_voucher.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "platform/base/errors.h"

bool JournalBuilder::FisiKapat(TBaseARProvider& Provider)
{
    Denklestir();
    DovizYaz();
    HesaplariDenetle();
    for (const TSatir& line : Fis)
        Provider.AddToAccList(line.Kayit);
    try {
        Provider.ProcessNewRecord(QString::number(Fat.FSube_Kodu));
    } catch (const EKorvanWarning& refusal) {  // a closed month, an account that the operation type leads to
        Hata.Ekle(false, 0, 0, THataTip::htIkaz, refusal.what());
        return false;
    }
    Fat.Ledger.FMuhFisNo = Provider.GetFisNo();
    Fat.Ledger.FMuhFisAyKod = Provider.FPrintAyKodu;
    Fat.Ledger.FMuhFisYilKod = Provider.FPrintYilKodu;
    Fat.Ledger.FCanPrintMuhFis = !Provider.GetFisNo().isEmpty() && CanPrintVouchers();
    return true;
}

// Card entries bring the other side themselves.
double JournalBuilder::KartlaOdenen() const
{
    return (Fat.Cards.KrediKartiVar() || Fat.Cards.FirmaKrediKartiVar()) && !CariyeYazilir() ? Ust.GenelToplam : 0;
}

static const TSpecialParam roundingLine{
    "FATURA", "BELGEBAZINDAYUVARLAMA", 43736, "What rounding leaves in the ledger gets a line of its own"};

// Anything above what rounding leaves is a fault, and no account hides it.
void JournalBuilder::Denklestir()
{
    long double sum = -KartlaOdenen();
    for (const TSatir& line : Fis)
        sum += line.Kayit.Tutar;
    const double difference = Yuvarla(sum);
    if (difference == 0 || Fis.empty())
        return;
    if (std::fabs(difference) > RoundingOfLines(Fis.size())) {
        Hata.Ekle(false, 0, 0, THataTip::htIkaz,
            GetModuleMessageText(-6316).replace(
                "%s", FormatAmount(std::fabs(difference), {.decimals = Ondalik, .fixed = true})));
        throw TDurdu();
    }
    if (roundingLine.IsOn()) {
        const TFatura_entegre& ent = Sirket.Ent_F;
        FisSatiriEkle(kYuvarlama, Yer(-difference > 0 ? ent.RoundingAccCode : ent.RoundingCreditAccCode), -difference);
    } else {
        Fis[0].Kayit.Tutar = Yuvarla((long double)Fis[0].Kayit.Tutar - difference);
    }
}

static const TSpecialParam noForeignAfterReset{
    "FATURA", "DOVIZTIPSIFIRLA", 43737, "Documents whose foreign amount was cleared are posted in lira"};

// The currency of the document, and its rate there. It is that of the register that it was paid into, if that keeps
// one.
JournalBuilder::TDoviz JournalBuilder::BelgeDovizi() const
{
    if (KasaDovizi.Tip != 0)
        return KasaDovizi;
    const auto foreign = std::ranges::find_if(
        Kalemler, [](const TGnlKalemPtr& line) { return line->STra_DOVTIP != 0; });
    if (foreign == Kalemler.end())
        return {};
    const TGnlKalem& first = **foreign;
    const bool orLocal = std::ranges::all_of(Kalemler,
        [&](const TGnlKalemPtr& line) { return line->STra_DOVTIP == first.STra_DOVTIP || line->STra_DOVTIP == 0; });
    return {first.STra_DOVTIP,
        !orLocal                      ? 0
            : Ust.DovizTut != 0       ? (long double)Ust.GenelToplam / Ust.DovizTut
            : first.STra_DOVFIAT != 0 ? (long double)first.STra_BF / ForeignPriceOf(Fat, first)
                                      : 0};
}

// One rate for all lines, so that they add up to 0 in the foreign currency as well. The first line takes what rounding
// leaves; those of the customer add up to what stands on his account.
void JournalBuilder::DovizYaz()
{
    const auto [currency, rate] = BelgeDovizi();
    if (!currency || IsTransfer() || (Fat.Accounts.DovizTutarSifirla && noForeignAfterReset.IsOn())
        || (rate <= 0 && Prm.DOVIZ_TAKIP != 'E'))
        return;
    const int decimals = Fat.NDSVal[ndstDovTutar];
    long double left = rate > 0 ? -RoundToDecimals(KartlaOdenen() / rate, decimals) : 0;
    const auto exchanged = [&](long double amount) { return RoundToDecimals(amount / rate, decimals); };
    long double customer = 0;
    for (TSatir& line : Fis) {
        line.Kayit.Doviz_Tipi = Fat.Accounts.DovizTutarSifirla ? 0 : uint8_t(currency);
        if (rate <= 0)
            continue;
        const long double before = line.Tur->Kind == 6 ? std::exchange(customer, customer + line.Kayit.Tutar) : 0;
        line.Kayit.DovTut = RoundToDecimals(
            std::fabs(exchanged(before + line.Kayit.Tutar) - exchanged(before)), decimals);
        left += line.Kayit.Tutar > 0 ? line.Kayit.DovTut : -line.Kayit.DovTut;
    }
    if (!Fis.empty())
        Fis[0].Kayit.DovTut = RoundToDecimals(Fis[0].Kayit.DovTut - (Fis[0].Kayit.Tutar > 0 ? left : -left), decimals);
}

void JournalBuilder::HesaplariDenetle()
{
    QStringList accounts, missing, told;
    for (const TSatir& line : Fis)
        accounts += line.Kayit.Kod;
    if (!accounts.isEmpty())
        missing = AskOnce(MissingAccountsQuestion(accounts));
    for (const TSatir& line : Fis) {
        const QString& account = line.Kayit.Kod;
        const bool known = !missing.contains(account);
        const bool deferred = account.isEmpty() && line.Tur == &kTecilKdv;
        const QString reason = deferred ? "KDV" : account;
        if (!known && told.contains(reason))
            continue;
        QString failure = GetModuleMessageText(line.Tur->Mesaj + 1, 1);
        if (!known && !deferred)  // which names the accounts of deferred VAT itself
            failure += ' '
                + (account.isEmpty() ? GetModuleMessageText(-6317) + ' ' + Msg(21001, "Those of goods stand in")
                                     : account + ' ' + Msg(1498, "is missing in the chart of accounts or"));
        if (!known)
            told += reason;
        Hata.EkleOK(known, GetModuleMessageText(line.Tur->Mesaj, 1), failure);
    }
    if (!missing.isEmpty())
        throw TDurdu();
}

// The row must outlive the rollback that follows.
void JournalBuilder::HataKaydiYaz() const
{
    if (Oturum.Login().database.empty())
        return;
    Enteg_rec line = Fis.empty() ? Ortak : Fis.back().Kayit;
    const QString text =
        QString("T:%1 N:%2 CK:%3 FT.HATA").arg(QChar(AltFatKod[Ust.FtIrSip])).arg(Ust.FatIrs_No, Ust.Cari.Kod);
    Oturum.Connection().atEnd([line, text, branch = QString::number(Oturum.Branch())](bool) {
        try {
            const auto log = createARProvider();
            log->AddToAccList(line);
            log->ProcessLogRecord(branch, text);
        } catch (const std::exception&) {  // the user hears of the failure itself
        }
    });
}
