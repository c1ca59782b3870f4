/*
 * Builds the SQL for two lists, the received documents that still await an answer and the answers
 * drafted but not yet sent in an envelope, and reads chosen drafts into structs. Both lists are
 * put together from the same pieces: the tables to join, the time and branch limits, and the texts
 * for kind and print mark. TAnswered picks the variant for invoices or waybills in each piece, so
 * the pieces must be asked for the same kind. The aliases EFATURA and EFATZARF tie them together
 * and cannot be renamed in one place alone.
 */
#include "module/edoc/engine/answers/answer_lists.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/texts.h"

// All three forms count calendar days, not hours: on the 10th, a document of the 3rd (7 days) is
// still listed and one of the 2nd (8 days) is not.
static const SqlText kYoungerThan8Days({.mssql = "DATEDIFF(DAY, %1, GETDATE()) < 8",
    .oracle = "TRUNC(SYSDATE) - TRUNC(%1) < 8",
    .pg = "%1 >= CURRENT_DATE - 7"});

namespace {
struct TAnswerTables {
    const char *kinds, *header, *sender;
};
const TAnswerTables& TablesOf(TAnswered kind)
{
    // Static, since a reference is returned. The kinds are a finished SQL list with brackets and
    // quotes, and go into the statement as they are.
    static constexpr TAnswerTables invoices{"('2')", "TBLEFATMAS", "CARI_ISIM"},
        waybills{"('4', '8')", "TBLEIRSMAS", "SUPP_CARI_ISIM"};
    return kind == TAnswered::Invoices ? invoices : waybills;
}
}

static const TSpecialParam answersOfOwnBranch{
    "EFATURA", "UYGULAMAYANITSUBEKONTROLU", 43907, "The list of answers shows the own branch alone."};

// They are named one by one, so that the index by branch and day serves.
static QString BranchList()
{
    if (answersOfOwnBranch.IsOn())
        return KeyList(std::vector{NeededSession().Branch()});
    const CachedRows rows = edoc::Read("select sube_kodu from tblsubeler");
    std::vector<int> branches;
    for (int row = 0; row < rows.RowCount(); row++)
        branches.push_back(rows.Integer("sube_kodu", row));
    return KeyList(branches);
}

// An invoice counts from the arrival of its envelope, a waybill from its record.
static QString InTimeAndBranch(TAnswered kind)
{
    const QString since = kind == TAnswered::Invoices ? "EFATZARF.TARIH" : "EFATURA.KAYITTARIHI";
    // The part before the dot is the alias, so EFATZARF.TARIH leads to EFATZARF.SUBE_KODU. That
    // alias exists only for invoices, where JoinedTables adds the envelope table.
    return QString(kYoungerThan8Days.For(SessionDatabase())).arg(since) + " AND " + since.section('.', 0, 0)
        + ".SUBE_KODU IN " + BranchList();
}

static QString JoinedTables(TAnswered kind)
{
    // The closing space is needed: the statements go on with WHERE right after this piece. Inner
    // joins drop a document that has no header row linked to it.
    if (kind == TAnswered::Waybills)
        return "INNER JOIN TBLEIRSMAS ON TBLEIRSMAS.EFATINCKEYNO = EFATURA.INCKEYNO ";
    return "INNER JOIN TBLEFATMAS ON TBLEFATMAS.EFATINCKEYNO = EFATURA.INCKEYNO AND TBLEFATMAS.PROFILEID = 1 "
           "INNER JOIN TBLEFATZARF EFATZARF ON EFATZARF.ZARFID = EFATURA.ZARFID AND EFATZARF.TIP = 2 ";
}

// Waybills carry the text of kind 4 throughout, also in rows of kind 8.
static QString KindText(TAnswered kind) { return EnvelopeKindText(kind == TAnswered::Invoices ? "2" : "4"); }

static QString PrintedColumn()
{
    return Sql("CASE WHEN EFATURA.YEDEK1 = 'E' THEN %1 ELSE %2 END", Msg(1085, "Yes"), Msg(1086, "No"));
}

QString DocumentsToAnswerSql(TAnswered kind)
{
    const TAnswerTables& tables = TablesOf(kind);
    // SqlPiece marks what goes in as SQL, such as columns and joins; the message texts go in as
    // values. The number is tested for null and for '' because Oracle treats an empty string as
    // null, so that a comparison with '' is never true there. UUID must be filled, as an answer
    // refers to its document by it.
    return Sql(
        "SELECT EFATURA.GIB_FATIRS_NO, EFATURA.TARIH, %1 FTIRSIP, EFATURA.ZARFID, %2 YEDEK1, EFATURA.UUID, %3.%4, "
        "%5 DURUM, EFATURA.KAYITTARIHI FROM TBLEFATURA EFATURA %6"
        "WHERE (EFATURA.RESPONSECODE = 0 OR EFATURA.RESPONSECODE IS NULL) AND EFATURA.FTIRSIP IN %7 "
        "AND (EFATURA.FATIRS_NO IS NULL OR EFATURA.FATIRS_NO = '') AND EFATURA.UUID IS NOT NULL AND %8 "
        "ORDER BY EFATURA.KAYITTARIHI, EFATURA.GIB_FATIRS_NO",
        KindText(kind), SqlPiece{PrintedColumn()}, SqlPiece{tables.header}, SqlPiece{tables.sender},
        Msg(3737, "Accept"), SqlPiece{JoinedTables(kind)}, SqlPiece{tables.kinds}, SqlPiece{InTimeAndBranch(kind)});
}

QString AnswerDraftsSql(TAnswered kind)
{
    // Any letter other than R or P, and a missing one too, reads as acceptance.
    const QString answer = Sql("CASE EFATYANIT.YEDEK1 WHEN 'R' THEN %1 WHEN 'P' THEN %2 ELSE %3 END",
        Msg(3738, "Reject"), Msg(4872, "In part"), Msg(3737, "Accept"));
    // YEDEK3 holds the envelope key of an answer, so null means that it is still a draft. Matching
    // the envelope id besides the UUID keeps out a record with the same UUID from another
    // envelope.
    return Sql(
        "SELECT EFATURA.GIB_FATIRS_NO, EFATURA.TARIH, %1 FTIRSIP, EFATURA.ZARFID, %2 BASIM, EFATURA.UUID, "
        "EFATYANIT.YANITID, EFATYANIT.YEDEK9, %3 YEDEK1, EFATURA.SENDERNAME CARI_ISIM, EFATURA.KAYITTARIHI EFATKAYTAR, "
        "EFATURA.SENDERVNO FROM TBLEFATYANIT EFATYANIT "
        "INNER JOIN TBLEFATURA EFATURA ON EFATYANIT.REFZARFID = EFATURA.UUID AND EFATYANIT.YEDEK3 IS NULL "
        "AND EFATURA.RESPONSECODE = 1 AND EFATYANIT.ZARFID = EFATURA.ZARFID AND EFATURA.FTIRSIP IN %4 %5"
        "WHERE %6 ORDER BY EFATURA.KAYITTARIHI, EFATURA.GIB_FATIRS_NO",
        KindText(kind), SqlPiece{PrintedColumn()}, SqlPiece{answer}, SqlPiece{TablesOf(kind).kinds},
        SqlPiece{JoinedTables(kind)}, SqlPiece{InTimeAndBranch(kind)});
}

std::vector<TAnswerDraft> ReadAnswerDrafts(const QStringList& ids)
{
    const CachedRows rows = edoc::Read(
        Sql("select y.yanitid, y.yedek1, e.zarfid, e.uuid, e.gib_fatirs_no, e.sendervno, e.sendername, e.kayittarihi "
            "from tblefatyanit y join tblefatura e on e.uuid = y.refzarfid and e.zarfid = y.zarfid and e.ftirsip in "
            "('2', '4') where y.yedek3 is null and y.yanitid in %1",
            ids));
    std::vector<TAnswerDraft> drafts;
    for (int row = 0; row < rows.RowCount(); row++) {
        // The reference holds only until the next emplace_back, which may move the vector's
        // content.
        TAnswerDraft& draft = drafts.emplace_back();
        draft.id = rows.Text("yanitid", row);
        draft.letter = rows.Text("yedek1", row);
        draft.envelopeId = rows.Text("zarfid", row);
        draft.uuid = rows.Text("uuid", row);
        // Must be set before the notice, which takes the date from it.
        draft.recorded = rows.Date("kayittarihi", row);
        draft.notice = {
            rows.Text("gib_fatirs_no", row), rows.Text("sendervno", row), rows.Text("sendername", row), draft.recorded};
    }
    // IN promises no order, so the drafts are put in the order of the ids asked for: with ids B, A
    // and rows A, B the result is B, A. An id without a matching draft is simply absent, so the
    // result can be shorter than the list.
    std::ranges::sort(drafts, {}, [&](const TAnswerDraft& draft) { return ids.indexOf(draft.id); });
    return drafts;
}
