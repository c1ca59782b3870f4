#include "module/maintenance/engine/notices.h"
#include "module/maintenance/rules/records.h"

// Nobody is told yet.
void BakimEmriBildir(const TBakimEmri&, TBakimBildirimi) {}
