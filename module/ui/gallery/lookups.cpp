/*
 * Demonstrates three ways of picking a record, one for each button: a table picker, a guide with
 * two lists, and a grid box that can return several rows. Each handler describes its picker, opens
 * it, reduces the answer to text and hands that to Picked, which writes it in the status line.
 */
#include "module/core/messages/catalogue.h"
#include "module/ui/gallery/gallery.h"
#include "module/ui/pickers/grid_box.h"
#include "module/ui/pickers/picker_definition.h"
#include "platform/ui/controls/button.h"

namespace {
class TAramaTS : public TGallerySheet {
public:
    using TGallerySheet::TGallerySheet;
    Ctl<TGroupBox> RehberGrp{this, "RehberGrp", {.msg = -9353}};
    Ctl<TButton> TabloBtn{RehberGrp, "TabloBtn", {.msg = -9354, .click = ON(TabloBtnClick)}};
    Ctl<TButton> AramaBtn{RehberGrp, "AramaBtn", {.msg = -9355, .click = ON(AramaBtnClick)}};
    Ctl<TButton> KutuBtn{RehberGrp, "KutuBtn", {.msg = -9356, .click = ON(KutuBtnClick)}};
private:
    // An empty key means that nothing was picked, and a message from the catalogue is shown in its
    // place.
    void Picked(const QString& key) { Tell(key.isEmpty() ? GetModuleMessageText(-9101) : key); }
    void TabloBtnClick(TComponent*)
    {
        // The result tests false when no row was chosen, and an empty key then goes on to Picked.
        const auto row = ShowTablePicker(
            {"STSABIT", {{"STOK_KODU", "#-9104"}, {"STOK_ADI", "#-9105"}}, {}, {}, "#-9354"});
        Picked(row ? row->Key() : QString());
    }
    void AramaBtnClick(TComponent*)
    {
        // Both lists of the guide use the same two titles, so they are read once.
        const QString code = GetModuleMessageText(-9104), name = GetModuleMessageText(-9105);
        TKorvanRehberType definition{.Baslik = GetModuleMessageText(-9355), .Rehber = {}};
        // Each Add appends one list to the guide. GeriyeDonus names the column whose value comes
        // back, so it has to be among the columns that the SQL selects.
        definition.Add() = {.SQL = "SELECT STOK_KODU, STOK_ADI, KDV_ORANI FROM STSABIT",
            .Numara = "ORNEK_STOK",
            .Baslik = "Stok",
            .Kolonlar = {.GeriyeDonus = "STOK_KODU",
                .IlkSiralama = "STOK_KODU",
                .Kolon = {{.Adi = "STOK_KODU", .Baslik = code}, {.Adi = "STOK_ADI", .Baslik = name},
                    {.Adi = "KDV_ORANI", .Baslik = Msg(1650, "VAT"), .SahaTipi = ftFloat}}}};
        definition.Add() = {.SQL = "SELECT CARI_KOD, CARI_ISIM FROM CASABIT",
            .Numara = "ORNEK_CARI",
            .Baslik = "Cari",
            .Kolonlar = {.GeriyeDonus = "CARI_KOD",
                .IlkSiralama = "CARI_KOD",
                .Kolon = {{.Adi = "CARI_KOD", .Baslik = code}, {.Adi = "CARI_ISIM", .Baslik = name}}}};
        const auto row = ShowKorvanRehber(definition);
        // value(0) gives an empty string when the list of returned values is empty, where an index
        // would not be allowed.
        Picked(row ? row->GeriyeDonus.value(0) : QString());
    }
    void KutuBtnClick(TComponent*)
    {
        TKorGridBoxParams box{.Caption = "#-9356",
            .SQL = "SELECT STOK_KODU, STOK_ADI, KDV_ORANI FROM STSABIT",
            .Columns = {{.Caption = "#-9104", .FieldName = "STOK_KODU"}, {.Caption = "#-9105", .FieldName = "STOK_ADI"},
                {.FieldName = "KDV_ORANI", .FieldType = ftFloat}},
            .ReturnField = "STOK_KODU",
            .SelectionField = true};
        // The box carries the answer as well as the question: the chosen rows are read from its
        // ResultList after the call. Keys A and B are shown as "A, B", and no rows give an empty
        // text.
        ShowKorGridBox(box);
        QStringList keys;
        for (const TPickedRow& row : box.ResultList)
            keys += row.Key();
        Picked(keys.join(", "));
    }
};
const TGalleryPage lookups(61, "AramaTS", -9353, NewSheet<TAramaTS>);
}
