// The tables that hold the last run of a factory: MRP, MRP_DETAIL, MRPSIP, and its options in MGPMAS.
#pragma once
#include "module/mrp/rules/run/input.h"

namespace mrp {

struct TCalisma {
    const TGirdiKaynagi& Kaynak;
    const TGirdi& Girdi;
    const TSonuc& Sonuc;
    QDateTime Baslangic{};
    std::optional<int> SonStharInckeyno{};  // the last movement of stocks that was counted, where the company wants it
};

// Replaces what the factory's run before has left; where factories are not told apart it was the only one. In the
// transaction of the caller.
void SonuclariYaz(const TCalisma& Calisma);

struct TSonCalisma {
    QDateTime Baslangic{};
    TMRPProcessOptions Secenekler{};  // those that decide what counted
};
// Of a factory; nothing: none has been planned for it.
std::optional<TSonCalisma> SonCalismaOku(const TMRPPlants& Fabrikalar, const QString& FabrikaKodu);

}  // namespace mrp
