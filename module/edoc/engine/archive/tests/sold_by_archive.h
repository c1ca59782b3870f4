// A sales invoice to a private person, of 2,584 lira, as an e-archive invoice that the service has.
#pragma once
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/invoice/posting/tests/sample_document.h"

inline int SellByArchive(const QString& number)
{
    TSampleDocument sale;
    sale.First();
    sale.Head(qPrintable(number), "120101");
    sale.fat.Ust.Gib_Fatirs_No = number.left(3) + sale.fat.Ust.Tarih.toString("yyyy") + number.right(9);
    CHECK(sale.Save() || sale.Tell());
    TEfaturaManager manager;
    manager.IsEArsiv = true;
    manager.FaturaToEfatura(number);
    TEnvelopeManager().SendEArchive({{.fInckeyNo = manager.LastKey}});
    return manager.LastKey;
}
