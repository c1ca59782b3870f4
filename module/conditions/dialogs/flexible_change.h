// A change to one variant's line may hold for the other lines of its stock: the user says which fields go along.
#pragma once
#include <QStringList>
#include <optional>

struct TFlexEditFields {
    QStringList Columns;
    bool Vertical = false;  // prices only to the lines of the same row of variants
};
std::optional<TFlexEditFields> SelectFlexEditFields();  // opens as it was left; nothing: given up
