// What one mixed parcel holds, and what that costs. Private to the files parcel*.cpp: others ask parcels.h.
#pragma once
#include "module/conditions/terms_now.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/stock/cost_prices.h"
#include <optional>

// The parcel costs what its lines in the document cost together, or did as they stood before.
using TStoodLines = QHash<const TGnlKalem*, const TGnlKalem*>;
bool CostsAsHeld(const TGnlFat& document, const TGnlKalem& parcel, const TStoodLines& before = {});

// What lists and cards say of all that the parcels of a document hold.
struct TParcelsRead {
    TParcelsRead(const TGnlFat& document, QStringList stocks) : stocks(std::move(stocks)), vat(document) {}
    bool CardShares(const TGnlKalem& parcel);  // its price, among goods of their own price
    TTermsNow& Now(TGnlFat& fat) { return now ? *now : now.emplace(fat, stocks); }
    TListPrices& SalesPrices(const TGnlFat& fat)
    {
        return sales ? *sales : sales.emplace(fat.Prm, 'S', fat.Ust.Cari, stocks);
    }
    const QStringList stocks;
    const TVatRates vat;
    TStocksRead costs;
private:
    std::optional<TTermsNow> now;
    std::optional<TListPrices> sales;
    std::optional<QSet<std::pair<QString, QString>>> sharedByCard;  // parcel and its variant
};

class ParcelContents {
public:
    ParcelContents(TGnlFat& document, const TGnlKalem& line, TAltFat orderKind, TParcelsRead* together = nullptr)
        : fat(document), parcel(line), orders(orderKind), count(line.STra_GCMIK2 + line.KKMalF), together(together)
    {}
    // What it holds: as it was stored, as its source has it, else as the card says. True: others may stand there.
    bool Read(const TGnlKalem* stored);
    // The lines that it has; false: none. Somebody has corrected them: else it is seen from what it cost before.
    bool ReadHeld(const TGnlKalem& before, bool anew, std::optional<bool> corrected);
    std::vector<TGnlKalem> Lines(int key, bool renewsPrices);  // the contents, complete
    double Cost(const QDateTime& day);                         // of one parcel
private:
    struct TContent {  // a stock in the parcel, as its card says, or the line that it is in a document
        QString stock, variant, project;
        double quantity = 0, free = 0, share = 0, discount = 0;  // per parcel; share of its price in percent
        bool priced = false, exempt = false, parcelVat = false;
        std::optional<TGnlKalem> agreed{};
    };
    enum class From { Card, Itself, Order, Returned, Waybill };

    // parcel_contents.cpp
    void ReadCard();
    bool ReadStored(const TGnlKalem& stored);
    std::optional<TAgreedParcel> Source(const TGnlKalem* stored);
    bool ReadSource();
    bool BillsWaybill() const { return parcel.IncKeyNo <= 0 && parcel.Irs_Inckeyno > 0; }  // as a new line
    void Add(const TGnlKalem& line, const TGnlKalem& whole);
    TGnlKalem Line(const TContent& content);
    void TakeAttributes(TGnlKalem& line, const TContent& content);
    void TakeSource(TGnlKalem& line, const TGnlKalem& agreed) const;

    // parcel_prices.cpp
    bool CostsAsIn(const TAgreedParcel& source) const;
    bool SamePrice(const TGnlKalem& agreed) const;
    bool CostsAs(const TGnlKalem& before) const;  // whatever the rate by now
    void KeepPriceOfPieces(const TGnlKalem& before);
    void ShareAnew();
    void Price(TGnlKalem& line, const TContent& content, bool renewsPrices);
    void ShareOfPrice(TGnlKalem& line, const TContent& content) const;
    void ShareByWorth(std::vector<TGnlKalem>& lines);
    bool TakeOwnPrice(TGnlKalem& line, const TListPrice& asked);  // false: nothing asks one
    void Condition(TGnlKalem& line);
    void Even(std::vector<TGnlKalem>& lines) const;
    double CostOfPiece(const TContent& content, const QDateTime& day);
    void ShareCost(std::vector<TGnlKalem>& lines, double TGnlKalem::*cost);
    void ShareDiscount(std::vector<TGnlKalem>& lines) const;
    TParcelsRead& Reads();

    TGnlFat& fat;
    const TGnlKalem parcel;
    const TAltFat orders;
    const double count;  // parcels, with the free ones
    From from = From::Card;
    bool asAgreed = false;     // each content has its price already, and the parcel costs what they do
    bool asBefore = false;     // nobody has typed another price than it had, or has in its source
    bool isCorrected = false;  // what it holds, by hand: each piece costs what it did, and the parcel less
    std::vector<TContent> contents;
    std::optional<TParcelsRead> alone;
    TParcelsRead* together;  // for all parcels of the document, or alone
};
