// The options of a run, and the run itself.
#include "module/mrp/screens/requirements/requirements_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/mrp/engine/run/mrp_process.h"
#include "module/mrp/rules/run/results.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"

// Carries the planning options between the controls, the user's remembered settings and the
// engine, and starts the run. FormCreate loads the factories and sets up the lists; DoShow then
// fills in the options and shows the last results. A click on btnCalistir collects the options,
// remembers them and hands Run the work and what follows it. The members plants, shownPlant and
// warnings tie these steps to ShowResults, which reads or sets them.
static const TPrograms requirementsProgram(
    420, {{30, 991, "Planlama_Mi", "MalzemeGereksinimPlanlama__30__991", 39750, OpenProgram<TfrmMalzemePlani>}});

const TPickerDef TfrmMalzemePlani::Companies{"SIRKETLER30", {{"SIRKET", "#39757"}}, "#39757"};
const TPickerDef TfrmMalzemePlani::WorkOrders{
    "ISEMRI", {{"ISEMRINO", "#39854"}, {"STOK_KODU", "#30174"}, {"TESLIM_TARIHI", "#39734"}}, "#39854"};

TfrmMalzemePlani::TfrmMalzemePlani(TComponent* owner)
    : TPlanningForm(owner, "frmMalzemePlani", {.tag = 39750, .width = 1180, .height = 640, .catalogue = 1})
{}

void TfrmMalzemePlani::FormCreate(TComponent* sender)
{
    TPlanningForm::FormCreate(sender);
    plants = TMRPPlants::Load();
    Fabrika->SetVisible(plants.IsMultiPlantMRPActive());
    // The button is found by the name that edtSirketler gives it in the header. The cast checks
    // nothing, so both names have to be changed together.
    static_cast<TRehberBtn*>(FindComponent("edtSirketlerBtn"))->MultipleChoice = true;
    for (TCheckBox* ofVariants : {chkAileDestegi.get(), chkYapKodKontrol.get()})
        ofVariants->SetVisible(NeededSession().Company().EsnekYap);
    pcMain->OnChange = Method(this, &TfrmMalzemePlani::PageChange);
    SetUpLists();
}

// As the user left it; a newcomer counts all that there is and that is to come. Whoever has results sees them first.
void TfrmMalzemePlani::DoShow()
{
    TPlanningForm::DoShow();
    // Showing the form again must not overwrite the options during a run or once the lists are
    // loaded.
    if (IsRunning() || grdGereksinim->Active())
        return;
    TMRPProcessOptions byDefault;
    byDefault.DetayliRapor = byDefault.BakKont = byDefault.MamKont = byDefault.SipKont = byDefault.TalepKontrol =
        byDefault.IsEmKontrolCB = true;
    // The defaults step in as a whole when Deserialize yields nothing; they are not merged into
    // remembered options field by field.
    ShowOptions(TMRPProcessOptions::Deserialize(RememberedOptions()).value_or(byDefault));
    // Comes after ShowOptions, which may choose the factory, and before the question below, which
    // needs shownPlant.
    ShowResults();
    if (mrp::SonCalismaOku(plants, shownPlant))
        pcMain->SetActivePage(tsGereksinim);
}

// ---- The options

// The plan of this week may stand on its first day.
static QDate FirstDay()
{
    const QDate today = Today().date();
    // Monday is day 1 in Qt: on a Thursday, day 4, this goes back 3 days, on a Sunday 6, and on a
    // Monday none.
    return today.addDays(1 - today.dayOfWeek());
}

TMRPProcessOptions TfrmMalzemePlani::Options() const
{
    // Starts from the loaded options, so that those without a control on this form keep their
    // values.
    TMRPProcessOptions options = TMRPProcessOptions::Load();
    const TDateBounds days = dtPlan.Dates();
    options.BasTar = days.from.isValid() ? days.from.date() : FirstDay();  // without one nothing would be late
    options.Bittar = days.to.date();
    options.PlantCode = plants.IsMultiPlantMRPActive() ? Fabrika->PlantCode() : QString();
    // The field separates companies by semicolons, the option by line breaks. Empty parts are
    // dropped: "A;;B;" gives two lines, A and B.
    options.SecSirketListText = edtSirketler->Text().split(';', Qt::SkipEmptyParts).join('\n');
    options.DetayliRapor = chkDetayliRapor->Checked();
    options.BakKont = chkBakKont->Checked();
    options.MamKont = chkMamKont->Checked();
    options.SipKont = chkSipKont->Checked();
    options.TalepKontrol = chkTalepKontrol->Checked();
    options.IsEmKontrolCB = chkIsEmKontrol->Checked();
    const TTextBounds among = edtIsEmNo.Codes(), without = edtIsEmHaricNo.Codes();
    options.IsEmNo__1 = among.from;
    options.IsEmNo__2 = among.to;
    options.IsEmHaricNo__1 = without.from;
    options.IsEmHaricNo__2 = without.to;
    options.MinStokBak = chkMinStokBak->Checked();
    // A disabled box may still be ticked, so the box it depends on is asked as well.
    options.MaxStokTamamla = options.MinStokBak && chkMaxStokTamamla->Checked();
    // ShowOptions sets the tick of a hidden box, too. Without the question for Visible, a
    // remembered option would go on working where the user can't switch it off.
    options.HasFamilySupport = chkAileDestegi->Visible() && chkAileDestegi->Checked();
    options.YapKodKontrolEdilmesin = chkYapKodKontrol->Visible() && chkYapKodKontrol->Checked();
    return options;
}

void TfrmMalzemePlani::ShowOptions(const TMRPProcessOptions& options)
{
    // An invalid QDate sorts before every valid one, so a missing last day takes the same way as a
    // past one and leaves the field empty.
    const bool isOver = options.Bittar < FirstDay();  // also when there is none
    dtPlan.SetDates(
        {std::max(options.BasTar, FirstDay()).startOfDay(), isOver ? QDateTime() : options.Bittar.startOfDay()});
    if (!options.PlantCode.isEmpty())
        Fabrika->SetPlantCode(options.PlantCode);
    edtSirketler->SetText(options.SecSirketListText.split('\n', Qt::SkipEmptyParts).join(';'));
    chkDetayliRapor->SetChecked(options.DetayliRapor);
    chkBakKont->SetChecked(options.BakKont);
    chkMamKont->SetChecked(options.MamKont);
    chkSipKont->SetChecked(options.SipKont);
    chkTalepKontrol->SetChecked(options.TalepKontrol);
    chkIsEmKontrol->SetChecked(options.IsEmKontrolCB);
    edtIsEmNo.From->SetText(options.IsEmNo__1);
    edtIsEmNo.To->SetText(options.IsEmNo__2);
    edtIsEmHaricNo.From->SetText(options.IsEmHaricNo__1);
    edtIsEmHaricNo.To->SetText(options.IsEmHaricNo__2);
    chkMinStokBak->SetChecked(options.MinStokBak);
    chkMaxStokTamamla->SetChecked(options.MaxStokTamamla);
    chkAileDestegi->SetChecked(options.HasFamilySupport);
    chkYapKodKontrol->SetChecked(options.YapKodKontrolEdilmesin);
    // Brings the enabled fields in line with the ticks just set, whether or not SetChecked raises
    // a click.
    ShowUse();
}

void TfrmMalzemePlani::ShowUse(TComponent*)
{
    edtIsEmNo.SetEnabled(chkIsEmKontrol->Checked());
    edtIsEmHaricNo.SetEnabled(chkIsEmKontrol->Checked());
    chkMaxStokTamamla->SetEnabled(chkMinStokBak->Checked());
}

// ---- The run

void TfrmMalzemePlani::btnCalistirClick(TComponent*)
{
    NeedRight(poRecord);
    const TMRPProcessOptions options = Options();
    if (options.Bittar.isValid() && options.Bittar < options.BasTar)  // it would plan nothing, and clear the last plan
        RaiseWarning(Msg(5441, "The first day must not lie after the last."));
    // Stands before the run, so that the choice is kept even if the run fails.
    RememberOptions(options.Serialize());
    // The work captures a copy of the options and so does not depend on the locals of this method.
    // The warnings go into a member because the second function, which chooses the page, needs
    // them.
    Run(
        Msg(39231, "Plan, recipes and balances are read."),
        [this, options] {
            TMRP1Process process(options);
            process.OnWriteStatusBarInfo = [this](const QString& step) { ShowStep(step); };
            process.Calistir(Stopping());
            warnings = process.Uyarilar();
        },
        [this] {
            ShowResults();
            pcMain->SelectPage(warnings.empty() ? tsGereksinim : tsUyari);
        });
}

// The results are those of the factory that is chosen.
void TfrmMalzemePlani::PageChange(TComponent*)
{
    if (pcMain->ActivePage() == tsSecenek || !plants.IsMultiPlantMRPActive() || Fabrika->PlantCode() == shownPlant)
        return;
    // They belong to the run of the factory shown before. ShowResults fills the warnings page from
    // them, so they have to go first.
    warnings.clear();
    ShowResults();
}
