// A run of material planning: from the plan to proposals of orders and work orders.
#pragma once
#include "module/mrp/rules/run/options.h"
#include <functional>
#include <stop_token>
#include <vector>

class TMRP1Process {
public:
    explicit TMRP1Process(TMRPProcessOptions pMRPProcessOptions) : options(std::move(pMRPProcessOptions)) {}

    // Replaces the results of the factory's last run. False: the plan is empty, and so are the results.
    // Whoever stops it, from any thread, gets an EAbort; then, as after any other failure, the former results stand.
    // A warning tells that somebody else is planning for the factory.
    bool Calistir(std::stop_token stop = {});
    const std::vector<QString>& Uyarilar() const { return warnings; }  // what was left out, and why

    // In the thread of the run.
    std::function<void(const QString& status)> OnWriteStatusBarInfo;
    std::function<void(const QString& MamulKodu, const QString& YapKod, const QString& TepeSipNo, int TepeSipKont)>
        OnMrpPlanItem;  // each row that is planned

private:
    bool Run(const std::stop_token& stop);
    void Tell(const std::stop_token& stop, const QString& status) const;
    const TMRPProcessOptions options;
    std::vector<QString> warnings;
};
