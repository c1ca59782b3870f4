/*
 * Finds the visuals attached to a form, fills their restrictions from the texts in its edits and
 * shows them, or opens the window that defines them. ShowDV is the way in: it reads the attached
 * rows, settles whether to define or to view, and hands the chosen ones to OpenVisuals. There
 * RestrictionsOf turns stored rows into filter lines; drafts are run one by one as reports, while
 * widgets are gathered into one dictionary and shown together. HasVisuals answers beforehand
 * whether any of this is worth offering.
 */
#include "module/ui/dashboards/windows/form_visuals.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/dashboards/windows/definition_form.h"
#include "module/ui/dashboards/windows/visuals_forms.h"
#include "module/ui/pickers/grid_box.h"
#include <QJsonArray>
#include <QJsonObject>
#include <QRegularExpression>

QString KindText(TFormVeriGorselTip kind)
{
    return kind == fdvGorsel ? Msg(-7313, "Data visual") : Msg(-7314, "Report draft");
}

std::vector<TAttachedVisual> AttachedVisuals(const QString& formName)
{
    std::vector<TAttachedVisual> visuals;
    TXQuery query;
    // The join leaves out rows whose visual is gone. It compares the kind as well as the id, so a
    // widget and a draft with the same id are not confused. Columns are read by position below:
    // change both together.
    query.RecSQL(Sql(
        "SELECT F.INCKEYNO, F.GORSELID, F.DATATIP, R.KOD, R.GORSELADI, F.ISLETME_KODU, F.SUBE_KODU FROM FORMGORSEL F"
        " INNER JOIN DWGORSELREH R ON R.GORSELID = F.GORSELID AND R.DATATIPI = F.DATATIP"
        " WHERE F.FORMNAME = %1 ORDER BY R.GORSELADI",
        formName));
    const auto number = [&](int field) { return query.Fields(field).AsInteger(); };
    for (; !query.Eof(); query.Next())
        visuals.push_back({number(0), number(1), TFormVeriGorselTip(number(2)), query.Fields(3).AsString(),
            query.Fields(4).AsString(), number(5), number(6)});
    return visuals;
}

std::vector<TFilterLine> RestrictionsOf(int attachedRow, const TControlTexts& controls)
{
    std::vector<TFilterLine> lines;
    TXQuery query;
    query.RecSQL(
        Sql("SELECT SAHA, OPERATOR, KAYNAK, KISITDEGERI FROM FORMGORSELKISIT WHERE FORMGORSELID = %1 ORDER BY INCKEYNO",
            attachedRow));
    for (; !query.Eof(); query.Next()) {
        TFilterLine line{.Field = query.Fields(0).AsString(),
            .Operator = query.Fields(1).AsString(),
            .FromSql = query.Fields(2).AsInteger() != 0,
            .Source = query.Fields(3).AsString()};
        // A line from SQL keeps its statement in Source and gets no value yet; RunDraft evaluates
        // it just before the report runs.
        if (!line.FromSql) {
            // The first edit with that name wins, in any case: edtcari finds edtCari.
            const auto control = std::ranges::find_if(
                controls, [&](const auto& one) { return one.first.compare(line.Source, Qt::CaseInsensitive) == 0; });
            if (control == controls.end())
                RaiseWarning(
                    Msg(29011, "The restriction names a field that this form does not have:") + ' ' + line.Source);
            line.Value = control->second;
        }
        lines.push_back(std::move(line));
    }
    return lines;
}

void RunDraft(int draftKey, const std::vector<TFilterLine>& restrictions)
{
    TXQuery draft;
    if (!draft.RecSQL(Sql("SELECT RAPFORDATA_SIRANO FROM RAPORTASLAK WHERE INCKEYNO = %1", draftKey)))
        return;
    QJsonArray filters;
    // A copy, since the value found by SQL is written into the line.
    for (TFilterLine line : restrictions) {
        if (line.FromSql) {
            const TWidgetRows found(ReadUserQuery(line.Source));
            if (!found.Count())
                continue;
            // Only the first column of the first row counts: rows A and B give the value A.
            line.Value = found.Text(0, 0);
        }
        filters += QJsonObject{{"FIELDNAME", line.Field}, {"OPR", line.Operator}, {"VALUE", line.Value}};
    }
    // Without filters the report gets an empty string, not an object with an empty FILTERS array.
    const QString json = filters.isEmpty() ? QString() : QJsonDocument(QJsonObject{{"FILTERS", filters}}).toJson();
    if (const Verdict run = RunFreeReport(draft.Fields(0).AsInteger(), json); !run)
        RaiseWarning(run.reason);
}

namespace {
// The same program may be open several times: the second form is called GnlFatFrm_1.
QString FormNameOf(const TBasisKorForm& form)
{
    static const QRegularExpression copy("_\\d+$");
    // Takes what stands before the matched ending; a name without such an ending comes back whole.
    // Both the lookup and the definition window must use this result, or a second copy would not
    // find its visuals.
    return form.Name().section(copy, 0, 0);
}

bool MayDefineVisuals() { return bool(CheckDateLockForDate(VisualsProgram, poOther)); }

TControlTexts EditsOf(const TBasisKorForm& form)
{
    TControlTexts edits;
    // Unnamed edits are skipped because a restriction refers to its edit by name. Names containing
    // golge are skipped too, such as GolgeEdit on the definition form.
    for (const TWinControl* control : form.TabOrderList())
        if (dynamic_cast<const TCustomEdit*>(control) && !control->Name().isEmpty()
            && !control->Name().contains("golge", Qt::CaseInsensitive))
            edits.emplace_back(control->Name(), control->Text().left(255));
    return edits;
}

std::vector<TAttachedVisual> ChooseVisuals(const std::vector<TAttachedVisual>& visuals)
{
    // A single visual needs no question. In the other case a cancelled choice gives an empty list,
    // for which OpenVisuals does nothing.
    if (visuals.size() == 1)
        return visuals;
    TKorGridBoxParams box{.Caption = Msg(-7204, "Choose a data visual"),
        .Columns = {{.Caption = "#-6646", .FieldName = "KOD"},
            {.Caption = "#-6552", .FieldName = "GORSELADI", .Width = 240}, {.FieldName = "SIRA", .Visible = false},
            {.Caption = "#-7315", .FieldName = "TIP"}},
        .ReturnField = "SIRA",
        .SelectionField = true,
        .NotCloseWithoutSelection = true,
        .Height = 320};
    for (const TAttachedVisual& visual : visuals)
        box.ListSource.push_back(
            {visual.code, visual.name, QString::number(box.ListSource.size()), KindText(visual.kind)});
    std::vector<TAttachedVisual> chosen;
    if (ShowKorGridBox(box) && box.ReturnValue == 1)
        for (const TPickedRow& row : box.ResultList)
            chosen.push_back(visuals.at(row["SIRA"].toUInt()));
    return chosen;
}

void OpenVisuals(const std::vector<TAttachedVisual>& visuals, const TControlTexts& controls)
{
    TFilterDic filters;
    for (const TAttachedVisual& visual : visuals) {
        const std::vector<TFilterLine> restrictions = RestrictionsOf(visual.row, controls);
        // Drafts run at once, so their reports come before the window with the widgets, whatever
        // the order in the list.
        if (visual.kind == fdvRaporTasklak) {
            RunDraft(visual.id, restrictions);
            continue;
        }
        // Creates the entry even when there are no restrictions; otherwise an unrestricted widget
        // would be missing from the window.
        QStringList& lines = filters[visual.id];
        for (const TFilterLine& line : restrictions)
            lines += line.Line();
    }
    // Empty when only drafts were chosen, or nothing at all.
    if (!filters.empty())
        ShowFormVisuals(std::move(filters));
}
}

bool HasVisuals(const TBasisKorForm& form)
{
    if (!CurrentSession() || NeededSession().Login().database.empty())
        return false;
    // Looks at the cached rows rather than running a query, and stops at the first one for this
    // form.
    const auto rows = GetCachedParamQueryBySQL("FORMGORSEL");
    for (int row = 0; row < rows->RowCount(); row++)
        if (rows->Text("FORMNAME", row) == FormNameOf(form))
            return true;
    // With nothing attached, the answer is still yes for a user who could attach something.
    return MayDefineVisuals();
}

void ShowDV(TBasisKorForm& form)
{
    const std::vector<TAttachedVisual> visuals = AttachedVisuals(FormNameOf(form));
    // Starts as the answer for a form without visuals: define if allowed, otherwise only look. The
    // question is asked just when both are possible, and Cancel then matches none of the branches
    // below.
    int define = MayDefineVisuals() ? mrYes : mrNo;
    if (define == mrYes && !visuals.empty())
        define = ShowMessageDialog(Msg(-7202, "Do you want to define a visual for this form?"), mkYesNoCancel);
    // The temporary owner lives until ShowModal returns and then frees the window.
    if (define == mrYes)
        TOwnedWindow(TForm::New<TfrmDataVis>(FormNameOf(form), EditsOf(form)))->ShowModal();
    else if (define == mrNo && visuals.empty())
        ShowMessageDialog(Msg(-7203, "This form has no data visuals."), mkNotice);
    else if (define == mrNo)
        OpenVisuals(ChooseVisuals(visuals), EditsOf(form));
}
