// "Bildirim Mesajı": a user writes a notification, or reads one.
#pragma once
#include "module/data/cards/users_directory.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/notify/notification.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/tag_editor.h"

// The window works on the caller's message through a reference, so the message must outlive it.
// Controls are members, built in the order of their declaration: a panel or group box has to stand
// before the controls that name it as their parent.
class TfrmNotificationInput : public TKorForm {
public:
    TfrmNotificationInput(TNotificationMessage& message, bool readOnly);  // the message follows what the user enters
    bool NeedsFormNavigator() const override { return false; }
    bool CloseQuery() override;

    // clang-format off
    Ctl<TGroupBox> grpRecipients{this, "grpRecipients", {.msg = 33450, .at = {0, 0, 0, 60}, .align = alTop}};
    Ctl<TTagEditor> EdRecipients{grpRecipients, "EdRecipients", {.align = alClient}};
    Ctl<TRehberBtn> rehKullaniciBtn{grpRecipients, "rehKullaniciBtn", {.align = alRight, .click = ON(rehKullaniciBtnClick)}};
    Ctl<TPanel> pnlHead{this, "pnlHead", {.align = alTop}};
    Ctl<TEdit> EdTitle{pnlHead, "EdTitle", {.label = 33451, .chars = 52, .max = 250}};
    // Holds the day of the release; edReleaseTime beside it holds the time. Both are loaded from
    // the one RealeseDate and joined again in CloseQuery.
    Ctl<TDateTimePicker> edRelease{pnlHead, "edRelease", {.label = 33453}};
    Ctl<TDateTimePicker> edReleaseTime{pnlHead, "edReleaseTime", {.label = -152, .chars = 6}};
    Ctl<TPanel> pnlBody{this, "pnlBody", {.align = alClient}};
    Ctl<TGroupBox> grpMessage{pnlBody, "grpMessage", {.msg = 33452, .align = alClient}};
    Ctl<TMemo> EdMessage{grpMessage, "EdMessage", {.align = alClient}};
    Ctl<TGroupBox> grpFiles{pnlBody, "grpFiles", {.msg = 33454, .at = {0, 0, 0, 130}, .align = alBottom}};
    Ctl<TListBox> LvFiles{grpFiles, "LvFiles", {.align = alClient, .dblclick = ON(LvFilesDblClick)}};
    Ctl<TPanel> pnlButtons{this, "pnlButtons", {.align = alBottom}};
    Ctl<TKorBitButton> btnAddFile{pnlButtons, "btnAddFile", {.msg = 33457, .click = ON(mnAttachFileClick)}};
    Ctl<TKorBitButton> btnAddLink{pnlButtons, "btnAddLink", {.msg = 33455, .click = ON(mnAttachKorvanLinkClick)}};
    Ctl<TKorBitButton> btnPasteLink{pnlButtons, "btnPasteLink", {.msg = 33456, .click = ON(BalantYaptr1Click)}};
    // Has no click handler: the ModalResult that the constructor gives it ends the window.
    Ctl<TKorBitButton> btnSend{pnlButtons, "btnSend", {.msg = -5970}};
    Ctl<TKorBitButton> btnClose{pnlButtons, "btnClose", {.msg = -9540}};
    // clang-format on
private:
    void ShowRecipients();
    void TakeRecipients();
    void TagTyped(TComponent*, QString& text, void*&);
    // Which tag came or went does not matter, as TakeRecipients reads them all again.
    void TagsChanged(TComponent*, int, const QString&) { TakeRecipients(); }
    void rehKullaniciBtnClick(TComponent*);
    void AddItem(const TNotificationAttachment& attachment);
    void AddLink(const std::optional<TKorFormLink>& link);
    void mnAttachFileClick(TComponent*);
    void mnAttachKorvanLinkClick(TComponent*);
    void BalantYaptr1Click(TComponent*);
    // Also called for Enter by LvFilesKeyDown, so it must not count on a mouse position.
    void LvFilesDblClick(TComponent*);
    void LvFilesKeyDown(TComponent*, uint16_t& key, unsigned shift);
    // Changed while the window is open, not just at its end.
    TNotificationMessage& message;
    const bool readOnly;
    // Serves both directions: numbers into names for the tags, names into numbers for the message.
    // Recipients are looked up with everyBranch set.
    TKullanPEngine users{{.everyBranch = true}};
};
