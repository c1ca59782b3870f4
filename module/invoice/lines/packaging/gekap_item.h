// GEKAP is the recycling contribution that is due on products and packaging which are put on the market. An item is a
// quantity of one such stock; its GEKAP product says what a unit costs.
#pragma once
#include <QString>
#include <map>
#include <vector>

enum TGekapDurum : uint8_t { gdBey, gdHesBey, gdYok };  // declared only, charged and declared, no contribution
enum TKalemTip : uint8_t { ktBelge, ktHarici };         // tied to an invoice line, added by hand
enum : int { kGekapProduct = 5, kGekapPackaging = 6 };  // STOKMEVZUAT of a stock

QString DayanakAciklamasi(int dayanak);  // the legal basis, 1 to 11, on which an item is only declared

struct TGekapUnit {
    QString name;
    double pay = 1, payda = 1;  // "pay" of this unit are "payda" of the first
};

struct TGekapItem {
    int INCKEYNO = 0;  // 0: not saved
    TGekapDurum GekapDurumu = gdYok;
    int Dayanak = 0;
    double Miktar = 0;
    int OlcuBr = 1;  // the unit of the quantity
    double BirimFiyat = 0, Tutar = 0;

    // Of the stock and its product
    QString StokKodu, StokAdi;
    int StokMevzuat = 0;
    QString GEKAPKODU, GEKAPADI, Grup, GekapOlcuBr;
    double Depozito = 0, Carpan = 0;
    double GekapTutar = 0;  // for one of the unit OlcuBrEsles
    QString ParaBirimi;
    int OlcuBrEsles = 1;
    QString DepozitoKodu;                  // goods under a deposit scheme pay nothing
    std::map<int, TGekapUnit> OlcuBrList;  // by number, 1 to 5
    std::vector<int> Dayanaklar;           // the legal bases that the product allows

    // Both raise for a unit whose factor is 0.
    void GekapTutarHesapla();                      // not rounded; 0 unless the item is charged
    void SetQuantity(double firstUnit, int unit);  // shown in that unit, with its amount
    QString OlcuBrStr() const;
private:
    long double PerFirstUnit(int unit) const;
};

struct TBelgeKalem : TGekapItem {  // a line of a GEKAP document
    int STHARINCKEYNO = 0;
    TKalemTip Tip = ktHarici;
    int Sira = 0;  // lines by hand are numbered apart
};

struct TAmbalaj : TGekapItem {  // packaging of a line
    bool BirincilAmbalaj = false;
};
