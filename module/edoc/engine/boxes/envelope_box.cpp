/*
 * Carries out what users do in the lists of sent and received envelopes: show contents and
 * answers, query the service, delete, resend, rebuild and load from a file. TEnvelopeBoxRules
 * holds just the box and the kind of document; the rest is read from the database on each call.
 * Rights come from RightTo, while the state of an envelope decides on deleting and resending. What
 * a list shows may be out of date, so Delete compares the stored status under a lock before it
 * acts.
 */
#include "module/edoc/engine/boxes/envelope_box.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/administrator.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/key_list.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/texts.h"
#include "module/invoice/document/links/year_transfer.h"
#include "module/ui/schedule/task.h"
#include "platform/database/errors.h"

// ---- Rights: each action has a program of its own.

static Verdict RightTo(TBoxAction action, bool waybills)
{
    // Indexed by TBoxAction, so both tables must keep the order of that enum and grow with it. For
    // example baDelete, which is 2, gives 95 for invoices and 144 for waybills. Invoices use 95
    // for deleting an answer too, whereas waybills have 150 for that.
    static constexpr int ofInvoices[] = {94, 93, 95, 96, 95, 96}, ofWaybills[] = {94, 142, 144, 149, 150, 149};
    return CheckDateLockForDate({1, (waybills ? ofWaybills : ofInvoices)[action]}, poView);
}

bool TEnvelopeBoxRules::MayDo(TBoxAction action) const { return RightTo(action, Waybills).allowed; }

// The raising twin of MayDo, for actions that must stop with the reason.
void TEnvelopeBoxRules::Need(TBoxAction action) const
{
    if (const Verdict right = RightTo(action, Waybills); !right)
        RaiseWarning(right.reason);
}

// ---- What an envelope holds

std::vector<std::unique_ptr<TBoxDocument>> TEnvelopeBoxRules::Documents(const QString& envelopeId) const
{
    // Documents are filtered by direction as well as by envelope id, because ftirsip 2 and 4 mark
    // received ones.
    const bool received = Box == boxReceived;
    // The amounts are those of our own invoice where there is one.
    const CachedRows rows = edoc::Read(Waybills
            ? "select e.inckeyno, e.fatirs_no, e.gib_fatirs_no, e.tarih, e.yedek1, e.uuid, m.profileid, "
              "eirsdurum(e.zarfid, e.uuid, e.ftirsip) durum from tblefatura e "
              "left join tbleirsmas m on m.efatinckeyno = e.inckeyno "
              "where e.zarfid = $1 and (e.ftirsip in ('2', '4')) = $2 order by e.inckeyno"
            : "select e.inckeyno, e.fatirs_no, e.gib_fatirs_no, e.tarih, e.yedek1, e.uuid, m.profileid, "
              "efatdurum(e.zarfid, e.uuid, e.ftirsip) durum, coalesce(f.bruttutar, m.bruttutar) brut, "
              "coalesce(f.kdv, m.kdv) kdv, coalesce(f.f_yedek3, m.otv) otv, coalesce(f.geneltoplam, m.geneltoplam) "
              "toplam "
              "from tblefatura e left join tblefatmas m on m.efatinckeyno = e.inckeyno "
              "left join tblfatuirs f on (f.sube_kodu, f.ftirsip, f.fatirs_no, f.cari_kodu) = "
              "(e.sube_kodu, e.ftirsip, e.fatirs_no, e.cari_kodu) "
              "where e.zarfid = $1 and (e.ftirsip in ('2', '4')) = $2 order by e.inckeyno",
        {envelopeId, received ? "t" : "f"});
    std::vector<std::unique_ptr<TBoxDocument>> documents;
    for (int row = 0; row < rows.RowCount(); ++row) {
        auto document = std::make_unique<TBoxDocument>(rows.Integer("inckeyno", row), rows.Text("fatirs_no", row),
            rows.Text("gib_fatirs_no", row), TaskDateText(rows.Date("tarih", row)));
        // The waybill statement selects no amounts, so these fields keep their zeros.
        if (!Waybills) {
            document->Brut = rows.Float("brut", row);
            document->Kdv = rows.Float("kdv", row);
            document->Otv = rows.Float("otv", row);
            document->Toplam = rows.Float("toplam", row);
        }
        const int profile = rows.Integer("profileid", row);
        document->Basildi = rows.Text("yedek1", row) == "E" ? Msg(1085, "Yes") : Msg(1086, "No");
        // A received export invoice shows no scenario; a sent one does.
        document->Senaryo = received && !Waybills && profile == epExport ? QString() : ScenarioText(profile, Waybills);
        document->State = rows.Text("durum", row);
        document->Yanit = AnswerText(document->State);
        document->Uuid = rows.Text("uuid", row);
        documents.push_back(std::move(document));
    }
    return documents;
}

// Anything but K counts as refused for an invoice and, apart from R, as partly accepted for a
// waybill. Callers must therefore rule out an empty letter first.
static QString AnswerText(const QString& letter, bool waybill)
{
    if (!waybill)
        return letter == "K" ? Msg(4578, "Accepted") : Msg(4579, "Refused");
    return letter == "K" ? Msg(4873, "Waybill accepted")
        : letter == "R"  ? Msg(4874, "Waybill refused")
                         : Msg(4875, "Waybill accepted in part");
}

std::vector<std::unique_ptr<TBoxResponse>> TEnvelopeBoxRules::Responses(const QString& envelopeId) const
{
    const bool received = Box == boxReceived;
    // In the received box an answer belongs to the envelope or refers to it. In the sent box it
    // may refer to the envelope or to the uuid of a single document in it, so both are searched.
    const QString which = received
        ? "y.zarfid = $1 or y.refzarfid = $1"
        : "y.refzarfid in (select $1::varchar union all select uuid from tblefatura where zarfid = $1)";
    const CachedRows rows = edoc::Read(
        "select y.yanitid, y.tarih, y.durum, y.yedek1, y.yedek3, y.yedek8, y.yedek9, y.yedek10, "
        "z.aciklama from tblefatyanit y left join tblefatzarf z on z.inckeyno = y.yedek3 "
        "where "
            + which + " order by y.tarih, y.yanitid",
        {envelopeId});
    std::vector<std::unique_ptr<TBoxResponse>> responses;
    for (int row = 0; row < rows.RowCount(); ++row) {
        const QString letter = rows.Text("yedek1", row), number = rows.Text("yedek9", row);
        const int status = rows.Integer("durum", row);
        // Letter K with status 2 reads as accepted. With status 4, or without a letter, the text
        // is that of an envelope: the stored description in the received box, the text for the
        // status in the sent box.
        const bool isAnswer = !letter.isEmpty() && status >= 0 && status <= 3;  // else a code of its envelope
        auto response = std::make_unique<TBoxResponse>(
            rows.Text("yanitid", row), TaskDateText(rows.Date("tarih", row)));
        response->Aciklama = rows.Text("aciklama", row);
        response->Durum = isAnswer ? AnswerText(letter, Waybills)
            : received             ? response->Aciklama
                                   : EnvelopeStatusText(status);
        // A number without an answer letter does not count, though GumrukReferans still shows it.
        response->HasNumber = !letter.isEmpty() && !number.isEmpty();
        response->GumrukReferans = number;
        response->GumrukTescil = rows.Text("yedek10", row);
        response->IhracatTarihi = DateText(rows.Date("yedek8", row));
        response->EnvelopeKey = rows.Integer("yedek3", row);
        // The same column yedek10 serves two purposes: the value E marks a receipt advice, and the
        // text is shown as GumrukTescil as well.
        response->IsReceiptAdvice = response->GumrukTescil == "E";
        responses.push_back(std::move(response));
    }
    return responses;
}

// ---- The service

TExchangeResult TEnvelopeBoxRules::Query(const TBoxQuery& query) const
{
    // The state of the year transfer does not skip the download call; it is handed on as a flag.
    // Checking states does not depend on it.
    const bool mayDownload = YilDevirKontrol().DevirDurum == eddOK;
    TExchangeResult result;
    // Check runs this step alone, Download only the next one, and CheckAndDownload both, states
    // first. The results are added up.
    if (query.What != TBoxQuery::Download)
        result += (Waybills ? GetEIrsaliyeFacade() : GetEFaturaFacade())
                      .QueryStates(Box, query.From, query.To, query.AllBranches);
    if (query.What != TBoxQuery::Check)
        result += TEnvelopeManager().DownloadEnvelopes(Waybills, mayDownload);
    return result;
}

// ---- Deleting, sending again

static const TSpecialParam unsentWaybillsDeleted{
    "EFATURA", "EIRSZARFSIL", 43963, "Users who are no administrators may delete envelopes"},
    unsentInvoicesDeleted{"EFATURA", "EFATZARFSIL", 43964, "Users who are no administrators may delete envelopes"};

// For users who are no administrators the delete right is always needed, plus a suitable status.
// Status 0 or 1 passes only with the setting for this kind of document, a rejected status without
// it.
bool TEnvelopeBoxRules::MayDeleteAt(int status) const
{
    if (IsAdministrator())
        return true;
    const bool neverSent = status == 0 || status == 1;
    return MayDo(baDelete)
        && (IsRejectedStatus(status)
            || (neverSent && (Waybills ? unsentWaybillsDeleted : unsentInvoicesDeleted).IsOn()));
}

bool TEnvelopeBoxRules::MayDelete(const QString& envelopeId) const
{
    // The box is part of the search, as tip, so an envelope of the other box is not found. What is
    // not found only an administrator may delete.
    const CachedRows envelope = edoc::Read(
        "select durum from tblefatzarf where zarfid = $1 and tip = $2", {envelopeId, int(Box)});
    return envelope.Found() ? MayDeleteAt(envelope.Integer("durum")) : IsAdministrator();
}

bool TEnvelopeBoxRules::MaySetStatus(const QString& envelopeId, int status) const
{
    // MayDelete judges the stored status, not the new one. Without it, a user could mark an
    // envelope as failed by hand and then delete it although its real status forbids that.
    return Box == boxSent && CheckDateLockForDate({1, Waybills ? 127 : 965}, poChange)
        && (!IsRejectedStatus(status) || MayDelete(envelopeId));
}

bool TEnvelopeBoxRules::Delete(const TListedEnvelope& envelope) const
{
    bool deleted = false;
    edoc::Atomically([&] {
        // The lock keeps the status from changing between this check and the deletion. If the list
        // showed 0 and the row now has 1, nothing is deleted and the caller gets false. The row is
        // checked by Key but deleted by Id, so both must come from the same list entry.
        const CachedRows now = edoc::Read(
            "select durum from tblefatzarf where inckeyno = $1 for update", {envelope.Key});
        if (!now.Found() || now.Integer("durum") != envelope.Status || !MayDeleteAt(envelope.Status))
            return;
        DeleteEnvelope(envelope.Id, Waybills);
        deleted = true;
    });
    return deleted;
}

bool TEnvelopeBoxRules::Resend(const TListedEnvelope& envelope) const
{
    // A missing right raises a warning, whereas an unsuitable state just returns false.
    Need(baResend);
    if (!CanResendEnvelope(envelope.Id))
        return false;
    ResendEnvelope(envelope.Key);
    return true;
}

// The statement is used as a subquery, so it must yield the columns sube_kodu and durum and must
// not end in a semicolon.
bool HasResendableEnvelope(const QString& listStatement)
{
    std::vector<int> codes;
    // The codes are collected by asking IsResendableStatus, so that the list follows that rule.
    // ecProcessing is included, ecCompleted is not.
    for (int code = ecProcessing; code < ecCompleted; ++code)
        if (IsResendableStatus(code))
            codes.push_back(code);
    return edoc::Read(
        "select 1 from (" + listStatement + ") listed where sube_kodu = $1 and durum in " + KeyList(codes) + " limit 1",
        {NeededSession().Branch()})
        .Found();
}

void TEnvelopeBoxRules::Rebuild(int envelopeKey) const
{
    Need(baRebuild);
    TEFaturaFacade facade = Waybills ? GetEIrsaliyeFacade() : GetEFaturaFacade();
    // The facade reports failure as a text; an empty one means success.
    if (const QString problem = facade.RebuildEnvelopeIntermediateRecords(envelopeKey); !problem.isEmpty())
        RaiseWarning(Msg(4573, "The intermediate rows could not be made:") + ' ' + problem);
}

// ---- From a file

QString LoadOwnEnvelope(const QString& zipFile)
{
    QString id;
    // Adding the envelope and linking its documents form one transaction, so a failure in the
    // linking also takes back the rows added to the database.
    edoc::Atomically([&] {
        const int branch = NeededSession().Branch();
        id = TEnvelopeManager().AddSelfEnvelope(zipFile, branch);
        // Several sales invoices may bear the same official number. The latest date wins, then the
        // highest fatirs_no: of A1 dated 1 March and A2 dated 5 March, A2 is linked. Documents
        // without a match keep what they have.
        edoc::Run("update tblefatura e set fatirs_no = f.fatirs_no, cari_kodu = f.cari_kodu from ("
                  "select distinct on (gib_fatirs_no) gib_fatirs_no, fatirs_no, cari_kodu from tblfatuirs "
                  "where sube_kodu = $2 and ftirsip = '1' and gib_fatirs_no in "
                  "(select gib_fatirs_no from tblefatura where zarfid = $1 and ftirsip = '1') "
                  "order by gib_fatirs_no, tarih desc, fatirs_no desc) f "
                  "where e.zarfid = $1 and e.ftirsip = '1' and e.gib_fatirs_no = f.gib_fatirs_no",
            {id, branch});
        // This must follow the update above, which gives the documents their customer; the
        // envelope takes its customer from them.
        edoc::Run(
            "update tblefatzarf z set cari_kodu = e.cari_kodu from tblefatura e where z.zarfid = $1 and z.tip = 1 "
            "and e.zarfid = $1 and e.ftirsip = '1' and e.cari_kodu is not null",
            {id});
    });
    return id;
}

// ---- System responses

TExchangeResult SendMissingSystemResponses(const TZarfManager& unanswered)
{
    TExchangeResult result;
    for (const auto& listed : unanswered.ZarfList) {
        // The cast holds only for lists of envelopes. A manager of kind TFatGiden or TFatGelen is
        // filled with TFatuItem and must not be passed here.
        const auto& envelope = static_cast<const TZarfItem&>(*listed);
        if (envelope.Yedek3 != 0)
            continue;
        // A lost connection would fail for the rest too, so it ends the loop, and the counts so
        // far are lost with the exception. Other errors are noted with the envelope id and the
        // loop goes on.
        try {
            GetEFaturaFacade().SendSystemResponse(envelope.IncKeyno);
            result.Sent++;
        } catch (const EConnectionError&) {
            throw;
        } catch (const std::runtime_error& error) {
            result.Problems << envelope.ZarfId + ": " + error.what();
        }
    }
    return result;
}
