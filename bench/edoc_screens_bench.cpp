// What stands behind the screens of e-documents. An argument says how many registered users.
#include "bench/edoc_draft_lists.h"
#include "bench/edoc_inbox.h"
#include "bench/edoc_printing.h"
#include "bench/edoc_user_lists.h"
#include "module/edoc/engine/tests/two_companies.h"
#include <filesystem>

int main(int count, char** arguments)
{
    const TTwoCompanies companies;
    using std::filesystem::perms;  // the server reads the plain file itself, perhaps as another user
    std::filesystem::permissions(companies.authority.path().toStdString(), perms::others_read | perms::others_exec,
        std::filesystem::perm_options::add);
    int missed = MeasureDraftLists(1000);
    missed += MeasureInbox();
    missed += MeasurePrinting();
    return missed + MeasureUserLists(count > 1 ? std::atoi(arguments[1]) : 1'000'000);
}
