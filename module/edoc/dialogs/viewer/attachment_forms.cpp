/*
 * Two windows for the attachments of e-documents: one opens or saves those that were received, the
 * other collects the paths of files to be sent. The first holds the contents in memory and writes
 * them to disk only on a click. The second keeps its paths in the list box alone, and
 * ShowAttachmentList turns them from and into one text joined by semicolons.
 */
#include "module/edoc/dialogs/viewer/attachment_forms.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/dialogs/viewer/pdf_files.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/ui/dialogs.h"
#include <QFileInfo>

// ---- Received

TEDocAttachmentsForm::TEDocAttachmentsForm(TComponent* owner, std::vector<TEDocAttachment> attachments)
    : TKorForm(owner, "EDocAttachmentsForm", {.tag = 31471, .width = 480, .height = 260, .catalogue = 1}),
      files(std::move(attachments))
{
    // Reads the member, since the parameter has been moved from. Sizes are rounded up to whole KB:
    // 1 byte shows as 1, 1025 bytes as 2.
    for (const TEDocAttachment& file : files)
        lbDosyalar->Items.Add(
            QString("%1  (%2 KB)").arg(file.name, QString::number((file.content.size() + 1023) / 1024)));
    lbDosyalar->SetItemIndex(0);
    btnAc->Default = true;
    MakeCancelButton(*btnKapat);
}

// The desktop might run what it is asked to open, so a stranger's file of another type is only saved.
void TEDocAttachmentsForm::btnAcClick(TComponent* sender)
{
    static const QStringList readable{"pdf", "png", "jpg", "jpeg", "gif", "tif", "tiff", "txt", "docx", "xlsx"};
    // Only the last suffix counts, in either case: "A.PDF" is opened, "a.pdf.sh" is saved, and so
    // is a name without a suffix.
    if (!readable.contains(QFileInfo(Chosen().name).suffix(), Qt::CaseInsensitive))
        return btnKaydetClick(sender);
    const QString file = MakePdfPath() + '/' + Chosen().name;
    WriteWholeFile(file, Chosen().content);
    HandToHost(file, "open");
}

void TEDocAttachmentsForm::btnKaydetClick(TComponent*)
{
    TSaveDialog dialog(this);
    dialog.FileName = Chosen().name;
    dialog.Options += ofOverwritePrompt;
    if (dialog.Execute())
        WriteWholeFile(dialog.FileName, Chosen().content);
}

// ---- To be sent

TEDocAttachListForm::TEDocAttachListForm(TComponent* owner, const QStringList& files, const QString& documentNumber)
    : TKorForm(owner, "EDocAttachListForm", {.tag = 31471, .width = 560, .height = 260, .catalogue = 1}),
      number(documentNumber)
{
    OnShow = Method(this, &TEDocAttachListForm::ShowNumber);
    lbDosyalar->Items.AddStrings(files);
    btnTamam->ModalResult = mrOk;
    btnTamam->Default = true;
    MakeCancelButton(*btnIptal);
}

QStringList TEDocAttachListForm::Files() const
{
    QStringList files;
    for (int i = 0; i < lbDosyalar->Items.Count(); i++)
        files += lbDosyalar->Items[i];
    return files;
}

void TEDocAttachListForm::btnEkleClick(TComponent*)
{
    TOpenDialog dialog(this);
    dialog.Options = {ofAllowMultiSelect, ofFileMustExist};
    if (!dialog.Execute())
        return;
    for (const QString& file : dialog.Files) {
        // The semicolon separates the paths in the joined text, so "/a;b.pdf" would come back as
        // two files.
        if (file.contains(';'))
            RaiseWarning(Msg(31477, "The path of an attachment") + '\n' + file);
        // A path already in the list is not added twice.
        if (!Files().contains(file))
            lbDosyalar->Items.Add(file);
    }
    lbDosyalar->SetItemIndex(lbDosyalar->Items.Count() - 1);
}

void TEDocAttachListForm::btnCikarClick(TComponent*)
{
    // The index is negative when no row is selected, and then nothing is removed.
    if (lbDosyalar->ItemIndex() >= 0)
        lbDosyalar->Items.Delete(lbDosyalar->ItemIndex());
}

void ShowAttachmentList(QString& list, const TGnlFat& document)
{
    // Skipping empty parts makes an empty text an empty list, not one blank row.
    const auto form = NewDialog<TEDocAttachListForm>(
        nullptr, list.split(';', Qt::SkipEmptyParts), document.Ust.FatIrs_No);
    // Unless OK is pressed, the caller's text stays as it was.
    if (form->ShowModal() == mrOk)
        list = form->Files().join(';');
}
