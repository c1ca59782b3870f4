/*
 * Ties waybills to a sales invoice by writing its number into their headers, or, where linked
 * waybills are parked, by handing their goods over to it. Reading goes through one query that
 * finds both kinds and, on request, the customer's free waybills too. A change compares the
 * waybills linked before with those wanted now, lets go of the ones dropped, takes the new ones
 * and then dates the invoice by them. StoreWaybillLinks does this for a saved invoice in a
 * transaction of its own; whoever calls LinkWaybills directly brings the transaction.
 */
#include "module/invoice/document/links/waybill_links.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed/goods_days.h"
#include "module/invoice/document/links/orders_of_waybills.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static bool LinkedWaybillsAreParked() { return WaybillsMoveToInvoice.IsOn(); }
bool LinkingDropsAccountMovements() { return LinkedWaybillsAreParked() && GetFatParam(afSFat).IRS_CARI == 'E'; }

// A finished waybill that is to be invoiced, and that no invoice has.
static SqlPiece WaybillIsFree()
{
    // A column that was never filled counts as its harmless value: a null FATURALASMAYACAK as 'H',
    // a null UPDATE_KODU as blank. Without Coalesce the comparison with null would drop such
    // waybills.
    return {"S_YEDEK1 Is Null And Coalesce(FATURALASMAYACAK,'H') = 'H' And Coalesce(UPDATE_KODU,' ') <> 'Y' And "
        + Approved().text};
}

// Those of which the lines of the invoice were made are set aside as well, but are not the user's to let go.
static std::vector<TLinkableWaybill> ReadWaybills(const TUstBilgiler& invoice, const SqlPiece& others)
{
    TXQuery q;
    // The first half finds waybills by their header, the second the parked ones by lines tied to
    // the invoice, one row per number with its earliest line date. The piece "others" lands inside
    // the parentheses after the invoice number, so the customer and the kind bind it as well.
    q.RecSQL(
        Bind("Select FATIRS_NO, TARIH, Case When S_YEDEK1 = %1 Then 1 Else 0 End From FATUIRS Where FTIRSIP = '3' "
             "And CARI_KODU = %2 And (S_YEDEK1 = %1%3) Union All "
             "Select FISNO, Min(STHAR_TARIH), 1 From STHAR Where INCKEYNO In (Select INCKEYNO From K_TIED_ROWS Where "
             "STHAR_FTIRSIP = 'A' And IRSALIYE_NO = %1 And STHAR_ACIKLAMA = %2) Group By FISNO Order By 1",
            QString(invoice.FatIrs_No), QString(invoice.Cari.Kod), others));
    std::vector<TLinkableWaybill> waybills;
    for (; !q.Eof(); q.Next())
        waybills.push_back({q.Fields(0).AsString(), q.Fields(1).AsDateTime(), q.Fields(2).AsInteger() == 1});
    return waybills;
}

std::vector<TLinkableWaybill> ReadLinkableWaybills(const TUstBilgiler& invoice)
{
    const bool byProject = NeededSession().State().ProjeUygulamasiVar == 'E' && !invoice.Proje_Kodu.isEmpty();
    // The piece has to begin with Or, as it continues the condition on S_YEDEK1. And binds tighter
    // than Or, so the project narrows the free waybills alone: one already linked stays listed
    // even if it has another project.
    return ReadWaybills(invoice,
        SqlPiece{QString(" Or ") + WaybillIsFree().text
            + (byProject ? Sql(" And PROJE_KODU = %1", QString(invoice.Proje_Kodu)) : QString())});
}

QStringList LinkedWaybills(const TUstBilgiler& invoice)
{
    QStringList numbers;
    // With an empty piece the query returns linked waybills alone, so the flag need not be looked
    // at.
    for (const TLinkableWaybill& waybill : ReadWaybills(invoice, {}))
        numbers += waybill.number;
    return numbers;
}

bool HasLinkedWaybills(const TGnlFat& document)
{
    return document.FAltFat == afSFat && IsStored(document) && !LinkedWaybills(document.Ust).isEmpty();
}

// Printing puts the date after each number.
static QStringList WaybillsNotAmong(const QStringList& waybills, const QStringList& others)
{
    // Numbers are compared, and returned, by their first 15 characters, so an entry with a date
    // behind its number still matches the bare number.
    QStringList numbers;
    for (const QString& waybill : waybills)
        numbers += waybill.left(15);
    for (const QString& other : others)
        numbers.removeAll(other.left(15));
    return numbers;
}

static void MoveLinks(TGnlFat& invoice, const QStringList& before, const QStringList& now)
{
    // If A and B were linked and B and C are wanted, A is released and C is added. B is in neither
    // list and its header is not touched.
    const QStringList released = WaybillsNotAmong(before, now), added = WaybillsNotAmong(now, before);
    const QString number = invoice.Ust.FatIrs_No;
    const auto headers = [&](const QStringList& numbers) {
        return SqlPiece{Sql("FTIRSIP = '3' And CARI_KODU = %1 And FATIRS_NO In %2 And SUBE_KODU = %3",
            QString(invoice.Ust.Cari.Kod), numbers, int(invoice.FSube_Kodu))};
    };
    TXQuery& q = invoice.FQuery;
    WaybillParking parking(invoice, WaybillParking::Whole);
    // The orders are left before the goods go back. The header is cleared only where it still
    // bears this invoice's number, so a link to another invoice survives.
    if (!released.isEmpty()) {
        LeaveOrders(invoice);
        parking.GiveBackWaybills(released);
        q.Execute(Sql("Update TBLFATUIRS Set S_YEDEK1 = Null, SURUM = SURUM + 1 Where %1 And S_YEDEK1 = %2",
            headers(released), number));
    }
    if (added.isEmpty())
        return released.isEmpty() ? void() : DeliverOrders(invoice);
    // The update waits for whoever takes the same waybill, and then passes it over.
    q.Execute(Sql("Update TBLFATUIRS Set S_YEDEK1 = %1, SURUM = SURUM + 1 Where %2 And %3", number, headers(added),
        WaybillIsFree()));
    // The update passes over waybills that are no longer free, so those that now bear the number
    // are read back. Of A and B, if just A bears it, B remains in the list and is named in the
    // warning.
    QStringList lost = added;
    for (q.RecSQL(Sql("Select FATIRS_NO From TBLFATUIRS Where %1 And S_YEDEK1 = %2", headers(added), number)); !q.Eof();
         q.Next())
        lost.removeAll(q.Fields(0).AsString());
    if (!lost.isEmpty())
        RaiseWarning(Msg(23300, "The waybill %1 was linked, invoiced or").arg(lost[0]));
    if (!LinkedWaybillsAreParked())
        return;
    // This has to follow the check above, which recognises the waybills by S_YEDEK1 and would take
    // them all for lost. Afterwards they are found through the second half of the query in
    // ReadWaybills.
    q.Execute(Sql("Update TBLFATUIRS Set S_YEDEK1 = Null Where %1", headers(added)));  // their lines name the invoice
    parking.ParkWaybills(added);
    DeliverOrders(invoice, added);
}

void LinkWaybills(TGnlFat& invoice, const QStringList& before, const QStringList& now)
{
    MoveLinks(invoice, before, now);
    // The date is set anew even when both lists are equal. An invoice that had no waybills and
    // gets none keeps its own.
    if (!before.isEmpty() || !now.isEmpty())
        DateByWaybills(invoice);
}

void StoreWaybillLinks(TGnlFat& invoice, const QStringList& before, const QStringList& now)
{
    db::Transaction transaction(NeededSession().Connection());
    // The lock comes before the reading, so that the links compared below cannot be changed by
    // another save that takes the same lock.
    LockStoredDocument(invoice, invoice.Ust);
    const QStringList linked = LinkedWaybills(invoice.Ust);
    // Both directions are needed to see that the sets are equal. If the user saw A and now A and B
    // are linked, the first finds B; if he saw A and B and only A is left, the second does.
    if (!WaybillsNotAmong(linked, before).isEmpty() || !WaybillsNotAmong(before, linked).isEmpty())
        RaiseWarning(Msg(23301, "Somebody else has changed the waybills"));
    HoldWaybills(invoice, now);
    LinkWaybills(invoice, before, now);
    transaction.commit();
}
