/*
 * Shows two gallery pages: one with single entry fields, pickers and buttons, one with a grid of
 * sample rows. In TAlanTS the declarations create the controls with their options, and the
 * constructor then adds texts, items, links and lookups. Helper components that come with a field,
 * such as its button or label, have no member and are reached by name through FindComponent.
 */
#include "module/core/messages/catalogue.h"
#include "module/ui/controls/edits.h"
#include "module/core/format/dates.h"
#include "module/ui/gallery/gallery.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/lookup_button.h"
#include "platform/ui/controls/date.h"
#include "platform/base/errors.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/grid/string_grid.h"

namespace {
class TAlanTS : public TGallerySheet {
public:
    TAlanTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        Salt->SetText("120.001");
        Salt->SetReadOnly(true);
        for (const int item : {538, 539, 541})
            Tip->Items.Add(GetModuleMessageText(item, 1));
        // Comes after the loop, because an index can select only an item that is already in the
        // list.
        Tip->SetItemIndex(0);
        Tarih->SetEditMask(GetDateEditMask());
        Tarih->SetDate(Today());
        // The name must stay the same as .button in the declaration of Cariler, and the component
        // must be a TRehberBtn, since static_cast checks neither.
        static_cast<TRehberBtn*>(FindComponent("CarilerBtn"))->MultipleChoice = true;
        Baglanti->SetGlyph("document-open");
        // Here the cast is checked, so without such a label the page merely lacks this link.
        if (auto* label = dynamic_cast<TKorLabel*>(FindComponent("Cari_L"))) {
            label->KorFormLink() = TKorFormlinkFactory::GetKorLink(ActCasabit, {});
            // Set after the assignment above, which replaces the whole link, its Controls
            // included. The name is taken from the control itself and so follows a renaming of
            // Cari.
            label->KorFormLink().Controls[0].RefCtrlName = Cari.get();
            label->SetKorFormLinkEnabled(true);
        }
        StokRehber->LUCustomEdit = Stok.get();
        // The columns listed are those the SELECT yields, so a change to one side needs the same
        // change to the other.
        StokRehber->AddLookup("SELECT STOK_KODU, STOK_ADI, SATIS_FIAT1 FROM STSABIT",
            {{"STOK_KODU", Word(-9104)}, {"STOK_ADI", Word(-9105)}, {"SATIS_FIAT1", Word(961), ftFloat}}, "STOK_KODU");
    }
    // Column titles have no shortcut key, so the '&' of the message is taken out.
    static QString Word(int message) { return GetModuleMessageText(message).remove('&'); }
    // clang-format off
    Ctl<TGroupBox> MetinGrp{this, "MetinGrp", {.msg = -9011}};
    Ctl<TEdit> Isim{MetinGrp, "Isim", {.label = -9012, .chars = 30, .max = 100}};
    Ctl<TKorEdit> Tutar{MetinGrp, "Tutar", {.label = 961, .chars = 15, .nds = ndstTutar}};
    Ctl<TEdit> Salt{MetinGrp, "Salt", {.label = -9013, .chars = 15}};
    Ctl<TMemo> Not{MetinGrp, "Not", {.label = 731, .chars = 40}};
    Ctl<TGroupBox> SecimGrp{this, "SecimGrp", {.msg = -9014}};
    Ctl<TComboBox> Tip{SecimGrp, "Tip", {.label = -9015, .chars = 20}};
    Ctl<TCheckBox> Kdv{SecimGrp, "Kdv", {.msg = -9016}};
    Ctl<TButton> Sor{SecimGrp, "Sor", {.msg = -9017, .click = ON(SorClick)}};
    Ctl<TButton> Hata{SecimGrp, "Hata", {.msg = -9018, .click = ON(HataClick)}};
    Ctl<TGroupBox> KodGrp{this, "KodGrp", {.msg = -9460}};
    Ctl<TKorMaskEdit> Tarih{KodGrp, "Tarih", {.label = 503, .documentDay = true}};
    Ctl<TDateTimePicker> Gun{KodGrp, "Gun", {.label = -9461}};
    // Cari and Cariler share one picker definition; only the button of Cariler is switched to
    // multiple choice, in the constructor.
    Ctl<TKorEdit> Cari{KodGrp, "Cari", {.label = 943, .max = 15, .button = "CariBtn", .lookup = &Customers}};
    Ctl<TKorEdit> Cariler{KodGrp, "Cariler", {.label = -9462, .chars = 30, .button = "CarilerBtn",
        .lookup = &Customers}};
    Ctl<TKorEdit> Stok{KodGrp, "Stok", {.label = 500, .max = 35}};
    Ctl<TKorLookupEx> StokRehber{KodGrp, "StokRehber"};
    Ctl<TALinkLabel> Baglanti{KodGrp, "Baglanti", {.msg = -9463, .click = ON(BaglantiClick)}};
    // clang-format on
private:
    // The member initialisers above may name it although it is declared later, as a class allows.
    // Being static, it outlives the sheets whose fields hold its address.
    inline static const TPickerDef Customers{"CASABIT", {{"CARI_KOD", "#-9104"}, {"CARI_ISIM", "#-9105"}}, "#-9464"};
    void BaglantiClick(TComponent*) { TKorFormlinkFactory::GetKorLink(ActSatFat, {" "}).LinkExecute(); }
    void SorClick(TComponent*)
    {
        const int answer = ShowMessageDialog(GetModuleMessageText(-9020), mkYesNo);
        // Whatever is not mrYes gets the second text, so closing the question without an answer
        // counts as a no.
        Tell(GetModuleMessageText(answer == mrYes ? -9021 : -9022));
    }
    void HataClick(TComponent*) { RaiseWarning(GetModuleMessageText(-9023)); }
};

class TListeTS : public TGallerySheet {
public:
    TListeTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        constexpr int lines = 200;
        Liste->SetColCount(4);
        // One row more than the data, because row 0 carries the titles; the data fills rows 1 to
        // 200.
        Liste->SetRowCount(lines + 1);
        const int titles[] = {500, 1575, 501};
        for (int col = 1; col <= 3; col++) {
            // Column 0 holds the row number and gets no title, so titles starts at column 1 and is
            // read with col - 1.
            Liste->SetCells(col, 0, GetModuleMessageText(titles[col - 1], 1));
            Liste->SetColWidths(col, col == 2 ? 260 : 110);
        }
        // Row 7 becomes "7", "STK0007", "Çelik vida 4x40", "35"; even rows take the other name.
        // The number is padded to four digits, enough for the 200 rows.
        for (int row = 1; row <= lines; row++)
            Liste->SetRows(row,
                {QString::number(row), QString("STK%1").arg(row, 4, 10, QChar('0')),
                    row % 2 ? "Çelik vida 4x40" : "Ölçü şeridi", QString::number(row * 5)});
    }
    Ctl<TStringGrid> Liste{this, "Liste", {.align = alClient}};
};
const TGalleryPage fields(10, "AlanTS", -9010, NewSheet<TAlanTS>), list(20, "ListeTS", -9019, NewSheet<TListeTS>);
}
