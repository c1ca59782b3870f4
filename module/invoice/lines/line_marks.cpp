#include "module/invoice/lines/line_marks.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/reservations.h"
#include "platform/base/errors.h"

static SqlPiece NumberList(const QList<int>& numbers)
{
    QStringList texts;
    for (const int number : numbers)
        texts += QString::number(number);
    return {'(' + texts.join(',') + ')'};
}

// The loading lines that its lines name.
static QString LoadingsByKey(const TGnlFat& document)
{
    return Sql(
        "select l.inckeyno from tblsthar t join tblsevktra l on l.tip=3 and l.stokkodu=t.stok_kodu and l.inckeyno="
        "case when t.ambar_kabulno ~ '^[1-9][0-9]{0,8}$' then t.ambar_kabulno::int end where t.sube_kodu=%1"
        " and t.sthar_ftirsip=%2 and t.fisno=%3 and t.sthar_sipnum is not null and coalesce(t.c_yedek6,'')<>'X'",
        document.FSube_Kodu, AltFatKod[document.Ust.FtIrSip], document.Ust.FatIrs_No);
}

// Lines of other documents that delivered the loading line "loaded".
static QString DeliveredBeside(const TUstBilgiler& header, const QStringList& kinds)
{
    return Sql(
        "select from tblsevktra d join tblsthar w on w.sthar_sipnum=d.sipno and w.stra_sipkont=d.sipkont where d.tip=1"
        " and d.belgeno=loaded.sipno and d.sira=loaded.sipkont and w.ambar_kabulno=loaded.inckeyno::text"
        " and w.sthar_ftirsip in %1 and coalesce(w.c_yedek6,'')<>'X' and (w.sthar_ftirsip,w.fisno)<>(%2,%3)",
        kinds, AltFatKod[header.FtIrSip], header.FatIrs_No);
}

// The ninth note of the document names the loadings, the tenth of each line its line there. That is not enough where
// a document has lines of several loadings: lines that know the key of their loading line go by it.
QString ReopenLoadings(const TGnlFat& document, const QList<int>& places)
{
    const TUstBilgiler& header = document.Ust;
    const char kind = AltFatKod[header.FtIrSip];
    const auto among = [&](const char* column) {
        return SqlPiece{places.isEmpty() ? "true" : Sql("%1 in %2", SqlPiece{column}, NumberList(places))};
    };
    const QString byKey = Sql("%1 and %2 and %3", SqlPiece{LoadingsByKey(document)},
        SqlPiece{LoadingsComeBack.IsOn() ? "true" : "false"}, among("t.sira"));
    QString loadings;
    BelgeNoFilter(document.Ek.Acik[9], loadings);
    const QString byNotes = Sql(
        "select inckeyno from tblsevktra where tip=3 %1 and cast(sira as varchar(10)) in (select"
        " aciklama10 from tblssatirac where bgtip=%2 and fatno=%3 and ckod=%4 and sube_kodu=%5 and %6)",
        SqlPiece{loadings}, kind, header.FatIrs_No, header.Cari.Kod, document.FSube_Kodu, among("sirano"));
    // What an invoice gives back to its waybill has left all the same: it must not get a second document.
    const QString onWaybill = DeliveredBeside(header, {"3", "E"});
    return Sql("with known as (%1) update tblsevktra loaded set irsflag=0 where inckeyno in"
               " (select * from known union all %2 and not exists (select from known)) and not exists (%3)",
        SqlPiece{byKey}, SqlPiece{byNotes}, SqlPiece{onWaybill});
}

// Another branch's document may have the same number; a request may have that of a slip.
QString MaterialsOnDocument(const TUstBilgiler& header)
{
    const bool request = header.FtIrSip == afAlTalep;
    return Sql("harekettipi in %1 and belgeno=%2 and not exists"
               " (select from %3 line where line.inckeyno=hareket_id and line.sube_kodu<>%4)",
        SqlPiece{request ? "(1)" : "(2,3)"}, header.FatIrs_No, SqlPiece{KalemTablosu(header.FtIrSip)}, header.Sube);
}

// Lines of customers' orders for which these lines, or all, buy, and what others buy for them: "E", the supplier, and
// "O" in the 17th place. An order may have the same goods in several lines.
static SqlPiece BoughtFor(const TGnlFat& purchase, const QList<int>& lines)
{
    const TUstBilgiler& u = purchase.Ust;
    const QString own = Sql("s.fisno=%1 and %2", u.FatIrs_No,
        SqlPiece{lines.isEmpty() ? "true" : Sql("s.inckeyno in %1", NumberList(lines))});
    return {Sql(
        "select o.inckeyno, coalesce(sum(s.sthar_gcmik) filter (where not (%3)),0) others from tblsipatra o join"
        " tblsipatra s on s.sube_kodu=o.sube_kodu and s.sthar_sipnum=o.fisno and s.stok_kodu=o.stok_kodu left"
        " join tblkalemdetay d on d.tablotipi=2 and d.refinckeyno=s.inckeyno where o.sthar_ftirsip='6' and"
        " o.sube_kodu=%1 and left(o.ekalan,1)='E' and substr(o.ekalan,17,1)='O' and"
        " rtrim(substr(o.ekalan,2,15))=%2 and s.sthar_ftirsip='7' and s.sthar_aciklama=%2 and"
        " coalesce(d.i_yedek2,0) in (0,o.stra_sipkont) and o.fisno in (select s.sthar_sipnum from tblsipatra s"
        " where s.sube_kodu=%1 and s.sthar_ftirsip='7' and s.sthar_aciklama=%2 and %3)"
        " group by 1 having bool_or(%3)",
        int(purchase.FSube_Kodu), u.Cari.Kod, SqlPiece{own})};
}

// What other orders buy for the same line stays ordered. These may have been corrected, so what they had stood for is
// not known by now.
std::string ReopenBought(const TGnlFat& purchase, const QList<int>& lines)
{
    return Sql("update tblsipatra l set saticimik=nullif(others,0), ekalan=case when others>0 then ekalan else"
               " rtrim(substr(ekalan,1,16)||substr(ekalan,18)) end from (%1) b where l.inckeyno=b.inckeyno",
        BoughtFor(purchase, lines))
        .toStdString();
}

// Closed lines of offers and requests that these lines of an order, or all, took. Who orders them may have them closed.
static SqlPiece ClosedFor(const TGnlFat& order, const QList<int>& lines)
{
    const TUstBilgiler& u = order.Ust;
    const bool sale = u.FtIrSip == afSSip;
    return {Sql(
        "L.sthar_htur='K' and L.inckeyno in (select o.inckeyno from tblsipatra s, lateral (values"
        " (%1,s.irsaliye_no,s.i_yedek8::int),(%2,s.ambar_kabulno,s.stra_irskont)) named (kind,number,place) join"
        " tbltekliftra o on o.sthar_ftirsip=named.kind and o.fisno=named.number and o.stra_sipkont=named.place"
        " where o.sube_kodu=s.sube_kodu and s.sube_kodu=%3 and s.sthar_ftirsip=%4 and s.fisno=%5 and"
        " s.sthar_aciklama=%6 and %7)",
        QChar(AltFatKod[sale ? afSatTeklif : afAlTeklif]), QChar(AltFatKod[sale ? afSatTalep : afAlTalep]), u.Sube,
        QChar(AltFatKod[u.FtIrSip]), u.FatIrs_No, u.Cari.Kod,
        SqlPiece{lines.isEmpty() ? "true" : Sql("s.inckeyno in %1", NumberList(lines))})};
}

std::string ReopenOffers(const TGnlFat& order, const QList<int>& lines)
{
    return Sql(
        "with opened as (update tbltekliftra L set sthar_htur='H' where %1 returning *) update tblteklifmas h set"
        " tipi=%2 from (select distinct sube_kodu,sthar_ftirsip,fisno,sthar_aciklama from opened) o where"
        " h.tipi=1 and h.sube_kodu=o.sube_kodu and h.ftirsip=o.sthar_ftirsip and h.fatirs_no=o.fisno and"
        " h.cari_kodu=o.sthar_aciklama",
        ClosedFor(order, lines), FatTipKod[order.Ust.Tipi == ftIhracat ? ftIhracat : ftAcik])
        .toStdString();
}

void HoldOrdersServed(const TGnlFat& document, const QList<int>& lines)
{
    const TAltFat kind = document.Ust.FtIrSip;
    if (IsOrder(kind))
        RaiseVersions("TBLTEKLIFTRA", ClosedFor(document, lines));
    if (kind == afASip)
        RaiseVersions("TBLSIPATRA", {Sql("L.inckeyno in (select inckeyno from (%1) b)", BoughtFor(document, lines))});
    if (kind == afDepo && document.Prm.FARKLISUBESIPSEVK == 'E')
        HoldOrdersSentBy(document.Ust.FatIrs_No, lines);
}

void ReleaseLineMarks(const TGnlFat& document, const TLinePlaces& lines)
{
    if (lines.keys.isEmpty())
        return;
    const TUstBilgiler& header = document.Ust;
    const TAltFat kind = header.FtIrSip;
    std::vector<std::string> statements;
    if (kind == afLokalDepo)
        for (const int place : lines.places)
            statements.push_back(IsEmriRezervSil(header.FatIrs_No, place));
    if (kind == afDepo && document.Prm.FARKLISUBESIPSEVK == 'E')
        for (const int key : lines.keys)
            ClearKalemDetaySevk(header.FatIrs_No, key);
    if (kind == afASip)
        statements.push_back(ReopenBought(document, lines.keys));
    if (IsOrder(kind))
        statements.push_back(ReopenOffers(document, lines.keys));
    if (OneOf(kind, {afAmbarC, afAlTalep}))
        statements.push_back(Sql("update tblbkmsbisstoktra set belgeno=null, durumu=0, hareket_id=0"
                                 " where %1 and hareket_id in %2",
            SqlPiece{MaterialsOnDocument(header)}, NumberList(lines.keys))
                                 .toStdString());
    if (kind == afAFat)
        statements.push_back(Sql("delete from tblmakbkmmasraffat"
                                 " where sube_kodu=%1 and fisno=%2 and sthar_aciklama=%3 and sira in %4",
            document.FSube_Kodu, header.FatIrs_No, header.Cari.Kod, NumberList(lines.places))
                                 .toStdString());
    if (OneOf(kind, {afSFat, afSIrs}) && LoadingsComeBack.IsOn())
        statements.push_back(ReopenLoadings(document, lines.places).toStdString());
    if (!statements.empty())
        document.FQuery.DataBase().runMany(statements);
}

void TakeLoadingsAgain(const TGnlFat& restored)
{
    const QString own = LoadingsByKey(restored);
    TXQuery q;
    q.RecSQL(Sql("select inckeyno from tblsevktra where inckeyno in (%1) order by 1 for no key update", SqlPiece{own}));
    if (q.RecSQL(Sql("select belgeno from tblsevktra loaded where inckeyno in (%1) and exists (%2)", SqlPiece{own},
            SqlPiece{DeliveredBeside(restored.Ust, {"1", "3", "8", "A", "E"})})))
        RaiseWarning(Msg(36038, "Loading %1 was delivered by another document meanwhile.").arg(q.Fields(0).AsString()));
    q.Execute(Sql("update tblsevktra set irsflag=1 where irsflag=0 and inckeyno in (%1)", SqlPiece{own}));
}
