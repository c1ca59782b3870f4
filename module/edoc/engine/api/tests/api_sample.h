// An invoice as another program would hand it in, for the company DEMO of TTwoCompanies.
#pragma once
#include "module/edoc/engine/api/api_builder.h"
#include "module/edoc/engine/ubl/tests/ubl_sample.h"

// An invoice that is built up call by call: the constructor names the customer, each line adds to
// the totals, and Convert hands over what has been gathered. The header is a reference into
// source, so a change to either is seen in both.
struct TApiSample {
    TApiSample()
    {
        header = {.FatirsNo = "dmw" + Today().toString("yyyy") + "000000007",
            .CariKod = "120100",
            .CariIsim = "Ortak",
            .Tarih = Today(),
            .CariVergi_Numarasi = "9876543217",
            .CariVergi_Dairesi = "Kavaklıdere",
            .CariIl = "Ankara",
            .CariIlce = "Çankaya",
            .CariUlkeAdi = "TR"};
    }
    // Takes back what TaxRow may have switched on, so that the next sample is again taxed by its
    // rates.
    ~TApiSample() { RemoveSetting("EFATURA", "TAXARATABLOKULLAN"); }

    TEFaturaKalem& Lamps(double vatRate = 20)  // ten at 100
    {
        const size_t count = source.Kalemler.size();
        header.KdvDetay.at(count) = {vatRate, 10 * vatRate};
        header.BrutTutar += 1000;
        header.KDV += 10 * vatRate;
        header.GenelToplam += 1000 + 10 * vatRate;
        return source.Kalemler.emplace_back(TEFaturaKalem{.Sira = 10 * int(count + 1),
            .StokKodu = "STK-001",
            .StokAdi = "Lamba",
            .OlcuBr = "AD",
            .Stra_GCMik = 10,
            .Stra_BF = 100,
            .Stra_Kdv = vatRate});
    }
    // Derives from what is there, so it must follow the last line: 1200 becomes 30 and a price of
    // 100 becomes 2.50.
    void InDollars()  // at 40
    {
        header.DovTip = 1;
        header.DovizBrutTutar = header.BrutTutar / 40;
        header.DovizKDV = header.KDV / 40;
        header.DovTutar = header.GenelToplam / 40;
        for (TEFaturaKalem& line : source.Kalemler)
            line.Stra_DovTip = 1, line.Stra_DovFiat = line.Stra_BF / 40;
    }
    // The amount follows from base and percent: 200 at 90 gives 180. Header totals are left alone,
    // so the caller must adjust them himself.
    void TaxRow(const char* name, const char* code, double base, double percent)  // of the header and the first line
    {
        WriteSetting("EFATURA", "TAXARATABLOKULLAN", "E");
        const TEfaturaUstTax row{name, code, base, base * percent / 100, percent};
        source.UstTaxlar.push_back(row);
        // The 10 is the Sira of the first line, and the size after the push serves as the running
        // number: 1, then 2.
        source.KalemTaxlar.push_back({row, 10, int(source.UstTaxlar.size())});
    }
    QByteArray Convert() { return FaturaToEfaturaAPIUBL(source, options, codes, Validated); }

    TGnlEFatura source;
    TEFaturaUst& header = source.UstBilgiler;
    TEDocOptions options;
    TEDocCodes codes;
};
