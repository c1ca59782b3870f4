// The files in an e-document: those that came with it, and those that the user wants to send along.
#pragma once
#include "module/edoc/engine/showing/attachments.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/button.h"
#include "platform/ui/controls/list.h"

// Runs the same handler for a double click on the list and for btnAc, so both ways of opening a
// file go through Chosen().
class TEDocAttachmentsForm : public TKorForm {
public:
    TEDocAttachmentsForm(TComponent* owner, std::vector<TEDocAttachment> attachments);
    bool NeedsFormNavigator() const override { return false; }
    // clang-format off
    Ctl<TListBox> lbDosyalar{this, "lbDosyalar", {.dblclick = ON(btnAcClick)}};
    Ctl<TButton> btnAc{this, "btnAc", {.msg = 31472, .click = ON(btnAcClick)}};
    Ctl<TButton> btnKaydet{this, "btnKaydet", {.msg = 31473, .click = ON(btnKaydetClick)}};
    Ctl<TButton> btnKapat{this, "btnKapat", {.msg = 31474}};
    // clang-format on
private:
    // A negative index counts as 0, so with no row chosen (-1) the first file is taken. There must
    // be at least one file, since at() throws on an empty vector; the viewer shows the button that
    // leads here only when the document has attachments.
    const TEDocAttachment& Chosen() const { return files.at(size_t(std::max(lbDosyalar->ItemIndex(), 0))); }
    void btnAcClick(TComponent*);
    void btnKaydetClick(TComponent*);
    // Const, so a reference handed out by Chosen() stays good for as long as the form lives.
    const std::vector<TEDocAttachment> files;
};

class TEDocAttachListForm : public TKorForm {
public:
    TEDocAttachListForm(TComponent* owner, const QStringList& files, const QString& documentNumber);
    bool NeedsFormNavigator() const override { return false; }
    QStringList Files() const;
    // clang-format off
    Ctl<TListBox> lbDosyalar{this, "lbDosyalar"};
    Ctl<TButton> btnEkle{this, "btnEkle", {.msg = 31475, .click = ON(btnEkleClick)}};
    Ctl<TButton> btnCikar{this, "btnCikar", {.msg = 31476, .click = ON(btnCikarClick)}};
    Ctl<TButton> btnTamam{this, "btnTamam", {.msg = 1015}};
    Ctl<TButton> btnIptal{this, "btnIptal", {.msg = 1029}};
    // clang-format on
private:
    void btnEkleClick(TComponent*);
    void btnCikarClick(TComponent*);
    // Adds to the caption that is there, so it may run only once for a window: a second run would
    // append the number again.
    void ShowNumber(TComponent*) { SetCaption(Caption() + " - " + number); }
    const QString number;
};

class TGnlFat;
void ShowAttachmentList(QString& list, const TGnlFat& document);  // paths parted by ";"; giving up leaves it
