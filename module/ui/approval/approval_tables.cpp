/*
 * Resolves a comma-separated list of table names into carriers, each a table with one pair of
 * approval columns, and builds SQL text from them. The constructor tries the catalogue for each
 * name and turns to the database for names not found there. Lock and MarkApproved run nothing
 * themselves: they return statements, and the caller has to execute them in the order given.
 */
#include "module/ui/approval/approval_tables.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include <QRegularExpression>

// SQL Server takes the lock as a hint after the table name, the other dialect as a clause at the
// end. A select therefore carries both pieces, and one of them is always empty.
const char* RowLockClause() { return IsMsSqlDatabase() ? "" : " For Update"; }
const char* RowLockHint() { return IsMsSqlDatabase() ? " With (UpdLock)" : ""; }

TApprovalTables::TApprovalTables(const QString& names, int module)
{
    for (const QString& written : names.split(',', Qt::SkipEmptyParts)) {
        const QString name = written.trimmed();
        const db::Table* table = db::CatalogueOf(name.toStdString());
        if (!table) {
            AddOwnTable(name, module);
            continue;
        }
        // A table with ONAYNUM, ONAYTIPI, VONAYNUM and VONAYTIPI gives two carriers, so
        // MarkApproved updates it once for each pair. A table with neither pair adds nothing and
        // raises nothing.
        for (const std::string pair : {"", "V"})
            if (table->column(pair + "ONAYNUM") && table->column(pair + "ONAYTIPI"))
                carriers.push_back({QString::fromStdString(table->name), QString::fromStdString(pair),
                    table->column("SURUM") != nullptr});
    }
}

// A company's scripts have tables of their own, which only the database knows.
void TApprovalTables::AddOwnTable(const QString& name, int module)
{
    constexpr int scripts = 5000;
    // The name goes into the statements as a bare piece of SQL, so only a letter followed by word
    // characters gets through.
    static const QRegularExpression plain(R"(\A[A-Za-z]\w*\z)");
    if (name.contains(plain)) {
        // For a script module the name ABC means TBLABC if that table exists; otherwise ABC itself
        // is tried.
        const bool isView = module == scripts && db::TableExists(Database(), "TBL" + name.toStdString());
        const QString table = isView ? "TBL" + name : name;
        const auto has = [&](const char* column) { return db::ColumnExists(Database(), table.toStdString(), column); };
        // Unlike a catalogued table, one found here without both columns ends in the warning
        // below.
        if (has("ONAYNUM") && has("ONAYTIPI"))
            return carriers.push_back({table, {}, false});
    }
    RaiseWarning(Msg(33003, "No table carries approvals under the name").arg(name));
}

std::vector<std::string> TApprovalTables::Lock(int approval) const
{
    if (carriers.empty())
        return {};
    return {Sql("Select 1 From %1%2 Where ONAYNUM = %3%4", SqlPiece{carriers[0].table}, SqlPiece{RowLockHint()},
        approval, SqlPiece{RowLockClause()})
                .toStdString()};
}

std::vector<std::string> TApprovalTables::MarkApproved(int approval) const
{
    std::vector<std::string> statements;
    for (const auto& [table, pair, versioned] : carriers) {
        // Movements on accounts are changed only by who holds their customers, as a closing does.
        if (table.compare("TBLCAHAR", Qt::CaseInsensitive) == 0)
            statements.push_back(
                Sql("Select K_HOLD_MOVEMENTS(Array(Select INC_KEY_NUMBER From TBLCAHAR Where ONAYNUM = %1))", approval)
                    .toStdString());
        // A null SURUM counts as 0 and becomes 1. With the pair V and approval 7 the text sets
        // VONAYTIPI where VONAYNUM = 7.
        statements.push_back(Sql("Update %1 Set %2ONAYTIPI = 'A'%3 Where %2ONAYNUM = %4", SqlPiece{table},
            SqlPiece{pair}, SqlPiece{versioned ? ", SURUM = Coalesce(SURUM, 0) + 1" : ""}, approval)
                                 .toStdString());
    }
    return statements;
}
