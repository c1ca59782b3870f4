/*
 * Adds one row to a code table while the existing rows stay in view. The grid reads the table
 * through its own statement, while Grup_Query holds just the new row, already in insert with the
 * code filled in. Entering golge_text posts that row, and the handler before the post adds company
 * and branch.
 */
#include "module/invoice/setup/delivery/group_input.h"
#include "module/core/session/session.h"

TGrInput_Form::TGrInput_Form(TComponent* owner, const TCaptions& captions, const QString& table, const QString& code)
    : TKorForm(owner, "GrInput_Form", {.width = 520, .height = 340, .catalogue = 1})
{
    SetCaption(captions.form);
    for (const auto& [field, caption] : {std::pair(grup_kod.get(), captions.code), {grup_isim.get(), captions.name}}) {
        static_cast<TControl*>(FindComponent(LabelNameOf(field->Name())))->SetCaption(caption);
        Grup_Grid->AddColumn(caption, field == grup_kod ? 140 : 310);
    }
    Grup_Grid->StrColumns(0).DataField = "GRUP_KOD";
    Grup_Grid->StrColumns(1).DataField = "GRUP_ISIM";
    Grup_Grid->CustomColumnsEnabled = false;
    Grup_Grid->TabStop = false;

    const QString all = "SELECT * FROM " + table;
    Grup_Grid->SQL.SetText(all);
    Grup_Grid->SetActive(true);
    Grup_DS->SetDataSet(Grup_Query);
    Grup_Query->TableName = table;
    Grup_Query->BeforePost = Method(this, &TGrInput_Form::Grup_QueryBeforePost);
    // The condition matches no row: the query learns the columns of the table and opens empty,
    // ready for the insert.
    Grup_Query->RecSQL(all + " WHERE 1=2");
    Grup_Query->Insert();
    Grup_Query->FieldByName("GRUP_KOD").Set(code);
    SetActiveControl(grup_isim);
}

void TGrInput_Form::Grup_QueryBeforePost(TXKorSet& set)
{
    // Not every code table has these columns. FindField gives null for a missing one, which is
    // then skipped.
    if (TField* unit = set.FindField("ISLETME_KODU"))
        unit->Set(NeededSession().Company().IsletmeKodu);
    if (TField* branch = set.FindField("SUBE_KODU"))
        branch->Set(NeededSession().Branch());
}

void TGrInput_Form::golge_textEnter(TComponent*)
{
    FocusLater(grup_isim);  // should the row be refused
    Grup_Query->Post();
    // Reached only when the post succeeded; otherwise the dialog stays open for another try.
    ModalResult = mrOk;
}
