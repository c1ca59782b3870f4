// "Ana Üretim Planı" (30/990): what each product makes in each period of a horizon, for forecasts and orders. The
// planner types over single periods, looks at the chart of a line, and saves. The second page hands the saved schedule
// on to material planning.
#pragma once
#include "module/mrp/dialogs/controls/plant_control.h"
#include "module/mrp/engine/schedule/mrp_transfer.h"
#include "module/mrp/engine/schedule/plan_choice.h"
#include "module/mrp/screens/planning_form.h"
#include "module/mrp/screens/schedule/schedule_rows.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/web_view.h"

// Declares the form for the production schedule and the rows of its transfer list. The first page
// holds the options, the period grid and, below it, the figures and the chart of the focused line;
// the second lists plan lines to be marked and handed on. A schedule is made in the member made
// and shown from schedule, and the row sources lines and figures point into the one shown.
// Whatever replaces schedule must therefore detach them first and set them again afterwards.
struct TAktarimSatiri {  // a line of the plan for materials, as the list shows it
    bool Secim = false;
    QDateTime Tarih;
    QString StokKodu, StokAdi, YapKod;
    double Miktar = 0, Rezerve = 0;
    QString SipNo, SipKont, PlanTipi, CariAdi;
};
// The mark is the one column that can be edited here; the two quantities also get a sum.
GRID_FIELDS(TAktarimSatiri, GRID_FIELD(Secim, .msg = 31562, .width = 50, .editable = true),
    GRID_FIELD(Tarih, .msg = 30255, .width = 90), GRID_FIELD(StokKodu, .msg = 30174, .width = 110),
    GRID_FIELD(StokAdi, .msg = 30267, .width = 220), GRID_FIELD(YapKod, .msg = -2228, .width = 130),
    GRID_FIELD(Miktar, .msg = 39728, .width = 90, .nds = ndstMiktar, .total = gtSum),
    GRID_FIELD(Rezerve, .msg = 39729, .width = 122, .nds = ndstMiktar, .total = gtSum),
    GRID_FIELD(SipNo, .msg = 39730, .width = 142), GRID_FIELD(SipKont, .msg = 39731, .width = 44),
    GRID_FIELD(PlanTipi, .msg = 39724, .width = 80), GRID_FIELD(CariAdi, .msg = 39732, .width = 220))

class TfrmAnaUretimPlani : public TPlanningForm {
public:
    explicit TfrmAnaUretimPlani(TComponent* owner);
    bool CloseQuery() override;

    // clang-format off
    Ctl<TTabSheet> tsPlan{pcMain, "tsPlan", {.msg = 39709}};
    // Members are constructed in the order they are declared, and each control is handed its
    // parent, so a parent has to stand above its children.
    Ctl<TPanel> pnlSecenek{tsPlan, "pnlSecenek", {.align = alTop}};
    Ctl<TGroupBox> grpUfuk{pnlSecenek, "grpUfuk"};
    TDateRangeFields dtUfuk{grpUfuk, "dtUfuk", 39702};
    Ctl<TKorEdit> edtTahmin{grpUfuk, "edtTahmin", {.label = 39703, .chars = 18, .max = 15, .button = "edtTahminBtn",
        .lookup = &ForecastPlans}};
    Ctl<TGroupBox> grpSatir{pnlSecenek, "grpSatir"};
    Ctl<TComboBox> cmbKumule{grpSatir, "cmbKumule", {.label = 39704, .chars = 16, .change = ON(cmbKumuleChange)}};
    // Starts with the first code list. cmbKumuleChange finds the button by the name "edtKodlarBtn"
    // and gives it another list, so the name must stay the same in both places.
    Ctl<TKorEdit> edtKodlar{grpSatir, "edtKodlar", {.label = 39705, .chars = 36, .button = "edtKodlarBtn",
        .lookup = &CodeLists[0]}};
    Ctl<TGroupBox> grpPlanla{pnlSecenek, "grpPlanla"};
    Ctl<TComboBox> cmbOlcuBr{grpPlanla, "cmbOlcuBr", {.label = 22315, .chars = 8}};
    Ctl<TKorBitButton> btnPlanla{grpPlanla, "btnPlanla", {.msg = 39707, .click = ON(btnPlanlaClick)}};
    Ctl<TKorBitButton> btnKayitliPlan{grpPlanla, "btnKayitliPlan", {.msg = 39708, .click = ON(btnKayitliPlanClick)}};
    Ctl<TKorBitButton> btnKaydet{grpPlanla, "btnKaydet", {.msg = 27581, .click = ON(btnKaydetClick)}};
    Ctl<TPeriodGrid> grdPlan{tsPlan, "grdPlan", {.align = alClient}};
    Ctl<TPageControl> pcAyrinti{tsPlan, "pcAyrinti", {.at = {0, 0, 100, 258}, .align = alBottom}};
    Ctl<TTabSheet> tsDonemler{pcAyrinti, "tsDonemler", {.msg = 39710}};
    Ctl<TPeriodGrid> grdAyrinti{tsDonemler, "grdAyrinti", {.align = alClient}};
    Ctl<TTabSheet> tsGrafik{pcAyrinti, "tsGrafik", {.msg = 39711}};
    Ctl<TFlowPanel> pnlSeriler{tsGrafik, "pnlSeriler", {.align = alTop}};
    Ctl<TKorWebBrowser> wbGrafik{tsGrafik, "wbGrafik", {.align = alClient}};
    Ctl<TSplitter> splAyrinti{tsPlan, "splAyrinti", {.align = alBottom}};

    Ctl<TTabSheet> tsAktarim{pcMain, "tsAktarim", {.msg = 39712}};
    Ctl<TPanel> pnlAktarim{tsAktarim, "pnlAktarim", {.align = alTop}};
    Ctl<TGroupBox> grpAktarimGun{pnlAktarim, "grpAktarimGun"};
    TDateRangeFields dtAktarim{grpAktarimGun, "dtAktarim", 39720};
    Ctl<TDateTimePicker> dtpBaz{grpAktarimGun, "dtpBaz", {.label = 39721}};
    Ctl<TGroupBox> grpAktarimSip{pnlAktarim, "grpAktarimSip"};
    TCodeRangeFields edtSipNo{grpAktarimSip, "edtSipNo", {.label = 39730, .padded = true}};
    Ctl<TComboBox> cmbPlanTipi{grpAktarimSip, "cmbPlanTipi", {.label = 39724, .chars = 16}};
    Ctl<TComboBox> cmbRevSaha{grpAktarimSip, "cmbRevSaha", {.label = 39722, .chars = 18}};
    Ctl<TPlantControl> Fabrika{pnlAktarim, "Fabrika"};
    Ctl<TGroupBox> grpAktar{pnlAktarim, "grpAktar"};
    Ctl<TKorBitButton> btnListele{grpAktar, "btnListele", {.msg = 39725, .click = ON(btnListeleClick)}};
    Ctl<TKorBitButton> btnTumu{grpAktar, "btnTumu", {.msg = 39726, .click = ON(btnTumuClick)}};
    Ctl<TKorBitButton> btnAktar{grpAktar, "btnAktar", {.msg = 39727, .click = ON(btnAktarClick)}};
    Ctl<TMarkingGrid> grdAktarim{tsAktarim, "grdAktarim", {.align = alClient}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    void BeforeDestruction() override;
    void DoShow() override;

private:
    // schedule_form.cpp
    static const TPickerDef ForecastPlans, CodeLists[8];
    // Raises a warning when a date is missing or the forecast plan is unknown, so callers get a
    // complete choice or none.
    mps::TMPSSecimi Choice() const;
    void ShowChoice(const mps::TMPSSecimi& choice);
    // With plan true the schedule is worked out anew and counts as unsaved; with false it is read
    // as it was stored.
    void Open(const mps::TMPSSecimi& choice, bool plan);
    void ShowSchedule();
    void ShowLine();
    void ShowChart();
    void ShowSeries(const std::vector<int>& toggled);
    bool MayDrop() const;  // asks when something is not saved
    void PlanLook(int rec, const TGridCol* col, TCellLook& look);
    void PlanValidate(TComponent*, int rec, TGridCol* col, QVariant& value);
    void PlanEdited(TComponent*, int rec, TGridCol* col);
    void PlanFocused(TComponent*) { ShowLine(); }
    void cmbKumuleChange(TComponent*);
    void btnPlanlaClick(TComponent*);
    void btnKayitliPlanClick(TComponent*);
    void btnKaydetClick(TComponent*);
    void ChartLoaded(TComponent*);
    void SerieClick(TComponent* box);
    // May run at every change of page: ShowChart returns at once unless its page is in front and
    // the chart is old.
    void DetailPageChange(TComponent*) { ShowChart(); }

    // transfer_page.cpp
    void SetUpTransfer();
    void ListPlanLines();
    void ShowPlanLines();
    void MainPageChange(TComponent*);
    void btnListeleClick(TComponent*) { ListPlanLines(); }
    void btnTumuClick(TComponent*) { grdAktarim->ToggleAll(); }
    void btnAktarClick(TComponent*);

    // Made is handed over in ShowSchedule, after the work has ended, so the grids never read a
    // schedule that is still being filled.
    std::optional<mps::TMPSEngine> schedule, made;  // as it is shown; what the work beside the form makes
    // Declared after schedule, so it is destroyed before the object it points into; the same holds
    // for figures.
    TScheduleRows lines;
    TFigureRows figures;
    // The choice behind schedule. Open compares its kind of line and its unit with the new choice
    // to decide whether typed quantities are kept.
    mps::TMPSSecimi shown;
    // True after planning or typing, false after reading or saving.
    bool unsaved = false;
    std::vector<TCheckBox*> series;  // of the chart
    // Set whenever the focused line is shown again, cleared when the page is loaded for it.
    bool chartIsOld = true;

    std::optional<mps::TMRPTransfer> transfer;
    // Each row is allocated by itself, so its address stays the same when the vector grows.
    std::vector<std::unique_ptr<TAktarimSatiri>> planLines;
};
