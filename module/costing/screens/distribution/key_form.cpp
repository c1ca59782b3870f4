/*
 * Edits one distribution key at a time. Code and Desc carry its identity, while its two sets of
 * restrictions live in filter frames that are not bound to the record. ShowRecord loads the stored
 * text into the frames and Check writes it back for saving, so a new restriction field must be
 * handled in both. C_YEDEK1 holds F or S and decides whether the cost restrictions can be used.
 */
#include "module/costing/screens/distribution/key_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"

static const TPrograms keyPrograms(
    510, {{1, 79, "Kayit_Mi", "miMaliyetDagitimAnahtari__1__79", 3390, OpenProgram<TfrmMaliyetDagitimAnahtari>}});

static constexpr const char* kFreeKey = "S";  // for typed amounts

// The headings use the same message numbers as the labels of Code and Desc.
const TPickerDef TfrmMaliyetDagitimAnahtari::Keys{
    "HIZMETMALIYETDAGITIMANAHTAR", {{"KOD", "#3391"}, {"ACIKLAMA", "#731"}}, "#3390"};

TfrmMaliyetDagitimAnahtari::TfrmMaliyetDagitimAnahtari(TComponent* owner)
    : TTanimFrm(owner, "frmMaliyetDagitimAnahtari", {.tag = 3390, .width = 1000, .height = 700, .catalogue = 1},
        "HIZMETMALIYETDAGITIMANAHTAR", {"KOD"})
{
    pnlKisit->SetHeight(336);
    Tanim->AfterOpenOpr = aoInsert;
    Tanim->AfterInsertOpr = aiInsert;
    Tanim->AfterDeleteOpr = adInsert;
    Tanim->AfterUpdateOpr = auNext;
    Tanim->AfterInsert = Method(this, &TfrmMaliyetDagitimAnahtari::AfterInsert);
    pnlKisit->Rare().OnResize = Method(this, &TfrmMaliyetDagitimAnahtari::FormResize);
}

void TfrmMaliyetDagitimAnahtari::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    // Items and Values are paired by position: index 0 stores F and index 1 stores S.
    // rdgDagKaynakClick relies on this order.
    rdgDagKaynak->Items.AddStrings({Msg(685, "Invoice"), Msg(40302, "Typed amount")});
    rdgDagKaynak->Values.AddStrings({"F", kFreeKey});
    rdgDagKaynak->SetColumns(2);
    frmFilterDagitilacakHareketler->OfGoods = true;
    frmFilterDagitilacakMasraflar->LoadComponentValues();
    frmFilterDagitilacakHareketler->LoadComponentValues();
    for (TFrameMaliyetFilter* frame : {frmFilterDagitilacakMasraflar.get(), frmFilterDagitilacakHareketler.get()})
        frame->tbbUstFilterCalistir->SetVisible(false);  // a key lists nothing
    Columns({{3391, "KOD", 150}, {731, "ACIKLAMA", 420}});
    Open("select * from HIZMETMALIYETDAGITIMANAHTAR", "KOD");
}

// The cost box has a width of its own, so it is set again here. A panel of 1000 gives it 500, and
// the goods box fills the rest.
void TfrmMaliyetDagitimAnahtari::FormResize(TComponent*) { gbDagitilacakMasraflar->SetWidth(pnlKisit->Width() / 2); }

void TfrmMaliyetDagitimAnahtari::AfterInsert(TXKorSet& keys) { keys.FieldByName("C_YEDEK1").Set("F"); }

void TfrmMaliyetDagitimAnahtari::ShowRecord()
{
    Code->SetText(Tanim->FieldByName("KOD").AsString());
    // Stored restrictions are read only while browsing a record. During an insert both frames are
    // cleared, so nothing of the key shown before is left in a new one.
    for (const auto& [frame, field] : {std::pair{frmFilterDagitilacakMasraflar.get(), "KAYNAKKISIT"},
             {frmFilterDagitilacakHareketler.get(), "HEDEFKISIT"}})
        if (Tanim->State() == dsBrowse && !Tanim->IsEmpty())
            frame->LoadConfiguration(Tanim->FieldByName(field).AsString());
        else
            frame->Clear();
    // A null source is shown as the first choice, and Check stores the matching F.
    if (Tanim->FieldByName("C_YEDEK1").IsNull())
        rdgDagKaynak->ShowItemIndex(0);
    // The choice may have changed with the record and without a click, so the cost box is brought
    // into step here.
    rdgDagKaynakClick(this);
}

void TfrmMaliyetDagitimAnahtari::rdgDagKaynakClick(TComponent*)
{
    gbDagitilacakMasraflar->SetEnabled(rdgDagKaynak->ItemIndex() != 1);
}

void TfrmMaliyetDagitimAnahtari::CodeExit(TComponent*)
{
    // A blank code leaves the present record alone.
    if (const QString code = Code->Text().trimmed(); !code.isEmpty())
        FindOrBegin({{"KOD", code}});
}

// Restrictions are stored with the key, so whoever goes to them changes it.
void TfrmMaliyetDagitimAnahtari::MarkModified(TComponent*) { Tanim->Edit(); }

void TfrmMaliyetDagitimAnahtari::Check()
{
    if (Tanim->FieldByName("KOD").IsNull())
        SendBack(Code);
    if (Tanim->FieldByName("C_YEDEK1").IsNull())
        Tanim->FieldByName("C_YEDEK1").Set("F");
    Tanim->FieldByName("KAYNAKKISIT").Set(frmFilterDagitilacakMasraflar->Configuration());
    // Goes with LoadConfiguration in ShowRecord: cost text belongs in KAYNAKKISIT and goods text
    // in HEDEFKISIT.
    Tanim->FieldByName("HEDEFKISIT").Set(frmFilterDagitilacakHareketler->Configuration());
}
