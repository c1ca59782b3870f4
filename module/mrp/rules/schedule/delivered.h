// What customers have of their orders, as all planning counts it.
#pragma once
#include "module/core/sql/literals.h"

namespace mps {

// Of lines of TBLSIPATRA. What depots have moved for an order has not left the house.
SqlPiece DeliveredOf(const QString& lines);

}  // namespace mps
