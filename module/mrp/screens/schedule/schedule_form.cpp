// The first page: the options, the schedule and what is behind it.
#include "module/mrp/screens/schedule/schedule_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/dialogs/pages/mps_chart.h"
#include "module/mrp/rules/schedule/periods.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/loss_question.h"

// Lets the planner choose a horizon and what to sum up by, then plans or reads a schedule and
// shows it in two grids and a chart. Choice reads the controls and ShowChoice fills them; Open
// passes a choice to the engine, whose result waits in made until ShowSchedule swaps it into
// schedule. From there ShowLine follows the focused row to the lower grid and the chart. The flag
// unsaved is set by planning and typing and cleared by reading and saving; MayDrop asks about it
// before the form closes or the saved schedule is read.
static const TPrograms scheduleProgram(
    410, {{30, 990, "Planlama_Mi", "AnaUretimPlani__30__990", 39701, OpenProgram<TfrmAnaUretimPlani>}});

const TPickerDef TfrmAnaUretimPlani::ForecastPlans{"FORECASTMAS_MPS",
    {{"PLANNO", "#39703"}, {"ACIKLAMA", "#-9105"}, {"BASLAMA_TARIHI", "#39733"}, {"BITIS_TARIHI", "#39734"}}, "#39703"};

// By what a line of the schedule sums up.
#define CODES(table, title) \
    { \
        table, {{"GRUP_KOD", title}, {"GRUP_ISIM", "#-9105"}}, title \
    }
// The index in cmbKumule picks the entry here and is also cast to TKumuleTipType, so the order of
// the entries must follow that type.
const TPickerDef TfrmAnaUretimPlani::CodeLists[8]{
    {"STSABIT", {{"STOK_KODU", "#30174"}, {"STOK_ADI", "#30267"}, {"GRUP_KODU", "#30148"}}, "#30174"},
    CODES("STGRUP", "#30148"), CODES("STOKKOD1", "#39735"), CODES("STOKKOD2", "#39736"), CODES("STOKKOD3", "#-1954"),
    CODES("STOKKOD4", "#-1957"), CODES("STOKKOD5", "#-1960"), {"CONFIGURUNGRUP", {{"GRUP_KODU", "#39737"}}, "#39737"}};
#undef CODES

// One box for each series of the chart, in the order of MpsChartSeries. That shared position is
// what the script of the page is given later, so the vector must not be reordered.
TfrmAnaUretimPlani::TfrmAnaUretimPlani(TComponent* owner)
    : TPlanningForm(owner, "frmAnaUretimPlani", {.tag = 39701, .width = 1180, .height = 640, .catalogue = 1})
{
    for (const TMpsChartSeries& each : MpsChartSeries) {
        auto* box = new TCheckBox(this, qPrintable(QString("chkSeri") + each.code));
        SetupControl(box, pnlSeriler, {.click = ON(SerieClick)}, nullptr);
        series.push_back(box);
    }
}

void TfrmAnaUretimPlani::FormCreate(TComponent* sender)
{
    TPlanningForm::FormCreate(sender);
    // The caption without its "#" is the message number, sign included: "#30174" gives 30174 and
    // "#-1954" gives -1954.
    for (const TPickerDef& codes : CodeLists)
        cmbKumule->Items.Add(GetModuleMessageText(QString(codes.caption).mid(1).toInt(), 1));
    for (int unit = 1; unit <= 3; unit++)
        cmbOlcuBr->Items.Add(QString::number(unit));
    for (size_t i = 0; i < series.size(); i++) {
        series[i]->SetCaption(GetModuleMessageText(MpsChartSeries[i].message, 16));
        // Matches what a new page draws, so at first ChartLoaded has nothing to switch.
        series[i]->SetChecked(i == MpsChartMPS);
        // The series colour is written red first, while TColor has red in the lowest byte, so the
        // outer bytes change places: "#FF8000" becomes 0x0080FF.
        const uint color = QString(MpsChartSeries[i].color).mid(1).toUInt(nullptr, 16);
        series[i]->SetFontColor(TColor((color & 0xff) << 16 | (color & 0xff00) | color >> 16));
    }
    grdPlan->SaveLayoutEnable = grdAyrinti->SaveLayoutEnable = false;  // their columns are those of the horizon
    grdPlan->MultiSelect = false;
    grdPlan->Beside = TRef<TPeriodGrid>(grdAyrinti);
    grdAyrinti->Beside = TRef<TPeriodGrid>(grdPlan);
    grdAyrinti->Adjustable = false;
    grdPlan->OnCellLook = Method(this, &TfrmAnaUretimPlani::PlanLook);
    grdPlan->OnValidate = Method(this, &TfrmAnaUretimPlani::PlanValidate);
    grdPlan->OnEdited = Method(this, &TfrmAnaUretimPlani::PlanEdited);
    grdPlan->OnFocusedChanged = Method(this, &TfrmAnaUretimPlani::PlanFocused);
    wbGrafik->OnDocumentComplete = Method(this, &TfrmAnaUretimPlani::ChartLoaded);
    pcAyrinti->OnChange = Method(this, &TfrmAnaUretimPlani::DetailPageChange);
    btnKaydet->SetEnabled(false);
    SetUpTransfer();
}

// As the user left it, or as the schedule was saved; a newcomer in a company without one begins with the present
// period.
void TfrmAnaUretimPlani::DoShow()
{
    TPlanningForm::DoShow();
    // Being shown again must not replace a schedule that is already there or being made.
    if (schedule || IsRunning())
        return;
    const std::optional<mps::TMPSSecimi> saved = mps::SavedChoice();
    mps::TMPSSecimi choice = mps::TMPSSecimi::Deserialize(RememberedOptions());
    // A remembered horizon that has ended gives way to the saved one. An invalid date compares as
    // earlier than any valid one, so a choice without dates gives way, too.
    if (choice.Schedule.EndDate < Today().date() && saved)
        choice = *saved;
    // The saved horizon may have ended as well. With monthly periods, 17 May 2030 then gives 1 May
    // to 31 October 2030; with yearly ones, 1 January 2030 to 31 December 2032.
    if (!choice.Schedule.StartDate.isValid() || choice.Schedule.EndDate < Today().date()) {
        const TPeriodType kind = InitMrpPar(true).AUPDegeriPeriyotTipi;
        const QDate start = PeriodStartOfNo(kind, GetPeriodNoOfDate(kind, Today().date()));
        choice.Schedule.StartDate = start;
        choice.Schedule.EndDate = (kind == ptYear ? start.addYears(3) : start.addMonths(6)).addDays(-1);
    }
    ShowChoice(choice);
    if (saved)
        Open(choice, false);
    else
        Tell(Msg(39719, "There is no saved schedule."));
}

void TfrmAnaUretimPlani::BeforeDestruction()
{
    TPlanningForm::BeforeDestruction();
    // Both row sources point into schedule, so they let go of it before the members are destroyed.
    lines.Show(nullptr);
    figures.Line = nullptr;
}

// ---- What is planned

mps::TMPSSecimi TfrmAnaUretimPlani::Choice() const
{
    const TDateBounds horizon = dtUfuk.Dates();
    if (!horizon.from.isValid() || !horizon.to.isValid())
        RaiseWarning(Msg(39738, "Please enter the first and the last day."));
    // A list with nothing chosen has the index -1, which is taken as the first entry. Units count
    // from 1, so index 0 is unit 1.
    mps::TMPSSecimi choice{.Schedule = {.StartDate = horizon.from.date(),
                               .EndDate = horizon.to.date(),
                               .KumuleTip = TKumuleTipType(std::max(cmbKumule->ItemIndex(), 0)),
                               .OlcuBr = std::max(cmbOlcuBr->ItemIndex(), 0) + 1}};
    if (horizon.from <= horizon.to) {  // only whole periods are planned
        // With monthly periods, 10 March to 5 April becomes 1 March to 30 April. A range that runs
        // backwards is passed on as it was typed.
        const TPeriodType kind = InitMrpPar(true).AUPDegeriPeriyotTipi;
        QDate &first = choice.Schedule.StartDate, &last = choice.Schedule.EndDate;
        first = PeriodStartOfNo(kind, GetPeriodNoOfDate(kind, first));
        last = PeriodEndOfNo(kind, GetPeriodNoOfDate(kind, last));
    }
    for (const QString& code : edtKodlar->Text().split(';', Qt::SkipEmptyParts))
        choice.Kodlar += code.trimmed();
    if (const QString plan = edtTahmin->Text().trimmed(); !plan.isEmpty()) {
        // max() returns one row even when no plan matches, so the test is for null and not for a
        // missing row. If several plans have the number, the highest key wins.
        const CachedRows found(
            Database().run("select max(inckeyno) as id from tblforecastmas_mps where planno = $1", {TextCell(plan)}));
        if (found.IsNull("ID"))
            RaiseWarning(Msg(39718, "There is no forecast plan %1").arg(plan));
        choice.Schedule.ForecastID = found.Integer("ID");
    }
    return choice;
}

void TfrmAnaUretimPlani::ShowChoice(const mps::TMPSSecimi& choice)
{
    const mps::TMPSOptions& options = choice.Schedule;
    dtUfuk.SetDates({options.StartDate.startOfDay(), options.EndDate.startOfDay()});
    cmbKumule->SetItemIndex(options.KumuleTip);
    // Called with no sender, it changes the picker without clearing the codes, which are filled in
    // just below.
    cmbKumuleChange(nullptr);
    cmbOlcuBr->SetItemIndex(std::clamp(options.OlcuBr, 1, 3) - 1);
    edtKodlar->SetText(choice.Kodlar.join(';'));
    const CachedRows plan(
        Database().run("select planno from tblforecastmas_mps where inckeyno = $1", {WholeCell(options.ForecastID)}));
    edtTahmin->SetText(plan.Text("PLANNO"));
}

void TfrmAnaUretimPlani::cmbKumuleChange(TComponent* sender)
{
    auto& picker = *static_cast<TRehberBtn*>(FindComponent("edtKodlarBtn"));
    picker.Lookup(CodeLists[std::max(cmbKumule->ItemIndex(), 0)]);
    picker.MultipleChoice = true;
    if (sender)  // codes of another kind
        edtKodlar->SetText({});
}

// Works in two steps: the first fills made while the grids go on showing schedule, the second
// takes the result over into the form. With plan false the schedule is only read.
void TfrmAnaUretimPlani::Open(const mps::TMPSSecimi& choice, bool plan)
{
    // Typed quantities are carried over only when lines are summed up the same way and in the same
    // unit; otherwise the numbers would belong to something else.
    const bool sameKind = schedule && shown.Schedule.KumuleTip == choice.Schedule.KumuleTip
        && shown.Schedule.OlcuBr == choice.Schedule.OlcuBr;
    const auto typed = plan && sameKind ? mps::TypedQuantities(*schedule) : std::vector<mps::TMPSGirilen>();
    Run(
        plan ? Msg(39713, "The schedule is planned") : Msg(39714, "The schedule is read"),
        [this, choice, plan, typed] {
            made = mps::OpenSchedule(choice);
            // Put back before the planning, so that ProcessAllMPS already finds them in their
            // periods.
            mps::TypeAgain(*made, typed);
            if (plan)
                made->ProcessAllMPS();
        },
        [this, choice, plan] {
            shown = choice;
            unsaved = plan;
            RememberOptions(choice.Serialize());
            ShowSchedule();
        });
}

// ---- The schedule

static TGridCol& AddColumn(TKorvanCxGrid& grid, int tag, const QString& title, int width)
{
    // A tag from 0 up is the index of a period, a negative one stands for a heading column. Among
    // those, scOnHand alone holds a number.
    const bool isText = tag != scOnHand && tag < 0;
    return grid.View().AddCol({.Field = QString::number(tag),
        .Caption = title,
        .Kind = isText ? gcText : gcFloat,
        .Width = width,
        .Editable = tag >= 0 && grid.Editable,
        .Fixed = tag < 0,
        .CanSort = tag < 0,
        .CanFilter = tag < 0,
        .CanMove = false,
        .Decimals = isText ? -1 : GetNDSVal()[ndstMiktar],
        .Zeros = notSifirGosterme,
        .Tag = tag});
}

void TfrmAnaUretimPlani::ShowSchedule()
{
    // Lines and figures still point into the old schedule, so they are detached before the swap
    // and the reset destroy it.
    lines.Show(nullptr);
    figures.Line = nullptr;
    schedule.swap(made);
    made.reset();
    for (TPeriodGrid* grid : {grdPlan.get(), grdAyrinti.get()}) {
        grid->View().BeginUpdate();
        grid->View().ClearCols();
    }
    // AddColumn reads Editable for each column, so this has to be set before the columns are made.
    grdAyrinti->Editable = false;
    const struct {
        TScheduleColumn column;
        int title, width;
    } heads[] = {{scCode, 39706, 100}, {scName, -9105, 180}, {scVariant, -2228, 120}, {scUnit, 39715, 44},
        {scOnHand, 39716, 64}};
    const bool hasVariants = std::ranges::any_of(
        schedule->StockList(), [](const auto& each) { return each.first.variant != 0; });
    int width = 0;
    for (const auto& [column, title, columnWidth] : heads) {
        if (column == scVariant && !hasVariants)
            continue;
        AddColumn(*grdPlan, column, InvoiceText(title), columnWidth);
        width += columnWidth;
    }
    // One heading as wide as those of the upper grid together, so that the periods of both grids
    // stand below each other. Without variants that is 100 + 180 + 44 + 64 = 388.
    AddColumn(*grdAyrinti, scFigure, {}, width);
    for (int tag = 0; const mps::TPeriodItem& period : schedule->Periods()) {
        const QString title = mps::PeriodTitle(schedule->StockList().begin()->second.Params.PeriodType, period.No);
        // The same width in both grids keeps the periods aligned.
        for (TPeriodGrid* grid : {grdPlan.get(), grdAyrinti.get()})
            AddColumn(*grid, tag, title, std::max(TextWidth(title, true) + 14, 70));
        tag++;
    }
    lines.Show(&*schedule);
    grdPlan->View().SetRows(&lines);
    grdAyrinti->View().SetRows(&figures);
    grdPlan->View().EndUpdate();
    grdAyrinti->View().EndUpdate();
    grdPlan->ClearSelection();
    grdPlan->FocusRow(0);
    btnKaydet->SetEnabled(lines.Count());
    Tell(Msg(39739, "%1 lines").arg(lines.Count()));
    ShowLine();
}

// Points figures at the focused line, or at nothing when there is none, and puts its code and name
// over the heading column. The chart is only marked as old here; ShowChart decides whether to draw
// it now.
void TfrmAnaUretimPlani::ShowLine()
{
    figures.Line = lines.Line(grdPlan->FocusedRecord());
    if (figures.Line)
        grdAyrinti->View().Cols(0).Caption = schedule->Ids.Text(figures.Line->Key.stock) + "  "
            + figures.Line->StockName;
    grdAyrinti->ApplyChanges();
    chartIsOld = true;
    ShowChart();
}

void TfrmAnaUretimPlani::PlanLook(int rec, const TGridCol* col, TCellLook& look)
{
    const mps::TStockItem* line = lines.Line(rec);
    if (!line || col->Tag < 0)
        return;
    // The tag of a period column is its index in Periods, as ShowSchedule numbered them.
    const mps::TPeriodItem& period = line->Periods.at(size_t(col->Tag));
    look.bold = period.UserEdit;
    if (period.Freeze) {
        look.background = 0xE8E4E0;
        look.selected = false;  // seen in the chosen row, too
    }
    if (!period.SuitableForMPS)
        look.color = clGrayText;
}

void TfrmAnaUretimPlani::PlanValidate(TComponent*, int, TGridCol*, QVariant& value)
{
    // Zero is allowed. Text that is no number converts to 0 and passes this test.
    if (value.toDouble() < 0)
        RaiseWarning(Msg(39740, "A period cannot make less than nothing."));
}

void TfrmAnaUretimPlani::PlanEdited(TComponent*, int, TGridCol*)
{
    unsaved = true;
    grdPlan->ApplyChanges();
    // The focus has not moved, so the lower grid and the chart are renewed from here.
    ShowLine();
}

// ---- The chart

void TfrmAnaUretimPlani::ShowChart()
{
    // Drawing waits until the chart page is in front; until then the mark stays, and
    // DetailPageChange comes back here.
    if (!chartIsOld || pcAyrinti->ActivePage() != tsGrafik)
        return;
    chartIsOld = false;
    wbGrafik->LoadFromString(figures.Line ? CreateChart(*schedule, figures.Line->Key, false) : QString());
}

void TfrmAnaUretimPlani::ShowSeries(const std::vector<int>& toggled)
{
    QStringList places;
    for (const int place : toggled)
        places += QString::number(place);
    // The script gets positions, as in hideSerie([0,2]), and switches each one over; SerieClick
    // sends the same call for ticking and for unticking.
    if (!places.isEmpty())
        wbGrafik->ExecScript("hideSerie([" + places.join(',') + "])");
}

// A new page shows the planned quantity alone.
void TfrmAnaUretimPlani::ChartLoaded(TComponent*)
{
    std::vector<int> toggled;
    // Sends just the boxes that differ from the new page. With the planned quantity unticked and
    // one other box ticked, both positions are sent.
    for (int i = 0; i < int(series.size()); i++)
        if (series[size_t(i)]->Checked() != (i == MpsChartMPS))
            toggled.push_back(i);
    ShowSeries(toggled);
}

void TfrmAnaUretimPlani::SerieClick(TComponent* box)
{
    ShowSeries({int(std::ranges::find(series, box) - series.begin())});
}

// ---- Planning and saving

bool TfrmAnaUretimPlani::MayDrop() const
{
    return !unsaved || ShowMessageDialog(Msg(39741, "The schedule is not saved."), mkYesNoLoss) == mrYes;
}

// The question comes only if the base form agrees to close.
bool TfrmAnaUretimPlani::CloseQuery() { return TPlanningForm::CloseQuery() && MayDrop(); }

void TfrmAnaUretimPlani::btnPlanlaClick(TComponent*)
{
    const mps::TMPSSecimi choice = Choice();
    // Choice has widened the dates to whole periods, so the fields are set to the horizon that is
    // really planned.
    dtUfuk.SetDates({choice.Schedule.StartDate.startOfDay(), choice.Schedule.EndDate.startOfDay()});
    Open(choice, true);
}

void TfrmAnaUretimPlani::btnKayitliPlanClick(TComponent*)
{
    const std::optional<mps::TMPSSecimi> saved = mps::SavedChoice();
    if (!saved)
        RaiseWarning(Msg(39719, "There is no saved schedule."));
    // Asked before ShowChoice overwrites the options, so a refusal leaves the form as it was.
    if (!MayDrop())
        return;
    ShowChoice(*saved);
    Open(*saved, false);
}

void TfrmAnaUretimPlani::btnKaydetClick(TComponent*)
{
    NeedRight(poRecord);
    // Saving replaces the whole schedule, so the question names the number of lines stored now and
    // the number that will take their place.
    const CachedRows saved(Database().run("select count(*) as lines from tblmpsmas"));
    const QString question = Msg(39742, "The whole saved schedule").arg(saved.Integer("LINES")).arg(lines.Count());
    if (ShowMessageDialog(question, mkYesNoLoss) != mrYes)
        return;
    // The work saves this copy, and ShowSchedule swaps it in afterwards.
    made = schedule;  // the grids go on showing theirs
    Run(
        Msg(39743, "It is being saved"),
        [this] {
            std::vector<TStockKey> keys;
            for (const auto& [key, line] : made->StockList())
                keys.push_back(key);
            made->SaveMPS(keys);
        },
        [this] {
            unsaved = false;
            transfer.reset();  // it was made of the former one
            ShowPlanLines();
            // ShowSchedule puts the focus on the first row, so the planner's row is noted before
            // and restored after.
            const int line = grdPlan->FocusedRecord();
            ShowSchedule();
            grdPlan->FocusGridRow(line);
            Tell(Msg(39744, "Saved."));
        });
}
