// What the server's administrator types.
#pragma once
#include <QProcess>

inline bool HandToPsql(const std::string& socket, const std::string& script, const QString& port = "5432")
{
    QProcess psql;
    psql.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    psql.start("psql", {"-h", QString::fromStdString(socket), "-p", port, "-U", "postgres", "-qX"});
    psql.write(script.c_str());
    psql.closeWriteChannel();
    return psql.waitForFinished(-1) && psql.exitStatus() == QProcess::NormalExit && psql.exitCode() == 0;
}
