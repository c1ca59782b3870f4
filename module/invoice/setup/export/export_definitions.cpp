/*
 * Maintains package types and payment types, each on a form that finds or begins a record when its
 * code edit is left. Check refuses incomplete records before the base form's own check, and a
 * handler before the delete looks for documents that use the code. When the IHRACAT parameter is
 * on, further fields appear and become compulsory. Payment types have a second page of
 * descriptions, which can be opened only for a stored type because its rows refer to that type's
 * INCKEYNO.
 */
#include "module/invoice/setup/export/export_definitions.h"
#include "module/core/messages/catalogue.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/setup/export/trade_codes.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"

static const TPrograms exportDefinitionPrograms(210,
    {{1, 121, "Kayit_Mi", "PaketTanimlari__1__121", 23649, OpenProgram<TfrmPaketTanim>},
        {1, 122, "Kayit_Mi", "OdemeTipleri__1__122", 23651, OpenProgram<TfrmOdemeAcik>}});

static bool IsExportEInvoice() { return GetCachedParamQuery(PRM_EFAT)->IsOn("IHRACAT"); }

// Items shows the whole entry and Values gets the part before the first dash, so "AB-Some-name" is
// stored as "AB". Both lists are filled in the same order, because an index has to mean the same
// entry in each.
static void OfferCodes(TKorComboBox& list, std::span<const char* const> entries)
{
    list.SetStyle(csDropDownList);
    list.DropDownCount = 16;
    for (const QString entry : entries) {
        list.Items.Add(entry);
        list.Values.Add(entry.section('-', 0, 0));
    }
}

// The label is found by its name under the same owner, so this works only for a field that was
// declared with a label.
static void ShowForEInvoices(TWinControl& field)
{
    field.SetVisible(IsExportEInvoice());
    static_cast<TControl*>(field.Owner()->FindComponent(LabelNameOf(field.Name())))->SetVisible(field.Visible());
}

// The code is passed on with its own type: packages are compared as text, payment types as a
// number. The column in the documents has to match that.
static void RequireUnused(const char* table, const char* column, const auto& code)
{
    if (TXQuery().RecSQL(Sql("SELECT 1 FROM %1 WHERE %2 = %3", SqlPiece{table}, SqlPiece{column}, code)))
        RaiseWarning(Msg(23686, "%1 cannot be deleted: documents name it.").arg(code));
}

// --- packages

const TPickerDef TfrmPaketTanim::Packages{
    "PAKETMAS", {{"PAKET_KODU", "#4081"}, {"ACIKLAMA", "#509"}, {"GRUP", "#862"}}, "#4720"};

TfrmPaketTanim::TfrmPaketTanim(TComponent* owner)
    : TSubeliTanimFrm(owner, "frmPaketTanim", {.tag = 23649, .width = 1000, .height = 600}, "PAKETMAS", {"PAKET_KODU"})
{
    OfferCodes(*cmbCins, PackageKinds());
    ShowForEInvoices(*txtMarka);
    ShowForEInvoices(*cmbCins);
    Tanim->BeforeDelete = Method(this, &TfrmPaketTanim::Deleting);
}

void TfrmPaketTanim::FormCreate(TComponent* sender)
{
    TSubeliTanimFrm::FormCreate(sender);
    Columns({{4081, "PAKET_KODU", 110}, {509, "ACIKLAMA", 240}, {862, "GRUP", 100}});
    // Columns appends, so the place of this call decides where the two extra columns stand in the
    // list.
    if (IsExportEInvoice())
        Columns({{4083, "S_YEDEK1", 140}, {4084, "S_YEDEK2", 100}});
    Columns({{4082, "BOS_AGIRLIK", 100}, {4085, "MAX_KG", 110}});
    Open("select * from PAKETMAS", "PAKET_KODU");
    UseBranches(*SubeIsl);
}

void TfrmPaketTanim::ShowRecord()
{
    // The code edit is not bound to the record and must be filled by hand.
    txtKod->SetText(Tanim->FieldByName("PAKET_KODU").AsString());
    TSubeliTanimFrm::ShowRecord();
}

void TfrmPaketTanim::txtKodExit(TComponent*)
{
    // Leaving the edit blank does nothing, so the user can move past it without starting a record.
    if (const QString code = txtKod->Text().trimmed(); !code.isEmpty())
        FindOrBegin({{"PAKET_KODU", code}});
}

void TfrmPaketTanim::Check()
{
    if (Tanim->FieldByName("PAKET_KODU").IsNull())
        Refuse(txtKod, 23658);
    if (IsExportEInvoice() && Tanim->FieldByName("S_YEDEK1").AsString().isEmpty())
        Refuse(txtMarka, 23659);
    // The list accepts no free text, so an index below zero means that nothing was chosen.
    if (IsExportEInvoice() && cmbCins->ItemIndex() < 0)
        Refuse(cmbCins, 23659);
    TSubeliTanimFrm::Check();
}

void TfrmPaketTanim::Deleting(TXKorSet& type)
{
    RequireUnused("TBLCEKILIST", "PAKET_KODU", type.FieldByName("PAKET_KODU").AsString());
}

// --- payment types

const TPickerDef TfrmOdemeAcik::PaymentTypes{"IHRODEMETIP", {{"ODEMETIP", "#4639"}, {"ACIKLAMA", "#509"}}, "#4638"};

TfrmOdemeAcik::TfrmOdemeAcik(TComponent* owner)
    : TSubeliTanimFrm(owner, "frmOdemeAcik", {.tag = 23651, .width = 1000, .height = 560}, "IHRODEMETIP", {"ODEMETIP"})
{
    // The base form puts these parts directly on the form. They move to the first sheet so that
    // the page control can fill the window and the descriptions get a sheet of their own.
    for (TControl* part : std::initializer_list<TControl*>{UstPnl, Liste, AltPnl, YapilanSB})
        part->SetParent(TsOdemeTip);
    OfferCodes(*cmbOdemeKodu, PaymentMeans());
    ShowForEInvoices(*cmbOdemeKodu);
    Tanim->BeforeDelete = Method(this, &TfrmOdemeAcik::Deleting);
    // The handler set by the base form is kept in written, and Deleted calls it at its end. A
    // plain assignment would lose it.
    written = std::exchange(Tanim->AfterDelete, Method(this, &TfrmOdemeAcik::Deleted));
    PgOdeme->OnChanging = Method(this, &TfrmOdemeAcik::PgOdemeChanging);
    PgOdeme->OnChange = Method(this, &TfrmOdemeAcik::LoadDescriptions);

    xqOdemeAciklama->TableName = "IHRODEMEACIK";
    xqOdemeAciklama->MasterFields.Add("INCKEYNO");
    // After opening and after a deletion the set goes into insert, so a blank description is
    // waiting to be typed. DescriptionBeforePost and DeleteDescription both have to reckon with
    // that blank row.
    xqOdemeAciklama->AfterOpenOpr = aoInsert;
    xqOdemeAciklama->AfterDeleteOpr = adInsert;
    xqOdemeAciklama->BeforePost = Method(this, &TfrmOdemeAcik::DescriptionBeforePost);
    dsOdemeAciklama->SetDataSet(xqOdemeAciklama);
}

void TfrmOdemeAcik::FormCreate(TComponent* sender)
{
    TSubeliTanimFrm::FormCreate(sender);
    Columns({{4639, "ODEMETIP", 100}, {509, "ACIKLAMA", 320}, {23654, "C_YEDEK1", 130}});
    if (IsExportEInvoice())
        Columns({{23655, "S_YEDEK1", 190}});
    Open("select * from IHRODEMETIP", "ODEMETIP");
    UseBranches(*SubeIsl);
    xgOdemeAciklama->AddColumn(Msg(23656, "Payment description (TR)"), 440).DataField = "ACIKTR";
    xgOdemeAciklama->AddColumn(Msg(23657, "Payment description (EN)"), 440).DataField = "ACIKEN";
    xgOdemeAciklama->SetSourceQuery(xqOdemeAciklama);
}

void TfrmOdemeAcik::Activate()
{
    // The base runs first, then the record buttons are pointed at the descriptions if their page
    // is in front. LoadDescriptions calls this after a page change for the same reason.
    TSubeliTanimFrm::Activate();
    if (PgOdeme->ActivePage() == TsOdemeAcik)
        Record.SetDS(dsOdemeAciklama);
}

void TfrmOdemeAcik::ShowRecord()
{
    ODEMETIP->SetText(Tanim->FieldByName("ODEMETIP").AsString());
    TSubeliTanimFrm::ShowRecord();
}

// Documents keep the type as a number: 007 is 7, and 0 is none.
void TfrmOdemeAcik::ODEMETIPExit(TComponent*)
{
    if (ODEMETIP->Text().trimmed().isEmpty())
        return;
    const int code = StrToIntNoSeparators(ODEMETIP->Text());
    // The normalised number is written back before the search, so "007" finds the record stored as
    // "7".
    ODEMETIP->SetText(QString::number(code));
    if (code > 0)
        return FindOrBegin({{"ODEMETIP", ODEMETIP->Text()}});
    // Zero and negative numbers are wiped and the cursor returns to the edit, without a message.
    ODEMETIP->SetText({});
    FocusLater(ODEMETIP);
}

void TfrmOdemeAcik::Check()
{
    if (Tanim->FieldByName("ODEMETIP").IsNull())
        Refuse(ODEMETIP, 23658);
    if (IsExportEInvoice() && cmbOdemeKodu->ItemIndex() < 0)
        Refuse(cmbOdemeKodu, 23659);
    TSubeliTanimFrm::Check();
}

void TfrmOdemeAcik::Deleting(TXKorSet& type)
{
    RequireUnused("TBLIHRAKREDATIF", "ODEME_SEKLI", type.FieldByName("ODEMETIP").AsString().toInt());
}

void TfrmOdemeAcik::Deleted(TXKorSet& type)
{
    // ODEMETIP of a description holds the INCKEYNO of its type, not the code: descriptions of type
    // 7 with key 42 carry 42. The statement must run after the deletion, since until then the key
    // is still found. It removes every description without a type, not just those of the type
    // deleted now.
    TXQuery().Execute("DELETE FROM TBLIHRODEMEACIK WHERE ODEMETIP NOT IN (SELECT INCKEYNO FROM TBLIHRODEMETIP)");
    written(type);
}

// --- their descriptions

// Descriptions hang on the key of a stored type.
void TfrmOdemeAcik::PgOdemeChanging(TComponent*, bool& allowed)
{
    // Only the way from the types to the descriptions needs a stored type; going back is not held
    // up.
    if (PgOdeme->ActivePage() != TsOdemeTip)
        return;
    const QString code = Tanim->FieldByName("ODEMETIP").AsString();
    // A type still being entered is posted first, as its key is looked up in the database next. If
    // Check refuses it, the page does not change.
    if (!code.isEmpty() && Tanim->State() >= dsEdit)
        Tanim->Post();
    TXQuery stored;
    // An empty or unknown code finds no row, and the page change is refused.
    allowed = stored.RecSQL(Sql("SELECT INCKEYNO FROM IHRODEMETIP WHERE ODEMETIP = %1", code));
    described = stored.Fields(0).AsInteger();
}

void TfrmOdemeAcik::LoadDescriptions(TComponent*)
{
    if (PgOdeme->ActivePage() == TsOdemeAcik) {
        const QString statement = Sql("SELECT * FROM IHRODEMEACIK WHERE ODEMETIP = %1 ORDER BY INCKEYNO", described);
        // The grid and the edits use two separate queries. Both get the same statement, so that a
        // row picked in the grid can also be found in the edits' query.
        xgOdemeAciklama->SQL.SetText(statement);
        xqOdemeAciklama->RecSQL(statement);
        FocusLater(txtAciklama);
    }
    Activate();
}

void TfrmOdemeAcik::DescriptionBeforePost(TXKorSet& row)
{
    // One language is enough. With both empty the post is abandoned silently, which keeps the
    // waiting blank row out of the table.
    if (row.FieldByName("ACIKTR").AsString().isEmpty() && row.FieldByName("ACIKEN").AsString().isEmpty())
        Abort();
    row.FieldByName("ODEMETIP").Set(described);
}

void TfrmOdemeAcik::SaveDescription(TComponent*)
{
    // The focus is requested first, so the cursor returns to the first text even when the post is
    // abandoned.
    FocusLater(txtAciklama);
    if (xqOdemeAciklama->State() >= dsEdit)
        xqOdemeAciklama->Post();
}

void TfrmOdemeAcik::DeleteDescription(TComponent*)
{
    // In insert the set stands on the blank row, so the row selected in the grid is fetched first,
    // and without a selection nothing is deleted. Outside insert the current row is deleted
    // directly.
    if (xqOdemeAciklama->State() != dsInsert || xgOdemeAciklama->SelectIntoSource())
        xqOdemeAciklama->Delete();
}
