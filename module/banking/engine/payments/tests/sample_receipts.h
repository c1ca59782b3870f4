// Receipts of the demo company, for tests and measurements.
#pragma once
#include "module/banking/engine/payments/quick_receipt.h"
#include "module/banking/engine/payments/way_checks.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_document.h"

// A user at work for as long as it lives. The order of the members matters: the session comes
// before the scope that puts it in force, and outlives it at the end.
struct TCashier {
    explicit TCashier(const db::Login& login) : session(LogIn({"demo", "demo"}, login)) {}
    const std::unique_ptr<TBasisClass> session;
    const SessionScope inForce{session.get()};
    const ProgramScope program{6, 15};
};

inline TTahsilatFormInput ReceiptHead(const QString& number, const char* customer)
{
    return {.CariKod = customer, .BelgeNo = number, .KsKodu = "00", .KsTarihi = Today()};
}
inline TQuickReceipt Collection(const QString& number, const char* customer = "120001", bool proposed = false)
{
    return {false, ReceiptHead(number, customer), proposed};
}
inline TQuickReceipt Payment(const QString& number, const char* supplier = "320001")
{
    return {true, ReceiptHead(number, supplier)};
}

// A negative amount is money given back.
inline TTahsilatList InCash(double amount) { return {.SozKodu = kCashCode, .Tutar = amount, .KasaKod = "00"}; }
inline TTahsilatList ByCompanyCard(double amount, int instalments, const char* card = "FKART")
{
    return {.SozKodu = card, .TaksitSay = instalments, .Tutar = amount, .TahTipi = ttKrediKarti};
}
inline TTahsilatList ByCustomersCard(double amount, int instalments)
{
    TTahsilatList line = ByCompanyCard(amount, instalments, "POS");
    line.KartNo = "4111111111111111";
    const TTahsilatFormInput today = ReceiptHead({}, "");
    // Besides checking the row, this enters the keys of its contract and terms, as the dialog
    // does. It needs a session in force and a contract that is valid today.
    CHECK(!TWayChecks(false, today).Check(line));
    return line;
}

// Opening a receipt can be refused too, so tests may construct it inside the deed. Anything thrown
// that is not a std::exception passes through.
inline QString RefusalOf(const auto& deed)  // empty: it was done
{
    try {
        deed();
        return {};
    } catch (const std::exception& error) {
        return QString::fromUtf8(error.what());
    }
}
