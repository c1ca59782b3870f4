/*
 * Collects unfinished work from all registered readers and keeps what belongs to a program that
 * the user is offered. Readers register through static TOpenWorkSource objects, before the first
 * call of OpenWorkOfUser.
 */
#include "module/ui/framework/open_work.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_choice.h"
#include "module/ui/framework/programs.h"

static std::vector<std::vector<TOpenWork> (*)()>& Sources()
{
    // Made on first use, so that static objects of other files can register whatever the order of
    // their initialisation.
    static std::vector<std::vector<TOpenWork> (*)()> sources;
    return sources;
}

TOpenWorkSource::TOpenWorkSource(std::vector<TOpenWork> (*read)()) { Sources().push_back(read); }

std::vector<TOpenWork> OpenWorkOfUser()
{
    std::vector<TOpenWork> all;
    std::vector<TProgramNo> programs;
    for (const auto read : Sources())
        for (TOpenWork& work : read()) {
            programs.push_back({work.Link.ModulNo, work.Link.ProgramNo});
            all.push_back(std::move(work));
        }
    // Rights are asked once for all entries, and not at all when there is nothing to show.
    if (!all.empty())
        programs = OfferedPrograms(programs);
    std::erase_if(all, [&](TOpenWork& work) {
        const auto isIts = [&](const auto& program) {
            return program.module == work.Link.ModulNo && program.program == work.Link.ProgramNo;
        };
        const auto row = std::ranges::find_if(ProgramTable(), isIts);
        // The check for the end comes first, as the caption is read from the row below.
        if (row == ProgramTable().end() || std::ranges::none_of(programs, isIts))
            return true;
        work.Program = InvoiceText(row->caption).remove('&');
        return false;
    });
    return all;
}
