// Texts by key, in memory and safe between threads.
#pragma once
#include <QHash>
#include <memory>
#include <mutex>

// The mutex makes it impossible to copy, so it is shared by pointer, as the factory returns it.
class TRedisDictionary {
public:
    void AddOrSetValue(const QString& key, const QString& value);
    bool TryGetValue(const QString& key, QString& value) const;
    bool ContainsKey(const QString& key) const;
    void Remove(const QString& key);
    void Clear();
private:
    // Mutable because the const lookups must lock it too.
    mutable std::mutex guard;
    QHash<QString, QString> texts;
};

struct TRedisDictionaryFactory {
    static std::shared_ptr<TRedisDictionary> GetRedisDictionary();
};
