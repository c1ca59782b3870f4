// A customer's contracts, and whether one may take a further document or payment.
#pragma once
#include <QDateTime>
#include <QString>
#include <optional>
#include <vector>
class TGnlFat;

struct TContract {
    int BaglantiNo = 0;
    QString CariKod{}, Aciklama{};
    QChar Tipi = 'A';  // what the customer is under it: A a buyer (alıcı), S a seller (satıcı)
    double Tutar = 0;  // without what earlier years have used
    QString KosulKodu{}, ProjeKodu{}, PlasiyerKodu{};
    QDateTime KosulTarihi{}, FiyatTarihi{};
    int ListeFiati = 0;
    double IskOrani = 0;
    // On its own side it is used only while the account of invoices (1), or that of payments (2), is settled.
    bool ChBakKontrol1 = false, ChBakKontrol2 = false;
    QString AlisHesapKodu{}, BorcHesapKodu{};  // ledger accounts of its own
    bool KasaAnaCariIsle = false;

    bool OwnSide(bool sales) const { return Tipi == (sales ? 'A' : 'S'); }
    QChar Direction() const { return Tipi == 'A' ? 'C' : 'G'; }  // of its goods: out or in
    bool HasOwnAccounts() const { return !AlisHesapKodu.trimmed().isEmpty(); }
};
std::vector<TContract> ActiveContractsOf(const QString& customer);  // also those of the account that he is a part of
std::optional<TContract> ActiveContract(int number);

double BaglantiAcikTutar(int contract);  // what has not been paid of it
// What has been neither delivered nor ordered, VAT included. The waybills that the document is made of do not count.
double BaglantiAcikTutarSthar(const TContract& contract, const TGnlFat& document);

// An account under contracts may be split in two. Empty: it is not.
struct TSubAccounts {
    QString Invoices{}, Payments{};
    static TSubAccounts Of(const QString& customer);
};

// Why the contract cannot be used while the customer has a balance; empty: it can. Returns are never held up.
QString BalanceRefusal(const TContract& contract, const QString& customer, const TSubAccounts& accounts, bool sales);
