// One row of a workbook on its way to a transfer. Nobody is asked anything: the rate is that of the row's two amounts.
#pragma once
#include "module/banking/engine/transfers/transfers.h"
#include "module/ui/import/row_class.h"

struct TBnkHavaleExcelData : TFormExcelData {
    QString KorHesKodu, RGTipi;  // own account; "0" incoming, "1" outgoing
    QString ReferansNo;          // a whole number, or the series of the next one
    QDateTime BnkOpTarih, EffektifTarih;
    QString DekontNo, Yedek1;
    QString KarsiHesKod, KarsiBankaKodu, KarsiSubeKodu, KarsiBankaHesNo, IbanNo;
    int DovizTipi = 0;
    double DovizTutar = 0, Tutar = 0;
    QString Aciklama, KarsiAciklama, YevAciklama;
    QString MuhRefKod, ProjeKodu, PlasiyerKodu;
    QString GelGidKorHesKodu, GelGidMuhKodu, GelGidMuhRefKod, GelGidProjeKodu;  // the transaction charge
    double GelGidDovizTutar = 0, GelGidTutar = 0;
    QString VergiMuhKodu1, VergiMuhRefKod1, VergiProjeKodu1;  // the tax on it: only what the row names
    double VergiDovizTutar1 = 0, VergiTutar1 = 0;
};

struct TTransferImport {  // what the form has chosen
    int IslemTipi = dtCariHvl;
    QString KorHesKodu{};  // empty: each row names its account
    bool Gelen = false;    // for rows that name no direction
    QString Seri{};        // ... and no reference number
};

TImportRowClass TransferImportColumns(const TTransferImport& import);

// The record as it would be saved. EKorvanWarning says what is wrong with the row.
THavaleKaydi TransferOfRow(const TBnkHavaleExcelData& row, const TTransferImport& import);
