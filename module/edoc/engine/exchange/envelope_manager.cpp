/*
 * Packs drafts and answers into envelopes, sends them, and passes requests for states and
 * downloads to the service facade. Preparing adds each finished envelope to a list that
 * SendDocumentToplu later empties, so preparation comes first. Most steps run through Reporting,
 * which turns the failure of one document into an entry in Errors and lets the rest go on; a lost
 * connection ends the run. Irsaliye chooses between waybills and invoices in the queries, the
 * packing and the sending.
 */
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/response_documents.h"
#include "module/edoc/engine/exchange/stored_envelopes.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/records/source_state.h"
#include "platform/database/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include <QDir>
#include <map>
#include <ranges>

// Compared with the summed size of the XML documents, as octet_length gives it, before they are
// packed.
static constexpr qint64 kMostBytesInEnvelope = 50'000'000;

// What DraftsOf reads about a draft without locking it; Pack reads the row again under a lock.
// Number is the one the caller asked for, which for API rows is the number in the intermediate
// table.
struct TEnvelopeManager::TDraft {
    int Key = 0, Profile = 0, Bytes = 0;
    QString Number, Customer, DeliveryCustomer, TaxNumber, Title;
    bool DeliveryIsSameTaxpayer = false;
};

static void TellIfAny(const auto& event, const auto&... values)
{
    if (event)
        event(values...);
}

void TEnvelopeManager::Fail(const QString& text)
{
    Errors << text;
    TellIfAny(OnPrepareEnvelopeError, text);
}

void TEnvelopeManager::Reporting(const QString& subject, const std::function<void()>& step)
{
    // A lost connection would make each later step fail too, so it is passed on, and its handler
    // must stand first. Exceptions outside std::runtime_error, such as std::out_of_range, are not
    // caught either.
    try {
        step();
    } catch (const EConnectionError&) {
        throw;
    } catch (const std::runtime_error& error) {
        Fail(subject + ": " + error.what());
    }
}

void TEnvelopeManager::Prepared(const TPrepared& envelope)
{
    prepared.push_back(envelope);
    TellIfAny(OnPrepareEnvelopeSuccess,
        Msg(31380, "The envelope %1 has been made for %2.").arg(envelope.Id, envelope.Contents));
}

QString TEnvelopeManager::EnvelopeMainDir() const
{
    const auto parameters = GetCachedParamQuery(PRM_EFAT);
    // Envelopes are kept in PATH only when ZARFSAKLA is on and a path is given; otherwise the
    // temporary folder serves.
    return parameters->IsOn("ZARFSAKLA") && !parameters->Text("PATH").isEmpty()
        ? parameters->Text("PATH")
        : GetTempFolder();
}

bool TEnvelopeManager::CheckEnvelopeDirectory() const
{
    // The check also creates the folder when it does not exist yet.
    return QDir().mkpath(EnvelopeMainDir()) && QFileInfo(EnvelopeMainDir()).isWritable();
}

// ---- Packing drafts

std::vector<TEnvelopeManager::TDraft> TEnvelopeManager::DraftsOf(const QStringList& numbers)
{
    const SqlPiece number{ApiAraTablo ? "m.fatirs_no" : "e.fatirs_no"};
    // The column "other" is true when the delivery customer has a tax number different from the
    // receiver's. Without a delivery customer it is false, so DeliveryIsSameTaxpayer is then true
    // beside an empty DeliveryCustomer. Drafts already in an envelope are left out by zarfid.
    const CachedRows rows = edoc::Read(Sql(
        "select e.inckeyno, %1 asked, e.profileid, e.cari_kodu, e.alicivno, octet_length(e.xmlveri) bytes, "
        "m.%2 title, f.cari_kod2, exists (select from cariverginolari where cari_kod = f.cari_kod2 and vergino <> "
        "e.alicivno) other "
        "from efatura e left join %3 m on m.efatinckeyno = e.inckeyno "
        "left join tblfatuirs f on (f.sube_kodu, f.ftirsip, f.fatirs_no, f.cari_kodu) = (e.sube_kodu, e.ftirsip, "
        "e.fatirs_no, e.cari_kodu) "
        "where e.zarfid is null and e.durum = 1 and (coalesce(e.yedek4, 0) = 3) = (%4 = 1) and %1 in %5 %6 order by "
        "e.gib_fatirs_no",
        number, SqlPiece{Irsaliye ? "cust_cari_isim" : "cari_isim"}, SqlPiece{GetSourceLinkTable(Irsaliye)},
        int(Irsaliye), numbers, SqlPiece{Ihracat && !Irsaliye ? "and e.profileid = 2" : ""}));
    std::vector<TDraft> drafts;
    QSet<QString> found;
    for (int row = 0; row < rows.RowCount(); ++row) {
        drafts.push_back({.Key = rows.Integer("inckeyno", row),
            .Profile = rows.Integer("profileid", row),
            .Bytes = rows.Integer("bytes", row),
            .Number = rows.Text("asked", row),
            .Customer = rows.Text("cari_kodu", row),
            .DeliveryCustomer = rows.Text("cari_kod2", row),
            .TaxNumber = rows.Text("alicivno", row),
            .Title = rows.Text("title", row),
            .DeliveryIsSameTaxpayer = rows.Text("other", row) != "t"});
        found << drafts.back().Number;
    }
    // The query drops numbers without a matching draft silently, so they are found by comparison
    // and reported one by one.
    for (const QString& wanted : numbers)
        if (!found.contains(wanted))
            Fail(Msg(31381, "%1 has no draft: it has been sent or deleted meanwhile.").arg(wanted));
    return drafts;
}

QString TEnvelopeManager::AliasOf(const TDraft& draft)
{
    // The line breaks keep the parts of the key apart: "12" with "3" must not equal "1" with "23".
    const QString receiver = draft.TaxNumber + '\n' + draft.Customer + '\n' + draft.DeliveryCustomer;
    if (!aliases.contains(receiver)) {
        const bool toCustoms = draft.Profile == epExport;  // whatever mailbox the buyer has
        QString alias = toCustoms ? QString() : Alias;
        // The callback's answer replaces Alias even when it is empty, and then the registered
        // mailbox is looked up. With AnlikBelge nobody is asked.
        if (!toCustoms && !AnlikBelge && OnGetAlias)
            alias = OnGetAlias(draft.TaxNumber, draft.Customer, draft.DeliveryCustomer);
        // For customs neither customer is passed, just the tax number. The delivery customer
        // counts only if he is the same taxpayer, since the envelope is addressed to that number.
        if (alias.trimmed().isEmpty())
            alias = GetCustomerAlias(draft.TaxNumber, toCustoms ? QString() : draft.Customer,
                !toCustoms && draft.DeliveryIsSameTaxpayer ? draft.DeliveryCustomer : QString(), Irsaliye);
        alias = alias.trimmed();
        // A waybill without a mailbox falls back to kMailboxOfOthers, while for an invoice the
        // empty alias is kept. Further drafts for that receiver then fail below without the user
        // being asked again.
        aliases[receiver] = alias.isEmpty() && Irsaliye ? QString(kMailboxOfOthers) : alias;
    }
    if (aliases[receiver].isEmpty())
        RaiseWarning(Msg(31382, "The taxpayer %1 has no registered mailbox.").arg(draft.TaxNumber));
    return aliases[receiver];
}

void TEnvelopeManager::Pack(const TEnvelopeParty& sender, const QString& alias, std::span<const TDraft> drafts)
{
    // Begins with all drafts of the envelope. Packed ones and those with an objection are taken
    // out, so what remains at the end has been sent or deleted since DraftsOf read it.
    std::map<int, QString> wanted;
    for (const TDraft& draft : drafts)
        wanted[draft.Key] = draft.Number;
    db::Transaction transaction(NeededSession().Connection());
    // Another session may have packed a draft meanwhile, so zarfid is tested again under the lock.
    // Locking in the order of the keys keeps two sessions with overlapping drafts from blocking
    // each other in a circle.
    const auto rows = NeededSession().Connection().run(
        Sql("select inckeyno, xmlveri, %2 from tblefatura e where inckeyno in %1 and zarfid is null "
            "order by inckeyno for update",
            SqlPiece{KeyList(wanted | std::views::keys)}, SourceState())
            .toStdString());
    std::vector<int> keys;
    std::vector<QByteArray> documents;
    QStringList numbers;
    for (size_t row = 0; row < rows->rows(); ++row) {
        const std::string_view xml = rows->text(row, 1).value_or("");
        const int key = std::stoi(std::string(*rows->text(row, 0)));
        if (const QString objection = ObjectionToSource(
                wanted[key], QString::fromUtf8(rows->text(row, 2).value_or("")));
            !objection.isEmpty()) {
            // Taken out of the map so that the same document is not reported a second time as
            // missing. Its draft stays as it is, and the others are still packed.
            wanted.erase(key);
            Fail(objection);
            continue;
        }
        keys.push_back(key);
        documents.push_back(QByteArray(xml.data(), qsizetype(xml.size())));
        numbers << wanted.extract(keys.back()).mapped();
    }

    TPackedEnvelope envelope;
    if (!keys.empty()) {
        // The first draft can speak for the group because tax number, alias and the export flag
        // are the key under which PrepareEnvelopes gathered it.
        const TDraft& first = drafts[0];
        envelope = PackEnvelope(
            {.Header = {.Sender = sender,
                 .Receiver = {first.TaxNumber, alias, first.Profile == epExport ? QString() : first.Title}},
                .Waybills = Irsaliye,
                .Branch = NeededSession().Branch(),
                .Profile = first.Profile,
                .Customer = first.Customer},
            Irsaliye ? UblKind::DespatchAdvice : UblKind::Invoice, documents);
        // zarfid takes the draft out of later searches. Envelope, drafts and source rows change in
        // one transaction, so a failure leaves the drafts free to be packed again.
        edoc::Run("update tblefatura set zarfid = $1, durum = 2 where inckeyno in " + KeyList(keys), {envelope.Id});
        edoc::Run(Sql("update %1 set durum = 2 where efatinckeyno in %2", SqlPiece{GetSourceLinkTable(Irsaliye)},
            SqlPiece{KeyList(keys)}));
        edoc::Log(LogKindOf(Irsaliye),
            Msg(31380, "The envelope %1 has been made for %2.").arg(envelope.Id, numbers.join(", ")));
    }
    // The commit comes before Prepared, so an envelope is neither announced nor put on the list
    // for sending until it is stored.
    transaction.commit();
    for (const auto& [key, number] : wanted)
        Fail(Msg(31381, "%1 has no draft: it has been sent or deleted meanwhile.").arg(number));
    if (envelope.Key)
        Prepared({envelope.Key, envelope.Id, numbers.join(", ")});
}

void TEnvelopeManager::PrepareEnvelopes(const QStringList& documentNumbers)
{
    std::optional<TEnvelopeParty> sender;
    // Without our own sender facts no envelope can be made, so the failure is reported once, under
    // the first number, and the run ends.
    Reporting(documentNumbers.value(0), [&] { sender = OwnSender(NeededSession().Branch(), Irsaliye); });
    if (!sender)
        return;
    std::map<std::tuple<QString, QString, bool>, std::vector<TDraft>> byReceiver;  // his number and alias; export
    for (const TDraft& draft : DraftsOf(documentNumbers))
        Reporting(draft.Number, [&] {
            // AliasOf raises when there is no mailbox; Reporting around it drops this draft alone,
            // and the other receivers are still served.
            byReceiver[{draft.TaxNumber, AliasOf(draft), draft.Profile == epExport}].push_back(draft);
        });

    for (const auto& [receiver, drafts] : byReceiver) {
        const auto& [taxNumber, alias, exported] = receiver;
        // An export invoice travels alone; for the others the kind of document sets the limit.
        const size_t most =
            exported ? 1 : MostDocumentsInEnvelope(Irsaliye ? UblKind::DespatchAdvice : UblKind::Invoice);
        for (std::span<const TDraft> rest = drafts; !rest.empty();) {
            size_t count = 1;
            // Adds drafts until the next one would pass the limit. With 30, 15 and 10 million
            // bytes, the first two make 45 and go together; the third would make 55 and starts a
            // new envelope. The first is taken whatever its size, so count is at least 1 and the
            // loop moves on even when Pack fails.
            for (qint64 bytes = rest[0].Bytes; count < std::min(most, rest.size()); ++count)
                if ((bytes += rest[count].Bytes) > kMostBytesInEnvelope)
                    break;
            Reporting(rest[0].Number, [&] { Pack(*sender, alias, rest.first(count)); });
            rest = rest.subspan(count);
        }
    }
}

// ---- Packing answers. Each has an envelope of its own, since deleting an answer deletes its envelope.

void TEnvelopeManager::PackAnswer(const TAppRespAlias& answered)
{
    TPrepared packed;
    // The result is carried out of the atomic step and announced after it, so an answer that is
    // rolled back is not put on the list for sending.
    edoc::Atomically([&] { packed = PackDraftOfAnswer(answered); });
    Prepared(packed);
}

TEnvelopeManager::TPrepared TEnvelopeManager::PackDraftOfAnswer(const TAppRespAlias& answered)
{
    // Finds an answer that is not packed yet: yedek3 is null until an envelope's key is put there.
    // A null envelope id matches any envelope. Only the answer's row is locked, not the invoice
    // and the envelope joined to it.
    const CachedRows row = edoc::Read(
        "select y.yanitid, y.yedek1, y.xmlveri, e.gib_fatirs_no, e.ftirsip, e.cari_kodu, e.sendername, e.profileid, "
        "e.sube_kodu, z.gonderenvno, z.gonderenetiket, z.alicivno, z.alicietiket from tblefatyanit y "
        "join tblefatura e on e.uuid = y.refzarfid and e.zarfid = y.zarfid and e.ftirsip in ('2', '4') "
        "join tblefatzarf z on z.zarfid = y.zarfid and z.tip = 2 "
        "where y.refzarfid = $1 and y.zarfid = coalesce($2, y.zarfid) and y.yedek3 is null for update of y",
        {answered.FAppUUID, answered.FAppZarfID});
    if (!row.Found())
        RaiseWarning(Msg(31383, "There is no draft of an answer: it has been sent or deleted meanwhile."));
    const bool waybill = row.Text("ftirsip") == "4";
    const QString alias = answered.FAppAlias.isEmpty() ? row.Text("gonderenetiket") : answered.FAppAlias;
    if (alias.isEmpty())
        RaiseWarning(Msg(31382, "The taxpayer %1 has no registered mailbox.").arg(row.Text("gonderenvno")));

    // The roles turn round: whoever received the document sends the answer, from the mailbox it
    // came to. The answer goes to the sender's old mailbox unless the caller chose another.
    const TPackedEnvelope envelope = PackEnvelope(
        {.Header = {.Type = etAnswers,
             .Sender = {row.Text("alicivno"), row.Text("alicietiket")},
             .Receiver = {row.Text("gonderenvno"), alias, row.Text("sendername")}},
            .Waybills = waybill,
            .Branch = row.Integer("sube_kodu"),
            .Profile = row.Integer("profileid"),
            .Customer = row.Text("cari_kodu")},
        waybill ? UblKind::ReceiptAdvice : UblKind::ApplicationResponse, {row.Text("xmlveri").toUtf8()});
    // The key in yedek3 ends the draft, so a second call for this answer finds no row and raises
    // the warning above.
    edoc::Run("update tblefatyanit set yedek3 = $2, durum = $3 where yanitid = $1",
        {row.Text("yanitid"), envelope.Key, ResponseStatusOf(row.Text("yedek1"), waybill)});
    edoc::Log(LogKindOf(waybill),
        Msg(31380, "The envelope %1 has been made for %2.").arg(envelope.Id, row.Text("gib_fatirs_no")));
    return {envelope.Key, envelope.Id, row.Text("gib_fatirs_no")};
}

void TEnvelopeManager::PrepareAppResponseEnvelopes(const std::vector<TAppRespAlias>& invoiceList)
{
    for (const TAppRespAlias& answered : invoiceList)
        Reporting(answered.FAppUUID, [&] { PackAnswer(answered); });
}

// ---- Sending

void TEnvelopeManager::SendDocumentToplu()
{
    TEFaturaFacade facade(Irsaliye ? esWaybills : esInvoices);
    // The list is emptied before sending starts. Each envelope is thus tried once, and a failed
    // one is not sent again by the next call.
    for (const TPrepared& envelope : std::exchange(prepared, {})) {
        Reporting(envelope.Contents, [&] {
            const TTransportState state = facade.Send(envelope.Key);
            // Send can return a failure as a state instead of raising it. The warning brings it to
            // Reporting, so it lands in Errors like the other faults.
            if (IsFailureStatus(state.Code))
                RaiseWarning(RefusalSentence(envelope.Id, state));
            TellIfAny(OnSendEnvelopeSuccess,
                Msg(31385, "The envelope %1 with %2 has been sent.").arg(envelope.Id, envelope.Contents));
        });
        TellIfAny(ReportCurrentProcess);
    }
}

void TEnvelopeManager::SendEArchive(const std::vector<TEArsivItem>& items)
{
    TEFaturaFacade facade = GetEArsivFacade();
    const bool byService = EArchiveCertificateFlag() && !GetCachedParamQuery(PRM_EARSIV)->IsOn("GIBEARSIV");
    for (const TEArsivItem& item : items)
        try {
            // Here the invoice is only handed over to the service, so there is no sending and no
            // question about its state in this run.
            if (byService) {
                facade.LeaveEArchiveToService(item.fInckeyNo);
                TellIfAny(
                    OnSendEnvelopeSuccess, item.fGibFatirsNo + "--> Korvan E-Arşiv Gönderim Servisine Aktarıldı.");
                continue;
            }
            facade.SendEArchive(item.fInckeyNo, item.fTFACode);
            TellIfAny(ReportCurrentProcess);
            TellIfAny(OnSendEnvelopeSuccess, item.fGibFatirsNo + ' ' + Msg(3804, "has been sent."));
            facade.QueryEArchive(item.fInckeyNo);
            TellIfAny(OnSendEnvelopeSuccess, item.fGibFatirsNo + ' ' + Msg(3805, "has been asked for its state."));
        } catch (const std::runtime_error& error) {
            // Unlike SendDocumentToplu, the first failure ends the run, and the remaining items
            // are not tried.
            Fail(item.fGibFatirsNo + ' ' + Msg(3806, "could not be sent.") + "\r\n" + QuotedSQLStr(error.what()));
            return TellIfAny(ReportCurrentProcess);
        }
}

// ---- Receiving

TExchangeResult TEnvelopeManager::DownloadEnvelopes(bool isIrsaliye, bool mayDownload)
{
    return mayDownload ? TEFaturaFacade(isIrsaliye ? esWaybills : esInvoices).Download() : TExchangeResult();
}

TExchangeResult TEnvelopeManager::CheckEnvelopes(
    int box, bool mayDownload, const QDateTime& from, const QDateTime& to, bool allBranches, bool queryOnly)
{
    // States are asked for in either case; new envelopes are fetched afterwards, and only if
    // mayDownload is set and queryOnly is not.
    TExchangeResult result = GetEFaturaFacade().QueryStates(box, from, to, allBranches);
    result += DownloadEnvelopes(false, mayDownload && !queryOnly);
    return result;
}

TExchangeResult TEnvelopeManager::CheckDespatchEnvelopes(
    const QDateTime& from, const QDateTime& to, int box, bool mayDownload, bool allBranches, bool onlyResponse)
{
    // onlyResponse narrows the question about states and has no effect on the download, which
    // depends on mayDownload alone.
    TExchangeResult result = GetEIrsaliyeFacade().QueryStates(box, from, to, allBranches, onlyResponse);
    result += DownloadEnvelopes(true, mayDownload);
    return result;
}

static TEFaturaFacade FacadeOfBranch(TEDocService service, int branch)
{
    TEFaturaFacade facade(service);
    // The branch is set before the facade is used, so the file is filed under the caller's branch.
    facade.Branch = branch;
    return facade;
}

QString TEnvelopeManager::AddOfflineDocument(const QString& zipFile, int branch)
{
    return FacadeOfBranch(esAny, branch).LoadReceivedEnvelope(zipFile);
}

QString TEnvelopeManager::AddSelfEnvelope(const QString& zipFile, int branch)
{
    return FacadeOfBranch(esAny, branch).LoadOwnEnvelope(zipFile);
}

bool TEnvelopeManager::AddEArchiveDocument(const QString& xmlFile, int branch)
{
    try {
        return FacadeOfBranch(esArchive, branch).SaveIncomingEArchive(ReadWholeFile(xmlFile));
    } catch (const EKorvanWarning& error) {
        // The warning is raised again with the file's name in front, so that a user who loads
        // several files can tell which one failed. Other exceptions pass as they are.
        RaiseWarning(QFileInfo(xmlFile).fileName() + ": " + error.what());
    }
}
