// The next code of a numbering definition, for variants and serial numbers. Two users never get the same: the
// definition's row is locked until the caller's transaction ends.
#pragma once
#include <QString>

enum class TAutoCode : uint8_t { Serial, Variant };

// With a stock the first active definition that fits it, without one the first of all; a definition's code chooses it
// by name. Empty when none fits. EKorvanWarning when the numbers of the definition are used up or it cannot be applied.
QString GenerateAutoCode(TAutoCode kind, const QString& stock = {}, const QString& definition = {});
