// What the user may do in the entry programs.
#pragma once
#include "module/invoice/document/document.h"

// Operation allowed
bool CheckUserRight(int Modul, int Program, int Islem, const QString& Anahtar, const QString& Aciklama, const QDateTime& Tarih, THataForm* Hata);
bool CheckRight110(bool a, bool b2, const QDateTime& Tarih);                            // right of program 110
bool CheckRight119(bool a, bool b2, const QDateTime& Tarih);                            // program 119
bool CheckRight120(bool a, bool b2, const QDateTime& Tarih);                            // program 120
bool CheckRight137(bool a, bool b2, const QDateTime& Tarih);                            // program 137
