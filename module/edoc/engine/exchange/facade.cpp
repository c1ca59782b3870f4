// The facade's stored texts, files and tables.
#include "module/edoc/engine/exchange/facade.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/key_list.h"
#include "module/edoc/engine/exchange/stored_envelopes.h"
#include "module/edoc/engine/records/intermediate_rows.h"
#include "platform/system/files.h"
#include "platform/system/zip_bytes.h"
#include <QDir>
#include <QRegularExpression>

// Reads the XML of e-documents, answers and envelopes from the database, writes it to files, and
// makes the header rows of an envelope's documents anew. The free Get functions take the content
// that a list already holds and turn to a facade only when that is blank. The exports share one
// helper, which reads a row by its key, cleans its name and writes the file. The rebuild runs as
// one transaction, in which the new headers are written before the old ones are deleted, because
// values are copied between them.
void TExchangeResult::operator+=(const TExchangeResult& more)
{
    Sent += more.Sent;
    Received += more.Received;
    ForHeadOffice += more.ForHeadOffice;
    Problems += more.Problems;
}

QString TExchangeResult::Counts() const
{
    // Envelopes for the head office are already among those received, so they are not added: 3
    // received, 1 of them for the head office, shows 3 and then 1.
    const QString counts = Msg(31404, "Envelopes sent: %1, received: %2").arg(Sent).arg(Received);
    return ForHeadOffice ? counts + ". " + Msg(31743, "For the head office: %1.").arg(ForHeadOffice) : counts;
}

// Joins the database name and the company number, so database FIRMA with number 1 gives FIRMA_1.
// On Oracle the name comes from the login, elsewhere from the session's state.
QString GetFacadeCompanyKey()
{
    const TBasisClass& session = NeededSession();
    const db::Login& login = session.Login();
    const QString name = login.kind == dtOracle ? QString::fromStdString(login.database) : session.State().DatabaseName;
    return name + '_' + QString::number(session.Company().IsletmeKodu);
}

// Branch and key are taken once, here. A facade that is kept while the session changes branch goes
// on with the old one.
TEFaturaFacade::TEFaturaFacade(TEDocService service)
    : Service(service), Branch(NeededSession().Branch()), CompanyKey(GetFacadeCompanyKey())
{}

static const TSpecialParam manyInEnvelope{
    "EFATURA", "TOPLUZARF", 43915, "E-documents to one receiver share an envelope."},
    olderStatusQuery{
        "EFATURA", "ESKISORGULA", 43916, "The status of envelopes is asked in the older way, which cannot"};

bool TEFaturaFacade::BatchesEnvelopes() const { return manyInEnvelope.IsOn(); }
// The parameter switches the older way on, so its value is turned round here.
bool UseNewStatusQuery() { return !olderStatusQuery.IsOn(); }

// ---- Stored texts

QByteArray TEFaturaFacade::DocumentXml(const QString& envelopeId, const QString& uuid) const
{
    // With `is not distinct from`, a null envelope id finds documents whose zarfid is null; a
    // plain `=` would never match them.
    return edoc::ReadXml(
        "select xmlveri from tblefatura where uuid = $2 and zarfid is not distinct from $1", {envelopeId, uuid});
}

QByteArray TEFaturaFacade::ResponseXml(int envelopeKey, const QString& responseId) const
{
    // An answer without a yedek3 counts as having envelope key 0, so asking with 0 finds it.
    return edoc::ReadXml(
        "select xmlveri from tblefatyanit where yanitid = $2 and coalesce(yedek3, 0) = $1", {envelopeKey, responseId});
}

QByteArray TEFaturaFacade::AppResponseXml(const QString& envelopeId, const QString& referenceId) const
{
    return edoc::ReadXml(
        "select xmlveri from tblefatyanit where zarfid = $1 and refzarfid = $2", {envelopeId, referenceId});
}

QByteArray TEFaturaFacade::EnvelopeXml(const QString& envelopeId) const
{
    return edoc::ReadXml("select xmlveri from tblefatzarf where zarfid = $1", {envelopeId});
}

QByteArray TEFaturaFacade::EnvelopeXml(int envelopeKey) const
{
    return edoc::ReadXml("select xmlveri from tblefatzarf where inckeyno = $1", {envelopeKey});
}

QString TEFaturaFacade::ResponseNote(const QString& documentUuid) const
{
    // A document may have several answers; the one with the latest tarih is read.
    const QByteArray xml = edoc::ReadXml(
        "select xmlveri from tblefatyanit where refzarfid = $1 order by tarih desc limit 1", {documentUuid});
    if (xml.isEmpty())
        return {};
    const UblNode response = UblNode::FromXml(xml);
    QStringList notes;
    for (const UblNode& note : response.all("Note"))
        notes << note.text();
    // An application response can also carry its reason in the description, which is added after
    // the notes. Where both say the same, the text stays once; blank ones are dropped.
    if (response.kind() == UblKind::ApplicationResponse)
        notes << response.text("DocumentResponse/Response/Description");
    notes.removeAll("");
    notes.removeDuplicates();
    return notes.join('\n');
}

static QByteArray GivenOrStored(const QString& content, const std::function<QByteArray(const TEFaturaFacade&)>& stored)
{
    // Spaces, line breaks and other control characters count as blank, and so does an empty text,
    // for which all_of is true. The facade is made only in that case, so given content needs no
    // session.
    const bool blank = std::ranges::all_of(content, [](QChar c) { return c <= ' '; });
    return blank ? stored(GetEFaturaFacade()) : content.toUtf8();
}

QByteArray GetDocumentContent(const QString& content, const QString& envelopeId, const QString& documentUuid)
{
    return GivenOrStored(content, [&](auto& facade) { return facade.DocumentXml(envelopeId, documentUuid); });
}

QByteArray GetResponseContent(const QString& content, int responseNo, const QString& responseId)
{
    return GivenOrStored(content, [&](auto& facade) { return facade.ResponseXml(responseNo, responseId); });
}

QByteArray GetAppResponseContent(const QString& content, const QString& envelopeId, const QString& refEnvelopeId)
{
    return GivenOrStored(content, [&](auto& facade) { return facade.AppResponseXml(envelopeId, refEnvelopeId); });
}

QByteArray GetEnvelopeContent(const QString& content, const QString& envelopeId)
{
    return GivenOrStored(content, [&](auto& facade) { return facade.EnvelopeXml(envelopeId); });
}

QByteArray GetEnvelopeXml(const QString& content, int envelopeKey)
{
    return GivenOrStored(content, [&](auto& facade) { return facade.EnvelopeXml(envelopeKey); });
}

// ---- Files

QString TEFaturaFacade::ZipXml(const QString& xmlFile, const QString& zipFile) const
{
    // The entry in the zip gets the file's name without its folder: /tmp/a/F1.xml is stored as
    // F1.xml.
    WriteWholeFile(zipFile, ZipOf({QFileInfo(xmlFile).fileName(), ReadWholeFile(xmlFile)}));
    return zipFile;
}

// Table and name column are put into the SQL as they are, so callers must pass fixed texts; only
// the key is bound. The column may be an expression, hence the alias `id`.
static QString ExportStoredXml(
    const QString& table, const QString& nameColumn, int key, const QString& folder, bool zipped = false)
{
    // Each other character becomes an underscore, so "../x" turns into "___x" and can't lead out
    // of the folder.
    static const QRegularExpression harmful("[^A-Za-z0-9_-]");  // the name may be a stranger's
    const QString ofRow = " from " + table + " where inckeyno = $1";
    const QString name = edoc::Read("select " + nameColumn + " id" + ofRow, {key}).Text("id").replace(harmful, "_");
    const QByteArray xml = edoc::ReadXml("select xmlveri" + ofRow, {key});
    // Checked before the file is written, so a missing row leaves no empty file behind.
    if (xml.isEmpty())
        RaiseWarning(Msg(31363, "The e-document is not there any more."));
    const QString file = QDir(folder).filePath(name + (zipped ? ".zip" : ".xml"));
    WriteWholeFile(file, zipped ? ZippedEnvelope(name, xml) : xml);
    return file;
}

QString TEFaturaFacade::ExportEnvelope(int key, const QString& folder) const
{
    return ExportStoredXml("tblefatzarf", "zarfid", key, folder, true);
}

// Two senders may have the same number.
static constexpr char kExportName[] =
    "case when ftirsip in ('2', '4') then sendervno || '_' else '' end || gib_fatirs_no";

QString TEFaturaFacade::ExportDocument(int key, const QString& folder) const
{
    // For kinds 2 and 4, sender 111 with number ABC1 gives 111_ABC1.xml; for other kinds it is
    // ABC1.xml.
    return ExportStoredXml("tblefatura", kExportName, key, folder);
}

QString TEFaturaFacade::ExportEArchive(int key, const QString& folder) const
{
    return ExportStoredXml("tblearsiv", kExportName, key, folder);
}

QString TEFaturaFacade::ExportProducerReceipt(int key, const QString& folder) const
{
    return ExportStoredXml("tblemustahsil", "gib_fatirs_no", key, folder);
}

// ---- Tables

// Where other programs hand in headers, that of a sent document may be theirs, and is only made when it is missing.
static void RebuildRowsOf(int envelopeKey)
{
    // The lock makes a second rebuild of this envelope wait until the first has ended. It holds
    // only inside a transaction, which the caller opens.
    const CachedRows envelope = edoc::Read(
        "select zarfid, tip, ftirsip from tblefatzarf where inckeyno = $1 for update", {envelopeKey});
    if (!envelope.Found())
        RaiseWarning(Msg(31351, "The envelope is not there any more."));
    // Kinds 3 and 4 are waybills, whose headers are in a table of their own.
    const bool waybills = envelope.Integer("ftirsip") > 2;
    const QString headers = GetSourceLinkTable(waybills);
    // Sent and received documents can share a zarfid, so only those of the envelope's own
    // direction are taken. The lock names `e` alone, since the optional side of an outer join
    // can't be locked.
    const CachedRows rows = edoc::Read(
        "select e.inckeyno, e.sube_kodu, e.ftirsip, e.fatirs_no, e.cari_kodu, e.xmlveri, m.inckeyno old "
        "from tblefatura e left join "
            + headers
            + " m on m.efatinckeyno = e.inckeyno where e.zarfid = $1 "
              "and (e.ftirsip in ('2', '4')) = $2 and ($3 or m.inckeyno is null) order by e.inckeyno for update of e",
        {envelope.Text("zarfid"), envelope.Integer("tip") == boxReceived,
            envelope.Integer("tip") == boxReceived || !DocumentsComeByApi.IsOn()});

    std::vector<TStoredEDocument> documents;
    std::vector<int> old;
    for (int row = 0; row < rows.RowCount(); ++row) {
        documents.push_back({.Key = rows.Integer("inckeyno", row),
            .Branch = rows.Integer("sube_kodu", row),
            .Kind = rows.Text("ftirsip", row),
            .Number = rows.Text("fatirs_no", row),
            .Customer = rows.Text("cari_kodu", row),
            .Document = UblNode::FromXml(rows.Text("xmlveri", row).toUtf8())});
        old.push_back(rows.Integer("old", row));
    }
    // The old headers still exist at this point. Raising undoes the whole transaction, so they
    // survive a failed write.
    if (const QStringList problems = TIntermediateRows().Write(documents); !problems.isEmpty())
        RaiseWarning(problems.join('\n'));
    // Old and new header share efatinckeyno. If document 70 had header 12 and now also has 31, row
    // 31 takes the three columns from 12. This must come before the delete.
    if (!waybills)
        edoc::Run("update tblefatmas m set (s_yedek2, i_yedek2, kulsubekodu) = (o.s_yedek2, o.i_yedek2, o.kulsubekodu) "
                  "from tblefatmas o where o.efatinckeyno = m.efatinckeyno and o.inckeyno in "
            + KeyList(old));
    // Deletes by the keys noted before the write, so the new headers, which belong to the same
    // documents, stay.
    edoc::Run("delete from " + headers + " where inckeyno in " + KeyList(old));
}

QString TEFaturaFacade::RebuildEnvelopeIntermediateRecords(int envelopeKey)
{
    try {
        // The warning is caught outside of Atomically, which has to see it to roll back. An empty
        // answer means success; exceptions of other types go on to the caller.
        edoc::Atomically([&] { RebuildRowsOf(envelopeKey); });
        return {};
    } catch (const EKorvanWarning& error) {
        return error.what();
    }
}
