// Questions by what they could lose: Enter never loses it.
#pragma once

inline constexpr int mkYesNoLoss = 16;    // yes destroys something; in all else, prepared answers too, it is mkYesNo
inline constexpr int mkSaveChanges = 17;  // no loses what was typed; in all else it is mkYesNoCancel
