// Scripting.Dictionary: items by key, in the order in which they came.
#include "platform/script/library/library.h"
#include <list>

namespace script {
namespace {
// The list keeps the order and the hash finds an entry by the text that Identify makes of its key.
// Each entry must stand in both, so whatever changes one has to change the other.
class Dictionary : public TScriptObject {
public:
    // The keys are copied out, so a loop over them is not upset when its body adds or removes
    // entries.
    std::vector<TScriptValue> Enumerate() override { return All(&Entry::key); }
    const TScriptMembers& Members() const override
    {
        using Value = TScriptValue;
        static const TScriptMembers members("Dictionary",
            {{"Item", [](Dictionary& d, Value key) { return d.At(key); },  // reading adds the key, too
                 [](Dictionary& d, Value key, Value item) { d.At(key) = item; }},
                {"Key", {}, [](Dictionary& d, Value key, Value another) { d.Rename(key, another); }},
                {"Add",
                    [](Dictionary& d, Value key, Value item) {
                        // Has to be asked first: At would hand back the entry already there, and
                        // its item would be overwritten.
                        if (d.places.contains(d.Identify(key)))
                            Raise(KeyExists);
                        d.At(key) = item;
                    }},
                {"Exists", [](Dictionary& d, Value key) { return d.places.contains(d.Identify(key)); }},
                {"Remove", [](Dictionary& d, Value key) { d.entries.erase(d.TakeOut(key)); }},
                {"RemoveAll",
                    [](Dictionary& d) {
                        d.places.clear();
                        d.entries.clear();
                    }},
                {"Count", [](Dictionary& d) { return d.entries.size(); }},
                {"Keys", [](Dictionary& d) { return d.All(&Entry::key); }},
                {"Items", [](Dictionary& d) { return d.All(&Entry::item); }},
                {"CompareMode", [](Dictionary& d) { return d.compareMode; },
                    [](Dictionary& d, int mode) {
                        // The mode decides what Identify returns. Changed with entries inside, it
                        // would leave them filed under texts that no longer match their keys.
                        if (!d.entries.empty())
                            Raise(InvalidCall);
                        d.compareMode = AtLeast(0, mode);
                    }}},
            "Item");
        return members;
    }
private:
    struct Entry {
        TScriptValue key, item;
    };
    using Place = std::list<Entry>::iterator;

    // 1 and 1.0 are one key, "1" is another.
    QString Identify(const TScriptValue& key) const
    {
        // The first letter keeps the kinds apart, so the number 1 ("n1") and the text "1" ("s1")
        // never meet. Empty shares its identity with a text of no length.
        switch (key.Type()) {
        case vbEmpty: return "s";
        case vbNull: return "0";
        case vbString: return 's' + (compareMode ? key.RawText().toCaseFolded() : key.RawText());
        case vbObject: return 'o' + QString::number(quintptr(key.RawObject() ? key.RawObject()->Identity() : nullptr));
        case vbArray: Raise(InvalidCall);
        // Adding 0.0 turns minus zero into zero, so both are one key. Seventeen digits are enough
        // to tell any two different doubles apart.
        default: return 'n' + QString::number(key.ToDouble() + 0.0, 'g', 17);
        }
    }

    // Finds the item or appends a new entry with an empty one. The reference stays good while the
    // entry lives, since a list does not move its nodes.
    TScriptValue& At(const TScriptValue& key)
    {
        const QString identity = Identify(key);
        if (const auto found = places.constFind(identity); found != places.constEnd())
            return (*found)->item;
        if (int64_t(entries.size()) >= TScriptArray::MostItems)
            Raise(OutOfMemory);
        return (places[identity] = entries.insert(entries.end(), {key, {}}))->item;
    }

    // Takes the key out of the hash only. The entry is still in the list, and the caller must
    // erase it or file it again, as Remove and Rename do.
    Place TakeOut(const TScriptValue& key)
    {
        const QString identity = Identify(key);
        if (!places.contains(identity))
            Raise(ElementNotFound);
        return places.take(identity);
    }

    void Rename(const TScriptValue& key, const TScriptValue& another)
    {
        const QString identity = Identify(another);
        // A new key with the same identity is allowed, such as "a" to "A" when case is ignored.
        // The checks here and in TakeOut come before any change, so a failed rename leaves all as
        // it was. The entry keeps its place in the order.
        if (identity != Identify(key) && places.contains(identity))
            Raise(KeyExists);
        const Place place = TakeOut(key);
        place->key = another;
        places[identity] = place;
    }

    std::vector<TScriptValue> All(TScriptValue Entry::*part) const
    {
        std::vector<TScriptValue> values;
        for (const Entry& entry : entries)
            values.push_back(entry.*part);
        return values;
    }

    std::list<Entry> entries;
    // Iterators into entries. They stay valid when other entries come or go, which a vector would
    // not promise.
    QHash<QString, Place> places;
    int compareMode = 0;
};
}

TScriptValue NewDictionary() { return new Dictionary; }
}
