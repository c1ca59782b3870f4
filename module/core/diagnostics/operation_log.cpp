#include "module/core/diagnostics/operation_log.h"
#include "module/core/session/session.h"
#include "platform/system/error_log.h"
#include <QSysInfo>

bool WriteInternalLog(const QString& subject, const QString& text)
{
    const TBasisClass* session = CurrentSession();
    if (!session || session->State().LogSystemActive != 'E')
        return false;
    try {
        const TSessionState& state = session->State();
        const auto cell = [](const QString& value, int longest) -> db::Cell {
            return value.isEmpty() ? db::Cell() : value.left(longest).toStdString();
        };
        session->Connection().run(
            "insert into tblinternallog (tarih,kullanici_no,kullanici_isim,sube_kodu,modul_no,program_no,modulchoice,makine,konu,aciklama)"
            " values (localtimestamp(0),$1::int,$2,$3::int,$4::int,$5::int,$6,$7,$8,$9)",
            {std::to_string(session->User()), cell(state.KorvanUserName, 12), std::to_string(session->Branch()), std::to_string(session->Module()),
             std::to_string(session->Program()), cell(state.AktifMenuBaslik, 30), cell(QSysInfo::machineHostName(), 50), cell(subject, 50), cell(text, 2000)});
        return true;
    } catch (const std::exception& error) {
        LogError("WriteInternalLog", error.what());
        return false;
    }
}
