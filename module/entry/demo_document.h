// A document of the demo companies, saved as a user's own would be.
#pragma once
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/number.h"

struct TDemoLine {
    const char* stock;
    double quantity, price, discount = 0;
    double cost = 0;                 // of goods that a customer gives back
    const char* supplier = nullptr;  // of an order line: it is to be ordered from him
    int shippedFrom = 0;             // of an order line: a warehouse of another branch
    double free = 0;                 // beside the quantity
    double dollars = 0;              // the price, where it was agreed in them
};
using TDemoLines = std::initializer_list<TDemoLine>;
enum class TDemoTerms { Plain, Return, Withheld, ByCard, Unapproved, OfDealer };

struct TDemoKey {
    TAltFat kind;
    TGnlFatNo number;
    TCariKodu customer;
};

class TDemoDocument {  // inside the caller's transaction; whatever fails raises
public:
    explicit TDemoDocument(TAltFat kind);
    void Need(bool done);
    // an order is due after so many days
    void Begin(const TDemoKey& key, const QDateTime& day, TDemoTerms terms = TDemoTerms::Plain, int due = 10);
    void Load(const TDemoKey& key);
    void AddLine(const TDemoLine& wanted);
    void Save(TDemoTerms terms = TDemoTerms::Plain);
    const ProgramScope program;
    TXQuery q;
    THataForm errors;
    TFaturaDocNumber number{&errors};
    TGnlFat fat;
};
