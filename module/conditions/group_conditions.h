// Conditions for a group of lines: together the lines reach a quantity or an amount, and earn free goods or a discount.
// All is worked out on the document in memory; what is to be stored waits with its lines (line_relations.h).
#pragma once
#include "module/conditions/condition_records.h"
#include "module/invoice/document/document.h"

struct TGrupKosulInfo {
    TKosulDetay KosDet;
    std::vector<TGnlKalem*> Lines;            // that count
    std::vector<TGnlKalem*> Discounted;       // that get the rate
    std::vector<const TGnlKalem*> FreeGoods;  // taken so far
    double HakMiktar = 0, IskOran = 0;        // earned

    int Key() const { return int(KosDet.IncKeyNo); }
    double Taken() const;
    double Surplus() const { return std::max(Taken() - HakMiktar, 0.0); }  // taken when the lines had earned more
};
using TGroupConditions = std::vector<TGrupKosulInfo>;
TGroupConditions ReadGroupConditions(TGnlFat& document);  // of the rows that its lines fall under

struct TFreeStock {
    QString code, name;
    double balance = 0;
};
std::vector<TFreeStock> FreeStocksOf(const TGrupKosulInfo& group, const TGnlFat& document);

// What an earlier run gave goes; where two groups meet on a line, the company's policy decides.
void WriteGroupDiscounts(TGnlFat& document, const TGroupConditions& groups);
// For the relations: which lines each group counted, and whether its free goods were taken in full.
void NoteGroupResults(TGnlFat& document, const TGroupConditions& groups);
