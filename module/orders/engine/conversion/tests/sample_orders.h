// Orders made in code, and a bulk run over all that are open.
#pragma once
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/orders/engine/conversion/bulk_conversion.h"
#include "platform/database/test_database.h"

// Only the last field has a default, so {"A", 5, 10} is five pieces at 10 without free goods.
struct TSampleLine {
    const char* stock;
    double quantity, price, freeGoods = 0;
};

// The number is padded to 15 characters, so "12" becomes 000000000000012; a longer one stays as it
// is.
inline void SaveOrder(const QString& number, const char* customer, const std::vector<TSampleLine>& lines,
    const std::function<void(TGnlFat&)>& adapt = {}, TAltFat kind = afSSip)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument order(kind);
    order.Head(qPrintable(number.rightJustified(15, '0')), customer);
    order.fat.Ust.Siparis_Test = order.fat.Ust.FiiliTarih = order.fat.Ust.Tarih;
    for (const TSampleLine& line : lines) {
        order.Line(line.stock, line.quantity, line.price);
        // SonKalem has to be the line that Line has just added, so these assignments follow it
        // inside the loop.
        order.fat.FGnlKalemler.SonKalem()->STra_MALFISK = line.freeGoods;
        order.fat.FGnlKalemler.SonKalem()->STra_testar = order.fat.Ust.Tarih;
    }
    // Runs when the lines are in and before the save, so that it can change the head as well as
    // the lines.
    if (adapt)
        adapt(order.fat);
    CHECK(order.Save() || order.Tell());
}

// The engine is built from prm, so prm has to stay declared before it: members are initialised in
// the order of their declaration.
struct TSampleRun {
    explicit TSampleRun(TAltFat kind = afSFat, const char* number = "F00000000000001")
        : prm(GetFatParam(kind)), filter{.SourceDocType = GoesOut(kind) ? afSSip : afASip},
          options{.DestinationDocType = kind, .DocNo = number, .DocDate = Today(), .DocIntegrationDate = Today()}
    {}
    QString Listed()  // "1 2": the numbers without their zeros
    {
        QStringList numbers;
        for (const auto& order : engine.GetOrderList(filter, options))
            numbers += QString::number(order->OrderNo.toInt());
        return numbers.join(' ');
    }
    // Comes before Create, as in All: it reads the list afresh, ticks every order and hands the
    // list to the engine.
    void TickAll()
    {
        const auto orders = engine.GetOrderList(filter, options);
        for (const auto& order : orders)
            order->Selected = true;
        engine.GetSelectedOrder(orders, options, true);
    }
    QString Create()  // "1>F1=1200 2:why": order, document and total; or the reason
    {
        engine.ClearResultList();
        engine.CreateIrsFat(options, filter);
        QStringList results;
        // Order 7 with document F00000000000012 and a total of 1200 gives 7>F12=1200, with a
        // message behind it if there is one. The text of a failure is brought onto one line.
        for (const bulk_conversion::TResultObj& r : engine.ListResult())
            results += QString::number(r.OrderNo.toInt())
                + (r.IsSuccessful
                        ? QString(">%1%2=%3").arg(r.DocNo[0]).arg(r.DocNo.mid(1).toInt()).arg(r.GrandTotal) + r.ErrorMsg
                        : ':' + r.ErrorMsg.simplified());
        return results.join(' ');
    }
    QString All() { return TickAll(), Create(); }
    PARAM prm;
    bulk_conversion::TSipToIrsFatFilter filter;
    bulk_conversion::TNewDocOptions options;
    bulk_conversion::TSipToIrsFat engine{prm};
};

inline void ForgetDocuments()
{
    // There is no condition: whole tables are emptied, whoever filled them.
    for (const char* table : {"tblkalemdetay", "tblsthar", "tblfatuirs", "tblsevktra", "tblsipatra", "tblsipamas",
             "tblcahar", "tblfatuno", "tblfatuvade", "tblbelgebaglanti", "tblmuhagec", "tblevrak"})
        Database().run(std::string("delete from ") + table);
}

// A mismatch prints the found text and is counted, and the test goes on.
#define CHECK_TEXT(found, expected) \
    do { \
        if (const QString text = found; text != expected) \
            std::printf("%s:%d: %s\n", __FILE__, __LINE__, qPrintable(text)), failures++; \
    } while (0)
