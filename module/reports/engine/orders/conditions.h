// The conditions of a statement that a report puts together from its options.
#pragma once
#include "module/core/sql/conditions.h"

struct TNumberRange {
    double first = 0, last = 0;  // 0: no bound
    bool Holds(long double value) const;
};

struct TStockCardRanges {
    TTextBounds group{}, code1{}, code2{}, supplier{};
};

QString VisibleBranches(const QString& column);  // the head office sees those of its business unit, a branch itself
// Joins a sub-query that names columns of the tables before it. Their rows stay where it has none.
SqlPiece JoinForEachRow(const QString& select, const char* alias);
// The columns YAPKOD and CLC_YAPACIK of the lines of this name.
SqlPiece VariantColumnsOf(const QString& lines);
