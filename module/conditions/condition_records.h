// What sales conditions hold, and what they give a document or a line.
#pragma once
#include "platform/base/value_types.h"
#include <QDateTime>
#include <memory>

using TKosulKodu = TText<8>;
using TStokKodu = TText<35>;
using TIskontolar = Numbered<double, 6>;  // rates, or amounts a unit
// what a further condition adds to: the document, its lines
enum THangiBilgiler : uint8_t { hbGenel, hbDetay, hbHepsi };
// the first two replace, the others add
enum TIlaveSekli : uint8_t {
    isSifirDahil,
    isSifirHaric,
    isEksiSifirla,
    isNormalTopla,
    isAnaKosulBaskin,
    isEkKosulBaskin
};
enum TIskToplamSekli : uint8_t { tsKademeli, tsNormal };  // one discount on what the other left, or by the mode above

struct TRangeIskonto {  // a discount that depends on quantity or amount
    bool Varmi = false;
    QChar MiktarmiTutarmi = 'T';   // M quantity by weight, else amount
    Numbered<double, 3> Degerler;  // reached from this value on; 0: never
    TIskontolar Iskler;            // the first three are used
    uint8_t HangiIsk = 0;          // slot of the line or document discount, from 1
};
struct TDiscountBase {                // what the discounts of a document go by
    double amount = 0, quantity = 0;  // of its goods, by weight where they have one
    double averageDays = 0;           // that its lines agree on
    int days = 0;                     // in which it is paid
    double ofCard = 0;                // the discount on its customer's card
    bool operator==(const TDiscountBase&) const = default;
};
struct TMalFazlasi {                          // free goods
    TStokKodu StokKod;                        // empty: the stock itself
    Numbered<double, 2> Miktarlar, Fazlalar;  // so many free for each full quantity
};

struct TKosulMas {
    TKosulKodu Kod;
    TText<255> Aciklama;
    bool UrunKisitla = false;                           // a stock without a row of its own is refused
    bool EkKosulUsteYaz = false, EkKosulTopla = false;  // further conditions may replace, may add
    QChar IskMiFaizMi = 'E';                            // E: terms change prices or discounts
    bool FiyattanDusulsun = false;                      // prices, not discounts
    uint8_t PesinGenelIsk = 0, PesinSatirIsk = 0;       // slots of the cash discount: of the document and of a line
    bool VadeBazindaListeFiyat = false, VadelereBolunsun = false, KDVAyriKayit = false, DovFiyatCevrilsin = false;
    // prices of orders and waybills are renewed on the invoice
    bool SipFiyatGuncellensin = false, IrsFiyatGuncellensin = false;
    uint8_t KosulRaporKodu = 0;           // which code of the stock the rows of groups name
    bool FiyatlarNetlestirilsin = false;  // prices come net of the line discounts
    bool KosDegFiyatKabulEt = false;      // an amount of the row is the price
    bool CirodaKullan = false;
    double CiroMaxIskOran = 100;
    TText<15> KosulTipiKodu;
    TText<100> KosulTipiAcik;
    int16_t KosulOnceligi = 0;
    // the company's script decides; also without further conditions
    bool KosulPolitikaKullan = false, KosulPolitikaEkKosulBaglanmasin = false;
};

struct TKosulGenel {
    TKosulKodu Kod;
    TText<100> Aciklama;
    QDateTime BasTarih, BitTarih, FiyatTarih, KosulTarih;
    Numbered<double, 3> IskOran;  // general discounts
    uint8_t ListeFiyat = 0;
    int16_t VadeGunu = 0;
    double PesinIskOran = 0, GecikmeKatSayisi = 0;  // for paying earlier and later
    struct TVade {
        int16_t Gun = 0;
        uint8_t ListeFiyat = 0;
    };
    Numbered<TVade, 4> VadeDetay;
    Numbered<int, 3> GenelIskTipleri;
    Numbered<int, 6> SatirIskTipleri;
    TRangeIskonto GenelRangeIskonto, EkKosulRangeIskonto;
    TIlaveSekli IlaveSekli = isSifirDahil;
    TIskToplamSekli IskToplamSekli = tsKademeli;
    QDateTime SabitVadeTar;
    double FaizOrani = 0;
    int RisksizIcinVade = 0;
    TText<8> OdeKod;
    bool KosulSiparisVadeDegis = false;
};

struct TKosulDetay {
    TKosulKodu Kod;
    QDateTime BasTarih, BitTarih;
    TStokKodu StokKodu;
    TText<50> RaporKodu;  // one stock, or the code of a group
    int Vade = 0;
    bool Tutarmi = false;  // the discounts are amounts
    TIskontolar IskOranlari;
    QDateTime FiyatTarihi;
    uint8_t ListeFiyat = 0;
    TMalFazlasi MalFazlasi;
    TRangeIskonto DetayRangeIskonto, EkKosulDetayRangeIskonto;
    // currency and price of the line, price of the free stock
    int KalemDovTip = 0;
    double KalemBrutFiyat = 0, KalemMFBrutFiyat = 0;
    TIlaveSekli IlaveSekli = isSifirDahil;
    TIskToplamSekli IskToplamSekli = tsKademeli;
    QDateTime SabitVadeTar;
    bool CMHesapDahil = false, CiroIskDahil = false;
    double PesinIskOran = 0, GecikmeKatSayisi = 0;
    TText<8> vadekodu;
    uint8_t VADEHANGIISK = 0;
    int16_t VADEISKONTOTIPI = 0;
    int OlcuBr = 0;
    QString MalFIskIliski;
    bool MalFiskGrupMu = false;
    QChar MalFiskTutMik = 'M';
    QString StokIliski, IskontoStokIliski;  // restrictions over the stocks
    uint8_t FireHangiIsk = 0;
    int16_t FireIskontoTipi = 0;
    TText<30> FIYATGRUBU;
    Numbered<double, 3> MiktarAraligi;
    QString IslemTipi;  // "G": for a group of lines
    bool BaskinKosul = false;
    double IncKeyNo = 0;
    bool Kapatilmis = false;
    // What is in the price and not on the line: the days until payment, and the discounts as they were before.
    int FiyattakiGun = 0;
    std::shared_ptr<const TKosulDetay> FiyattakiIskontolar;
    bool PriceFollowsQuantity() const
    {
        const TKosulDetay* in = FiyattakiIskontolar.get();
        return in && (in->DetayRangeIskonto.Varmi || in->EkKosulDetayRangeIskonto.Varmi);
    }
};

struct TIlaveSartlar {  // a further condition that fits the document
    uint8_t KodTuru = 0;
    TText<100> Kod, Aciklama;
    QDateTime BasTarih, BitTarih;
    TKosulKodu KosulKodu;
    THangiBilgiler HangiBilgiler = hbGenel;
    TIlaveSekli IlaveSekli = isSifirDahil;
    TIskToplamSekli IskToplamSekli = tsKademeli;
    int16_t KosulOncelik = 0;
};
