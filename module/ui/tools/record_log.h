// The record log: who changed which field of a record, and when. One program shows it for any record of the suite.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"

struct TLogKaydi {
    QString Tarih, Kullanici, Islem, Yer, Anahtar, Program;
    QString Eski, Yeni;  // as JSON
};
struct TLogAlani {
    QString Alan, Eski, Yeni;
};  // one field of an entry

class TKayitGecmisiFrm : public TFormChild {
public:
    explicit TKayitGecmisiFrm(TComponent* owner);
    // Links fill these by their names.
    // clang-format off
    Ctl<TGroupBox> grpKayit{this, "grpKayit", {.msg = -9511, .align = alTop}};
    Ctl<TDateTimePicker> TarihBas__1{grpKayit, "TarihBas__1", {.label = -9512}};
    Ctl<TDateTimePicker> TarihBit__1{grpKayit, "TarihBit__1", {.label = -9513}};
    Ctl<TComboBox> cbProgram{grpKayit, "cbProgram", {.label = -9515, .chars = 24}};
    Ctl<TKorEdit> txtKey1{grpKayit, "txtKey1", {.label = -9516, .chars = 16, .max = 50}};
    Ctl<TKorEdit> txtKey2{grpKayit, "txtKey2", {.label = -9517, .chars = 16, .max = 50}};
    Ctl<TCheckBox> cbRaporTipi{grpKayit, "cbRaporTipi",
        {.msg = -9518}};       // this record only, or all of the program
    Ctl<TKorBitButton> btnListele{grpKayit, "btnListele", {.msg = -9519, .click = ON(btnListeleClick)}};
    Ctl<TKorvanCxGrid> grdKayit{this, "grdKayit", {.align = alClient}};
    Ctl<TKorvanCxGrid> grdAlan{this, "grdAlan", {.align = alBottom}};
    Ctl<TSplitter> Ayirac{this, "Ayirac", {.align = alBottom}};
    // clang-format on
    std::vector<std::unique_ptr<TLogKaydi>> Kayitlar;
    std::vector<std::unique_ptr<TLogAlani>> Alanlar;
protected:
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    void btnListeleClick(TComponent*) { Listele(); }
    void grdKayitFocused(TComponent*);
    void Listele();
    std::vector<std::pair<int, int>> programs;  // of the list: module and program
};
