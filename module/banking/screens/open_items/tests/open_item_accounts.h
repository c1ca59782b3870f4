// Accounts that are kept by open items, for tests and measurements.
#pragma once
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/system/paths.h"
#include <QFile>

inline void AddOpenItemCustomers()  // 120200 in lira, 120201 also in dollars, 120202 with contracts
{
    QFile file(SuiteFolder() + "schema/showcase/open_items.sql");
    if (file.open(QIODevice::ReadOnly))
        Database().run(file.readAll().toStdString());
}

struct TSampleMovement {
    double amount;  // in lira; a credit is negative
    int due = 0;    // days after 1 March 2026, on which all are recorded
    const char* project = "";
    double dollars = 0;
};

// In the place of what the account had; the keys count from 1.
inline void SetMovements(const char* customer, const std::vector<TSampleMovement>& movements)
{
    Database().run("delete from tblcahar");
    for (int key = 1; const auto& [amount, due, project, dollars] : movements)
        Database().run(
            Sql("insert into tblcahar (inc_key_number, cari_kod, tarih, vade_tarihi, borc, alacak, proje_kodu,"
                " doviz_turu, doviz_tutar) values (%1, %2, '2026-03-01', date '2026-03-01' + %3, %4, %5,"
                " nullif(%6, ''), %7, %8)",
                key++, customer, due, std::max(amount, 0.), std::max(-amount, 0.), project, int(dollars != 0), dollars)
                .toStdString());
    Database().run("select setval('cahar_seq', 100)");
}
