// "Çoklu Kalem Güncelleme": the user ticks lines and changes them together (bulk_update.h). New values stand in red.
#pragma once
#include "module/invoice/dialogs/lines/bulk_update.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"

// Declares the window for changing many lines at once and the grid inside it, which explains a
// changed cell by its former value. The form owns the TBulkUpdate; the grid shows its lines and
// holds a pointer to it for the hints. The handlers pass the user's choice of field, method and
// value to that object and then refresh the grid.
class TBulkLineGrid : public TKorvanCxGrid {  // a changed cell tells what it was
public:
    using TKorvanCxGrid::TKorvanCxGrid;
    QString HintAt(int x, int y) const override;
    const TBulkUpdate* Update = nullptr;
};

class TfrmTopluKalemGuncelleme : public TKorForm {
public:
    TfrmTopluKalemGuncelleme(TComponent* owner, TGnlFat& document, const QHash<int, double>& typedQuantities = {});
    bool CloseQuery() override;  // asks before changes are dropped
    // Public, because the caller reads Changed from it after the window closes. It stands before
    // the controls so that it is built before the grid that points to it.
    TBulkUpdate Update;

    // clang-format off
    Ctl<TPanel> pnlSecim{this, "pnlSecim", {.at = {0, 0, 0, 96}, .align = alTop}};
    Ctl<TLabel> Alan_L{pnlSecim, "Alan_L", {.text = "Güncellenecek Alan", .at = {12, 6, 200, 20}}};
    Ctl<TComboBox> cmbGuncellenecekAlan{pnlSecim, "cmbGuncellenecekAlan", {.at = {12, 28, 200, 24},
        .change = ON(AlanChange)}};
    Ctl<TLabel> Yontem_L{pnlSecim, "Yontem_L", {.text = "Yöntem", .at = {224, 6, 200, 20}}};
    Ctl<TComboBox> cmbYontem{pnlSecim, "cmbYontem", {.at = {224, 28, 200, 24}, .change = ON(cmbYontemChange)}};
    Ctl<TLabel> Deger_L{pnlSecim, "Deger_L", {.text = "Değer", .at = {436, 6, 160, 20}}};
    // One box serves every kind of field. cmbYontemChange sets what it accepts, and Apply receives
    // its plain text.
    Ctl<TKorEdit> Deger{pnlSecim, "Deger", {.at = {436, 28, 160, 24}}};
    Ctl<TButton> tbKalemlereYansit{pnlSecim, "tbKalemlereYansit", {.text = "Kalemlere &Yansıt", .at = {608, 26, 140, 28},
        .click = ON(tbKalemlereYansitClick)}};
    Ctl<TButton> btnSelectAll{pnlSecim, "btnSelectAll", {.text = "Tümünü &Seç", .at = {12, 62, 120, 28},
        .click = ON(TickAllClick)}};
    Ctl<TButton> btnDiscardAll{pnlSecim, "btnDiscardAll", {.text = "Tümünü Ka&ldır", .at = {140, 62, 120, 28},
        .click = ON(TickAllClick)}};
    Ctl<TButton> tbGeriAl{pnlSecim, "tbGeriAl", {.text = "&Geri Al", .at = {268, 62, 120, 28}, .click = ON(tbGeriAlClick)}};
    Ctl<TBulkLineGrid> cxGridKalem{this, "cxGridKalem", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TButton> tbKaydet{AltPnl, "tbKaydet", {.text = "&Kaydet"}};
    Ctl<TButton> btnIptal{AltPnl, "btnIptal", {.text = "İ&ptal"}};
    // clang-format on
private:
    const TBulkField* Field() const;  // null: the document has none to offer
    TBulkMethod ChosenMethod() const;
    void AlanChange(TComponent*);
    void cmbYontemChange(TComponent*);
    void TickAllClick(TComponent* button);
    void tbKalemlereYansitClick(TComponent*);
    void tbGeriAlClick(TComponent*);
    void CellLook(int record, const TGridCol* column, TCellLook& look);

    // Pointers into Update.Fields, in the order of cmbGuncellenecekAlan. Fields not offered are
    // left out, so the indexes differ: if Fields[0] is not offered and Fields[1] is, offered[0]
    // points to Fields[1].
    std::vector<const TBulkField*> offered;
};
