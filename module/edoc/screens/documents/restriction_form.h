// Program 89: which received e-invoices a user or a group sees in the session's branch.
#pragma once
#include "module/edoc/engine/documents/restrictions.h"
#include "module/ui/definitions/definition_form.h"
#include "platform/ui/controls/data_controls.h"

// Only SQL is bound to a field of the record here; the other inputs name no field, so ShowRecord
// and the handlers below have to carry their values.
class TfrmKisit : public TTanimFrm {
public:
    explicit TfrmKisit(TComponent* owner);

    // Static, so that the control initialisers below can take their addresses.
    static const TPickerDef Users, Groups;
    // clang-format off
    Ctl<TGroupBox> pnlTop{UstPnl, "pnlTop", {.msg = 31570}};
    // pnlTop has to stay declared above the controls that take it as parent, because members are
    // initialised in order of declaration.
    Ctl<TComboBox> kistur{pnlTop, "kistur", {.label = 31570, .chars = 14, .change = ON(kisturSelect)}};
    Ctl<TKorEdit> kulkod{pnlTop, "kulkod", {.label = 31571, .chars = 8, .max = 9, .button = "Rhb1", .lookup = &Users, .exit = ON(kulkodExit)}};
    Ctl<TKorEdit> kulkodACK{pnlTop, "kulkodACK", {.label = 31520, .chars = 26}};
    Ctl<TKorEdit> grKodgolge{pnlTop, "grKodgolge", {.label = 31572, .chars = 14, .max = 12, .button = "rhb2", .lookup = &Groups, .exit = ON(grKodgolgeExit)}};
    Ctl<TKorEdit> grKodACK{pnlTop, "grKodACK", {.label = 31520, .chars = 26}};
    Ctl<TComboBox> nesne{pnlTop, "nesne", {.label = 31573, .chars = 16, .change = ON(nesneChange)}};
    Ctl<TComboBox> sahaAdi{pnlTop, "sahaAdi", {.label = 31574, .chars = 28, .exit = ON(sahaAdiExit)}};
    Ctl<TGroupBox> grpKosul{UstPnl, "grpKosul", {.msg = 31575}};
    Ctl<TDBMemo> SQL{grpKosul, "SQL", {.chars = 60, .source = TanimDS, .field = "VALIDATIONSQL"}};
    // clang-format on

protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return kistur; }
    void ShowRecord() override;
    void Check() override;

private:
    // Depends on the order of the entries in kistur: the first one means a group. Any other index,
    // also -1 for no choice, counts as a user.
    bool ForGroup() const { return kistur->ItemIndex() == 0; }
    void ArrangeStatus();
    void ShowUser(const std::optional<TRestrictedUser>& user);
    void kisturSelect(TComponent*);
    void kulkodExit(TComponent*);
    void grKodgolgeExit(TComponent*);
    void nesneChange(TComponent*);
    void sahaAdiExit(TComponent*);
    void kulgrWriteData(int row);
    // Has to follow the typed code: a number left from an earlier code would name somebody else.
    int number = 0;  // of the user or group that was typed; 0: none
};
