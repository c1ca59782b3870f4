// The products that a plan begins with, for TReceteSeviyeleri: as a table of its statement.
#pragma once
#include "module/mrp/rules/params/plants.h"

SqlPiece ProductsOfPlan(const TMRPPlants& plants, const QString& FabrikaKodu);  // MRPPLAN
SqlPiece ProductsOfSchedule();                                                  // MPSTRA

struct TIsEmriSecimi {
    QString FabrikaKodu;
    bool ReworklerDahil = false;  // work orders that repair what was produced
    QDateTime BasTar{};           // due from this day on; none: all
};
SqlPiece ProductsOfWorkOrders(const TMRPPlants& plants, const TIsEmriSecimi& choice);  // the open ones

// A factory has the work orders of its branches and those of its depots; the main one also those that name neither.
SqlPiece WorkOrdersOfPlant(const TMRPPlants& plants, const QString& FabrikaKodu);
