// Closing order lines of which nothing more will be delivered, and opening them again. Headers follow their lines.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/invoice/document/kinds.h"
#include <memory>

enum TOrderTipi : uint8_t { osClosed = 1, osOpen = 2, osWaiting = 3, osOpenExport = 6 };

struct TOrderHeader {
    QString number, customer, customerName;
    QDateTime date, due;
    int state = 0;
    bool forExport = false, hasClosedLine = false;
};
// With `lock` it stays as it is until the transaction ends.
std::optional<TOrderHeader> ReadOrderHeader(TAltFat kind, const QString& number, bool lock = false);
bool HasDepotMovements(const QString& number);  // a transfer or a warehouse slip names the order

struct TOrderLineState {  // quantities are without the free goods
    bool Secim = false;
    int IncKeyNo = 0;
    QDateTime Tarih, TeslimTarihi;
    QString FisNo;
    int KontNo = 0, DepoKodu = 0;
    bool Closed = false;
    QString Durum;              // in words
    QString StokKodu, StokAdi;  // "-- " stands before the code of what a parcel holds
    QString YapKod, YapAcik, ProjeKodu, ProjeAdi, CariKod, CariIsim;
    double Miktar = 0, Sevkte = 0, Teslim = 0, Kalan = 0;
    double MalFazlasi = 0, TeslimMalFazlasi = 0, KalanMalFazlasi = 0;
};
using TOrderLineStates = std::vector<std::unique_ptr<TOrderLineState>>;

// The condition may name the header as MAS, with the columns of SIPANA, and the line as TRA.
TOrderLineStates ReadOrderLineStates(TAltFat kind, const QString& condition);
QString OfOrder(const QString& number);
QString OfOrderLines(const QStringList& lines);  // each "number~line"; not those of closed orders
QString OfOrdersToChange(bool closing, bool withoutDepotMovements);

enum class TStateChange : uint8_t {
    Open,
    Close,
    CloseAfterDelivery  // closes a header with its last line, whatever its state, and never opens one
};
void SetOrderLinesState(TAltFat kind, const std::vector<int>& lines, TStateChange change);  // one transaction

struct TOrderLineRanges {
    TTextBounds customer, stock, salesman;
    QString variants;  // a restriction over their features
    TDateBounds ordered, due;
    TNumberBounds open;
    bool byStock = false;  // closes only what the warehouse cannot cover, opens only what it can
    bool allBranches = false;
    bool withoutDepotMovements = false;
};
// One transaction. Headers that wait for approval stay as they are. Answers how many lines changed.
int SetOrderLinesState(TAltFat kind, const TOrderLineRanges& ranges, bool closing);
