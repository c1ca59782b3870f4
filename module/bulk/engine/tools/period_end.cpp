#include "module/bulk/engine/tools/period_end.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/sent_document.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/conversion/waybill_rest.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

namespace {
// The finished documents up to a day, as h.
SqlPiece FinishedUntil(const QDateTime& limit, const QString& condition)
{
    if (!limit.isValid())
        RaiseWarning(Msg(36002, "Enter the limit date."));
    return {Sql("%1 and h.tarih <= %2 and h.update_kodu is distinct from 'Y' and %3", OwnHeaders("h"), limit,
        SqlPiece{condition})};
}

int Count(const char* table, const SqlPiece& chosen)
{
    TXQuery q;
    q.RecSQL(Sql("select count(*) from %1 h where %2", SqlPiece{table}, chosen));
    return q.Fields(0).AsInteger();
}

// Which documents each of the three programs takes.
const char* const carriedOrders = "h.tipi <> 1";
QString InvoicedWaybills() { return "h.ftirsip in ('A', 'B')"; }
QString OrdersOf(const std::vector<TAltFat>& kinds)
{
    QStringList codes;
    for (const TAltFat kind : kinds)
        codes += QChar(AltFatKod[kind]);
    return Sql("h.ftirsip in %1", codes);
}

// Locked. Rows beside them are found by their whole key: numbers come again.
class TOldDocuments {
public:
    TOldDocuments(const char* table, const QDateTime& limit, const QString& condition)
        : limit{limit}, table{table}, chosen{FinishedUntil(limit, condition)}
    {
        count = Database()
                    .run(Sql("select 1 from %1 h where %2 order by ftirsip, fatirs_no, cari_kodu for update",
                        this->table, chosen)
                             .toStdString())
                    ->rows();
    }
    static void Run(const QString& statement) { Database().run(statement.toStdString()); }

    // The last statement on the headers. What somebody has finished since the lock was not looked at: nothing is done,
    // nor is he waited for, who may wait for these.
    void RunOnHeaders(const QString& statement) const
    {
        if (size_t(Count(qPrintable(table.text), chosen)) != count
            || size_t(Database().run(statement.toStdString())->affected()) != count)
            RaiseWarning(Msg(36034, "Another user has just finished a document of this period."));
    }

    // The user's days must hold all of them, from the oldest to the limit, and nobody may have locked one. Orders are
    // carried over after their year was closed where they are entered; what is closed there isn't deleted.
    void NeedRight(int program, TProgramOperation operation) const
    {
        TXQuery oldest;
        oldest.RecSQL(Sql("select coalesce(min(h.tarih), %3) from %1 h where %2", table, chosen, limit));
        for (const QDateTime& date : {limit, oldest.Fields(0).AsDateTime()})
            if (const Verdict verdict = CheckDateLockForDate({1, program}, operation, date); !verdict)
                RaiseWarning(verdict.reason);
        QStringList programs;
        for (const TAltFat kind : {afSFat, afAFat, afSIrs, afAIrs, afDepo, afAmbarC, afAmbarG, afSSip, afASip}) {
            programs += Sql("(%1, %2)", QChar(AltFatKod[kind]), KindProgram(kind).program);
            if (operation == poDelete)
                NeedOpenDays(kind);
        }
        TXQuery locked;
        if (locked.RecSQL(
                Sql("select h.fatirs_no from %1 h join (values %2) p (kind, program) on p.kind = k_open_kind(h.ftirsip)"
                    " where %3 and %4 order by 1 limit 1",
                    table, SqlPiece{programs.join(',')}, chosen,
                    IsLocked(1, {"p.program"}, {Sql("h.fatirs_no || %1 || h.cari_kodu", JoinKeyValues({"", ""}))},
                        operation))))
            RaiseWarning(locked.Fields(0).AsString() + ": " + GetModuleMessageText(6198, 255));
    }

    void NeedOpenDays(TAltFat kind) const
    {
        TXQuery ends;
        ends.RecSQL(Sql("select min(h.tarih), max(h.tarih) from %1 h where %2 and k_open_kind(h.ftirsip) = %3"
                        " having count(*) > 0",
            table, chosen, QChar(AltFatKod[kind])));
        for (int end = 0; end < 2 && !ends.Eof(); end++)
            if (const Verdict open = CheckOpenDay(KindProgram(kind), ends.Fields(end).AsDateTime()); !open)
                RaiseWarning(open.reason);
    }

    // Conditions on another table, which is called r.
    SqlPiece Own(const char* kind, const char* number, const char* customer) const
    {
        return {Sql("exists (select 1 from %1 h where %2 and h.sube_kodu = r.sube_kodu and h.ftirsip = r.%3"
                    " and h.fatirs_no = r.%4 and coalesce(h.cari_kodu, '') = coalesce(r.%5, ''))",
            table, chosen, SqlPiece{kind}, SqlPiece{number}, SqlPiece{customer})};
    }
    SqlPiece Lines() const
    {
        return {Sql("exists (select 1 from %1 h where %2 and %3)", table, chosen, LinesOfHeader("r", "h"))};
    }

    bool HasVoucher() const
    {
        return TXQuery().RecSQL(Sql("select 1 from %1 h join tblmuhfis v on v.entegrefkey = '01' || h.ftirsip"
                                    " || h.fatirs_no || h.cari_kodu where %2 and h.ftirsip in ('1', '2') limit 1",
            table, chosen));
    }
    void DeleteLineNotes(const QStringList& kinds) const
    {
        Run(Sql("delete from tblssatirac r where bgtip in %1 and %2", kinds, Own("bgtip", "fatno", "ckod")));
    }
    void DeleteHeaders() const
    {
        for (const char* beside : {"tblfatuek", "tblfatuvade"})
            Run(Sql("delete from %1 r where %2", SqlPiece{beside}, Own("fkod", "fatirsno", "ckod")));
        for (const char* fields : {"tblfatuirssahaek", "tblsipamassahaek"})  // the company's own
            Run(Sql("delete from %1 r where %2", SqlPiece{fields}, Own("ftirsip", "fatirs_no", "cari_kodu")));
        RunOnHeaders(Sql("delete from %1 h where %2", table, chosen));
    }
    const QDateTime limit;
    const SqlPiece table, chosen;
private:
    size_t count = 0;
};

// The next waybill of that number has not travelled yet. What is left of a waybill has.
void ForgetTransports(const TOldDocuments& waybills)
{
    TOldDocuments::Run(Sql(
        "delete from tblnakliyebelgelink r where exists (select from tblfatuirs h where %1 and h.sube_kodu = "
        "r.sube_kodu"
        " and k_open_kind(h.ftirsip) = r.belgetipi and h.fatirs_no = r.belgeno and coalesce(h.cari_kodu, %2) = "
        "r.cari_kod)"
        " and not exists (select from tblfatuirs h where h.sube_kodu = r.sube_kodu and h.ftirsip = r.belgetipi"
        " and h.fatirs_no = r.belgeno and coalesce(h.cari_kodu, %2) = r.cari_kod)",
        waybills.chosen, kWalkIn));
}

// Triggers would hand the quantities of the lines back to the offers that they were ordered from.
void KeepOffersOrdered() { Database().run("set local korvan.offers_stay = 'on'"); }

// What has delivered the lines of TBLSIPATRA r that meet the condition: movements m of TBLSTHAR beside them.
SqlPiece DeliveriesOf(const SqlPiece& lines)
{
    return {Sql("%1 and %2 and m.sthar_sipnum = r.fisno and m.stra_sipkont = r.stra_sipkont"
                " and (r.sthar_ftirsip = '6') = ((m.sthar_gckod = 'C')"  // goods that came back count the other way
                " <> (coalesce(m.i_yedek8, 0) = 255 and m.sthar_ftirsip in ('1', '2', '3', '4')))",
        lines, DeliveredFor("m.sube_kodu", "r.sube_kodu", "r.sthar_ftirsip", "r.fisno"))};
}

// Before any of these lines changes. Somebody may have their deliveries on his screen.
void HoldLines(const SqlPiece& lines)
{
    RaiseVersions("TBLSTHAR",
        {Sql("L.INCKEYNO In (Select m.inckeyno From tblsthar m, tblsipatra r Where %1)", DeliveriesOf(lines))});
    TOldDocuments::Run(Sql("select 1 from tblsipatra r where %1 order by inckeyno for no key update", lines));
}

void DetachDeliveries(const SqlPiece& lines)
{
    TOldDocuments::Run(Sql(
        "update tblsthar m set sthar_sipnum = null, stra_sipkont = 0 from tblsipatra r where %1", DeliveriesOf(lines)));
}

// With what hangs on their keys. No dispatch order waits for them any more: their numbers come again.
void DeleteOrderLines(const SqlPiece& lines)
{
    TOldDocuments::Run(Sql("update tblsevktra d set c_yedek1 = 'K' from tblsipatra r where %1 and r.sthar_ftirsip = '6'"
                           " and d.sube_kodu = r.sube_kodu and d.tip = 1 and d.sipno = r.fisno"
                           " and d.sipkont = r.stra_sipkont and d.c_yedek1 is null",
        lines));
    TOldDocuments::Run(
        Sql("update tblsevkmas m set c_yedek1 = 'K' where sube_kodu = %1 and tip = 1 and c_yedek1 is null"
            " and (select every(c_yedek1 is not null) from tblsevktra d where d.sube_kodu = m.sube_kodu"
            " and d.tip = 1 and d.belgeno = m.belgeno)",
            NeededSession().Branch()));
    const SqlPiece rows{Sql("from tblsipatra r where %1", lines)};
    Database().runMany(KalemEkleriniSil(afSSip, Sql("select inckeyno %1", rows)));
    TOldDocuments::Run(Sql("delete %1", rows));
}

struct TOrderKey {
    TAltFat kind;
    QString number, customer;
};

std::vector<TOrderKey> HeadersOf(const TOldDocuments& orders, const SqlPiece& lines)
{
    std::vector<TOrderKey> keys;
    TXQuery q;
    for (q.RecSQL(Sql("select ftirsip, fatirs_no, cari_kodu from tblsipamas h where %1 and exists"
                      " (select from tblsipatra r where %2 and %3) order by 1, 2, 3",
             orders.chosen, LinesOfHeader("r", "h"), lines));
         !q.Eof(); q.Next())
        keys.push_back(
            {q.Fields(0).AsString() == "6" ? afSSip : afASip, q.Fields(1).AsString(), q.Fields(2).AsString()});
    return keys;
}

// A line's levies, second quantity and extra costs are parted as they are for whoever delivers the rest.
std::vector<std::string> SharesOfRest(const TOrderKey& key)
{
    THataForm errors;
    TGnlFat order(&errors, GetFatParam(key.kind), key.kind, false, nullptr);
    if (!order.BulVeGetir(key.kind, key.number, key.customer, true, false, false) || !order.KalemleriGetir(false))
        RaiseWarning(errors.HataMesajiGetir());
    TSourceParts parts(order, key.kind);
    parts.Read(order.FGnlKalemler.KlmList(), HasCosts(order.Ust));
    std::vector<std::string> statements;
    for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList()) {
        if (line->STra_HTUR == 'K' || line->KoliStok)
            continue;
        const double amount = line->STra_SatIsk;
        TakePieces(*line, line->STra_GCMIK - line->TesMik, std::max(line->STra_MALFISK - line->TesMFMik, 0.0));
        if (line->STra_SatIsk != amount)
            statements.push_back(
                Sql("update tblsipatra set sthar_satisk = %1 where inckeyno = %2", line->STra_SatIsk, line->IncKeyNo)
                    .toStdString());
        parts.TakeLine(*line, line->IncKeyNo);
        statements.push_back(Sql("update tblsipatra set sthar_gcmik2 = %1, masrafpayi1 = %2, masrafpayi2 = %3,"
                                 " masrafpayi3 = %4 where inckeyno = %5",
            line->STra_GCMIK2, line->MasrafPayi[1], line->MasrafPayi[2], line->MasrafPayi[3], line->IncKeyNo)
                                 .toStdString());
        statements.push_back(Sql("update tblkalemdetay set gekaptutar = %1, gekapambalajtutar = %2, isk1dovtut = %3"
                                 " where tablotipi = 2 and refinckeyno = %4",
            line->KalemDetay.GEKAPTutar, line->KalemDetay.GEKAPAmbTutar, line->KalemDetay.Iskonto1DovTut,
            line->IncKeyNo)
                                 .toStdString());
    }
    return statements;
}

// Of what is still open, with its discounts and its VAT. The deliveries took their share of the extra costs along.
void RenewTotals(const TOrderKey& key)
{
    THataForm errors;
    TGnlFat order(&errors, GetFatParam(key.kind), key.kind, false, nullptr);
    if (!order.BulVeGetir(key.kind, key.number, key.customer, true, false, false))
        return;  // nothing of it was left
    if (!order.KalemleriGetir(false))
        RaiseWarning(errors.HataMesajiGetir());
    const TUstBilgiler before = order.Ust;
    for (const TGnlKalemPtr& line : order.FGnlKalemler.KlmList()) {
        KeepDiscountRates(*line, before);
        if (line->STra_HTUR == 'K')
            line->KalemFlag += kfSil;
    }
    order.FGnlKalemler.KalemleriSil(kfSil);
    CalculateOpenPart(order);
    if (!order.HeaderRows.UstBilgileriDuzelt(false, nullptr))
        RaiseWarning(errors.HataMesajiGetir());
}

void DeleteOrders(const TOldDocuments& orders)
{
    HoldLines(orders.Lines());
    DetachDeliveries(orders.Lines());
    DeleteOrderLines(orders.Lines());
    orders.DeleteLineNotes({"6", "7"});
    orders.DeleteHeaders();
}
}

int CountOldDocuments(const QDateTime& limit, bool onlyInvoicedWaybills)
{
    return Count("tblfatuirs", FinishedUntil(limit, onlyInvoicedWaybills ? InvoicedWaybills() : "true"));
}
int CountOldOrders(const QDateTime& limit, const std::vector<TAltFat>& kinds)
{
    return Count("tblsipamas", FinishedUntil(limit, OrdersOf(kinds)));
}
int CountOrdersToCarry(const QDateTime& limit) { return Count("tblsipamas", FinishedUntil(limit, carriedOrders)); }

void DeleteOldDocuments(const QDateTime& limit, bool onlyInvoicedWaybills)
{
    db::Transaction deleting(Database());
    const TOldDocuments all("tblfatuirs", limit, "true");
    const TOldDocuments waybills("tblfatuirs", limit, InvoicedWaybills());
    const TOldDocuments& chosen = onlyInvoicedWaybills ? waybills : all;
    chosen.NeedRight(133, poDelete);
    NeedRightToDeleteSent(chosen.table, chosen.chosen);
    if (all.HasVoucher())  // whatever the company does today
        RaiseWarning(Msg(3367, "Invoices of this period have ledger vouchers. Nothing was deleted."));
    waybills.DeleteLineNotes({"A", "B"});
    ForgetTransports(waybills);
    TOldDocuments::Run(
        Sql("delete from tblsthar r where %1", waybills.Lines()));  // serials and cells have moved: they stay
    if (!onlyInvoicedWaybills)  // the header alone says of a waybill that its goods came back, at what they had cost
        TOldDocuments::Run(
            Sql("update tblsthar r set sthar_htur = case h.tipi when 4 then 'L' else 'M' end from %1 h"
                " where %2 and h.ftirsip in ('3', '4') and h.tipi in (4, 5) and %3 and r.sthar_htur = 'H'",
                all.table, all.chosen, LinesOfHeader("r", "h")));
    chosen.DeleteHeaders();
    deleting.commit();
}

void DeleteOldOrders(const QDateTime& limit, const std::vector<TAltFat>& kinds)
{
    db::Transaction deleting(Database());
    KeepOffersOrdered();
    const TOldDocuments orders("tblsipamas", limit, OrdersOf(kinds));
    orders.NeedRight(16, poDelete);
    DeleteOrders(orders);
    deleting.commit();
}

// FIRMA_DOVTUT is what was delivered, FIRMA_DOVMAL its free goods; a parcel (L_YEDEK9 -1) counts in its second
// quantity, and its price stands on the goods in it.
void CarryOrdersOver(const QDateTime& limit)
{
    db::Transaction carrying(Database());
    KeepOffersOrdered();
    const TOldDocuments orders("tblsipamas", limit, carriedOrders);
    orders.NeedRight(14, poChange);
    const SqlPiece open{Sql("%1 and coalesce(r.sthar_htur, '') <> 'K'", orders.Lines())};
    HoldLines(open);
    const std::vector<TOrderKey> delivered = HeadersOf(
        orders, {"coalesce(r.sthar_htur, '') <> 'K' and r.firma_dovtut <> 0"});
    std::vector<std::string> shares;
    for (const TOrderKey& order : delivered)
        std::ranges::move(SharesOfRest(order), std::back_inserter(shares));
    TOldDocuments::Run(Sql("update tblsipatra r set sthar_gcmik = %2,"
                           " sthar_malfisk = least(greatest(sthar_malfisk - coalesce(firma_dovmal, 0), 0), %2)"
                           " where %1 and firma_dovtut <> 0 and coalesce(l_yedek9, 0) <> -1",
        open, SqlPiece{"sthar_gcmik - k_got_of_order(firma_dovtut, firma_dovmal, sthar_malfisk)"}));
    if (!shares.empty())
        Database().runMany(shares);
    TOldDocuments::Run(Sql("update tblsipatra r set sthar_gcmik2 ="
                           " sthar_gcmik2 - k_got_of_order(firma_dovtut, firma_dovmal, kkmalf),"
                           " kkmalf = greatest(kkmalf - coalesce(firma_dovmal, 0), 0)"
                           " where %1 and firma_dovtut <> 0 and l_yedek9 = -1",
        open));
    DetachDeliveries(open);
    const SqlPiece quantity{"case when r.l_yedek9 = -1 then r.sthar_gcmik2 else r.sthar_gcmik end"};
    DeleteOrderLines({Sql("%1 and %2 <= 0", open, quantity)});
    orders.RunOnHeaders(Sql("update tblsipamas h set fatkalem_adedi = (select count(*) from tblsipatra r where %2"
                            " and coalesce(r.sthar_htur, '') <> 'K'), surum = surum + 1 where %1",
        orders.chosen, LinesOfHeader("r", "h")));
    DeleteOrders(TOldDocuments("tblsipamas", limit, "h.tipi <> 1 and h.fatkalem_adedi = 0"));
    for (const TOrderKey& order : delivered)
        RenewTotals(order);
    carrying.commit();
}
