// Lines seen as assortments: those that were sold as sets of sizes or colours stand together. Groups point at the
// lines, and so must not outlive a change of them.
#pragma once
#include "module/invoice/lines/line_list.h"

enum TViewType : uint8_t {
    vtAssort,   // by assortment
    vtAssort2,  // also by stock, price code, warehouse, project, and the value of the stock's grouping feature
};
TViewType AssortmentViewType();  // as the company has chosen
bool HasAssortmentView();

struct TViewMaster {
    QString Code;  // groups stand in its order
    QString AsortiCode, AsortiDescription, DegerKod, DegerDescription;
    double SetQuantity = 1;  // complete sets
    double TotalQuantity = 0, TotalAmount = 0;
    std::vector<int> Items;  // places of its lines; the first gives stock, price code, warehouse and project
};
// With three statements, however many lines there are.
std::vector<TViewMaster> GroupByAssortment(const TGnlKalemler& lines, TViewType type);
