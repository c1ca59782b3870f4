// A connection (bağlantı) is a contract over an amount; orders and documents that name it use it up.
#pragma once
#include <QDateTime>
#include <QStringList>
#include <vector>

struct TBaglantiSorgusu {
    int BaglantiNo = 0;
    QChar GCKod = 'C';  // C sales, G purchases
    bool withOpenOrders = true;
    bool ownBranchOnly = false;  // of the goods; orders always count in the session's branch alone
    QDateTime until{};
    QDateTime from{};  // of the goods: a company that carries its contracts into the new year gives 1 January
    struct {
        QChar Kind{};
        QString Customer{};
        QStringList Numbers{};
    } without{};  // waybills that are about to become an invoice
};
QString ConnectionAmountSql(int BaglantiNo);  // its amount; 0 for one of another branch, unless at the head office
// What is left, VAT included; below 0: exceeded. Returns count back. A failed read raises.
double GetConnectionBalance(const TBaglantiSorgusu& wanted);
// Held until the commit, before any order line or stock total: nobody else may count on the same rest.
std::string ContractLock(int number);

struct TSipTeslimRec {  // an order line of the connection; quantities are without free goods
    QString StokKodu, FisNo;
    int SipKont = 0, IncKeyNo = 0;
    double SiparisMiktar = 0, MalFazlasi = 0, TeslimMiktar = 0, TeslimMalFazlasi = 0;
    double BrutFiyat = 0, IskontoluFiyat = 0, Kdv = 0;
};
std::vector<TSipTeslimRec> GetOrderDeliveryList(const TBaglantiSorgusu& wanted);

enum class TConnectionSide : uint8_t { NotActive, Fits, Other };
TConnectionSide CheckConnectionSide(int BaglantiNo, bool sale);
