// How the engine's operations answer: whatever goes wrong in their transaction becomes the result.
#pragma once
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/maintenance/engine/orders.h"
#include "platform/base/errors.h"

struct EBakimRet : EKorvanWarning {  // a refusal inside a transaction, with the field that it is about
    EBakimRet(const QString& text, TKayitResultMessageReasonType cause)
        : EKorvanWarning(text.toStdString()), reason(cause)
    {}
    TKayitResultMessageReasonType reason;
};

inline TBakimEmriKayitResult RefusedOrder(const QString& text, TKayitResultMessageReasonType reason)
{
    return {.FKayitResultType = bekrtNotOk, .FMessageString = text, .FMessageReasonType = reason};
}

// May the user do this to the order, and to what belongs to it?
TBakimEmriKayitResult EmirYetkisi(const TBakimEmri& order, TProgramOperation operation);

// The order stays as it is until the transaction ends; before it the failure request that it was made from.
void HoldMaintenanceOrder(const TBakimEmri& order);

// "work" runs in a transaction: the engine's own one, or the caller's. A failure becomes the result, and its text
// begins with that of "failed".
template <class Work> TBakimEmriKayitResult InMaintenanceTransaction(bool own, const QString& failed, Work work)
{
    try {
        std::optional<db::Transaction> transaction;
        if (own)
            transaction.emplace(Database());
        work();
        if (transaction)
            transaction->commit();
        return {};
    } catch (const EBakimRet& refusal) {
        return RefusedOrder(refusal.what(), refusal.reason);
    } catch (const std::exception& error) {
        return RefusedOrder(failed + "\r\n" + error.what(), rmrtError);
    }
}
