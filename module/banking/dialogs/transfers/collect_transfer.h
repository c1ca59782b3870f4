// A transfer that the user enters in the middle of a collection.
#pragma once
#include <QString>

// The reference number of the incoming transfer that was saved; empty: none was.
QString HavaleTahsilatGir(const QString& CariKod, const QString& ProjeKodu, const QString& PlasiyerKodu);
