// Conditions for a group of lines: together the lines reach a quantity or an amount, and earn free goods or a discount.
// All is worked out of the document as it stands, whoever typed or made its lines, and for whom. Kept is only which
// free goods a group gave (line_relations.h).
#pragma once
#include "module/conditions/condition_records.h"
#include "module/invoice/document/document.h"

struct TGrupKosulInfo {
    TKosulDetay KosDet;
    std::vector<TGnlKalem*> Lines;       // that count: parcels as they are sold, and nothing that comes back
    std::vector<TGnlKalem*> Discounted;  // that get the rate
    std::vector<TGnlKalem*> FreeGoods;   // taken so far
    double HakMiktar = 0, IskOran = 0;   // earned

    int Key() const { return int(KosDet.IncKeyNo); }
    double Taken() const;
    double Surplus() const { return std::max(Taken() - HakMiktar, 0.0); }  // taken when the lines had earned more
    double Missing() const;                                                // below 0: that surplus
};
using TGroupConditions = std::vector<TGrupKosulInfo>;
// Of the rows that its lines fall under, and of those that gave free goods before: they may earn nothing any more.
TGroupConditions ReadGroupConditions(TGnlFat& document);
bool TakesGroupConditions(const TGnlFat& document);  // they are worked out on this kind

struct TFreeStock {
    QString code, name;
    double balance = 0;
};
std::vector<TFreeStock> FreeStocksOf(const TGrupKosulInfo& group, const TGnlFat& document);
std::optional<TGnlKalem> GroupGift(
    TGnlFat& document, const TGrupKosulInfo& group, const QString& stock, double quantity, bool isTyped);  // as NewGift

// By line and slot, what the groups make of a discount. What an earlier run gave goes; where two groups meet on a line,
// the company's policy decides.
using TGroupDiscounts = std::map<TGnlKalem*, std::map<int, double>>;
TGroupDiscounts GroupDiscounts(const TGnlFat& document, const TGroupConditions& groups);
bool HasRate(const TGnlKalem& line, int slot, double rate);
void WriteGroupDiscounts(TGnlFat& document, const TGroupConditions& groups);
void GiveBackSurplus(TGnlFat& document, TGroupConditions& groups);

// All of it for a document that nobody is typing. Free goods that somebody has to choose are left out, and discounts
// that an order or a waybill has agreed stay.
void GiveGroupTerms(TGnlFat& document);
bool HasGroupTerms(TGnlFat& document, bool byProgram = false);  // as its lines earn them, or they earn none
