#include "module/core/settings/switches.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "platform/database/schema.h"
#include "module/core/settings/found_services.h"

// Without a session every switch is off.
static bool IsSet(const char* group, const char* key) { return CurrentSession() && ReadSettingBool(group, key); }
static QString Value(const char* group, const char* key)
{
    return CurrentSession() ? ReadSettingValue(group, key) : QString();
}
static bool IsOn(int table, const char* column)
{
    const auto row = CurrentSession() ? GetCachedParamQuery(table) : nullptr;
    return row && row->HasField(column) && row->IsOn(column);
}

bool IsWebStyleDesktop() { return IsSet("INTERNAL_DESKTOP", "DESKTOP_WEB_STYLE"); }
bool UseAppWindowStyle() { return !IsWebStyleDesktop() && IsSet("INTERNAL_DESKTOP", "WS_EX_APPWINDOW"); }

bool IsMobileErpSystem()
{
    return IsSet("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM") || FoundSetting("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM");
}

QString GetMobileServiceAddress()
{
    const QString stored = Value("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS");
    return stored.isEmpty() ? FoundSetting("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS").value_or("") : stored;
}

QString GetNotificationHost()
{
    const QString stored = Value("NOTIFICATION", "HOST").trimmed();
    return stored.isEmpty() ? HostOfAddress(SignOnServer()) : stored;
}

int GetNotificationPort()
{
    const int port = Value("NOTIFICATON", "PORT").toInt();  // installations spell the group so
    return port > 0 ? port : 2024;
}

bool IsPlainGridProgram(TProgramNo program)
{
    const QString wanted = QString("%1_%2").arg(program.module).arg(program.program);
    // stored either way round
    return (Value("GRID", "PERFORMANS") + ';' + Value("PERFORMANS", "GRID")).split(';').contains(wanted);
}

// Tables that come with a later part of the suite: without them the feature is not installed.
static bool HasRow(const char* table, const std::string& condition)
{
    return CurrentSession() && db::CatalogueOf(table)
        && NeededSession()
               .Connection()
               .run("select 1 from " + std::string(table) + " where " + condition + " limit 1")
               ->rows()
        > 0;
}

bool IsCargoEnabled()
{
    if (Value("GENEL", "KARGO") == "E")
        return true;
    const auto firms = CurrentSession() ? GetCachedParamQueryBySQL("TBLPAZARYERIKARGOFIRMA") : nullptr;
    for (int row = 0; firms && row < firms->RowCount(); row++)
        if (firms->Integer("SUBE_KODU", row) == NeededSession().Branch())
            return true;
    return false;
}

bool IsSilinenKayitlarAktif(TProgramNo program)
{
    return HasRow("silinenkayitlarparam", "geri_alinabilsin='E'")
        && HasRow("silinenkayitlar_belgetipi",
            "aktif='E' and modul_no=" + std::to_string(program.module)
                + (program.program < 0 ? "" : " and program_no=" + std::to_string(program.program)));
}

bool IsWorkflowOnlineApprovalOn() { return IsOn(PRM_GENEL, "ISAKIS_ONLINE_ONAY_SISTEMI"); }
bool IsSamePathContinueOn() { return IsSet("WORKFLOW", "ISAKISYOLU_AYNI_ISE_DEVAM_EDILSIN"); }
bool IsTezgahCizelgeActive() { return IsOn(PRM_MRP, "TEZGAH_CIZELGE"); }
bool IsYearTransferless() { return HasRow("tbldevirsizlog", "true"); }
