/*
 * Builds the SQL that says which products a fetch starts from: those of the plan, the schedule or
 * the open work orders. The three selects give the same columns in the same order, so that one can
 * take the place of another; a change of columns has to be made in all of them. WorkOrdersOfPlant
 * supplies the plant condition for the last.
 */
#include "module/mrp/rules/recipes/sources.h"

SqlPiece ProductsOfPlan(const TMRPPlants& plants, const QString& FabrikaKodu)
{
    // The nulls carry a cast because a bare null would leave the column without a definite type.
    return {Sql("(select distinct mamul_kodu stok, yapkod, coalesce(altrecno, 0) altrecno, null::text isemrino, 0 ust,"
                " yedek setno, null::text seviye, 0::numeric pay from mrpplan where %1)",
        plants.PlantCondition(FabrikaKodu))};
}

SqlPiece ProductsOfSchedule()
{
    return {"(select distinct stok_kodu stok, yapkod, 0 altrecno, null::text isemrino, 0 ust, null::text setno,"
            " null::text seviye, 0::numeric pay from mpstra)"};
}

SqlPiece WorkOrdersOfPlant(const TMRPPlants& plants, const QString& FabrikaKodu)
{
    const QString code = FabrikaKodu.isEmpty() ? DefaultPlant : FabrikaKodu;
    const TMRPSubeDepoParams& own = plants.FindIt(code);
    const auto among = [&](const QString& none, const SqlPiece& listed) -> QString {
        // Work orders without a branch or depot fall to the default plant; otherwise no plant
        // would plan them.
        return '(' + (code == DefaultPlant ? none + " or " + listed.text : listed.text) + ')';
    };
    const QString ofBranch = among("subekodu is null", own.SubeListSQL("subekodu")),
                  ofDepot = among("coalesce(depo_kodu, 0) = 0", own.DepoListSQL("depo_kodu"));
    // A plant with neither branches nor depots sets no limit and gets all work orders.
    if (own.branches.empty())
        return {own.depots.empty() ? QString("true") : ofDepot};
    // The outer brackets keep the "or" together when the caller joins conditions with "and".
    return {own.depots.empty() ? ofBranch : '(' + ofBranch + " or " + ofDepot + ')'};
}

SqlPiece ProductsOfWorkOrders(const TMRPPlants& plants, const TIsEmriSecimi& choice)
{
    // Once BasTar is valid, work orders without a delivery date drop out too, since a comparison
    // with null is not true.
    return {
        Sql("(select stok_kodu stok, yapkod, 0 altrecno, isemrino::text, 0 ust, null::text setno, null::text seviye,"
            " 0::numeric pay from isemri where coalesce(kapali, 'H') <> 'E' and %1 and %2 and %3)",
            SqlPiece{choice.ReworklerDahil ? "true" : "coalesce(rework, 'H') <> 'E'"},
            SqlPiece{choice.BasTar.isValid() ? Sql("teslim_tarihi >= %1", choice.BasTar) : QString("true")},
            WorkOrdersOfPlant(plants, choice.FabrikaKodu))};
}
