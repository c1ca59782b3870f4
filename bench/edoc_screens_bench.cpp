// What stands behind the screens of e-documents. An argument says how many registered users.
#include "bench/edoc_user_lists.h"
#include "module/edoc/engine/tests/two_companies.h"

int main(int count, char** arguments)
{
    const TTwoCompanies companies;
    return MeasureUserLists(count > 1 ? std::atoi(arguments[1]) : 1'000'000);
}
