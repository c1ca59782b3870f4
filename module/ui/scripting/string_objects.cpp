/*
 * Puts one script interface over two kinds of text list: one the object holds itself and one lent
 * by a component. The table's functions reach the texts through List(), which checks at each call
 * that a lending component is still there. The numbers beside the texts go another way, through
 * Mark() or straight to the own list.
 */
#include "module/ui/scripting/string_objects.h"
#include "module/ui/scripting/handles.h"

TStrings& TKorStrings::List() const
{
    // The lent pointer is plain and would dangle once its component is destroyed, so owner is
    // asked first. An own list has no owner either, hence the test of both.
    if (lent && !owner)
        RaiseGone();
    return lent ? *lent : own;
}

// What a component keeps beside its texts are addresses: a script neither reads nor writes those.
int TKorStrings::Mark(int index) const { return lent ? 0 : int(intptr_t(own.Objects(index))); }

// The texts are gathered into a separate vector, so a script that adds or deletes texts inside its
// loop doesn't disturb the loop.
std::vector<TScriptValue> TKorStrings::Enumerate() { return {List().Lines().begin(), List().Lines().end()}; }

const TScriptMembers& TKorStrings::Members() const
{
    using T = TKorStrings;
    const auto line = [](T& o, int i) { return o.List()[i]; };
    const auto setLine = [](T& o, int i, QString text) { o.List().Set(i, text); };
    const auto add = [](T& o, QString text) { return o.List().Add(text); };
    static const TScriptMembers members("IKorStrings",
        {{"Text", [](T& o) { return o.List().Lines().join("\r\n"); },
             [](T& o, QString text) { o.List().SetText(text); }},
            {"CommaText", [](T& o) { return o.List().CommaText(); },
                [](T& o, QString text) { o.List().SetCommaText(text); }},
            {"Strings", line, setLine}, {"Items", line, setLine}, {"Add", add}, {"Append", add},
            {"AddObject",
                [](T& o, QString text, int mark) {
                    // With a lent list the text is added but the mark is dropped without an error,
                    // whereas assigning "Objects" raises one.
                    return o.List().Add(text, o.lent ? nullptr : reinterpret_cast<void*>(intptr_t(mark)));
                }},
            {"Objects", [](T& o, int i) { return o.Mark(i); },
                [](T& o, int i, int mark) {
                    if (o.lent)
                        script::Raise(script::PermissionDenied, "Objects");
                    o.own.SetObject(i, reinterpret_cast<void*>(intptr_t(mark)));
                }},
            SCRIPT_GET(T, "Count", o.List().Count()), SCRIPT_GET(T, "Clear", o.List().Clear()),
            {"Insert", [](T& o, int i, QString text) { o.List().Insert(i, text); }},
            {"Delete", [](T& o, int i) { o.List().Delete(i); }},
            {"IndexOf", [](T& o, QString text) { return o.List().IndexOf(text); }},
            {"Names", [](T& o, int i) { return o.List().Names(i); }},
            {"Values", [](T& o, QString name) { return o.List().Values(name); },
                [](T& o, QString name, QString value) { o.List().SetValue(name, value); }}},
        "Strings");
    return members;
}
