// Small text routines. Codes follow Turkish rules: i and İ belong together, and so do ı and I.
#pragma once
#include <QStringList>
#include <QVariant>

QString UpperCaseForDB(const QString& text);  // as codes are stored: "istanbul" gives "İSTANBUL"
QString LowerCaseForDB(const QString& text);
// trimmed, without regard to case, in the order of the Turkish alphabet
int CompareTextForDB(const QString& a, const QString& b);
inline bool SameCode(const QString& a, const QString& b) { return CompareTextForDB(a, b) == 0; }

QChar FirstCharOrDefault(const QString& text, QChar byDefault = 'H');  // the default for no text; a blank stays a blank
QString PadLeftChar(const QString& text, int width, QChar fill = ' ');  // never cuts
QString RemoveText(const QString& part, const QString& text);           // every occurrence, ignoring case
QString ReplaceCharAll(QChar before, QChar after, QString text);
QString ReplaceFileNameChars(QString text, QChar instead = '_');  // those that a file name cannot hold
bool StartsWithStr(const QString& prefix, const QString& text, bool ignoreCase = false);

QStringList SplitToList(QChar delimiter, const QString& text);  // blanks divide too, outside double quotes
QString JoinPipeList(const QStringList& parts);                 // "a|#|b"
QStringList SplitPipeListEx(const QString& text);               // an empty text has no part
QString JoinKeyValues(const QStringList& parts);                // "a#$$#b", the key of a locked record

QString VarToText(const QVariant& value);  // nothing gives an empty text
QString TurkishToAscii(QString text);
QString NewGuidText();  // 36 characters, no braces
bool IsValidEmail(const QString& text);
QString ColorToHexStr(uint32_t color);       // red in the low byte; "RRGGBB"
uint32_t HexStrToColor(const QString& hex);  // raises EKorvanWarning when it is none
