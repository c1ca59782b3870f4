#include "module/core/session/session.h"
#include "module/ui/mail/send.h"
#include "module/ui/sms/sms_session.h"
#include "platform/system/suite_libraries.h"

// One message for each number. A number that cannot be used costs the others nothing, and is told of at the end.
static bool SendSMS(TBasisClass& session, bool, const QString& numbers, const QString& text, const QString& reference,
    const QString& account, const QString& person)
{
    SMSKopru messages(session.Module(), session.Program(), reference);
    messages.yeniMesajOturumu();
    QStringList refusals;
    int order = 0;
    for (const QString& number : numbers.split(';', Qt::SkipEmptyParts))
        try {
            messages.MesajEkle(text, number, ++order, account, person);
        } catch (const EKorvanWarning& refusal) {
            refusals += refusal.what();
        }
    messages.MesajlariGonder();
    if (!refusals.isEmpty())
        RaiseWarning(refusals.join('\n'));
    return order > 0 && !text.isEmpty();
}

[[maybe_unused]] static const bool smsRegistered = [] {
    RegisterExport<TSendSMS>("Sms", "SendSMS", SendSMS);
    return true;
}();
