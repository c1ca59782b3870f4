// Numbers of general vouchers, by branch and series.
#pragma once
#include <QString>

// The number to propose; it is not taken, so two users may see the same. A new series begins with 1.
int GetSonrakiDekontNo(const QString& series);
// Takes a number. The counter stays locked until the caller's transaction ends, and a rollback gives the number back.
int DekontNoArttir(const QString& series);
// Takes the proposed number where it is free, else the one after the highest of the series. The counter moves on and
// is locked, as above; a series without one raises EKorvanWarning.
int DekontNoAyarla(const QString& series, int proposed);
