// What dispatch from another branch needs: which warehouses a branch may ship from (168), and which customer stands
// for a branch on its transfers (169).
#pragma once
#include "module/data/cards/users_directory.h"
#include "module/ui/controls/combos.h"
#include "module/ui/definitions/definition_form.h"
#include "platform/ui/controls/tag_editor.h"

// A const at namespace scope is private to its source file unless declared extern, so the
// definition needs this declaration in view to be shared with other files.
extern const TPickerDef ShippingBranches;

// The branch and warehouse boxes are plain edits without a data source: typing there searches for
// a record and does not change the key of the current one. The notice fields, apart from the tags,
// are bound to TanimDS and write straight to it.
class TfrmOtherBranchWarehousePermissions : public TTanimFrm {
public:
    explicit TfrmOtherBranchWarehousePermissions(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> grpKey{UstPnl, "grpKey"};
    Ctl<TKorEdit> edtBranch{grpKey, "edtBranch", {.label = 32371, .chars = 6, .max = 4, .button = "edtBranchBtn",
        .lookup = &ShippingBranches, .exit = ON(edtBranchExit)}};
    Ctl<TKorEdit> edtBranchName{grpKey, "edtBranchName", {.label = 32326, .chars = 24}};
    // The picker starts without a restriction of its own; edtBranchExit sets one that fits the
    // branch.
    Ctl<TKorEdit> edtWarehouse{grpKey, "edtWarehouse", {.label = 32372, .chars = 6, .max = 5,
        .button = "edtWarehouseBtn", .lookup = &Warehouses, .exit = ON(edtWarehouseExit)}};
    Ctl<TKorEdit> edtWarehouseName{grpKey, "edtWarehouseName", {.label = 32373, .chars = 24}};
    Ctl<TGroupBox> grpNotice{UstPnl, "grpNotice"};
    Ctl<TKorDbCheckBox> chkMessage{grpNotice, "chkMessage", {.msg = 32374, .source = TanimDS, .field = "BILMES",
        .click = ON(NoticeClick)}};
    Ctl<TKorDbCheckBox> chkMail{grpNotice, "chkMail", {.msg = 32375, .source = TanimDS, .field = "BILEPOSTA",
        .click = ON(NoticeClick)}};
    Ctl<TDBKEdit> edtTitle{grpNotice, "edtTitle", {.label = 32376, .chars = 36, .source = TanimDS,
        .field = "BILMESTITLE"}};
    // Not bound, because the record holds numbers and addresses while the editor shows names.
    // ShowRecipients and TakeRecipients translate between the two.
    Ctl<TTagEditor> tagUsers{grpNotice, "tagUsers", {.label = 32377, .chars = 36}};
    Ctl<TALinkLabel> btnUsers{grpNotice, "btnUsers", {.msg = 32378, .click = ON(btnUsersClick)}};
    // clang-format on
    static const TPickerDef Warehouses;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return edtBranch; }
    void ShowRecord() override;
    void Check() override;
private:
    void edtBranchExit(TComponent*);
    void edtWarehouseExit(TComponent*);
    void NoticeClick(TComponent*);
    void btnUsersClick(TComponent*);
    void TagsChange(TComponent*);
    void ShowRecipients(const QStringList& entries);
    void TakeRecipients(const QStringList& entries);
    // Loaded for every branch, since the people to be told may work in another one. The pointers
    // it hands out are used on the spot and never stored.
    TKullanPEngine users{{.everyBranch = true}};
    // True while ShowRecipients fills the tags; TagsChange then returns at once.
    bool showing = false;
};

// Works like the form above with a key of one field, so leaving the branch box is enough to find
// or begin a record.
class TfrmBranchCustomerMatch : public TTanimFrm {
public:
    explicit TfrmBranchCustomerMatch(TComponent* owner);
    // clang-format off
    Ctl<TGroupBox> grpKey{UstPnl, "grpKey"};
    Ctl<TKorEdit> edtBranch{grpKey, "edtBranch", {.label = 1111, .chars = 6, .max = 4, .button = "edtBranchBtn",
        .lookup = &ShippingBranches, .exit = ON(edtBranchExit)}};
    Ctl<TKorEdit> edtBranchName{grpKey, "edtBranchName", {.label = 32326, .chars = 30}};
    // Bound to CARI_KOD, unlike the branch box: a code typed here changes the current record.
    Ctl<TDBKEdit> edtCustomer{grpKey, "edtCustomer", {.label = 943, .chars = 16, .button = "edtCustomerBtn",
        .lookup = &CommonCustomers, .source = TanimDS, .field = "CARI_KOD", .exit = ON(edtCustomerExit)}};
    Ctl<TKorEdit> edtCustomerName{grpKey, "edtCustomerName", {.label = 1122, .chars = 30}};
    // clang-format on
    static const TPickerDef CommonCustomers;
protected:
    void FormCreate(TComponent* sender) override;
    TWinControl* Key() override { return edtBranch; }
    void ShowRecord() override;
    void Check() override;
private:
    void edtBranchExit(TComponent*);
    void edtCustomerExit(TComponent*);
};
