// Where a company works with approvals, no list offers what waits for one or was refused, and nothing is made of it.
#include "module/bulk/engine/invoicing/tests/sample_waybills.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/document/links/waybill_links.h"
#include "module/invoice/form/sources/order_page/order_list.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/orders/engine/supply/automatic_waybills.h"
#include "module/orders/engine/supply/supplier_orders.h"
#include <ranges>

// Last digits, sorted and joined: 000000000000003 and 11 give "1 3". A duplicate stays and gives
// "1 1", so a paper listed twice fails the comparison.
static QString Numbers(const auto& rows, const auto& numberOf)
{
    QStringList numbers;
    for (const auto& row : rows)
        numbers += QString(numberOf(row)).right(1);
    numbers.sort();
    return numbers.join(' ');
}
static QString Waybills(TAltFat invoice)
{
    return Numbers(TSampleInvoicing(invoice).Listed(), [](const auto& row) { return row.FATIRS_NO; });
}
static QString OnOrderPage(TAltFat source, TAltFat target)
{
    TXQuery q;
    return Numbers(OpenDocuments(q, GetFatParam(target), {.source = source, .target = target}),
        [](const auto& row) { return row->BelgeNo; });
}

// Each entry returns the last digits of what one list offers. main expects "1 2 3" without
// approvals and "1" with them.
static const struct {
    const char* name;
    QString (*numbers)();
} kLists[] = {
    {"sales waybills to be invoiced in one run", [] { return Waybills(afSFat); }},
    {"purchase waybills to be invoiced in one run", [] { return Waybills(afAFat); }},
    {"sales waybills to be linked to an invoice",
        [] {
            // The customer of the sample orders and sales waybills.
            TUstBilgiler invoice;
            invoice.Cari.Kod = "120001";
            return Numbers(ReadLinkableWaybills(invoice), [](const auto& waybill) { return waybill.number; });
        }},
    {"orders to be invoiced in one run",
        [] {
            TSampleRun run;
            return Numbers(
                run.engine.GetOrderList(run.filter, run.options), [](const auto& row) { return row->OrderNo; });
        }},
    {"order lines to be bought",
        [] {
            return Numbers(SipOlusAdayListesi({{Today(), Today()}, {Today(), Today()}}),
                [](const auto& line) { return line->SiparisNo; });
        }},
    {"orders to be loaded",
        [] {
            return Numbers(ListOpenOrderLines(GetFatParam(afSSip), {}, TOpenOrderSort::ByLine).rows,
                [](const auto& line) { return line->FisNo; });
        }},
    {"orders for a waybill", [] { return OnOrderPage(afSSip, afSIrs); }},
    {"waybills for an invoice", [] { return OnOrderPage(afSIrs, afSFat); }},
    {"orders that are delivered in one run",  // the last: it delivers them
        [] {
            // Each waybill made counts as "1" whatever its number, so two would give "1 1" and
            // fail.
            THataForm errors;
            return Numbers(MakeAutomaticWaybills({.firstNumber = "W00000000000001"}, errors).made,
                [](const auto&) { return QString("1"); });
        }},
};

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Orders 11, 12 and 13 and waybills 1, 2 and 3 share their last digits, so a digit stands for
    // the same approval state in each list.
    for (const QString number : {"1", "2", "3"}) {
        SaveOrder('1' + number, "120001", {{"STK-001", 10, 100}},
            [](TGnlFat& order) { order.FGnlKalemler.IlkKalem()->Ekalan = "E320001"; });
        SaveWaybill(number, {{"STK-001", 10, 100}});
        SaveWaybill(number, {{"STK-001", 10, 100}}, "320001", {}, afAIrs);
    }
    // The last digit picks the letter: 1 gives A, 2 gives I, 3 gives U. Only the papers with A are
    // expected once approvals are on.
    for (const char* table : {"tblsipamas", "tblfatuirs"})
        Database().run(
            QString("update %1 set onaytipi=substr('AIU',right(fatirs_no,1)::int,1)").arg(table).toStdString());
    // The lines carry the letter as well, and get the same one as their head.
    for (const char* table : {"tblsipatra", "tblsthar"})
        Database().run(QString("update %1 set onaytipi=substr('AIU',right(fisno,1)::int,1)").arg(table).toStdString());
    // Shows that the samples reach these lists, so that a missing 2 or 3 further down is due to
    // approvals. The last entry is left out, since it would deliver the orders that the second
    // pass needs.
    for (const auto& [name, numbers] : kLists | std::views::take(std::size(kLists) - 1))
        if (const QString found = numbers(); found != "1 2 3")
            std::printf("%s, without approvals: %s\n", name, qPrintable(found)), failures++;

    // A copy of the state with this one flag changed; the first session stays as it was, and its
    // settings and login serve both.
    TSessionState state = session->State();
    state.DeskhubVarmi = true;
    TBasisClass approving(
        state, std::make_shared<TG_VClass>(session->Company()), session->Settings(), session->Login());
    // Lies over the first scope until main ends, so the rest runs with approvals.
    const SessionScope withApprovals(&approving);
    for (const auto& [name, numbers] : kLists)
        if (const QString found = numbers(); found != "1")
            std::printf("%s: %s\n", name, qPrintable(found)), failures++;
    THataForm errors;
    // Number 1 comes first, so its check that no message is there runs before a refusal has
    // written one into the shared errors.
    for (const auto& [number, may] : {std::pair{"1", true}, {"2", false}, {"3", false}}) {
        TGnlFat waybill(&errors, GetFatParam(afSIrs), afSIrs, false, nullptr);
        CHECK(waybill.BulVeGetir(afSIrs, QString(number).rightJustified(15, '0'), "120001", false, false, false));
        // A missing approval bars the conversion into an invoice only; a copy is possible for all
        // three.
        CHECK(MayConvert(waybill, afSFat) == may && MayCopy(waybill, afSIrs));
        CHECK(errors.HataMesajiGetir().contains("onaylanmadı") == !may);

        TSampleDocument invoice(afAFat);  // that somebody types, or that names the waybill
        invoice.Head(qPrintable('F' + QString(number)), "320001");
        invoice.Line("STK-001", 10, 100);
        invoice.fat.Waybills.AnsweredPapers = {QString(number).rightJustified(15, '0')};
        const auto entered = EnteredWaybills(
            {{invoice.fat.Waybills.AnsweredPapers[0], QDate::currentDate()}}, invoice.fat);
        // The entered number gives one entry even when its waybill waits; Save must then refuse
        // the invoice with the same message.
        CHECK(entered.size() == 1 && entered[0].waits == !may);
        CHECK(invoice.Save() == may && invoice.errors.HataMesajiGetir().contains("onaylanmadı") == !may);
    }
    return failures;
}
