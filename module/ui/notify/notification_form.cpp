/*
 * Runs the window in which a notification is written or read. The constructor copies the message
 * into the controls; changes to recipients and attachments go back into that same message at once,
 * while title, text and release time are taken over when the window is asked to close. Recipients
 * are shown as user names, which the window's user list turns into single sign-on numbers and
 * back. ShowUI opens the window modally and goes on to sending if it ends with mrOk.
 */
#include "module/ui/notify/notification_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/ui/controls/user_picker.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/link_actions.h"
#include "platform/system/code_page.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/dialogs.h"

TfrmNotificationInput::TfrmNotificationInput(TNotificationMessage& shown, bool onlyShown)
    : TKorForm(nullptr, "frmNotificationInput", {.tag = -6137, .width = 660, .height = 540, .catalogue = 1}),
      message(shown), readOnly(onlyShown)
{
    Position = poMainFormCenter;
    EdRecipients->OnBeforeAccept = Method(this, &TfrmNotificationInput::TagTyped);
    EdRecipients->OnTagAdded = EdRecipients->OnTagRemoved = Method(this, &TfrmNotificationInput::TagsChanged);
    LvFiles->OnKeyDown = Method(this, &TfrmNotificationInput::LvFilesKeyDown);
    edReleaseTime->SetKind(dtkTime);
    // CloseQuery and ShowUI tell sending from giving up by this value.
    btnSend->ModalResult = mrOk;
    MakeCancelButton(*btnClose);

    ShowRecipients();
    EdTitle->SetText(message.Title);
    EdMessage->SetText(message.Msg);
    edRelease->SetDateTime(message.RealeseDate);
    edReleaseTime->SetDateTime(message.RealeseDate);
    // An attachment without a description is shown by the first 100 characters of its data. It
    // must get a line in any case, because the handlers use the line's number as the index into
    // AttachmentList.
    for (const TNotificationAttachment& attachment : message.AttachmentList)
        LvFiles->Items.Add(attachment.Description.isEmpty() ? attachment.Data.left(100) : attachment.Description);

    EdTitle->SetReadOnly(readOnly);
    EdMessage->SetReadOnly(readOnly);
    // LvFiles is not among them, so a reader can still open an attachment.
    for (TControl* control : std::initializer_list<TControl*>{
             EdRecipients, rehKullaniciBtn, edRelease, edReleaseTime, btnAddFile, btnAddLink, btnPasteLink, btnSend})
        control->SetEnabled(!readOnly);
    if (!readOnly)
        SetActiveControl(EdRecipients);
}

bool TfrmNotificationInput::CloseQuery()
{
    // This does not depend on ModalResult: after giving up, too, the caller's message holds what
    // was typed. The day comes from one picker and the time from the other, so 5 March and 14:30
    // give 5 March 14:30.
    if (!readOnly) {
        message.Title = EdTitle->Text();
        message.Msg = EdMessage->Text();
        message.RealeseDate = QDateTime(edRelease->Date(), edReleaseTime->Time());
    }
    // Asked while the window is open, so that "no" loses nothing of what was written.
    if (ModalResult == mrOk && message.RecipentList.empty()
        && ShowMessageDialog(Msg(-6136, "No recipient is chosen."), mkYesNo) != mrYes)
        return false;
    return TKorForm::CloseQuery();
}

// ---- Recipients

void TfrmNotificationInput::ShowRecipients()
{
    // A recipient whom the user list does not find gets no tag.
    EdRecipients->ClearTags();
    for (const TNotificationRecipient& recipient : message.RecipentList)
        if (const TKullanP* user = users.FindUserBySSOUserId(recipient.SSOUserId))
            EdRecipients->Tags.Add(user->KULLANICI_ISIM);
}

void TfrmNotificationInput::TakeRecipients()
{
    // The tags decide: the list is built anew from them, so a removed tag needs no search for its
    // recipient.
    message.RecipentList.clear();
    for (const QString& name : EdRecipients->Tags.Lines())
        if (const TKullanP* user = users.FindUserByKorvanUserName(name))
            message.AddNewRecipient(user->SSOUSERID);
}

void TfrmNotificationInput::TagTyped(TComponent*, QString& text, void*&)
{
    // The typed name is replaced by the user's stored spelling. An unknown name, or a user without
    // a positive single sign-on number, leaves the text empty.
    const TKullanP* user = users.FindUserByKorvanUserName(text.trimmed());
    text = user && user->SSOUSERID > 0 ? user->KULLANICI_ISIM : QString();
}

void TfrmNotificationInput::rehKullaniciBtnClick(TComponent*)
{
    // The present recipients go in ticked, because the answer replaces the tags instead of adding
    // to them.
    QSet<int> ticked;
    for (const TNotificationRecipient& recipient : message.RecipentList)
        ticked += recipient.SSOUserId;
    const auto chosen = ShowLookupUsers(ticked);
    // No answer means that the user gave up, and the tags stay as they are.
    if (!chosen)
        return;
    EdRecipients->ClearTags();
    for (const TKullanP& user : *chosen)
        if (user.SSOUSERID > 0 && EdRecipients->Tags.IndexOf(user.KULLANICI_ISIM) < 0)
            EdRecipients->Tags.Add(user.KULLANICI_ISIM);
    TakeRecipients();
}

// ---- Attachments: a line of the list for each, in their order

void TfrmNotificationInput::AddItem(const TNotificationAttachment& attachment)
{
    // Both lists grow at the end together, which keeps line and index equal.
    message.AttachmentList.push_back(attachment);
    LvFiles->Items.Add(attachment.Description);
}

void TfrmNotificationInput::AddLink(const std::optional<TKorFormLink>& link)
{
    // Takes the results of the wizard and of the clipboard alike: a missing, empty or invalid link
    // adds nothing.
    if (link && !link->EmptyLink() && link->isValid())
        AddItem(AttachmentOfLink(*link));
}

void TfrmNotificationInput::mnAttachFileClick(TComponent*)
{
    TOpenDialog dialog(this);
    dialog.Options += ofFileMustExist;
    if (!dialog.Execute())
        return;
    TNotificationAttachment attachment{.NotificationId = message.ID};
    attachment.InsertFile(dialog.FileName, TNotificationAttachmentType::Binaryfile);
    AddItem(attachment);
}

void TfrmNotificationInput::mnAttachKorvanLinkClick(TComponent*) { AddLink(TKorFormlinkFactory::ShowLinkWizard()); }

void TfrmNotificationInput::BalantYaptr1Click(TComponent*)
{
    const QString text = TClipboard::AsText(), scheme = "korvanapp://";
    if (!text.contains(scheme, Qt::CaseInsensitive))
        return;
    // What follows the scheme is Base64 of a JSON text. Bytes that are not valid UTF-8 are read in
    // the ANSI code page instead.
    const QByteArray json = QByteArray::fromBase64(RemoveText(scheme, text).toLatin1());
    AddLink(TKorFormLink::Deserilize(json.isValidUtf8() ? QString::fromUtf8(json) : FromAnsi(json)));
}

void TfrmNotificationInput::LvFilesDblClick(TComponent*)
{
    if (LvFiles->ItemIndex() < 0)
        return;
    const TNotificationAttachment& attachment = message.AttachmentList.at(size_t(LvFiles->ItemIndex()));
    const bool link = attachment.AttachmentType == TNotificationAttachmentType::KorvanLink;
    // In another company the same number is another record.
    if (link && !message.Company.isEmpty() && message.Company.compare(NotificationCompany(), Qt::CaseInsensitive))
        RaiseWarning(Msg(33416, "The link leads to a record of the company %1").arg(message.Company));
    attachment.Execute();
    if (readOnly && link)
        Close();  // or the program that has opened could not be used
}

void TfrmNotificationInput::LvFilesKeyDown(TComponent*, uint16_t& key, unsigned)
{
    const int line = LvFiles->ItemIndex();
    if (key == VK_RETURN && line >= 0) {
        // Zero marks the key as used. Enter then takes the path of the double click, with the same
        // check of the company.
        key = 0;
        LvFilesDblClick(LvFiles);
    } else if (key == VK_DELETE && line >= 0 && !readOnly) {
        // Both lose the same line, or the lines below would open the wrong attachment.
        message.AttachmentList.erase(message.AttachmentList.begin() + line);
        LvFiles->Items.Delete(line);
    }
}

bool TNotificationMessage::ShowUI(bool readOnly)
{
    // Kept before the window opens, since CloseQuery overwrites RealeseDate. With 1 May stored and
    // today 10 May, moving the release to 1 June is still refused.
    const QDateTime storedRelease = RealeseDate;
    if (ShowModalForm<TfrmNotificationInput>(*this, readOnly) != mrOk)
        return false;
    // A message with ID 0 passes without this check.
    if (ID && storedRelease <= QDateTime::currentDateTime()) {
        ShowMessageDialog("Daha önceden yayımlanmış kayıtlar üzerinde değişiklik yapılamaz", mkNotice);
        return false;
    }
    DoSend();
    return true;
}
