// The version that the program reports. Tables have every column that it knows, so that questions about versions have
// one answer.
#pragma once
#include "module/core/session/session_state.h"

inline constexpr TApprovedVersion SuiteVersion{9, 0, 64};
constexpr bool IsVersionAtLeast(int major, int minor = 0, int release = 0)
{
    return std::tuple(int(SuiteVersion.Major), int(SuiteVersion.Minor), int(SuiteVersion.Release))
        >= std::tuple(major, minor, release);
}
inline QString FormatVersion(const TApprovedVersion& version = SuiteVersion)  // "9.0.64"
{
    return QString("%1.%2.%3").arg(version.Major).arg(version.Minor).arg(version.Release);
}
