/*
 * Lets the user choose a program and then one of its records, and makes a link of both. The wizard
 * offers only programs whose action has a list; GetKorLinkWithLookup skips that first step for a
 * known program.
 */
#include "module/ui/links/link_actions.h"
#include "module/data/cards/users_directory.h"
#include "module/ui/controls/table_picker.h"

std::optional<TKorFormLink> TKorFormlinkFactory::ShowLinkWizard()
{
    const TModuleEngine programs(
        [](int module, int program) { return LookupOf(GetLinkAction(module, program)) != nullptr; });
    TPickerRequest request{.columns = {{"ModInfo", "#-547"}, {"ProgNo", "#-579"}, {"ProgName", "#-557"}},
        .returnColumns = {"ModNo"},
        .caption = "#-6149"};
    for (const auto& program : programs.List)
        request.rows.push_back(
            {program->ModInfo(), QString::number(program->ProgNo), program->ProgName, QString::number(program->ModNo)});
    const auto chosen = request.rows.empty() ? std::nullopt : ShowTablePicker(request);
    if (!chosen)
        return {};
    const TKorLinkAction action = GetLinkAction((*chosen)["ModNo"].toInt(), (*chosen)["ProgNo"].toInt());
    // Closing the list without a choice still gives a link to the program, with empty values in
    // its controls.
    TKorFormLink link = GetKorLink(action, ShowActionLookup(action).value_or(QStringList()));
    // Controls[0] exists because the programs offered have a lookup, and the actions there have at
    // least one control.
    if (link.isValid())
        link.Description = link.Controls[0].CtrlValue + " - " + (*chosen)["ProgName"];
    return link;
}

std::optional<TKorFormLink> TKorFormlinkFactory::GetKorLinkWithLookup(int module, int program)
{
    const TKorLinkAction action = GetLinkAction(module, program);
    if (action == ActNone)
        return {};
    return GetKorLink(action, ShowActionLookup(action).value_or(QStringList()));
}
