// Drafts: saving one, choosing one, and running one from a menu or beside a form.
#include "module/core/format/dates.h"
#include "module/core/plugins/services.h"
#include "module/ui/framework/status_notice.h"
#include "module/ui/reports/book/draft_print.h"
#include "module/ui/reports/drafts/draft_engine.h"
#include "module/ui/reports/drafts/draft_forms.h"
#include "module/ui/reports/prequery/clauses.h"
#include "module/ui/reports/prequery/draft_run.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "platform/system/suite_libraries.h"
#include "suite/reports/prequery_json.h"
#include "platform/ui/loss_question.h"
#include <QJsonArray>
#include <QScopeGuard>

namespace {
// Lists the drafts for one report and lets the user open or delete one. The record numbers of the
// grid are positions in the engine's list, so the two must change together; ShowDrafts does that.
class TTaslakSecimFrm : public TKorForm {
public:
    explicit TTaslakSecimFrm(const QString& report);
    bool NeedsFormNavigator() const override { return false; }
    // Needs a focused row: without one the negative number turns into a huge index and at()
    // raises. The reference points into the engine's list and ends with it.
    const TRaporTaslakBilgi& Chosen() const
    {
        return engine.UserRaporTaslakBilgiList.at(size_t(Liste->FocusedRecord()));
    }
    // Public because ChooseDraft looks at the list before it shows the window.
    TRaporTaslakEngine engine;
private:
    void ShowDrafts();
    // Serves the button and a double click alike. With no row focused, mrNone keeps the window
    // open.
    void btnAcClick(TComponent*) { ModalResult = Liste->FocusedRecord() < 0 ? mrNone : mrOk; }
    void btnSilClick(TComponent*);
    Ctl<TKorvanCxGrid> Liste{this, "Liste", {.dblclick = ON(btnAcClick)}};
    Ctl<TKorBitButton> btnAc{this, "btnAc", {.msg = 27547, .click = ON(btnAcClick)}};
    Ctl<TKorBitButton> btnSil{this, "btnSil", {.msg = 27548, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -1313}};
};

TTaslakSecimFrm::TTaslakSecimFrm(const QString& report)
    : TKorForm(nullptr, "TaslakSecimFrm", {.tag = 27602, .width = 820, .height = 400})
{
    Position = poMainFormCenter;
    btnAc->Default = btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
    Liste->SaveLayoutEnable = false;
    // Seven columns for the seven cells that ShowDrafts builds, in the same order. The caption's
    // message number also serves as the field name, and 503 is the one sorted as a date.
    for (const auto& [caption, width] :
        {std::pair{-531, 50}, {-201, 220}, {-2723, 100}, {-1318, 80}, {-6331, 120}, {27603, 90}, {503, 110}})
        Liste->View().AddCol({.Field = QString::number(caption),
            .Caption = GetModuleMessageText(caption, 1),
            .SortAs = caption == 503 ? saDate : saKind,
            .Width = width});
    engine.FillUserRaporTaslakBilgiListForModulRaporlari(report);
    ShowDrafts();
}

void TTaslakSecimFrm::ShowDrafts()
{
    // Emptied first, as otherwise the last row would remain after a deletion has made the list
    // shorter.
    Liste->Memory().Clear();
    for (int record = 0; const TRaporTaslakBilgi& draft : engine.UserRaporTaslakBilgiList) {
        const QVariantList cells{draft.RapForDataSirano, draft.RapForDataAciklama, draft.GrupAciklama,
            draft.KullaniciAdi, draft.YetkilendirmeTipiEkr(), draft.VarsayilanTaslakEkr(),
            DateText(draft.RapForDataTarih)};
        // The cell is picked by the column's Slot and not by col, so a value stays with its column
        // even where the two differ.
        for (int col = 0; col < cells.size(); col++)
            Liste->Memory().Set(record, Liste->View().Cols(col), cells[Liste->View().Cols(col).Slot]);
        record++;
    }
    Liste->ApplyChanges();
    Liste->FocusRow(0);
    btnAc->SetEnabled(!engine.UserRaporTaslakBilgiList.empty());
    btnSil->SetEnabled(btnAc->Enabled());
}

void TTaslakSecimFrm::btnSilClick(TComponent*)
{
    if (Liste->FocusedRecord() < 0)
        return;
    // A copy, because the deletion may change the list into which Chosen refers.
    const TRaporTaslakBilgi draft = Chosen();
    if (ShowMessageDialog(Msg(27604, "Delete the draft '%1'?").arg(draft.RapForDataAciklama), mkYesNoLoss) != mrYes)
        return;
    // A failed deletion raises with the engine's own message, and the grid stays as it was.
    if (const TRaporTaslakBilgiKayitResult deleted = engine.RaporTaslakBilgiSil(draft); !deleted)
        RaiseWarning(deleted.MessageString);
    ShowDrafts();
}

int ChooseDraft(const QString& report)  // 0: none
{
    auto* form = TForm::New<TTaslakSecimFrm>(report);
    const auto free = qScopeGuard([&] { form->Free(); });
    // With nothing to choose from, a notice takes the place of the window.
    if (form->engine.UserRaporTaslakBilgiList.empty()) {
        ShowMessageDialog(Msg(27605, "This report has no draft that you may use."), mkNotice);
        return 0;
    }
    // The number is read before the guard frees the form, which owns the list.
    return form->ShowModal() == mrOk ? form->Chosen().RapForDataSirano : 0;
}

// Checks that the user may use the draft and that it was made for this report, and only then loads
// it. The number is noted last, so after a refusal the form still points to the draft it had
// before.
void OnSorguDoldur(TBasisClass&, TOnSorguForm& form, int number)
{
    const TRaporTaslakBilgi draft = TRaporTaslakEngine::AuthorisedDraft(number);
    if (draft.RapForDataRapno != form.StorageKey())
        RaiseWarning(Msg(27606, "Draft %1 belongs to another report.").arg(number));
    LoadPreQueryJson(form, draft.RapForDataOnSorgu());
    form.ReportIncKeyNo = number;
}

bool OnSorguOku(TBasisClass& session, TOnSorguForm& form)
{
    // A draft that the form already wants spares the user the question; 0 from either source means
    // none.
    const int number = form.WantedDraft() ? form.WantedDraft() : ChooseDraft(form.StorageKey());
    if (number)
        OnSorguDoldur(session, form, number);
    return number != 0;
}

// The draft that was loaded last can be replaced by its owner; anybody else saves one of his own.
void OnSorguSakla(TBasisClass&, TOnSorguForm& form)
{
    TRaporTaslakBilgi draft;
    // If no draft was loaded, or it is somebody else's, there is no question and the record stays
    // new.
    if (const auto loaded = TRaporTaslakEngine::FindRaporTaslakBilgi(form.ReportIncKeyNo); loaded && loaded->IsMine()) {
        const int answer = ShowMessageDialog(
            Msg(27607, "Replace the draft '%1'?").arg(loaded->RapForDataAciklama), mkYesNoCancel);
        if (answer == mrCancel)
            return;
        // The copy carries the number of the old draft along, which makes the save a replacement.
        // After a No the record stays blank and becomes a new draft.
        if (answer == mrYes)
            draft = *loaded;
    }
    draft.RapForDataRapno = form.StorageKey();
    draft.DbObjectName = form.Data.StQueryViewName;  // a form that shows the draft restricts it by these columns
    draft.RapForDataTarih = QDateTime::currentDateTime();
    draft.SetRapForDataOnSorgu(PreQueryJson(form));
    form.FillDynamicDates(draft);
    // The user may still give up here; nothing has been stored so far, and the form has not
    // changed.
    if (!ShowRaporTaslakBilgiGirisiForm(draft))
        return;
    const TRaporTaslakBilgiKayitResult saved = TRaporTaslakEngine().RaporTaslakBilgiKaydet(draft);
    if (!saved)
        RaiseWarning(saved.MessageString);
    // For a new draft the number exists only after saving. Keeping it makes the next save offer to
    // replace this draft.
    form.ReportIncKeyNo = draft.RapForDataSirano;
    TellInStatusLine(form, saved.MessageString);
}

// Unlike OnSorguSakla this never offers a replacement: each call starts from a blank record, filed
// under the form's id.
void OnSorguAlanSakla(TBasisClass&, const QString& formId, const std::vector<TWinControl*>& fields)
{
    TRaporTaslakBilgi draft;
    draft.RapForDataRapno = formId;
    draft.RapForDataTarih = QDateTime::currentDateTime();
    draft.SetRapForDataOnSorgu(FieldsJson(fields));
    if (!ShowRaporTaslakBilgiGirisiForm(draft))
        return;
    const TRaporTaslakBilgiKayitResult saved = TRaporTaslakEngine().RaporTaslakBilgiKaydet(draft);
    if (!saved)
        RaiseWarning(saved.MessageString);
    // The notice needs a control to find its window by; without fields it is left out.
    if (!fields.empty())
        TellInStatusLine(*fields.front(), saved.MessageString);
}

bool OnSorguAlanOku(TBasisClass&, const QString& formId, const std::vector<TWinControl*>& fields)
{
    const int number = ChooseDraft(formId);
    // The list was filled earlier, so the right to the draft is checked again when it is read.
    if (number)
        LoadFieldsJson(fields, TRaporTaslakEngine::AuthorisedDraft(number).RapForDataOnSorgu());
    return number != 0;
}

// {"FILTERS": [{"FIELDNAME", "OPR", "VALUE"}]}, from the form beside which the report is shown. They hold beside the
// draft's own restrictions, which therefore go into a bracket.
void AddFilters(TPreQuery& data, const QString& json)
{
    static const QHash<QString, TRestrictionOperator> operators{{"EQ", roEqual}, {"NE", roNotEqual}, {"LT", roLess},
        {"LE", roLessEqual}, {"GT", roGreater}, {"GE", roGreaterEqual}, {"LIKE", roLike}};
    const QJsonArray filters = QJsonDocument::fromJson(json.toUtf8())["FILTERS"].toArray();
    // Rows "A or B" with a filter C become "(A or B) and C"; unbracketed, C would bind to B alone
    // and A would escape it. The brackets are left out when either side is empty.
    if (!filters.isEmpty() && !data.rows.empty()) {
        data.rows.insert(data.rows.begin(), {.kind = rkOpen});
        data.rows.push_back({.kind = rkClose});
    }
    for (const QJsonValue filter : filters) {
        const int column = data.ColumnOf(filter["FIELDNAME"].toString());
        // Upper and lower case are alike, so "ge" is found as GE. An unknown operator becomes
        // roNone.
        const TRestrictionOperator op = operators.value(filter["OPR"].toString().toUpper(), roNone);
        // An unusable filter stops the run rather than being skipped, since the report would
        // otherwise show more rows than were asked for.
        if (column < 0 || op == roNone)
            RaiseWarning(
                Msg(27608, "The report cannot be restricted by this field:") + ' ' + filter["FIELDNAME"].toString());
        // A pattern is text whatever the column holds: "12%" could not be read as a number or a
        // date.
        const TFieldType type = op == roLike ? ftString : data.columns[size_t(column)].type;
        data.rows.push_back(
            {.column = column, .op = op, .values = {RestrictionValue(type, filter["VALUE"].toString())}});
    }
}

void RunStoredReport(TBasisClass&, int number, QString filters)
{
    const TRaporTaslakBilgi draft = TRaporTaslakEngine::AuthorisedDraft(number);
    // The callback opens the program named in the draft, and a refusal there raises with its
    // reason, so the lines below always have a form.
    TOnSorguForm& form = OpenedPreQueryForm([&] {
        if (const Verdict opened = ExecuteKorvanForm({draft.ModulNo, draft.ProgramNo}, {}); !opened)
            RaiseWarning(opened.reason);
    });
    // The filters are added after the draft has been handed over, because loading a draft clears
    // the rows and would drop them.
    form.TaslakIDForRaporCalistir(number);
    form.Event([&] {
        AddFilters(form.Data, filters);
        form.RaporBtn1->Click();
    });
}

// Callers know the functions by the quoted names: RunStoredReport is registered as RunFreeReport.
const bool draftExports = [] {
    RegisterExport(ReportExtensionLibrary, "OnSorguSakla", OnSorguSakla);
    RegisterExport(ReportExtensionLibrary, "OnSorguOku", OnSorguOku);
    RegisterExport(ReportExtensionLibrary, "OnSorguDoldur", OnSorguDoldur);
    RegisterExport(ReportExtensionLibrary, "OnSorguAlanSakla", OnSorguAlanSakla);
    RegisterExport(ReportExtensionLibrary, "OnSorguAlanOku", OnSorguAlanOku);
    RegisterExport(ReportExtensionLibrary, "RunFreeReport", RunStoredReport);
    return true;
}();
}
