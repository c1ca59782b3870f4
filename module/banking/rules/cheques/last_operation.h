// What was last done with a cheque or note, out of the log that the database keeps of them (CEKSENLOG).
#pragma once
#include "module/core/sql/questions.h"

struct TCekSenetSonIslem {
    QString IslemAdi{};  // empty: unknown
    QDateTime Tarih{};   // invalid: nothing was done with it yet
    int IslemKodu = 0;
};
// Turu: 1 cheques received, 2 notes received, 3 own cheques, 4 own notes.
TQuestion<TCekSenetSonIslem> CekSenetSonIslemQuestion(const QString& ScNo, int Turu);
