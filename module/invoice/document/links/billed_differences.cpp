/*
 * Keeps the links between documents and those that bill their price differences: tblfiyfarkmas has
 * the pair, tblfiyfarktra the lines. A link remembers which header column was marked and what
 * stood there, so that FreeCorrected can put it back when the correcting document is gone. When an
 * invoice replaces waybills, their links pass to it. LinkPriceDifference writes at once, while the
 * later changes are returned as bound statements for the caller to run.
 */
#include "module/invoice/document/links/billed_differences.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/xquery.h"

SqlPiece PriceDifferenceMarker()
{
    // Whatever is not 1 or 3 means kod2, also a setting that toInt can't read and takes for 0.
    // FreeCorrected has to know each name that is answered here.
    const int chosen = MakesPriceDifferences.Value().toInt();
    return {chosen == 1 ? "kod1" : chosen == 3 ? "aciklama" : "kod2"};
}

int LinkPriceDifference(const TBilledSource& source, const TUstBilgiler& made)
{
    // The marked column is stored with the link, as the setting may have changed by the time the
    // mark is taken off. $7 serves as both dates.
    const CachedRows link(Database().run(
        "insert into tblfiyfarkmas (sube_kodu,ftirsip,fatirs_no,cari_kodu,farkftirsip,farkfatno,tarih,fattarih,"
        "isaretsahasi,eskiisaret) values ($1,$2,$3,$4,$5,$6,$7,$7,$8,$9) returning inckeyno",
        {WholeCell(source.branch), std::string(1, AltFatKod[source.kind]), TextCell(source.number),
            TextCell(source.customer), std::string(1, AltFatKod[made.FtIrSip]), TextCell(made.FatIrs_No),
            TextCell(FormatDateStr(made.Tarih)), TextCell(PriceDifferenceMarker().text), TextCell(source.formerMark)}));
    return link.Integer("INCKEYNO");
}

SqlPiece OwnText(const QString& header, const QString& column)
{
    return {QString("k_own_text(%1.%2,'%3',%1.sube_kodu,%1.ftirsip,%1.fatirs_no,%1.cari_kodu)")
                .arg(header, column, column.toLower())};
}

QString OwnText(TXQuery& header, const char* column)
{
    const auto text = [&](const char* name) { return header.FieldByName(name).AsString(); };
    const QString stored = text(column);
    // F is the mark that FreeCorrected replaces. Other texts are the header's own and need no
    // question to the server.
    if (stored != "F")
        return stored;
    return CachedRows(
        Database().run(Bind("select k_own_text('F',%1,%2::int,%3,%4,%5) own", QString(column).toLower(),
            header.FieldByName("SUBE_KODU").AsInteger(), text("FTIRSIP"), text("FATIRS_NO"), text("CARI_KODU"))))
        .Text("OWN");
}

SqlPiece IsDocument(const TUstBilgiler& document)
{
    return {Sql("sube_kodu=%1 and ftirsip=%2 and fatirs_no=%3 and cari_kodu=%4", int(document.Sube),
        AltFatKod[document.FtIrSip], document.FatIrs_No, document.Cari.Kod)};
}

// Asked in each correction.
static db::Bound Asking(const QString& text, const TUstBilgiler& document)
{
    return Bind(text, document.Sube, AltFatKod[document.FtIrSip], document.FatIrs_No, document.Cari.Kod);
}
// Both texts number their places alike: branch, kind, number, account. So they can be joined into
// one statement with a single set of values.
static const QString kLinks = "select 1 from tblfiyfarkmas where sube_kodu=%1 and ftirsip=%2 and fatirs_no=%3 and "
                              "cari_kodu=%4",
                     kLinesWith = "from k_billed_after_difference where sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 "
                                  "and sthar_aciklama=%4";

TQuestion<bool> LinkedDifferenceQuestion(const TUstBilgiler& document)
{
    return {Asking(kLinks, document), [](const CachedRows& links) { return links.Found(); }};
}

bool HasPriceDifference(const TUstBilgiler& document) { return Ask(LinkedDifferenceQuestion(document)); }

db::Bound PriceDifferenceQuestion(const TUstBilgiler& document)
{
    // One row is enough for a yes, and the limit holds for the union as a whole. Documents that
    // are no invoices are asked for links alone.
    return Asking(
        IsInvoice(document.FtIrSip) ? kLinks + " union all select 1 " + kLinesWith + " limit 1" : kLinks, document);
}

QSet<int> LinesWithDifference(const TUstBilgiler& invoice)
{
    QSet<int> keys;
    if (!IsInvoice(invoice.FtIrSip))
        return keys;
    // The set keeps a line once, even if several rows name it.
    const CachedRows rows(Database().run(Asking("select line " + kLinesWith, invoice)));
    for (int row = 0; row < rows.RowCount(); row++)
        keys += rows.Integer("LINE", row);
    return keys;
}

db::Bound FreeCorrected(int branch, TAltFat kind, const QStringList& gone, const QString& customer, bool unnamed)
{
    // Makes an assignment for each column that may bear the mark. With kod1 in the link and A as
    // the former text, kod1 goes from F back to A, and the others keep what they have. A link
    // without a column counts as kod2. If something other than F stands there by now, it stays.
    QStringList restored;
    for (const char* column : {"kod1", "kod2", "aciklama"})
        restored += Sql("%1=case when coalesce(m.isaretsahasi,'kod2')=%2 and f.%1='F' then m.eskiisaret else f.%1 end",
            SqlPiece{column}, column);
    // Links are deleted where no header of the correcting document is stored any more, so this has
    // to run after that is deleted. The deleted rows, "m", then lead to their lines and to the
    // corrected header. A link that names no kind passes for the given one if "unnamed" is set;
    // otherwise the blank put in its place matches no kind.
    return Bind(
        "with m as (delete from tblfiyfarkmas d where d.sube_kodu=%1 and d.farkfatno=any(%2::text[]) and "
        "coalesce(d.farkcari_kodu,d.cari_kodu)=%3 and coalesce(d.farkftirsip,%4)=%5 and not exists (select from "
        "tblfatuirs h where h.sube_kodu=d.sube_kodu and h.ftirsip=any(k_stored_kinds(%5)) and "
        "h.fatirs_no=d.farkfatno and h.cari_kodu=%3) returning d.*), lines as (delete from tblfiyfarktra t using m "
        "where t.masinckeyno=m.inckeyno) update tblfatuirs f set %6, surum=coalesce(f.surum,0)+1 from m where "
        "f.sube_kodu=m.sube_kodu and f.ftirsip=any(k_stored_kinds(k_open_kind(m.ftirsip))) and "
        "f.fatirs_no=m.fatirs_no and f.cari_kodu=m.cari_kodu",
        branch, ArrayCell(gone), customer, SqlPiece{SqlValue(unnamed ? AltFatKod[kind] : ' ')},
        SqlPiece{SqlValue(AltFatKod[kind])},  // as a value it would have the server plan this for each document
        SqlPiece{restored.join(',')});
}

// The link that an invoice gets has left no mark on it, and names the lines: other waybills may have had no difference.
std::vector<db::Bound> TakeOverDifferences(
    const TUstBilgiler& invoice, int branch, TAltFat waybillKind, const QStringList& waybills)
{
    // The waybills may stand on either side of a link. Where they were corrected, the first
    // statement gives the invoice links of its own and leaves theirs; where they are the
    // correcting documents, the second puts the invoice in their place.
    const QChar kind(AltFatKod[invoice.FtIrSip]), before(AltFatKod[waybillKind]);
    const db::Cell numbers = ArrayCell(waybills);
    // Waybills W1 and W2, both corrected by D1, give the invoice one link to D1, with its lines
    // from both. These are found by irsaliye_no in the table, so the lines have to be saved
    // before. A statement doesn't see the rows it inserts, hence the join goes to what "link"
    // returns; "is not distinct from" also matches where farkcari_kodu is null.
    return {
        Bind("with m as (select * from tblfiyfarkmas where sube_kodu=%1 and ftirsip=%2 and "
             "fatirs_no=any(%3::text[]) and cari_kodu=%4), link as (insert into tblfiyfarkmas (sube_kodu,ftirsip,"
             "fatirs_no,cari_kodu,farkftirsip,farkfatno,tarih,fattarih,isaretsahasi,farkcari_kodu) select distinct "
             "on (farkftirsip,farkfatno,farkcari_kodu) sube_kodu,%5,%6,cari_kodu,farkftirsip,farkfatno,tarih,"
             "fattarih,'',farkcari_kodu from m returning *) insert into tblfiyfarktra (masinckeyno,fatstokkodu,"
             "sipinckeyno,stharinckeyno) select distinct link.inckeyno,i.stok_kodu,0,i.inckeyno from link join m on "
             "(m.farkftirsip,m.farkfatno,m.farkcari_kodu) is not distinct from (link.farkftirsip,link.farkfatno,"
             "link.farkcari_kodu) join tblsthar i on i.sube_kodu=%1 and i.sthar_ftirsip=%5 and i.fisno=%6 and "
             "i.sthar_aciklama=%4 and i.irsaliye_no=m.fatirs_no",
            branch, before, numbers, invoice.Cari.Kod, kind, invoice.FatIrs_No),
        Bind("update tblfiyfarkmas set farkftirsip=%1,farkfatno=%2 where sube_kodu=%3 and farkftirsip=%4 and "
             "farkfatno=any(%5::text[]) and coalesce(farkcari_kodu,cari_kodu)=%6",
            kind, invoice.FatIrs_No, branch, before, numbers, invoice.Cari.Kod)};
}

db::Bound DifferencesName(const TUstBilgiler& invoice, int branch, TAltFat waybillKind, const QStringList& gone)
{
    // Lines of the correcting document name the waybill in ekalan1. Once that is gone they name
    // the invoice: W1 becomes the invoice's number, and a line that says something else stays.
    // This deletes the links of the waybills, which TakeOverDifferences copies from, so it comes
    // after that and after the deletion of their headers.
    return Bind("with m as (delete from tblfiyfarkmas d where sube_kodu=%1 and ftirsip=%2 and "
                "fatirs_no=any(%3::text[]) and cari_kodu=%4 and not exists (select from tblfatuirs h where "
                "h.sube_kodu=d.sube_kodu and h.ftirsip=any(k_stored_kinds(d.ftirsip)) and h.fatirs_no=d.fatirs_no and "
                "h.cari_kodu=d.cari_kodu) returning *), lines as (delete from tblfiyfarktra t using m where "
                "t.masinckeyno=m.inckeyno) update tblsthar l set ekalan1=%5 from m where l.sube_kodu=m.sube_kodu and "
                "l.sthar_ftirsip=any(k_stored_kinds(m.farkftirsip)) and l.fisno=m.farkfatno and "
                "l.sthar_aciklama=coalesce(m.farkcari_kodu,m.cari_kodu) and l.ekalan1=m.fatirs_no",
        branch, QChar(AltFatKod[waybillKind]), ArrayCell(gone), invoice.Cari.Kod, invoice.FatIrs_No);
}
