// A saved producer receipt as print designs see it: its own amounts, and what follows from them.
#pragma once
#include "module/edoc/engine/producer/deductions.h"

struct TProducerPrintRecord {
    MustFis_Yapi Header;
    std::vector<MustKalem_Yapi> Lines;
    TDesignData DesignData() const;
};

// Of a receipt that is not there it has the number alone.
TProducerPrintRecord ReadMustahsilPrintRecord(const QString& FatirsNo);
