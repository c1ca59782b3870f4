// Maintenance work is defined once, in a template, and copied to the record of each order that follows it.
#pragma once
#include "module/maintenance/rules/kinds.h"
#include <QDateTime>

struct TBakimRefData {
    TMakineBakimRefTip RefType = mbrtNone;
    int RefId = 0;
};
// All operations with their stocks and workers, and the stocks and workers of the whole. The new operations are open,
// and planned from start to end. Joins the open transaction, or has one of its own.
void BakimIslemleriniKopyala(
    const TBakimRefData& source, const TBakimRefData& target, const QDateTime& start, const QDateTime& end);
