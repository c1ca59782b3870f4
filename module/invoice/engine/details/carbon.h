// The carbon footprint of a consumption, in kilograms of CO2.
#pragma once
#include <span>

enum TConsumptionType : int { ctFlight, ctVehicleFuel, ctElectricity, ctHeatingFuel, ctWater };  // TUKETIMTIPI

struct TFuelKind {
    int code;  // YAKIT_TURU
    int name;  // message
    const char* unit;
    float factor;
};
const TFuelKind* FindFuelKind(int code);                  // null for any other than 1 to 6
std::span<const int> FuelKindsOf(TConsumptionType type);  // ascending; none where nothing is burnt

struct TConsumption {
    TConsumptionType type;
    double flightHours = 0, flights = 0, quantity = 0;
    int fuel = 0;
};
double CarbonOf(const TConsumption& consumption);
