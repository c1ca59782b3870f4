#include "module/invoice/document/links/billed_differences.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_values.h"
#include "module/data/dataset/xquery.h"

SqlPiece PriceDifferenceMarker()
{
    const int chosen = MakesPriceDifferences.Value().toInt();
    return {chosen == 1 ? "kod1" : chosen == 3 ? "aciklama" : "kod2"};
}

int LinkPriceDifference(const TBilledSource& source, const TUstBilgiler& made)
{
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

static QString LinksOf(const TUstBilgiler& document)
{
    return "select 1 from tblfiyfarkmas where " + IsDocument(document).text;
}

bool HasPriceDifference(const TUstBilgiler& document)
{
    return Database().run(LinksOf(document).toStdString())->rows();
}

static QString LinesWith(const TUstBilgiler& invoice)
{
    return Sql("from k_billed_after_difference where sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 and "
               "sthar_aciklama=%4",
        int(invoice.Sube), AltFatKod[invoice.FtIrSip], invoice.FatIrs_No, invoice.Cari.Kod);
}

QString PriceDifferenceQuestion(const TUstBilgiler& document)
{
    return IsInvoice(document.FtIrSip)
        ? LinksOf(document) + " union all select 1 " + LinesWith(document) + " limit 1"
        : LinksOf(document);
}

QSet<int> LinesWithDifference(const TUstBilgiler& invoice)
{
    QSet<int> keys;
    if (!IsInvoice(invoice.FtIrSip))
        return keys;
    const CachedRows rows(Database().run(("select line " + LinesWith(invoice)).toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        keys += rows.Integer("LINE", row);
    return keys;
}

db::Bound FreeCorrected(int branch, TAltFat kind, const QStringList& gone, const QString& customer, bool unnamed)
{
    QStringList restored;
    for (const char* column : {"kod1", "kod2", "aciklama"})
        restored += Sql(
            "%1=case when m.isaretsahasi=%2 and f.%1='F' then m.eskiisaret else f.%1 end", SqlPiece{column}, column);
    return Bind(
        "with m as (delete from tblfiyfarkmas d where d.sube_kodu=%1 and d.farkfatno=any(%2::text[]) and "
        "coalesce(d.farkcari_kodu,d.cari_kodu)=%3 and coalesce(d.farkftirsip,%4)=%5 and not exists (select from "
        "tblfatuirs h where h.sube_kodu=d.sube_kodu and h.ftirsip=any(k_stored_kinds(%5)) and "
        "h.fatirs_no=d.farkfatno and h.cari_kodu=%3) returning d.*), lines as (delete from tblfiyfarktra t using m "
        "where t.masinckeyno=m.inckeyno) update tblfatuirs f set %6, surum=coalesce(f.surum,0)+1 from m where "
        "(f.sube_kodu,k_open_kind(f.ftirsip),f.fatirs_no,f.cari_kodu)=(m.sube_kodu,k_open_kind(m.ftirsip),"
        "m.fatirs_no,m.cari_kodu)",
        branch, ArrayCell(gone), customer, unnamed ? QChar(AltFatKod[kind]) : QChar(' '), AltFatKod[kind],
        SqlPiece{restored.join(',')});
}
