// Serials out of a workbook. They pass the checks of typed ones; a refused row says why.
#pragma once
#include "module/stock/serials/serial_entry.h"
#include "module/ui/tools/data_import.h"

struct TSeriExcelData {
    QString SeriNo, SeriNo2, SeriNo3, SeriNo4;
    double Miktar = 0, Miktar2 = 0;
    QString Aciklama1, Aciklama2, Aciklama3, Aciklama4;
    QDateTime SKT;
    QString Barkod;

    static TSeriExcelData Read(const TImportList::TCells& cells);  // a text where a number or a date belongs raises
    TSeri_Rec Serial() const;
};
TImportList SerialImportList(TSeriGirisi& entry);  // with the columns that the company uses
