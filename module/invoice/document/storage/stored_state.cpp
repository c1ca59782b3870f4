#include "module/invoice/document/storage/stored_state.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/document_lines.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "platform/base/errors.h"
#include <QRandomGenerator>

static constexpr int kNoHeader = -1;  // in the place of a version: the header was rolled back

QString HeaderBranches(const TGnlFat& document, const TUstBilgiler& header)
{
    const int own = header.Sube == -1 ? document.FSube_Kodu : header.Sube;
    return QString(IsOrder(header.FtIrSip) ? " in (-1,%1)" : " in (%1)").arg(own);
}

namespace {
// A header's row. It outlives the document, as the end of a transaction may.
class TStoredHeader {
public:
    struct State {
        int version = kNoHeader;
        bool unfinished = false;
    };

    TStoredHeader(const TGnlFat& document, const TUstBilgiler& header)
        : database(document.FQuery.DataBase()), table{AltFatUstTablo[header.FtIrSip]},
          branches{HeaderBranches(document, header)}, kind(AltFatKod[header.FtIrSip]), number(header.FatIrs_No),
          customer(header.Cari.Kod)
    {}
    State Read() const { return Select(""); }
    State Lock() const { return Select(" for update"); }
    bool RaiseUnfinished(int version) const
    {
        return Run("update %5 set surum=%6+1 where " + kKey + " and coalesce(surum,0)=%6 and update_kodu='Y'", version)
                   ->affected()
            > 0;
    }

    TKorvanBaseDbConnection& database;
private:
    State Select(const char* lock) const
    {
        const auto row = Run("select coalesce(surum,0), update_kodu from %5 where " + kKey + lock);
        if (!row->rows())
            return {};
        return {std::stoi(std::string(*row->text(0, 0))), row->text(0, 1) == "Y"};
    }
    static inline const QString kKey = "sube_kodu%1 and ftirsip=%2 and fatirs_no=%3 and coalesce(cari_kodu,'')=%4";
    std::unique_ptr<db::Result> Run(const QString& sql, int version = 0) const
    {
        return database.run(Bind(sql, branches, kind, number, customer, table, version));
    }
    const SqlPiece table, branches;
    const char kind;
    const QString number, customer;
};
}

bool IsStored(const TGnlFat& document) { return document.FSurum && *document.FSurum != kNoHeader; }

bool IsStoredAsKnown(const TGnlFat& document)
{
    return IsStored(document) && TStoredHeader(document, document.Ust).Read().version == *document.FSurum;
}

static QString NotFoundText() { return Msg(3199, "The document was not found. Another user"); }
static QString ChangedText() { return Msg(9100, "Another user changed the document after"); }

void LockStoredDocument(const TGnlFat& document, const TUstBilgiler& header)
{
    const int version = TStoredHeader(document, header).Lock().version;
    if (version == kNoHeader)
        RaiseWarning(NotFoundText());
    if (document.FSurum && version != *document.FSurum)
        RaiseWarning(ChangedText());
}

// One statement locks the header, checks it, and tells the next one that somebody was here.
static void ClaimTypedHeader(TGnlFat& document)
{
    const TStoredHeader header(document, document.Ust);
    const int known = *document.FSurum;
    if (header.RaiseUnfinished(known))
        return NoteHeaderWritten(document, document.Ust, known + 1, false);
    const TStoredHeader::State found = header.Read();
    if (found.version == kNoHeader)
        RaiseWarning(NotFoundText());
    RaiseWarning(found.unfinished ? ChangedText() : Msg(3200, "The document was completed meanwhile."));
}

void WriteTypedDocument(TGnlFat& document, const std::function<void()>& write)
{
    TKorvanBaseDbConnection& database = document.FQuery.DataBase();
    std::optional<db::Transaction> own;
    if (!database.inTransaction())
        own.emplace(database);
    if (IsStored(document))
        ClaimTypedHeader(document);
    write();
    if (own)
        own->commit();
}

namespace {
struct THeadersOfLines {
    const char* table;  // of the headers M
    SqlPiece lines, theirs;
};
// Lines of a transfer between warehouses name these in the place of a customer.
THeadersOfLines HeadersOf(const char* table, const SqlPiece& lines)
{
    return {AltFatUstTablo[table == std::string_view("TBLSTHAR") ? afSFat
                    : table == std::string_view("TBLSIPATRA")    ? afSSip
                                                                 : afSatTeklif],
        {Sql("(Select Distinct SUBE_KODU, STHAR_FTIRSIP, FISNO, STHAR_ACIKLAMA From %1 L Where %2) L", SqlPiece{table},
            lines)},
        {Sql("%1 And L.STHAR_FTIRSIP = M.FTIRSIP And L.FISNO = M.FATIRS_NO"
             " And (L.STHAR_ACIKLAMA = M.CARI_KODU Or M.FTIRSIP In ('8', '9'))",
            InBranchesOfHeader("L.SUBE_KODU", "M"))}};
}
// Who saves a return or an invoice holds it before what it names: returns come first, then invoices, then waybills.
std::string Locking(const THeadersOfLines& named)
{
    return Sql("Select 1 From %1 M Join %2 On %3 Order By Coalesce(M.TIPI, 0) Not In (%4, %5),"
               " M.FTIRSIP Not In ('1', '2'), M.FATIRS_NO, M.SUBE_KODU, M.FTIRSIP For Update Of M",
        SqlPiece{named.table}, named.lines, named.theirs, int(ftIade), int(ftZIade))
        .toStdString();
}
}

void HoldHeaders(const char* table, const SqlPiece& lines) { Database().run(Locking(HeadersOf(table, lines))); }

// First the locks, then the update, which sees the rows as they are by then.
void RaiseVersions(const char* table, const SqlPiece& lines)
{
    const THeadersOfLines named = HeadersOf(table, lines);
    Database().runMany(std::vector{Locking(named),
        Sql("Update %1 M Set SURUM = Coalesce(SURUM, 0) + 1 From %2 Where %3", SqlPiece{named.table}, named.lines,
            named.theirs)
            .toStdString()});
}

// The count begins anywhere: a document that got the number of a deleted one is not taken for it.
int FirstVersion() { return QRandomGenerator::global()->bounded(1, 1'000'000'000); }

void NoteHeaderWritten(TGnlFat& document, const TUstBilgiler& header, int version, bool inserted)
{
    if (!document.FSurum)
        document.FSurum = std::make_shared<int>();
    *document.FSurum = version;
    const TStoredHeader row(document, header);
    row.database.atEnd([known = document.FSurum, before = inserted ? kNoHeader : version - 1](bool committed) {
        if (!committed)
            *known = std::min(*known, before);  // of several writes the first counts
    });
    row.database.settleLostCommitBy([row, version] { return row.Lock().version == version; });
}

void NoteHeaderDeleted(TGnlFat& document, const TUstBilgiler& header)
{
    const TStoredHeader row(document, header);
    row.database.settleLostCommitBy([row] { return row.Lock().version == kNoHeader; });
}
