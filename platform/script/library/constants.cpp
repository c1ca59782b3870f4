/*
 * Looks up the constants that scripts know by name, such as colours, message box buttons and type
 * numbers. Two plain tables, one of numbers and one of texts, are turned on the first call into a
 * single map of script values. Later calls only search that map, so a new constant needs no more
 * than a new row.
 */
#include "platform/script/library/library.h"
#include "platform/script/operators.h"

namespace script {
// The key must already be in the form that Key() gives, since the map is filled with such keys and
// the search is exact. An unknown name gives nullptr, not an error.
const TScriptValue* BuiltinConstant(const QString& key)
{
    static constexpr std::pair<const char*, int> numbers[] = {
        // colours
        {"vbBlack", 0},
        {"vbRed", 0xFF},
        {"vbGreen", 0xFF00},
        {"vbYellow", 0xFFFF},
        {"vbBlue", 0xFF0000},
        {"vbMagenta", 0xFF00FF},
        {"vbCyan", 0xFFFF00},
        {"vbWhite", 0xFFFFFF},
        // comparisons and defaults
        {"vbBinaryCompare", 0},
        {"vbTextCompare", 1},
        {"vbDatabaseCompare", 2},
        {"vbTrue", -1},
        {"vbFalse", 0},
        {"vbUseDefault", -2},
        {"vbObjectError", -2147221504},
        // days and weeks
        {"vbSunday", 1},
        {"vbMonday", 2},
        {"vbTuesday", 3},
        {"vbWednesday", 4},
        {"vbThursday", 5},
        {"vbFriday", 6},
        {"vbSaturday", 7},
        {"vbUseSystem", 0},
        {"vbUseSystemDayOfWeek", 0},
        {"vbFirstJan1", 1},
        {"vbFirstFourDays", 2},
        {"vbFirstFullWeek", 3},
        {"vbGeneralDate", 0},
        {"vbLongDate", 1},
        {"vbShortDate", 2},
        {"vbLongTime", 3},
        {"vbShortTime", 4},
        // message boxes
        {"vbOKOnly", 0},
        {"vbOKCancel", 1},
        {"vbAbortRetryIgnore", 2},
        {"vbYesNoCancel", 3},
        {"vbYesNo", 4},
        {"vbRetryCancel", 5},
        {"vbCritical", 16},
        {"vbQuestion", 32},
        {"vbExclamation", 48},
        {"vbInformation", 64},
        {"vbDefaultButton1", 0},
        {"vbDefaultButton2", 256},
        {"vbDefaultButton3", 512},
        {"vbDefaultButton4", 768},
        {"vbApplicationModal", 0},
        {"vbSystemModal", 4096},
        {"vbMsgBoxHelpButton", 16384},
        {"vbMsgBoxSetForeground", 65536},
        {"vbMsgBoxRight", 524288},
        {"vbMsgBoxRtlReading", 1048576},
        {"vbOK", 1},
        {"vbCancel", 2},
        {"vbAbort", 3},
        {"vbRetry", 4},
        {"vbIgnore", 5},
        {"vbYes", 6},
        {"vbNo", 7},
        // types
        {"vbEmpty", 0},
        {"vbNull", 1},
        {"vbInteger", 2},
        {"vbLong", 3},
        {"vbSingle", 4},
        {"vbDouble", 5},
        {"vbCurrency", 6},
        {"vbDate", 7},
        {"vbString", 8},
        {"vbObject", 9},
        {"vbError", 10},
        {"vbBoolean", 11},
        {"vbVariant", 12},
        {"vbDataObject", 13},
        {"vbDecimal", 14},
        {"vbByte", 17},
        {"vbArray", 8192},
    };
    // QString(QChar()) is a text of one character with code zero. A literal "\0" would end at once
    // and give a text of no length.
    static const std::pair<const char*, QString> texts[] = {{"vbCr", "\r"}, {"vbLf", "\n"}, {"vbCrLf", "\r\n"},
        {"vbNewLine", "\r\n"}, {"vbTab", "\t"}, {"vbVerticalTab", "\v"}, {"vbFormFeed", "\f"},
        {"vbNullChar", QString(QChar())}, {"vbNullString", {}}};
    // The lambda runs once, at the first call. After that the map is const, so the addresses
    // handed out stay valid until the program ends.
    static const auto all = [] {
        std::map<QString, TScriptValue> byKey;
        for (const auto& [name, number] : numbers)
            byKey[Key(QString(name))] = Widened(number, vbInteger);
        // Texts go into the same map after the numbers, so a name in both tables would keep its
        // text.
        for (const auto& [name, text] : texts)
            byKey[Key(QString(name))] = text;
        return byKey;
    }();
    const auto found = all.find(key);
    return found == all.end() ? nullptr : &found->second;
}
}
