// What the lists of the premium run show.
#pragma once
#include "module/costing/rules/premium/premium_calculation.h"
#include "module/costing/rules/premium/service_costs.h"
#include "platform/ui/grid/grid_rows.h"

struct TPrimHareketSatiri {  // a movement, returns with a minus, in the unit of its group
    // The form copies this flag, by position, into AddToCalculation of the movement with the same
    // index before each calculation. Unticking a row therefore takes it out of the premium without
    // removing it from the list.
    bool Secim = true;       // it counts
    QString Belge, BelgeNo;
    QDateTime Tarih;
    QString CariKodu, StokKodu, StokAdi, UrunGrubu;
    double Miktar = 0;
    QString Birim;
    double BrutFiyat = 0, NetFiyat = 0, Ciro = 0;
    QString Doviz;
};

struct TPrimGrupSatiri {  // a group of products
    QString UrunGrubu, Aralik, Esas;
    double Miktar = 0, BrutTutar = 0, NetTutar = 0;
    QString Verilen;
    double Prim = 0;
};

struct TPrimDonemSatiri {  // a premium that was paid
    // The key has no column in the grid. The form takes it from the selected row to delete that
    // record.
    int IncKeyNo = 0;
    QString Tur, PrimKodu, PrimAciklama, CariKodu, CariIsim;
    QDateTime BasTarih, BitTarih;
    QString Belge, BelgeNo;
    double Tutar = 0;
};

// Each of these three builds one new row that the caller owns. The form calls MovementRow once for
// each item in run->Kalemler and in the same order, which its calculation relies on.
std::unique_ptr<TPrimHareketSatiri> MovementRow(const TPrimeEsasKalem& movement, const TPrimTanim& definition);
std::unique_ptr<TPrimGrupSatiri> GroupRow(const TPrimEsasUrunGrubu& group, const TPrimTanim& definition);
// The caller gives the text for kind. The form uses it to tell earlier periods from premiums that
// are left out, as both stand in one list.
std::unique_ptr<TPrimDonemSatiri> PeriodRow(const THizmetMaliyetMas& record, const QString& kind);

// Secim is the one column here that can be edited. Ciro is summed and Miktar is not: each row
// carries its own Birim, and 5 pieces plus 3 kilos would give an 8 that means nothing.
GRID_FIELDS(TPrimHareketSatiri, GRID_FIELD(Secim, .msg = 9840, .width = 42, .editable = true),
    GRID_FIELD(Belge, .msg = 40130, .width = 104), GRID_FIELD(BelgeNo, .msg = 1114, .width = 140),
    GRID_FIELD(Tarih, .msg = 503, .width = 88), GRID_FIELD(CariKodu, .msg = 943, .width = 92),
    GRID_FIELD(StokKodu, .msg = 500, .width = 94), GRID_FIELD(StokAdi, .msg = 1575, .width = 122),
    GRID_FIELD(UrunGrubu, .msg = 40131, .width = 130), GRID_FIELD(Miktar, .msg = 501, .width = 82, .nds = ndstMiktar),
    GRID_FIELD(Birim, .msg = 522, .width = 52), GRID_FIELD(BrutFiyat, .msg = 3536, .width = 96, .nds = ndstFiyat),
    GRID_FIELD(NetFiyat, .msg = 1219, .width = 92, .nds = ndstFiyat),
    GRID_FIELD(Ciro, .msg = 40132, .width = 92, .nds = ndstTutar, .total = gtSum),
    GRID_FIELD(Doviz, .msg = 513, .width = 100))

GRID_FIELDS(TPrimGrupSatiri, GRID_FIELD(UrunGrubu, .msg = 40131, .width = 220),
    GRID_FIELD(Esas, .msg = 40133, .width = 110), GRID_FIELD(Aralik, .msg = 40134, .width = 180),
    GRID_FIELD(Miktar, .msg = 501, .width = 100, .nds = ndstMiktar),
    GRID_FIELD(BrutTutar, .msg = 40135, .width = 110, .nds = ndstTutar),
    GRID_FIELD(NetTutar, .msg = 40136, .width = 110, .nds = ndstTutar), GRID_FIELD(Verilen, .msg = 40137, .width = 130),
    GRID_FIELD(Prim, .msg = 40138, .width = 110, .nds = ndstTutar, .total = gtSum))

GRID_FIELDS(TPrimDonemSatiri, GRID_FIELD(Tur, .msg = 40139, .width = 112),
    GRID_FIELD(BasTarih, .msg = 3834, .width = 140), GRID_FIELD(BitTarih, .msg = 3835, .width = 98),
    GRID_FIELD(PrimKodu, .msg = 40112, .width = 92), GRID_FIELD(PrimAciklama, .msg = 731, .width = 160),
    GRID_FIELD(CariKodu, .msg = 943, .width = 92), GRID_FIELD(CariIsim, .msg = 1122, .width = 160),
    GRID_FIELD(Belge, .msg = 40130, .width = 116), GRID_FIELD(BelgeNo, .msg = 1114, .width = 146),
    GRID_FIELD(Tutar, .msg = 40138, .width = 106, .nds = ndstTutar, .total = gtSum))
