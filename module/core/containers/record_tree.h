// Records under text keys: they keep the order of adding, are found by key, and can be walked in the order of their
// keys. References to records stay valid until Clear.
#pragma once
#include <QString>
#include <deque>
#include <map>
#include <stdexcept>
#include <utility>

template <class T> class KeyedList {
public:
    struct Entry {
        QString key;
        T value;
    };

    T& operator[](const QString& key)  // adds an empty record for a new key
    {
        const auto [place, isNew] = index.try_emplace(key, entries.size());
        if (isNew)
            entries.push_back({key, T()});
        return entries[place->second].value;
    }
    bool Add(const QString& key, T value)  // false: the key has a record, which stays as it is
    {
        const bool isNew = index.try_emplace(key, entries.size()).second;
        if (isNew)
            entries.push_back({key, std::move(value)});
        return isNew;
    }
    T* Find(const QString& key) { return const_cast<T*>(std::as_const(*this).Find(key)); }
    const T* Find(const QString& key) const
    {
        const auto place = index.find(key);
        return place == index.end() ? nullptr : &entries[place->second].value;
    }

    int Count() const { return int(entries.size()); }
    Entry& At(int i) { return entries.at(size_t(i)); }  // in the order of adding, as begin() to end()
    const Entry& At(int i) const { return entries.at(size_t(i)); }
    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    template <class F> void InKeyOrder(F&& visit) const
    {
        for (const auto& [key, place] : index)
            visit(key, entries[place].value);
    }
    void Clear()
    {
        entries.clear();
        index.clear();
    }
private:
    std::deque<Entry> entries;
    std::map<QString, size_t> index;
};
