// A saved producer receipt, calculated anew, as print designs see it.
#pragma once
#include "module/edoc/engine/producer/deductions.h"

struct TProducerPrintRecord {
    MustFis_Yapi Header;
    std::vector<MustKalem_Yapi> Lines;
    TDesignData DesignData() const;
};

// Of a receipt that is not there it has the number alone.
TProducerPrintRecord ReadMustahsilPrintRecord(const QString& FatirsNo);
