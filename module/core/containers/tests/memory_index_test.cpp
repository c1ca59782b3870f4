/*
 * Fills an index of two-part keys with five letters, then looks up, removes and counts them by
 * whole, shortened and empty keys. The steps depend on their order, since each removal works on
 * what the one before left.
 */
#include "module/core/containers/memory_index.h"
#include "platform/base/check.h"

// Joins the letters found into one text, so that a check compares content and order at once.
static QString Found(TMemoryIndex<char, int>& index, const QList<int>& key)
{
    QString letters;
    index.TryGetValue(key);
    for (const char* value : index.ResultArray)
        letters += *value;
    return letters;
}

int main()
{
    TMemoryIndex<char, int> index(2);
    for (const auto& [key, value] : {std::pair<QList<int>, char>{{12, 287}, 'a'}, {{12, 283}, 'b'}, {{14, 1}, 'a'},
             {{12, 283}, 'a'}, {{12, 283}, 'a'}})
        index.Add(key, value);
    CHECK_RAISES(EKorvanWarning, index.Add({12}, 'x'));
    // {12} gives "abaa" in the order of adding; in key order 283 would come before 287 and give
    // "baaa".
    CHECK(Found(index, {12, 283}) == "baa" && Found(index, {12}) == "abaa" && Found(index, {13}).isEmpty());
    // One 'a' goes under 287 and one of the two under 283; b, the 'a' of {14, 1} and the second
    // 'a' of 283 stay.
    CHECK(index.RemoveItem({12}, 'a') && Found(index, {}) == "baa" && !index.ContainsKey({12, 287}));
    CHECK(index.Remove({12}) && !index.Remove({12}) && index.Count() == 1);
    return failures;
}
