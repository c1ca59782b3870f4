// The terminal of "korvan --new-password": an administrator who has forgotten his gets a new one from the owner of the
// data folder, who reaches every record anyway.
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "platform/database/companies.h"
#include "platform/database/roles.h"
#include "platform/system/paths.h"
#include "platform/system/suite_libraries.h"
#include "platform/system/terminal.h"
#include "suite/companies/accounts.h"
#include <QFileInfo>
#include <unistd.h>

static db::Login Chosen(db::Login machine, const QString& company)
{
    if (!company.isEmpty())
        machine.company = company.toLower().toStdString();
    QStringList known;
    for (const std::string& name : db::CompaniesIn(*ConnectionFor(db::ProgramsOwn(machine))))
        known += QString::fromStdString(name);
    if (!known.contains(QString::fromStdString(machine.company), Qt::CaseInsensitive))
        RaiseWarning(Msg(42400, "There is no such company. There are: %1").arg(known.join(", ")));
    return machine;
}

static int NewPasswordFromTerminal(const db::Login& machine, const QStringList& arguments)
{
    if (QFileInfo(DataFolder()).ownerId() != geteuid())
        RaiseWarning(Msg(42401, "Only the owner of the folder %1 may do this.").arg(DataFolder()));
    TKorvanBaseDbConnection& company = *ConnectionFor(db::ProgramsOwn(Chosen(machine, arguments.value(0))));
    const QStringList administrators = AdministratorsOf(company);
    QString name = administrators.value(0);
    if (administrators.size() > 1)
        name = AskInTerminal(Msg(42402, "Whose password? %1:").arg(administrators.join(", ")));
    const QString password = AskInTerminal(Msg(42403, "The new password of %1:").arg(name), true);
    if (AskInTerminal(Msg(42404, "Once more:"), true) != password)
        RaiseWarning(Msg(42089, "The two passwords differ."));
    GiveNewPassword(company, name, password);
    std::puts(qUtf8Printable(Msg(42405, "%1 has a new password.").arg(name)));
    return 0;
}

[[maybe_unused]] static const bool newPasswordOffered =
    (RegisterExport("Sirket", "YoneticiParolasi", NewPasswordFromTerminal), true);
