/*
 * Turns a message into JSON and posts it to the mobile service, and renders HTML into a PDF that
 * such a message can name. The PDF has to be made first and its name put into PDF_FILENAME,
 * because DoSend fixes the JSON at the moment it is called.
 */
#include "module/ui/notify/mobile_notification.h"
#include "module/core/settings/switches.h"
#include "module/core/text/text.h"
#include "module/ui/notify/notification.h"
#include "module/ui/services/after_commit.h"
#include "module/ui/services/json_client.h"
#include "platform/system/paths.h"
#include "platform/ui/controls/web_view.h"
#include <QDir>

QString TMobilNotificationMessage::Serialize() const
{
    TJsonObject json{{"ID", ID}, {"SSOUSERID", SSOUSERID},
        {"COMPANY", COMPANY.isEmpty() ? NotificationCompany() : COMPANY}, {"DATE", IsoDateText(DATE)},
        {"DESCRIPTION", DESCRIPTION}, {"PRIORITY", int(PRIORITY)}, {"STATUS", int(STATUS)}, {"TYPE", int(NOTIF_TYPE)},
        {"PDF_FILENAME", PDF_FILENAME}};
    if (DOCUMENT)
        json.Add("DOCUMENT",
            TJsonObject{
                {"Id", DOCUMENT->DOCUMENT_ID}, {"No", DOCUMENT->DOCUMENT_NO}, {"Type", DOCUMENT->DOCUMENT_TYPE}});
    return json.Text();
}

void TMobilNotificationMessage::DoSend() const
{
    // The JSON is made now, so the object may change or die before the commit. The address and the
    // trusted key are fetched only when the message goes out.
    AfterCommit([json = Serialize()] {
        QString service = GetMobileServiceAddress();
        if (service.isEmpty())
            service = NeededServiceSetting("INTERNAL_MOBILE", "MOBILE_ERP_SERVICE_ADDRESS");
        VRestClient().POST2JSON(
            service + "/api/v1.0/notifications/sendNotification", json, "Trustedkey:" + BuildTrustedKey());
    });
}

QString MakeMobileNotificationPdf(const QString& html)
{
    const QString folder = DataFolder() + "MobilBildirim/", name = NewGuidText();
    TKorWebBrowser browser(nullptr);
    browser.LoadFromString(html);
    // The folder must exist before the browser saves into it; if it cannot be made, saving is not
    // tried.
    return QDir().mkpath(folder) && !browser.SaveAsPdf(folder + name + ".pdf").isEmpty() ? name : QString();
}
