// An exit that fills other fields does so for a new value alone: who only passes the field keeps what he typed there.
#pragma once
#include "platform/base/dataset.h"
#include "platform/ui/control.h"
#include <QHash>

class TPassedFields {
public:
    // Since it was last asked for, or its record was shown.
    bool IsNew(const TWinControl& field) { return IsNew(&field, field.Text().trimmed()); }
    bool IsNew(const TField& field) { return IsNew(&field, field.AsString()); }
    void Know(const auto&... shown) { (void(IsNew(shown)), ...); }
    void Forget() { known.clear(); }
private:
    bool IsNew(const void* field, const QString& value) { return std::exchange(known[field], value) != value; }
    QHash<const void*, QString> known;
};
