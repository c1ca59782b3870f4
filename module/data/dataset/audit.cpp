/*
 * Writes detail lines to the log, describes the running user for the row log and times statements
 * for the profiler. SendLogInformation takes the XML text that ExecutedSQLInfo builds from the
 * session and hands it to the connection as a setting. RunTraced stands in front of the
 * connection's run and gives back its result unchanged. The detail log and the profiler each have
 * a switch that is tested first.
 */
#include "module/data/dataset/audit.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include <QSysInfo>

void SetDetailLogFlag(TXKorSet& query, bool on) { query.SetLogIfEnabled(on || DetailLog.IsOn()); }

void WriteDetailLog(const QString& category, const QString& text)
{
    if (DetailLog.IsOn())
        WriteInternalLog(category, " DetayLog | " + text);
}

QString ExecutedSQLInfo()
{
    const TBasisClass& session = NeededSession();
    const TSessionState& state = session.State();
    QString info = R"(<?xml version="1.0" encoding="iso-8859-9"?><KorQInfo>)";
    const auto element = [&](const char* name, const QString& value) {
        const QString text = value.trimmed().replace("]]>", "]] >");  // the end of a CDATA part
        // Both arguments go in at one pass, so a "%1" inside a value stays as it is. An empty
        // value becomes one blank.
        info += QString("<%1><![CDATA[%2]]></%1>").arg(name, text.isEmpty() ? " " : text);
    };
    // Read once, at the first call, and kept as long as the process lives.
    static const QString computer = QSysInfo::machineHostName().trimmed().toUpper(),
                         login = qEnvironmentVariable("USER").trimmed().toUpper();
    element("MNo", QString::number(session.Module()));
    element("PNo", QString::number(session.Program()));
    element("NKul", QString::number(session.User()));
    element("LName", login);
    element("PCName", computer);
    element("Log", QString(state.LogSystemActive == 'E' ? 'E' : 'H'));
    element("OldLogRec", QString(state.DuzeltEskiTut == 'E' ? 'E' : 'H'));
    element("ExPrgName", "QMT");
    element("FrmCap", state.AktifMenuBaslik);
    return info + "</KorQInfo>\r\n";
}

void SendLogInformation(TXKorSet& set, TKorvanBaseDbConnection& connection)
{
    // Stays empty for a dataset that is not logged or without a session, and is sent all the same:
    // otherwise the connection would keep the data of an earlier statement.
    QString info;
    if (set.Log() && CurrentSession()) {
        info = ExecutedSQLInfo();
        set.fCustomLogQueryInfo(set, info);
    }
    connection.set("k.qinfo", info.toStdString());
}

std::unique_ptr<db::Result> RunTraced(
    TKorvanBaseDbConnection& connection, const std::string& sql, std::span<const db::Cell> parameters)
{
    if (!TKorProfiler::Instance().Active())
        return connection.run(sql, parameters);
    const auto start = std::chrono::steady_clock::now();
    auto result = connection.run(sql, parameters);
    const double passed = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    // A statement without columns, such as an UPDATE, notes the rows it changed, a SELECT those it
    // brought. When run raises, nothing is noted.
    DebugTrace("SQL", QString::fromStdString(sql),
        QString("%1 ms, %2")
            .arg(passed, 0, 'f', 1)
            .arg(result->columns().empty() ? result->affected() : qint64(result->rows())));
    return result;
}
