// How much a dispatch or a loading line may hold. Calculations on plain values.
#pragma once
#include "module/dispatch/rules/records.h"

class THataForm;

enum TKontrolHataTipi : uint8_t {
    khtBasarili,                 // passed
    khtSiparisMiktariAsildi,     // more than was ordered
    khtYuklemeMiktariFazla,      // less than was loaded of it
    khtSevkMiktariAsildi,        // more than is dispatched
    khtYuklemeEmriOlusturulmus,  // it has loading lines
    khtFaturasiKesildi,          // a waybill or an invoice was made of it
    khtFazlaTeslimatOraniAsildi  // more than the over-delivery allows
};
QString KontrolHataMetni(TKontrolHataTipi Tip);
void KontrolHataEkle(THataForm& HataForm, TKontrolHataTipi Tip);

struct TLineFacts {
    double source = 0;  // the quantity of the order line, or of the dispatch line
    double others = 0;  // what of it went elsewhere
    double rate = 0;    // over-delivery in percent
    double loaded = 0;  // of this dispatch line
    bool hasLoadings = false, invoiced = false;
};
// Both pass everything where the company has switched the check off.
TKontrolHataTipi SevkYukMiktarKontrol(TSevkTip Tip, double Miktar, const TLineFacts& facts);
TKontrolHataTipi SevkYukSilmeKontrol(const TLineFacts& facts);  // may the line be deleted

bool Exceeds(long double quantity, long double limit);  // by more than the noise of calculating

struct TQuantity {
    double all = 0, free = 0;  // "all" holds the free goods
    bool operator==(const TQuantity&) const = default;
};
TQuantity CutToBalance(TQuantity wanted, double balance);  // the free goods go first, and all of them
// For lines that are made of marked rows: the same cut, then down to whole units. `ratio` turns the quantity into
// these. A line of nothing but free goods stays one.
TQuantity CutToWholeUnits(TQuantity wanted, double balance, double ratio);
void CutTo(TQuantity left, TSevkTra& line);                // its second quantity follows
TQuantity AllocateFrom(TQuantity wanted, double balance);  // where goods are set aside: what is left for this line
