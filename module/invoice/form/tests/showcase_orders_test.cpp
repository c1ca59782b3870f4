// In the demo company as it is installed, with variants and own fields: an order under a condition, and its waybill.
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/source_roads.h"

static void Quickly(TTypingUser& user, const char* stock, const char* quantity)  // saved right after its quantity
{
    user.Enter("Kod", QString(stock) + '\n');
    user.Enter("Miktar", QString(quantity) + '\n');
    user.Form()->Key(VK_F5);
    ProcessMessages();
}

static void DealersOrder(TTypingUser& user)
{
    Run("update tblurtyenialantablo set zorunlu='H'");
    Begin(user, 7, "50");
    user.Enter("Kosul_Kodu", "BAYI\n");
    Quickly(user, "STK-002", "5");
    Quickly(user, "STK-001", "30");
    const TStrGrid& list = *user.Form()->KalemListesi;
    const TBounds amount = list.CellRect(list.ColCount() - 1, 0);
    CHECK(list.Cells(list.ColCount() - 1, 0) == "Tutar" && amount.w > 0 && amount.x + amount.w <= list.Width());
    Finish(user);
    // chairs 1,250 less 15 %, their free lamp, lamps 3,000 less 8 % with three free ones; 2 % off, 20 % VAT
    Expect("order", "select trim_scale(geneltoplam)::text from sipamas", "4495.26");

    Parameter("ssipmaz='E'");
    Begin(user, 3, "51");
    user.Enter("Kosul_Kodu", "BAYI\n");
    Draw(user, "STK-002", "SiparisNo", "50", "2");
    Finish(user);
    Delivered("waybill", "50", "2 0 0");
}

int main() { return WorkInShowcase({DealersOrder}); }
