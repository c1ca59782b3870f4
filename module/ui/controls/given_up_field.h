// What stands in a field is given up: while this lives, leaving the field neither checks nor stores it.
#pragma once
#include "platform/ui/control.h"

class TGivenUpField {
public:
    explicit TGivenUpField(TWinControl* left)
        : field(left), itsExit(left ? std::exchange(left->OnExit, {}) : TNotifyEvent())
    {}
    ~TGivenUpField()
    {
        if (field)  // it may have gone
            field->OnExit = itsExit;
    }
    TGivenUpField(const TGivenUpField&) = delete;
    TGivenUpField& operator=(const TGivenUpField&) = delete;
private:
    const TRef<TWinControl> field;
    const TNotifyEvent itsExit;
};
