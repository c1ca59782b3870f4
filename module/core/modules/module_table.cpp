/*
 * Translates between module numbers, their places in a fixed table and the names shown to the
 * user. Names take two steps: a cached parameter table gives the number of a message, and the
 * message catalogue gives its text.
 */
#include "module/core/modules/module_table.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"

// The order is part of the meaning, because ModuleTableIndex returns positions: 100 stands at
// place 21, between 28 and 29. A number inserted in the middle would shift all places after it.
const std::array<uint16_t, 96> ModulNoTable = {0, 1, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 16, 17, 18, 21, 22, 24, 27,
    28, 100, 29, 255, 30, 31, 32, 33, 34, 35, 200, 201, 202, 203, 204, 205, 206, 207, 208, 209, 210, 211, 212, 300, 301,
    302, 303, 304, 305, 306, 307, 308, 309, 310, 37, 36, 400, 401, 402, 403, 38, 311, 312, 39, 40, 450, 451, 452, 453,
    454, 313, 41, 455, 314, 315, 42, 316, 317, 43, 45, 44, 921, 922, 923, 924, 994, 995, 996, 997, 998, 999, 46, 48, 49,
    50, 1000};

int ModuleTableIndex(int module)
{
    // The table is not sorted, so a binary search would miss entries.
    const auto place = std::find(ModulNoTable.begin(), ModulNoTable.end(), module);
    if (place == ModulNoTable.end())
        RaiseWarning(QString("%1 numaralı modul bulunamadı").arg(module));
    return int(place - ModulNoTable.begin());
}

// The tables hold numbers of the catalogue of names, module 0.
static QString Name(const CachedRows& rows, const char* message, const std::function<bool(int row)>& fits)
{
    // The first fitting row decides; when none fits, the empty string is the answer and nothing is
    // raised.
    for (int row = 0; row < rows.RowCount(); row++)
        if (fits(row))
            return GetModuleMessageText(rows.Integer(message, row), 0);
    return {};
}

QString GetModuleName(int module)
{
    const auto rows = GetCachedParamQueryBySQL("MODUL");
    return Name(*rows, "MODUL_AD", [&](int row) { return rows->Integer("MODUL_NO", row) == module; });
}

QString GetProgramName(TProgramNo program)
{
    const auto rows = GetCachedParamQueryBySQL("PROGRAM");
    return Name(*rows, "PROGRAM_AD", [&](int row) {
        return rows->Integer("MODUL_NO", row) == program.module && rows->Integer("PROGRAM_NO", row) == program.program;
    });
}

QString ModulNoText(int module)
{
    // Padding only lengthens: 7 becomes "07", 255 stays "255". A session is needed only for -1.
    return PadLeftChar(QString::number(module == -1 ? NeededSession().Module() : module), 2, '0');
}
