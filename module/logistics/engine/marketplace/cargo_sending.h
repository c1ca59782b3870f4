// Shipments on their way to the marketplace. A document has one open cargo record, which collects its packages and
// whose key the marketplace knows the shipment by. Once it is taken, the record has a tracking number, and the
// document's next shipment begins another one. When an answer is lost the record stays open: a new try carries the same
// key.
#pragma once
#include "module/logistics/engine/marketplace/cargo_documents.h"
#include "module/logistics/engine/marketplace/payer_service.h"

namespace marketplace {
// Finds or makes the open record, and puts its key into the shipment.
void EnsureCargoRecord(TCargo& cargo);

bool IsTrueInReply(const QJsonValue& flag);  // true, 1 or "true"

// As the marketplace's user of a branch. Answers what the user reads when it is refused; empty: it is in.
QString LogInForBranch(TPayerService& service, const QString& branch);

struct TCargoResult {
    QString CargoProvider{}, CargoKey{};
    TCargo* Cargo = nullptr;
    bool IsSuccessful = false;
    // Why it failed. Of a success: that it could not be stored here, with its tracking number.
    QString StatusMessage{};
};

struct TCargoSending {
    TCargoBranch Firm;
    std::vector<TCargo*> Shipments;
    std::function<void()> LoggedIn = [] {};
    std::function<void(size_t)> Begins = [](size_t) {};  // this shipment
    std::function<void()> Done = [] {};                  // with one
};
// Each shipment goes out once and stands for itself: what fails is in its result. Shipments keep the packages that have
// not gone out. In a worker the rest is left when the user cancels. Answers why the login was refused; else empty.
QString SendCargo(const TCargoSending& sending, std::vector<TCargoResult>& results);
}
