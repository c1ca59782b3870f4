// What the user says before a draft is published: the web report's name, its folder, and when it gets new data.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/reports/web/web_client.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/tree_view.h"

// The owner fills the tree with ShowFolders, sets OnAddFolder, shows the form and then reads the
// two Selected fields.
class TfrmNavigatorFolder : public TKorForm {  // knows nothing of the service: its owner lists and makes the folders
public:
    explicit TfrmNavigatorFolder(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }
    void ShowFolders(const std::vector<TWebFolder>& folders, int selected);  // all of them open
    // -1 is both the starting value and the root, so this number does not tell whether anything
    // was chosen; an empty SelectedForlder does.
    int SelectedFolderId = -1;
    QString SelectedForlder;
    // The form adds no node itself: the handler has to call ShowFolders again for a new folder to
    // appear. Left unset, the entered name is dropped.
    std::function<void(int parentFolderId, const QString& folderName)> OnAddFolder;

    // clang-format off
    Ctl<TTreeView> dxDBTreeView1{this, "dxDBTreeView1", {.align = alClient, .dblclick = ON(TreeDblClick)}};
    // Members are built in the order they are declared, so a panel must stand above the buttons
    // that take it as their parent.
    Ctl<TPanel> pnlButtons{this, "pnlButtons", {.align = alBottom}};
    Ctl<TKorBitButton> NewBtn{pnlButtons, "NewBtn", {.msg = -7008, .click = ON(NewBtnClick)}};
    Ctl<TKorBitButton> SelBtn{pnlButtons, "SelBtn", {.msg = -3867, .click = ON(SelBtnClick)}};
    Ctl<TKorBitButton> CancelBtn{pnlButtons, "CancelBtn", {.msg = -365}};
    // Must stay above AddNewFolder1, which is handed its pointer while the form is being built.
    Own<TPopupMenu> WebFolderSelectPopup{this, "WebFolderSelectPopup"};
    MenuItem AddNewFolder1{WebFolderSelectPopup.get(), "AddNewFolder1", {.msg = -7008, .click = ON(NewBtnClick)}};
    // clang-format on
private:
    void SelBtnClick(TComponent*);
    // Goes through the button, so that a double click stores the choice and closes the form just
    // as pressing it does.
    void TreeDblClick(TComponent*) { SelBtn->Click(); }
    void NewBtnClick(TComponent*);
};

// Keeps references to the client and the description, so both must outlive the form.
class TWebNavigtorScheduleForm : public TKorForm {  // writes into the description when it ends with mrOk
public:
    TWebNavigtorScheduleForm(TWebNavigatorClient& client, TWebNavigatorReportObject& report, const QString& draftName);
    bool NeedsFormNavigator() const override { return false; }
    // Checks the entries on OK and stores them; returning false keeps the form open.
    bool CloseQuery() override;

    // clang-format off
    Ctl<TPanel> pnlFields{this, "pnlFields", {.align = alClient}};
    Ctl<TEdit> neTaslakAciklama{pnlFields, "neTaslakAciklama", {.label = -7000, .chars = 36}};
    Ctl<TEdit> neWebRaporAdi{pnlFields, "neWebRaporAdi", {.label = -7001, .chars = 36, .max = 100}};
    // The "button" name must match the one the constructor passes to Part; the same holds for the
    // two other pickers.
    Ctl<TEdit> neWebKlasorAdi{pnlFields, "neWebKlasorAdi", {.label = -7002, .chars = 36, .button = "RehberBtn1"}};
    Ctl<TComboBox> cbfrequencyType{pnlFields, "cbfrequencyType", {.label = -7003, .chars = 20, .change = ON(cbfrequencyTypeChange)}};
    Ctl<TComboBox> cbDays{pnlFields, "cbDays", {.label = -6980, .chars = 20}};
    Ctl<TEdit> edWeekDays{pnlFields, "edWeekDays", {.label = -4369, .chars = 36, .button = "RehberBtn2"}};
    // Two characters still allow 0 or 99, hence the check on leaving the field and the limit in
    // EnteredTask.
    Ctl<TEdit> edDay{pnlFields, "edDay", {.label = -4376, .chars = 4, .max = 2, .exit = ON(edDayExit)}};
    Ctl<TEdit> edMonthDays{pnlFields, "edMonthDays", {.label = -4260, .chars = 36, .button = "RehberBtn3"}};
    Ctl<TEdit> edRepeatInterval{pnlFields, "edRepeatInterval", {.label = -7006, .chars = 4, .max = 4}};
    Ctl<TComboBox> cbRepatType{pnlFields, "cbRepatType", {.label = 33700, .chars = 10}};
    Ctl<TDateTimePicker> edtBasTar{pnlFields, "edtBasTar", {.label = -2677, .chars = 16}};
    Ctl<TPanel> pnlButtons{this, "pnlButtons", {.align = alBottom}};
    Ctl<TKorBitButton> btnOk{pnlButtons, "btnOk", {.msg = 26048}};
    Ctl<TKorBitButton> btnIptal{pnlButtons, "btnIptal", {.msg = -1313}};
    // clang-format on
private:
    // Relies on an item being selected at all times: the constructor selects the first one and the
    // list takes no free text.
    TUpdateFrequency Frequency() const { return TUpdateFrequency(cbfrequencyType->ItemIndex()); }
    // The name must belong to a component of this form, since the result is dereferenced at once;
    // one that is no TControl raises std::bad_cast.
    TControl& Part(const QString& name) const { return dynamic_cast<TControl&>(*FindComponent(name)); }
    TWebNavigatorScheduledTask EnteredTask() const;
    void cbfrequencyTypeChange(TComponent*);
    void RehberBtn1Click(TComponent*);
    void RehberBtn2Click(TComponent*);
    void RehberBtn3Click(TComponent*);
    void DigitsOnly(TComponent*, char16_t& key);
    void edDayExit(TComponent*);
    TWebNavigatorClient& client;
    TWebNavigatorReportObject& report;
    // The folder picked last, -1 for the root; it reaches the description only through CloseQuery.
    int folderId = -1;
    // Both lists outlast a change of frequency, so switching to Daily and back to Weekly keeps the
    // picked days. EnteredTask takes just the list that fits.
    QList<int> FSelectedWeekDays, FSelectedMonths;
};
