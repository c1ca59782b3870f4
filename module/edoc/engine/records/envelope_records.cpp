/*
 * Keeps stored envelopes, drafts and answers in step with the rows that point at them. Two lists
 * of status codes tell what may be sent again and what may be deleted; the questions about an
 * envelope or an answer look up its stored status and ask them. The deletions run through
 * DeleteAtomically: they lock the rows first, then delete them, and then remove the source link
 * rows or set them back so that they wait again. Most of the steps depend on an earlier one, so
 * their order matters.
 */
#include "module/edoc/engine/records/envelope_records.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"
#include <QJsonDocument>
#include <QJsonObject>

bool IsResendableStatus(int status)
{
    // The binary search needs ascending codes: a new one put in the wrong place may not be found.
    static constexpr int codes[] = {1110, 1111, 1120, 1130, 1131, 1132, 1133, 1140, 1141, 1142, 1143, 1161, 1170, 1175,
        1176, 1180, 1182, 1183, 1190, 1195, 1215};
    return std::ranges::binary_search(codes, status);
}

bool IsRejectedStatus(int status)
{
    // Sorted for the same search. No code stands in both lists, so a status is never resendable
    // and rejected at once: 1161 may be sent again, 1160 and 1162 are rejected.
    static constexpr int codes[] = {-1, 1150, 1160, 1162, 1163, 1171, 1172, 1177, 1181, 1230};
    return std::ranges::binary_search(codes, status);
}

// ---- Envelopes, of any branch: lists may show them all. One that a company sends to itself stands twice; the sent one
// is meant then.

static CachedRows EnvelopeOfId(const QString& id, const QString& lock = {})
{
    // Ordering by tip puts the sent row (1) before the received one (2), so the limit picks the
    // sent one when an id stands twice. `lock` goes behind the limit, where a locking clause
    // belongs.
    return edoc::Read(
        "select inckeyno, durum, tip, sube_kodu from tblefatzarf where zarfid = $1 order by tip limit 1" + lock, {id});
}

bool CanResendEnvelope(const QString& envelopeId)
{
    const CachedRows envelope = EnvelopeOfId(envelopeId);
    // The lookup finds envelopes of any branch, so the branch has to be compared here.
    return IsResendableStatus(envelope.Integer("durum")) && envelope.Integer("sube_kodu") == NeededSession().Branch();
}

bool IsEnvelopeRejected(const QString& envelopeId, int& status)
{
    const CachedRows envelope = EnvelopeOfId(envelopeId);
    if (envelope.Found())
        status = envelope.Integer("durum");
    // Found() is asked again because status may still hold the caller's own value, which says
    // nothing about this envelope.
    return envelope.Found() && IsRejectedStatus(status);
}

// Updates by the key that was looked up and not by zarfid: of an envelope that stands twice, only
// the sent row changes.
bool SetEnvelopeStatus(const QString& envelopeId, int status)
{
    return edoc::Run("update tblefatzarf set durum = $2 where inckeyno = $1",
        {EnvelopeOfId(envelopeId).Integer("inckeyno"), status});
}

// Turns a database error in the work into a warning with the same text, so callers of the
// deletions meet it as they meet the other refusals.
static void DeleteAtomically(const std::function<void()>& work)
{
    try {
        edoc::Atomically(work);
    } catch (const EKorDataBaseError& error) {
        RaiseWarning(error.what());
    }
}

static std::vector<int> KeysOfRows(const CachedRows& rows)
{
    std::vector<int> keys;
    for (int row = 0; row < rows.RowCount(); ++row)
        keys.push_back(rows.Integer("inckeyno", row));
    return keys;
}

void DeleteEnvelope(const QString& envelopeId, bool isWaybill)
{
    DeleteAtomically([&] {
        const CachedRows envelope = EnvelopeOfId(envelopeId, " for update");
        // An envelope that is already gone ends the work quietly, without an entry in the log.
        if (!envelope.Found())
            return;
        const bool received = envelope.Integer("tip") == boxReceived;
        // Both directions of an envelope sent to oneself share one zarfid. Comparing the kind test
        // with `received` takes this direction's documents alone: kinds 2 and 4 for a received
        // envelope, the other kinds for a sent one. The returned keys are what the link rows below
        // refer to.
        const std::vector<int> documents = KeysOfRows(
            edoc::Read("delete from tblefatura where zarfid = $1 and (ftirsip in ('2', '4')) = $2 returning inckeyno",
                {envelopeId, received}));
        if (!documents.empty()) {
            const QString ofThem = " where efatinckeyno in " + KeyList(documents);
            // With DocumentsComeByApi on, the header rows of sent invoices stay and wait again,
            // with durum 0 and no document key. Waybills, received invoices and everything without
            // that setting lose their link rows.
            if (!isWaybill && !received && DocumentsComeByApi.IsOn())
                edoc::Run("update tblefatmas set durum = 0, efatinckeyno = 0" + ofThem);
            else
                edoc::Run(QString("delete from ") + GetSourceLinkTable(isWaybill) + ofThem);
            // Answers are tied to the envelope by either column, so both are asked.
            edoc::Run("delete from tblefatyanit where zarfid = $1 or refzarfid = $1", {envelopeId});
        }
        // By key again, so that the second row of an envelope sent to oneself stays.
        edoc::Run("delete from tblefatzarf where inckeyno = $1", {envelope.Integer("inckeyno")});
        edoc::Log(isWaybill ? edoc::lkWaybill : edoc::lkInvoice,
            Msg(31340, "%1 deleted the envelope %2.").arg(edoc::UserName(), envelopeId));
    });
}

static int ResponseStatus(const QString& id)
{
    return edoc::Read("select durum from tblefatyanit where yanitid = $1", {id}).Integer("durum");
}
bool CanDeleteResponse(const QString& responseId) { return IsRejectedStatus(ResponseStatus(responseId)); }
bool CanResendResponse(const QString& responseId) { return IsResendableStatus(ResponseStatus(responseId)); }

// ---- Drafts

QString TEfatKeyData::ToJson() const
{
    return QJsonDocument(QJsonObject{{"Fatirs_No", Fatirs_No}, {"GibFatirs_no", GibFatirs_no}, {"ZarfId", ZarfId},
                             {"EfatInckeyno", EfatInckeyno}, {"IsApi", IsApi}, {"CariKodu", CariKodu}})
        .toJson(QJsonDocument::Compact);
}

QString TEArsivKeyData::ToJson() const
{
    return QJsonDocument(QJsonObject{{"Fatirs_No", Fatirs_No}, {"GibFatirs_no", GibFatirs_no},
                             {"EArsivInckeyno", EArsivInckeyno}, {"CariKodu", CariKodu}})
        .toJson(QJsonDocument::Compact);
}

// Answers the keys of the rows that were still there. `sent`: the column that a draft has no value in.
static std::vector<int> DeleteDraftRows(
    const char* table, const char* sent, const std::vector<int>& keys, const QStringList& kinds)
{
    // Locks in key order, so that two deletions of overlapping drafts wait for one another instead
    // of deadlocking. Keys that are gone or of another kind are just not among the rows.
    const CachedRows rows = edoc::Read(
        Sql("select inckeyno, gib_fatirs_no, %2 sent from %1 where ftirsip in %3 and inckeyno in %4 "
            "order by inckeyno for update",
            SqlPiece{table}, SqlPiece{sent}, kinds, SqlPiece{KeyList(keys)}));
    // Checked under the lock and before anything is deleted: a single row with a value in the sent
    // column raises, and none of the drafts goes.
    for (int row = 0; row < rows.RowCount(); ++row)
        if (!rows.IsNull("sent", row))
            RaiseWarning(Msg(31341, "%1 has been sent meanwhile. It is no draft any more.")
                             .arg(rows.Text("gib_fatirs_no", row)));
    const std::vector<int> found = KeysOfRows(rows);
    edoc::Run(Sql("delete from %1 where inckeyno in %2", SqlPiece{table}, SqlPiece{KeyList(found)}));
    return found;
}

void DeleteEDocumentDrafts(const std::vector<TEfatKeyData>& keys, QChar kindCode, bool isWaybill, bool bothWaybillKinds)
{
    // `bothWaybillKinds` counts for waybills alone; for an invoice the kind is `kindCode`,
    // whatever the flag says.
    const QStringList kinds = isWaybill && bothWaybillKinds ? QStringList{"3", "A", "E"} : QStringList{kindCode};
    std::vector<int> all, handedIn;
    for (const TEfatKeyData& key : keys) {
        all.push_back(key.EfatInckeyno);
        if (key.IsApi)
            handedIn.push_back(key.EfatInckeyno);
    }
    DeleteAtomically([&] {
        const SqlPiece table{GetSourceLinkTable(isWaybill)};
        const SqlPiece deleted{KeyList(DeleteDraftRows("tblefatura", "zarfid", all, kinds))};
        // The handed-in rows lose their document key first, so the delete below no longer finds
        // them. With drafts 5 and 6, of which 6 was handed in, the row of 6 is reset to durum 0
        // and the row of 5 is deleted; in the other order both would be gone.
        edoc::Run(Sql("update %1 set durum = 0, efatinckeyno = 0 where efatinckeyno in %2 and efatinckeyno in %3",
            table, deleted, SqlPiece{KeyList(handedIn)}));
        edoc::Run(Sql("delete from %1 where efatinckeyno in %2", table, deleted));
    });
}

void DeleteEArchiveDrafts(const std::vector<TEArsivKeyData>& keys, bool resetSourceRows, QChar kindCode)
{
    std::vector<int> all;
    for (const TEArsivKeyData& key : keys)
        all.push_back(key.EArsivInckeyno);
    DeleteAtomically([&] {
        const std::vector<int> deleted = DeleteDraftRows("tblearsiv", "earsivid", all, {kindCode});
        // Unlike the rows of e-invoice drafts, these are never deleted here: they keep
        // earsinckeyno and only go back to durum 0, and that only on request.
        if (resetSourceRows)
            edoc::Run("update tblearsivmas set durum = 0 where earsinckeyno in " + KeyList(deleted));
    });
}

// ---- Marks and aliases

bool IsResendDraft(int eInvoiceKey)
{
    return edoc::Read("select 1 from tblefatura where inckeyno = $1 and yedek12 = 'R'", {eInvoiceKey}).Found();
}

bool IsEInvoicePrinted(int eInvoiceKey)
{
    return edoc::Read("select 1 from tblefatura where inckeyno = $1 and yedek1 = 'E'", {eInvoiceKey}).Found();
}

void MarkEInvoicePrinted(int eInvoiceKey)
{
    // The letter that IsEInvoicePrinted looks for; the document lists show the same column as
    // BASIM and filter by it.
    edoc::Run("update tblefatura set yedek1 = 'E' where inckeyno = $1", {eInvoiceKey});
}

QString GetCustomerAlias(
    const QString& taxNumber, const QString& customerCode, const QString& secondCustomerCode, bool isEWaybill)
{
    // nullif makes an empty alias count as none, so coalesce moves on from the second customer to
    // the customer and then to the lowest registered alias in sort order. For a waybill %2 becomes
    // eirs, and the last step reads eirsalias from eirscariekr by eirsvergi.
    const QString sql = QString(
        "select coalesce((select nullif(%1, '') from casabitek where cari_kod = $1), "
        "(select nullif(%1, '') from casabitek where cari_kod = $2), (select min(%2alias) from "
        "%2cariekr where %2vergi = $3)) alias")
                            .arg(isEWaybill ? "carieirsalias" : "carialias", isEWaybill ? "eirs" : "efat");
    return edoc::Read(sql, {secondCustomerCode, customerCode, taxNumber}).Text("alias");
}
