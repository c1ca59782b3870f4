// Orders on their way to a truck, for tests.
#pragma once
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/dispatch/engine/documents/loading_run.h"
#include "module/dispatch/engine/open_orders.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/engine/tests/sample_orders.h"
#include "module/dispatch/rules/risk.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/numbers/number_series.h"

// Off removes the key instead of writing a value for it, so the test then runs on the setting's
// default.
inline void Switch(const char* key, bool on)
{
    on ? WriteSetting("SEVKYUKLEME", key, "E") : RemoveSetting("SEVKYUKLEME", key);
}

// Takes the first column as numbers and keeps the statement's order; no rows give an empty list.
inline std::vector<int> KeysOf(const QString& sql)
{
    std::vector<int> keys;
    TXQuery q;
    for (q.RecSQL(sql); !q.Eof(); q.Next())
        keys.push_back(q.Fields(0).AsInteger());
    return keys;
}

// The van has 1,000 kg for goods. A lamp weighs 2 kg and comes in boxes of 12, a chair weighs 20 kg.
inline void AddTrucks()
{
    // The van's 1,000 is 3,000 - 2,000; the truck has 12,000 - 5,000 = 7,000. Doubled quotes put
    // one apostrophe into the plate.
    RunSql("insert into tblarac (arackodu, plaka, darasi, istihabadedi) values ('T1', '06 O''K 1', 2000, 3000),"
           " ('T2', '06 TIR 2', 5000, 12000)");
    RunSql("insert into tblkamyonsofor (plaka, soforisim) values ('06 O''K 1', 'Ali'), ('06 O''K 1', 'Veli'),"
           " ('06 TIR 2', 'Can')");
    // One box stands against 12 lamps, so 24 lamps make 2 boxes.
    RunSql("update tblstsabit set birim_agirlik = 2, olcu_br2 = 'KT', pay_1 = 1, payda_1 = 12 where stok_kodu = "
           "'STK-001'");
    RunSql("update tblstsabit set birim_agirlik = 20, en = 0.5, boy = 0.5, genislik = 1 where stok_kodu = 'STK-002'");
}

// Makes and completes one document of the given kind and returns its number. Every source line
// must be written, otherwise the check fails; the list of risks is empty.
inline QString Ship(
    TSevkTip tip, const std::vector<int>& sources, const QString& truck = {}, const QString& driver = {})
{
    TShippingOrder document(tip, GetFatParam(afSSip));
    document.Open(document.NextNumber());
    document.Ust.KAMYONNO = truck;
    document.Ust.SOFORISIM = driver;
    TRiskListesi noRisk({}, document.Prm, tip);
    CHECK(document.AddLines(sources, noRisk).written == std::ssize(sources));
    document.Complete();
    return document.Ust.BELGENO;
}

inline QString Dispatch(const QStringList& orders) { return Ship(stSevk, LinesOfOrders(orders, nullptr)); }

// Sorted by sira, so a test can rely on the place of a line.
inline std::vector<int> LinesOf(TSevkTip tip, const QString& number)
{
    return KeysOf(
        Sql("select inckeyno from tblsevktra where tip = %1 and belgeno = %2 order by sira", int(tip), number));
}

// Goes the whole way from orders through a dispatch to a loading, and returns the keys of the
// loading's lines, not its number. The default truck and driver are a pair that AddTrucks inserts.
inline std::vector<int> Load(
    const QStringList& orders, const QString& truck = "06 TIR 2", const QString& driver = "Can")
{
    return LinesOf(stYukleme, Ship(stYukleme, LinesOf(stSevk, Dispatch(orders)), truck, driver));
}

// The number is asked for at the call, so build the run just before using it.
inline TLoadingRun RunOf(TAltFat kind)
{
    return {.kind = kind, .number = NextFaturaNo(kind), .date = Today(), .postingDate = Today()};
}
