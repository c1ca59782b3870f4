// What the lists of the order screen show.
#pragma once
#include "platform/ui/grid/grid_rows.h"
#include <memory>

// These cells are all texts, so times and status are put into words before the row is filled. Key
// is left out of the field list, which keeps it with the row without making it a column.
struct TBakimIslemSatiri {
    int Key = 0;
    QString Sira, Islem, Aciklama, Baslangic, Bitis, Durum;
};
GRID_FIELDS(TBakimIslemSatiri, GRID_FIELD(Sira, .msg = 41025, .width = 52),
    GRID_FIELD(Islem, .msg = 41026, .width = 130), GRID_FIELD(Aciklama, .msg = 41027, .width = 330),
    GRID_FIELD(Baslangic, .msg = 41028, .width = 128), GRID_FIELD(Bitis, .msg = 41029, .width = 128),
    GRID_FIELD(Durum, .msg = 41024, .width = 86))

struct TBakimStokSatiri {
    int Key = 0;
    // Not in the field list either, so it is a state of the row and not a cell of its own.
    bool Bekler = false;  // it can have a document, and has none
    // Rows start ticked here, whereas those of TBakimMasrafSatiri start without a tick.
    bool Secim = true;
    QString Sira, Kod, Ad;
    double Miktar = 0;
    // Fiyat is a text here, while Miktar, Bakiye and Asgari stay numbers and get their format from
    // .nds below.
    QString Belge, Hareket, Fiyat;
    double Bakiye = 0, Asgari = 0;
};
// Only the tick can be edited. Sira is declared as a field but starts hidden.
GRID_FIELDS(TBakimStokSatiri, GRID_FIELD(Secim, .msg = 41030, .width = 40, .editable = true),
    GRID_FIELD(Sira, .msg = 41025, .width = 52, .hidden = true), GRID_FIELD(Kod, .msg = 41031, .width = 104),
    GRID_FIELD(Ad, .msg = 41032, .width = 110), GRID_FIELD(Miktar, .msg = 41034, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(Belge, .msg = 41038, .width = 138), GRID_FIELD(Hareket, .msg = 41033, .width = 124),
    GRID_FIELD(Fiyat, .msg = 41035, .width = 80), GRID_FIELD(Bakiye, .msg = 41036, .width = 82, .nds = ndstMiktar),
    GRID_FIELD(Asgari, .msg = 41037, .width = 82, .nds = ndstMiktar))

struct TBakimPersonelSatiri {
    int Key = 0;
    QString Sira, Kod, Ad;
    double Ucret = 0;
};
GRID_FIELDS(TBakimPersonelSatiri, GRID_FIELD(Sira, .msg = 41025, .width = 52, .hidden = true),
    GRID_FIELD(Kod, .msg = 41039, .width = 80), GRID_FIELD(Ad, .msg = 41040, .width = 100),
    GRID_FIELD(Ucret, .msg = 41041, .width = 108, .nds = ndstFiyat))

struct TBakimMasrafSatiri {
    // The row has no Key, so code that handles a ticked row has only the visible values to go by.
    bool Secim = false;
    QString Fatura;
    QDateTime Tarih;
    QString Cari, Stok;
    double Tutar = 0;
};
GRID_FIELDS(TBakimMasrafSatiri, GRID_FIELD(Secim, .msg = 41030, .width = 40, .editable = true),
    GRID_FIELD(Fatura, .msg = 41042, .width = 146), GRID_FIELD(Tarih, .msg = 41043, .width = 84),
    GRID_FIELD(Cari, .msg = 41044, .width = 220), GRID_FIELD(Stok, .msg = 41032, .width = 200),
    GRID_FIELD(Tutar, .msg = 41045, .width = 100, .nds = ndstTutar))

template <class Row> using TBakimSatirlari = std::vector<std::unique_ptr<Row>>;
