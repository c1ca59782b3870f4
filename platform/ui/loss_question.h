// A question whose yes destroys something. Enter answers no; in all else, prepared answers too, it is mkYesNo.
#pragma once

inline constexpr int mkYesNoLoss = 16;
