// What the screen of recipes shows of a product: the lines of its recipe in the order of a tree, each after the part
// that it belongs to.
#pragma once
#include "module/mrp/rules/recipes/recipe_fetch.h"
#include "platform/ui/grid/grid_rows.h"

struct TReceteSatiri {
    QString Seviye;  // "1.2.1"
    QString MamulKodu, Tip, OpNo, Kod, YapKod, Ad;
    double Miktar = 0;
    QString Birim;
    double Fire = 0;
    QString Istasyon;
    double Sure = 0;              // seconds, for OpMik units
    QString Siparisteki, Kaynak;  // the part that a configured order has instead

    const TCapacityReceteKalem* Kalem = nullptr;  // null: an extra part of the order
};
GRID_FIELDS(TReceteSatiri, GRID_FIELD(Seviye, .msg = 39860, .width = 78), GRID_FIELD(Tip, .msg = 39861, .width = 92),
    GRID_FIELD(Kod, .msg = 39706, .width = 92), GRID_FIELD(YapKod, .msg = -2228, .width = 120),
    GRID_FIELD(Ad, .msg = -9105, .width = 160), GRID_FIELD(Siparisteki, .msg = 39866, .width = 130),
    GRID_FIELD(OpNo, .msg = 39862, .width = 74), GRID_FIELD(Miktar, .msg = 39728, .width = 74, .nds = ndstMiktar),
    GRID_FIELD(Birim, .msg = 39715, .width = 44), GRID_FIELD(Fire, .msg = 39863, .width = 60),
    GRID_FIELD(Istasyon, .msg = 39864, .width = 88), GRID_FIELD(Sure, .msg = 39865, .width = 88),
    GRID_FIELD(MamulKodu, .msg = 39867, .width = 104), GRID_FIELD(Kaynak, .msg = 39868, .width = 90))

using TReceteSatirlari = std::vector<std::unique_ptr<TReceteSatiri>>;

// ConfigID: of a configured order; 0: as the recipe has it.
TReceteSatirlari RecipeRows(
    const TCapacityReceteGetirEngine& engine, const TTextIds& ids, const TReceteKey& recipe, int ConfigID);
