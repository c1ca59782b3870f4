// Movements of a customer's account, with what is still open of each.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/data/cards/exchange_rates.h"
#include <memory>
#include <vector>

// Its amounts are in its own currency: the foreign one where the customer's account is kept so, else lira.
struct TGridKayit {
    bool Secim = false;  // marked
    int IncKeyNo = 0;
    QChar BA = 'B';  // B debit, A credit
    double Borc = 0, Alacak = 0;
    double KapatilmisTutar = 0;  // closed
    double Bakiye = 0;           // open
    int DovTip = 0;
    QDateTime Tarih{}, VadeTarihi{};
    int VadeGunu = 0;
    QString CariKod{}, BelgeNo{}, Aciklama{}, ProjeKodu{}, RaporKodu2{}, PlasiyerKodu{}, EntRefKey{};
    QChar HareketTuru{};
    int SubeKodu = 0, BaglantiNo = 0;
    QString BelgeTipi{}, DovIsim{};     // in words
    QString KapatilmisTutarGosterim{};  // empty while nothing is closed

    bool IsDebit() const { return BA == 'B'; }
};
using TOpenRows = std::vector<std::unique_ptr<TGridKayit>>;

enum class TBalanceState : uint8_t { Open, Closed, All };
enum class TRowDate : uint8_t { Due, Recorded };

struct TCustomerRowFilter {  // what is empty does not count
    QStringList Customers{};
    TBalanceState State = TBalanceState::All;
    TRowDate SortedBy = TRowDate::Due, RangeOf = TRowDate::Due;
    TDateBounds Range{};
    QString RaporKodu2{};
    QStringList Currencies{}, Projects{}, Salespeople{};
    QString Restriction{}, Order{};  // SQL of the restriction builder, over CAHAR
};
TOpenRows ListCustomerRows(const TCustomerRowFilter& filter, bool debit);  // without exchange-difference invoices

struct TDocumentRows {  // what one document has written to an account
    QString Customer{};
    bool Debit = true;
    std::vector<int> Keys{};
    TBalanceState State = TBalanceState::Open;
    TRowDate SortedBy = TRowDate::Due;
};
bool KapatilacakHareketVar(const TDocumentRows& document);  // the account is kept by items, and a row of it is open
TOpenRows ListDocumentRows(const TDocumentRows& document);
// The rows of the other side that may close its own: of their contract and, where the company says so, of their
// projects and currencies.
TOpenRows ListCounterRows(const TDocumentRows& document, const TOpenRows& own);

// The rows that stand in a pair with this one. Closed and open are said of that pair alone.
TOpenRows ListClosedAgainst(const TGridKayit& row);

struct TItemCustomer {
    bool Found = false, KeepsItems = false, Foreign = false;
    QString Name{};
    int Currency = 0;
    double Debit = 0, Credit = 0;  // in lira

    static TItemCustomer Read(const QString& code);
};

QString DovizIsmiGetir(int currency);  // "1-USD"
QString BelgeTipiGetir(QChar kind);    // of a movement
