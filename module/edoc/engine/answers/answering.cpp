#include "module/edoc/engine/answers/answering.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"

// ---- The eight days

static QString LateText(const TLateAnswer& answer, const QDateTime& since, const QString& sinceWhat)
{
    if (IsZeroDate(since) || since.addDays(8) > answer.now)
        return {};
    const QString head = answer.number + ' ' + sinceWhat + ' ' + DateText(since) + "]\n";
    return answer.refuses ? head + Msg(4629, "It can no longer be refused.") + '\n'
            + Msg(4631, "You may return the goods or object by other legal means.")
                          : head + Msg(4630, "It counts as accepted and needs no answer.");
}

QString LateInvoiceAnswer(const QString& envelopeId, const TLateAnswer& answer)
{
    const CachedRows envelope = edoc::Read("select tarih from tblefatzarf where zarfid = $1 and tip = 2", {envelopeId});
    return LateText(answer, envelope.Date("tarih"), Msg(4628, "can no longer be answered. [Date of its envelope:"));
}

QString LateWaybillAnswer(const QDateTime& recorded, const TLateAnswer& answer)
{
    return LateText(answer, recorded, Msg(4876, "can no longer be answered. [Date of its record:"));
}

// ---- Sending

static bool SendDraftOfAnswer(
    const TAppRespAlias& answered, bool waybill, const TAnswerLog& log, const TMakeAnswer& make)
{
    TEnvelopeManager envelopes;
    envelopes.Irsaliye = waybill;
    envelopes.OnPrepareEnvelopeError = envelopes.OnPrepareEnvelopeSuccess = envelopes.OnSendEnvelopeSuccess = log;
    if (make)
        edoc::Atomically([&] {
            make();
            envelopes.PrepareAppResponseEnvelopes({answered});
            if (!envelopes.Errors.isEmpty())
                RaiseWarning(envelopes.Errors.join('\n'));
        });
    else
        envelopes.PrepareAppResponseEnvelopes({answered});
    envelopes.SendDocumentToplu();
    return envelopes.Errors.isEmpty();
}

bool SendInvoiceAnswer(const TReceivedInvoice& invoice, bool refuses, const TAnswerLog& log, const TMakeAnswer& make)
{
    if (!SendDraftOfAnswer({.FAppZarfID = invoice.envelopeId, .FAppUUID = invoice.uuid}, false, log, make))
        return false;
    try {
        SendAppResponseNotification(invoice.notice, refuses);
    } catch (const EConnectionError&) {
        throw;
    } catch (const std::runtime_error& error) {  // the answer is on its way all the same
        log(invoice.notice.GibNo + ": " + error.what());
    }
    return true;
}

bool SendWaybillAnswer(const QString& envelopeId, const QString& uuid, const TAnswerLog& log, const TMakeAnswer& make)
{
    return SendDraftOfAnswer({.FAppZarfID = envelopeId, .FAppUUID = uuid}, true, log, make);
}
