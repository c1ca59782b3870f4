// A collection by card in twelve instalments with two deductions: its round trips against those of one in two.
#include "module/banking/engine/payments/tests/sample_receipts.h"
#include "platform/database/test_database.h"

static int receipts = 0;

static size_t RoundTrips(const TTahsilatList& line)
{
    const db::ServerCalls calls;
    Collection(QString::number(++receipts)).Save({line});
    return calls.texts.size();
}

int main()
{
    const db::TestDatabase database;
    const TCashier cashier(database.login());
    Database().run("insert into tblbnkkstmas (inckeyno,kstkodu,kstorani,kstzamani,masrafmuhkodu,tahakkukmuhkodu)"
                   " values (90,'HIZ',1,1,'780-01-001','381-01-001');"
                   "insert into tblkrtsozkst select inckeyno,90,'1',2 from tblkrtsoztra");
    const TTahsilatList inTwo = ByCustomersCard(1200, 2), inTwelve = ByCustomersCard(1200, 12);
    RoundTrips(inTwo);  // what a session reads once is not counted
    RoundTrips(inTwelve);
    const size_t few = RoundTrips(inTwo), many = RoundTrips(inTwelve);
    std::printf("round trips: %zu for 2 instalments, %zu for 12\n", few, many);
    CHECK(many <= few);
    return failures;
}
