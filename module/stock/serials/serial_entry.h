// The serials of a line while somebody enters them: typed, pasted, generated, picked or imported, all pass the same
// checks. The stock's balances are read once, when the first check needs them.
#pragma once
#include "module/stock/serials/serial_balances.h"
#include "module/stock/serials/serial_rules.h"
#include <optional>

struct TSeriKalemi {  // the line
    QString StokKodu{}, YapKod{};
    double Miktar = 0;  // what the serials must cover; 0: the line takes its quantity from them
    QChar Gc = 'G';     // G in, C out
    QDateTime Tarih{};
    int Inckeyno = 0;     // its stored serials do not count as gone or there
    int BagIncKeyNo = 0;  // the waybill line it bills; its stored serials do not count either
    int Depo = 0;
    QString HucreKodu{};
    int Inckeyno2 = -1;                      // a line whose serials are the only ones allowed
    bool Duzeltme = false, Toplama = false;  // the picker offers only what the line, or both lines, have moved
    // Other lines of the document that are not written yet: their stored rows do not count, what they take is gone.
    QList<int> Bekleyenler{};
    TSeriMiktar Verilenler{}, DigerYapilar{};  // in the same variant, and in others
};

struct TSeriRed {  // why something was refused; empty: it was not
    QString text{};
    bool shortage = false;  // the stock stands against it, not the other rows
    explicit operator bool() const { return !text.isEmpty(); }
};

struct TSeriAraligi {  // "A", "0098", 3: A0098, A0099, A0100
    QString prefix{};
    QString first{};  // digits; their number is kept
    qlonglong count = 1;
    std::optional<double> lot{};  // in place of a count: what is open of the line, in lots of this size
};

struct TAddedSerials {                // of a range
    QStringList used{};               // in stock already, and not offered
    std::vector<TSeriRed> answers{};  // for each of the others
};

class TSeriGirisi {
public:
    TSeriGirisi(TSeriKalemi of, TSeriListesi given);
    const TSeriKalemi line;
    const TSeriKarti card;
    const int decimals;
    TSeriListesi Rows;  // also those that are begun: no serial, or no quantity
    static constexpr int MostRows = 100'000, MostCharacters = 50;

    bool Outgoing() const { return line.Gc == 'C'; }
    bool Automatic() const { return card.Automatic(line.Gc); }
    bool IsFilledRow(const TSeri_Rec& row) const;
    double Entered(int without = -1) const;
    bool Complete() const { return line.Miktar != 0 && Entered() >= Rounded(line.Miktar); }
    TSeriListesi Filled() const;  // what the line gets

    // One row. A refused serial stays in it without a quantity.
    TSeriRed SetSerial(int row, const QString& serial);  // brings quantity, expiry date and barcode where known
    TSeriRed SetSecondSerial(int row, const QString& second);
    TSeriRed SetQuantity(int row, double quantity);
    TSeriRed FillAutoSerial(int row, const QString& prefix);
    bool ExpiryIsFixed() const;  // else the shelf life only proposes a date
    bool MayEnterExpiry(int row);
    QDateTime KnownExpiry(const QString& serial) { return History(serial).SKT; }  // of its other movements
    bool MayEnterBarcode(int row);
    void UpdateExpiry(const QString& serial, const QDateTime& date);  // here and, at once, in all its movements

    // Many rows, after those that are there. They raise a warning, and change nothing, when it cannot be done at all.
    std::vector<TSeriRed> Add(TSeriListesi offered);  // an answer for each; the refused are left out
    void Generate(bool advanceCounter);               // automatic numbers for what is open; those beyond the line go
    void Pick(TPickOrder order);                      // for what is open, as far as the stock reaches
    TAddedSerials AddRange(const TSeriAraligi& range);
    std::vector<TSeriRed> Paste(const std::vector<QStringList>& lines);  // fields as the columns in use stand
    std::vector<TSeriRed> AddPicked(const TSeriListesi& picked);         // adds to rows that have the serial

    TSeriSorgusu PickerQuery() const;
    // what is left of these when the rows have had theirs
    std::vector<TSeriBakiye> NotTaken(std::vector<TSeriBakiye> stock) const;
    TSeriRed CloseCheck(bool quantities);  // quantities: against the stock once more
private:
    double Rounded(long double value) const;
    int FindSerialRow(const QString& serial, const QString& second, int without = -1) const;
    TSeriRed ValidateSerial(const QString& serial);
    TSeriRed CheckSerialQuantity(const QString& serial, double quantity, double besides);
    double OtherRowsOf(const QString& serial, int without) const;
    TSeriRed CheckLimit(long double total) const;
    TSeriRed CheckConsistency() const;
    void FillKnownFields(TSeri_Rec& row);
    void TakeReceiptDetails(TSeri_Rec& row);
    void DropBlankRows();
    bool ChecksBalance() const { return Outgoing() && card.keepsBalance; }
    bool ExpiresByShelfLife() const;

    // These, Pick, PickerQuery and NotTaken are in available_serials.cpp.
    TSeriSorgusu Query() const;
    const std::vector<TSeriBakiye>& Stock();
    const TSeri_Rec* InStock(const QString& serial);
    const TSeriMiktar& Linked();  // what is open of the serials of the other line
    void ReadHistory(const QStringList& serials);
    TSeriGecmisi History(const QString& serial);

    const bool zeroCounts;  // a serial without a quantity is a filled row
    std::optional<std::vector<TSeriBakiye>> stock;
    QHash<QString, size_t> placeInStock;
    std::optional<TSeriMiktar> linked;
    QHash<QString, TSeriGecmisi> history;
};

// A serial that was scanned in place of its stock code.
TSeri_Rec SerialRecordFromBarcode(const QString& SerialNo, const QString& StockCode, double Quantity);
