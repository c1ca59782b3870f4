// Small things that the builders and the envelope manager share.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/lines/line_record.h"

inline double GetLineEDocQuantity(const TGnlKalem& line)  // free goods included; a parcel counts in its second quantity
{
    return line.IsParcel() ? line.STra_GCMIK2 + line.KKMalF : line.STra_GCMIK + line.STra_MALFISK + line.Stra_Exportmik;
}

inline long double RateOrOne(long double value) { return value == 0 ? 1 : value; }  // for divisors

inline bool UseTaxIntermediateTable() { return TaxesFromTable.IsOn(); }

// Kept envelopes lie in a folder for each company and day.
inline QString GetEDocFolderCompanyName() { return NeededSession().State().DatabaseName; }
inline QString TodayText() { return QDate::currentDate().toString("yyyyMMdd"); }
