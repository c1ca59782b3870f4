// The pre-query's side of drafts, scheduled tasks and kept results. How a pre-query is stored is the business of the
// report extension library.
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/drafts/draft_forms.h"
#include "module/ui/reports/prequery/draft_run.h"
#include "module/ui/reports/prequery/kept_state.h"
#include "module/ui/reports/prequery/last_run.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "module/ui/reports/result/report_thread.h"
#include "module/ui/schedule/task.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/loss_question.h"
#include <QFile>
#include <QScopeGuard>

// --- saving and loading

// After a run the lists are empty, but what is worth keeping is what has run. It is shown again, so that the user sees
// what he saves.
void TOnSorguForm::btnSaklaClick(TComponent*)
{
    // An edit still under way in the scale frame is ended first, before Data is looked at and
    // saved.
    ncOlcek->ClearActiveControl();
    // The last run comes back only when Data holds no row, no order and no scale other than the
    // default. Whatever the user has chosen since that run wins and is saved as it stands.
    const QVariant ranWith = GetData(RanWith);
    if (ranWith.isValid() && Data.rows.empty() && Data.order.empty() && Data.scales == TPreQuery().scales) {
        Data = ranWith.value<TPreQuery>();
        ShowChoices();
    }
    // The lookup gives null when the library has no such export. The click then saves nothing, but
    // the controls are still brought up to date.
    if (const auto save = GetModuleDLLProc<void(TBasisClass&, TOnSorguForm&)>(ReportExtensionLibrary, "OnSorguSakla"))
        save(NeededSession(), *this);
    UpdateControlStates();
}

// Loads a stored pre-query through the library, then lets the draft's dynamic date rules replace
// the stored dates. A missing export or a load that returns false leaves before the dates and
// lists are touched.
void TOnSorguForm::btnOkuClick(TComponent*)
{
    const auto load = GetModuleDLLProc<bool(TBasisClass&, TOnSorguForm&)>(ReportExtensionLibrary, "OnSorguOku");
    if (!load || !load(NeededSession(), *this))
        return;
    // This stands between the load and ShowChoices: the rules write into Data.rows, and
    // ShowChoices then shows the rows with their new dates.
    if (const auto draft = TRaporTaslakEngine::FindRaporTaslakBilgi(ReportIncKeyNo))
        UpdateDinamikTarihFields(draft->DinamikTarih);
    ShowChoices();
}

void TOnSorguForm::TaslakIDForRaporCalistir(int draft)
{
    // Zero and negative numbers name no draft. They are refused before wantedDraft is set.
    if (draft <= 0)
        RaiseWarning(Msg(27500, "Draft %1 does not exist").arg(draft));
    // The guard resets wantedDraft on every way out, an exception included, so that the number
    // holds for this one call only.
    const auto forget = qScopeGuard([this] { wantedDraft = 0; });
    wantedDraft = draft;
    Event([this] { btnOkuClick(nullptr); });
}

void TOnSorguForm::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    // Text that is no number becomes 0 in toInt, which TaslakIDForRaporCalistir refuses with a
    // warning.
    for (const TControlValue& value : values)
        if (value.Name == "XHizliErisimTaslakID")
            TaslakIDForRaporCalistir(value.Value.toInt());
}

// A default that no longer fits the report must not keep the report from opening.
void TOnSorguForm::LoadDefaultDraft()
{
    TRaporTaslakEngine engine;
    engine.FillUserRaporTaslakBilgiListForModulRaporlari(StorageKey());
    const auto draft = std::ranges::find_if(engine.UserRaporTaslakBilgiList, &TRaporTaslakBilgi::VarsayilanTaslak);
    if (draft == engine.UserRaporTaslakBilgiList.end())
        return;
    // Only a warning becomes a message here. Any other exception still leaves the method.
    try {
        TaslakIDForRaporCalistir(draft->RapForDataSirano);
    } catch (const EKorvanWarning& refusal) {
        ShowMessageDialog(refusal.what(), mkWarning);
    }
}

// Walks the controls depth first, in the order of TabList. A control that holds a value is taken
// whole and not searched further, so a composite with IKeptState counts as one field; anything
// else is only a container to descend into.
static void CollectValueControls(const TWinControl& parent, std::vector<TWinControl*>& found)
{
    for (TWinControl* control : parent.TabList())
        if (dynamic_cast<TTextControl*>(control) || dynamic_cast<TCheckBox*>(control)
            || dynamic_cast<TRadioButton*>(control) || dynamic_cast<TRadioGroup*>(control)
            || dynamic_cast<TDateTimePicker*>(control) || dynamic_cast<IKeptState*>(control))
            found.push_back(control);
        else
            CollectValueControls(*control, found);
}

// Not the files and their password: they are one user's, and a draft may be run by many.
std::vector<TWinControl*> TOnSorguForm::SavedControls() const
{
    std::vector<TWinControl*> controls;
    CollectValueControls(*OnSorguPCont, controls);
    // A control is dropped when one of these five parts contains it. FillDynamicDates goes through
    // the same list, so a date field placed in one of them gets no dynamic rule either.
    std::erase_if(controls, [&](const TWinControl* control) {
        return std::ranges::any_of(
            std::initializer_list<TWinControl*>{KisitTabSheet, SiralamaTabSheet, tsOlcek, tsGecmis, DosyaGrp},
            [&](const TWinControl* part) { return part->Contains(control); });
    });
    return controls;
}

// Lets the user edit the details of the current draft and stores them. The draft is a local copy,
// so cancelling the dialog discards the refreshed date rules as well.
void TOnSorguForm::HelpBtn1Click(TComponent*)
{
    TRaporTaslakBilgi draft = TRaporTaslakEngine::AuthorisedDraft(ReportIncKeyNo);
    FillDynamicDates(draft);
    // A user who does not own the draft may still open the dialog, but description, authorisation
    // and module details are locked.
    const bool mine = draft.IsMine();
    if (!ShowRaporTaslakBilgiGirisiForm(
            draft, {.AciklamaIsEnable = mine, .YetkilendirmeIsEnable = mine, .ModulInfoIsEnable = mine}))
        return;
    const TRaporTaslakBilgiKayitResult saved = TRaporTaslakEngine().RaporTaslakBilgiKaydet(draft);
    ShowMessageDialog(
        saved ? saved.MessageString : Msg(-4067, "Nothing was saved.") + '\n' + saved.MessageString, mkNotice);
}

void TOnSorguForm::mniZamanlanmisGorevEkleClick(TComponent* sender)
{
    // The task refers to its pre-query by number, so one that was never stored is saved first. If
    // there is still no number after that, no task is made.
    if (ReportIncKeyNo <= 0)
        btnSaklaClick(sender);
    if (ReportIncKeyNo <= 0)
        return;
    TSchedulerTask task = TSchedulerTask::OfUser(sttRunReport, ReportExecute, Caption());
    const auto add = [&](const char* key, int value) {
        task.SETTINGS.PARAMS.push_back({.KEY = key, .VALUE = QString::number(value), .ValueType = valinteger});
    };
    add("ModulNo", KorMdlNo);
    add("ProgramNo", KorPrgNo);
    add("TaslakNo", ReportIncKeyNo);
    add("CiktiTipi", rctExcel);
    GenerateSchedulerTask(task);
}

// --- dynamic dates

// "Tarih Aralığı - 2" for xTrh__2
static QString ControlCaptionForDate(const TWinControl& control)
{
    // Without a matching label, the control's own name serves as the description.
    const auto* label = dynamic_cast<TLabel*>(control.Owner()->FindComponent(LabelNameOf(control.Name())));
    if (!label)
        return control.Name();
    // section returns what follows the first "__", here "2". A name without "__" gives an empty
    // string, and the caption then stands alone.
    const QString number = control.Name().section("__", 1);
    return QString(label->Caption()).remove('&') + (number.isEmpty() ? "" : " - " + number);
}

// Builds the rule list anew from the dates the form has now, carrying over what was set for those
// already known. Rules of form fields that are gone drop out. A form field is keyed by its name
// with row -1 and value 0; a restriction by an empty name, its row and the index of its value.
void TOnSorguForm::FillDynamicDates(TRaporTaslakBilgi& draft) const
{
    const TRaporTaslakDinamikTarihList before = std::exchange(draft.DinamikTarih, {});
    const auto add = [&](const TWinControl* control, const QString& description, int row, int value) {
        const QString name = control ? control->Name() : QString();
        const auto known = std::ranges::find_if(before, [&](const TRaporTaslakDinamikTarih& rule) {
            return rule.ControlName == name && rule.KisitLbIndx == row && rule.Tag == value;
        });
        // A known rule is copied whole and only its key, class name and description are written
        // again, so its date policy survives. A new one starts with the defaults.
        auto& rule = draft.DinamikTarih.emplace_back(known == before.end() ? TRaporTaslakDinamikTarih() : *known);
        rule.ControlName = name;
        rule.ControlClassName = control ? control->ClassName() : QString();
        rule.Description = description;
        rule.KisitLbIndx = row;
        rule.Tag = value;
    };
    for (TWinControl* control : SavedControls()) {
        const auto* masked = dynamic_cast<TMaskEdit*>(control);
        // Hidden fields get no rule, and UpdateDinamikTarihFields would not fill them either.
        if (control->Visible() && ((masked && masked->IsDateMask()) || dynamic_cast<TDateTimePicker*>(control)))
            add(control, ControlCaptionForDate(*control), -1, 0);
    }
    // The counter also moves past rows that get no rule, because it must stay the position in
    // Data.rows. A date row at index 1 with two values gives the rules (1, 0) and (1, 1).
    for (int i = 0; const TRestrictionRow& row : Data.rows) {
        // The comparison leans on the declared order of the operators, so a new operator must be
        // placed with this test in mind.
        if (row.op <= roNotEqual && row.op != roLike && IsDateFieldType(Data.columns[size_t(row.column)].type))
            for (int value = 0; value < row.values.size(); value++)
                add(nullptr, CaptionOf(row.column), i, value);
        i++;
    }
    // A run empties the list here, but not that of the stored pre-query.
    if (Data.rows.empty())
        std::ranges::copy_if(before, std::back_inserter(draft.DinamikTarih),
            [](const TRaporTaslakDinamikTarih& rule) { return rule.KisitLbIndx >= 0; });
}

// Works out each rule's date from today and puts it into the form field or restriction value it
// was made for. Rules without a policy leave the stored date alone.
void TOnSorguForm::UpdateDinamikTarihFields(const TRaporTaslakDinamikTarihList& rules)
{
    for (const TRaporTaslakDinamikTarih& rule : rules) {
        if (rule.DatePolicy() == dtpNone)
            continue;
        const QDateTime date = rule.Calculate(Today());
        if (rule.KisitLbIndx < 0) {
            // A field that is not found yields null here and is passed over, as is one that is
            // disabled or hidden.
            auto* control = dynamic_cast<TWinControl*>(FindComponent(rule.ControlName));
            if (control && control->Enabled() && control->Visible())
                control->SetText(DateText(date));
        } else if (rule.KisitLbIndx < int(Data.rows.size())) {
            // A reference, so the date goes straight into Data. The lists on screen do not follow
            // until ShowChoices runs.
            TRestrictionRow& row = Data.rows[size_t(rule.KisitLbIndx)];
            // Another field stands there by now. A caption that no field has was stored in another language.
            if (rule.Description != CaptionOf(row.column)
                && std::ranges::find(Data.columns, rule.Description, &TPreQueryColumn::caption) != Data.columns.end())
                continue;
            // The row may have fewer values than when the rule was made, or hold a field that is
            // no date, so both are checked before writing.
            if (rule.Tag >= 0 && rule.Tag < row.values.size() && IsDateFieldType(Data.columns[size_t(row.column)].type))
                row.values[rule.Tag] = FormatDateStr(date);
        }
    }
}

// --- kept results

void TOnSorguForm::ShowHistory()
{
    // Record n of the grid is history[n]. The buttons below use the grid's selection as an index
    // into history, so the two must be filled together.
    history = TRaporSonucEng(nullptr, ReportIncKeyNo > 0 ? ReportIncKeyNo : -1).RaporList;
    grdGecmis->ClearSelection();
    grdGecmis->Memory().Clear();
    for (int record = 0; const TRaporSonuc& result : history) {
        grdGecmis->Memory().Set(record, grdGecmis->View().Cols(0), result.RAPOR_ACIKLAMA);
        grdGecmis->Memory().Set(record++, grdGecmis->View().Cols(1), DateTimeText(result.RAPOR_TARIHI));
    }
    grdGecmis->ApplyChanges();
    UpdateControlStates();
}

void TOnSorguForm::btnRGSecAcClick(TComponent*)
{
    // The handler checks the state itself, so that a call which does not come from the button
    // obeys it too.
    if (!btnRGSecAc->Enabled())
        return;
    // A copy, which stays valid even if history is filled again while the result is being opened.
    const TRaporSonuc kept = history.at(size_t(grdGecmis->SelectedIndex()));
    const QString file = TRaporSonucEng(nullptr, kept.TASLAKID).FileOf(kept);
    if (!QFile::exists(file)) {
        ShowMessageDialog(Msg(-6366, "The file of this result was not found."), mkError);
        return;
    }
    const auto fill = GetModuleDLLProc<void(TBasisClass&, TOnSorguForm&, int)>(ReportExtensionLibrary, "OnSorguDoldur");
    // The form is filled from the draft the result came from, if it has one.
    if (fill && kept.TASLAKID > 0)
        fill(NeededSession(), *this, kept.TASLAKID);
    OnSorguPCont->SetActivePageIndex(0);
    RunWithBook(kept.RAPOR_TIPI == 0, [&] {
        auto* result = TForm::New<TRaporForm>(this);
        // Until the file is loaded, an exception frees the new window. Once dismissed, the guard
        // leaves it open for the thread that is started next.
        auto discard = qScopeGuard([&] { result->Free(); });
        // Set before the thread starts, since the end of a run reads it: TBasisRaporForm::Finish
        // writes no user columns and swaps no columns when it is set.
        result->ReportFileLoading = true;
        MoveRaporYapi(*result);
        result->RaporBook->LoadFromFile(file);
        discard.dismiss();
        TRaporThread::Start(std::make_unique<TRaporThread>(*result));
    });
}

void TOnSorguForm::btnRGSecSilClick(TComponent*)
{
    if (ShowMessageDialog(Msg(27560, "Delete the chosen results?"), mkYesNoLoss) != mrYes)
        return;
    // Errors are collected so that one failure does not stop the other deletions. The list is
    // reloaded after the loop, because the selected indexes belong to the old one, and before the
    // warning, which would leave the method.
    QStringList errors;
    for (const int record : grdGecmis->SelectedRecords()) {
        const TRaporSonuc& kept = history.at(size_t(record));
        if (TRaporSonucEng results(nullptr, kept.TASLAKID); !results.RemoveRapor(kept.RAPOR_GUID))
            errors += results.Error;
    }
    ShowHistory();
    if (!errors.isEmpty())
        RaiseWarning(errors.join('\n'));
}

void TOnSorguForm::btnRGSecClick(TComponent* button)
{
    // One handler serves two buttons: btnRGSec selects everything, any other sender clears the
    // selection.
    button == btnRGSec ? grdGecmis->SelectAll() : grdGecmis->ClearSelection();
    grdGecmis->SetFocus();
    UpdateControlStates();
}
