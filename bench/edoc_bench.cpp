// E-documents: building an invoice.
#include "bench/edoc_building.h"
#include "module/edoc/engine/tests/two_companies.h"

int main()
{
    const TTwoCompanies companies;
    return MeasureBuilding(21);
}
