// Mail, SMS and notifications that tell people of maintenance orders and failure requests.
#pragma once
#include <cstdint>
struct TBakimEmri;
struct TTalep;

enum TBakimBildirimi : uint8_t {
    bbYeniEmir,
    bbEmirKapandi,
    bbEmirSilindi,
    bbYeniTalep,
    bbTalepOnaylandi,
    bbTalepReddedildi,
    bbTalepSilindi
};

// All three. They follow the commit of the open transaction, and cannot undo it: the user reads what went wrong.
void BakimEmriBildir(const TBakimEmri& emir, TBakimBildirimi bildirim);
void TalepBildir(const TTalep& talep, TBakimBildirimi bildirim);

// One of them, now. The setting MAKBKM / EPOSTA_GONDERILMESIN stops mail and SMS, but no notification.
void BakimEmriEPostaGonder(const TBakimEmri& emir, TBakimBildirimi bildirim);
void BakimEmriSmsGonder(const TBakimEmri& emir, TBakimBildirimi bildirim);
void BakimEmriBildirimGonder(const TBakimEmri& emir, TBakimBildirimi bildirim);
void TalepEPostaGonder(const TTalep& talep, TBakimBildirimi bildirim);
void TalepSmsGonder(const TTalep& talep, TBakimBildirimi bildirim);
void TalepBildirimGonder(const TTalep& talep, TBakimBildirimi bildirim);
