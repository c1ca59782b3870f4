#include "module/orders/engine/states/order_states.h"
#include "module/conditions/variants/variant_codes.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/scope.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/params/param_record.h"

static QChar OrderCode(TAltFat kind) { return QChar(AltFatKod[kind]); }
static const SqlPiece kLineOfHeader = LinesOfHeader("TRA", "MAS");
// A revision delivers in the place of these lines of the order that it revises: open they would be delivered twice.
static const SqlPiece kReplaced{
    Sql("Exists (Select 1 From TBLSIPAMAS R Join TBLSIPATRA N On %1 Where R.S_YEDEK1 = TRA.FISNO And R.FTIRSIP ="
        " TRA.STHAR_FTIRSIP And N.SUBE_KODU = TRA.SUBE_KODU And N.STHAR_ACIKLAMA = TRA.STHAR_ACIKLAMA And"
        " N.STRA_SIPKONT = TRA.STRA_SIPKONT And N.STOK_KODU = TRA.STOK_KODU)",
        LinesOfHeader("N", "R"))};

// ---- Reading

std::optional<TOrderHeader> ReadOrderHeader(TAltFat kind, const QString& number, bool lock)
{
    const QString ofOrder = Sql("FTIRSIP = %1 And FATIRS_NO = %2", OrderCode(kind), number);
    TXQuery q;
    if (!q.RecSQL(
            Sql("Select CARI_KODU, CARI_ISIM, TARIH, SIPARIS_TEST, TIPI, C_YEDEK6,"
                " (Select Count(*) From TBLSIPATRA TRA Where %1 And STHAR_HTUR = 'K') From SIPREHBER MAS Where %2",
                kLineOfHeader, SqlPiece{ofOrder}),
            lock ? "TBLSIPAMAS" : "", lock ? ofOrder : ""))
        return std::nullopt;
    return TOrderHeader{.number = number,
        .customer = q.Fields(0).AsString(),
        .customerName = q.Fields(1).AsString(),
        .date = q.Fields(2).AsDateTime(),
        .due = q.Fields(3).AsDateTime(),
        .state = q.Fields(4).AsInteger(),
        .forExport = q.Fields(5).AsString() == "E",
        .hasClosedLine = q.Fields(6).AsInteger() > 0};
}

static QString DepotMovementsOf(const QString& number)
{
    return "Select 1 From TBLSTHAR Where STHAR_FTIRSIP In ('8','9') And STHAR_SIPNUM = " + number;
}

bool HasDepotMovements(const QString& number) { return TXQuery().RecSQL(DepotMovementsOf(SqlValue(number))); }

QString OfOrder(const QString& number) { return Sql("MAS.FATIRS_NO = %1", number); }

QString OfOrderLines(const QStringList& lines)
{
    QStringList pairs;
    for (const QString& line : lines)
        pairs += Sql("(%1, %2)", line.section('~', 0, -2), line.section('~', -1).toInt());
    return Sql("MAS.TIPI <> 1 And (TRA.FISNO, TRA.STRA_SIPKONT) In (%1)", SqlPiece{pairs.join(',')});
}

QString OfOrdersToChange(bool closing, bool withoutDepotMovements)
{
    const QString state = closing
        ? "MAS.TIPI <> 1"
        : Sql("(MAS.TIPI Not In (2,3,6) Or Exists (Select 1 From TBLSIPATRA TRA Where %1 And"
              " TRA.STHAR_HTUR = 'K'))",
            kLineOfHeader);
    return withoutDepotMovements ? state + " And Not Exists (" + DepotMovementsOf("MAS.FATIRS_NO") + ')' : state;
}

static TOrderLineState OrderLineStateOf(TXQuery& row, TDeliveries seen)
{
    const auto text = [&](const char* name) { return row.FieldByName(name).AsString(); };
    const auto number = [&](const char* name) { return row.FieldByName(name).AsFloat(); };
    const int parcel = row.FieldByName("L_YEDEK9").AsInteger();  // -1 a parcel, above 0 part of one
    TOrderLineState line;
    line.IncKeyNo = row.FieldByName("INCKEYNO").AsInteger();
    line.Tarih = row.FieldByName("TARIH").AsDateTime();
    line.TeslimTarihi = row.FieldByName("STHAR_TESTAR").AsDateTime();
    line.FisNo = text("FISNO");
    line.KontNo = row.FieldByName("STRA_SIPKONT").AsInteger();
    line.DepoKodu = row.FieldByName("DEPO_KODU").AsInteger();
    line.Closed = text("STHAR_HTUR") == "K";
    line.Durum = line.Closed ? Msg(538, "Closed") : Msg(539, "Open");
    line.StokKodu = (parcel > 0 ? "-- " : "") + text("STOK_KODU");
    line.StokAdi = text("STOK_ADI") + (text("EKALAN_NEDEN") == "1" ? '(' + text("EKALAN") + ')' : QString());
    line.YapKod = text("YAPKOD");
    line.YapAcik = text("YAPACIK");
    line.ProjeKodu = text("PROJE_KODU");
    line.ProjeAdi = text("PROJE_ACIKLAMA");
    line.CariKod = text("STHAR_ACIKLAMA");
    line.CariIsim = text("CARI_ISIM");

    line.MalFazlasi = number(parcel == -1 ? "KKMALF" : "STHAR_MALFISK");
    const TDelivered delivered = DeliveredOf(seen, row);
    line.TeslimMalFazlasi = delivered.free;
    line.KalanMalFazlasi = line.MalFazlasi - line.TeslimMalFazlasi - number("FREE_WAITING");
    line.Miktar = number(parcel == -1 ? "STHAR_GCMIK2" : "STHAR_GCMIK") - line.MalFazlasi;
    line.Teslim = delivered.goods - delivered.free;
    line.Sevkte = number("WAITING") - number("FREE_WAITING");
    line.Kalan = line.Miktar - line.Teslim - line.Sevkte;
    return line;
}

TOrderLineStates ReadOrderLineStates(TAltFat kind, const QString& condition)
{
    const auto waiting = [&](int field) {  // on dispatch orders
        return SqlPiece{kind == afSSip ? Sql("KSF_SEVKYUKKALMIKGETIR(TRA.FISNO, TRA.STRA_SIPKONT, %1)", field) : "0"};
    };
    TXQuery q;
    q.RecSQL(Sql("Select TRA.*, MAS.TARIH, MAS.CARI_ISIM, S.STOK_ADI, V.YAPACIK, %1 WAITING, %2 FREE_WAITING,"
                 " (Select Max(PROJE_ACIKLAMA) From PROJE P Where P.PROJE_KODU = TRA.PROJE_KODU) PROJE_ACIKLAMA"
                 " From SIPANA MAS Join SIPATRA TRA On %3 Left Join TBLSTSABIT S On S.STOK_KODU = TRA.STOK_KODU"
                 " Left Join TBLESNYAPMAS V On V.YAPKOD = TRA.YAPKOD"
                 " Where MAS.FTIRSIP = %4 And (%5) And Not %6 Order By TRA.FISNO, TRA.STRA_SIPKONT, TRA.INCKEYNO",
        waiting(1), waiting(2), kLineOfHeader, OrderCode(kind), SqlPiece{condition}, kReplaced));
    const TDeliveries seen = DeliveriesSeenBy(kind, kind, GetFatParam(kind));
    TOrderLineStates lines;
    for (; !q.Eof(); q.Next())
        lines.push_back(std::make_unique<TOrderLineState>(OrderLineStateOf(q, seen)));
    return lines;
}

// ---- Writing

namespace {
struct TStateRun {
    TAltFat kind;
    bool closing;
    QString lines;            // which: a condition over TRA
    QString sparedMovements;  // a condition over the movement H; empty: none
    bool waitingHeadersToo;   // else a header that waits for approval stays as it is
    bool opensHeaders;        // one that keeps an open line is marked as open
};
}

// Deliveries of a line that opens get back what the line says, which may be a reservation.
static SqlPiece StateOfDeliveries(const TStateRun& run) { return {run.closing ? "'K'" : "TRA.STHAR_SIP_TURU"}; }

// Deliveries H of the lines TRA that change with them. Slips say there that they are an expense (M), by which the
// ledger takes them.
static SqlPiece ChangedDeliveries(const TStateRun& run)
{
    return {Sql("H.STHAR_SIPNUM = TRA.FISNO And H.STRA_SIPKONT = TRA.STRA_SIPKONT And H.STOK_KODU = TRA.STOK_KODU"
                " And H.STHAR_GCKOD = TRA.STHAR_GCKOD And H.STHAR_SIP_TURU Is Distinct From %1 And Not (%2)"
                " And Not (Coalesce(H.C_YEDEK6, ' ') = 'X' And Coalesce(H.STHAR_SIP_TURU, ' ') = 'M')",
        StateOfDeliveries(run), SqlPiece{run.sparedMovements.isEmpty() ? "1 = 2" : run.sparedMovements})};
}

// The lines are chosen once to find their headers, and again when these and the lines themselves are locked. Whoever
// corrects a delivery holds that before the order's lines.
static std::vector<int> LockOrderLines(TXQuery& q, const TStateRun& run)
{
    const SqlPiece finished{"MAS.UPDATE_KODU Is Distinct From 'Y'"};
    const SqlPiece wanted{Sql("TRA.STHAR_FTIRSIP = %1 And Coalesce(TRA.STHAR_HTUR, 'H') %2 And %3", OrderCode(run.kind),
        SqlPiece{run.closing ? "<> 'K'" : "= 'K' And Not " + kReplaced.text}, SqlPiece{run.lines})};
    q.RecSQL(Sql("Select 1 From TBLSIPAMAS MAS Where %3 And Exists (Select 1 From TBLSIPATRA TRA Where %1 And %2)"
                 " Order By FATIRS_NO, SUBE_KODU For No Key Update",
        kLineOfHeader, wanted, finished));
    HoldHeaders("TBLSTHAR",
        {Sql("L.INCKEYNO In (Select H.INCKEYNO From TBLSTHAR H, TBLSIPATRA TRA Where %1 And %2)", wanted,
            ChangedDeliveries(run))});
    std::vector<int> keys;
    q.RecSQL(
        Sql("Select INCKEYNO From TBLSIPATRA TRA Where %1 And Exists (Select 1 From TBLSIPAMAS MAS Where %2 And %3)"
            " Order By INCKEYNO For No Key Update",
            wanted, kLineOfHeader, finished));
    for (; !q.Eof(); q.Next())
        keys.push_back(q.Fields(0).AsInteger());
    return keys;
}

static int ChangeOrderLines(const TStateRun& run)
{
    db::Transaction transaction(Database());
    TXQuery q;
    const std::vector<int> keys = LockOrderLines(q, run);
    if (keys.empty())
        return 0;
    const SqlPiece changed{"TRA.INCKEYNO In " + KeyList(keys)};
    q.Execute(Sql("Update TBLSIPATRA TRA Set STHAR_HTUR = %1 Where %2", run.closing ? 'K' : 'H', changed));

    q.Execute(Sql("Update TBLSTHAR H Set STHAR_SIP_TURU = %1 From TBLSIPATRA TRA Where %2 And %3",
        StateOfDeliveries(run), changed, ChangedDeliveries(run)));

    // SURUM tells whoever corrects the order just now that it has changed.
    const SqlPiece stillOpen{run.opensHeaders ? "Case C_YEDEK6 When 'E' Then 6 Else 2 End" : "TIPI"};
    q.Execute(Sql("Update TBLSIPAMAS MAS Set SURUM = Coalesce(SURUM, 0) + 1, TIPI = Case When TIPI = 3 And %1 Then 3"
                  " When Exists (Select 1 From TBLSIPATRA TRA Where %2 And Coalesce(STHAR_HTUR, 'H') <> 'K') Then %3"
                  " Else 1 End Where Exists (Select 1 From TBLSIPATRA TRA Where %2 And %4)",
        SqlPiece{run.waitingHeadersToo ? "1 = 2" : "1 = 1"}, kLineOfHeader, stillOpen, changed));
    transaction.commit();
    return int(keys.size());
}

static const TSpecialParam closingSparesSlips{
    "FATURA", "AMBARCIKISBAGLI", 43539, "Closing an order leaves the warehouse issues that belong to it."},
    unapprovedClose{
        "FATURA", "ONAYSIZSIPKAPANSIN", 44417, "Orders that were not approved can be closed and opened too."};

void SetOrderLinesState(TAltFat kind, const std::vector<int>& lines, TStateChange change)
{
    const bool closing = change != TStateChange::Open, afterDelivery = change == TStateChange::CloseAfterDelivery;
    const bool sparesSlips = closing && closingSparesSlips.IsOn();
    ChangeOrderLines({.kind = kind,
        .closing = closing,
        .lines = "TRA.INCKEYNO In " + KeyList(lines),
        .sparedMovements = sparesSlips ? "H.STHAR_FTIRSIP = '8' And Coalesce(H.C_YEDEK6, ' ') = 'X'" : "",
        .waitingHeadersToo = afterDelivery || unapprovedClose.IsOn(),
        .opensHeaders = !afterDelivery});
}

static const char* const kOpenBalance = "Coalesce(TRA.STHAR_GCMIK, 0) - "
                                        "k_got_of_order(TRA.FIRMA_DOVTUT, TRA.FIRMA_DOVMAL, TRA.STHAR_MALFISK)";

static QString ComparedWithStock(bool closing)
{
    const bool byVariant = closing && NeededSession().Company().EsnekYap;
    return Sql("%1 %2 (Select Coalesce(Sum(TOP_GIRIS_MIK - TOP_CIKIS_MIK), 0) From TBLSTOKPH P Where P.STOK_KODU ="
               " TRA.STOK_KODU And P.SUBE_KODU = TRA.SUBE_KODU And P.DEPO_KODU = Coalesce(TRA.DEPO_KODU, 0)%3)",
        SqlPiece{kOpenBalance}, SqlPiece{closing ? ">" : "<="},
        SqlPiece{byVariant ? " And P.YAPKOD Is Not Distinct From TRA.YAPKOD" : ""});
}

static const TSpecialParam proformasStay{
    "IHRACAT", "PROFORMASIPKALSIN", 44613, "Orders that are numbered PRFM stay as they are"};

int SetOrderLinesState(TAltFat kind, const TOrderLineRanges& ranges, bool closing)
{
    TFilterConditions where;
    where.Add(ranges.allBranches ? "TRA.SUBE_KODU In (Select SUBE_KODU From RAPORSUBELER)"
                                 : Sql("TRA.SUBE_KODU = %1", NeededSession().Branch()));
    where.Within("TRA.STHAR_ACIKLAMA", ranges.customer);
    where.Within("TRA.STOK_KODU", ranges.stock);
    where.Within("TRA.PLASIYER_KODU", ranges.salesman);
    where.Within("TRA.STHAR_TARIH", ranges.ordered);
    where.Within("TRA.STHAR_TESTAR", ranges.due);
    where.Within(kOpenBalance, ranges.open);
    if (HasVariantCodeFilter(ranges.variants))
        where.Add(BuildVariantCodeFilter(ranges.variants, "TRA.YAPKOD"));
    if (ranges.byStock)
        where.Add(ComparedWithStock(closing));
    if (proformasStay.IsOn())
        where.Add("TRA.FISNO Not Like 'PRFM%'");
    if (ranges.withoutDepotMovements) {
        TFilterConditions days;
        days.Within("STHAR_TARIH", ranges.ordered);
        where.Add(Sql("Not Exists (%1 And %2)", SqlPiece{DepotMovementsOf("TRA.FISNO")}, days.Text()));
    }
    return ChangeOrderLines({.kind = kind,
        .closing = closing,
        .lines = where.Text().text,
        .sparedMovements = {},
        .waitingHeadersToo = false,
        .opensHeaders = !closing});
}
