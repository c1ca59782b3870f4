/*
 * Lets a user define extra columns for one grid and refuses those that its query cannot run. The
 * constructor sets up the fixed controls, and FormCreate connects the list and the record to the
 * same rows of GRIDCUSTOMCOLUMN and opens them. Entering the field after the expression posts the
 * record. The handler before the post checks the input, fills in which grid the column belongs to
 * and tries the whole query; any refusal aborts the post.
 */
#include "module/ui/grids/custom_column_form.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/ui/definitions/typed_record.h"
#include "module/ui/framework/form_record.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

void TGridColumnExtManager::ShowWizard(const QString& sql, const TWinControl& grid)
{
    // The form is modal and is freed here, so the grid it refers to only has to live until this
    // call returns.
    auto* form = TForm::New<TGridCustomColWizard>(sql, grid);
    form->ShowModal();
    form->Free();
}

TGridCustomColWizard::TGridCustomColWizard(const QString& q, const TWinControl& g)
    : TKorForm(nullptr, "GridCustomColWizard", {.tag = -7132, .width = 731, .height = 641}), gridQuery(q),
      controlName(TGridColumnExtManager::CreateGridUniqName(g)), grid(g)
{
    CanDoSaveFormLayout = false;
    Position = poMainFormCenter;
    MemoGridQuery->SetText(gridQuery);
    MemoGridQuery->SetReadOnly(true);
    MemoGridQuery->TabStop = false;
    memoTemplate->SetText(GetModuleMessageText(-7135) + "\nSELECT CUSTOMFIELD FROM TABLENAME WHERE TABLENAME.FIELD = "
        + GetModuleMessageText(-7131).remove(' ') + ".FIELD");
    memoTemplate->SetEnabled(false);
    cbNds->SetStyle(csDropDownList);
    // Items and Values are filled in step, so the position of a caption is also that of its
    // number. The loop relies on the kinds being consecutive from ndstNone to ndstDovFiyat.
    for (int kind = ndstNone; kind <= ndstDovFiyat; kind++) {
        cbNds->Items.Add(NumberKindCaption(TNDSType(kind)));
        cbNds->Values.Add(QString::number(kind));
    }
    // This list shows column definitions itself and takes neither custom columns nor a saved
    // layout.
    XgGridCustomCol->CustomColumnsEnabled = XgGridCustomCol->SaveLayoutEnable = false;
    XgGridCustomCol->StrColumns = {{.Title = "#-6105", .DataField = "ISLETME_KODU", .Width = 60},
        {.Title = "#-783", .DataField = "SUBE_KODU", .Width = 60},
        {.Title = "#-6757", .DataField = "FIELDNAME", .Width = 140},
        {.Title = "#-7133", .DataField = "COLUMNCAPTION", .Width = 220},
        {.Title = "#-2151", .DataField = "NDS_DESC", .Width = 130},
        {.Title = "#-7134", .DataField = "COLUMNWIDTH", .Width = 130}};
}

void TGridCustomColWizard::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    // One condition serves the list and the record set, so both show the columns of the same grid.
    const QString where = " FROM GRIDCUSTOMCOLUMN WHERE " + TGridColumnExtManager::OfGrid(grid);
    // Builds a CASE that turns the stored number into its caption within the database. Kinds
    // before ndstMiktar have no branch and come out as empty text.
    QString kinds = "CASE NDS";
    for (int kind = ndstMiktar; kind <= ndstDovFiyat; kind++)
        kinds += QString(" WHEN %1 THEN %2").arg(kind).arg(QuotedSQLStr(NumberKindCaption(TNDSType(kind))));
    XgGridCustomCol->SQL.SetText("SELECT INCKEYNO, ISLETME_KODU, SUBE_KODU, FIELDNAME, COLUMNCAPTION, COLUMNWIDTH, "
        + kinds + " ELSE '' END NDS_DESC" + where + " ORDER BY INCKEYNO");
    XgGridCustomCol->SetSourceQuery(XqGridCustomCol);
    XgGridCustomCol->SetActive(true);

    // Options and handlers are set before Open, so that the opening and an insert that follows it
    // already find them.
    TXQuery& q = *XqGridCustomCol;
    q.TableName = "GRIDCUSTOMCOLUMN";
    q.MasterFields.SetText("INCKEYNO");
    q.DefDBValExceptions = "SUBE_KODU;ISLETME_KODU";  // a column may serve every branch
    q.SQL.SetText("SELECT *" + where);
    q.RightChecking = false;  // who may open this form may write here
    q.AfterOpenOpr = aoInsert;
    q.AfterInsertOpr = aiInsert;
    q.AfterUpdateOpr = auNext;
    q.AfterDeleteOpr = adInsert;
    q.AfterInsert = Method(this, &TGridCustomColWizard::XqGridCustomColAfterInsert);
    q.BeforePost = Method(this, &TGridCustomColWizard::XqGridCustomColBeforePost);
    dsGridCustomCol->SetDataSet(XqGridCustomCol);
    dsGridCustomCol->OnStateChange = Method(this, &TGridCustomColWizard::dsGridCustomColStateChange);
    EnableDbNavigationMenu();
    new TTypedRecord(*this, *XqGridCustomCol);
    const TG_VClass& company = NeededSession().Company();
    SubeIsl->SetFields(dsGridCustomCol, "ISLETME_KODU", "SUBE_KODU");
    SubeIsl->SubeHaricLbl->SetVisible(false);
    // A company code of 0 marks the holding.
    SubeIsl->Holdingmi = !company.IsletmeKodu;
    SubeIsl->Merkezmi = company.MerkezMi;
    SubeIsl->Isletme_Kodu = company.IsletmeKodu;
    SubeIsl->Sube_Kodu = NeededSession().Branch();
    q.Open();
    // The branch panel needs the open record set, so these calls come after Open.
    SubeIsl->AfterOpen(q);
    SubeIsl->IsletmeRehberiAyarla();
    SubeIsl->SubeRehberiAyarla();
    Record.SetDS(dsGridCustomCol);
}

void TGridCustomColWizard::dsGridCustomColStateChange(TComponent*) { Record.KorButonSet(); }

void TGridCustomColWizard::XqGridCustomColAfterInsert(TXKorSet& set)
{
    // A new record starts with a width that passes the check before posting.
    set.FieldByName("COLUMNWIDTH").Set(50);
    set.FieldByName("NDS").Set(0);
    SubeIsl->AfterInsert(set);
}

void TGridCustomColWizard::GolgeTextEnter(TComponent*)
{
    // When the record is refused, Post leaves by an exception and the focus stays where the check
    // put it. Only a saved record moves on to the caption, ready for the next column.
    XqGridCustomCol->Post();
    edCaption->SetFocus();
}

void TGridCustomColWizard::XqGridCustomColBeforePost(TXKorSet& set)
{
    // Puts the cursor in the field at fault and ends the post. The checks run from top to bottom,
    // so the user is led to the first fault only.
    const auto need = [](bool filled, TWinControl* field) {
        if (!filled) {
            field->SetFocus();
            Abort();
        }
    };
    // Read once, for the check and for the trial below. A width of 0 or less is refused.
    const int width = set.FieldByName("COLUMNWIDTH").AsInteger();
    need(!set.FieldByName("COLUMNCAPTION").AsString().trimmed().isEmpty(), edCaption);
    need(!set.FieldByName("FIELDNAME").AsString().trimmed().isEmpty(), edFieldName);
    need(width >= 1, edWitdh);
    const auto fault = SubeIsl->BeforePost(set);
    need(fault != TSubeIsletme::UnitInvalid, SubeIsl->IsletmeKodu);
    need(fault != TSubeIsletme::BranchInvalid, SubeIsl->SubeKodu);
    // A grid whose form is no TBasisKorForm gets -1 for both numbers.
    const auto* form = dynamic_cast<const TBasisKorForm*>(grid.Form());
    set.FieldByName("MODUL_NO").Set(form ? form->KorMdlNo : -1);
    set.FieldByName("PROGRAM_NO").Set(form ? form->KorPrgNo : -1);
    // By this name the manager finds the column again when the grid is next filled.
    set.FieldByName("CONTROLNAME").Set(controlName);

    // The list is tried with all its columns, this one as it stands here.
    TGridColumnExtManager columns(grid);
    columns.FillGridExtColumns();
    // The trial uses the values on the form, since the table still holds the old ones. A new
    // record has no number yet and takes -1.
    const TGridColumnExt now{.Inckeyno = set.State() == dsInsert ? -1 : set.FieldByName("INCKEYNO").AsInteger(),
        .Caption = set.FieldByName("COLUMNCAPTION").AsString(),
        .FieldName = set.FieldByName("FIELDNAME").AsString(),
        .ColumnQuery = set.FieldByName("COLUMNQUERY").AsString(),
        .ColWidth = width};
    auto& list = columns.GridColumnExtList;
    // An edited column takes the place of its saved form, so that its name does not appear twice
    // in the query. With saved numbers 4 and 7, editing 7 leaves two columns and a new one makes
    // three. A column of another branch was not loaded and is appended too.
    const auto saved = std::find_if(
        list.begin(), list.end(), [&](const TGridColumnExt& one) { return one.Inckeyno == now.Inckeyno; });
    if (saved != list.end())
        *saved = now;
    else
        list.push_back(now);
    const auto tell = [](const QString& statement) {
        ShowMessageDialog(GetModuleMessageText(-7151) + "\n\n" + statement, mkNotice);
    };
    // The statement is shown through tell before it runs. An empty reason means that the query
    // ran; otherwise the reason is shown and Abort keeps the record from being saved.
    if (const QString reason = columns.Refusal(gridQuery, tell); !reason.isEmpty()) {
        ShowMessageDialog(reason, mkError);
        Abort();
    }
}
