// The factories for which a company plans. Only when it has another one than "00000" do plans, runs and their tables
// tell factories apart. Each run reads them anew.
#pragma once
#include "module/core/sql/literals.h"
#include <map>
#include <vector>
class TKorvanBaseDbConnection;

inline const QString DefaultPlant = "00000";

struct TMRPSubeDepoParams {  // what belongs to a factory; nothing at all: everything does
    std::vector<int> branches, depots;
    SqlPiece SubeListSQL(const QString& column) const;  // "SUBE_KODU IN (1,2)"; "TRUE" without a restriction
    SqlPiece DepoListSQL(const QString& column) const;
    // Rows that stand in one of its branches or depots; where it has none, in the session's branch.
    SqlPiece Condition(const QString& branchColumn, const QString& depotColumn) const;
};

class TMRPPlants {
public:
    static TMRPPlants Load();  // of the session's company; raises when they cannot be read
    static TMRPPlants Load(TKorvanBaseDbConnection& company);

    bool IsMultiPlantMRPActive() const { return several; }
    // Rows of plans carry this code: the run's factory, or nothing when factories are not told apart.
    QString PlantFilter(const QString& FabrikaKodu) const { return several ? FabrikaKodu : QString(); }
    bool IsPlantFilterActive(const QString& FabrikaKodu) const { return !PlantFilter(FabrikaKodu).isEmpty(); }
    // "M.FABRIKA_KODU = 'F1'", or "TRUE" for the rows of all
    SqlPiece PlantCondition(const QString& FabrikaKodu, const QString& column = "FABRIKA_KODU") const;
    QString MgpSessionName(const QString& FabrikaKodu) const;  // "MGP" or "MGP/F1", in the proposals of a run
    QStringList Codes() const;                                 // the default one, too
    const TMRPSubeDepoParams& FindIt(const QString& FabrikaKodu) const;
    TMRPSubeDepoParams OfAll() const;

private:
    bool several = false;
    std::map<QString, TMRPSubeDepoParams> plants;
};

bool PlantCodeExists(const QString& FabrikaKodu);
