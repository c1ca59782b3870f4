// E-documents: building an invoice; drafting, sending and receiving many. An argument says how many.
#include "bench/edoc_building.h"
#include "bench/edoc_exchanging.h"

int main(int count, char** arguments)
{
    const TTwoCompanies companies;
    const int missed = MeasureBuilding(21);
    return missed + MeasureExchanging(companies, count > 1 ? std::atoi(arguments[1]) : 1000);
}
