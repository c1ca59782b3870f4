/*
 * Translates the two enums of operations into the short codes stored in the database, by using the
 * enum value as an index into a table.
 */
#include "module/ui/mail/operation_kinds.h"

QString CodeOf(TDisIslemTipi kind)
{
    static constexpr char codes[] = "ARBSCTDEFGHI JKLMUNVOPWXQ ";
    // The blanks at disitHepsi and disitNone become an empty code.
    return QString(codes[kind]).trimmed();
}

QString CodeOf(TIcIslemTipi kind)
{
    static constexpr const char* codes[] = {"A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M", "N", "P",
        "Q", "R", "A", "B", "C", "D", "E", "F", "G", "S", "", "4", "2", "V", "Z", "1", "3", "5", "6", "7", "8", "A",
        "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M", "N", "P", "Q", "T", "O", "S", "U", "W", "X", "Y",
        "9", "10", "11", "12", "13", "14", "15", "16", "17", "18", "19", "20", "21", "22", "23", "24", "25", "26", "27",
        "28", "29", "30", "31", "32", "33", "34", "35", "36", "37", "38", "39", "40", "41", "43", "44", "45", "46",
        "47", "48", "49", "50", "51", "52", "53", "54", "55", "56", "57", "58", "59", "60", "61", "62", "63", "64",
        "65", "66", "67", "68", "69", "70"};
    // Checks the length only, not the order. Codes repeat: icitKarsiliksizCek and icitYeniAyaDevir
    // both give "A".
    static_assert(std::size(codes) == icitAmbCikDuzelt + 1);
    return codes[kind];
}
