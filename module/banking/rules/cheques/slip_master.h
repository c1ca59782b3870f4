// The header of a slip of cheques or notes (BORDROMAS): its explanations, its project, and whether it is posted.
#pragma once
#include "platform/base/value_types.h"

struct TBordroMasKayit {
    int BordroTip = 2;  // 2 received, 3 given; nothing is written for another one
    TText<15> BordroNo{};
    TText<100> Aciklama1{}, Aciklama2{}, Aciklama3{};
    TText<15> ProjeKodu{};
    QChar BordroTamamlandi = 'H';  // E or H
    int ModulNo = 0;
    // what a header that stands already takes over besides the project; a new one takes all
    bool AciklamalariYaz = false, TamamlandiYaz = false;
};

// Whoever adds to a slip, changes, completes or cancels it takes this first and then reads it, inside his transaction.
// Numbers are taken after it.
void BordroKilitle(int ModulNo, const QString& BordroNo);
QString BordroKilidi(int ModulNo, const QString& BordroNo);  // its statement, for a caller's own batch

void BordroMasKaydet(const TBordroMasKayit& Kayit);
void BordroMasSil(const TBordroMasKayit& Kayit, bool SubeKisitli = true);  // false: of all branches

// False: a note that another program entered without a header.
bool BordroMasYazilsinMi(int ModulNo, const QString& Yedek5);
void BordroMasTamamlandiYaz(int ModulNo, const QString& BordroNo, bool Tamamlandi);
