/*
 * Builds a link to the document service's page by packing the request as JSON, enciphering it with
 * the shared key and vector, and putting the result into the query.
 */
#include "module/ui/services/document_service.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/ui/services/service_call.h"
#include "platform/system/code_page.h"
#include "platform/system/json.h"
#include "platform/system/secrets.h"
#include <QUrl>

QString DocumentServiceLink(int recordType, const QString& mark)
{
    static const QString setting = "DOKUMANSERVISADRES";
    QString address = GetCachedParamQuery(PRM_GENEL)->Text(setting).trimmed();
    if (address.isEmpty())
        RaiseWarning(Msg(33400, "The service is off; this setting is missing").arg(setting));
    if (!address.contains("://"))
        address.prepend("http://");
    CheckServiceAddress(address);
    while (address.endsWith('/'))
        address.chop(1);
    const TJsonObject request{{"integrationInfo", "KORVAN"}, {"operationType", 1},
        {"company", NeededSession().State().DatabaseName}, {"periodNo", YearOfDate(Today())},
        {"recordType", recordType}, {"guid", mark}, {"description", ""},
        {"linkExpireDate", QDateTime::currentDateTime().addDays(1).toString("dd.MM.yyyy HH:mm:ss")}};
    const QString code = EncipherText(ToAnsi(request.Text()),
        ToAnsi(NeededServiceSecret(DocumentServiceSettings, "ANAHTAR")),
        QByteArray::fromHex(NeededServiceSecret(DocumentServiceSettings, "VEKTOR").toLatin1()));
    // Percent-encoding turns "+", "/" and "=" into %2B, %2F and %3D, since a bare "+" in a query
    // is often read as a space. The five characters listed stay as they are.
    return address + "/ui/directory?code=" + QString::fromLatin1(QUrl::toPercentEncoding(code, "!'()*"));
}
