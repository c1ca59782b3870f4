// What the stock card and the company's parameters say about the serials of a stock.
#pragma once
#include <QDateTime>
#include <QString>

enum TSeriSaha : uint8_t {  // fields that a company may do without: the bits of OPSIYONEL_SAHALAR
    ssAlways = 0,
    ssMiktar2 = 1,
    ssSKT = 2,
    ssSeriNo3 = 4,
    ssSeriNo4 = 8,
    ssAciklama4 = 16,
    ssAciklama5 = 32,
    ssBarkod = 64
};
bool SerialFieldInUse(TSeriSaha field);
bool SerialParameter(const char* column);  // of TBLSERIPARAM: is "E"

struct TSeriKarti {               // a stock without a card has none of this
    bool single = false;          // each serial is one piece; else a lot
    bool keepsBalance = false;    // nothing goes out that is not there
    bool atReceipt = false;       // serials are known from the receipt on
    bool prefixEditable = false;  // the user asks for numbers by typing their prefix
    bool automaticIn = false, automaticOut = false;
    bool barcodeRequired = false;  // at receipt
    QString prefix{};
    int shelfLife = 0;
    QString shelfLifeUnit{};  // HF weeks, AY months, else days

    bool Automatic(QChar direction) const { return direction == 'C' ? automaticOut : direction == 'G' && automaticIn; }
    QDateTime GetRiskExpiry(const QDateTime& received) const;  // none without a shelf life
};
TSeriKarti ReadSerialCard(const QString& stock);
bool IsFifoProjectSerial();  // a line takes only what came in for its project
bool IsSerialBalanceStock(const QString& stock);
// Of the movements of these stocks in TBLSERITRA: those whose serials are there, or were.
QString CountedSerials(const QStringList& stocks);
double GetLotSize(const QString& stock, const QString& variant = {});  // of the planning record; 0: none

// Conditions and orders out of settings. One that is more than columns of TBLSERITRA and values raises a warning.
QString SerialRestriction();  // which receipts may be picked; empty: all
QString SerialPickOrder();    // in place of FIFO and FEFO; empty: none
