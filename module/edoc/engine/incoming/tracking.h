// What a received line says of each drug, medical device or machine in it.
#pragma once
#include "module/stock/serials/serial_records.h"
class TGnlFat;
class UblNode;

struct TTrackedUnit {
    bool isDrug = false;  // else a device
    QString product, batch, serial;
    QDate date;  // a drug's expiry, a device's production
};
std::vector<TTrackedUnit> TrackedUnitsOf(const UblNode& item);   // raises for a date that is none
TSeriListesi SerialsOf(const std::vector<TTrackedUnit>& units);  // in the fields that the parameters name

// For a saved purchase and the invoice that it was made from, line by line in the same order.
void WriteDrugDeviceDetails(const TGnlFat& purchase, const UblNode& invoice);
void WriteIncentiveMachines(const TGnlFat& purchase, const UblNode& invoice);
