// The depot counts the goods of waybills before they count: what was packed, or what came in. Meanwhile nobody else can
// count a waybill (KONTROLEDEN names who does); afterwards it holds what was counted. Whoever dies over it leaves it
// open to the next one.
#pragma once
#include "module/invoice/document/kinds.h"
#include "module/stock/serials/serial_entry.h"
#include <functional>
#include <memory>
#include <vector>

struct TOpenWaybill {
    bool Secim = true;  // chosen for the count
    QString BelgeNo;
    QDateTime Tarih;
    QString CariKodu, CariIsim;
};
// Waybills of a kind that nobody counts and that were not accepted: a condition on TBLFATUIRS.
QString OpenWaybills(TAltFat kind);
// Of one number, one customer or both.
std::vector<std::unique_ptr<TOpenWaybill>> ListOpenWaybills(
    TAltFat kind, const QString& number, const QString& customer);

struct TCountedLine {
    QString BelgeNo, CariKodu, StokKodu, YapKod, StokAdi, Birim;  // the name with the variant
    double Miktar = 0, Sayilan = 0, Kalan = 0;                    // on the waybill, counted, missing
    int Inckeyno = 0;                                             // key of the line
    bool Koli = false;                                            // a parcel; its contents follow it
    std::shared_ptr<TSeriListesi> Seriler{};                      // those that are there, when the line had more
};

enum class TCount : uint8_t { Done, UnknownStock, NoRoom };

class TDepotControl {
public:
    // Begins with the lines of these waybills. Answers the numbers of those that another user has taken, invoiced or
    // deleted since they were listed. Without any line left nothing is taken.
    QStringList Take(TAltFat kind, const std::vector<TOpenWaybill*>& waybills);
    std::vector<std::unique_ptr<TCountedLine>>& Lines() { return lines; }
    bool AnythingCounted() const;

    // So many more pieces of what a code stands for: a stock, or a barcode, which may mean a larger unit or a variant.
    // The first line with room takes them; "row" tells which.
    TCount Count(const QString& code, int pieces, int* row = nullptr);

    // A line that came short has more serials than goods, and the user tells which of them are there. The list holds
    // all of them at first, and is to cover the quantity afterwards; an empty one ends it. False: something is still
    // open.
    bool ChooseSerials(const std::function<void(const TSeriKalemi& line, TSeriListesi& serials)>& ask);

    // All or nothing; whatever keeps a waybill from it is raised. Then, and after a release, the list is empty.
    void Accept();   // the waybills hold what was counted, and are posted again; one without any goods is cancelled
    void Release();  // they are as they were

private:
    struct TKey {
        QString number, customer;
        auto operator<=>(const TKey&) const = default;
    };
    QString Taken() const;  // a condition on TBLFATUIRS: those that are still ours
    void HoldWaybills() const;
    void HoldGoods() const;
    std::unique_ptr<class TGnlFat> Correct(const TKey& key, class THataForm& errors) const;
    TAltFat kind = afSIrs;
    int connection = 0;  // ours, when they were taken
    std::vector<TKey> keys;
    std::vector<std::unique_ptr<TCountedLine>> lines;
};
