// Which serials of a stock are there, and which of them go out first.
#pragma once
#include "module/stock/serials/serial_records.h"
#include <functional>
#include <optional>

struct TSeriSorgusu {
    QString StokKodu{};
    QString YapKod{};      // counts where the company keeps serials by variant
    int Depo = -1;         // -1: all warehouses
    int Sube = -1;         // -1: the session's
    QString HucreKodu{};   // empty: all cells
    QDateTime Tarih{};     // of the document: later receipts are not picked, and not counted where balances are dated
    QList<int> without{};  // lines whose serials do not count: the one that is edited, the waybill line that it bills
    QList<int> only{};     // what is open between these lines, whichever way it went
    std::optional<QString> project{};  // only serials that came in for it; empty: for none
    bool bySecondNumber = false;       // a row for each second number,
    bool byAllFields = false;          // and for whatever else differs
    bool withPrice = false;
    QString condition{}, order{};  // of the restriction builder, over the columns of TBLSERITRA
};

struct TSeriBakiye {
    TSeri_Rec serial;  // as it was first received, with its balance as the quantity
    double price = 0;
    bool allowed = true;   // by the company's restriction
    bool pickable = true;  // allowed, received by the day, and not on its way into a cell
    double others = 0;     // pieces of other variants in the same lot
};
// One read. Serials that are used up are left out; the order is the company's own, else that of receipt.
std::vector<TSeriBakiye> ReadSerialBalances(const TSeriSorgusu& wanted);

enum class TPickOrder : uint8_t { Fifo, Fefo };  // first in, or first expired, first out; no date expires last
// Serials for the quantity, as far as they reach.
TSeriListesi PickSerials(const std::vector<TSeriBakiye>& stock, double quantity, TPickOrder order, int decimals,
    const std::function<bool(const QString& serial)>& allowed = {});

struct TSeriGecmisi {  // what earlier movements in any warehouse have said about a serial
    QDateTime SKT{};
    QString Barkod{};
    bool received = false;  // in the warehouse that was asked for
};
QHash<QString, TSeriGecmisi> ReadSerialHistory(const TSeriSorgusu& wanted, const QStringList& serials);
void UpdateExpiryDate(
    const TSeriSorgusu& of, const QStringList& serials, const QDateTime& date);  // in all its movements

struct TSeriToplami {
    QString SeriNo;
    double Giris = 0, Cikis = 0;
};
std::vector<TSeriToplami> ReadSerialTotals(const QString& stock);  // of the branch, without those that came and went

struct TUretimSerisi {
    QString StokKodu, SeriNo, SeriAcik;
    double Miktar = 0;
};
// The bought components that went into a produced serial, through all levels.
std::vector<TUretimSerisi> ReadProductionTree(const QString& stock, const QString& serial);
