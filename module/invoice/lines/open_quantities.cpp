/*
 * Works out what orders, waybills, requests and offers still have open for a document that takes
 * lines over from them. SipTesKalMikGetir turns a TSipKalanSorgu into line and header conditions,
 * joins them in one statement and returns rows with held and delivered quantities, from which
 * Acik() follows. OrdersWithLess starts from wanted quantities instead and returns the order lines
 * that cannot cover them. TWholeOrders reads full quantities in its constructor, and Of() answers
 * from those maps without another query. Free goods stay apart from the other goods in the list,
 * and the maps leave them out.
 */
#include "module/invoice/lines/open_quantities.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"

// With Local_Depo the delivering side passed on is afLokalDepo, so what depot transfers delivered
// is counted; otherwise the source kind stands in that place too.
static TDeliveries SeenBy(const TGnlFat& fat, const TSipKalanSorgu& s)
{
    return DeliveriesSeenBy(s.Local_Depo ? afLokalDepo : s.SipAltFat, s.SipAltFat, fat.Prm);
}

// While this is on, LineConditions ignores PlasKod, even in a company that works with salespeople.
static const TSpecialParam openOfAllSalespeople{
    "FATURA", "KALMIKPLASIYERKONTROLETME", 43534, "What is open of orders and waybills does not depend"};

// L lines, H headers. What names only columns of the line locks the same lines.
static QStringList LineConditions(const TGnlFat& fat, const TSipKalanSorgu& s, const QString& lineNumber)
{
    const TAltFat kind = s.SipAltFat;
    const bool parcels = NeededSession().Company().KarmaKoli == 'E';
    // Kind letter and direction are set for each query, because lines of several kinds share a
    // table.
    QStringList where{"L.STHAR_FTIRSIP = " + QuotedSQLStr(QChar(AltFatKod[kind])),
        "L.STHAR_GCKOD = " + QuotedSQLStr(QChar(AltFatGC[kind]))};
    // An empty value adds no condition, so a field that the caller left unset means any.
    const auto equal = [&](const char* column, const QString& value) {
        if (!value.isEmpty())
            where += QString(column) + " = " + QuotedSQLStr(value);
    };
    if (!s.TumParcali && !s.SilmeKontrol)  // what any branch delivered keeps the document
        where += "L.SUBE_KODU = " + QString::number(fat.FSube_Kodu);
    equal("L.FISNO", s.GnlSipNo);
    // Here the key takes the place of the stock code. What a parcel holds has stock codes of its
    // own and carries the parcel's key in L_YEDEK9, so a condition on StokKod would lose it.
    if (parcels && !s.TesMik && !s.GnlSipNo.isEmpty() && s.SipKontNo == -1 && s.Inckey_No > 0)
        where += QString("(L.INCKEYNO = %1 Or L.L_YEDEK9 = %1)").arg(s.Inckey_No);
    else
        equal("L.STOK_KODU", s.StokKod);
    if (!s.Stoklar.isEmpty())
        where += Sql("L.STOK_KODU In %1", s.Stoklar);
    if (NeededSession().Company().PlasiyerVar == 'E' && !openOfAllSalespeople.IsOn())
        equal("L.PLASIYER_KODU", s.PlasKod);
    if (s.HTurControl)
        equal("L.STHAR_HTUR", QChar(AltFatHTur[kind]));
    // The default of -1 means any line; 0 is already taken as a line number.
    if (s.SipKontNo > -1)
        where += lineNumber + " = " + QString::number(s.SipKontNo);
    if (kind != afAlTalep)
        equal("L.STHAR_CARIKOD", s.TesCariKod);
    // L_YEDEK9 is -1 for a parcel, empty or 0 for a single line and the parcel's key for its
    // contents. So <= 0 keeps parcels and single lines, and > 0 keeps contents. Without this
    // choice goods would appear twice, once as the parcel and once as what is in it. A line number
    // above 0 already picks its line and needs no such choice.
    if (s.SipKontNo <= 0 && parcels && !s.MasterBilesen)
        where += s.KoliStok ? "Coalesce(L.L_YEDEK9,0) <= 0" : "L.L_YEDEK9 > 0";
    if (s.BaglantiNo > 0)
        where += "L.BAGLANTI_NO = " + QString::number(s.BaglantiNo);
    // The columns tested must be those that count the same deliveries the caller asks about.
    // Before a deletion that means TDeliveries::All, otherwise a line delivered only by a transfer
    // would look untouched.
    if (s.TesMik) {
        const TDeliveredColumns delivered = DeliveredColumns(s.SilmeKontrol ? TDeliveries::All : SeenBy(fat, s));
        where += '(' + delivered.goods + " > 0 Or " + delivered.free + " > 0)";
    }
    // Coalesce matters here: NULL <> 'P' is not true in SQL, so lines with an empty C_YEDEK6 would
    // vanish without it.
    if (s.PlanKontrol && !PlannedOrdersToo.IsOn())
        where += "Coalesce(L.C_YEDEK6,'') <> 'P'";
    if (!s.SilmeKontrol)  // an order that was changed waits again
        where += Approved("L").text;
    return where;
}

// Conditions that need the header. They are kept apart from LineConditions because the row lock
// works on the lines table alone, where H does not exist.
static QStringList HeaderConditions(const TGnlFat& fat, const TSipKalanSorgu& s)
{
    const TAltFat kind = s.SipAltFat;
    QStringList where{LinesOfHeader("L", "H").text, "Coalesce(H.UPDATE_KODU,'') <> 'Y'"};
    // Orders taken over by a depot document may belong to any customer, so CariKod does not narrow
    // them when Local_Depo is set.
    const bool forOwnDepots = s.Local_Depo && OneOf(fat.FAltFat, {afLokalDepo, afAmbarG, afAmbarC});
    if (!s.CariKod.isEmpty() && kind != afAlTalep && !forOwnDepots)
        where += "H.CARI_KODU = " + QuotedSQLStr(s.CariKod);
    // This adds to the list of types below. For a domestic order with TipKontrol, "<> 3" and "In
    // (2,3,4)" together leave types 2 and 4, while a waybill may still have type 3.
    if (s.TipKontrol && IsOrder(kind))  // one of type 3 waits for its approval
        where += "H.TIPI <> 3";
    // SipIhrTipKont wins over TipKontrol, since it wants both domestic and export types. For an
    // order with both set, types 2, 4 and 6 remain.
    if (s.SipIhrTipKont)
        where += "H.TIPI In (2,3,4,6)";
    else if (s.TipKontrol)
        where += s.FaturaTipi == ftIhracat ? "H.TIPI = 6" : "H.TIPI In (2,3,4)";
    // LineConditions leaves out the branch of the line under SilmeKontrol, so the branch of the
    // document itself is what ties the header down here.
    if (s.SilmeKontrol)
        where += "H.SUBE_KODU = " + QString::number(fat.Ust.Sube);
    if (kind == afSIrs)
        where += "Coalesce(H.FATURALASMAYACAK,'H') = 'H'";
    return where;
}

// Runs one statement for the whole query and turns each row into a TSipKalanKalem. A kind that
// cannot be a source gives an empty list without touching the database.
TSipKalanListe TDocumentSources::SipTesKalMikGetir(TSipKalanSorgu Sorgu)
{
    const TAltFat kind = Sorgu.SipAltFat;
    // Quantities that invoices hold of waybills. They are stored in F_YEDEK3 and F_YEDEK4 instead
    // of the usual quantity columns.
    const bool setAside = OneOf(kind, {afSSIrs, afSAIrs, afSPSIrs, afSPAIrs});
    TSipKalanListe list;
    if (!IsOrder(kind) && !IsWaybill(kind) && !setAside && !IsRequestOrOffer(kind))
        return list;
    const TBasisClass& session = NeededSession();
    const bool projects = session.State().ProjeUygulamasiVar == 'E', variants = session.Company().EsnekYap,
               parcels = session.Company().KarmaKoli == 'E';
    // Waybill lines are numbered in STRA_IRSKONT, since their STRA_SIPKONT points to the order
    // they came from. The statement names the chosen column KONTNO, so the reading loop need not
    // know the difference.
    const QString lineNumber = IsWaybill(kind) || setAside ? "L.STRA_IRSKONT" : "L.STRA_SIPKONT",
                  lines = KalemTablosu(kind);
    const QStringList ofLines = LineConditions(document, Sorgu, lineNumber);

    QString sql = "Select L.*," + lineNumber + " KONTNO,H.GEN_ISK1O,H.GEN_ISK2O,H.GEN_ISK3O,H.KDV_DAHILMI";
    // Only this kind has goods waiting on dispatches. The first call gives the quantity with its
    // free goods, the second the free goods alone; both columns are read below only for the same
    // kind.
    if (kind == afSSip)
        sql += ",KSF_SEVKYUKKALMIKGETIR(L.FISNO,L.STRA_SIPKONT,1) "
               "SEVKKALMIK,KSF_SEVKYUKKALMIKGETIR(L.FISNO,L.STRA_SIPKONT,2) SEVKKALMALFISK";
    if (variants)
        sql += ",V.YAPACIK CLC_YAPACIK";
    // The lines table has to come last in the comma list. A join binds tighter than a comma, so
    // the On clause that may follow can see L but not H.
    sql += " From " + QString(AltFatUstTablo[kind]) + " H, " + lines + " L";
    if (variants)
        sql += " Left Outer Join ESNYAPMAS V On (V.YAPKOD = L.YAPKOD)";
    // INCKEYNO at the end makes the order of rows definite when the other columns are equal.
    // TSipKalanListe promises its callers this order.
    sql += " Where " + (ofLines + HeaderConditions(document, Sorgu)).join(" And ")
        + " Order By L.FISNO,L.STRA_SIPKONT,L.STOK_KODU,L.DEPO_KODU,KONTNO,L.INCKEYNO";

    TXQuery own;
    // A caller that passes Q gets its own query used, and its former result is replaced.
    TXQuery& q = Sorgu.Q ? *Sorgu.Q : own;
    // A query handed in may still be tied to a table or a master from earlier use, so both are
    // cleared before the new statement.
    q.TableName.clear();
    q.MasterFields.Clear();
    // Only with Transaction are a table and conditions passed on for locking; empty strings leave
    // the rows unlocked.
    q.RecSQL(
        sql, Sorgu.Transaction ? lines : QString(), Sorgu.Transaction ? ofLines.join(" And ").remove("L.") : QString());
    const auto number = [&](const char* column) { return q.FieldByName(column).AsFloat(); };
    const auto integer = [&](const char* column) { return q.FieldByName(column).AsInteger(); };
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    const TDeliveries seen = SeenBy(document, Sorgu);
    for (; !q.Eof(); q.Next()) {
        // A parcel keeps its quantities in STHAR_GCMIK2 and KKMALF, whatever the other two columns
        // hold.
        const bool parcel = parcels && integer("L_YEDEK9") == -1;
        const double all = number(setAside ? "F_YEDEK3"
                             : parcel      ? "STHAR_GCMIK2"
                                           : "STHAR_GCMIK"),
                     free = number(setAside ? "F_YEDEK4"
                             : parcel       ? "KKMALF"
                                            : "STHAR_MALFISK");
        // What is set aside has no deliveries of its own to subtract, so its full quantity comes
        // out as open.
        const TDelivered delivered = setAside ? TDelivered() : DeliveredOf(seen, q);
        const double freeWaits = kind == afSSip ? number("SEVKKALMALFISK") : 0;
        // Example: a dispatch quantity of 12 with 2 free goods gives waits = 10 and freeWaits = 2.
        const double waits = kind == afSSip ? number("SEVKKALMIK") - freeWaits : 0;  // a dispatch holds its free goods
        // Example: a line of 100 with 10 free gives Miktar 90 and MalFazlasi 10. With 40
        // delivered, 5 of them free, and a dispatch of 12 with 2 free, KalanMiktar is 40 - 5 + 10
        // = 45 and KalanMalFazlasi is 5 + 2 = 7. Acik() then gives 45 and AcikMalFazlasi() 3. The
        // initializers must keep the order of the fields in the struct.
        list.push_back({.StokKodu = text("STOK_KODU"),
            .FisNo = text("FISNO"),
            .KontNo = integer("KONTNO"),
            .DepoKodu = integer("DEPO_KODU"),
            .Miktar = all - free,
            .MalFazlasi = free,
            .KalanMiktar = delivered.goods - delivered.free + waits,
            .KalanMalFazlasi = delivered.free + freeWaits,
            .SevkKalanMiktar = waits,
            .IncKeyNo = integer("INCKEYNO"),
            .BirimFiyat = number("STHAR_BF"),
            .TeslimTarihi = q.FieldByName("STHAR_TESTAR").AsDateTime(),
            .SipTuru = text("STHAR_SIP_TURU").isEmpty() ? QChar() : text("STHAR_SIP_TURU")[0],
            .HTur = text("STHAR_HTUR").isEmpty() ? QChar() : text("STHAR_HTUR")[0],
            .LYedek9 = integer("L_YEDEK9"),
            .FiyatNet = number("STHAR_NF"),
            .Kdv = number("STHAR_KDV"),
            .BaglantiNo = integer("BAGLANTI_NO"),
            .GenIsk1 = number("GEN_ISK1O"),
            .GenIsk2 = number("GEN_ISK2O"),
            .GenIsk3 = number("GEN_ISK3O"),
            .Tarih = q.FieldByName("STHAR_TARIH").AsDateTime(),
            .YapKod = variants ? text("YAPKOD") : QString(),
            .YapAcik = variants ? text("CLC_YAPACIK") : QString(),
            .ProjeKodu = projects ? text("PROJE_KODU") : QString(),
            .Sira = integer("SIRA"),
            .KdvDahil = text("KDV_DAHILMI") == "E"});
    }
    return list;
}

// The one that is due first is delivered first.
int CompareDateDateNumber(const TSipKalanKalem& a, const TSipKalanKalem& b)
{
    // Tuples compare from left to right: the delivery date decides, then the document date, then
    // the line number. The result is 0 only when the three are equal.
    const auto key = [](const TSipKalanKalem& line) { return std::tuple(line.TeslimTarihi, line.Tarih, line.KontNo); };
    return key(a) < key(b) ? -1 : key(b) < key(a) ? 1 : 0;
}

// The statement brings only suspects: lines that are gone, closed or would be exceeded without
// tolerance. The loop afterwards grants the tolerance and keeps those that still fall short, so a
// place missing from the result can give what is wanted.
std::map<TOrderPlace, TOrderLeft> OrdersWithLess(
    TGnlFat& document, int branch, const std::map<TOrderPlace, double>& wanted)
{
    const TAltFat kind = GoesOut(document.FAltFat) ? afSSip : afASip;
    const PARAM& prm = document.Prm;
    // Makes one array per column from the same map. Unnest pairs them by position, so number,
    // place and quantity must come from the same iteration order.
    const auto column = [&](auto text) { return ArrayCell(wanted, text); };
    const auto [goods, free] = DeliveredColumns(DeliveriesSeenBy(document.FAltFat, kind, prm));
    const SqlPiece delivered{QString("k_got_of_order(%1, %2, ORDERED_FREE)").arg(goods, free)};
    TXQuery& q = document.FQuery2;
    // The left join keeps wanted places that have no order line, and the lateral part yields one
    // row even for them. Conditions on L therefore belong in the On clause; in Where they would
    // drop the missing lines, which would then pass as sufficient.
    q.RecSQL(Bind("Select W.*, L.STOK_KODU, L.STHAR_ACIKLAMA, ORDERED, %1 DELIVERED, L.STHAR_HTUR = 'K' CLOSED,"
                  " L.MASRAFPAYI1 <> 0 Or L.MASRAFPAYI2 <> 0 Or L.MASRAFPAYI3 <> 0 COSTS"
                  " From Unnest(%2::text[], %3::int[], %4::numeric[]) W (NUMBER, PLACE, WANTED)"
                  " Left Join TBLSIPATRA L On L.FISNO = W.NUMBER And L.STRA_SIPKONT = W.PLACE And L.STHAR_FTIRSIP = %5"
                  " And L.SUBE_KODU = Any(K_BRANCHES()) And %6 Cross Join Lateral"
                  " (Select Case When L.L_YEDEK9 = -1 Then L.STHAR_GCMIK2 Else L.STHAR_GCMIK End ORDERED,"
                  " Coalesce(Case When L.L_YEDEK9 = -1 Then L.KKMALF Else L.STHAR_MALFISK End, 0) ORDERED_FREE) O"
                  " Where L.FISNO Is Null Or L.STHAR_HTUR = 'K' Or %1 + WANTED > ORDERED",
        delivered, column([](const auto& each) { return each.first.first; }),
        column([](const auto& each) { return QString::number(each.first.second); }),
        column([](const auto& each) { return FloatToSQLStr(each.second); }), SqlPiece{QuotedKindCode(kind)},
        DeliveredFor(QString::number(branch), "L.SUBE_KODU", "L.STHAR_FTIRSIP", "L.FISNO")));
    // Customer, place and closed mark are needed only while the limit is worked out. Storing a row
    // in the result copies just its TOrderLeft part.
    struct TRow : TOrderLeft {
        TOrderPlace place;
        QString customer;
        bool closed = false;
    };
    // The rows are collected before they are judged, because GetFazTesOran is given the same query
    // and would disturb a loop that still reads from it.
    std::vector<TRow> rows;
    for (; !q.Eof(); q.Next())
        rows.push_back({{q.FieldByName("STOK_KODU").AsString(), q.FieldByName("ORDERED").AsFloat(),
                            q.FieldByName("DELIVERED").AsFloat(), 0, q.FieldByName("COSTS").AsBoolean()},
            {q.FieldByName("NUMBER").AsString(), q.FieldByName("PLACE").AsInteger()},
            q.FieldByName("STHAR_ACIKLAMA").AsString(), q.FieldByName("CLOSED").AsBoolean()});
    std::map<TOrderPlace, TOrderLeft> less;
    for (TRow& row : rows) {
        // An order line that is gone has no stock code, so it never gets a tolerance and cannot
        // become unlimited.
        const bool tolerance = prm.OrdersMayBeExceeded() && !row.stock.isEmpty();
        const double rate = tolerance ? GetFazTesOran(q, row.customer, row.stock, prm, document.Ust.Tarih) : 0;
        // Example: 100 ordered, 98 delivered and a rate of 5 leave 105 - 98 = 7; where no surplus
        // is allowed, 2 are left. A rate of 0 means no limit only when the tolerance is in force.
        row.left = tolerance && rate == 0  // there is no limit
            ? std::numeric_limits<double>::infinity()
            : RoundToDecimals(row.ordered * (100.0L + rate) / 100 - row.delivered, document.NDSVal[ndstMiktar]);
        // Comes after the tolerance so that it also brings an unlimited line down to 0. A negative
        // value stays, as it tells how much too much was delivered.
        if (row.closed)
            row.left = std::min(row.left, 0.0);
        if (row.left < wanted.at(row.place))
            less.emplace(row.place, row);
    }
    return less;
}

// The waybill line that an invoice bills, perhaps in parts; that of a waybill itself, while its terms are taken over.
static TOrderPlace WaybillOf(const TGnlKalem& line)
{
    const std::optional<TAltFat> kind = KindOfLetter(line.STra_FTIRSIP);
    return {kind && IsWaybill(*kind) ? line.STra_FATIRSNO : line.Irsaliyeno, line.Stra_IrsKont};
}

// An order goes before a waybill: a line that names both is looked up by its order, and Of()
// chooses in the same way. Waybills matter only to invoices that may bill them in parts.
TWholeOrders::TWholeOrders(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines)
{
    const bool billsParts = IsInvoice(document.FAltFat) && document.Prm.IrsaliyeParcalama == 'E';
    // Sets rather than lists, because several lines can name the same place. ReadWaybills sums
    // over its join, so a place given twice would count double.
    std::set<TOrderPlace> orders, waybills;
    for (const TGnlKalem* line : lines)
        if (!line->STra_SIPNUM.isEmpty())
            orders.insert({line->STra_SIPNUM, line->STra_SIPKONT});
        else if (const TOrderPlace place = WaybillOf(*line); billsParts && !place.first.isEmpty())
            waybills.insert(place);
    if (!orders.empty())
        ReadOrders(document, orders);
    if (!waybills.empty())
        ReadWaybills(document, waybills);
}

void TWholeOrders::ReadOrders(const TGnlFat& document, const std::set<TOrderPlace>& places)
{
    TXQuery q;
    // Goods without free goods, taken from the parcel columns where the line is a parcel. A place
    // that is not found gets no entry, and Of() then falls back on the line.
    q.RecSQL(Bind("Select L.FISNO, L.STRA_SIPKONT, Case When L.L_YEDEK9 = -1 Then L.STHAR_GCMIK2 -"
                  " Coalesce(L.KKMALF, 0) Else L.STHAR_GCMIK - Coalesce(L.STHAR_MALFISK, 0) End From TBLSIPATRA L"
                  " Join Unnest(%1::text[], %2::int[]) W (NUMBER, PLACE) On L.FISNO = W.NUMBER And"
                  " L.STRA_SIPKONT = W.PLACE Where L.STHAR_FTIRSIP = %3 And L.SUBE_KODU = Any(K_BRANCHES()) And %4",
        ArrayCell(places, [](const TOrderPlace& place) { return place.first; }),
        ArrayCell(places, [](const TOrderPlace& place) { return QString::number(place.second); }),
        SqlPiece{QuotedKindCode(GoesOut(document.FAltFat) ? afSSip : afASip)},
        DeliveredFor(QString::number(document.FSube_Kodu), "L.SUBE_KODU", "L.STHAR_FTIRSIP", "L.FISNO")));
    for (; !q.Eof(); q.Next())
        ordered[{q.Fields(0).AsString(), q.Fields(1).AsInteger()}] = q.Fields(2).AsFloat();
}

// What is open of it, and what invoices have set aside.
void TWholeOrders::ReadWaybills(const TGnlFat& document, const std::set<TOrderPlace>& places)
{
    const bool sale = GoesOut(document.FAltFat);
    TXQuery q;
    // Example: a waybill line with 60 still in its own row and 40 set aside by an invoice sums to
    // 100, the quantity it once had. Customer and branch are part of the condition, otherwise
    // waybills that share a number would be added together.
    q.RecSQL(Bind("Select L.FISNO, L.STRA_IRSKONT, Sum(Case When L.STHAR_FTIRSIP <> %3 Then L.F_YEDEK3 -"
                  " Coalesce(L.F_YEDEK4, 0) When L.L_YEDEK9 = -1 Then L.STHAR_GCMIK2 - Coalesce(L.KKMALF, 0)"
                  " Else L.STHAR_GCMIK - Coalesce(L.STHAR_MALFISK, 0) End) From TBLSTHAR L"
                  " Join Unnest(%1::text[], %2::int[]) W (NUMBER, PLACE) On L.FISNO = W.NUMBER And"
                  " L.STRA_IRSKONT = W.PLACE Where L.STHAR_FTIRSIP In (%3, %4) And L.STHAR_ACIKLAMA = %5"
                  " And L.SUBE_KODU = %6 Group By L.FISNO, L.STRA_IRSKONT",
        ArrayCell(places, [](const TOrderPlace& place) { return place.first; }),
        ArrayCell(places, [](const TOrderPlace& place) { return QString::number(place.second); }),
        SqlPiece{QuotedKindCode(sale ? afSIrs : afAIrs)}, SqlPiece{QuotedKindCode(sale ? afSPSIrs : afSPAIrs)},
        QString(document.Ust.Cari.Kod), document.FSube_Kodu));
    for (; !q.Eof(); q.Next())
        delivered[{q.Fields(0).AsString(), q.Fields(1).AsInteger()}] = q.Fields(2).AsFloat();
}

double TWholeOrders::Of(const TGnlKalem& line) const
{
    const bool ofOrder = !line.STra_SIPNUM.isEmpty();
    const auto& wholes = ofOrder ? ordered : delivered;
    const auto whole = wholes.find(ofOrder ? TOrderPlace(line.STra_SIPNUM, line.STra_SIPKONT) : WaybillOf(line));
    // Example: a line that delivers 4 of 10 ordered counts as 10, while one that delivers 12 of 10
    // counts as 12.
    return whole == wholes.end() ? Goods(line) : std::max(Goods(line), whole->second);
}
