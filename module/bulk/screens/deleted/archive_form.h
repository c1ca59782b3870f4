// Deleted invoices and waybills (1/136): a page for each kind. The user marks one, looks at it or restores it.
#pragma once
#include "module/bulk/engine/transfer/archive.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/marking_grid.h"
#include "platform/ui/controls/container.h"

// Page index, kinds and grids run in step. Whoever adds, removes or reorders one of them has to do
// the same to the other two, or a button acts on a row of another kind.
class TfrmSilinenBelgelerFatura : public TFormChild {
public:
    explicit TfrmSilinenBelgelerFatura(TComponent* owner);
    static TForm* SilinenBelgelerFormOlustur(TComponent& owner);  // null: nothing is archived, and the user knows
    bool NeedsFormNavigator() const override { return false; }
    // A negative index becomes a huge size_t, so at throws instead of reading outside the vector.
    // Kind relies on the same.
    TMarkingGrid& ActiveGrid() const { return *grids.at(size_t(pcgSilinenBelgeProgramlari->ActivePageIndex())); }

    // clang-format off
    Ctl<TPageControl> pcgSilinenBelgeProgramlari{this, "pcgSilinenBelgeProgramlari", {.align = alClient, .change = ON(UpdateButtons)}};
    // Declared before the buttons because it is their parent, and members are built in the order
    // of declaration.
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorBitButton> miLogKaydi{pnlAlt, "miLogKaydi", {.msg = -6152, .click = ON(miLogAcClick)}};
    Ctl<TKorBitButton> btnBelgeIzleme{pnlAlt, "btnBelgeIzleme", {.msg = -6143, .click = ON(Preview)}};
    Ctl<TKorBitButton> btnBelgeyiGeriAl{pnlAlt, "btnBelgeyiGeriAl", {.msg = -6144, .click = ON(Restore)}};
    // clang-format on
protected:
    void ApplyLinkValues(const std::vector<TControlValue>& values) override;
private:
    TSilinenBelgeDesteklenenProgram& Kind() { return kinds.at(size_t(pcgSilinenBelgeProgramlari->ActivePageIndex())); }
    // The test for no kinds comes first, since Kind would throw. Null means that there is nothing
    // to act on.
    TSilinenKayit* Selected() { return kinds.empty() ? nullptr : Kind().fSelectedKayit; }
    void AddPage(TSilinenBelgeDesteklenenProgram& kind);
    void MarksChanged();
    void UpdateButtons(TComponent*);
    void miLogAcClick(TComponent*);
    void Preview(TComponent*);
    void Restore(TComponent*);
    std::vector<TSilinenBelgeDesteklenenProgram> kinds;
    // Pointers only, in page order; the grids are created with the form as their owner.
    std::vector<TMarkingGrid*> grids;
};

class TGnlFatGeriAl : public TKorForm {  // the new numbers of a document that is restored
public:
    // Keeps a reference, so the document must outlive the dialog. The caller reads both number
    // fields after mrOk and does the renumbering.
    explicit TGnlFatGeriAl(TGnlFat& document);

    // clang-format off
    Ctl<TEdit> edtSilBelgeNo{this, "edtSilBelgeNo", {.label = 4988, .chars = 18}};
    // Fifteen characters is also the width to which edtYeniBelgeNoExit pads. The constructor finds
    // the button by the name given here.
    Ctl<TEdit> edtYeniBelgeNo{this, "edtYeniBelgeNo", {.label = 4989, .chars = 18, .max = 15, .button = "edtYeniBelgeNoReh",
        .exit = ON(edtYeniBelgeNoExit), .change = ON(edtYeniBelgeNoChange)}};
    Ctl<TEdit> ResmiBelgeNo{this, "ResmiBelgeNo", {.label = -5229, .chars = 18, .max = 16}};
    Ctl<TKorBitButton> TamamBtn{this, "TamamBtn", {.msg = 1015, .click = ON(TamamBtnClick)}};
    Ctl<TKorBitButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
    // clang-format on
private:
    bool BelgeNoVar(const QString& number);
    void edtYeniBelgeNoChange(TComponent*);
    void edtYeniBelgeNoExit(TComponent*);
    void edtYeniBelgeNoRehClick(TComponent*);
    // Three answers, here and in OfficialRefusal: no value accepts the field, an empty text only
    // sends the user back to it, and any other text is shown first.
    std::optional<QString> NumberRefusal();
    std::optional<QString> OfficialRefusal();
    void TamamBtnClick(TComponent*);
    TGnlFat& fat;
    QString proposedOfficial;  // until the user types his own, it follows the number
};
