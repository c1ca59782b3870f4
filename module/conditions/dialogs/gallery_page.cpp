// Frames whose hosts are other programs, on a page of the developers' gallery.
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/conditions/fields/field_panels.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/gallery/gallery.h"

namespace {
// Puts the user-defined fields, the variant code and the variant restriction on one sheet with a
// sample stock code. The button shows what the three frames return, so their results can be
// checked without a host program.
class TYapilandirmaTS : public TGallerySheet {
public:
    TYapilandirmaTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        Stok->SetText("AYK-001");
        YapKod->SetStokKoduCtrl(Stok);
        YapKod->StokKoduKisitli = true;
        Sahalar->Tables = {.TableName = "TBLSIPAMASSAHAEK", .FieldSuffix = "6"};
    }
    void Loaded() override
    {
        TGallerySheet::Loaded();
        // Without a session or a database name the frames are left as constructed, and nothing
        // below is run.
        if (!CurrentSession() || CurrentSession()->Login().database.empty())
            return;
        YapKod->SetVisible(true);  // also in a company that has no variants
        YapKod->Refresh();
        Sahalar->DrawUserDefinedFields();
        // The height is taken after the fields are drawn, since they make up the content that is
        // measured.
        Sahalar->SetHeight(Sahalar->ContentHeight());
        Sahalar->SetUserFieldDefaultValues();
    }
private:
    void GosterClick(TComponent*)
    {
        QStringList shown{YapKod->GetYapKod(), Kisit->YapKodKisit()};
        // One array serves both the message and BeforePost, so the values shown are the ones
        // handed on.
        const TUretCustCtrlItemArray items = Sahalar->GetNewCustCtrlItemsInstance();
        for (const TUretCustCtrlItem& item : items)
            shown += item.CtrlValue;
        Tell(shown.join(" | "));
        Sahalar->BeforePost(items);
    }
    Ctl<TUretKulTanSaha> Sahalar{this, "Sahalar", {.align = alTop}};
    Ctl<TGroupBox> KodGrp{this, "KodGrp", {.msg = -1878}};
    Ctl<TKorEdit> Stok{KodGrp, "Stok", {.label = 500, .max = 35}};
    Ctl<TEsnekYap> YapKod{KodGrp, "YapKod"};
    Ctl<TGroupBox> KisitGrp{this, "KisitGrp", {.msg = -1224}};
    Ctl<TFrYapKodSorgula> Kisit{KisitGrp, "Kisit"};
    Ctl<TButton> Goster{this, "Goster", {.msg = -44, .click = ON(GosterClick)}};
};
const TGalleryPage variantFrames(70, "YapilandirmaTS", -9450, NewSheet<TYapilandirmaTS>);
}
