// Attachments come from other users: nothing in them may choose a path, or run.
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/ui/links/form_link.h"
#include "module/ui/notify/notification.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/shell.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/questions.h"
#include <QFileInfo>
#include <QRegularExpression>
#include <QUrl>

void TNotificationAttachment::InsertFile(const QString& file, TNotificationAttachmentType kind)
{
    constexpr int megabytes = 5;
    const QFileInfo info(file);
    // The limit is 5 << 20 = 5,242,880 bytes; a file of exactly that size still passes. The size
    // is tested before the file is read into memory.
    if (info.size() > megabytes << 20)
        RaiseWarning(Msg(-6154, "A file of more than %1 MB cannot be attached.").arg(megabytes));
    Data = QString::fromLatin1(ReadWholeFile(file).toBase64());
    AttachmentType = kind;
    Description = info.fileName();
    FileName = file;
    // Only the last suffix counts: "a.tar.gz" gives ".gz".
    AttacmentExtension = info.suffix().isEmpty() ? QString() : '.' + info.suffix();
}

TNotificationAttachment AttachmentOfLink(const TKorFormLink& link)
{
    // The JSON is put into Base64 because Execute decodes it before it reads the link. A link
    // without controls has no first value, so its own description serves.
    return {.AttachmentType = TNotificationAttachmentType::KorvanLink,
        .Data = QString::fromLatin1(link.ToJsonFull().toUtf8().toBase64()),
        .Description = link.Controls.empty() ? link.Description : link.Controls.front().CtrlValue,
        .AttacmentExtension = ".korvanLnk"};
}

static QString PlainExtension(const QString& stored)  // letters and digits after a dot, or nothing
{
    // The anchors make the whole text match: "pdf" and ".pdf" both give ".pdf", while "tar.gz" or
    // "../x" gives nothing.
    static const QRegularExpression plain(R"(\A\.?([A-Za-z0-9]{1,16})\z)");
    const QString letters = plain.match(stored).captured(1);
    return letters.isEmpty() ? QString() : '.' + letters;
}

QString TNotificationAttachment::DecodeToFile() const
{
    // The name is a fresh GUID. Of what the sender wrote, only the checked extension gets into the
    // path.
    const QString file = GetTempFolder() + NewGuidText() + PlainExtension(AttacmentExtension);
    WriteWholeFile(file, QByteArray::fromBase64(Data.toLatin1()));
    return file;
}

static void OpenWebAddress(const QString& address)
{
    // Strict mode refuses a malformed address where the tolerant one would mend it. QUrl puts the
    // scheme into lower case, so "HTTP:" passes the comparison below.
    const QUrl url(address.trimmed(), QUrl::StrictMode);
    if (!url.isValid() || (url.scheme() != "http" && url.scheme() != "https"))
        RaiseWarning(Msg(33411, "Only addresses that begin with http or https") + '\n' + address);
    OpenWithShell(url.toString(QUrl::FullyEncoded));
}

static void OpenOrSave(const TNotificationAttachment& attachment)
{
    static const QStringList documents{
        ".pdf", ".txt", ".csv", ".xls", ".xlsx", ".doc", ".docx", ".pptx", ".png", ".jpg", ".jpeg", ".gif", ".bmp"};
    // Tested with the same PlainExtension that DecodeToFile uses, so the ending judged here is the
    // one the opened file gets. ".PDF" counts as ".pdf".
    if (documents.contains(PlainExtension(attachment.AttacmentExtension), Qt::CaseInsensitive)) {
        const QString file = attachment.DecodeToFile();
        return Host ? Host->Deliver(file, "open") : OpenWithShell(file);
    }
    TSaveDialog dialog(nullptr);
    // The description comes with the message, so characters that a file name cannot hold are
    // replaced before it is proposed.
    dialog.FileName = ReplaceFileNameChars(attachment.Description);
    dialog.Options += ofOverwritePrompt;
    if (dialog.Execute())
        WriteWholeFile(dialog.FileName, QByteArray::fromBase64(attachment.Data.toLatin1()));
}

void TNotificationAttachment::Execute() const
{
    switch (AttachmentType) {
    case TNotificationAttachmentType::HyperLink: return OpenWebAddress(Data);
    case TNotificationAttachmentType::Binaryfile: return OpenOrSave(*this);
    case TNotificationAttachmentType::KorvanLink:
        if (const auto link = TKorFormLink::Deserilize(QString::fromUtf8(QByteArray::fromBase64(Data.toLatin1()))))
            return link->LinkExecute();
        RaiseWarning(Msg(33412, "The attachment holds no link."));
    // FromJson casts the type without a check, so unknown numbers end here as well as
    // ClibBoardData, and nothing happens.
    default: return;
    }
}
