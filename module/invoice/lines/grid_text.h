// What the entry grid needs to show a line. The form describes its columns once; each names the line editor that it
// belongs to.
#pragma once
#include "platform/base/value_types.h"
#include <vector>

struct TKalemMetniSutun {
    QString Editor;   // "Miktar", "Fiyat" ...
    QString Baslik;   // title: some columns are known by it
    int Ondalik = 0;  // decimals of the editor
};
struct TKalemMetniForm {
    std::vector<TKalemMetniSutun> Sutunlar;
    bool FarkliBirim = false;  // lines are shown in their own units
    TNDSOndalikTipi NDSOndalikTipi = notTamGoster;
};
