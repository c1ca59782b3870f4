/*
 * Reads the accounts behind all codes of a voucher in advance, so that the ledger lines are built
 * without a query for each. The constructor collects the codes by kind of line and fills one
 * lookup for each kind, together with the accounts that want a reference code. The other methods
 * only look things up: those that return an account raise a warning when it is missing, while
 * NeedsReference just answers no.
 */
#include "module/banking/rules/vouchers/voucher_cards.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "platform/base/errors.h"

// Each code comes once, in the order of its first line.
QStringList VoucherCodes(std::span<const TGenelDekont> lines, TVoucherLineKind kind)
{
    QStringList codes;
    for (const TGenelDekont& line : lines)
        if (KindOf(line.DekoTra) == kind)
            codes += line.DekoTra.KOD;
    codes.removeDuplicates();
    return codes;
}

// The blocks of the chart whose accounts want a reference code.
static QStringList ReferencedBlocks(const CachedRows& ledger)
{
    // With REF off the list stays empty.
    QStringList blocks;
    if (ledger.IsOn("REF"))
        for (const char* name : {"CREF1", "CREF2", "CREF3", "CREF4", "CREF5"})
            blocks += ledger.Text(name);
    return blocks;
}

TVoucherCards::TVoucherCards(std::span<const TGenelDekont> lines)
{
    // The first line is needed below for its MuhaPrm, which speaks for all lines. Without lines
    // the lookups stay empty and the record is not initialised.
    if (lines.empty())
        return;
    InitPostingRecord(empty);
    customers = CariHesapKodlari(VoucherCodes(lines, TVoucherLineKind::Customer));
    const auto accounts = TBankaHesaplari::Question(VoucherCodes(lines, TVoucherLineKind::Bank));
    // The answers come back in the order of the statements: banks, stock, chart.
    auto read = Database().runMany(std::vector<db::Bound>{accounts.Statement,
        {Sql("Select STOK_KODU, ALIS_HESABI, SATIS_HESABI From STSABIT S Join STMUHDETAY D"
             " On D.SUBE_KODU = %1 And D.MUH_DETAYKOD = S.MUH_DETAYKODU Where STOK_KODU In %2",
            NeededSession().Branch(), VoucherCodes(lines, TVoucherLineKind::Stock))
                .toStdString()},
        {Sql("Select HESAP_KODU From MUPLAN Where AGM = 'M' And HS_BLKZ In %1", ReferencedBlocks(*lines[0].MuhaPrm))
                .toStdString()}});
    banks = accounts.Answer(CachedRows(std::move(read[0])));
    const CachedRows stock(std::move(read[1])), chart(std::move(read[2]));
    // A stock whose detail code has no row in the session's branch is absent here, which
    // StockAccount tells apart from one whose accounts are empty.
    for (int i = 0; i < stock.RowCount(); i++)
        stocks[stock.Text("STOK_KODU", i)] = {stock.Text("ALIS_HESABI", i), stock.Text("SATIS_HESABI", i)};
    for (int i = 0; i < chart.RowCount(); i++)
        referenced += chart.Text("HESAP_KODU", i);
}

QString TVoucherCards::CustomerAccount(const QString& code) const
{
    // value() gives an empty text for an unknown customer, so a missing customer and a missing
    // account end in the same warning.
    if (customers.value(code).isEmpty())
        RaiseWarning(Msg(11, 1652, "Customer %s has no ledger account").replace("%s", code));
    return customers[code];
}

QString TVoucherCards::BankAccount(const QString& code) const
{
    const TBankaHesabi* account = banks.Find(code);
    if (!account || account->MuhKodu.isEmpty())
        RaiseWarning(Msg(11, 257, "The bank account has no ledger account") + ' ' + code);
    return account->MuhKodu;
}

QString TVoucherCards::StockAccount(const QString& code, bool purchase) const
{
    if (!stocks.contains(code))
        RaiseWarning(Msg(11, 1389, "The stock has no ledger detail") + ' ' + code);
    // The caller chooses the side, and only the account of that side has to be filled.
    const QString account = purchase ? stocks[code].purchase : stocks[code].sales;
    if (account.isEmpty())
        RaiseWarning(Msg(11, 1390, "The stock's purchase or sales account is empty") + ' ' + code);
    return account;
}

bool TVoucherCards::NeedsReference(const TDekotraItem& line) const
{
    switch (KindOf(line)) {
    // The code of such a line is itself the account.
    case TVoucherLineKind::Ledger: return NeedsReference(line.KOD);
    case TVoucherLineKind::Bank: {
        const TBankaHesabi* account = banks.Find(line.KOD);
        return account && NeedsReference(account->MuhKodu);
    }
    case TVoucherLineKind::Customer: return NeedsReference(customers.value(line.KOD));
    case TVoucherLineKind::Stock: break;
    }
    // For stock one of the two accounts is enough, as this question does not ask which side the
    // line will use.
    return NeedsReference(stocks.value(line.KOD).purchase) || NeedsReference(stocks.value(line.KOD).sales);
}
