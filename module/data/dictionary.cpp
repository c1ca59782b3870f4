/*
 * Keeps texts in a hash; each operation holds the one lock from start to end, so threads can share
 * a dictionary.
 */
#include "module/data/dictionary.h"

void TRedisDictionary::AddOrSetValue(const QString& key, const QString& value)
{
    const std::lock_guard lock(guard);
    texts[key] = value;
}

bool TRedisDictionary::TryGetValue(const QString& key, QString& value) const
{
    const std::lock_guard lock(guard);
    // Finding and copying happen under one lock, so no other thread can remove the key in between.
    // A missing key leaves value as it was.
    const auto found = texts.constFind(key);
    if (found == texts.constEnd())
        return false;
    value = *found;
    return true;
}

bool TRedisDictionary::ContainsKey(const QString& key) const
{
    const std::lock_guard lock(guard);
    return texts.contains(key);
}

void TRedisDictionary::Remove(const QString& key)
{
    const std::lock_guard lock(guard);
    texts.remove(key);
}

void TRedisDictionary::Clear()
{
    const std::lock_guard lock(guard);
    texts.clear();
}

std::shared_ptr<TRedisDictionary> TRedisDictionaryFactory::GetRedisDictionary()
{
    return std::make_shared<TRedisDictionary>();
}
