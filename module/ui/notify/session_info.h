// Who asks, and from where: the suite's services get it beside a request.
#pragma once
#include <QDateTime>

struct TNotificationKorvanSessionInfo {
    int UserId = 0, KorvanUserId = 0, BranchId = 0, BasisClassHandle = 0;  // the first: for single sign-on
    QString UserName{}, WebSocketSessionID{};
    QDateTime LoginDate{};
    QString Dbname{};
    int PID = 0, KorvanProgramId = 0, IsletmeKodu = 0, MuhKulTip = 0;
    QString Log_Tutulacak{};
    int CariKulTipi = 0, Korvan_UserGrp = 0;
    bool EsnekYapVarMi = false, Merkezmi = false, DeskhubVarMi = false;
    int LanguageId = 0;
    QString IleriGuvenlikSistemi{}, KorKey{};

    QString Serialize() const;
    static TNotificationKorvanSessionInfo Deserialize(const QString& text);
};

inline QString RecordDateText(const QDateTime& date)  // as the suite's JSON records hold dates
{
    return date.isValid() ? date.toString("yyyy-MM-dd HH:mm:ss") : "1900-01-01 00:00:00";
}
