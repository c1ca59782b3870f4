/*
 * Turns order lines into proposed dispatch lines, and dispatch lines into proposed loading lines,
 * with what is still left to take. Both readers go through ReadSources, which can first lock the
 * table rows and then reads the view; SourceOfRow makes a TSourceLine of a view row and adds the
 * columns that both kinds share. Row locks last as long as their transaction, so a caller that
 * asks for them must already be in one. LockStockTotals stands apart: it locks the totals of the
 * stocks that given lines draw on.
 */
#include "module/dispatch/engine/source_lines.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/stock_locks.h"

// Differences of binary fractions leave a residue: 0.3 - 0.1 - 0.2 is not exactly 0. Rounding to 8
// decimals keeps such a rest from passing for an open quantity.
static double QuantityLeft(long double quantity) { return RoundToDecimals(quantity, 8); }

// What is left of a line bears its share of the second quantity.
static double SecondQuantity(const TSourceLine& source, double ofAll, const PARAM& prm)
{
    if (prm.EBAT_GIRILECEK != 'E' && prm.IKINCI_MIKTAR_GIRILS != 'E')
        return 0;
    // Reads taken, quantity and line.MIKTAR of the source, so these must be filled before this is
    // called.
    return QuantityLeft(ShareOf(ofAll, source.taken, source.line.MIKTAR, source.quantity));
}

// A row of SEVKSIPARIS. Its quantity includes the free goods: 100 and 5 free are read as 105.
static TSourceLine OfOrderLine(TXQuery& row, const PARAM& prm)
{
    const auto text = [&](const char* name) { return row.FieldByName(name).AsString(); };
    const auto number = [&](const char* name) { return row.FieldByName(name).AsFloat(); };
    const auto whole = [&](const char* name) { return row.FieldByName(name).AsInteger(); };
    const bool transfersApart = prm.DAT_TESAYRI == 'E';  // what depot transfers took is no delivery
    TSourceLine source;
    source.customer = text("CARI_KODU");
    source.customerName = text("CARI_ADI");
    source.headerDeliveryCustomer = text("USTTESTCARI");
    source.quantity = number("MIKTAR");
    source.delivered = number("TESMIKTAR");
    source.passedOn = number("SEVKMIKTAR");
    // With 50 delivered and 20 waiting on dispatch orders, 70 of 105 are taken and 35 stay open.
    // Where transfers are kept apart, their part is subtracted again.
    source.taken = source.delivered + number("TOPLAM3") - (transfersApart ? number("F_YEDEK3") : 0);
    // FAZTESMIKTAR is the most that may go out: 110 for an order of 100 gives 10 percent. A
    // quantity of 0 would divide by zero, so it gets no allowance.
    source.rate = source.quantity > 0 ? QuantityLeft((number("FAZTESMIKTAR") / source.quantity - 1) * 100) : 0;
    // This looks at states, not at quantities: a line of which nothing is left can still be open
    // here. The added blank gives an empty ONAYTIPI a first character to read.
    source.open = text("HARTUR") != "K" && whole("SIPTIPI") != 3 && text("UPDATE_KODU") != "Y"
        && IsApproved((text("ONAYTIPI") + ' ')[0]);

    TSevkTra& line = source.line;
    line.SIPNO = line.SiparisNo = text("FISNO");
    line.SIPKONT = whole("SIPKONT");
    line.TESCARI = text("HARTESTCARI");
    line.TesCariAdi = text("HARTESTCARIADI");
    line.STOKKODU = text("STOKKODU");
    line.StokAdi = text("STOKADI");
    line.MIKTAR = QuantityLeft(source.quantity - source.taken);
    // The same sum as for `taken`, on the free goods: less what was delivered and what is on
    // dispatch orders, with the transfers given back.
    line.MALFISK = QuantityLeft(
        number("MALFAZLASI") - number("TESMALFAZLASI") - number("TOPLAM4") + (transfersApart ? number("F_YEDEK4") : 0));
    line.F_YEDEK1 = SecondQuantity(source, number("MIKTAR2"), prm);
    line.OlcuBr = whole("SIPOLCUBR");
    line.SiparisKey = whole("INCKEYNO");
    return source;
}

// A row of YUKLEMEVIEW. What is taken of a dispatch line is what loading orders hold; the
// delivered quantity is carried along but does not reduce what is left.
static TSourceLine OfDispatchLine(TXQuery& row, const PARAM& prm)
{
    const auto text = [&](const char* name) { return row.FieldByName(name).AsString(); };
    const auto number = [&](const char* name) { return row.FieldByName(name).AsFloat(); };
    const auto whole = [&](const char* name) { return row.FieldByName(name).AsInteger(); };
    TSourceLine source;
    source.customer = text("CARI_KODU");
    source.customerName = text("CARI_ISIM");
    source.headerDeliveryCustomer = text("TES_CARI_KODU");
    source.quantity = number("SEVK_MIKTAR");
    source.delivered = number("TESLIM_MIKTARI");
    source.passedOn = source.taken = number("YUKLEME_MIKTARI");
    // The allowance comes from the company's parameters here, not from the row.
    source.rate = prm.OrdersMayBeExceeded() ? prm.FazTesOran : 0;
    source.open = text("SEVKHARTUR") != "K" && text("UPDATEKODU") != "Y";

    TSevkTra& line = source.line;
    // SIPNO and SIPKONT point to the source, here the dispatch order and its line; the customer's
    // order number goes to SiparisNo. For a dispatch order both numbers are the same.
    line.SIPNO = text("FISNO");
    line.SIPKONT = whole("SIRA");
    line.SiparisNo = text("SIPARISNO");
    line.TESCARI = text("TES_CARI_KODU");
    line.TesCariAdi = text("TES_CARI_ISIM");
    line.NAKLIYESEKLI = whole("NAKLIYESEKLI");
    line.TESLIMATYERI = whole("TESLIMATYERI");
    line.STOKKODU = text("STOK_KODU");
    line.StokAdi = text("STOK_ADI");
    line.MIKTAR = QuantityLeft(source.quantity - source.taken);
    line.MALFISK = QuantityLeft(number("SEVK_MALFISK") - number("YUKLEME_MALFISK"));
    line.ACIK1 = text("SEVKACIK");
    line.F_YEDEK1 = SecondQuantity(source, number("F_YEDEK1"), prm);
    line.OlcuBr = whole("OLCUBR");
    if (IsDegiskenOlcu()) {
        line.I_YEDEK2 = line.OlcuBr;
        line.F_YEDEK2 = number("CEVRIM");
    }
    return source;
}

static TSourceLine SourceOfRow(TSevkTip tip, TXQuery& row, const PARAM& prm)
{
    TSourceLine source = tip == stSevk ? OfOrderLine(row, prm) : OfDispatchLine(row, prm);
    source.key = row.FieldByName("INCKEYNO").AsInteger();
    source.price = row.FieldByName("STHAR_NF").AsFloat();
    source.vat = row.FieldByName("STHAR_KDV").AsFloat();
    TSevkTra& line = source.line;
    line.TIP = tip;
    // Free goods are part of the quantity and cannot exceed it: with 3 left, 5 free become 3. The
    // inner max keeps the upper bound from falling below 0 on an over-delivered line, as
    // std::clamp is undefined for crossed bounds.
    line.MALFISK = std::clamp(line.MALFISK, 0.0, std::max(line.MIKTAR, 0.0));
    line.DEPO = row.FieldByName("DEPOKODU").AsInteger();
    line.Ayrilmis = row.FieldByName("SIPTURU").AsString() == "S";
    line.ACIK2 = row.FieldByName("EKALAN").AsString();
    line.I_YEDEK1 = row.FieldByName("KOLISTOK").AsInteger();
    line.TesTar = row.FieldByName("STHAR_TESTAR").AsDateTime();
    line.Cevrim = row.FieldByName("CEVRIM").AsFloat();
    if (NeededSession().Company().EsnekYap) {
        line.YAPKOD = row.FieldByName("YAPKOD").AsString();
        line.YapAcik = row.FieldByName("YAPACIK").AsString();
    }
    return source;
}

// The rows are named twice: as the table knows them, and as the view does.
static std::vector<TSourceLine> ReadSources(
    TSevkTip tip, const PARAM& prm, const QString& inTable, const QString& inView, bool lock)
{
    const QString branch = Sql("SUBE_KODU = %1 And ", NeededSession().Branch());
    TXQuery q;
    // The one order of locking keeps two transactions that want the same lines from waiting for
    // each other in a circle. The lock is weak enough to let foreign key checks on these rows
    // pass.
    if (lock)
        q.RecSQL(Sql("Select INCKEYNO From %1 Where %2 Order By INCKEYNO For No Key Update",
            SqlPiece{tip == stSevk ? "TBLSIPATRA" : "TBLSEVKTRA"}, SqlPiece{branch + inTable}));
    std::vector<TSourceLine> sources;
    // A statement of its own, begun once the locks are held, so that it can see what another user
    // committed during the wait.
    q.RecSQL(Sql("Select * From %1 Where %2", SqlPiece{tip == stSevk ? "SEVKSIPARIS" : "YUKLEMEVIEW"},
        SqlPiece{branch + inView}));
    for (; !q.Eof(); q.Next())
        sources.push_back(SourceOfRow(tip, q, prm));
    return sources;
}

std::vector<TSourceLine> ReadSourceLines(TSevkTip tip, const PARAM& prm, const std::vector<int>& keys, bool lock)
{
    const QString ofKeys = "INCKEYNO In " + KeyList(keys);
    std::vector<TSourceLine> sources = ReadSources(tip, prm, ofKeys, ofKeys, lock);
    QHash<int, int> place;
    for (const int key : keys)
        place.insert(key, int(place.size()));
    // The query promises no order, so the rows are put back into that of the keys. A key without a
    // row is simply absent from the answer.
    std::ranges::sort(sources, {}, [&](const TSourceLine& source) { return place.value(source.key); });
    return sources;
}

std::optional<TSourceLine> ReadSourceLine(TSevkTip tip, const PARAM& prm, const QString& number, int line, bool lock)
{
    const bool ofOrder = tip == stSevk;
    // The table holds other kinds of documents too, so the kind is part of its condition. The view
    // names the same columns differently and is asked without it.
    const QString inTable = Sql(
        ofOrder ? "STHAR_FTIRSIP = '6' And FISNO = %1 And STRA_SIPKONT = %2" : "TIP = 1 And BELGENO = %1 And SIRA = %2",
        number, line);
    const QString inView = Sql(ofOrder ? "FISNO = %1 And SIPKONT = %2" : "FISNO = %1 And SIRA = %2", number, line);
    const std::vector<TSourceLine> sources = ReadSources(tip, prm, inTable, inView, lock);
    // Nothing is answered if there is no such row; a closed line is told by its `open` instead.
    return sources.empty() ? std::nullopt : std::optional(sources.front());
}

void LockStockTotals(const std::vector<TSevkTra>& lines)
{
    // The stocks of all lines are gathered first and locked by one Hold at the end. No quantities
    // are given, as nothing is posted here.
    StockLocks locks;
    for (const TSevkTra& line : lines)
        locks.Add({.stock = line.STOKKODU,
            .variant = line.YAPKOD,
            .order = {},
            .branch = NeededSession().Branch(),
            .warehouse = line.DEPO,
            .quantities = {}});
    locks.Hold();
}
