// The lines of customer orders that can still be dispatched.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/dispatch/rules/records.h"
#include <memory>

struct PARAM;

struct TOpenOrderFilter {
    TDateBounds ordered, due;
    TTextBounds number, salesman, condition, project;
    TTextBounds customer, customerCode1, customerGroup;
    TTextBounds deliveryCustomer, deliveryCode1, deliveryGroup;
    TTextBounds stock, stockGroup, seller;
    TNumberBounds depot;
    QString kod1, kod2, aciklama;
    Numbered<QString, 8> notes;  // parts of the order's further notes
    QString region;              // these two only with the link to distribution
    std::vector<int> weekdays;   // 1 is Monday; none: any
};

struct TOpenOrderLine {
    bool Secim = false;
    int Key = 0;
    QDateTime Tarih, TesTar;
    QString FisNo;
    int SipKont = 0;
    QString CariKodu, CariAdi, TesCari, StokKodu, StokAdi, YapKod, YapAcik, KosulKodu;
    double Miktar = 0, MalFazlasi = 0, TesMiktar = 0, TesMalFazlasi = 0, SevkMiktar = 0, SevkMalFazlasi = 0;
    int DepoKodu = 0;
    QString KesinPlan, SipTuru, Koli;  // in words
    double Agirlik = 0;                // of what is not delivered
    double Undelivered() const { return Miktar - TesMiktar; }
};

struct TOpenOrder : TKumule {
    bool Secim = false;
};

template <class Row> struct TOpenList {
    std::vector<std::unique_ptr<Row>> rows;
    QStringList locked;  // "code-name" of the customers who were left out
};

QString OpenOrderView();
QString OpenOrderCondition(const PARAM& prm);  // over that view: a line of this branch that has something left

enum class TOpenOrderSort : uint8_t { ByStock, ByLine, Own };
// `own` is what stands after ORDER BY, with the alias SS.
TOpenList<TOpenOrderLine> ListOpenOrderLines(
    const PARAM& prm, const TOpenOrderFilter& filter, TOpenOrderSort sort, const QString& own = {});
TOpenList<TOpenOrder> ListOpenOrders(const PARAM& prm, const TOpenOrderFilter& filter);  // with all their weight

// The keys of the lines of these orders; with a filter only those that meet what it says of lines.
std::vector<int> LinesOfOrders(const QStringList& numbers, const TOpenOrderFilter* filter);
TDateBounds DueDatesOfOpenLines(const TTextBounds& numbers);  // today when there is none
// Of the last of these orders that has any.
std::optional<Numbered<QString, 10>> NotesOfOrders(const QStringList& numbers);
