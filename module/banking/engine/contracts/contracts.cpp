/*
 * Reads active contracts from the database, works out how much of one is still open, and decides
 * whether an account balance stands in the way of using it. Both lookups go through ReadContracts,
 * which turns rows into TContract values. Those values, with the accounts found by
 * TSubAccounts::Of, are what BalanceRefusal works on. Nothing is kept between calls, so each
 * answer comes from a fresh query.
 */
#include "module/banking/engine/contracts/contracts.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/stock/connection_balance.h"

static CachedRows ContractRows(const QString& sql) { return CachedRows(Database().run(sql.toStdString())); }

// The condition is joined on after an And, so one that contains Or must bring its own brackets;
// otherwise contracts with another STATUS would slip in.
static std::vector<TContract> ReadContracts(const QString& condition)
{
    const CachedRows rows = ContractRows(
        "Select * From BAGLANTI Where STATUS = 'A' And " + condition + " Order By BAGLANTINO");
    // The contract's amount is what remains after DEVIRKAP: 1000 with 200 there is read as 800.
    std::vector<TContract> contracts;
    for (int i = 0; i < rows.RowCount(); i++)
        contracts.push_back({.BaglantiNo = rows.Integer("BAGLANTINO", i),
            .CariKod = rows.Text("CARI_KOD", i),
            .Aciklama = rows.Text("ACIKLAMA", i),
            .Tipi = rows.Flag("TIPI", 'A', i),
            .Tutar = rows.Float("TUTAR", i) - rows.Float("DEVIRKAP", i),
            .KosulKodu = rows.Text("KOSUL_KOD", i),
            .ProjeKodu = rows.Text("PROJE_KODU", i),
            .PlasiyerKodu = rows.Text("PLASIYER_KODU", i),
            .KosulTarihi = rows.Date("KOSULTARIHI", i),
            .FiyatTarihi = rows.Date("FIYATTARIHI", i),
            .ListeFiati = rows.Integer("LISTEFIATI", i),
            .IskOrani = rows.Float("ISKORANI", i),
            .ChBakKontrol1 = rows.IsOn("CHBAKKONTROL1", i),
            .ChBakKontrol2 = rows.IsOn("CHBAKKONTROL2", i),
            .AlisHesapKodu = rows.Text("ALISHESAPKODU", i),
            .BorcHesapKodu = rows.Text("BORCHESAPKODU", i),
            .KasaAnaCariIsle = rows.IsOn("KASAANACARIISLE", i)});
    return contracts;
}

// The code may be the contract's own customer or a sub-account listed under that customer in
// CARIALTKOD.
std::vector<TContract> ActiveContractsOf(const QString& customer)
{
    return ReadContracts(
        Sql("(CARI_KOD = %1 Or CARI_KOD In (Select CARI_KOD From CARIALTKOD Where CALTKOD = %1))", customer));
}

std::optional<TContract> ActiveContract(int number)
{
    const std::vector<TContract> found = ReadContracts(Sql("BAGLANTINO = %1", number));
    return found.empty() ? std::nullopt : std::optional(found[0]);
}

double BaglantiAcikTutar(int contract)
{
    // A cheque or note that was protested (I, J) has paid nothing.
    const QString paid = Sql("Select Sum(ALACAK - Case When HAREKET_TURU In ('I', 'J') Then BORC Else 0 End)"
                             " From TBLCAHAR Where BAGLANTI_NO > 0 And BAGLANTI_NO = %1",
        contract);
    // Sum over no payments is null and would make the whole difference null, hence the Coalesce.
    // With 1000 agreed and credits of 300 and 200, the 200 protested and debited again, 700 stays
    // open.
    const QString open = Sql(
        "Select %1 - Coalesce((%2), 0) As KALAN", SqlPiece{ConnectionAmountSql(contract)}, SqlPiece{paid});
    return RoundToDecimals(ContractRows(open).Float("KALAN"), 5);
}

double BaglantiAcikTutarSthar(const TContract& contract, const TGnlFat& document)
{
    TBaglantiSorgusu wanted{.BaglantiNo = contract.BaglantiNo, .GCKod = contract.Direction()};
    // An invoice hands over the numbers in its own IrsNoTarihler, with its customer, as what the
    // balance is to be taken without. Other documents leave that part unset.
    if (document.Ust.FtIrSip == afSFat || document.Ust.FtIrSip == afAFat) {
        wanted.without = {.Kind = document.Ust.FtIrSip == afSFat ? '3' : '4', .Customer = document.Ust.Cari.Kod};
        for (const auto& [number, date] : document.FGnlKalemler.IrsNoTarihler)
            wanted.without.Numbers += number;
    }
    return GetConnectionBalance(wanted);
}

// Found from the main code or from the TIP 1 sub-account. The left join keeps the invoice account
// when there is no TIP 2 row for payments.
TSubAccounts TSubAccounts::Of(const QString& customer)
{
    const CachedRows rows = ContractRows(
        Sql("Select F.CALTKOD As FATURA, O.CALTKOD As ODEME From CARIALTKOD F"
            " Left Join CARIALTKOD O On O.CARI_KOD = F.CARI_KOD And O.TIP = 2 Where "
            "F.TIP = 1 And %1 In (F.CARI_KOD, F.CALTKOD)",
            customer));
    return {rows.Text("FATURA"), rows.Text("ODEME")};
}

// An empty text means no objection, also when the contract is not for this side of trade.
QString BalanceRefusal(const TContract& contract, const QString& customer, const TSubAccounts& accounts, bool sales)
{
    if (!contract.OwnSide(sales))
        return {};
    // Balances are debit less credit, so a sale objects to a positive one and a purchase to a
    // negative one. Rounding first lets 0.004 count as settled.
    const auto unsettled = [&](const QString& statement) {
        const double debt = RoundToDecimals(ContractRows(statement).Float("BAKIYE"), 2);
        return sales ? debt > 0 : debt < 0;
    };
    const auto ofCard = [](const QString& code) {
        return Sql(
            "Select Coalesce(CM_BORCT, 0) - Coalesce(CM_ALACT, 0) As BAKIYE From CASABIT Where CARI_KOD = %1", code);
    };
    const QString balance = sales ? Msg(2006, "The customer's account has a debit balance")
                                  : Msg(2007, "The customer's account has a credit balance");
    // Here one balance serves both switches, taken from movements of this contract and those tied
    // to none, whose number is null or 0.
    if (contract.HasOwnAccounts()) {
        const QString movements = Sql("Select Sum(BORC) - Sum(ALACAK) As BAKIYE From CAHAR"
                                      " Where CARI_KOD = %1 And Coalesce(BAGLANTI_NO, 0) In (%2, 0)",
            customer, contract.BaglantiNo);
        return (contract.ChBakKontrol1 || contract.ChBakKontrol2) && unsettled(movements) ? balance : QString();
    }
    // Payments are looked at before invoices, so when both accounts are unsettled this message is
    // the one returned.
    if (contract.ChBakKontrol2 && unsettled(ofCard(accounts.Payments)))
        return balance;
    if (contract.ChBakKontrol1 && unsettled(ofCard(accounts.Invoices)))
        return Msg(2008, "The account of the customer's invoices has a balance");
    return {};
}
