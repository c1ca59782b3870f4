/*
 * Makes reference numbers for the bank log and cancels recorded bank deeds. A reference number is
 * a series, the text before its first digit, followed by digits up to a fixed length.
 * BankaIslemIptal drives the cancelling in one transaction: movements, log and expense records,
 * loan plan, card instalments, transfer vouchers and finally the ledger. The helpers find their
 * rows by the posting key or the reference numbers in TBankaIslemi, and those that write SQL here
 * send it through RunLogged.
 */
#include "module/banking/rules/accounts/bank_log.h"
#include "module/banking/rules/accounts/bank_movement.h"
#include "module/banking/rules/accounts/taking_back.h"
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

// ---- Reference numbers

static bool IsPlainDigit(QChar c) { return c >= '0' && c <= '9'; }

QString RefNoOnEki(const QString& RefNo)
{
    // Without any digit the search ends at the end, and the whole text is the series.
    return RefNo.left(std::ranges::find_if(RefNo, IsPlainDigit) - RefNo.begin());
}

// Fills zeros between series and number: at a length of 15, AB12 becomes AB, eleven zeros and 12.
QString TamRefNo(const QString& RefNo)
{
    const QString series = RefNoOnEki(RefNo);
    return series + PadLeftChar(RefNo.mid(series.size()), RefNoUzunlugu - int(series.size()), '0');
}

// Counts up the digits at the end, not those after the series: A1B09 becomes A1B10. The old width
// is kept by zeros, and a text that ends in no digit comes back unchanged.
QString RefNoArttir(const QString& RefNo)
{
    qsizetype first = RefNo.size();
    while (first > 0 && IsPlainDigit(RefNo[first - 1]))
        first--;
    const QString digits = RefNo.mid(first);
    if (digits.isEmpty())
        return RefNo;
    return RefNo.left(first) + PadLeftChar(QString::number(digits.toULongLong() + 1), int(digits.size()), '0');
}

QString SonrakiBankaLogRefNo(const QString& OnEk, const QString& Veritabani)
{
    if (OnEk.size() > RefNoUzunlugu)
        RaiseWarning(Msg(37, 776, "A reference number has at most") + " 15 " + Msg(37, 777, "characters"));
    // The bounds enclose one series: for AB they are AB followed by zeros and AB followed by
    // nines. Digits within OnEk are dropped, so AB12 searches the same range as AB.
    const QString lowest = RefNoOnEki(OnEk).leftJustified(RefNoUzunlugu, '0');
    const QString highest = RefNoOnEki(OnEk).leftJustified(RefNoUzunlugu, '9');
    TXQuery q;
    if (!Veritabani.isEmpty())
        q.SwitchMultiLogin(Veritabani);
    q.RecSQL(
        Sql("Select Max(REFERANSNO) From TBLBNKLOGTRA Where REFERANSNO >= %1 And REFERANSNO <= %2", lowest, highest));
    const QString last = q.Fields(0).AsString();
    // A series without records starts from the lower bound, so its first number ends in 1, not 0.
    return RefNoArttir(last.isEmpty() ? lowest : PadLeftChar(last, RefNoUzunlugu, '0'));
}

// ---- Cancelling

static void RunLogged(const QString& statement)
{
    TXQuery q;
    q.SetLog(true);
    q.Execute(statement);
}

void ReleaseMatchedMovements(const QString& EntegrefKey)
{
    // Clears the very column it searches by, so the key finds these rows only once.
    RunLogged(Sql("Update BNKHESTRA Set YEDEK1 = NULL, YEDEK16 = NULL Where YEDEK16 = %1", EntegrefKey));
}

static void DeleteMovementsOf(const TBankaIslemi& deed)
{
    TBankaHareketRecord bank;
    bank.ENTEGREFKEY = deed.EntegrefKey;
    bank.YEDEK3 = deed.Yedek3;
    BankaHareketSil(bank);
    // Only a deed of several lines has matched movements to set free; they are kept and merely
    // lose their mark.
    if (deed.CokluSatir)
        ReleaseMatchedMovements(deed.EntegrefKey);
    DeleteCustomerMovements(deed.EntegrefKey, false);
}

static void WithdrawPostingsOf(const TBankaIslemi& deed)
{
    const QString note = deed.Baslik + ' ' + Msg(37, 1963, "record was cancelled") + deed.ReferansNo;
    // The last argument is 1 for a deed without TersReferansNo and 2 for one that has it.
    WithdrawLedgerPosting(deed.EntegrefKey, LedgerNote(Today(), note), deed.TersReferansNo.isEmpty() ? 1 : 2);
}

static void DeleteRecordsOf(const TBankaIslemi& deed)
{
    RunLogged(Sql("Delete From TBLBNKLOGTRA Where TERSREFERANSNO = %1", deed.ReferansNo));
    RunLogged(Sql("Delete From BNKMSRF Where REFERANSNO = %1", deed.TersReferansNo));
    // With LogKoru the deed's own log and expense rows stay; only those tied to it through the
    // reverse reference are gone by now.
    if (deed.LogKoru)
        return;
    RunLogged(Sql("Delete From TBLBNKLOGTRA Where REFERANSNO = %1", deed.ReferansNo));
    RunLogged(Sql("Delete From BNKMSRF Where REFERANSNO = %1", deed.ReferansNo));
}

static void ResetLoanPlan(const TBankaIslemi& deed)
{
    // Before interest was processed the whole plan goes, found by the deed's own reference.
    // Afterwards only one instalment is reopened: with SiraNo 3, row 3 of the plan under
    // HesAcReferansNo. If either of these is missing, nothing changes.
    if (!deed.FaizIslendi)
        BankaOdemePlaniSil(deed.ReferansNo);
    else if (deed.SiraNo > 0 && !deed.HesAcReferansNo.isEmpty())
        RunLogged(Sql("Update BNKODEPLAN Set FAIZISLENMIS = 'H' Where HESACREFERANSNO = %1 And SIRANO = %2",
            deed.HesAcReferansNo, deed.SiraNo));
}

// Instalments of a company card that it paid are open again, and so are their bank movements.
static void ReopenCardInstalments(const QString& reference)
{
    RunLogged(Sql("Update KARTODEMETRA Set ODENDI = 'H', C_YEDEK1 = 'H', FAIZTUTAR = 0, ODENENTUTAR = 0"
                  " Where V_YEDEK1 = %1",
        reference));
    // Finds the instalments by V_YEDEK1 again, so the update above must leave that column alone.
    RunLogged(Sql(
        "Update BNKHESTRA Set YEDEK1 = NULL Where INCKEYNO In (Select I_YEDEK1 From KARTODEMETRA Where V_YEDEK1 = %1)",
        reference));
}

static void DeleteVouchersOf(const QString& reference)
{
    TXQuery vouchers;
    if (!vouchers.RecSQL(Sql("Select SERI_NO, DEKONT_NO From BNKMUHVIRMAN Where REFERANSNO = %1", reference)))
        return;
    for (; !vouchers.Eof(); vouchers.Next())
        BankaMuhVirmanDekontSil(vouchers.Fields(0).AsString(), vouchers.Fields(1).AsInteger());
    // Comes after the loop, as these rows are what names the vouchers to delete.
    RunLogged(Sql("Delete From BNKMUHVIRMAN Where REFERANSNO = %1", reference));
}

QString BankaIslemIptal(const TBankaIslemi& Islem)
{
    // Raised before the transaction opens, because movements and ledger postings are found by this
    // key.
    if (Islem.EntegrefKey.isEmpty())
        RaiseWarning(Msg(37, 1961, "The record has no posting key") + "\r\n" + Msg(37, 1962, "It cannot be cancelled"));
    db::JoinedTransaction transaction(Database());
    DeleteMovementsOf(Islem);
    DeleteRecordsOf(Islem);
    // Deeds without a payment plan skip this step, while the two after it run for every deed and
    // simply find no rows where none belong to it.
    if (Islem.OdemePlani)
        ResetLoanPlan(Islem);
    ReopenCardInstalments(Islem.ReferansNo);
    DeleteVouchersOf(Islem.ReferansNo);
    if (!Islem.LogKoru)  // last: a voucher may be shared, and is locked after all else
        WithdrawPostingsOf(Islem);
    transaction.commit();
    return Msg(37, 1965, "The record was cancelled");
}

void BankaOdemePlaniSil(const QString& HesAcReferansNo)
{
    RunLogged(Sql("Delete From BNKODEPLAN Where HESACREFERANSNO = %1", HesAcReferansNo));
}

// The answer of DeleteVoucher is dropped, so a voucher that it does not find does not stop the
// cancelling.
void BankaMuhVirmanDekontSil(const QString& SeriNo, int DekontNo) { DeleteVoucher(SeriNo, DekontNo, {}); }
