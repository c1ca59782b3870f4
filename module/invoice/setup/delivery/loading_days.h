// The several days of the week ("C") or of the month ("X") on which goods are loaded or delivered, each with its time.
#pragma once
#include "module/core/format/day_names.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"

struct TLoadingDay {
    QString Day, Time;  // as they are shown
};
GRID_FIELDS(TLoadingDay, GRID_FIELD(Day, .width = 200, .editable = true, .as = gcDropDown),
    GRID_FIELD(Time, .width = 120, .editable = true))

class TfrmYukPer : public TKorForm {
public:
    TfrmYukPer(TComponent* owner, const QString& kind, bool ofDeliveries);
    // clang-format off
    Ctl<TKorvanCxGrid> cgYukPer{this, "cgYukPer", {.align = alClient}};
    Ctl<TPanel> tbMenu{this, "tbMenu", {.align = alBottom}};
    Ctl<TKorBitButton> tbEkle{tbMenu, "tbEkle", {.click = ON(tbEkleClick)}};
    Ctl<TKorBitButton> tbSil{tbMenu, "tbSil", {.click = ON(tbSilClick)}};
    Ctl<TKorBitButton> tbKapat{tbMenu, "tbKapat", {.msg = 9712}};
    // clang-format on
    void XmlYukle(const QString& xml);
    QString XmlKaydet();  // rows without a day or a time are left out
    void KeyDown(uint16_t& key, unsigned shift) override;
private:
    int FirstValue() const { return ofWeek ? 0 : 1; }  // what the XML says for the first of the names
    void tbEkleClick(TComponent*);
    void tbSilClick(TComponent*);
    void CellEdited(TComponent*, int record, TGridCol*);
    const bool ofWeek;
    std::vector<std::unique_ptr<TLoadingDay>> days;
};

// The list as the user left it, however he closed the window.
QString CokluYuklemeGunuGirisi(TComponent* owner, const QString& kind, const QString& xml, bool ofDeliveries);
