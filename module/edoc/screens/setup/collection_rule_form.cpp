/*
 * Edits numbered rules that choose invoices by a condition built in a restriction frame. Check
 * stores the condition twice: as SQL text in LINKKURAL, and in the frame's own form in
 * LINKKURALKISIT, from which ShowRecord fills the frame again. The frame is not bound to a field,
 * so a change in it has to put the record into edit state by hand.
 */
#include "module/edoc/screens/setup/collection_rule_form.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/collection_links.h"
#include "module/edoc/engine/records/rows.h"
#include "module/ui/pickers/column_values.h"
#include "platform/base/errors.h"

const TPickerDef TFrmTahsilatLinkKural::Rules{
    "TAHSILATLINKKURAL", {{"KURALNO", "#5855"}, {"ACIKLAMA", "#731"}, {"LINKKURAL", "#5856"}}, "#5857"};

TFrmTahsilatLinkKural::TFrmTahsilatLinkKural(TComponent* owner)
    : TTanimFrm(owner, "FrmTahsilatLinkKural", {.width = 960, .height = 600, .border = bsDialog, .catalogue = 1},
        "TAHSILATLINKKURAL", {"KURALNO"})
{
    SetVisible(false);  // shown modally
    SetCaption("e-Tahsilat Linki Ekleme Kuralı");
    edtKuralNo->TypeOfField = taInteger;
    vKisit->SetShowOrderTab(false);
}

static QString NextRule()
{
    // An empty table gives 1, and rules 3 and 7 give 8; gaps are not filled.
    return edoc::Read("select coalesce(max(kuralno), 0) + 1 no from tahsilatlinkkural").Text("no");
}

void TFrmTahsilatLinkKural::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    vKisit->SetTabOrder(1);
    pnlAciklama->SetTabOrder(2);
    static_cast<TControl*>(FindComponent("SonEdt"))->SetParent(pnlAciklama);  // the description is the last field
    TXQuery invoices;
    // The condition 1=2 is never true, so no invoice is read; only the columns are wanted.
    invoices.RecSQL("SELECT SUBE_KODU,FTIRSIP,FATIRS_NO,TARIH,CARI_KODU,ACIKLAMA,TIPI,ONAYTIPI,UPDATE_KODU,EXPORTTYPE,"
                    "YEDEK,GIB_FATIRS_NO,EBELGE,CARI_KOD2,CARI_ISIM,FATURALASMAYACAK FROM FATREHBER WHERE 1=2");
    // The entries follow the columns of the select by position, so CARI_ISIM stands fifteenth in
    // both. A column added there needs an entry at the same place here.
    vKisit->Activate(&invoices,
        {"SUBE_KODU=" + Msg(3173, "Branch"), "", "FATIRS_NO=" + Msg(1802, "Document number"),
            "TARIH=" + Msg(503, "Date"), "CARI_KODU=" + Msg(943, "Customer code"),
            "ACIKLAMA=" + Msg(731, "Description"), "TIPI=" + Msg(530, "Type"), "", "", "", "", "", "", "",
            "CARI_ISIM=" + Msg(1122, "Customer name"), ""},
        "FATUIRS");
    vKisit->OnNeedGuide = Method(this, &TFrmTahsilatLinkKural::vKisitNeedGuide);
    vKisit->OnChangeData = Method(this, &TFrmTahsilatLinkKural::vKisitChangeData);
    Columns({{5855, "KURALNO", 100}, {731, "ACIKLAMA", 300}, {5856, "LINKKURAL", 460}});
    Open("select * from TAHSILATLINKKURAL", "KURALNO");
    // The number is one above the highest, so the form opens on a new rule and not on a stored
    // one.
    FindOrBegin({{"KURALNO", NextRule()}});
}

void TFrmTahsilatLinkKural::ShowRecord()
{
    edtKuralNo->SetText(Tanim->FieldByName("KURALNO").AsString());
    vKisit->SetFullData(Tanim->FieldByName("LINKKURALKISIT").AsString());
}

void TFrmTahsilatLinkKural::edtKuralNoExit(TComponent*)
{
    // toInt gives 0 for an empty text or one with letters, so neither of them starts a search.
    if (const QString number = edtKuralNo->Text().trimmed(); number.toInt() > 0)
        FindOrBegin({{"KURALNO", number}});
}

void TFrmTahsilatLinkKural::vKisitNeedGuide(
    TComponent*, const QString& name, const QString& description, TFieldType, QString& value)
{
    // The values come from the table whose columns the frame offers, and the choice goes back
    // through value.
    PickColumnValue("FATREHBER", name, description, value);
}

void TFrmTahsilatLinkKural::vKisitChangeData(TComponent*) { Tanim->Edit(); }  // so that it can be saved

void TFrmTahsilatLinkKural::Check()
{
    const QString condition = vKisit->SQLTxt().trimmed();
    // The test comes before both writes, so Abort leaves the two fields as they were and they do
    // not drift apart.
    if (!IsCollectionRule(condition)) {
        ShowMessageDialog(Msg(31730, "Say which invoices get the link"), mkNotice);
        FocusLater(vKisit->ncGrid);
        Abort();
    }
    Tanim->FieldByName("LINKKURAL").Set(condition);
    Tanim->FieldByName("LINKKURALKISIT").Set(vKisit->FullData());
}
