// What a user types into the fields and lines of a card, and the rules that a field names.
#pragma once
#include "platform/base/dataset.h"
#include "platform/ui/control.h"
#include "suite/cards/card_def.h"
#include <QSet>
#include <optional>
struct SqlPiece;

QString TypedIn(const TWinControl& field);  // a date is completed from today
std::optional<QVariant> TypedValue(const TCardField& field, TFieldType type, const QString& text);  // none: not valid
QString ShownValue(const TCardField& field, TFieldType type, const QVariant& value, int decimals = -1);

// Why a value is refused; empty: it is good.
bool IsEmptyValue(const TCardField& field, TFieldType type, const QVariant& value);
QString ValueFault(const TCardField& field, TFieldType type, const QVariant& value);
// A code becomes what its card has, also in small letters. A variant becomes that of its stock, whose code is "group":
// "BYZ-M" may be typed for any of them.
QString CodeFault(const TCardField& field, QString& codes, const QString& group, QSet<QString>& known);

SqlPiece NamesCard(const TCardColumn& there, const QStringList& key);  // which rows of that table
