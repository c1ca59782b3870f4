// Number series: the last number of each, and the next one.
#pragma once
#include "module/invoice/document/document.h"
class TCustomEdit;

// Last or next number
void GetLastFaturaNo(TXQuery& q, QChar Seri, bool SeriVar, TGnlFatNo& No, bool Artir, TAltFat AltFat);
// The next one in the session's branch: of the series of that letter, or of the numbers without a series
TGnlFatNo NextFaturaNo(TAltFat AltFat, QChar Seri = '0');
// Stores the last number
bool UpdateFaturaNo(TXQuery& q, QChar Seri, bool SeriVar, const TGnlFatNo& No, TAltFat AltFat);
bool StoreFaturaNo(QChar Seri, bool SeriVar, TAltFat AltFat, const TGnlFatNo& No);  // the same with its own query
// No document has this number any more, and "last" is the highest that there is: the next one goes on from there
void GiveUpFaturaNo(QChar Seri, bool SeriVar, TAltFat AltFat, const TGnlFatNo& No, const TGnlFatNo& last);
// next number into a field when a letter is typed
void GetNextFaturaNo(TCustomEdit& Edit, QChar SeriVar, TXQuery& q, TAltFat AltFat);
void GetDefaultSeri(TAltFat AltFat, QString& Sonuc);  // next number of the default series
TGnlFatNo IncBelgeNo15(const TGnlFatNo& No);          // trailing digits + 1, width kept
TText<16> IncBelgeNo16(const TText<16>& No);          // the same for 16 characters
