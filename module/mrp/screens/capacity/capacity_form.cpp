/*
 * Lets the user plan the capacity of the machines and write back the schedule lines that move.
 * Control runs in a circle: DoShow() fills the controls from the remembered or the usual options,
 * Plan() reads them back through Options(), and the work beside the form calculates into "made".
 * ShowPlan() then takes it over as "plan", builds the lists of the grids from it and has
 * ShowPages() draw it. A change of view only draws the same plan again. Saving is open only after
 * a plan that moves lines.
 */
#include "module/mrp/screens/capacity/capacity_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/mrp/dialogs/pages/mps_chart.h"
#include "module/mrp/rules/capacity/figures.h"
#include "module/mrp/rules/params/parameters.h"
#include "module/mrp/rules/params/plants.h"
#include "module/stock/dialogs/stock_restriction.h"
#include "module/ui/framework/programs.h"
#include "module/ui/grids/marking_grid.h"
#include "module/ui/pickers/column_values.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"

// A static object, so the program is registered during static initialisation, before any form
// exists. 39800 also stands as the form's tag in the constructor.
static const TPrograms capacityProgram(
    430, {{30, 992, "Planlama_Mi", "KapasitePlanlama__30__992", 39800, OpenProgram<TfrmKapasitePlanlama>}});

// Static, because the controls in the header keep the address of such a definition: it has to
// outlive every form that looks something up through it.
const TPickerDef TfrmKapasitePlanlama::Machines{
    "MRPMAKINE", {{"DEMIR_KODU", "#39821"}, {"DEMIR_ISMI", "#-9105"}, {"ISTKODU", "#39864"}}, "#39821"};
const TPickerDef TfrmKapasitePlanlama::ShiftPlanSets{
    "URETVARDIYAPLANITASLAK", {{"INCKEYNO", "#39837"}, {"ACIKLAMA", "#-9105"}}, "#39837"};

// The member initializers in the header have built the controls by now; their lists and first
// values come in FormCreate().
TfrmKapasitePlanlama::TfrmKapasitePlanlama(TComponent* owner)
    : TPlanningForm(owner, "frmKapasitePlanlama", {.tag = 39800, .width = 1180, .height = 640, .catalogue = 1})
{}

// Fills the lists and binds the grids, once for the form. DoShow() relies on it, since
// ShowOptions() selects entries by their position.
void TfrmKapasitePlanlama::FormCreate(TComponent* sender)
{
    TPlanningForm::FormCreate(sender);
    const auto offer = [](TComboBox& box, std::initializer_list<int> texts) {
        for (const int text : texts)
            box.Items.Add(InvoiceText(text));
    };
    // The order of the texts is a rule: Options() casts most positions straight to an enum or
    // compares them with 0 and 1. An entry that is put in between changes the meaning of those
    // after it, also in what ShowOptions() selects.
    offer(*cmbKaynak, {39701, 39842});
    offer(*cmbDenge, {39810, 39811});
    offer(*cmbBolme, {39812, 39813, 39814, 39815});
    offer(*cmbGorunum, {39711, 39816});
    offer(*cmbSure, {39835, 39836});
    for (const int period : PeriodTypeMessages)
        for (TComboBox* box : {cmbPeriyot.get(), cmbRapor.get()})
            box->Items.Add(GetModuleMessageText(period, 16));
    cmbGorunum->SetItemIndex(1);  // all stations at a glance
    edtTaslak->TypeOfField = edtDonuk->TypeOfField = taInteger;
    TXQuery cards;
    // The condition is never true, so no row comes back. Only the columns of the table are wanted,
    // as the fields by which the user can restrict the stocks.
    cards.RecSQL("Select * From STOKANA Where 1=2");
    vKisit->Activate(StockRestrictionFields(cards));
    vKisit->SetShowOrderTab(false);
    vKisit->OnNeedGuide = Method(this, &TfrmKapasitePlanlama::vKisitNeedGuide);
    // The grids are bound to the list members themselves. Later the contents of a list are
    // replaced, and ApplyChanges() has to follow each time.
    grdIsler->BindToList(work);
    grdYerlesmeyen->BindToList(withoutPlace);
    grdTasinan->BindToList(movedLines);
    for (TKorvanCxGrid* grid : {grdIsler.get(), grdYerlesmeyen.get(), grdTasinan.get()})
        grid->Editable = false;
    grdIsler->GetColumnByPropName("Sure")->Decimals = 2;
    // Nothing can move before there is a plan; ShowPlan() decides anew.
    btnYaz->SetEnabled(false);
}

void TfrmKapasitePlanlama::BeforeDestruction()
{
    pages.reset();  // before the browser in which they are shown
    TPlanningForm::BeforeDestruction();
}

// As the user left it. A newcomer sees the load of the saved schedule, or of the plan of materials where there is none.
void TfrmKapasitePlanlama::DoShow()
{
    TPlanningForm::DoShow();
    // The form can be shown again while it has a plan or is still working on one. Neither the
    // options nor the plan may be replaced then.
    if (plan || IsRunning())
        return;
    for (TTabSheet* page : {tsIsler.get(), tsYerlesmeyen.get(), tsTasinan.get()})  // until there is a plan
        page->SetCaption(QString(page->Caption()).replace("%1", "0"));
    // Remembered options whose last day is missing or has passed are dropped as a whole, not only
    // their dates.
    TCapacityOptions options = TCapacityOptions::Deserialize(RememberedOptions());
    if (!options.fEndDate.isValid() || options.fEndDate < Today().date())
        options = UsualOptions();
    // Options() widens the first day again to the start of its period: with months, the 15th
    // becomes the 1st.
    options.fStartDate = std::max(options.fStartDate, Today().date());  // nothing can be made in the past
    ShowOptions(options);
    Plan();
}

// ---- The options

TCapacityOptions TfrmKapasitePlanlama::UsualOptions()
{
    const TMrpPar company = InitMrpPar(true);
    const QDate today = Today().date();
    // Two subqueries without a table around them give exactly one row, with null for a table that
    // is empty.
    const CachedRows planned(Database().run(
        "select (select max(bitis_tarihi) from mpstra) as last, (select max(tarih) from mrpplan) as materials"));
    TCapacityOptions options;
    options.fUseMPSData = planned.Date("LAST").date() >= today;
    // The company's kind of period goes with the schedule; the plan of materials is shown by
    // weeks.
    options.fPeriodType = options.fRaporPeriodType = options.fUseMPSData ? company.AUPDegeriPeriyotTipi : ptWeek;
    options.fStartDate = PeriodStartOfNo(options.fPeriodType, GetPeriodNoOfDate(options.fPeriodType, today));
    options.fEndDate = options.fUseMPSData ? planned.Date("LAST").date()
        : planned.Date("MATERIALS").date() >= today
        ? planned.Date("MATERIALS").date()
        : today.addMonths(3);
    options.fKapasitePlanKaynakVeri = company.KapasitePlanVerisi == kpvCizelge ? kpkCizelge : kpkRecete;
    options.fFreezePeriodLength = company.DondurulacakPeriyotSayisi;
    options.fSadeceArdisikPeriyotlar = company.Ihtiyaclar_sadece_ardisik_periyotlara_bolunebilsin;
    options.fFABRIKA_KODU = DefaultPlant;
    return options;
}

// Reads the controls into options and raises a warning if a day of the horizon is missing. Plan()
// calls it first, so nothing has been remembered or started by then.
TCapacityOptions TfrmKapasitePlanlama::Options() const
{
    const TDateBounds horizon = dtUfuk.Dates();
    if (!horizon.from.isValid() || !horizon.to.isValid())
        RaiseWarning(Msg(39738, "Please enter the first and the last day."));
    const TTextBounds machines = edtMakine.Codes();
    TCapacityOptions options;
    options.fUseMPSData = cmbKaynak->ItemIndex() == 0;
    options.fPeriodType = TPeriodType(cmbPeriyot->ItemIndex());
    options.fStartDate = horizon.from.date();
    options.fEndDate = horizon.to.date();
    // With months, 10 March to 5 April becomes 1 March to 30 April. A reversed entry stays as it
    // is: 20 March to 10 March would otherwise turn into the whole of March and look like a proper
    // horizon.
    if (options.fStartDate <= options.fEndDate) {  // only whole periods are planned
        const TPeriodType kind = options.fPeriodType;
        options.fStartDate = PeriodStartOfNo(kind, GetPeriodNoOfDate(kind, options.fStartDate));
        options.fEndDate = PeriodEndOfNo(kind, GetPeriodNoOfDate(kind, options.fEndDate));
    }
    options.fRaporPeriodType = TPeriodType(cmbRapor->ItemIndex());
    options.fKapasiteDengelemePol = TKapDengePol(cmbDenge->ItemIndex());
    options.fKapasiteBolmePol = TKapBolmePol2(cmbBolme->ItemIndex());
    options.fSadeceArdisikPeriyotlar = chkArdisik->Checked();
    options.fKapasitePlanKaynakVeri = cmbSure->ItemIndex() == 1 ? kpkCizelge : kpkRecete;
    options.fVardiyaPlaniTaslak_Id = edtTaslak->AsInteger();
    options.fFazlaMesaiKullan = chkFazlaMesai->Checked();
    options.fMakKodu1 = machines.from;
    options.fMakKodu2 = machines.to;
    options.fFreezePeriodLength = edtDonuk->AsInteger();
    // The box keeps its tick when it is disabled, so the source has to be asked as well.
    options.fMpsEngine_ = chkLot->Checked() && options.fUseMPSData;
    options.fFABRIKA_KODU = Fabrika->PlantCode();
    if (!vKisit->SQLTxt().trimmed().isEmpty())
        options.fFIleriKisit = vKisit->FullData();
    return options;
}

// The counterpart of Options(): a new option needs a line in both, or it is lost between two
// plans.
void TfrmKapasitePlanlama::ShowOptions(const TCapacityOptions& options)
{
    cmbKaynak->SetItemIndex(options.fUseMPSData ? 0 : 1);
    dtUfuk.SetDates({options.fStartDate.startOfDay(), options.fEndDate.startOfDay()});
    cmbPeriyot->SetItemIndex(options.fPeriodType);
    cmbRapor->SetItemIndex(options.fRaporPeriodType);
    cmbDenge->SetItemIndex(options.fKapasiteDengelemePol);
    cmbBolme->SetItemIndex(options.fKapasiteBolmePol);
    chkArdisik->SetChecked(options.fSadeceArdisikPeriyotlar);
    cmbSure->SetItemIndex(options.fKapasitePlanKaynakVeri == kpkCizelge);
    // Called directly, so that the dependent controls are enabled or disabled to match whatever
    // was selected. The same is done below for the source.
    cmbSureChange(nullptr);
    // 0 stands for no set of shift plans and is shown as an empty field.
    edtTaslak->SetText(options.fVardiyaPlaniTaslak_Id ? QString::number(options.fVardiyaPlaniTaslak_Id) : QString());
    chkFazlaMesai->SetChecked(options.fFazlaMesaiKullan);
    edtMakine.From->SetText(options.fMakKodu1);
    edtMakine.To->SetText(options.fMakKodu2);
    edtDonuk->SetText(QString::number(options.fFreezePeriodLength));
    chkLot->SetChecked(options.fMpsEngine_);
    cmbKaynakChange(nullptr);
    Fabrika->SetPlantCode(options.fFABRIKA_KODU.isEmpty() ? DefaultPlant : options.fFABRIKA_KODU);
    vKisit->SetFullData(options.fFIleriKisit);
}

void TfrmKapasitePlanlama::cmbKaynakChange(TComponent*)
{
    const bool schedule = cmbKaynak->ItemIndex() == 0;
    chkLot->SetEnabled(schedule);
    Fabrika->SetEnabled(!schedule);  // factories share one schedule
}

// A set of shift plans and overtime only matter if the time comes from the shift plans, the second
// entry.
void TfrmKapasitePlanlama::cmbSureChange(TComponent*)
{
    const bool shiftPlans = cmbSure->ItemIndex() == 1;
    edtTaslak->SetEnabled(shiftPlans);
    // The button has no member of its own. Its name has to match the one given with edtTaslak in
    // the header.
    static_cast<TControl*>(FindComponent("edtTaslakBtn"))->SetEnabled(shiftPlans);
    chkFazlaMesai->SetEnabled(shiftPlans);
}

// The values come from the same table whose columns were offered in FormCreate(). The choice goes
// back through the reference.
void TfrmKapasitePlanlama::vKisitNeedGuide(
    TComponent*, const QString& field, const QString& caption, TFieldType, QString& value)
{
    PickColumnValue("STOKANA", field, caption, value);
}

// ---- The plan

void TfrmKapasitePlanlama::Plan()
{
    // The controls are read here, before the work starts, and the work gets its own copy of the
    // options. What the user changes meanwhile has no effect on it.
    const TCapacityOptions options = Options();
    // Shows the horizon as it was widened to whole periods, so the fields agree with the plan.
    dtUfuk.SetDates({options.fStartDate.startOfDay(), options.fEndDate.startOfDay()});
    RememberOptions(options.Serialize());
    Run(
        Msg(39830, "The capacity is planned"),
        [this, options] {
            // Only "made" is written here. The old plan stays untouched, because the pages and
            // grids still show it.
            made = std::make_unique<TPlanned>(options);
            // The calculation calls this function so that it can be given up midway.
            made->planning.Calculate([stop = Stopping()] {
                if (stop.stop_requested())
                    Abort();
            });
            // The names are read from the database within the same work, so ShowPlan() only has to
            // look them up.
            made->names = NamesOfStocks(made->planning.Model());
        },
        [this] { ShowPlan(); });
}

// Periods in which a station has more work than it can do.
static int OverloadedPeriods(const TCapacityModel& model, TPeriodType shown)
{
    // Counts stations within periods: two stations overloaded in the same week add 2, and one
    // station in three weeks adds 3.
    int overloaded = 0;
    for (const TReportPeriod& period : ReportPeriods(model, shown))
        overloaded += int(std::ranges::count_if(model.Stations, [&](const TStation& station) {
            // The ratio is a percentage. The tolerance keeps a station that is exactly full, but
            // for the rounding of sums, out of the count.
            return calculateStationPeriodListCapacityRatio(model, station.StationId, period.periods)
                > 100 + CapacityTolerance;
        }));
    return overloaded;
}

// Runs when the work is done and replaces everything that belongs to the previous plan.
void TfrmKapasitePlanlama::ShowPlan()
{
    // The pages were given the model of the old plan, which the next line destroys. They have to
    // go first.
    pages.reset();
    plan = std::move(made);
    const TCapacityModel& model = plan->planning.Model();
    withoutPlace = WorkWithoutPlace(model, plan->names);
    movedLines = MovedLines(plan->planning, plan->names);
    // The column of variants is offered only if at least one stock of the plan has a variant.
    const bool variants = std::ranges::any_of(model.Stocks, [](const auto& each) { return each.first.variant != 0; });
    for (TKorvanCxGrid* grid : {grdIsler.get(), grdYerlesmeyen.get(), grdTasinan.get()}) {
        OfferColumns(*grid, {"YapKod"}, variants);
        grid->ApplyChanges();
    }
    tsYerlesmeyen->SetCaption(Msg(39817, "Without a place").arg(withoutPlace.size()));
    tsTasinan->SetCaption(Msg(39819, "Lines that move").arg(movedLines.size()));
    btnYaz->SetEnabled(!movedLines.empty());
    ShowPages();
    const auto selected = std::ranges::count_if(model.Requirements, &TCapacityRequirementItem::Secim);
    // Without a selection the index is -1; the first kind of period is taken then.
    const int overloaded = OverloadedPeriods(model, TPeriodType(std::max(cmbRapor->ItemIndex(), 0)));
    Tell((selected ? Msg(39831, "%1 requirements are planned").arg(selected) : Msg(39832, "There is nothing to make."))
        + (overloaded ? ' ' + Msg(39844, "In %1 periods the work exceeds the capacity.").arg(overloaded) : QString()));
}

// Also runs on each change of the view, which is possible before the first plan; there is nothing
// to draw then.
void TfrmKapasitePlanlama::ShowPages()
{
    if (!plan)
        return;
    // A place that was clicked in the old view no longer counts.
    ShowWork({});
    pages.reset();  // it lets go of the browser first
    pages = std::make_unique<TCapacityPages>(
        *wbKapasite, plan->planning.Model(), TPeriodType(std::max(cmbRapor->ItemIndex(), 0)));
    // A click on a page lists the work of that place and brings its tab to the front.
    pages->OnPlace = [this](const TCapacityPlace& place) {
        ShowWork(place);
        pcAyrinti->SelectPage(tsIsler);
    };
    pages->Show(cmbGorunum->ItemIndex() == 1 ? TCapacityPages::TView::Table : TCapacityPages::TView::Charts);
}

// Needs a plan; ShowPages() has checked for it before it calls this or sets the handler.
void TfrmKapasitePlanlama::ShowWork(const TCapacityPlace& place)
{
    work = WorkAt(plan->planning.Model(), plan->names, place);
    grdIsler->ApplyChanges();
    grdIsler->FocusRow(0);
    tsIsler->SetCaption(Msg(39818, "Work").arg(work.size()));
}

void TfrmKapasitePlanlama::btnYazClick(TComponent*)
{
    // The right is asked for before the question, so nobody confirms something that is then
    // refused.
    NeedRight(poRecord);
    if (ShowMessageDialog(Msg(39840, "Move the lines of the schedule").arg(movedLines.size()), mkYesNoLoss) != mrYes)
        return;
    Run(
        Msg(39743, "It is being saved"), [this] { plan->planning.SaveMpsTraRec(); },
        [this] {
            // The plan was calculated from the lines as they stood before. The button comes back
            // with the next plan that moves a line.
            btnYaz->SetEnabled(false);  // the schedule is another one now
            Tell(Msg(39744, "Saved."));
        });
}
