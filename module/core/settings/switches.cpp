/*
 * Answers how the program is set up from special parameters, cached parameter rows and the
 * presence of rows in tables. IsOn and HasRow answer no while there is no session. The mobile
 * address and the notification host take the stored text first and fall back on another source
 * when it is empty.
 */
#include "module/core/settings/switches.h"
#include "module/core/session/session.h"
#include "module/core/sql/one_run.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "platform/database/schema.h"
#include "module/core/settings/found_services.h"

static bool IsOn(int table, const char* column)
{
    const auto row = CurrentSession() ? GetCachedParamQuery(table) : nullptr;
    // A column that the row does not have reads as off, so HasField goes before the value.
    return row && row->HasField(column) && row->IsOn(column);
}

static const TSpecialParam webStyleDesktop{
    "INTERNAL_DESKTOP", "DESKTOP_WEB_STYLE", 44515, "The program runs on the web desktop, with files and printers"},
    ownTaskButtons{
        "INTERNAL_DESKTOP", "WS_EX_APPWINDOW", 44516, "Each window has a button of its own in the task bar."};

bool IsWebStyleDesktop() { return webStyleDesktop.IsOn(); }
bool UseAppWindowStyle() { return !IsWebStyleDesktop() && ownTaskButtons.IsOn(); }

static const TSpecialParam mobileSystem{"INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM", 1, 973};

// Either source can turn it on. The found setting counts by being there; its text is not looked
// at.
bool IsMobileErpSystem() { return mobileSystem.IsOn() || FoundSetting("INTERNAL_MOBILE", "MOBILE_ERP_SYSTEM"); }

static const TSpecialParam mobileAddress{"INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS", 1, 973};

QString GetMobileServiceAddress()
{
    const QString stored = mobileAddress.Value();
    return stored.isEmpty() ? FoundSetting("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS").value_or("") : stored;
}

static const TSpecialParam notificationHost{"NOTIFICATION", "HOST", 1, 973};

QString GetNotificationHost()
{
    const QString stored = notificationHost.Value().trimmed();
    return stored.isEmpty() ? HostOfAddress(SignOnServer()) : stored;
}

static const TSpecialParam notificationPort{"NOTIFICATON", "PORT", 1, 973};

int GetNotificationPort()
{
    // toInt gives 0 for an empty or unreadable text, so "abc", "0" and "-5" all end at 2024.
    const int port = notificationPort.Value().toInt();  // installations spell the group so
    return port > 0 ? port : 2024;
}

static const TSpecialParam plainGrids{
    "GRID", "PERFORMANS", 44518, "Programs, with ; between them, whose lists open in the plain", TSpecialParam::Text},
    plainGridsTurned{"PERFORMANS", "GRID", 44519, "The same as GRID/PERFORMANS.", TSpecialParam::Text};

bool IsPlainGridProgram(TProgramNo program)
{
    // Module 2 with program 15 looks for "2_15", and a whole entry must match, without blanks
    // around it. The ';' between the two parameters keeps the last entry of one apart from the
    // first of the other.
    const QString wanted = QString("%1_%2").arg(program.module).arg(program.program);
    // stored either way round
    return (plainGrids.Value() + ';' + plainGridsTurned.Value()).split(';').contains(wanted);
}

// Tables that come with a later part of the suite: without them the feature is not installed.
static bool HasRow(const char* table, const std::string& condition)
{
    // The catalogue is asked before the statement is sent, since a select from a table that is not
    // there would fail. The condition enters the text as it stands, so callers build it from
    // constants and numbers only.
    return CurrentSession() && db::CatalogueOf(table)
        && ReadOnce(db::Bound{"select 1 from " + std::string(table) + " where " + condition + " limit 1"})->Found();
}

static const TSpecialParam cargoWanted{
    "GENEL", "KARGO", 44336, "With E, shipments by cargo are in use.", TSpecialParam::Text};

bool IsCargoEnabled()
{
    if (cargoWanted.Value() == "E")
        return true;
    const auto firms = CurrentSession() ? GetCachedParamQueryBySQL("TBLPAZARYERIKARGOFIRMA") : nullptr;
    // A null list ends the loop at once. Firms of other branches do not count.
    for (int row = 0; firms && row < firms->RowCount(); row++)
        if (firms->Integer("SUBE_KODU", row) == NeededSession().Branch())
            return true;
    return false;
}

TQuestion<bool> ArchiveQuestion()
{
    return {QString("select 1 from silinenkayitlarparam where geri_alinabilsin='E' limit 1"),
        [](const CachedRows& settings) { return settings.Found(); }};
}
bool IsSilinenKayitlarAktif(TProgramNo program)
{
    // HasRow is reached only when the first answer is yes. Module 2 with program -1 asks for
    // modul_no=2 alone, with program 15 also for program_no=15.
    return AskOnce(ArchiveQuestion())
        && HasRow("silinenkayitlar_belgetipi",
            "aktif='E' and modul_no=" + std::to_string(program.module)
                + (program.program < 0 ? "" : " and program_no=" + std::to_string(program.program)));
}

static const TSpecialParam samePathGoesOn{"WORKFLOW", "ISAKISYOLU_AYNI_ISE_DEVAM_EDILSIN", 44422,
    "The approval of a corrected document goes on where it was while"};

bool IsWorkflowOnlineApprovalOn() { return IsOn(PRM_GENEL, "ISAKIS_ONLINE_ONAY_SISTEMI"); }
bool IsSamePathContinueOn() { return samePathGoesOn.IsOn(); }
bool IsTezgahCizelgeActive() { return IsOn(PRM_MRP, "TEZGAH_CIZELGE"); }
bool IsYearTransferless() { return HasRow("tbldevirsizlog", "true"); }
