/*
 * Turns the data of a session into a JSON text and back. Both directions must use the same keys,
 * and the member Dbname goes under the key DbName. WebSocketSessionID is read but not written, so
 * a record that passes through both comes back without it.
 */
#include "module/ui/notify/session_info.h"
#include "platform/system/json.h"

QString TNotificationKorvanSessionInfo::Serialize() const
{
    // A login date that is not valid is written as 1900-01-01 00:00:00, so the key holds a date in
    // either case.
    return TJsonObject{{"UserId", UserId}, {"KorvanUserId", KorvanUserId}, {"BranchId", BranchId},
        {"UserName", UserName}, {"DbName", Dbname}, {"BasisClassHandle", BasisClassHandle}, {"PID", PID},
        {"LoginDate", RecordDateText(LoginDate)}, {"KorvanProgramId", KorvanProgramId}, {"IsletmeKodu", IsletmeKodu},
        {"Merkezmi", Merkezmi}, {"Log_Tutulacak", Log_Tutulacak}, {"IleriGuvenlikSistemi", IleriGuvenlikSistemi},
        {"Korvan_UserGrp", Korvan_UserGrp}, {"DeskhubVarMi", DeskhubVarMi}, {"CariKulTipi", CariKulTipi},
        {"MuhKulTip", MuhKulTip}, {"EsnekYapVarMi", EsnekYapVarMi}, {"LanguageId", LanguageId}, {"KorKey", KorKey}}
        .Text();
}

TNotificationKorvanSessionInfo TNotificationKorvanSessionInfo::Deserialize(const QString& text)
{
    const QJsonValue json = ParseJson(text);
    // The members have to be named in the order of their declaration, which C++ demands here. A
    // key that is missing or holds another type gives 0, false or an empty text.
    return {.UserId = json["UserId"].toInt(),
        .KorvanUserId = json["KorvanUserId"].toInt(),
        .BranchId = json["BranchId"].toInt(),
        .BasisClassHandle = json["BasisClassHandle"].toInt(),
        .UserName = json["UserName"].toString(),
        .WebSocketSessionID = json["WebSocketSessionID"].toString(),
        .LoginDate = DateOfIsoText(json["LoginDate"].toString()),
        .Dbname = json["DbName"].toString(),
        .PID = json["PID"].toInt(),
        .KorvanProgramId = json["KorvanProgramId"].toInt(),
        .IsletmeKodu = json["IsletmeKodu"].toInt(),
        .MuhKulTip = json["MuhKulTip"].toInt(),
        .Log_Tutulacak = json["Log_Tutulacak"].toString(),
        .CariKulTipi = json["CariKulTipi"].toInt(),
        .Korvan_UserGrp = json["Korvan_UserGrp"].toInt(),
        .EsnekYapVarMi = json["EsnekYapVarMi"].toBool(),
        .Merkezmi = json["Merkezmi"].toBool(),
        .DeskhubVarMi = json["DeskhubVarMi"].toBool(),
        .LanguageId = json["LanguageId"].toInt(),
        .IleriGuvenlikSistemi = json["IleriGuvenlikSistemi"].toString(),
        .KorKey = json["KorKey"].toString()};
}
