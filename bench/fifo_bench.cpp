// A scan that is matched with the oldest open order line: as many round trips among 200 of them as among 2.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/source_roads.h"
#include <QElapsedTimer>

static int Scan(TTypingUser& user, const char* stock, int openLines)
{
    TSampleDocument order(afSSip);
    order.Head(qPrintable(QString::number(openLines).rightJustified(15, '0')));
    for (int i = 1; i <= openLines; i++) {
        order.Line(stock, 5, 100);
        order.fat.FGnlKalemler.SonKalem()->STra_SIPKONT = i;
    }
    CHECK(order.Save());

    Begin(user, 3, qPrintable(QString::number(openLines)));
    user.Enter("Kod", QString(stock) + '\n');  // the first one writes the header, and reads what is read once
    const db::ServerCalls heard;
    QElapsedTimer timer;
    timer.start();
    user.Enter("Kod", QString(stock) + '\n');
    const int trips = int(heard.texts.size());
    std::printf("a scan among %3d open order lines %3d round trips %5lld ms\n", openLines, trips, timer.elapsed());
    CHECK(user.Form()->GnlFat->FGnlKalemler.SonKalem()->STra_SIPKONT == 1);
    Finish(user);
    return trips;
}

int main()
{
    return WorkInDemo({[](TTypingUser& user) {
        Parameter("fat_siparis_takibi='E', ssipmaz='E', siparisfifo='E', barkodluislem='E', miktar_bir_gelsin='E'");
        WriteSetting("STOK", "BARKODTEKRARLANSIN", "E");
        const int few = Scan(user, "STK-001", 2);
        CHECK(Scan(user, "STK-003", 200) <= few);
    }});
}
