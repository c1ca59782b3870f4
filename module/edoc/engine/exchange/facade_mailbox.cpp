// The facade's mailbox. An envelope is committed before it is sent, and a download before it is acknowledged. Both
// can be done twice, so whatever a kill cuts short is finished by the next run.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/envelope_intake.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/edoc/engine/records/texts.h"
#include "module/edoc/engine/transport/party_facts.h"
#include "module/ui/controls/background_worker.h"
#include "platform/database/errors.h"
#include "platform/system/files.h"
#include <QFileInfo>

// An empty status text or message leaves no space at the end.
static QString StateSentence(const TTransportState& state)
{
    return (QString::number(state.Code) + ' ' + EnvelopeStatusText(state.Code) + ' ' + state.Text).trimmed();
}

// A step's failure is noted and the run goes on, unless the database is gone.
static void NoteFailureOf(const QString& subject, TExchangeResult& result, const std::function<void()>& step)
{
    // EConnectionError has to be caught before the general handler, which would otherwise turn a
    // lost database into one note for each remaining envelope.
    try {
        step();
    } catch (const EConnectionError&) {
        throw;
    } catch (const std::exception& error) {  // also when a document wants more memory than there is
        // An empty subject adds no prefix; TransferData uses that for steps that concern no single
        // envelope.
        result.Problems << (subject.isEmpty() ? "" : subject + ": ") + error.what();
    }
}

// ---- Sending

static bool IsUnsentStatus(int status) { return status == ecCreated || status == 1 || status == ecProcessing; }
// A status outside both groups makes Send return the stored state without sending, and makes
// Resend raise a warning.
static bool MaySendEnvelope(int status) { return IsUnsentStatus(status) || IsResendableStatus(status); }

// The row stays locked meanwhile, so that nobody deletes what is on its way.
TTransportState TEFaturaFacade::Send(EDocTransport& transport, int envelopeKey)
{
    db::Transaction transaction(NeededSession().Connection());
    // Only envelopes of our own, tip 1, can be sent. The status is read under the lock, so a
    // second sender sees what the first one stored.
    const CachedRows row = edoc::Read("select zarfid, durum, aciklama, sube_kodu, ftirsip from tblefatzarf where "
                                      "inckeyno = $1 and tip = 1 for update",
        {envelopeKey});
    if (!row.Found())
        RaiseWarning(Msg(31351, "The envelope is not there any more."));
    // This is no error: somebody else may have sent it since the caller made its list. The stored
    // remark is handed back only when the status is a failure.
    if (const int status = row.Integer("durum"); !MaySendEnvelope(status))
        return {status, IsFailureStatus(status) ? row.Text("aciklama") : QString()};

    const QString id = row.Text("zarfid");
    const QByteArray zip = ZippedEnvelope(id, EnvelopeXml(envelopeKey));
    TTransportState state;
    try {
        state = transport.Send(id, zip);
    } catch (const EKorvanWarning& error) {
        // The remark is committed although the sending failed, and durum stays as it was, so the
        // next run tries again. Any other exception rolls back without a trace in the row.
        edoc::Run("update tblefatzarf set aciklama = $2 where inckeyno = $1", {envelopeKey, error.what()});
        edoc::Log(LogKindOf(row.Integer("ftirsip") == 3), id + ": " + error.what());
        transaction.commit();
        throw;
    }
    NoteEnvelopeState(envelopeKey, state);
    // The file is kept before the commit, so if keeping it throws, the state is not stored and the
    // envelope still counts as unsent.
    KeepEnvelopeFile(row.Integer("sube_kodu"), id, zip);
    transaction.commit();
    return state;
}

TTransportState TEFaturaFacade::Send(int envelopeKey) { return Send(*OpenEDocTransport(), envelopeKey); }

static void RaiseForFailure(const TTransportState& state)
{
    if (IsFailureStatus(state.Code))
        RaiseWarning(StateSentence(state));
}

// Send would quietly return the stored state of an envelope that may not be sent again, so this is
// checked first and told to the user. A missing row passes the check and is reported by Send.
void TEFaturaFacade::Resend(int envelopeKey)
{
    const CachedRows row = edoc::Read("select zarfid, durum from tblefatzarf where inckeyno = $1", {envelopeKey});
    if (row.Found() && !MaySendEnvelope(row.Integer("durum")))
        RaiseWarning(Msg(31369, "The envelope %1 cannot be sent again: %2")
                         .arg(row.Text("zarfid"), StateSentence({row.Integer("durum")})));
    RaiseForFailure(Send(envelopeKey));
    // This is reached only after a sending without failure. ftirsip 2 and 4 are documents we
    // received, which are not ours to mark.
    edoc::Run("update tblefatura e set yedek12 = 'R' from tblefatzarf z where z.inckeyno = $1 and e.zarfid = z.zarfid "
              "and e.ftirsip not in ('2', '4')",
        {envelopeKey});
}

void ResendEnvelope(int envelopeKey) { GetEFaturaFacade().Resend(envelopeKey); }

// The response is committed before Send opens its own transaction. If the sending fails, it stays
// behind as an unsent envelope that QueryStates picks up.
void TEFaturaFacade::SendSystemResponse(int envelopeKey)
{
    db::Transaction transaction(NeededSession().Connection());
    const int response = PackSystemResponse(envelopeKey);
    transaction.commit();
    RaiseForFailure(Send(response));
}

QString TEFaturaFacade::SendSystemResponse(const QString& ownTaxNumber, const QString& receiverTaxNumber,
    const QString& receiverAlias, const QString& envelopeId, int code)
{
    TEnvelopeParty own = OwnSender(Branch, Waybills());
    // Only the id of the envelope is known, so a header is built from the arguments as if the
    // envelope had come in: the other party is its sender and we are its receiver. Our own alias
    // is swapped from the sending to the receiving kind.
    const TEnvelopeHeader unknown{.Id = envelopeId,
        .Sender = {receiverTaxNumber, receiverAlias},
        .Receiver = {ownTaxNumber, SwapAliasKind(own.Alias)}};
    const TEnvelopeIntake intake(Branch);
    // This throws before anything is written if the envelope would not be addressed to us.
    intake.CheckIsOurs(unknown, boxReceived);
    db::Transaction transaction(NeededSession().Connection());
    const int response = PackSystemResponse(
        {.Header = unknown, .Waybills = Waybills(), .Branch = Branch, .Status = code});
    transaction.commit();
    RaiseForFailure(Send(response));
    return Msg(31364, "The system response to %1 has been sent.").arg(envelopeId);
}

// What was cut short is finished whatever its date.
static QString UnfinishedCondition(int box, const QDateTime& from, const QDateTime& to, bool onlyResponses)
{
    // Keep this list in step with IsUnsentStatus. QueryStates selects rows with the one and then
    // decides by the other whether to send them or to ask for their state.
    const QString unsent = "tip = 1 and durum in (0, 1, 1100)";
    const QString unanswered = "tip = 2 and zarftip <> 3 and durum = 1200 and yedek3 is null";
    // "and" binds tighter than "or", so the two cases need no brackets of their own. The outer
    // pair is needed because the caller puts further conditions around the text.
    if (box != boxSent)
        return "(zarftip = 3 and " + unsent + " or " + unanswered + ')';
    // The dates limit only what is already under way. The end moves by one day because the
    // comparison leaves it out.
    const QString underWay = Sql(
        "tip = 1 and durum in (1000, 1200, 1210, 1220) and tarih >= %1 and tarih < %2", from, to.addDays(1));
    return '(' + unsent + " or " + underWay + ')' + (onlyResponses ? " and zarftip = 3" : "");
}

static void AskForState(EDocTransport& transport, int key, const QString& id, int status, TExchangeResult& result)
{
    const std::optional<TTransportState> state = transport.State(id);
    // A plain "delivered" is no news for an envelope that has got that far or further, and storing
    // it would set a later status back.
    if (!state || (state->Code == ecDelivered && status >= ecDelivered))
        return;
    bool news = false;
    edoc::Atomically([&] { news = NoteEnvelopeState(key, *state); });
    // The refusal is reported only if NoteEnvelopeState returns true for it, not each time the
    // state is asked for.
    if (news && IsFailureStatus(state->Code))
        result.Problems << RefusalSentence(id, *state);
}

TExchangeResult TEFaturaFacade::QueryStates(
    int boxType, const QDateTime& from, const QDateTime& to, bool allBranches, bool onlyResponses)
{
    // ftirsip 1 and 2 are invoices, 3 and 4 waybills, so one comparison picks the service: 4 > 2
    // is true and matches only when Waybills is set.
    const CachedRows rows = edoc::Read(
        Sql("select inckeyno, zarfid, zarftip, tip, durum from tblefatzarf where (ftirsip > 2) = (%1 = 1) and %2 %3 "
            "order by inckeyno",
            int(Waybills()), SqlPiece{UnfinishedCondition(boxType, from, to, onlyResponses)},
            SqlPiece{allBranches ? QString() : Sql("and sube_kodu = %1", Branch)}));

    TExchangeResult result;
    const std::shared_ptr<EDocTransport> transport = OpenEDocTransport();
    // The list is read once and without locks, so a status may be outdated when its turn comes;
    // Send reads it again under the lock. Cancelling takes effect between two envelopes, not
    // within one.
    for (int row = 0; row < rows.RowCount() && !TKorBackgroundWorker::JobOfThreadCancelled(); ++row) {
        const int key = rows.Integer("inckeyno", row), status = rows.Integer("durum", row);
        const QString id = rows.Text("zarfid", row);
        NoteFailureOf(id, result, [&] {
            // A received envelope is selected only while it has no response, so the response is
            // packed and sent now.
            if (rows.Integer("tip", row) == boxReceived)
                return SendSystemResponse(key);
            if (!IsUnsentStatus(status))
                return AskForState(*transport, key, id, status, result);
            RaiseForFailure(Send(*transport, key));
            // Reached only if the sending did not fail. The comparison adds 1 for an envelope with
            // documents and 0 for a system response.
            result.Sent += rows.Integer("zarftip", row) != etSystem;
        });
    }
    return result;
}

// ---- Receiving

// The same envelope may come twice; somebody else's must not pass for it.
static void CheckSameSender(int storedKey, const TEnvelopeHeader& header)
{
    // This refusal goes past the inner handler in Receive to the outer one, so no response is made
    // and the other sender's stored envelope stays as it is.
    const CachedRows stored = edoc::Read("select gonderenvno from tblefatzarf where inckeyno = $1", {storedKey});
    if (stored.Text("gonderenvno") != header.Sender.TaxNumber)
        throw EEnvelopeRefused(ecRepeated, Msg(31324, "Another envelope with this id has been sent before."));
}

// One envelope goes through download, check, storing, commit, acknowledgement and response, in
// that order. If the run ends before the acknowledgement, the envelope comes again, is found by
// its stored key and is not stored twice. Without a download nothing is written or acknowledged.
void TEFaturaFacade::Receive(EDocTransport& transport, const TEnvelopeParty& mailbox, const QString& id,
    TEnvelopeIntake& intake, TExchangeResult& result)
{
    const std::optional<QByteArray> zip = transport.Download(mailbox, id);
    if (!zip)
        return;
    QStringList problems;
    int response = 0;
    bool taken = false;
    db::Transaction transaction(NeededSession().Connection());
    try {
        const TOpenedEnvelope envelope(*zip, id);
        intake.CheckIsOurs(envelope.Header, boxReceived);
        // A system response is not answered, or the two sides would go on answering each other.
        const bool answerable = envelope.Header.Type != etSystem;
        int key = intake.StoredKey(envelope.Header.Id, boxReceived);
        TEnvelopeRow row{.Header = envelope.Header,
            .Xml = envelope.Xml,
            .Box = boxReceived,
            .Waybills = Waybills(),
            .Branch = Branch,
            .Status = answerable ? ecDelivered : ecCompleted};
        if (key)
            CheckSameSender(key, envelope.Header);
        else
            try {
                key = intake.Store(row, envelope.Documents());
                taken = answerable;
            } catch (const EEnvelopeRefused& refusal) {  // its sender is told
                // The envelope row is stored with the code and text of the refusal but without
                // documents. PackSystemResponse needs that row to answer the sender.
                row.Status = refusal.Code;
                problems << (row.Remark = refusal.what());
                key = InsertEnvelope(row);
            }
        // A repeated envelope gets a response again, as the first one may not have arrived. It
        // does not count as received, because taken stays false.
        response = answerable ? PackSystemResponse(key) : 0;
    } catch (const EEnvelopeRefused& refusal) {  // nobody can be told
        problems << refusal.what();
    }
    // Download uses one intake for all envelopes, so the notes have to be emptied or they would
    // turn up under the next id as well.
    problems += std::exchange(intake.Notes, {});
    if (taken)
        edoc::Log(LogKindOf(Waybills()), Msg(31365, "The envelope %1 has been received.").arg(id));
    for (QString& problem : problems)
        edoc::Log(LogKindOf(Waybills()), problem.prepend(id + ": "));
    // A refused envelope's file is kept too.
    KeepEnvelopeFile(Branch, id, *zip);
    transaction.commit();

    // The counters change only after the commit, so a failed transaction is not reported as
    // received.
    result.Received += taken;
    result.Problems += problems;
    transport.Acknowledge(mailbox, id);
    // The envelope is finished by now. If its response fails, the caller notes the problem and the
    // response waits for QueryStates.
    if (response)
        RaiseForFailure(Send(transport, response));
}

// Branches may share the mailbox of their head office. Its mail is the head office's then, whoever fetches it.
static int KeeperOfMailbox(int branch, const TEnvelopeParty& mailbox, bool waybills)
{
    // Head offices of the same business are candidates if their tax number is that of the mailbox;
    // tcno stands in where vno is empty.
    const CachedRows offices = edoc::Read(
        "select h.sube_kodu from tblsubeler b join tblsubeler h on h.isletme_kodu = b.isletme_kodu and h.merkezmi = "
        "'E' and coalesce(nullif(h.vno, ''), h.tcno) = $2 where b.sube_kodu = $1",
        {branch, mailbox.TaxNumber});
    // The tax number alone is not enough, since a branch can have its own alias under it. Only an
    // equal alias means a shared mailbox; without one the branch keeps its mail.
    for (int row = 0; row < offices.RowCount(); row++)
        if (const int office = offices.Integer("sube_kodu", row); OwnSenderAlias(office, waybills) == mailbox.Alias)
            return office;
    return branch;
}

TExchangeResult TEFaturaFacade::Download()
{
    const TEnvelopeParty senderBox = OwnSender(Branch, Waybills());
    // The second mailbox differs only in the kind of its alias. Both are emptied, the postbox
    // first.
    TEnvelopeParty postbox = senderBox;
    postbox.Alias = SwapAliasKind(senderBox.Alias);

    TExchangeResult result;
    const int keeper = KeeperOfMailbox(Branch, senderBox, Waybills());
    TEnvelopeIntake intake(keeper);
    const std::shared_ptr<EDocTransport> transport = OpenEDocTransport();
    for (const TEnvelopeParty& mailbox : {postbox, senderBox})
        for (const QString& id : transport->Waiting(mailbox))
            if (!TKorBackgroundWorker::JobOfThreadCancelled())  // what waits still waits for the next run
                NoteFailureOf(id, result, [&] { Receive(*transport, mailbox, id, intake, result); });
    // Tells the caller how many of the received envelopes it will not find in its own branch; zero
    // when the branch is its own keeper.
    result.ForHeadOffice = keeper == Branch ? 0 : result.Received;
    return result;
}

TExchangeResult TEFaturaFacade::TransferData() const
{
    const QDateTime ever = QDate(2000, 1, 1).startOfDay(), now = QDateTime::currentDateTime();
    const auto parameters = GetCachedParamQuery(PRM_EFAT, Branch);
    TExchangeResult result;
    // Each service runs only if its parameter is switched on for the branch.
    for (const auto& [service, inUse] : {std::pair{esInvoices, "EFATENTEG"}, {esWaybills, "IRSALIYE"}}) {
        if (!parameters->IsOn(inUse))
            continue;
        TEFaturaFacade facade(service);
        facade.Branch = Branch;
        // The three steps share one guard: if one throws, the rest of this service is skipped, but
        // the next service and the e-archive check still run. Failures of single envelopes are
        // already collected inside the steps.
        NoteFailureOf({}, result, [&] {
            result += facade.QueryStates(boxSent, ever, now, false);
            result += facade.QueryStates(boxReceived, ever, now, false);
            result += facade.Download();
        });
    }
    NoteFailureOf({}, result, [&] {
        // CheckEArchiveStatuses takes no branch as an argument and gets its facade itself, so the
        // scope has to last as long as the call.
        const BranchScope branch(Branch);
        CheckEArchiveStatuses({.beginDate = ever, .endDate = now});
    });
    result.Problems.removeDuplicates();
    return result;
}

TExchangeResult RunEDocumentDataTransfer() { return GetEFaturaFacade().TransferData(); }

// ---- Envelopes from files

static void NamingTheFile(const QString& file, const std::function<void()>& work)
{
    try {
        // The work is one transaction, so a refused file leaves nothing stored. Only a refusal
        // gets the file's name in front; other exceptions pass unchanged.
        edoc::Atomically(work);
    } catch (const EEnvelopeRefused& refusal) {
        RaiseWarning(QFileInfo(file).fileName() + ": " + refusal.what());
    }
}

// Nothing is sent or acknowledged for a loaded file; it is stored as completed. The id is returned
// only if the whole work went through.
static QString LoadEnvelopeFile(const QString& file, TEnvelopeBox box, int branch)
{
    QString id;
    NamingTheFile(file, [&] {
        const TOpenedEnvelope envelope(ReadWholeFile(file));
        const std::vector<TEnvelopedDocument> documents = envelope.Documents();
        // The first document stands for the kind of the whole envelope.
        const UblKind kind = documents[0].Document.kind();
        TEnvelopeIntake intake(branch);
        intake.CheckIsOurs(envelope.Header, box);
        if (box == boxSent && kind != UblKind::Invoice && kind != UblKind::DespatchAdvice)
            throw EEnvelopeRefused(ecAgainstRules, Msg(31366, "It holds neither an invoice nor a waybill."));
        id = envelope.Header.Id;
        // A repeated envelope is an error here, whereas Receive accepts it from the same sender
        // and answers it again.
        if (intake.StoredKey(id, box))
            throw EEnvelopeRefused(ecRepeated, Msg(31367, "The envelope %1 is stored already.").arg(id));
        intake.Store({.Header = envelope.Header, .Xml = envelope.Xml, .Box = box, .Status = ecCompleted}, documents);
        intake.Notes << Msg(31368, "%1 loaded it from a file.").arg(edoc::UserName());
        edoc::Log(LogKindOf(kind == UblKind::DespatchAdvice), id + ": " + intake.Notes.join(' '));
    });
    return id;
}

QString TEFaturaFacade::LoadReceivedEnvelope(const QString& zipFile)
{
    return LoadEnvelopeFile(zipFile, boxReceived, Branch);
}
QString TEFaturaFacade::LoadOwnEnvelope(const QString& zipFile) { return LoadEnvelopeFile(zipFile, boxSent, Branch); }

// A document may be added only to a received envelope with the same sender, branch and kind that
// is completed. Otherwise a reused id would mix documents that do not belong together.
static bool MayJoinEnvelope(int key, const QString& sender, int branch, bool waybill)
{
    const QString sql = "select 1 from tblefatzarf where inckeyno = $1 and gonderenvno = $2 and sube_kodu = $3 "
                        "and ftirsip = $4 and zarftip = 1 and durum = 1300";
    return edoc::Read(sql, {key, sender, branch, waybill ? 4 : 2}).Found();
}

// The portal hands out documents without their envelope; one is made up from the registered aliases.
void TEFaturaFacade::LoadDocumentFile(const QString& zipFile, const QString& envelopeId)
{
    NamingTheFile(zipFile, [&] {
        const TEnvelopedDocument single = ReadSingleDocument(UnzippedXml(ReadWholeFile(zipFile)));
        const UblKind kind = single.Document.kind();
        const bool waybill = kind == UblKind::DespatchAdvice;
        if (!waybill && kind != UblKind::Invoice)
            throw EEnvelopeRefused(ecAgainstRules, Msg(31366, "It holds neither an invoice nor a waybill."));
        const TPartyFacts issuer = IssuerFacts(single.Document), addressee = AddresseeFacts(single.Document);
        // The look-ups give the alias that each party has for the opposite direction: the
        // customer's for receiving from us, ours for sending. Both are swapped because here the
        // customer sends and we receive.
        const TEnvelopeHeader header{.Id = envelopeId.trimmed(),
            .Sender = {issuer.TaxNumber, SwapAliasKind(GetCustomerAlias(issuer.TaxNumber, {}, {}, waybill)),
                issuer.Name},
            .Receiver = {addressee.TaxNumber, SwapAliasKind(OwnSenderAlias(Branch, waybill)), addressee.Name},
            .Created = QDateTime::currentDateTime()};
        const TEnvelopeRow row{.Header = header,
            .Xml = ::EnvelopeXml(header, kind, {single.Xml}),
            .Box = boxReceived,
            .Status = ecCompleted};

        TEnvelopeIntake intake(Branch);
        intake.CheckIsOurs(header, boxReceived);
        // There are three outcomes: an unknown id is stored, a fitting envelope gets one more
        // document, and anything else is refused.
        const int key = intake.StoredKey(header.Id, boxReceived);
        if (!key)
            intake.Store(row, {single});
        else if (MayJoinEnvelope(key, issuer.TaxNumber, Branch, waybill))
            intake.AddDocuments(row, {single});
        else
            throw EEnvelopeRefused(ecRepeated, Msg(31367, "The envelope %1 is stored already.").arg(header.Id));
        intake.Notes << Msg(31368, "%1 loaded it from a file.").arg(edoc::UserName());
        edoc::Log(LogKindOf(waybill), header.Id + ": " + intake.Notes.join(' '));
    });
}

// ---- Lists

void TEFaturaFacade::CompareWithIntegrator(const QDateTime& from, const QDateTime& to, bool byInvoiceDate, int user)
{
    edoc::Block rows("tblentegefat");
    // The service is asked before the transaction starts. The chosen day counts from the first to
    // the last date inclusive.
    for (const THeldDocument& held : OpenEDocTransport()->InvoicesHeldFor(OwnTaxpayer(Branch).TaxNumber))
        if (const QDate day = byInvoiceDate ? held.Issued : held.Delivered; day >= from.date() && day <= to.date())
            rows.Add({{"enteg_userid", user}, {"enteg_zarfid", held.EnvelopeId}, {"enteg_uuid", held.Uuid}});
    edoc::Atomically([&] {
        // The lock is named after the user, whose earlier list is replaced as a whole. Two
        // comparisons of one user wait for each other, those of different users do not.
        edoc::LockName("comparison of user " + QString::number(user));
        edoc::Run("delete from tblentegefat where enteg_userid = $1", {user});
        rows.Insert();
    });
}

QString TEFaturaFacade::UserListFolder() { return OpenEDocTransport()->UserListFolder(); }
