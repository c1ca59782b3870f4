#include "module/edoc/engine/exchange/xml_manager.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/edoc/engine/exchange/envelope_intake.h"
#include "module/edoc/engine/records/name_lock.h"
#include "module/edoc/engine/records/source_state.h"
#include "module/edoc/rules/model/validation.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "platform/system/files.h"
#include <QFileInfo>
#include <QMimeDatabase>
#include <QScopeGuard>

static void AttachChosenFiles(UblNode document, const QString& list)
{
    for (const QString& file : list.split(';', Qt::SkipEmptyParts)) {
        const QString name = QFileInfo(file).fileName();
        UblNode reference = document.add("AdditionalDocumentReference");
        reference.set("ID", NewUuid()).set("IssueDate", document.date("IssueDate")).set("DocumentType", "EK");
        reference.setBinary("Attachment/EmbeddedDocumentBinaryObject", ReadWholeFile(file),
            QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension).name(), name);
    }
}

// Locks its header and raises its version: whoever opened it while it had no draft cannot save or cancel it unchecked.
// Answers when it was last saved, and nothing when it is no longer as it was loaded. The header in memory may name the
// delivery customer, so its customer is not compared.
static TQuestion<std::optional<QString>> ClaimOfConvertedDocument(const TGnlFat& document)
{
    const TUstBilgiler& header = document.Ust;
    return {Bind("update %1 set surum = coalesce(surum, 0) + 1 where sube_kodu = %2 and ftirsip = %3 and fatirs_no = %4"
                 " and coalesce(surum, 0) = coalesce(%5, surum, 0) returning %6 saved",
                SqlPiece{AltFatUstTablo[header.FtIrSip]}, int(header.Sube), AltFatKod[header.FtIrSip], header.FatIrs_No,
                document.FSurum ? db::Cell(std::to_string(*document.FSurum)) : db::Cell(), SqlPiece{kSourceSaved}),
        [](const CachedRows& claimed) {
            return claimed.Found() ? std::optional(claimed.Text("saved")) : std::nullopt;
        }};
}

[[noreturn]] static void RaiseChangedMeanwhile(const QString& number)
{
    RaiseWarning(Msg(31390, "%1 has been changed or deleted meanwhile.").arg(number));
}

[[noreturn]] static void RaiseSecondDraft(const char* kind, const QString& number)
{
    RaiseWarning(QString(" %1 %2 için daha önce taslak oluşturulmuş.").arg(kind, number));
}

// An invoice goes out once, as an e-invoice or as an e-archive invoice. `number`, `official`: what must be unused.
// Answers what it is already.
static TQuestion<const char*> DraftsOfIt(const TStoredEDocument& draft, const QString& number, const QString& official)
{
    const bool waybill = draft.Document.kind() == UblKind::DespatchAdvice;
    const QString same =
        "ftirsip not in ('2', '4') and (gib_fatirs_no = %1 or ftirsip = %2 and fatirs_no = %3 and sube_kodu = %4)";
    return {Bind("select 0 archive from tblefatura where (coalesce(yedek4, 0) = 3) = %5 and " + same
                    + " union all select 1 from tblearsiv where not %5 and " + same,
                TextCell(official), draft.Kind, TextCell(number), draft.Branch, waybill),
        [waybill](const CachedRows& known) {
            return !known.Found() ? "" : waybill ? "E-İrsaliye" : known.Integer("archive") ? "E-Arşiv" : "E-Fatura";
        }};
}

// For whom nothing is asked.
static const TQuestion<std::optional<QString>> kNothingToClaim{"select 1", [](const CachedRows&) { return QString(); }};
static const TQuestion<const char*> kNoDraftOfIt{"select 1", [](const CachedRows&) { return ""; }};
static const TQuestion<int> kNoCopy{"select 1", [](const CachedRows&) { return 0; }};

static void TakeApiHeader(const QString& table, const QString& link, int apiKey, int key, const TStoredEDocument& draft)
{
    if (!edoc::Run("update " + table + " set durum = 1, uuid = $3, " + link
                + " = $2 where inckeyno = $1 and coalesce(durum, 0) = 0",
            {apiKey, key, draft.Document.text("UUID")}))
        RaiseChangedMeanwhile(draft.Number);
}

void TXmlManager::StoreEDocument(const TStoredEDocument& draft, const QByteArray& xml, int apiKey)
{
    edoc::Fields fields = EDocumentFields(draft, xml, {});
    fields.push_back({"inckeyno", draft.Key});
    edoc::Block own("tblefatura");
    own.Add(std::move(fields));
    if (apiKey) {
        own.Insert();
        return TakeApiHeader(GetSourceLinkTable(draft.Document.kind() == UblKind::DespatchAdvice), "efatinckeyno",
            apiKey, draft.Key, draft);
    }
    if (!intermediate)
        intermediate.emplace();
    if (const QStringList problems = intermediate->Write({draft}, false, &own); !problems.isEmpty())
        RaiseWarning(problems[0]);
}

// What the rows of e-archive invoices and producer receipts share.
static edoc::Fields UnenvelopedFields(
    const TStoredEDocument& draft, const QByteArray& xml, const QString& uuid, bool cancelled)
{
    const QDateTime now = QDateTime::currentDateTime();
    const bool receipt = draft.Document.kind() == UblKind::CreditNote;
    return {{"sube_kodu", draft.Branch}, {"ftirsip", draft.Kind}, {"fatirs_no", draft.Number},
        {"cari_kodu", draft.Customer}, {"tip", cancelled ? "1" : "0"}, {"durum", 1},
        {"gib_fatirs_no", draft.Document.text("ID")}, {"uuid", uuid}, {"xmlveri", xml},
        {"tarih", receipt ? now : draft.Document.date("IssueDate").startOfDay()}, {"kayittarihi", now},
        {"kayityapankul", edoc::UserName()}};
}

// A cancellation is known by the UUID of its invoice.
static QString UuidOfCancelledInvoice(const TStoredEDocument& draft)
{
    const CachedRows rows = edoc::Read("select uuid, tip from tblearsiv where gib_fatirs_no = $1 and ftirsip <> '2' "
                                       "and tip <> '2' order by tip = '1' desc",
        {draft.Document.text("ID")});
    if (!rows.Found())
        RaiseWarning(Msg(31370, "%1 is no invoice that the e-archive service has taken.").arg(draft.Number));
    if (rows.Text("tip") == "1")
        RaiseSecondDraft("E-Arşiv", draft.Number);
    return rows.Text("uuid");
}

static void StoreArchiveDraft(
    const TStoredEDocument& draft, const QByteArray& xml, const TEDocOptions& options, const QString& email, int apiKey)
{
    edoc::Fields fields = UnenvelopedFields(
        draft, xml, options.Iptal ? UuidOfCancelledInvoice(draft) : draft.Document.text("UUID"), options.Iptal);
    fields.insert(fields.end(),
        {{"earsivtip", options.IsGIBEArsiv}, {"yedek2", options.EpostaBas ? "E" : "H"},
            {"yedek3", options.IsEarsivInternet}, {"yedek12", email}, {"kaynakzamani", draft.SourceSaved}});
    edoc::Insert("tblearsiv", std::move(fields), draft.Key);
    if (apiKey && !options.Iptal)  // the header stays with the invoice that is cancelled
        TakeApiHeader("tblearsivmas", "earsinckeyno", apiKey, draft.Key, draft);
}

// A draft that was not sent yet gives way: the receipt may have been corrected.
static void StoreProducerReceipt(const TStoredEDocument& draft, const QByteArray& xml, bool cancelled)
{
    const QString number = draft.Number.left(15), type = cancelled ? "1" : "0";
    edoc::Run("delete from tblemustahsil where durum = 1 and fatirs_no = $1 and tip = $2 and sube_kodu = $3",
        {number, type, draft.Branch});
    if (edoc::Read("select 1 from emustahsil where fatirs_no = $1 and tip = $2", {number, type}).Found())
        RaiseSecondDraft("E-Müstahsil", draft.Number);
    edoc::Insert("tblemustahsil", UnenvelopedFields(draft, xml, draft.Document.text("UUID"), cancelled), draft.Key);
}

QByteArray TXmlManager::PrepareXml(TBuiltDocument& built, const TEDocOptions& options, int apiKey)
{
    const QString& number = built.Fatirsno;
    const UblKind kind = built.Document.kind();
    const bool receipt = kind == UblKind::CreditNote, archive = options.IsEArsiv && kind == UblKind::Invoice;
    AttachChosenFiles(built.Document, built.AttachList);
    const auto checked = [&] {
        QStringList stages{number + Msg(4739, ": the XML has been made."),
            number + Msg(4740, ": the XML is left to the service for sealing.")};
        const auto log = qScopeGuard([&] { WriteInternalLog("EFATURA", stages); });  // also of one that is refused
        const QByteArray xml = receipt || archive ? built.Document.toXml() : ValidatedXml(built.Document);
        stages += number + Msg(4741, ": the XML has been checked.");
        return xml;
    };
    const QByteArray xml = checked();

    const TGnlFat* const saved = built.GnlFat;
    TStoredEDocument draft{.Branch = saved ? int(saved->Ust.Sube) : NeededSession().Branch(),
        .Kind = QChar(saved                       ? AltFatKod[saved->Ust.FtIrSip]
                : kind == UblKind::DespatchAdvice ? '3'
                                                  : '1'),
        .Number = number,
        .Customer = built.CariKod,
        .Draft = true,
        .Document = built.Document};
    edoc::Atomically([&] {
        const QString official = archive && options.IsGIBEArsiv ? QString() : built.Document.text("ID");
        const bool mayBeSecond = receipt || (archive && options.Iptal);
        const auto [lastSave, locked, known, key, copy] = AskTogether(
            saved ? ClaimOfConvertedDocument(*saved) : kNothingToClaim,
            edoc::NameLock("draft of " + (official.isEmpty() ? draft.Number : official)),
            mayBeSecond ? kNoDraftOfIt : DraftsOfIt(draft, apiKey ? QString() : draft.Number, official),
            edoc::NewKey(receipt ? "tblemustahsil"
                    : archive    ? "tblearsiv"
                                 : "tblefatura"),
            receipt || archive || apiKey ? kNoCopy
                                         : edoc::NewKey(kind == UblKind::DespatchAdvice ? "tbleirsmas" : "tblefatmas"));
        if (*known)
            RaiseSecondDraft(known, draft.Number);
        if (!lastSave)
            RaiseChangedMeanwhile(draft.Number);
        draft.SourceSaved = *lastSave;
        draft.Key = key;
        draft.CopyKey = copy;
        if (receipt)
            StoreProducerReceipt(draft, xml, options.Iptal);
        else if (archive)
            StoreArchiveDraft(draft, xml, options, built.CariEposta, apiKey);
        else
            StoreEDocument(draft, xml, apiKey);
        LastKey = key;
    });
    WriteInternalLog("EFATURA", number + Msg(4742, ": the XML has been stored."));
    return xml;
}
