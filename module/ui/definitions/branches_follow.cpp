/*
 * Carries changes in the rows of the session's branch over to the other branches of its unit. The
 * constructor reads the rows cell by cell as text; Follow reads them again and compares. A cell
 * with another text leads to an update, a row that was not there to an insert. Only rows present
 * now are walked, so a deleted row stays in the other branches.
 */
#include "module/ui/definitions/branches_follow.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/settings/param_rows.h"
#include "platform/database/schema.h"
#include "platform/ui/questions.h"

bool AskWhetherBranchesFollow()
{
    return HasBranches() && NeededSession().Company().MerkezMi
        && ShowMessageDialog(Msg(20122, "Change it in the other branches"), mkYesNo) == mrYes;
}

// What tells the rows of a branch apart: columns, and one text of them.
static std::vector<std::string> KeyOf(const std::string& table)
{
    std::vector<std::string> columns = db::CatalogueOf(table)->key;
    std::erase(columns, "sube_kodu");
    return columns;
}

static std::string RowKey(const std::string& table, const std::string& alias)
{
    // For key columns a and b and alias h this gives concat_ws(chr(1), '', h.a, h.b). The
    // separator keeps ab, c apart from a, bc.
    std::string text = "concat_ws(chr(1), ''";
    for (const std::string& column : KeyOf(table))
        text += ", " + alias + '.' + column;
    return text + ')';
}

static std::map<std::pair<std::string, std::string>, std::string> Read(const std::string& table)
{
    // Each row becomes one entry for each column but the two left out. Null is read as an empty
    // text, so going from null to empty is no change.
    const auto cells = Database().run("select " + RowKey(table, "t") + ", s.key, coalesce(s.value, '') from " + table
            + " t cross join lateral jsonb_each_text(to_jsonb(t)) s where sube_kodu = $1"
              " and s.key not in ('sube_kodu', 'inckeyno')",
        {std::to_string(NeededSession().Branch())});
    std::map<std::pair<std::string, std::string>, std::string> settings;
    for (size_t i = 0; i < cells->rows(); i++)
        settings[{std::string(cells->text(i, 0).value_or("")), std::string(*cells->text(i, 1))}] = *cells->text(i, 2);
    return settings;
}

TFollowingBranches::TFollowingBranches(const std::vector<std::string>& tables)
{
    for (const std::string& table : tables)
        before[table] = Read(table);
}

void TFollowingBranches::Follow() const
{
    const std::string own = std::to_string(NeededSession().Branch()),
                      unit = std::to_string(NeededSession().Company().IsletmeKodu);
    for (const auto& [table, settings] : before) {
        const std::vector<std::string> key = KeyOf(table);
        for (const auto& [place, now] : Read(table)) {
            const auto old = settings.find(place);
            const std::string& column = place.second;
            // A new row brings an entry for each of its columns; only that of the first key column
            // inserts, so it happens once. The row is copied whole with just sube_kodu replaced. A
            // row whose key was changed counts as new too.
            if (old == settings.end() && !key.empty() && column == key[0])  // a new row, where they have none
                Database().run("insert into " + table
                        + " select (jsonb_populate_record(h, jsonb_build_object("
                          "'sube_kodu', b.sube_kodu))).* from "
                        + table
                        + " h join tblsubeler b on b.sube_kodu <> $1 and"
                          " b.isletme_kodu = $2 where h.sube_kodu = $1 and "
                        + RowKey(table, "h") + " = $3 on conflict do nothing",
                    {own, unit, place.first});
            // When the own value goes from 5 to 8, a branch that has 5 gets 8 and one that has 7
            // keeps it. The new value comes from the column itself, not from its text, and so
            // keeps its type.
            if (old != settings.end() && old->second != now)
                Database().run("update " + table + " b set " + column + " = h." + column + " from " + table
                        + " h where h.sube_kodu = $1 and b.sube_kodu <> $1 and b.sube_kodu in"
                          " (select sube_kodu from tblsubeler where isletme_kodu = $2) and "
                        + RowKey(table, "h") + " = $3 and " + RowKey(table, "b")
                        + " = $3 and coalesce(to_jsonb(b)->>$4::text, '') = $5",
                    {own, unit, place.first, column, old->second});
        }
    }
    ForgetParamQueries();
}
