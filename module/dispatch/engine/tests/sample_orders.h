// Orders made in code, for the tests of what follows them.
#pragma once
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/posting/tests/sample_document.h"

// Builds customer orders through the real invoice document, and deliveries straight in SQL, so
// that dispatch tests start from stored rows. SaveOrder makes and saves an order from a list of
// these lines and answers its padded number, which DeliverOrderLine and the tests then use to find
// it.
struct TSampleOrderLine {
    const char* stock;
    double quantity, price = 10, free = 0, discount = 0;
};

inline QString SaveOrder(
    const char* number, const std::vector<TSampleOrderLine>& lines, const char* customer = "120001")
{
    TSampleDocument order(afSSip);
    order.Head(qPrintable(PaddedNumber(number)), customer);
    order.fat.Ust.Tipi = ftAcik;
    order.fat.Ust.Siparis_Test = order.fat.Ust.Tarih;
    for (const TSampleOrderLine& wanted : lines) {
        order.Line(wanted.stock, wanted.quantity, wanted.price, wanted.discount);
        TGnlKalem& line = *order.fat.FGnlKalemler.SonKalem();
        // The line just added is the last one, so the count is its number, from 1 on.
        line.STra_SIPKONT = order.fat.FGnlKalemler.KalemAdedi();
        line.STra_MALFISK = wanted.free;
    }
    // Tell is reached when Save has failed.
    CHECK(order.Save() || order.Tell());
    return PaddedNumber(number);
}

inline void RunSql(const QString& sql) { Database().run(sql.toStdString()); }

inline void DeliverOrderLine(const QString& order, int line, double quantity)  // a bare movement
{
    // Stock, order number and line are copied from the order line itself; if none matches, nothing
    // is inserted and no error is raised.
    RunSql(Sql(
        "insert into tblsthar (sube_kodu, stok_kodu, fisno, sthar_ftirsip, sthar_gckod, sthar_gcmik, depo_kodu,"
        " sthar_sipnum, stra_sipkont, sthar_sip_turu) select 0, stok_kodu, 'R1', '3', 'C', %3, 1, fisno, stra_sipkont,"
        " sthar_sip_turu from tblsipatra where fisno = %1 and stra_sipkont = %2",
        order, line, quantity));
}
