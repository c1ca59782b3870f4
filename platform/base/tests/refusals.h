// Why a deed was refused, for tests.
#pragma once
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include <QString>

inline QString Refusal(const auto& deed)  // empty: it was done
{
    try {
        deed();
        return {};
    } catch (const EKorvanWarning& refusal) {
        return QString::fromUtf8(refusal.what());
    }
}

inline void Refused(const char* words, const auto& deed)  // with a reason that holds these words
{
    if (const QString reason = Refusal(deed); !reason.contains(words))
        std::printf("refused with \"%s\", not \"%s\"\n", qPrintable(reason), words), failures++;
}
