/*
 * Writes a row for each text through a stored procedure, taking user, module, program and menu
 * title from the session in force. The calls are collected first and handed to the connection
 * together.
 */
#include "module/core/diagnostics/operation_log.h"
#include "module/core/session/session.h"
#include "platform/system/error_log.h"
#include <QSysInfo>

bool WriteInternalLog(const QString& subject, const QStringList& texts)
{
    const TBasisClass* session = CurrentSession();
    // No session, or a flag other than 'E', ends here before the database is touched.
    if (!session || session->State().LogSystemActive != 'E')
        return false;
    // Covers fetching the connection as well as running the calls, so either failure is logged and
    // becomes false.
    try {
        std::vector<db::Bound> rows;
        for (const QString& text : texts)
            rows.push_back({"call ksp_internallogisle($1,$2,$3::int,$4::int,$5::int,$6,$7)",
                {subject.toStdString(), text.toStdString(), std::to_string(session->User()),
                    std::to_string(session->Module()), std::to_string(session->Program()),
                    session->State().AktifMenuBaslik.toStdString(), QSysInfo::machineHostName().toStdString()}});
        session->Connection().runMany(rows);
        return true;
    } catch (const std::exception& error) {
        LogError("WriteInternalLog", error.what());
        return false;
    }
}
