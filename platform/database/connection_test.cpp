/*
 * Opens a test database, prints how many rows stsabit has and returns "failures" as the exit code.
 */
#include "platform/base/check.h"
#include "platform/database/errors.h"
#include "platform/database/test_database.h"

int main()
{
    const db::TestDatabase database;
    {
        const db::TestCase testCase(database);
        const auto rows = CurrentConnection()->run("select stok_kodu from stsabit order by 1");
        std::printf("%zu rows\n", rows->rows());
    }
    return failures;
}
