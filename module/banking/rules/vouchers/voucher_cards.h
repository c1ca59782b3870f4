// The ledger accounts behind the codes of a voucher's lines, read once for all of them.
#pragma once
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/banking/rules/vouchers/general_voucher.h"

QStringList VoucherCodes(std::span<const TGenelDekont> lines, TVoucherLineKind kind);

class TVoucherCards {
public:
    explicit TVoucherCards(std::span<const TGenelDekont> lines);
    // Each raises EKorvanWarning where there is no account.
    QString CustomerAccount(const QString& code) const;
    QString BankAccount(const QString& code) const;
    QString StockAccount(const QString& code, bool purchase) const;
    bool NeedsReference(const QString& account) const { return referenced.contains(account); }
    bool NeedsReference(const TDekotraItem& line) const;  // an account behind its code does
    const Enteg_rec& EmptyRecord() const { return empty; }
private:
    struct TStockAccounts {
        QString purchase, sales;
    };
    QHash<QString, QString> customers;
    TBankaHesaplari banks;
    QHash<QString, TStockAccounts> stocks;
    QSet<QString> referenced;
    Enteg_rec empty;
};
