// Mail, SMS and notifications that tell people of maintenance orders and failure requests.
#pragma once
#include <cstdint>
struct TBakimEmri;

enum TBakimBildirimi : uint8_t {
    bbYeniEmir,
    bbEmirKapandi,
    bbEmirSilindi,
    bbYeniTalep,
    bbTalepOnaylandi,
    bbTalepReddedildi,
    bbTalepSilindi
};

// Follows the commit of the open transaction, and cannot undo it.
void BakimEmriBildir(const TBakimEmri& emir, TBakimBildirimi bildirim);
