/*
 * Undoes what a voucher has written: stock, customer and bank movements, ledger postings and at
 * last its own rows. DeleteVoucher runs the whole course, from the lock on the header to the rows
 * themselves, and the steps before the last work from the lines it has read, so those rows must go
 * last. The Remove functions are also used with other conditions when a single line is posted
 * again. Ledger searches go through one provider, which then also takes the notes for lines that
 * were never posted.
 */
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/banking/rules/accounts/taking_back.h"
#include "module/banking/rules/vouchers/voucher_texts.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/posting_key.h"

static CachedRows RunOnVouchers(const QString& statement)
{
    return CachedRows(Database().run(statement.toStdString()));
}

// The statement must name its column KOD.
static QStringList VoucherCodesOf(const QString& statement)
{
    const CachedRows rows = RunOnVouchers(statement);
    QStringList codes;
    for (int i = 0; i < rows.RowCount(); i++)
        codes += rows.Text("KOD", i);
    return codes;
}

void RemoveStockMovements(const SqlPiece& condition)
{
    // One statement does both, because the serials are found by the keys of the movements that it
    // deletes; afterwards those keys could no longer be asked for.
    RunOnVouchers(Sql("With GONE As (Delete From TBLSTHAR Where %1 Returning INCKEYNO)"
                      " Delete From TBLSERITRA Where STRA_INC In (Select INCKEYNO From GONE)",
        condition));
}

void RemoveCustomerMovements(const SqlPiece& condition)
{
    // The customers must be known before the deletion, as they are held first, then their
    // movements, and only then do the rows go. Where nothing matches, no customer is held.
    const QStringList customers = VoucherCodesOf(Sql("Select Distinct CARI_KOD KOD From TBLCAHAR Where %1", condition));
    if (customers.isEmpty())
        return;
    HoldOpenCustomers(customers);
    HoldMovements(condition.text);
    RunOnVouchers(Sql("Delete From TBLCAHAR Where %1", condition));
}

void RemoveBankMovements(const SqlPiece& condition)
{
    const QStringList codes = VoucherCodesOf(
        Sql("Select Distinct KORHESKODU KOD From TBLBNKHESTRA Where %1", condition));
    if (codes.isEmpty())
        return;
    // All accounts are asked before the first row goes, so a locked one refuses the whole removal.
    const TBankaHesaplari accounts(codes);
    for (const QString& code : codes)
        accounts.Unlocked(code);
    RunOnVouchers(Sql("Delete From TBLBNKHESTRA Where %1", condition));
}

static SqlPiece OfVoucher(const QString& series, int number)
{
    // The branch is the session's, not that of a line, since a line may belong to another branch
    // than its voucher.
    return {Sql("SUBE_KODU = %1 And SERI_NO = %2 And DEKONT_NO = %3", NeededSession().Branch(), series, number)};
}

std::optional<bool> LockVoucher(const QString& series, int number)
{
    // The row lock lasts until the caller's transaction ends. MUH 1 gives true, another value
    // false, and a missing header no value at all, so test has_value before the answer itself.
    const CachedRows header = RunOnVouchers(
        Sql("Select MUH From TBLDEKOMAS Where %1 For Update", OfVoucher(series, number)));
    return header.Found() ? std::optional(header.Integer("MUH") == 1) : std::nullopt;
}

// Whatever the letter of a line and the bank integration of today: a movement is the line's by its key and its code.
void RemoveVoucherMovements(const std::vector<TDekotraItem>& lines)
{
    // Lines of kind M have no movement and are passed over. The others that are not stock are
    // looked for among customer and bank movements alike. Without lines nothing happens, and
    // front() is not reached.
    QStringList stock, money;
    for (const TDekotraItem& line : lines)
        if (line.C_M == "S")
            stock += Sql("(%1,%2,%3)", StockBranchOf(line), line.SIRA_NO, line.KOD);
        else if (line.C_M != "M")
            money += Sql("(%1,%2,%3)", BranchOf(line), line.ENTEGREFKEY.trimmed(), line.KOD);
    // The document number of the first line serves for all, which holds only while the lines
    // belong to one voucher.
    if (!stock.isEmpty())
        RemoveStockMovements({Sql("STHAR_FTIRSIP = 'Z' And FISNO = %1 And (SUBE_KODU, SIRA, STOK_KODU) In (Values %2)",
            lines.front().StockDocumentNo(), SqlPiece{stock.join(',')})});
    if (money.isEmpty())
        return;
    RemoveCustomerMovements({Sql("(SUBE_KODU, ENT_REF_KEY, CARI_KOD) In (Values %1)", SqlPiece{money.join(',')})});
    RemoveBankMovements({Sql("(SUBE_KODU, ENTEGREFKEY, KORHESKODU) In (Values %1)", SqlPiece{money.join(',')})});
}

// The voucher's own key finds all its postings at once, those of further projects too. It cannot serve where the lines
// have the keys of another program, or where the series has long numbers, which begin like short ones.
static bool VoucherKeyServes(const std::vector<TDekotraItem>& lines, const QString& key)
{
    // The query runs only when every line's key has passed. The list must not be empty, since the
    // first line gives the series.
    return std::ranges::all_of(lines, [&](const TDekotraItem& line) { return line.ENTEGREFKEY.startsWith(key); })
        && !RunOnVouchers(
            Sql("Select 1 From TBLDEKOMAS Where SERI_NO = %1 And DEKONT_NO >= 10000000 Limit 1", lines.front().SERI_NO))
                .Found();
}

// The ledger finds a posting by its lines in the branch at work, and a voucher may have none there.
bool WithdrawVoucherKey(TBaseARProvider& ledger, const QString& key, int branchOfLine)
{
    // The second search is made only when the first found nothing and the line belongs to another
    // branch. It has to run while the scope object lives, and the answer returned is that of the
    // last search.
    ledger.ProcessOldRecord(key);
    if (!ledger.GetOldRecFound() && branchOfLine != NeededSession().Branch()) {
        const BranchScope there(branchOfLine);
        ledger.ProcessOldRecord(key);
    }
    return ledger.GetOldRecFound();
}

TWithdrawnPostings WithdrawVoucherPostings(const std::vector<TDekotraItem>& lines)
{
    // The list must not be empty: the first line names the voucher.
    const QString key = VoucherKey(lines.front().SERI_NO, lines.front().DEKONT_NO);
    const bool atOnce = VoucherKeyServes(lines, key);
    // Searching by the beginning of a key is allowed only with the voucher's key; with the lines'
    // own keys the match must be exact, or a key could also find longer ones that begin with it.
    TWithdrawnPostings withdrawn{createARProvider({.ExactSearchForEnRefKey = !atOnce}), {}};
    QHash<QString, bool> found;
    for (const TDekotraItem& line : lines) {
        const QString own = atOnce ? key : line.ENTEGREFKEY;
        // Each key is withdrawn once and its result remembered for the lines that share it. With
        // the voucher's key, three lines cost one call and are all posted or all unposted. A line
        // without a key is not searched for and counts as unposted.
        if (!found.contains(own) && !own.isEmpty())
            found[own] = WithdrawVoucherKey(*withdrawn.provider, own, BranchOf(line));
        if (!found.value(own))
            withdrawn.unposted.push_back(line);
    }
    return withdrawn;
}

// The note comes by value, so each line fills its own copy of the common one.
static Enteg_rec DeletionNote(Enteg_rec note, const TDekotraItem& line)
{
    note.EntegrefKey = line.ENTEGREFKEY;
    note.Tarih = note.EvrakTarihi = line.TARIH;
    note.proje_kodu = line.PROJE_KODU;
    note.yedek1 = line.DocumentNo();
    note.Aciklama = OwnVoucherText(TVoucherText::Deleted, line,
        QString("DK:F %1 %2 %3 silindi.").arg(line.SERI_NO, QString::number(line.DEKONT_NO), line.FISNO));
    return note;
}

// A voucher that billed exchange differences: they are open again, and the movements that billed them go.
static void ReleaseExchangeDifferences(const std::vector<TDekotraItem>& lines)
{
    const QString number = lines.front().DocumentNo();
    // The rows returned show whether this voucher had billed any differences; if not, no movements
    // are looked for.
    const CachedRows billed = RunOnVouchers(
        Sql("Update TBLKURFATURASI Set KURFARKIFATIRSNO = NULL Where KURFARKIFATIRSNO = %1 Returning 1", number));
    if (!billed.Found())
        return;
    QStringList customers;
    for (const TDekotraItem& line : lines)
        customers += Sql("(%1,%2)", BranchOf(line), line.KOD);
    RemoveCustomerMovements(
        {Sql("%1 And (SUBE_KODU, CARI_KOD) In (Values %2)", BilledDifferences(number), SqlPiece{customers.join(',')})});
}

// Lines without a header are cleared away too and also count as a voucher, so the result is false
// only when neither was there.
bool DeleteVoucher(const QString& series, int number, const QString& caption)
{
    const bool known = LockVoucher(series, number).has_value();
    // Read after the lock and before anything is removed, as keys, codes and branches of the lines
    // lead to all the rest.
    const std::vector<TDekotraItem> lines = ReadVoucherLines(series, number);
    if (!lines.empty()) {
        RemoveVoucherMovements(lines);
        ReleaseExchangeDifferences(lines);
    }
    if (!lines.empty()) {
        const auto [ledger, unposted] = WithdrawVoucherPostings(lines);
        Enteg_rec note = LedgerNote({}, {});
        note.modulchoice = caption;
        // Only a company with ledger integration gets notes, and only for lines of which the
        // ledger had nothing.
        if (NeededSession().Company().MhHesEnt == 'E')
            for (const TDekotraItem& line : unposted)
                ledger->AddToAccList(DeletionNote(note, line));
        // Called without notes as well, so that the provider that did the withdrawals always
        // finishes its run.
        ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
    }
    Database().runMany(std::vector{Sql("Delete From TBLDEKOTRA Where %1", OfVoucher(series, number)).toStdString(),
        Sql("Delete From TBLDEKOMAS Where %1", OfVoucher(series, number)).toStdString()});
    return known || !lines.empty();
}
