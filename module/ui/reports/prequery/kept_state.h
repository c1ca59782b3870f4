// A control of a pre-query whose value is more than its parts show. Drafts keep its text in the place of theirs.
#pragma once
#include <QString>

struct IKeptState {
    virtual QString SaveState() const = 0;
    virtual void RestoreState(const QString& text) = 0;
protected:
    ~IKeptState() = default;
};
