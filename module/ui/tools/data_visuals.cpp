/*
 * Shows stored queries beside a form, filtered by what stands in the form's fields, and lets an
 * entitled user attach such queries to it. ShowDV decides between the two: Define opens the dialog
 * that writes the link and its rules, Open turns the stored rules into a statement and shows the
 * rows. Both go through TDataSetOfVisual, which checks the stored table name and reads the real
 * columns before they are used. The link is stored under the form's name without its copy number.
 * HasVisuals answers from a cached query, so saving and deleting both call ForgetParamQueries.
 */
#include "module/ui/tools/data_visuals.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include <QRegularExpression>

namespace {
// The code is what FORMGORSELKISIT stores, the message is what the user picks in the grid. In the
// pattern %1 becomes the column and %2 a parameter, so CO on STOK_KODU looks for the field's text
// anywhere in that column.
constexpr struct {
    const char* code;
    const char* sql;
    int message;
} Operators[] = {{"EQ", "%1 = %2", -9590}, {"NE", "%1 <> %2", -9591}, {"LT", "%1 < %2", -9592},
    {"GT", "%1 > %2", -9593}, {"LE", "%1 <= %2", -9594}, {"GE", "%1 >= %2", -9595},
    {"CO", "%1 LIKE '%'||%2||'%'", -9596}, {"NC", "%1 NOT LIKE '%'||%2||'%'", -9597}};

// The same program may be open several times: the second form is called GnlFatFrm_1.
QString FormNameOf(const TBasisKorForm& form)
{
    // Takes the part before a trailing underscore with digits: GnlFatFrm_1 gives GnlFatFrm, and a
    // name without such an ending comes back whole. Reading and saving must both use this name, or
    // a second copy would have its own links.
    static const QRegularExpression copy("_\\d+$");
    return form.Name().section(copy, 0, 0);
}

bool MayDefine() { return NeededSession().State().AdminKullanici || CheckDateLockForDate({22, 91}, poOther); }

// id is the visual itself, row the key of the link between it and this form. The rules hang on the
// link, so two forms can filter the same visual differently.
struct TVisual {
    int id = 0, row = 0;
    QString name;
};
std::vector<TVisual> VisualsOf(const TBasisKorForm& form)
{
    std::vector<TVisual> visuals;
    TXQuery q;
    // The inner join leaves out a link whose visual no longer exists with the same data type. The
    // order by name is also the order of the picker in ShowDV.
    for (q.RecSQL("SELECT R.GORSELID,F.INCKEYNO,R.GORSELADI FROM FORMGORSEL F INNER JOIN DWGORSELREH R ON "
                  "(R.GORSELID=F.GORSELID AND R.DATATIPI=F.DATATIP) WHERE F.FORMNAME="
             + QuotedSQLStr(FormNameOf(form)) + " ORDER BY R.GORSELADI");
         !q.Eof(); q.Next())
        visuals.push_back({q.Fields(0).AsInteger(), q.Fields(1).AsInteger(), q.Fields(2).AsString()});
    return visuals;
}

// Names of tables and columns stand in a table of the company, so only what really is one gets into a statement.
struct TDataSetOfVisual {
    // object is the checked table name, columns the ones to show and all the ones that exist, both
    // in upper case. Rules are checked against all, so a visual can be filtered by a column that
    // it does not show.
    QString object;
    QStringList columns, all;
    explicit TDataSetOfVisual(int visual)
    {
        static const QRegularExpression plain("^\\w+$");
        TXQuery q;
        if (q.RecSQL("SELECT V.VTOBJADI,V.VTOBJSAHA FROM DWGORSEL G INNER JOIN DWVERISETI V ON "
                     "(V.INCKEYNO=G.VERISETIID) WHERE G.INCKEYNO="
                + QString::number(visual)))
            object = q.Fields(0).AsString();
        // The name is joined into the statement below as text, so it must be a single word and an
        // existing table. A visual without a data set leaves it empty, fails the pattern and ends
        // in the same warning.
        if (!plain.match(object).hasMatch() || !db::TableExists(q.DataBase(), object.toStdString()))
            RaiseWarning(GetModuleMessageText(-9598));
        // Must be read before q runs the next statement, which replaces its fields.
        const QStringList wanted = q.Fields(1).AsString().toUpper().split(';', Qt::SkipEmptyParts);
        // The condition is never true: no rows are fetched, only the names of the fields.
        q.RecSQL("SELECT * FROM " + object + " WHERE 1=2");
        for (int i = 0; i < q.FieldCount(); i++)
            all += q.Fields(i).FieldName().toUpper();
        // An empty list means all columns. Otherwise the stored order is kept and unknown names
        // drop out: KOD;XYZ on a table with KOD and AD gives KOD.
        for (const QString& name : wanted.isEmpty() ? all : wanted)
            if (all.contains(name))
                columns += name;
    }
};

class TVeriGorseliFrm : public TFormChild {
public:
    TVeriGorseliFrm(const TVisual& visual, TXQuery& rows)
        : TFormChild(nullptr, "VeriGorseliFrm", {.width = 760, .height = 460})
    {
        SetCaption(visual.name);
        grdVeri->BindToQuery(rows);
        grdVeri->BestFit();
    }
private:
    Ctl<TKorvanCxGrid> grdVeri{this, "grdVeri", {.align = alClient}};
};

// Checks every rule against the table and the form before the query is run. The values are those
// in the fields at this moment; the rows do not follow later typing.
void Open(TBasisKorForm& form, const TVisual& visual)
{
    const TDataSetOfVisual data(visual.id);
    TXQuery q, rules;
    QStringList conditions;
    for (rules.RecSQL("SELECT SAHA,OPERATOR,KISITDEGERI FROM FORMGORSELKISIT WHERE KAYNAK=0 AND FORMGORSELID="
             + QString::number(visual.row));
         !rules.Eof(); rules.Next()) {
        // The column names in data.all are in upper case, and contains is case-sensitive.
        const QString column = rules.Fields(0).AsString().toUpper();
        const auto known = std::ranges::find_if(
            Operators, [&](const auto& one) { return rules.Fields(1).AsString() == QLatin1StringView(one.code); });
        const auto* control = dynamic_cast<TWinControl*>(form.FindFormComponent(rules.Fields(2).AsString()));
        // One rule that cannot be applied refuses the whole visual. Skipping it would show more
        // rows than the rules allow. A component that is missing and one that is not a control
        // both arrive here as null.
        if (known == std::end(Operators) || !data.all.contains(column) || !control)
            RaiseWarning(GetModuleMessageText(-9598));
        // The text of the field travels as a parameter and never becomes part of the statement. A
        // blank field does not switch its rule off; the condition stays.
        q.SetParams(int(conditions.size()), control->Text().trimmed());
        conditions += QString(QLatin1StringView(known->sql))
                          .replace("%1", column)
                          .replace("%2", "$" + QString::number(conditions.size()));
    }
    // Sorting goes by the first column shown, so the stored column order also decides which rows
    // survive the limit: with TARIH first, the 5000 latest dates.
    q.SQL.SetText("SELECT TOP 5000 " + data.columns.join(',') + " FROM " + data.object
        + (conditions.isEmpty() ? QString() : " WHERE " + conditions.join(" AND ")) + " ORDER BY 1 DESC");
    q.Open();
    TForm::New<TVeriGorseliFrm>(visual, q);
}

// --- which visuals a form offers
}

// One rule as the grid shows it: a column of the visual, the operator as its translated text
// rather than its code, and the name of a control on the form.
struct TGorselKisiti {
    QString Saha, Operator, Alan;
};
GRID_FIELDS(TGorselKisiti, GRID_FIELD(Saha, .msg = -9524, .width = 180, .editable = true),
    GRID_FIELD(Operator, .msg = -9599, .width = 110, .editable = true),
    GRID_FIELD(Alan, .msg = -9600, .width = 220, .editable = true))

namespace {
const TPickerDef Visuals{"DWGORSELREH", {{"KOD", "#-9104"}, {"GORSELADI", "#-9105"}}, "#-6514"};

// Leaving the code field loads everything else: edtGorselExit finds the visual, its link to this
// form and the rules. Saving and deleting then work on gorsel and row as found there, and close
// the dialog.
class TfrmDataVis : public TKorForm {
public:
    explicit TfrmDataVis(TBasisKorForm& owner)
        : TKorForm(nullptr, "frmDataVis", {.tag = -7188, .width = 620, .height = 420, .border = bsDialog}), form(owner)
    {
        Position = poMainFormCenter;
        grdKisit->SaveLayoutEnable = false;
        grdKisit->BindToList(kisitlar);
        for (const char* column : {"Saha", "Operator", "Alan"})
            grdKisit->View().FindCol(column)->Kind = gcDropDown;
        // The empty first choice lets the user clear a cell again.
        QStringList fields{QString()}, operators{QString()};
        // Only edit controls in the tab order are offered as sources, without those that have
        // golge in their name.
        for (TWinControl* control : form.TabOrderList())
            if (dynamic_cast<TCustomEdit*>(control) && !control->Name().contains("golge", Qt::CaseInsensitive))
                fields += control->Name();
        for (const auto& one : Operators)
            operators += GetModuleMessageText(one.message);
        grdKisit->View().FindCol("Alan")->Choices = fields;
        grdKisit->View().FindCol("Operator")->Choices = operators;
        btnKapat->Cancel = true;
        btnKapat->ModalResult = mrCancel;
        edtGorselAdi->SetReadOnly(true);
        edtGorselAdi->TabStop = false;
        // Both buttons wait for edtGorselExit, since before it there is neither a visual to save
        // nor a link to delete.
        btnKaydet->SetEnabled(false);
        btnSil->SetEnabled(false);
    }
    bool NeedsFormNavigator() const override { return false; }
private:
    void edtGorselExit(TComponent*)
    {
        TXQuery q;
        // Only visuals of data type 0 are found, the same type that btnKaydetClick writes into the
        // link. An unknown code gives 0, which empties the grid and disables both buttons.
        gorsel = q.RecSQL("SELECT GORSELID,GORSELADI FROM DWGORSELREH WHERE DATATIPI=0 AND KOD="
                     + QuotedSQLStr(edtGorsel->Text().trimmed()))
            ? q.Fields(0).AsInteger()
            : 0;
        edtGorselAdi->SetText(gorsel ? q.Fields(1).AsString() : QString());
        kisitlar.clear();
        // Cleared first, so that a visual not yet linked to this form does not keep the link of
        // the one chosen before.
        row = 0;
        if (gorsel) {
            grdKisit->View().FindCol("Saha")->Choices = QStringList{QString()} + TDataSetOfVisual(gorsel).all;
            for (const TVisual& one : VisualsOf(form))
                if (one.id == gorsel)
                    row = one.row;
            // Stored codes become the texts of the drop-down: GE is shown as message -9595. A rule
            // with an unknown code is not listed.
            for (q.RecSQL("SELECT SAHA,OPERATOR,KISITDEGERI FROM FORMGORSELKISIT WHERE FORMGORSELID="
                     + QString::number(row));
                 !q.Eof(); q.Next())
                for (const auto& one : Operators)
                    if (q.Fields(1).AsString() == QLatin1StringView(one.code))
                        kisitlar.push_back(std::make_unique<TGorselKisiti>(TGorselKisiti{
                            q.Fields(0).AsString(), GetModuleMessageText(one.message), q.Fields(2).AsString()}));
            // Blank rows are where new rules are typed. Two stored rules get three blank ones,
            // five or more get none.
            while (kisitlar.size() < 5)
                kisitlar.push_back(std::make_unique<TGorselKisiti>());
        }
        btnKaydet->SetEnabled(gorsel);
        btnSil->SetEnabled(row);
        grdKisit->ApplyChanges();
    }
    void btnKaydetClick(TComponent*)
    {
        // A row must be filled completely or not at all. With Saha and Operator given but Alan
        // empty the second comparison differs and the warning comes before anything is written.
        for (const auto& rule : kisitlar)
            if (rule->Saha.isEmpty() != rule->Operator.isEmpty() || rule->Saha.isEmpty() != rule->Alan.isEmpty())
                RaiseWarning(GetModuleMessageText(-9601));
        TKorvanBaseDbConnection& connection = NeededSession().Connection();
        // The link, the removal of the old rules and the new ones belong together; commit comes
        // only after the last insert.
        db::Transaction change(connection);
        connection.run(
            "insert into formgorsel (formname, gorselid, datatip) values ($1, $2::int, 0) on conflict do nothing",
            {FormNameOf(form).toStdString(), std::to_string(gorsel)});
        // The key is read separately because the insert above does nothing when the link already
        // exists.
        const std::string key(
            *connection
                 .run("select inckeyno from formgorsel where formname = $1 and gorselid = $2 and datatip = 0",
                     {FormNameOf(form).toStdString(), std::to_string(gorsel)})
                 ->text(0, 0));
        // The rules are replaced as a whole, so clearing a row in the grid is how a single rule is
        // deleted.
        connection.run("delete from formgorselkisit where formgorselid = $1", {key});
        // Turns the text back into its code and passes over blank rows. The operator texts must
        // differ from each other, or one rule would be stored under two codes. The 0 in kaynak is
        // what Open selects by.
        for (const auto& rule : kisitlar)
            for (const auto& one : Operators)
                if (!rule->Saha.isEmpty() && rule->Operator == GetModuleMessageText(one.message))
                    connection.run("insert into formgorselkisit (formgorselid, saha, operator, kaynak, kisitdegeri) "
                                   "values ($1::int, $2, $3, 0, $4)",
                        {key, rule->Saha.toStdString(), one.code, rule->Alan.toStdString()});
        change.commit();
        // HasVisuals would otherwise go on answering from the cached rows.
        ForgetParamQueries();
        ModalResult = mrOk;
    }
    void btnSilClick(TComponent*)
    {
        TKorvanBaseDbConnection& connection = NeededSession().Connection();
        // One statement removes both: the keys returned by the first delete tell the second which
        // rules to remove.
        connection.run("with gone as (delete from formgorsel where inckeyno = $1 returning inckeyno) delete from "
                       "formgorselkisit where formgorselid in (select inckeyno from gone)",
            {std::to_string(row)});
        ForgetParamQueries();
        ModalResult = mrOk;
    }
    // clang-format off
    Ctl<TKorEdit> edtGorsel{this, "edtGorsel", {.label = -6646, .chars = 16, .max = 20, .button = "RehberBtn1",
        .lookup = &Visuals, .exit = ON(edtGorselExit)}};
    Ctl<TKorEdit> edtGorselAdi{this, "edtGorselAdi", {.label = -6552, .chars = 40}};
    Ctl<TKorvanCxGrid> grdKisit{this, "grdKisit"};
    Ctl<TKorBitButton> btnKaydet{this, "btnKaydet", {.msg = -9602, .click = ON(btnKaydetClick)}};
    Ctl<TKorBitButton> btnSil{this, "btnSil", {.msg = -9542, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = -9540}};
    // clang-format on
    TBasisKorForm& form;
    // 0 in gorsel means no visual is chosen, 0 in row that the chosen one is not linked to this
    // form.
    int gorsel = 0, row = 0;
    std::vector<std::unique_ptr<TGorselKisiti>> kisitlar;
};

void Define(TBasisKorForm& form)
{
    auto* window = TForm::New<TfrmDataVis>(form);
    // Frees the dialog also when ShowModal is left by an exception.
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(window, [](TForm* f) { f->Free(); });
    window->ShowModal();
}
}

bool HasVisuals(const TBasisKorForm& form)
{
    // Without a session or a chosen database there is nothing to query, and MayDefine needs a
    // session.
    if (!CurrentSession() || NeededSession().Login().database.empty())
        return false;
    const auto rows = GetCachedParamQueryBySQL("FORMGORSEL");
    for (int row = 0; row < rows->RowCount(); row++)
        if (rows->Text("FORMNAME", row) == FormNameOf(form))
            return true;
    // With no link yet, the answer is still yes for a user who could create the first one.
    return MayDefine();
}

void ShowDV(TBasisKorForm& form)
{
    const std::vector<TVisual> visuals = VisualsOf(form);
    const bool define = MayDefine();
    // Asks only when both ways are open. Yes leads to defining, No to showing, Cancel to nothing.
    // A user who may define but has no visuals goes straight to the dialog; one who may not is
    // treated as having said No.
    const int answer = define && !visuals.empty() ? ShowMessageDialog(GetModuleMessageText(-7202), mkYesNoCancel)
        : define                                  ? int(mrYes)
                                                  : int(mrNo);
    if (answer == mrYes)
        return Define(form);
    if (answer != mrNo)
        return;
    // Reached only by a user who may not define.
    if (visuals.empty()) {
        ShowMessageDialog(GetModuleMessageText(-7203), mkNotice);
        return;
    }
    if (visuals.size() == 1)
        return Open(form, visuals[0]);
    TPickerRequest request{.columns = {{"GORSELADI", "#-6552"}}, .caption = "#-7204"};
    for (const TVisual& visual : visuals)
        request.rows.push_back({visual.name});
    // The picker knows the rows only by name, so of two visuals with the same name the first is
    // opened.
    if (const auto chosen = ShowTablePicker(request))
        Open(form, *std::ranges::find(visuals, chosen->Key(), &TVisual::name));
}
