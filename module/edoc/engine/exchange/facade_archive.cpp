// The facade's e-archive invoices.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/exchange/stored_envelopes.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/edoc/engine/records/intermediate_rows.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/records/source_state.h"
#include "module/edoc/engine/transport/party_facts.h"

// Set by LeaveEArchiveToService and looked for by QueryEArchive, which takes it to mean that the
// row still has to be handed over.
static constexpr int kWaitsForService = 255;  // DURUM
static constexpr int kSenderUnknown = 555;    // RESPONSECODE

// The row lock lasts until the transaction ends, so callers open one first. Received invoices,
// ftirsip 2, are filtered out here. That keeps them out of sending, querying, cancelling and
// restoring alike, as a key of theirs ends in the warning.
static CachedRows LockArchiveRow(int key)
{
    CachedRows row = edoc::Read("select uuid, tip, durum, earsivid, earsivtip, responsecode, gib_fatirs_no, "
            + SourceState().text + " from tblearsiv e where inckeyno = $1 and ftirsip <> '2' for update",
        {key});
    if (!row.Found())
        RaiseWarning(Msg(31363, "The e-document is not there any more."));
    return row;
}

// Any tip other than 1 and 2, an empty one included, counts as an invoice.
static TArchiveNotice NoticeOfRow(const CachedRows& row)
{
    return row.Text("tip") == "1" ? anCancellation : row.Text("tip") == "2" ? anObjection : anInvoice;
}

// The entry is copied from the archive row itself, so the row must still exist. That is why
// RestoreEArchive logs before it deletes.
static void LogArchiveRow(int key, const QString& text)
{
    edoc::Run("insert into tblearsivlog (sube_kodu, gib_fatirs_no, tip, uuid, kayit_tarihi, aciklama) "
              "select sube_kodu, gib_fatirs_no, tip, uuid, $2, $3 from tblearsiv where inckeyno = $1",
        {key, QDateTime::currentDateTime(), text});
}

// Row and log change only when the code is new; "is distinct from" also treats an empty
// responsecode as different. A status check that brings the same code again therefore adds no log
// entry, and a new text with an old code is not stored. Code 0 equals what LeaveEArchiveToService
// wrote, so a row answered with 0 goes on waiting.
static void NoteArchiveState(int key, const TTransportState& state)
{
    const bool reported = state.Code == acReported || state.Code == acSignedAtPortal;
    if (edoc::Run("update tblearsiv set earsivid = uuid, durum = $2, responsecode = $3, responsedesc = $4 "
                  "where inckeyno = $1 and responsecode is distinct from $3",
            {key, reported ? 2 : 1, state.Code, state.Text}))
        LogArchiveRow(key, QString::number(state.Code) + ' ' + state.Text);
    // This runs even when the code was not new, so the header row is marked in either case.
    edoc::Run("update tblearsivmas set durum = 2 where earsinckeyno = $1", {key});
}

void TEFaturaFacade::SendVerificationCode()
{
    OpenEDocTransport()->SendVerificationCode(OwnTaxpayer(Branch).TaxNumber);
}

// A filled earsivid means that the row was sent or, with '-1', left to the service. The second
// test compares the draft with its source through source_state, which LockArchiveRow reads along
// with the row. Pass a locked row, or the answer may be outdated by the time it is used.
static void NeedSendable(const CachedRows& draft)
{
    const QString number = draft.Text("gib_fatirs_no");
    if (!draft.IsNull("earsivid"))
        RaiseWarning(Msg(31341, "%1 has been sent meanwhile. It is no draft any more.").arg(number));
    if (const QString objection = ObjectionToSource(number, draft.Text("source_state")); !objection.isEmpty())
        RaiseWarning(objection);
}

// Check and mark share one transaction under the row lock, so two callers cannot both pass
// NeedSendable. The '-1' ends the draft, and durum 255 makes QueryEArchive do the sending if
// nobody else does.
void TEFaturaFacade::LeaveEArchiveToService(int key)
{
    edoc::Atomically([&] {
        NeedSendable(LockArchiveRow(key));
        edoc::Run("update tblearsiv set earsivid = '-1', durum = $2, responsecode = 0, responsedesc = 'Servis - "
                  "Beklemede' where inckeyno = $1",
            {key, kWaitsForService});
        edoc::Run("update tblearsivmas set durum = 2 where earsinckeyno = $1", {key});
    });
}

// It was drafted without one.
static void TakePortalNumber(int key, const QByteArray& xml, const QString& number)
{
    UblNode invoice = UblNode::FromXml(xml);
    // An ID that the document already has is kept. Otherwise column and XML take the number in one
    // statement, so that they cannot differ.
    if (invoice.text("ID").isEmpty())
        edoc::Run("update tblearsiv set gib_fatirs_no = $2, xmlveri = $3 where inckeyno = $1",
            {key, number, invoice.set("ID", number).toXml()});
}

// Of a row that is locked.
static TTransportState HandOverArchiveRow(
    EDocTransport& transport, int key, const CachedRows& row, const std::optional<QString>& code)
{
    // A notice is sent by UUID and kind alone, so its XML is not read.
    const bool isInvoice = NoticeOfRow(row) == anInvoice;
    const QByteArray xml =
        isInvoice ? edoc::ReadXml("select xmlveri from tblearsiv where inckeyno = $1", {key}) : QByteArray();
    const TTransportState state = isInvoice
        ? transport.SendArchiveInvoice(xml, code)
        : transport.SendArchiveNotice(row.Text("uuid"), NoticeOfRow(row), {});
    // A refusal is noted like any other state. Callers commit first and call RaiseForRefusal
    // afterwards, or the exception would roll the note back.
    NoteArchiveState(key, state);
    if (!state.Number.isEmpty())
        TakePortalNumber(key, xml, state.Number);
    return state;
}

// A negative code is a refusal. SendEArchive and QueryEArchive call this after their commit to
// keep the noted state; AddEArchiveNotice calls it before its first write, so that a refused
// notice leaves no row.
static void RaiseForRefusal(const TTransportState& state)
{
    if (state.Code < 0)
        RaiseWarning(state.Text);
}

// It is committed as waiting first, so that a status check finishes a sending that was cut short. Not so for the
// portal: without the right code it must stay a draft.
void TEFaturaFacade::SendEArchive(int key, const QString& verificationCode)
{
    // The way of sending is settled before anything is written, because it decides whether the row
    // is first committed as waiting or stays a draft.
    const bool portal = edoc::Read("select 1 from tblearsiv where inckeyno = $1 and earsivtip = 1", {key}).Found();
    if (!portal)
        LeaveEArchiveToService(key);
    db::Transaction transaction(NeededSession().Connection());
    const CachedRows row = LockArchiveRow(key);
    // For the service this check already ran in LeaveEArchiveToService. Repeating it here would
    // fail each time, since earsivid holds '-1' by now.
    if (portal)
        NeedSendable(row);
    const TTransportState state = HandOverArchiveRow(
        *OpenEDocTransport(), key, row, portal ? std::optional(verificationCode) : std::nullopt);
    transaction.commit();
    RaiseForRefusal(state);
}

// One transaction both finishes a sending that was cut short and asks for the state. The row stays
// locked from reading durum to the commit, so two checks cannot hand over the same waiting row at
// once.
void TEFaturaFacade::QueryEArchive(int key)
{
    const std::shared_ptr<EDocTransport> transport = OpenEDocTransport();
    db::Transaction transaction(NeededSession().Connection());
    const CachedRows row = LockArchiveRow(key);
    TTransportState sent;
    // No verification code is passed, which suits the rows found here: a portal invoice is not put
    // into this state by SendEArchive.
    if (row.Integer("durum") == kWaitsForService)
        sent = HandOverArchiveRow(*transport, key, row, std::nullopt);
    // Without an answer from the transport the row keeps what it has, including what the handover
    // has just noted.
    if (const auto state = transport->ArchiveState(row.Text("uuid"), NoticeOfRow(row)))
        NoteArchiveState(key, *state);
    transaction.commit();
    RaiseForRefusal(sent);
}

// Each key gets a transaction of its own in QueryEArchive, so one failure does not undo the
// others. Only EKorvanWarning is collected; another exception ends the loop at once. The collected
// texts, each once, are raised together after the last key.
void CheckEArchiveStatuses(const TArsivKisit& filter)
{
    TEFaturaFacade facade = GetEArsivFacade();
    QStringList failures;
    for (const int key : UnfinishedEArchiveKeys(filter))
        try {
            facade.QueryEArchive(key);
        } catch (const EKorvanWarning& error) {
            failures << error.what();
        }
    failures.removeDuplicates();
    if (!failures.isEmpty())
        RaiseWarning(failures.join('\n'));
}

// ---- Cancellation and objection: a row of its own with the invoice's UUID

int TEFaturaFacade::AddEArchiveNotice(int key, TArchiveNotice notice, const QString& text, const QString& user)
{
    db::Transaction transaction(NeededSession().Connection());
    const CachedRows invoice = LockArchiveRow(key);
    // Both conditions matter: a notice cannot be cancelled or objected to itself, and an invoice
    // below acTaken is not known to the service yet.
    if (NoticeOfRow(invoice) != anInvoice || invoice.Integer("responsecode") < acTaken)
        RaiseWarning(
            Msg(31370, "%1 is no invoice that the e-archive service has taken.").arg(invoice.Text("gib_fatirs_no")));
    // The service is told before the notice is stored, while the invoice's row is locked. If it
    // refuses or the call throws, the transaction ends without a change.
    const TTransportState state = OpenEDocTransport()->SendArchiveNotice(invoice.Text("uuid"), notice, text);
    RaiseForRefusal(state);

    // A notice row of the same kind is used again, so a repeated call adds no second one. Zero
    // means that there is none.
    int noticeKey = notice == anCancellation ? FindEArchiveKeyTip1(key) : FindEArchiveKeyTip2(key);
    if (!noticeKey) {
        // The list serves both the insert and the select, which keeps the columns in step. The
        // copied uuid is what ties the notice to its invoice, and RestoreEArchive relies on it.
        const QString copied = "sube_kodu, ftirsip, fatirs_no, cari_kodu, gib_fatirs_no, uuid, tarih, xmlveri, "
                               "earsivtip, yedek2, yedek3, yedek12";
        noticeKey = edoc::Read("insert into tblearsiv (tip, kayityapankul, kayittarihi, " + copied
                + ") select $2, $3, $4, " + copied + " from tblearsiv where inckeyno = $1 returning inckeyno",
            {key, notice, user.left(12), QDateTime::currentDateTime()})
                        .Integer("inckeyno");
    }
    // responsecode is not among the copied columns, so NoteArchiveState is what fills it and
    // writes the log. A cancellation has no text, and trimming removes the space left over.
    NoteArchiveState(noticeKey, {state.Code, (state.Text + ' ' + text).trimmed()});
    transaction.commit();
    // This is the key of the notice, not that of the invoice.
    return noticeKey;
}

int TEFaturaFacade::CancelEArchive(int key, const QString& user)
{
    return AddEArchiveNotice(key, anCancellation, {}, user);
}

int TEFaturaFacade::CreateEArchiveObjection(
    int key, const QString& method, const QString& description, const QString& user)
{
    return AddEArchiveNotice(key, anObjection, (method + ' ' + description).trimmed(), user);
}

// AddEArchiveNotice changes nothing in the invoice's own row, so taking a cancellation back comes
// down to deleting the notice row once the service has agreed.
void TEFaturaFacade::RestoreEArchive(int key)
{
    db::Transaction transaction(NeededSession().Connection());
    // All rows of the UUID are locked in the order of their keys, so that two runs meet at the
    // same first row instead of blocking each other. The first row is taken for the invoice
    // further down, because notices are inserted after it.
    const CachedRows rows = edoc::Read(
        "select inckeyno from tblearsiv where uuid = (select uuid from tblearsiv where inckeyno = $1) "
        "and ftirsip <> '2' order by inckeyno for update",
        {key});
    // An unknown key stops here, before the possibly empty list above is read.
    const CachedRows row = LockArchiveRow(key);
    const int cancellation = FindEArchiveKeyTip1(key);
    if (!cancellation)
        RaiseWarning(Msg(31344, "%1 is not cancelled.").arg(row.Text("gib_fatirs_no")));
    // Only an outgoing invoice with ftirsip 1 is tested, and both its archive header and its sales
    // invoice must be missing. Without this check an invoice would become valid again that no sale
    // stands behind.
    const bool invoiceIsGone = edoc::Read(
        "select 1 from tblearsiv e where inckeyno = $1 and ftirsip = '1' "
        "and not exists (select from tblearsivmas where earsinckeyno = e.inckeyno) "
        "and not exists (select from tblfatuirs where (sube_kodu, ftirsip, fatirs_no) = (e.sube_kodu, e.ftirsip, "
        "e.fatirs_no))",
        {rows.Integer("inckeyno")})
                                   .Found();
    if (invoiceIsGone)
        RaiseWarning(Msg(31343, "The e-archive invoice has no sales invoice."));
    // The service comes first: if it throws, the cancellation stays stored.
    OpenEDocTransport()->TakeBackCancellation(row.Text("uuid"));
    LogArchiveRow(cancellation, Msg(31371, "%1 took the cancellation back.").arg(edoc::UserName()));
    edoc::Run("delete from tblearsiv where inckeyno = $1", {cancellation});
    transaction.commit();
}

void CreateEArchiveCancellation(int key) { GetEArsivFacade().CancelEArchive(key, edoc::UserName()); }
void RestoreEArchiveCancellation(int key) { GetEArsivFacade().RestoreEArchive(key); }

// ---- Invoices that were issued to us

static edoc::Fields ReceivedArchiveRow(int branch, const TListedArchiveInvoice& invoice, TArchiveSource source)
{
    // ftirsip 2 marks the row as received, and durum 2 gives it the finished state from the start,
    // since nothing has to be sent.
    return {{"sube_kodu", branch}, {"ftirsip", "2"}, {"tip", "0"}, {"durum", 2}, {"gib_fatirs_no", invoice.Number},
        {"tarih", invoice.Issued}, {"sendervno", invoice.SenderTaxNumber}, {"cari_kodu", invoice.SenderTaxNumber},
        {"responsecode", kSenderUnknown}, {"earchivesource", source}, {"kayittarihi", QDateTime::currentDateTime()},
        {"kayityapankul", edoc::UserName()}};
}

// An invoice is known by its number together with its sender's tax number, as two senders may use
// the same number. The named lock comes before the look-up, so two loads cannot both find nothing
// and store it twice. The store callback runs in the same transaction, and an exception from it
// undoes what it wrote. False means that it was there already.
static bool StoreUnlessKnown(const TListedArchiveInvoice& invoice, const std::function<void()>& store)
{
    bool known = false;
    edoc::Atomically([&] {
        edoc::LockName("e-archive invoices from outside");
        known = edoc::Read("select 1 from tblearsiv where ftirsip = '2' and gib_fatirs_no = $1 and sendervno = $2",
            {invoice.Number, invoice.SenderTaxNumber})
                    .Found();
        if (!known)
            store();
    });
    return !known;
}

// A null asked means that a user brought the file, so there is nothing to compare it with. All
// checks come before the first write.
static bool StoreReceivedUbl(int branch, const QByteArray& xml, const TListedArchiveInvoice* asked)
{
    const UblNode invoice = ReadSingleDocument(xml).Document;
    if (invoice.kind() != UblKind::Invoice || invoice.text("ProfileID") != "EARSIVFATURA")
        RaiseWarning(Msg(31372, "%1 is no e-archive invoice.").arg(invoice.text("ID")));
    const TPartyFacts issuer = IssuerFacts(invoice);
    if (asked && (asked->Number != invoice.text("ID") || asked->SenderTaxNumber != issuer.TaxNumber))
        RaiseWarning(Msg(31373, "%1 came in the place of the invoice %2.").arg(invoice.text("ID"), asked->Number));
    // A person who trades is known by two numbers.
    const QString addressee = AddresseeFacts(invoice).TaxNumber;
    if (!edoc::Read(
            "select 1 from tblsubeler where sube_kodu = $1 and $2 in (trim(vno), trim(tcno))", {branch, addressee})
             .Found())
        RaiseWarning(Msg(31360, "It belongs to another taxpayer: %1.").arg(addressee));

    // The identity is taken from the document itself, for a file as well as for the service's
    // answer.
    const TListedArchiveInvoice listed{invoice.text("ID"), issuer.TaxNumber, invoice.date("IssueDate")};
    return StoreUnlessKnown(listed, [&] {
        edoc::Fields row = ReceivedArchiveRow(branch, listed, asked ? asService : asFile);
        row.insert(row.end(), {{"uuid", invoice.text("UUID")}, {"sendername", issuer.Name}, {"xmlveri", xml}});
        const int key = edoc::Insert("tblearsiv", std::move(row));
        const QStringList problems = TIntermediateRows().Write(
            {{.Key = key, .Branch = branch, .Kind = "2", .Document = invoice}}, true);
        // Raising inside the callback rolls back the tblearsiv row just inserted, so no invoice
        // stays behind without its intermediate rows.
        if (!problems.isEmpty())
            RaiseWarning(problems[0]);
    });
}

// Nobody can read its figures, so its header is only what the service says.
static bool StoreReceivedPdf(int branch, const QByteArray& pdf, const TListedArchiveInvoice& listed)
{
    return StoreUnlessKnown(listed, [&] {
        edoc::Fields row = ReceivedArchiveRow(branch, listed, asServicePdf);
        // The column that holds UBL for other rows holds base64 here. The source asServicePdf
        // tells the two apart.
        row.push_back({"xmlveri", pdf.toBase64()});
        const int key = edoc::Insert("tblearsiv", std::move(row));
        edoc::Insert("tblearsivmas",
            {{"earsinckeyno", key}, {"sube_kodu", branch}, {"ftirsip", "2"}, {"fatirs_no", listed.Number},
                {"carikod", listed.SenderTaxNumber}, {"tarih", listed.Issued}, {"durum", 2}, {"profileid", epArchive},
                {"sendervno", listed.SenderTaxNumber}});
    });
}

bool TEFaturaFacade::SaveIncomingEArchive(const QByteArray& xml) { return StoreReceivedUbl(Branch, xml, nullptr); }

// The first bytes decide, not what was asked for. Only a UBL document is compared with the listed
// invoice; a PDF is stored under the listed number and sender as they are.
bool TEFaturaFacade::SaveIncomingEArchive(const QByteArray& content, const TListedArchiveInvoice& asked)
{
    return content.startsWith("%PDF-")
        ? StoreReceivedPdf(Branch, content, asked)
        : StoreReceivedUbl(Branch, content, &asked);
}

void TEFaturaFacade::FetchIVDIncomingEArchives(const QDateTime& from, const QDateTime& to)
{
    edoc::Block rows("tblearsivivd");
    QSet<QString> listed;
    // The list is fetched before the transaction opens, so no lock is held while the service
    // answers.
    for (const TIssuedArchiveInvoice& invoice :
        OpenEDocTransport()->ArchiveInvoicesIssuedTo(OwnTaxpayer(Branch).TaxNumber)) {
        const QString key = invoice.SenderTaxNumber + ' ' + invoice.Number;
        // Both ends count as whole days, whatever their time of day. An invoice listed twice is
        // taken once, with number and sender together as its key.
        if (invoice.Issued.date() < from.date() || invoice.Issued.date() > to.date() || listed.contains(key))
            continue;
        listed << key;
        rows.Add({{"vkntckn", invoice.SenderTaxNumber}, {"gib_fatirs_no", invoice.Number},
            {"unvan", invoice.SenderTitle}, {"tarih", invoice.Issued}, {"gonderimsekli", invoice.Electronic ? 1 : 2},
            {"vergidahiltutar", invoice.TaxInclusive}, {"vergitutar", invoice.Tax}, {"odenecektutar", invoice.Payable},
            {"parabirimi", invoice.Currency}});
    }
    edoc::Atomically([&] {
        edoc::LockName("the tax office's list");
        // The range has to match the filter above. From 1 to 31 March it deletes up to, but not
        // including, 1 April, so an invoice issued late on the 31st is replaced and not doubled.
        edoc::Run("delete from tblearsivivd where tarih >= $1 and tarih < $2", {from.date(), to.date().addDays(1)});
        rows.Insert();
    });
}
