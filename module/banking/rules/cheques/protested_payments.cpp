/*
 * Pays protested cheques and notes out of money collected from customers. Each payment is a row
 * that names both the paper and the collection, and what is unpaid of the one or used of the other
 * is summed from these rows. KarsiliksizOdemeEsle holds the paper, then the collection, checks
 * both remainders and adds the row. Amounts are compared after rounding to the decimals of their
 * currency, and payments in another currency are converted to that of the collection.
 */
#include "module/banking/rules/cheques/protested_payments.h"
#include "module/banking/rules/accounts/daily_rate.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/data/cards/exchange_rates.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

static CachedRows Ask(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

static double InDecimals(long double amount, int currency)
{
    // Currency 0 is the local money and has its own number of decimals.
    return RoundToDecimals(amount, GetNDSVal()[currency ? ndstDovTutar : ndstTutar]);
}

double TKarsiliksizBelge::Kalan() const { return InDecimals((long double)Tutar - Odenen, DovTip); }

// ---- The money

// Weekends have the rate of Friday.
static long double RateOfDay(int currency, const QDateTime& day)
{
    if (currency == 0)
        return 1;
    const double rate = RateOn({.currency = currency, .day = day, .kind = VarsayilanCevrim({})});
    // Converted divides by this result, so a missing rate has to stop here and not pass as 0.
    if (rate <= 0)
        RaiseWarning(Msg(35411, "Currency %1 has no rate on %2.")
                         .arg(Ask(Sql("Select ISIM From KUR Where SIRA = %1", currency)).Text("ISIM"), DateText(day)));
    return rate;
}

static long double Converted(const TKarsiliksizTahsilat& money, int currency, long double amount, const QDateTime& day)
{
    // Converts by way of the local money: 100 at a rate of 30 make 75 in a collection whose
    // currency stands at 40. The collection's own rate is that of its date, whatever day is
    // passed. Equal currencies need no rate at all.
    return currency == money.DovTip ? amount : amount * RateOfDay(currency, day) / RateOfDay(money.DovTip, money.Tarih);
}

double EslesmisTutar(const TKarsiliksizTahsilat& Tahsilat)
{
    // Transfers are found by their number, other collections by their serial number.
    const SqlPiece itsPayments{Tahsilat.BelgeTipi == tkHavale
            ? Sql("TAHSILATBELGETIPI = 3 And TAHSILATBELGENO = %1", Tahsilat.BelgeNo)
            : Sql("TAHSILATBELGETIPI = 4 And TAHSILATBELGESIRANO = %1", Tahsilat.SiraNo)};
    const CachedRows paid = Ask(
        Sql("Select DOVIZTIPI, Sum(BELGETUTAR) TUTAR From CEKSENETTAHESLES Where %1 Group By DOVIZTIPI", itsPayments));
    long double sum = 0;
    // Each currency's sum is converted with the rates of the collection's date, so the result does
    // not change from day to day.
    for (int i = 0; i < paid.RowCount(); i++)
        sum += Converted(Tahsilat, paid.Integer("DOVIZTIPI", i), paid.Float("TUTAR", i), Tahsilat.Tarih);
    return InDecimals(sum, Tahsilat.DovTip);
}

double TahsilattanDusen(const TKarsiliksizTahsilat& Tahsilat, int DovTip, double Odenen)
{
    // The payment's currency is taken at today's rate, unlike in EslesmisTutar.
    return InDecimals(Converted(Tahsilat, DovTip, Odenen, Today()), Tahsilat.DovTip);
}

void EslesmisTutarKontrol(const TKarsiliksizTahsilat& Eski, const TKarsiliksizTahsilat& Yeni)
{
    const bool another = Yeni.CariKod != Eski.CariKod;
    if (!another && Yeni.DovTip == Eski.DovTip && Yeni.Para() >= Eski.Para())
        return;  // other rates alone take nothing back
    // A collection of 500 of which 300 is used may shrink to 300 but not to 299. Moving it to
    // another customer is refused as soon as anything is used.
    if (const double paid = EslesmisTutar(Yeni); paid > 0 && (another || paid > Yeni.Para()))
        RaiseWarning(Msg(35416, "%1 of this collection has paid protested cheques or notes.")
                         .arg(FormatNDSValue(paid, GetNDSVal()[Yeni.DovTip ? ndstDovTutar : ndstTutar])));
}

// As it is stored by now, and held until the transaction ends.
static TKarsiliksizTahsilat HoldMoney(TKarsiliksizTahsilat money)
{
    const int branch = NeededSession().Branch();
    // The lock keeps other sessions from changing or deleting the row until the transaction ends,
    // yet lets foreign key checks pass. TBLTAHSILAT is read with a constant 'A', so the approval
    // test below concerns transfers alone.
    const CachedRows stored = Ask(money.BelgeTipi == tkHavale
            ? Sql("Select TUTAR, DOVIZTIPI DOVTIP, DOVIZTUTAR DOVTUTAR, ONAYTIPI From TBLBNKLOGTRA Where SUBE_KODU = %1"
                  " And REFERANSNO = %2 And TERSREFERANSNO Is Null For No Key Update",
                branch, money.BelgeNo)
            : Sql("Select TUTAR, DOVTIP, DOVTUTAR, 'A' ONAYTIPI From TBLTAHSILAT Where SUBE_KODU = %1 And INCKEYNO = %2"
                  " For No Key Update",
                branch, money.SiraNo));
    if (!stored.Found())
        RaiseWarning(Msg(35415, "The collection was deleted or reversed meanwhile."));
    if (stored.Text("ONAYTIPI") == "I")
        RaiseWarning(Msg(34267, "Transfer %1 still waits for approval.").arg(money.BelgeNo));
    // The stored amounts replace the caller's, which may be outdated by the time the lock is
    // granted.
    money.Tutar = stored.Float("TUTAR");
    money.DovTip = stored.Integer("DOVTIP");
    money.DovTutar = stored.Float("DOVTUTAR");
    return money;
}

// ---- The cheque or note

static QChar LetterOf(int mdl) { return SenetMi(mdl) ? 'S' : 'C'; }

// The lock text is put at the end of the query; an empty one reads without holding the row.
static std::optional<TKarsiliksizBelge> Protested(int mdl, const QString& number, const char* lock)
{
    const CachedRows paper = Ask(Sql("Select TUTAR, DOVTIP, DOVTUT, SC_SONDUR From TBL%1 Where SUBE_KODU = %2"
                                     " And SC_NO = %3 And SC_SONDUR In ('P', 'O')%4",
        SqlPiece{CekSenetTabloAdi(mdl)}, NeededSession().Branch(), number, SqlPiece{lock}));
    if (!paper.Found())
        return {};
    const int currency = paper.Integer("DOVTIP");
    // Whoever paid it, and with whatever money.
    const CachedRows paid = Ask(Sql("Select Sum(BELGETUTAR) TUTAR From CEKSENETTAHESLES Where BELGENO = %1"
                                    " And BELGETIPI = %2",
        number, LetterOf(mdl)));
    const TKarsiliksizBelge found{
        .DovTip = currency, .Tutar = paper.Float(currency ? "DOVTUT" : "TUTAR"), .Odenen = paid.Float("TUTAR")};
    // Status O counts as protested only if the payments recorded here cover the paper. With 1000
    // paid of 1000 it is returned with nothing left; with 400 or nothing paid it was settled in
    // another way.
    if (paper.Text("SC_SONDUR") == "O" && (found.Odenen == 0 || found.Kalan() > 0))
        return {};  // it was collected
    return found;
}

std::optional<TKarsiliksizBelge> KarsiliksizBelgeBul(int mdl, const QString& ScNo) { return Protested(mdl, ScNo, ""); }

bool KarsiliksizBelgeVarMi()
{
    // Looks at papers received from customers, not at own ones, and at status P alone.
    return Ask(QString("Select 1 Where Exists (Select 1 From MCEK Where SC_SONDUR = 'P')"
                       " Or Exists (Select 1 From MSEN Where SC_SONDUR = 'P')"))
        .Found();
}

QString TekKarsiliksizBelge(int mdl, const QString& CariKod)
{
    // Two rows are enough to tell a single paper from several. None or several give an empty text,
    // so nothing is chosen by chance.
    const CachedRows papers = Ask(Sql("Select SC_NO From TBL%1 Where SUBE_KODU = %2 And SC_VERENK = %3"
                                      " And SC_SONDUR = 'P' Limit 2",
        SqlPiece{CekSenetTabloAdi(mdl)}, NeededSession().Branch(), CariKod));
    return papers.RowCount() == 1 ? papers.Text("SC_NO") : QString();
}

bool KarsiliksizOdemeEsle(const TKarsiliksizTahsilat& Tahsilat, int mdl, const QString& ScNo, double Tutar)
{
    db::JoinedTransaction transaction(Database());
    // The paper comes before the money, as where a collection is saved.
    const auto paper = Protested(mdl, ScNo, " For No Key Update");
    if (!paper)
        RaiseWarning(Msg(35414, "%1 is not protested.").arg(ScNo));
    // Rounded once, so that the checks and the stored row use the same amount.
    const double Odenen = InDecimals(Tutar, paper->DovTip);
    const TKarsiliksizTahsilat money = HoldMoney(Tahsilat);
    // Somebody else may have paid with it, or paid it, while this one waited.
    const double unpaid = Protested(mdl, ScNo, "")->Kalan();
    // Summed after the collection is held, so payments committed by others during the wait are
    // included.
    const double left = InDecimals((long double)money.Para() - EslesmisTutar(money), money.DovTip);
    if (Odenen <= 0 || Odenen > unpaid)
        RaiseWarning(Msg(35412, "The payment is more than what is unpaid."));
    // The limit is tested in the collection's currency, the unpaid rest above in that of the
    // paper.
    if (TahsilattanDusen(money, paper->DovTip, Odenen) > left)
        RaiseWarning(Msg(35413, "The payment is more than what is left of the collection."));
    // TAHSILATTUTAR receives what is paid of the paper including this payment: with 1000 in all,
    // 600 unpaid and 200 now, it is 600. BELGETUTAR and DOVIZTUTARI both receive the payment
    // itself.
    Database().run(
        Sql("Insert Into TBLCEKSENETTAHESLES (SUBE_KODU, TAHSILATBELGETIPI, TAHSILATBELGENO, TAHSILATBELGESIRANO,"
            " TAHSILATTUTAR, BELGETIPI, BELGENO, BELGETUTAR, DOVIZTIPI, DOVIZTUTARI, I_YEDEK1, S_YEDEK1, KAYITYAPANKUL,"
            " KAYITTARIHI) Values (%1, %2, %3, %4, %5, %6, %7, %8, %9, %8, %10, %11, %12, Localtimestamp)",
            NeededSession().Branch(), int(money.BelgeTipi), money.BelgeNo, money.SiraNo,
            InDecimals((long double)paper->Tutar - unpaid + Odenen, paper->DovTip), LetterOf(mdl), ScNo, Odenen,
            paper->DovTip, money.DovTip, money.KorHesKodu, NeededSession().State().KorvanUserName.left(12))
            .toStdString());
    transaction.commit();
    // True tells the caller that the paper is now paid in full; no statement here changes its
    // SC_SONDUR.
    return InDecimals((long double)unpaid - Odenen, paper->DovTip) <= 0;
}
