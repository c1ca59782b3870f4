// What a line's extra text says about its quantity: dimensions ("120X80X2") or percentages to deduct ("10X5").
#pragma once
#include <QString>
#include <initializer_list>
#include <optional>

QString DimensionText(std::initializer_list<double> sides);  // "1,25X2X0,5"
int DimensionCount(const QString& text);

// The quantity that is proposed for the text; none without an "X". What follows a "/" is a remark.
std::optional<double> ProductOfDimensions(const QString& text);

// Area (2 sides) or volume (3) of one piece; a missing side counts as 0. The scale '1' to '4' divides each side by 1,
// 10, 100 or 1000.
double SizeOfPiece(const QString& text, int sides, QChar scale);

double NettedQuantity(double gross, const QString& percentages);  // the second is taken off what the first has left
