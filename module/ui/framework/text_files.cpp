/*
 * Writes lines, a string or the contents of a memo or list box to a text file; both forms of
 * SaveToFile end in SaveStringsTo. On a web-style desktop the text goes to the temporary folder
 * and is then delivered by the host, unless the caller asked for a direct write.
 */
#include "module/ui/framework/text_files.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/switches.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"
#include "platform/system/whole_file.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/questions.h"
#include <QFileInfo>

QString TStringsControler::ChangeFileFolderToWeb(const QString& file)
{
    // Only the name is kept: /data/out/list.txt becomes list.txt in the temporary folder. No
    // separator is added here.
    return IsWebStyleDesktop() ? GetTempFolder() + QFileInfo(file).fileName() : file;
}

void TStringsControler::DownloadFile(const QString& file)
{
    if (IsWebStyleDesktop() && Host)
        Host->Deliver(file, "download");
}

void TStringsControler::SaveStringsTo(const TStrings& lines, const QString& file, const TTextFile& how)
{
    const QString target = how.direct ? file : ChangeFileFolderToWeb(file);
    // Without lines the file stays empty instead of holding a lone line break.
    const QByteArray text = QStringEncoder(how.encoding)(lines.Count() ? lines.Text() + '\n' : QString());
    if (const QString reason = WhyNotWhole(target, [&](QIODevice& out) { out.write(text); }); !reason.isEmpty())
        RaiseWarning(GetModuleMessageText(-9501).arg(target, reason));
    // Not reached when writing failed, because RaiseWarning raises.
    if (!how.direct)
        DownloadFile(target);
}

void TStringsControler::SaveToFile(const QString& text, const QString& file, const TTextFile& how)
{
    TStrings lines;
    lines.SetText(text);
    SaveStringsTo(lines, file, how);
}

void TStringsControler::SaveToFile(const TControl& control, const QString& file, const TTextFile& how)
{
    const auto* memo = dynamic_cast<const TMemo*>(&control);
    const auto* list = dynamic_cast<const TListBox*>(&control);
    // Other controls give an empty list, hence an empty file.
    SaveStringsTo(memo ? memo->Lines : list ? list->Items : TStrings(), file, how);
}
