// How products are made: their operations, one after the other, each with the machines of its station that can do it.
// They are the operations of the recipes. Times are in seconds.
#pragma once
#include "module/mrp/rules/recipes/levels.h"

struct TRotaOperasyonu {  // an operation on one machine
    TTextId OpKodu = 0, OpNo = 0, Istkodu = 0;
    int MachineId = 0;                                       // its record; 0: the station has no machines
    int Copy = 0;                                            // of several equal ones, counted from 1; 0: there is one
    TTextId MakineKodu = 0;                                  // of a station without machines its own code
    double ProductionTimeUnit = 0;                           // for one unit
    double ProductionTimeTotal = 0, ProductionQuantity = 1;  // so long for so many
    double SetupTime = 0;                                    // for the whole lot
    double CycleTime = 0;                                    // from one unit to the next
};
using TRotaAdimi = std::vector<TRotaOperasyonu>;  // one of these machines does it
using TRota = std::vector<TRotaAdimi>;            // the first operation first

class TRotalar {
public:
    explicit TRotalar(TTextIds& pIds, QDate Gun = {}) : ids(pIds), day(Gun) {}

    // With two or three statements for any number of products. What is known already is not read again. Raises a
    // warning for an operation that takes time for a quantity of 0.
    void RotaBilgisiYukle(const std::vector<TReceteKey>& recipes);

    // Of the work order, the alternative or the revision; without one of its own the usual one of the product, then
    // that of the stock in no variant. Null: none of them was read.
    const TRota* RotaGetir(const TReceteKey& recipe) const;
    bool IsKnown(const TReceteKey& recipe) const;

private:
    struct TMakine {
        int MachineId = 0;
        TTextId code = 0;
        int count = 1;  // of equal ones
        bool IsSubcontractor = false;
        double perDay = 0;  // what a subcontractor makes; 0: any quantity
    };
    void ReadMachines();
    TRota RotaOf(const std::vector<TCapacityReceteKalem>& operations) const;
    TRotaOperasyonu RotaOperasyonOlustur(const TCapacityReceteKalem& line, const TMakine& machine) const;

    TTextIds& ids;
    const QDate day;  // of the recipes
    std::map<TReceteKey, TRota> routes;
    std::map<TTextId, std::vector<TMakine>> machines;  // by station
    bool machinesKnown = false;
};
