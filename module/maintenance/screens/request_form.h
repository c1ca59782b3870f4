// "Arıza Talepleri" (43/22): failures are reported here, and whoever may decides on them. All rules are those of the
// engine; a refusal puts the focus on the field that it is about.
#pragma once
#include "module/conditions/fields/field_panels.h"
#include "module/core/rights/program_rights.h"
#include "module/maintenance/engine/requests.h"
#include "module/maintenance/screens/order_fields.h"
#include "module/maintenance/screens/order_form.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/grids/marking_grid.h"

// Key is the request's INCKEYNO and No its CODE. The focus handler compares by Key and fetches the
// request from the engine by No.
struct TArizaTalepSatiri {
    int Key = 0;
    // Only Decide reads the ticks, and they last until ShowRows builds the rows again.
    bool Secim = false;
    QString No;
    QDateTime Tarih;
    QString Makine, Ad, Ariza, Aciklama, Oncelik, Bildiren, Karar, Emir;
};
GRID_FIELDS(TArizaTalepSatiri, GRID_FIELD(Secim, .msg = 41030, .width = 40, .editable = true),
    GRID_FIELD(No, .msg = 41210, .width = 136), GRID_FIELD(Tarih, .msg = 41043, .width = 84),
    GRID_FIELD(Makine, .msg = 41023, .width = 96), GRID_FIELD(Ad, .msg = 41040, .width = 150),
    GRID_FIELD(Ariza, .msg = 41211, .width = 120), GRID_FIELD(Aciklama, .msg = 41027, .width = 260),
    GRID_FIELD(Oncelik, .msg = 41212, .width = 84), GRID_FIELD(Bildiren, .msg = 41213, .width = 90),
    GRID_FIELD(Karar, .msg = 41214, .width = 90), GRID_FIELD(Emir, .msg = 41215, .width = 136))

class TfrmArizaTalep : public TFormChild {
public:
    explicit TfrmArizaTalep(TComponent* owner);
    // The form brings its own buttons; navigator actions that still arrive are passed to them in
    // KorDSMes.
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;

    // clang-format off
    Ctl<TPanel> pnlListe{this, "pnlListe", {.align = alTop}};
    Ctl<TGroupBox> grpListe{pnlListe, "grpListe"};
    // A new choice reads the list at once, through the same handler as the button, and so with the
    // same question about changes.
    Ctl<TComboBox> cmbGoster{grpListe, "cmbGoster", {.label = 41216, .chars = 20, .change = ON(btnListeleClick)}};
    Ctl<TGroupBox> grpTarih{pnlListe, "grpTarih"};
    TDateRangeFields tarih{grpTarih, "tarih", 41217};
    Ctl<TGroupBox> grpListele{pnlListe, "grpListele"};
    Ctl<TKorBitButton> btnListele{grpListele, "btnListele", {.msg = 41218, .click = ON(btnListeleClick)}};
    // The click is handled besides the change of focus, because the row with the focus may be
    // another request than the one in the fields.
    Ctl<TMarkingGrid> grdTalep{this, "grdTalep", {.align = alClient, .click = ON(grdTalepClick)}};

    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TPanel> pnlTalep{pnlAlt, "pnlTalep", {.align = alTop}};
    Ctl<TLabel> lblBilgi{pnlTalep, "lblBilgi", {.chars = 100}};  // names of the codes, or what was done
    Ctl<TGroupBox> grpNe{pnlTalep, "grpNe"};
    // FormCreate disables it, so users cannot type here. ApplyLinkValues reads the number from it.
    Ctl<TKorEdit> TALEPKODU{grpNe, "TALEPKODU", {.label = 41210, .chars = 17, .max = 15}};  // links write into it
    Ctl<TComboBox> cmbMakTip{grpNe, "cmbMakTip", {.label = 41047, .chars = 17, .change = ON(cmbMakTipChange)}};
    // Machines is only the start: cmbMakTipChange switches the picker to resources and back, and
    // finds the button by the name given here.
    Ctl<TKorEdit> edtMakine{grpNe, "edtMakine", {.label = 41023, .chars = 17, .max = 35, .button = "edtMakineBtn",
        .lookup = &TfrmBakimEmri::Machines, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> edtPersonel{grpNe, "edtPersonel", {.label = 41219, .chars = 17, .max = 15, .button = "edtPersonelBtn",
        .lookup = &TfrmBakimEmri::Workers, .exit = ON(CodeExit)}};
    Ctl<TGroupBox> grpAriza{pnlTalep, "grpAriza"};
    Ctl<TKorEdit> edtAriza{grpAriza, "edtAriza", {.label = 41053, .chars = 17, .max = 8, .button = "edtArizaBtn",
        .lookup = &TfrmBakimEmri::Failures, .exit = ON(CodeExit)}};
    Ctl<TComboBox> cmbKategori{grpAriza, "cmbKategori", {.label = 41052, .chars = 17}};
    Ctl<TComboBox> cmbOncelik{grpAriza, "cmbOncelik", {.label = 41212, .chars = 17}};
    Ctl<TDateTimePicker> dtTalep{grpAriza, "dtTalep", {.label = 41217, .chars = 20}};
    Ctl<TGroupBox> grpYer{pnlTalep, "grpYer"};
    // It has no exit handler like the code fields. The stored spelling is looked up when the
    // request is put together in Typed.
    Ctl<TKorEdit> edtDepartman{grpYer, "edtDepartman", {.label = 41220, .chars = 17, .max = 35, .button = "edtDepartmanBtn",
        .lookup = &Departments}};
    // ShowRequest disables the field and its button, found by this name, once the request has an
    // order.
    Ctl<TKorEdit> edtSablon{grpYer, "edtSablon", {.label = 41049, .chars = 17, .max = 15, .button = "edtSablonBtn",
        .lookup = &TfrmBakimEmri::Templates, .exit = ON(CodeExit)}};
    Ctl<TKorEdit> edtAciklama{grpYer, "edtAciklama", {.label = 41027, .chars = 44, .max = 250}};
    // Belongs to the decision: saving the request leaves it out, and one note goes to all requests
    // decided together.
    Ctl<TKorEdit> edtKontrol{grpYer, "edtKontrol", {.label = 41224, .chars = 44, .max = 250}};
    Ctl<TUretKulTanSaha> pnlEk{pnlAlt, "pnlEk", {.at = {0, 0, 100, 90}, .align = alTop}};
    Ctl<TPanel> pnlKomut{pnlAlt, "pnlKomut", {.align = alTop}};
    Ctl<TKorBitButton> btnYeni{pnlKomut, "btnYeni", {.msg = 41221, .click = ON(btnYeniClick)}};
    Ctl<TKorBitButton> btnKaydet{pnlKomut, "btnKaydet", {.msg = 41222, .click = ON(btnKaydetClick)}};
    Ctl<TKorBitButton> btnSil{pnlKomut, "btnSil", {.msg = 41223, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnOnayla{pnlKomut, "btnOnayla", {.msg = 41225, .click = ON(btnOnaylaClick)}};
    Ctl<TKorBitButton> btnReddet{pnlKomut, "btnReddet", {.msg = 41226, .click = ON(btnReddetClick)}};
    // clang-format on

    void KorDSMes(TNavAction action) override;

protected:
    void FormCreate(TComponent* sender) override;
    void DoShow() override;
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;

private:
    // Static, as edtDepartman is given its address above.
    static const TPickerDef Departments;

    void List(const QString& code);  // as the filter says, and shows the request with this number, or the first
    void ShowRows();
    void FocusRow(int key);
    void ShowRequest(const TTalep& talep);
    void ShowNewRequest();
    // The request as the fields have it now, with unknown codes still in it; nothing is refused
    // here.
    TTalep Typed() const;
    bool IsChanged() const;
    // True when nothing was changed or the user accepts the loss. Ask it before anything that
    // calls ShowRequest for another request.
    bool MayLeave();
    // Returns only if the operation is allowed.
    void NeedRight(TProgramOperation operation) const;
    void Decide(bool approve);
    std::array<std::pair<TKorEdit*, const TBakimKodu*>, 4> Codes() const;  // fields, and whose codes they take
    void ShowNames();
    void Tell(const QString& text) { lblBilgi->SetCaption(text); }
    void grdTalepFocusedChanged(TComponent*);
    void grdTalepClick(TComponent*);
    void cmbMakTipChange(TComponent*);
    void CodeExit(TComponent* field);
    void btnListeleClick(TComponent*);
    void btnYeniClick(TComponent*);
    void btnKaydetClick(TComponent*);
    void btnSilClick(TComponent*);
    void btnOnaylaClick(TComponent*) { Decide(true); }
    void btnReddetClick(TComponent*) { Decide(false); }

    // Made in FormCreate and not there before. It holds a pointer to pnlEk and a callback into the
    // form; being declared after the controls, it is destroyed before them.
    std::unique_ptr<TTalepEngine> engine;
    // What IsChanged compares with, including the corrections made by ShowRequest. INCKEYNO is 0
    // for a new request.
    TTalep shown;          // in the fields, as it is stored
    // Set by ShowRows and FocusRow around their work on the grid, and read by
    // grdTalepFocusedChanged.
    bool filling = false;  // the list is filled: its events do not count
    // Lasts from the refused change of row to the click that follows it, where grdTalepClick
    // clears it.
    bool stays = false;    // the user did not want to leave the request
    // Bound to the grid for the life of the form, in the order of the engine's list: FocusRow uses
    // the position here as the row number.
    std::vector<std::unique_ptr<TArizaTalepSatiri>> rows;
};
