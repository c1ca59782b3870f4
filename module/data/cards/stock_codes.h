// From what somebody types or scans to the stock it means: customer's own code, maker's code, barcodes, serial numbers,
// the code itself, codes of its assortments.
#pragma once
#include <QString>

struct TStokArama {
    QString Cari{};             // whose own codes count first
    bool StokKodu = true;       // the text may be the stock code itself
    bool BarkodTablosu = true;  // look into the table of further barcodes
    bool Seriler = false;       // serial numbers of received goods
};
struct TStokBulunan {
    QString StokKodu, YapKod, SeriNo, AsortiKod;  // the last three where the source names them
    explicit operator bool() const { return !StokKodu.isEmpty(); }
};
TStokBulunan FindStokByBarkod(const QString& code, const TStokArama& search = {});
QString FindStokKoduByCode(const QString& code, const TStokArama& search = {});  // the stock code alone
bool IsSerialBarcodeSearchOn();  // serials are kept, and their barcodes count
QString GetSeriNoByBarkod(const QString& stock, const QString& barcode);
