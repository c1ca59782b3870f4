// For support: the traced steps of each visit to the totals become the first line of a file of the user's own.
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/totals/totals_tab.h"
#include "module/ui/framework/text_files.h"
#include "platform/system/paths.h"
#include <QFile>
#include <QRegularExpression>

static const TSpecialParam totalsTrace{
    "FATURA", "DEBUG", 44508, "The steps of the totals are written into a file. Only to look"};

void TToplamTab::Trace(const QString& step)
{
    if (totalsTrace.IsOn())
        FDbgList += step + QDateTime::currentDateTime().toString("dd.MM.yyyy hh:mm:ss");
}

void TToplamTab::WriteTrace()
{
    if (FDbgList.isEmpty())
        return;
    const QString user = QString(NeededSession().State().KorvanUserName).remove(QRegularExpression(R"([/\\:])"));
    const QString name = GetProgramDir() + "FATURALOG" + user + ".txt";
    QString text = std::exchange(FDbgList, {}).join(';') + ";\n";
    if (QFile earlier(name); earlier.open(QFile::ReadOnly))
        text += QString::fromUtf8(earlier.readAll());
    try {
        TStringsControler::SaveToFile(text, name, {.direct = true});
    } catch (const std::exception& error) {  // the document does not depend on it
        form.Report(Msg(22707, "The trace file could not be written:") + ' ' + QString::fromUtf8(error.what()));
    }
}
