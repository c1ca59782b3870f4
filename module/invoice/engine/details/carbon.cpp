#include "module/invoice/engine/details/carbon.h"

const TFuelKind* FindFuelKind(int code)
{
    static constexpr TFuelKind kinds[] = {{1, -6890, "m3", 2.02f}, {2, -6891, "Kg", 2.04f}, {3, -6889, "Lt", 1.679f},
        {4, -6888, "Lt", 2.599f}, {5, -6892, "Lt", 2.961f}, {6, -6887, "Lt", 2.239f}};
    return code >= 1 && code <= std::ssize(kinds) ? &kinds[code - 1] : nullptr;
}

std::span<const int> FuelKindsOf(TConsumptionType type)
{
    static constexpr int ofVehicles[] = {3, 4, 5, 6}, ofHeating[] = {1, 2, 3, 5};
    return type == ctVehicleFuel ? ofVehicles : type == ctHeatingFuel ? ofHeating : std::span<const int>();
}

double CarbonOf(const TConsumption& c)
{
    const TFuelKind* fuel = FindFuelKind(c.fuel);
    switch (c.type) {
    case ctFlight: return double(c.flightHours * 60.0L * c.flights * 0.9488L - 5.4647L);
    case ctVehicleFuel:
    case ctHeatingFuel: return fuel ? double(static_cast<long double>(c.quantity) * fuel->factor) : 0;
    case ctElectricity: return double(c.quantity * 0.472L);
    case ctWater: break;
    }
    return 0;
}
