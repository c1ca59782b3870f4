/*
 * Saves, posts and deletes vouchers of the session's branch in joined transactions. Saving runs
 * down a chain: SaveNewVoucher takes a number, SaveVoucherAs stamps and inserts the rows, and
 * DekontEntegreEt reads them back from the database and posts them, so a new voucher and a
 * reposted one take the same path. An exception on the way passes every commit by, which keeps a
 * voucher whole. DekontSil is the exception to raising: it catches and answers a result.
 */
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/banking/rules/vouchers/voucher_ledger.h"
#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/conditions/order_references.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/incoming/links.h"
#include "module/invoice/posting/ledger/provider_factory.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

static TGenelDekont PostingOf(const TDekotraItem& row)
{
    TGenelDekont line;
    line.DekoTra = row;
    line.DekontPrm = GetCachedParamQueryBySQL("DEKOPRM");
    line.MuhaPrm = GetCachedParamQuery(PRM_MUHASEBE);
    line.enrefkey = row.ENTEGREFKEY;
    line.eski_Enref = VoucherKey(row.SERI_NO, row.DEKONT_NO);
    line.Depo_Kodu = row.DEPO_KODU;
    line.stopaj_deger = row.YEDEK4;
    line.stopaj_heskod = line.DekontPrm->Text("ST_KOD");
    line.ssdf_deger = row.YEDEK5;
    line.ssdf_heskod = line.DekontPrm->Text("SF_KOD");
    line.ydtip = row.DOVTIP;
    // The rate is local amount over foreign amount: TUTAR 3250 with DOVTUT 100 gives 32.5. A line
    // without a currency, or with a foreign amount of zero or less, gets 0, which also avoids the
    // division by zero.
    line.ydkur = row.DOVTIP != 0 && row.DOVTUT > 0 ? row.TUTAR / row.DOVTUT : 0;
    // Without an order the two SipTipi and SipIadeMi fields keep their defaults, and the lookup is
    // spared.
    if (!NamesOrder(row))
        return line;
    // The side of the line picks the letter to look up: B_A "A" asks with G, any other value with
    // C. An order that is not found is no error.
    if (const auto order = OrderExistsAnyKind(
            {row.RAPOR_KODU2.trimmed(), row.KOD, QChar(row.B_A == "A" ? 'G' : 'C')})) {
        line.SipTipi = order->Kind;
        line.SipIadeMi = order->OtherKind;
    }
    return line;
}

static std::vector<TGenelDekont> PostingsOf(const std::vector<TDekotraItem>& rows, const TPrepareVoucherLine& prepare)
{
    std::vector<TGenelDekont> lines;
    std::ranges::transform(rows, std::back_inserter(lines), PostingOf);
    // Built from the complete list, so the lines must all be converted before the first is asked
    // about.
    const TVoucherCards cards(lines);
    for (TGenelDekont& line : lines) {
        line.ReferansVar = cards.NeedsReference(line.DekoTra);
        // Called last, so the caller's function sees a filled line, ReferansVar included, and may
        // overrule it. An empty function is skipped.
        if (prepare)
            prepare(line);
    }
    return lines;
}

TFisNo DekontEntegreEt(const QString& series, int number, const TPrepareVoucherLine& prepare)
{
    db::JoinedTransaction whole(Database());
    // Taken before the lines are read, so that they are read under the lock. The answer has three
    // states: no voucher, not yet posted, posted.
    const std::optional<bool> posted = LockVoucher(series, number);
    const std::vector<TDekotraItem> rows = ReadVoucherLines(series, number);
    if (!posted || rows.empty())
        RaiseWarning(Msg(34700, "There is no such voucher"));
    // Built before the old movements and postings go, so a prepare function that raises does so
    // before anything is removed.
    std::vector<TGenelDekont> lines = PostingsOf(rows, prepare);
    if (*posted)
        RemoveVoucherMovements(rows);
    // A reposting goes on with the provider that withdrew the old postings; only a first posting
    // creates one.
    const auto ledger = *posted ? WithdrawVoucherPostings(rows).provider : createARProvider();
    for (TGenelDekont& line : lines)
        line.YeniKayitTipi = !*posted;
    SaveVoucherLines(lines, *ledger);
    ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
    Database().run(Sql("Update TBLDEKOMAS Set MUH = 1, DEGISTI = 0 Where SUBE_KODU = %1 And SERI_NO = %2 And "
                       "DEKONT_NO = %3",
        NeededSession().Branch(), series, number)
                       .toStdString());
    whole.commit();
    // Read only after ProcessNewRecord, since the provider holds the year, month and number of the
    // ledger's voucher.
    return {ledger->FPrintYilKodu, ledger->FPrintAyKodu, ledger->GetFisNo()};
}

int SaveNewVoucher(const QString& series, std::vector<TDekotraItem> lines, const TPrepareVoucherLine& prepare)
{
    db::JoinedTransaction whole(Database());
    // Taken inside the transaction that also stores the voucher, so number and voucher are
    // committed together.
    const int number = DekontNoArttir(series);
    SaveVoucherAs(series, number, std::move(lines), prepare);
    whole.commit();
    return number;
}

TFisNo SaveVoucherAs(
    const QString& series, int number, std::vector<TDekotraItem> lines, const TPrepareVoucherLine& prepare)
{
    db::JoinedTransaction whole(Database());
    // Places count from 1 in the order given: three lines get 1, 2 and 3. The key comes last
    // because it is made from the line, which must already carry its series, number and place.
    for (int place = 1; TDekotraItem & line : lines) {
        line.SERI_NO = series;
        line.DEKONT_NO = number;
        line.SIRA_NO = place++;
        line.ENTEGREFKEY = VoucherLineKey(line, line.SIRA_NO);
    }
    Database().run(Sql("Insert Into DEKOMAS (SUBE_KODU, SERI_NO, DEKONT_NO) Values (%1, %2, %3)",
        NeededSession().Branch(), series, number)
                       .toStdString());
    InsertVoucherLines(lines);
    // Needs the rows inserted above, as it reads them from the database. An empty list of lines
    // therefore ends in its warning, and nothing is committed.
    const TFisNo posted = DekontEntegreEt(series, number, prepare);
    whole.commit();
    return posted;
}

static void DeleteExportExpenses(const QString& series, int number)
{
    const int branch = NeededSession().Branch();
    // The two tables spell their key columns differently: SERI_NO and DEKONT_NO in the first,
    // SERINO and DEKONTNO in the second.
    Database().runMany(std::vector{
        Sql("Delete From IHRMASRAFDEKONT Where SUBE_KODU = %1 And SERI_NO = %2 And DEKONT_NO = %3", branch, series,
            number)
            .toStdString(),
        Sql("Delete From IHRMASRAFDAGITIMDETAY Where SUBE_KODU = %1 And SERINO = %2 And DEKONTNO = %3", branch, series,
            number)
            .toStdString()});
}

TDeletedReceiptResult DekontSil(
    const QString& series, const QString& number, const QString& caption, bool withExportExpenses)
{
    const QString name = series + '/' + number;
    try {
        db::JoinedTransaction whole(Database());
        WriteInternalLog("Dekont", "Dekont silme işlemi başladı.Seri:" + series + " Dek.No:" + number);
        UnlinkIncomingEInvoiceFromVoucher(series, number, true);  // first: the ledger is locked last
        // The warning raised here is caught below and becomes the text of the failed result.
        if (!DeleteVoucher(series, LocalStrToInt(number), caption))
            RaiseWarning(Msg(34700, "There is no such voucher"));
        if (withExportExpenses)
            DeleteExportExpenses(series, LocalStrToInt(number));
        whole.commit();
    } catch (const std::exception& error) {
        // The transaction was declared inside the try block, so it has already ended when this
        // entry is written.
        WriteInternalLog("Dekont", "Dekont silme işlemi başarısız. Seri:" + series + " Dek. No:" + number);
        return {false, name + " dekontu silinemedi. " + QString::fromUtf8(error.what()), series, number};
    }
    WriteInternalLog("Dekont", "Dekont silme işlemi bitti. Seri:" + series + " Dek. No:" + number);
    return {true, name + " dekontu silindi.", series, number};
}
