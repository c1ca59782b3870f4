/*
 * Runs two dialogs: one picks or adds a folder in a tree, the other collects a report's name,
 * folder and update schedule. The schedule form opens the folder form, feeds it from the client
 * and answers its request for a new folder through a callback. The chosen frequency decides which
 * fields are visible and which of them EnteredTask reads. The description is written in
 * CloseQuery, after the entries have passed its checks.
 */
#include "module/ui/reports/web/web_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/small_windows.h"

// ---- The folder

TfrmNavigatorFolder::TfrmNavigatorFolder(TComponent* owner)
    : TKorForm(owner, "frmNavigatorFolder", {.tag = -7007, .width = 420, .height = 360, .catalogue = 1})
{
    Position = poOwnerFormCenter;
    dxDBTreeView1->SetPopupMenu(WebFolderSelectPopup.get());
    dxDBTreeView1->SetShowHint(true);
    SelBtn->ModalResult = mrOk;
    SelBtn->Default = true;
    MakeCancelButton(*CancelBtn);
}

void TfrmNavigatorFolder::ShowFolders(const std::vector<TWebFolder>& folders, int selected)
{
    TTreeView& tree = *dxDBTreeView1;
    tree.Items.Clear();
    // Maps folder ids to their nodes. A parent must come before its children in the list, since an
    // id not yet added gives a null parent.
    QHash<int, TTreeNode*> nodes;
    for (const TWebFolder& folder : folders) {
        TTreeNode& node = tree.Items.AddChild(nodes.value(folder.parentId), folder.name);
        // The node carries the folder's id, which both button handlers read back.
        node.Data = folder.id;
        nodes.insert(folder.id, &node);
    }
    tree.FullExpand();
    // An id that is not in the list gives null, and so no selection.
    tree.SetSelected(nodes.value(selected));
}

void TfrmNavigatorFolder::SelBtnClick(TComponent*)
{
    // -1 is the root and may be chosen. With no node selected both results keep their values, and
    // the caller takes an empty name as no choice.
    if (const TTreeNode* node = dxDBTreeView1->Selected(); node && node->Data >= -1) {
        SelectedFolderId = int(node->Data);
        SelectedForlder = node->Text();
    }
}

void TfrmNavigatorFolder::NewBtnClick(TComponent*)
{
    const TTreeNode* parent = dxDBTreeView1->Selected();
    const QString name = ShowInputBox({.caption = Msg(-7002, "Web folder"), .maxLength = 255}).toString().trimmed();
    // A blank name is dropped. The parent's id is read before the callback runs, because the
    // callback may call ShowFolders, which clears the nodes; without a selection the new folder
    // goes under the root.
    if (!name.isEmpty() && OnAddFolder)
        OnAddFolder(parent ? int(parent->Data) : -1, name);
    dxDBTreeView1->SetFocus();
}

// ---- Name and schedule

TWebNavigtorScheduleForm::TWebNavigtorScheduleForm(
    TWebNavigatorClient& service, TWebNavigatorReportObject& description, const QString& draftName)
    : TKorForm(nullptr, "WebNavigtorScheduleForm", {.tag = -7004, .height = 270, .border = bsDialog, .catalogue = 1}),
      client(service), report(description)
{
    using T = TWebNavigtorScheduleForm;
    Position = poMainFormCenter;
    // The three buttons are no members of the form; they carry the names given in the fields'
    // "button" options and are found by them.
    Part("RehberBtn1").OnClick = Method(this, &T::RehberBtn1Click);
    Part("RehberBtn2").OnClick = Method(this, &T::RehberBtn2Click);
    Part("RehberBtn3").OnClick = Method(this, &T::RehberBtn3Click);
    edDay->OnKeyPress = edRepeatInterval->OnKeyPress = Method(this, &T::DigitsOnly);
    // The folder, days and months are filled by pickers, so typing is barred to keep the text in
    // step with the ids and numbers stored beside it.
    for (TEdit* shown : {neTaslakAciklama.get(), neWebKlasorAdi.get(), edWeekDays.get(), edMonthDays.get()})
        shown->SetReadOnly(true);
    neTaslakAciklama->TabStop = false;
    btnOk->ModalResult = mrOk;
    MakeCancelButton(*btnIptal);

    const auto offer = [](TComboBox& list, const QStringList& items) {
        list.SetStyle(csDropDownList);
        list.Items.AddStrings(items);
        list.SetItemIndex(0);
    };
    // The order must be that of TUpdateFrequency, because Frequency casts the index: the second
    // item, index 1, is Weekly. The minute and hour list below is cast in the same way.
    offer(
        *cbfrequencyType, {Msg(-6996, "Daily"), Msg(-6997, "Weekly"), Msg(-6998, "Monthly"), Msg(-6999, "Repeating")});
    offer(*cbDays, {Msg(33706, "Every day"), Msg(-7005, "Friday to Sunday")});
    offer(*cbRepatType, {Msg(-2098, "Minute"), Msg(-152, "Hour")});
    neTaslakAciklama->SetText(draftName);
    neWebRaporAdi->SetText(report.Name);
    // Stands for the root until a folder is picked, as folderId starts at -1.
    neWebKlasorAdi->SetText("ERP Raporları");
    edDay->SetText("1");
    edRepeatInterval->SetText("1");
    edtBasTar->SetFormat("dd.MM.yyyy HH:mm");
    // One minute from now, so that the offered start still lies ahead when the form opens.
    edtBasTar->SetDateTime(QDateTime::currentDateTime().addSecs(60));
    // Brings the visible fields in line with the first frequency before the form is shown.
    cbfrequencyTypeChange(this);
}

void TWebNavigtorScheduleForm::cbfrequencyTypeChange(TComponent*)
{
    using enum TUpdateFrequency;
    // Pairs each field with the frequency it belongs to; a new schedule field needs a row here.
    // Weekly, for example, shows edWeekDays and hides the other five.
    const std::pair<TWinControl*, TUpdateFrequency> fields[] = {{cbDays, Daily}, {edWeekDays, Weekly}, {edDay, Monthly},
        {edMonthDays, Monthly}, {edRepeatInterval, Repetitive}, {cbRepatType, Repetitive}};
    for (const auto& [field, frequency] : fields) {
        field->SetVisible(frequency == Frequency());
        Part(LabelNameOf(field->Name())).SetVisible(field->Visible());
    }
    // The picker buttons are separate components and have to follow their fields.
    Part("RehberBtn2").SetVisible(edWeekDays->Visible());
    Part("RehberBtn3").SetVisible(edMonthDays->Visible());
}

void TWebNavigtorScheduleForm::RehberBtn1Click(TComponent*)
{
    // A refused list raises a warning, which ends the click before the picker is shown.
    const auto folders = [this] {
        const auto found = client.GetWebFolders();
        if (!found)
            RaiseWarning(client.LastError());
        return *found;
    };
    const auto picker = NewDialog<TfrmNavigatorFolder>(this);
    picker->ShowFolders(folders(), folderId);
    picker->OnAddFolder = [&](int parent, const QString& name) {
        if (!client.AddWebFolder(parent, name))
            return void(ShowMessageDialog(client.LastError(), mkError));
        const std::vector<TWebFolder> now = folders();
        // The service's answer to a new folder is reduced to yes or no, so the folder is looked up
        // by parent and name in a fresh list. If it is not found, its parent is selected.
        const auto made = std::ranges::find_if(
            now, [&](const TWebFolder& folder) { return folder.parentId == parent && folder.name == name; });
        picker->ShowFolders(now, made == now.end() ? parent : made->id);
    };
    // Cancelling, or confirming without a selected folder, keeps the earlier choice.
    if (picker->ShowModal() != mrOk || picker->SelectedForlder.isEmpty())
        return;
    folderId = picker->SelectedFolderId;
    neWebKlasorAdi->SetText(picker->SelectedForlder);
}

// Their names are "count" messages of the common catalogue, from "first" on.
static void PickNumbered(const char* caption, int first, int count, QList<int>& picked, TEdit& shown)
{
    TPickerRequest request{.columns = {{"NAME", caption}}, .returnColumns = {"ID"}, .caption = caption};
    QStringList names;
    // Catalogue numbers are negative and run downwards: first 3098 and count 7 give -3098 to
    // -3104, with the IDs 1 to 7.
    for (int number = 1; number <= count; number++)
        request.rows.push_back({InvoiceText(-(first + number - 1)), QString::number(number)});
    // The names shown in the field double as the earlier choice and are split again to mark their
    // rows.
    const auto rows = ShowMultiPicker(request, shown.Text().split(';', Qt::SkipEmptyParts));
    if (!rows)
        return;
    // Numbers and names are replaced together, and only after the picker was confirmed.
    picked.clear();
    for (const TPickedRow& row : *rows) {
        picked += row["ID"].toInt();
        names += row.Key();
    }
    shown.SetText(names.join(';'));
}

void TWebNavigtorScheduleForm::RehberBtn2Click(TComponent*)
{
    PickNumbered("#-4369", 3098, 7, FSelectedWeekDays, *edWeekDays);
}
void TWebNavigtorScheduleForm::RehberBtn3Click(TComponent*)
{
    PickNumbered("#-4260", 471, 12, FSelectedMonths, *edMonthDays);
}

void TWebNavigtorScheduleForm::DigitsOnly(TComponent*, char16_t& key)
{
    // Characters below the space, such as backspace, must pass or the field could not be edited.
    // Pasted text does not come through here, so EnteredTask limits the numbers again.
    if (key >= ' ' && (key < '0' || key > '9'))
        key = 0;
}

void TWebNavigtorScheduleForm::edDayExit(TComponent*)
{
    // Text that is empty or no number reads as 0 and is sent back like 32.
    if (const int day = edDay->Text().toInt(); day < 1 || day > 31)
        edDay->SetFocus();
}

TWebNavigatorScheduledTask TWebNavigtorScheduleForm::EnteredTask() const
{
    TWebNavigatorScheduledTask task{.UpdateFrequency = Frequency(), .StartTime = edtBasTar->DateTime()};
    switch (Frequency()) {
    case TUpdateFrequency::Daily:
        // Days count from 1 for Monday, so Friday to Sunday is 5, 6, 7.
        task.SelectedDays = cbDays->ItemIndex() == 0 ? QList{1, 2, 3, 4, 5, 6, 7} : QList{5, 6, 7};
        break;
    case TUpdateFrequency::Weekly: task.SelectedDays = FSelectedWeekDays; break;
    case TUpdateFrequency::Monthly:
        // Holds the range whatever the field contains: 45 becomes 31, and an empty field 1.
        task.DayOfMonth = std::clamp(edDay->Text().toInt(), 1, 31);
        task.SelectedMonths = FSelectedMonths;
        break;
    case TUpdateFrequency::Repetitive:
        task.RecurringIntervalType = TRecurringIntervalType(cbRepatType->ItemIndex());
        // At least 1, which is also how CloseQuery recognises a repeating task as complete.
        task.RecurringInterval = std::max(1, edRepeatInterval->Text().toInt());
    }
    return task;
}

bool TWebNavigtorScheduleForm::CloseQuery()
{
    if (ModalResult != mrOk)
        return TKorForm::CloseQuery();
    const TWebNavigatorScheduledTask task = EnteredTask();
    // True for Weekly without days and Monthly without months. Daily always brings days and
    // Repetitive an interval; the day of the month alone is not enough.
    const bool never = !task.RecurringInterval && task.SelectedDays.isEmpty() && task.SelectedMonths.isEmpty();
    if (never || neWebRaporAdi->Text().trimmed().isEmpty()) {
        ShowMessageDialog(
            never ? Msg(33710, "Choose the days or the months") : Msg(33711, "Enter the name of the web report."),
            mkNotice);
        // Keeps the form open, with the description untouched.
        return false;
    }
    report.Name = neWebRaporAdi->Text().trimmed();
    report.FolderId = folderId;
    // Replaces whatever tasks the description held with this single one.
    report.ScheduledTasks = {task};
    return true;
}
