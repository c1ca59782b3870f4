#include "module/edoc/engine/booking/booking.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/data/cards/exchange_rates.h"
#include "module/edoc/engine/booking/reduced_vat.h"
#include "module/edoc/engine/booking/voucher_checks.h"
#include "module/edoc/engine/incoming/links.h"
#include "module/edoc/engine/incoming/unbooked.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/posting/ledger/printed_voucher.h"
#include "module/ui/services/after_commit.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include "platform/database/joined_transaction.h"

static void CheckVoucher(const TEFaturaDekont& voucher)
{
    if (voucher.Lines.empty())
        RaiseWarning(Msg(4602, "Every line needs an account code"));
    if (const Verdict right = CheckDateLockForDate({11, 2}, poRecord, voucher.Lines[0].TARIH); !right)
        RaiseWarning(right.reason);
    long double balance = 0;
    for (const TFaturaDekoTraItem& line : voucher.Lines)
        balance += line.Signed(line.TUTAR);
    if (RoundToDecimals(balance, GetNDSVal({11, 2})[ndstTutar]) != 0)
        RaiseWarning(Msg(31720, "Debit and credit of the voucher differ"));
}

static void IhrMasrafDekontKaydet(
    const TIhrMasrafDekont& expense, const QString& customer, const TFaturaDekoTraItem& line)
{
    const bool foreign = line.DOVTIP != 0;
    edoc::Block rows("ihrmasrafdekont");
    rows.Add({{"sube_kodu", NeededSession().Branch()}, {"seri_no", line.SERI_NO}, {"dekont_no", line.DEKONT_NO},
        {"cari_kodu", customer}, {"masrafkod", expense.MASRAFKOD}, {"tarih", line.TARIH}, {"vade_tarihi", line.TARIH},
        {"dov_tip", line.DOVTIP}, {"dov_tut", foreign ? line.DOVTUT : 0.0}, {"tutar", line.TUTAR}, {"kdv", 0},
        {"fatirsno", line.FISNO}, {"exportrefno", expense.EXPORTREFNO}, {"aciklama", line.ACIKLAMA1},
        {"bformcari_kodu", line.BFORMCARI_KODU}, {"proje_kodu", line.PROJE_KODU}, {"referans", line.REFERANS},
        {"belge_tipi", line.BELGE_TIPI}, {"c_yedek1", Msg(11, 123, "Ledger")}, {"i_yedek1", line.INDKDV == "E" ? 1 : 0},
        {"c_yedek2", line.YEDEK1 == "H" ? "H" : "E"}});
    rows.Insert();
}

// What the table holds of each line beside what the user entered.
static void PrepareLines(TEFaturaDekont& voucher, int number)
{
    for (int place = 1; TFaturaDekoTraItem & line : voucher.Lines) {
        line.SERI_NO = voucher.SERI_NO;
        line.DEKONT_NO = number;
        line.SIRA_NO = place++;
        line.VALORTRH = line.TARIH;
        line.BELGE_TIPI = "Fatura";
        line.YEDEK9 = NeededSession().Branch();
        line.CMISLENECEK = NeededSession().Company().MhHesEnt;
        if (line.DOVTL == "D" && !line.DOVTIP)
            line.DOVTIP = voucher.DovizTipi;
        if (line.YEDEK1.isEmpty())
            line.YEDEK1 = "H";
        if (line.INDKDV.isEmpty())
            line.INDKDV = "H";
    }
}

// A supplier whose account is kept in another currency than his invoice is owed what it is worth there.
static void TakeCurrencyOfAccounts(TEFaturaDekont& voucher)
{
    for (TFaturaDekoTraItem& line : voucher.Lines) {
        if (KindOf(line) != TVoucherLineKind::Customer)
            continue;
        const int own = edoc::Read("select doviz_tipi from casabit where cari_kod = $1 and dovizlimi = 'E'", {line.KOD})
                            .Integer("doviz_tipi");
        if (own <= 0 || own == 99 || own == line.DOVTIP)  // 99: in any
            continue;
        const double rate = RateOn({.currency = own, .day = line.TARIH, .customer = line.KOD});
        if (rate <= 0)
            RaiseWarning(Msg(31723, "The account %1 is kept in %2, which has no exchange rate")
                             .arg(line.KOD, CurrencyNameOf(own)));
        line.DOVTL = "D";
        line.DOVTIP = own;
        line.DOVTUT = RoundToDecimals(line.TUTAR / rate, GetNDSVal({11, 2})[ndstDovTutar]);
    }
}

// Branches number their vouchers alike, so an equal number does not tell that it is this one.
static void TakeEInvoice(const TEFaturaDekont& voucher)
{
    const CachedRows invoice = edoc::Read(
        "select fatirs_no from tblefatura where inckeyno = $1 for update", {voucher.EFaturaKey});
    if (const QString document = invoice.Text("fatirs_no"); !document.isEmpty())
        RaiseWarning(Msg(31722, "The e-invoice stands for a document already") + ' ' + document);
    NeedUnbooked({.key = voucher.EFaturaKey, .customer = voucher.CARI_KODU});
}

// The e-invoice comes before the ledger, as in the deletion of a voucher.
static void SaveLinked(TEFaturaDekont& voucher)
{
    const int proposed = GetSonrakiDekontNo(voucher.SERI_NO);
    db::JoinedTransaction whole(Database());
    const int number = DekontNoAyarla(voucher.SERI_NO, proposed);
    PrepareLines(voucher, number);
    TakeCurrencyOfAccounts(voucher);
    TakeEInvoice(voucher);
    LinkIncomingEInvoiceToVoucher(
        voucher.SERI_NO, QString::number(number), voucher.CARI_KODU, voucher.EFaturaKey, false);
    const TFisNo posted = SaveVoucherAs(voucher.SERI_NO, number, {voucher.Lines.begin(), voucher.Lines.end()});
    if (voucher.Expense)
        IhrMasrafDekontKaydet(*voucher.Expense, voucher.CARI_KODU, voucher.Lines.at(voucher.Expense->Line));
    AfterCommit([lines = voucher.Lines] { IndKdvDekontKaydi(lines); });
    if (!posted.No.isEmpty() && CanPrintVouchers())
        AfterCommit([posted] { PrintIntegrationVoucher(posted); });
    whole.commit();
}

int DekontKaydet(TEFaturaDekont voucher)
{
    CheckVoucher(voucher);
    CompleteVoucherLines(voucher.Lines);
    try {
        SaveLinked(voucher);
    } catch (const EKorDataBaseError& error) {
        RaiseWarning(
            Msg(11, 202, "The voucher could not be saved") + "\r\n( " + QString::fromUtf8(error.what()) + " )");
    }
    return voucher.Lines[0].DEKONT_NO;
}
