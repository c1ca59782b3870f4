// The approval of a slip. The user is asked for its path before the transaction begins (YolSorulsunMu); within it the
// state is read again.
#pragma once
#include "module/banking/engine/cheques/locked_slip.h"

struct TBordroOnayi {
    bool YolSorulsunMu = false;  // approvals are in use, and none runs for the slip
    QChar OnayTipi = 'A';        // A none, I a new slip waits, U a changed one
    int OnayNum = 0;
    bool IlkBordro = true;  // it was not posted before

    bool YeniMi() const { return OnayNum < 1 && IlkBordro; }  // kind of path, and of the approval
};
TBordroOnayi BordroOnayDurumu(const std::vector<TCekSenetSatiri>& Satirlar);
TBordroOnayi BordroOnayDurumu(int mdl, const QString& BordroNo);  // as it is stored

// Begins the approval with that path; the slip's rows and postings then carry its type and number.
void BordroIsAkisiKaydi(TBordroOnayi& Onay, const TBordroParametreleri& Params, bool CariMuh);
