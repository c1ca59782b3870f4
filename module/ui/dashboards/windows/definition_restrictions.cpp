// The second page of the definition form.
#include "module/core/sql/literals.h"
#include "module/ui/dashboards/windows/definition_form.h"
#include "module/ui/dashboards/windows/visuals_forms.h"
#include "platform/database/schema.h"
#include <QRegularExpression>
#include <QScopedValueRollback>

// The columns of the table or view that a draft reads, or the parameters of its procedure.
static QStringList GetDraftFieldNames(int draftKey)
{
    // The name goes into a SELECT unquoted below. One with a dot, blank or quote, such as
    // dbo.SALES, therefore gives an empty list, and so does an empty name.
    static const QRegularExpression plainName("^\\w+$");
    TXQuery query;
    query.RecSQL(Sql("SELECT DBOBJECT_NAME FROM RAPORTASLAK WHERE INCKEYNO = %1", draftKey));
    const QString object = query.Fields(0).AsString();
    QStringList names;
    if (!plainName.match(object).hasMatch())
        return names;
    if (db::TableExists(query.DataBase(), object.toStdString())) {
        // The condition is never true: no row is read, yet the result still carries the column
        // names.
        query.RecSQL(Sql("SELECT * FROM %1 WHERE 1 = 2", SqlPiece{object}));
        for (int field = 0; field < query.FieldCount(); field++)
            names += query.Fields(field).FieldName();
        return names;
    }
    // Here the name is compared as a value, in upper case. Outside Oracle the join is needed
    // because PARAMETERS knows a routine only by its specific name, which may differ from the one
    // it is called by.
    const char* statement = query.DataBaseType() == dtOracle
        ? "SELECT ARGUMENT_NAME FROM USER_ARGUMENTS WHERE OBJECT_NAME = UPPER(%1) AND IN_OUT = 'IN' ORDER BY POSITION"
        : "SELECT P.PARAMETER_NAME FROM INFORMATION_SCHEMA.PARAMETERS P INNER JOIN INFORMATION_SCHEMA.ROUTINES R"
          " ON R.SPECIFIC_SCHEMA = P.SPECIFIC_SCHEMA AND R.SPECIFIC_NAME = P.SPECIFIC_NAME"
          " WHERE UPPER(R.ROUTINE_NAME) = UPPER(%1) AND P.PARAMETER_MODE = 'IN' ORDER BY P.ORDINAL_POSITION";
    for (query.RecSQL(Sql(statement, object)); !query.Eof(); query.Next())
        names += query.Fields(0).AsString();
    names.removeDuplicates();  // each company has its own
    return names;
}

void TfrmDataVis::SetupRestrictions()
{
    for (TKorComboBox* choice : {&*cmbSahalar, &*cmbOperator, &*cmbDeger}) {
        choice->SetStyle(csDropDownList);
        choice->DropDownCount = 14;
    }
    QStringList controls;
    for (const auto& [name, text] : fDegerList)
        controls += name;
    controls.sort(Qt::CaseInsensitive);
    cmbDeger->Items.AddStrings(controls);
    rgKisitKaynagi->Items.AddStrings({Msg(-7200, "Field of the form"), GetModuleMessageText(-2685)});
    // Each value equals the position of its item. ListRestrictions relies on that when it picks
    // the text for a stored source.
    rgKisitKaynagi->Values.AddStrings({"0", "1"});
    rgKisitKaynagi->SetColumns(2);
    pnlKisit->SetVisible(false);
    for (const auto& [field, title, width] :
        {std::tuple{"SAHA", -7198, 180}, {"OPERATOR", -1909, 130}, {"KAYNAK", -7199, 130}, {"KISITDEGERI", -7201, 300}})
        grdKisit->View().AddCol({.Field = field, .Caption = GetModuleMessageText(title), .Width = width});
    grdKisit->OnCellClick = Method(this, &TfrmDataVis::grdKisitCellClick);
    grdKisit->OnFocusedChanged = Method(this, &TfrmDataVis::grdKisitAfterNavigate);

    QryKisit->TableName = "FORMGORSELKISIT";
    QryKisit->AfterInsert = Method(this, &TfrmDataVis::QryKisitAfterInsert);
    QryKisit->BeforePost = Method(this, &TfrmDataVis::QryKisitBeforePost);
    dsKisit->SetDataSet(QryKisit);
    dsKisit->OnDataChange = Method(this, &TfrmDataVis::dsKisitDataChange);
    tsKisit->OnShow = Method(this, &TfrmDataVis::tsKisitShow);
}

void TfrmDataVis::tsKisitShow(TComponent*)
{
    // Without a visual there is no row number to select restrictions by.
    if (!current)
        return;
    const bool widget = current->kind == fdvGorsel;
    QryKisit->SQL.SetText(Sql("SELECT * FROM FORMGORSELKISIT WHERE FORMGORSELID = %1", current->row));
    cmbSahalar->Items.Clear();
    cmbOperator->Items.Clear();
    cmbOperator->Values.Clear();
    // A widget gets the whole table, a draft only its first DraftOperatorCount entries, so
    // operators that drafts support must stay at the front.
    for (const auto& [code, message] :
        std::span(FilterOperators, widget ? std::size(FilterOperators) : DraftOperatorCount)) {
        cmbOperator->Items.Add(GetModuleMessageText(message, 41));
        cmbOperator->Values.Add(code);
    }
    QryKisit->Open();
    btnKisitNewClick(this);
    // Has to follow the filling of cmbOperator, whose values turn the stored codes into readable
    // text.
    ListRestrictions();

    // Last, because the source may fail.
    for (const QString& name : widget ? TDWEngineForTest(current->id).GetFields() : GetDraftFieldNames(current->id))
        cmbSahalar->Items.Add(name.toUpper());
}

void TfrmDataVis::ListRestrictions()
{
    // Filling the grid can move its focus, and grdKisitAfterNavigate ignores that while the flag
    // is set. The rollback restores it even when a query raises.
    const QScopedValueRollback filling(listing, true);
    TGridView& view = grdKisit->View();
    grdKisit->Memory().Clear();
    restrictionKeys.clear();
    TXQuery rows;
    // Reuses the statement of QryKisit with an order added, so that statement must not end in an
    // ORDER BY of its own.
    for (rows.RecSQL(QryKisit->SQL.Text() + " ORDER BY INCKEYNO"); !rows.Eof(); rows.Next()) {
        const auto text = [&](const char* field) { return rows.FieldByName(field).AsString(); };
        const auto show = [&](const char* field, const QString& value) {
            // The number of keys stored so far is the record being written: with two keys present,
            // the third row goes to record 2. The key may therefore be added only after all four
            // cells.
            view.SetValue(int(restrictionKeys.size()), *view.FindCol(field), value);
        };
        const int operation = cmbOperator->Values.IndexOf(text("OPERATOR"));
        show("SAHA", text("SAHA"));
        // A code that the current kind does not offer is shown as stored, since it has no position
        // in the list.
        show("OPERATOR", operation < 0 ? text("OPERATOR") : cmbOperator->Items[operation]);
        show("KAYNAK", rgKisitKaynagi->Items[text("KAYNAK") == "1"]);
        // Shortened for display only; selecting the record loads the full value through QryKisit.
        show("KISITDEGERI", text("KISITDEGERI").left(100));
        restrictionKeys.push_back(rows.FieldByName("INCKEYNO").AsInteger());
    }
    grdKisit->ApplyChanges();
}

void TfrmDataVis::grdKisitAfterNavigate(TComponent*)
{
    // Only moves made in the grid itself count. A focused record below zero means that there is
    // none, and it must not index the keys.
    if (listing || ActiveControl() != &*grdKisit || grdKisit->FocusedRecord() < 0)
        return;
    // Whatever was being entered and not saved is dropped before the move, so browsing the list
    // does not post a half-filled row.
    QryKisit->Cancel();
    QryKisit->FindKey({QString::number(restrictionKeys.at(size_t(grdKisit->FocusedRecord())))});
}

void TfrmDataVis::dsKisitDataChange(TComponent*, TField* field)
{
    // A null field means that the whole record changed, for instance after a move. The value
    // controls then have to follow the source of the new record.
    if (!field && QryKisit->Active())
        rgKisitKaynagiChange(this);
}

void TfrmDataVis::rgKisitKaynagiChange(TComponent*)
{
    const bool sql = rgKisitKaynagi->ItemIndex() == 1;
    pnlKisit->SetVisible(sql);
    cmbDeger->SetVisible(!sql);
}

void TfrmDataVis::QryKisitAfterInsert(TXKorSet&)
{
    QryKisit->FieldByName("KAYNAK").Set(0);
    rgKisitKaynagiChange(this);
}

// Runs for every post, whichever way it was started. The cheap checks come first, then the right,
// and the user's SQL is read only when all of these have passed.
void TfrmDataVis::QryKisitBeforePost(TXKorSet&)
{
    const auto text = [&](const char* field) { return QryKisit->FieldByName(field).AsString().trimmed(); };
    const QString value = text("KISITDEGERI");
    const bool sql = text("KAYNAK") == "1";
    if (text("SAHA").isEmpty())
        Refuse(cmbSahalar);
    if (text("OPERATOR").isEmpty())
        Refuse(cmbOperator);
    // Catches a value left over from the other source: with KAYNAK 0, a statement typed earlier in
    // the memo is not among the control names and is refused.
    if (value.isEmpty() || (!sql && cmbDeger->Items.IndexOf(value) < 0))
        Refuse(rgKisitKaynagi);
    CheckRight(QryKisit->State() == dsInsert ? poRecord : poChange);
    try {
        // Reading it once here means that a failing statement is refused at saving, not when
        // somebody opens the visual.
        if (sql)
            ReadUserQuery(value);
    } catch (const std::runtime_error&) {
        ShowMessageDialog(Msg(-7205, "The SQL of the restriction cannot be run:") + value, mkError);
        Refuse(memKisit);
    }
    // Set at the last moment, from the visual whose restrictions are on the page; the user never
    // enters it.
    QryKisit->FieldByName("FORMGORSELID").Set(current->row);
}

void TfrmDataVis::btnKisitNewClick(TComponent*)
{
    QryKisit->Cancel();
    QryKisit->Insert();
}

void TfrmDataVis::btnKisitDelClick(TComponent*)
{
    // A row still being inserted is not in the table yet, so there is nothing to delete.
    if (QryKisit->State() == dsInsert)
        return;
    CheckRight(poDelete);
    QryKisit->Delete();
    ListRestrictions();
}

void TfrmDataVis::btnKisitSaveClick(TComponent*)
{
    // Below dsEdit no row is being entered or changed, so there is nothing to post.
    if (QryKisit->State() < dsEdit)
        return;
    QryKisit->Post();
    // Not reached when the post is refused, so the list keeps showing what is stored.
    ListRestrictions();
}

void TfrmDataVis::GolgeText2Enter(TComponent*)
{
    // Requested before the save, because a refused post leaves this method early and the focus
    // would stay on the helper field.
    FocusLater(cmbSahalar);
    btnKisitSaveClick(this);
}

// A draft is tried without its restrictions.
void TfrmDataVis::btnTestClick(TComponent*)
{
    if (current->kind == fdvRaporTasklak)
        return RunDraft(current->id, {});
    TDWEngineForTest test(current->id);
    // Taking the reference creates the entry, so a widget without restrictions is still passed on
    // under its key.
    QStringList& lines = test.FilterDic[current->id];
    // Reads the saved rows, so a restriction still being entered has no effect on the test.
    for (const TFilterLine& line : RestrictionsOf(current->row, fDegerList))
        lines += line.Line();
    ShowCustomChart(test.Yerlesim, test.FilterDic);
}
