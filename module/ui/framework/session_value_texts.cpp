// Grids show and read values as the session does.
#include "module/core/format/calendar.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "platform/ui/grid/grid_rows.h"
#include "platform/ui/people_calendar.h"

// "__@@##__5" in a row of a statement is message 5, "__@@##__23, 5" message 5 of a module; 23 means the common texts.
static QString StoredText(const QString& stored)
{
    static const QLatin1StringView mark("__@@##__");
    if (!stored.startsWith(mark, Qt::CaseInsensitive))
        return stored;
    // "23, 5" gives module 23 and number 5, the space trimmed away; a lone "5" goes with module
    // -1.
    const QStringList numbers = stored.mid(mark.size()).split(',');
    // True from the start, because without a comma no module is read that could set it.
    bool isModule = true, isNumber = false;
    const int module = numbers.size() > 1 ? numbers[0].trimmed().toInt(&isModule) : -1,
              number = numbers.last().trimmed().toInt(&isNumber);
    // Module 23 is looked up as 255. Three or more parts, a part that is no number, or a number
    // without a text leave the stored string as it stands.
    return isModule && isNumber && numbers.size() < 3 && HasModuleMessageText(number, module == 23 ? 255 : module)
        ? GetModuleMessageText(number, module == 23 ? 255 : module)
        : stored;
}

static const bool registered = [] {
    // The five functions are assigned by position, so their order must follow the members of
    // ValueTexts. Text that is no number reads as nullopt, not as zero.
    ValueTexts = {
        [](double value, int decimals, TNDSOndalikTipi zeros) { return FormatNDSValue(value, decimals, zeros); },
        [](const QString& text) { return IsFloatText(text) ? std::optional(ParseAmount(text)) : std::nullopt; },
        [](const QDateTime& date) {
            return IsFarsiCalendarActive() ? LocalizationConvert::DateToLocalStr(date) : DateText(date);
        },
        [](const QString& text) { return ParseDate(DateInOurs(text)); }, StoredText};
    return true;
}();
