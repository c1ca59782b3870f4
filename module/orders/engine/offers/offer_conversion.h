// Makes offers or orders of chosen lines. Lines that agree in customer, delivery customer, codes, salesperson and VAT
// form a group; a group gives one document for each customer of the run. A document is saved with its instalments,
// files, links and the closing of its sources in one transaction.
#pragma once
#include "module/invoice/document/header_record.h"
#include "module/orders/engine/offers/open_offer_lines.h"
class THataForm;

enum class TRivalOffers : uint8_t { Stay, OfTheRequest, OfTheLine };  // which of the unordered ones are closed

struct TOfferRun {
    TTekSipOlTip way;
    TGnlFatNo number;  // of the first document
    QDateTime date;
    QDateTime delivery{};     // an offer without one keeps that of its request
    QStringList customers{};  // none: that of the lines
    QString project{};        // for all lines
    bool byProject = true;
    bool closeSources = false;

    // Orders only.
    QString paymentPlan{};
    TRivalOffers rivals = TRivalOffers::Stay;
    bool reserveStock = false, renewRates = false, deliveryToLines = false;
    QDateTime loading{};  // for all lines
};

struct TOlusanBelge {
    QString No, CariKod, CariIsim;
    QDateTime Tarih;
};
using TChosenOfferLines = std::vector<TBilgiGosterData>;

// The documents that were made. The first failure ends the run, and the error list says what it was.
std::vector<TOlusanBelge> ConvertOfferLines(const TOfferRun& run, TChosenOfferLines lines, THataForm& errors);

std::vector<TChosenOfferLines> GroupOfferLines(const TOfferRun& run, TChosenOfferLines lines);
