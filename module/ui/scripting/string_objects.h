// A list of texts for scripts: its own, or that of a component.
#pragma once
#include "platform/base/component.h"
#include "platform/base/string_list.h"
#include "platform/script/object.h"

class TKorStrings : public TScriptObject {
public:
    TKorStrings() = default;
    // The keeper is the script's object that owns the component, if one does.
    TKorStrings(TComponent& component, TStrings& list, TScriptValue keeper = {})
        : held(std::move(keeper)), owner(&component), lent(&list)
    {}
    TStrings& List() const;
    int Mark(int index) const;  // "Objects": a number beside each text
    const TScriptMembers& Members() const override;
    std::vector<TScriptValue> Enumerate() override;
private:
    const TScriptValue held;
    const TRef<TComponent> owner;
    TStrings* const lent = nullptr;
    mutable TStrings own;
};
using TKorIntStrings = TKorStrings;
