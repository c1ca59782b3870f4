// What each of the two demo companies sells with e-documents, so that lists show them in every state. Both have the
// same, and sell to each other.
#pragma once
#include "module/entry/demo_document.h"

enum class TDemoFate {  // what becomes of its e-document
    None,               // nobody has made one yet
    Draft,
    SentLate,        // the buyer has still to download it
    ToClosedBox,     // refused on its way
    MayBeSentAgain,  // as its envelope got lost
    Received,        // an invoice counts as accepted after eight days; one of e-archive is reported
    Booked,          // accepted, and a purchase of its buyer
    Refused,
    TypedByBuyer,  // a basic invoice, which nobody answers. Its paper came first: the two are still to be matched
    TakenInPart,   // a piece has arrived broken
    Cancelled,
    FetchedByBuyer,  // from the archive of the authority
};

struct TDemoSale {
    char series;  // F: e-invoice, I: e-waybill, A: e-archive
    int number, daysAgo;
    const char* customer;
    std::vector<TDemoLine> lines;
    TDemoFate fate;
    TDemoTerms terms = TDemoTerms::Plain;
};
// In the place of a stock: a service that each company calls otherwise, so that the buyer has to say what it is.
inline constexpr char kOwnService[] = "-BAKIM";

const std::vector<TDemoSale>& DemoSales();
const TDemoSale& DemoSaleOf(TDemoFate fate);  // the first

// Cards that only these documents need, as the customer with two mailboxes. In the company in force.
void MakeCardsOfDemoSales();
