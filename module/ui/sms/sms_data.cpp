/*
 * Turns typed telephone numbers into the form the service expects, and the service's JSON answers
 * into structs. An answer that is not a JSON object is kept as text under a special error code
 * instead of raising here.
 */
#include "module/ui/sms/sms_data.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"
#include "platform/system/json.h"
#include <QJsonArray>
#include <QRegularExpression>

QString TurkishSubscriberNumber(const QString& typed)
{
    // Both alternatives capture into group 1. "0532 000 00 01" loses its spaces, then its 0, and
    // gives "5320000001". Without a prefix, one to ten digits pass if the first is not 0. "+49"
    // fits neither alternative, so it raises.
    static const QRegularExpression others("[^0-9+]"),
        turkish(R"(\A(?|(?:\+90|0090|90|0)([1-9]\d{9})|([1-9]\d{0,9}))\z)");
    const QString number = turkish.match(QString(typed).remove(others)).captured(1);
    if (number.isEmpty())
        RaiseWarning(Msg(33500, "Not a telephone number in Turkey").arg(typed.trimmed()));
    return number;
}

TSMSResponseData TSMSResponseDataFactory::GetSMSResponseData(const QString& text)
{
    const QJsonValue json = ParseJson(text);
    // The raw text is kept so that the log can still show what came.
    if (!json.isObject())
        return {.FErrorCode = TSMSResponseData::Unreadable, .FResponseText = text};
    const auto number = [&](const char* name) { return int(JsonAsInteger(json[name])); };
    return {.FResponseCode = uint8_t(number("error")),
        .FErrorCode = JsonAsText(json["error"]),
        .FResponseText = text,
        .FResponseMsg = JsonAsText(json["message"]),
        .FQueueId = number("queueId"),
        .FContactCount = number("contactCount"),
        .FMessageCount = number("messageCount"),
        .FBlacklistCount = number("blacklistCount"),
        .FZombieCount = number("zombieCount")};
}

TSMSReportDataList TSMSResponseDataFactory::GetSMSReportDataList(const QString& text)
{
    TSMSReportDataList reports;
    // Anything but an array yields an empty list.
    for (const QJsonValue item : ParseJson(text).toArray())
        if (!JsonAsText(item["queueId"]).isEmpty())
            reports.push_back(
                {JsonAsText(item["reason"]), JsonAsText(item["receiver"]), int(JsonAsInteger(item["queueId"])),
                    JsonAsText(item["deliveryDate"]), int(JsonAsInteger(item["status"]))});
    return reports;
}
