#include "module/edoc/engine/answers/stored_answers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/response_documents.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"

static void MarkAsAnswered(const QStringList& documents, bool answered)
{
    edoc::Run(Sql("update tblefatura set responsecode = %1 where ftirsip in ('2', '4') and uuid in %2", int(answered),
        documents));
}

// ---- Drafts

void DeleteAnswerDrafts(const QStringList& answerIds, TAnswered kind)
{
    edoc::Atomically([&] {
        const CachedRows drafts = edoc::Read(
            Sql("select yanitid, refzarfid from tblefatyanit where yanitid in %1 and yedek3 is null "
                "and (coalesce(yedek10, 'H') = 'E') = (%2 = 1) order by yanitid for update",
                answerIds, int(kind == TAnswered::Waybills)));
        if (drafts.RowCount() < answerIds.size())
            RaiseWarning(Msg(31614, "A chosen answer has been sent or deleted meanwhile. Nothing was deleted."));
        QStringList documents;
        for (int row = 0; row < drafts.RowCount(); row++)
            documents << drafts.Text("refzarfid", row);
        edoc::Run(Sql("delete from tblefatyanit where yanitid in %1", answerIds));
        MarkAsAnswered(documents, false);
    });
}

// ---- Sent answers

namespace {
struct TSentAnswer {
    int envelopeKey = 0;
    QString envelopeId, document, letter;
    bool waybill = false;
};

// The envelope is locked first, as its sending does.
std::optional<TSentAnswer> LockSentAnswer(const QString& id, bool (*allows)(const QString& id))
{
    const int envelope = edoc::Read("select yedek3 from tblefatyanit where yanitid = $1", {id}).Integer("yedek3");
    const CachedRows carrier = edoc::Read("select zarfid from tblefatzarf where inckeyno = $1 for update", {envelope});
    const CachedRows answer = edoc::Read("select refzarfid, yedek1, yedek10 from tblefatyanit where yanitid = $1 and "
                                         "coalesce(yedek3, 0) = $2 for update",
        {id, envelope});
    if (!answer.Found())
        return {};
    if (!allows(id))
        RaiseWarning(Msg(31615, "The state of the answer has changed meanwhile. It no longer allows this."));
    return TSentAnswer{.envelopeKey = envelope,
        .envelopeId = carrier.Text("zarfid"),
        .document = answer.Text("refzarfid"),
        .letter = answer.Text("yedek1"),
        .waybill = answer.Text("yedek10") == "E"};
}

void DeleteItsEnvelope(const TSentAnswer& answer)
{
    if (!edoc::Run("delete from tblefatzarf where inckeyno = $1", {answer.envelopeKey}))
        return;
    edoc::Log(answer.waybill ? edoc::lkWaybill : edoc::lkInvoice,
        Msg(31340, "%1 deleted the envelope %2.").arg(edoc::UserName(), answer.envelopeId));
}
}

// Answers to waybills have no state that forbids it: whoever has the right to delete them decides.
static bool MayBeDeleted(const QString& id)
{
    return CanDeleteResponse(id)
        || edoc::Read("select 1 from tblefatyanit where yanitid = $1 and yedek10 = 'E'", {id}).Found();
}

bool DeleteSentAnswer(const QString& answerId)
{
    bool found = false;
    edoc::Atomically([&] {
        const auto answer = LockSentAnswer(answerId, MayBeDeleted);
        if (!answer)
            return;
        edoc::Run("delete from tblefatyanit where yanitid = $1", {answerId});
        DeleteItsEnvelope(*answer);
        MarkAsAnswered({answer->document}, false);
        found = true;
    });
    return found;
}

bool ReturnAnswerToDrafts(const QString& answerId)
{
    bool found = false;
    edoc::Atomically([&] {
        const auto answer = LockSentAnswer(answerId, CanResendResponse);
        if (!answer)
            return;
        DeleteItsEnvelope(*answer);
        MarkAsAnswered({answer->document}, true);
        edoc::Run("update tblefatyanit set yedek3 = null, durum = $2 where yanitid = $1",
            {answerId, ResponseStatusOf(answer->letter, answer->waybill)});
        found = true;
    });
    return found;
}
