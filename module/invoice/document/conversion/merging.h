// Several documents become one: which of them may, and what each line keeps of its own header.
#pragma once
#include "module/invoice/document/header_record.h"
struct TGnlKalem;
class TGnlKalemler;
class TXQuery;

// What a document says once, for all its lines. Whose it is, each road judges for itself: goods for one place may go
// into one document, whoever ordered them.
struct TSharedTerms {
    int type = 0, exportType = 0;  // as stored: there an order and its waybill agree
    bool vatIncluded = false;
    int contract = 0;
    QString code1{}, code2{}, plan{};    // special codes, payment plan
    std::array<int, 3> discountKinds{};  // of the general discounts
    // Of waybills: whether and where they wait in the ledger, and what kind of invoice follows: of drugs, produce or
    // charging, and the kind of e-document.
    QString posted{}, account{};
    std::array<int, 4> invoice{};
    bool operator==(const TSharedTerms&) const = default;
    std::weak_ordering operator<=>(const TSharedTerms&) const = default;
};
TSharedTerms SharedTermsOf(const TUstBilgiler& header);
// Of a row that selected the columns of its header, under these names or after a prefix.
QString SharedTermColumns(const QString& table, const QString& prefix);
TSharedTerms ReadSharedTerms(TXQuery& row, const QString& prefix = {});

// 0: they may become one document. Else the message that says in what they differ. Nobody pays for a transfer: there
// plans and discounts do not count.
int WhyApart(const TSharedTerms& one, const TSharedTerms& other, bool paid = true);
inline int WhyApart(const TUstBilgiler& one, const TUstBilgiler& other)
{
    return WhyApart(SharedTermsOf(one), SharedTermsOf(other));
}
inline bool MayMerge(const TSharedTerms& one, const TSharedTerms& other) { return !WhyApart(one, other); }

// In a sorted list, those that become one document with an earlier one follow it.
template <class Row, class Alike> void GatherAlike(std::vector<Row>& rows, const Alike& alike)
{
    for (auto first = rows.begin(); first != rows.end();) {
        const auto joins = [&, one = *first](const Row& row) { return alike(one, row); };
        first = std::find_if_not(first + 1, rows.end(), joins);
        if (std::any_of(first, rows.end(), joins))
            first = std::stable_partition(first, rows.end(), joins);
    }
}

// Where lines have rates of their own, the header shows their average. The others follow the rate that was entered.
inline bool ShowsAverage(const TGenIsk& discount) { return discount.Oran == discount.OrtalamaOran; }
inline double EnteredRate(const TGenIsk& discount)
{
    return ShowsAverage(discount) ? discount.GirilenOran : discount.Oran;
}
// The line takes along the rates of its document's general discounts: those of the header, or its own.
void KeepDiscountRates(TGnlKalem& line, const Numbered<TGenIsk, 3>& ofHeader);
inline void KeepDiscountRates(TGnlKalem& line, const TUstBilgiler& source) { KeepDiscountRates(line, source.Gen_Isk); }
// All lines follow the header again, where a condition gives it a rate.
void FollowHeaderDiscount(TGnlKalemler& lines, int number);
