// Serials out of a workbook. They pass the checks of typed ones; a refused row says why.
#pragma once
#include "module/stock/serials/serial_entry.h"
#include "module/ui/import/data_import.h"

struct TSeriExcelData : TFormExcelData {
    QString SeriNo, SeriNo2, SeriNo3, SeriNo4;
    double Miktar = 0, Miktar2 = 0;
    QString Aciklama1, Aciklama2, Aciklama3, Aciklama4;
    QDateTime SKT;
    QString Barkod;

    TSeri_Rec Serial() const;
};

TImportRowClass SerialImportClass();  // with the columns that the company uses
void ImportSerials(TSeriGirisi& entry, const TImportRows& rows, const TOnImportProgressDone& done);
