/*
 * Reads, lists and deletes the records of the e-archive in TBLEARSIV. Lookups by key tell what a
 * record holds and how far it has come, and the deletions check that state before they let
 * anything go. The lists share two helpers that turn a TArsivKisit into conditions, one for the
 * period and branch and one for ranges; both incoming lists are built from a single query. Those
 * helpers name the table by the alias EARSIV, which each query that uses them must define.
 */
#include "module/edoc/engine/records/archive_records.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

// Returns nothing for an unknown key. Otherwise the content is either in XMLVERI or in XMLBYTES,
// depending on where the record came from.
std::optional<TEArchiveDocument> GetEArchiveDocument(int key)
{
    const CachedRows row = edoc::Read("select gib_fatirs_no, earchivesource from tblearsiv where inckeyno = $1", {key});
    if (!row.Found())
        return std::nullopt;
    TEArchiveDocument document{
        row.Text("gib_fatirs_no"), edoc::ReadXml("select xmlveri from tblearsiv where inckeyno = $1", {key}), {}};
    // For a PDF from the service the XML column holds base64 text. The exchange moves it out, so
    // XMLVERI is left empty and XMLBYTES gets the decoded file.
    if (row.Integer("earchivesource") == asServicePdf)
        document.XMLBYTES = QByteArray::fromBase64(std::exchange(document.XMLVERI, {}));
    return document;
}

// Rows that belong to the same document share its uuid, so the table is joined with itself to
// reach the row of the wanted type. Nothing excludes the starting row, which is found too if it
// has that type. A null uuid matches nothing.
static int ArchiveKeyOfType(int key, const char* type)
{
    return edoc::Read("select other.inckeyno from tblearsiv e join tblearsiv other on other.uuid = e.uuid "
                      "where e.inckeyno = $1 and other.tip = $2",
        {key, type})
        .Integer("inckeyno");
}
// DeleteEArchiveSalesInvoice takes 0 from here to mean that the invoice is not cancelled.
int FindEArchiveKeyTip1(int key) { return ArchiveKeyOfType(key, "1"); }
int FindEArchiveKeyTip2(int key) { return ArchiveKeyOfType(key, "2"); }

bool IsEArchiveReported(int key)
{
    return edoc::Read("select 1 from tblearsiv where inckeyno = $1 and durum = 2", {key}).Found();
}

bool IsEArchivePrinted(int key)
{
    return edoc::Read("select 1 from tblearsiv where inckeyno = $1 and yedek1 = 'E'", {key}).Found();
}

bool EArchiveCertificateFlag() { return GetCachedParamQuery(PRM_EARSIV)->IsOn("SERTIFIKASERINO"); }

// Deletes first and judges afterwards, by what the deleted row returns. The warning has to leave
// Atomically for the deletion to be undone, so it must not be caught inside.
void DeleteEArchiveRecord(int key)
{
    edoc::Atomically([&] {
        const CachedRows deleted = edoc::Read(
            "delete from tblearsiv where inckeyno = $1 "
            "returning gib_fatirs_no, ftirsip <> '2' and responsecode in (20, 30, 40) taken",
            {key});
        // PostgreSQL writes true as t. Incoming records, of ftirsip 2, are never held back, and a
        // null response code makes the expression null, which does not stop the deletion either.
        if (deleted.Text("taken") == "t")
            RaiseWarning(Msg(31342, "The e-archive service has taken %1. It can only be cancelled.")
                             .arg(deleted.Text("gib_fatirs_no")));
        // The API header that belonged to the record is kept and goes back to durum 0, in the same
        // transaction as the deletion.
        edoc::Run("update tblearsivmas set durum = 0 where earsinckeyno = $1", {key});
    });
}

// Cancels the sales invoice behind an e-archive record, but only after the e-archive invoice
// itself has been cancelled.
void DeleteEArchiveSalesInvoice(int key)
{
    // Branch, kind and number must agree, and the record's customer may be either of the two on
    // the invoice. No row can mean that the record, its invoice or the match is missing; all get
    // the same warning.
    const CachedRows row = edoc::Read(
        "select e.gib_fatirs_no, e.sube_kodu, f.fatirs_no, f.cari_kodu from tblearsiv e "
        "join tblfatuirs f on (f.sube_kodu, f.ftirsip, f.fatirs_no) = (e.sube_kodu, e.ftirsip, e.fatirs_no) "
        "and e.cari_kodu in (f.cari_kodu, f.cari_kod2) where e.inckeyno = $1 and e.ftirsip = '1'",
        {key});
    if (!row.Found())
        RaiseWarning(Msg(31343, "The e-archive invoice has no sales invoice."));
    if (!FindEArchiveKeyTip1(key))
        RaiseWarning(Msg(31344, "%1 is not cancelled.").arg(row.Text("gib_fatirs_no")));

    // The invoice is handled in its own branch, which need not be the one the user is working in.
    // Both scopes last until the function ends.
    const BranchScope branch(row.Integer("sube_kodu"));
    const ProgramScope sales(KindProgram(afSFat));  // whose rights and open days count
    THataForm errors;
    TGnlFat invoice(&errors, GetFatParam(afSFat), afSFat, false, nullptr);
    TFaturaDocNumber number(&errors);
    // The order counts: the header is loaded, then its lines, and only then is the invoice
    // cancelled. The first step that fails stops the rest, and the warning carries the messages
    // collected in errors.
    if (!invoice.BulVeGetir(afSFat, row.Text("fatirs_no"), row.Text("cari_kodu"), true, false, false)
        || !invoice.KalemleriGetir(false) || !invoice.Iptal(&number, true, false, true, fiDefault))
        RaiseWarning(Msg(1684, "The document could not be cancelled.") + '\n' + errors.HataMesajiGetir());
}

// Both ends are inclusive, and an empty one leaves its side open. With only a first value of A1
// the result is a single condition, column >= 'A1'; with neither it is empty.
static QString ArchiveRange(const char* column, const QString& first, const QString& last)
{
    return (first.isEmpty() ? "" : Sql(" AND %1 >= %2", SqlPiece{column}, first))
        + (last.isEmpty() ? "" : Sql(" AND %1 <= %2", SqlPiece{column}, last));
}

static QString ArchivePeriod(const TArsivKisit& filter)
{
    const SqlPiece column{filter.ConstDate == earsTarArs ? "EARSIV.KAYITTARIHI" : "EARSIV.TARIH"};
    // The end is the day after the last one, exclusive, so that times during the last day still
    // count: for an end date of 31 March, a record of 18:00 that day is before 1 April.
    return Sql(" AND %1 >= %2 AND %1 < %3", column, filter.beginDate, filter.endDate.addDays(1))
        + (filter.TumSubeler ? "" : Sql(" AND EARSIV.SUBE_KODU = %1", NeededSession().Branch()));
}

// Gives the keys in ascending order. What counts as unfinished depends on whether the portal is in
// use, and each way sees only records of its own earsivtip, where null counts as 0. A null
// response code drops a record in both, since the comparison is then not true.
std::vector<int> UnfinishedEArchiveKeys(const TArsivKisit& filter)
{
    const bool portal = GetCachedParamQuery(PRM_EARSIV)->IsOn("GIBEARSIV");
    const CachedRows rows = edoc::Read(
        QString("select earsiv.inckeyno from tblearsiv earsiv left join tblcasabit c on c.cari_kod = earsiv.cari_kodu "
                "where earsiv.ftirsip <> '2' and earsivid is not null and ")
        + (portal ? "earsivtip = 1 and responsecode <> 40"
                  : "coalesce(earsivtip, 0) = 0 and durum <> 2 and responsecode >= 0")
        + ArchivePeriod(filter) + ArchiveRange("earsiv.fatirs_no", filter.BelgeNo1, filter.BelgeNo2)
        + ArchiveRange("earsiv.cari_kodu", filter.CariKod1, filter.CariKod2)
        + ArchiveRange("c.vergi_numarasi", filter.VergiNo1, filter.VergiNo2) + " order by 1");
    std::vector<int> keys;
    for (int row = 0; row < rows.RowCount(); ++row)
        keys.push_back(rows.Integer("inckeyno", row));
    return keys;
}

// The extra columns must start with a comma and the extra join must end with a line break, as both
// are pasted in unchanged. The outer joins keep records that have no header row yet, and the
// period is tested on EARSIV for the same reason.
static QString IncomingEArchives(const TArsivKisit& filter, const QString& columns, const QString& lines)
{
    return "SELECT TBLEARSIVMAS.INCKEYNO, EARSIV.INCKEYNO EARSIVINCKEYNO, EARSIV.GIB_FATIRS_NO, EARSIV.FATIRS_NO,\n"
           "TBLEARSIVMAS.TARIH, EARSIV.KAYITTARIHI, EARSIV.CARI_KODU CARI_KOD, EARSIV.SENDERNAME, EARSIV.SENDERVNO,\n"
           "KUR.ISIM DOVTIPISIM, TBLEARSIVMAS.GENELTOPLAM, TBLEARSIVMAS.KDV, TBLEARSIVMAS.PROFILEID, "
           "TBLEARSIVMAS.OTV,\n"
           "(SELECT SUM(TAXAMOUNT) FROM TBLEARSIVMASTAX WHERE TAXTYPECODE IN ('4080', '4081')\n"
           "AND EARSMASINC = TBLEARSIVMAS.INCKEYNO) OIV, TBLEARSIVMAS.KDV TAXKDV, EARSIV.EARCHIVESOURCE"
        + columns
        + "\nFROM TBLEARSIV EARSIV\n"
          "LEFT OUTER JOIN TBLEARSIVMAS ON TBLEARSIVMAS.EARSINCKEYNO = EARSIV.INCKEYNO\n"
          "LEFT OUTER JOIN KUR ON KUR.SIRA = TBLEARSIVMAS.DOVIZTIP\n"
        + lines + "WHERE EARSIV.FTIRSIP = '2'" + ArchivePeriod(filter)
        + "\nORDER BY TBLEARSIVMAS.TARIH DESC, EARSIV.INCKEYNO";
}

QString BuildIncomingEArchiveHeaderSQL(const TArsivKisit& filter) { return IncomingEArchives(filter, {}, {}); }

// Gives a row for each line, so the header's totals repeat and must not be summed over the rows.
// The last sort column can simply be appended because the shared query ends with its ORDER BY.
QString BuildIncomingEArchiveListSQL(const TArsivKisit& filter)
{
    return IncomingEArchives(filter,
               ",\nK.STOK_KODU, K.STOK_ADI, K.STRA_DOVTIP, K.STRA_DOVFIAT, K.STRA_BF, K.STRA_GCMIK, "
               "COALESCE(K.S_YEDEK2, K.OLCUBR) OLCUBR, K.KDV KALEM_KDV, K.ISKTUT, K.F_YEDEK1, K.IRSALIYENO,\n"
               "K.IRSALIYE_TARIH, K.URETICI_KODU, K.ALICI_STOK_KODU",
               "LEFT OUTER JOIN TBLEARSIVKALEM K ON K.EARSMASINC = TBLEARSIVMAS.INCKEYNO\n")
        + ", K.SIRA";
}

QStringList GetEDocumentSeriesList(bool internet, bool allBranches)
{
    // With "is not distinct from" a null c_yedek2 counts as not for the internet. A plain = would
    // give null there, and such a series would be in neither list.
    const CachedRows rows = edoc::Read(
        QString("select distinct seri from ") + (allBranches ? "tblefatseri" : "efatseri")
            + " where c_yedek1 = 'A' and (c_yedek2 is not distinct from 'E') = $1 order by 1",
        {internet});
    QStringList series;
    for (int row = 0; row < rows.RowCount(); ++row)
        series << rows.Text("seri", row);
    return series;
}

bool IsEArchiveSeriesNumber(const TGnlFatNo& number, const QStringList& series, bool internet)
{
    // When the setting is on with a value other than A, every number passes and the series are not
    // looked at. With A they are still checked.
    const bool anySeries = AnyOfficialSeries.IsOn() && AnyOfficialSeries.Value() != "A";
    return anySeries || IsEfatSeri(GetFatParam(afSFat), number, &series, true, internet, false, false);
}
