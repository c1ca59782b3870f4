/*
 * Checks that a KeyedList keeps the order of adding and the references it gave out while it grows,
 * and that a copy lives on after the list it came from is cleared.
 */
#include "module/core/containers/record_tree.h"
#include "platform/base/check.h"

int main()
{
    KeyedList<double> dues;
    dues["060"] += 100;
    // Held across 300 further records; a container that moved its records would leave it dangling.
    double& first = dues["030"];
    for (int days = 100; days < 400; days++)
        dues[QString::number(days)] = days;
    first += 50;
    dues["030"] += 1;
    // Two records and the 300 from 100 to 399 make 302; 50 through the reference and 1 through the
    // key make 51.
    CHECK(dues.Count() == 302 && dues.At(0).key == "060" && *dues.Find("030") == 51 && !dues.Find("031"));
    CHECK(!dues.Add("060", 7) && dues.At(0).value == 100 && dues.Add("045", 7));

    QString order;
    KeyedList<double> copy = dues;
    dues.Clear();
    // Three keys of three characters with a blank fill 12 characters, and the rest are passed
    // over. "045", added last, comes second.
    copy.InKeyOrder([&](const QString& key, double) { order += order.size() < 12 ? key + ' ' : QString(); });
    CHECK(order == "030 045 060 " && dues.Count() == 0);
    return failures;
}
