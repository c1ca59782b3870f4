// The two demo companies, for tests. DEMO (tax number 1234567890, series DMF, DMA, DMI, DMY) and ORTAK (9876543217,
// ORF ...) know each other as customer 120100 and supplier 320100; 120101 is a private person.
//
//     TTwoCompanies companies;                  DEMO's session is in force
//     companies.InPartner([] { ... });          ORTAK's, for that while
#pragma once
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "platform/database/test_database.h"
#include <QTemporaryDir>

struct TTwoCompanies {
    const db::TestDatabase database{db::Companies::DemoAndPartner};
    const std::unique_ptr<TBasisClass> demo = LogInTo("DEMO"), partner = LogInTo("ORTAK");
    const SessionScope inForce{demo.get()};
    const QTemporaryDir authority;  // the folder of their transport

    enum TApiRows {
        WithoutApiRows,
        WithApiRows
    };  // those that wait to be converted; most tests count rows of their own
    explicit TTwoCompanies(TApiRows rows = WithoutApiRows)
    {
        if (rows == WithoutApiRows)
            for (TBasisClass* company : {demo.get(), partner.get()})
                for (const std::string table : {"tblefatmas", "tbleirsmas", "tblearsivmas"})
                    company->Connection().run("delete from " + table);
        for (TBasisClass* company : {demo.get(), partner.get()}) {
            const SessionScope scope(company);
            WriteSetting("EFATURA", "TASIMAKLASORU", authority.path());
        }
    }

    std::unique_ptr<TBasisClass> LogInTo(const char* company) const  // one more session, as of a second user
    {
        return LogIn({.user = "DEMO", .password = "demo", .company = company}, database.login());
    }
    decltype(auto) InPartner(const auto& work) const
    {
        const SessionScope scope(partner.get());
        return work();
    }
};
