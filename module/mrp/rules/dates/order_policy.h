// How much is ordered of what is needed.
#pragma once
#include <QChar>

struct TSiparisKurali {  // of a stock or of its supplier
    double MinSipMiktar = 0;
    double LotSize = 0;           // 0: any quantity
    QChar SiparisPolitika = 'K';  // S: only whole lots
    bool MpsTepeMamul = false;    // an end product, as the master schedule wants it: it stays as it is
};

// Nothing, when what the supplier can still deliver is less than the least order. A capacity of 0 is none that counts.
double SipVerPolitika(double Num, const TSiparisKurali& Kural, double KalanKapasite = 0);
