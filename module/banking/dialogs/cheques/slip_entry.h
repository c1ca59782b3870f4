// A cheque or note that the user takes in the middle of a collection.
#pragma once
#include <QString>

// The number of the one that was saved, with its slip completed; empty: none was. mdl: 7 notes, 9 cheques.
QString TahsilCekSenetGiris(int mdl, const QString& CariKod, const QString& ProjeKodu, const QString& PlasiyerKodu);
