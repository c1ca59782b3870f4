/*
 * Maintains the carrier templates in EIRSABLON, each kept under its TEMPLATEID. Leaving the key
 * field finds the record of that name or begins a new one, ShowRecord puts the key of the current
 * record back into the field, and Check turns back a record without a name.
 */
#include "module/edoc/screens/carrier/template_form.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"

static const TPrograms templateProgram(
    305, {{1, 135, "Kayit_Mi", "EIrsaliyeEkBilgiSablonlari__1__135", 4951, OpenProgram<TEIrsEkBilgiSablonForm>}});

TEIrsEkBilgiSablonForm::TEIrsEkBilgiSablonForm(TComponent* owner)
    : TSubeliTanimFrm(
        owner, "EIrsEkBilgiSablonForm", {.tag = 4951, .width = 1280, .height = 660}, "EIRSABLON", {"TEMPLATEID"})
{}

void TEIrsEkBilgiSablonForm::FormCreate(TComponent* sender)
{
    TSubeliTanimFrm::FormCreate(sender);
    Columns({{31701, "TEMPLATEID", 180}, {509, "ACIKLAMA", 220}, {2386, "LICENSEPLATEID", 130},
        {1108, "CARRIERVKN", 130}, {30107, "CARRIERNAME", 300}});
    Open("select * from EIRSABLON", "TEMPLATEID");
    UseBranches(*SubeIsl);
    SubeIsl->SubeHaricLbl->SetVisible(false);
}

void TEIrsEkBilgiSablonForm::ShowRecord()
{
    // The key field has no data source, unlike Aciklama, so it has to be filled by hand.
    TEMPLATEID->SetText(Tanim->FieldByName("TEMPLATEID").AsString());
    TSubeliTanimFrm::ShowRecord();
}

void TEIrsEkBilgiSablonForm::TEMPLATEIDExit(TComponent*)
{
    // A blank name leaves the current record alone.
    if (const QString name = TEMPLATEID->Text().trimmed(); !name.isEmpty())
        FindOrBegin({{"TEMPLATEID", name}});
}

void TEIrsEkBilgiSablonForm::Check()
{
    if (Tanim->FieldByName("TEMPLATEID").AsString().trimmed().isEmpty()) {
        // The focus is requested first because Abort() leaves the method, and the base class's
        // check is then not reached.
        FocusLater(TEMPLATEID);
        Abort();
    }
    TSubeliTanimFrm::Check();
}
