/*
 * Checks the Turkish sort order and that both ways of making search text, from a QString and from
 * UTF-8 bytes, agree.
 */
#include "platform/base/turkish.h"
#include "platform/base/check.h"

int main()
{
    // "120.01" goes before "120002" because signs sort before digits, as shops' codes expect no
    // numeric order.
    QStringList words{"zeytin", "şeker", "Sabun", "ısı", "İnci", "ilik", "Irmak", "çay", "Ceviz", "ğ", "gül", "120002",
        "120.01", "Öz", "oda"};
    std::sort(words.begin(), words.end(), [](const QString& a, const QString& b) { return SortKey(a) < SortKey(b); });
    CHECK(words
        == QStringList({"120.01", "120002", "Ceviz", "çay", "gül", "ğ", "Irmak", "ısı", "ilik", "İnci", "oda", "Öz",
            "Sabun", "şeker", "zeytin"}));
    CHECK(SearchText("ŞUBE İstanbul IŞIK") == "sube istanbul isik" && SearchText("ğöüçâ") == "gouca");
    std::string bytes;
    AddSearchText(bytes, "ŞUBE İstanbul IŞIK ğöüçâ € ß");
    CHECK(QString::fromStdString(bytes) == SearchText("ŞUBE İstanbul IŞIK ğöüçâ € ß"));
    return failures;
}
