// Rights that users have asked for: the main window of every administrator names them until he saves the user, or his
// group, with that right or without.
#include "module/core/modules/module_table.h"
#include "module/core/rights/administrator.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/framework/open_work.h"

static std::vector<TOpenWork> AskedRights()
{
    std::vector<TOpenWork> asked;
    if (!IsAdministrator())
        return asked;
    const CachedRows rows(Database().run(
        "select distinct u.kullanici_isim, t.modul_no, t.program_no from"
        " tblkullanhaktalep t join tblkullanp u on u.kullanici_no ="
        " t.talepedenkullanici where t.durum = 'B' order by 1, 2, 3 limit 100"));
    for (int i = 0; i < rows.RowCount(); i++) {
        const TProgramNo program{rows.Integer("MODUL_NO", i), rows.Integer("PROGRAM_NO", i)};
        asked.push_back({.Number = rows.Text("KULLANICI_ISIM", i),
            .Customer = GetProgramName(program).remove('&'),
            .Link = {.ModulNo = 22, .ProgramNo = 992}});
    }
    return asked;
}
static const TOpenWorkSource askedRights(AskedRights);
