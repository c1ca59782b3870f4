// How many decimals each kind of number has, and whether zeros at the end are shown. Without a session the defaults
// hold.
#pragma once
#include "module/core/session/session_state.h"
#include "platform/base/value_types.h"

TNDSVal GetNDSVal(TProgramNo program = {});  // for the session's user in that program
TNDSOndalikTipi GetNDSOndalikTipi(TProgramNo program = {});
QString GetNDSDisplayFormat(TNDSType kind);  // "#,##0.00"
QString NumberKindCaption(TNDSType kind);

enum TDovDegisenSaha : uint8_t { ddsDovTutar, ddsKur, ddsTutar };
// the field that follows when the other two of foreign amount, rate and amount are typed
TDovDegisenSaha GetDovDegisenSaha();
