// What a run calculates with, from the tables: with as many statements for thousands of stocks as for one.
#pragma once
#include "module/mrp/rules/params/parameters.h"
#include "module/mrp/rules/params/plants.h"
#include "module/mrp/rules/run/options.h"
#include "module/mrp/rules/run/records.h"

namespace mrp {

struct TGirdiKaynagi {
    const TMRPProcessOptions& Secenekler;
    const TMrpPar& Par;
    const TMRPPlants& Fabrikalar;
    TTextIds& Ids;
};

// The caller sees to it that all is read as it was at one moment. Without plan rows nothing else is read.
TGirdi GirdiOku(const TGirdiKaynagi& Kaynak);

}  // namespace mrp
