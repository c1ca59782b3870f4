// Program 79: distribution keys. Each tells which costs are spread over which movements.
#pragma once
#include "module/costing/dialogs/filter/filter_frame.h"
#include "module/ui/definitions/definition_form.h"
#include "platform/ui/controls/data_controls.h"

class TfrmMaliyetDagitimAnahtari : public TTanimFrm {
public:
    explicit TfrmMaliyetDagitimAnahtari(TComponent* owner);
    // clang-format off
    Ctl<TPanel> pnlKod{UstPnl, "pnlKod", {.align = alTop}};
    // Not bound to the record, unlike Desc: leaving it runs CodeExit, which searches for the key
    // or begins it.
    Ctl<TKorEdit> Code{pnlKod, "Code", {.label = 3391, .chars = 16, .max = 15, .button = "Code_R", .lookup = &Keys,
        .exit = ON(CodeExit)}};
    Ctl<TDBKEdit> Desc{pnlKod, "Desc", {.label = 731, .chars = 50, .source = TanimDS, .field = "ACIKLAMA"}};
    Ctl<TDBRadioGroup> rdgDagKaynak{pnlKod, "rdgDagKaynak", {.msg = 3573, .source = TanimDS, .field = "C_YEDEK1",
        .click = ON(rdgDagKaynakClick)}};
    // Members are built in the order they are declared, so a panel must stand above the controls
    // that take it as parent.
    Ctl<TPanel> pnlKisit{UstPnl, "pnlKisit", {.align = alTop}};
    // The frame inside does not write to the record, so entering the box is what puts the record
    // into edit state.
    Ctl<TGroupBox> gbDagitilacakMasraflar{pnlKisit, "gbDagitilacakMasraflar", {.msg = 3394, .align = alLeft,
        .enter = ON(MarkModified)}};
    Ctl<TFrameMaliyetFilter> frmFilterDagitilacakMasraflar{gbDagitilacakMasraflar, "frmFilterDagitilacakMasraflar",
        {.align = alClient}};
    // A border moved here lasts until pnlKisit is resized, when FormResize halves the panel again.
    Ctl<TSplitter> spFilter{pnlKisit, "spFilter", {.align = alLeft}};
    Ctl<TGroupBox> gbDagitilacakHareketler{pnlKisit, "gbDagitilacakHareketler", {.msg = 3395, .align = alClient,
        .enter = ON(MarkModified)}};
    Ctl<TFrameMaliyetFilter> frmFilterDagitilacakHareketler{gbDagitilacakHareketler, "frmFilterDagitilacakHareketler",
        {.align = alClient}};
    // clang-format on
    static const TPickerDef Keys;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return Code; }
    void ShowRecord() override;
    void Check() override;
    // The passed values are not read. The lookup uses whatever text Code holds at this moment.
    void ApplyLinkValues(const std::vector<TControlValue>&) override { CodeExit(this); }
private:
    void AfterInsert(TXKorSet&);
    void CodeExit(TComponent*);
    void MarkModified(TComponent*);
    void FormResize(TComponent*);
    void rdgDagKaynakClick(TComponent*);
};
