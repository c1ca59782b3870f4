/*
 * Tests codes against the tables they come from and sets up the lists to pick them from.
 * CodeExists and PickerOf share ConditionOf, but a group is handled apart: CodeExists tests it
 * itself, while a list gets it from CodesWithin.
 */
#include "suite/cards/card_lookups.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/links/label_link.h"

static QString ConditionOf(const TCardLookup& lookup)
{
    return lookup.ofBranch ? BranchCondition(NeededSession().Branch()) : lookup.condition;
}

bool CodeExists(const TCardLookup& lookup, const QString& code, const QString& group)
{
    // A row without a group belongs to all groups. For a lookup with a group this test replaces
    // ConditionOf, so neither the branch nor the lookup's own condition is applied.
    const QString condition =
        lookup.group ? Sql("(%1 = %2 OR %1 IS NULL)", SqlPiece{lookup.group}, group) : ConditionOf(lookup);
    return TXQuery().RecSQL(Sql("SELECT 1 FROM %1 WHERE %2 = %3 AND %4", SqlPiece{lookup.table}, SqlPiece{lookup.key},
        code, SqlPiece{condition.isEmpty() ? "1 = 1" : condition}));
}

TPickerRequest PickerOf(const TCardLookup& lookup, const QString& caption)
{
    return {.table = lookup.table,
        .columns = {{lookup.key, "#-9104"}, {lookup.name, "#-9105"}},
        .restriction = {ConditionOf(lookup), {}},
        .caption = caption};
}

// Only for a lookup with a group column.
TTableCondition CodesWithin(const TCardLookup& lookup, const QString& group)
{
    return TTableCondition().And(QString("%1 = $1 OR %1 IS NULL").arg(lookup.group), {group});
}

void SetLookup(TRehberBtn& button, const TPickerRequest& request)
{
    button.LUTableName = request.table;
    button.LUFields = request.columns;
    button.LURestriction = request.restriction;
    button.LUFormCaption = request.caption;
}

void ConnectLookup(TWinControl& field, const TCardLookup& lookup, const QString& caption)
{
    TComponent& form = *field.Owner();
    // The button is found by name beside the field, under the same owner: Kod needs a KodRehBtn.
    auto& button = dynamic_cast<TRehberBtn&>(*form.FindComponent(field.Name() + "RehBtn"));
    SetLookup(button, PickerOf(lookup, caption));
    button.LUCustomEdit = &field;

    // No link where the codes are kept by the very program that is running.
    const bool ownProgram = lookup.program.module == NeededSession().Module()
        && lookup.program.program == NeededSession().Program();
    if (*lookup.control && !ownProgram)
        LinkLabelOf(field, lookup.program, lookup.control);
}

void OpenProgramAt(TProgramNo program, const char* control, const QString& code)
{
    TKorFormLink{.ModulNo = program.module, .ProgramNo = program.program, .Controls = {{control, code}}}.LinkExecute();
}
