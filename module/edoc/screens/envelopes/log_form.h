// "E-Fatura Log Kayıtları": what happened to e-documents, in order or by envelope.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/korvan_grid2.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/date.h"

// One entry about the chosen envelope. Tarih is already text, and Bilgi is the entry in full, not
// cut to 240 characters as on the other page.
struct TEnvelopeLogLine {
    QString Tarih, Bilgi;
};
// The form looks up the column by the name "Tarih" to set its sorting, so renaming the field means
// changing FormCreate too.
GRID_FIELDS(TEnvelopeLogLine, GRID_FIELD(Tarih, .msg = 503, .width = 150), GRID_FIELD(Bilgi, .msg = 731, .width = 850))

class TLogKayitlari : public TFormChild {
public:
    explicit TLogKayitlari(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    // Owns the entries and is declared before lwLog, which is bound to it; members are destroyed
    // in reverse order, so the list outlives the grid.
    std::vector<std::unique_ptr<TEnvelopeLogLine>> Lines;  // of the chosen envelope
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TDateTimePicker> dtBaslangic{pnlUst, "dtBaslangic", {.label = -2677}};
    Ctl<TDateTimePicker> dtBitis{pnlUst, "dtBitis", {.label = -2208}};
    Ctl<TPanel> pnlSorgu{pnlUst, "pnlSorgu", {.align = alRight}};
    // One button for both pages: the active page of pcLog decides what is queried.
    Ctl<TKorBitButton> btnSorgula{pnlSorgu, "btnSorgula", {.msg = -2211, .click = ON(btnSorgulaClick)}};
    Ctl<TPageControl> pcLog{this, "pcLog", {.align = alClient}};
    Ctl<TTabSheet> tsEfatLog{pcLog, "tsEfatLog", {.msg = 5939}};
    Ctl<TKorvanGrid2> cxEFatLog{tsEfatLog, "cxEFatLog", {.align = alClient}};
    Ctl<TTabSheet> tsZarfLog{pcLog, "tsZarfLog", {.msg = 3926}};
    Ctl<TGroupBox> grpZarf{tsZarfLog, "grpZarf", {.msg = 3444, .align = alClient}};
    Ctl<TKorvanGrid2> cxZarf{grpZarf, "cxZarf", {.align = alClient}};
    Ctl<TGroupBox> grpLog{tsZarfLog, "grpLog", {.msg = 3767, .align = alBottom}};
    Ctl<TKorvanCxGrid> lwLog{grpLog, "lwLog", {.align = alClient}};
    Ctl<TGroupBox> grpDetay{tsZarfLog, "grpDetay", {.msg = 3768, .align = alBottom}};
    Ctl<TMemo> mLog{grpDetay, "mLog", {.align = alClient}};
    // clang-format on
protected:
    // Sets up the columns and handlers and runs the first queries, with the dates the constructor
    // has put in.
    void FormCreate(TComponent* sender) override;
private:
    void PrepareEFatLogGrid();
    void LoadEnvelopeLog();
    void btnSorgulaClick(TComponent*);
    // ShowLines and ShowLine read the focus of their grids and ignore the sender, so one can call
    // the other directly.
    void ShowLines(TComponent*);
    void ShowLine(TComponent*);
    void ZarfDblClick(TComponent*, int record, TGridCol*);
    // The two look handlers differ only in the grid they read from, as the event does not pass it.
    void LogLook(int record, const TGridCol* col, TCellLook& look);
    void EnvelopeLook(int record, const TGridCol* col, TCellLook& look);
};
