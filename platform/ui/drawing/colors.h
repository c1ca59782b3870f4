// Colours are 0xBBGGRR, or stand for one of the theme.
#pragma once
#include "platform/base/value_types.h"

TColor ColorToRGB(TColor color);                        // a theme's colour as it is drawn on a canvas
TColor GetHighLightColor(TColor color, int luminance);  // lighter by so many 240ths
TColor GetShadowColor(TColor color, int luminance);     // the same; a negative number darkens
TColor MixedColor(TColor from, TColor to, double share);

QString ColorToWebColorName(TColor color);        // "Red", or "#A2AB34" where it has no name
TColor WebColorNameToColor(const QString& name);  // raises for a name that is none
TColor WebColorStrToColor(const QString& text);   // "#RRGGBB", the sign may be missing; raises for anything else
