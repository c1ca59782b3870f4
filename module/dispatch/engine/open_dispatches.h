// The dispatch lines that can still be loaded, and the trucks that take them.
#pragma once
#include "module/dispatch/engine/open_orders.h"

struct TOpenDispatchFilter {
    TDateBounds date;
    TTextBounds number, customer, deliveryCustomer, deliveryCode1, salesman;
    TNumberBounds depot;
    QString kod1, kod2;
    Numbered<QString, 3> notes;
};

struct TOpenDispatchLine {
    bool Secim = false;
    int Key = 0;
    QDateTime Tarih;
    QString FisNo, SiparisNo;
    int Sira = 0, DepoKodu = 0;
    QString CariKodu, CariAdi, TesCari, TesCariAdi, StokKodu, StokAdi, YapKod, YapAcik, Aciklama;
    QString Koli;  // E: a parcel, or part of one
    double SevkMiktar = 0, YuklemeMiktar = 0, SevkMalFazlasi = 0, YuklemeMalFazlasi = 0;
    double Agirlik = 0;                   // of what is not loaded
    double TopAgirlik = 0, TopHacim = 0;  // of all that was dispatched
    double Unloaded() const { return SevkMiktar - YuklemeMiktar; }
};

struct TOpenDispatch : TKumule {  // what a dispatch order holds of one order
    bool Secim = false;
    std::vector<int> lines;
};

// `own` is what stands after ORDER BY, with the alias YUKLEME.
TOpenList<TOpenDispatchLine> ListOpenDispatchLines(
    const TOpenDispatchFilter& filter, TOpenOrderSort sort, const QString& own);
std::vector<std::unique_ptr<TOpenDispatch>> WholeDispatches(const TOpenList<TOpenDispatchLine>& lines);
QString OpenDispatchCondition();  // over YUKLEMEVIEW: a line of this branch that has something left
std::optional<Numbered<QString, 10>> NotesOfDispatch(const QString& number);

struct TTruck {
    double tare = 0, capacity = 0;  // the capacity holds the tare; 0: it is not known
    bool Overloaded(double goods) const;
    int Percent(double goods) const;
};
std::optional<TTruck> ReadTruck(const QString& plate);
bool IsDriverOf(const QString& plate, const QString& driver);
