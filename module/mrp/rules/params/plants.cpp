/*
 * Reads which branches and depots belong to each factory and turns those lists into SQL conditions
 * for other queries. Load fills a TMRPPlants with one query; afterwards its methods only read what
 * was loaded. A factory code has an effect only once some row names a factory other than "00000":
 * PlantCondition and MgpSessionName both ask IsPlantFilterActive for that.
 */
#include "module/mrp/rules/params/plants.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"

static SqlPiece AmongCodes(const QString& column, const std::vector<int>& codes)
{
    if (codes.empty())
        return {"TRUE"};
    QStringList texts;
    for (const int code : codes)
        texts += QString::number(code);
    return {column + " IN (" + texts.join(',') + ')'};
}

SqlPiece TMRPSubeDepoParams::SubeListSQL(const QString& column) const { return AmongCodes(column, branches); }
SqlPiece TMRPSubeDepoParams::DepoListSQL(const QString& column) const { return AmongCodes(column, depots); }

SqlPiece TMRPSubeDepoParams::Condition(const QString& branchColumn, const QString& depotColumn) const
{
    QStringList places;
    // An empty list must not add its part: it would read "TRUE", and "TRUE or ..." lets every row
    // through.
    if (!branches.empty())
        places += SubeListSQL(branchColumn).text;
    if (!depots.empty())
        places += DepoListSQL(depotColumn).text;
    // The parentheses keep the "or" together when a caller adds more conditions with "and".
    return {places.isEmpty() ? branchColumn + " = k_sube()" : '(' + places.join(" or ") + ')'};
}

TMRPPlants TMRPPlants::Load() { return Load(NeededSession().Connection()); }

TMRPPlants TMRPPlants::Load(TKorvanBaseDbConnection& company)
{
    TMRPPlants read;
    const auto rows = company.run(
        "select fabrika_kodu, coalesce(subedepo, 0), sdkod from tblurmsubedepo order by 1, 2, 3");
    for (size_t i = 0; i < rows->rows(); i++) {
        const auto text = [&](size_t column) {
            return QString::fromStdString(std::string(rows->text(i, column).value_or("")));
        };
        const QString plant = text(0);
        // Rows with an empty or the default code never switch the factories on.
        read.several |= !plant.isEmpty() && plant != DefaultPlant;
        TMRPSubeDepoParams& lists = read.plants[plant];
        // A row without sdkod still makes the factory known, with empty lists.
        if (!text(2).isEmpty())
            (text(1) == "0" ? lists.branches : lists.depots).push_back(text(2).toInt());
    }
    return read;
}

SqlPiece TMRPPlants::PlantCondition(const QString& FabrikaKodu, const QString& column) const
{
    return {IsPlantFilterActive(FabrikaKodu) ? Sql("%1 = %2", SqlPiece{column}, FabrikaKodu) : QString("TRUE")};
}

QString TMRPPlants::MgpSessionName(const QString& FabrikaKodu) const
{
    return IsPlantFilterActive(FabrikaKodu) ? "MGP/" + FabrikaKodu : QString("MGP");
}

QStringList TMRPPlants::Codes() const
{
    QStringList codes{DefaultPlant};
    for (const auto& [code, lists] : plants)
        if (!code.isEmpty() && code != DefaultPlant)
            codes += code;
    return codes;
}

const TMRPSubeDepoParams& TMRPPlants::FindIt(const QString& FabrikaKodu) const
{
    // Static, because a reference to it is returned; its empty lists restrict nothing.
    static const TMRPSubeDepoParams everything;
    const auto found = plants.find(FabrikaKodu);
    return found == plants.end() ? everything : found->second;
}

TMRPSubeDepoParams TMRPPlants::OfAll() const
{
    TMRPSubeDepoParams all;
    for (const auto& [code, lists] : plants) {
        all.branches.insert(all.branches.end(), lists.branches.begin(), lists.branches.end());
        all.depots.insert(all.depots.end(), lists.depots.begin(), lists.depots.end());
    }
    return all;
}

bool PlantCodeExists(const QString& FabrikaKodu)
{
    // The select list is empty, since only the number of rows matters.
    return Database().run("select from tblurmsubedepofabrika where fabrika_kodu = $1", {TextCell(FabrikaKodu)})->rows();
}
