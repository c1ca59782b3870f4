// What a premium amounts to: its movements are gathered by groups of products, and each group gives what its tier says.
// Works on plain values.
#pragma once
#include "module/costing/rules/premium/premium_definition.h"

struct TPrimStok {  // shared by its movements
    QString StokKodu, StokAdi, GrupKodu, Kod1, Kod2, Kod3, Kod4, Kod5;
    std::array<QString, 3> OlcuBirimiAdlari;
    std::array<double, 3> OlcuBirimiDegerleri{1, 1, 1};  // of each unit in a piece
};

struct TPrimeEsasKalem {  // a movement that earns the premium
    int IncKeyNo = 0;
    std::shared_ptr<const TPrimStok> Stok;
    QString CariKodu, FisNo;
    QDateTime Tarih;
    QChar FaturaTipi;  // letter of the document's kind; X: producer receipt
    QChar HareketTuru;
    double GCMik = 0, GCMik2 = 0, Cevrim = 0;
    int OlcuBirimi = 0;
    double StharNF = 0, StharBF = 0;  // prices in lira
    double KDVOran = 0;
    bool FaturaKDVDahilMi = false;
    Numbered<double, 6> Iskonto;  // percentages
    int DovizTipi = 0;
    double DovizFiyati = 0;
    QString DovizIsim;
    bool DovizliHesapla = false;  // its turnover is in that currency

    int UrunGrubu = 0;                           // its place in the definition
    bool AddToCalculation = true;                // the user may leave it out
    double OncekiBrutPay = 0, OncekiNetPay = 0;  // what earlier premiums gave for a lira of its turnover

    bool IadeMi() const { return HareketTuru == 'L'; }
    double BrutFiyat() const { return DovizliHesapla ? DovizFiyati : StharBF; }
    double NetFiyat() const
    {
        return !DovizliHesapla ? StharNF : StharBF != 0 ? double((long double)StharNF * DovizFiyati / StharBF) : 0;
    }
    long double OlcuBirimMiktari(int unit) const
    {
        return (long double)GCMik * Stok->OlcuBirimiDegerleri[size_t(unit)];
    }
    long double GetBirimFiyatCiro() const { return (long double)BrutFiyat() * GCMik; }
    long double GetBrutCiro() const;  // without VAT
    long double GetNetCiro() const { return (long double)NetFiyat() * GCMik; }
    long double GetIskontoCiro(int discounts) const;  // gross less so many of its discounts
    long double GetCiro(const TPrimTanim& definition) const;
};

struct TOncekiPrim {  // what a group of products gave before, and the movements that earned it, returns with a minus
    double Tutar = 0;
    std::vector<int> StokHarList;
};
// Each premium belongs to its movements by their turnover. "others" are those of its list that this run does not count.
void OncekiPrimleriYansit(std::vector<TPrimeEsasKalem>& movements, std::vector<TPrimeEsasKalem> others,
    const std::vector<TOncekiPrim>& earlier);

struct TPrimToplami {
    long double GCMik = 0, NetTutar = 0, BrutTutar = 0, IskontoluTutar = 0;
    long double Matrah(MatrahTurleri kind) const;
    TPrimToplami& operator+=(const TPrimToplami& more);
};

struct TPrimEsasUrunGrubu {
    int UrunGrubu = 0;  // its place in the definition
    TPrimToplami Toplam;
    QString BelgeDovIsim;
    std::vector<int> StokHarList;           // its movements, returns with a minus
    TUrunGrubuKalemBilgi UrunGrubuAraligi;  // the tier that it reached
    double PrimTutar = 0;
};

struct TPrimHesabi {
    std::vector<TPrimEsasUrunGrubu> Gruplar;  // as their movements come; fixed amounts without movements stand last
    TPrimToplami Toplam;                      // of all groups
    double ToplamPrimTutari() const;
    QString PrimDovIsim() const { return Gruplar.empty() ? QString() : Gruplar.front().BelgeDovIsim; }
};

TPrimHesabi PrimHesapla(const TPrimTanim& definition, const std::vector<TPrimeEsasKalem>& movements);
