// What the screen of capacity lists: the work in its place, what has none, and the lines of the schedule that move.
#pragma once
#include "module/mrp/engine/capacity/capacity_planning.h"
#include "platform/ui/grid/grid_rows.h"

// One line of the grid of work. The hours carry a total in the list below, since hours of
// different products add up. The quantities carry none, as rows of different stocks may stand side
// by side.
struct TIsSatiri {
    QDateTime Tarih;  // the first day of its period
    QString Istasyon, Makine, StokKodu, YapKod, StokAdi, Operasyon;
    double Miktar = 0, Sure = 0;  // hours
    QString Mamul;                // for which it is made
};
GRID_FIELDS(TIsSatiri, GRID_FIELD(Tarih, .msg = 30255, .width = 90), GRID_FIELD(Istasyon, .msg = 39864, .width = 90),
    GRID_FIELD(Makine, .msg = 39821, .width = 90), GRID_FIELD(StokKodu, .msg = 30174, .width = 110),
    GRID_FIELD(YapKod, .msg = -2228, .width = 160), GRID_FIELD(StokAdi, .msg = 30267, .width = 220),
    GRID_FIELD(Operasyon, .msg = 39869, .width = 150), GRID_FIELD(Miktar, .msg = 39728, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Sure, .msg = 39822, .width = 108, .total = gtSum), GRID_FIELD(Mamul, .msg = 39867, .width = 110))

struct TYerlesmeyenSatiri {
    // Why the work found no machine, as text for the user. A product without a route, for one,
    // shows that its route or machine is not defined.
    QString Neden;
    QDateTime Tarih;
    QString StokKodu, YapKod, StokAdi, Operasyon;
    double Miktar = 0;
    QString Mamul;
};
GRID_FIELDS(TYerlesmeyenSatiri, GRID_FIELD(Neden, .msg = 39820, .width = 330),
    GRID_FIELD(Tarih, .msg = 30255, .width = 90), GRID_FIELD(StokKodu, .msg = 30174, .width = 110),
    GRID_FIELD(YapKod, .msg = -2228, .width = 160), GRID_FIELD(StokAdi, .msg = 30267, .width = 220),
    GRID_FIELD(Operasyon, .msg = 39869, .width = 150), GRID_FIELD(Miktar, .msg = 39728, .width = 90, .nds = ndstMiktar),
    GRID_FIELD(Mamul, .msg = 39867, .width = 110))

struct TTasinanSatiri {
    // Miktar is the part that moves, not the whole line: when 20 of 60 go a week ahead, the row
    // says 20.
    QString StokKodu, YapKod, StokAdi;
    double Miktar = 0;
    QDateTime EskiTarih, YeniTarih;
};
GRID_FIELDS(TTasinanSatiri, GRID_FIELD(StokKodu, .msg = 30174, .width = 110),
    GRID_FIELD(YapKod, .msg = -2228, .width = 160), GRID_FIELD(StokAdi, .msg = 30267, .width = 220),
    GRID_FIELD(Miktar, .msg = 39728, .width = 90, .nds = ndstMiktar), GRID_FIELD(EskiTarih, .msg = 39823, .width = 120),
    GRID_FIELD(YeniTarih, .msg = 39824, .width = 120))

template <class T> using TSatirlar = std::vector<std::unique_ptr<T>>;
using TStokAdlari = std::unordered_map<TTextId, QString>;

struct TCapacityPlace;
// The result is handed to the three functions below, so one map serves all the lists.
TStokAdlari NamesOfStocks(const TCapacityModel& model);
// The caller owns the rows and has to keep them while a grid shows them.
TSatirlar<TIsSatiri> WorkAt(const TCapacityModel& model, const TStokAdlari& names, const TCapacityPlace& place);
TSatirlar<TYerlesmeyenSatiri> WorkWithoutPlace(const TCapacityModel& model, const TStokAdlari& names);
// Unlike the two above it needs the planning itself and not just its model, as a row holds a
// former and a new date.
TSatirlar<TTasinanSatiri> MovedLines(const TCapacityPlanning& planning, const TStokAdlari& names);
