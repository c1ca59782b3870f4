/*
 * Turns the description of a cost source into pieces of SQL and runs the statements made of them
 * on the session's connection. One group of functions picks the table or view and the price
 * expressions by how extra costs count; the other writes the conditions on stock, branch,
 * warehouse, variant and kind of movement. IsOfSource leaves the stock as $1, so its statements go
 * through ReadAbout, which binds that one parameter. It doesn't look at transfers: callers add
 * ChangesCosts for them.
 */
#include "module/costing/rules/stockcost/cost_source.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/document_lines.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include <atomic>

std::unique_ptr<db::Result> ReadAbout(const QString& asked, const QString& statement)
{
    return NeededSession().Connection().run(statement.toStdString(), {asked.toStdString()});
}

bool CostingSwitch(const char* name) { return GetCachedParamQueryBySQL("MALIYETPARAM")->IsOn(name); }

// Asked until the answer is yes: a database without the view may get it while the program runs.
static void CheckStharEkMaliyet()
{
    static std::atomic<bool> found = false;
    if (!found && !db::TableExists(NeededSession().Connection(), "stharekmaliyet"))
        RaiseWarning(Msg(4, 2561, "The movements with extra costs (STHAREKMALIYET) are missing in the database."));
    found = true;
}

const char* MovementsWith(TEkMaliyetVar extraCosts)
{
    CheckStharEkMaliyet();
    switch (extraCosts) {
    case emvNo: return "tblmaliyethareket";
    case emvSerbestDagHaric: return "tblstharfaturaliekmaliyet";
    default: return "tblstharekmaliyet";
    }
}

const char* ExtraCostOf(TEkMaliyetVar extraCosts) { return extraCosts == emvNo ? "0" : "m.ekmaliyet"; }
SqlPiece CostOfPurchase(TEkMaliyetVar extraCosts) { return NetPriceOf("m", 1, ExtraCostOf(extraCosts)); }

SqlPiece CostOfReturn(TEkMaliyetVar extraCosts)
{
    // A return without a cost stays at 0 even if vouchers spread something over it, or the extra
    // alone would pass for its cost: 12 with an extra of 2 gives 14, but 0 with 2 gives 0.
    return {extraCosts == emvNo ? "sthar_iaf" : "(sthar_iaf + case when sthar_iaf > 0 then ekmaliyet else 0 end)"};
}

SqlPiece IsOneOf(std::initializer_list<TMovementKind> kinds)
{
    QStringList letters;
    for (const TMovementKind kind : kinds)
        letters += QChar(char(kind));
    return {Sql("maliyetturu in %1", letters)};
}

SqlPiece IsInBranches(TCostScope scope)
{
    switch (scope) {
    case TCostScope::Branch: return {Sql("sube_kodu = %1", NeededSession().Branch())};
    case TCostScope::ReportBranches: return {"sube_kodu in (select sube_kodu from raporsubeler)"};
    default: return {"true"};
    }
}

SqlPiece IsOfSource(const TCostSource& source)
{
    QString which = Sql("stok_kodu = %1 and %2", kAsked, IsInBranches(source.scope));
    if (!source.variant.isEmpty())
        which += Sql(" and yapkod = %1", source.variant);
    // Where the switch is off, the condition is false and no row is found, instead of the figures
    // of all warehouses passing for those of one.
    if (source.warehouse > 0)
        which += CostingSwitch("DEPO_BAZINDA_MALIYET") ? Sql(" and depo_kodu = %1", source.warehouse) : " and false";
    return {which};
}

// Transfers inside what counts change nothing: all of them for the company, else those that stay in their branch. A
// single warehouse gains and loses by them.
SqlPiece ChangesCosts(const TCostSource& source)
{
    using enum TMovementKind;
    // Below, "not ... in" yields null for a movement without a letter and so drops it. Here no
    // kind is excluded, so that has to be said outright.
    if (source.warehouse > 0)
        return {"maliyetturu is not null"};
    return {"not "
        + (source.scope == TCostScope::Company ? IsOneOf({Transfer, BranchTransfer}) : IsOneOf({Transfer})).text};
}
