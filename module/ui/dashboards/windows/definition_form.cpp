/*
 * Lets the user attach visuals or report drafts to one calling form; an attachment is a row of
 * FORMGORSEL. Query stands either on a new row or on an attached one, and current is set only in
 * the second case. The Tag of edtGorsel carries the key of the chosen visual, with 0 for none, and
 * is what gets stored. A code that is typed goes through edtGorselExit, a row of the grid through
 * Select, and saving through Post into QueryBeforePost, which checks and completes the row. After
 * a change ListVisuals reads the list again, so that grid records and visuals keep the same
 * numbering.
 */
#include "module/ui/dashboards/windows/definition_form.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"
#include <QScopedValueRollback>

// The DATATIPI of the two pickers must agree with the kind by which edtGorselExit looks up the
// code, or the picker would offer codes that the field refuses.
const TPickerDef TfrmDataVis::Widgets{
    "DWGORSELREH", {{"KOD", "#-6646"}, {"GORSELADI", "#-6552"}}, "#-6647", "DATATIPI = 0"};
const TPickerDef TfrmDataVis::Drafts{
    "DWGORSELREH", {{"KOD", "#-7321"}, {"GORSELADI", "#-7322"}}, "#-7320", "DATATIPI = 1"};

TfrmDataVis::TfrmDataVis(const QString& formName, TControlTexts controls)
    : TVisualsWindow("frmDataVis", {.tag = -7188, .width = 820, .height = 600}), fFormName(formName),
      fDegerList(std::move(controls))
{
    Position = poMainFormCenter;
    for (TXQuery* query : {&*Query, &*QryKisit}) {
        query->MasterFields.SetText("INCKEYNO");
        query->RightChecking = false;  // the rights are not those of the calling form's program
        query->AfterOpenOpr = aoInsert;
        query->AfterInsertOpr = aiInsert;
        query->AfterUpdateOpr = auInsert;
        query->AfterDeleteOpr = adInsert;
    }
    tbGorsel->SetShowCaptions(true);
    tbKisit->SetShowCaptions(true);
    grdMain->SaveLayoutEnable = grdKisit->SaveLayoutEnable = false;
}

void TfrmDataVis::FormCreate(TComponent* sender)
{
    TVisualsWindow::FormCreate(sender);
    rbGorselTip->Items.AddStrings({KindText(fdvGorsel), KindText(fdvRaporTasklak)});
    rbGorselTip->SetColumns(2);
    rbGorselTip->ShowItemIndex(fdvGorsel);
    edtGorselAdi->SetEnabled(false);
    // The positive title number, as text, is also the field name of the column, and ListVisuals
    // finds the columns by it.
    for (const auto& [title, width] : {std::pair{-6105, 90}, {-783, 70}, {-6646, 150}, {-6552, 320}, {-7315, 130}})
        grdMain->View().AddCol(
            {.Field = QString::number(-title), .Caption = GetModuleMessageText(title), .Width = width});
    grdMain->OnCellClick = Method(this, &TfrmDataVis::grdMainCellClick);
    grdMain->OnFocusedChanged = Method(this, &TfrmDataVis::grdMainAfterNavigate);
    SetupRestrictions();
    EnableByRights();
    ApplyVisualKind();

    Query->TableName = "FORMGORSEL";
    Query->DefDBValExceptions = "ISLETME_KODU;SUBE_KODU";
    Query->SQL.SetText(Sql("SELECT * FROM FORMGORSEL WHERE FORMNAME = %1", fFormName));
    Query->BeforePost = Method(this, &TfrmDataVis::QueryBeforePost);
    dsQuery->SetDataSet(Query);
    Query->Open();
    SetupBranchPanel();
    // Opening already starts a new row (aoInsert), at a time when the branch panel is not set up.
    // The handler is therefore connected only now and called once by hand for that first row.
    Query->AfterInsert = Method(this, &TfrmDataVis::QueryAfterInsert);
    dsQuery->OnDataChange = Method(this, &TfrmDataVis::dsQueryDataChange);
    QueryAfterInsert(*Query);
    ListVisuals();
    pgMain->SetActivePage(tsGorsel);
    FocusLater(edtGorsel);
}

void TfrmDataVis::BeforeDestruction()
{
    dsQuery->OnDataChange = dsKisit->OnDataChange = {};  // the fields go before the datasets
    TVisualsWindow::BeforeDestruction();
}

void TfrmDataVis::SetupBranchPanel()
{
    const TG_VClass& company = NeededSession().Company();
    // The panel needs the unit and branch of the session before its pickers are set up. AfterOpen
    // is called by hand because Query is open by now.
    SubeIsl->Merkezmi = company.MerkezMi;
    SubeIsl->Holdingmi = company.IsletmeKodu == 0;
    SubeIsl->Isletme_Kodu = company.IsletmeKodu;
    SubeIsl->Sube_Kodu = NeededSession().Branch();
    SubeIsl->SetFields(dsQuery, "ISLETME_KODU", "SUBE_KODU");
    SubeIsl->IsletmeRehberiAyarla();
    SubeIsl->SubeRehberiAyarla();
    SubeIsl->AfterOpen(*Query);
}

void TfrmDataVis::EnableByRights()
{
    const auto may = [](TProgramOperation operation) { return bool(CheckDateLockForDate(VisualsProgram, operation)); };
    for (TToolButton* button : {&*btnNew, &*btnKisitNew})
        button->SetEnabled(may(poRecord));
    for (TToolButton* button : {&*btnDel, &*btnKisitDel})
        button->SetEnabled(may(poDelete));
    // Saving serves new and changed rows, so either right enables it; QueryBeforePost then checks
    // the one that applies.
    for (TToolButton* button : {&*btnPost, &*btnKisitSave})
        button->SetEnabled(may(poRecord) || may(poChange));
}

void TfrmDataVis::CheckRight(TProgramOperation operation)
{
    if (const Verdict right = CheckDateLockForDate(VisualsProgram, operation); !right)
        RaiseWarning(right.reason);
}

// Abort throws, so the callers need no return after it and a Post under way stores nothing. The
// focus is requested before that.
void TfrmDataVis::Refuse(TWinControl* field)
{
    FocusLater(field);
    Abort();
}

void TfrmDataVis::ApplyVisualKind()
{
    const bool widget = Kind() == fdvGorsel;
    SubeIsl->SetEnabled(widget);
    if (widget && Query->Active())
        SubeIsl->AfterDataChange(*Query);  // closes again what this user may not choose
    // These parts are found by name and cast without a check, so the names must stay in step with
    // those in the window.
    static_cast<TRehberBtn*>(FindComponent("RehberBtn1"))->Lookup(widget ? Widgets : Drafts);
    auto* codeLabel = static_cast<TKorLabel*>(FindComponent("edtGorsel_L"));
    codeLabel->SetKorFormLinkEnabled(widget);
    codeLabel->KorFormLink() = {.ModulNo = 22,
        .ProgramNo = 72,
        .Controls = {{.CtrlName = "KorGorselKodu", .RefCtrlName = TRef<TWinControl>(edtGorsel)}}};
    codeLabel->SetCaption(widget ? Msg(-6646, "Code of the visual") : Msg(-7321, "Number of the draft"));
    static_cast<TLabel*>(FindComponent("cmbSahalar_L"))
        ->SetCaption(widget ? Msg(-7198, "Field of the visual") : Msg(-7319, "Field of the draft"));
}

// A code belongs to one kind.
void TfrmDataVis::rbGorselTipClick(TComponent*)
{
    // Starts a new row, so that a code or an attachment of the other kind is not carried over.
    btnNewClick(this);
    ApplyVisualKind();
}

void TfrmDataVis::ListVisuals()
{
    // Filling the grid can move its focus, which would select a row by accident;
    // grdMainAfterNavigate does nothing while this is set. The old value comes back even when an
    // exception leaves the method.
    const QScopedValueRollback filling(listing, true);
    visuals = AttachedVisuals(fFormName);
    grdMain->Memory().Clear();
    for (int rec = 0; const TAttachedVisual& visual : visuals) {
        const QVariant cells[] = {visual.unit, visual.branch, visual.code, visual.name, KindText(visual.kind)};
        // In the same order as the cells above; both must change together.
        const int titles[] = {6105, 783, 6646, 6552, 7315};
        for (size_t col = 0; col < std::size(cells); col++)
            grdMain->View().SetValue(rec, *grdMain->View().FindCol(QString::number(titles[col])), cells[col]);
        rec++;
    }
    grdMain->ApplyChanges();
}

void TfrmDataVis::Select(const TAttachedVisual& visual)
{
    // An unsaved row is dropped before the search. row is the key of the attachment in FORMGORSEL,
    // id that of the visual itself. If the attachment is gone, the fields stay as they were.
    Query->Cancel();
    if (!Query->FindKey({QString::number(visual.row)}))
        return;
    current = visual;
    edtGorsel->Tag = visual.id;
    edtGorsel->SetText(visual.code);
    edtGorselAdi->SetText(visual.name);
    rbGorselTip->ShowItemIndex(visual.kind);
    ApplyVisualKind();
    tsKisit->SetTabVisible(true);
}

void TfrmDataVis::grdMainAfterNavigate(TComponent*)
{
    // Reacts only while the user is in the grid; the record number is used directly as index into
    // visuals.
    if (!listing && ActiveControl() == &*grdMain && grdMain->FocusedRecord() >= 0)
        Select(visuals.at(size_t(grdMain->FocusedRecord())));
}

void TfrmDataVis::edtGorselExit(TComponent*)
{
    const QString code = edtGorsel->Text().trimmed();
    if (code.isEmpty())
        return current ? btnNewClick(this) : void();
    // The same code again must not reload the row, as this would discard other changes not yet
    // saved.
    if (current && current->code == code)
        return;
    TXQuery found;
    if (!found.RecSQL(
            Sql("SELECT GORSELID, GORSELADI FROM DWGORSELREH WHERE KOD = %1 AND DATATIPI = %2", code, int(Kind())))) {
        // With the Tag at 0 QueryBeforePost refuses the row, even if the unknown code stays in the
        // field.
        edtGorsel->Tag = 0;
        return FocusLater(edtGorsel);
    }
    const int id = found.Fields(0).AsInteger();
    // A visual that is already attached is selected instead of being attached twice. The kind is
    // compared too, since an id is looked up within its kind.
    for (const TAttachedVisual& visual : visuals)
        if (visual.id == id && visual.kind == Kind())
            return Select(visual);
    // Query still stands on another attachment, and saving would overwrite that one. The fields
    // are filled only after this call, because QueryAfterInsert empties them.
    if (current)
        btnNewClick(this);
    edtGorsel->Tag = id;
    edtGorsel->SetText(code);
    edtGorselAdi->SetText(found.Fields(1).AsString());
}

// Restrictions refer to a stored attachment, so their page stays hidden until Select has found
// one.
void TfrmDataVis::QueryAfterInsert(TXKorSet&)
{
    SubeIsl->AfterInsert(*Query);
    current.reset();
    edtGorsel->Tag = 0;
    edtGorsel->SetText({});
    edtGorselAdi->SetText({});
    tsKisit->SetTabVisible(false);
}

void TfrmDataVis::dsQueryDataChange(TComponent*, TField* field)
{
    // No field means that the whole record changed. Otherwise only a new branch matters to the
    // panel.
    if (Query->Active() && (!field || field->FieldName().compare("SUBE_KODU", Qt::CaseInsensitive) == 0))
        SubeIsl->AfterDataChange(*Query);
}

// A data set of all business units fits everywhere, one of all branches in its unit.
bool TfrmDataVis::VisualBranchMatches()
{
    if (Kind() != fdvGorsel)
        return true;
    return TXQuery().RecSQL(
        Sql("SELECT G.INCKEYNO FROM DWGORSEL G INNER JOIN DWVERISETI V ON G.VERISETIID = V.INCKEYNO"
            " WHERE G.INCKEYNO = %1 AND (V.ISLETME_KODU = -1 OR V.ISLETME_KODU = %2 AND V.SUBE_KODU IN (-1, %3))",
            int(edtGorsel->Tag), Query->FieldByName("ISLETME_KODU").AsInteger(),
            Query->FieldByName("SUBE_KODU").AsInteger()));
}

void TfrmDataVis::QueryBeforePost(TXKorSet&)
{
    // The checks run inside Post and leave by an exception, so a refused row is not stored and
    // btnPostClick does not go on to renew the list.
    if (!edtGorsel->Tag)
        Refuse(edtGorsel);
    CheckRight(Query->State() == dsInsert ? poRecord : poChange);
    if (!VisualBranchMatches()) {
        ShowMessageDialog(Msg(-7212, "The data set of the visual belongs to another"), mkError);
        Refuse(edtGorsel);
    }
    Query->FieldByName("DATATIP").Set(int(Kind()));
    Query->FieldByName("GORSELID").Set(int(edtGorsel->Tag));
    Query->FieldByName("FORMNAME").Set(fFormName);
    if (const auto fault = SubeIsl->BeforePost(*Query); fault != TSubeIsletme::Valid)
        Refuse(fault == TSubeIsletme::UnitInvalid ? SubeIsl->IsletmeKodu : SubeIsl->SubeKodu);
}

void TfrmDataVis::btnNewClick(TComponent*)
{
    // Cancel drops unsaved input first; Insert then leads to QueryAfterInsert, which empties the
    // fields.
    Query->Cancel();
    Query->Insert();
}

void TfrmDataVis::btnDelClick(TComponent*)
{
    if (!current)
        return;
    CheckRight(poDelete);
    if (ShowMessageDialog(Msg(29023, "Remove the visual and its restrictions from this form?"), mkYesNoLoss) != mrYes)
        return;
    TKorvanBaseDbConnection& connection = Query->DataBase();
    // Both deletes take effect together, the restrictions before the row they refer to. As they
    // bypass Query, it is closed and opened again afterwards.
    db::Transaction removal(connection);
    connection.run("DELETE FROM FORMGORSELKISIT WHERE FORMGORSELID = $1", {std::to_string(current->row)});
    connection.run("DELETE FROM FORMGORSEL WHERE INCKEYNO = $1", {std::to_string(current->row)});
    removal.commit();
    ForgetParamQueries();
    Query->Close();
    Query->Open();
    btnNewClick(this);
    ListVisuals();
}

void TfrmDataVis::btnPostClick(TComponent*)
{
    // A shortcut can trigger the button while the focus is still in the field. Its exit has not
    // run then, and the Tag would belong to the code before.
    if (ActiveControl() == &*edtGorsel)
        edtGorselExit(this);
    // In the states below dsEdit there is no changed row to store.
    if (Query->State() < dsEdit)
        return;
    Query->Post();
    ForgetParamQueries();
    ListVisuals();
}

void TfrmDataVis::GolgeEditEnter(TComponent*)
{
    // Requested before the save, since that may leave by an exception.
    FocusLater(edtGorsel);
    btnPostClick(this);
}
