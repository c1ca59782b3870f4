/*
 * Runs the dialog that edits the lock of the record shown by a form. ShowLockSettings builds an
 * engine from the program's numbers and the record's key, and the dialog fills its controls from
 * it. OK writes the two choices back and has the engine lock or unlock, but only if it reports a
 * change. The engine's callback then lets the form refresh its lock button.
 */
#include "module/ui/tools/lock_settings.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/data/writing/record_locks.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/ui/controls/list.h"

GRID_FIELDS(TYetkiliKullanici, GRID_FIELD(SECIM, .msg = -6140, .width = 50, .editable = true),
    GRID_FIELD(KULLANICI_NO, .msg = -9543, .width = 70), GRID_FIELD(KULLANICI_ISIM, .msg = -1318, .width = 110),
    GRID_FIELD(ISIM_SOYAD, .msg = -1538, .width = 200), GRID_FIELD(GRUP_ISIM, .msg = -1536, .width = 120),
    GRID_FIELD(YetkiVerenKullanici, .msg = -6413, .width = 110), GRID_FIELD(YetkiTarihi, .msg = -6414, .width = 100))

namespace {
class TFrmBelgeKilitlemeAyarlari : public TKorForm {
public:
    TFrmBelgeKilitlemeAyarlari(TBelgeKilitlemeAyarlarEngine& shown)
        : TKorForm(
            nullptr, "FrmBelgeKilitlemeAyarlari", {.tag = -6415, .width = 860, .height = 480, .border = bsDialog}),
          engine(shown)
    {
        Position = poMainFormCenter;
        rgKilitDurumu->SetColumns(2);
        // The index of an item is cast to TBelgeKilitDurumu and back, so the order here must
        // follow that enum. The same holds for the operations below and TBelgeKilitlenecekIslem.
        for (const int item : {-6417, -6418, -6419, -7273})
            rgKilitDurumu->Items.Add(GetModuleMessageText(item));
        rgKilitlenecekIslemler->SetColumns(3);
        for (const int item : {-6434, -7101, -1636})
            rgKilitlenecekIslemler->Items.Add(GetModuleMessageText(item));
        // A lock set by the system can be looked at but not changed: no state is marked, and both
        // groups and OK are disabled.
        const bool own = engine.KilitDurumu != bkdSystem;
        rgKilitDurumu->ShowItemIndex(own ? engine.KilitDurumu : -1);
        rgKilitlenecekIslemler->ShowItemIndex(engine.KilitlenecekIslem);
        rgKilitDurumu->SetEnabled(own);
        rgKilitlenecekIslemler->SetEnabled(own);
        btnOk->SetEnabled(own);
        btnOk->Default = true;
        btnIptal->Cancel = true;
        btnIptal->ModalResult = mrCancel;
        new TTypedFields(*this);
        grdKullanici->SaveLayoutEnable = false;
        // The grid works on the engine's own list, so ticks are already there when OK is clicked
        // and btnOkClick copies only the two groups.
        grdKullanici->BindToList(engine.KullaniciListesi);
        grdKullanici->OnEditing = Method(this, &TFrmBelgeKilitlemeAyarlari::Editing);
        rgKilitDurumu->OnClick = Method(this, &TFrmBelgeKilitlemeAyarlari::rgKilitDurumuClick);
        // The click handler has not run yet, so the first state is set here. The users matter only
        // when the record stays open to selected ones.
        grdKullanici->SetEnabled(engine.KilitDurumu == bkdSeciliKullanicilaraAcik);
    }
    bool NeedsFormNavigator() const override { return false; }
private:
    void rgKilitDurumuClick(TComponent*)
    {
        grdKullanici->SetEnabled(rgKilitDurumu->ItemIndex() == bkdSeciliKullanicilaraAcik);
    }
    void Editing(TComponent*, int rec, TGridCol*, bool& allowed)  // nobody shuts himself out
    {
        // A position without a user behind it gives null and cannot be edited either.
        const auto* user = grdKullanici->GetItem<TYetkiliKullanici>(rec);
        allowed = user && user->KULLANICI_NO != NeededSession().User();
    }
    void btnOkClick(TComponent*)
    {
        // With nothing marked the index is -1, which becomes 0, the first value.
        engine.KilitDurumu = TBelgeKilitDurumu(std::max(rgKilitDurumu->ItemIndex(), 0));
        engine.KilitlenecekIslem = TBelgeKilitlenecekIslem(std::max(rgKilitlenecekIslemler->ItemIndex(), 0));
        // Must follow both assignments, since Edited judges the values that the engine now holds.
        if (engine.Edited())
            engine.LockOrUnLockData();
        ModalResult = mrOk;
    }
    Ctl<TRadioGroup> rgKilitDurumu{this, "rgKilitDurumu", {.msg = -6416}};
    Ctl<TRadioGroup> rgKilitlenecekIslemler{this, "rgKilitlenecekIslemler", {.msg = -7274}};
    Ctl<TKorvanCxGrid> grdKullanici{this, "grdKullanici"};
    Ctl<TKorBitButton> btnOk{this, "btnOk", {.msg = -44, .click = ON(btnOkClick)}};
    Ctl<TKorBitButton> btnIptal{this, "btnIptal", {.msg = -25}};
    TBelgeKilitlemeAyarlarEngine& engine;
};
}

void ShowLockSettings(TBasisKorForm& form)
{
    // Declared before the dialog, which keeps a reference to it, and so destroyed after it.
    TBelgeKilitlemeAyarlarEngine engine({form.KorMdlNo, form.KorPrgNo}, JoinKeyValues(form.GetLogKeyData()));
    engine.OnLockUnlockData = [&](bool) { form.CheckLockBtnEnable(); };
    auto* dialog = TForm::New<TFrmBelgeKilitlemeAyarlari>(engine);
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(dialog, [](TForm* f) { f->Free(); });
    dialog->ShowModal();
}
