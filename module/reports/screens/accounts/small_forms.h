// Serial counters (42), default series (73), special codes (48, 43) and the discount procedure (115).
#pragma once
#include "module/ui/controls/passed_fields.h"
#include "module/ui/definitions/definition_form.h"
#include "module/ui/definitions/typed_fields.h"
#include "platform/ui/controls/data_controls.h"

// Small dialogs on two bases. TOkCancelForm lays out a group box above a strip with two buttons;
// closing is handled here, while a derived form puts its edits into Fields and supplies
// btnTamamClick. The code forms build on TTanimFrm instead and edit a record of Tanim through
// TanimDS, with TOzelKodForm holding the key, description and account edits they share. Controls
// are members that name their parent, so they are built in declaration order and a parent has to
// stand above its children.
class TOkCancelForm : public TFormChild {
public:
    bool NeedsFormNavigator() const override { return false; }
    Ctl<TPanel> UstPnl{this, "UstPnl", {.align = alClient}};
    Ctl<TGroupBox> Fields{UstPnl, "Fields"};
    Ctl<TPanel> PnlAlt{this, "PnlAlt", {.align = alBottom}};
    // The handler is pure virtual, so the click reaches the btnTamamClick of the derived form
    // although it is wired here.
    Ctl<TKorBitButton> btnTamam{PnlAlt, "btnTamam", {.msg = 27517, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnKapat{PnlAlt, "btnKapat", {.msg = 9712, .click = ON(btnKapatClick)}};
protected:
    using TFormChild::TFormChild;
    virtual void btnTamamClick(TComponent*) = 0;
private:
    void btnKapatClick(TComponent*) { Close(); }
};

class TSeriNoDuzFrm : public TOkCancelForm {
public:
    explicit TSeriNoDuzFrm(TComponent* owner);
    Ctl<TKorEdit> Seri{Fields, "Seri", {.label = 28050, .chars = 20, .max = 50, .exit = ON(SeriExit)}};
    Ctl<TKorEdit> Numara{Fields, "Numara", {.label = 1580, .chars = 20, .max = 18}};
private:
    QString Prefix();
    void SeriExit(TComponent*);
    void btnTamamClick(TComponent*) override;
    TPassedFields passed;
};

class TfrmSeriDuzenleme : public TOkCancelForm {
public:
    explicit TfrmSeriDuzenleme(TComponent* owner, bool offers = false);
    Ctl<TKorEdit> neSatFat{Fields, "neSatFat", {.label = 18, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neAlisFat{Fields, "neAlisFat", {.label = 20, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neSatIrs{Fields, "neSatIrs", {.label = 22, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neAlisIrs{Fields, "neAlisIrs", {.label = 24, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neDAT{Fields, "neDAT", {.label = 1754, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neSatSip{Fields, "neSatSip", {.label = 32, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neMusSip{Fields, "neMusSip", {.label = 30, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neAmbarGiris{Fields, "neAmbarGiris", {.label = 1176, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neAmbarCikis{Fields, "neAmbarCikis", {.label = 1177, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neAlisTalep{Fields, "neAlisTalep", {.label = 9220, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neAlisTeklif{Fields, "neAlisTeklif", {.label = 9221, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neSatTalep{Fields, "neSatTalep", {.label = 9222, .chars = 3, .max = 1}};
    Ctl<TKorEdit> neSatTeklif{Fields, "neSatTeklif", {.label = 9223, .chars = 3, .max = 1}};
private:
    void btnTamamClick(TComponent*) override;
    // A pair ties a number to one of the edits above. The pointers lead to members of this form
    // and own nothing, so they must not be used after the form is gone.
    std::vector<std::pair<int, TKorEdit*>> kinds;  // those of this module
    // Initialised last, when the edits above already exist.
    TTypedFields* const typed = new TTypedFields(*this);
};

class TfrmIskYansit : public TOkCancelForm {  // runs the installation's own procedure
public:
    explicit TfrmIskYansit(TComponent* owner);
    Ctl<TKorEdit> Prosedur{Fields, "Prosedur", {.label = 28051, .chars = 30}};
private:
    void btnTamamClick(TComponent*) override;
};

// ozelkod is a plain edit that ShowRecord fills by hand, while aciklama and hesapkodu are bound to
// TanimDS. A further bound control needs no line in ShowRecord, but an unbound one does.
class TOzelKodForm : public TTanimFrm {
public:
    // clang-format off
    Ctl<TGroupBox> KodGrp{UstPnl, "KodGrp"};
    Ctl<TKorEdit> ozelkod{KodGrp, "ozelkod", {.label = 1590, .chars = 4, .max = 1, .exit = ON(ozelkodExit)}};
    Ctl<TDBKEdit> aciklama{KodGrp, "aciklama", {.label = 731, .chars = 30, .source = TanimDS, .field = "ACIKLAMA"}};
    // AccountExit is not declared in this class but inherited, like TanimDS and UstPnl.
    Ctl<TDBKEdit> hesapkodu{KodGrp, "hesapkodu", {.label = 1341, .chars = 20, .button = "RehberBtn1",
        .lookup = &DetailAccounts, .source = TanimDS, .field = "HESAP_KODU", .exit = ON(AccountExit)}};
    // clang-format on
protected:
    using TTanimFrm::TTanimFrm;
    TWinControl* Key() override { return ozelkod; }
    void ShowRecord() override { ozelkod->SetText(Tanim->FieldByName("OZELKOD").AsString()); }
    void Check() override;
    // Virtual because ozelkod is wired to it once, in this base; TOzelKod1Form changes what
    // happens on leaving the edit by overriding it.
    virtual void ozelkodExit(TComponent*);
};

class TOzelKod1Form : public TOzelKodForm {
public:
    explicit TOzelKod1Form(TComponent* owner);
    // Sits directly in UstPnl, beside KodGrp, and is bound to the same TanimDS as the edits there.
    Ctl<TDBRadioGroup> HANGIFIYAT{UstPnl, "HANGIFIYAT", {.source = TanimDS, .field = "HANGIFIYAT"}};
protected:
    void FormCreate(TComponent* sender) override;
    void ozelkodExit(TComponent* sender) override;
};

class Tozelkod2frm : public TOzelKodForm {
    // ref_kod is given the address of this definition; being static, it outlasts any single form.
    static const TPickerDef References;
public:
    explicit Tozelkod2frm(TComponent* owner);
    // clang-format off
    Ctl<TDBKEdit> ref_kod{KodGrp, "ref_kod", {.label = 1344, .chars = 15, .button = "referans_rehber",
        .lookup = &References, .source = TanimDS, .field = "REF_KOD"}};
    // clang-format on
protected:
    void FormCreate(TComponent* sender) override;
    void Check() override;
};
