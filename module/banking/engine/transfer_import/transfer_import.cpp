/*
 * Turns one workbook row into the transfer record that is to be saved, or stops with a warning at
 * the first thing wrong. TransferOfRow builds a TImportedTransfer and calls Make, which runs the
 * steps one after another. They share the account, the entry with its rates, and the record, and
 * each step relies on what those before it have filled in: the account decides which codes are
 * needed, the amounts give the rate, the counterpart keeps or drops that rate, and the tax follows
 * the charge.
 */
#include "module/banking/engine/transfer_import/transfer_import.h"
#include "module/banking/engine/transfers/transfer_descriptions.h"
#include "module/banking/engine/transfers/transfer_entry.h"
#include "module/banking/rules/accounts/iban.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

namespace {
// Serves one row and is used up by one call of Make, since the steps add to the same members. Row
// and import are held by reference and must outlive it.
class TImportedTransfer {
public:
    TImportedTransfer(const TBnkHavaleExcelData& row, const TTransferImport& import) : row(row), import(import) {}
    THavaleKaydi Make();
private:
    void OwnAccount();
    void Header();
    void Codes();
    void Amounts();
    void Customer();
    void OtherAccount();
    void NeedRateOf(int currency);
    void CounterpartsBank();
    void Charge();
    void Tax();
    void Descriptions();
    void LedgerCodes(
        TMasrafGrubu& charge, const QString& noAccount, const QString& group, const QString& noProject) const;

    // The reason is built before the call even when the condition holds. It must therefore not
    // dereference an optional that this same call tests, which is why has_value() gets a Need of
    // its own before the next one uses the account.
    static void Need(bool holds, const QString& reason)
    {
        if (!holds)
            RaiseWarning(reason);
    }
    static QString Text(int message) { return GetModuleMessageText(message, 37); }
    // Takes the number of a column's title, so the refusal names the field as the workbook's
    // heading does.
    static QString Invalid(int field) { return Text(field) + ' ' + Msg(37, 2871, "is missing or not valid"); }

    const TBnkHavaleExcelData& row;
    const TTransferImport& import;
    TBankaHesabi account;
    // KarsiKur is the rate of the counterpart's currency, HesapKuru that of the own account; both
    // come from the row's amounts.
    THavaleGirisi entry;
    THavaleKaydi record;
    QString counterpartName;
};

// The order matters. The salesperson is checked as required only after Customer, which may put in
// the one of the customer's card. CompleteTransfer comes after charge and tax are in the record,
// and the descriptions come last because they use the bank code that CounterpartsBank may have
// found.
THavaleKaydi TImportedTransfer::Make()
{
    OwnAccount();
    Header();
    Codes();
    Amounts();
    import.IslemTipi == dtCariHvl ? Customer() : OtherAccount();
    Need(PlasiyerKoduKontrol(TKodGerekli::Evet, record.PlasiyerKodu), Invalid(260));
    CounterpartsBank();
    Charge();
    Tax();
    Need(CompleteTransfer(record, account, entry), Msg(34724, "The foreign amount must not be 0"));
    Descriptions();
    return record;
}

void TImportedTransfer::OwnAccount()
{
    const auto found = ReadBankAccount(row.KorHesKodu.isEmpty() ? import.KorHesKodu : row.KorHesKodu);
    // An unknown account and one of another branch both become -1, so they get the same refusal as
    // an account of an unfit kind.
    const int kind = found && found->Sube == NeededSession().Branch() ? found->HesapTipi : -1;
    Need(kind == dtVadesiz || kind == dtKrediKart || kind == dtRotatif,
        Text(201) + ", " + Msg(37, 2878, "was not found"));
    account = *found;
    Need(WhyUnusable(account).isEmpty(), WhyUnusable(account));
    Need(row.RGTipi.isEmpty() || row.RGTipi == "0" || row.RGTipi == "1", Msg(37, 2884, "The direction is 0"));
    entry.IslemTipi = import.IslemTipi;
    // The row's own direction goes before the form's.
    entry.Gelen = row.RGTipi.isEmpty() ? import.Gelen : row.RGTipi == "0";
}

void TImportedTransfer::Header()
{
    const QString number = row.ReferansNo.isEmpty() ? import.Seri : row.ReferansNo;
    // A number of full length is taken as it is; anything shorter counts as a series and gets its
    // next number, as EX gives EX0000000000002 once the first is in use.
    record.ReferansNo = number.size() >= RefNoUzunlugu ? number : SonrakiBankaLogRefNo(number);
    // An empty date becomes the work date, and an empty value date follows the transaction date,
    // so this one has to be settled first.
    record.BnkOpTarih = IsZeroDate(row.BnkOpTarih) ? NeededSession().WorkDate() : row.BnkOpTarih;
    record.EffektifTarih = IsZeroDate(row.EffektifTarih) ? record.BnkOpTarih : row.EffektifTarih;
    record.DekontNo = row.DekontNo;
    record.Yedek1 = row.Yedek1;
}

void TImportedTransfer::Codes()
{
    // Whether a reference code is required is the account's own setting, so OwnAccount must have
    // run.
    Need(MuhRefKodKontrol(TKodGerekli(account.RefGerekli), row.MuhRefKod), Invalid(356));
    Need(ProjeKoduKontrol(TKodGerekli::Evet, row.ProjeKodu), Invalid(261));
    // Not yet required here: the customer's card may still supply one, and Make asks again
    // afterwards.
    Need(PlasiyerKoduKontrol(TKodGerekli::Hayir, row.PlasiyerKodu), Invalid(260));
    record.MuhRefKod = row.MuhRefKod;
    record.ProjeKodu = row.ProjeKodu;
    record.PlasiyerKodu = row.PlasiyerKodu;
}

// Beside an account in lira the row's currency is the counterpart's.
void TImportedTransfer::Amounts()
{
    // Written so that NaN fails too, as any comparison with it is false. The sign is left to later
    // checks.
    for (const double amount :
        {row.Tutar, row.DovizTutar, row.GelGidTutar, row.GelGidDovizTutar, row.VergiTutar1, row.VergiDovizTutar1})
        Need(std::fabs(amount) < 1e13, Invalid(259));  // beyond it no kuruş can be told from the next
    // Rounded before it is tested and divided by: 1e-9 becomes 0 and is refused, not turned into
    // an enormous rate.
    const double foreign = RoundToDecimals(row.DovizTutar, GetNDSVal()[ndstDovTutar]);
    Need(row.DovizTipi == 0 || TXQuery().RecSQL(Sql("Select 1 From KUR Where SIRA = %1", row.DovizTipi)), Invalid(182));
    Need(row.DovizTipi == 0 || foreign > 0, Msg(34724, "The foreign amount must not be 0"));
    Need(row.Tutar > 0, Msg(37, 2875, "The amount must be above 0"));
    // An account in currency takes only rows in that currency; one in lira takes any.
    Need(account.DovizTipi == 0 || account.DovizTipi == row.DovizTipi,
        account.KorHesKodu + ' ' + Msg(-860, "is a bank account in another currency"));
    record.Tutar = row.Tutar;
    record.DovizTutar = account.DovizTipi > 0 ? foreign : 0;
    // 2000 for 50 gives a rate of 40. The check above makes sure that foreign is not 0 here.
    if (row.DovizTipi != 0)
        entry.KarsiKur = {row.DovizTipi, row.Tutar / foreign};
    // The currencies are equal by now, so one rate serves both sides.
    if (account.DovizTipi > 0)
        entry.HesapKuru = entry.KarsiKur;
}

// Fetches no rate: the row must have brought one in this very currency, or it is refused.
void TImportedTransfer::NeedRateOf(int currency)
{
    Need(entry.KarsiKur.Known() && entry.KarsiKur.DovTip == currency,
        Msg(5, 2152, "The counterpart is kept in another currency"));
}

void TImportedTransfer::Customer()
{
    const CachedRows card(
        Database().run("select cari_isim, dovizlimi, doviz_tipi, plasiyer_kodu from casabit where cari_kod=$1",
            {row.KarsiHesKod.toStdString()}));
    Need(card.Found(), Msg(37, 2555, "The customer was not found"));
    Need(!GetCariKilitKey(row.KarsiHesKod, TransferProgram(dtCariHvl)),
        row.KarsiHesKod + ' ' + Msg(-1369, "is locked for documents of this kind"));
    // The salesperson of the card replaces the row's, but only where the company works with
    // salespersons.
    if (NeededSession().Company().PlasiyerVar == 'E' && !card.Text("PLASIYER_KODU").isEmpty())
        record.PlasiyerKodu = card.Text("PLASIYER_KODU");
    // A customer kept in lira drops the row's rate. One kept in currency without a fixed type
    // accepts whatever currency the row has.
    if (!card.IsOn("DOVIZLIMI"))
        entry.KarsiKur = {};
    else if (card.Integer("DOVIZ_TIPI") > 0)
        NeedRateOf(card.Integer("DOVIZ_TIPI"));
    counterpartName = card.Text("CARI_ISIM");
    record.KarsiHesKod = row.KarsiHesKod;
    record.KarsiBankaKodu = row.KarsiBankaKodu;
    record.KarsiSubeKodu = row.KarsiSubeKodu;
    record.KarsiBankaHesNo = row.KarsiBankaHesNo;
    record.KarsiIBANNo = RemoveIBANSpaces(row.IbanNo);
}

void TImportedTransfer::OtherAccount()
{
    // Empty when the account does not suit the own account or this kind of transfer, for instance
    // IS-TL for a dtVirman out of GAR-TL.
    const auto other = CounterAccount(row.KarsiHesKod, account, import.IslemTipi);
    Need(other.has_value(), Msg(37, 2876, "The bank account is missing or does not fit"));
    Need(WhyUnusable(*other).isEmpty(), WhyUnusable(*other));
    if (other->DovizTipi > 0)
        NeedRateOf(other->DovizTipi);
    else
        entry.KarsiKur = {};
    counterpartName = other->Aciklama;
    // Bank, branch, number and IBAN are those of the account found; what the row says about them
    // is not used.
    record.KarsiHesKod = other->KorHesKodu;
    record.KarsiBankaKodu = other->TcmbBankaKodu;
    record.KarsiSubeKodu = other->TcmbSubeKodu;
    record.KarsiBankaHesNo = other->BankaHesNo;
    record.KarsiIBANNo = other->IBANNo;
}

// An IBAN is enough; else bank, branch and account number.
void TImportedTransfer::CounterpartsBank()
{
    // OtherAccount has already taken the bank details from the account's own record.
    if (import.IslemTipi != dtCariHvl)
        return;
    const QString& iban = record.KarsiIBANNo;
    const NoDialogScope unasked;
    Need(IBANIsAcceptable(iban), Msg(37, 2263, "The IBAN is not valid"));
    // With an IBAN and no branch there is nothing to look up. An IBAN beside a branch does not
    // spare that pair the check.
    if (iban.isEmpty() || !record.KarsiSubeKodu.isEmpty())
        Need(GetTCMBBankaSubeIsmi(record.KarsiBankaKodu, record.KarsiSubeKodu).has_value(),
            Msg(5, 2978, "Bank and branch were not found"));
    Need(!iban.isEmpty() || !record.KarsiBankaHesNo.isEmpty(),
        Text(entry.Gelen ? 330 : 327) + ' ' + Msg(37, 2873, "needs an account number or an IBAN"));
    // Fills a bank code left empty from a Turkish IBAN, and only when the bank is known; a typed
    // code stays.
    if (record.KarsiBankaKodu.isEmpty() && iban.startsWith("TR") && !IBANBankName(IBANBankPart(iban)).isEmpty())
        record.KarsiBankaKodu = NormalizeIBANBankCode(IBANBankPart(iban));
}

// Shared by charge and tax, which differ in their texts. It also changes the group: the code
// becomes the one the ledger gives back, and a reference that the account does not need is
// cleared, not refused.
void TImportedTransfer::LedgerCodes(
    TMasrafGrubu& charge, const QString& noAccount, const QString& group, const QString& noProject) const
{
    const auto ledger = GetMuhHesapBilgi(TKodGerekli::Evet, charge.MuhKodu);
    Need(ledger.has_value(), noAccount);
    charge.MuhKodu = ledger->Kod;
    if (!ledger->RefGerekli)
        charge.MuhRefKod.clear();
    Need(MuhRefKodKontrol(TKodGerekli(ledger->RefGerekli), charge.MuhRefKod), group + Text(356) + ' ' + Text(2878));
    Need(ProjeKoduKontrol(TKodGerekli::Evet, charge.ProjeKodu), noProject + ' ' + Text(2878));
}

void TImportedTransfer::Charge()
{
    const QString group = "İşlem Masrafı ";
    // No amount means no charge, but then an account or ledger code in the row is refused, as the
    // amount was probably forgotten.
    if (row.GelGidTutar <= 0)
        return Need(row.GelGidKorHesKodu.isEmpty() && row.GelGidMuhKodu.isEmpty(),
            Text(370) + ',' + Msg(37, 2886, "an amount is needed beside its codes"));
    const auto payer = ChargeAccount(row.GelGidKorHesKodu, account);
    Need(payer.has_value(), group + Text(2876));
    Need(WhyUnusable(*payer).isEmpty(), group + WhyUnusable(*payer));
    // KarsiKur is empty by now if the counterpart is kept in lira. A row in currency 1 then
    // differs from its type 0, and a payer in lira is refused.
    if (payer->DovizTipi == 0)
        Need(row.DovizTipi == entry.KarsiKur.DovTip,
            Text(import.IslemTipi == dtCariHvl ? 290 : 332) + ' ' + Msg(37, 2892, "is not kept in the row's currency"));
    else {
        Need(row.GelGidDovizTutar > 0, group + Msg(37, 2874, "needs its foreign amount"));
        Need(payer->DovizTipi == row.DovizTipi,
            group + payer->KorHesKodu + ' ' + Msg(-860, "is a bank account in another currency"));
    }
    const QString usual = GetCachedParamQuery(PRM_BANKA_SUBE)->Text("ISMASMUHKODU");
    // A ledger code left empty becomes the usual one from the bank's parameters.
    record.GelGid = {payer->KorHesKodu, 'A', row.GelGidMuhKodu.isEmpty() ? usual : row.GelGidMuhKodu,
        row.GelGidMuhRefKod, row.GelGidProjeKodu, row.GelGidTutar, payer->DovizTipi, row.GelGidDovizTutar};
    LedgerCodes(record.GelGid, group + Msg(37, 2877, "has no valid ledger account"), group, group + Text(261));
}

void TImportedTransfer::Tax()
{
    const QString group = "BSMV ";
    const TMasrafGrubu& charge = record.GelGid;
    TMasrafGrubu& tax = record.Vergi;
    // Account and currency are those of the charge, so Charge must have run before.
    tax = {charge.KorHesKodu, 'A', row.VergiMuhKodu1, row.VergiMuhRefKod1, row.VergiProjeKodu1, row.VergiTutar1,
        charge.DovizTipi, row.VergiDovizTutar1};
    if (tax.Tutar <= 0)
        return;
    Need(tax.DovizTipi == 0 || tax.DovizTutar > 0, group + Msg(37, 2879, "needs its foreign amount"));
    // Unlike the charge, the tax has no usual code to fall back on.
    Need(!tax.MuhKodu.isEmpty() || NeededSession().Company().MhHesEnt != 'E', group + Invalid(119));
    LedgerCodes(
        tax, Msg(37, 2880, "The ledger account of the BSMV is not valid"), group, Msg(37, 2881, "BSMV project"));
    Need(charge.Tutar > 0, Text(370) + ',' + Text(2886));  // a tax without its charge would be dropped unseen
}

void TImportedTransfer::Descriptions()
{
    const QString word = TransferWordOf(import.IslemTipi, account, record.KarsiBankaKodu);
    const THavaleAciklamalari usual = DefaultDescriptions(
        import.IslemTipi, word, account, row.DekontNo, counterpartName);
    // Each text is chosen by itself: a row may bring one and get the usual words for the others.
    record.Aciklama = row.Aciklama.isEmpty() ? usual.Aciklama : row.Aciklama;
    record.KarsiAciklama = row.KarsiAciklama.isEmpty() ? usual.KarsiAciklama : row.KarsiAciklama;
    record.YevAciklama = row.YevAciklama.isEmpty() ? usual.YevAciklama : row.YevAciklama;
}
}

THavaleKaydi TransferOfRow(const TBnkHavaleExcelData& row, const TTransferImport& import)
{
    return TImportedTransfer(row, import).Make();
}
