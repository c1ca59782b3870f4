// Values under keys of several parts. A key may hold any number of values; a shorter key stands for all that begin with
// it, an empty one for all. The index owns its values, and they keep their addresses.
#pragma once
#include "platform/base/errors.h"
#include <QStringList>
#include <map>
#include <ranges>
#include <vector>

template <class T, class Part = QString> class TMemoryIndex {
public:
    using TKey = QList<Part>;
    explicit TMemoryIndex(int pKeyCount) : fKeyCount(pKeyCount) {}
    TMemoryIndex(TMemoryIndex&&) = default;

    T& Add(const TKey& key, T value)
    {
        if (key.size() != fKeyCount)
            RaiseWarning("MemoryIndex Add Parametre sayısı uyumsuz!");
        return entries.emplace(key, TEntry{added++, std::move(value)})->second.value;
    }

    std::vector<T*> ResultArray;  // what the last TryGetValue found, in the order of adding
    bool TryGetValue(const TKey& key)
    {
        std::vector<TEntry*> found;
        for (auto& [whole, entry] : Under(entries, key))
            found.push_back(&entry);
        std::ranges::sort(found, {}, &TEntry::number);
        ResultArray.clear();
        for (TEntry* entry : found)
            ResultArray.push_back(&entry->value);
        return !found.empty();
    }
    bool ContainsKey(const TKey& key) const { return !Under(entries, key).empty(); }
    int Count() const { return int(entries.size()); }

    // Both answer whether something went.
    bool Remove(const TKey& key)
    {
        const auto gone = Under(entries, key);
        const bool any = !gone.empty();
        entries.erase(gone.begin(), gone.end());
        return any;
    }
    bool RemoveItem(const TKey& key, T value)  // its first occurrence under each whole key
    {
        const auto range = Under(entries, key);
        std::optional<TKey> last;
        for (auto entry = range.begin(); entry != range.end();)
            if (entry->first != last && entry->second.value == value) {
                last = entry->first;
                entry = entries.erase(entry);
            } else
                ++entry;
        return last.has_value();
    }
    void Clear()
    {
        entries.clear();
        ResultArray.clear();
    }
private:
    struct TEntry {
        size_t number;
        T value;
    };
    static auto Under(auto& all, const TKey& key)
    {
        const auto first = all.lower_bound(key);
        const auto beyond = [&](const auto& entry) { return entry.first.mid(0, key.size()) != key; };
        return std::ranges::subrange(first, std::find_if(first, all.end(), beyond));
    }
    const int fKeyCount;
    std::multimap<TKey, TEntry> entries;
    size_t added = 0;
};
