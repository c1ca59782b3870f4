/*
 * Checks the codes typed into a transfer against their tables and fills in the values that follow
 * from the typed ones. The checks share one rule for empty codes, and the account lookups share
 * CurrentAccount, which limits them to three kinds of account. CompleteTransfer comes last: it
 * sets side and kind, settles the charges, and converts the amount where the counterpart has
 * another currency.
 */
#include "module/banking/engine/transfers/transfer_entry.h"
#include "module/core/accounting/account_codes.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

// ---- Codes

static bool CodeMayStay(TKodGerekli needed, const QString& code, const char* statement)
{
    // An empty code is decided without a query; a filled one has to be found even where the field
    // is optional.
    return code.isEmpty() ? needed == TKodGerekli::Hayir : TXQuery().RecSQL(Sql(statement, code));
}

bool MuhRefKodKontrol(TKodGerekli Gerekli, const QString& Kod)
{
    return CodeMayStay(Gerekli, Kod, "Select GRUP_KOD From MUHAREF Where GRUP_KOD = %1");
}

bool ProjeKoduKontrol(TKodGerekli Gerekli, const QString& Kod)
{
    // Without projects the code isn't looked at, so an unknown one passes too.
    return NeededSession().State().ProjeUygulamasiVar != 'E'
        || CodeMayStay(Gerekli, Kod, "Select PROJE_KODU From PROJE Where TUR = 'M' And PROJE_KODU = %1");
}

static const TSpecialParam transferWithoutSalesperson{
    "BANKA", "HAVALEEFT_PLASIYERBOSGECILSIN", 44017, "Bank transfers are saved without a salesperson, too."};

bool PlasiyerKoduKontrol(TKodGerekli Gerekli, const QString& Kod)
{
    // The setting lets an empty code through even when the caller demands one; a filled code is
    // still looked up.
    return NeededSession().Company().PlasiyerVar != 'E' || (Kod.isEmpty() && transferWithoutSalesperson.IsOn())
        || CodeMayStay(Gerekli, Kod, "Select PLASIYER_KODU From CARIPLASIYER Where PLASIYER_KODU = %1");
}

std::optional<TMuhHesapBilgi> GetMuhHesapBilgi(TKodGerekli Gerekli, const QString& Kod)
{
    // An empty value here means accepted without an account, unlike the empty optional below,
    // which means refused.
    if (NeededSession().Company().MhHesEnt != 'E' || (Kod.isEmpty() && Gerekli == TKodGerekli::Hayir))
        return TMuhHesapBilgi();
    QString code = Kod;
    TXQuery q;
    // FormatAccountCode works on the copy, and the query and the result both use that copy instead
    // of the typed text.
    if (code.isEmpty() || !FormatAccountCode(code)
        || !q.RecSQL(Sql("Select HS_ADI, HS_BLKZ From MUPLAN Where AGM = 'M' And HESAP_KODU = %1", code)))
        return {};
    return TMuhHesapBilgi{code, q.Fields(0).AsString(), NeedsLedgerReference(q.Fields(1).AsString())};
}

std::optional<TBankaSubeIsmi> GetTCMBBankaSubeIsmi(const QString& BankaKodu, const QString& SubeKodu)
{
    TXQuery q;
    if (BankaKodu.isEmpty() || SubeKodu.isEmpty()
        || !q.RecSQL(Sql("Select BANKAADI, SUBEADI From TCMBSUBESABITOTR Where BANKAKODU = %1 And SUBEKODU = %2",
            BankaKodu, SubeKodu)))
        return {};
    return TBankaSubeIsmi{q.Fields(0).AsString(), q.Fields(1).AsString()};
}

// ---- Bank accounts

static std::optional<TBankaHesabi> CurrentAccount(const QString& code)
{
    const auto account = ReadBankAccount(code);
    // An unknown code becomes kind -1, which matches none of the accepted kinds.
    const int kind = account ? account->HesapTipi : -1;
    return kind == dtVadesiz || kind == dtKrediKart || kind == dtRotatif ? account : std::nullopt;
}

std::optional<TBankaHesabi> CounterAccount(const QString& Kod, const TBankaHesabi& Hesap, int IslemTipi)
{
    const auto account = CurrentAccount(Kod);
    if (!account || Kod == Hesap.KorHesKodu)
        return {};
    const bool otherBank = account->TcmbBankaKodu != Hesap.TcmbBankaKodu;
    // Both sides of the comparison are yes or no: a dtBankaHvl needs differing bank codes, any
    // other kind equal ones.
    return otherBank == (IslemTipi == dtBankaHvl) ? account : std::nullopt;
}

QString WhyNoCounterpart(const QString& Kod, const TBankaHesabi& Hesap, int IslemTipi)
{
    // The tests run through the reasons for which CounterAccount answers nothing, so the bank is
    // the one left at the end. Called for an account that does fit, it would still return that
    // last text.
    if (Kod == Hesap.KorHesKodu)
        return Msg(34079, "%1 is the transfer's own account.").arg(Kod);
    if (!CurrentAccount(Kod))
        return Msg(30170, "%1 is not defined.").arg(Kod);
    return IslemTipi == dtBankaHvl ? Msg(34077, "%1 is at the same bank. Use: %2").arg(Kod, TransferTitle(dtVirman))
                                   : Msg(34078, "%1 is at another bank. Use: %2").arg(Kod, TransferTitle(dtBankaHvl));
}

std::optional<TBankaHesabi> ChargeAccount(const QString& Kod, const TBankaHesabi& Hesap)
{
    const auto account = CurrentAccount(Kod);
    // The own account isn't excluded: it passes like another one if it belongs to the session's
    // branch.
    const bool fits = account && account->Sube == NeededSession().Branch()
        && account->TcmbBankaKodu == Hesap.TcmbBankaKodu && account->TcmbSubeKodu == Hesap.TcmbSubeKodu;
    return fits ? account : std::nullopt;
}

QString WhyUnusable(const TBankaHesabi& Hesap)
{
    if (Hesap.Kilitli)
        return Hesap.KorHesKodu + ' ' + Msg(-1372, "is a locked bank account");
    if (Hesap.FaizTanimsiz && Hesap.HesapTipi != dtVadeli)
        return Hesap.KorHesKodu + ' ' + Msg(-859, "is a bank account without interest terms");
    return {};
}

// ---- Amounts

static long double BsmvOran() { return BankaGenelParametreleri()->Float("BSMVORAN"); }

// The rate is a percentage: a charge of 200 at a rate of 5 gives 200 * 5 / 100 = 10.
double BsmvTutari(double Masraf, int Ondalik) { return RoundToDecimals(Masraf * BsmvOran() / 100, Ondalik); }

double BsmvDovizTutari(double DovizMasraf)
{
    const double cents = RoundToDecimals(DovizMasraf * BsmvOran(), 8);  // without the noise that would decide a half
    // Amount times percentage is already in cents. At a rate of 5, 10.10 gives 50.5 and rounds to
    // 50, so 0.50; 10.30 gives 51.5 and rounds to 52, so 0.52.
    return std::nearbyint(cents) / 100;
}

static void CompleteCharges(THavaleKaydi& r)
{
    // Without a charge there is no tax either, so both are emptied together, whatever tax was
    // typed.
    if (r.GelGid.Tutar <= 0)
        r.GelGid = r.Vergi = {};
    else
        r.GelGid.BA = 'A';

    // The tax is paid with the charge, from its account.
    if (r.Vergi.Tutar <= 0)
        r.Vergi = {};
    else {
        r.Vergi.BA = 'A';
        r.Vergi.KorHesKodu = r.GelGid.KorHesKodu;
        r.Vergi.DovizTipi = r.GelGid.DovizTipi;
    }

    // Only a customer transfer keeps these costs, and they take the side of the transfer, not the
    // paying side that the other two get.
    if (r.DigMas.Tutar <= 0 || r.IslemTipi != dtCariHvl)
        r.DigMas = {};
    else
        r.DigMas.BA = r.BA;

    for (TMasrafGrubu* charge : {&r.GelGid, &r.Vergi, &r.DigMas})
        if (charge->DovizTipi <= 0)
            charge->DovizTutar = 0;
}

// The counterpart is in another currency than the own account. Its amount keeps two decimals more than are shown.
static bool ConvertForCounterpart(THavaleKaydi& r, const THavaleGirisi& entry)
{
    const TNDSVal decimals = GetNDSVal();
    if (r.IslemTipi != dtCariHvl && r.DovizTipi == 0
        && r.DovizTutar > 0) {  // what the other own account gets was typed
        r.KarsiDovizTutar = r.DovizTutar;
        // The two typed amounts win over the rate. With 1000 against 30 at a rate of 33, the
        // product 990 differs from 1000, so the rate becomes 33.33.... A rate that agrees after
        // rounding stays as it was.
        if (RoundToDecimals((long double)r.DovizTutar * r.Kur, decimals[ndstTutar]) != r.Tutar)
            r.Kur = r.Tutar / r.DovizTutar;
        return true;
    }
    long double rate = entry.KarsiKur.Kur;
    if (entry.Degissin == ddsKur && r.DovizTipi == 0) {  // only then is the typed foreign amount the counterpart's
        // Guards the division below; the caller hands this false on to its own caller.
        if (r.DovizTutar <= 0)
            return false;
        rate = (long double)r.Tutar / r.DovizTutar;
    }
    // With 1000 at a rate of 30 and two decimals shown, this keeps 33.3333. If the foreign amount
    // gives way, the unrounded quotient replaces it; if the local amount does, it is recomputed
    // from the rounded 33.3333.
    r.KarsiDovizTutar = RoundToDecimals(r.Tutar / rate, decimals[ndstDovTutar] + 2);
    if (entry.Degissin == ddsDovTutar)
        r.KarsiDovizTutar = double(r.Tutar / rate);
    else if (entry.Degissin == ddsTutar)
        r.Tutar = RoundToDecimals(r.KarsiDovizTutar * rate, decimals[ndstTutar]);
    return true;
}

bool CompleteTransfer(THavaleKaydi& Kayit, const TBankaHesabi& Hesap, const THavaleGirisi& Giris)
{
    Kayit.KorHesKodu = Hesap.KorHesKodu;
    Kayit.DovizTipi = Hesap.DovizTipi;
    // The counterpart's rate goes first; that of the own account counts only when the other isn't
    // known.
    Kayit.Kur = Giris.KarsiKur.Known() ? Giris.KarsiKur.Kur : Giris.HesapKuru.Kur;
    Kayit.BA = Giris.Gelen ? 'B' : 'A';
    Kayit.IslemTipi = Giris.IslemTipi;
    Kayit.YerTipi = Giris.IslemTipi == dtCariHvl ? dtCari : dtBanka;
    Kayit.TersKayit = false;
    // Needs IslemTipi and BA from the lines above: they decide whether the other costs stay, and
    // on which side.
    CompleteCharges(Kayit);

    const bool foreign = Giris.KarsiKur.Known();
    if (!foreign && Kayit.DovizTipi <= 0)
        Kayit.DovizTutar = 0;  // the counterpart was another one before
    Kayit.KarsiDovizTipi = foreign ? Giris.KarsiKur.DovTip : 0;
    Kayit.KarsiDovizTutar = foreign ? Kayit.DovizTutar : 0;
    // In the same currency the foreign amount copied above already fits both sides, so nothing is
    // converted.
    return !foreign || Kayit.KarsiDovizTipi == Kayit.DovizTipi || ConvertForCounterpart(Kayit, Giris);
}
